// Customer defaults that are read when somebody asks, for the kinds of weld objects and for single commands.
//
// Lengths have two: "<key>_MU" for metric and "<key>_EU" for inch parts, each in units of such a part.
#pragma once
#include "host/system/defaults.h"
#include "weld/base/terms/kinds.h"

std::string WELD_name_append_unit(const std::string& key); // for the work part; empty without a part

namespace KYR::Weld {
// 0, false or empty as long as no part is shown.
int DefaultInteger(const std::string& key);
bool DefaultLogical(const std::string& key);
double DefaultReal(const std::string& key);
double DefaultLength(const std::string& key);
std::string DefaultText(const std::string& key);

// ---- the advisor --------------------------------------------------------------------------------------------------

struct AdvisorLimits { // of a kind of weld points; angles in degrees
    double faceParallelismTolerance = 0, facePlanarityTolerance = 0, maxCsysFaceNormalAngle = 0, minClosedAngle = 0;
    double faceRadius = 0, faceRadiusWithSealer = 0, flangeHeight = 0, flangeRadius = 0, maxFaceDistance = 0;
    double minEdgeDistance = 0, minEdgeDistanceWithSealer = 0, minSpacing = 0;
    // Not for dollops, nuts and studs.
    int maxLoosePanels = 0;
    double maxTotalMetalThickness = 0, thicknessOuterRatio = 0, thicknessRatio = 0;
    double maxPointFaceDistance = 0; // resistance spots only
};
std::string NameOfAdvisorLimit(int kind, const char* length); // of its setting, in the units of the part at work
AdvisorLimits AskAdvisorLimits(int kind); // of datums and measurements only their distance to welds, as minSpacing

enum class SpotAttribute { material_symbol, metal_combination, resistance_welds, weld_force };
struct AdvisorAttribute { // that the advisor writes on resistance spots
    std::string title;
    bool written;
};
AdvisorAttribute AskAdvisorAttribute(SpotAttribute);

enum class AdvisorTable { material_symbols, resistance_welds, spacing, schedules, coating, weld_caps, nuggets };
const std::string& AskAdvisorTable(AdvisorTable); // the path, as it was when the first one was asked; empty: not set

// ---- weld points, datums and measurements -------------------------------------------------------------------------

struct DisplaySolid { // that shows an object of a kind
    int output = 0;   // 1 a marker, 2 a sphere, 3 a cylinder, else a cone
    double diameter = 0, aboveHeight = 0, totalHeight = 0;
    double defaultWidth = 0, defaultHeight = 0; // measurements only
};
DisplaySolid AskDisplaySolid(int kind);

struct WeldPointOptions {
    int menuOrder = 0; // 0: not offered
    bool useGroupId = false, useTolerance = false;
    std::string jointName{}; // of custom points
};
WeldPointOptions AskWeldPointOptions(int kind);

double FindingTolerance();           // within which a weld finds its faces, in metres
std::string AskCustomName(int kind); // of a custom datum or measurement
std::string AskControlDirectionTitle(Family);
std::string AskControlName(Family, int axis,
                           bool negative = false); // 0 I, 1 J, 2 K; only measurements have negative ones
std::string AskLabelUserName(Family);
} // namespace KYR::Weld

int WELD_datum_ask_object_layer();
bool WELD_datum_ask_major_control();
std::string WELD_datum_ask_major_control_direction_title();
std::pair<int, int> WELD_advisor_ask_sampling_rate(int mode);
int WELD_ask_def_groove_data_link_method();    // 2 brings whole bodies into the part, 1 faces
double WELD_pref_ask_finding_face_tolerance(); // in units of the work part
std::string WELD_ask_export_csv_template_dir();
std::string WELD_ask_export_xml_template_dir();
std::string WELD_ask_joint_mark_symbol_dir();
