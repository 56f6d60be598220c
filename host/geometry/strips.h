// The sheets that the lines of an outline draw when it is moved. In metres; null where there is none.
#pragma once
#include "host/kernel/entity.h"
#include <optional>

// Lines and arcs give planes, cylinders, cones and tori.
BV_ENTITY_t DrawnSheet(BV_ENTITY_t curve, const Vector3& way);
BV_ENTITY_t TurnedSheet(BV_ENTITY_t curve, const Point3& centre, const Vector3& axis, double angle);
// The one polynomial through a few points. Sections of this kind have no knots that a loft would have to reconcile.
BV_ENTITY_t PolynomialThrough(std::span<const Point3>);
// The whole solid that a closed, flat outline draws; nothing when the kernel cannot draw it.
struct DrawnSolid {
    BV_ENTITY_t body;
    BV_list sides; // a face for each line of the outline; null for one on the axis
    BV_list ends;  // its first place and its last; none after a full turn
};
std::optional<DrawnSolid> DrawSolid(BV_span outline, const Vector3& way);
std::optional<DrawnSolid> TurnSolid(BV_span outline, const Point3& centre, const Vector3& axis, double angle);

// LoftSheet for each row of sections. All rows have the same parameters, so neighbours have the very same border.
BV_list LoftSheets(std::span<const BV_list> rows, bool closed);
