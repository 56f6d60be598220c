// The schematic section of a joint that is shown while its values are edited: both plates, their bevels, the fillets.
// The first plate lies at negative x and ends near x = 0; y runs through its thickness. In units of the joint's part.
#pragma once
#include "host/math/math.h"
#include "weld/kinds/joint/values.h"

namespace KYR::Weld::Bevels {
struct SketchLine {
    enum Font { outline = 1, bevel = 2, fillet = 3, mold_face = 6 };
    Point2 from, to;
    Font font = outline;
    const char* marker = nullptr; // "upper" and "lower" on the faces of the first plate
    int segment = 0;              // of a bevel line; negative on the second plate
};
struct SketchedJoint {
    Joints::Type type;
    Joints::SegmentValues values;
    bool corner_open = false;
    double primary = 0, secondary = 0; // thicknesses of the plates
    double tol = 0;
};
struct Sketch {
    std::vector<SketchLine> lines;
    std::vector<std::string> messages; // about fillets that do not fit
};
Sketch CreateEdgePrepCurves(SketchedJoint);
std::vector<SketchLine> GetSketchData(const SketchedJoint&, Joints::Side); // the bevel lines of one plate
} // namespace KYR::Weld::Bevels
