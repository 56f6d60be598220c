// Names the plates that were put into a fillet after it was built, such as a gusset.
#include "weld/base/plates/surroundings.h"
#include "host/jam/identifier.h"
#include "host/part/measure.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/kinds/fillet/faults.h"
#include "weld/kinds/fillet/feature.h"
#include <algorithm>

namespace KYR::Weld {
namespace {
// Several subsets may show one plate in the same place.
bool is_in_place_of(const Box3& a, const Box3& b) {
    constexpr double together = 1e-7;
    return distance(a.lo, b.lo) < together && distance(a.hi, b.hi) < together;
}
bool is_joined(const Box3& plate, const ConnectedParts& joined) {
    return std::ranges::any_of(joined, [&](const tag_list& bodies) {
        return std::ranges::any_of(bodies, [&](tag_t body) {
            const auto box = BoxInAssembly(body);
            return box && is_in_place_of(*box, plate);
        });
    });
}

std::string plates_in(FEATURE_RECORD& f, const Candidates& assembly) {
    const tag_t weld = FREC_ask_body_eid(f);
    std::optional<Box3> box = BoxInAssembly(weld);
    if (!box) return {};
    FILLWELD_appl_data_s record(&f);
    parms_of<FilletWeldParms>(&f)->read_parms(true, record);
    const double leg = record.face_set1.leg.value, touching = leg * scale_of(weld).to_kernel / 50;
    box->lo = box->lo + Vector3{touching, touching, touching};
    box->hi = box->hi - Vector3{touching, touching, touching};
    std::string names;
    std::optional<ConnectedParts> joined;
    for (const Candidates::Body* plate : assembly.BodiesNear(*box, 0)) {
        if (plate->sheet || plate->of_weld) continue;
        if (!joined) joined = AskConnectedParts(f.ask_tag());
        if (!is_joined(*BoxInAssembly(plate->tag), *joined) && ES_is_crossed(weld, plate->tag, leg))
            names += (names.empty() ? "" : ", ") + JAM::ask_identifier(plate->tag);
    }
    return names;
}

} // namespace

void FilletWeldParms::AddNotes(Surroundings& surroundings, std::vector<FREC_diagnostic>& notes) {
    FEATURE_RECORD& f = *Feature();
    if (LinksBroken()) return; // without its own plate it says so
    const Candidates* assembly = surroundings.Around(f);
    if (const std::string plates = assembly ? plates_in(f, *assembly) : ""; !plates.empty())
        notes.push_back(
            {Fault::plate_in_weld, "The weld runs through " + plates + "; one that is made anew ends there", 2});
}
} // namespace KYR::Weld
