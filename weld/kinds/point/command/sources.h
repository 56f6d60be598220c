// Points of the weld point command that come from other points: mirrored, translated, or taken as they are.
#pragma once
#include "weld/kinds/point/command/data.h"

Point3 WELDPT__ask_point_in_work_occurrence(tag_t point); // of any part or component, in the space of the work part

namespace KYR::Weld::PointCommand {
// From a source to its weld point; nothing while the plane or the coordinate system is missing.
std::optional<Matrix4> TransformOfSources(const WELDUI_SPOT_ui_data_s&);
// Weld points stand for their points. Those that it has already stay as they are, and so do fixed ones.
void SetSources(WELDUI_SPOT_ui_data_s&, tag_span);
void FollowSources(WELDUI_SPOT_ui_data_s&); // after the method, the plane, the system or a distance has changed
} // namespace KYR::Weld::PointCommand
