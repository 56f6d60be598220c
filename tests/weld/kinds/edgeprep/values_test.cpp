// Entering the values of joints: what is checked, what is merged, and what is drawn.
#include "host/weld/weldsym.h"
#include "shop.h"
#include "weld/kinds/edgeprep/faults.h"
#include "weld/kinds/joint/faults.h"

using namespace structure;
using Weld::Bevels::Apply;
using Weld::Bevels::Option;

// Enters bevel and fillet values through the values builder, then checks what the joints keep,
// what spreads from one joint to another and which sketch lines result. Joints are read back with
// stored, which asks the segment itself and not the builder, so values that were set but not
// committed do not show. The sketch is also tested by itself, from plain numbers without a joint.
static SegmentValues stored(const FEATURE_RECORD* f, std::size_t segment = 0) {
    return Yard::joint(f).GetJoints().at(segment)->ReadEdgePrepValues();
}

TEST_F(Shop, DepthsMustAddUpToThePlates) {
    const Butt p;
    const FEATURE_RECORD* f = join({p.left, p.right});
    // nine leaves 1 mm of the 10 mm plates uncovered; steep fills them, so only its angle can be
    // refused.
    const Steps nine{{Position::Upper, 9, 30}}, steep{{Position::Upper, 10, 89.5}};
    EXPECT_EQ(code_of([&] { enter(f, nine, v_bevel); }), Fault::first_depths_wrong);
    EXPECT_EQ(code_of([&] { enter(f, v_bevel, nine); }), Fault::second_depths_wrong);
    EXPECT_EQ(code_of([&] { enter(f, steep, v_bevel); }), Fault::bad_bevel_step);
    // The second call had a valid first side, yet a refused commit does not store even that.
    EXPECT_TRUE(stored(f)[Side::First].empty());
}

TEST_F(Shop, OnlyChangedValuesGoToJointsOfOtherThicknesses) {
    const Butt a, b(12, 500);
    const FEATURE_RECORD *thin = join({a.left, a.right}), *thick = join({b.left, b.right});
    // Fills 12 mm as 3 + 9, with Middle first to show that merging keeps a joint's own order.
    const Steps other_order{{Position::Middle, 3, 0}, {Position::Upper, 9, 25}};
    enter(thin, v_bevel, v_bevel, 2);
    enter(thick, other_order, other_order, 3);

    EdgePrepValuesBuilder& values = values_of({thin->ask_tag(), thick->ask_tag()});
    EXPECT_TRUE(values.IsObjectSelected(curves(thick)[0]));
    EXPECT_FALSE(values.IsObjectSelected(a.left));
    EXPECT_EQ(values.GetRootOpening(), 2);
    values.SetValuesApplyOption(Apply::ToChangedValuesOnly);
    // Depth 8 is what was read from thin, so only the angle counts as changed. The thick joint
    // keeps its depth of 9; taking the 8 as well would give 3 + 8 = 11 and no longer fill 12 mm.
    set_steps(*values.GetJointExitBuilder(), Side::First, {{Position::Upper, 8, 40}});
    values.Commit();
    EXPECT_EQ(stored(thin)[Side::First], (Steps{{Position::Upper, 8, 40}, {Position::Middle, 2, 0}}));
    EXPECT_EQ(stored(thick)[Side::First], (Steps{{Position::Middle, 3, 0}, {Position::Upper, 9, 40}}));
    EXPECT_EQ(stored(thick)[Side::Second], other_order);
    EXPECT_EQ(stored(thick).root_opening, 3);

    // The opening now differs from the 2 that was read, so this second commit carries it to the
    // thick joint, which had kept its 3.
    values.GetJointExitBuilder()->SetRootOpening(1);
    values.Commit();
    EXPECT_EQ(stored(thick).root_opening, 1);
}

TEST_F(Shop, OneSegmentIsEditedAloneAndThroatsReplaceLegs) {
    const Frame p;
    JointBuilder& b = shown({p.base, p.web});
    b.SetNumberSegments(2);
    split(b, SplitType::EqualSegments);
    const FEATURE_RECORD* f = commit(b).at(0);
    enter(f, k_bevel, {});
    // The first pass stores legs 4 and 6; the second passes them again with a throat of 5, and
    // only the throat is kept.
    for (const FilletLengths sizes : {FilletLengths{0, 4, 6}, {5, 4, 6}}) {
        EdgePrepValuesBuilder& values = values_of({curves(f)[1]});
        values.GetJointExitBuilder()->SetFilletLengths(sizes);
        values.Commit();
        values.Destroy();
    }
    EXPECT_EQ(stored(f, 1).mold, FilletLengths{5});
    EXPECT_FALSE(stored(f, 0).HasFillets());
    EXPECT_EQ(stored(f, 0)[Side::First], k_bevel);
    EXPECT_NEAR(number(curves(f)[1], "Estimated Volume"), 5000, 1e-6);
}

TEST_F(Shop, TheSketchNumbersItsBevelLinesAndGoesWithTheBuilder) {
    const Butt p;
    const FEATURE_RECORD* f = join({p.left, p.right});
    enter(f, v_bevel, v_bevel, 2);
    const std::size_t before = leftovers();
    EdgePrepValuesBuilder& values = values_of({f->ask_tag()});
    // Looks up the lines on each call, so it also serves after RecreateCurves.
    const auto lengths_of = [&](std::initializer_list<int> numbers) {
        tag_list lines;
        for (const int n : numbers) lines.push_back(values.GetSegmentFromIndex(n));
        return lengths(lines);
    };
    EXPECT_EQ(values.GetCurves().size(), 12u);
    // Negative numbers are lines of the second side. A step 8 deep at 30° is drawn 8 / cos 30° =
    // 9.2376 long, the square one just 2.
    EXPECT_EQ(lengths_of({4, 3, -4, -3}), (Numbers{9.2376, 2, 9.2376, 2}));
    // Half the root opening of 2 puts this side at x = 1.
    EXPECT_EQ(SWEEP_extract_end_pts(values.GetSegmentFromIndex(-3))[0], (Point3{1, 10, 0}));
    EXPECT_FALSE(values.GetSegmentFromIndex(5));

    const tag_t outline = values.GetCurves()[0];
    set_steps(*values.GetJointExitBuilder(), Side::Second, {{Position::Upper, 8, 0}});
    values.RecreateCurves();
    EXPECT_EQ(lengths_of({4, -4}), (Numbers{9.2376, 8}));
    // The outline keeps its tag through the redraw.
    EXPECT_EQ(values.GetCurves()[0], outline);

    const auto [path, reversed] = values.CreatePathCurvesForLeaveLoose();
    EXPECT_LT(distance(SWEEP_extract_end_pts(path)[0], SWEEP_extract_end_pts(reversed)[1]), 1e-9);
    // The initialisers run from left to right, so the second call is the one that replaces the
    // first symbol.
    const tag_t replaced = Weld::Utils::CreatePmiSymbol(values), symbol = Weld::Utils::CreatePmiSymbol(values);
    EXPECT_FALSE(OM::find(replaced));
    EXPECT_EQ(TextOf(OM::find_as<Annot::Weld>(symbol)->Ask().anchor, "ID"), "J_0");
    values.Destroy();
    UPDATE_do_update();
    EXPECT_FALSE(OM::find(symbol));
    EXPECT_EQ(leftovers(), before);
}

TEST(BevelSketch, ShowsFilletsFirstAndTellsOfThoseThatDoNotFit) {
    using Weld::Bevels::CreateEdgePrepCurves;
    const auto lap = CreateEdgePrepCurves({Type::Lap, {.mold = {0, 12, 5}}, false, 10, 8, 0.0254});
    EXPECT_EQ(lap.messages, (Texts{"Leg Length L1 is greater than secondary thickness",
                                   "Leg Length L1 is greater than primary thickness"}));
    ASSERT_EQ(lap.lines.size(), 9u);
    EXPECT_EQ(lap.lines[0].from, (Point2{-24, 8}));
    EXPECT_EQ(lap.lines[0].to, (Point2{-12, 13}));

    const auto tee = CreateEdgePrepCurves({Type::Fillet, {{k_bevel, {}}, {0, 4, 6}, {}, 0, 90}, false, 12, 10, 0.0254});
    ASSERT_EQ(tee.lines.size(), 11u);
    EXPECT_EQ(tee.lines[0].from, (Point2{0, -11}));
    EXPECT_EQ(tee.lines[0].to, (Point2{-4, -5}));
    EXPECT_EQ(tee.lines[4].segment, 2);
}

TEST_F(Shop, TheSiteComputesValuesForAJointOrAnItemAndTheUserOverridesThem) {
    const Butt p;
    JointBuilder& b = shown({p.left, p.right});
    const Handler site = on_change([](JointExitBuilder& exit) {
        for (const Side side : {Side::First, Side::Second})
            set_steps(exit, side, {{Position::Upper, exit.GetPrimaryThickness(), 20}});
        exit.SetCallbackMessage("by rule 7");
    });
    auto& item = *b.ActiveItems()[0];
    EdgePrepValuesBuilder& of_item = *WeldJA::ReadEdgePrepValues(item);
    EXPECT_EQ(item.GetCallbackMessage(), "by rule 7");
    EXPECT_EQ(of_item.GetValuesOption(), Option::Computed);
    of_item.SetValuesOption(Option::Entered);
    // The depth fills the plate, so the angle causes the fault; the same builder then saves once
    // the angle is 35.
    set_steps(*of_item.GetJointExitBuilder(), Side::Second, {{Position::Upper, 10, -92}});
    EXPECT_EQ(code_of([&] { WeldJA::SaveEdgePrepValues(item, of_item); }), Fault::bad_bevel_step);
    set_steps(*of_item.GetJointExitBuilder(), Side::Second, {{Position::Upper, 10, 35}});
    WeldJA::SaveEdgePrepValues(item, of_item);
    of_item.Destroy();
    FEATURE_RECORD* f = commit(b).at(0);
    // The joint takes over the item's values: the computed 20 on the first side and the entered 35
    // on the second.
    EXPECT_EQ(stored(f).sides, (std::array{Steps{{Position::Upper, 10, 20}}, Steps{{Position::Upper, 10, 35}}}));

    EdgePrepValuesBuilder& values = values_of({f->ask_tag()});
    values.ReadComputedValues();
    // The rule gives a depth of 10 again, as stored; only the angle moves, from 35 back to 20.
    EXPECT_FALSE(values.IsValueChanged(Side::Second, Position::Upper).depth);
    EXPECT_EQ(WeldJA::SaveEdgePrepValues(builder(f), values), 0);
    EXPECT_EQ(stored(f).AskStep(Side::Second, Position::Upper).angle, 20);
    // A plate's feature is no joint, and here the fault comes back as the return value.
    EXPECT_EQ(values.ReadEdgePrepValues(MOD_UI_ask_frec_of_disp_entity(p.left)->ask_tag()), Fault::no_joint_curve);
}
