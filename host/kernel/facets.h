// Bodies as triangles, for files and pictures.
#pragma once
#include "host/kernel/entity.h"
#include "host/math/triangle.h"

// Of a body or a face; `deviation` (metres) is how far they may lie off the surface. An edge or wire has none.
std::vector<Triangle> BV_TOPOL_facet(BV_ENTITY_t, double deviation);
