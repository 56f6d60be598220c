// Bodies that lose faces, close holes, and change their kind.
#include "host/kernel/shape/trim.h"
#include "host/kernel/operation.h"
#include "host/kernel/table.h"
#include <BRep_Tool.hxx>

using namespace KYR::Shape;

// Changes bodies in place by working out a new shape from their present faces and handing it over
// under the same body. Most functions return a `Changed`, a shape with its history, to occ_change;
// the history is left empty where none is at hand. The two that must return new entities use
// occ_call instead, adopt the shape themselves and then look up what was added. Arguments are
// checked first, so that a refused call leaves the body alone.
void BV_BODY_trim(BV_ENTITY_t sheet, BV_span edges, BV_ENTITY_t face) {
    occ_change("BV_BODY_trim", sheet, [&]() -> Changed {
        return {sheet_of(region(occ_faces_of(sheet), occ_edges(edges), occ_face(face))), {}};
    });
}

// The body is built again from the listed faces alone, and comes out as a sheet even if it was a
// solid.
void BV_BODY_keep_faces(BV_ENTITY_t body, BV_span faces) {
    occ_change("BV_BODY_keep_faces", body, [&]() -> Changed { return {sheet_of(occ_faces(faces)), {}}; });
}

void BV_FACE_delete_2(BV_span faces) {
    constexpr auto me = "BV_FACE_delete_2";
    const BV_ENTITY_t body = occ_common_body(me, faces);
    // A solid goes in as a whole shape, a sheet as its list of faces. The empty last argument
    // stands for the holes, which BV_LOOP_delete_from_sheet_body passes instead of faces.
    occ_change(me, body, [&] {
        return BV_BODY_ask_type(body) == BV_BODY_TYPE::solid ? without_faces(occ_shape(body), occ_faces(faces))
                                                             : without_faces(occ_faces_of(body), occ_faces(faces), {});
    });
}

void BV_LOOP_delete_from_sheet_body(BV_span loops) {
    constexpr auto me = "BV_LOOP_delete_from_sheet_body";
    Edges holes;
    BV_ENTITY_t body{};
    for (const BV_ENTITY_t l : loops)
        for (const BV_ENTITY_t e : BV_LOOP_ask_edges(l)) {
            holes.push_back(occ_edge(e));
            // The first edge sets the body, and each later one must agree with it. An error comes
            // before any change.
            if (body != BV_ENTITY_null && BV_EDGE_ask_body(e) != body)
                occ_raise(me, BV_ERROR_bad_argument, "loops of several bodies", l);
            body = BV_EDGE_ask_body(e);
        }
    // Without edges no body was found either, so there is nothing to change.
    if (holes.empty()) return;
    occ_change(me, body, [&] { return without_faces(occ_faces_of(body), {}, holes); });
}

BV_list BV_BODY_fill_hole(BV_ENTITY_t sheet, BV_span boundary, double tolerance) {
    return occ_call("BV_BODY_fill_hole", sheet, [&] {
        const Filled f = filled(occ_faces_of(sheet), occ_edges(boundary), tolerance);
        // Adopting comes first: the faces of the patch can be found in the sheet only once it has
        // the new shape.
        occ_adopt(sheet, f.all.shape, {}, occ_images_of(f.all.history));
        return occ_find_all(sheet, f.patch);
    });
}

void BV_BODY_reverse_orientation(BV_ENTITY_t sheet) {
    constexpr auto me = "BV_BODY_reverse_orientation";
    if (BV_BODY_ask_type(sheet) != BV_BODY_TYPE::sheet)
        occ_raise(me, BV_ERROR_bad_argument, "only sheets can be turned", sheet);
    occ_change(me, sheet, [&]() -> Changed {
        // A list of its own, so turning its faces leaves the sheet as it is until occ_change takes
        // the result.
        Faces faces = occ_faces_of(sheet);
        for (TopoDS_Face& f : faces) f.Reverse();
        return {sheet_of(faces), {}};
    });
}

void BV_BODY_simplify_geom(BV_ENTITY_t body, std::vector<BV_track>* track) {
    occ_change(
        "BV_BODY_simplify_geom", body, [&] { return simplified(occ_shape(body)); }, track);
}

static BV_ENTITY_t body_of_region(const char* function, BV_ENTITY_t region) {
    const BV_ENTITY_t body = KYR::Kernel::Table::get().body_on_demand(region);
    if (body == BV_ENTITY_null) occ_raise(function, BV_ERROR_dead_entity, "no such region", region);
    return body;
}
void BV_REGION_make_void(BV_ENTITY_t region) {
    constexpr auto me = "BV_REGION_make_void";
    const BV_ENTITY_t body = body_of_region(me, region);
    // The same faces, now as a sheet, no longer enclose material.
    occ_change(me, body, [&]() -> Changed { return {sheet_of(occ_faces_of(body)), {}}; });
}
void BV_REGION_make_solid(BV_ENTITY_t region) {
    constexpr auto me = "BV_REGION_make_solid";
    const BV_ENTITY_t body = body_of_region(me, region);
    occ_change(me, body, [&]() -> Changed {
        const TopoDS_Shape solid = body_of(occ_faces_of(body));
        // Faces that do not close give no solid, and failing here keeps the old sheet.
        if (lumps_of(solid).front().ShapeType() != TopAbs_SOLID) fail("the sheet is open");
        return {solid, {}};
    });
}

BV_ENTITY_t BV_EDGE_split_at_param(BV_ENTITY_t edge, double t) {
    constexpr auto me = "BV_EDGE_split_at_param";
    const TopoDS_Edge old = occ_edge(edge);
    double from, to;
    BRep_Tool::Range(old, from, to);
    // The margin goes with the edge's range: for 0 to 2 it is 2e-9, so t = 1e-9 counts as the end.
    // Nothing is split then, and null tells the caller so.
    if (const double near = (to - from) * 1e-9; t <= from + near || t >= to - near) return BV_ENTITY_null;
    return occ_call(me, edge, [&] {
        const BV_ENTITY_t body = BV_EDGE_ask_body(edge);
        const Changed c = split_edge(occ_shape(body), old, t);
        occ_adopt(body, c.shape, {}, occ_images_of(c.history));
        // One part keeps the entity of the old edge, so the first part with another entity is the
        // new one.
        for (const TopoDS_Shape& part : c.history->Modified(old))
            if (const BV_ENTITY_t e = occ_find(body, part); e != edge) return e;
        return BV_ENTITY_null;
    });
}
