// Measures plates where they lie in their own part, in metres.
#include "host/feature/thickness.h"
#include "host/feature/bref.h"
#include "host/geometry/curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/part/occurrence.h"
#include "host/part/part.h"
#include <algorithm>
#include <limits>

namespace {
constexpr double nothing = 1e-9, without_far_side = std::numeric_limits<double>::infinity();
struct Line {
    Point3 start, end;
};
Line line_of(BV_ENTITY_t edge) {
    const CurveEnds ends = CurveEvaluator(edge).ends();
    return {ends.start, ends.end};
}

bool is_cut_by_weld(BV_ENTITY_t face) { // such as the walls and ledges of a groove
    const auto label = FREF_ask_face_label_of_face(face);
    return label && KYR::OM::find(label->frec) && label->frec != BREF_ask_bref_of_target(face)->GetMaker().tag;
}
// At one of three places on the line. The face may end a little before, at a bevel or mitre.
bool lies_below(const Line& line, const Vector3& down, BV_ENTITY_t face) {
    const Box3 box = BV_TOPOL_find_box(face);
    const double reach = 1.0001 * length(down);
    return std::ranges::any_of(std::array{0.2, 0.5, 0.8}, [&](double share) {
        const Point3 foot = line.start + (line.end - line.start) * share + down;
        return std::ranges::all_of(std::array{&Point3::x, &Point3::y, &Point3::z}, [&](auto axis) {
            return foot.*axis > box.lo.*axis - reach && foot.*axis < box.hi.*axis + reach;
        });
    });
}
double depth_below(BV_ENTITY_t side, const Line& line) {
    const BV_point_on top = BVP_FACE_GetMidFaceNormal(side);
    const Line from = BVP_FACE_is_planar(side) ? line : Line{top.point, top.point};
    double least = without_far_side;
    for (const BV_ENTITY_t far : BV_BODY_ask_faces(BV_FACE_ask_body(side))) {
        const BV_point_on other = BVP_FACE_GetMidFaceNormal(far);
        const double depth = dot(top.normal, top.point - other.point);
        if (dot(top.normal, other.normal) <= nothing - 1 && depth > nothing && depth < least && !is_cut_by_weld(far) &&
            lies_below(from, top.normal * -depth, far))
            least = depth;
    }
    const BV_ENTITY_t surface = BV_FACE_ask_surf(side);
    const bool is_bar = least == without_far_side && BV_ENTITY_ask_class(surface) == BV_CLASS::cylinder &&
                        dot(top.normal, top.point - BV_TOPOL_eval_mass_props(side).centre) > nothing;
    return is_bar ? BV_CYL_ask(surface).radius : least; // a round bar is as thick as it is deep
}
double as_shown(tag_t plate, double metres) {
    return metres == without_far_side ? 0 : metres * scale_of(plate).to_part;
}
} // namespace

double PLATE_ask_thickness(tag_t t) {
    const BV_ENTITY_t edge = PX_ask_ptag_of_ky_eid(t);
    double least = without_far_side;
    if (edge != BV_ENTITY_null)
        for (const BV_ENTITY_t side : BV_EDGE_ask_faces(edge))
            least = std::min(least, depth_below(side, line_of(edge)));
    return as_shown(t, least);
}
double PLATE_ask_thickness_below(tag_t side, tag_t curve) {
    const BV_ENTITY_t face = PX_ask_ptag_of_ky_eid(side);
    if (face == BV_ENTITY_null) return 0;
    Line line{};
    if (curve) {
        const double scale = scale_of(DIEDES_UTILS_OCC_ask_prototype_of_tag(side)).to_kernel;
        const auto in_plate = [&](const Point3& p) {
            return (OCC_is_occurrence(side) ? OCC_untransform_point(side, p) : p) * scale;
        };
        const CurveEnds ends = SWEEP_ask_ky_endpoints(curve);
        line = {in_plate(ends.start), in_plate(ends.end)};
    }
    return as_shown(side, depth_below(face, line));
}
// A groove weld may have cut away the edge from which a standing plate was bevelled. Its other side still borders on
// its foot.
double PLATE_ask_thickness_over(tag_t t) {
    const BV_ENTITY_t foot = PX_ask_ptag_of_ky_eid(t);
    if (foot == BV_ENTITY_null) return 0;
    const BV_list edges = BV_FACE_ask_edges(foot);
    const auto length_of = [](BV_ENTITY_t edge) { return BV_TOPOL_eval_mass_props(edge).amount; };
    double longest = 0, least = without_far_side;
    for (const BV_ENTITY_t edge : edges) longest = std::max(longest, length_of(edge));
    for (const BV_ENTITY_t edge : edges)
        for (const BV_ENTITY_t side : length_of(edge) > longest / 2 ? BV_EDGE_ask_faces(edge) : BV_list{})
            if (side != foot && !is_cut_by_weld(side)) {
                const double depth = depth_below(side, line_of(edge));
                if (depth == without_far_side) return 0;
                least = std::min(least, depth);
            }
    return as_shown(t, least);
}
