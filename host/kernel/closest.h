// Inside of host/kernel: the distance between faces or edges with round or free-form borders.
#pragma once
#include "host/kernel/pieces.h"
#include "host/kernel/triangles.h"
#include <gp_Trsf.hxx>
#include <optional>

namespace KYR::Kernel {
// A body, face or edge as triangles, to find where it comes near another. An edge gives triangles without width.
struct Facets {
    explicit Facets(const TopoDS_Shape&);
    std::vector<Triangle> triangles;
    BoxTree tree;
    double error; // how far they may lie off
};
std::shared_ptr<const Facets> facets_of(const TopoDS_Shape&);

struct Closest {
    double distance;
    gp_Pnt on_a, on_b;
};
// From a place near both to where they are nearest around, or no farther apart than `enough`. The second one lies where
// `b_to_a` takes it; the answer is told where the first one is.
Closest way_between(const Pieces& a, int place_a, const Pieces& b, int place_b, gp_Pnt from, const gp_Trsf& b_to_a = {},
                    double enough = 1e-10);
bool is_blind_search(const TopoDS_Shape&, const TopoDS_Shape&); // for Open CASCADE
std::optional<Closest> closest_between(const Pieces& a, int place_a, const Pieces& b, int place_b, double bound);
} // namespace KYR::Kernel
