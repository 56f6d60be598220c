// Measurement patterns along trim edges and hems, from a script to the part file.
#include "tests/jobs/datum/panels.h"
#include <BRepBuilderAPI_Transform.hxx>
#include <regex>

using namespace panels;

namespace {
using Patterns = OnPanels;

// The upper face lies at z = 0 between the radii 70 and 100. The inner tool runs from z = -2 to 1,
// past both sides.
TopoDS_Shape ring() { return BRepAlgoAPI_Cut(disc(mm(0, 0, -1), 100, 1), disc(mm(0, 0, -2), 70, 3)).Shape(); }
// With the default ends, x = 13 to 124, the planes of a 25 grid that meet it are 25, 50, 75 and
// 100, and none touches an end.
TopoDS_Shape flange(double width, double from = 13, double to = 124) { return box(mm(from, 0, -1), mm(to, width, 0)); }
// The skin lies at z = 0 and faces down; the return flange at z = 4 faces up.
TopoDS_Shape hem() {
    // An open profile, so the prism is a sheet and not a solid. The bend has a radius of 2 and its
    // outermost line lies at y = -2. The sheet runs from x = 13 to 63; reversing it turns the
    // faces the way stated above.
    const TopoDS_Wire profile =
        BRepBuilderAPI_MakeWire(line(mm(13, 10, 4), mm(13, 0, 4)), arc(mm(13, 0, 4), mm(13, -2, 2), mm(13, 0, 0)),
                                line(mm(13, 0, 0), mm(13, 40, 0)));
    return BRepPrimAPI_MakePrism(profile, gp_Vec(0.05, 0, 0)).Shape().Reversed();
}

// The report looks at the set whose first point has x = 25 and a positive y, since the order of
// the sets isn't fixed here. Member 2 is its trim point, after two surface points.
constexpr char on_ring[] = R"(
    function rim(b) { return edges(function (p) { return near(Math.sqrt(p.X * p.X + p.Y * p.Y), 100) && near(p.Z, 0); }, b); }
    function report() {
        var all = sets(), at25 = all.filter(function (s) { var p = place(s.GetMembers()[0]); return near(p.X, 25) && p.Y > 0; })[0];
        print(all.length, all.reduce(function (n, s) { return n + s.GetMembers().length; }, 0), places(at25));
        print(axes(at25.GetMembers()[2]), values(at25.GetMembers()[2], ["Measurement Type", "Connected Part 1"]));
        editAll();
    })";
// All three points lie in the plane x = 25. The trim point is on the rim: sqrt(100² - 25²) =
// 96.8246. The surface points lie 2 and 22 inside it, on radii 98 and 78: sqrt(98² - 25²) =
// 94.7576 and sqrt(78² - 25²) = 73.885. The x axis (0.25, 0.9682, 0) points outward along the
// radius.
constexpr char ring_report[] = "12 36 25 94.7576 0, 25 73.885 0, 25 96.8246 0\n"
                               "x 0.25 0.9682 0 z 0 0 1 Measurement Trim ring\n12 unchanged\n";
// The path is the front upper edge, at y = 0 and z = 0. The index i picks the body in an assembly
// and is left out for a single part.
constexpr char on_flange[] = R"(
    function along(vectors, i) {
        return pattern([faceAt(0, body(i))], edges(function (p) { return near(p.Y, 0) && near(p.Z, 0); }, body(i)), vectors);
    })";
} // namespace

TEST_F(Patterns, ARingIsMeasuredWhereThePlanesCrossItSteeply) {
    panel("ring", ring());
    EXPECT_EQ(job("ring.prt", std::string(on_ring) + "finish(pattern([faceAt(0)], rim(), 2)); report();"), ring_report);
    EXPECT_HOLDS(listing("out.prt"), "at 25 96.8246 0  axis 0 0 1");
}
TEST_F(Patterns, TheRingMayLieInAComponentAndItsPathRunEitherWay) {
    // The ring is modelled 5 mm too low, and this matrix lifts it to z = 0 while turning it by
    // about 53 degrees, with x going to (0.6, 0.8, 0). It ends up just where ring() lies, so the
    // report must be the same word for word, even with the loop reversed.
    const Matrix4 turned = MTX4_csys_to_csys({0, 0, -0.005}, {1, 0, 0}, {0, 1, 0}, {}, {0.6, 0.8, 0}, {-0.8, 0.6, 0});
    assembly("wheel",
             {{"ring", BRepAlgoAPI_Cut(disc(mm(0, 0, -6), 100, 1), disc(mm(0, 0, -7), 70, 3)).Shape(), turned}});
    EXPECT_EQ(job("wheel.prt", std::string(on_ring) + R"(
        var b = pattern([faceAt(0, body(0))], rim(body(0)), 2);
        b.GetPatternpath().ReverseLoop(0);
        finish(b);
        report();)"),
              ring_report);
}

TEST_F(Patterns, TheWidthOfAFlangeDecidesAboutItsPoints) {
    // The first surface point lies 2 from the edge and the second 20 further on, but not nearer
    // than 2 to the far side: a width of 15 gives 15 - 2 = 13 instead of 22. At a width of 5 there
    // is just one surface point, in the middle at 2.5. The trim point comes last in each set.
    const std::pair<double, std::string> cases[] = {
        {30, "25 2 0, 25 22 0, 25 0 0"}, {15, "25 2 0, 25 13 0, 25 0 0"}, {5, "25 2.5 0, 25 0 0"}};
    for (const auto& [width, points] : cases) {
        // Each width gets a part name of its own, so the cases don't meet in one file.
        const std::string name = "flange" + std::to_string(int(width));
        panel(name, flange(width));
        EXPECT_EQ(job(name + ".prt", std::string(on_flange) + R"(
            finish(along(2));
            print(sets().map(function (s) { return round(place(s.GetMembers()[0]).X); }), places(sets()[0]));
            editAll();)"),
                  "25,50,75,100 " + points + "\n4 unchanged\n");
    }
}

TEST_F(Patterns, ThePathMayRunAllRoundThePanel) {
    panel("strip", flange(30));
    panel("lid", disc(mm(0, 0, -1), 100, 1));
    // With a grid of 100 the strip is crossed only at x = 100, once at y = 0 and once at y = 30,
    // and the offsets count inward from either side: 30 - 2 = 28 and 30 - 22 = 8. On the lid only
    // x = 0 gives points; the planes at -100 and 100 merely touch the rim. The sets are sorted
    // because their order depends on where the path starts.
    const std::string all_round = R"(
        var b = pattern([faceAt(0)], edges(function (p) { return near(p.Z, 0); }), 2);
        b.SetPlanemethod(P.PlaneMethodTypes.ParallelXCPlanes);
        b.SetGridincrement(100);
        finish(b);
        print(sets().map(places).sort().join("\n"));
        editAll();)";
    EXPECT_EQ(job("strip.prt", all_round), "100 2 0, 100 22 0, 100 0 0\n100 28 0, 100 8 0, 100 30 0\n2 unchanged\n");
    EXPECT_EQ(job("lid.prt", all_round), "0 -98 0, 0 -78 0, 0 -100 0\n0 98 0, 0 78 0, 0 100 0\n2 unchanged\n");
}

TEST_F(Patterns, APlaneMayHoldTheEndOfTheFlange) {
    // The ends at x = -50 and 0 coincide with planes of the grid, and both must still give a full
    // set.
    panel("flange", flange(15, -50, 0));
    EXPECT_EQ(job("flange.prt", std::string(on_flange) + R"(
        finish(along(2));
        print(sets().map(places).join("\n"));
        editAll();)"),
              "-50 2 0, -50 13 0, -50 0 0\n-25 2 0, -25 13 0, -25 0 0\n0 2 0, 0 13 0, 0 0 0\n3 unchanged\n");
}

TEST_F(Patterns, OfANotchTheTrimPointsLieOnThePickedEdge) { // also where a plane runs along one of its sides
    // The notch runs from x = 75 to 150, so its sides lie in two planes of the grid. In those
    // planes the trim point must still be at y = 50, on the picked edge, and not somewhere along
    // the side. The cutting box goes past the plate at the top, bottom and back.
    panel("notched", BRepAlgoAPI_Cut(box(mm(0, 0, -2), mm(240, 120, 0)), box(mm(75, 50, -3), mm(150, 121, 1))).Shape());
    EXPECT_EQ(job("notched.prt", R"(
        finish(pattern([faceAt(0)], edges(function (p) { return near(p.Y, 50) && near(p.Z, 0); })));
        print(sets().map(places).join("\n"));)"),
              "75 48 0, 75 50 0\n100 48 0, 100 50 0\n125 48 0, 125 50 0\n150 48 0, 150 50 0\n");
}

TEST_F(Patterns, AHemIsMeasuredOnItsReturnFlange) {
    panel("hem", hem());
    // A single plane at a chosen x makes one set per call, and pop takes the newest. The expected
    // y of 1.8584 is 5 - pi: from the outermost line of the hem, a quarter of the bend with radius
    // 2 uses up pi of 5 mm along the sheet, and the rest lies on the flange at z = 4. Both hem
    // methods must agree on this shape.
    EXPECT_EQ(job("hem.prt", R"(
        function lay(x, method) {
            var b = pattern(body().GetFaces(), edges(function (p) { return near(p.Y, 0) && near(p.Z, 0); }));
            b.SetType(P.Types.HemAndSurface);
            b.SetHemmethod(P.HemMethodTypes[method]);
            b.SetSpacingmethod(P.SpacingMethodTypes.SinglePlane);
            b.SetPlanelocation(x);
            finish(b);
            var set = sets().pop();
            print(places(set), axes(set.GetMembers()[1]), set.GetMembers()[1].GetUserAttribute("Measurement Type"));
        }
        lay(25, "MidPoint");
        lay(50, "NormalToBody");
        editAll();)"),
              "25 2 0, 25 1.8584 4 x 0 -1 0 z 0 0 1 Measurement Hem\n"
              "50 2 0, 50 1.8584 4 x 0 -1 0 z 0 0 1 Measurement Hem\n2 unchanged\n");
}

TEST_F(Patterns, AnEditKeepsTheDirectionAndTheOffsetsAlsoInInches) {
    panel("flange", flange(30), "--inch");
    // In inches the flange runs from x = 0.51 to 4.88, so the planes at 1, 2, 3 and 4 give four
    // sets.
    job("flange.prt", std::string(on_flange) + R"(
        var b = along(2);
        b.SetReversedirection(true);
        b.SetMaximumspacing(0.33);
        finish(b);)");
    // This is a second run, so the settings it reads back come from the saved part. The second
    // point lies at 0.08 + 0.33 = 0.41. Going from two surface vectors to one on an existing set
    // is refused, and the same builder then goes on with two. After the move to x = 1.5 the point
    // keeps its name MEA1, and undo and redo must switch between 1 and 1.5.
    EXPECT_EQ(next(R"(
        editAll();
        var set = sets()[0], b = manager.CreateEasyPatternBuilder(set);
        print(b.GetReversedirection(), round(b.GetTrimedgeoffset()), round(b.GetMaximumspacing()), axes(set.GetMembers()[0]));
        b.SetNumbersurfacevectors(1);
        print(code(function () { b.Commit(); }));
        b.SetNumbersurfacevectors(2);
        b.SetPlanelocation(1.5);
        session.SetUndoMark(true, "move");
        finish(b);
        print(places(set), set.GetMembers()[0].GetName());
        session.UndoToMark("move");
        print(places(set));
        session.Redo();
        print(places(set));)"),
              "4 unchanged\ntrue 0.08 0.33 x 0 -1 0 z 0 0 -1\n671793\n1.5 0.08 0, 1.5 0.41 0, 1.5 0 0 MEA1\n"
              "1 0.08 0, 1 0.41 0, 1 0 0\n1.5 0.08 0, 1.5 0.41 0, 1.5 0 0\n");
}

TEST_F(Patterns, OneWithoutAnyPointIsRefusedAndLeavesNothing) {
    assembly("door", {{"flange", flange(30)}});
    // Each call spoils one setting of an otherwise good builder, prints the code of the failed
    // commit and destroys the builder. The number of surface vectors is raised to 2 before the
    // spacing is set to 0, since along(1, 0) asks for only one. The last case has two faults at
    // once, and the code shows that the empty path counts before the zero grid.
    EXPECT_EQ(job("door.prt", std::string(on_flange) + R"(
        function refused(spoil) {
            var b = along(1, 0);
            spoil(b);
            print(code(function () { b.Commit(); }));
            b.Destroy();
        }
        refused(function (b) { b.SetType(P.Types.HemAndSurface); });
        refused(function (b) { b.SetPlanemethod(P.PlaneMethodTypes.ParallelYCPlanes); });
        refused(function (b) { b.GetSurfacevectorface().Clear(); });
        refused(function (b) { b.SetGridincrement(0); });
        refused(function (b) { b.SetDistancetolerance(0); });
        refused(function (b) { b.SetNumbersurfacevectors(2); b.SetMaximumspacing(0); });
        refused(function (b) { b.SetGridincrement(0); b.GetPatternpath().Clear(); }); // as for a set without surface points
        )"),
              "3630113\n3630115\n3630115\n670156\n674028\n670156\n3630115\n");
    // Seven refused commits must leave the part's listing as it was.
    EXPECT_EQ(listing("out.prt"), listing("door.prt"));
}

TEST_F(Patterns, TheExampleScriptListsItsPoints) {
    panel("flange", flange(30));
    // The builder only serves to look up the names of the face and the edge. It is destroyed
    // without a commit.
    const std::string picks = job("flange.prt", std::string(on_flange) + R"(
        var b = along(1);
        print(b.GetSurfacevectorface().GetObjects()[0].GetJournalidentifier(), b.GetPatternpath().GetObjects()[0].GetJournalidentifier());
        b.Destroy();)");
    // Puts quotes round each name and turns the line end into a space, so "a b" becomes "'a' 'b' "
    // and the grid can follow directly.
    const std::string quoted = std::regex_replace(picks, std::regex(R"((\S+)\s)"), "'$1' ");
    const Outcome o = seam("run " + in_tree("app/scripts/measure.js") + " flange.prt " + quoted + "100 -o out.prt");
    EXPECT_EQ(o.out + o.err, "MEA1  at 100 2 0  along 0 0 1\nMEA2  at 100 0 0  along 0 0 1\n");

    // An assembly doesn't measure again what its panel has measured.
    ASSERT_EQ(seam("run " + in_tree("app/scripts/assemble.js") + " door out").err, "");
    // Within the assembly the same face and edge are reached through the component, so their names
    // gain its prefix.
    const std::string there = std::regex_replace(quoted, std::regex("O2/"), "C2/O2/");
    EXPECT_EQ(seam("run " + in_tree("app/scripts/measure.js") + " door.prt " + there + "100").out,
              "2 more would lie where one is already, and were left out\n");

    // The face at z = -1 doesn't border the picked edge, which lies at z = 0. The printed line end
    // has to go before the name can be used as an argument.
    std::string underside = job("flange.prt", "print(faceAt(-1).GetJournalidentifier());");
    underside.pop_back();
    // Starts at the space after the first name, which leaves the edge with a space on both sides.
    const std::string edge = quoted.substr(quoted.find(' '));
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/measure.js") + " flange.prt " + underside + edge + "100").err,
                 "is no edge of " + underside);
}

TEST_F(Patterns, TheExampleScriptMeasuresPanelsThatStandAslant) {
    gp_Trsf turn;
    // Turns the x axis to (0.8, 0.6). The long side from the origin then follows y = 0.75 x up to
    // (160, 120), and a grid of 70 meets it at x = 0, 70 and 140, where y is 0, 52.5 and 105.
    turn.SetValues(0.8, -0.6, 0, 0, 0.6, 0.8, 0, 0, 0, 0, 1, 0);
    panel("aslant", BRepBuilderAPI_Transform(box(mm(0, 0, 0), mm(200, 100, 2)), turn, true).Shape());
    std::string picks = job("aslant.prt", R"(
        var top = faceAt(2), rim = top.GetEdges().filter(function (e) { return near(e.GetStartPoint().Y / 3, e.GetStartPoint().X / 4) && near(e.GetEndPoint().Y / 3, e.GetEndPoint().X / 4); });
        print("'" + top.GetJournalidentifier() + "' '" + rim[0].GetJournalidentifier() + "'");)");
    picks.pop_back();
    const Outcome o = seam("run " + in_tree("app/scripts/measure.js") + " aslant.prt " + picks + " 70");
    for (const char* place : {"  at 0 0 2 ", "  at 70 52.5 2 ", "  at 140 105 2 "}) EXPECT_HOLDS(o.out, place);
    EXPECT_EQ(std::ranges::count(o.out, '\n'), 6) << o.out; // and one beside each
}

TEST_F(Patterns, TheExampleScriptMeasuresEdgesThatLeanBesideOnesThatDoNot) {
    gp_Trsf tilt;
    tilt.SetRotation(gp::OX(), 17 * degrees);
    panel("tilted", BRepBuilderAPI_Transform(box(mm(3, 2, 0), mm(211.3, 107.9, 1.3)), tilt, true).Shape());
    // Area times the normal's z puts the large upward face first. Sorted by length, its edge 0 is
    // a short one, running up the slope, and edge 3 a long one along x. After the tilt the short
    // one still reaches y = 102.8, so the plane at 100 meets it.
    std::string picks = job("tilted.prt", R"(
        var top = body().GetFaces().sort(function (a, b) { return b.GetArea() * b.GetMiddle().Normal.Z - a.GetArea() * a.GetMiddle().Normal.Z; })[0];
        var rim = top.GetEdges().sort(function (a, b) { return a.GetLength() - b.GetLength(); });
        print("'" + top.GetJournalidentifier() + "' '" + rim[0].GetJournalidentifier() + "+" + rim[3].GetJournalidentifier() + "'");)");
    picks.pop_back();
    const Outcome o = seam("run " + in_tree("app/scripts/measure.js") + " tilted.prt " + picks + " 50");
    EXPECT_EQ(std::ranges::count(o.out, '\n'), 2 * (4 + 2))
        << o.out << o.err; // at x 50 to 200 and y 50 and 100, two each
}

// Lines of the grid cross the outer rim within 45 degrees at x and y of -50 to 50, the inner one at -25, 0 and 25: both
// ways, with two points each.
TEST_F(Patterns, TheExampleScriptMeasuresAllRimsOfAFaceAllAlong) {
    panel("ring", ring());
    // Both rims are passed as one argument, joined by "+". A plane at distance d from the middle
    // meets a rim of radius r at asin(d / r) off square. That is 30 degrees for 50 / 100 but 48.6
    // for 75 / 100, and 45.6 for 50 / 70, just too much on the inner rim.
    std::string picks = job("ring.prt", R"(
        print("'" + faceAt(0).GetJournalidentifier() + "' '" + faceAt(0).GetEdges().map(function (e) { return e.GetJournalidentifier(); }).join("+") + "'");)");
    picks.pop_back();
    const Outcome o = seam("run " + in_tree("app/scripts/measure.js") + " ring.prt " + picks + " 25");
    EXPECT_EQ(std::ranges::count(o.out, '\n'), 2 * (2 * 10 + 2 * 6)) << o.out << o.err;
}

TEST_F(Patterns, PointsFindTheirFlangeAgainWhenItsFileIsReplaced) {
    assembly("door", {{"flange", flange(30)}});
    // A grid of 100 leaves one plane, and so one surface point and one trim point, MEA1 and MEA2.
    job("door.prt", std::string(on_flange) + "var b = along(1, 0); b.SetGridincrement(100); finish(b);");
    std::filesystem::remove(dir / "flange.prt");
    // Only the far side moves, from y = 30 to 40. The measured edge at y = 0 stays, so both points
    // can be tied to it again.
    panel("flange", flange(40));
    const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " out.prt -o out.prt");
    EXPECT_TRUE(std::regex_match(o.out, std::regex("MEA1 MEA2  C2/\\S+  saved\n"))) << o.out << o.err;
}

TEST_F(Patterns, ThePathMayBeACurve) {
    panel("hem", hem());
    // The pattern starts without edges and then gets a line from x = 20 to 30 at y = 5 as its
    // path, which only the plane at x = 25 crosses. The surface point lies 2 further on, at y = 7.
    // Adding 0 turns a rounded -0 into 0.
    EXPECT_EQ(job("hem.prt", R"(
        var b = pattern(body().GetFaces(), []);
        b.GetPatternpath().ReplaceRules([rules.CreateCurveRule([QVOpen.CurveCollection(part).CreateLine(at(20, 5, 0), at(30, 5, 0))])]);
        b.SetType(P.Types.HemAndSurface);
        b.SetHemmethod(P.HemMethodTypes.NormalToBody);
        finish(b);
        print(sets()[0].GetMembers().map(function (f) { return +place(f).Y.toFixed(2) + 0; }), round(place(sets()[0].GetMembers()[1]).Z));
        editAll();)"),
              "7,0 4\n1 unchanged\n"); // the middle of the hem lies in its bend
}
