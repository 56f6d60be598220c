// Editing weld points: the command starts from what they store, and changes nothing in them before its commit.
#pragma once
#include "weld/kinds/point/command/data.h"

// Of the edited points: all fixed, all associative, or mixed. The negative ones say why the question does not apply.
enum class WELDUI_SPOT_outputs { other_method = -4, not_editing, editing_one, unknown, fixed, associative, mixed };
WELDUI_SPOT_outputs WELDUI_SPOT_get_mirror_or_translate_output_type(const WELDUI_SPOT_ui_data_s&);
WELDUI_SPOT_outputs WELDUI_SPOT_get_multiple_or_single_output_type(const WELDUI_SPOT_ui_data_s&, int set);
// The row still has the points that it was loaded with, along the same edges.
bool WELDUI_SPOT_are_sections_unchanged(const WELDUI_SPOT_ui_data_s&, int set);
bool WELDUI_SPOT_points_match(std::span<const Point3> recorded, std::span<const Point3> present,
                              double tol); // in any order

namespace KYR::Weld::PointCommand {
void LoadEdit(WELDUI_SPOT_ui_data_s&, FEATURE_RECORD& point_or_set); // raises for any other feature
}
