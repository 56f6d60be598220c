// Each is a line or two over the host and the base.
#include "weld/kinds/groove/utilities.h"
#include "host/feature/bref.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/hatching.h"
#include "weld/base/geometry/curve_queries.h"
#include "weld/base/geometry/display_info.h"
#include "weld/base/preferences/preferences.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/feature.h"
#include "weld/kinds/groove/solid.h"

using namespace KYR;

void GWELD_assign_int_attribute(tag_t t, const std::string& title, int value) {
    if (t && !title.empty() && value) Attr::SetUserAttribute(t, title, value);
}
void GWELD_assign_null_attribute(tag_t t, const std::string& title) {
    if (t && !title.empty()) Attr::SetNullUserAttribute(t, title);
}
void GWELD_assign_str_attribute(tag_t t, const std::string& title, const std::string& value) {
    if (t && !title.empty()) Attr::SetUserAttribute(t, title, value);
}
void GWELD_delete_attribute(tag_t t, const std::string& title, Attr::Type type) {
    if (t && !title.empty()) Attr::RemoveUserAttribute(t, title, type);
}
void GWELD_set_color_attribute(tag_t feature, const GWELD_appl_data_s& groove) {
    if (const tag_t body = GWELD_ask_feat_body(feature))
        ES_write_color(body, groove.output_type == GWELD_output::fixed ? WELD_ask_pref_non_assoc_color()
                                                                       : WELD_ask_pref_assoc_color());
}
void GWELD_refresh_grid_display(tag_t body, double depth) { Weld::HatchWeld(body, depth); }
void GWELD_set_display_hatching(tag_t body, double depth, double top_grid, double end_grid) {
    Weld::HatchWeld(body, depth, top_grid, end_grid);
}
void GWELD_update_display_info_faces(tag_t body, double start_distance, double end_distance) {
    using enum FILLWELD_face_type_t;
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(PX_ask_ptag_of_ky_eid(body))) {
        const auto info = FILLWELD_ask_display_info(face).value_or(FILLWELD_display_info{});
        if (info.type == start && std::abs(start_distance) <= 1e-10)
            FILLWELD_set_display_info(face, info.flow, start_at_path_end);
        if (info.type == end && std::abs(end_distance) <= 1e-10)
            FILLWELD_set_display_info(face, info.flow, end_at_path_end);
    }
}

Weld::Groove::CommonSample GWELD_compute_common_stations(tag_t first, tag_t second) {
    using namespace Weld::Groove;
    const double to_part = scale_of(first).to_part;
    const CurveEvaluator a(Weld::Owned(pxcutc(first)).get()), b(Weld::Owned(pxcutc(second)).get());
    Weld::Groove::Stretch shared{0, a.length()};
    if (!b.closed(fine))
        shared = {std::max(0., LengthTo(a, b.ends().start)), std::min(a.length(), LengthTo(a, b.ends().end))};
    CommonSample sample;
    for (const double at : StationsOn(a, shared)) {
        const double t = a.parameter_at(at);
        const CurveHit across = b.closest(AcrossFrom(b, a.at(t).point, a.tangent(t)));
        sample.points[0].push_back(a.at(t).point * to_part);
        sample.points[1].push_back(across.point * to_part);
        sample.tangents[0].push_back(a.tangent(t));
        sample.tangents[1].push_back(across.tangent);
    }
    return sample;
}
FEATURE_RECORD* GWELD_ask_root_frec_of_object(tag_t t) {
    const BREF* body = BREF_ask_bref_of_eidbody(t);
    return body ? FREC_ask_root_frec_of_body(body) : OM::find_as<FEATURE_RECORD>(t);
}
Point3 GWELD_ask_curve_end_point(tag_t curve, bool end) { return SWEEP_extract_end_pts(curve)[end]; }
Vector3 GWELD_ask_crv_tangent_at_point(tag_t curve, const Point3& p) {
    return CurveEvaluator(curve).closest(p).tangent;
}
Point3 GWELD_ask_section_point(tag_t curve, double length) { return DIE_ADD_eval_at_arc_length(curve, length).point; }
Point3 GWELD_ask_point_on_curve(const Point3& p, tag_t curve) { return CurveEvaluator(curve).closest(p).point; }
double GWELD_ask_face_radius(tag_t face) {
    const BV_point_on middle = BVP_FACE_GetMidFaceNormal(PX_ask_ptag_of_ky_eid(face));
    const auto [a, b] = MODL_ask_face_props(DIEDES_UTILS_OCC_ask_prototype_of_tag(face), middle.u, middle.v).radii;
    return std::max(std::abs(a), std::abs(b));
}
std::optional<GWELD_range> GWELD_range_point_and_face_set(const Point3& p, tag_span faces) {
    const auto hit = Join::RangeArrayOccurrences(p, faces);
    return hit ? std::optional(GWELD_range{hit->distance, hit->entity, hit->point}) : std::nullopt;
}
tag_list GWELD_get_entities_from_collector(tag_t t) {
    const auto* collector = OM::find_as<SC_collector>(t);
    return collector ? collector->AskKyEids() : tag_list{};
}
std::vector<std::string> WELD_read_groove_conn_part_attributes(tag_span parts) {
    return Weld::WELD_read_conn_part_attributes(WELD_ask_pref_conn_part_num_title(), parts);
}
double GWELD_round_value(double value) { return std::trunc(value * 100 + 0.5) / 100; }

void GWELD_clear_sc_collector(tag_t t) {
    if (auto* collector = OM::find_as<SC_collector>(t)) collector->Clear();
}
void GWELD_edit_fset(FEATURE_RECORD& set, std::span<FEATURE_RECORD* const> members) {
    FSET_set_hidden_flag(set, false);
    if (members.empty())
        FSET_replace_members(set, {});
    else
        WELDPT_replace_fset_members(set, members);
}
tag_t GWELD_normalize_curve(tag_t curve) {
    if (!curve) return 0;
    const Weld::Owned own(pxcutc(curve));
    const Weld::Owned spline(BV_CURVE_make_bcurve(own, BV_CURVE_ask_interval(own), fine));
    return kfp_bv_edge(Weld::Owned(WeldFillet_normalize_bcurve_knots(spline)));
}
void GWELD_edit_curve_length(tag_t curve, double distance, GWELD_ends ends) {
    using namespace Weld::Groove;
    constexpr int steps = 4;
    if (!OM::find_as<CURVE>(curve) || !(distance > 0)) ERROR_raise(Fault::curve_not_extended);
    const double by = distance * scale_of(curve).to_kernel;
    const CurveEvaluator line(Weld::Owned(pxcutc(curve)).get());
    std::vector<Point3> points;
    const auto beyond = [&](double t, double length) {
        points.push_back(apply(SlideOn(line, t, length), line.at(t).point));
    };
    for (int i = steps; ends != GWELD_ends::end && i > 0; --i) beyond(line.first(), -by * i / steps);
    for (const double at : StationsOn(line, {0, line.length()})) points.push_back(line.at(line.parameter_at(at)).point);
    for (int i = 1; ends != GWELD_ends::start && i <= steps; ++i) beyond(line.last(), by * i / steps);
    RM_replace_object_data(curve, kfp_bv_edge(Weld::Owned(CurveThrough(points))));
}
