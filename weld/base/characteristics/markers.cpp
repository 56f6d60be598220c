// The symbols that show weld points, and how characteristics choose symbol and colour.
#include "weld/base/characteristics/markers.h"
#include "host/system/numbers.h"
#include "host/system/text.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/terms/titles.h"
#include <algorithm>

namespace KYR::Weld {
namespace {
// The place of a name is the number of the marker.
const std::vector<std::string>& marker_names() {
    static const std::vector<std::string> names = STR_split(
        "POINT_no_marker POINT_point_marker POINT_dot_marker POINT_asterisk_marker POINT_circle_marker "
        "POINT_poundsign_marker POINT_x_marker POINT_gridpoint_marker POINT_square_marker POINT_triangle_marker "
        "POINT_diamond_marker POINT_centerline_marker POINT_cons_fix_marker POINT_cons_horizontal_marker "
        "POINT_cons_vertical_marker POINT_cons_parallel_marker POINT_cons_perpendicular_marker "
        "POINT_cons_tangent_marker POINT_cons_concentric_marker POINT_cons_coincident_marker "
        "POINT_cons_collinear_marker POINT_cons_point_on_curve_marker POINT_cons_midpoint_marker "
        "POINT_cons_equal_length_marker POINT_cons_equal_radius_marker POINT_cons_constant_length_marker "
        "POINT_cons_constant_angle_marker POINT_cons_mirror_marker POINT_dim_radius_marker POINT_dim_diameter_marker "
        "POINT_dim_parallel_marker POINT_dim_perpendicular_marker POINT_cons_slope_marker POINT_cons_string_marker "
        "POINT_cons_uniform_scaled_marker POINT_cons_non_uniform_scaled_marker POINT_cons_assoc_trim_marker "
        "POINT_cons_assoc_offset_marker POINT_2t_res_spot_weld_marker POINT_3t_res_spot_weld_marker "
        "POINT_4t_res_spot_weld_marker POINT_2t_dc_spot_weld_marker POINT_3t_dc_spot_weld_marker "
        "POINT_4t_dc_spot_weld_marker POINT_2t_kpc_spot_weld_marker POINT_3t_kpc_spot_weld_marker "
        "POINT_4t_kpc_spot_weld_marker POINT_2t_proc_spot_weld_marker POINT_3t_proc_spot_weld_marker "
        "POINT_4t_proc_spot_weld_marker POINT_arc_spot_weld_marker POINT_clinch_weld_marker POINT_anchor_marker "
        "POINT_left_leader_connection_marker POINT_right_leader_connection_marker POINT_filled_circle_marker "
        "POINT_filled_square_marker POINT_large_filled_square_marker POINT_datum_point_marker "
        "POINT_snapping_diamond_marker POINT_circle_in_circle_marker POINT_circle_in_square_marker "
        "POINT_square_in_square_marker POINT_filled_left_triangle_marker POINT_filled_right_triangle_marker "
        "POINT_filled_up_triangle_marker POINT_filled_down_triangle_marker "
        "POINT_filled_left_triangle_in_circle_marker POINT_filled_right_triangle_in_circle_marker "
        "POINT_filled_up_triangle_in_circle_marker POINT_filled_down_triangle_in_circle_marker "
        "POINT_filled_left_triangle_in_square_marker POINT_filled_right_triangle_in_square_marker "
        "POINT_filled_up_triangle_in_square_marker POINT_filled_down_trianglein_square_marker "
        "POINT_rounded_cross_marker POINT_filled_diamond_marker POINT_up_down_triangles_marker "
        "POINT_left_right_triangles_marker POINT_small_wheel_marker POINT_large_wheel_marker "
        "POINT_hollow_circle_marker POINT_preview_perpendicular_marker POINT_preview_horizontal_marker "
        "POINT_preview_vertical_marker POINT_preview_tangent_marker POINT_preview_parallel_marker "
        "POINT_preview_point_on_curve_marker POINT_preview_collinear_marker POINT_ruler_marker "
        "POINT_protractor_marker POINT_sketch_notebook_marker POINT_arc_end_point_marker POINT_2_pt_arc_marker "
        "POINT_big_asterisk_marker POINT_line_in_circle_marker POINT_plus_in_circle_marker "
        "POINT_center_of_rotation_marker POINT_preview_X_marker POINT_preview_Y_marker POINT_preview_Z_marker "
        "POINT_2T_general_spot_weld_marker POINT_3T_general_spot_weld_marker POINT_4T_general_spot_weld_marker "
        "POINT_2T_vital_spot_weld_marker POINT_3T_vital_spot_weld_marker POINT_4T_vital_spot_weld_marker "
        "POINT_2T_important_spot_weld_marker POINT_3T_important_spot_weld_marker POINT_4T_important_spot_weld_marker "
        "POINT_2T_semipanel_spot_weld_marker POINT_3T_semipanel_spot_weld_marker POINT_4T_semipanel_spot_weld_marker "
        "POINT_spot_weld_nut_marker POINT_spot_weld_nut_stud_marker POINT_2T_clinch_punch_maker "
        "POINT_2T_clinch_button_maker POINT_2T_bracket POINT_2T_pop_rivet POINT_3T_pop_rivet POINT_4T_pop_rivet "
        "POINT_2T_self_pierce_rivet_head_side POINT_3T_self_pierce_rivet_head_side "
        "POINT_4T_self_pierce_rivet_head_side POINT_2T_self_pierce_rivet_head_side_control_Delta "
        "POINT_3T_self_pierce_rivet_head_side_control_Delta POINT_4T_self_pierce_rivet_head_side_control_Delta "
        "POINT_2T_self_pierce_rivet_button_side POINT_3T_self_pierce_rivet_button_side "
        "POINT_4T_self_pierce_rivet_button_side POINT_2T_self_pierce_rivet_button_side_control_Delta "
        "POINT_3T_self_pierce_rivet_button_side_control_Delta POINT_4T_self_pierce_rivet_button_side_control_Delta "
        "POINT_2T_flow_drill_screws_head_side POINT_3T_flow_drill_screws_head_side "
        "POINT_4T_flow_drill_screws_head_side POINT_2T_flow_drill_screws_head_side_control_Delta "
        "POINT_3T_flow_drill_screws_head_side_control_Delta POINT_4T_flow_drill_screws_head_side_control_Delta "
        "POINT_2T_flow_drill_screws_button_side POINT_3T_flow_drill_screws_button_side "
        "POINT_4T_flow_drill_screws_button_side POINT_2T_flow_drill_screws_button_side_control_Delta "
        "POINT_3T_flow_drill_screws_button_side_control_Delta POINT_4T_flow_drill_screws_button_side_control_Delta",
        ' ');
    return names;
}

std::size_t place_of_sheets(int sheets) { return sheets == 3 ? 1 : sheets == 4 ? 2 : 0; }
// Shorter lists stand with their first entry for all that is missing.
std::string entry(const std::vector<std::string>& list, std::size_t i) {
    return list.empty() ? "" : i < list.size() ? list[i] : list[0];
}
std::vector<std::string> split(const std::string& list) { return SplitTrimmed(list, ","); }
int colour_for_sheets(const std::string& colours, int sheets) {
    return WrittenInteger(entry(split(colours), place_of_sheets(sheets)));
}

bool is_none(const Characteristic& c) { return !STR_compare_i(c.name, "none") || !STR_compare_i(c.title(), "none"); }
const Characteristic* find_none(const Characteristics& definitions) {
    const auto i = std::ranges::find_if(definitions, is_none);
    return i == definitions.end() ? nullptr : &*i;
}

MarkerAndColour of_lists(const Characteristic& c, const Attr::Value& value, int sheets) {
    if (!c.options.empty()) return MarkerOfOption(c.markers, c.colours, c.options, TextOfValue(value));
    return {MarkerForSheets(c.markers, sheets), colour_for_sheets(c.colours, sheets)};
}
MarkerAndColour of_definition(const Characteristics& definitions, const Characteristic& c, const Attr::Value& value,
                              int sheets) {
    MarkerAndColour out = of_lists(c, value, sheets);
    if (c.markers.empty()) out.marker = AskDefaultMarker(definitions, sheets, c.title()).marker;
    return out;
}
// A list tells the looks of all its options, whichever is the usual one.
const Characteristic* definition_of(const Characteristics& definitions, const Attr::Attr& a) {
    if (const auto* exact = Find(definitions, Characteristic::available, a)) return exact;
    const auto i = std::ranges::find_if(definitions, [&](const Characteristic& c) {
        return !c.options.empty() && !(c.markers + c.colours).empty() && c.type() == a.desc.type &&
               c.title() == a.desc.title;
    });
    return i == definitions.end() ? nullptr : &*i;
}
// By the definition that stands first among those that the attributes have.
std::optional<MarkerAndColour> of_first_match(const Characteristics& definitions, const std::vector<Attr::Attr>& all,
                                              int sheets) {
    std::pair<const Characteristic*, const Attr::Attr*> first;
    for (const Attr::Attr& a : all)
        if (const auto* c = definition_of(definitions, a); c && (!first.first || c < first.first)) first = {c, &a};
    if (!first.first) return std::nullopt;
    return of_definition(definitions, *first.first, first.second->value, sheets);
}
} // namespace

int MarkerOfName(std::string_view name) {
    if (STR_is_all_digits(name)) {
        const int number = WrittenInteger(name);
        return number <= std::ssize(marker_names()) ? number : 0;
    }
    const auto i = std::ranges::find_if(marker_names(), [&](const auto& n) { return !STR_compare_i(name, n); });
    return i == marker_names().end() ? 0 : static_cast<int>(i - marker_names().begin());
}
int MarkerForSheets(const std::string& markers, int sheets) {
    const auto list = split(markers);
    return list.empty() ? 38 : MarkerOfName(entry(list, place_of_sheets(sheets)));
}
MarkerAndColour MarkerOfOption(const std::string& markers, const std::string& colours, const std::string& options,
                               std::string_view value) {
    const auto all = split(options);
    const auto i = std::ranges::find_if(all, [&](const auto& o) { return !STR_compare_i(o, value); });
    const std::size_t place = i == all.end() ? 0 : static_cast<std::size_t>(i - all.begin());
    return {MarkerOfName(entry(split(markers), place)), WrittenInteger(entry(split(colours), place))};
}

MarkerAndColour AskDefaultMarker(const Characteristics& definitions, int sheets, const std::string& title) {
    const Characteristic* none = find_none(definitions);
    if (!title.empty()) {
        static constexpr std::pair<const char*, int> built_in[] = {{"DIMENSIONAL", 41}, {"KPC", 44}, {"PROCESS", 47}};
        const std::string upper = STR_make_uc(title);
        for (const auto& [word, first] : built_in)
            if (upper.find(word) != upper.npos) return {sheets < 2 || sheets > 4 ? 0 : first + sheets - 2, 0};
        return {none ? MarkerForSheets(none->markers, sheets) : 0, 0};
    }
    MarkerAndColour out;
    bool has_marker = false, has_colour = false;
    const auto take = [&](const Characteristic& c, bool always) {
        const auto [marker, colour] = of_lists(c, c.attribute.value, sheets);
        if (!has_marker && (always || !c.markers.empty())) out.marker = marker;
        if (!has_colour) out.colour = colour;
        has_marker |= !c.markers.empty();
        has_colour |= !split(c.colours).empty();
    };
    const auto required =
        std::find_if(definitions.rbegin(), definitions.rend(), [](const auto& c) { return c.required; });
    if (required != definitions.rend()) take(*required, false);
    if (none) take(*none, true);
    return out;
}

MarkerAndColour AskDisplayMarker(const Characteristics& definitions, const Characteristics& of_point, int sheets) {
    sheets = std::clamp(sheets, 2, 4);
    std::vector<Attr::Attr> attributes = each(of_point, &Characteristic::attribute);
    const auto match = of_first_match(definitions, attributes, sheets);
    return match ? *match : AskDefaultMarker(definitions, sheets);
}
MarkerAndColour AskMarkerOfObject(const Characteristics& definitions, tag_t object) {
    const auto sheets = Attr::GetUserAttribute(object, Title::sheets_welded, Attr::Type::integer);
    return of_first_match(definitions, WELD__cycle_attributes(object), sheets ? std::get<int>(sheets->value) : 0)
        .value_or(MarkerAndColour{});
}
} // namespace KYR::Weld
