// Faces taken away, holes closed, edges divided.
#pragma once
#include "host/kernel/shape/sheet.h"
#include <BRepOffsetAPI_MakeFilling.hxx>
#include <functional>

namespace KYR::Shape {
// The faces around `seed` that these edges bound. Fails when they do not part it from the rest.
Faces region(const Faces& sheet, const Edges& borders, const TopoDS_Face& seed);

Changed without_faces(const TopoDS_Shape& solid, const Faces& gone); // the neighbours close the gap
// Takes the faces out of a sheet, together with holes of others that only they filled, and the holes with these edges.
Changed without_faces(const Faces& sheet, const Faces& gone, const Edges& holes);

// Flat where the outline is. Else `bound` tells the edges, and how smoothly the face shall leave them.
TopoDS_Face spanned(const TopoDS_Wire& outline, const std::function<void(BRepOffsetAPI_MakeFilling&)>& bound);
struct Filled {
    Faces patch; // flat, or smooth with its neighbours
    Changed all;
};
Filled filled(const Faces& sheet, const Edges& boundary, double tolerance);

// One edge becomes two at this parameter.
Changed split_edge(const TopoDS_Shape&, const TopoDS_Edge&, double t);
// Two edges that follow each other at one of these corners become one, where that is possible.
Changed with_edges_joined(const TopoDS_Shape&, const TopTools_MapOfShape& corners);
// Faces on one surface become one, and so do edges on one curve.
Changed simplified(const TopoDS_Shape&);
} // namespace KYR::Shape
