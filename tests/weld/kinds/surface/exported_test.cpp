// What dialogs and other libraries ask of surface welds and their builder, and a weld on a free-form panel.
#include "host/geometry/faces.h"
#include "host/geometry/make_curve.h"
#include "host/ui/display.h"
#include "tests/weld/kinds/surface/panel.h"
#include "tests/weld/tools/finder/assembly.h"
#include "weld/kinds/surface/faults.h"
#include <gtest/gtest.h>

using namespace KYR;
using Weld::SurfaceWeld;

static std::size_t curves_in(tag_t part) { return OM::objects_of(part, CURVE::ThisClass()).size(); }
static SurfaceWeld& commit(WeldJA::SurfaceWeldBuilder& b) {
    SurfaceWeld& weld = *parms_of<SurfaceWeld>(OM::find_as<FEATURE_RECORD>(b.Commit()));
    b.Destroy();
    return weld;
}

TEST(SurfaceWeld, APreviewLeavesOnlyItsCurves) {
    const Lap lap(0);
    tag_list shown;
    EXPECT_EQ(surface_builder(lap.part, polyline(lap.part, {{0, 500, 30}, {50, 500, 30}}), lap.top).CreateCurves(shown),
              Fault::boundary_off_panel);
    EXPECT_EQ(curves_in(lap.part), 1u);
    EXPECT_EQ(surface_builder(lap.part, polyline(lap.part, {{0, 0, 30}, {50, 0, 30}}), lap.top).CreateCurves(shown), 0);
    EXPECT_NEAR(DIEDES_UTILS_length(shown), 120, 1e-6);
    EXPECT_EQ(curves_in(lap.part), 6u);
    EXPECT_EQ(FREC_ask_all_frecs_of_part(lap.part).size(), 2u);
}

TEST(SurfaceWeld, AnswersOtherLibrariesAndTakesAllAlongWhenItGoes) {
    const Lap lap(0);
    const tag_list corner = polyline(lap.part, {{0, 0, 30}, {50, 0, 30}, {50, 50, 30}, {0, 0, 30}});
    EXPECT_FALSE(SurfaceWeld::IsSingleOpenSection(corner, 0.01));
    EXPECT_TRUE(SurfaceWeld::IsSingleOpenSection(tag_span(corner).first(2), 0.01));
    auto& b = surface_builder(lap.part, corner, lap.top);
    b.GetProjectionDirection()->SetType(ProjectionType::CurvePlaneNormal);
    b.ProcessDirOnSectionUpdate();
    SurfaceWeld& weld = commit(b);
    EXPECT_TRUE(SurfaceWeld::IsSurfaceWeld(weld.Feature()));
    EXPECT_NEAR(weld.GetEstimatedVolume(), 2500, 1e-6);
    EXPECT_NEAR(weld.GetProjectionDirection().z, -1, 1e-9);
    std::string parents;
    for (const ParentSelect& p : weld.ApplAskUIParents()) parents += p.label + ' ';
    EXPECT_EQ(parents, "Boundary Panel Direction ");
    EXPECT_EQ(weld.appl_ask_exps(*weld.Feature()).list.at(0).second, "Thickness");

    const tag_list curves = weld.GetOutputCurves();
    weld.Highlight(true);
    EXPECT_EQ(DSS_HILT_ask_highlighted(), curves);
    weld.Highlight(false);
    for (const tag_t c : curves) ES_write_font(c, 3);
    ES_write_color(curves[0], 36);
    weld.UpdateDisplayPropsFromExisting();
    EXPECT_EQ(std::pair(weld.Read().looks.font, weld.Read().looks.colour), std::pair(3, 1));

    UPDATE_log_object_to_delete(weld.Feature()->ask_tag());
    UPDATE_do_update();
    EXPECT_EQ(curves_in(lap.part), 3u);
    for (const OM::Class* c : {&SC_base::ThisClass(), &EXP_expression::ThisClass(), &DIRECTION::ThisClass()})
        EXPECT_TRUE(OM::objects_of(lap.part, *c).empty()) << c->name;
}

TEST(SurfaceWeld, WithoutItsBoundaryShowsNoCurves) {
    const Lap lap(0);
    SurfaceWeld& weld = commit(surface_builder(lap.part, polyline(lap.part, {{0, 0, 30}, {50, 0, 30}}), lap.top));
    auto record = weld.Read();
    record.boundary = nullptr;
    FREC_edit(*weld.Feature(), record);
    EXPECT_TRUE(weld.GetOutputCurves().empty() && weld.Feature()->AskDiagnostics().empty());
}

TEST(SurfaceWeld, StaysOnAFreeFormPanel) {
    const Lap lap(0);
    const auto rib = [](double y, double rise) {
        const std::array<Point3, 4> p{Point3{-100, y, 0} * Lap::mm, Point3{-30, y, rise} * Lap::mm,
                                      Point3{40, y, 5} * Lap::mm, Point3{100, y, 12} * Lap::mm};
        return BV_CURVE_make_wire_body(CurveThrough(p));
    };
    const BV_ENTITY_t sheet = BV_BODY_make_lofted_body({rib(-80, 5), rib(0, 18), rib(80, 2)});
    BREF::create(lap.part, sheet);
    CM_create_brep_frecs(lap.part);
    const tag_t face = pxlook(BV_BODY_ask_faces(sheet).at(0));
    const FaceFinder panel(tag_span{&face, 1});
    const auto drawn = [&](const std::vector<Point3>& points, const char* width) {
        auto& b = surface_builder(lap.part, polyline(lap.part, points), face);
        EXP_edit_exp(*b.GetWidth(), width);
        SurfaceWeld& weld = commit(b);
        EXPECT_TRUE(weld.Feature()->AskDiagnostics().empty());
        for (const tag_t c : weld.GetOutputCurves())
            for (const Point3& p : CurveEvaluator(c).equal_points(9)) EXPECT_LT(panel.nearest(p)->distance, 0.0254);
        return weld.GetOutputCurves();
    };
    EXPECT_EQ(drawn({{-50, -30, 30}, {50, -30, 30}, {50, 30, 30}, {-50, 30, 30}, {-50, -30, 30}}, "10").size(), 4u);
    const std::vector<Point3> line{{-60, -20, 30}, {60, 25, 30}};
    const tag_list centre = drawn(line, "0.04"), band = drawn(line, "10");
    ASSERT_EQ(band.size(), 4u);
    for (const tag_t side : {band[0], band[1]})
        for (const Point3& p : CurveEvaluator(side).equal_points(9))
            EXPECT_NEAR(OPTCRV_ask_min_data_pt_to_curve(p, centre)->distance, 5, 0.0254);
}

using SurfaceWeldInAnAssembly = assembly::Assembly;
TEST_F(SurfaceWeldInAnAssembly, TellsWhereItsPanelComesFrom) {
    const tag_t plate = add("4711", assembly::block({0, 0, 0}, {100, 100, 5}));
    SurfaceWeld& weld =
        commit(surface_builder(part, polyline(part, {{20, 20, 9}, {80, 20, 9}}), face(plate, {50, 50, 5})));
    EXPECT_EQ(weld.AskSourceParts(), tag_list{OCC_ask_prototype_of_occ(plate)});
    tag_list faces, ways;
    weld.AskExtractSourcesCascade(faces);
    weld.AskExtractXformsCascade(ways);
    EXPECT_EQ(std::pair(faces.size(), ways.size()), std::pair(std::size_t{1}, std::size_t{1}));
}
