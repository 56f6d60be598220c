// The points of the weld point command on their reference sheets: calculated along guides, added singly, moved,
// projected, and given what datums and measurements need.
#pragma once
#include "weld/kinds/point/command/data.h"

// The places along the path of the row; none without one. A percentage becomes the length that it stands for.
std::vector<Point3> WELDPT_calculate_multiple_weld_points(const WELDUI_SPOT_ui_data_s&, WELDUI_SPOT_refsheet_set_s&);
// Which of the calculated places get a point, by their numbers: welds need metal below them.
std::vector<int> WELDPT_places_with_point(const WELDUI_SPOT_ui_data_s&, const WELDUI_SPOT_refsheet_set_s&,
                                          std::span<const Point3> places);
// Calculates all rows. While a row has as many places as before, its points stay what the user made of them.
void WELDUI_SPOT_get_ui_point_data(WELDUI_SPOT_ui_data_s&);
void WELDUI_SPOT_add_single_point(const WELDUI_SPOT_ui_data_s&, WELDUI_SPOT_refsheet_set_s&, const Point3&);

// Without axes the point gets those of its new place.
void WELDUI_SPOT_update_ui_point_data(const WELDUI_SPOT_ui_data_s&, const WELDUI_SPOT_refsheet_set_s&,
                                      WELDUI_SPOT_point_s&, const std::optional<Point3>&,
                                      const std::optional<Matrix3>&);
void WELDUI_SPOT_update_ui_mirror_translate_point_data(WELDUI_SPOT_point_s&, const std::optional<Point3>&,
                                                       const std::optional<Matrix3>&);

int WELDPT_find_which_refsheet_point_onto(const WELDUI_SPOT_ui_data_s&, const Point3&); // the nearest; 0 without any
// A point that misses the sheet stays where it is, with a label that says so.
Point3 WELDUI_project_point(const WELDUI_SPOT_ui_data_s&, const WELDUI_SPOT_refsheet_set_s&, const Point3&);
void WELDUI_show_labels_text(const Point3&, const std::string& label, int colour);

// Datums and measurements beside a hole or slot are moved to its centre.
void WELDUI_SPOT_set_datum_default_directions(const WELDUI_SPOT_ui_data_s&, WELDUI_SPOT_point_s&);
void WELDUI_SPOT_set_measurement_default_sizes(const WELDUI_SPOT_ui_data_s&, WELDUI_SPOT_point_s&);

namespace KYR::Weld::PointCommand {
void ResolvePercentages(WELDUI_SPOT_refsheet_set_s&);
void ProjectPoints(WELDUI_SPOT_ui_data_s&); // those that the user has put somewhere
} // namespace KYR::Weld::PointCommand
