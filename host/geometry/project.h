// Edges projected square on a surface. For the sources of this folder only.
#pragma once
#include "host/kernel/shape/sheet.h"

// What the edge throws on the surface of the face, also beyond its border, as edges that lie on it.
KYR::Shape::Edges project_on_surface(const TopoDS_Edge&, const TopoDS_Face&, double tol);
