// Solids with flat faces, from their corners.
#pragma once
#include "host/kernel/entity.h"

// Each face has an outline and perhaps holes: the places of their corners, seen from outside counterclockwise round the
// face and clockwise round a hole. The faces keep their order; u runs along the first side of each.
using BV_polygon = std::vector<std::vector<std::size_t>>;
BV_ENTITY_t BV_BODY_create_solid_polyhedron(const std::vector<Point3>& corners, const std::vector<BV_polygon>& faces);
