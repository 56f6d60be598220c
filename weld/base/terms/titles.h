// The titles of the attributes that several parts of the module write on welds or read from them.
#pragma once

namespace Title {
inline constexpr char id[] = "ID", group_id[] = "Group ID";
inline constexpr char weld_type[] = "Weld_Type", datum_type[] = "Datum Type", measurement_type[] = "Measurement Type";
inline constexpr char output_type[] = "Output_type", sheets_welded[] = "Number of sheets welded";
inline constexpr char retained_weld[] = "Retained Weld", field_weld[] = "FIELD WELD";
inline constexpr char governing_metal[] = "Governing_Metal", metal_combination[] = "Metal_Combination";

// Sizes of welds along a path.
inline constexpr char weld_volume[] = "Weld Volume", segment_length[] = "Segment Length",
                      total_length[] = "Total Length";
inline constexpr char number_of_welds[] = "Number of Welds", pitch[] = "PITCH";
inline constexpr char first_leg[] = "First Leg", second_leg[] = "Second Leg", throat_thickness[] = "Throat Thickness";
inline constexpr char contour[] = "CONTOUR", contour_height[] = "Contour Height";

// Place and axes of welds at a point.
inline constexpr char x_pos[] = "X_Pos", y_pos[] = "Y_Pos", z_pos[] = "Z_Pos";
inline constexpr char weld_i[] = "Weld_i_value", weld_j[] = "Weld_j_value", weld_k[] = "Weld_k_value";
inline constexpr char weld_x_i[] = "WeldX_i_value", weld_x_j[] = "WeldX_j_value", weld_x_k[] = "WeldX_k_value";
inline constexpr char csys_i[] = "CSYS_I_VALUE", csys_j[] = "CSYS_J_VALUE", csys_k[] = "CSYS_K_VALUE";
inline constexpr char csys_x_i[] = "CSYS_X_I_VALUE", csys_x_j[] = "CSYS_X_J_VALUE", csys_x_k[] = "CSYS_X_K_VALUE";
inline constexpr char csys_y_i[] = "CSYS_Y_I_VALUE", csys_y_j[] = "CSYS_Y_J_VALUE", csys_y_k[] = "CSYS_Y_K_VALUE";
inline constexpr char control_i[] = "CONTROL_I_DIRECTION", control_j[] = "CONTROL_J_DIRECTION",
                      control_k[] = "CONTROL_K_DIRECTION";
} // namespace Title
