// Bodies as triangles, for files and pictures.
#pragma once
#include "host/kernel/entity.h"
#include <array>

using BV_triangle = std::array<Point3, 3>; // counter-clockwise seen from outside

// Of a body or a face; `deviation` (metres) is how far they may lie off the surface. An edge or wire has none.
std::vector<BV_triangle> BV_TOPOL_facet(BV_ENTITY_t, double deviation);
// Close enough to tell where plates and welds end. Free-form faces take long to divide, and many ask for the same, so
// they are kept until the body changes.
std::vector<BV_triangle> BV_FACE_ask_facets(BV_ENTITY_t face);
