// Curves moved straight on, or about an axis.
#include "host/geometry/strips.h"
#include "host/geometry/loft.h"
#include "host/geometry/shapes.h"
#include "host/kernel/measure.h"
#include "host/kernel/shape/sweep.h"
#include "host/kernel/topology.h"
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <numbers>

template <class Sweep, class... Motion> static BV_ENTITY_t swept(BV_ENTITY_t curve, const Motion&... motion) try {
    Sweep sweep(KYR::Shape::wire_through({occ_curve(curve)}, 1e-7), motion...); // in which straight curves are lines
    return sweep.IsDone() ? occ_new_body(KYR::Shape::sheet_of(KYR::Shape::faces_of(sweep.Shape()))) : BV_ENTITY_null;
} catch (const Standard_Failure&) { return BV_ENTITY_null; }

BV_ENTITY_t DrawnSheet(BV_ENTITY_t curve, const Vector3& way) {
    return swept<BRepPrimAPI_MakePrism>(curve, occ_vector(way));
}
BV_ENTITY_t TurnedSheet(BV_ENTITY_t curve, const Point3& centre, const Vector3& axis, double angle) {
    return swept<BRepPrimAPI_MakeRevol>(curve, gp_Ax1(occ_point(centre), occ_direction(axis)), angle);
}

// Lines that stand on the axis draw whole rings in a full turn, of which the kernel does not tell.
static BV_ENTITY_t face_through(BV_ENTITY_t curve, BV_ENTITY_t body) {
    const Point3 middle = BV_CURVE_eval_with_tangent(curve, BVP_CURVE_ask_middle_parameter(curve)).point;
    return BV_range(BV_BODY_ask_faces(body), middle, {1e-8}).a.entity;
}

template <class Sweep, class... Motion>
static std::optional<DrawnSolid> drawn(BV_span outline, bool full_turn, const Motion&... motion) try {
    const BV_ENTITY_t section = FlatSheet(outline);
    if (section == BV_ENTITY_null) return {};
    const TopoDS_Face face = KYR::Shape::faces_of(occ_shape(section)).at(0);
    BV_ENTITY_delete(section);
    const KYR::Shape::Edges lines = KYR::Shape::edges_of(face); // in the order of the outline
    Sweep sweep(face, motion...);
    if (!sweep.IsDone() || lines.size() != outline.size()) return {};
    const TopoDS_Shape solid = KYR::Shape::body_of(KYR::Shape::faces_of(sweep.Shape()));
    DrawnSolid made{occ_new_body(solid), {}, {}};
    for (std::size_t i = 0; i < lines.size(); ++i) {
        const TopTools_ListOfShape& faces = sweep.Generated(lines[i]);
        made.sides.push_back(faces.IsEmpty() ? face_through(outline[i], made.body)
                                             : occ_find(made.body, faces.First()));
    }
    if (!full_turn) made.ends = {occ_find(made.body, sweep.FirstShape()), occ_find(made.body, sweep.LastShape())};
    return made;
} catch (const Standard_Failure&) { return {}; }

std::optional<DrawnSolid> DrawSolid(BV_span outline, const Vector3& way) {
    return drawn<BRepPrimAPI_MakePrism>(outline, false, occ_vector(way));
}
std::optional<DrawnSolid> TurnSolid(BV_span outline, const Point3& centre, const Vector3& axis, double angle) {
    constexpr double full = 2 * std::numbers::pi - 1e-9;
    return drawn<BRepPrimAPI_MakeRevol>(outline, angle >= full, gp_Ax1(occ_point(centre), occ_direction(axis)), angle);
}
