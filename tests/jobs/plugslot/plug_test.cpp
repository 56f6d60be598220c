// Plug and slot welds through the program. The bottom plate ends at z = 10, the top plate at z = 15.
#include "host/kernel/measure.h"
#include "tests/jobs/plugslot/shop.h"
#include "tests/shapes/shapes.h"

namespace {
// The tests build plates with the kernel, let the program weld them by a script, and compare what
// it prints. Most expected volumes follow from the area of the hole times the depth, so they can
// be worked out by hand when a size is changed.
class Plug : public Shop {
  protected:
    // Blocks are centred in x and y: this one runs from -100 to 100 and from -50 to 50, and from z
    // = 0 up by 10.
    static BV_ENTITY_t bottom() { return block(0, 0, 200, 100, 0, 10); }
    static BV_ENTITY_t top(const BV_list& holes) { return without(block(0, 0, 200, 100, 10, 5), holes); }
    // Runs from z = 9 to 16 and so stands out by 1 on both sides of the top plate. A tool that
    // ended flush with it would have faces in common with the plate.
    static BV_ENTITY_t drill(double x, double diameter = 10) {
        return bar({x, 0, 9}, {0, 0, 1}, {1, 0, 0}, diameter / 2, 7);
    }
    static BV_ENTITY_t mill(double length, double width, double corner) {
        return shapes::rounded(block(0, 0, length, width, 9, 7), corner);
    }
    // Two holes of 10 at x = -10 and 10 with a block of 20 x 10 between them make a slot of 30 x
    // 10 with round ends. Its area is 200 + 25 pi = 278.54.
    static BV_ENTITY_t slotted() {
        const BV_ENTITY_t plate = top({drill(-10), drill(10), mill(20, 10, 0)});
        BV_BODY_simplify_geom(plate);
        return plate;
    }
    // Splits each closed edge in the middle of its parameter range, so that a round rim consists
    // of two edges. Changes the plate that it is given and returns the same one.
    static BV_ENTITY_t in_two_arcs(BV_ENTITY_t plate) {
        for (const BV_ENTITY_t e : BV_BODY_ask_edges(plate))
            if (BV_EDGE_ask_type(e) == BV_EDGE_TYPE::closed)
                BV_EDGE_split_at_param(e, BV_CURVE_ask_interval(e).middle());
        return plate;
    }
    // is_top is an expression of the script about a face f. The faces of the second body for which
    // it holds are all handed to plug.js as tops. Output and errors come back together, so an
    // exact comparison also shows that there was no note.
    std::string plug_all(const std::string& part, const std::string& is_top, const std::string& depth,
                         const std::string& bottom = "O2/F.6") const {
        std::string tops = run(part, "print(part.GetBodies()[1].GetFaces().filter(function (f) { return " + is_top +
                                         "; }).map(function (f) { return f.GetJournalidentifier(); }).join('+'));");
        // Takes off the line break of print. The "+" below makes sure that more than one top was
        // picked, without which the test would prove nothing.
        tops.pop_back();
        EXPECT_HOLDS(tops, "+");
        const Outcome o = seam("run " + in_tree("app/scripts/plug.js ") + part + " " + tops + " " + bottom + " " +
                               depth + " -o out.prt");
        return o.out + o.err;
    }
    // Puts helpers before the script. builder() takes the first face at z = 15 of the second
    // plate, the faces at z = 10 of the first one and all hole edges of the upper face, with a
    // depth of 5 and a height of 2, unless the caller says otherwise. Tests that change the order
    // of the plates or their levels have to pass the faces themselves.
    std::string weld(const std::string& part, const std::string& script) const {
        return run(part, tools + std::string(R"(
            var Contour = QVOpen.Weld.PlugSlotBuilder.EnumContour;
            var plates = part.GetComponents().length ? bodiesBelow(part) : part.GetBodies();
            function builder(upper, lower, edges) {
                var b = manager.CreatePlugSlotBuilder(null);
                upper = upper || level(plates[1], 15)[0];
                b.GetFace1().ReplaceRules([rules.CreateFaceRule([upper])]);
                b.GetFace2().ReplaceRules([rules.CreateFaceRule(lower ? [lower] : level(plates[0], 10))]);
                b.GetEdge1().ReplaceRules([rules.CreateEdgeRule(edges || upper.GetHoleEdges())]);
                b.GetContourdepth().SetValue(5);
                b.GetContourheight().SetValue(2);
                return b;
            }
            function volume(w) { return two(w.GetUserAttribute("Weld Volume")); }
            function edit(w, change) { var b = manager.CreatePlugSlotBuilder(w); change(b); finishAll(b); }
        )") + script);
    }
};
} // namespace

// A hole of 10 holds 25 pi x 5 = 392.7. The crown adds 25 pi x 2 = 157.08 less 20.09 for its
// rounded rim, which is (1 - pi / 4) 1.8² x 2 pi 4.598, and so gives 529.69. The dish takes the
// same 136.99 away and gives 255.71.
TEST_F(Plug, FillsHolesOfEachFormFlatCrownedAndDished) {
    const struct {
        BV_ENTITY_t plate;
        const char* expected;
    } cases[] = {
        {top({drill(0)}), "10 null null point 0 0 15\n392.7 529.69 255.71 392.7\n"},
        {in_two_arcs(top({drill(0)})), "10 null null point 0 0 15\n392.7 529.69 255.71 392.7\n"},
        {slotted(), "null 30 10 line 20\n1392.7 1901.88 883.52 1392.7\n"},
        // The rim loses (1 - pi / 4) 1.8² on 2 (20 + 16) - 8 x 0.402, or with round corners on 48 + 2 pi 2.598.
        {top({mill(20, 16, 0)}), "null 20 16 line 20\n1600 2192.17 1007.83 1600\n"},
        {top({mill(20, 16, 3)}), "null 20 16 line 20\n1561.37 2141.2 981.55 1561.37\n"}};
    // One weld is edited to convex, concave and flush in turn. The last volume has to equal the
    // first, so nothing of a contour may stay behind.
    for (const auto& c : cases) {
        part("lap", {bottom(), c.plate});
        const std::string said = weld("lap.prt", R"(
            var w = finishAll(builder())[0];
            print(told(w, "Plug Diameter", "Slot Length", "Slot Width").replace(/\.0+\b/g, ""),
                  w.GetPoints().length ? "point " + xyz(w.GetPoints()[0].GetCoordinates()) : "line " + round(w.GetCurves()[0].GetLength()));
            print([volume(w)].concat([Contour.Convex, Contour.Concave, Contour.Flush].map(function (c) {
                edit(w, function (b) { b.SetContourtype(c); b.GetContourheight().SetValue(2); });
                return volume(w);
            })).join(" "));)");
        EXPECT_EQ(said, c.expected);
    }
}

// The bottom plate ends at x = 100. Of two holes of 10 one reaches 3.3 beyond that.
TEST_F(Plug, TellsWhereItsHoleReachesBeyondTheOtherPlate) {
    // The top plate is moved to x = -80 to 120, so that the hole at 98.3 is whole in it and only
    // the plate below is too short. The weld keeps its full volume and gets a note; it is not
    // refused.
    part("lap", {bottom(), without(block(20, 0, 200, 100, 10, 5), {drill(40), drill(98.3)})});
    EXPECT_EQ(weld("lap.prt", R"(
        finishAll(builder()).forEach(function (w) {
            print(volume(w), w.GetDiagnostics().map(function (note) { return note.Code; }));
        });)"),
              "392.7 \n392.7 3630300\n");
}

// The plug has to fill the real space in the hole: a wider upper part or a rounded rim adds to it,
// a pin that stands in it takes away.
TEST_F(Plug, FillsAHoleThatNarrowsBelowItsRimAndNoMetalBesideIt) {
    const auto rounded = [&] {
        const BV_ENTITY_t plate = top({drill(0)});
        BV_list rim = BV_BODY_ask_edges(plate);
        // Leaves only the closed edges near z = 15, so that the upper rim is rounded and the lower
        // one stays sharp.
        std::erase_if(rim, [](BV_ENTITY_t e) {
            return BV_EDGE_ask_type(e) != BV_EDGE_TYPE::closed || BVP_EDGE_get_mid_point(e).z < 14 * mm;
        });
        BV_BODY_fix_blends(rim, 2 * mm);
        return plate;
    };
    const BV_ENTITY_t pinned = bottom();
    // The pin starts at z = 9, inside the plate, so that the two surely unite, and ends at 14.5.
    // It takes 4.5 of the hole's height of 5.
    BV_BODY_boolean_2(pinned, bar({0, 0, 9}, {0, 0, 1}, {1, 0, 0}, 3, 5.5), {.function = BV_unite});
    const struct {
        BV_ENTITY_t below, plate;
        const char* volume;
    } cases[] = {
        {bottom(), top({drill(0), bar({0, 0, 12.7}, {0, 0, 1}, {1, 0, 0}, 8.3, 4)}),
         "709.83\n"}, // pi (25 x 2.7 + 68.89 x 2.3)
        // Beside the hole the rounding leaves (1 - pi / 4) 2², whose middle lies 5.4467 from the axis.
        {bottom(), rounded(), "422.08\n"},
        {pinned, top({drill(0)}), "265.46\n"}}; // pi (25 x 5 - 9 x 4.5), round a pin of 6 that ends below the top
    for (const auto& c : cases) {
        part("lap", {c.below, c.plate});
        EXPECT_EQ(weld("lap.prt", "print(volume(finishAll(builder())[0]));"), c.volume);
    }
}

// One commit over three holes gives three welds, each with its own ID. Editing the first to a
// depth of 4 gives 25 pi x 4 = 314.16 and leaves the others at 392.7. Undo and redo have to bring
// back volume and attributes of feature and body alike, and a builder that is destroyed without a
// commit must change nothing.
TEST_F(Plug, EachHoleIsAWeldOfItsOwn) {
    part("lap", {bottom(), top({drill(-50), drill(0), drill(50)})});
    EXPECT_EQ(weld("lap.prt", R"(
        var b = builder();
        b.SetFieldweld(true);
        b.SetAssignweldpmi(true);
        var welds = finishAll(b), first = welds[0], body = first.GetBodies()[0];
        function state() { print(welds.map(volume).join(" "), first.HasUserAttribute("FIELD WELD"), body.HasUserAttribute("FIELD WELD")); }
        print(welds.map(function (w) { return told(w.GetBodies()[0], "ID", "Weld_Type"); }).join());
        state();
        session.SetUndoMark(true, "Edit");
        edit(first, function (b) { b.SetFieldweld(false); b.GetContourdepth().SetValue(4); });
        state();
        session.UndoToMark("Edit");
        state();
        session.Redo();
        state();
        var cancelled = manager.CreatePlugSlotBuilder(first);
        cancelled.GetContourdepth().SetValue(1);
        cancelled.GetEdge1().Clear();
        cancelled.Destroy();
        QVOpen.Update.Run();
        state();)"),
              "SPW1 PlugSlot,SPW2 PlugSlot,SPW3 PlugSlot\n392.7 392.7 392.7 true true\n314.16 392.7 392.7 false false\n"
              "392.7 392.7 392.7 true true\n314.16 392.7 392.7 false false\n314.16 392.7 392.7 false false\n");
    EXPECT_HOLDS(listing("out.prt"), "diameter 10 mm");
    // The same three welds have to come out when further faces are picked beside the two that
    // count.
    for (const std::string faces : {"O3/F.3 O2/F.6", "O3/F.1+O3/F.3 O2/F.6+O2/F.3"}) // some have no part in it
        EXPECT_EQ(seam("run " + in_tree("app/scripts/plug.js") + " lap.prt " + faces + " 5").out,
                  "welded SPW1  392.699 mm3\nwelded SPW2  392.699 mm3\nwelded SPW3  392.699 mm3\n");
}

// From whichever of them it is asked for.
TEST_F(Plug, AHoleMayLieAcrossTwoFlushFaces) {
    // The first block ends at -46.35 + 53.65 = 7.3, where the second begins. The hole at 7.3
    // therefore lies half in each, and the one at -50 in the first only.
    const BV_ENTITY_t plate = block(-46.35, 0, 107.3, 100, 10, 5), rest = block(53.65, 0, 92.7, 100, 10, 5);
    BV_BODY_boolean_2(plate, {rest}, {.function = BV_unite});
    part("lap", {bottom(), without(plate, {drill(7.3), drill(-50)})});
    // The counts "1 2" prove that the top still consists of two faces and that both list the
    // shared hole. The weld is then asked for from the face that has only this hole, and still
    // gets the full 25 pi x 5.
    EXPECT_EQ(weld("lap.prt", R"(
        print(level(plates[1], 15).map(function (top) { return top.GetHoleCount(); }).sort().join(" "));
        level(plates[1], 15).forEach(function (top) {
            var lying = top.GetHole(top.GetHoleCount() - 1);
            if (top.GetHoleCount() === 1) print(round(finishAll(builder(top, null, lying))[0].GetBodies()[0].GetVolume()));
        });)"),
              "1 2\n392.6991\n");
}

// A saddle on a drum, whose outside is in two faces: two of its three holes lie across the edge between them.
TEST_F(Plug, FillsHolesAcrossAllTopsThatArePicked) {
    // A solid bar along x whose seam lies at the bottom. The difference of two of them is the
    // shell of the saddle, 319.3 - 311 = 8.3 thick.
    const auto ring = [](double radius) { return bar({0, 0, 0}, {1, 0, 0}, {0, 0, -1}, radius, 600); };
    const auto hole = [](double x, const Vector3& way) { return bar({x, 0, 0}, way, {1, 0, 0}, 10.4, 400); };
    // The block takes away all below z = 160, so that only the upper part of the shell is left.
    const BV_ENTITY_t saddle = without(ring(319.3), {ring(311), block(300, 0, 800, 800, -400, 560)});
    // Splits the outside along y = 0. The two upright holes lie across that edge; the third leans
    // towards y and lies in one face.
    BV_BODY_imprint_plane(saddle, BV_PLANE_create({0, 0, 0}, {0, 1, 0}, {1, 0, 0}), {});
    part("drum", {ring(311), without(saddle, {hole(120, {0, 0, 1}), hole(297, {0, 0, 1}), hole(437, {0, 0.3, 1})})});
    const std::string told = plug_all("drum.prt", "Math.abs(f.GetRadius() - 319.3) < 0.001", "8.3", "O2/F.1");
    // One line for each weld: a note or an error would add another.
    EXPECT_EQ(std::ranges::count(told, '\n'), 3) << told;
    EXPECT_HOLDS(told, "welded SPW3  2820."); // 10.4 * 10.4 * pi * 8.3
}

// Of tops at two heights: the step between them belongs to the border of the hole that lies across it.
TEST_F(Plug, FillsHolesAcrossAStep) {
    // The second block cuts away all above z = 17.3 for x below 0. The plate is thus 7.3 thick on
    // the left and 10.4 on the right, with the step at x = 0 through the middle of the first hole.
    const BV_ENTITY_t plate = without(block(0, 0, 200, 100, 10, 10.4), {block(-60, 0, 120, 120, 17.3, 9)});
    const auto hole = [](double x) { return bar({x, 3, 9}, {0, 0, 1}, {1, 0, 0}, 8.9, 20); };
    part("step", {bottom(), without(plate, {hole(0), hole(-61)})});
    const std::string filled = "  1816.57 mm3\n"; // 8.9 * 8.9 * pi * 7.3
    // Both plugs are 7.3 deep, so the one across the step is as large as the one that lies wholly
    // on the lower side.
    EXPECT_EQ(plug_all("step.prt", "f.GetMiddle().Normal.Z > 0.9", "7.3"),
              "welded SPW1" + filled + "welded SPW2" + filled);
    EXPECT_HOLDS(plug_all("step.prt", "f.GetMiddle().Normal.Z > 0.9", "10.4"), // which stand out of the lower side
                 "SPW1 SPW2: note 3630274: The weld is 10.4 deep, and its plate ends 7.3 above");
}

// The edges between the pieces of its round wall lean all to one side.
TEST_F(Plug, FillsASunkHoleAcrossUnequalTops) {
    // The hole has a radius of 6.3 up to z = 19.6 and widens at 45 degrees to 9.4 at the top, z =
    // 22.7. Its volume is pi (39.69 x 9.6 + 187.27 / 3 x 3.1) = 1804.96, where 187.27 is 6.3² +
    // 6.3 x 9.4 + 9.4².
    const BV_ENTITY_t plate = without(
        block(0, 0, 200, 100, 10, 12.7),
        {bar({0, 0, 9}, {0, 0, 1}, {1, 0, 0}, 6.3, 20),
         BV_BODY_create_solid_cone(Point3{0, 0, 19.6} * mm, {0, 0, 1}, {1, 0, 0}, 6.3 * mm, 4 * mm, 45 * degrees)});
    // Cuts at x = 0 and 4.3 both cross the hole and leave three tops of different widths, 100, 4.3
    // and 95.7.
    for (const double x : {0., 4.3})
        BV_BODY_imprint_plane(plate, BV_PLANE_create({x * mm, 0, 0}, {1, 0, 0}, {0, 1, 0}), {});
    part("sunk", {bottom(), plate});
    EXPECT_EQ(plug_all("sunk.prt", "f.GetMiddle().Normal.Z > 0.9", "12.7"), "welded SPW1  1804.96 mm3\n");
}

// The pads reach from -76.5 to -29.5 and from -15 to 32, so they don't touch. Both are passed as
// tops in one run, yet the second pad may be listed with one weld only, the one in its own hole.
TEST_F(Plug, JoinsOnlyThePlateWhoseHoleItFills) {
    const auto pad = [](double x) { return without(block(x, 0, 47, 43, 10, 5), {drill(x)}); };
    part("pads", {bottom(), pad(-53), pad(8.5)});
    const std::string out = " -o out.prt";
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/plug.js") + " pads.prt O3/F.3+O4/F.3 O2/F.6 5" + out).out, "SPW2");
    const std::string of_pad = seam("run " + in_tree("app/scripts/information.js") + " out.prt table O4").out;
    EXPECT_HOLDS(of_pad, "  O4, O2\nTotal  1");
}

// Two plates that are bolted together: one hole goes on below with the same width, one is threaded and ends in the top
// plate, and one goes on as a narrow bore, which a plug closes.
TEST_F(Plug, NoHoleOfABoltIsFilled) {
    // The bores start below the plate and end at z = 11, so they go right through it. The hole at
    // 0 starts at z = 12 and leaves 2 of the top plate beneath it.
    part("lap", {without(bottom(), {bar({-50, 0, -1}, {0, 0, 1}, {1, 0, 0}, 5, 12),
                                    bar({50, 0, -1}, {0, 0, 1}, {1, 0, 0}, 2, 12)}),
                 top({drill(-50), bar({0, 0, 12}, {0, 0, 1}, {1, 0, 0}, 5, 4), drill(50)})});
    // Each edge gets a builder of its own, so that the refusal of one hole does not keep the
    // others from being tried.
    EXPECT_EQ(weld("lap.prt", R"(
        level(plates[1], 15)[0].GetHoleEdges().forEach(function (edge) {
            try {
                print(volume(finishAll(builder(null, null, [edge]))[0]));
            } catch (e) {
                print(e.code);
            }
        });)"),
              "3630151\n3630151\n392.7\n"); // pi * 25 * 5
}

TEST_F(Plug, TheScriptNamesHolesBesideThePlateBeneath) {
    // The bottom plate begins at x = -40, so the hole at -50, which ends at -45, has nothing
    // beneath it. The other three are welded, and the run still ends with status 0.
    part("lap", {block(30, 0, 140, 100, 0, 10), top({drill(-50), drill(17), mill(20, 10, 0), drill(71, 8)})});
    const Outcome o = seam("run " + in_tree("app/scripts/plug.js") + " lap.prt O3/F.3 O2/F.6 5 -o out.prt");
    EXPECT_EQ(o.status, 0) << o.err;
    EXPECT_HOLDS(o.out, "SPW3  251.327 mm3");
    EXPECT_HOLDS(o.out, "The hole does not lie over the bottom plate");
    // Three welds and the one line about the hole that was left out.
    EXPECT_EQ(std::ranges::count(o.out, '\n'), 4);

    // A second run over the same faces has to edit the welds that are there. If it made new ones,
    // the next would be SPW4.
    const Outcome again = seam("run " + in_tree("app/scripts/plug.js") + " out.prt O3/F.3 O2/F.6 4 -o out.prt");
    EXPECT_HOLDS(again.out, "welded SPW3 anew, 4 deep in place of 5  201.062 mm3"); // 4 * 4 * pi * 4
    EXPECT_EQ(listing("out.prt").find("SPW4"), std::string::npos);
}

TEST_F(Plug, GrowsUpwardsFromTheLowerEdgeOfItsHoleToo) {
    // The top plate sinks into the bottom one by this much. The centroid has to stay at 12.5 all
    // the same: the 5 of depth count from the bottom plate at z = 10, not from the underside of
    // the top plate, which would give 12.4 for 0.1.
    for (const double sunk : {0., 0.01, 0.1}) {
        part("lap", {bottom(), without(block(0, 0, 200, 100, 10 - sunk, 5), {drill(0)})});
        // Sorted by height, holed[0] is the underside. Its edges are passed with either face as
        // the upper one, and both have to give the same weld.
        EXPECT_EQ(weld("lap.prt", R"(
            var holed = plates[1].GetFaces().filter(function (f) { return f.GetHoleEdges().length; });
            holed.sort(function (a, b) { return a.GetBox().Min.Z - b.GetBox().Min.Z; });
            holed.forEach(function (upper) {
                print(xyz(finishAll(builder(upper, null, holed[0].GetHoleEdges()))[0].GetBodies()[0].GetCentroid()));
            });)"),
                  "0 0 12.5\n0 0 12.5\n")
            << sunk;
    }
}

// The wider hole gives 36 pi x 5 = 565.49. Turning both components by 30 degrees about x takes the
// centroid from z = 12.5 to y = -12.5 sin 30 = -6.25 and z = 12.5 cos 30 = 10.8253, and the point
// from z = 15 to -7.5 and 12.9904. The weld has to follow both changes by updates alone.
TEST_F(Plug, FollowsPlatesInComponents) {
    part("lower", {bottom()});
    part("upper", {top({drill(20)})});
    step("wider", {top({drill(20, 12)})});
    assembly("frame", {"lower", "upper"});
    EXPECT_EQ(weld("frame.prt", R"(
        var w = finishAll(builder())[0], centre = w.GetPoints()[0];
        print(told(w, "Connected Part 1", "Connected Part 2"));
        QVOpen.PlateCollection(QVOpen.PartCollection.Open("upper.prt")).Replace("wider.step");
        QVOpen.Update.Run();
        print(volume(w));
        part.GetComponents().forEach(function (c) { QVOpen.Assemblies.ComponentAssembly(part).RotateComponent(c, O, X, 30); });
        QVOpen.Update.Run();
        print(volume(w), xyz(w.GetBodies()[0].GetCentroid()), xyz(centre.GetCoordinates()));)"),
              "lower upper\n565.49\n565.49 20 -6.25 10.8253 20 -7.5 12.9904\n");
}

TEST_F(Plug, TheFinderFindsItsHoleInAReplacedPlate) {
    part("lower", {bottom()});
    part("upper", {top({drill(-20), drill(20)})});
    assembly("frame", {"lower", "upper"});
    weld("frame.prt", "finishAll(builder());");
    // First with nothing changed: the finder has to name the same faces and leave the volumes as
    // they were.
    const Outcome sound = seam("run " + in_tree("app/scripts/reconnect.js") + " out.prt -o same.prt");
    EXPECT_HOLDS(sound.out, "SPW2  C3/O2/F.3  C2/O2/F.6  saved");
    EXPECT_HOLDS(listing("same.prt"), "392.699 mm3");
    // The new plate has a third hole, lists its holes in another order, and has each rim in two
    // edges. Only the places -20 and 20 are the same. Their new sizes tell which holes were taken:
    // 36 pi x 5 = 565.487 and 16 pi x 5 = 251.327.
    part("upper", {in_two_arcs(top({drill(60), drill(20, 12), drill(-20, 8)}))});
    const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " out.prt all -o found.prt");
    EXPECT_EQ(o.status, 0) << o.err;
    for (const char* volume : {"565.487 mm3", "251.327 mm3"})
        EXPECT_HOLDS(listing("found.prt") + o.out + o.err, volume);
}

// The volume shows that the weld took the new shape and not only the new edges: 23.7 x 17.3 x 5 =
// 2050.05, 33.1 x 12.9 x 5 = 2134.95, and 6.5² pi x 5 = 663.661 for the one that became round and
// moved by 0.7.
TEST_F(Plug, FindsItsHoleAgainAfterThatGotAnotherShape) {
    const struct {
        BV_ENTITY_t before, after;
        const char* volume; // 5 deep
    } cases[] = {{top({drill(0)}), top({mill(23.7, 17.3, 0)}), "2050.05 mm3"},
                 {slotted(), top({mill(33.1, 12.9, 0)}), "2134.95 mm3"},
                 {top({mill(20, 16, 0)}), top({drill(0.7, 13)}), "663.661 mm3"}};
    for (const auto& c : cases) {
        part("lap", {bottom(), c.before});
        // What it prints does not matter here; the part that it leaves as out.prt is what the next
        // steps work on.
        weld("lap.prt", "finishAll(builder());");
        step("other", {bottom(), c.after});
        ASSERT_EQ(seam("run " + in_tree("app/scripts/replace.js") + " out.prt part other.step -o new.prt").status, 0);
        const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " new.prt -o new.prt");
        EXPECT_HOLDS(o.out, "saved");
        EXPECT_HOLDS(listing("new.prt"), c.volume);
    }
}

// A round hole is no other one that has become round, however alone it is with that.
TEST_F(Plug, FindsEachHoleAgainWhenTheyChangeTheirShapesTogether) {
    // A tool with round ends: two bars whose axes lie length - width apart, and a block between
    // them. For 44 x 14 the axes are at x - 15 and x + 15.
    const auto rounded = [](double x, double length, double width) {
        const BV_ENTITY_t tool = bar({x - (length - width) / 2, 0, 9}, {0, 0, 1}, {1, 0, 0}, width / 2, 7);
        BV_BODY_boolean_2(tool,
                          {block(x, 0, length - width, width, 9, 7),
                           bar({x + (length - width) / 2, 0, 9}, {0, 0, 1}, {1, 0, 0}, width / 2, 7)},
                          {.function = BV_unite});
        return tool;
    };
    const auto square = [](double x) { return block(x, 0, 35, 20, 9, 7); };
    for (const bool was_rounded : {true, false}) {
        part("lap", {bottom(), top({was_rounded ? rounded(-60, 44, 14) : square(-60), drill(0, 12.6), drill(60, 18)})});
        weld("lap.prt", "finishAll(builder());");
        // The left hole becomes round while the right one becomes a rectangle. A search by shape
        // alone would send the right weld to the left hole. By place they give 11² pi x 5 =
        // 1900.66, 4.7² pi x 5 = 346.989 and 35 x 20 x 5 = 3500.
        step("other", {bottom(), top({drill(-60, 22), drill(0.7, 9.4), square(60)})});
        ASSERT_EQ(seam("run " + in_tree("app/scripts/replace.js") + " out.prt part other.step -o new.prt").status, 0);
        EXPECT_HOLDS(seam("run " + in_tree("app/scripts/reconnect.js") + " new.prt -o new.prt").out, "saved");
        for (const char* volume : {"1900.66 mm3", "346.989 mm3", "3500 mm3"}) // each 5 deep
            EXPECT_HOLDS(listing("new.prt"), volume);
    }
}

TEST_F(Plug, KeepsItsHoleWhenTheRowIsStretched) { // the second one comes nearer to where the third one was
    part("lap", {bottom(), top({drill(-80), drill(-33), drill(14)})});
    weld("lap.prt", "finishAll(builder());");
    // The new hole at 0 is 14 away from the old third one and 33 from the old second one. Taking
    // the nearest for each weld would give it to SPW3, so the order in the row has to count.
    step("other", {bottom(), top({drill(-80), drill(0), drill(80)})});
    ASSERT_EQ(seam("run " + in_tree("app/scripts/replace.js") + " out.prt part other.step -o new.prt").status, 0);
    // toFixed hides noise in the last digits; taking 0 off makes a number of the text again, and
    // adding 0 turns a minus zero into zero.
    EXPECT_EQ(run("new.prt", "QVOpen.Features.FeatureCollection(part).GetContents().forEach(function (f) {"
                             "if (f.HasUserAttribute('Weld_Type') && f.GetBodies().length)"
                             "print(f.GetName(), f.GetBodies()[0].GetCentroid().X.toFixed(3) - 0 + 0); });"),
              "SPW1 -80\nSPW2 0\nSPW3 80\n");
}

// The assembly shows both plates upside down at z = 105 to 120, far from where the lower one lies in its own part.
TEST_F(Plug, KeepsTheTopOfANeighboursPlateWhenItIsFoundAgain) {
    part("lower", {bottom()});
    part("upper", {top({drill(20)})});
    assembly("frame", {"lower", "upper"});
    // The faces are picked before the components turn, since level() looks for them at z = 15 and
    // 10. The weld is then made in the part of the lower plate, with the top face of its
    // neighbour, and the finder has to name that same face afterwards.
    EXPECT_EQ(weld("frame.prt", R"(
        var upper = level(plates[1], 15)[0], lower = level(plates[0], 10)[0], own = QVOpen.PartCollection.Open("lower.prt");
        part.GetComponents().forEach(function (c) { QVOpen.Assemblies.ComponentAssembly(part).RotateComponent(c, at(0, 0, 60), X, 180); });
        QVOpen.PartCollection.SetWork(own);
        manager = QVOpen.Weld.WeldManager(own);
        var w = finishAll(builder(upper, lower))[0];
        var finder = manager.CreateConnectedFaceFinderBuilder([w]);
        var found = finder.GetConnectionfinder().GetFaces(w)[0].GetObjects()[0];
        finder.Destroy();
        print(volume(w), found.GetJournalidentifier() === upper.GetJournalidentifier());)"),
              "392.7 true\n");
}

// The sleeve is 24 - 20 = 4 thick, so the plug holds 25 pi x 4 = 314.16. The second seam runs
// along the top, right through the hole, and must make no difference.
TEST_F(Plug, GoesThroughASleeveOnATubeAlsoAcrossItsSeam) {
    for (const Vector3 seam : {Vector3{0, 0, -1}, Vector3{0, 0, 1}}) {
        const auto along = [&](double radius, double length) {
            return bar({-length / 2, 0, 0}, {1, 0, 0}, seam, radius, length);
        };
        // The bar starts on the axis and so pierces the upper wall only.
        part("tube", {along(20, 100), without(along(24, 40), {along(20, 50), bar({}, {0, 0, 1}, {1, 0, 0}, 5, 30)})});
        // The rims of the hole are about 31 long and the ends of the sleeve 151, so the limit of
        // 40 picks the rims. On a flat plate the crown would give 314.16 + 136.99 = 451.15.
        EXPECT_EQ(weld("tube.prt", R"(
            var sleeve = largest(plates[1]);
            var b = builder(sleeve, largest(plates[0]), sleeve.GetEdges().filter(function (e) { return e.GetLength() < 40; }));
            b.GetContourdepth().SetValue(4);
            var w = finishAll(b)[0];
            print(volume(w), +w.GetUserAttribute("Plug Diameter"), w.GetBodies()[0].GetCentroid().Z > 21);
            edit(w, function (b) { b.SetContourtype(Contour.Convex); b.GetContourheight().SetValue(2); });
            print(Math.abs(volume(w) - 451.15) < 8); // about as on a flat plate
            )"),
                  "314.16 10 true\ntrue\n");
    }
}

// Its rim goes up and down by 1 mm, and may start on any side.
TEST_F(Plug, FillsAWideHoleInATubeFromAnySeam) {
    const auto along = [](double radius, double length) {
        return bar({-length / 2, 0, 0}, {1, 0, 0}, {0, 0, -1}, radius, length);
    };
    // The direction in which the round wall of the drill starts, along y or aslant; both are unit
    // vectors.
    for (const Vector3 rim : {Vector3{0, 1, 0}, Vector3{0.6, -0.8, 0}}) {
        part("tube", {along(60, 100), without(along(72, 90), {along(60, 95), bar({}, {0, 0, 1}, rim, 25, 90)})});
        // 25² pi x 12 = 23561.9. Measured along the hole the wall is 12 thick in the middle but
        // 12.98 at its sides, so the depth that was asked for counts, not the wall.
        const Outcome o = seam("run " + in_tree("app/scripts/plug.js") + " tube.prt O3/F.1 O2/F.1 12 -o out.prt");
        EXPECT_EQ(o.out + o.err, "welded SPW1  23561.9 mm3\n") << rim.x << ' ' << rim.y;
    }
}

TEST_F(Plug, CountsItsDepthAlongAHoleThatLeans) { // by 25 degrees, so that 9.5 of plate are 10.482
    const Vector3 axis{std::sin(25 * degrees), 0, std::cos(25 * degrees)};
    // The bar starts far below and is 90 long, so it leaves the plate on both sides in spite of
    // its lean.
    part("lap", {bottom(), without(block(0, 0, 200, 100, 10, 9.5), {bar({-20, 0, -20}, axis, {0, 1, 0}, 7.1, 90)})});
    // The area across the axis is 7.1² pi = 158.37, times 10.48 gives 1659.69 and times 11.3 gives
    // 1789.55. The first depth stays just below the 10.4821 of the plate and gets no note, the
    // second goes beyond and does.
    for (const auto& [depth, said] :
         {std::pair{"10.48", "welded SPW1  1659.69 mm3\n"},
          {"11.3", "welded SPW1  1789.55 mm3\nSPW1: note 3630274: The weld is 11.3 deep, and its plate ends 10.4821 "
                   "above the other one; make it shallower\n"}}) {
        const Outcome o =
            seam("run " + in_tree("app/scripts/plug.js") + " lap.prt O3/F.3 O2/F.6 " + depth + " -o out.prt");
        EXPECT_EQ(o.out + o.err, said);
    }
}

// The sign may serve the direction, but the attribute has to hold the amount. Each weld is undone
// before the next, so both depths meet the same part.
TEST_F(Plug, SaysTheDepthThatItHasWhateverTheSign) {
    part("lap", {bottom(), top({drill(0)})});
    EXPECT_EQ(weld("lap.prt", R"(
        [3.7, -3.7].forEach(function (depth) {
            session.SetUndoMark(true, "one");
            var b = builder();
            b.GetContourdepth().SetValue(depth);
            print(+finishAll(b)[0].GetUserAttribute("Depth"));
            session.UndoToMark("one");
        });)"),
              "3.7\n3.7\n");
}

// The dish leaves half of the plug, and a ring of 21.74 in its rounded rim.
TEST_F(Plug, IsDishedOnACurvedPlate) {
    const auto ball = [](double radius) { return BV_BODY_create_solid_sphere({}, {1, 0, 0}, {0, 1, 0}, radius * mm); };
    // The cap is 54 - 50 = 4 thick. Flush, the plug would hold 25 pi x 4 = 314.16; half of that is
    // 157.08, and with the 21.74 of the rim it comes to 178.8.
    part("dome", {ball(50), without(ball(54), {ball(50), bar({}, {0, 0, 1}, {1, 0, 0}, 5, 70)})});
    // The rims of the hole are about 31 long. The limits of 1 and 40 leave out the other edges of
    // the sphere.
    EXPECT_EQ(weld("dome.prt", R"(
        var cap = largest(plates[1]);
        var b = builder(cap, largest(plates[0]), cap.GetEdges().filter(function (e) { return e.GetLength() > 1 && e.GetLength() < 40; }));
        b.GetContourdepth().SetValue(4);
        b.SetContourtype(Contour.Concave);
        print(volume(finishAll(b)[0]).toFixed(1));)"),
              "178.8\n");
}

// The slot holds 20 x 10 x 4 = 800. For crown and dish no volume is given; the two seams only have
// to lead to the same text, rounded to whole numbers.
TEST_F(Plug, ASlotInASleeveIsTheSameWhereverTheSeamRuns) {
    std::vector<std::string> said;
    for (const Vector3 seam : {Vector3{0, 0, -1}, Vector3{0, 0, 1}}) {
        const auto along = [&](double radius, double length) {
            return bar({-length / 2, 0, 0}, {1, 0, 0}, seam, radius, length);
        };
        // The block starts at z = 0 and cuts the upper wall only. One seam runs opposite to the
        // slot, the other along the middle of it.
        part("tube", {along(20, 100), without(along(24, 80), {along(20, 90), block(0, 0, 20, 10, 0, 30)})});
        said.push_back(weld("tube.prt", R"(
            var sleeve = largest(plates[1]);
            var b = builder(sleeve, largest(plates[0]), sleeve.GetEdges().filter(function (e) { return e.GetLength() < 21; }));
            b.GetContourdepth().SetValue(4);
            var w = finishAll(b)[0];
            print(volume(w), +w.GetUserAttribute("Slot Length"), +w.GetUserAttribute("Slot Width"));
            [Contour.Convex, Contour.Concave].forEach(function (c) {
                edit(w, function (b) { b.SetContourtype(c); b.GetContourheight().SetValue(2); });
                print(volume(w).toFixed(0));
            });)"));
        EXPECT_HOLDS(said.back(), "800 20 10\n");
    }
    EXPECT_EQ(said[0], said[1]);
}

// The notch is half a circle, which a line closes.
TEST_F(Plug, FillsANotchInTheBorderAndComesBackFromSuppression) {
    // The hole is centred on the end of the plate at x = 100, so that half of it lies in the plate
    // and its rim is part of the outer border. GetHoleEdges would not give it.
    part("lap", {bottom(), top({drill(100)})});
    // The arc is 5 pi = 15.7 long and the straight edges are longer than 20, so the filter leaves
    // the arc. Half a plug holds 196.35. The edit to a depth of 4 is made while the weld is
    // suppressed and has to show once it is back: 157.08.
    EXPECT_EQ(weld("lap.prt", R"(
        var upper = level(plates[1], 15)[0];
        var w = finishAll(builder(upper, null, upper.GetEdges().filter(function (e) { return e.GetLength() < 20; })))[0];
        print(volume(w), xyz(w.GetPoints()[0].GetCoordinates()));
        w.Suppress();
        edit(w, function (b) { b.GetContourdepth().SetValue(4); });
        w.Unsuppress();
        QVOpen.Update.Run();
        print(volume(w), w.GetBodies()[0].GetName());)"),
              "196.35 100 0 15\n157.08 SPW1\n");
}

// builder() sets a height of 2, but a flush weld tells 0. The edit sets only the contour, so the 2
// has to come from what the weld kept.
TEST_F(Plug, HasItsHeightWhenAnEditMakesItConvex) {
    part("lap", {bottom(), top({drill(0)})});
    EXPECT_EQ(weld("lap.prt", R"(
        var w = finishAll(builder())[0];
        print(volume(w), told(w, "Height"));
        edit(w, function (b) { b.SetContourtype(Contour.Convex); });
        print(volume(w), told(w, "Height"));)"),
              "392.7 0\n529.69 2\n");
}

// A rounding of 0.9 x 4 has no room, one of 2.16 has: it takes 20.17 off the crown of 144, and off the dish.
TEST_F(Plug, HasACrownOrADishThatIsHigherThanHalfItsHole) {
    // Flush it holds 6 x 6 x 5 = 180. The crown adds 144 - 20.17 = 123.83 and gives 303.83; the
    // dish takes as much away and leaves 56.17.
    part("lap", {bottom(), top({mill(6, 6, 0)})});
    EXPECT_EQ(weld("lap.prt", R"(
        var w = finishAll(builder())[0];
        [Contour.Convex, Contour.Concave].forEach(function (c) {
            edit(w, function (b) { b.SetContourtype(c); b.GetContourheight().SetValue(4); });
            print(volume(w));
        });)"),
              "303.83\n56.17\n");
}

// The hole of 12.7 mm is 0.5 inch wide, so a depth of 0.25 gives 0.25² pi x 0.25 = 0.049087 cubic
// inches. The levels are divided by 25.4, since the script sees coordinates in inches as well.
TEST_F(Plug, MeasuresInTheUnitsOfItsPart) {
    part("lap", {bottom(), top({drill(0, 12.7)})}, "--inch");
    EXPECT_EQ(weld("lap.prt", R"(
        print(manager.CreatePlugSlotBuilder(null).GetContourdepth().GetValue());
        var b = builder(level(plates[1], 15 / 25.4)[0], level(plates[0], 10 / 25.4)[0]);
        b.GetContourdepth().SetValue(0.25);
        var w = finishAll(b)[0];
        print(w.GetUserAttribute("Weld Volume").toFixed(6), +w.GetUserAttribute("Plug Diameter"));)"),
              "0.1\n0.049087 0.5\n");
}

TEST_F(Plug, WhatIsRefusedLeavesNothing) {
    // The small plate comes first and reaches from x = -60 to -40, so builder() takes it as the
    // lower one unless it is told otherwise. The wide one is the third body.
    part("lap", {block(-50, 0, 20, 20, 0, 10), top({drill(-50), drill(-42, 4), drill(-36, 4), drill(80)}), bottom()});
    // In turn: a dish as high as the weld is deep, a hole off the small plate, only the hole at
    // -36 which begins 2 beside that plate, no edges, no lower face, and four holes with an upper
    // range of 2. The count of objects has to stay the same after each.
    EXPECT_EQ(weld("lap.prt", R"(
        var before = count(), wide = level(plates[2], 10)[0];
        function refused(b) { print(code(function () { b.Commit(); }), count() === before); b.Destroy(); }
        var b = builder(null, wide);
        b.SetContourtype(Contour.Concave);
        b.GetContourheight().SetValue(5);
        refused(b);
        refused(builder()); // the last hole lies far beside the small plate
        refused(builder(null, level(plates[0], 10)[0], level(plates[1], 15)[0].GetEdges().filter(function (e) {
            return e.GetLength() < 20 && e.GetStartPoint().X > -39; // and this one right beside it
        })));
        b = builder();
        b.GetEdge1().Clear();
        refused(b);
        b = builder(null, wide);
        b.GetFace2().Clear();
        refused(b);
        var preferences = manager.CreatePreferenceBuilder();
        preferences.SetWeldidupperrange(2);
        preferences.Commit();
        preferences.Destroy();
        refused(builder(null, wide));)"),
              "3630022 true\n3630151 true\n3630151 true\n3630151 true\n3630151 true\n3630027 true\n");
}

TEST_F(Plug, EachHoleHasItsDesignFeatureInACollaborativeDesign) {
    part("lower", {bottom()});
    part("upper", {top({drill(-20), drill(20)})});
    seam("run " + in_tree("app/scripts/workset.js") + " hull lower+upper");
    // Commits by itself instead of through finishAll, so that the committed objects can be asked
    // for their design features. Two holes have to give two of these, told apart by the centroids
    // at x = -20 and 20.
    write("job.js", basics() + tools + R"(
        var plates = bodiesBelow(part), upper = level(plates[1], 15)[0], b = manager.CreatePlugSlotBuilder(null);
        b.GetFace1().ReplaceRules([rules.CreateFaceRule([upper])]);
        b.GetFace2().ReplaceRules([rules.CreateFaceRule(level(plates[0], 10))]);
        b.GetEdge1().ReplaceRules([rules.CreateEdgeRule(upper.GetHoleEdges())]);
        b.GetContourdepth().SetValue(5);
        b.Commit();
        b.GetCommittedObjects().forEach(function (w) {
            var design = QVOpen.PDM.CollaborativeDesign.GetDesignFeature(w);
            print(design.GetPdmClass(), two(w.GetUserAttribute("Weld Volume")), two(w.GetBodies()[0].GetCentroid().X),
                  told(w, "Connected Part 1", "Connected Part 2"));
        });)");
    const Outcome o = seam("run job.js hull.prt");
    EXPECT_EQ(o.out, "Zrk0ArcPlugSlotWeld 392.7 -20 lower upper\nZrk0ArcPlugSlotWeld 392.7 20 lower upper\n") << o.err;
}
