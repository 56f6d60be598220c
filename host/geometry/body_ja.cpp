// "QVOpen.Body", "QVOpen.Face" and "QVOpen.Edge": their measures, and from one to the other; also in components.
#include "host/geometry/border.h"
#include "host/jam/describe.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/part/body.h"
#include "host/part/measure.h"
#include "host/part/occurrence.h"
#include <functional>

// Binds the measures and neighbourhood questions of bodies, faces and edges to their journal
// classes. Many rows name a host function directly. Those that list faces or edges go through
// objects, which turns the tag into a kernel entity, puts the question to the kernel and gives
// each answer back as a host object.
JA_STRUCT(Box3, "QVOpen.Box3d", JA_FIELD("Min", lo), JA_FIELD("Max", hi))
JA_STRUCT(FaceMiddle, "QVOpen.Face.Middle", JA_FIELD("Point", point), JA_FIELD("Normal", normal))
JA_ENUM(FaceKind, "QVOpen.Face.Kind", "Plane,Cylinder,Cone,Sphere,Torus,Freeform")

// The host objects of kernel entities, as the assembly shows them when `beside` is seen through a component.
static std::vector<tag_t> objects(tag_t beside, const std::function<BV_list(BV_ENTITY_t)>& ask) {
    // A tag without a kernel entity gives an empty list and no error.
    const BV_ENTITY_t entity = PX_ask_ptag_of_ky_eid(beside);
    std::vector<tag_t> out;
    if (entity != BV_ENTITY_null)
        for (const BV_ENTITY_t e : ask(entity)) out.push_back(OCC_establish_beside(beside, pxlook(e)));
    return out;
}

// Joins the edges of all holes in one list; edges_round_hole keeps the holes apart.
static BV_list edges_round_holes(BV_ENTITY_t face) { return in_one(KYR::Join::HolesIn({face})); }
static int count_holes(tag_t face) {
    // Asks HolesIn just as edges_round_hole does, so the indices valid there run from 0 to this
    // count less one.
    const BV_ENTITY_t entity = PX_ask_ptag_of_ky_eid(face);
    return entity == BV_ENTITY_null ? 0 : static_cast<int>(KYR::Join::HolesIn({entity}).size());
}
static std::vector<tag_t> edges_round_hole(tag_t face, int index) {
    return objects(face, [index](BV_ENTITY_t entity) {
        const auto holes = KYR::Join::HolesIn({entity});
        // With three holes, 0 to 2 pass, while -1 and 3 raise. A face without a kernel entity does
        // not get here and gives an empty list for any index.
        if (index < 0 || static_cast<std::size_t>(index) >= holes.size()) ERROR_raise(Fault::index_out_of_range);
        return holes[static_cast<std::size_t>(index)];
    });
}

namespace body {
// Holds for the rows of this class only, and is undefined after them so that the next class can
// set its own.
#define JA_PREFIX HOST_BODY
CLASS(KYR::BREF, "QVOpen.DisplayableObject", 0, object)
METHOD(GetFaces, ([](tag_t t) { return objects(t, BV_BODY_ask_faces); }), out("faces", "QVOpen.Face"))
METHOD(GetEdges, ([](tag_t t) { return objects(t, BV_BODY_ask_edges); }), out("edges", "QVOpen.Edge"))
METHOD(GetVolume, ES_ask_volume, result("volume"))
METHOD(GetArea, ES_ask_area, result("area"))
METHOD(GetCentroid, ES_ask_centroid, result("centroid"))
METHOD(GetBox, ES_ask_box, result("box"))
METHOD(GetGap, ES_ask_gap, in("other", "QVOpen.Body"), result("gap"))
#undef JA_PREFIX
} // namespace body

namespace face {
#define JA_PREFIX HOST_FACE
// The three hole methods rest on HolesIn, so what stands up from the face is not counted, and a
// hole may reach into smooth neighbours of the face.
CLASS(KYR::FREF, "QVOpen.DisplayableObject", 0, object)
METHOD(GetBody, ES_solid_ask_body, result("body", "QVOpen.Body"))
METHOD(GetEdges, ([](tag_t t) { return objects(t, BV_FACE_ask_edges); }), out("edges", "QVOpen.Edge"))
METHOD(GetHoleEdges, ([](tag_t t) { return objects(t, edges_round_holes); }), out("edges", "QVOpen.Edge"))
METHOD(GetHoleCount, count_holes, result("count"))
METHOD(GetHole, edges_round_hole, in("index"), out("edges", "QVOpen.Edge"))
METHOD(GetArea, ES_ask_area, result("area"))
METHOD(GetCentroid, ES_ask_centroid, result("centroid"))
METHOD(GetBox, ES_ask_box, result("box"))
METHOD(GetKind, ES_ask_kind_of_face, result("kind"))
METHOD(GetMiddle, ES_ask_middle_of_face, result("middle"))
METHOD(GetRadius, ES_ask_radius_of_face, result("radius"))
METHOD(GetDistance, ES_ask_distance_to_face, in("point"), result("distance"))
#undef JA_PREFIX
} // namespace face

namespace edge {
#define JA_PREFIX HOST_EDGE
CLASS(KYR::EREF, "QVOpen.DisplayableObject", 0, object)
IMPLEMENTS("QVOpen.ICurve")
METHOD(GetBody, ES_solid_ask_body, result("body", "QVOpen.Body"))
METHOD(GetFaces, ([](tag_t t) { return objects(t, BV_EDGE_ask_faces); }), out("faces", "QVOpen.Face"))
#undef JA_PREFIX
} // namespace edge
