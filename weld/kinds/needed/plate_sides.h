// Plates as the search for corners between them sees them: in their places, with what is asked of their faces again and
// again. In metres.
#pragma once
#include "host/geometry/faces.h"
#include "host/kernel/measure.h"
#include "weld/kinds/fillet/neighbours.h"
#include "weld/kinds/joint/pieces.h"
#include "weld/kinds/needed/walk.h"

namespace KYR::Weld::Needed {
struct Side { // a face of a plate
    tag_t tag;
    BV_ENTITY_t face;
    Box3 box;
    BV_list edges, hole_edges;
    bool is_flat;
    BV_point_on middle;
    FaceFinder finder;
    mutable std::optional<bool> end{}; // once it was asked

    BV_mass size() const { return BV_TOPOL_eval_mass_props(face); } // its area and border
};
using Sides = std::vector<const Side*>;
struct Plate {
    Plate(const Neighbour&, Joints::Scene&);

    Neighbour body;
    tag_t tag;
    Joints::Piece piece;
    BV_ENTITY_t solid;
    Box3 box;
    std::vector<Side> sides;

    double volume() const { return BV_TOPOL_eval_mass_props(solid).amount; }
};

bool lie_near(const Box3&, const Box3&, double reach);
Sides sides_near(const Plate&, const Box3&, double reach);
Sides sides_of(const Plate&, const Joints::Pieces& faces);
std::optional<BV_pick> far_side(const Plate&, const Point3& on, const Vector3& normal); // behind a face there
double metal_behind(const Plate&, const Point3& on, const Vector3& normal);             // up to that; 0: there is none
bool is_hollow(const Side& rounding);
bool is_end(const Side&); // of its plate
} // namespace KYR::Weld::Needed
