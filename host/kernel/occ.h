// The border to Open CASCADE. Only host/kernel and host/geometry include this file; nothing of it passes further.
//
// Bodies share their shapes, so no algorithm may write into a shape that it was given: SetNonDestructive(true) on every
// boolean, a BRepBuilderAPI_Copy before any ShapeFix, BRepLib or BRep_Builder::Update call.
#pragma once
#include "host/kernel/curve.h"
#include "host/kernel/shape/bounded_curve.h"
#include <Bnd_Box.hxx>
#include <Geom_Surface.hxx>
#include <Standard_Failure.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Shape.hxx>
#include <functional>
#include <gp_Trsf.hxx>
#include <gp_Vec.hxx>
#include <type_traits>

// ---- from entity to shape and back ------------------------------------------------------------------------------

// Each raises for a dead entity and for one of another class. Faces have the orientation that they have in the body,
// edges and vertices run forward.
TopoDS_Shape occ_shape(BV_ENTITY_t);
TopoDS_Face occ_face(BV_ENTITY_t);
TopoDS_Edge occ_edge(BV_ENTITY_t);
BoundedCurve occ_curve(BV_ENTITY_t curve_or_edge);
Handle(Geom_Surface) occ_surface(BV_ENTITY_t surface_or_face);
gp_Trsf occ_transform(BV_ENTITY_t);                                // raises when the factors differ from axis to axis
Bnd_Box occ_box(BV_ENTITY_t);                                      // with little room to spare
BV_ENTITY_t occ_find(BV_ENTITY_t body, const TopoDS_Shape& piece); // null: no piece of this body

// Like BV_range, for shapes that are moved somewhere. A solid counts as its faces.
struct BV_range_r occ_range(const TopoDS_Shape&, const TopoDS_Shape&);

BoundedCurve occ_transformed(const BoundedCurve&, const Matrix4&); // a spline where the axes are stretched differently
BV_ENTITY_t occ_new_curve(const BoundedCurve&);
BV_ENTITY_t occ_new_surface(const Handle(Geom_Surface) &);
BV_ENTITY_t occ_new_body(const TopoDS_Shape&);

// ---- adoption: new shapes for old bodies ------------------------------------------------------------------------

// What an operation made of a face, edge or vertex. False: untouched. True and an empty list: gone.
using occ_images = std::function<bool(const TopoDS_Shape& old, std::vector<TopoDS_Shape>& now)>;

// Booleans, splitters, blends, tapers: everything with IsDeleted and Modified. The algorithm must outlive the images.
template <class Algorithm> occ_images occ_images_of(Algorithm& a) {
    return [&a](const TopoDS_Shape& old, std::vector<TopoDS_Shape>& now) {
        if (a.IsDeleted(old)) return true;
        for (const TopoDS_Shape& s : a.Modified(old)) now.push_back(s);
        return !now.empty();
    };
}

// The body becomes `now`. Its pieces, and then those of the consumed bodies, live on in their images: one image takes
// the number, of several the largest does, and all get the attributes. The consumed bodies die.
void occ_adopt(BV_ENTITY_t body, const TopoDS_Shape& now, BV_span consumed, const occ_images&,
               std::vector<BV_track>* = nullptr);
// A new body whose pieces carry the attributes of those they came from. The sources stay as they are.
BV_ENTITY_t occ_new_body(const TopoDS_Shape&, BV_span sources, const occ_images&, std::vector<BV_track>* = nullptr);
// Lumps of one body become bodies of their own, with the numbers that their pieces have. The first stays with the body.
BV_list occ_divide(BV_ENTITY_t body, std::span<const TopoDS_Shape> lumps);

// ---- errors -----------------------------------------------------------------------------------------------------

class BV_Exception : public KYR::Error::Exception {
  public:
    BV_Exception(BV_ERROR e, const std::string& text, std::source_location where = std::source_location::current())
        : Exception(e.code, text, where), error(std::move(e)) {}
    BV_ERROR error;
};
[[noreturn]] void occ_raise(const char* function, int code, std::string cause = {}, BV_ENTITY_t = BV_ENTITY_null,
                            std::source_location = std::source_location::current());

// For tests, which make a call fail by raising here what Open CASCADE would. Unset: never.
extern void (*occ_on_call)(const char* function);

// Runs what calls Open CASCADE, whose exceptions become errors of the host.
template <class F> std::invoke_result_t<F> occ_call(const char* function, BV_ENTITY_t entity, F&& f,
                                                    std::source_location where = std::source_location::current()) {
    try {
        if (occ_on_call) occ_on_call(function);
        return f();
    } catch (const Standard_Failure& e) {
        const char* text = e.GetMessageString();
        occ_raise(function, BV_ERROR_failed, text && *text ? text : e.DynamicType()->Name(), entity, where);
    }
}
template <class F>
auto occ_call(const char* function, F&& f, std::source_location where = std::source_location::current()) {
    return occ_call(function, BV_ENTITY_null, std::forward<F>(f), where);
}

// ---- values -----------------------------------------------------------------------------------------------------

gp_Trsf occ_transform(const Matrix4&); // of one that turns, mirrors and scales alike in all directions
Matrix4 occ_matrix(const gp_Trsf&);
inline gp_Pnt occ_point(const Point3& p) { return {p.x, p.y, p.z}; }
inline gp_Vec occ_vector(const Vector3& v) { return {v.x, v.y, v.z}; }
gp_Dir occ_direction(const Vector3&); // raises for a vector without length
Box3 occ_box(const Bnd_Box&);
inline Point3 occ_point(const gp_Pnt& p) { return {p.X(), p.Y(), p.Z()}; }
inline Vector3 occ_vector(const gp_XYZ& v) { return {v.X(), v.Y(), v.Z()}; }
inline Vector3 occ_vector(const gp_Vec& v) { return occ_vector(v.XYZ()); }
inline Vector3 occ_vector(const gp_Dir& v) { return occ_vector(v.XYZ()); }
