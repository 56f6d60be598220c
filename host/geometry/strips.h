// The sheets that the lines of an outline draw when it is moved. In metres; null where there is none.
#pragma once
#include "host/kernel/entity.h"

// Lines and arcs give planes, cylinders, cones and tori.
BV_ENTITY_t DrawnSheet(BV_ENTITY_t curve, const Vector3& way);
BV_ENTITY_t TurnedSheet(BV_ENTITY_t curve, const Point3& centre, const Vector3& axis, double angle);
// The one polynomial through a few points. Sections of this kind have no knots that a loft would have to reconcile.
BV_ENTITY_t PolynomialThrough(std::span<const Point3>);
// LoftSheet for each row of sections. All rows have the same parameters, so neighbours have the very same border.
BV_list LoftSheets(std::span<const BV_list> rows, bool closed);
