// What welds follow: points along chains, lines midway between edges, edges moved within faces.
#include "fixture.h"
#include "host/geometry/join.h"
#include "host/geometry/loft.h"
#include "host/kernel/primitives.h"
#include "host/part/body.h"
#include <numeric>

using namespace test;
using namespace KYR::Join;

// Takes the default units of 0. The base constructor makes the new part the root part before a
// test body runs, so line and arc, which are given no part of their own, have one to create in.
class JoinPart : public InPart {};

// ---- spacing ----------------------------------------------------------------------------------------------------

static std::vector<double> along(tag_span chain, const Spacing& s) {
    // Turns each weld point back into its distance from the start of the chain. Projecting it onto
    // the curve and measuring the length up to there lets the cases below be written as plain
    // numbers, whichever way the single curves run.
    std::vector<double> r;
    const CurveEvaluator c(chain, 0.0254);
    for (const Point3& p : CalculateWeldPointCoordinates(chain, s).points)
        r.push_back(c.length(c.first(), c.closest(p).parameter));
    return r;
}
static void expect_same(const std::vector<double>& a, const std::vector<double>& b, const char* what) {
    // The sizes must match before the loop indexes b by the positions of a. A failed ASSERT leaves
    // only this helper, so the caller goes on to its next case; what tells which case it was.
    ASSERT_EQ(a.size(), b.size()) << what;
    for (std::size_t i = 0; i < a.size(); ++i) EXPECT_NEAR(a[i], b[i], 1e-6) << what;
}
TEST_F(JoinPart, PointsAreSpacedAlongAChainWhoseSecondCurveRunsBackwards) {
    // The chain is 20 long with its corner at 10. The second line is drawn towards that corner,
    // against the chain.
    const tag_t chain[] = {line({0, 0, 0}, {10, 0, 0}), line({10, 10, 0}, {10, 0, 0})};
    const struct {
        const char* what;
        // The first two numbers are lengths left free at the start and the end, then come the mode
        // and its value. With {2, 3} the points lie between 2 and 17. Four points give three gaps
        // of 5. A distance of 6 stops at 14, since 20 is past 17. A minimum of 6 fits 2.5 times
        // into 15, so two gaps of 7.5 are used. {12, 9} leaves less than nothing, {12, 8} exactly
        // one place. The whole chain lies in one z plane, so planes across z give a single point.
        Spacing spacing;
        std::vector<double> expected;
    } cases[] = {
        {"four points", {2, 3, Number, 4}, {2, 7, 12, 17}},
        {"one point", {2, 3, Number, 1}, {2}},
        {"every six", {2, 3, Distance, 6}, {2, 8, 14}},
        {"as many as fit exactly", {2, 3, Distance, 5}, {2, 7, 12, 17}},
        {"never closer than six", {2, 3, MinimumDistance, 6}, {2, 9.5, 17}},
        {"one in the middle, where two would be closer", {2, 3, MinimumDistance, 60}, {9.5}},
        {"no distance: both ends, and no endless loop", {2, 3, Distance, 0}, {2, 17}},
        {"nothing left between the ends", {12, 9, Number, 4}, {}},
        {"room for one only", {12, 8, Number, 4}, {12}},
        {"room for one, and no distance", {12, 8, Distance, 0}, {12}},
        {"four planes in one place", {5, 0, Number, 4, ParallelZPlane}, {5}},
    };
    for (const auto& c : cases) expect_same(along(chain, c.spacing), c.expected, c.what);
    const Layout l = CalculateWeldPointCoordinates(chain, {2, 3, Number, 4});
    // The last point, at 17, is on the backward line. Its direction follows the chain, up y, and
    // not the line's own sense.
    EXPECT_EQ(l.directions.back(), (Vector3{0, 1, 0}));
    // A negative margin places points off the chain: steps of 6 from -7 give -7 and -1, both
    // before the start. This has to throw and not return points.
    for (const Spacing& beyond : {Spacing{-7, 3, Distance, 6}, {2, -7, Number, 4}})
        EXPECT_THROW(CalculateWeldPointCoordinates(chain, beyond), KYR::Error::Exception) << "two points at one end";

    const tag_t circle[] = {arc({}, 10, 0, 360)};
    // The way round is 20 pi. Its end is also its start, so four points make four gaps of 5 pi; an
    // open chain of that length would have three gaps.
    expect_same(along(circle, {0, 0, Number, 4}), {0, 5 * pi, 10 * pi, 15 * pi},
                "a closed chain does not repeat its start");
    // 5 pi fits four times exactly, and a fifth point would fall on the first again.
    EXPECT_EQ(CalculateWeldPointCoordinates(circle, {0, 0, Distance, 5 * pi}).points.size(), 4u);
}
TEST_F(JoinPart, PlanesAcrossAnAxisSpaceAlongThatAxis) {
    // 100 across and 75 up, so 125 long.
    const tag_t slanted[] = {line({100, 0, 0}, {0, 75, 0})};
    const auto points = CalculateWeldPointCoordinates(slanted, {12.5, 0, Distance, 30, ParallelXPlane}).points;
    ASSERT_EQ(points.size(), 4u);
    // The margin is measured along the line: 12.5 of 125 is a tenth, which gives x = 90 and y =
    // 7.5. The spacing is measured along x: each step of 30 there is 22.5 in y and 37.5 on the
    // line. The fourth point falls on the line's end at x = 0.
    for (int i = 0; i < 4; ++i) expect_at(points[i], {90. - 30 * i, 7.5 + 22.5 * i, 0}, 1e-6);
}

// ---- centre lines -----------------------------------------------------------------------------------------------

TEST_F(JoinPart, TheCentreLineLiesMidwayWhateverTheSenses) {
    const tag_t a[] = {line({0, 0, 0}, {100, 0, 0})}, same[] = {line({0, 20, 0}, {100, 20, 0})};
    // The same side as before, but reversed and in two pieces; the result must still be one curve
    // that runs the way of the first side.
    const tag_t opposite[] = {line({100, 20, 0}, {50, 20, 0}), line({50, 20, 0}, {0, 20, 0})};
    for (tag_span b : {tag_span(same), tag_span(opposite)}) {
        const tag_t c = CreateCenterLine(a, b, {});
        EXPECT_EQ(RM_ask_entity_type(c), 3);
        expect_at(SWEEP_ask_ky_endpoints(c).start, {0, 10, 0}, 1e-6);
        expect_at(SWEEP_ask_ky_endpoints(c).end, {100, 10, 0}, 1e-6);
    }
    // The outer circle starts a quarter turn later than the inner, so points paired by their place
    // from the start would not face each other. The middle radius is (10 + 20) / 2.
    const tag_t inner[] = {arc({}, 10, 0, 360)}, outer[] = {arc({}, 20, 90, 450)};
    const ArcData between = ES_ask_data_of_arc(CreateCenterLine(inner, outer, {}));
    EXPECT_NEAR(between.radius, 15, 1e-6);
    expect_at(between.centre, {}, 1e-6);
}

TEST_F(JoinPart, TheCentreLineIsAsLongAsItsSides) {
    for (double length = 100; length <= 250; ++length) {
        // The second side runs backwards here too, so the end is expected at x = length, where the
        // first side ends.
        const tag_t a[] = {line({0, 0, 0}, {length, 0, 0})}, b[] = {line({length, 20, 0}, {0, 20, 0})};
        const tag_t c = CreateCenterLine(a, b, {});
        EXPECT_NEAR(DIE_ADD_ask_arc_length(c), length, 1e-6);
        expect_at(SWEEP_ask_ky_endpoints(c).end, {length, 10, 0}, 1e-6);
    }
}
// The sides slant, and the ends are cut as they come: the middle is as far from one side as from the other, on both
// legs where there are two.
TEST_F(JoinPart, TheCentreLineOfATaperedStripIsEquallyFarFromBothSides) {
    const std::array<std::vector<Point3>, 2> strips[] = {
        {{{{0, 0, 0}, {203.7, 0, 0}}, {{11.3, 20.1, 0}, {181.9, 71.3, 0}}}},
        {{{{301.3, 0, 0}, {0, 0, 0}, {0, 217.9, 0}}, {{290.7, 31.9, 0}, {17.3, 20.9, 0}, {28.1, 203.3, 0}}}}};
    for (const auto& strip : strips) {
        std::array<tag_list, 2> sides;
        // Each point is joined to the one before it, so n points give a chain of n - 1 lines, in
        // order.
        for (const int k : {0, 1})
            for (std::size_t i = 1; i < strip[k].size(); ++i) sides[k].push_back(line(strip[k][i - 1], strip[k][i]));
        const CurveEvaluator middle(CreateCenterLine(sides[0], sides[1], {}));
        const std::array sides_of_it{CurveEvaluator(sides[0], 0.01), CurveEvaluator(sides[1], 0.01)};
        const bool turns = strip[0].size() > 2;
        for (const CurveSample& s : middle.sample({.max_step = 3})) {
            const double way = middle.length(middle.first(), s.parameter), rest = middle.length() - way;
            // Near a cut end the closest point of a side may be its end point, and near the corner
            // it may lie on the other leg. Equal distances are therefore asked for only from 30
            // inside the ends and 50 away from the corner.
            if (std::min(way, rest) < 30 || (turns && distance(s.point, strip[0][1]) < 50)) continue;
            EXPECT_NEAR(sides_of_it[0].closest(s.point).distance, sides_of_it[1].closest(s.point).distance, 1e-4);
        }
    }
}
// A strip 20 wide with legs of 300 and 200, measured outside.
TEST_F(JoinPart, TheCentreLineTurnsWhereTheStripDoes) {
    const auto corner = [](double x, double y, double radius) -> tag_list { // x, y: the corner
        // Without a radius the legs meet directly. With one, the arc goes between them; its own
        // sense is counterclockwise, from the upright leg to the level one, and so against the
        // chain.
        if (!radius) return {line({300, y, 0}, {x, y, 0}), line({x, y, 0}, {x, 200, 0})};
        return {line({300, y, 0}, {x + radius, y, 0}), arc({x + radius, y + radius, 0}, radius, 180, 270),
                line({x, y + radius, 0}, {x, 200, 0})};
    };
    const struct {
        // The middle runs 10 inside the outer sides, so its legs are 300 - 10 and 200 - 10.
        // Rounded, its radius is (23.7 + 3.7) / 2 = 13.7, and a quarter arc of pi / 2 radii
        // replaces two radii of straight line, about 5.9 less.
        double outer_radius, inner_radius, length;
    } cases[] = {
        {0, 0, 290 + 190}, {23.7, 3.7, 290 + 190 - (2 - pi / 2) * 13.7}, // round one centre
    };
    for (const auto& c : cases) {
        const tag_list outer = corner(0, 0, c.outer_radius), inner = corner(20, 20, c.inner_radius);
        for (const auto& [a, b] : {std::pair{outer, inner}, {inner, outer}}) {
            const tag_t middle = CreateCenterLine(a, b, {});
            EXPECT_NEAR(DIE_ADD_ask_arc_length(middle), c.length, 1e-4);
            const CurveEvaluator curve(middle);
            for (const CurveSample& s : curve.sample({.max_step = 3})) {
                // At a sharp corner the middle point (10, 10) is 10 from the outer sides but about
                // 14.1 from the inner corner (20, 20), so the distance of 10 holds only farther
                // along the legs.
                if (distance(s.point, {10, 10, 0}) <= 30) continue;
                for (const tag_list& side : {outer, inner})
                    EXPECT_NEAR(CurveEvaluator(side, 0.01).closest(s.point).distance, 10, 1e-4);
            }
        }
    }
}
TEST_F(JoinPart, TheCentreLineRunsRoundARectangularFrame) {
    const auto rectangle = [](double x0, double y0, double x1, double y1) -> tag_list {
        return {line({x0, y0, 0}, {x1, y0, 0}), line({x1, y0, 0}, {x1, y1, 0}), line({x1, y1, 0}, {x0, y1, 0}),
                line({x0, y1, 0}, {x0, y0, 0})};
    };
    const tag_list outer = rectangle(0, 0, 311, 187), inner = rectangle(20, 20, 291, 167);
    for (int first = 0; first < 4; ++first)
        for (const auto& [a, b] : {std::pair{outer, inner}, {inner, outer}}) {
            tag_list turned = b;
            // Starts the second frame at each of its corners in turn, so that the result can't
            // depend on both chains starting at matching corners.
            std::ranges::rotate(turned, turned.begin() + first);
            // The middle frame is 311 - 20 by 187 - 20, which gives a way round of 916.
            EXPECT_NEAR(DIE_ADD_ask_arc_length(CreateCenterLine(a, turned, {})), 2 * (291 + 167), 1e-4);
        }
}

// ---- offsets ----------------------------------------------------------------------------------------------------

static BV_ENTITY_t kernel(tag_t c) { return pxcutc(c); }
static BV_ENTITY_t sheet(tag_t a, tag_t b) {
    // The order of the two sections decides which way the sheet's normal points, and with it which
    // side counts as left in the offset tests.
    const BV_ENTITY_t sections[] = {kernel(a), kernel(b)};
    return LoftSheet(BV_list(std::begin(sections), std::end(sections)), false);
}
// A flat plate in z = 0, its normal up.
static BV_ENTITY_t plate(double x0, double y0, double x1, double y1) {
    return sheet(line({x0, y0, 0}, {x0, y1, 0}), line({x1, y0, 0}, {x1, y1, 0}));
}
// Offset curves come in metres, while the tests think in millimetres, so everything measured here
// is scaled by 1000.
struct OffsetLine {
    std::vector<OffsetCurve> curves;
    double length = 0, gap = 0; // mm; the widest gap between a curve and the next
    explicit OffsetLine(std::vector<OffsetCurve> c) : curves(std::move(c)) {
        for (std::size_t i = 0; i < curves.size(); ++i) {
            const CurveEvaluator here(curves[i].curve);
            length += here.length() * 1e3;
            // The first curve has no predecessor, so a single curve has a gap of 0. The way from
            // the last curve back to the first is not measured.
            if (i)
                gap = std::max(gap, distance(CurveEvaluator(curves[i - 1].curve).ends().end, here.ends().start) * 1e3);
        }
    }
    // Needs at least one curve. Tests that expect no offset ask the returned list itself.
    Point3 start() const { return CurveEvaluator(curves.front().curve).ends().start * 1e3; }
    Point3 end() const { return CurveEvaluator(curves.back().curve).ends().end * 1e3; }
    // The index of the edge each curve came from; a missing number shows that an edge was used up.
    std::vector<int> sources() const {
        std::vector<int> r;
        for (const OffsetCurve& c : curves) r.push_back(c.source);
        return r;
    }
};

TEST_F(JoinPart, OffsetsMeetAtCorners) {
    const BV_list face{plate(-50, -50, 150, 150)};
    const tag_t a = line({0, 0, 0}, {100, 0, 0}), b = line({100, 100, 0}, {100, 0, 0});
    const BV_list edges{kernel(a), kernel(b)};
    // Seen with the face normal towards you, a positive distance moves to the left of the chain.
    // Here that is into the corner, so each line of 100 loses 6; to the right each gains 6.
    const OffsetLine inner(OffsetEdgesInSheet(face, edges, 6e-3, false)),
        outer(OffsetEdgesInSheet(face, edges, -6e-3, false));
    EXPECT_NEAR(inner.length, 2 * 94, 1e-4);
    EXPECT_NEAR(outer.length, 2 * 106, 1e-4);
    EXPECT_LT(std::max(inner.gap, outer.gap), 1e-3);
    EXPECT_EQ(inner.sources(), (std::vector{0, 1}));
    EXPECT_EQ(outer.sources(), (std::vector{0, 1}));
    expect_at(inner.start(), {0, 6, 0}, 1e-5);
    expect_at(outer.end(), {106, 100, 0}, 1e-5);

    // A short edge in a corner is used up by its neighbours.
    const BV_list bevel{kernel(line({0, 0, 0}, {98, 0, 0})), kernel(line({98, 0, 0}, {100, 2, 0})),
                        kernel(line({100, 2, 0}, {100, 100, 0}))};
    // The bevel is about 2.83 long and turns by 45 degrees at both ends. Moving it by 6 would
    // shorten it by about 2.49 at each, more than it has, so its neighbours meet as at a sharp
    // corner.
    const OffsetLine cut(OffsetEdgesInSheet(face, bevel, 6e-3, false));
    EXPECT_EQ(cut.sources(), (std::vector{0, 2}));
    EXPECT_NEAR(cut.length, 2 * 94, 1e-4);
}
TEST_F(JoinPart, OffsetsOfArcsAreArcsUntilTheRadiusIsUsedUp) {
    const BV_list face{plate(-100, -100, 100, 100)};
    const BV_list hole{kernel(arc({}, 20, 0, 360))};
    // The circle runs counterclockwise, so left is inwards: 6 gives a radius of 14, and -6 gives
    // 26.
    for (double d : {6., -6.}) {
        const OffsetLine l(OffsetEdgesInSheet(face, hole, d * 1e-3, false));
        ASSERT_EQ(l.curves.size(), 1u);
        EXPECT_EQ(BV_ENTITY_ask_class(l.curves[0].curve), BV_CLASS::circle);
        EXPECT_NEAR(l.length, 2 * pi * (20 - d), 1e-4);
    }
    // 25 is more than the radius of 20, so nothing is left and the list is empty.
    EXPECT_TRUE(OffsetEdgesInSheet(face, hole, 25e-3, false).empty());
    // Line, bend of radius 5 and line: moved by 8, the lines meet in a corner and the bend is gone.
    const BV_list bent{kernel(line({0, 0, 0}, {45, 0, 0})), kernel(arc({45, 5, 0}, 5, -90, 0)),
                       kernel(line({50, 5, 0}, {50, 50, 0}))};
    const OffsetLine l(OffsetEdgesInSheet(face, bent, 8e-3, false));
    EXPECT_EQ(l.sources(), (std::vector{0, 2}));
    // The lines move to y = 8 and x = 42 and meet at (42, 8), which leaves 42 of each.
    EXPECT_NEAR(l.length, 42 + 42, 1e-3);
    EXPECT_LT(l.gap, 1e-3);
}
TEST_F(JoinPart, AnOffsetEndsWithItsFace) {
    const BV_list face{plate(0, 0, 100, 5)};
    const BV_list edge{kernel(line({20, 0, 0}, {60, 0, 0}))};
    const auto curves = [&](double mm) { return OffsetEdgesInSheet(face, edge, mm * 1e-3, false).size(); };
    EXPECT_EQ(curves(4), 1u);
    EXPECT_EQ(curves(5), 1u); // exactly on the border
    // An overshoot this small still counts as on the border, while 0.025 does not.
    EXPECT_EQ(curves(5.0001), 1u);
    EXPECT_EQ(curves(5.025), 0u);
    const OffsetLine extended(OffsetEdgesInSheet(face, edge, 4e-3, true));
    ASSERT_EQ(extended.curves.size(), 1u); // 20 to the left; to the right no farther than the edge is long
    EXPECT_NEAR(extended.length, 100, 1e-3);
}

// However little it is moved, and when it is not moved at all.
TEST_F(JoinPart, AnOffsetOfNextToNothingLiesOnTheChain) {
    const BV_list face{plate(0, 0, 100, 50)};
    // The chain is the plate's own border, with the plate on its left. Both ends are already on
    // the rim of the face, so extending must change nothing.
    const BV_list border{kernel(line({100, 0, 0}, {100, 50, 0})), kernel(line({100, 50, 0}, {0, 50, 0}))};
    const BV_list rim{kernel(arc({50, 25, 0}, 7.3, 0, 360))};
    for (const double mm : {0., 1e-3, 0.013})
        for (const bool extend : {false, true}) {
            SCOPED_TRACE(mm);
            const OffsetLine corner(OffsetEdgesInSheet(face, border, mm * 1e-3, extend));
            EXPECT_EQ(corner.sources(), (std::vector{0, 1}));
            // Each of the two lines loses the offset at the corner they share.
            EXPECT_NEAR(corner.length, 150 - 2 * mm, 1e-3);
            EXPECT_LT(corner.gap, 1e-3);
            expect_at(corner.start(), {100 - mm, 0, 0}, 1e-3);
            const OffsetLine round(OffsetEdgesInSheet(face, rim, mm * 1e-3, extend));
            // The tolerance covers the true shrinkage: at 0.013 the circle is about 0.08 shorter.
            EXPECT_NEAR(round.length, 2 * pi * 7.3, 0.1);
        }
}

TEST_F(JoinPart, OffsetsMeetAtACornerOnATube) {
    const BV_ENTITY_t tube = BV_BODY_create_solid_cyl({}, {0, 0, 1}, {-1, 0, 0}, 0.05, 0.1);
    // Lines are made in millimetres and the solid in metres, so 50 here is the radius 0.05 of the
    // tube.
    const tag_t up = line({50, 0, 10}, {50, 0, 50}), round = arc({0, 0, 50}, 50, 0, 60);
    for (double d : {6., -6.}) {
        const OffsetLine l(OffsetEdgesInSheet(GEN_BVTPAD_find_closest_face(tube, {0.05, 0, 0.05}),
                                              BV_list{kernel(up), kernel(round)}, d * 1e-3, false));
        EXPECT_LT(l.gap, 1e-3);
        EXPECT_NEAR(l.length, 40 + 50 * pi / 3 + 2 * d,
                    1e-3); // up the tube and round it, left is outside of the corner
    }
}

// A bent flange unrolls into a plane: 50 flat, a bend of 90 degrees with radius 3, 50 flat; each a face of its own.
TEST_F(JoinPart, OffsetsKeepTheirDistanceAlongBentFaces) {
    // The length of the bend, a quarter of a circle of radius 3: about 4.71.
    const double bend = 1.5 * pi;
    const auto strip = [&](const std::function<tag_t(double)>& at) { return sheet(at(100), at(0)); };
    const BV_list faces{strip([](double y) {
                            return line({0, y, 0}, {50, y, 0});
                        }),
                        strip([](double y) {
                            return ES_create_arc({{{0, 0, -1}, {1, 0, 0}, {0, -1, 0}}, {50, y, 3}, 3, 0, pi / 2});
                        }),
                        strip([](double y) {
                            return line({53, y, 3}, {53, y, 53});
                        })};
    // Along the bend's edge: 10 away is 10 - bend up the second flat.
    const OffsetLine over(OffsetEdgesInSheet(faces, BV_list{kernel(line({50, 90, 0}, {50, 10, 0}))}, 10e-3, false));
    ASSERT_EQ(over.curves.size(), 1u);
    // Of the 10, the bend takes 4.71, and the remaining 5.29 go up the second flat from z = 3,
    // although the edge itself lies on the first.
    expect_at(over.start(), {53, 90, 3 + 10 - bend}, 2e-3);
    // Round the bend, and a corner on each flat: 20 across, 20 over the bend, 20 back.
    const BV_list edges{kernel(line({40, 80, 0}, {40, 50, 0})), kernel(line({40, 50, 0}, {50, 50, 0})),
                        kernel(ES_create_arc({{{0, 0, -1}, {1, 0, 0}, {0, -1, 0}}, {50, 50, 3}, 3, 0, pi / 2})),
                        kernel(line({53, 50, 3}, {53, 50, 13})), kernel(line({53, 50, 13}, {53, 80, 13}))};
    // 10 on the first flat, the bend, and 10 on the second.
    const double across = 20 + bend;
    const OffsetLine outside(OffsetEdgesInSheet(faces, edges, -5e-3, false)),
        inside(OffsetEdgesInSheet(faces, edges, 5e-3, false));
    for (const OffsetLine* l : {&outside, &inside}) EXPECT_LT(l->gap, 2e-3);
    // Sorted, so that the check does not depend on which sign is the longer side.
    const double lengths[] = {std::min(outside.length, inside.length), std::max(outside.length, inside.length)};
    // The two outer legs of 30 lose 5 each at their corner, and the middle stretch loses 5 at both
    // ends; on the other side the same amounts are added.
    EXPECT_NEAR(lengths[0], 60 - 10 + across - 10, 5e-3);
    EXPECT_NEAR(lengths[1], 60 + 10 + across + 10, 5e-3);
}

// ---- smaller services -------------------------------------------------------------------------------------------

TEST_F(JoinPart, ACurveIsSplitAtAPoint) {
    const tag_t c = line({0, 0, 0}, {100, 0, 0});
    // The point is 1 beside the line, far more than 0.0254, and still splits it at its foot, x =
    // 30. The second argument decides when a point counts as being at an end, as 0.01 does below.
    const Split inside = SplitCurveAtPoint({30, 1, 0}, 0.0254, c);
    EXPECT_EQ(inside.where, Split::inside);
    EXPECT_NEAR(DIE_ADD_ask_arc_length(inside.before), 30, 1e-9);
    EXPECT_NEAR(DIE_ADD_ask_arc_length(inside.after), 70, 1e-9);
    EXPECT_EQ(SplitCurveAtPoint({0.01, 0, 0}, 0.0254, c).where, Split::at_start);
    // Beyond the end there is nothing to follow, so after is the null tag.
    EXPECT_EQ(SplitCurveAtPoint({200, 0, 0}, 0.0254, c).after, 0u);
}
TEST_F(JoinPart, ACurveMeetsABodyNearAPoint) {
    const BV_ENTITY_t block = BV_BODY_create_solid_block({}, {0, 0, 1}, {1, 0, 0}, 0.1, 0.1, 0.1);
    // The curve is given in millimetres, but near and the answer are in metres. Where a curve
    // passes through the block, near chooses between entry and exit.
    const auto meet = [&](tag_t c, const Point3& near) { return IntersectCurveBody(kernel(c), block, near); };
    const tag_t through = line({-100, 0, 50}, {100, 0, 50});
    expect_at(*meet(through, {-1, 0, 0}), {-0.05, 0, 0.05});
    expect_at(*meet(through, {1, 0, 0}), {0.05, 0, 0.05});
    expect_at(*meet(line({-100, 0, 50}, {-50, 0, 50}), {}), {-0.05, 0, 0.05}); // ends on the face
    // The arc starts inside the block and leaves through x = -50 at its top, 20 along y.
    expect_at(*meet(arc({-50, 0, 50}, 20, 0, 180), {}), {-0.05, 0.02, 0.05}, 1e-7);
    // The line stops 1 mm short of the face, and it is not lengthened to reach it.
    EXPECT_FALSE(meet(line({-100, 0, 50}, {-51, 0, 50}), {}));
}
TEST_F(JoinPart, OfMixedObjectsTheNearestAnswersWithItsNormal) {
    const tag_t body =
        KYR::BREF::create(part, BV_BODY_create_solid_block({}, {0, 0, 1}, {1, 0, 0}, 0.1, 0.1, 0.1)).ask_tag();
    const tag_t c = line({0, 0, 130}, {10, 0, 130}), p = ES_create_point({0, 0, 190});
    const tag_t all[] = {c, body, p};
    // The block's top is at z = 100 and the line at 130. From 110 the top is nearer, 10 against
    // 20; from 140 the line is, 10 against 40.
    const auto low = RangeArrayOccurrences({5, 0, 110}, all), high = RangeArrayOccurrences({5, 0, 140}, all);
    EXPECT_EQ(low->entity, body);
    EXPECT_EQ(low->normal, (Vector3{0, 0, 1}));
    EXPECT_EQ(high->entity, c);
    EXPECT_NEAR(high->distance, 10, 1e-9);
    // The last argument limits the reach: the nearest object is 10 away, so 9 finds none.
    EXPECT_FALSE(RangeArrayOccurrences({5, 0, 110}, all, 9));
    EXPECT_EQ(CalculateMinDistOfObjects({0, 0, 180}, all).index, 2);
    // Measured to centres: the block's is at z = 50, only 10 away.
    EXPECT_EQ(CalculateMinDistOfCenterPoints({0, 0, 60}, all).index, 1);
}
