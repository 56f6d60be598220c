// One function for each customer default, for the host's other libraries. The module itself asks by kind; see
// weld/base/preferences/defaults.h, which also says what they answer while no part is shown.
#pragma once
#include "weld/base/preferences/defaults.h"

// Each R(type, name, answer) is a function without arguments.
// clang-format off
#define WELD_LIMITS_OF_A_POINT(R, NAME, KIND) \
    R(double, NAME##_face_parallelism_tolerance, AskAdvisorLimits(KIND).faceParallelismTolerance) \
    R(double, NAME##_face_planarity_tolerance, AskAdvisorLimits(KIND).facePlanarityTolerance) \
    R(double, NAME##_face_radius, AskAdvisorLimits(KIND).faceRadius) \
    R(double, NAME##_face_radius_with_sealer, AskAdvisorLimits(KIND).faceRadiusWithSealer) \
    R(double, NAME##_flange_height, AskAdvisorLimits(KIND).flangeHeight) \
    R(double, NAME##_flange_radius, AskAdvisorLimits(KIND).flangeRadius) \
    R(double, NAME##_max_csys_face_nml_angle, AskAdvisorLimits(KIND).maxCsysFaceNormalAngle) \
    R(double, NAME##_max_face_dist, AskAdvisorLimits(KIND).maxFaceDistance) \
    R(double, NAME##_min_closed_angle, AskAdvisorLimits(KIND).minClosedAngle) \
    R(double, NAME##_min_edge_dist, AskAdvisorLimits(KIND).minEdgeDistance) \
    R(double, NAME##_min_edge_dist_with_sealer, AskAdvisorLimits(KIND).minEdgeDistanceWithSealer) \
    R(double, NAME##_min_spacing, AskAdvisorLimits(KIND).minSpacing)
// Adds four limits on the stack of sheets to the twelve that a point has, so each use makes
// sixteen functions. NAME must be the whole prefix, since only the ending is pasted on:
// WELD_advisor_ask_pref_clinch yields WELD_advisor_ask_pref_clinch_thickness_ratio.
#define WELD_LIMITS_OF_A_STACK(R, NAME, KIND) \
    WELD_LIMITS_OF_A_POINT(R, NAME, KIND) \
    R(int, NAME##_max_num_of_loose_panels, AskAdvisorLimits(KIND).maxLoosePanels) \
    R(double, NAME##_max_total_metal_thickness, AskAdvisorLimits(KIND).maxTotalMetalThickness) \
    R(double, NAME##_thickness_outer_ratio, AskAdvisorLimits(KIND).thicknessOuterRatio) \
    R(double, NAME##_thickness_ratio, AskAdvisorLimits(KIND).thicknessRatio)
// Makes two functions from one attribute: its title, and under the same name with _toggle whether
// it is written, as an int. WHICH follows SpotAttribute:: and so must be a bare enumerator.
#define WELD_SPOT_ATTRIBUTE(R, NAME, WHICH) \
    R(std::string, WELD_advisor_ask_pref_resspot_##NAME, AskAdvisorAttribute(SpotAttribute::WHICH).title) \
    R(int, WELD_advisor_ask_pref_resspot_##NAME##_toggle, AskAdvisorAttribute(SpotAttribute::WHICH).written)
// The function's name and the enumerator are given separately because they differ:
// tblfscseveritycoating asks for AdvisorTable::coating.
#define WELD_SPOT_TABLE(R, NAME, WHICH) \
    R(std::string, WELD_advisor_ask_pref_resspot_##NAME, AskAdvisorTable(AdvisorTable::WHICH))
// Resistance spots, arc spots and clinches have the limits of a stack; dollops, nuts and studs
// only those of a point. Datum and measurement surfaces have just a spacing. The custom points are
// absent here, as WELD_CUSTOM_POINT makes their limits. Resistance spots have the most: 16 limits,
// the distance from point to face, 8 functions for attributes and 7 for tables, 32 in all.
#define WELD_ADVISOR_DEFAULTS(R) \
    WELD_LIMITS_OF_A_STACK(R, WELD_advisor_ask_pref_resspot, Kind::resistance_spot) \
    WELD_LIMITS_OF_A_STACK(R, WELD_advisor_ask_pref_arcspot, Kind::arc_spot) \
    WELD_LIMITS_OF_A_STACK(R, WELD_advisor_ask_pref_clinch, Kind::clinch) \
    WELD_LIMITS_OF_A_POINT(R, WELD_advisor_ask_pref_dollop, Kind::dollop) \
    WELD_LIMITS_OF_A_POINT(R, WELD_advisor_ask_pref_weld_nut, Kind::weld_nut) \
    WELD_LIMITS_OF_A_POINT(R, WELD_advisor_ask_pref_weld_stud, Kind::weld_stud) \
    R(double, WELD_advisor_ask_pref_resspot_max_point_face_dist, AskAdvisorLimits(Kind::resistance_spot).maxPointFaceDistance) \
    R(double, WELD_advisor_ask_pref_datum_min_spacing, AskAdvisorLimits(Kind::datum_surface).minSpacing) \
    R(double, WELD_advisor_ask_pref_measurement_min_spacing, AskAdvisorLimits(Kind::measurement_surface).minSpacing) \
    WELD_SPOT_ATTRIBUTE(R, attribgoverningmetal, material_symbol) \
    WELD_SPOT_ATTRIBUTE(R, attribmetalcombin, metal_combination) \
    WELD_SPOT_ATTRIBUTE(R, attribresistance, resistance_welds) \
    WELD_SPOT_ATTRIBUTE(R, attribweldforce, weld_force) \
    WELD_SPOT_TABLE(R, tblmaterialsymbol, material_symbols) \
    WELD_SPOT_TABLE(R, tblresistancewelds, resistance_welds) \
    WELD_SPOT_TABLE(R, tblspacingperpanelcombination, spacing) \
    WELD_SPOT_TABLE(R, tblweldscheduletemplates, schedules) \
    WELD_SPOT_TABLE(R, tblfscseveritycoating, coating) \
    WELD_SPOT_TABLE(R, tblweldcaptemplate, weld_caps) \
    WELD_SPOT_TABLE(R, tblweldnuggetreq, nuggets)

// The diameter is left to the users of this macro, because its name differs: it ends in
// _cylinder_diameter for a clinch and in _solid_diameter for a custom point.
#define WELD_CYLINDER(R, NAME, KIND) \
    R(double, NAME##_cylinder_above_height, AskDisplaySolid(KIND).aboveHeight) \
    R(double, NAME##_cylinder_total_height, AskDisplaySolid(KIND).totalHeight) \
    R(int, NAME##_output_solid, AskDisplaySolid(KIND).output)
// NAME is pasted as it stands, so the spelling of the exported name is chosen at each use: weldnut
// here, but weld_nut in the names of the limits.
#define WELD_MENU_ORDER(R, NAME, KIND) R(int, WELD_pref_menulist_ask_order_##NAME, AskWeldPointOptions(KIND).menuOrder)
// One use makes 24 functions under several prefixes: 16 limits, 3 for the cylinder, 1 for the menu
// and 4 of its own. NAME is therefore only the short word, such as custom2, and each line supplies
// its own prefix. KIND may be a sum, since it is only placed as a whole argument of a call.
#define WELD_CUSTOM_POINT(R, NAME, KIND) \
    WELD_LIMITS_OF_A_STACK(R, WELD_advisor_ask_pref_##NAME, KIND) \
    WELD_CYLINDER(R, WELD_custom_weld_points_ask_pref_##NAME, KIND) \
    WELD_MENU_ORDER(R, NAME, KIND) \
    R(double, WELD_custom_weld_points_ask_pref_##NAME##_solid_diameter, AskDisplaySolid(KIND).diameter) \
    R(int, WELD_custom_weld_points_ask_pref_##NAME##_use_group_id, AskWeldPointOptions(KIND).useGroupId) \
    R(int, WELD_custom_weld_points_ask_pref_##NAME##_use_tolerance, AskWeldPointOptions(KIND).useTolerance) \
    R(std::string, WELD_custom_weld_points_ask_pref_##NAME##_joint_name, AskWeldPointOptions(KIND).jointName)
// Custom points 2 to 4 are reached by adding 1 to 3 to Kind::custom_point1, so these values must
// stay consecutive. Nuts and studs share the prefix of the custom points for their group id,
// though they do not go through WELD_CUSTOM_POINT.
#define WELD_POINT_DEFAULTS(R) \
    WELD_CYLINDER(R, WELD_clinch_weld_points_ask_pref, Kind::clinch) \
    R(double, WELD_clinch_weld_points_ask_pref_cylinder_diameter, AskDisplaySolid(Kind::clinch).diameter) \
    R(double, WELD_dollop_weld_points_ask_pref_cone_diameter, AskDisplaySolid(Kind::dollop).diameter) \
    R(int, WELD_dollop_weld_points_ask_pref_output_solid, AskDisplaySolid(Kind::dollop).output) \
    R(int, WELD_custom_weld_points_ask_pref_weld_nut_use_group_id, AskWeldPointOptions(Kind::weld_nut).useGroupId) \
    R(int, WELD_custom_weld_points_ask_pref_weld_stud_use_group_id, AskWeldPointOptions(Kind::weld_stud).useGroupId) \
    WELD_MENU_ORDER(R, resspot, Kind::resistance_spot) \
    WELD_MENU_ORDER(R, arcspot, Kind::arc_spot) \
    WELD_MENU_ORDER(R, dollop, Kind::dollop) \
    WELD_MENU_ORDER(R, clinch, Kind::clinch) \
    WELD_MENU_ORDER(R, weldnut, Kind::weld_nut) \
    WELD_MENU_ORDER(R, weldstud, Kind::weld_stud) \
    WELD_CUSTOM_POINT(R, custom1, Kind::custom_point1) \
    WELD_CUSTOM_POINT(R, custom2, Kind::custom_point1 + 1) \
    WELD_CUSTOM_POINT(R, custom3, Kind::custom_point1 + 2) \
    WELD_CUSTOM_POINT(R, custom4, Kind::custom_point1 + 3) \
    WELD_CUSTOM_POINT(R, custom5, Kind::custom_point5)

// NAME serves three ends: it is part of the function's name, an enumerator of Family, and the
// start of the enumerators in Kind, as in Kind::datum_custom1. STEM must be a string literal,
// because the key comes from joining adjacent literals: "Weld_Datum" "Color" reads
// "Weld_DatumColor". The names of the directions i, j and k are asked for by the indices 0, 1 and
// 2.
#define WELD_FAMILY(R, NAME, STEM) \
    R(int, WELD_##NAME##_ask_color, DefaultInteger(STEM "Color")) \
    R(int, WELD_##NAME##_ask_idnum_lower_range, DefaultInteger(STEM "IdNumLowerRange")) \
    R(int, WELD_##NAME##_ask_idnum_upper_range, DefaultInteger(STEM "IdNumUpperRange")) \
    R(bool, WELD_##NAME##_ask_id_reuse, DefaultLogical(STEM "IdNumReuse")) \
    R(std::string, WELD_##NAME##_ask_prefix_name, DefaultText(STEM "PrefixName")) \
    R(std::string, WELD_##NAME##_ask_control_direction_title, AskControlDirectionTitle(Family::NAME)) \
    R(std::string, WELD_##NAME##_ask_control_i, AskControlName(Family::NAME, 0)) \
    R(std::string, WELD_##NAME##_ask_control_j, AskControlName(Family::NAME, 1)) \
    R(std::string, WELD_##NAME##_ask_control_k, AskControlName(Family::NAME, 2)) \
    R(std::string, WELD_##NAME##_custom1_ask_name, AskCustomName(Kind::NAME##_custom1)) \
    R(std::string, WELD_##NAME##_custom2_ask_name, AskCustomName(Kind::NAME##_custom1 + 1)) \
    R(std::string, WELD_##NAME##_custom3_ask_name, AskCustomName(Kind::NAME##_custom3)) \
    R(std::string, WELD_label_ask_pref_##NAME##_label_user_name, AskLabelUserName(Family::NAME))
// Reads the same record as WELD_CYLINDER, but the names carry _ask_ after the prefix, as in
// WELD_datum_pin_ask_solid_diameter. The two macros cannot stand in for each other without
// renaming exported functions.
#define WELD_SOLID(R, NAME, KIND) \
    R(int, NAME##_ask_output_solid, AskDisplaySolid(KIND).output) \
    R(double, NAME##_ask_solid_above_height, AskDisplaySolid(KIND).aboveHeight) \
    R(double, NAME##_ask_solid_diameter, AskDisplaySolid(KIND).diameter) \
    R(double, NAME##_ask_solid_total_height, AskDisplaySolid(KIND).totalHeight)
// Adds a default height and width to the four values of a solid, six functions for each kind. NAME
// is the short word here, and the prefix is added before it is passed on: slot gives
// WELD_measurement_slot_ask_default_width.
#define WELD_MEASUREMENT(R, NAME, KIND) \
    WELD_SOLID(R, WELD_measurement_##NAME, KIND) \
    R(double, WELD_measurement_##NAME##_ask_default_height, AskDisplaySolid(KIND).defaultHeight) \
    R(double, WELD_measurement_##NAME##_ask_default_width, AskDisplaySolid(KIND).defaultWidth)
// Both families share WELD_FAMILY; the object layer and the names of the negative directions exist
// for measurements only. For those names the last argument of AskControlName is true. The second
// custom kind is written as the first plus one, so it must lie directly after it in Kind.
#define WELD_DATUM_AND_MEASUREMENT_DEFAULTS(R) \
    WELD_FAMILY(R, datum, "Weld_Datum") \
    WELD_SOLID(R, WELD_datum_surface, Kind::datum_surface) \
    WELD_SOLID(R, WELD_datum_pin, Kind::datum_pin) \
    WELD_SOLID(R, WELD_datum_custom1, Kind::datum_custom1) \
    WELD_SOLID(R, WELD_datum_custom2, Kind::datum_custom1 + 1) \
    WELD_SOLID(R, WELD_datum_custom3, Kind::datum_custom3) \
    WELD_FAMILY(R, measurement, "Weld_Measurement") \
    R(int, WELD_measurement_ask_object_layer, DefaultInteger("Weld_MeasurementObjectLayer")) \
    R(std::string, WELD_measurement_ask_control_i_neg, AskControlName(Family::measurement, 0, true)) \
    R(std::string, WELD_measurement_ask_control_j_neg, AskControlName(Family::measurement, 1, true)) \
    R(std::string, WELD_measurement_ask_control_k_neg, AskControlName(Family::measurement, 2, true)) \
    WELD_MEASUREMENT(R, surface, Kind::measurement_surface) \
    WELD_MEASUREMENT(R, hole, Kind::measurement_hole) \
    WELD_MEASUREMENT(R, slot, Kind::measurement_slot) \
    WELD_MEASUREMENT(R, stud, Kind::measurement_stud) \
    WELD_MEASUREMENT(R, trim, Kind::measurement_trim) \
    WELD_MEASUREMENT(R, hem, Kind::measurement_hem) \
    WELD_MEASUREMENT(R, custom1, Kind::measurement_custom1) \
    WELD_MEASUREMENT(R, custom2, Kind::measurement_custom1 + 1) \
    WELD_MEASUREMENT(R, custom3, Kind::measurement_custom3)

// The whole table. It is expanded with WELD_DECLARE below and with WELD_DEFINE in defaults.cpp, so
// the declarations and definitions cannot drift apart. A new default needs one R line in one of
// the groups; a name listed twice would be defined twice and fail to compile. The weld family is
// no user of WELD_FAMILY, hence its label name stands alone.
#define WELD_DEFAULTS(R) \
    WELD_ADVISOR_DEFAULTS(R) WELD_POINT_DEFAULTS(R) WELD_DATUM_AND_MEASUREMENT_DEFAULTS(R) \
    R(std::string, WELD_label_ask_pref_weld_label_user_name, AskLabelUserName(Family::weld))
// clang-format on

#define WELD_DECLARE(TYPE, NAME, ANSWER) TYPE NAME();
// WELD_DECLARE drops the answer, so R(int, WELD_measurement_ask_object_layer, ...) leaves only
// "int WELD_measurement_ask_object_layer();". A misspelt enumerator in an answer therefore shows
// up when defaults.cpp is compiled, not in the users of this header.
WELD_DEFAULTS(WELD_DECLARE)
#undef WELD_DECLARE
