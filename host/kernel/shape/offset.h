// Faces moved along their normals, turned, and rounded off.
#pragma once
#include "host/kernel/shape/sheet.h"

namespace KYR::Shape {
// A solid that reaches this far to the front and behind the sheet.
Changed thickened(const TopoDS_Shape& sheet, double front, double behind, double tolerance);
// Neighbours are extended or cut so that the body stays closed.
Changed with_faces_moved(const TopoDS_Shape&, const Faces&, const std::vector<double>& distances, double tolerance);

struct Turned {
    TopoDS_Face face;
    TopoDS_Edge about;
};
Changed tapered(const TopoDS_Shape&, const std::vector<Turned>&, const gp_Dir& draw, double angle);

enum class Blend { done, too_large, failed };
struct Blended {
    Blend outcome;
    Changed result;
    Faces roundings;
};
Blended blended(const TopoDS_Shape&, const Edges&, double radius);
} // namespace KYR::Shape
