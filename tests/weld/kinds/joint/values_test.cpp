// The weld data of joints: what handlers and rules set, and the volumes that follow.
#include "host/system/files.h"
#include "weld/kinds/joint/faults.h"
#include "weld/kinds/joint/profile.h"
#include "weld/kinds/joint/site.h"
#include "yard.h"

using namespace structure;

// Both plates get the same bevel, 8 deep at 30 degrees over a land of 2, so 10 in all. With the
// root opening of 2 the area is 2 * 8 * 8 * tan 30 / 2 + 2 * 10 = 56.9504. SetEdgePrepValues names
// no side, so SetSide has to come first for each plate.
static void v_groove(JointExitBuilder& b) {
    b.SetRootOpening(2);
    for (const Side side : {Side::First, Side::Second}) {
        b.SetSide(side);
        b.SetEdgePrepValues(Position::Upper, 8, 30);
        b.SetEdgePrepValues(Position::Middle, 2, 0);
    }
}

// The first handler lives only in the inner block. The rebuild after that block therefore runs
// with nobody listening and must find the values still there. The two rounds differ only in
// whether the handler calls Commit, and both must give the same results.
TEST_F(Yard, WhatAHandlerSetsIsStoredWhetherOrNotItCommitsAndStaysWhenNobodyListens) {
    const Frame f;
    for (const bool commits : {false, true}) {
        std::vector<FEATURE_RECORD*> made;
        {
            const Handler site = on_change([&](JointExitBuilder& b) {
                b.GetWeldType() == Type::Groove ? v_groove(b) : b.SetBothFilletLengths({5});
                if (commits) b.Commit();
            });
            made = commit(shown({f.base, f.web, f.next}));
            rebuild(made[1]);
        }
        rebuild(made[0]);
        // Two fillets with legs of 5 have an area of 2 * 5 * 5 / 2 = 25, and 25 * 400 of length
        // gives 10000.
        EXPECT_NEAR(number(curves(made[0])[0], "Estimated Volume"), 10000, 1e-6);
        // The area from v_groove, 56.9504, times a length of 200.
        EXPECT_NEAR(number(made[1]->ask_tag(), "Estimated Volume"), 11390.08, 0.01);
        EXPECT_EQ(made[1]->GetParms()->ask_icon(), "detailed_weld_design");
        EXPECT_TRUE(made[0]->AskDiagnostics().empty());
        EXPECT_EQ(Joint::DoesJointContainFillets(curves(made[0])[0], *made[0]), 3);
        EXPECT_EQ(joint(made[1]).GetJoints()[0]->FindWeldParametersAttrValue(Side::Second),
                  "((RO,2),(T2,8),(A2,30),(T3,2),(A3,0))");

        // This handler does not commit either. It lives to the end of the round, so the next round
        // makes its joints without it.
        const Handler other = on_change([](JointExitBuilder& b) { b.SetFilletLengths({0, 4, 6}); });
        rebuild(made[0]);
        // Over the same length of 400 this is an area of 6, less than the 12.5 of a single fillet
        // of 5, so neither of the earlier fillets is still counted.
        EXPECT_NEAR(number(curves(made[0])[0], "Estimated Volume"), 2400, 1e-6);
        EXPECT_EQ(made[0]->AskDiagnostics().at(0).code, Fault::fillet_sizes_changed);
    }
}

// The one handler fails in two ways: on a fillet it throws after setting sizes, and on the other
// joint its own Commit refuses a step of 89.5 degrees. Both features must still be made.
TEST_F(Yard, AHandlerThatFailsOrSetsAnImpossibleStepStopsNoCommit) {
    const Frame f;
    const Handler site = on_change([](JointExitBuilder& b) {
        b.SetBothFilletLengths({5});
        if (b.GetWeldType() == Type::Fillet) throw std::runtime_error("no licence");
        b.SetEdgePrepValues(Position::Upper, 8, 89.5);
        EXPECT_EQ(code_of([&] { b.Commit(); }), Fault::bad_bevel_step);
    });
    const auto made = commit(shown({f.base, f.web, f.next}));
    // A volume of 0 shows that even the fillet sizes of 5, set before either failure, do not reach
    // the joint.
    for (const FEATURE_RECORD* one : made) EXPECT_EQ(number(one->ask_tag(), "Estimated Volume"), 0);
    EXPECT_EQ(made.at(1)->AskDiagnostics().at(0).code, Fault::bad_bevel_step);
}

// The first segment takes its values from the handler, the second has that turned off and gets its
// sizes by hand. Both are checked after an edit that is committed while the handler still listens.
TEST_F(Yard, EnteredValuesAreNotTheHandlersAndEachSegmentHasItsOwn) {
    const Frame f;
    JointBuilder& b = shown({f.base, f.web});
    b.SetNumberSegments(2);
    split(b, SplitType::EqualSegments);
    // There is a second item only after the split, so this cannot move above it.
    b.ActiveItems()[1]->SetUseCallbackValues(false);
    const Handler site = on_change([](JointExitBuilder& exit) { exit.SetFilletLengths({3}); });
    FEATURE_RECORD* made = commit(b).at(0);
    // Opened on the curve of the second segment and not on the feature, so that the sizes go to
    // that segment alone.
    JointExitBuilder& exit = *WeldJA::JointExitBuilderFactory::Create(nullptr, curves(made)[1]);
    exit.SetOppositeFilletLengths({4});
    exit.Commit();
    exit.Destroy();
    // Opens the feature again and commits it unchanged, which gives the handler another chance to
    // overwrite the entered sizes.
    commit(builder(made));
    // Each segment is 200 long, half of 400. The handler's 3 gives 3 * 3 / 2 * 200 = 900 and the
    // entered 4 gives 4 * 4 / 2 * 200 = 1600. Had the handler also reached the second segment, its
    // fillet of 3 would show in that volume.
    EXPECT_NEAR(number(curves(made)[0], "Estimated Volume"), 900, 1e-6);
    EXPECT_NEAR(number(curves(made)[1], "Estimated Volume"), 1600, 1e-6);
    EXPECT_EQ(joint(made).GetJoints()[1]->ask_icon(), "weld_attributes_override");
}

// A step of depth d at angle a takes d * d * tan a / 2, and the root opening adds its width over
// the whole thickness. The first case is 10 * 10 / 2 + 3 * 10 = 80, and the K is 4 * 4 / 2 + 6 * 6
// / 2 = 26, its land taking nothing. A web leaning at 60 degrees leaves the same triangle at a
// square end: 10 * 10 * tan 30 / 2.
TEST(JointProfile, TheAreaIsWhatTheBevelsTakeFromThePlates) {
    using enum Position;
    const double t30 = std::tan(30 * degrees);
    // In the corner case the lower step of the second plate adds nothing: 50 + 10 for the first
    // plate and the opening, 8 for the upper step. Beside the overhang, the chamfer of 4 first
    // makes up the 3 by which the step stands out, and only its last 1 counts: 1 * 1 / 2. At 89
    // degrees the width stops at 2 * 10 = 20, which leaves 20 * 10 less the corner 20 * 20 * tan 1
    // / 2.
    const struct {
        const char* name;
        Type type;
        SegmentValues values;
        double area;
    } cases[] = {
        {"one plate bevelled takes the whole opening",
         Type::Groove,
         {.sides = {{{{Upper, 10, 45}}, {}}}, .root_opening = 3},
         80},
        {"K",
         Type::Fillet,
         {.sides = {{{{Upper, 4, 45}, {Middle, 2, 0}, {Lower, 6, 45}}, {}}}, .angle_between = 90},
         26},
        {"square end of a leaning web",
         Type::Fillet,
         {.sides = {{{{Lower, 10, 0}}, {}}}, .angle_between = 60},
         50 * t30},
        {"the same from its long point",
         Type::Fillet,
         {.sides = {{{{Lower, 10, 0}}, {}}}, .angle_between = 60, .long_point = true},
         50 * t30},
        {"set back to clear the base",
         Type::Fillet,
         {.sides = {{{{Upper, 10, 0}}, {}}}, .angle_between = 60},
         50 * t30},
        {"corner, square below",
         Type::Corner,
         {.sides = {{{{Upper, 10, 45}}, {{Upper, 4, 45}, {Lower, 6, 45}}}}, .root_opening = 1},
         60 + 8},
        {"a taper down to the thinner plate takes no weld", // 2 * 8 * 8 * tan 30 / 2, and the opening
         Type::Groove,
         {.sides = {{{{UpperChamfer, 15, 76}, {Upper, 8, 30}, {Middle, 2, 0}}, {{Upper, 8, 30}, {Middle, 2, 0}}}},
          .root_opening = 2},
         64 * t30 + 20},
        {"the same below, beside a bevel in two steps", // that go on in one line
         Type::Groove,
         {.sides = {{{{UpperChamfer, 3, 45}, {Upper, 5, 45}, {Middle, 2, 0}, {LowerChamfer, 6, 75}},
                     {{UpperChamfer, 3, 45}, {Upper, 5, 45}, {Middle, 2, 0}}}}},
         64},
        {"a land stays whole beside a step that overhangs",
         Type::Groove,
         {.sides = {{{{Middle, 5, 0}, {Lower, 3, -45}, {LowerChamfer, 4, 45}}, {}}}},
         0.5},
        {"no deeper than twice the plate",
         Type::Groove,
         {.sides = {{{{Upper, 10, 89}}, {}}}},
         200 - 200 * std::tan(degrees)},
    };
    // The bevels are asked for with the weld type, as the same steps can be read differently in a
    // groove, a fillet or a corner.
    for (const auto& c : cases) {
        const std::array bevels{c.values.AskBevel(Side::First, c.type), c.values.AskBevel(Side::Second, c.type)};
        EXPECT_NEAR(WeldArea(c.type, bevels, c.values, 0.0254), c.area, 1e-9) << c.name;
    }
}

// The upper step leans 30 degrees, just what a web at 60 leaves to the upright, so a tiny change
// of angle can tip a comparison one way or the other. The result must not jump there, nor depend
// on the size of the unit.
TEST(JointProfile, TheAreaIsTheSameInMillimetresAndMetres) {
    using enum Position; // a leaning web whose upper step follows the other plate but for the rounding of the angle
    for (const double angle : {60., 60 + 1e-9, 60 - 1e-9}) {
        const auto area = [&](double unit) {
            const SegmentValues v{.sides = {{{{UpperChamfer, 1.33 * unit, 45},
                                              {Upper, 2.67 * unit, 30},
                                              {Middle, 4 * unit, 0},
                                              {Lower, 4 * unit, 20}},
                                             {}}},
                                  .angle_between = angle};
            const std::array bevels{v.AskBevel(Side::First, Type::Fillet), Bevel{}};
            // The last length scales with the unit like the depths do, and dividing twice brings
            // the area back to the first unit, so that both results can be compared.
            return WeldArea(Type::Fillet, bevels, v, 0.0254 * unit) / unit / unit;
        };
        EXPECT_NEAR(area(1), area(0.001), 1e-6) << angle;
    }
}

// The bevel faces run on through the land until they meet. In the K each takes half of the land of
// 2, which at 45 degrees puts the meeting point at depth 4 + 1 = 5 and 1 to the side. With one
// bevel the face crosses the whole land, to depth 10 and 2 to the side.
TEST(JointProfile, TrimmingTakesOutTheRootFace) {
    using enum Position;
    const auto trimmed = [](std::vector<Step> steps) {
        const Bevel bevel = SegmentValues{.sides = {steps, {}}}.AskBevel(Side::First, Type::Groove);
        return ProfileOf(Type::Groove, bevel, {}, 0, {.extend = false, .trim = true}, 0.0254).points;
    };
    const auto k = trimmed({{Upper, 4, 45}, {Middle, 2, 0}, {Lower, 4, 45}}),
               y = trimmed({{Upper, 8, 45}, {Middle, 2, 0}});
    // An assertion and not an expectation, because the points are indexed next.
    ASSERT_EQ(std::pair(k.size(), y.size()), std::pair(std::size_t{3}, std::size_t{2}));
    EXPECT_NEAR(std::hypot(k[1].x - 1, k[1].y - 5), 0, 1e-9);
    EXPECT_NEAR(std::hypot(y[1].x - 2, y[1].y - 10), 0, 1e-9);
}

TEST(JointValues, SizesAreWrittenAsWeldersReadThem) {
    const std::tuple<double, bool, const char*> cases[] = {
        {4, false, "4"},        {4.5, false, "4.5"}, {10, false, "10"},      {0.375, true, "3/8"},
        {1.375, true, "1 3/8"}, {2, true, "2 "},     {1.03, true, "1.0300"}, {0.04, true, "0.0400"}};
    for (const auto& [size, inches, text] : cases) EXPECT_EQ(SizeText(size, inches), text);
}

TEST_F(Yard, TheRulesReadTheirTablesWhateverTheLinesEndWith) {
    const Frame f;
    Attr::SetUserAttribute(f.next, "THICKNESS", "10+3.3"); // 3.3 more, but for the last digit of the difference
    const auto made = commit(shown({f.base, f.web, f.next}));
    std::filesystem::create_directory(dir / "samples");
    // The directory and this variable must be there before the first call of ruled, which writes a
    // table and has the rules read it back.
    setenv("KYWELD_DIR", dir.string().c_str(), 1);
    // Returns the values stored at the joint, not those held by the builder, together with the
    // message. The joint keeps its values from one call to the next, and the checks of faulty
    // tables below rely on that.
    const auto ruled = [&](std::size_t i, const char* table, const std::string& text) {
        WriteTextFile(dir / "samples" / table, text);
        JointExitBuilder& exit = *WeldJA::JointExitBuilderFactory::Create(nullptr, made[i]);
        ApplyDefaultRules(exit);
        return std::pair(joint(made[i]).GetJoints()[0]->ReadEdgePrepValues(), exit.GetCallbackMessage());
    };
    const std::string regions =
        "T 1 1\r\nN 0 0 45 0 45 50\r\nT 45 0.25, 0 0.5, 30 0.25, 4 0\r\nN 80 5 90 5 90 15 80 15";
    const SegmentValues fillet = ruled(0, "fillet_example.txt", regions).first;
    EXPECT_EQ(fillet.AskStep(Side::First, Position::Lower), (Step{Position::Lower, 3, 30}));
    EXPECT_FALSE(fillet.HasFillets()); // its group of three is not complete

    const std::string rule = "ThicknessBetween 10 And 12 Difference < 4 RootGap 9\n"
                             "ThicknessBetween 8 And 10 Difference < 3.3 RootGap 2\r\n0 0 0 0\n! c\n0 0 0 0\n0 0 0 0\n";
    // Only three rows of values follow the second heading here. The call after it adds two more,
    // and then the rule is complete.
    EXPECT_EQ(ruled(1, "groove_example.txt", rule).second, "Plugin failed to set some segment values.");
    const SegmentValues groove = ruled(1, "groove_example.txt", rule + "HALFT1+STEP 30 T2-DIFF-1 -5\n0 0 1 75").first;
    // With T1 = 10 and T2 = 13.3, HALFT1+STEP gives 5 + 1 = 6 here and T2-DIFF-1 gives 13.3 - 3.3
    // - 1 = 9. The angle of -5 is raised to 0.
    EXPECT_EQ(groove.AskStep(Side::Second, Position::Upper), (Step{Position::Upper, 6, 30})); // the thinner plate
    EXPECT_EQ(groove.AskStep(Side::First, Position::Upper), (Step{Position::Upper, 9, 0}));
    EXPECT_EQ(groove.AskStep(Side::First, Position::UpperChamfer).angle, 75);
    // The opening is that of the second heading, although 10 lies on the edge of both thickness
    // ranges and the difference is right at its limit.
    EXPECT_EQ(groove.root_opening, 2);

    // A comma parts no number, and no size is below zero: the line is named, and nothing changes.
    const std::pair<const char*, const char*> faulty[] = {
        {"T 0 0 0 0 0 0 3,5 0 0 3,5 0 0 0\nN 0 0 90 0 90 50 0 50", "line 1: \"3,5\""},
        {"!\nT 0 0 0 0 0 0 -3 0 0\nN 0 0 90 0 90 50 0 50", "line 2: \"-3\""}};
    // Compared with the values of the good table read first, so this loop has to come after it.
    for (const auto& [text, why] : faulty) {
        const auto [values, told] = ruled(0, "fillet_example.txt", text);
        EXPECT_NE(told.find(why), told.npos) << told;
        EXPECT_EQ(values, fillet);
    }
    // T1-20 is 10 - 20 = -10, below zero only once it is worked out. The faulty row is number 7
    // because headings, the comment row and both kinds of line ending are counted.
    for (const char* depth : {"2,5", "abc", "T1-20"}) {
        const auto [values, told] = ruled(1, "groove_example.txt", rule + depth + " 30 2 0\n0 0 1 75");
        EXPECT_NE(told.find(fmt::format("groove_example.txt, line 7: \"{}\"", depth)), told.npos) << told;
        EXPECT_EQ(values, groove);
    }
    // The variable belongs to the whole process and would otherwise lead later tests to this
    // directory.
    unsetenv("KYWELD_DIR");
}

// The model gives both characteristics to the builder, and the edge under the first joint has an
// INSPECTION of its own. The edge wins for that joint, while WELD_PROCESS and the second joint
// keep what the builder says.
TEST_F(Yard, CharacteristicsComeFromTheBuilderAndFromTheEdges) {
    const Frame f;
    Attr::SetUserAttribute(edge(f.web, X, -Z), "INSPECTION", "X-ray");
    JointBuilder& b = builder();
    const tag_t model = ES_create_point({});
    Attr::SetUserAttribute(model, "WELD_PROCESS", "TIG");
    Attr::SetUserAttribute(model, "INSPECTION", "Visual");
    b.GetWeldingCharacteristics()->CopyAttributesFromObject(model);
    b.GetShipComponent()->Set(tag_list{f.base, f.web, f.next});
    b.ShowJoints();
    b.SetWeldingCharChanged(true);
    // Looks at the joints just shown, with none selected. The later check does the same for the
    // selected ones and must find the same single joint.
    b.CheckForCharacteristicsOnEdgesNewCreated();
    EXPECT_EQ(b.AskList(List::other_characteristics), tag_list{previews(b)[0]});
    b.GetJoint()->Set(previews(b));
    b.CheckForCharacteristicsOnEdges();
    EXPECT_EQ(b.AskList(List::other_characteristics), tag_list{previews(b)[0]});

    const auto made = commit(b);
    const auto of = [](tag_t t) { return TextOf(t, "WELD_PROCESS") + ' ' + TextOf(t, "INSPECTION"); };
    EXPECT_EQ(of(curves(made[0])[0]), "TIG X-ray");
    EXPECT_EQ(of(made[1]->ask_tag()), "TIG Visual");
    // A rebuild reads the edge again, so a change made after the commit still reaches the joint.
    Attr::SetUserAttribute(edge(f.web, X, -Z), "INSPECTION", "Ultrasonic");
    Attr::SetUserAttribute(curves(made[0])[0], "DEMO_WELD_BACKING", "active");
    // Asks the feature for its parameters at each call, so that every check sees the state after
    // the latest rebuild.
    const auto other_side = [&] { return parms_of<JointSplit>(made[0])->GetJoints()[0]->GetSymbols().other_side; };
    rebuild(made[0]);
    EXPECT_EQ(of(made[0]->ask_tag()), "TIG Ultrasonic");
    EXPECT_EQ(other_side(), static_cast<int>(Annot::Symbol::Backing));
    // The symbol must go with its attribute: a rebuild derives it anew and does not keep the old
    // one.
    Attr::RemoveUserAttribute(curves(made[0])[0], "DEMO_WELD_BACKING", Attr::Type::string);
    rebuild(made[0]);
    EXPECT_EQ(other_side(), 0);
}
