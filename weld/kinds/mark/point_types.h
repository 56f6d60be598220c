// The types of weld that a point mark can be, and how the customer defaults have each of them look.
#pragma once
#include "weld/base/geometry/display_solid.h"
#include "weld/base/terms/kinds.h"

namespace KYR::Weld {
// In the order of the table of kinds. A later kind of point needs no name here.
enum class JA_POINTMARK_BUILDER_WeldTypes {
    ResistanceSpot,
    ArcSpot,
    Clinch,
    Dollop,
    WeldNut,
    WeldStud,
    Custom1,
    Custom2,
    Custom3,
    Custom4,
    Custom5
};
using PointType = JA_POINTMARK_BUILDER_WeldTypes;
bool IsKnown(PointType);
bool IsCustom(PointType);
int KindOfPointType(PointType); // the resistance spot for an unknown type
PointType PointTypeOfKind(int kind);
std::string NamesOfPointTypes(); // for scripts

std::string AskWeldTypeName(PointType, const std::string& custom_name); // as the user reads it
std::string AskWeldTypeText(PointType); // the value of the attribute "Weld_Type"; empty for an unknown type
std::string AskWeldIcon(PointType);
int AskCharxType(PointType);

struct PointMarkDefaults { // what is not set reads 0, false or empty; lengths in units of the part
    bool use = false, select_many = false;
    int output_display = 0; // above 0: new marks show their solid
    SolidShape solid = SolidShape::none;
    std::string name;
    double radius = 0, above = 0, below = 0;
    int direction = 0;                                                     // 1: the solid is turned over
    std::array<int, 3> solid_colours{}, point_colours{}, markers{1, 1, 1}; // for 2, 3 and 4 connected parts

    int SolidColour(int connected_parts) const {
        return solid_colours[connected_parts == 3 ? 1 : connected_parts == 4 ? 2 : 0];
    }
    double Height() const { return solid == SolidShape::sphere ? radius : above; }
};
PointMarkDefaults ReadWeldPointCustomerDefaults(PointType, tag_t part);
} // namespace KYR::Weld
