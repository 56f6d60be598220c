// The weld point command as its dialog drives it, through the data of the builder.
#include "checks.h"
#include "host/feature/links.h"
#include "host/system/defaults.h"
#include "host/ui/display.h"
#include "weld/kinds/point/chains.h"
#include "weld/kinds/point/command/attributes.h"
#include "weld/kinds/point/command/builder.h"
#include "weld/kinds/point/command/dialog.h"
#include "weld/kinds/point/command/edit.h"
#include "weld/kinds/point/command/guides.h"
#include "weld/kinds/point/command/points.h"
#include "weld/kinds/point/command/sheets.h"
#include "weld/kinds/point/command/sources.h"
#include "weld/kinds/point/faults.h"
#include "weld/kinds/point/sets.h"

using namespace spots;
using namespace KYR::Weld::PointCommand;
using Data = WELDUI_SPOT_ui_data_s;
using Outputs = WELDUI_SPOT_outputs;

namespace {
// Holds one open builder for a scope and destroys it at the end, so a test that needs another
// command on the same weld puts the first in a block of its own. d refers to the builder's own
// data, so what a test writes there is what commit() works from, and it must not be used once the
// command is gone. builder is declared first because d is initialised from it.
struct Command {
    explicit Command(FEATURE_RECORD* edited = nullptr)
        : builder(*WeldPointBuilderFactory::Create(nullptr, edited)), d(builder.GetUiData()) {}
    ~Command() { builder.Destroy(); }
    // For a new set this gives the record of the set, not that of a point; row_on hands it on as
    // such. The builder stays open, so a test may change d and commit again.
    FEATURE_RECORD* commit() { return OM::find_as<FEATURE_RECORD>(builder.Commit()); }
    WeldPointBuilder& builder;
    Data& d;
};
// Four points 20 apart, along a curve that hovers above the sheets.
FEATURE_RECORD* row_on(const Stack& stack) {
    Command c;
    c.d.output_type = Record::Output::Associative;
    c.d.location = Record::Location::AlongGuideCurve;
    for (int i : {0, 1}) c.builder.SetUIFaceData(i, {&stack.sheets[i].top, 1});
    // The rows must exist before at(0) reaches for one, as it throws on an empty list.
    MakeRows(c.d, true);
    auto& row = c.d.refsheet_sets.at(0);
    // The curve runs from x = 10 to 90 at z = 5, while the top of the first sheet is at z = 0. The
    // points end up at x = 16.25, 36.25, 56.25 and 76.25; a fifth at 96.25 would be past the end.
    row.first_section = WELDPT_create_section(std::array{ES_create_line_in_part(0, {10, 30, 5}, {90, 30, 5})});
    row.spacing_or_number = "20";
    // The guide is made from the row, so the section has to be in it by now.
    row.path = MakeGuide(c.d, row, row.location);
    WELDUI_SPOT_get_ui_point_data(c.d);
    return c.commit();
}
} // namespace

TEST(PointCommand, AFaceSetRefusesWhatCannotBeOneSheet) {
    const Stack stack(3, assembly);
    const auto &a = stack.sheets[0], &b = stack.sheets[1], &third = stack.sheets[2];
    Command c;
    ASSERT_EQ(c.builder.SetUIFaceData(0, {&a.top, 1}), 0);
    // From here on the first set holds a link, and a.bottom must still be recognised as lying on
    // the same body.
    LinkFaceSets(c.d);
    // Asks on behalf of set 1 while set 0 is taken by the first sheet. The data is captured by
    // reference, so the changes to c.d below alter the answers.
    const auto takes = [&](tag_t t, const WELDUI_SPOT_pick_context& context = {}) {
        return WELDUI_SPOT_validate_face_set(t, c.d, 1, context);
    };
    const tag_t curve = ES_create_line_in_part(0, {}, {1, 0, 0});
    EXPECT_TRUE(takes(b.top));
    EXPECT_FALSE(takes(a.bottom)) << "its body is in use, through the link";
    EXPECT_FALSE(takes(curve));
    // b.top stands in the second of the two lists, so a look at the first alone would let it
    // through.
    EXPECT_FALSE(takes(b.top, {.forbidden = {{third.top}, {b.top}}}));
    EXPECT_FALSE(takes(b.top, {.bodies = {b.body}}));
    // The candidate has to share its part with third.top, but each sheet of this stack comes from
    // a part of its own.
    EXPECT_FALSE(takes(b.top, {.same_part = {third.top}}));
    // A general selection lets a curve in, though not next to a face that is already chosen.
    c.d.selection_type = WeldJA::WeldSelectionType::General;
    EXPECT_TRUE(takes(curve));
    EXPECT_FALSE(takes(curve, {.chosen = {b.top}}));
    // The flag turns the rule round: another face of the first sheet is now wanted, and one of the
    // second is refused.
    c.d.connecting_only_one_part = true;
    EXPECT_TRUE(takes(a.bottom));
    EXPECT_FALSE(takes(b.top));
    c.d.connecting_only_one_part = false;
    // Faces of two sheets cannot make one set. The failed call also drops set 0, which had been
    // accepted before, so a caller has to start again from no sets at all.
    EXPECT_EQ(c.builder.SetUIFaceData(1, std::array{b.top, third.top}), Fault::no_face_sets);
    EXPECT_TRUE(c.d.face_sets.empty());
}

TEST(PointCommand, ADatumPlaneOfAComponentIsLinkedAndFollowsIt) {
    const Stack stack(2, assembly);
    // The plane is made in the component's own part, and the command is given its occurrence in
    // the assembly.
    const tag_t plane = OM::create<DATUM_PLANE>(stack.sheets[1].part)->ask_tag();
    Command c;
    c.d.selection_type = WeldJA::WeldSelectionType::General;
    ASSERT_EQ(c.builder.SetUIFaceData(0, OCC_ask_occs_of_entity_in_part(plane, stack.part)), 0);
    LinkFaceSets(c.d);
    OCC_move_component(stack.sheets[1].component, get_translation_matrix(0, 0, -7));
    UPDATE_do_update();
    EXPECT_EQ(c.d.face_sets[0].links.size(), 1u);
    // A datum plane is kept among the curves of a set, not among its faces.
    EXPECT_NEAR(ES_ask_plane_data(c.d.face_sets[0].curves.at(0)).origin.z, -7, 1e-9);
}

TEST(PointCommand, AnEditKnowsWhetherItsPointsAreFixed) {
    const Stack stack(2, assembly);
    FEATURE_RECORD* set = row_on(stack);
    const auto points = WELDPT_get_all_WeldPtParms(set).points;
    ASSERT_EQ(points.size(), 4u);
    EXPECT_LT(distance(position(*points[3]), {76.25, 30, 0}), 1e-6);
    // A Command written inside an expression lives until the end of that statement, so each of
    // these builders is destroyed before the next one is opened.
    EXPECT_EQ(WELDUI_SPOT_get_multiple_or_single_output_type(Command().d, 0), Outputs::not_editing);
    EXPECT_EQ(WELDUI_SPOT_get_multiple_or_single_output_type(Command(set).d, 0), Outputs::associative);
    // The points came from a guide curve, so the question about mirroring or translating does not
    // apply.
    EXPECT_EQ(WELDUI_SPOT_get_mirror_or_translate_output_type(Command(set).d), Outputs::other_method);
    {
        // Given a point instead of the set, the builder edits that point alone. The block ends
        // this edit before the whole set is opened below.
        Command one(points[1]);
        EXPECT_EQ(WELDUI_SPOT_get_multiple_or_single_output_type(one.d, 0), Outputs::editing_one);
        EXPECT_FALSE(WELDUI_SPOT_is_edit_one_failure_weldpt(one.d));
        one.d.output_type = Record::Output::Fixed;
        one.commit();
    }
    EXPECT_TRUE(WELDPT_get_all_WeldPtParms(set).sheet) << "the others still lie on it";
    Command all(set);
    // One point is fixed by now and three are associative.
    EXPECT_EQ(WELDUI_SPOT_get_multiple_or_single_output_type(all.d, 0), Outputs::mixed);
    // The points are numbered 0 to 3, so 4 lies just past the end and yields a default place.
    EXPECT_EQ(WELDUI_SPOT_get_ui_refsheet_index(all.d, 4), WELDUI_SPOT_place{});
    // Committed untouched, a mixed set must not be levelled: point 1 stays fixed and point 2
    // associative. Once an output type is set, as further down, it reaches the whole set.
    all.commit();
    EXPECT_EQ(WELDPT_read_parms(points[1]).output_type, Record::Output::Fixed);
    EXPECT_EQ(WELDPT_read_parms(points[2]).output_type, Record::Output::Associative);
    all.d.output_type = Record::Output::Fixed;
    all.commit();
    EXPECT_FALSE(WELDPT_get_all_WeldPtParms(set).sheet);
    // The lookup by name still finds one record, so the three commits of edits made no second set.
    EXPECT_EQ(WELDPT_get_all_WeldFsetParms(set->GetParms()->GetName()), std::vector{set});
}

TEST(PointCommand, ImagesOfWeldsInAComponentAreLinkedAndGroupedAsTheirSources) {
    const Stack stack(2, assembly);
    tag_list sources;
    CONTEXT_set_work_part_quiet(stack.sheets[1].part); // which lies 2 lower
    for (const int kind : {Kind::arc_spot, Kind::weld_nut}) {
        Command c;
        c.d.point_method = Record::Method::FromPoints;
        c.d.weld_type = kind;
        // The number of the kind serves as x, so that an image tells which source it came from;
        // for the nut it is 30.
        SetSources(c.d, std::array{ES_create_point({double(kind), 5, 0})});
        const FEATURE_RECORD* point = WELDPT_get_all_WeldPtParms(c.commit()).points.at(0);
        sources.push_back(OCC_ask_occs_of_entity_in_part(parms(*point).AskPoint(), stack.part).at(0));
    }
    // The images are to belong to the assembly, while their sources are occurrences out of a
    // component.
    CONTEXT_set_work_part_quiet(stack.part);
    {
        Command c;
        c.d.point_method = Record::Method::Mirror;
        c.d.output_type = Record::Output::Associative;
        c.d.mirror_translate.mirror_plane = OM::create<PLANE>(stack.part)->ask_tag(); // z = 0
        SetSources(c.d, sources);
        c.commit();
    }
    OCC_move_component(stack.sheets[1].component, get_translation_matrix(0, 0, -7));
    UPDATE_do_update();
    // One commit mirrors both sources but sorts the images by kind, so the nut gets a set to
    // itself.
    const auto sets = WELDPT_get_all_WeldFsetParms(AskKind(Kind::weld_nut).keyword);
    ASSERT_EQ(sets.size(), 1u);
    EXPECT_EQ(WELDPT_ask_extracted_point_members(sets[0]).size(), 1u);
    const FEATURE_RECORD& nut = *WELDPT_get_all_WeldPtParms(sets[0]).points.at(0);
    // The source now lies at {30, 5, -7}, which the plane z = 0 turns into 7.
    EXPECT_LT(distance(position(nut), {30, 5, 7}), 1e-6);

    Command edit(sets[0]);
    // The edit must show the occurrence that was picked, not the linked point between it and the
    // image. The nut is sources[1] because the loop made it second.
    EXPECT_EQ(edit.d.mirror_translate.points.at(0).source, sources[1]);
    EXPECT_EQ(WELDUI_SPOT_get_mirror_or_translate_output_type(edit.d), Outputs::associative);
    // Fixing the image cuts it off from its source but leaves it where the last update had put it.
    edit.d.output_type = Record::Output::Fixed;
    edit.commit();
    EXPECT_EQ(FSET_ask_group_members(*sets[0]).size(), 1u) << "the link has gone";
    EXPECT_LT(distance(position(nut), {30, 5, 7}), 1e-6);
}

TEST(PointCommand, SectionsShareOutWhatIsPicked) {
    const Stack stack;
    tag_list lines;
    for (double y : {0, 1, 2}) lines.push_back(ES_create_line_in_part(0, {0, y, 0}, {9, y, 0}));
    Command c;
    tag_t first = WELDPT_create_section(std::array{lines[0]}), second = WELDPT_create_section(std::array{lines[1]});
    // The entities of the first argument come first.
    EXPECT_EQ(WELDPT_ask_sc_tag_entities(WELDUI_SPOT_unite_sections(second, first)), (tag_list{lines[1], lines[0]}));
    // What is picked and already in second stays there, and what is new, lines[2], goes to first.
    // lines[0] is no longer picked and drops out.
    DivideSection(c.d, WELDPT_create_section(std::array{lines[1], lines[2]}), second, first);
    EXPECT_EQ(WELDPT_ask_sc_tag_entities(first), tag_list{lines[2]});
    EXPECT_EQ(WELDPT_ask_sc_tag_entities(second), tag_list{lines[1]});
}

TEST(PointDialog, OffersTheTypesOfTheSiteAndCountsRowsWithoutGaps) {
    const Stack stack;
    PMAN_set("Weld_CustomWeldPoints_g", "2");
    PMAN_set("Weld_CustomWeldPoints_b", "0");
    std::string menu;
    // The labels are joined while the two settings above hold, so the changes after the loop do
    // not touch the text that is compared.
    for (const auto& type : WELDUI_get_weld_type()) menu += type.label + ',';
    PMAN_set("Weld_CustomWeldPoints_g", "0");
    PMAN_set("Weld_CustomWeldPoints_b", "2");
    EXPECT_EQ(menu, "Resistance Spot,Custom1,Dollop,##03Clinch,Weld Nut,Weld Stud,");
    EXPECT_EQ(WELDUI_SPOT_set_decimal_place_to_variable(2.5), "2.5000");

    UICOMP_row a, b{{stack.sheets[0].top}};
    // With gaps at 0 and 2, a is instance 0 in slot 1 and b is instance 1 in slot 3. There is no
    // instance 2, hence the -1 below.
    UICOMP_list list{{nullptr, &a, nullptr, &b}, &b};
    EXPECT_EQ(WELDUI_SPOT_ask_list_instances_count(list), 2);
    EXPECT_EQ(WELDUI_SPOT_ask_selected_list_comp(list), 1);
    EXPECT_EQ(WELDUI_SPOT_convert_list_component_index(list, 1), 3);
    EXPECT_EQ(WELDUI_SPOT_convert_list_component_index(list, 2), -1);
    EXPECT_EQ(WELDUI_SPOT_convert_list_instance_index(list, 3), 1);
    WELDUI_SPOT_set_list_secondary_visibility(list, false, true);
    EXPECT_FALSE(b.secondary_visible);
    // Something must be lit first, or the last check would pass even if the call did nothing.
    DSS_HILT_highlight_list(b.objects, true);
    WELDUI_SPOT_unhighlight_selected_list_comp(list);
    EXPECT_TRUE(DSS_HILT_ask_highlighted().empty());
}

TEST(PointCommand, AFaceSetIsDeletedOnlyIfItIsThere) {
    const Stack stack(2, assembly);
    // auto makes a copy of the face sets, so the deletions below leave the weld's own sheets
    // alone.
    auto sets =
        WELDPT_get_weldpt_parms(WELDPT_get_all_WeldPtParms(row_on(stack)).points.at(0))->AskRecord().face_set_info;
    // Index 2 is one past the last of the two sets and has to be ignored.
    WELDPT_delete_face_set(sets, 2);
    EXPECT_EQ(sets.face_sets.size(), 2u);
    WELDPT_delete_face_set(sets, 0);
    EXPECT_EQ(sets.face_sets.size(), 1u);
    EXPECT_EQ(WELDPT_string_to_upper("spw 1"), "SPW 1");
    EXPECT_FALSE(WELDUI_SPOT_is_logical_equal(true, false));
}
