// Looks up the faces of plates, and how they hang together.
#include "weld/kinds/needed/plate_sides.h"
#include "host/feature/thickness.h"
#include "host/geometry/curve.h"
#include "host/kernel/measure.h"
#include "host/math/box_tree.h"
#include "host/part/body.h"
#include "weld/kinds/fillet/construction.h"
#include <algorithm>

namespace KYR::Weld::Needed {
// Takes a plate apart into its faces once, and answers questions about them from that list. Tags
// and kernel faces are paired by their index, so both must come in the same order. Selections of
// sides are pointers into the plate's own list, and hold only while that list stays as it is.
// Thickness comes from a ray shot into the solid from a point on a face.
Plate::Plate(const Neighbour& n, Joints::Scene& scene)
    : body(n), tag(n.shown), piece(Joints::PieceOf(tag)), solid(scene(piece)), box(n.box) {
    const tag_list tags = ES_solid_ask_faces(tag);
    const BV_list faces = BV_BODY_ask_faces(solid);
    for (std::size_t i = 0; i < faces.size(); ++i) {
        const BV_ENTITY_t f = faces[i];
        BV_list hole_edges;
        for (const BV_ENTITY_t loop : BV_FACE_ask_loops(f))
            if (BV_LOOP_ask_type(loop) == BV_LOOP_TYPE::inner)
                std::ranges::copy(BV_LOOP_ask_edges(loop), std::back_inserter(hole_edges));
        sides.push_back({tags[i], f, BV_TOPOL_find_box(f), BV_FACE_ask_edges(f), hole_edges, BVP_FACE_is_planar(f),
                         BVP_FACE_GetMidFaceNormal(f), FaceFinder(BV_list{f})});
    }
}

// Squares spare a root; the test is strict, so a reach of 0 finds nothing, not even boxes that
// overlap.
bool lie_near(const Box3& a, const Box3& b, double reach) { return squared_gap(a, b) < reach * reach; }
Sides sides_near(const Plate& plate, const Box3& box, double reach) {
    Sides sides;
    for (const Side& s : plate.sides)
        if (lie_near(s.box, box, reach)) sides.push_back(&s);
    return sides;
}
Sides sides_of(const Plate& plate, const Joints::Pieces& faces) {
    const tag_list tags = Joints::Shown(faces);
    Sides sides;
    // They come in the plate's order, not in that of `faces`, and once each even if a tag is given
    // twice.
    for (const Side& s : plate.sides)
        if (std::ranges::count(tags, s.tag)) sides.push_back(&s);
    return sides;
}

std::optional<BV_pick> far_side(const Plate& plate, const Point3& on, const Vector3& normal) {
    const std::vector<BV_pick> through = BV_BODY_pick_faces(plate.solid, on, -normal);
    // The ray also meets the face it starts from, at about 0, which must not pass for the far one:
    // of hits at 0 and 0.01 the second counts.
    const auto behind = std::ranges::find_if(through, [](const BV_pick& hit) { return hit.t > touching; });
    return behind == through.end() ? std::nullopt : std::optional(*behind);
}
double metal_behind(const Plate& plate, const Point3& on, const Vector3& normal) {
    const auto behind = far_side(plate, on, normal);
    return behind ? behind->t : 0;
}
bool is_hollow(const Side& rounding) {
    // The borders of a hollow rounding stand above its middle: over a quarter circle of radius
    // 0.01 by 0.01 * (1 - cos 45°), about 0.003. On a bulging one they lie below.
    return std::ranges::any_of(rounding.edges, [&](BV_ENTITY_t e) {
        const CurveEvaluator edge(e); // which may go all round
        const Point3 aside = edge.at_share(0.25).point;
        return dot(aside - rounding.middle.point, rounding.middle.normal) > touching;
    });
}
bool is_end(const Side& side) {
    // Kept in a mutable field, as sides are handed round as const; two threads must not ask the
    // same side at once.
    if (!side.end) side.end = BVP_FACE_is_end_of_plate(side.face);
    return *side.end;
}
} // namespace KYR::Weld::Needed
