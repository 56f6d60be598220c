// Points, curves, directions, planes and coordinate systems.
#include "host/geometry/objects.h"
#include "host/geometry/shapes.h"
#include "host/geometry/tolerance.h"
#include "host/om/need.h"
#include "host/part/body.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include <GC_MakeArcOfCircle.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <Geom_TrimmedCurve.hxx>

// Makes points, curves, directions and coordinate systems as objects of a part, and reads or
// changes them through their tags. Creating functions that have to check their input do so first,
// then store the values and hand back a tag. Questions about points and frames go to the prototype
// behind a tag, and the answer is carried to where the occurrence stands when the tag is one.
// Setters look up no prototype and write to the object of the tag itself. Points and frames are
// stored as given, while lines and arcs are scaled to kernel units on the way in and back to part
// units on the way out.
OM_REGISTER(KYR::POINT, 0, 0, "geometry", 1)
OM_REGISTER(KYR::POINT_AND_DIRECTION, 0, KYR::OM::abstract_class, "geometry", 1)
OM_REGISTER(KYR::DIRECTION, 0, 0, "geometry", 1)
OM_REGISTER(KYR::PLANE, 0, 0, "geometry", 1)
OM_REGISTER(KYR::DATUM_PLANE, 0, 0, "geometry", 1)
OM_REGISTER(KYR::DATUM_AXIS, 0, 0, "geometry", 1)
OM_REGISTER(KYR::CSYS, 0, 0, "geometry", 1)
OM_REGISTER(KYR::CURVE, 0, 0, "geometry", 1)

using KYR::OM::create;
using KYR::OM::find_as;
using KYR::OM::need;

static tag_t part_or_work(tag_t part) { return part ? part : CONTEXT_ask_work_part(); }
static tag_t condemned(tag_t t) {
    ES__geom_set_condemned(t);
    return t;
}
// Works on its own copy of v. The length before unitizing decides, so a vector no longer than the
// length tolerance raises instead of yielding a direction made of rounding noise.
static Vector3 need_direction(Vector3 v) {
    if (VEC3_unitize(v) <= EQ_ask_length_tolerance()) ERROR_raise(Fault::wrong_argument, "A direction without length");
    return v;
}

// Leads from the absolute system to this one. Just x and y of the axes are handed over, so z has
// to follow from them.
std::optional<Matrix4> KYR::CSYS::ask_frame() const {
    return MTX4_csys_to_csys({}, {1, 0, 0}, {0, 1, 0}, m_origin, m_axes.x, m_axes.y);
}
ES_type KYR::CURVE::entity_type() const {
    switch (m_form) {
    case Form::line:
        return {3, 0};
    case Form::circle:
        return {5, 0};
    case Form::spline:
        return {9, 0};
    default:
        return {6, 0};
    }
}
// The four belong together: first and last are parameters on the curve that form and numbers
// describe, and mean something else on another one.
void KYR::CURVE::set_shape(Shape s) {
    set(m_form, s.form);
    set(m_numbers, std::move(s.numbers));
    set(m_first, s.first);
    set(m_last, s.last);
}

// ---- points -----------------------------------------------------------------------------------------------------

tag_t ES_create_point_in_part(tag_t part, const Point3& p) {
    auto* point = create<KYR::POINT>(part_or_work(part));
    point->SetPosition(p);
    return point->ask_tag();
}
tag_t ES_create_point(const Point3& p) { return ES_create_point_in_part(0, p); }
tag_t ES_create_point_condemned(const Point3& p) { return condemned(ES_create_point(p)); }
tag_t ES_create_point_in_part_condemn(tag_t part, const Point3& p) {
    return condemned(ES_create_point_in_part(part, p));
}
Point3 ES_ask_coordinates_of_point(tag_t t) {
    const Point3& p = need<KYR::POINT>(DIEDES_UTILS_OCC_ask_prototype_of_tag(t), "point").GetPosition();
    return OCC_is_occurrence(t) ? OCC_transform_point(t, p) : p;
}
void POINT_set_coordinates(tag_t t, const Point3& p) { need<KYR::POINT>(t, "point").SetPosition(p); }

// ---- lines and arcs ---------------------------------------------------------------------------------------------

tag_t ES_create_line_in_part(tag_t part, const Point3& from, const Point3& to) {
    // Zero has to be replaced before the scale is asked, so that the scale and the new curve
    // belong to the same part.
    part = part_or_work(part);
    const double to_kernel = PART_ask_bv_scale_factors(part).to_kernel;
    const Vector3 along = need_direction(to - from);
    // The parameter of a Geom_Line is the length along it, so the bounds are 0 and the scaled
    // distance. With a factor of 0.001, a line of 50 units runs from 0 to 0.05.
    return new_curve(
               {new Geom_Line(occ_point(from * to_kernel), occ_direction(along)), 0, distance(from, to) * to_kernel},
               part)
        .ask_tag();
}
static BoundedCurve arc(const ArcData& a, double to_kernel) {
    // The end must be the greater angle even when the arc passes the x axis: 3π/2 to π/2 raises,
    // 3π/2 to 5π/2 is accepted.
    if (a.radius <= 0 || a.end <= a.start) ERROR_raise(Fault::wrong_argument, "An arc without length");
    // The frame is built from z and x, and y follows as their cross product; the y that the caller
    // gives is not read.
    const gp_Ax2 frame(occ_point(a.centre * to_kernel), occ_direction(a.axes.z), occ_direction(a.axes.x));
    return {new Geom_Circle(frame, a.radius * to_kernel), a.start, a.end};
}
tag_t ES_create_arc(const ArcData& a) { return new_curve(arc(a, pxsfac().to_kernel)).ask_tag(); }
tag_t OPTCRV_create_arc_thru_3points(const Point3& a, const Point3& b, const Point3& c) {
    const double to_kernel = pxsfac().to_kernel;
    // The arc runs from a through b to c, so the order of the points decides which part of the
    // circle is kept.
    const GC_MakeArcOfCircle make(occ_point(a * to_kernel), occ_point(b * to_kernel), occ_point(c * to_kernel));
    if (!make.IsDone()) ERROR_raise(Fault::wrong_argument, "No arc leads through points that lie in a line");
    return new_curve({make.Value(), make.Value()->FirstParameter(), make.Value()->LastParameter()}).ask_tag();
}
// Reverses ES_create_arc: centre and radius are scaled back to part units, while the angles are
// the bounds of the curve as they are.
ArcData ES_ask_data_of_arc(tag_t t) {
    const BoundedCurve c = curve_of(t);
    const auto circle = Handle(Geom_Circle)::DownCast(c.curve);
    if (circle.IsNull()) ERROR_raise(Fault::wrong_argument, "The curve is no arc");
    const double to_part = scale_of(t).to_part;
    const gp_Ax2& f = circle->Position();
    return {{occ_vector(f.XDirection()), occ_vector(f.YDirection()), occ_vector(f.Direction())},
            occ_point(f.Location()) * to_part,
            circle->Radius() * to_part,
            c.first,
            c.last};
}

// ---- directions, planes, axes, coordinate systems ---------------------------------------------------------------

tag_t DIRR_create_doubles(tag_t part, const Point3& p, const Vector3& v) {
    // Checked before the object is created, so that a vector without length leaves nothing behind
    // in the part.
    const Vector3 direction = need_direction(v);
    auto* d = create<KYR::DIRECTION>(part_or_work(part));
    d->SetOrigin(p);
    d->SetDirection(direction);
    return d->ask_tag();
}
// The three axes are turned as directions and just the point is moved as a place. An object that
// is no occurrence keeps its frame unchanged.
static PointAndFrame in_place(tag_t t, PointAndFrame f) {
    if (!OCC_is_occurrence(t)) return f;
    for (Vector3* v : {&f.axes.x, &f.axes.y, &f.axes.z}) *v = OCC_transform_direction(t, *v);
    f.point = OCC_transform_point(t, f.point);
    return f;
}
// A stored direction becomes z of a frame made around it, so x and y say nothing about the object.
// A coordinate system brings its own three axes. The original tag goes to in_place, since the
// prototype's tag would not tell which occurrence is meant.
PointAndFrame DIEDES_UTILS__get_pt_and_dir(tag_t t) {
    const tag_t prototype = DIEDES_UTILS_OCC_ask_prototype_of_tag(t);
    if (const auto* d = find_as<KYR::POINT_AND_DIRECTION>(prototype))
        return in_place(t, {d->GetOrigin(), MTX3_init_z(d->GetDirection())});
    const auto& c = need<KYR::CSYS>(prototype, "plane, axis, direction or coordinate system");
    return in_place(t, {c.GetOrigin(), c.GetAxes()});
}
// For a coordinate system this is its z axis.
Vector3 DIRR_ask_direction(tag_t t) { return DIEDES_UTILS__get_pt_and_dir(t).axes.z; }
Point3 DIRR_ask_point(tag_t t) { return DIEDES_UTILS__get_pt_and_dir(t).point; }
PlaneData ES_ask_plane_data(tag_t t) {
    // Faces are tried first, as they have no stored origin or direction; other tags go on to the
    // frame below.
    if (const BV_ENTITY_t face = PX_ask_ptag_of_ky_eid(t); BV_ENTITY_ask_class(face) == BV_CLASS::face) {
        const BV_point_on middle = BVP_FACE_GetMidFaceNormal(face);
        // The placement is applied while the point is still in kernel units, and the scale comes
        // after it. The normal is a vector, so it is turned but neither shifted nor scaled to the
        // part.
        const gp_Trsf place = placement_of(t);
        return {occ_point(occ_point(middle.point).Transformed(place)) * scale_of(t).to_part,
                occ_vector(occ_vector(middle.normal).Transformed(place))};
    }
    const PointAndFrame f = DIEDES_UTILS__get_pt_and_dir(t);
    return {f.point, f.axes.z};
}

tag_t ES_create_csys(const Point3& origin, const Matrix3& axes) {
    auto* c = create<KYR::CSYS>(CONTEXT_ask_work_part());
    c->SetOrigin(origin);
    c->SetAxes(axes);
    return c->ask_tag();
}
Point3 ES_ask_csys_origin(tag_t t) { return DIEDES_UTILS__get_pt_and_dir(t).point; }
Matrix3 ES_ask_matrix_values_of_entity(tag_t t) { return DIEDES_UTILS__get_pt_and_dir(t).axes; }
void es4520(tag_t t, const Point3& origin) { need<KYR::CSYS>(t, "coordinate system").SetOrigin(origin); }
// The origin stays, so the system turns about it.
void ES_replace_matrix_of_entity(tag_t t, const Matrix3& axes) {
    need<KYR::CSYS>(t, "coordinate system").SetAxes(axes);
}
