// Both plates as one sheet.
#include "host/kernel/modify.h"
#include "weld/fillet/construction.h"
#include "weld/fillet/origin.h"

namespace KYR::Weld::Fillet {

Task::Task(FILLWELD_appl_data_s& r)
    : record(r), to_kernel(r.frec ? PART_ask_bv_scale_factors(PART_ask_part_of_object(r.frec->ask_tag())).to_kernel
                                  : pxsfac().to_kernel),
      tol(r.distance_tol * to_kernel), set{&r.face_set1, &r.face_set2} {}

// What lies a little off its neighbour, as plates of imported parts do, is joined only when nothing else can be.
static int unite(BV_ENTITY_t sheet, BV_ENTITY_t other, double tol) {
    int status = BV_boolean_done;
    for (const double t : {1e-7, tol}) {
        const BV_boolean_r r = BV_FACE_boolean_2(BV_BODY_ask_faces(sheet), BV_BODY_ask_faces(other), {.tolerance = t});
        status = r.status;
        if (status == BV_boolean_done) break;
    }
    return status;
}

Joint join_plates(const Task& task, Sheets sheets) {
    Joint joint{std::move(sheets[0]), {}};
    if (unite(joint.body, sheets[1], task.tol) != BV_boolean_done) ERROR_raise(3630026);
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(joint.body)) joint.faces[side_of(f)].push_back(f);
    return joint;
}
} // namespace KYR::Weld::Fillet
