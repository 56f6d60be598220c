// Finds the axes of a weld point, by its kind.
#include "weld/kinds/point/orientation.h"
#include "host/geometry/faces.h"

namespace KYR::Weld {
namespace {
using Axes = std::optional<Matrix3>; // none: two directions that should span it are one

// Scales the three axes to length one. A cross product of two parallel directions has no length,
// so an axis at or below the tolerance empties the whole result, and Orient then answers with the
// axes of the part.
Axes unit(Matrix3 m) {
    for (Vector3* v : {&m.x, &m.y, &m.z})
        if (VEC3_unitize(*v) <= EQ_ask_length_tolerance()) return {};
    return m;
}
// Keeps z exactly and bends y until it is square to z. With y = (1,0,1) and z = (0,0,1), x is
// (0,-1,0) and y becomes (1,0,0).
Axes keeping_z(const Vector3& y, const Vector3& z) { return unit({cross(y, z), cross(z, cross(y, z)), z}); }
// The reverse of keeping_z: y stays and z gives way. The same y and z leave y along (1,0,1) and
// turn z to (-1,0,1), before both are scaled.
Axes keeping_y(const Vector3& y, const Vector3& z) { return unit({cross(y, z), y, cross(cross(y, z), y)}); }

// x is the normal of the sheet, y runs along its edge, and z points away from it.
Axes at_trim(const Matrix3& m, const Point3& p, tag_t face) {
    // The sign of this product depends on which way the edge runs, so the ray below has to settle
    // on which side the sheet lies.
    Vector3 z = cross(m.x, m.y);
    if (VEC3_unitize(z) <= EQ_ask_length_tolerance()) return {};
    if (face) {
        // From a little above, so that the ray also finds a face that the probe lies in.
        const PART_scale scale = scale_of(face);
        const double step = scale.tol() + scale.mm(0.5);
        const Point3 probe = p + z * step;
        const FaceHit near = MODL_ask_face_parm(face, probe);
        // The signed height of the probe over the face. Moving the start by step - above puts it
        // at the height `step` whatever the probe's own height: with step 0.51 and above 0.2 it
        // moves 0.31. A hit means that the sheet lies on the side of z, so z is turned round.
        const double above = dot(probe - near.point, near.normal);
        if (!FaceFinder(std::array{face}).ray(probe + near.normal * (step - above), -near.normal).empty()) z = -z;
    }
    // y is derived again from z and x, since z may have been turned. The frame stays right-handed,
    // and y then runs against the edge direction it was given.
    return unit({m.x, cross(z, m.x), z});
}

Axes at_hem(const Matrix3& m, const PointToOrient& point) {
    if (point.method == WeldJA::WeldSpacingCalcMethod::MiddleOfCurve && point.plane) {
        // Here y lies across the guide, not along it, and is turned to the side that the normal of
        // the plane points to.
        const Vector3 y = cross(m.z, m.y);
        return keeping_z(dot(y, ES_ask_plane_data(point.plane).normal) < 0 ? -y : y, m.z);
    }
    if (point.method != WeldJA::WeldSpacingCalcMethod::NormalToBody) return {};
    const Matrix3 part;
    // Takes the axis of the part nearest to the face normal, on the same side: (0.1,-0.2,-0.9)
    // gives (0,0,-1). The index relies on X, Y and Z of the enumeration counting as 0, 1 and 2.
    Vector3 z = std::array{part.x, part.y, part.z}[static_cast<int>(WELDPT_calculate_datum_direction(m.z))];
    if (dot(z, m.z) < 0) z = -z;
    // With this y, the x that keeping_z derives is m.x with its share along z taken out.
    return keeping_z(cross(z, m.x), z);
}

Axes at_opening(const Matrix3& m, const PointToOrient& point, const Point3& p) {
    const WELDPT_opening found = WELDPT_is_creating_on_slot_or_hole(point.kind, point.sheets, p);
    const bool is_pin = point.kind == Kind::datum_pin;
    // A hole measurement accepts a hole and a slot measurement a slot; the remaining kind that
    // comes here, the pin, accepts either.
    const bool fits = point.kind == Kind::measurement_hole   ? found.is_hole
                      : point.kind == Kind::measurement_slot ? found.is_slot
                                                             : found.is_hole || found.is_slot;
    // A pin in a slot takes the x of the opening as its y. Without a fitting opening the guide
    // direction is kept and the normal gives way.
    return fits ? keeping_z(is_pin && found.is_slot ? found.axes.x : found.axes.y, found.axes.z) : keeping_y(m.y, m.z);
}

// A stud may be picked at its rim or its wall, and still stands along its own axis.
Axes on_stud(const PointToOrient& point, const Point3& p) {
    const auto sheet = FindNearestSheet(point.sheets, p);
    const auto picked = FaceFinder(point.sheets.AllFaces()).nearest(p);
    if (!sheet || !picked) return {};
    const WELDPT_opening stud = WELDPT_is_creating_on_slot_or_hole(point.kind, point.sheets, p);
    // On the end of the stud the sheet normal and the axis agree (product near 1) and the normal
    // serves. On the wall they are square to one another (near 0), so the axis must be used
    // instead. The limit of 0.5 lies at 60 degrees.
    if (!stud.is_hole || std::abs(dot(stud.axes.z, sheet->normal)) > 0.5) return MTX3_init_z(sheet->normal);
    return MTX3_init_z(dot(stud.axes.z, picked->normal) < 0 ? -stud.axes.z : stud.axes.z);
}
} // namespace

Matrix3 Orient(const PointToOrient& point, const Point3& p, tag_span faces, const std::optional<Vector3>& guide) {
    // Starts as the axes of the part; the nearest face and then the guide overwrite what they
    // know. Whatever neither supplies keeps the axis of the part.
    Matrix3 m;
    const auto under = faces.empty() ? std::nullopt : FaceFinder(faces).nearest(p);
    const tag_t face = under ? faces[under->index] : 0;
    // A trim needs the sheet normal in x, where the other kinds have it in z.
    if (under && point.kind == Kind::measurement_trim) {
        const FaceProps props = MODL_ask_face_props(face, under->u, under->v);
        const Axes along_face = unit({props.normal, props.du, props.dv});
        if (!along_face) return {};
        m = *along_face;
    } else if (under)
        m = MTX3_init_z(under->normal);
    // Only y is replaced, so m need not be square from here on. The function for the kind squares
    // it again.
    if (guide) m.y = *guide;

    Axes axes;
    switch (point.kind) {
    case Kind::measurement_trim:
        axes = at_trim(m, p, face);
        break;
    case Kind::measurement_stud:
        axes = on_stud(point, p);
        break;
    case Kind::measurement_hem:
        axes = at_hem(m, point);
        break;
    case Kind::measurement_hole:
    case Kind::measurement_slot:
    case Kind::datum_pin:
        axes = at_opening(m, point, p);
        break;
    default:
        // A face list or a guide is enough to use m. With neither, the nearest face of the point's
        // own sheets gives z, and if there is none the axes stay empty.
        if (!faces.empty() || guide)
            axes = keeping_z(m.y, m.z);
        else if (const auto hit = FaceFinder(point.sheets.AllFaces()).nearest(p))
            axes = MTX3_init_z(hit->normal);
    }
    return axes.value_or(Matrix3{});
}

Matrix3 LeantTo(const Matrix3& m, const Vector3& z) {
    Vector3 axis = cross(m.z, z);
    // Parallel directions give no axis to turn about. If they agree nothing has to turn; if they
    // oppose, a half turn about x brings z over.
    if (VEC3_unitize(axis) <= EQ_ask_length_tolerance()) return dot(m.z, z) > 0 ? m : Matrix3{m.x, -m.y, -m.z};
    const Matrix3 r = MTX3_rot_about_axis(axis, DFM_abs_angle_between_vecs(m.z, z) * degrees);
    // The given z goes in as it is, not the turned one, so it must have length one. Leaning the
    // part's axes to z = (0,1,0) keeps x and turns y to (0,0,-1).
    return {turn(r, m.x), turn(r, m.y), z};
}
Matrix3 TurnedAlong(const Matrix3& axes, const Matrix3& from, const Matrix3& to) {
    const auto turned = [&](const Vector3& v) {
        // Reads the shares of v along `from` and lays them out along `to`, so from.x becomes to.x.
        // This needs `from` to be square with axes of length one.
        return to.x * dot(v, from.x) + to.y * dot(v, from.y) + to.z * dot(v, from.z);
    };
    return {turned(axes.x), turned(axes.y), turned(axes.z)};
}
} // namespace KYR::Weld

using namespace KYR;

Matrix3 WELDPT_ask_point_matrix(int kind, const WELDPT_face_set_info_s& sheets, WeldJA::WeldSpacingCalcMethod method,
                                tag_t plane, const Point3& p, tag_span faces, tag_span curves) {
    const auto guide = OPTCRV_ask_min_data_pt_to_curve(p, curves);
    return Weld::Orient({kind, sheets, method, plane}, p, faces, guide ? std::optional(guide->tangent) : std::nullopt);
}

WeldJA::WeldDatumControlDirection WELDPT_calculate_datum_direction(const Vector3& v) {
    using Axis = WeldJA::WeldDatumControlDirection;
    const double x = std::abs(v.x), y = std::abs(v.y), z = std::abs(v.z), tol = EQ_ask_length_tolerance();
    // A later axis must win by more than the tolerance, so near ties do not flip with rounding:
    // (0,0.7,0.7) gives Y.
    return z > std::max(x, y) + tol ? Axis::Z : y > x + tol ? Axis::Y : Axis::X;
}
