// Measuring along chains, projecting onto faces, and the points of imported rows.
#include "checks.h"
#include "host/geometry/make_curve.h"
#include "host/system/defaults.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/geometry/owned.h"
#include "weld/base/plates/opposing_face.h"
#include "weld/base/sheet/faults.h"
#include "weld/kinds/point/chains.h"
#include "weld/kinds/point/exported.h"
#include "weld/kinds/point/import.h"

using namespace spots;

static tag_t line(const Point3& from, const Point3& to) { return ES_create_line_in_part(0, from, to); }
static bool is_at(const Point3& p, const Point3& expected) { return distance(p, expected) < 1e-6; }

TEST(Chains, DistancesAndStationsCountAcrossTheCorner) {
    const Stack stack;
    const tag_list curves{line({0, 0, 0}, {10, 0, 0}), line({10, 10, 0}, {10, 0, 0})};
    const tag_t section = WELDPT_copy_section(WELDPT_create_section(curves));
    EXPECT_NEAR(WELDPT_ask_point_dist_on_sc_section(section, {10, 5, 0}).value(), 15, 1e-9);
    EXPECT_FALSE(WELDPT_ask_point_dist_on_sc_section(section, {5, 5, 0}));
    EXPECT_TRUE(is_at(WELDPT_ask_sc_section_point(section, 25).point, {10, 10, 0}));
    EXPECT_EQ(WELDPT_ask_sc_section_point(section, -5).code, Fault::before_the_guide);
    EXPECT_EQ(WELDPT_check_point_on_objects({10, 5, 0}, 0.01, curves), 1);
    EXPECT_TRUE(is_at(WELDPT_ask_curve_point_by_index(curves[0], 5, 1)->point, {2.5, 0, 0}));
    EXPECT_FALSE(WELDPT_ask_curve_point_by_index(curves[0], 5, 5));
}

TEST(Chains, OutsideCallersMakeJoinAndDeletePaths) {
    const Stack stack;
    const tag_list curves{line({0, 0, 0}, {10, 0, 0}), line({10, 10, 0}, {20, 10, 0}), line({10, 0, 0}, {10, 10, 0})};
    const WELDPT_chain chain = WELDPT_sort_curves(curves, 0.01);
    EXPECT_EQ(chain.curves.at(1), curves[2]);
    EXPECT_FALSE(chain.closed);
    EXPECT_TRUE(is_at(WELDPT_ask_curve_mid_point(chain.joined), {10, 5, 0}));
    EXPECT_FALSE(WELDPT_sort_curves(tag_span(curves).first(2), 0.01).joined);

    const tag_t path = WELDPT_create_section(curves);
    EXPECT_NEAR(DIE_ADD_ask_arc_length(WELDPT_join_path(path, 0.01)), 30, 1e-6);
    WELDPT_suppress_path_tag(path);
    EXPECT_TRUE(RM_ask_sleep_state(curves[1]));
    WELDPT_unsuppress_path_tag(path);
    EXPECT_FALSE(RM_ask_sleep_state(curves[1]));
    WELDPT_delete_path_tag(path);
    UPDATE_do_update();
    EXPECT_FALSE(OM::find(path) || OM::find(curves[1]));
}

TEST(Chains, PlanesStepFromTheFirstPointTowardsTheLast) {
    const Stack stack;
    const tag_list curves{line({0, 0, 0}, {10.2, 5, 0})};
    const auto xs = [&](bool one, const Point3& first, const Point3& last) {
        std::vector<long> tenths;
        for (const CurvePoint& p : WELDPT_intersect_curves_by_axis_planes(1, curves, one, 2, first, last))
            tenths.push_back(std::lround(p.point.x * 10));
        return tenths;
    };
    EXPECT_EQ(xs(false, {}, {10.2, 5, 0}), (std::vector<long>{0, 20, 40, 60, 80, 100}));
    EXPECT_EQ(xs(false, {10.2, 5, 0}, {}), (std::vector<long>{102, 82, 62, 42, 22, 2}));
    EXPECT_EQ(xs(true, {}, {10.2, 5, 0}), std::vector<long>{0});
    for (const auto& [value, tol, nice] :
         {std::array{3.26, 0.02, 3.25}, {2.995, 0.01, 3.}, {3.14, 0.001, 3.14}, {3.31, 0.02, 3.3}})
        EXPECT_DOUBLE_EQ(WELDPT_round_to_nice_value(value, tol), nice);
}

TEST(Chains, PointsAndCurvesMeetFaces) {
    using enum WeldJA::WeldProjectionMethod;
    const Stack stack(2, assembly);
    const Stack::Sheet& sheet = stack.sheets[1]; // from z = -4 to -2
    EXPECT_TRUE(is_at(WELDPT__project_point({20, 30, 5}, FaceNormal, {}, sheet.top).value(), {20, 30, -2}));
    EXPECT_TRUE(is_at(WELDPT__project_point({20, 30, -9}, AlongVector, {2, 0, 2}, sheet.body).value(), {25, 30, -4}));
    EXPECT_FALSE(WELDPT__project_point({20, 30, 5}, FaceNormal, {}, sheet.body));
    EXPECT_EQ(WELD_ADV_FindOpposingFace({20, 30, 0}, sheet.top, {0, 0, 1}, {&sheet.body, 1}).value().face,
              sheet.bottom);
    EXPECT_FALSE(WELD_ADV_FindOpposingFace({200, 30, 0}, sheet.top, {0, 0, 1}, {&sheet.body, 1}));

    EXPECT_TRUE(WELDPT_ask_offset_face_flip_flag({&sheet.top, 1}, {100, 30, -2}, {1, 0, 0}));
    EXPECT_FALSE(WELDPT_ask_offset_face_flip_flag({&sheet.top, 1}, {0, 30, -2}, {1, 0, 0}));
    EXPECT_FALSE(WELDPT_ask_offset_face_flip_flag({&sheet.top, 1}, {200, 30, -2}, {1, 0, 0}));

    // Of the nine inner stations two lie on the face, and of the second curve one.
    const OwnedList curves({pxcutc(line({75, 30, -2}, {175, 30, -2})), pxcutc(line({85, 40, -2}, {185, 40, -2}))});
    const OCF_data offsets{{{.offsets = {{.curves = curves.get()}, {OCF_kind::left_out, curves.get()}}}},
                           SC_collectorFactory::from_rules(stack.part, {SC_face_rule({&sheet.top, 1})}),
                           0.01};
    const tag_list kept = WELDPT_ask_sc_tag_entities(WELDPT_section_of_offset_curves_in_faces(&offsets));
    ASSERT_EQ(kept.size(), 1u);
    EXPECT_TRUE(is_at(SWEEP_ask_ky_endpoints(kept[0]).start, {75, 30, -2}));
}

TEST(Chains, ALinkedCurveTakesAnotherSource) {
    const Stack stack;
    FEATURE_RECORD& link = WELDPT_create_linked_curve(line({}, {10, 0, 0}), 0, false);
    const tag_t copy = FREC_ask_rm_children(link).at(0);
    parms_of<WeldExtractCurveParms>(&link)->set_curve_and_xform(line({}, {0, 30, 0}), 0, false);
    EXPECT_NEAR(DIE_ADD_ask_arc_length(copy), 30, 1e-9);
}

TEST(ImportedPoints, TakeFromTheSiteWhatTheirRowLeavesOut) {
    using Display = Record::Display;
    const Stack stack;
    const tag_t given = ES_create_point({1, 2, 3});
    WELDPT_import_sizes sizes{.above = 1};
    const auto clinch = WELDPT_create_import_point_feature(given, {}, sizes, "opposite", Kind::clinch);
    UPDATE_do_update();
    EXPECT_EQ(clinch.code, -1);
    EXPECT_EQ(clinch.solid_type, Display::SolidCylinder);
    EXPECT_EQ(sizes, (WELDPT_import_sizes{8, 1, 6}));
    ASSERT_TRUE(clinch.feature);
    EXPECT_NEAR(BV_TOPOL_find_box(solid(*clinch.feature)).hi.z * 1e3, 3 + 5, 1e-3); // turned over
    EXPECT_FALSE(OM::find(given));

    const auto spot =
        WELDPT_create_import_point_feature(ES_create_point({}), {}, sizes, "Opposite", Kind::resistance_spot);
    EXPECT_EQ(spot.code, 0);
    EXPECT_FALSE(FREC_ask_body_eid(*spot.feature));

    const WELDPT_locator_s held{Record::Axis::Z, Record::Axis::X, Record::Axis::Y};
    const auto pin = WELDPT_create_import_point_feature(1, ES_create_point({}), {}, sizes, "", Kind::datum_pin, &held);
    ASSERT_TRUE(pin.feature);
    EXPECT_EQ(WELDPT_read_parms(pin.feature).datum_second_ref_direction, Record::Axis::Y);
    EXPECT_TRUE(WELDPT_read_parms(pin.feature).connecting_only_one_part);

    PMAN_set("Weld_ClinchWeldPoints_CylinderTotalHeight_MU", "0");
    sizes = {};
    EXPECT_FALSE(WELDPT_create_import_point_feature(ES_create_point({}), {}, sizes, "", Kind::clinch).feature);
    PMAN_set("Weld_ClinchWeldPoints_CylinderTotalHeight_MU", "6");
}

TEST(ImportedPoints, AreOfNoKindThatStandsForSomethingElse) {
    const Stack stack;
    const auto features = FREC_ask_all_frecs_of_part(stack.part);
    WELDPT_import_sizes sizes;
    const tag_t point = ES_create_point({});
    for (const int kind : {-1, 23, int{Kind::fillet}, int{Kind::groove}, int{Kind::user_defined}, 99}) {
        EXPECT_FALSE(WELDPT_create_import_point_feature(point, {}, sizes, "", kind).feature) << kind;
    }
    EXPECT_EQ(sizes, WELDPT_import_sizes{});
    EXPECT_EQ(FREC_ask_all_frecs_of_part(stack.part), features);
}

TEST(Chains, OnlyCurvesAboveAFaceAreProjectedIntoIt) {
    const Stack stack;
    const tag_list faces{stack.sheets[0].top};
    EXPECT_EQ(WELDPT_check_curve_projected_in_face(faces, std::array{line({10, 30, 9}, {90, 30, 9})}).size(), 1u);
    EXPECT_TRUE(WELDPT_check_curve_projected_in_face(faces, std::array{line({10, 900, 9}, {90, 900, 9})}).empty());
}
