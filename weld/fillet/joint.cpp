// Both plates as one sheet.
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "weld/fillet/construction.h"
#include "weld/fillet/openings.h"
#include "weld/fillet/origin.h"
#include <algorithm>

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

// Cuts the sheets down to the neighbourhood of the root. A rib along a tube meets it in one line, which parts nothing
// of the tube; of what is left here it does.
static void keep_near_root(const Task& task, const Sheets& sheets) {
    const Owned a(BV_ENTITY_copy(sheets[0])), b(BV_ENTITY_copy(sheets[1]));
    const BV_list root = BV_BODY_imprint_body(a, b, {}).edges;
    if (root.empty()) return;
    const Box3 box = FACETOPS_increase_box_3d(BV_TOPOL_find_box(root), 1.5 * std::max(task.leg(0), task.leg(1)));
    const Vector3 size = box.hi - box.lo;
    const Point3 base{(box.lo.x + box.hi.x) / 2, (box.lo.y + box.hi.y) / 2, box.lo.z};
    for (const Owned& sheet : sheets) {
        Owned block(BV_BODY_create_solid_block(base, {0, 0, 1}, {1, 0, 0}, size.x, size.y, size.z));
        BV_BODY_boolean_2(sheet, block.get(), {.function = BV_intersect});
    }
}

Joint join_plates(const Task& task, Sheets sheets) {
    int status = unite(sheets[0], sheets[1], task.tol);
    if (status == BV_boolean_undivided) {
        keep_near_root(task, sheets);
        status = unite(sheets[0], sheets[1], task.tol);
    }
    if (status != BV_boolean_done) ERROR_raise(3630026);
    fill_slits(task, sheets[0]);
    Joint joint{std::move(sheets[0]), {}};
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(joint.body)) joint.faces[side_of(f)].push_back(f);
    return joint;
}
} // namespace KYR::Weld::Fillet
