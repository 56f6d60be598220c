// Solids from the outlines of their faces.
#pragma once
#include "host/kernel/entity.h"
#include <optional>

// Each face has an outline and perhaps holes: the places of their corners, seen from outside counterclockwise round the
// face and clockwise round a hole. The faces keep their order; u runs along the first side of each.
using BV_polygon = std::vector<std::vector<std::size_t>>;
BV_ENTITY_t BV_BODY_create_solid_polyhedron(const std::vector<Point3>& corners, const std::vector<BV_polygon>& faces);

// The same with sides that may be arcs. A face between two arcs about one axis is round, and any other one is flat.
struct BV_outline_side {
    std::size_t from, to;         // corners
    std::optional<Point3> over{}; // a place in the middle of an arc
};
struct BV_pass { // of an outline along a side
    std::size_t side;
    bool back = false;
};
using BV_outline = std::vector<std::vector<BV_pass>>;
BV_ENTITY_t BV_BODY_create_solid_from_outlines(const std::vector<Point3>& corners, const std::vector<BV_outline_side>&,
                                               const std::vector<BV_outline>& faces);
