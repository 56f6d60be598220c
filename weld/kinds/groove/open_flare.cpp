// Looks for welds all along a groove, as far as both plates go.
#include "weld/kinds/groove/open_flare.h"
#include "host/builder/sc_collector.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/measure.h"
#include "host/part/occurrence.h"
#include "weld/base/plates/bystanders.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/kinds/groove/bottom_line.h"
#include "weld/kinds/groove/create.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/flanks.h"
#include "weld/kinds/groove/joint.h"
#include "weld/kinds/groove/terms.h"
#include <algorithm>

namespace KYR::Weld::Groove {
namespace {
using Welds = std::vector<Neighbour>;
Welds welds_between_plates_of(const GWELD_appl_data_s& groove) {
    tag_list plates;
    for (const tag_t faces : {groove.first_set.faces, groove.second_set.faces})
        for (const tag_t f : OM::find_as<SC_collector>(faces)->AskKyEids()) plates.push_back(ES_solid_ask_body(f));
    Welds welds =
        BodiesNear(BV_TOPOL_find_box(PlaceFaces(OM::find_as<SC_collector>(groove.first_set.faces)).sheets.get()));
    std::erase_if(welds, [&](const Neighbour& n) {
        if (!n.weld) return true;
        const tag_list joined = JoinedPlates(n.weld, OCC_is_occurrence(n.shown) ? OCC_ask_part_occurrence(n.shown) : 0);
        return !std::ranges::all_of(plates, [&](tag_t plate) { return std::ranges::count(joined, plate) > 0; });
    });
    return welds;
}

bool are_filled(const std::vector<Point3>& amid, const Welds& welds) { // but for where others only reach into it
    const auto held = std::ranges::count_if(amid, [&](const Point3& p) {
        return std::ranges::any_of(welds, [&](const Neighbour& n) { return n.Holds(p); });
    });
    return 2 * held > std::ssize(amid);
}
std::vector<Stretch> stretches_of(GWELD_appl_data_s& groove, const Joint& joint) { // a row has several
    const auto between = [&, k = groove.scale.to_kernel](double start, double end) {
        return Stretch{start * k, joint.length() - end * k};
    };
    if (groove.skip_method != GWELD_method::skip)
        return {between(groove.start_distance.value, groove.end_distance.value)};
    return each(LayOutSegments(groove, joint.length() * groove.scale.to_part, joint.closed()),
                [&](const SkipSegment& s) { return between(s.start, s.end); });
}
// Below the top, between the walls that an earlier groove has left. A weld from the other side may come up there, too.
std::vector<Point3> places_amid(const Joint& joint, const std::vector<Stretch>& stretches) {
    const std::size_t places = 1 + 8 / std::max<std::size_t>(1, stretches.size());
    std::vector<Point3> amid;
    for (const Stretch& along : stretches)
        for (std::size_t i = 0; i < places; ++i) {
            const Section s = joint.section(joint.start_at(std::lerp(along.from, along.to, (i + 0.5) / places)));
            Vector3 up = s.rim[0].up + s.rim[1].up;
            VEC3_unitize(up);
            amid.push_back(middle(s.rim[0].edge, s.rim[1].edge) - up * (std::ranges::max(joint.sizes().depth) / 8));
        }
    return amid;
}
} // namespace

std::optional<Flare> FindFlare(GWELD_appl_data_s groove) try {
    constexpr int places = 9;
    const UNDO_scope only_looking("preview");
    CheckDepths(groove);
    GWELD_evaluate_help_points(groove);
    std::array side = PickedSides(groove);
    if (IsFlatSecond(side)) std::swap(side[0], side[1]);
    const Flanks flanks(side);
    const PART_scale& scale = groove.scale;
    double& depth = groove.section.penetration_depth.value;
    for (const double least = depth / 100; depth > least;) try {
            const FlareLine line = FindFlareLine(flanks, side, groove);
            if (line.within.bottom.apart() * scale.to_part >= 0.95 * depth) return {}; // hardly more than a gap
            std::vector<Point3> bottom;
            for (const Station& s : line.stations) bottom.push_back(s.bottom.on[0]);
            const Owned curve(CurveThrough(bottom, 1e-7));
            Flare flare{depth};
            for (int i = 0; i < places; ++i) {
                const Point3 p = CurveEvaluator(curve.get()).at_share((i + 0.5) / places).point;
                const auto way = [&](const Station& s) { return distance(s.bottom.on[0], p); };
                const Station& beside = *std::ranges::min_element(line.stations, {}, way);
                const Vector3 up = beside.above.on[0] - beside.bottom.on[0]; // as far as the groove is deep
                const Facing within = flanks.near(p + up / 2);
                flare.amid.push_back(middle(within.on[0], within.on[1]));
                if (i == places / 2) flare.bottom = p, flare.behind = p - up;
            }
            return flare;
        } catch (const TooDeep& flare) { depth = std::min(0.999 * depth, flare.deepest * scale.to_part); }
    return {};
} catch (const Error::Exception&) {
    ERROR_acknowledge();
    return {};
}

std::optional<double> PickOpenFlare(GWELD_appl_data_s& groove) {
    const Welds welds = welds_between_plates_of(groove);
    const auto first = welds.empty() ? std::nullopt : FindFlare(groove);
    if (!first) return {};
    if (!are_filled(first->amid, welds)) return first->deepest;
    const double to_kernel = groove.scale.to_kernel, depth = groove.section.penetration_depth.value;
    for (GWELD_data_set_s* set : {&groove.first_set, &groove.second_set}) {
        GWELD_set_help_point(*set, first->behind * (1 / to_kernel));
        if (distance(set->help_point, first->bottom * (1 / to_kernel)) < depth / 10)
            ERROR_raise(Fault::flare_filled); // a rounding ends there, and has one side only
    }
    GWELD_evaluate_help_points(groove);
    const auto other = FindFlare(groove);
    if (!other || are_filled(other->amid, welds)) ERROR_raise(Fault::flare_filled);
    return other->deepest;
}

void RefuseWhereAllIsWelded(const GWELD_appl_data_s& picked, GWELD_appl_data_s now) {
    if (IsFlared(now.section.groove_shape) || now.number_of_face_sets == 1) return;
    const Welds welds = welds_between_plates_of(picked);
    if (welds.empty()) return;
    GWELD_evaluate_help_points(now);
    const Joint joint(now);
    if (are_filled(places_amid(joint, stretches_of(now, joint)), welds)) ERROR_raise(Fault::flare_filled);
}
} // namespace KYR::Weld::Groove
