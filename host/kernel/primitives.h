// Bodies of simple form.
#pragma once
#include "host/kernel/entity.h"

// The axis runs through the middle of the base, x along `ref`.
BV_ENTITY_t BV_BODY_create_solid_block(const Point3& base_centre, const Vector3& axis, const Vector3& ref, double x,
                                       double y, double z);
BV_ENTITY_t BV_BODY_create_solid_cyl(const Point3& base_centre, const Vector3& axis, const Vector3& ref, double radius,
                                     double height);
// `radius` at the base may be 0; it grows along the axis with the half angle (radians).
BV_ENTITY_t BV_BODY_create_solid_cone(const Point3& base_centre, const Vector3& axis, const Vector3& ref, double radius,
                                      double height, double half_angle);
BV_ENTITY_t BV_BODY_create_solid_sphere(const Point3& centre, const Vector3& axis, const Vector3& ref, double radius);
BV_ENTITY_t BV_BODY_create_sheet_rectangle(const Point3& centre, const Vector3& normal, const Vector3& ref, double x,
                                           double y);
