// Curves of parts: made, evaluated, joined, trimmed, and the same after undo and a reload.
#include "fixture.h"
#include "host/kernel/modify.h"
#include "host/kernel/primitives.h"
#include "host/om/undo.h"
#include <cmath>
#include <random>

using namespace test;

class Curve : public InPart {};
class InchCurve : public InPart {
  protected:
    // The 1 makes a part in inches.
    InchCurve() : InPart(1) {}
};

// Line, bend, and a corner: 100 + 10 pi + 50 long.
static tag_t bracket() {
    // The members are listed out of order, with the bend last, so the join has to find the
    // sequence by their ends. The bend runs from {100, 0, 0} to {120, 20, 0} and is a quarter of a
    // circle of 20, thus 10 pi long.
    const tag_t members[] = {line({0, 0, 0}, {100, 0, 0}), line({120, 20, 0}, {120, 20, 50}),
                             arc({100, 20, 0}, 20, -90, 0)};
    const Joined j = GEN_BVTPAD_combine_curves(members, join_open, 0.0254);
    EXPECT_EQ(j.code, 0);
    return j.curve;
}

static void check_bracket(tag_t c) {
    const double length = 150 + 10 * pi;
    // A joined curve is of type 9, while a single line is of type 3, as a test below shows.
    EXPECT_EQ(RM_ask_entity_type(c), 9);
    EXPECT_NEAR(DIE_ADD_ask_arc_length(c), length, 1e-6);
    expect_at(DIE_ADD_eval_at_arc_length(c, 100).point, {100, 0, 0}, 1e-6);
    // The last line is 50 long and goes straight up, so 20 before its end the height is 30.
    expect_at(DIE_ADD_eval_at_arc_length(c, length - 20).point, {120, 20, 30}, 1e-6);
    const CurveEnds e = SWEEP_ask_ky_endpoints(c);
    expect_at(e.start, {0, 0, 0});
    expect_at(e.end, {120, 20, 50});
    EXPECT_EQ(e.end_direction, (Vector3{0, 0, 1})); // along the curve, not out of it
}

TEST_F(Curve, AJoinedCurveKeepsItsShapeThroughUndoAndAReload) {
    const tag_t c = bracket();
    check_bracket(c);
    const UNDO_mark_t mark = UNDO_KY_set_mark();
    CURVE_reverse(c);
    expect_at(SWEEP_ask_ky_endpoints(c).start, {120, 20, 50});
    OPTCRV_transform_curve_tag_ky(get_translation_matrix(0, 0, 7), c);
    expect_at(SWEEP_ask_ky_endpoints(c).end, {0, 0, 7});
    // One mark takes back both the reversal and the move.
    UNDO_KY_undo_to_mark(mark);
    check_bracket(c);

    const auto file = scratch("saved.prt");
    // The handle is what finds the curve again after the reload, so it is asked for while the part
    // is still open. The same goes for the file name.
    const std::string handle = KYR::OM::ask_handle(c);
    PART_save(part);
    const auto saved = PART_ask_filename_of_part(part);
    PART_close(part);
    CONTEXT_set_root_part_quiet(PART_load(saved));
    check_bracket(KYR::OM::of_handle(handle));
}

TEST_F(Curve, CornersDivideTheTangentAndTheSamples) {
    const CurveEvaluator c(bracket());
    const double corner = c.parameter_at(100 + 10 * pi);
    // At the corner the curve has two directions: the bend arrives along y and the last line
    // leaves along z. A single tangent there could only be right for one of them.
    EXPECT_NEAR(dot(c.tangent_before(corner), Vector3{0, 1, 0}), 1, 1e-9);
    EXPECT_NEAR(dot(c.tangent_after(corner), Vector3{0, 0, 1}), 1, 1e-9);
    const auto samples = c.sample({.max_step = 30, .chord = 0.1});
    int corners = 0;
    for (std::size_t i = 1; i < samples.size(); ++i) {
        const double l = c.length(samples[i - 1].parameter, samples[i].parameter);
        // The rise is how much longer the curve is than the straight line between two samples. On
        // the bend of 20 a chord may stay 0.1 off over about 0.2 radians, which is 4 mm of curve
        // and a rise of about 0.007.
        const double rise = l - distance(samples[i - 1].point, samples[i].point);
        EXPECT_LE(l, 30 + 1e-6);
        EXPECT_LT(rise, 0.02);
        corners += samples[i].corner;
    }
    // The line runs smoothly into the bend, so that joint is no corner.
    EXPECT_EQ(corners, 1);
}

TEST_F(Curve, TrimmingFollowsTheCurve) {
    const tag_t c = bracket();
    const tag_t t = DIE_ADD_trim_curve_to_pts(c, {90, 0, 0}, {120, 20, 5}, 0.0254);
    // 10 are left of the first line, then comes the whole bend, then 5 of the last line.
    EXPECT_NEAR(DIE_ADD_ask_arc_length(t), 10 + 10 * pi + 5, 1e-6);
    expect_at(SWEEP_ask_ky_endpoints(t).start, {90, 0, 0}, 1e-6);
    // With the points swapped the result runs the other way, from the first point given to the
    // second.
    const tag_t back = DIE_ADD_trim_curve_to_pts(c, {120, 20, 5}, {90, 0, 0}, 0.0254);
    expect_at(SWEEP_ask_ky_endpoints(back).end, {90, 0, 0}, 1e-6);
    // Nothing lies between two equal points of an open curve, and the null tag says so.
    EXPECT_EQ(DIE_ADD_trim_curve_to_pts(c, {50, 0, 0}, {50, 0, 0}, 0.0254), 0u);

    // From the lowest point to the highest, counterclockwise, the way leads over {10, 0, 0}, where
    // the circle starts and ends. It is half the circle, 10 pi, and must not be cut there.
    const tag_t circle = arc({0, 0, 0}, 10, 0, 360); // across its start
    EXPECT_NEAR(DIE_ADD_ask_arc_length(DIE_ADD_trim_curve_to_pts(circle, {0, -10, 0}, {0, 10, 0}, 0.0254)), 10 * pi,
                1e-9);
    const tag_t square[] = {line({0, 0, 0}, {10, 0, 0}), line({10, 0, 0}, {10, 10, 0}), line({10, 10, 0}, {0, 10, 0}),
                            line({0, 10, 0}, {0, 0, 0})};
    const tag_t loop = GEN_BVTPAD_combine_curves(square, join_closed, 0.0254).curve;
    // On a closed curve the order of the points chooses the way. From {0, 5, 0} along the loop it
    // is 5 to the corner and 5 more to {5, 0, 0}; from there back to the first point it is the
    // other 30 of 40.
    EXPECT_NEAR(DIE_ADD_ask_arc_length(DIE_ADD_trim_curve_to_pts(loop, {0, 5, 0}, {5, 0, 0}, 0.0254)), 10, 1e-6);
    EXPECT_NEAR(DIE_ADD_ask_arc_length(DIE_ADD_trim_curve_to_pts(loop, {5, 0, 0}, {0, 5, 0}, 0.0254)), 30, 1e-6);
    // The corner is both start and end of the loop. Here it has to count as the end, or the piece
    // would have the wrong length.
    EXPECT_NEAR(DIE_ADD_ask_arc_length(DIE_ADD_trim_curve_to_pts(loop, {0, 5, 0}, {0, 0, 0}, 0.0254)), 5, 1e-6);
}

TEST_F(Curve, JoiningRefusesWhatIsNoChainOrNotAsAsked) {
    const tag_t apart[] = {line({0, 0, 0}, {10, 0, 0}), line({10.1, 0, 0}, {20, 0, 0})};
    EXPECT_EQ(GEN_BVTPAD_combine_curves(apart, join_any, 0.0254).code, join_not_one_chain);
    EXPECT_EQ(GEN_BVTPAD_combine_curves(apart, join_closed, 0.2).code, join_not_as_asked);
    // The second line runs against the first, so the join has to turn it round as well.
    const tag_t straight[] = {line({0, 0, 0}, {10, 0, 0}), line({20, 0, 0}, {10, 0, 0})};
    const tag_t one = GEN_BVTPAD_combine_curves(straight, join_open, 0.0254).curve;
    EXPECT_EQ(RM_ask_entity_type(one), 3); // two lines in line are a line
    expect_at(SWEEP_ask_ky_endpoints(one).end, {20, 0, 0});
}

TEST_F(Curve, JoiningKeepsRoundingsThatAreShorterThanItsTolerance) { // of 0.02 at the corners of 10 by 6
    const tag_t rim[] = {line({0.02, 0, 0}, {9.98, 0, 0}),   arc({9.98, 0.02, 0}, 0.02, -90, 0),
                         line({10, 0.02, 0}, {10, 5.98, 0}), arc({9.98, 5.98, 0}, 0.02, 0, 90),
                         line({9.98, 6, 0}, {0.02, 6, 0}),   arc({0.02, 5.98, 0}, 0.02, 90, 180),
                         line({0, 5.98, 0}, {0, 0.02, 0}),   arc({0.02, 0.02, 0}, 0.02, 180, 270)};
    // Each rounding is about 0.031 long, a tenth of the tolerance, so its two ends count as one
    // place. The length below shows that none of the four is skipped.
    const tag_t loop = GEN_BVTPAD_combine_curves(rim, join_closed, 0.3).curve;
    EXPECT_NEAR(DIE_ADD_ask_arc_length(loop), 2 * (9.96 + 5.96) + 2 * pi * 0.02, 1e-6);
    expect_at(SWEEP_ask_ky_endpoints(loop).start, SWEEP_ask_ky_endpoints(loop).end);
}

TEST_F(Curve, ChainsRunAsTheListDoes) {
    using Ends = std::array<Point3, 2>;
    // The last of these is a hair beside a. It has to count as the same place, for ends that were
    // computed seldom agree to the last digit.
    const Point3 a{0, 0, 0}, b{1, 0, 0}, c{1, 1, 0}, d{0, 1, 0}, far{9, 9, 9}, about_a{1e-13, 0, 0};
    const struct {
        std::vector<Ends> curves;
        // Each entry is the index of a curve and whether it is run backwards. In the third case
        // the curves bc, ab, cd become d to c to b to a, because bc is listed before ab. A curve
        // closed in itself stays alone, and two loops that share a point stay two chains.
        std::vector<ChainOrder> chains;
    } cases[] = {
        {{Ends{a, b}, Ends{c, b}, Ends{c, d}}, {{{0, false}, {1, true}, {2, false}}}},
        {{Ends{b, a}, Ends{b, c}}, {{{0, true}, {1, false}}}},
        {{Ends{b, c}, Ends{a, b}, Ends{c, d}}, {{{2, true}, {0, true}, {1, true}}}},
        {{Ends{a, b}, Ends{far, d}, Ends{b, c}}, {{{0, false}, {2, false}}, {{1, false}}}},
        {{Ends{a, b}, Ends{b, c}, Ends{d, c}, Ends{d, a}}, {{{0, false}, {1, false}, {2, true}, {3, false}}}},
        {{Ends{a, b}, Ends{a, d}, Ends{d, c}, Ends{b, c}}, {{{0, true}, {1, false}, {2, false}, {3, true}}}},
        {{Ends{a, a}, Ends{a, b}}, {{{0, false}}, {{1, false}}}},
        {{Ends{a, b}, Ends{b, c}, Ends{c, about_a}, Ends{about_a, d}, Ends{d, far}, Ends{far, about_a}},
         {{{0, false}, {1, false}, {2, false}}, {{3, false}, {4, false}, {5, false}}}},
    };
    for (const auto& test : cases) EXPECT_EQ(order_chains(test.curves, 0.01), test.chains) << &test - cases;
}

// Against twenty thousand places on the curve.
TEST_F(Curve, TheNearestPointOfAWildSplineIsFound) {
    std::mt19937 random(5);
    const auto any = [&](double a, double b) { return std::uniform_real_distribution<>(a, b)(random); };
    for (int k = 0; k < 20; ++k) {
        std::vector<Point3> through;
        // The values inside braces are drawn from left to right, so the fixed seed gives the same
        // order of calls on each compiler.
        for (int i = 0; i < 8; ++i) through.push_back({any(0, 100), any(0, 100), any(0, 30)});
        const CurveEvaluator c(DIE_PUNCH__create_spline(through));
        std::vector<Point3> dense;
        for (int i = 0; i <= 20000; ++i) dense.push_back(c.at(c.first() + (c.last() - c.first()) * i / 20000).point);
        for (int i = 0; i < 20; ++i) {
            const Point3 p{any(-20, 120), any(-20, 120), any(-20, 50)};
            double best = 1e300;
            for (const Point3& q : dense) best = std::min(best, distance(p, q));
            const CurveHit h = c.closest(p);
            // No sampled place can be nearer than the true nearest point, so the answer may not
            // exceed the best of them. It may be a little less, since the samples have gaps
            // between them.
            EXPECT_LE(h.distance, best + 1e-9);
            EXPECT_GE(h.distance, best - 0.01);
            expect_at(c.at(h.parameter).point, h.point, 1e-9);
        }
    }
}

TEST_F(Curve, APlaneCutsTouchesAndHoldsCurves) {
    const CurveEvaluator c(bracket());
    const auto count = [&](const Point3& p, const Vector3& n) { return c.cut(p, n, 0.0254).size(); };
    EXPECT_EQ(count({50, 0, 0}, {1, 0, 0}), 1u);
    EXPECT_EQ(count({0, 10, 0}, {0, 1, 0}), 1u);
    // The curve starts 0.01 from this plane, within the tolerance of 0.0254. At 0.1 in the next
    // line it is out of reach.
    EXPECT_EQ(count({-0.01, 0, 0}, {1, 0, 0}), 1u); // ends next to it
    EXPECT_EQ(count({-0.1, 0, 0}, {1, 0, 0}), 0u);
    EXPECT_EQ(count({120.01, 0, 0}, {1, 0, 0}), 2u); // touches the bend, and the last line lies in it
    EXPECT_EQ(CurveEvaluator(arc({0, 0, 0}, 10, 0, 360)).cut({10.01, 0, 0}, {1, 0, 0}, 0.0254).size(), 1u);
    // The circle starts on this plane. Its start and end are one place and count once, and {-10,
    // 0, 0} is the second.
    EXPECT_EQ(CurveEvaluator(arc({0, 0, 0}, 10, 0, 360)).cut({0, 0, 0}, {0, 1, 0}, 0.0254).size(), 2u);
}

TEST_F(Curve, AnEllipseIsMeasuredExactly) {
    const double flat = 1 / std::numbers::sqrt2; // a round bar of radius 50, cut at 45 degrees
    const BV_ENTITY_t bar = BV_BODY_create_solid_cyl({0, 0, -0.2}, {0, 0, 1}, {1, 0, 0}, 0.05, 0.4),
                      above = BV_BODY_create_solid_block({0, 0, 0}, {flat, 0, flat}, {0, 1, 0}, 1, 1, 1);
    BV_BODY_boolean_2(bar, above, {.function = BV_subtract});
    const BV_list edges = BV_BODY_ask_edges(bar);
    // The slanting edge is the longest: about 382 mm, against 314 for the round one at the foot.
    const CurveEvaluator rim(*std::ranges::max_element(edges, {}, [](BV_ENTITY_t e) { return BVP_EDGE_GetLength(e); }));
    // The half axes are 50 and 50 times sqrt 2, so a quarter of the rim is the long one times E,
    // about 95.5 mm.
    const double quarter = 0.05 * std::numbers::sqrt2 * 1.3506438810476755; // E of the modulus 1 / sqrt 2, by Legendre
    EXPECT_NEAR(rim.length(), 4 * quarter, 1e-12);
}

TEST_F(Curve, ASlopeIsKeptAndAClosedSplineIsSmooth) {
    const Point3 points[] = {{0, 0, 0}, {50, 10, 0}, {100, 0, 0}};
    // The second slope has a length of 3, yet the end direction below is a unit vector: only where
    // a slope points matters.
    const Slope slopes[] = {{0, {0, 1, 0}}, {2, {0, -3, 0}}};
    const CurveEnds e = SWEEP_ask_ky_endpoints(BCRVFIT_thru_pts_slopes(points, slopes));
    EXPECT_NEAR(e.start_direction.y, 1, 1e-9);
    EXPECT_NEAR(e.end_direction.y, -1, 1e-9);
    const CurveEvaluator round(BCRVFIT_thru_pts_slopes(points, {}, true));
    EXPECT_TRUE(round.closed(1e-6));
    EXPECT_NEAR(dot(round.ends().start_direction, round.ends().end_direction), 1, 1e-9);
    const Point3 corners[] = {{0, 0, 0}, {40, 0, 0}, {40, 40, 0}, {0, 40, 0}};
    const CurveEvaluator even(BCRVFIT_thru_pts_slopes(corners, {}, true));
    // The corners form a square and the spline has no seam, so it treats all four alike and each
    // lies a quarter of the length after the one before.
    for (int i = 0; i < 4; ++i) expect_at(even.at(even.parameter_at(even.length() * i / 4)).point, corners[i], 1e-5);
}

TEST_F(InchCurve, LengthsAreInUnitsOfThePart) {
    const tag_t c = line({0, 0, 0}, {3, 4, 0});
    EXPECT_NEAR(DIE_ADD_ask_arc_length(c), 5, 1e-12);
    // A thousandth of an inch is the 0.0254 mm used as tolerance in the other tests.
    EXPECT_NEAR(TOLER_ask_distance_tol(), 0.001, 1e-12);
    EXPECT_NEAR(OPTCRV_convert_mm_to_part_units(25.4), 1, 1e-12);
    expect_at(CurveEvaluator(c).closest({10, 0, 0}).point, {3, 4, 0});
    // The foot on the endless line would be 8 along it, past its end at 5. So the distance is
    // measured to the end {3, 4, 0}.
    EXPECT_NEAR(CurveEvaluator(c).closest({0, 10, 0}).distance, std::hypot(3, 6), 1e-12);
    EXPECT_NEAR(ES_ask_data_of_arc(arc({1, 2, 3}, 2, 0, 90)).radius, 2, 1e-12);
}

TEST_F(Curve, TwoCurvesMeetInPointsAndStretches) {
    struct Case {
        const char* what;
        tag_t a, b;
        // Kind 0 is a point with no length, kind 1 a stretch whose length is measured along the
        // first curve. The arc from -30 to 30 gives two stretches of 50 pi / 6, because none runs
        // across the start of the circle.
        std::vector<std::pair<int, double>> expected; // kind, length in common
    };
    const tag_t wire[] = {line({-10, 20, 0}, {50, 20, 0}), line({50, 20, 0}, {50, -20, 0}),
                          line({50, -20, 0}, {-10, -20, 0})};
    const Case cases[] = {
        {"crossing", line({0, 0, 0}, {100, 0, 0}), line({30, -50, 0}, {30, 50, 0}), {{0, 0}}},
        {"passing each other", line({0, 0, 0}, {100, 0, 0}), line({30, -50, 0.1}, {30, 50, 0.1}), {}},
        {"end to end", line({0, 0, 0}, {100, 0, 0}), line({100, 0, 0}, {150, 9, 0}), {{0, 0}}},
        {"partly on each other", line({0, 0, 0}, {100, 0, 0}), line({30, 0, 0}, {150, 0, 0}), {{1, 70}}},
        {"arcs partly on each other", arc({}, 50, 0, 90), arc({}, 50, 45, 120), {{1, 50 * pi / 4}}},
        {"arc across the start of a circle",
         arc({}, 50, 0, 360),
         arc({}, 50, -30, 30),
         {{1, 50 * pi / 6}, {1, 50 * pi / 6}}},
        {"line through an arc", arc({}, 50, 0, 180), line({-100, 20, 0}, {100, 20, 0}), {{0, 0}, {0, 0}}},
        {"touching", arc({}, 50, 0, 180), line({-100, 50, 0}, {100, 50, 0}), {{0, 0}}},
        {"through a bent wire",
         GEN_BVTPAD_combine_curves(wire, join_open, 0.0254).curve,
         line({0, -100, 0}, {0, 100, 0}),
         {{0, 0}, {0, 0}}},
    };
    for (const Case& c : cases) {
        const auto found = INT_curve_curve(c.a, c.b, 0.0254);
        // The loop below reads both lists by the same index, so a wrong number of results has to
        // end the test here.
        ASSERT_EQ(found.size(), c.expected.size()) << c.what;
        for (std::size_t i = 0; i < found.size(); ++i) {
            EXPECT_EQ(found[i].kind, c.expected[i].first) << c.what;
            EXPECT_NEAR(CurveEvaluator(c.a).length(found[i].ta, found[i].tb), c.expected[i].second, 1e-6) << c.what;
        }
    }
}
