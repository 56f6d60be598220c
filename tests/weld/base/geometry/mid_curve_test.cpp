// Curves between two others.
#include "host/geometry/make_curve.h"
#include "tests/toys/features.h"
#include "weld/base/geometry/mid_curve.h"
#include "weld/base/geometry/owned.h"

using namespace KYR;

namespace {
// Makes pairs of lines, circles or point lists and checks the curve at a given fraction of the way
// from the first to the second. between() wraps each curve in a section of its own, creates the
// mid curve by arc length and returns an evaluator, through which the tests measure ends and
// distances in millimetres.
struct MidCurve : toy::PartTest {
    static tag_t line(const Point3& a, const Point3& b) { return DIE_PUNCH__create_spline(std::array{a, b}); }
    static tag_t circle(double radius, double x = 0) {
        return kfp_bv_edge(Weld::Owned(BV_CIRCLE_create({x * toy::mm, 0, 0}, {0, 0, 1}, {1, 0, 0}, radius * toy::mm)));
    }
    CurveEvaluator between(tag_t a, tag_t b, double fraction) const {
        const std::array sections{SC_sectionFactory::object(part), SC_sectionFactory::object(part)};
        // A zero tag adds no rule and leaves its section empty, which is the case that has to
        // throw below.
        for (const int i : {0, 1})
            if (const tag_t curve = i ? b : a) sections[i]->AddRule(SC_curve_rule({&curve, 1}));
        return CurveEvaluator(WELDPT_create_mid_curve(Join::ArcLength, *sections[0], *sections[1], fraction, 0.0254));
    }
};

TEST_F(MidCurve, LiesAtItsFractionFromTheFirstWhicheverWayTheyRun) {
    // The second line runs against the first. The result lies at 0.25 · 8 = 2 and keeps the
    // direction of the first.
    const CurveEnds open = between(line({0, 0, 0}, {100, 0, 0}), line({100, 8, 0}, {0, 8, 0}), 0.25).ends();
    EXPECT_LT(distance(open.start, {0, 2, 0}) + distance(open.end, {100, 2, 0}), 1e-9);

    const CurveEvaluator ring = between(circle(20), circle(10), 0.25);
    EXPECT_TRUE(ring.closed(1e-6));
    // The radius goes from 20 a quarter of the way to 10: 20 - 0.25 · 10 = 17.5.
    EXPECT_NEAR(ring.closest({}).distance, 17.5, 0.01);
    // On the far side the near border of the larger ring lies behind the smaller one, and is not the one beside it.
    EXPECT_LT(between(circle(10), circle(40, 25), 0.5).closest({37.5, 0, 0}).distance, 1e-6);
    // A ring may be paired with an open line: straight up, the way from 10 to 30 gives 10 + 0.25 ·
    // 20 = 15.
    EXPECT_NEAR(between(circle(10), line({-5, 30, 0}, {5, 30, 0}), 0.25).closest({}).distance, 15, 0.01);
    EXPECT_THROW(between(circle(10), 0, 0.5), Error::Exception);
}

TEST_F(MidCurve, ThroughPointsIsClosedWhenTheyAre) {
    const std::vector<Point3> inner{{1, 0, 0}, {0, 1, 0}, {-1, 0, 0}, {1, 0, 0}},
        outer{{3, 0, 0}, {0, 3, 0}, {-3, 0, 0}, {3, 0, 0}};
    const CurveEvaluator ring(WELDPT_create_mid_point_spline(inner, outer, 0.5, 0.01));
    EXPECT_TRUE(ring.closed(1e-9));
    // The second points, at y = 1 and y = 3, meet halfway at 2.
    EXPECT_LT(ring.closest({0, 2, 0}).distance, 1e-6);
    // A single point against four gives a zero tag and no exception.
    EXPECT_EQ(WELDPT_create_mid_point_spline(std::span(inner).first(1), outer, 0.5, 0.01), 0u);
}
} // namespace
