// "QVOpen.Body", "QVOpen.Face" and "QVOpen.Edge": their measures, and from one to the other; also in components.
#include "host/jam/describe.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/part/body.h"
#include "host/part/measure.h"
#include "host/part/occurrence.h"
#include <functional>

// Describes bodies, faces and edges to scripts, with the value types that their measures return.
// Methods that lead from one to another hand a kernel query to objects, which finds the kernel
// entity of the tag, runs the query and turns the results into host objects. The hole methods
// share holes_of, which first widens a planar face by its flush neighbours. Measures go directly
// to the ES_ functions.
JA_STRUCT(Box3, "QVOpen.Box3d", JA_FIELD("Min", lo), JA_FIELD("Max", hi))
JA_STRUCT(Contact, "QVOpen.Body.Contact", JA_FIELD("Gap", gap), JA_FIELD("Face", face),
          JA_FIELD("OtherFace", other_face), JA_FIELD("IsAlongLine", along_line))
JA_STRUCT(FaceMiddle, "QVOpen.Face.Middle", JA_FIELD("Point", point), JA_FIELD("Normal", normal))
JA_ENUM(FaceKind, "QVOpen.Face.Kind", "Plane,Cylinder,Cone,Sphere,Torus,Freeform")

// The host objects of kernel entities, as the assembly shows them when `beside` is seen through a component.
static std::vector<tag_t> objects(tag_t beside, const std::function<BV_list(BV_ENTITY_t)>& ask) {
    const BV_ENTITY_t entity = PX_ask_ptag_of_ky_eid(beside);
    std::vector<tag_t> out;
    // A tag without a living kernel entity gives an empty list, and the query is not run.
    if (entity != BV_ENTITY_null)
        for (const BV_ENTITY_t e : ask(entity)) out.push_back(OCC_establish_beside(beside, pxlook(e)));
    return out;
}

static BV_list with_flush_neighbours(BV_ENTITY_t face) {
    constexpr double smooth = 0.01;
    BV_list whole{face};
    // The list grows while it is walked, hence the index: push_back may move the storage under an
    // iterator. Faces found later are searched as well, so flush faces are reached through one
    // another. A face that is not planar stays alone.
    for (std::size_t i = 0; i < whole.size() && BVP_FACE_is_planar(face); ++i)
        for (const BV_ENTITY_t edge : BV_FACE_ask_edges(whole[i])) {
            // Two planar faces that meet smoothly lie in one plane, so crossing smooth edges alone
            // keeps the set flat.
            if (!BV_EDGE_is_smooth(edge, smooth)) continue;
            for (const BV_ENTITY_t next : BV_EDGE_ask_faces(edge))
                if (BVP_FACE_is_planar(next) && !std::ranges::count(whole, next)) whole.push_back(next);
        }
    return whole;
}
// The edges round each hole in a face. Where it goes on in a flush one, a hole may lie across the edge between them.
static std::vector<BV_list> holes_of(BV_ENTITY_t face) {
    std::vector<BV_list> holes;
    const BV_list whole = with_flush_neighbours(face);
    if (whole.size() == 1) {
        // A face on its own needs no search, since the kernel already tells its inner loops from
        // the outer one.
        for (const BV_ENTITY_t loop : BV_FACE_ask_loops(face))
            if (BV_LOOP_ask_type(loop) == BV_LOOP_TYPE::inner) holes.push_back(BV_LOOP_ask_edges(loop));
        return holes;
    }
    BV_list border;
    // An edge counts as border when a face outside the set lies on it. Edges between two faces of
    // the set drop out, so a hole across such an edge becomes one ring.
    for (const BV_ENTITY_t piece : whole)
        for (const BV_ENTITY_t edge : BV_FACE_ask_edges(piece))
            if (std::ranges::any_of(BV_EDGE_ask_faces(edge), [&](auto f) { return !std::ranges::count(whole, f); }))
                border.push_back(edge);
    while (!border.empty()) {
        BV_list ring{border.front()};
        border.erase(border.begin());
        // The ring grows as it is walked and takes each border edge that shares a vertex with it.
        // From a-b, the edges b-c and c-a both join in the first round. Rings that touch at a
        // vertex therefore become one.
        for (std::size_t i = 0; i < ring.size(); ++i)
            std::erase_if(border, [&](BV_ENTITY_t edge) {
                const auto ends = BV_EDGE_ask_vertices(ring[i]), others = BV_EDGE_ask_vertices(edge);
                const bool goes_on = std::ranges::find_first_of(ends, others) != ends.end();
                // The edge moves from border to ring: it is added here, and the true returned
                // below erases it.
                if (goes_on) ring.push_back(edge);
                return goes_on;
            });
        holes.push_back(ring);
    }
    const auto size = [](const BV_list& ring) { return diagonal(BV_TOPOL_find_box(ring)); };
    // The outline encloses the holes, so it is the ring whose box has the longest diagonal.
    holes.erase(std::ranges::max_element(holes, {}, size)); // the outline
    // Holes that lie wholly in the neighbours are dropped; a ring stays if at least one of its
    // edges belongs to the face that was asked.
    std::erase_if(holes, [own = BV_FACE_ask_edges(face)](const BV_list& ring) {
        return std::ranges::find_first_of(ring, own) == ring.end();
    });
    return holes;
}
// Puts the edges of all holes in one list, which no longer shows where one hole ends;
// edges_round_hole keeps them apart.
static BV_list edges_round_holes(BV_ENTITY_t face) {
    BV_list out;
    for (const BV_list& hole : holes_of(face)) std::ranges::copy(hole, std::back_inserter(out));
    return out;
}
static int count_holes(tag_t face) {
    const BV_ENTITY_t entity = PX_ask_ptag_of_ky_eid(face);
    return entity == BV_ENTITY_null ? 0 : static_cast<int>(holes_of(entity).size());
}
static std::vector<tag_t> edges_round_hole(tag_t face, int index) {
    return objects(face, [index](BV_ENTITY_t entity) {
        const auto holes = holes_of(entity);
        // Indexes start at 0: with two holes 0 and 1 are answered, while -1 and 2 raise. A face
        // without a living kernel entity gives an empty list before the index is looked at.
        if (index < 0 || static_cast<std::size_t>(index) >= holes.size()) ERROR_raise(Fault::index_out_of_range);
        return holes[static_cast<std::size_t>(index)];
    });
}

namespace body {
#define JA_PREFIX HOST_BODY
CLASS(KYR::BREF, "QVOpen.DisplayableObject", 0, object)
METHOD(GetFaces, ([](tag_t t) { return objects(t, BV_BODY_ask_faces); }), out("faces", "QVOpen.Face"))
METHOD(GetEdges, ([](tag_t t) { return objects(t, BV_BODY_ask_edges); }), out("edges", "QVOpen.Edge"))
METHOD(GetVolume, ES_ask_volume, result("volume"))
METHOD(GetArea, ES_ask_area, result("area"))
METHOD(GetCentroid, ES_ask_centroid, result("centroid"))
METHOD(GetBox, ES_ask_box, result("box"))
METHOD(GetContact, ES_ask_contact, in("other", "QVOpen.Body"), result("contact"))
#undef JA_PREFIX
} // namespace body

namespace face {
// Each section sets the prefix for its own class and undefines it at the end, so that the next can
// define it anew.
#define JA_PREFIX HOST_FACE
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
