// "QVOpen.PlateCollection" and "QVOpen.Assemblies.ComponentAssembly": a script brings plates in, moves and replaces
// them, and measures them. As after a changed expression, the welds follow with the next update: QVOpen.Update.Run().
#include "host/feature/hollow.h"
#include "host/feature/plates.h"
#include "host/feature/thickness.h"
#include "host/geometry/given.h"
#include "host/jam/describe.h"
#include "host/jam/identifier.h"
#include "host/part/body.h"
#include "host/part/import.h"
#include "host/part/occurrence.h"
#include "host/ui/messages.h"

namespace Given = KYR::Given;
JA_STRUCT(PlateExchange, "QVOpen.PlateCollection.Exchange", JA_FIELD("Came", came), JA_FIELD("Gone", gone),
          JA_FIELD("HasGrown", has_grown), JA_FIELD("Thickness", thickness))
JA_STRUCT(ClosedInWelds, "QVOpen.PlateCollection.ClosedIn", JA_FIELD("Mostly", mostly), JA_FIELD("Partly", partly))

namespace plates {
static double measure_thickness(tag_t, tag_t plate, tag_t curve) {
    // A body that is its own body is a whole plate, which has no single place to measure at.
    if (ES_solid_ask_body(plate) == plate)
        ERROR_raise(Fault::wrong_argument,
                    KYR::JAM::ask_identifier(plate) + " is a plate: name one of its faces or edges");
    return PLATE_measure_thickness(plate, curve);
}

// Two classes are described in this file, so each defines the prefix for itself and ends it before
// the next one does.
#define JA_PREFIX HOST_PLATE_COLLECTION
// With `tag` the functions get a leading tag, here the part, that the in() lists do not name.
NAMED_CLASS(void, "QVOpen.PlateCollection", "QVOpen.TaggedObjectCollection", 0, tag)
METHOD(Import, ([](tag_t part, std::string file) { return PART_import_step(part, file, mtStatusAreaImmediate); }),
       in("file"), out("bodies", "QVOpen.Body"))
METHOD(Replace, ([](tag_t part, std::string file) { return PART_replace_plates(part, file); }), in("file"),
       result("exchange"))
METHOD(GetThickness, ([](tag_t, tag_t plate, tag_t curve) { return PLATE_ask_thickness(plate, curve); }),
       in("edgeorface", "QVOpen.DisplayableObject"), in("curve", "QVOpen.ICurve"), result("thickness"))
METHOD(MeasureThickness, measure_thickness, in("edgeorface", "QVOpen.DisplayableObject"), in("curve", "QVOpen.ICurve"),
       result("thickness"))
METHOD(GetClosedIn, ([](tag_t, tag_list welds, tag_list plates) { return PLATE_ask_closed_in(welds, plates); }),
       in("welds", "QVOpen.Body"), in("plates", "QVOpen.Body"), result("closed"))
#undef JA_PREFIX
} // namespace plates

// The result is the occurrence in the tree of the part, not the instance. It is taken as the last
// child of the root, so it relies on the new component being added at the end.
static tag_t add(tag_t part, std::string file, std::string name, Point3 origin, Vector3 x, Vector3 y) {
    UNDO_scope undo("Add component");
    OCC_add_component(PART_ask(part).ask_tag(), file, Given::placement(origin, x, y), name);
    undo.keep();
    return OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(part)).back();
}
// The motion is given in the space of the part; a component further down is placed in that of its own parent.
static void move_by(tag_t part, tag_t component, const Matrix4& motion) {
    // Refuses objects that are no component occurrence, the root, which has no parent to be placed
    // in, and components seen in the tree of another part.
    const auto* seen = KYR::OM::find_as<KYR::PartOccurrence>(component);
    if (!seen || !seen->ask_parent() || PART_ask_part_of_object(component) != part)
        ERROR_raise(Fault::wrong_argument, "The object is no component of " + PART_name_for_display(part));
    const Matrix4& parent = seen->ask_parent()->to_root();
    // Goes from the parent up to the part, moves there and goes back down. Under a parent that is
    // turned by 90 degrees about z, a motion of 1 along x of the part becomes one of 1 along -y of
    // the parent. Directly below an unmoved root it stays as it is.
    const Matrix4 in_parent = concat_matrices(KYR::Math::inverse(parent), concat_matrices(motion, parent));
    // The motion comes on top of the present placement, so calls add up: moving by 1 twice moves
    // by 2.
    OCC_move_component(OCC_ask_instance(component), concat_matrices(in_parent, seen->ask_instance()->ask_placement()));
}
static void move_component(tag_t part, tag_t component, Vector3 by) {
    Given::vector(by);
    move_by(part, component, get_translation_matrix(by.x, by.y, by.z));
}
// The axis gives only a direction and on_axis the place it runs through; the angle is in degrees.
static void rotate(tag_t part, tag_t component, Point3 on_axis, Vector3 axis, double angle) {
    const Matrix3 r = MTX3_rot_about_axis(Given::direction(axis), Given::number(angle) * degrees);
    const Vector3 x{1, 0, 0}, y{0, 1, 0};
    // Both systems have their origin in on_axis, so that point stays where it is. With 90 degrees
    // about z through (1, 0, 0), the point (2, 0, 0) goes to (1, 1, 0). The rotation alone would
    // turn about the origin of the part.
    move_by(part, component, MTX4_csys_to_csys(Given::point(on_axis), x, y, on_axis, turn(r, x), turn(r, y)));
}

namespace assembly {
#define JA_PREFIX HOST_COMPONENT_ASSEMBLY
NAMED_CLASS(void, "QVOpen.Assemblies.ComponentAssembly", "QVOpen.TaggedObjectCollection", 0, tag)
METHOD(AddComponent, add, in("file"), in("name"), in("origin"), in("xdirection"), in("ydirection"),
       result("component", "QVOpen.Assemblies.Component"))
METHOD(MoveComponent, move_component, in("component", "QVOpen.Assemblies.Component"), in("translation"))
METHOD(RotateComponent, rotate, in("component", "QVOpen.Assemblies.Component"), in("point"), in("axis"), in("degrees"))
#undef JA_PREFIX
} // namespace assembly
