// Which legs fit where a fillet weld is refused: those are tried, and told with the cause.
#include "host/math/search.h"
#include "weld/base/terms/place_text.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/fillet/create.h"
#include "weld/kinds/fillet/faults.h"
#include "weld/kinds/fillet/legs.h"
#include "weld/kinds/fillet/plate_section.h"

using namespace KYR;
using namespace KYR::Weld::Fillet;

namespace {
using TwoLegs = std::array<double, 2>; // in the units of the part
TwoLegs legs_of(const FILLWELD_appl_data_s& r) { return {r.face_set1.leg.value, r.face_set2.leg.value}; }
FILLWELD_appl_data_s with(const TwoLegs& legs, FILLWELD_appl_data_s record) {
    record.face_set1.leg.value = legs[0], record.face_set2.leg.value = legs[1];
    return record;
}
double share_built(FILLWELD_appl_data_s record) {
    try {
        const Built b = build_any_way(record, true);
        return b.length / b.asked_for;
    } catch (const Error::Exception&) { return 0; }
}
// As long as the plates are wide, if a weld can be built with these. Else they may be found by trying. So may longer
// ones above a chamfer at the foot, to whose border it is not far.
std::optional<TwoLegs> longest_legs(FILLWELD_appl_data_s record, bool by_trying, bool as_they_lie = false) {
    const UNDO_scope only_looking("legs");
    Task task(record);
    task.as_they_lie = as_they_lie;
    const Site site = find_site(task);
    const TwoLegs asked = legs_of(record);
    const bool is_broken = has_broken_edges(task, 0) || has_broken_edges(task, 1); // sharp edges go by the leg
    const auto share_with = [&](const TwoLegs& legs) {
        FILLWELD_appl_data_s shorter = with(legs, record);
        if (is_broken) return share_built(shorter);
        Task own(shorter);
        own.as_they_lie = as_they_lie;
        return share_with_room(own, site.joint);
    };
    std::optional<TwoLegs> fitting;
    if (const auto room = fitting_legs(task, site.joint, site.path, RoomAlong::any_edge))
        if (const TwoLegs measured{(*room)[0] / task.to_kernel, (*room)[1] / task.to_kernel}; share_with(measured) > 0)
            fitting = measured;
    const auto at = [&](double share) { return TwoLegs{asked[0] * share, asked[1] * share}; };
    const auto fits = [&](double share) { return share_with(at(share)) > 0.5; }; // nobody lays scraps with it
    const auto closes_gap = [&](double share) {                                  // shorter legs bridge less of it
        return !task.is_extended() || share_built(with(at(share), record)) > 0.5;
    };
    constexpr double small = 0.25; // of the leg that was asked for: nobody welds with less
    if (!by_trying || (fitting && (*fitting)[0] > small * asked[0])) return fitting;
    if (!closes_gap(small) || !fits(small))
        return fitting || !task.is_extended() ? fitting : longest_legs(record, true, true);
    const double most = small + Math::most_below(1 - small, 0.04, [&](double more) { return fits(small + more); });
    return closes_gap(most) ? at(most) : fitting;
}

std::string text_of(const FILLWELD_appl_data_s& record, double leg) {
    return Weld::TextOfMost(leg, 1.1 * PlateSection::near_plate / record.scale.to_kernel);
}
std::string told(const FILLWELD_appl_data_s& record, const TwoLegs& legs) {
    return ERROR_decode(Fault::plate_too_narrow) + " (legs of up to " + text_of(record, legs[0]) +
           (legs[0] != legs[1] ? " and " + text_of(record, legs[1]) : "") + " fit)";
}
} // namespace

// The user reads first what it means for the weld. Where a plate ends a hundredth before the toes, these run so close
// to its border that none can be cut. Where they run over a rounding beside that, the weld has no end to close it.
void Weld::Fillet::refuse(FILLWELD_appl_data_s record, const Error::Exception& e, bool names_legs) {
    const bool is_for_room = e.askCode() == Fault::plate_too_narrow,
               may_be = is_for_room || e.askCode() == Fault::toe_cut_failed || e.askCode() == Fault::weld_not_closed;
    const std::string meaning = ERROR_decode(e.askCode()), cause = e.what();
    if (const auto legs = may_be && (names_legs || !is_for_room) ? longest_legs(record, is_for_room) : std::nullopt)
        throw Error::Exception(Fault::plate_too_narrow, told(record, *legs), e.where(), e.for_log());
    throw Error::Exception(e.askCode(), cause.starts_with(meaning) ? cause : meaning + " (" + cause + ")", e.where(),
                           e.for_log());
}

std::vector<double> FILLWELD_ask_fitting_legs(FILLWELD_appl_data_s record) try {
    FILLWELD_update_seed_points(record);
    const UNDO_scope only_looking("legs");
    std::optional<TwoLegs> legs = legs_of(record);
    double built = share_built(record);
    if (built == 0) {
        legs = longest_legs(record, true);
        if (!legs) return {};
        for (double& leg : *legs) leg = std::stod(text_of(record, leg));
        built = share_built(with(*legs, record));
    }
    // Half of that is enough where it fits all along.
    const auto at = [&](double share) { return TwoLegs{(*legs)[0] * share, (*legs)[1] * share}; };
    for (const double whole : {0.98, 0.5}) {
        if (built > whole) return {(*legs)[0], (*legs)[1]};
        const auto fits = [&](double share) { return share_built(with(at(share), record)) > whole; };
        if (!fits(0.5)) continue;
        const TwoLegs most = at(0.5 + Math::most_below(0.5, 0.02, [&](double more) { return fits(0.5 + more); }));
        return {std::stod(text_of(record, most[0])), std::stod(text_of(record, most[1]))};
    }
    return {(*legs)[0], (*legs)[1]};
} catch (...) {
    ERROR_acknowledge(); // its plates do not meet, or all is welded
    return {};
}

std::string FILLWELD_ask_refusal(FILLWELD_appl_data_s record) try {
    FILLWELD_update_seed_points(record);
    const auto legs = longest_legs(record, true);
    return legs ? told(record, *legs) : "";
} catch (...) {
    ERROR_acknowledge(); // others have filled the joint since
    return {};
}
