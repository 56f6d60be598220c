// All that defines a bead: the faces that it lies on, its paths, and its sizes along them. In units of its part.
#pragma once
#include "host/builder/sc_section.h"
#include "host/feature/expression.h"
#include "weld/kinds/bead/options.h"

namespace KYR::Weld::Bead {
struct Place {                       // on a path, counted from one of its ends
    EXP_expression* value = nullptr; // a length, or without a unit a percentage
    tag_t point = 0;                 // rules while it is there
};
struct Path {
    SC_section* section = nullptr; // one chain of curves and edges, or points
    Place start{}, end{};
    bool end_to_start = false; // on a closed path the bead runs across the closing point
    OffsetMethod method = OffsetMethod::InFace;
    EXP_expression *in_face = nullptr, *along_normal = nullptr;
    bool reverse_offset = false; // of the first path it also mirrors the profile
};
struct Size { // only the values for the shape of the bead count
    Place place{};
    SC_section* sketch = nullptr;
    double semi_major = 0, semi_minor = 0, tube_diameter = 0, rectangle_height = 0, rectangle_base = 0;
    double triangle_base = 0, triangle_height = 0, throat = 0;
    TriangleMethod triangle_method = TriangleMethod::LegLength;
    TriangleType triangle_type = TriangleType::OneSided;
};
struct Record {
    SC_collector *primary = nullptr, *secondary = nullptr; // the paths lie on the first
    Location location = Location::SecondaryParts;
    FaceInference inference = FaceInference::None;
    double tangent_angle = 45; // DEGREES
    bool extend_to_boundary = false;
    Shape shape = Shape::Ellipse;
    bool sketch_in_own_frame = false; // also one that was drawn on the path
    Output output = Output::Fixed;
    PART_scale scale{1e-3, 1e3}; // of the units that its lengths are in
    double tol = 0;
    std::vector<Path> paths{};
    std::vector<Size> sizes{};
};
} // namespace KYR::Weld::Bead
