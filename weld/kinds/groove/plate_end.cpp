// Looks across the edges of the joint for the faces that a plate ends with.
#include "weld/kinds/groove/plate_end.h"
#include "host/feature/bref.h"
#include "host/feature/thickness.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/math/unit.h"
#include "host/part/xform.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/kinds/groove/feature.h"
#include <algorithm>

namespace KYR::Weld::Groove {
namespace {
double depth_below(BV_ENTITY_t top, BV_ENTITY_t edge, BV_ENTITY_t face) { // to which the face beside it leads down
    const Point3 middle = BVP_EDGE_get_mid_point(edge);
    const Vector3 up = BVP_FACE_evaluate_normal(top, middle);
    double depth = 0;
    for (const BV_ENTITY_t other : BV_FACE_ask_edges(face))
        depth = std::max(depth, dot(middle - CurveEvaluator(other).closest(middle).point, up));
    return depth;
}
bool is_sliver(BV_ENTITY_t face) { // such as a file may have at the tip of a mitre
    return !BV_FACE_ask_edges(face).empty() && BVP_FACE_ask_breadth(face) < fine;
}
BV_list beyond(BV_ENTITY_t edge, BV_ENTITY_t face) { // also beyond a sliver
    BV_list faces;
    for (const BV_ENTITY_t next : BV_EDGE_ask_faces(edge)) {
        if (next == face) continue;
        if (!is_sliver(next)) faces.push_back(next);
        for (const BV_ENTITY_t far : is_sliver(next) ? BVP_FACE_ask_long_edges(next) : BV_list{})
            for (const BV_ENTITY_t f : BV_EDGE_ask_faces(far))
                if (f != next && f != face) faces.push_back(f);
    }
    return faces;
}
// What leans down from the top, but leaves the plate an end below it. One that takes more than a third of the plate, or
// leaves less, may be the bevel that the weld is to fill: a rounding never is. An end that leans as far back is another
// bevel, unless the plate stands on it.
template <class Test>
bool breaks_edge(BV_ENTITY_t face, BV_ENTITY_t edge, BV_ENTITY_t top, bool may_be_bevel, const Test& stands_on) {
    const Vector3 up = BVP_FACE_evaluate_normal(top, BVP_EDGE_get_mid_point(edge));
    const auto level = [&](BV_ENTITY_t f) { return dot(BVP_FACE_GetMidFaceNormal(f).normal, up); };
    if (level(face) < 0.1 || level(face) > 0.95) return false; // a long taper is a top of its own
    const bool has_to_be_small = may_be_bevel && !BV_EDGE_is_smooth(edge, degrees);
    const double thickness = BVP_EDGE_measure_thickness(edge), depth = depth_below(top, edge, face),
                 left = has_to_be_small ? thickness / 3 : 2 * fine;
    if (depth > (has_to_be_small ? left : thickness - left)) return false;
    const Vector3 out = unit(BVP_FACE_GetMidFaceNormal(face).normal - up * level(face));
    const auto looks_out = [&](BV_ENTITY_t f) { return dot(BVP_FACE_GetMidFaceNormal(f).normal, out) > 0.3; };
    for (const BV_ENTITY_t far : BVP_FACE_ask_long_edges(face))
        for (const BV_ENTITY_t end : BV_EDGE_ask_faces(far))
            if (end != face && end != top && looks_out(end) && (level(end) > -0.26 || stands_on(end)) &&
                depth_below(top, edge, end) > depth + left)
                return true;
    return false;
}
// As the wall of a square tube does round its corner, or the web of a rolled beam up its flange. What is rounded by
// less than the depth of the weld is a broken edge.
bool goes_on_round(BV_ENTITY_t face, BV_ENTITY_t edge, BV_ENTITY_t top, double depth) {
    if (!BV_EDGE_is_smooth(edge, degrees)) return false;
    const double below = depth_below(top, edge, face);
    return below < fine || below > 0.9 * depth;
}
bool is_wall_of_groove(BV_ENTITY_t face) { // another weld fills it
    const auto label = FREF_ask_face_label_of_face(face);
    return label && parms_of<WeldGrooveBCParms>(OM::find_as<FEATURE_RECORD>(label->frec));
}
// The face that ends the plate, where that is nearest; looking outwards. A broken edge doesn't reach as far as the
// weld, nor as far as the end that lies behind it. Where another weld's groove has cut the plate both count.
template <class Test>
PlateStop end_beside(BV_ENTITY_t face, BV_ENTITY_t top, const Point3& here, double depth, const Test& crosses_joint) {
    const Vector3 up = BVP_FACE_evaluate_normal(top, here);
    const auto reach = [&](BV_ENTITY_t f) { // down, or along the top
        const double rises = dot(BVP_FACE_evaluate_normal(f, here), up);
        return BVP_FACE_ask_breadth(f) * std::sqrt(std::max(0., 1 - rises * rises));
    };
    const bool is_cut = is_wall_of_groove(face);
    const Vector3 normal = BVP_FACE_evaluate_normal(face, here);
    BV_ENTITY_t end = face;
    if (is_cut || reach(face) < 0.9 * depth)
        for (const BV_ENTITY_t edge : BVP_FACE_ask_long_edges(face))
            for (const BV_ENTITY_t beyond : BV_EDGE_ask_faces(edge))
                if (beyond != top && reach(beyond) > reach(end) &&
                    crosses_joint(BVP_FACE_evaluate_normal(beyond, here)) &&
                    (!is_cut || dot(BVP_FACE_evaluate_normal(beyond, here), normal) > fine))
                    end = beyond;
    const auto plane_of = [&](BV_ENTITY_t f) {
        const FaceHit hit = *FaceFinder(BV_list{f}).nearest(here);
        // A bevel that ends above the root would lead the weld out of the plate: there it leans as much less.
        Vector3 out = hit.normal - up * (std::max(0., dot(hit.normal, up)) * std::max(0., 1 - reach(f) / depth));
        VEC3_unitize(out);
        return EndPlane{hit.point, out};
    };
    return {plane_of(is_cut ? face : end), plane_of(end)};
}
// Whether a face leads away from the other plate, as the rounded corner of a block does, and not along the joint.
bool leads_away(const SC_entity& face, const BV_list& other) {
    const CurveEnds e = CurveEvaluator(BVP_FACE_ask_long_edges(PX_ask_ptag_of_ky_eid(face.entity))[0]).ends();
    const auto way = [&](const Point3& p) { return BV_range(other, apply(XFORM_ask_place(face.xform), p)).distance; };
    return std::abs(way(e.start) - way(e.end)) > distance(e.start, e.end) / 2;
}
} // namespace

std::vector<SC_entity> TopsOf(const GWELD_data_set_s& plate, const GWELD_data_set_s& other, double depth) {
    const auto* picked = OM::find_as<SC_collector>(plate.faces);
    const std::vector<SC_entity> all = picked ? picked->AskEntities() : std::vector<SC_entity>{};
    const auto is_picked = [&](BV_ENTITY_t face) {
        return std::ranges::count(all, pxlook(face), &SC_entity::entity) > 0;
    };
    std::vector<SC_entity> tops = all;
    std::erase_if(tops, [&](const SC_entity& e) {
        const BV_ENTITY_t face = PX_ask_ptag_of_ky_eid(e.entity);
        if (all.size() < 2 || BV_ENTITY_ask_class(face) != BV_CLASS::face) return false;
        if (is_sliver(face)) return true;
        bool breaks = false, ends = false, is_wide = false; // it lies between a top and what was not picked
        std::optional<Vector3> up;
        for (const BV_ENTITY_t edge : BVP_FACE_ask_long_edges(face))
            for (const BV_ENTITY_t next : BV_EDGE_ask_faces(edge)) {
                if (next == face) continue;
                if (!is_picked(next)) {
                    ends = true;
                    continue;
                }
                const Vector3 normal = BVP_FACE_GetMidFaceNormal(next).normal;
                if (dot(up.value_or(normal), normal) < 0.5) return false; // the rounded corner of a block
                up = normal;
                breaks = breaks || breaks_edge(face, edge, next, true, [](BV_ENTITY_t) { return false; });
                is_wide = is_wide || goes_on_round(face, edge, next, depth);
            }
        return breaks && ends &&
               !(is_wide && leads_away(e, PlaceFaces(OM::find_as<SC_collector>(other.faces)).faces()));
    });
    return tops.empty() ? all : tops;
}

static double area_of(const std::vector<SC_entity>& faces) {
    BV_list all;
    for (const SC_entity& face : faces) all.push_back(PX_ask_ptag_of_ky_eid(face.entity));
    return BV_TOPOL_eval_mass_props(all).amount;
}
PlateEnd::PlateEnd(const std::vector<SC_entity>& tops, const std::vector<G1Piece>& pieces, int side, bool fills_bevels,
                   const FaceFinder* floor) {
    std::vector<SC_entity> ends, broken;
    for (const SC_entity& face : tops) {
        const Matrix4 place = XFORM_ask_place(face.xform);
        const auto is_of_joint = [&](BV_ENTITY_t edge) {
            const Point3 middle = apply(place, BVP_EDGE_get_mid_point(edge));
            return std::ranges::any_of(pieces, [&](const G1Piece& piece) {
                return std::ranges::any_of(piece.edges[side], [&](BV_ENTITY_t e) {
                    return distance(BVP_EDGE_get_mid_point(e), middle) < fine;
                });
            });
        };
        const auto is_top = [&](BV_ENTITY_t f) { return std::ranges::count(tops, pxlook(f), &SC_entity::entity) > 0; };
        const auto stands_on = [&](BV_ENTITY_t f) {
            const BV_point_on foot = BVP_FACE_GetMidFaceNormal(f);
            return floor && dot(floor->nearest(apply(place, foot.point))->normal, apply(place, foot.normal)) <
                                -std::cos(15 * degrees);
        };
        const BV_ENTITY_t top = PX_ask_ptag_of_ky_eid(face.entity);
        for (const BV_ENTITY_t edge : BV_FACE_ask_edges(top))
            for (const BV_ENTITY_t next : is_of_joint(edge) ? beyond(edge, top) : BV_list{}) {
                if (is_top(next)) continue;
                const bool is_broken = breaks_edge(next, edge, top, fills_bevels, stands_on);
                (is_broken ? broken : ends).push_back({pxlook(next), face.xform});
                for (const BV_ENTITY_t far : is_broken ? BVP_FACE_ask_long_edges(next) : BV_list{})
                    for (const BV_ENTITY_t beyond : BV_EDGE_ask_faces(far))
                        if (beyond != next && !is_top(beyond)) ends.push_back({pxlook(beyond), face.xform});
            }
    }
    if (ends.empty()) return;
    end.emplace(PlaceFaces(ends).sheets);
    is_side = area_of(ends) > area_of(tops);
    if (!broken.empty()) brink.emplace(PlaceFaces(broken).sheets);
}

std::optional<PlateStop> EndAt(const std::vector<SC_entity>& tops, const Point3& corner, const Vector3& inwards,
                               double depth, Role role) {
    for (const SC_entity& face : tops) {
        const Matrix4 place = XFORM_ask_place(face.xform);
        const Point3 here = apply(inverse(place), corner);
        const BV_ENTITY_t top = PX_ask_ptag_of_ky_eid(face.entity);
        const auto along_joint = [&](const Vector3& normal) { return dot(apply(place, normal), inwards); };
        const auto crosses_joint = [&](const Vector3& normal) {
            return std::abs(along_joint(normal)) > std::cos(80 * degrees);
        };
        for (const BV_ENTITY_t edge : BV_FACE_ask_edges(top)) {
            const CurveHit at = CurveEvaluator(edge).closest(here);
            const EndPlane border{here, cross(at.tangent, BVP_FACE_evaluate_normal(top, here))};
            if (at.distance > fine || !crosses_joint(border.inwards)) continue;
            PlateStop end{border, border}; // of a face that was linked alone
            for (const BV_ENTITY_t next : beyond(edge, top)) {
                const bool is_round = goes_on_round(next, edge, top, depth),
                           looks_back = along_joint(BVP_FACE_evaluate_normal(next, here)) > 0;
                if (role != Role::butted && (is_round || (role == Role::standing && looks_back))) return {};
                if (!is_round && (role != Role::floor || looks_back))
                    end = end_beside(next, top, here, depth, crosses_joint);
            }
            const auto placed = [&](const EndPlane& e) {
                return EndPlane{apply(place, e.point),
                                apply(place, along_joint(e.inwards) < 0 ? -e.inwards : e.inwards)};
            };
            if (crosses_joint(end.face.inwards)) return PlateStop{placed(end.face), placed(end.own)};
        }
    }
    return {};
}
} // namespace KYR::Weld::Groove
