// Edges projected square on a surface.
#pragma once
#include "host/kernel/shape/sheet.h"

namespace KYR::Shape {
// What the edge throws on the surface of the face, as edges that lie on it; also beyond the border of the face.
Edges on_surface_of(const TopoDS_Face&, const TopoDS_Edge&, double tolerance);
// What the edges throw on the face itself, not beyond its border.
Edges on_face(const TopoDS_Face&, const Edges&, double tolerance);
} // namespace KYR::Shape
