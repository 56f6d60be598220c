// Finds places on picked faces.
#include "weld/base/geometry/seeds.h"
#include "host/builder/sc_collector.h"
#include "host/geometry/faces.h"
#include "host/math/unit.h"
#include "host/part/body.h"
#include "host/part/xform.h"

namespace KYR::Weld {
// Turns picked faces and a point into a Seed. NearestSeed runs SeedOn over the faces of the
// collector and keeps the best, and FirstSeed calls it with the middle of the first face. Points
// go in and come out in the collector's part, while the search itself runs in the part of each
// face.
static std::vector<SC_entity> faces_of(tag_t collector) { // without datum planes, and edges that a script has put there
    const auto* picked = OM::find_as<SC_collector>(collector);
    return those(picked ? picked->AskEntities() : std::vector<SC_entity>{}, [](const SC_entity& e) {
        return BV_ENTITY_ask_class(PX_ask_ptag_of_ky_eid(e.entity)) == BV_CLASS::face;
    });
}

std::optional<Seed> SeedOn(const SC_entity& face, const Point3& point) {
    const Matrix4 place = XFORM_ask_xform(face.xform);
    const auto hit = FaceFinder(tag_span(&face.entity, 1)).nearest(apply(inverse(place), point));
    if (!hit) return {};
    return Seed{face.entity, {hit->u, hit->v}, apply(place, hit->point), unit(apply(place, hit->normal)), face.xform};
}
std::optional<Seed> NearestSeed(tag_t collector, const Point3& point) {
    std::optional<Seed> best;
    for (const SC_entity& face : faces_of(collector))
        if (const auto seed = SeedOn(face, point);
            seed && (!best || distance(seed->point, point) < distance(best->point, point) - 1e-10))
            best = seed;
    return best;
}
std::optional<Seed> FirstSeed(tag_t collector) {
    const std::vector<SC_entity> faces = faces_of(collector);
    if (faces.empty()) return {};
    // All faces compete for this point, so the seed may lie on another than the first.
    return NearestSeed(collector,
                       apply(XFORM_ask_xform(faces[0].xform), PX_face_ask_normal_at_midpoint(faces[0].entity).point));
}

Matrix4 PlaceOfPicked(tag_t collector, tag_t face) {
    const std::vector<SC_entity> faces = faces_of(collector);
    const auto picked = std::ranges::find(faces, face, &SC_entity::entity);
    // A face picked more than once gets the place of its first entry; one not found is treated as
    // having xform 0.
    return XFORM_ask_xform(picked == faces.end() ? 0 : picked->xform);
}
} // namespace KYR::Weld
