// From tags to shapes and curves in place.
#include "host/geometry/shapes.h"
#include "host/om/need.h"
#include "host/part/body.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>

// From units on both sides to metres on both sides.
static gp_Trsf in_metres(Matrix4 to_root, double root_to_kernel) {
    // These three entries are the shift, the only part of the matrix that has a unit: 250 with a
    // scale of 0.001 becomes 0.25.
    for (int i : {3, 7, 11}) to_root.m[i] *= root_to_kernel;
    // The default transform has the form gp_Identity, by which moved() knows that it need not copy
    // the curve.
    if (MTX4_is_identity(to_root, 1e-14)) return {};
    gp_Trsf rigid = occ_transform(to_root);
    // Keeps rounding in the matrix from scaling the geometry. The parameter limits of a moved
    // curve stay valid only because its size does not change.
    rigid.SetScaleFactor(1);
    return rigid;
}
gp_Trsf placement_of(tag_t t) {
    return OCC_is_occurrence(t) ? in_metres(OCC_ask_transform_of_occurrence(t), scale_of(t).to_kernel) : gp_Trsf();
}
gp_Trsf placement_in_work(tag_t t) {
    const tag_t work = CONTEXT_ask_work_occ();
    if (!work || !OCC_is_occurrence(t)) return placement_of(t);
    // The right factor acts first: from the prototype to the root, then from the root into the
    // work part.
    return placement_of(work).Inverted() * placement_of(t);
}

KYR::CURVE& ask_curve(tag_t t) { return KYR::OM::need<KYR::CURVE>(t, "curve"); }
static BoundedCurve moved(BoundedCurve c, const gp_Trsf& t) {
    // Transformed makes a new curve, so the one that others may hold by the same handle stays
    // where it is.
    if (t.Form() != gp_Identity) c.curve = Handle(Geom_Curve)::DownCast(c.curve->Transformed(t));
    return c;
}
BoundedCurve curve_of(tag_t t) {
    // The geometry is looked up on the prototype, but the placement is asked of the tag itself,
    // which knows the occurrence.
    const tag_t prototype = DIEDES_UTILS_OCC_ask_prototype_of_tag(t);
    BoundedCurve r;
    if (const auto* c = KYR::OM::find_as<KYR::CURVE>(prototype))
        r = to_geometry(c->shape());
    else if (const BV_ENTITY_t edge = PX_ask_ptag_of_ky_eid(prototype); BV_ENTITY_ask_class(edge) == BV_CLASS::edge)
        r = occ_curve(edge);
    else
        ERROR_raise(Fault::wrong_argument, "The object is neither a curve nor an edge");
    return moved(std::move(r), placement_of(t));
}
std::vector<BoundedCurve> curves_of(tag_span tags) { return each(tags, curve_of); }
std::vector<BoundedCurve> curves_of(BV_span entities) { return each(entities, occ_curve); }
BoundedCurve into_work(BoundedCurve c, tag_t beside) {
    const tag_t work = CONTEXT_ask_work_occ();
    return work && OCC_is_occurrence(beside) ? moved(std::move(c), placement_of(work).Inverted()) : c;
}
BoundedCurve curve_moved(tag_t t, const Matrix4& place, double to_kernel) {
    // curve_of has already put the curve in its place; this move comes on top of that.
    return moved(curve_of(t), in_metres(place, to_kernel));
}
TopoDS_Shape shape_of(tag_t t) {
    const tag_t prototype = DIEDES_UTILS_OCC_ask_prototype_of_tag(t);
    // The coordinates are asked of the tag and not of the prototype, and are only scaled here,
    // with no placement added.
    if (KYR::OM::find_as<KYR::POINT>(prototype))
        return BRepBuilderAPI_MakeVertex(occ_point(ES_ask_coordinates_of_point(t) * scale_of(t).to_kernel)).Vertex();
    if (KYR::OM::find_as<KYR::CURVE>(prototype)) {
        const BoundedCurve c = curve_of(t);
        // No placement here either, as curve_of has applied it.
        return BRepBuilderAPI_MakeEdge(c.curve, c.first, c.last).Edge();
    }
    const BV_ENTITY_t e = PX_ask_ptag_of_ky_eid(prototype);
    if (!BV_ENTITY_is(e)) ERROR_raise(Fault::wrong_argument, "The object has no geometry");
    return occ_shape(e).Moved(placement_of(t));
}

KYR::CURVE& new_curve(BoundedCurve b, tag_t part) {
    auto* c = KYR::OM::create<KYR::CURVE>(part ? part : CONTEXT_ask_work_part());
    c->set_shape(to_shape(std::move(b)));
    return *c;
}
