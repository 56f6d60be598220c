// The places where the plates were picked. They are those of the weld's own part, whatever assembly shows it.
#include "weld/kinds/fillet/record.h"
#include "host/geometry/faces.h"
#include "host/part/body.h"
#include "weld/kinds/fillet/faults.h"

void FILLWELD_update_seed_points(FILLWELD_appl_data_s& r) {
    for (FILLWELD_face_set_s* s : {&r.face_set1, &r.face_set2}) {
        if (!s->seed_face || PX_ask_ptag_of_ky_eid(s->seed_face) == BV_ENTITY_null) continue;
        try {
            s->seed_point = MODL_ask_face_props(s->seed_face, s->seed_parameters[0], s->seed_parameters[1]).point;
        } catch (const KYR::Error::Exception& e) { ERROR_raise(Fault::place_off_its_face, e.what()); }
        s->seed_point = apply(KYR::Weld::PlaceOfPicked(s->collector, s->seed_face), s->seed_point);
        if (s == &r.face_set1) r.face_set2.seed_point = s->seed_point; // until the second has one of its own
    }
}
