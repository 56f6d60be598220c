// Small services under the groove weld's name that other libraries of the host call. In units of the part.
#pragma once
#include "host/builder/sc_collector.h"
#include "host/feature/record.h"
#include "host/part/attribute.h"
#include "weld/kinds/groove/construction.h"
#include "weld/kinds/groove/record.h"

// ---- attributes and display; nothing happens without object or title
void GWELD_assign_int_attribute(tag_t, const std::string& title, int); // nor for a 0
void GWELD_assign_null_attribute(tag_t, const std::string& title);
void GWELD_assign_str_attribute(tag_t, const std::string& title, const std::string& value);
void GWELD_delete_attribute(tag_t, const std::string& title, KYR::Attr::Type);
void GWELD_set_color_attribute(tag_t feature, const GWELD_appl_data_s&); // of associated or of fixed output
void GWELD_refresh_grid_display(tag_t body, double depth);               // the hatching that the preferences ask for
void GWELD_set_display_hatching(tag_t body, double depth, double top_grid, double end_grid);
// Ends of the body whose distance is 0 count as the ends of the path from now on.
void GWELD_update_display_info_faces(tag_t body, double start_distance, double end_distance);

// ---- questions
// Places across from each other on two curves that run the same way, as far as both of them do.
KYR::Weld::Groove::CommonSample GWELD_compute_common_stations(tag_t first, tag_t second);
FEATURE_RECORD*
    GWELD_ask_root_frec_of_object(tag_t); // that made a body, or the body of a face or edge; of a feature itself
Point3 GWELD_ask_curve_end_point(tag_t curve, bool end);
Vector3 GWELD_ask_crv_tangent_at_point(tag_t curve, const Point3&);
Point3 GWELD_ask_section_point(tag_t curve, double arc_length);
Point3 GWELD_ask_point_on_curve(const Point3&, tag_t curve);
double GWELD_ask_face_radius(tag_t face); // 0: it is flat
struct GWELD_range {
    double distance;
    tag_t face;
    Point3 closest;
};
std::optional<GWELD_range> GWELD_range_point_and_face_set(const Point3&, tag_span faces); // as the assembly shows them
tag_list GWELD_get_entities_from_collector(tag_t collector);
std::vector<std::string> WELD_read_groove_conn_part_attributes(tag_span parts); // the numbers that name them
double GWELD_round_value(double); // to two decimals; what is left after adding a half is cut off

// ---- changes
void GWELD_clear_sc_collector(tag_t collector);
void GWELD_edit_fset(FEATURE_RECORD& set, std::span<FEATURE_RECORD* const> members);
tag_t GWELD_normalize_curve(tag_t curve); // a new spline of the same course, with parameters from 0 to 1; 0 for 0
enum class GWELD_ends { start = 1, end = 2, both = 3 };
void GWELD_edit_curve_length(tag_t curve, double distance, GWELD_ends); // in place, as it bends there; raises 3630047
