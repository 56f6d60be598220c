// Fills, laid by scripts: their outlines, strips, steps between panels, and edits.
#include "host/geometry/loft.h"
#include "host/geometry/make_curve.h"
#include "plates.h"
#include "tests/shapes.h"
#include <fmt/format.h>
#include <ranges>

namespace {
// Scripts and block() measure in millimetres, while the BV_ calls take metres, so 0.0007 there
// means 0.7 mm. The volumes expected by holds() follow one rule: area seen along the direction in
// which the layer rises, times its height. A fill on a ramp or a curved face therefore holds as
// much as a flat one with the same outline. Where a test sets no height, the numbers count on 2
// mm.
class Fills : public Adhesive {
  protected:
    // The script is appended to the line that defines top, so it can use that name for the upper
    // face at z = 0. The plate spans 200 by 100 mm and is 2 mm thick.
    void on_a_plate(const std::string& script) const {
        part("plate", {block({0, 0, -2}, {200, 100, 0})});
        job("plate", "var top = face(plates[0], 100, 50, 0);" + script);
    }
    // The upper plate must be the second body, since the script takes plates[0] as the base and
    // plates[1] as the pad standing on it.
    void on_a_step(BV_ENTITY_t upper_plate, const std::string& script) const {
        part("step", {block({0, 0, -2}, {200, 200, 0}), upper_plate});
        // The 9 passed to level() lies above the pads used here, which are 2 to 3.1 mm high, so
        // one line serves them all. has_face counts faces whose area is within 0.05 of the given
        // one and wants exactly two: a layer rising straight up has the same face below and above.
        job("step",
            R"(var both = [face(plates[0], 100, 100, 0), level(plates[1], 9)];
            function areas(fill) { return fill.GetBodies()[0].GetFaces().map(function (f) { return f.GetArea(); }); }
            function has_face(what, fill, area) {
                same(what + " has two faces of " + area, areas(fill).filter(function (a) { return Math.abs(a - area) < 0.05; }).length, 2);
            })" +
                script);
    }
};
} // namespace

TEST_F(Fills, CoverTheirOutline) {
    // Some of the sums: corners 10,10 and 70,50 give 60 x 40 x 2 = 4800. In the frame the circles
    // of radius 20 and 15 take away (400 + 225) pi, and the circle of radius 8 inside the first is
    // filled again, 64 pi x 2. Open outlines are closed by a straight line: the arc becomes a half
    // disc, the two lines a triangle of 600 mm2. The slanted circle shrinks to 0.6 of its area.
    // Twelve points joined by straight lines would give only 2400, so 2513.27 shows that a round
    // curve runs through them.
    on_a_plate(R"(
        var one = holds("corners", fills({on: [top], corners: [10, 10, 70, 50]})[0], 4800, at(40, 30, 1));
        same("written on it", [one.GetUserAttribute("ID"), one.GetUserAttribute("Weld_Type")], "SPW1,Fill");
        var two = fills({on: [top], within: [circle(100, 50, 20, 7), circle(150, 50, 10)]});
        var again = fills({on: [top], within: [circle(30, 70, 9.3), circle(30, 70, 9.3), circle(30, 70, 4.1)]});
        same("a circle that is drawn twice", again.length, 1);
        holds("with its hole", again[0], 2 * Math.PI * (9.3 * 9.3 - 4.1 * 4.1));
        holds("larger circle", two[0], 2513.27, at(100, 50, 1));
        holds("smaller circle", two[1], 628.32);
        var frame = [[10, 15], [190.5, 15], [190.5, 85], [10, 85]].map(function (p, i, all) {
            var next = all[(i + 1) % 4];
            return line(p[0], p[1], next[0], next[1]);
        });
        var cut = fills({on: [top], within: frame.concat(circle(60, 50, 20), circle(130, 40, 15), circle(60, 50, 8))});
        same("a loop within a loop is a hole", cut.length, 2);
        holds("with holes", cut[0], 2 * (180.5 * 70 - 625 * Math.PI));
        holds("an island in a hole", cut[1], 128 * Math.PI, at(60, 50, 1));
        var across = fills({on: [top], within: [circle(60, 50, 20), circle(85, 50, 20)]});
        same("loops that cross are no holes", across.length, 2);
        var notch = [line(10, 15, 40, 15), line(40, 15, 40, 33), line(40, 33, 10, 33), line(10, 33, 10, 15)];
        holds("a notch in the corner", fills({on: [top], within: frame.concat(notch)})[0], 2 * (180.5 * 70 - 540));
        var again = builders().CreateFillBuilder(cut[0]);
        again.SetExtrudeheight(1);
        holds("with holes, edited", finish(again), 180.5 * 70 - 625 * Math.PI);
        holds("an open arc", fills({on: [top], within: [curves().CreateArc(at(50, 50), X, Y, 20, 0, 180)]})[0], 400 * Math.PI);
        holds("an open chain", fills({on: [top], within: [line(10, 10, 40, 10), line(40, 10, 40, 50, 0)]})[0], 1200);
        var slanted = curves().CreateArc(at(50, 50, 9), X, at(0, 0.6, 0.8), 20, 0, 360);
        holds("projected", fills({on: [top], within: [slanted]})[0], 480 * Math.PI);
        var ring = [];
        for (var i = 0; i < 12; ++i) ring.push(point(50 + 20 * Math.cos(i * Math.PI / 6), 50 + 20 * Math.sin(i * Math.PI / 6)));
        holds("points", fills({on: [top], within: ring})[0], 2513.27, null, 0.002);
        holds("over the border", fills({on: [top], corners: [180, 10, 260, 50]})[0], 1600);
        var turned = QVOpen.CoordinateSystemCollection(part).CreateCoordinateSystem(O, at(1, 1, 0), at(-1, 1, 0));
        holds("turned", fills({on: [top], corners: [50, 20, 50, 60], set: {Orientation: turned}})[0], 1600, at(50, 40, 1));)");
    // The calls below add a face, a height, two corners and, if wanted, a normal to this command.
    const std::string script = "run " + in_tree("app/scripts/fill.js") + " plate.prt ";
    // The layer is saved under another name, so plate.prt stays without fills and the later calls
    // start again at SPW1.
    EXPECT_EQ(seam(script + "O2/F.6 2 10,10,0 70,50,0 -o layer.prt").out, "laid SPW1  4800 mm3\n");
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/symbols.js") + " layer.prt").out, "SPW1  without a symbol");
    // The corners differ by 60 mm in x and 1 mm in z, so the rectangle stands upright: 60 x 1 x 2
    // = 120. The face supplies the normal if none is given, and both ways must agree.
    for (const char* normal : {"", " 0,-1,0"}) // on the upright edge
        EXPECT_EQ(seam(script + "O2/F.3 2 10,0,-2 70,0,-1" + normal).out, "laid SPW1  120 mm3\n");
    // Both outlines collapse to a line. In the first, the normal 0,0,1 lays the rectangle flat
    // although its corners share y = 0; in the second, the corners share y = 10.
    for (const char* flat : {"O2/F.3 2 10,0,-2 70,0,-1 0,0,1", "O2/F.6 2 10,10,0 70,10,0"})
        EXPECT_HOLDS(seam(script + flat).err, "3630106: The outline of the fill encloses no area");
    // Here the outline is sound, but it begins at x = 210, beyond the plate's end at 200, which
    // gives a different error from an empty outline.
    EXPECT_HOLDS(seam(script + "O2/F.6 2 210,10,0 270,50,0").err, "3630108: The placement faces give no surface");
}

TEST_F(Fills, TellWhenTheyLieWithinTheirPlate) {
    // The sign of the height counts along z, not away from the face. From the underside at z = -2,
    // a height of 1.3 ends at -0.7, inside the plate, and is reported; -1.3 ends at -3.3, in the
    // open, and is not.
    on_a_plate(R"(
        [[top, 1.3, ""], [top, -1.3, "3630291"], [level(plates[0], -2), 1.3, "3630291"], [level(plates[0], -2), -1.3, ""]].forEach(
            function (c) {
                var fill = fills({on: [c[0]], corners: [10, 10, 70, 50], height: c[1]})[0];
                same(c[0].GetJournalidentifier() + " " + c[1], fill.GetDiagnostics().map(function (d) { return d.Code; }), c[2]);
            });)");
}

TEST_F(Fills, EndAtPlatesThatStandOnTheirPanel) {
    part("panel", {block({0, 0, -2}, {200, 100, 0})});
    part("ribs", {block({40, 20, 0}, {46, 60, 30}), block({80, 0, 0}, {87.3, 100, 30})});
    part("lid", {block({120, 0, 1.2}, {200, 100, 3})});
    // The order matters: the script finds the panel as component 0 and the ribs as component 1.
    assembly("frame", {"panel", "ribs", "lid"});
    // Ribs are cut out of the layer: the first takes 6 x 40 from 60 x 80, the second a band of 7.3
    // from a width of 40. Under the lid the layer stops at the gap of 1.2 instead of 2. The move
    // by -20, 15 brings the first rib to x 20 to 26 and y 35 to 75, so it covers 6 x 5 of the late
    // fill. That fill keeps its full volume and carries a note until an edit recomputes it.
    job("frame", R"(
        var top = face(part.GetComponents()[0].GetBodies()[0], 100, 50, 0);
        [["beside a rib", [10, 10, 70, 90], 2 * (60 * 80 - 6 * 40)], ["on both sides of one", [70, 10, 110, 90], 2 * 80 * (40 - 7.3)],
         ["up to a lid", [130, 10, 170, 90], 1.2 * 40 * 80], ["away from all", [50, 10, 75, 90], 2 * 25 * 80]].forEach(function (c) {
            each(c[0], function (what) { holds(what, fills({on: [top], corners: c[1]})[0], c[2]); });
        });
        var late = fills({on: [top], corners: [1, 70, 39, 90]})[0]; // a rib is moved into it, and the edit ends there
        QVOpen.Assemblies.ComponentAssembly(part).MoveComponent(part.GetComponents()[1], at(-20, 15, 0));
        same("runs through a rib", late.GetNotes().map(function (n) { return n.Code; }), 3630278);
        holds("until it is edited", late, 2 * 38 * 20);
        holds("and then ends there", finish(builders().CreateFillBuilder(late)), 2 * (38 * 20 - 6 * 5));
        same("without a note", late.GetNotes().length, 0);)");
}

// The walls of a hat section are upright, and 38 mm below its top lie the flanges.
TEST_F(Fills, EndAtTheBendsOfTheirPanel) {
    // Makes a hat section 200 mm long whose top is twice half wide, in sheet 1.5 mm thick. It is
    // carved from a full block: two cuts free the space above the flanges, and a third hollows it
    // out from below.
    const auto hat = [](double half) {
        const BV_ENTITY_t solid = block({0, -half - 20, 0}, {200, half + 20, 38});
        const BV_list around{block({0, -half - 20, 1.5}, {200, -half, 38}), block({0, half, 1.5}, {200, half + 20, 38}),
                             block({0, 1.5 - half, 0}, {200, half - 1.5, 36.5})};
        BV_BODY_boolean_2(solid, around, {.function = BV_subtract});
        BV_list bends = BV_BODY_ask_edges(solid);
        // Only edges that run along x stay in the list, as the cosine of their angle to x is at
        // least 0.5. The edges at the two ends must stay sharp.
        std::erase_if(bends, [](BV_ENTITY_t e) { return std::abs(BVP_EDGE_EvaluateTangentAtMidpoint(e).x) < 0.5; });
        // The blends take 0.7 mm from either side of the top, so its flat part is 90 - 1.4 = 88.6
        // mm wide for a half of 45, and 70.6 for 36.
        BV_BODY_fix_blends(bends, 0.0007);
        return solid;
    };
    part("hat", {hat(45)});
    step("narrower", {hat(36)});
    assembly("roof", {"hat"});
    // The first word of the call is the script's file, the rest its arguments, and roof.prt goes
    // between them. The part is read from and saved to the same file, so the calls below build on
    // one another and their order counts. A call needs a space even without arguments, because
    // substr throws when find meets none.
    const auto script = [this](const std::string& call) {
        const std::size_t words = call.find(' ');
        return seam("run " + in_tree("app/scripts/" + call.substr(0, words)) + " roof.prt" + call.substr(words) +
                    " -o roof.prt")
            .out;
    };
    // The name of the top face is read from the listing: find the middle point 100 0 38, go back
    // to the plane it belongs to, then back to the name that starts with C2/ and ends at the next
    // space.
    const std::string shown = seam("show roof.prt").out, middle = "  middle 100 0 38 ";
    const std::size_t end = shown.rfind("  plane", shown.find(middle)), start = shown.rfind("C2/", end);
    const std::string top = shown.substr(start, shown.find(' ', start) - start);
    // This one stays within the flat top: 150 x 76 x 2 = 22800.
    EXPECT_EQ(script("fill.js " + top + " 2 20.3,-38,38 170.3,38,38"), "laid SPW1  22800 mm3\n");
    // The corners reach to y = -60 and 60, past both bends, yet the layer covers only the flat
    // width: 10 x 88.6 x 1 = 886.
    EXPECT_EQ(script("fill.js " + top + " 1 180,-60,38 190,60,38"), "laid SPW2  886 mm3\n");
    // From here on the panel has a top only 70.6 mm wide, narrower than the 76 mm of the first
    // fill.
    script("replace.js C2 narrower.step");
    // Called without arguments at this point, the script answers with the command to use; with
    // all, it puts both fills on the face of the new panel.
    EXPECT_HOLDS(script("reconnect.js "), "reconnect.js roof.prt all");
    EXPECT_HOLDS(script("reconnect.js all"), "SPW1 SPW2  " + top + "  saved\n");
    EXPECT_HOLDS(seam("show roof.prt").out, "  21180 mm3"); // 150 x 70.6 x 2
    EXPECT_HOLDS(script("reconnect.js "), "SPW1 SPW2  " + top + "  saved\n");
}

// A layer goes over sharp bends of 45 degrees, and in steps up to 60, however the sheet lies; not over sharper ones.
TEST_F(Fills, GoOnOverBendsThatEqualTheirLimit) {
    std::string cases;
    BV_list sheets;
    for (const auto& [bend, slope, goes_on] : {std::tuple{45., 45., true}, {30., 60., true}, {46., 46., false}})
        for (const double turn : {0., 0.3, 1.234, 2.9}) { // about x
            // Turns a point about x and shifts it by 100 mm for each sheet made so far. The sheets
            // are 80 mm wide, so they stay 20 mm apart. It reads the size of the list when called,
            // so the profile and both corners must be worked out before the sheet is added.
            const auto at = [&](double x, double y, double z) {
                return Point3{x + 100. * static_cast<double>(sheets.size()), y * std::cos(turn) - z * std::sin(turn),
                              y * std::sin(turn) + z * std::cos(turn)};
            };
            // Each slope starts and ends with a facet 3 mm long, inclined by bend; a and b are its
            // run and rise.
            const double a = 3 * std::cos(bend * degrees), b = 3 * std::sin(bend * degrees);
            // The whole slope consists of the two facets and 19 mm between them at the steeper
            // angle. With 30 and 60 degrees the sheet thus turns by 30 at a time, and with 46 and
            // 46 it turns by 46 at once.
            const double y = 2 * a + 19 * std::cos(slope * degrees), z = 2 * b + 19 * std::sin(slope * degrees);
            std::vector<Point3> profile;
            std::vector<std::pair<double, double>> half{
                {30, 0}, {30 + a, b}, {30 + y - a, z - b}, {30 + y, z}, {80 + y, z}};
            // The half is mirrored, outermost point first, so that the ten points run from one end
            // to the other. They span nine facets, and the flat middle from -30 to 30 is the
            // fifth, which the script takes as GetFaces()[4].
            for (const auto& [along, up] : half | std::views::reverse) profile.push_back(at(0, -along, up) * 1e-3);
            for (const auto& [along, up] : half) profile.push_back(at(0, along, up) * 1e-3);
            const Point3 p = at(13.1, -71.3, 0), q = at(61.4, 71.3, 0);
            // The corners are 48.3 by 142.6 mm apart. A layer that goes on fills all of that; one
            // that stops at the first bend keeps the 60 mm of the flat middle.
            cases += fmt::format("[{}, at({}, {}, {}), at({}, {}, {}), {}],", slope, p.x, p.y, p.z, q.x, q.y, q.z,
                                 2 * 48.3 * (goes_on ? 142.6 : 60));
            sheets.push_back(shapes::folded_sheet(profile, {0.08, 0, 0}));
        }
    part("bends", sheets);
    // The corners are created on the middle face itself, and the layer rises from that face, so
    // the expected volume is the same for every turn of the sheet.
    job("bends", "[" + cases + R"(].forEach(function (c, i) {
        each("sheet " + i + " with " + c[0] + " degrees", function (what) {
            var middle = plates[i].GetFaces()[4], b = fillBuilder({on: [middle]}), points = QVOpen.PointCollection(part);
            b.SetCorner1(points.CreatePointOnFace(middle, c[1]));
            b.SetCorner2(points.CreatePointOnFace(middle, c[2]));
            b.RiseFromFace();
            holds(what, fillsOf(finish(b))[0], c[3]);
        });
    });)");
}

TEST_F(Fills, LieOnCurvedFaces) {
    const BV_ENTITY_t pipe = BV_BODY_create_solid_cyl({0, -0.05, 0}, {0, 1, 0}, {0, 0, -1}, 0.05, 0.1);
    const BV_ENTITY_t below = block({-60, -60, -60}, {60, 60, 0});
    // Taking away everything below z = 0 leaves half a cylinder of radius 50.
    part("pipe", BV_BODY_boolean_2(pipe, below, {.function = BV_subtract}).bodies);
    // The volume is that of a flat square, 60 x 60 x 2, but the base follows the curve: 100 x
    // asin(30 / 50) x 60 = 3861.01.
    job("pipe", R"(
        var fill = holds("pipe", fills({on: [face(plates[0], 0, 0, 32)], corners: [-30, -30, 30, 30]})[0], 7200);
        near("base", Math.max.apply(null, fill.GetBodies()[0].GetFaces().map(function (f) { return f.GetArea(); })), 3861.01);)");
    const BV_ENTITY_t halves = BV_BODY_create_solid_cyl({0, -0.05, 0}, {0, 1, 0}, {0, 0, -1}, 0.05, 0.1);
    // The imprinted plane z = 0 divides the round face lengthwise. The outline then reaches to x =
    // 47, close to the dividing line at 50, where the surface is already steep.
    BV_BODY_imprint_body(halves, BV_BODY_create_sheet_rectangle({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, 0.2, 0.2), {});
    part("halves", {halves});
    job("halves", R"(
        holds("both halves", fills({on: [face(plates[0], 30, 0, 40)], corners: [-47, -30, 47, 30]})[0], 2 * 94 * 60);)");
    part("bar", {BV_BODY_create_solid_cyl({0, -0.05, 0}, {0, 1, 0}, {0, 0, 1}, 0.05, 0.1)});
    // The limit of 10000 mm2 leaves out the ends, which have 7854 each. Seen from above, the round
    // face lies twice within the outline; 7200 instead of 14400 shows that the far side stays
    // bare. An outline wider than the bar may be refused, but if it is accepted it must cover the
    // full 100 x 60.
    job("bar", R"(
        var round_face = plates[0].GetFaces().filter(function (f) { return f.GetArea() > 10000; });
        holds("its near side alone", fills({on: round_face, corners: [-30, -30, 30, 30]})[0], 7200, at(0, 0, 47.81));
        var wide = fillBuilder({on: round_face, corners: [-60, -30, 60, 30]});
        if (!code(function () { wide.Commit(); })) holds("wider than the bar", wide.GetCommittedObjects()[0], 12000);
        wide.Destroy();)");
    part("panel", {shapes::free_form_panel(0.2, 0.02)});
    job("panel", R"(holds("panel", fills({on: plates[0].GetFaces(), corners: [-30, -30, 30, 30]})[0], 7200);)");
    part("roof", {shapes::folded_sheet({{0, 0, 0}, {0.1, 0, 0}, {0.18, 0, -0.06}}, {0, 0.06, 0})});
    // The fold is at x = 100. With the seed face the layer continues down the slope, 40 x 40 x 2;
    // without it, only the 20 mm on the picked face are covered.
    job("roof", R"(
        var flat = [face(plates[0], 50, 30, 0)];
        holds("from a seed", fills({on: flat, corners: [80, 10, 120, 50]})[0], 3200);
        holds("one face", fills({on: flat, corners: [80, 10, 120, 50], set: {UseSeedFace: false}})[0], 1600);)");

    // Seen along the normal of one slope, those of the other ribs lie behind it and before it.
    std::vector<Point3> ribs;
    for (const double x : {0., 0.16, 0.32})
        for (const Point3& p : {Point3{0, 0, 0}, {0.05, 0, 0}, {0.08, 0, 0.025}, {0.13, 0, 0.025}})
            ribs.push_back(p + Vector3{x, 0, 0});
    part("ribs", {shapes::folded_sheet(ribs, {0, 0.06, 0})});
    // on_slope measures along the incline, which rises 25 over a run of 30. The rectangle is (30 -
    // 10.5) x (50 - 10) x 2 = 1560 on each rib; a layer on a neighbour's slope as well would add
    // to it.
    job("ribs", R"(
        [0, 160, 320].forEach(function (x) {
            function on_slope(along, y) { return point(x + 50 + 30 * along / Math.hypot(30, 25), y, 25 * along / Math.hypot(30, 25)); }
            var upright = QVOpen.CoordinateSystemCollection(part).CreateCoordinateSystem(O, at(30, 0, 25), Y);
            each("rib at " + x, function (what) {
                holds(what, fills({on: [face(plates[0], x + 65, 30, 12.5)], set: {Orientation: upright, Corner1: on_slope(10.5, 10), Corner2: on_slope(30, 50)}})[0], 1560);
            });
        });)");
}

// The first is a hip roof that stands aslant in its part: its eaves are level, and run along none of the axes. The
// others slope both ways, by 1 to 37 degrees.
TEST_F(Fills, TheSidesFollowTheEdgesOfThePanelHoweverItSlopes) {
    const struct {
        const char* name;
        Vector3 along, across;
    } panels[] = {{"hip", {0.8, 0.6, 0}, {-0.48, 0.64, 0.6}},
                  {"hood", {0.96, 0, 0.28}, {-0.28 * 11 / 61, 60. / 61, 0.96 * 11 / 61}},
                  {"roof", {9999 / 10001., 0, -200 / 10001.}, {200 / 10001. * 0.28, 0.96, 9999 / 10001. * 0.28}},
                  {"wing", {0.96, 0, 0.28}, {-0.0784, 0.96, 0.2688}},
                  {"pillar", {12 / 13., 0, 5 / 13.}, {-3 / 13., 0.8, 7.2 / 13}}};
    for (const auto& [name, u, v] : panels) {
        // The outline has one slanted side, so only some of its edges agree with u and v. The
        // thickness of 4 mm goes against cross(u, v), which leaves the face through the given
        // points on top.
        part(name, {shapes::prism({{}, Point3{} + u * 0.2, Point3{} + u * 0.13 + v * 0.09, Point3{} + v * 0.09},
                                  cross(u, v) * -0.004)});
        // Braces that belong to the script are doubled for fmt. The corners are given in u and v
        // and no orientation is set: 82.5 x 54.3 x 2 comes out only if the sides of the rectangle
        // run along u and v, since other directions would span another rectangle between the same
        // corners.
        job(name, fmt::format(R"(
            function place(u, v) {{ return at({} * u + {} * v, {} * u + {} * v, {} * u + {} * v); }}
            function on_slope(u, v) {{ return QVOpen.PointCollection(part).CreatePoint(place(u, v)); }}
            var middle = place(50, 40), b = fillBuilder({{on: [face(plates[0], middle.X, middle.Y, middle.Z)],
                set: {{Corner1: on_slope(10.3, 7.1), Corner2: on_slope(92.8, 61.4), ExtrudeHeight: 2}}}});
            b.RiseFromFace();
            holds("between its corners", fillsOf(finish(b))[0], 82.5 * 54.3 * 2);)",
                              u.x, v.x, u.y, v.y, u.z, v.z));
    }
}

TEST_F(Fills, RampDownFromAStraightEdge) {
    // The ramp falls 2 mm over 2 mm, so across 60 mm it measures 60 x 2 x sqrt(2) = 169.71. At the
    // pad's corner the ramp widens from 30 at the top to 32 at the foot, 31 on average. The strip
    // is 40 mm long in plan, of which 2 lie on the ramp and count as 2 x sqrt(2).
    on_a_step(block({50, 100, 0}, {150, 200, 2}), R"(
        each("edge", function (what) { has_face(what, holds(what, fills({on: both, corners: [70, 70, 130, 130], height: 1})[0], 3600), 169.71); });
        each("corner", function (what) { // both ramps end on the mitre
            has_face(what, holds(what, fills({on: both, corners: [20, 70, 80, 120], height: 1})[0], 3000), 31 * 2 * Math.SQRT2);
        });
        each("aslant", function (what) { holds(what, fills({on: both, within: [circle(100, 110, 20)], height: 1})[0], 400 * Math.PI); });
        each("strip", function (what) {
            var strip = holds(what, fills({on: both, strips: [at(100, 100)], height: 1})[0], 200);
            near("its length", strip.GetUserAttribute("Segment Length"), 38 + 2 * Math.SQRT2);
        });)");
}

TEST_F(Fills, RampDownIntoANarrowNotch) {
    // The notch is 1.6 mm wide and the pad 3.1 high, so ramps of 45 degrees from its two sides
    // would meet long before they reach the bottom. The volume must still be 60 x 60 x 1.
    const BV_ENTITY_t pad = block({50, 100, 0}, {150, 200, 3.1}), notch = block({99.2, 90, -1}, {100.8, 108.4, 9});
    BV_BODY_boolean_2(pad, {notch}, {.function = BV_subtract});
    on_a_step(pad, R"(holds("notch", fills({on: both, corners: [70, 70, 130, 130], height: 1})[0], 3600);)");
}

TEST_F(Fills, RampDownFromASplineEdge) {
    const std::vector<Point3> wave{{0.02, 0.1, 0}, {0.06, 0.11, 0}, {0.1, 0.095, 0}, {0.14, 0.108, 0}, {0.18, 0.1, 0}};
    const Point3 left{0.02, 0.19, 0}, right{0.18, 0.19, 0};
    // The four curves join end to end in this order and close the outline; the sweep by 2 mm then
    // makes the sheet a solid.
    const BV_ENTITY_t plate =
        FlatSheet({CurveThrough(wave), BVP_BCURVE_create_line_segment(wave.back(), right),
                   BVP_BCURVE_create_line_segment(right, left), BVP_BCURVE_create_line_segment(left, wave.front())});
    BV_BODY_sweep(plate, {0, 0, 0.002}, false);
    // A straight ramp would have 169.71 mm2. The wavy edge is longer, hence the range from 170 to
    // 190 instead of an exact area.
    on_a_step(plate, R"(
        var fill = holds("spline", fills({on: both, corners: [70, 70, 130, 130], height: 1})[0], 3600);
        same("ramps, a little longer than straight ones", areas(fill).filter(function (a) { return a > 170 && a < 190; }).length, 2);
        holds("round its corner", fills({on: both, corners: [5, 70, 65, 130], height: 1})[0], 3600);)");
}

TEST_F(Fills, GoDownThroughAHoleOnlyWhenItIsTheInnerBoundary) {
    const BV_ENTITY_t drill = BV_BODY_create_solid_cyl({0.1, 0.1, -0.01}, {0, 0, 1}, {1, 0, 0}, 0.01, 0.02);
    // The outline lies wholly on the pad. Left open, the hole of radius 10 is missing from the
    // layer. Picked as inner boundary, it is lined with a ramp that narrows over its depth of 2 mm
    // to a bottom of radius 8, or 64 pi.
    on_a_step(BV_BODY_boolean_2(block({50, 50, 0}, {150, 150, 2}), drill, {.function = BV_subtract}).bodies.at(0), R"(
        var square = {on: both, corners: [70, 70, 130, 130], height: 1};
        each("open", function (what) { holds(what, fills(square)[0], 3600 - 100 * Math.PI); });
        square.holes = [edge(plates[1], 110, 100, 2)];
        each("filled", function (what) { has_face(what, holds(what, fills(square)[0], 3600), 64 * Math.PI); });)");
}

TEST_F(Fills, StripsAreMovedStretchedAndJoined) {
    // Positions snap to steps of 5: 7.4 goes to 5, 7.6 to 10, and the half step 2.5 to 0. A strip
    // has its length along y at first, so stretching -5..5 by 5 gives -5..10, with its centre at
    // 2.5. The other strip covers 3..13: joining extends the end to 13, aligning takes over both
    // ends. After the switch to Yc the length lies along x, as the box of 10 by 5 shows.
    on_a_plate(R"(
        var b = fillBuilder({on: [top], strips: []}), strip = b.NewFillStrip(O, 10), other = b.NewFillStrip(at(5, 8), 10);
        function is(what, x, y, length) { same(what, [xyz(strip.GetCenter()), strip.GetLength()], [x + " " + y + " 0", length]); }
        [[7.6, 10], [7.4, 5], [-7.6, -10], [2.5, 0]].forEach(function (c) {
            strip.MoveToPoint(at(c[0], 0));
            is("snapped from " + c[0], c[1], 0, 10);
        });
        strip.StretchPositive(6), strip.StretchNegative(-6), is("too far", 0, 0, 10);
        strip.StretchPositive(5), is("stretched", 0, 2.5, 15);
        strip.JoinNegative(other), is("never shorter", 0, 2.5, 15);
        strip.JoinPositive(other), is("joined", 0, 4, 18);
        strip.AlignNegative(other), is("aligned", 0, 8, 10);
        b.SetWidthalong(Fill.WidthAlongType.Yc);
        strip.MoveDelta(30, 13), is("across the other axis", 30, 20, 10);
        b.DeleteFillStrip(other);
        var box = fillsOf(finish(b))[0].GetBodies()[0].GetBox();
        same("its place", xyz(box.Min) + " " + xyz(box.Max), "25 17.5 0 35 22.5 2");)");
}

TEST_F(Fills, ASetIsEditedAsAWhole) {
    // The steps build on one another. A split strip keeps its name for the first half, and the
    // second gets the next free one; a deleted strip's name goes to the new strip. An edit that
    // fails altogether must leave the four fills as they were. Going over to one rectangle leaves
    // two bodies, the plate and the fill. At the end, moving a corner point from x = 10 to 20
    // shrinks the fill to 50 x 40 on update, and only a change of that kind raises an alert, not
    // an edit.
    on_a_plate(R"(
        function edit(set, change) {
            var b = builders().CreateFillBuilder(set);
            change(b, b.GetFillstriplist().GetContents());
            try { b.Commit(); } finally { b.Destroy(); }
            return fillsOf(set);
        }
        function names(list) { return list.map(function (f) { return f.GetName(); }).sort(); }
        var set_of = finish(fillBuilder({on: [top], strips: [at(10, 50), at(20, 50), at(30, 50)], height: 1}));
        fillsOf(set_of).forEach(function (f) { near("length", holds("strip", f, 200).GetUserAttribute("Segment Length"), 40); });
        var four = edit(set_of, function (b, strips) { strips[0].Split(); });
        same("split", names(four), "SPW1,SPW2,SPW3,SPW4");
        holds("first half", named("SPW1"), 100, at(10, 40, 0.5));
        holds("second half", named("SPW4"), 100, at(10, 60, 0.5));
        same("used again", names(edit(set_of, function (b, strips) {
            strips[1].SetTobedeleted(true);
            b.NewFillStrip(at(80, 50), 20);
        })), names(four));
        holds("in its new place", named("SPW2"), 100, at(80, 50, 0.5));
        same("all fail", code(function () { edit(set_of, function (b) { b.SetWidth(0); }); }), 3630106);
        same("and stay", fillsOf(set_of).length, 4);

        var b = builders().CreateFillBuilder(named("SPW3"));
        b.SetExtrudeheight(3);
        holds("one alone", finish(b), 600);
        holds("its neighbour", named("SPW1"), 100);
        var whole = edit(set_of, function (b) { set(b, {SubdivideRegion: false, Corner1: point(10, 10), Corner2: point(70, 50)}); });
        same("one rectangle", [whole.length, part.GetBodies().length, part.GetCurves().length], "1,2,0");
        holds("rectangle", whole[0], 2400);
        [{SubdivideRegion: true}, {BoundaryMethod: Fill.BoundaryMethodType.Curve}].forEach(function (option) {
            same("nothing picked", code(function () { edit(set_of, function (b) { set(b, option); }); }), 3630104);
            holds("kept", fillsOf(set_of)[0], 2400);
        });
        var given_up = builders().CreateFillBuilder(finish(fillBuilder({on: [top], strips: [at(150, 50)]})));
        given_up.GetFillstriplist().GetContents()[0].SetTobedeleted(true);
        finish(given_up);
        same("a set goes with its last strip", part.GetBodies().length, 2);

        var circles = [circle(100, 50, 20), circle(150, 50, 10)], loops = finish(fillBuilder({on: [top], within: circles}));
        var second = fillsOf(loops)[1].GetName();
        same("the loop that stays keeps its fill", names(edit(loops, function (b) { pickCurves(b.GetBoundary(), [circles[1]]); })), second);
        same("no alert after an edit", whole[0].GetDiagnostics().length, 0);
        part.GetPoints()[0].SetCoordinates(at(20, 10));
        QVOpen.Update.Run();
        same("a moved corner", holds("smaller", whole[0], 2000).GetDiagnostics().map(function (d) { return d.Code; }), 3630269);)");
}

TEST_F(Fills, AStripThatFailsIsToldAndStaysInItsSet) {
    part("plate", {block({0, 0, -2}, {200, 100, 0})});
    // The strip at x = -50 misses the plate and is left out, while the others become SPW1 and
    // SPW2. Then the first is moved off the plate: its fill stays, so both names are printed
    // again. Last, a strip added while editing a single fill goes to its set.
    write("job.js", basics() + prelude() + R"(
        var made = finish(fillBuilder({on: [face(part.GetBodies()[0], 100, 50, 0)], strips: [at(10, 50), at(-50, 50), at(30, 50)]}));
        var b = builders().CreateFillBuilder(made);
        b.GetFillstriplist().GetContents()[0].MoveDelta(0, -100);
        print(fillsOf(finish(b)).map(function (f) { return f.GetName(); }).join(" "));
        var single = builders().CreateFillBuilder(named("SPW2"));
        single.NewFillStrip(at(70, 50), 20);
        finish(single);)");
    const Outcome o = seam("run job.js plate.prt");
    // Output and errors are searched together, so the test does not fix which of the two carries a
    // message.
    for (const char* text : {"could not be made", "could not be changed", "no surface within the outline",
                             "SPW1 SPW2\n", "others are added to its set"})
        EXPECT_HOLDS(o.out + o.err, text);
}

TEST_F(Fills, AreRefusedWithoutATraceAndTheBuilderCommitsOnceMended) {
    // One builder goes through all the refusals, so each setting must be put right before the next
    // is tried. The state is recorded after the circle is drawn, or the circle would count as a
    // trace. The two circles near the end touch at x = 90, since 60 + 30 = 72.3 + 17.7. Going back
    // to Rectangle brings the earlier corners into use again: 60 x 40 x 2 = 4800.
    on_a_plate(R"(
        var b = fillBuilder({on: []}), hole = circle(40, 30, 5), before = built();
        function refused(what, wanted) {
            same(what, code(function () { b.Commit(); }), wanted);
            same(what + " leaves", built(), before);
        }
        refused("no face", 670077);
        pickFaces(b.GetPlacementface(), [top]);
        refused("no outline", 3630104);
        set(b, {Corner1: point(-70, 10), Corner2: point(-10, 50)});
        refused("beside the plate", 3630108);
        set(b, {Corner1: point(10, 10), Corner2: point(70, 50), ExtrudeHeight: 0});
        refused("no height", 3630109);
        b.SetExtrudeheight(2);
        var tolerance = b.GetDistancetolerance();
        b.SetDistancetolerance(0);
        refused("no tolerance", 674028);
        b.SetDistancetolerance(tolerance);
        pickCurves(b.GetInnerboundary(), [hole]);
        refused("one body", 3630149);
        b.GetInnerboundary().Clear();
        b.SetBoundarymethod(Fill.BoundaryMethodType.Curve);
        pickCurves(b.GetBoundary(), [point(1, 1), point(9, 9), hole]);
        refused("points and curves", 671611);
        pickCurves(b.GetBoundary(), [line(10, 10, 50, 50)]);
        refused("a line", 3630106);
        pickCurves(b.GetBoundary(), [line(10, 10, 50, 50), line(50, 50, 50, 10), line(50, 10, 10, 40)]);
        refused("crossing itself", 3630107);
        pickCurves(b.GetBoundary(), [circle(60, 50, 30), circle(72.3, 50, 17.7)]);
        refused("a hole that touches the outline", 3630107);
        b.SetBoundarymethod(Fill.BoundaryMethodType.Rectangle);
        holds("mended", fillsOf(finish(b))[0], 4800);)");
}

TEST_F(Fills, RampDownRoundARoundedCornerAndOverTwoSteps) {
    const BV_ENTITY_t rounded = block({50, 100, 0}, {150, 200, 2});
    // The point is the middle of the upright edge at the pad's corner, so the range query picks
    // that edge, and it gets a radius of 10 mm.
    BV_BODY_fix_blends(BV_range(BV_BODY_ask_edges(rounded), Point3{0.05, 0.1, 0.001}).a.entity, 0.01);
    // The third plate lies on the pad and reaches 40 mm beyond its side at x = 150, so steps of 1,
    // 2 and 3 mm come close together there.
    part("stairs", {block({0, 0, -2}, {200, 200, 0}), rounded, block({100, 115, 2}, {190, 200, 3})});
    job("stairs", R"(
        var tops = [face(plates[0], 100, 100, 0), face(plates[1], 100, 150, 2), face(plates[2], 145, 157, 3)];
        each("rounded", function (what) { holds(what, fills({on: tops, corners: [20, 70, 80, 130], height: 1})[0], 3600); });
        each("two steps", function (what) { holds(what, fills({on: tops, corners: [110, 70, 140, 130], height: 1})[0], 1800); });
        each("ramps that cross", function (what) { holds(what, fills({on: tops, corners: [130, 90, 180, 140], height: 1})[0], 2500); });)");
}

// The corner of the pad lies just within the outline.
TEST_F(Fills, RampDownFromACornerThatIsNotSquare) {
    // The corner at -32.8, 9.6 measures about 113 degrees, so the two ramps that meet there do not
    // join at the usual 45 degrees.
    const std::vector<Point3> pad{{0.08, 0.075, 0}, {-0.0011, 0.0747, 0}, {-0.0328, 0.0096, 0}, {0.0062, -0.0347, 0}};
    part("pad", {block({-100, -100, -2}, {100, 100, 0}), shapes::prism(pad, {0, 0, 0.0023})});
    job("pad", R"(
        var tops = [level(plates[0], 0), level(plates[1], 2.3)];
        holds("pad", fills({on: tops, corners: [-48, 10, -21, 39], height: 2})[0], 27 * 29 * 2);)");
}

TEST_F(Fills, AFaceThatStandsUprightCarriesNothing) {
    // The outline runs 60 mm past the end of the plate, over its side face. The volume is 20 x 40
    // x 2, the same as with the top alone, so picking the side adds nothing and causes no error.
    on_a_plate(
        R"(holds("top and side", fills({on: [top, face(plates[0], 200, 50, -1)], corners: [180, 10, 260, 50]})[0], 1600);)");
}
