// Small services around weld points for libraries outside the module, such as its dialogs. The module itself asks the
// host and the record directly. In units of the work part.
#pragma once
#include "host/geometry/join.h"
#include "weld/kinds/point/feature.h"

// ---- curves and faces ---------------------------------------------------------------------------------------------

tag_list WELDPT_ask_all_face_edges(tag_span faces); // each once
Point3 WELDPT_ask_curve_mid_point(tag_t curve);     // by length
struct WELDPT_chord {
    Point3 start, end;
    Vector3 direction; // zero for a closed curve
};
WELDPT_chord WELDPT__ask_curve_ends_and_chord(tag_t curve);
KYR::Join::Nearest WELDPT_calculate_min_dist_of_center_points(const Point3&, tag_span);
KYR::Join::Nearest WELDPT_calculate_min_dist_of_objects(const Point3&, tag_span);
KYR::Join::Layout WELDPT_calculate_weld_point_coordinates(tag_span chain, const KYR::Join::Spacing&);
tag_list WELDPT__project_curve_on_face(tag_t curve, tag_t face); // new curves

struct WELDPT_chain {
    tag_list curves{}; // end to end; none when they are not one chain
    bool closed = false;
    tag_t joined = 0; // a new curve, unless there is just one
};
WELDPT_chain WELDPT_sort_curves(tag_span, double tol);

// ---- paths: sections of curves that were made for them ------------------------------------------------------------

tag_t WELDPT_offset_curve_in_face(tag_span curves, tag_span faces, double distance, bool extend); // 0: no room
tag_t WELDPT_join_path(tag_t path, double tol);
void WELDPT_suppress_path_tag(tag_t path); // its curves fall asleep
void WELDPT_unsuppress_path_tag(tag_t path);
void WELDPT_delete_path_tag(tag_t path); // with its curves

// ---- points -------------------------------------------------------------------------------------------------------

tag_t WELDPT_create_three_scalars_point(const Point3&);
Point3 WELDPT_transform_point(tag_t point, bool in_work_occurrence, const Matrix4&);

struct WELDPT_position {
    Point3 position{};
    Matrix3 orientation{};
};
// Of one in a row, or of an image; at the origin when the record has no place for it.
WELDPT_position WELDPT_compute_position(WELDPT_appl_data_s&);

// ---- single values of a weld point --------------------------------------------------------------------------------

int WELDPT_get_sequence_number(const KYR::WeldPtParms&);
double WELDPT_ask_guide_distance(const KYR::WeldPtParms&);
WELDPT_appl_data_s::Output WELDPT_ask_output_type(const KYR::WeldPtParms&);
WELDPT_appl_data_s::Method WELDPT_ask_point_method(const KYR::WeldPtParms&);
WELDPT_appl_data_s::SheetType WELDPT_ask_ref_sheet_type(const KYR::WeldPtParms&);
KYR::WeldPtParms::UpdateState WELDPT_ask_update_state(const KYR::WeldPtParms&);
void WELDPT_set_update_state(KYR::WeldPtParms&, KYR::WeldPtParms::UpdateState);
tag_t WELDPT_ask_input_point(const KYR::WeldPtParms&);
void WELDPT_set_input_point(KYR::WeldPtParms&, tag_t);
void WELDPT_set_section_tags(KYR::WeldPtParms&, tag_t first, tag_t second, tag_t sheet_faces);
void WELDPT_clear_weldpt_face_sets(KYR::WeldPtParms*); // null is allowed
WELDPT_options_s WELDPT_ask_display_values(const KYR::WeldPtParms&);
void WELDPT_set_retained_color(int); // in the preferences of the work part, from which its weld points take it
