// Chains, sections and shadows.
#include "tests/weld/base/geometry/in_part.h"
#include "weld/base/geometry/curve_queries.h"
#include "weld/entry/exports/curves.h"

using namespace KYR::Weld;
using namespace shapes;
using CurveQueries = InPart;

// Builds small bodies and curves in the fixture's part, asks one query and compares the answer
// with a value worked out by hand. Kernel geometry is in metres, which at() makes from
// millimetres, while the host calls take and give millimetres; the expected numbers follow the
// side that is asked.
TEST_F(CurveQueries, EdgesAreOrderedIntoOneChainOrNone) {
    const BV_list border = BV_BODY_find_laminar_edges(plate_top())[0];
    EXPECT_TRUE(OrderEdges({border[0], border[2], border[1], border[3]}, 1e-6)->closed);
    const auto open = OrderEdges({border[0], border[2], border[1]}, 1e-6);
    EXPECT_EQ(open->edges, (BV_list{border[0], border[1], border[2]}));
    EXPECT_FALSE(open->closed);
    // Opposite sides of the rectangle share no corner, so the result is empty rather than a chain
    // with a gap.
    EXPECT_FALSE(OrderEdges({border[0], border[2]}, 1e-6));
    EXPECT_TRUE(OrderEdges(BV_BODY_find_laminar_edges(tube_wall())[0], 1e-6)->closed);
}

TEST_F(CurveQueries, SectionIsTheOutlineNearestToThePoint) {
    const BV_ENTITY_t pipe = rod(25, 80, {});
    BV_BODY_boolean_2(pipe, rod(20, 80, {}), {.function = BV_subtract});
    const auto length = [&](const Point3& p) {
        return DIEDES_UTILS_length(FILLWELD_section_body_with_plane(pipe, p, Z, 0.01, 0.01));
    };
    // From x = 30 the outer circle is 5 away and the inner one 10, so the outer outline of 2π·25
    // comes back. From the axis the inner one is nearer, 20 against 25.
    EXPECT_NEAR(length({30, 0, 40}), 50 * M_PI, 1e-6);
    EXPECT_NEAR(length({0, 0, 40}), 40 * M_PI, 1e-6);
    // The pipe ends at z = 80, so this plane misses it and the section has no length.
    EXPECT_EQ(length({0, 0, 90}), 0);
    EXPECT_EQ(BV_BODY_ask_faces(pipe).size(), 4u);
    EXPECT_NEAR(SectionBox(pipe, at(0, 0, 40), Z, 1e-5).hi.x, 20 * mm, 1e-6);
    // Where the plane misses the pipe the box is not empty: it still reaches the outer radius.
    EXPECT_NEAR(SectionBox(pipe, at(0, 0, 90), Z, 1e-5).hi.x, 25 * mm, 1e-6);
}

TEST_F(CurveQueries, CurvesMeetBodiesAndPlanes) {
    const BV_ENTITY_t wall = tube_wall(25, 80, {});
    const tag_t chord = ES_create_line_in_part(0, {30, -12.5, 40}, {30, 12.5, 40});
    // Seen from the axis, y = ±12.5 on a radius of 25 lies at ±30°, so the projection is an arc of
    // 60°. The gap to the wall is 5 in the middle and about 8.3 at the ends: within 20, but not
    // within 2.
    EXPECT_NEAR(DIE_ADD_ask_arc_length(FILLWELD_project_curve_to_body(chord, 0.01, wall, X, 20)), 25 * M_PI / 3, 1e-4);
    EXPECT_EQ(FILLWELD_project_curve_to_body(chord, 0.01, wall, X, 2), 0u);
    const Owned through(BVP_BCURVE_create_line_segment(at(-40, 0, 10), at(40, 0, 10)));
    EXPECT_NEAR(FILLWELD_ask_closest_curve_body_intersection(through, wall, {-1, 0, 0})->x, -25, 1e-6);
    EXPECT_EQ(RM_ask_entity_type(FILLWELD_create_curve_from_bv_curve(through, 0.01)), 3); // a line
    // The 10 is a diameter. The plane y = 2 meets the circle at x = 1 - 5 = -4 and x = 6, and the
    // chord once at x = 30. Of these three points the one at -4 is nearest to the given point.
    const tag_list curves{FILLWELD_create_circle({1, 2, 3}, 10, Z), chord};
    EXPECT_EQ(FILLWELD_intersect_curves_with_plane({0, 2, 0}, Y, curves, 0.01).size(), 3u);
    EXPECT_LT(distance(FILLWELD_intersect_plane_with_ky_curves({0, 2, 0}, Y, curves)->point, {-4, 2, 3}), 1e-9);
}

TEST_F(CurveQueries, PlaneOfACurveIsThereUnlessItIsStraight) {
    const tag_t circle = FILLWELD_create_circle({1, 2, 3}, 10, {0, 1, 1}),
                line = ES_create_line_in_part(0, {}, {1, 2, 3});
    // The cross product vanishes for either sense of the normal, so the test does not fix which
    // way it looks.
    EXPECT_LT(length(cross(ComputeCurvesPlane(tag_span{&circle, 1}).value(), {0, 1, 1})), 1e-6);
    EXPECT_FALSE(ComputeCurvesPlane(tag_span{&line, 1}));
}

TEST_F(CurveQueries, SideOfAStripRunsAsThePath) {
    for (const double way : {1, -1}) {
        // The path runs from x = 0 to 300, then from 300 to 0. The side at y = 100 must start at
        // the same x as the path both times.
        const Point3 start{150 - 150 * way, 80, 0}, end{150 + 150 * way, 80, 0};
        const tag_t side =
            FILLWELD_ask_side_curve_of_sheet(plate_top(), ES_create_line_in_part(0, start, end), start, end, 0.01);
        EXPECT_NEAR(distance(SWEEP_extract_end_pts(side)[0], {start.x, 100, 0}), 0, 1e-9);
    }
}

TEST_F(CurveQueries, KnotsAreNormalisedOnACopy) {
    const Point3 points[] = {{}, at(10, 5, 0), at(30, 0, 4), at(40, 9, 0)};
    const Owned spline(CurveThrough(points));
    // Read before the call, so that a change to the original's own knots would show in the
    // comparison below.
    const BV_interval before = BV_CURVE_ask_interval(spline);
    const Owned copy(WeldFillet_normalize_bcurve_knots(spline));
    EXPECT_EQ(BV_CURVE_ask_interval(copy), (BV_interval{0, 1}));
    EXPECT_LT(length(BV_CURVE_eval(copy, 0.5, 0)[0] - BV_CURVE_eval(spline, before.middle(), 0)[0]), 1e-12);
}
