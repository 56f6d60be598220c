// Hands the calls of outside libraries on to the host and to the record of a weld point.
#include "weld/kinds/point/exported.h"
#include "host/feature/smart.h"
#include "weld/base/feature/entities.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/kinds/point/chains.h"
#include "weld/kinds/point/command/sources.h"

using namespace KYR;
using Record = WELDPT_appl_data_s;

// ---- curves and faces ---------------------------------------------------------------------------------------------

tag_list WELDPT_ask_all_face_edges(tag_span faces) {
    // An edge shared by two faces is reported by both and must count once: two faces of four edges
    // with one in common give seven.
    OM::Set edges;
    for (const tag_t face : faces)
        for (const tag_t edge : weld_modl_ask_face_edges(face)) edges.insert(edge);
    return {edges.begin(), edges.end()};
}
Point3 WELDPT_ask_curve_mid_point(tag_t curve) {
    // Halves the length, not the parameter, so the point has as much curve before it as behind it
    // even where the parameter runs unevenly.
    return DIE_ADD_eval_at_arc_length(curve, DIE_ADD_ask_arc_length(curve) / 2).point;
}
WELDPT_chord WELDPT__ask_curve_ends_and_chord(tag_t curve) {
    const auto [start, end] = SWEEP_extract_end_pts(curve);
    const double span = distance(start, end);
    // The direction has length 1: ends at (0,0,0) and (3,4,0) are 5 apart and give (0.6, 0.8, 0).
    // When the ends meet, as on a closed curve, it is zero, which avoids dividing by next to
    // nothing. Callers must expect that.
    return {start, end, span > EQ_ask_length_tolerance() ? (end - start) * (1 / span) : Vector3{}};
}
Join::Nearest WELDPT_calculate_min_dist_of_center_points(const Point3& p, tag_span objects) {
    return Join::CalculateMinDistOfCenterPoints(p, objects);
}
// The index in the result counts within `objects`. sort_by_distance relies on that, and takes a
// negative one as nothing found.
Join::Nearest WELDPT_calculate_min_dist_of_objects(const Point3& p, tag_span objects) {
    return Join::CalculateMinDistOfObjects(p, objects);
}
Join::Layout WELDPT_calculate_weld_point_coordinates(tag_span chain, const Join::Spacing& spacing) {
    return Join::CalculateWeldPointCoordinates(chain, spacing);
}
tag_list WELDPT__project_curve_on_face(tag_t curve, tag_t face) {
    // Without a curve the answer is an empty list and the projection is not asked.
    return curve ? WELDPT_check_curve_projected_in_face({&face, 1}, {&curve, 1}) : tag_list{};
}
// Succeeds only when all curves form a single chain. With none, or with a gap wider than `tol`
// that splits them, the result is an empty chain, so callers must check before they use `joined`.
WELDPT_chain WELDPT_sort_curves(tag_span curves, double tol) {
    const std::vector<tag_list> chains = GEN_BVTPAD__sort_curves(curves, tol);
    if (chains.size() != 1) return {};
    const tag_list& chain = chains[0];
    // A chain of one curve is its own joined curve. `joined` may therefore be the curve that the
    // caller passed in, which matters to anyone who deletes it afterwards.
    return {chain, DIEDES_UTILS_curves_are_closed(tol, chain),
            chain.size() == 1 ? chain[0] : GEN_BVTPAD_combine_curves(chain, join_any, tol).curve};
}

// ---- paths --------------------------------------------------------------------------------------------------------

// Edges are their body's, whatever path runs along them.
static tag_list own_curves(tag_t path) {
    // Suppressing, unsuppressing and deleting a path all go through this filter, so that none of
    // them reaches an edge of the sheet.
    return those(WELDPT_ask_sc_tag_entities(path), [](tag_t t) { return OM::find_as<CURVE>(t); });
}
// The offset curves are wrapped in a section, so the result is a path tag that the path functions
// below can take.
tag_t WELDPT_offset_curve_in_face(tag_span curves, tag_span faces, double distance, bool extend) {
    return WELDPT_create_section(Join::OffsetCurveInFace(curves, faces, distance, extend));
}
tag_t WELDPT_join_path(tag_t path, double tol) {
    // A path that falls into several chains gives the `joined` of an empty chain, as in
    // WELDPT_sort_curves.
    return WELDPT_sort_curves(WELDPT_ask_sc_tag_entities(path), tol).joined;
}
void WELDPT_suppress_path_tag(tag_t path) {
    // Only the curves are put to sleep. The path itself stays, and WELDPT_unsuppress_path_tag
    // reads the same curves from it to wake them.
    for (const tag_t curve : own_curves(path)) RM_set_sleep_state(curve, true);
}
void WELDPT_unsuppress_path_tag(tag_t path) {
    for (const tag_t curve : own_curves(path)) RM_set_sleep_state(curve, false);
}
void WELDPT_delete_path_tag(tag_t path) {
    // The curves are read from the path, so they are logged first and the path last. Edges that it
    // runs along are left alone.
    for (const tag_t curve : own_curves(path)) UPDATE_log_object_to_delete(curve);
    UPDATE_log_object_to_delete(path);
}

// ---- points -------------------------------------------------------------------------------------------------------

tag_t WELDPT_create_three_scalars_point(const Point3& at) { return POINT_create_three_scalars(0, at); }
Point3 WELDPT_transform_point(tag_t point, bool in_work_occurrence, const Matrix4& m) {
    // A missing point gives the origin without the transform, which cannot be told from a real
    // point there; callers who care must check the tag first.
    if (!point) return {};
    // The flag decides the space in which `m` works: that of the work part, or the one in which
    // the point's own coordinates are given.
    return Math::apply(m, in_work_occurrence ? WELDPT__ask_point_in_work_occurrence(point)
                                             : ES_ask_coordinates_of_point(point));
}

// ---- single values of a weld point --------------------------------------------------------------------------------

int WELDPT_get_sequence_number(const WeldPtParms& p) { return p.AskRecord().sequence_number; }
double WELDPT_ask_guide_distance(const WeldPtParms& p) { return p.AskRecord().guide_distance; }
Record::Output WELDPT_ask_output_type(const WeldPtParms& p) { return p.AskRecord().output_type; }
Record::Method WELDPT_ask_point_method(const WeldPtParms& p) { return p.AskRecord().point_method; }
Record::SheetType WELDPT_ask_ref_sheet_type(const WeldPtParms& p) { return p.AskRecord().ref_sheet_type; }
WeldPtParms::UpdateState WELDPT_ask_update_state(const WeldPtParms& p) { return p.GetUpdateState(); }
void WELDPT_set_update_state(WeldPtParms& p, WeldPtParms::UpdateState state) { p.SetUpdateState(state); }
tag_t WELDPT_ask_input_point(const WeldPtParms& p) { return p.GetInputPoint(); }
void WELDPT_set_input_point(WeldPtParms& p, tag_t point) { p.SetInputPoint(point); }
void WELDPT_set_section_tags(WeldPtParms& p, tag_t first, tag_t second, tag_t sheet_faces) {
    constexpr int tags = 7; // its item of tags, which starts with the input point
    // Counting starts at 1 because place 0 holds the input point. First section, second section
    // and sheet faces go to places 1, 2 and 3, and this order must stay. All three are written
    // each time, so a zero tag overwrites what was there.
    for (int i = 1; const tag_t section : {first, second, sheet_faces})
        p.NeedItem<DIEDES_GENERIC_tag>(tags).Set(i++, section);
}
void WELDPT_clear_weldpt_face_sets(WeldPtParms* p) {
    // A null pointer is accepted here and does nothing, unlike the functions around it, which take
    // references.
    if (p) WELDPT_clear_facesets(*p);
}
// The return type narrows the record to its display options. They are returned by value, so
// changing them does not change the weld point.
WELDPT_options_s WELDPT_ask_display_values(const WeldPtParms& p) { return p.AskRecord(); }
void WELDPT_set_retained_color(int colour) {
    // The whole set is read, changed in one entry and stored again, so that the other preferences
    // of the work part go back with the values they had.
    Weld::Preferences preferences = Weld::AskPreferencesOf(Weld::PartAtWork());
    preferences[Weld::Preference::retained_color] = colour;
    Weld::StorePreferences(Weld::PartAtWork(), preferences);
}
