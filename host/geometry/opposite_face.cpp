// Looks through a wall from a point well inside one of its faces.
#include "host/geometry/opposite_face.h"
#include "host/geometry/faces.h"
#include "host/kernel/topology.h"

BV_ENTITY_t SMD_ask_opposite_face(BV_ENTITY_t face) {
    constexpr double thinnest = 1e-7;
    const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(face);
    if (!inside) return BV_ENTITY_null;
    const BV_list faces = BV_BODY_ask_faces(BV_FACE_ask_body(face));
    for (const FaceHit& hit : FaceFinder(BV_span(faces)).ray(inside->point, -inside->normal))
        if (const BV_ENTITY_t other = faces[static_cast<std::size_t>(hit.index)]; hit.distance > thinnest)
            return other == face ? BV_ENTITY_null : other;
    return BV_ENTITY_null;
}
