// What the weld point command writes on its points for reports, labels and the site's own code, and reads from them.
#pragma once
#include "weld/kinds/point/command/data.h"

// The user's own attributes; none for null.
KYR::Weld::Characteristics WELDUI_SPOT_ask_weldpt_feat_charx(const FEATURE_RECORD*, int kind);
// One for each sheet of the weld point behind the object; empty where a title is missing.
std::vector<std::string> WELDUI_SPOT_ask_source_part_titles(tag_t source);
std::string WELDUI_SPOT_set_decimal_place_to_variable(double); // as the text fields of dialogs show numbers

// Place, kind, sheets, axes, connected parts and solid. Without `parts` it keeps the sheets and parts that it has.
void WELDUI_SPOT_assign_weldpt_attributes(const WELDPT_appl_data_s&,
                                          const std::optional<std::vector<std::string>>& parts);
// The characteristics, the marker and colour that follow from them, and what datums and measurements carry besides.
void WELDUI_SPOT_assign_charx_attrs_to_weldpt(const WELDPT_appl_data_s&, const KYR::Weld::Characteristics&,
                                              const KYR::Weld::Characteristics& definitions, bool is_new);
void WELDUI_SPOT_assign_measurement_size_attrs(const WELDPT_appl_data_s&);

namespace KYR::Weld {
void WriteAxes(const WELDPT_appl_data_s&); // of its coordinate system, under the titles of its family
}

namespace KYR::Weld::PointCommand {
// Of the current point. The value is read as the type says.
void SetCharacteristic(WELDUI_SPOT_ui_data_s&, const std::string& title, WeldJA::WeldAttribType,
                       const std::string& value);
void RemoveCharacteristic(WELDUI_SPOT_ui_data_s&, const std::string& title, WeldJA::WeldAttribType);
} // namespace KYR::Weld::PointCommand
