// How thick sheets are by the attributes of their parts, and how far apart a site wants the spots through them.
#pragma once
#include "weld/base/preferences/tables.h"

namespace KYR::Weld::Advisor {
inline std::string MaterialTitle() { return PMAN_ask_string("Weld_Advisor_ResSpotAttribTitlePanelMaterial"); }
inline std::string ThicknessTitle() { return PMAN_ask_string("Weld_Advisor_ResSpotAttribTitlePanelThickness"); }
struct Gauge {
    double thickness = 0; // 0: the part does not say it, or as something else than a length
    std::string text{};   // what it says
};
Gauge AskGauge(tag_t part, const PART_scale& units); // of the sheet in that part, in these units

struct StackSpacing {
    double thickness = 0;            // that was looked up
    std::optional<double> spacing{}; // none: not two or three sheets, a thickness is missing, or the table has no row
};
StackSpacing SpacingOfStack(std::vector<double> thicknesses, const WELD_ADV_CSV_TABLE_s& spacings);
} // namespace KYR::Weld::Advisor
