// The end of the weld point command: its points become features, in weld feature sets with all that they rest on.
#pragma once
#include "weld/kinds/point/command/data.h"

// Shows the coordinate systems of the set's points on their layer, or puts them aside, as the data says.
void WELDPT_set_csys_blank_status(FEATURE_RECORD* set, const WELDUI_SPOT_ui_data_s&);

namespace KYR::Weld::PointCommand {
// The sets that were made, or the edited one. Raises what goes wrong; the caller rolls back.
std::vector<FEATURE_RECORD*> Commit(WELDUI_SPOT_ui_data_s&);
} // namespace KYR::Weld::PointCommand

// Each function makes points in its own way, which the data need not name.
std::vector<FEATURE_RECORD*> WELDUI_SPOT_create_multiple_point_feature(WELDUI_SPOT_ui_data_s&);
std::vector<FEATURE_RECORD*> WELDUI_SPOT_create_single_point_feature(WELDUI_SPOT_ui_data_s&);
std::vector<FEATURE_RECORD*> WELDUI_SPOT_create_mirror_point_feature(WELDUI_SPOT_ui_data_s&);
std::vector<FEATURE_RECORD*> WELDUI_SPOT_create_translate_point_feature(WELDUI_SPOT_ui_data_s&);
std::vector<FEATURE_RECORD*> WELDUI_SPOT_create_from_points_point_feature(WELDUI_SPOT_ui_data_s&);
