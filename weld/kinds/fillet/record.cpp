// The places where the plates were picked. They are those of the weld's own part, whatever assembly shows it.
#include "weld/kinds/fillet/record.h"
#include "host/builder/sc_collector.h"
#include "host/geometry/faces.h"
#include "host/part/body.h"
#include "host/part/xform.h"
#include "weld/kinds/fillet/faults.h"
#include <algorithm>

static std::vector<SC_entity> faces_of(tag_t collector) { // without datum planes
    const auto* picked = KYR::OM::find_as<SC_collector>(collector);
    std::vector<SC_entity> out = picked ? picked->AskEntities() : std::vector<SC_entity>{};
    std::erase_if(out, [](const SC_entity& e) { return PX_ask_ptag_of_ky_eid(e.entity) == BV_ENTITY_null; });
    return out;
}
static Matrix4 to_weld_part(const SC_entity& face) { return face.xform ? XFORM_ask_xform(face.xform) : Matrix4{}; }

std::optional<FILLWELD_seed> FILLWELD_ask_nearest_seed(tag_t collector, const Point3& point) {
    std::optional<FILLWELD_seed> best;
    for (const SC_entity& face : faces_of(collector)) {
        const Matrix4 place = to_weld_part(face);
        const auto hit = FaceFinder(tag_span(&face.entity, 1)).nearest(apply(inverse(place), point));
        if (!hit) continue;
        const Point3 found = apply(place, hit->point);
        if (!best || distance(found, point) < distance(best->point, point) - 1e-10)
            best = {face.entity, {hit->u, hit->v}, found};
    }
    return best;
}
std::optional<FILLWELD_seed> FILLWELD_ask_first_seed(tag_t collector) {
    const std::vector<SC_entity> faces = faces_of(collector);
    if (faces.empty()) return {};
    return FILLWELD_ask_nearest_seed(
        collector, apply(to_weld_part(faces[0]), PX_face_ask_normal_at_midpoint(faces[0].entity).point));
}

void FILLWELD_update_seed_points(FILLWELD_appl_data_s& r) {
    for (FILLWELD_face_set_s* s : {&r.face_set1, &r.face_set2}) {
        if (!s->seed_face || PX_ask_ptag_of_ky_eid(s->seed_face) == BV_ENTITY_null) continue;
        try {
            s->seed_point = MODL_ask_face_props(s->seed_face, s->seed_parameters[0], s->seed_parameters[1]).point;
        } catch (const KYR::Error::Exception& e) { ERROR_raise(Fault::place_off_its_face, e.what()); }
        const std::vector<SC_entity> faces = faces_of(s->collector);
        if (const auto face = std::ranges::find(faces, s->seed_face, &SC_entity::entity); face != faces.end())
            s->seed_point = apply(to_weld_part(*face), s->seed_point);
        if (s == &r.face_set1) r.face_set2.seed_point = s->seed_point; // until the second has one of its own
    }
}
