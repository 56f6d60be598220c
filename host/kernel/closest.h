// Inside of host/kernel: the distance between faces or edges with round or free-form borders.
#pragma once
#include "host/kernel/pieces.h"
#include "host/kernel/triangles.h"
#include <gp_Pnt.hxx>
#include <optional>

namespace KYR::Kernel {
// A face or edge as triangles, to find where it comes near another. An edge gives triangles without width.
struct Facets {
    explicit Facets(const TopoDS_Shape& face_or_edge);
    std::vector<Triangle> triangles;
    BoxTree tree;
    double error; // how far they may lie off; 0 on a plane with straight edges
};
std::shared_ptr<const Facets> facets_of(const TopoDS_Shape& face_or_edge);

struct Closest {
    double distance;
    gp_Pnt on_a, on_b;
};
bool is_blind_search(const TopoDS_Shape&, const TopoDS_Shape&); // for Open CASCADE
std::optional<Closest> closest_between(const Pieces& a, int place_a, const Pieces& b, int place_b, double bound);
} // namespace KYR::Kernel
