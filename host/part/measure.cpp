// Measures bodies and faces with the kernel, and turns its metres into what the user sees.
#include "host/part/measure.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/part/body.h"
#include "host/part/xform.h"
#include <algorithm>

// Answers questions about size, place and shape by asking the kernel in metres and scaling to the
// units of the part: once for lengths, squared for areas, cubed for volumes. Tags become kernel
// geometry here, or an error is raised if there is none. The geometry of an occurrence comes
// without its placement, so single points and directions are transformed afterwards, while boxes
// and comparisons of two bodies use placed copies, which whoever asked for them must delete.
static BV_ENTITY_t geometry_of(tag_t t) {
    const BV_ENTITY_t e = PX_ask_ptag_of_ky_eid(t);
    if (e == BV_ENTITY_null) ERROR_raise(Fault::no_such_object, "The body or face has no geometry at present");
    return e;
}
static Point3 as_shown(tag_t t, const Point3& in_metres) {
    // Scaling comes first, with the prototype's units, because the occurrence's transform takes
    // points as its prototype measures them.
    const Point3 p = in_metres * scale_of(DIEDES_UTILS_OCC_ask_prototype_of_tag(t)).to_part;
    return OCC_is_occurrence(t) ? OCC_transform_point(t, p) : p;
}

double ES_ask_volume(tag_t body) {
    const BV_ENTITY_t e = geometry_of(body);
    // The factor is cubed: in millimetres 0.001 cubic metres become 1000000. Bodies that are not
    // solid answer 0.
    return ES_solid_is_a_solid_body(body) ? BV_TOPOL_eval_mass_props(e).amount * std::pow(scale_of(body).to_part, 3)
                                          : 0;
}
double ES_ask_area(tag_t t) {
    const BV_mass mass = BV_TOPOL_eval_mass_props(geometry_of(t));
    // For a solid the amount is its volume and the periphery its area; for a face or sheet the
    // amount is already the area.
    return (ES_solid_is_a_solid_body(t) ? mass.periphery : mass.amount) * std::pow(scale_of(t).to_part, 2);
}
Point3 ES_ask_centroid(tag_t t) { return as_shown(t, BV_TOPOL_eval_mass_props(geometry_of(t)).centre); }

// The answer is a new body that belongs to the caller, so the model itself is never moved or cut.
// A face becomes a sheet body first.
static BV_ENTITY_t copy_in_place(tag_t t) {
    const BV_ENTITY_t own = geometry_of(t);
    const BV_ENTITY_t copy = ES_solid_is_a_face(t) ? BV_FACE_make_sheet_body(own) : BV_ENTITY_copy(own);
    if (OCC_is_occurrence(t)) {
        const BV_ENTITY_t move =
            XFORM_create_kernel_transform(OCC_ask_transform_of_occurrence(t), PART_ask_part_of_object(t));
        BV_BODY_transform(copy, move);
        BV_ENTITY_delete({move});
    }
    return copy;
}
double ES_ask_common_volume(tag_t solid, tag_t other) {
    const BV_ENTITY_t common = copy_in_place(solid), tool = copy_in_place(other);
    // Most bodies whose boxes share something lie apart, and to find that out takes a small part of the time.
    if (BV_TOPOL_clash(common, tool).empty() ||
        BV_BODY_boolean_2(common, {tool}, {BV_intersect}).bodies.empty()) { // both are as they were
        BV_ENTITY_delete({common, tool});
        return 0;
    }
    // The intersection has turned the first copy into the shared piece and used up the tool, so
    // one body is left to measure and delete.
    const double volume = BV_TOPOL_eval_mass_props(common).amount * std::pow(scale_of(solid).to_part, 3);
    BV_ENTITY_delete({common});
    return volume;
}
// The distance is in the units of the first body's part, whatever those of the second.
double ES_ask_gap(tag_t solid, tag_t other) {
    const BV_ENTITY_t bodies[] = {copy_in_place(solid), copy_in_place(other)};
    const double metres = BV_range(BV_BODY_ask_faces(bodies[0]), BV_BODY_ask_faces(bodies[1])).distance;
    BV_ENTITY_delete({bodies[0], bodies[1]});
    return metres * scale_of(solid).to_part;
}
// The box of a turned body is not the turned box, so an occurrence is measured on a copy in its place.
static Box3 box_in_place(tag_t occurrence) {
    const BV_ENTITY_t copy = copy_in_place(occurrence);
    const Box3 box = BV_TOPOL_find_box(copy);
    BV_ENTITY_delete({copy});
    return box;
}
Box3 ES_ask_box(tag_t t) {
    const Box3 box = OCC_is_occurrence(t) ? box_in_place(t) : BV_TOPOL_find_box(geometry_of(t));
    return {box.lo * scale_of(t).to_part, box.hi * scale_of(t).to_part};
}

static BV_ENTITY_t surface_of(tag_t face) { return BV_FACE_ask_surf(geometry_of(face)); }

FaceKind ES_ask_kind_of_face(tag_t face) {
    switch (BV_ENTITY_ask_class(surface_of(face))) {
    case BV_CLASS::plane:
        return FaceKind::plane;
    case BV_CLASS::cylinder:
        return FaceKind::cylinder;
    case BV_CLASS::cone:
        return FaceKind::cone;
    case BV_CLASS::sphere:
        return FaceKind::sphere;
    case BV_CLASS::torus:
        return FaceKind::torus;
    default:
        return FaceKind::free_form;
    }
}
FaceMiddle ES_ask_middle_of_face(tag_t face) {
    const BV_point_on middle = BVP_FACE_GetMidFaceNormal(geometry_of(face));
    return {as_shown(face, middle.point),
            OCC_is_occurrence(face) ? OCC_transform_direction(face, middle.normal) : middle.normal};
}
double ES_ask_radius_of_face(tag_t face) {
    return ES_ask_kind_of_face(face) == FaceKind::cylinder
               ? BV_CYL_ask(surface_of(face)).radius * scale_of(face).to_part
               : 0;
}
double ES_ask_distance_to_face(tag_t face, const Point3& from) {
    // The way of as_shown backwards: the placement is taken off first, then the prototype's units
    // become metres.
    const Point3 p = OCC_is_occurrence(face) ? OCC_untransform_point(face, from) : from;
    const double metres =
        BV_range(geometry_of(face), p * scale_of(DIEDES_UTILS_OCC_ask_prototype_of_tag(face)).to_kernel).distance;
    return metres * scale_of(face).to_part;
}

static bool ends_at(tag_t bar, tag_t plate, double thickness) {
    return std::ranges::any_of(ES_solid_ask_faces(bar), [&](tag_t end) {
        // Only small flat faces count as ends: with a thickness of 10, one of 8 by 8 does (64 <
        // 100), one of 10 by 10 does not.
        if (ES_ask_kind_of_face(end) != FaceKind::plane || ES_ask_area(end) >= thickness * thickness) return false;
        const Point3 middle = ES_ask_centroid(end);
        return std::ranges::any_of(ES_solid_ask_faces(plate),
                                   [&](tag_t face) { return ES_ask_distance_to_face(face, middle) < thickness; });
    });
}
bool ES_is_crossed(tag_t bar, tag_t plate, double thickness) {
    const double shared = ES_ask_common_volume(bar, plate);
    // With a thickness of 10, a shared volume up to 8 is mere touching and one above 250 is a
    // crossing. In between it is a crossing unless the bar has an end within 10 of the plate; the
    // costly search for ends runs for these cases alone.
    return shared > std::pow(thickness / 5, 3) &&
           (shared > std::pow(thickness, 3) / 4 || !ends_at(bar, plate, thickness));
}
