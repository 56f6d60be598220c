// Makes the spot weld of an exchange node. What the other system says of it is kept under that system's prefix.
#include "weld/tools/exchange/exchange_node.h"
#include "host/feature/smart.h"
#include "weld/base/commit/placement.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/identifiers.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/base/terms/traits.h"
#include "weld/kinds/point/feature.h"
#include "weld/tools/exchange/axes.h"

using namespace KYR;
using namespace KYR::Weld;
using Node = Quorix_ANN3D_QV_SPW_DATA_s;

namespace {
// Builds a spot weld feature from an exchange node, puts it in a feature set and writes the node's
// data on it as attributes. Directions that are unset or without length are sorted out here, so
// GivenAxes gets only usable ones and completes the rest. make_set goes from feature to set and
// then to id, attributes, colour, marker and layer, which need the built feature or its point. The
// entry function runs all this inside UNDO_protect and hands out the tag of the set.
std::optional<Vector3> given(const Vector3& v) {
    return length(v) > 1e-10 && length(v - Node::not_set) > 1e-10 ? std::optional(v) : std::nullopt;
}

FEATURE_RECORD& make_spot(const Node& node) {
    using Record = WELDPT_appl_data_s;
    Record d;
    d.output_type = Record::Output::Fixed;
    d.point_method = Record::Method::Single;
    d.point = POINT_create_three_scalars(0, node.position);
    const Exchange::GivenAxes axes{given(node.approach_direction), given(node.clamping_direction),
                                   given(node.normal_direction)};
    WELDPT_create_blanked_csys(d, axes.Completed());
    WELDPT_build(d);
    // Works on the parameters of the built record, so it has to follow WELDPT_build.
    WELDPT_get_weldpt_parms(d.frec)->SetWeldCsysDefault(false);
    return *d.frec;
}

void write_source_values(const Node& node, tag_t t) {
    const auto write = [t](const std::string& name, Attr::Value value) {
        Attr::SetUserAttribute(t, Attr::Attr("VORTA_" + name, std::move(value)));
    };
    const auto write_direction = [&write](const std::string& name, const Vector3& v) {
        // An unset direction leaves out all three components; others are written as the node gives
        // them, neither scaled nor completed.
        if (!given(v)) return;
        write(name + "_X", v.x);
        write(name + "_Y", v.y);
        write(name + "_Z", v.z);
    };
    write(Title::id, node.weld_number);
    if (node.group_id) write(Title::group_id, *node.group_id);
    if (node.joint_id) write("Joint_ID", *node.joint_id);
    write(Title::diameter, node.diameter);
    if (node.process_type) write("Process_Type", *node.process_type);
    write_direction("Approach_Direction", node.approach_direction);
    write_direction("Clamping_Direction", node.clamping_direction);
    write_direction("Normal_Direction", node.normal_direction);
}
void write_attributes(const Node& node, tag_t t) {
    SetLocked(t, Title::weld_type, AskKind(usual_point).typeText);
    WELD_assign_int_attribute(t, Title::sheets_welded, node.number_of_sheets);
    // Keeps the span within the list: 3 sheets with 2 names gives 2, a negative number gives 0.
    const auto named = std::clamp<std::ptrdiff_t>(node.number_of_sheets, 0, std::ssize(node.connected_parts));
    WriteConnectedPartTitles(t, std::span(node.connected_parts).first(static_cast<std::size_t>(named)));
    SetPosition(t, node.position);
    write_source_values(node, t);
    WELD_assign_str_attribute(t, Title::method, "Single");
    WELD_assign_str_attribute(t, Title::output_type, "Fixed");
    WELD_assign_str_attribute(t, "Reference Sheet Type", "None");
    WELD_assign_str_attribute(t, Title::number_of_welds, "1");
}

tag_t make_set(const Node& node) {
    constexpr int marker_of_two_sheets = 38;
    FEATURE_RECORD& spot = make_spot(node);
    const tag_t set = WELDPT_create_fset(std::array{&spot}, usual_point).ask_tag();
    UPDATE_log_object_to_update(spot.ask_tag());
    UPDATE_log_object_to_update(set);

    const tag_t point = WELDPT_get_final_point(WELDPT_get_weldpt_parms(&spot));
    const int sheets = node.number_of_sheets;
    // Weld numbers start from 1, so the first gets the lower end of the range: with 100 there, 1
    // gives 100 and 5 gives 104. The 1ll makes the sum 64 bits wide, so it does not overflow an
    // int.
    WriteId(spot.ask_tag(), std::to_string(node.weld_number - 1ll + DefaultInteger("Weld_IdNumLowerRange")),
            {&point, 1});
    write_attributes(node, spot.ask_tag());
    ES_write_color(point, DefaultInteger("Weld_RetainedColor"));
    // Two, three and four sheets give markers 38, 39 and 40; any other number gives marker 1.
    OM::find_as<POINT>(point)->SetMarker(sheets >= 2 && sheets <= 4 ? marker_of_two_sheets + sheets - 2 : 1);
    WELD_put_points_in_weld_layer(DefaultInteger("Weld_ObjectLayer"), &spot, usual_point);
    return set;
}
} // namespace

void WELD_MGR_create_spw_fset_from_node(const Node* node, tag_t* set) {
    if (!node || !set) return;
    *set = 0;
    // The comma stores the tag and returns 0, so the tag is not taken for the result of the step.
    // If make_set throws, the assignment is not reached and the caller's tag stays 0.
    UNDO_protect("Import Spot Weld", [&] { return *set = make_set(*node), 0; });
}
