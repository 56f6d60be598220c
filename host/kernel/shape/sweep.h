// Shapes drawn by moving profiles.
#pragma once
#include "host/kernel/shape/bounded_curve.h"
#include "host/kernel/shape/sheet.h"
#include <TopoDS_Wire.hxx>
#include <optional>

namespace KYR::Shape {
struct Prism {
    TopoDS_Shape shape;
    Faces laterals;
    Edges bases; // the edges that drew them, one for each
};
Prism prism(const TopoDS_Shape& wire_or_sheet, const gp_Vec& path);

// One wire, its edges in order and all running the same way; the curves need not come so.
TopoDS_Wire wire_through(const std::vector<BoundedCurve>&, double tolerance);
TopoDS_Wire wire_of(const TopoDS_Shape&); // the only one of a shape
bool is_closed(const TopoDS_Wire&);

// Profiles along a path, each at its vertex of the path where one is given. Corners are mitred. With `up` the profiles
// keep upright, else they turn as little as possible. Closed profiles give solids.
struct Placed {
    TopoDS_Wire profile;
    TopoDS_Shape vertex;
};
TopoDS_Shape pipe(const std::vector<Placed>&, const TopoDS_Wire& path, const std::optional<gp_Dir>& up,
                  double tolerance);
TopoDS_Shape loft(const std::vector<TopoDS_Wire>& profiles, bool closed, bool ruled, double tolerance);
} // namespace KYR::Shape
