// Fires a ray both ways through a sheet.
#include "weld/base/plates/opposing_face.h"
#include "host/part/context.h"
#include <algorithm>

// Both rays start from the point in absolute coordinates, and their hits go into one list; a hit
// at the start counts once. The two hits are demanded before those on the given face are dropped,
// so one of them may be that face. The nearest of the rest is returned.
std::optional<RayHit> WELD_ADV_FindOpposingFace(const Point3& p, tag_t face, const Vector3& direction,
                                                tag_span bodies) {
    if (bodies.empty()) return {};
    const Point3 from = CONTEXT_adjust_point(CONTEXT_WORK_PART, p, CONTEXT_ABSOLUTE);
    const Vector3 way = CONTEXT_adjust_direction(CONTEXT_WORK_PART, direction, CONTEXT_ABSOLUTE);
    std::vector<RayHit> hits = INT_ray_body(from, way, bodies);
    for (const RayHit& behind : INT_ray_body(from, -way, bodies))
        if (behind.distance > scale_of(bodies[0]).tol()) hits.push_back(behind); // else both rays have it
    if (hits.size() < 2) return {};
    std::erase_if(hits, [&](const RayHit& hit) { return hit.face == face; });
    if (hits.empty()) return {};
    return std::ranges::min(hits, {}, &RayHit::distance);
}
