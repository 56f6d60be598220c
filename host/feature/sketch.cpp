// Making sketches and changing them.
#include "host/feature/sketch.h"
#include "host/geometry/make_curve.h"
#include "host/om/refs.h"
#include "host/om/update.h"

using namespace KYR;

// Keeps a sketch as a feature whose parameters hold a frame, a path flag and a list of curves.
// Creation builds the feature at once, while adding a curve or reattaching only changes the
// parameters and logs the feature, so the caller has to run the update. The curves must stay in
// the plane of the frame: new ones are tested against it, and a new frame takes the present ones
// along.
OM_REGISTER(KYR::SKETCH_parms, 0, KYR::OM::parameters, "host", 1)

static SKETCH_parms& sketch_of(const FEATURE_RECORD& f) {
    auto* sketch = parms_of<SKETCH_parms>(&f);
    if (!sketch) ERROR_raise(Fault::wrong_argument, FREC_ask_displayed_name(f) + " is no sketch");
    return *sketch;
}
// Of y only the side of x on which it lies counts: x (2,0,0) and y (1,1,0) give the axes (1,0,0),
// (0,1,0) and (0,0,1). Parallel or zero vectors leave z without length and raise.
static Matrix3 axes_of(Vector3 x, const Vector3& y) {
    Vector3 z = cross(x, y);
    if (!(VEC3_unitize(z) > EQ_ask_length_tolerance()))
        ERROR_raise(Fault::wrong_argument, "The axes of a sketch must span a plane");
    VEC3_unitize(x);
    return {x, cross(z, x), z};
}

FEATURE_RECORD& SKET_create(tag_t part, const Point3& origin, const Vector3& x, const Vector3& y, bool on_path) {
    // Worked out first, so that bad axes raise before any object is made.
    const Matrix3 axes = axes_of(x, y);
    auto* sketch = OM::create<SKETCH_parms>(part);
    sketch->SetOrigin(origin);
    sketch->SetAxes(axes);
    sketch->SetOnPath(on_path);
    FEATURE_RECORD& f = CM_create_frec(*sketch, part);
    FREC_first_build(f);
    return f;
}
bool SKET_is_a_sketch_frec(const FEATURE_RECORD* f) { return parms_of<SKETCH_parms>(f); }
// The order matters: sketch_of raises for a feature that is no sketch.
bool SKET_is_sop(const FEATURE_RECORD* f) { return SKET_is_a_sketch_frec(f) && sketch_of(*f).GetOnPath(); }
PointAndFrame SKET_ask_sketch_matrix(const FEATURE_RECORD& f) {
    return {sketch_of(f).GetOrigin(), sketch_of(f).GetAxes()};
}

static void set_curves(FEATURE_RECORD& f, const tag_list& curves) {
    sketch_of(f).SetCurves(OM::refs_to(curves));
    UPDATE_log_object_to_update(f.ask_tag());
}
void SKET_add_new_curve(FEATURE_RECORD& f, tag_t curve) {
    const SKETCH_parms& sketch = sketch_of(f);
    if (!OM::find_as<CURVE>(curve) || PART_ask_part_of_object(curve) != f.ask_part() ||
        MOD_UI_ask_frec_of_disp_entity(curve))
        ERROR_raise(Fault::wrong_argument, "A sketch takes only curves of its part that belong to no feature");
    const double tol = scale_of(f.ask_part()).tol();
    // Nine points stand for the curve; the offset from the origin along z is a point's distance
    // from the plane.
    for (const Point3& p : CurveEvaluator(curve).equal_points(9))
        if (std::abs(dot(p - sketch.GetOrigin(), sketch.GetAxes().z)) > tol)
            ERROR_raise(Fault::wrong_argument, "The curve does not lie in the plane of the sketch");
    tag_list curves = TagsOf(sketch.GetCurves());
    curves.push_back(curve);
    set_curves(f, curves);
}
void SKET_reattach(FEATURE_RECORD& f, const Point3& origin, const Vector3& x, const Vector3& y) {
    SKETCH_parms& sketch = sketch_of(f);
    const Matrix3 was = sketch.GetAxes(), now = axes_of(x, y);
    // Needs the old frame, so it comes before the setters. If only the origin goes from (0,0,0) to
    // (0,0,5), a curve point (1,2,0) goes to (1,2,5).
    const Matrix4 move = MTX4_csys_to_csys(sketch.GetOrigin(), was.x, was.y, origin, now.x, now.y);
    for (const tag_t curve : TagsOf(sketch.GetCurves())) OPTCRV_transform_curve_tag_ky(move, curve);
    sketch.SetOrigin(origin);
    sketch.SetAxes(now);
    UPDATE_log_object_to_update(f.ask_tag());
}
