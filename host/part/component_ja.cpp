// "QVOpen.Assemblies.Component" and "QVOpen.ReferenceSet": walking through an assembly, and what a part shows in it.
#include "host/jam/describe.h"
#include "host/part/entity_type.h"
#include "host/part/refset.h"
#include "host/part/stand_in.h"

namespace component {
// Lets scripts go from a component to its part, its children and the geometry it shows, and lets
// them add objects to a reference set or take them out. The geometry methods list the entities of
// the part occurrence by type, and bodies and curves are then sifted further.
#define JA_PREFIX HOST_COMPONENT
CLASS(KYR::PartOccurrence, "QVOpen.DisplayableObject", 0, object)
static std::vector<tag_t> bodies(tag_t component) {
    std::vector<tag_t> all = OCC_cycle_ents_in_part_occ(component, EntityType::body.type);
    std::erase_if(all, [](tag_t t) { return RM_ask_entity_type_and_subtype(t).subtype != 0; }); // faces and edges
    // Comes after the faces and edges are gone, so it is asked of bodies alone.
    std::erase_if(all, OCC_has_stand_in);
    return all;
}
// Sleep is read from the prototype, so a curve asleep in its own part is left out of the
// components that show it.
static std::vector<tag_t> curves(tag_t component) {
    return those(OCC_cycle_ents_in_part_occ(component, 0),
                 [](tag_t t) { return es0017(t) == 1 && !RM_ask_sleep_state(OCC_ask_prototype_of_occ(t)); });
}
METHOD(GetPrototype, OCC_ask_prototype_of_occ, result("part", "QVOpen.Part"))
METHOD(GetChildren, OCC_ask_children_of_part_occ, out("components", "QVOpen.Assemblies.Component"))
METHOD(GetBodies, bodies, out("bodies", "QVOpen.Body"))
METHOD(GetCurves, curves, out("curves", "QVOpen.Curve"))
METHOD(GetPoints, ([](tag_t c) { return OCC_cycle_ents_in_part_occ(c, EntityType::point.type); }),
       out("points", "QVOpen.Point"))
#undef JA_PREFIX
} // namespace component

namespace reference_set {
#define JA_PREFIX HOST_REFERENCE_SET
CLASS(KYR::ReferenceSet, "QVOpen.TaggedObject", 0, object)
static void add(tag_t set, std::vector<tag_t> objects) {
    for (const tag_t t : objects) OCC_add_to_reference_set(set, t);
}
static void remove(tag_t set, std::vector<tag_t> objects) {
    for (const tag_t t : objects) OCC_delete_from_ref_set(set, t);
}
METHOD(AddObjects, add, in("objects"))
METHOD(RemoveObjects, remove, in("objects"))
#undef JA_PREFIX
} // namespace reference_set
