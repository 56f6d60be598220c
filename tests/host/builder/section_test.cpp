// Loops of picked curves, edges and points, and places along them.
#include "host/builder/on_path_dim.h"
#include "host/kernel/topology.h"
#include "host/om/undo.h"
#include "host/part/body.h"
#include "tests/host/geometry/fixture.h"

using namespace test;

// These tests put curves, edges and points into a section and check the loops it makes of them.
// The tags go in through one rule, AskLoops() gives back the groups with their order and
// direction, and splitting, reversing and measuring are checked against those groups. The last
// test puts three dimension builders on one path and one expression, so a value written through
// one of them is what the others read next.
class Section : public InPart {
  protected:
    static tag_list square(double x, double y, double size) { // counter-clockwise from the lower left corner
        const Point3 p[] = {{x, y, 0}, {x + size, y, 0}, {x + size, y + size, 0}, {x, y + size, 0}};
        return {line(p[0], p[1]), line(p[1], p[2]), line(p[2], p[3]), line(p[3], p[0])};
    }
    // The tags go in as a single rule, so their order in the list is the order of picking that the
    // tests rely on.
    SC_section* section(const tag_list& curves) const {
        SC_section* s = KYR::SC_sectionFactory::object(part);
        s->AddRule(SC_curve_rule(curves));
        return s;
    }
    // Leaves out the direction flag, so comparing these lists proves the order of the curves but
    // not which way they are run.
    static tag_list objects(const SC_loop& l) {
        tag_list out;
        for (const auto& c : l.AskCurves()) out.push_back(c.object);
        return out;
    }
};

TEST_F(Section, ShuffledCurvesHangTogetherAsLoopsInTheOrderOfPicking) {
    const tag_list a = square(0, 0, 10), b = square(100, 0, 20);
    // Both lines end at x = 60, so one of them has to be run backwards to make a chain. l2 is
    // picked first and keeps its direction from 70 to 60; l1 then runs from 60 to 50.
    const tag_t l1 = line({50, 0, 0}, {60, 0, 0}), l2 = line({70, 0, 0}, {60, 0, 0});
    SC_section* s = section({b[2], a[1], b[0], l2, a[3], a[0], b[1], l1, a[2], b[3]});

    const SC_loops loops = s->AskLoops();
    ASSERT_EQ(loops.all.size(), 3u);
    ASSERT_EQ(loops.open.size(), 1u);
    ASSERT_EQ(loops.closed.size(), 2u);
    // The first curve picked from a loop starts it, and the rest follow the chain, not the
    // picking. The loops themselves stand in the order of their first curves: b[2] was picked
    // first, a[1] second and l2 fourth.
    EXPECT_EQ(objects(loops.all[0]), (tag_list{b[2], b[3], b[0], b[1]}));
    EXPECT_EQ(objects(loops.all[1]), (tag_list{a[1], a[2], a[3], a[0]}));
    EXPECT_EQ(objects(loops.all[2]), (tag_list{l2, l1}));
    EXPECT_EQ(loops.open[0].AskCurves()[1], (SC_loop::Curve{l1, true}));
    // l1 was drawn towards +x but is run backwards, so the chain leaves it towards -x.
    EXPECT_EQ(loops.open[0].AskStartAndEndDirections().end, (Vector3{-1, 0, 0}));
    EXPECT_FALSE(OCF_section_is_closed(*s));

    const auto parts = s->SplitByLoop();
    ASSERT_EQ(parts.size(), 3u);
    // The section itself becomes the first part and keeps loop 0. The loops to compare with were
    // therefore taken before the split.
    EXPECT_EQ(parts[0], s);
    for (std::size_t i = 0; i < 3; ++i) {
        const SC_loops one = parts[i]->AskLoops();
        ASSERT_EQ(one.all.size(), 1u);
        EXPECT_EQ(one.all[0].AskCurves(), loops.all[i].AskCurves());
    }
}

TEST_F(Section, AReversedLoopRunsBackwardsFromTheSameCurve) {
    const tag_list q = square(0, 0, 10);
    const tag_t half1 = arc({50, 0, 0}, 5, 0, 180), half2 = arc({50, 0, 0}, 5, 180, 360);
    SC_section* s = section({q[0], q[1], q[2], q[3], half1, half2});
    s->ReverseLoop(0);
    s->ReverseLoop(1);
    const auto loops = s->AskLoops().all;
    // The starting curve stays in front and the rest turn round. q[0] was drawn from x = 0 to 10,
    // so reversed it starts towards -x.
    EXPECT_EQ(objects(loops[0]), (tag_list{q[0], q[3], q[2], q[1]}));
    EXPECT_EQ(loops[0].AskStartAndEndDirections().start, (Vector3{-1, 0, 0}));
    // From the end of the first half circle, clockwise.
    expect_at(loops[1].AskCourse().ends().start, {45, 0, 0});
    // The circle of radius 5 is 10π long, so 5π/2 is a quarter of it. Clockwise from (45, 0) that
    // leads to (50, 5); counter-clockwise it would be (50, -5).
    expect_at(loops[1].AskCourse().at(loops[1].AskCourse().parameter_at(5 * M_PI / 2)).point, {50, 5, 0}, 1e-7);
    s->ReverseLoop(0);
    EXPECT_EQ(objects(s->AskLoops().all[0]), q);
    // There are two loops, so 2 is the first index out of range.
    EXPECT_THROW(s->ReverseLoop(2), KYR::Error::Exception);
}

TEST_F(Section, PointsStayApartInTheirOrder) {
    // The points are only 0.00001 apart and still must not be merged into one.
    const tag_t a = ES_create_point({1, 2, 3}), b = ES_create_point({1, 2, 3.00001}), l = line({0, 0, 0}, {5, 0, 0});
    SC_section* s = section({b, l, a});
    const SC_loops loops = s->AskLoops();
    ASSERT_EQ(loops.all.size(), 3u);
    EXPECT_EQ(objects(loops.all[0]), tag_list{b});
    EXPECT_EQ(objects(loops.all[2]), tag_list{a});
    // The one open loop is the line. Points are listed in all, but count neither as open nor as
    // closed.
    EXPECT_EQ(loops.open.size(), 1u);
    EXPECT_TRUE(loops.closed.empty());
    // The line is 1 away from the first place and the points more than 3, so the foot on the line
    // wins. At the second place the line is about 3.6 away and point a is 1 away.
    expect_at(OCF_section_curve_close_to_pt(*s, {2, 1, 0}), {2, 0, 0});
    expect_at(OCF_section_curve_close_to_pt(*s, {2, 2, 3}), {1, 2, 3});
}

TEST_F(Section, APlaceOnAPathIsMeasuredFromItsEndOfThePath) {
    auto* value = EXP_create_sys_exp_with_units_all_errors("12", KYR::Unit::length);
    // An angle of 30 + 40, picked against its running direction.
    SC_section* path = section({line({30, 0, 0}, {0, 0, 0}), line({30, 40, 0}, {30, 0, 0})});
    const auto at = [](const OnPathDimBuilder* d) { return d->AskLocation().value(); };

    // All three builders share the expression. The path runs from (30, 40) down to (30, 0) and on
    // to (0, 0), 70 long in all. 12 from the start is (30, 28), 12 from the end is (12, 0), and 12
    // percent is 8.4.
    auto* start = KYR::OnPathDimBuilderFactory::New(value, path->ask_tag());
    auto* end = KYR::OnPathDimBuilderFactory::New(value, path->ask_tag(), true);
    auto* percent = KYR::OnPathDimBuilderFactory::Parameter(value, path->ask_tag());
    expect_at(at(start).point, {30, 28, 0});
    EXPECT_EQ(at(start).tangent, (Vector3{0, -1, 0}));
    expect_at(at(end).point, {12, 0, 0});
    // Measured from the end, the tangent points back into the path, against its running direction.
    EXPECT_EQ(at(end).tangent, (Vector3{1, 0, 0}));
    EXPECT_NEAR(percent->AskValue(), 8.4, 1e-9);

    // The nearest place on the path is (20, 0), which is 40 + 10 = 50 from the start. The builder
    // knows this at once, but the expression keeps 12 until Update() writes it.
    start->SetPoint(ES_create_point({20, 1, 0}));
    EXPECT_NEAR(start->AskValue(), 50, 1e-9);
    EXPECT_EQ(value->ask_value(), 12);
    start->Update();
    EXPECT_NEAR(value->ask_value(), 50, 1e-9);
    // end reads the same expression, now 50, which still lies on the path of 70; 70.1 is beyond
    // it.
    EXPECT_TRUE(end->IsValid());
    EXP_edit_exp(*value, "70.1");
    EXPECT_FALSE(end->IsValid());
    path->Clear();
    EXPECT_FALSE(end->AskLocation());
}
