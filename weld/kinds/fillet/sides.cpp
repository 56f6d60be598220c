// Which faces of a plate a fillet may lie on.
#include "host/builder/sc_collector.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/math/box_tree.h"
#include "host/part/body.h"
#include "host/part/xform.h"
#include "weld/base/plates/candidates.h"
#include "weld/kinds/fillet/construction.h"
#include <algorithm>
#include <numbers>

namespace KYR::Weld::Fillet {
namespace {
std::vector<SC_entity> picked_on(const Task& task, int side) {
    const auto* picked = OM::find_as<SC_collector>(task.set[side]->collector);
    return picked ? picked->AskEntities() : std::vector<SC_entity>{};
}
ShownFace in_place(const SC_entity& face) { return {face.entity, XFORM_ask_place(face.xform)}; }
bool is_free_form(BV_ENTITY_t face) { return BV_ENTITY_ask_class(BV_FACE_ask_surf(face)) >= BV_CLASS::bsurface; }
bool is_face(const SC_entity& e) { return BV_ENTITY_ask_class(PX_ask_ptag_of_ky_eid(e.entity)) == BV_CLASS::face; }

// How near it comes to them; more than `reach` when it lies farther off.
BV_range_r range_to(const ShownFace& face, const std::vector<ShownFace>& others, double reach) {
    BV_range_r nearest;
    nearest.distance = HUGE_VAL;
    for (const ShownFace& f : others) {
        if (nearest.distance <= touching) break;
        const double most = std::min(reach, nearest.distance);
        if (squared_gap(f.Box(), face.Box()) > most * most) continue;
        if (const BV_range_r r = BV_range(face.Entity(), f.Entity(), {most}); r && r.distance < nearest.distance)
            nearest = r;
    }
    return nearest;
}

struct Step { // over a smooth edge to the next face
    const SC_entity &from, &to;
    BV_ENTITY_t edge;

    bool runs_along(const Vector3& way, const Point3& p) const { // there
        const Matrix4 place = XFORM_ask_place(from.xform);
        const Point3 own = Math::apply(inverse(place), p);
        return BV_range(edge, own, {touching}) &&
               std::abs(dot(way, Math::apply(place, BVP_EDGE_EvalTangentAtPoint(edge, own)))) > 0.7 * length(way);
    }
};
// Beyond an edge that runs beside the root the toes may lie on the next face. Where the root itself crosses the edge,
// it goes on only over the rounding beside a flat face on which the other plate stands: whoever picks one side of a
// tube, or one half of a side that is divided across, means that alone. Nor does the rounded rim of a hole lead a weld
// into that.
bool is_reached(const Step& step, const std::vector<ShownFace>& other, double reach) {
    const ShownFace picked = in_place(step.from), next = in_place(step.to);
    const BV_range_r gap = range_to(next, other, reach);
    if (gap.distance > reach || range_to(picked, other, gap.distance + touching).distance > gap.distance + touching)
        return false;
    const Vector3 out = BVP_FACE_evaluate_normal(gap.b.entity, gap.b.point),
                  root = cross(out, BVP_FACE_evaluate_normal(picked.Entity(), gap.a.point));
    if (gap.distance > touching && step.runs_along(root, gap.a.point)) return true;
    if (next.FlatNormal() || !picked.FlatNormal()) return false;
    const double behind = reach / 10;
    return bool(BV_range(BV_list{next.Entity(), picked.Entity()}, gap.a.point - out * behind, {behind / 2}));
}
} // namespace

// Those that were picked, and what runs on from them without an edge, as far as the weld gets there.
std::vector<SC_entity> faces_of(const Task& task, int side) {
    constexpr double smooth = 1e-3;
    std::vector<SC_entity> faces = picked_on(task, side);
    std::vector<ShownFace> other;
    const double reach = task.leg(side) * (side && task.record.throat_toggle ? std::numbers::sqrt2 : 1);
    for (std::size_t i = 0; i < faces.size(); ++i) {
        if (!is_face(faces[i])) continue;
        const BV_ENTITY_t own = PX_ask_ptag_of_ky_eid(faces[i].entity);
        for (const BV_ENTITY_t edge : BV_FACE_ask_edges(own)) {
            if (!BV_EDGE_is_smooth(edge, smooth)) continue;
            const SC_entity next{pxlook(BVP_FACE_GetAdjacentFace(own, edge)), faces[i].xform};
            if (!next.entity || std::ranges::count(faces, next)) continue;
            if (is_free_form(own) != is_free_form(PX_ask_ptag_of_ky_eid(next.entity))) continue;
            if (other.empty())
                for (const SC_entity& f : picked_on(task, 1 - side))
                    if (is_face(f)) other.push_back(in_place(f));
            if (is_reached({faces[i], next, edge}, other, reach)) faces.push_back(next);
        }
    }
    return faces;
}
} // namespace KYR::Weld::Fillet
