// Surface welds through the program. The flat panel ends at z = 10; the tube runs along x.
#include "tests/jobs/plugslot/shop.h"
#include "tests/shapes.h"
#include <fmt/format.h>
#include <numbers>

namespace {
// The tests make plates here, save them as parts and let a script weld them. Scripts report the
// number of curves, the estimated volume and the codes of the diagnostics, so an expected line can
// be worked out by hand: area times thickness, with 2 for the thickness and 10 for the width of a
// band unless a test sets others.
class Surface : public Shop {
  protected:
    // The arguments are the middle in x and y, the sizes in x and y, the lowest z and the height.
    // The panel thus reaches from -200 to 200 in x and from -100 to 100 in y.
    static BV_ENTITY_t panel() { return block(0, 0, 400, 200, 0, 10); }
    // A bar of radius 50 from x = -100 to 100; the argument seam turns it about its axis, which
    // decides where its wall begins.
    static BV_ENTITY_t tube(const Vector3& seam) { return bar({-100, 0, 0}, {1, 0, 0}, seam, 50, 200); }
    // Helpers put in front of each script. In line a y or z of 0 counts as left out, so z = 0
    // gives 30. In builder, null for the faces means the top of the first plate while an empty
    // list stays empty, and only an undefined thickness becomes 2, so that tests can pass 0.
    static std::string steps() {
        return tools + std::string(R"(
            var curves = QVOpen.CurveCollection(part), Way = QVOpen.GeometricUtilities.ProjectionOptions.DirectionType;
            var plates = part.GetComponents().length ? bodiesBelow(part) : part.GetBodies();
            function line(x0, x1, y, z) { return [curves.CreateLine(at(x0, y || 0, z || 30), at(x1, y || 0, z || 30))]; }
            function rectangle(x0, x1, y, z) {
                var p = [at(x0, -y, z), at(x1, -y, z), at(x1, y, z), at(x0, y, z)];
                return p.map(function (from, i) { return curves.CreateLine(from, p[(i + 1) % 4]); });
            }
            function circle(x, radius) { return [curves.CreateArc(at(x, 0, 30), X, Y, radius, 0, 360)]; }
            function builder(boundary, faces, thickness) {
                var b = manager.CreateSurfaceWeldBuilder(null);
                if (boundary.length) b.GetBoundary().ReplaceRules([rules.CreateCurveRule(boundary)]);
                b.GetPanel().ReplaceRules((faces || level(plates[0], 10)).map(function (f) { return rules.CreateFaceRule([f]); }));
                b.GetThickness().SetValue(thickness === undefined ? 2 : thickness);
                b.GetWidth().SetValue(10);
                return b;
            }
            function along(b, v) {
                b.GetProjectiondirection().SetType(Way.Vector);
                b.GetProjectiondirection().SetDirection(QVOpen.DirectionCollection(part).CreateDirection(O, v));
                return b;
            }
            function volume(w) { return two(w.GetUserAttribute("Estimated Volume")); }
            function report(w) {
                print([w.GetCurves().length, volume(w)].concat(w.GetDiagnostics().map(function (d) { return d.Code; })).join(" "));
                return w;
            }
        )");
    }
    std::string weld(const std::string& part, const std::string& script) const { return run(part, steps() + script); }
};
} // namespace

// A line of 100 gives 100 x 10 x 2 = 2000, and its curves come as two sides and then two ends. On
// the divided panel each side falls into three pieces, which makes 6 + 2 = 8 curves. A line on the
// border itself has one side on each face and both ends cut in two, hence 6.
TEST_F(Surface, ABandHasTwoSidesAndTwoEndsOnEachFace) {
    const BV_ENTITY_t divided = panel();
    // Borders at x = -20 and 20 divide the top into three faces.
    for (const double x : {-20, 20})
        BV_BODY_imprint_plane(divided, BV_PLANE_create({x * mm, 0, 0}, {1, 0, 0}, {0, 1, 0}), {});
    part("panel", {panel(), divided});
    // The cut at 24 characters ends after the first three digits of the volume. The bent line is
    // 100 + 40 long and gives 2800; of the line from 150 to 250 only 50 lie on the panel, hence
    // 1000. At y = 98 one side would lie at 103, beyond the panel: one curve is left, with a
    // warning, but the volume stays that of the full band.
    EXPECT_EQ(weld("panel.prt", R"(
        var w = report(finish(builder(line(-50, 50))));
        print(w.GetCurves().map(function (c) { return round(c.GetLength()); }).join(" "));
        print(told(w.GetCurves()[3], "ID", "Weld_Type", "Thickness", "Width", "Estimated Volume").slice(0, 24));
        print(report(finish(builder(line(-50, 50), level(plates[1], 10)))).GetName());
        var oblique = report(finish(builder([curves.CreateLine(at(-40, -30, 30), at(40, 30, 30))], level(plates[1], 10))));
        print(oblique.GetCurves().filter(function (c) { // the sides change face where the borders are
            return [c.GetStartPoint(), c.GetEndPoint()].every(function (p) { return near(Math.abs(p.X), 20); });
        }).length);
        report(finish(builder([curves.CreateLine(at(20, -50, 30), at(20, 50, 30))], level(plates[1], 10)))); // on an edge
        report(finish(builder(line(-50, 50).concat(curves.CreateLine(at(50, 0, 30), at(50, 40, 30))))));
        report(finish(builder([curves.CreateLine(at(-50, 0, 20), at(50, 0, 90))]))); // it climbs
        report(finish(builder(line(150, 250))));      // half of it is beside the panel
        report(finish(builder(line(-50, 50, 98))));)"), // no room for one side
              "4 2000\n100 100 10 10\npanel_0 Surface 2 10 200\n8 2000\npanel_1\n8 2000\n2\n6 2000\n6 2800\n4 2000\n4 "
              "1000\n1 "
              "2000 3630176\n");
    EXPECT_HOLDS(listing("out.prt"), "2000 mm3");
    // The line runs from x = 10 to 140, so 130 x 10 x 2 = 2600.
    EXPECT_EQ(seam("run " + in_tree("app/scripts/surface.js") + " panel.prt O2/F.6 2 10 10,10,10 140,10,10").out,
              "welded panel_0  2600 mm3\n");
}

// Flat for 47, 23 down at 70 degrees, flat for 38, 23 up, flat for 52. The line leaves out 10 at either end.
TEST_F(Surface, ABandDrawnAboveAFoldedPanelCoversItsFlanks) {
    // The lengths are measured along the sheet: 47 + 23 + 38 + 23 + 52 = 183, less 10 at either
    // end leaves 163, and 163 x 10 x 3 = 4890. Seen from above the panel is shorter, since each
    // flank takes only 23 cos 70 in x.
    const double aside = 23 * std::cos(70 * degrees), down = 23 * std::sin(70 * degrees), end = 137 + 2 * aside;
    std::vector<Point3> profile;
    for (const auto& [x, z] :
         {std::pair{0., 0.}, {47., 0.}, {47 + aside, -down}, {85 + aside, -down}, {85 + 2 * aside, 0.}, {end, 0.}})
        profile.push_back(Point3{x, 0, z} * mm);
    part("hat", {shapes::folded_sheet(profile, Vector3{0, 90, 0} * mm)});
    // With ProjectStraight the height of the line must not matter, so 0 and 17.3 give the same.
    // Without it the line at 17.3 is refused.
    EXPECT_EQ(weld("hat.prt", fmt::format("var end = {};", end - 10) + R"(
        function above(z) { return builder([curves.CreateLine(at(10, 33, z), at(end, 33, z))], plates[0].GetFaces(), 3); }
        [0, 17.3].forEach(function (z) {
            var b = above(z);
            b.ProjectStraight();
            print(volume(finish(b)));
        });
        print(code(function () { above(17.3).Commit(); })); // along the normals the flanks meet nothing of it
    )"),
              "4890\n4890\n3630170\n");
}

// The first area is 3 (100 x 60 - pi 10²) = 17057.52 and has no width. The second plate has a hole
// of radius 5, which lessens the volume without adding a curve: 2 (6000 - pi 5²) = 11842.92.
TEST_F(Surface, AnAreaIsWhatItsLargestLoopEnclosesWithoutTheOthers) {
    part("panel", {panel(), without(panel(), {bar({0, 0, -1}, {0, 0, 1}, {1, 0, 0}, 5, 12)})});
    // The leaning direction moves the loop by 9 for each 1 it falls; over 20 that is 180, so it
    // lands at 130 to 230 and 70 x 60 x 2 = 8400 stay on the panel. The circle at x = 50 has half
    // its area inside and takes only that half. The one at 100 lies outside, takes nothing and is
    // reported. Of two faces above each other the weld lies on the one met first, at z = 10.
    EXPECT_EQ(weld("panel.prt", R"(
        print(told(report(finish(builder(circle(0, 10).concat(rectangle(-50, 50, 30, 30)), null, 3))), "Width"));
        report(finish(along(builder(rectangle(-50, 50, 30, 30)), Z)));              // the direction leads away
        var leaning = builder(rectangle(-50, 50, 30, 30));                        // by 20 x 1.5, off the panel
        leaning.GetProjectiondirection().SetDirection(QVOpen.DirectionCollection(part).CreateDirection(O, at(9, 0, -1)));
        report(finish(leaning));
        report(finish(builder(rectangle(150, 250, 30, 30))));                       // over the border of the panel
        report(finish(builder(rectangle(-50, 50, 30, 30).concat(circle(50, 10))))); // a hole in the border of the weld
        report(finish(builder(rectangle(-50, 50, 30, 30).concat(circle(100, 10)))));
        report(finish(builder(rectangle(-50, 50, 30, 30), level(plates[1], 10))));  // the panel has a hole of its own
        var layers = along(builder(rectangle(-50, 50, 30, 30), level(plates[0], 0).concat(level(plates[0], 10))), at(0, 0, -1));
        print(two(report(finish(layers)).GetCurves()[0].GetStartPoint().Z));
        report(finish(builder(rectangle(-50, 50, 30, 30).concat(line(-20, 20))))); // a line encloses nothing
        var whole = builder([]);
        whole.GetBoundary().ReplaceRules([rules.CreateEdgeRule(level(plates[0], 10)[0].GetEdges())]);
        report(finish(whole));)"),
              "5 17057.52\nnull\n4 12000\n3 8400\n3 6000\n6 11685.84\n4 12000 670494\n4 11842.92\n4 12000\n10\n4 12000 "
              "3630170\n4 160000\n");
}

// 2 (140 * 50 - pi 13.7²), and of a ball of 100 the zone between 30 below and 20 above its middle.
TEST_F(Surface, TheRimOfAHoleAndRingsRoundABallBoundItAsOthersDo) {
    part("holed", {without(panel(), {bar({31, 0, -1}, {0, 0, 1}, {1, 0, 0}, 13.7, 20)})});
    // The rim is 2 pi 13.7 = 86 long and the outer edges at least 200, so the limit of 90 picks
    // the rim alone. Its edge and the drawn curves are given as two rules of one boundary.
    EXPECT_EQ(weld("holed.prt", R"(
        var b = builder(rectangle(-50, 90, 25, 30)), top = level(plates[0], 10)[0];
        b.GetBoundary().ReplaceRules([rules.CreateCurveRule(rectangle(-50, 90, 25, 30)),
                                      rules.CreateEdgeRule(top.GetEdges().filter(function (e) { return e.GetLength() < 90; }))]);
        report(finish(b));)"),
              "5 12820.71\n");
    // Each ring has the radius that the ball has at its height, sqrt(100² - z²), and so lies on
    // the surface.
    part("ball", {BV_BODY_create_solid_sphere({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.1)});
    EXPECT_EQ(weld("ball.prt", R"(
        var rings = [-30, 20].map(function (z) { return curves.CreateArc(at(0, 0, z), X, Y, Math.sqrt(10000 - z * z), 0, 360); });
        report(finish(builder(rings, plates[0].GetFaces())));)"),
              "2 62831.85\n"); // 2 pi 100 50 2
}

// If the second copy of a circle were taken for a hole in the first, nothing would be left; if the
// inner circle were counted twice in the other weld, too much would be taken away.
TEST_F(Surface, ALoopThatIsPickedTwiceCountsOnce) { // 2 pi 13.3², and 2 pi (23.7² - 13.3²)
    part("panel", {panel()});
    EXPECT_EQ(weld("panel.prt", R"(
        report(finish(builder(circle(0, 13.3).concat(circle(0, 13.3)))));
        report(finish(builder(circle(0, 23.7).concat(circle(0, 13.3), circle(0, 13.3)))));)"),
              "1 1111.43\n2 2417.77\n");
}

TEST_F(Surface, RoundATubeItLiesBetweenTwoRings) { // 43 apart: 2 pi 50 43 2
    part("tube", {tube({0, 0, 1})});
    // The ring at -20 is given twice and counts once, which leaves a pair. With three different
    // places there is no single stretch between two rings, and the weld is refused with 3630169.
    EXPECT_EQ(weld("tube.prt", R"(
        function round(places) {
            return builder(places.map(function (x) { return curves.CreateArc(at(x, 0, 0), Y, Z, 50, 0, 360); }), [largest(plates[0])]);
        }
        print(volume(finish(round([-20, 23, -20]))), code(function () { round([-20, 23, 41]).Commit(); }));)"),
              "27017.7 3630169\n");
}

// The same welds are made with the seam below and above, and the results must agree, although in
// the second case the seam runs right through the areas on top.
TEST_F(Surface, LiesOnATubeWhereverItsSeamIs) {
    for (const Vector3 seam : {Vector3{0, 0, -1}, Vector3{0, 0, 1}}) {
        part("tube", {tube(seam)});
        // A weld is "near" if its curves all start above the axis, so that it lies on the side the
        // boundary was drawn on and not opposite. Each call of say prints three words, which are
        // read back below in the same order.
        std::istringstream said(weld("tube.prt", R"(
            var wall = [largest(plates[0])];
            function ring(x, r) { return curves.CreateArc(at(x, 0, 0), Y, Z, r, 0, 360); }
            function by(type, b) { b.GetProjectiondirection().SetType(Way[type]); return b; }
            function say(b) {
                var w = finish(b), low = Math.min.apply(null, w.GetCurves().map(function (c) { return c.GetStartPoint().Z; }));
                print(volume(w), low > 0 ? "near" : "round", w.GetDiagnostics().length);
            }
            say(along(builder([ring(-20, 50), ring(20, 60)], wall), X));
            say(along(builder(rectangle(-20, 20, 30, 60), wall), at(0, 0, -1)));
            say(by("CurvePlaneNormal", builder(rectangle(-20, 20, 30, 60), wall)));
            say(builder(rectangle(-20, 20, 30, 60), wall));
            say(by("Vector", builder(rectangle(-20, 20, 30, 60), wall))); // without one
            say(builder(line(-50, 50, 0, 60), wall));
            say(builder([curves.CreateArc(O, Y, Z, 60, 10, 350)], wall));)"));
        // Straight down, a rectangle 60 wide covers an arc of 2 x 50 asin(30 / 50) = 64.35, and
        // 64.35 x 40 x 2 = 5148.01. Towards the axis from z = 60 it covers 2 x 50 atan(30 / 60) =
        // 46.36, which gives 3709.18. The arc of 340 degrees is 296.71 long on the wall and gives
        // 5934.12.
        const std::pair<double, std::string> expected[] = {{25132.74, ""},    {5148.01, "near"}, {5148.01, "near"},
                                                           {3709.18, "near"}, {3709.18, "near"}, {2000, "near"},
                                                           {5934.12, "round"}};
        for (const auto& [volume, side] : expected) {
            // These values cannot pass, so output that ends too early fails the test.
            double measured = 0;
            std::string where;
            int warnings = -1;
            said >> measured >> where >> warnings;
            EXPECT_NEAR(measured, volume, volume * 5e-4);
            // For the full ring the side is left empty and not compared.
            EXPECT_TRUE(side.empty() || where == side) << volume;
            EXPECT_EQ(warnings, 0) << volume;
        }
    }
}

TEST_F(Surface, CurvesKeepTheirTagsAndLooksWhenTheBoundaryChanges) {
    part("guide", {panel(), block(0, 0, 100, 20, 20, 10)});
    // The file that replaces the guide in the script; its edge is 150 long instead of 100, so the
    // volume rises from 2000 to 3000.
    step("longer", {panel(), block(0, 0, 150, 20, 20, 10)});
    // Other parts may refer to the curves, so names compares their identifiers with those of the
    // first commit. The colour 186 set by hand on one curve outlasts the new plate, the edited
    // thickness, undo and redo; a colour set in the builder then overrides it. Only the change
    // from a band to an area, 150 x 20 x 4 = 12000, makes other curves, and the old ones must be
    // gone: the part has 4.
    EXPECT_EQ(weld("guide.prt", R"(
        var b = builder([]), edge = level(plates[1], 30)[0].GetEdges().filter(function (e) { return e.GetLength() > 50; })[0];
        b.GetBoundary().ReplaceRules([rules.CreateEdgeRule([edge])]);
        b.GetLinecolorfontwidth().SetColor(36);
        b.GetLinecolorfontwidth().SetFont(QVOpen.DisplayableObject.ObjectFont.Dashed);
        var w = finish(b);
        function names() { return w.GetCurves().map(function (c) { return c.GetJournalidentifier(); }).join(); }
        function state() { print(volume(w), names() === first, w.GetCurves().map(function (c) { return c.GetColor(); }).join(), told(w.GetCurves()[0], "Width")); }
        function edit(change) { var b = manager.CreateSurfaceWeldBuilder(w); change(b); finish(b); state(); }
        var first = names();
        w.GetCurves()[1].SetColor(186);
        print(w.GetCurves()[2].GetLinefont() === QVOpen.DisplayableObject.ObjectFont.Dashed);
        QVOpen.PlateCollection(part).Replace("longer.step");
        QVOpen.Update.Run();
        state();
        session.SetUndoMark(true, "Edit");
        edit(function (b) { b.GetThickness().SetValue(4); });
        session.UndoToMark("Edit");
        state();
        session.Redo();
        state();
        edit(function (b) { b.GetLinecolorfontwidth().SetColor(6); });
        edit(function (b) { b.GetBoundary().ReplaceRules([rules.CreateEdgeRule(level(plates[1], 30)[0].GetEdges())]); });
        print(part.GetCurves().length);)"),
              "true\n3000 true 36,186,36,36 10\n6000 true 36,186,36,36 10\n3000 true 36,186,36,36 10\n"
              "6000 true 36,186,36,36 10\n6000 true 6,6,6,6 10\n12000 false 6,6,6,6 null\n4\n");
    // Opens the weld from the saved file and commits it unchanged, which must neither replace its
    // curves nor add any.
    write("again.js", R"(
        var part = QVOpen.find(""), w = QVOpen.Features.FeatureCollection(part).GetContents().pop(), curve = w.GetCurves()[2];
        QVOpen.Weld.WeldManager(part).CreateSurfaceWeldBuilder(w).Commit();
        print(w.GetCurves()[2].GetJournalidentifier() === curve.GetJournalidentifier(), part.GetCurves().length);)");
    EXPECT_EQ(seam("run again.js out.prt").out, "true 4\n");
}

// The curves go into a part of their own, SurfaceWeld.prt, and the work part stays the assembly.
// Lifting the panel by 5 must carry them from z = 10 to 15.
TEST_F(Surface, InANewComponentItFollowsItsPanel) {
    part("panel", {panel()});
    assembly("frame", {"panel"});
    // Taken before the job, to show afterwards that the weld wrote nothing into the panel.
    const std::string panel_before = listing("panel.prt");
    // The made components are read from the builder between Commit and Destroy.
    write("job.js", basics() + steps() + R"(
        var b = builder(line(-50, 50));
        b.SetDestination(QVOpen.Weld.SurfaceWeldBuilder.DestinationTypes.NewComponent);
        var w = report(b.Commit()), made = b.GetCommittedComponents();
        b.Destroy();
        print(made.length, QVOpen.PartCollection.GetWork() === part,
              QVOpen.PartCollection.Open("SurfaceWeld.prt").HasUserAttribute("SurfaceWeldPart"), told(w, "ID", "Connected Part 1"));
        QVOpen.Assemblies.ComponentAssembly(part).MoveComponent(part.GetComponents()[0], at(0, 0, 5));
        QVOpen.Update.Run();
        print(two(w.GetCurves()[0].GetStartPoint().Z));)");
    const Outcome o = seam("run job.js frame.prt -o frame.prt");
    EXPECT_EQ(o.out, "4 2000\n1 true true SurfaceWeld_0 panel\n15\n") << o.err;
    EXPECT_EQ(listing("panel.prt"), panel_before);
    EXPECT_HOLDS(listing("SurfaceWeld.prt"), "2000 mm3");
}

// The foot of the web is 91.3 long, so the band has 91.3 x 10 x 2 = 1826. Once the web is removed
// the curves and the volume stay, and 3630154 is added to the diagnostics.
TEST_F(Surface, KeepsItsCurvesWhenThePlateOfItsBoundaryIsTakenAway) {
    part("panel", {panel()});
    part("web", {block(13.7, 0, 91.3, 8, 10, 60)}); // with its middle at this x
    assembly("frame", {"panel", "web"});
    EXPECT_EQ(weld("frame.prt", R"(
        var foot = level(plates[1], 10)[0].GetEdges().filter(function (e) { return e.GetLength() > 50; })[0];
        var b = builder([], level(plates[0], 10));
        b.GetBoundary().ReplaceRules([rules.CreateEdgeRule([foot])]);
        var w = report(finish(b));
        remove(part.GetComponents()[1]);
        report(w);)"),
              "4 1826\n4 1826 3630154\n");
}

// The curves lie beside the plates, and the volume is that of what they leave.
TEST_F(Surface, LeavesOutPlatesThatStandOnItsPanel) {
    part("panel", {panel()});
    part("ribs", {block(0, 0, 8.3, 30, 10, 60), block(100, 0, 7, 200, 10, 60)});
    assembly("frame", {"panel", "ribs"});
    // The first rib takes 8.3 from the length of a band, (100 - 8.3) x 10 x 2 = 1834, and 8.3 x 30
    // from an area, 2 (8000 - 249) = 15502. The other rib is longer than the area is wide, so it
    // takes 7 x 80 there: 2 (6400 - 560) = 11680.
    EXPECT_EQ(weld("frame.prt", R"(
        [line(-50, 50), line(60, 140), line(-80, -20), rectangle(-50, 50, 40, 30), rectangle(60, 140, 40, 30)].forEach(function (boundary) {
            print(volume(finish(builder(boundary, level(plates[0], 10)))));
        });)"),
              "1834\n1460\n1200\n15502\n11680\n");
}

// The band is 10 wide. One post takes 3.7 of that, 23.1 long, and another one 10 of its length.
TEST_F(Surface, ABandIsNarrowerBesideAPost) {
    // The first post begins at y = 1.3 and the band ends at 5, which makes the 3.7. The second one
    // reaches from -17 to 23 and cuts right through the band.
    part("panel", {panel(), block(0, 11.3, 23.1, 20, 10, 60), block(80, 3, 10, 40, 10, 60)});
    // Beside the first post the band has 2 (1000 - 3.7 x 23.1) = 1829.06. The third line passes
    // both posts: 2 (1500 - 85.47 - 100) = 2629.06. The last one meets neither.
    EXPECT_EQ(weld("panel.prt", R"(
        [line(-50, 50), line(60, 100), line(-50, 100), line(-150, -50)].forEach(function (boundary) {
            print(volume(finish(builder(boundary))));
        });)"),
              "1829.06\n600\n2629.06\n2000\n");
}

// Of 100 x 60 the wall of the tube takes pi (20² - 17²), and a loop round it all of its 50 x 50.
TEST_F(Surface, CoversThePanelWithinATubeToo) {
    // The inner bar begins 1 below the outer one and ends 1 above it, so that the cut opens both
    // ends and leaves a tube.
    part("panel", {panel(), without(bar({0, 0, 10}, {0, 0, 1}, {1, 0, 0}, 20, 70),
                                    {bar({0, 0, 9}, {0, 0, 1}, {1, 0, 0}, 17, 72)})});
    // The panel inside the tube counts as covered, so only the wall is missing: 2 (6000 - 348.72)
    // = 11302.57. With the loop round the tube, 2 (6000 - 2500) = 7000, and the wall must not be
    // taken away a second time.
    EXPECT_EQ(weld("panel.prt", R"(
        print(volume(finish(builder(rectangle(-50, 50, 30, 30)))));
        print(volume(finish(builder(rectangle(-50, 50, 30, 30).concat(rectangle(-25, 25, 25, 30))))));)"),
              "11302.57\n7000\n");
}

TEST_F(Surface, LikeAFillTheFinderMakesItFitThePlatesThatStandThereNow) {
    part("panel", {panel()});
    part("rib", {block(0, 0, 8.3, 30, 10, 60)});
    assembly("frame", {"panel", "rib"});
    // The finder is given the fill, the band and the area together. With the rib in place they
    // have the volumes they were made with; once it is moved 150 away its 8.3 x 30 is filled
    // again, 100 x 80 x 2 = 16000 and 100 x 10 x 2 = 2000. Moving it back must bring back the
    // first values.
    EXPECT_EQ(weld("frame.prt", R"(
        var top = level(plates[0], 10), fill = manager.CreateFillBuilder(null), corners = QVOpen.PointCollection(part);
        fill.GetPlacementface().ReplaceRules([rules.CreateFaceRule(top)]);
        fill.SetCorner1(corners.CreatePoint(at(-50, -40, 10)));
        fill.SetCorner2(corners.CreatePoint(at(50, 40, 10)));
        fill.SetExtrudeheight(2);
        var layer = finish(fill).GetMembers().filter(function (f) { return f.GetFeatureType() === "WELD_FILL"; })[0];
        var band = finish(builder(line(-50, 50), top)), area = finish(builder(rectangle(-50, 50, 40, 30), top));
        [0, 150, -150].forEach(function (way) {
            QVOpen.Assemblies.ComponentAssembly(part).MoveComponent(part.GetComponents()[1], at(way, 0, 0));
            var finder = manager.CreateConnectedFaceFinderBuilder([layer, band, area]);
            finder.Reconnect(false, false);
            finder.Destroy();
            print(two(layer.GetBodies()[0].GetVolume()), volume(band), volume(area));
        });)"),
              "15502 1834 15502\n16000 2000 16000\n15502 1834 15502\n");
}

TEST_F(Surface, RunsAlongTheFootOfAWebInAComponentToo) {
    part("tee", {panel(), block(13.7, 0, 91.3, 8, 10, 60)});
    assembly("hall", {"tee"});
    // The helpers use the variables manager and plates, so both are set anew for the part of the
    // component before builder is called. The point at y = 4 is the middle of one foot of the web,
    // which is 8 thick.
    EXPECT_EQ(weld("hall.prt", R"(
        var tee = part.GetComponents()[0].GetPrototype();
        QVOpen.PartCollection.SetWork(tee);
        manager = QVOpen.Weld.WeldManager(tee);
        plates = tee.GetBodies();
        var b = builder([], level(plates[0], 10));
        b.GetBoundary().ReplaceRules([rules.CreateEdgeRule([nearest(plates[1].GetEdges(), at(13.7, 4, 10))])]);
        report(finish(b));)"),
              "4 1826\n");
}

TEST_F(Surface, NamesThePartsThatItsCurvesLieOn) {
    part("left", {block(50, 0, 100, 100, 0, 10)});
    part("right", {block(155, 0, 100, 100, 0, 10)});
    assembly("frame", {"left", "right"});
    // Each weld is given the faces of both plates, but it names only those its curves touch. The
    // rectangle from 60 to 150 reaches over both, and each circle lies on one.
    EXPECT_EQ(weld("frame.prt", R"(
        var tops = level(plates[0], 10).concat(level(plates[1], 10));
        [circle(50, 20), circle(155, 20), rectangle(60, 150, 20, 30)].forEach(function (boundary) {
            print(told(finish(builder(boundary, tops)), "Connected Part 1", "Connected Part 2"));
        });)"),
              "left null\nright null\nleft right\n");
}

TEST_F(Surface, HasItsDesignFeatureInTheSubsetOfItsPanel) {
    part("panel", {panel()});
    part("other", {block(0, 300, 100, 100, 0, 10)});
    seam("run " + in_tree("app/scripts/workset.js") + " hull panel other");
    // The first weld tracks 5 objects, one more than its 4 curves. The circle lies on the first
    // panel alone, yet the weld is refused with 3630160 because faces of both panels were picked.
    write("job.js", basics() + steps() + R"(
        function apart(b) { b.SetDestination(QVOpen.Weld.SurfaceWeldBuilder.DestinationTypes.NewComponent); return b; }
        var w = report(finish(apart(builder(line(-50, 50))))), design = QVOpen.PDM.CollaborativeDesign.GetDesignFeature(w);
        print(design.GetPdmClass(), design.GetTrackedObjects().length);
        try { finish(apart(builder(circle(0, 10), level(plates[0], 10).concat(level(plates[1], 10))))); } catch (e) { print(e.code); })");
    const Outcome o = seam("run job.js hull.prt");
    EXPECT_EQ(o.out, "4 2000\nZrk0SurfaceWeld 5\n3630160\n") << o.err;
}

// The builders and their curves exist before count is first called, so only what a failed Commit
// adds would show as "left something".
TEST_F(Surface, WhatIsRefusedLeavesNothing) {
    part("two", {panel(), block(300, 0, 200, 200, 0, 10)});
    EXPECT_EQ(weld("two.prt", R"(
        var narrow = builder(line(-50, 50)), exact = builder(line(-50, 50));
        narrow.GetWidth().SetValue(0);
        exact.SetDistancetolerance(0);
        [builder([]), builder(line(-50, 50), []), builder(line(-50, 50), null, 0), narrow, exact,
         builder(line(-50, 0).concat(line(10, 50))), builder(line(-50, 50, 500)), builder(circle(900, 10)),
         builder(line(150, 250), level(plates[0], 10).concat(level(plates[1], 10)))].forEach(function (b) {
            var before = count();
            print(code(function () { b.Commit(); }) + (count() === before ? "" : " left something"));
            b.Destroy();
        });)"),
              "670227\n672262\n670710\n671164\n674028\n3630169\n3630170\n3630171\n674991\n");
}

TEST_F(Surface, CoversATubeOrAConeBetweenItsOwnEdges) {
    // The cone widens from 30 to 30 + 40 x 0.75 = 60, with a slant height of 50.
    part("round",
         {tube({0, 0, 1}), BV_BODY_create_solid_cone({}, {0, 0, 1}, {1, 0, 0}, 30 * mm, 40 * mm, std::atan(0.75))});
    // A ring ends where it starts, so the filter keeps it; an edge that leads from one ring to the
    // other differs by 200 in x on the tube and by 30 on the cone. The results are 2 pi 50 x 200 x
    // 2 = 125663.71 and pi (30 + 60) x 50 x 2 = 28274.33.
    EXPECT_EQ(weld("round.prt", R"(
        plates.forEach(function (plate) {
            var wall = largest(plate), b = builder([], [wall]);
            b.GetBoundary().ReplaceRules([rules.CreateEdgeRule(wall.GetEdges().filter(function (e) {
                return Math.abs(e.GetStartPoint().X - e.GetEndPoint().X) < 1;
            }))]);
            report(finish(b));
        });)"),
              "2 125663.71\n2 28274.33\n");
}

// One side of the band leaves the second face 3 um before the bend. The line is 140.3546 long.
TEST_F(Surface, ABandCrossesTheBendsOfAFoldedSheet) {
    const std::pair<double, double> top[] = {
        {0, 0}, {47.663, 1.381}, {104.926, 4.024}, {130.315, -10.036}, {188.166, 11.289}, {240.857, 11.289}};
    std::vector<Point3> profile;
    for (const auto& [x, z] : top) profile.push_back(Point3{x, 150, z} * mm);
    // The lower side is added from the last point back to the first, so that the profile is one
    // closed loop that does not cross itself.
    for (auto p = std::rbegin(top); p != std::rend(top); ++p)
        profile.push_back(Point3{p->first, 150, p->second - 1.3718125317894354} * mm);
    part("folded", {shapes::prism(profile, Vector3{0, -150, 0} * mm)});
    // The long decimals keep the side as close to the bend as the case needs. The result is
    // 140.3546 x 1.34008 x 2 = 376.17.
    EXPECT_EQ(weld("folded.prt", R"(
        var tops = plates[0].GetFaces().filter(function (f) { return f.GetMiddle().Normal.Z > 0.1; }).reverse();
        var across = curves.CreateLine(at(43.9099058106815, 67.40095084412067, 100), at(177.37910368065553, 72.5297484279283, 100));
        var b = along(builder([across], tops), at(0, 0, -1));
        b.GetWidth().SetValue(1.3400830995943784);
        print(volume(finish(b)));)"),
              "376.17\n");
}

TEST_F(Surface, CrossesTheTopOfADome) { // where its seam ends
    part("dome", {BV_BODY_create_solid_sphere({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.1)});
    // Towards the middle of the ball the line covers 2 x 100 atan(50 / 120) = 78.96, which gives
    // 1579.16. Either side is cut in two at the top, and at 5 from the middle it is a little
    // shorter, 2 x 39.43 = 78.86.
    EXPECT_EQ(weld("dome.prt", R"(
        var sides = report(finish(builder([curves.CreateLine(at(0, -50, 120), at(0, 50, 120))], plates[0].GetFaces()))).GetCurves();
        print(sides.map(function (c) { return two(c.GetLength()); }).join(" "));)"),
              "6 1579.16\n39.43 39.43 39.43 39.43 10 10\n");
}

TEST_F(Surface, ALoopWhoseEndsMeetWithinTheToleranceIsClosed) {
    part("panel", {panel()});
    // The last line ends 0.02 beyond the first corner or 0.02 short of it. Both must close and
    // give 100 x 40 x 2 = 8000.
    EXPECT_EQ(weld("panel.prt", R"(
        [-0.02, 0.02].forEach(function (misfit) {
            var p = [at(-50, -20, 30), at(50, -20, 30), at(50, 20, 30), at(-50, 20, 30), at(-50, -20 + misfit, 30)];
            report(finish(builder(p.slice(1).map(function (to, i) { return curves.CreateLine(p[i], to); }))));
        });)"),
              "4 8000\n4 8000\n");
}

TEST_F(Surface, AnAreaLiesOnPlatesSideBySide) {
    // The three plates touch at x = 100 and 117 and differ in width, but each is wider than the
    // weld.
    part("row", {block(50, 0, 100, 100, 0, 10), block(108.5, -10, 17, 30, 0, 10), block(167, 0, 100, 80, 0, 10)});
    // Either long side is cut at the two joints into three pieces; with two ends and the circle
    // that makes 9. The volume is 2 (90 x 8 - pi 3²) = 1383.45.
    EXPECT_EQ(weld("row.prt", R"(
        var tops = plates.map(function (p) { return level(p, 10)[0]; });
        report(finish(builder(rectangle(60, 150, 4, 30).concat(circle(108.5, 3)), tops)));)"),
              "9 1383.45\n");
}

// The plates are 5 apart, and each carries two sides and one end, 6 curves in all. The weld is
// still made, but its volume is 0 and two codes tell of it.
TEST_F(Surface, AnAreaOverPlatesWithAGapCannotBeMeasured) {
    part("gap", {block(50, 0, 100, 100, 0, 10), block(155, 0, 100, 100, 0, 10)});
    EXPECT_EQ(weld("gap.prt", R"(
        var tops = level(plates[0], 10).concat(level(plates[1], 10));
        report(finish(builder(rectangle(60, 150, 20, 30), tops)));)"),
              "6 0 3630173 671385\n");
}

// The circle stands upright in the plane of X and Z, so from above it is only a line. How many
// curves it leaves is not compared.
TEST_F(Surface, ALoopThatIsSeenEdgeOnSaysThatItCoversNothing) {
    part("panel", {panel()});
    EXPECT_HOLDS(weld("panel.prt", "report(finish(builder([curves.CreateArc(at(0, 0, 40), X, Z, 10, 0, 360)])));"),
                 " 0 672184");
}

TEST_F(Surface, KeepsItsMeasuresWhenItIsImported) {
    part("panel", {panel()});
    weld("panel.prt", "finish(builder(rectangle(0, 100, 30, 30)));");
    // The next call of weld writes out.prt again, and both the script and its journal open the
    // weld under the other name.
    std::filesystem::rename(dir / "out.prt", dir / "welded.prt");
    EXPECT_EQ(weld("panel.prt", R"(
        var w = features().Import(QVOpen.PartCollection.Open("welded.prt")).pop();
        print(volume(w), told(w, "Width"));)"),
              "12000 null\n");
}

// A band 730 long and 3 thick, which is wider than the roll is round.
TEST_F(Surface, ABandCoversARollOnce) {
    const double round = 2 * std::numbers::pi * 158.5;
    for (const double width : {round - 40, round + 3, 1900., 2100.}) {
        part("roll", {bar({0, 0, 0}, {1, 0, 0}, {0, 0, -1}, 158.5, 811)});
        const std::string told = seam("run " + in_tree("app/scripts/surface.js") + " roll.prt O2/F.1 3 " +
                                      std::to_string(width) + " 40,0,200 770,0,200")
                                     .out;
        ASSERT_TRUE(told.starts_with("welded roll_0  ")) << told;
        const double expected = 730 * 3 * std::min(width, round);
        // The text before the number is 15 characters long, and stod stops at the unit behind it.
        EXPECT_NEAR(std::stod(told.substr(15)), expected, 2e-4 * expected) << width;
    }
}
