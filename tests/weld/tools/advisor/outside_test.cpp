// A caller outside the module runs the advisor through its exported functions alone.
#include "host/feature/datums.h"
#include "host/feature/fset.h"
#include "host/feature/links.h"
#include "host/feature/modelling.h"
#include "host/feature/smart.h"
#include "host/om/refs.h"
#include "host/system/files.h"
#include "tests/weld/kinds/point/spots.h"
#include "weld/entry/exports/advisor.h"
#include "weld/tools/advisor/messages.h"
#include "weld/tools/advisor/old_points.h"
#include "weld/tools/advisor/report.h"
#include "weld/tools/advisor/run.h"
#include <gtest/gtest.h>

using namespace KYR::Weld;
using Advisor::Check;
using Type = WELD_ADV_settings::Type;

TEST(Advisor, RunsForAModelCheckerAndGoesOnAfterACheckThatRaises) {
    spots::Stack stack(2, spots::assembly);
    FEATURE_RECORD& set = stack.weld({{20, 30}, {39.996, 30}, {59.98, 30}});
    tag_list welds;
    for (const FEATURE_RECORD* f : WELDPT_get_all_WeldPtParms(&set).points) welds.push_back(f->ask_tag());

    WELD_ADV_settings settings;
    settings[Type::Dollop].thicknessRatio = 7;
    WELD_ADV_init_settings(settings);
    EXPECT_EQ(settings[Type::Dollop].thicknessRatio, 7); // no default says it
    EXPECT_EQ(settings[Type::ArcSpot].maxPointFaceDistance, settings[Type::ArcSpot].maxFaceDistance);
    settings[Type::ResistanceSpot].minSpacing = 20; // 19.996 rounds to it
    settings[Type::ResistanceSpot].faceRadius = 0;
    WELD_ADV_create_user_select_probix_info(welds, true, &settings);
    const auto& chosen = *WELD_ADV_get_user_select_probix_info();

    std::vector<Check> checks;
    for (const auto& row : WELD_ADV_get_checkers()) checks.push_back(row.id);
    checks.push_back(WELD_ADV_get_addon1_checkers()[0].id);
    ASSERT_EQ(std::ssize(checks), WELD_ADV_get_num_checkers() + WELD_ADV_get_num_addon1_checkers());
    EXPECT_EQ(WELD_ADV__execute_checkers(chosen.objects, checks, chosen.settings), Fault::bad_advisor_input);
    EXPECT_EQ(WELD_ADV_get_current_check_object(), 0u);

    const std::string file = stack.folder / "report.xml";
    WELD_ADV_write_ckrst_to_xml(file, std::array{welds[1]});
    const std::string report = ReadFile(file);
    for (const char* line : {"By_ID = \"SPW3\"\n", "Stack_Up_Gap_Result = \"0.00\"\n", "Weld_Flange = \"Pass\"\n"})
        EXPECT_NE(report.find(line), report.npos) << line << report;
    EXPECT_EQ(report.find("Face_Planarity"), report.npos);

    for (const char* title : {"Standard", "Bead Compare", "Datum to Weld Distance"})
        KYR::Attr::SetUserAttribute(welds[0], title, "Fail");
    WELD_ADV_clear_result_attributes(welds[0]);
    EXPECT_EQ(AskText(welds[0], "Standard") + AskText(welds[0], "Bead Compare") +
                  AskText(welds[0], "Datum to Weld Distance"),
              "Fail");
    WELD_ADV_destroy_user_select_probix_info();
    EXPECT_FALSE(WELD_ADV_get_user_select_probix_info());
}

TEST(Advisor, AnOldPointTakesItsAxisFromTheDatumAtItsParent) {
    using namespace KYR;
    spots::Stack stack(2, spots::assembly);
    const tag_t parent = POINT_create_three_scalars(stack.part, {20, 30, 0}),
                point = POINT_create_extract(stack.part, parent, 0), helper = ES_create_point_in_part(stack.part, {});
    Attr::SetUserAttribute(helper, "Point Type", "guide");
    Attr::SetUserAttribute(point, "Number of sheets", 1);
    Attr::SetUserAttribute(point, "Connected Part 1", "S1");
    const auto direction = [&](const Vector3& v) { return DIRR_create_doubles(stack.part, {}, v); };
    auto* points = OM::create<POINT_feature_parms>(stack.part);
    auto* datum = OM::create<DATUM_CSYS_parms>(stack.part);
    points->SetPoints(OM::refs_to(std::array{point, helper}));
    datum->SetCsys(OM::Made<CSYS>::of(CSYS_create_point_xy_dirs(
        stack.part, parent, direction({1, 0, 0}), direction({0, std::cos(7 * degrees), std::sin(7 * degrees)}))));
    const std::array members{&FREC_create(*points), &FREC_create(*datum)};
    FSET_populate_feature(CM_create_frec(*OM::create<FSET_parms>(stack.part)), members, false, "SPOT_WELD");
    ASSERT_EQ(WELD_ask_points_parms(members[0]), tag_list{point});
    EXPECT_FALSE(WELD_ADV_is_spot_weld_feature(point));

    WELD_ADV_settings settings;
    WELD_ADV_init_settings(settings);
    ASSERT_EQ(WELD_ADV__execute_checkers({&point, 1}, std::array{Check::CsysFaceNormalAngle}, settings), 0);
    const Advisor::Verdict* verdict = WELD_ADV_last_run().welds.at(0).VerdictOf(Check::CsysFaceNormalAngle);
    ASSERT_TRUE(verdict);
    EXPECT_EQ(verdict->value, 7);
}

TEST(Advisor, RoundsHalvesAwayFromZeroAndNamesTheFirstFlag) {
    for (const auto& [value, rounded] :
         {std::pair{0.125, 0.13}, {-0.125, -0.13}, {1e-11, 0.0}, {2.345, 2.35}, {19.995, 20.0}, {40.0249999999, 40.03}})
        EXPECT_EQ(WELD_ADV_round_up(value, 2), rounded);
    EXPECT_EQ(WELD_ADV_get_check_status_message(6, 8), "No material found");
    EXPECT_EQ(WELD_ADV_get_check_status_message(4, 7), "No material found");
}

TEST(Advisor, AnswersSmallQuestionsAsTheAssemblyShowsThings) {
    spots::Stack stack(2, spots::assembly);
    const tag_t top = stack.sheets[0].top, own = OCC_ask_prototype_of_occ(top);
    const tag_list edges = WELD_ADV_ask_face_edges(top);
    ASSERT_EQ(edges.size(), 4u);
    EXPECT_TRUE(WELD_ADV_is_added_tag(top, WELD_ADV_ask_edge_faces(edges[0])));

    tag_list tags{own, 0};
    WELD_ADV_convert_occ_tag_to_display_part(tags);
    EXPECT_EQ(tags, (tag_list{top, 0}));
    OCC_add_component(stack.part, stack.folder / "S1.prt", get_translation_matrix(0, 0, 50), "again");
    tags = {own, top};
    WELD_ADV_convert_occ_tag_to_display_part(tags);
    EXPECT_EQ(tags, (tag_list{own, top}));
    EXPECT_EQ(WELD_ADV_ask_part_occ_children(OCC_ask_root_of_occ_part(stack.part)).size(), 4u);

    std::vector<std::string> titles{"Process", "B", "Group ID", "a"};
    const auto unsorted = titles;
    WeldAttrFil_sort_attribute_title(titles);
    EXPECT_EQ(titles, (std::vector<std::string>{"Process", "Group ID", "B", "a"}));
    EXPECT_TRUE(WELD_are_same_conn_parts(titles, unsorted));
}
