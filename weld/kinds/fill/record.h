// All that defines one adhesive fill, as its builder hands it over and its feature stores it. In units of its part.
#pragma once
#include "host/builder/sc_section.h"
#include "weld/base/feature/record.h"

enum class JA_WELD_FILL_BUILDER_WidthAlongType { Xc, Yc };

struct Weld_Fill_strip_s { // as wide as the record says
    Point3 center;
    double length;
};

// The outline of a fill is the first of these that it has: a strip, a boundary, two corners.
struct Weld_Fill_s : KYR::Weld::WeldRecord {
    using WeldRecord::WeldRecord;
    SC_collector* placement = nullptr;
    bool use_seed_face = true;            // the faces bring those that join them smoothly
    tag_t orientation = 0;                // a coordinate system; 0: that of the part
    SC_section* boundary = nullptr;       // one loop of curves, open curves, or points
    SC_section* inner_boundary = nullptr; // holes in an upper panel through which the fill reaches the lower one
    tag_t corner1 = 0, corner2 = 0;
    std::optional<Weld_Fill_strip_s> strip;
    JA_WELD_FILL_BUILDER_WidthAlongType width_along{};
    double width = 0, extrude_height = 0;
    int algorithm_version = 1;
};

namespace KYR::Weld {
struct FillFrame {
    Point3 origin;
    Vector3 length, width, up;
};
FillFrame FrameOfFill(tag_t orientation, JA_WELD_FILL_BUILDER_WidthAlongType); // as the work part sees it
tag_t NewOrientation(const Point3& origin, const Matrix3& axes);               // hidden; it goes with its fill
Point3 PlaceOfCorner(tag_t point);                                             // the same
} // namespace KYR::Weld
