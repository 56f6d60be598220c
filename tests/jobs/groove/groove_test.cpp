// Plates are welded in a groove by scripts, changed, and welded again by the journals.
#include "host/geometry/strips.h"
#include "host/kernel/modify.h"
#include "host/kernel/primitives.h"
#include "tests/jobs/results/scripted.h"
#include "tests/shapes/shapes.h"
#include <cmath>
#include <fmt/format.h>
#include <numbers>
#include <regex>
#include <sstream>

namespace {
// A fixture for scripts that weld, change and delete a groove between plates. Scripts put together
// as text go through run, which keeps the result under a second name, so that a later run opens it
// in a new session. Scripts from app/scripts go through run_on, which writes back to the part that
// it read. Volumes are the common measure: what a weld holds must match what its plates lose, and
// mostly a figure reckoned by hand.
class GrooveJob : public Scripted {
  protected:
    // Script functions that run puts before each text. The blocks of plates span z from -10 to 0,
    // so only the upper face has a box that begins above -0.001; the sides reach down to -10.
    // groove() gives the first weld groove alone, and nothing where the part has none. volumes()
    // prints in the order of the bodies, with plates before the welds made from them.
    static constexpr char prelude[] = R"(
        var manager = QVOpen.Weld.WeldManager(part);
        function top(body) { return body.GetFaces().filter(function (f) { return f.GetBox().Min.Z > -0.001; })[0]; }
        function rule(body) { return [QVOpen.ScRuleFactory.CreateFaceRule([top(body)])]; }
        function older() {
            var b = manager.CreateWeldGrooveBuilder(null), sets = part.GetBodies().map(function (body) {
                var faces = QVOpen.ScCollectorCollection(part).CreateCollector();
                faces.ReplaceRules(rule(body));
                return faces;
            });
            b.SetFirstFaceset(sets[0]);
            b.SetSecondFaceset(sets[1]);
            return b;
        }
        function groove() {
            return QVOpen.Features.FeatureCollection(part).GetContents().filter(function (f) { return f.GetFeatureType() == "WELD_GROOVE"; })[0];
        }
        function volumes() { print(part.GetBodies().map(function (b) { return b.GetVolume().toFixed(2); }).join(" ")); }
    )";
    // Each number in sides sets a block of 50 in width with its middle at 25 times that number in
    // y, from x = 0 to length in mm. So 1 and -1 touch along y = 0, while 1.08 and -1.08 have
    // middles at 27 and -27 and leave a gap of 4. The tops lie at z = 0, as top() in the prelude
    // needs.
    void plates(const std::string& name, std::initializer_list<double> sides, double length = 100) const {
        BV_list bodies;
        for (const double side : sides)
            bodies.push_back(BV_BODY_create_solid_block({length / 2000, side * 0.025, -0.01}, {0, 0, 1}, {1, 0, 0},
                                                        length / 1000, 0.05, 0.01));
        part(name, bodies);
    }
    // Each test finds butt.prt ready: two plates of 100 x 50 x 10, or 50000 mm3 each, the first of
    // them on the side of positive y.
    void SetUp() override { plates("butt", {1, -1}); }
    // Hides the run of the base class in order to add the prelude. The name in to loses its
    // ending, as keep_as takes the bare name; the file in from stays as it was for further runs.
    std::string run(const std::string& script, const std::string& from, const std::string& to) const {
        const std::string told = Scripted::run(from, prelude + script);
        keep_as(to.substr(0, to.find('.')));
        return told;
    }
    // The first word is the script and the rest are its arguments; the part goes between them.
    // With "bars" and "groove.js O2/F.1 O3/F.1 v 14.58 100", the command reads run, groove.js,
    // bars.prt, the five arguments, then -o bars.prt. Since the part is overwritten, each call
    // goes on from the result of the one before.
    Outcome run_on(const std::string& part, const std::string& words) const { // of one of the example scripts
        // Words without a space, such as "joints.js", would give npos here, and substr throws when
        // it starts beyond the end. Capped at the size, it gives an empty rest instead.
        const std::size_t space = std::min(words.find(' '), words.size());
        return seam("run " + in_tree("app/scripts/" + words.substr(0, space)) + " " + part + ".prt" +
                    words.substr(space) + " -o " + part + ".prt");
    }
    // Both arguments are pieces of script: bodies is an expression for an array of bodies, values
    // an array literal that goes behind the names of their top faces. The text calls top() and
    // volumes(), so it works only behind the prelude, as run places it.
    std::string example(const std::string& bodies, const std::string& values) const {
        return "args = " + bodies + ".map(function (b) { return top(b).GetJournalidentifier(); }).concat(" + values +
               ");" + example_script("groove.js") + "volumes();";
    }
};

// A groove 10 deep with 60 degrees has two triangles of 10 by 10 * tan 30 in its section, so it
// holds 10 * 10 * tan 30 * 100 = 5773.50. Half of that comes from each plate: 50000 - 2886.75 =
// 47113.25.
TEST_F(GrooveJob, IsMadeEditedUndoneAndFollowsItsPlatesAcrossSessions) {
    EXPECT_EQ(run(example("part.GetBodies()", R"(["v", "10", "60"])"), "butt.prt", "v.prt"),
              "welded SPW1  5773.5 mm3\n47113.25 47113.25 5773.50\n");
    EXPECT_EQ(seam("run " + in_tree("app/scripts/delete.js") + " v.prt SPW1 -o whole.prt").out, "deleted SPW1\n");
    // Deleting the weld must give back the plates as they were. The first line of each listing is
    // left out of the comparison.
    const std::string whole = seam("show whole.prt").out, before = seam("show butt.prt").out;
    EXPECT_EQ(whole.substr(whole.find('\n')), before.substr(before.find('\n')));
    // Nothing is welded to these yet. The file longer.step that this leaves behind is what the
    // last script of this test puts in place of the plates.
    plates("longer", {1, -1}, 150);
    // At 40 degrees the weld holds 100 * tan 20 * 100 = 3639.70, and each plate keeps 48180.15.
    // Undoing must restore plates and weld together, and redoing must cut both anew, so volumes
    // are printed after each step.
    EXPECT_EQ(run(R"(
        session.SetUndoMark(true, "edit");
        var b = manager.CreateWeldGroove1Builder(groove());
        print(QVOpen.getProperty(b, "Type"), groove().GetUserAttribute("Weld_Type"));
        b.GetGrooveangle().SetValue(40);
        b.Commit();
        b.Destroy();
        volumes();
        session.UndoToMark("edit");
        volumes();
        session.Redo();
        volumes();
    )",
                  "v.prt", "narrower.prt"),
              "1 GROOVE-V\n48180.15 48180.15 3639.70\n47113.25 47113.25 5773.50\n48180.15 48180.15 3639.70\n");
    // Starts from v.prt again, where the angle is still 60 degrees, as the edit was kept under
    // another name. Over plates of 150 the weld grows to 8660.25 and each plate keeps 75000 -
    // 4330.13. Once the groove is deleted, the new plates must be whole, not the old ones.
    EXPECT_EQ(run(R"(
        QVOpen.PlateCollection(part).Replace("longer.step");
        QVOpen.Update.Run();
        volumes();
        QVOpen.Update.LogForDeletion([groove()]);
        QVOpen.Update.Run();
        volumes();
    )",
                  "v.prt", "longer.prt"),
              "70669.87 70669.87 8660.25\n75000.00 75000.00\n");
}

TEST_F(GrooveJob, TakesNoDepthThatItsPlatesLack) { // nor is anything saved then
    run(example("part.GetBodies()", R"(["v", "10", "60"])"), "butt.prt", "v.prt");
    // Names an existing weld and gives a depth alone, so groove.js edits instead of making
    // another. It writes over v.prt, so that the listing after a refusal shows whether the file
    // was touched.
    const auto give = [&](const std::string& depth) {
        return seam("run " + in_tree("app/scripts/groove.js") + " v.prt SPW1 " + depth + " -o v.prt");
    };
    EXPECT_HOLDS(give("17.3").err, "The groove is 17.3 deep, and its plates are 10 thick; make it 10 deep");
    EXPECT_HOLDS(seam("show v.prt").out, "5773.5 mm3");
    EXPECT_EQ(give("7.3").out, "welded SPW1 anew, 7.3 deep in place of 10\n");
    EXPECT_HOLDS(seam("show v.prt").out, "3076.7 mm3"); // 7.3 * 7.3 * tan 30 * 100
}

TEST_F(GrooveJob, CutsOnlyTheJointIntoALongerPlate) {
    // The first plate reaches from 0 to 180.7, the second from 5.3 to 75.6, so they share 70.3 of
    // the seam. There the weld holds 100 * tan 30 * 70.3 = 4058.77, and each plate loses half of
    // it: 90350 becomes 88320.61 and 35150 becomes 33120.61.
    const BV_list plates{
        BV_BODY_create_solid_block({0.09035, 0.025, -0.01}, {0, 0, 1}, {1, 0, 0}, 0.1807, 0.05, 0.01),
        BV_BODY_create_solid_block({0.04045, -0.025, -0.01}, {0, 0, 1}, {1, 0, 0}, 0.0703, 0.05, 0.01)};
    part("wide", plates);
    // The order in which the faces are given must not matter, whether the longer plate comes first
    // or last. Each round starts from wide.prt, which is not yet cut.
    for (const char* bodies : {"part.GetBodies()", "part.GetBodies().reverse()"}) {
        EXPECT_EQ(run(example(bodies, R"(["v", "10", "60"])"), "wide.prt", "v.prt"),
                  "welded SPW1  4058.77 mm3\n88320.61 33120.61 4058.77\n");
    }
}

// A ring with a triangular section, whose centroid lies a third of its depth below the surface.
TEST_F(GrooveJob, GoesThroughTheWallOfATubeAndToTheAxisOfABar) {
    constexpr double radius = 41.3;
    // With a depth of 6.2 the groove goes through the whole wall of the tube. With a depth equal
    // to the radius it reaches the axis of the bar, where its section closes to a point.
    for (const auto& [part, depth] : {std::pair{"tube.prt", 6.2}, {"bar.prt", radius}}) {
        BV_list bars;
        // Two equal cylinders end to end, which meet in the plane z = 0.
        for (const double from : {0., -0.0777}) {
            const auto cylinder = [&](double r) {
                return BV_BODY_create_solid_cyl({0, 0, from}, {0, 0, 1}, {1, 0, 0}, r / 1000, 0.0777);
            };
            bars.push_back(cylinder(radius));
            // The bore is as deep below the surface as the groove. It is left out for the bar,
            // whose bore would have a radius of 0.
            if (depth < radius) BV_BODY_boolean_2(bars.back(), cylinder(radius - depth), {.function = BV_subtract});
        }
        step("round", bars);
        ASSERT_EQ(seam(std::string("new round.step ") + part).err, "");
        // Only the outside has a radius above 41, as it is 41.3 and the bore of the tube 35.1.
        // This picks one face of each bar by its shape, whatever it is called.
        write("round.js", R"(args = QVOpen.find("").GetBodies().map(function (bar) {
                return bar.GetFaces().filter(function (f) { return f.GetRadius() > 41; })[0].GetJournalidentifier();
            }).concat(["v", ")" +
                              fmt::format("{}", depth) + R"(", "50"]);)" + example_script("groove.js"));
        // Half the angle of 50 lies on each side. The volume is this section times the way of its
        // centroid: for the tube 6.2 * 6.2 * tan 25 = 17.92, carried round a circle of 41.3 - 6.2
        // / 3 = 39.23, which gives about 4419.
        const double section = depth * depth * std::tan(25 * std::numbers::pi / 180);
        EXPECT_EQ(seam(std::string("run round.js ") + part).out,
                  fmt::format("welded SPW1  {:.6g} mm3\n", 2 * std::numbers::pi * (radius - depth / 3) * section));
    }
}

// Its walls are cones round the axis of the bars, wider than these.
TEST_F(GrooveJob, GoesRoundBarsThatLieAnyWay) {
    // At the surface each wall lies 14.58 * tan 50 = 17.38 from the joint, which is more than the
    // radius of 16.58. The depth leaves a core of 2 round the axis.
    constexpr double radius = 16.58, depth = 14.58;
    const double section = depth * depth * std::tan(50 * std::numbers::pi / 180);
    // All three directions have a length of 1, so a distance along them is a true one. None lies
    // along an axis of coordinates, and the last points downwards.
    for (const Vector3& along : {Vector3{0.491181, -0.310786, 0.813728}, {0.48, 0.6, 0.64}, {0, 0.28, -0.96}}) {
        BV_list bars;
        // One bar ends at the common point and the other begins there, so the joint lies across
        // the given direction.
        for (const double from : {-0.171, 0.})
            bars.push_back(BV_BODY_create_solid_cyl(Point3{0.1131, -0.0577, 0.0319} + along * from, along,
                                                    VEC3_ask_perpendicular(along), radius / 1000, 0.171));
        part("bars", bars);
        EXPECT_EQ(run_on("bars", "groove.js O2/F.1 O3/F.1 v 14.58 100").out,
                  fmt::format("welded SPW1  {:.6g} mm3\n", 2 * std::numbers::pi * (radius - depth / 3) * section));
    }
}

// The top of an elbow falls away from the groove on one side, and rises beside it on the other. Its wall is a cone all
// the same, with which the kernel cuts what a free-form one may miss.
TEST_F(GrooveJob, CutsAConeIntoAnElbow) {
    constexpr double radius = 0.06138, wall = 0.0055, bend = 0.17125;
    const Vector3 along{1, 0, 0}, up{0, 0, 1}, in{0, 1, 0};
    // Takes a function that makes a solid from a radius, and calls it for the outside and again
    // for the bore. So the straight piece and the elbow get the same wall in the same way.
    const auto tube = [&](const auto& bar) {
        const BV_ENTITY_t whole = bar(radius);
        BV_BODY_boolean_2(whole, bar(radius - wall), {.function = BV_subtract});
        return whole;
    };
    // Turns a disc at the origin by a quarter about an upright axis that lies 171.25 beside it.
    // The disc stands square to x, where the straight piece ends, so both tubes meet in one plane
    // with equal outlines.
    const auto elbow = [&](double r) {
        const BV_ENTITY_t section = BV_CIRCLE_create({}, along, up, r);
        return TurnSolid(BV_list{section}, Point3{} + in * bend, up, std::numbers::pi / 2)->body;
    };
    part("bend", {tube([&](double r) {
                      return BV_BODY_create_solid_cyl({-0.1, 0, 0}, along, in, r, 0.1);
                  }),
                  tube(elbow)});
    const Outcome o = run_on("bend", "groove.js O2/F.1 O3/F.1 v 4.5 90");
    // The text checked here is 13 characters long, and the number is read from just behind it.
    // Without the check, a refusal would end in an exception instead of showing its message.
    ASSERT_EQ(o.out.substr(0, 13), "welded SPW1  ") << o.err;
    // Reckoned as for two straight tubes: half of 90 degrees makes the section 4.5 * 4.5, with its
    // centroid 1.5 below the surface, or about 7619 in all. The curved top of the elbow differs a
    // little from that, hence the margin of half a percent.
    const double due = 2 * std::numbers::pi * (61.38 - 1.5) * 4.5 * 4.5;
    EXPECT_NEAR(std::stod(o.out.substr(13)), due, 0.005 * due);
    // The volume alone would not show how the walls were cut, so each plate must also list a face
    // that is a cone.
    const std::string faces = listing("bend.prt");
    for (const std::string plate : {"O2", "O3"})
        EXPECT_TRUE(std::regex_search(faces, std::regex("\n  " + plate + "/\\S+ +cone "))) << faces;
}

// The groove below a post parts the edge of the strip, before or behind the rib, which has its own there all the same.
// Half of 3.1 by 3.1 along each.
TEST_F(GrooveJob, LiesOnThePieceOfAPartedFaceBesideItsPlate) {
    // From x = 0 to x, and between the given bounds in y, all in mm. Every block thus has a face
    // in the plane x = 0, and these are the faces to be welded.
    const auto block = [](double x, double from, double to, double z, double high) {
        return BV_BODY_create_solid_block({x / 2e3, (from + to) / 2e3, z / 1e3}, {0, 0, 1}, {1, 0, 0}, x / 1e3,
                                          (to - from) / 1e3, high / 1e3);
    };
    // The rib runs from 43 to 361. The first post ends at 41.9, just before it, and the second
    // begins at 363.1, just behind it, so that the piece of the edge that belongs to the rib comes
    // last in one case and first in the other.
    for (const auto& [from, to] : {std::pair{19.7, 41.9}, {363.1, 385.3}})
        for (const bool is_assembly : {false, true}) {
            const std::string name = fmt::format("edge{}{}", from, is_assembly);
            const BV_list members{block(23, 0, 407, 0, 3.1), block(3.1, from, to, 3.1, 61),
                                  block(3.1, 43, 361, 3.1, 20)};
            // The same three bodies, either in one part or each in a part of its own. In the
            // assembly the strip is cut as a component.
            if (is_assembly) {
                for (const auto& [own, body] : {std::pair{"strip", 0U}, {"post", 1U}, {"rib", 2U}})
                    part(own, {members[body]});
                assembly(name, {"strip", "post", "rib"});
            } else
                part(name, members);
            const std::string shown = seam("show " + name + ".prt").out;
            // Picks the faces that look towards negative x, in the order of the listing: strip,
            // post, rib. The numbers of names below rest on this order.
            const std::regex edge("(\\S+) +plane .* normal -1 0 0");
            std::vector<std::string> names;
            for (std::sregex_iterator i(shown.begin(), shown.end(), edge), end; i != end; ++i) names.push_back((*i)[1]);
            ASSERT_EQ(names.size(), 3U) << shown;
            // The post comes first, as its groove divides the face of the strip. The next command
            // still uses the old name of that face and must find the piece beside the rib: 3.1 *
            // 3.1 / 2 * 318 = 1527.99.
            run_on(name, fmt::format("groove.js {} {} bevel 3.1 45", names[1], names[0]));
            const Outcome o = run_on(name, fmt::format("groove.js {} {} bevel 3.1 45", names[2], names[0]));
            EXPECT_NE(o.out.find("1527.99 mm3"), o.out.npos) << o.out;
        }
}

// Two mitred plates, whose outsides look up and to the left, and two that only touch with their inner edges.
TEST_F(GrooveJob, KeepsTheOuterCornerOfItsPlates) {
    const auto block = [](double x, double y, double width, double height) {
        return BV_BODY_create_solid_block({x / 1000, y / 1000, 0}, {0, 0, 1}, {1, 0, 0}, width / 1000, height / 1000,
                                          0.0804);
    };
    // Takes away all that lies on one side of a plane through the origin at 45 degrees. With -1
    // for one plate and 1 for the other, opposite sides go, and the plates meet along the diagonal
    // from the outer corner at the origin to the inner one at 12.3, -12.3.
    const auto mitred = [](BV_ENTITY_t plate, double side) {
        const Vector3 away{side, side, 0};
        BV_BODY_boolean_2(plate, BV_BODY_create_solid_block({}, away, {0, 0, 1}, 1, 1, 1), {.function = BV_subtract});
        return plate;
    };
    const auto part = [&](const std::string& name, const BV_list& plates) {
        step("corner", plates);
        ASSERT_EQ(seam("new corner.step " + name).err, "");
    };
    part("mitred.prt", {mitred(block(75, -6.15, 150, 12.3), -1), mitred(block(6.15, -50, 12.3, 100), 1)});
    // These two have only the edge at the origin in common: one lies above and to the right of it,
    // the other below and to the left. Their outer faces are 12.3 away from that edge, so a groove
    // of this depth just reaches it.
    part("open.prt", {block(75, 6.15, 150, 12.3), block(-6.15, -50, 12.3, 100)});
    // The expected texts are a start of the output and a piece of the error. The third case takes
    // a triangle of 8.2 by 8.2 over a length of 80.4, which is 33.62 * 80.4 = 2703.05.
    const struct {
        const char *part, *size, *out, *err;
    } cases[] = {{"mitred.prt", R"("v", "4.1", "60")", "", "outer corner"},
                 {"mitred.prt", R"("u", "6.3", "20")", "", "outer corner"},
                 // from the corner 8.2 along the second plate, and 8.2 deep where it meets the mitre
                 {"mitred.prt", R"("bevel", "8.2", "45")", "welded SPW1  2703.05 mm3\n", ""},
                 {"open.prt", R"("v", "12.3", "60")", "welded SPW1", ""}};
    for (const auto& c : cases) {
        // The first plate gives the face that looks up, the second the one that looks to the left.
        // Both are found by their normals in the middle, as the mitre changes the outline of each
        // plate.
        write("corner.js", R"(args = QVOpen.find("").GetBodies().map(function (plate, i) {
                return plate.GetFaces().filter(function (f) {
                    var normal = f.GetMiddle().Normal;
                    return (i ? -normal.X : normal.Y) > 0.99;
                })[0].GetJournalidentifier();
            }).concat([)" + std::string(c.size) +
                               "]);" + example_script("groove.js"));
        const Outcome o = seam(std::string("run corner.js ") + c.part);
        EXPECT_TRUE(o.out.starts_with(c.out)) << c.part << c.size << o.out << o.err;
        EXPECT_NE(o.err.find(c.err), std::string::npos) << c.part << c.size << o.out << o.err;
        // A case that names an error must also end with status 1, and the others with 0.
        EXPECT_EQ(o.status, *c.err ? 1 : 0) << c.part << c.size;
    }
}

// Of bevels that follow a pipe, a groove from face to face takes and fills the same as bevel.js and groove.js do.
TEST_F(GrooveJob, RoundABranchFillsWhatIsBevelled) {
    const auto rod = [](double radius, const Vector3& axis, double from, double to) {
        return BV_BODY_create_solid_cyl(Point3{} + axis * (from / 1000), axis, {0, 1, 0}, radius / 1000,
                                        (to - from) / 1000);
    };
    const Vector3 across{1, 0, 0}, lean{std::sin(0.4), 0, std::cos(0.4)};
    const BV_ENTITY_t branch = rod(57.1, lean, 0, 210);
    // The tools reach beyond what they cut: the bore begins 1 before the branch and ends 1 behind
    // it, and the pipe is longer here than in the part. No ends coincide that way.
    BV_BODY_boolean_2(branch, BV_list{rod(50, lean, -1, 211), rod(84.15, across, -200, 200)},
                      {.function = BV_subtract});
    part("branch", {rod(84.15, across, -190, 190), branch});
    // Unlike the run_on of the fixture, this reads one part and writes another, so that branch.prt
    // serves both ways of welding. It returns the first number behind two spaces; if there is
    // none, it marks the test as failed and gives 0.
    const auto run_on = [&](const std::string& from, const std::string& words, const std::string& to) {
        const Outcome o = seam("run " + in_tree("app/scripts/" + words.substr(0, words.find(' '))) + ' ' + from +
                               ".prt" + words.substr(words.find(' ')) + " -o " + to + ".prt");
        return o.out.find("  ") < o.out.size() ? std::stod(o.out.substr(o.out.find("  ")))
                                               : (ADD_FAILURE() << o.err, 0.);
    };
    // The wall of the branch is 57.1 - 50 = 7.1 thick. A depth of 5.3 here and a land of 1.8 in
    // the bevel below leave the same piece open.
    const double alone = run_on("branch", "groove.js O2/F.1 O3/F.1 bevel 5.3 45", "alone");
    seam("run " + in_tree("app/scripts/joints.js") + " branch.prt -o joint.prt");
    const double taken = run_on("joint", "bevel.js branch_0 45 1.8 0", "joint");
    // Both welds must agree within a thousandth. What bevel.js reports as taken off has a wider
    // margin of a hundredth.
    EXPECT_NEAR(run_on("joint", "groove.js branch_0", "welded"), alone, 1e-3 * alone);
    EXPECT_NEAR(taken, alone, 1e-2 * alone);
}

// Each with a bevel of 45 degrees. due: as reckoned; 0: what is taken off.
TEST_F(GrooveJob, FillsWhatIsTakenOffProfiles) {
    using namespace shapes;
    const auto without = [](BV_ENTITY_t body, const BV_list& others) {
        BV_BODY_boolean_2(body, others, {.function = BV_subtract});
        return body;
    };
    const auto hollow = [&](BV_ENTITY_t post) { return without(post, {rod(35, 200, at(0, 0, -1))}); };
    const auto pipe = [](double radius) { return rod(radius, 400, at(-200, 0, 0), X); };
    const auto ball = [] { return BV_BODY_create_solid_sphere({}, {0.2, 0, 1}, {-1, 0, 0.2}, 0.15); };
    // A bar of 50 in radius with a pin of 22 below it, which reaches 16 down and fills the hole in
    // the disc of the first two cases. What rests on the disc is a shoulder 50 - 22 = 28 broad.
    const BV_ENTITY_t shaft = rod(22, 70, at(0, 0, -16));
    BV_BODY_boolean_2(shaft, BV_list{rod(50, 90, {})}, {.function = BV_unite});
    const double round = 2 * std::numbers::pi;
    // Adds up thin rings. At radius r the bevel is r - inside high, as it leans by 45 degrees. A
    // ring that reaches beyond the straight edge of the plate loses the arc there: acos gives half
    // the angle of that arc, and the limit of 1 keeps it at 0 while the ring still lies wholly on
    // the plate.
    const auto over_edge = [](double inside, double edge) { // round a tube of 40, as far as its plate goes
        double volume = 0;
        for (double r = inside + 0.005; r < 40; r += 0.01)
            volume += 0.01 * (r - inside) * r * 2 * (std::numbers::pi - std::acos(std::min(1., edge / r)));
        return volume;
    };
    const Vector3 leans{std::sin(0.3065), 0, std::cos(0.3065)};
    // The wall is taken off each side, and the rounding shrinks with it: 8.1 outside and 8.1 - 5.4
    // = 2.7 for the bore. It begins 50 below the plate, measured along its own axis, so that it
    // can be cut level at z = 0 in spite of its lean.
    const auto leaning = [&](double wall) { // of a tube of 60.4 by 36.2
        return rounded(BV_BODY_create_solid_block(Point3{} - leans * 0.05, leans, cross(Y, leans),
                                                  (60.4 - 2 * wall) * mm, (36.2 - 2 * wall) * mm, 0.16),
                       8.1 - 2 * wall, leans);
    };
    const auto block = [](const Point3& middle, const Vector3& up, const Vector3& along, double width, double height) {
        return BV_BODY_create_solid_block(middle, up, along, 0.3, width * mm, height * mm);
    };
    // Three strips of equal width, turned by 60 degrees against each other, leave a hexagon. The
    // two that cut are longer and higher than the first, so only their long sides shape the
    // result.
    const auto hexagon = [&] { // 34.8 over its flats
        const BV_ENTITY_t bar = block(at(0, 0, -50), Z, X, 34.8, 90);
        for (const double y : {std::sqrt(0.75), -std::sqrt(0.75)})
            BV_BODY_boolean_2(bar, BV_list{block(at(0, 0, -60), Z, {0.5, y, 0}, 34.8, 110)},
                              {.function = BV_intersect});
        return bar;
    };
    // Each row is a pair of bodies with the land and gap for bevel.js. Where the shape allows a
    // simple sum, due holds it: for the hatch, a web 8.2 thick with a land of 1 leaves 7.2 * 7.2 /
    // 2, and the plate left of the hatch is 80 long. The purlin adds its gap as a strip of 5.3 *
    // 1.7 to the triangle.
    const struct {
        const char* what;
        BV_ENTITY_t below, above;
        const char* land_and_gap;
        double due;
    } cases[] = {
        // A shoulder 28 broad keeps a land of 20.
        {"shaft", without(rod(100, 16, at(0, 0, -16)), {rod(22, 20, at(0, 0, -18))}), shaft, "20 0",
         8 * 8 / 2. * (50 - 8 / 3.) * round},
        // Without one the bevel ends at the shaft.
        {"spindle", without(rod(100, 16, at(0, 0, -16)), {rod(22, 20, at(0, 0, -18))}), BV_ENTITY_copy(shaft), "0 0",
         28 * 28 / 2. * (50 - 28 / 3.) * round},
        {"tube", box({-20, -100, -12}, {140, 100, 0}), hollow(rod(40, 150, {})), "1 0", over_edge(36, 20)},
        // The edge nearly touches the bore.
        {"brim", box({-34.8, -100, -12}, {140, 100, 0}), hollow(rod(40, 150, {})), "0 0", over_edge(35, 34.8)},
        // It hangs over by less than its wall, and the joint turns back below that.
        {"sill", box({-23.6, -60, -12}, {90, 60, 0}),
         without(rounded(box({-26.8, -25.2, 0}, {26.8, 25.2, 90}), 10.8),
                 {rounded(box({-19.6, -18, -1}, {19.6, 18, 91}), 3.6)}),
         "0 0", 0},
        // The border of its plate runs aslant across two of its walls.
        {"turned", BV_BODY_create_solid_block(at(36.96, 27.72, -12), Z, {0.8, 0.6, 0}, 0.13, 0.17, 0.012),
         without(rounded(box({-28.1, -16.8, 0}, {28.1, 16.8, 90}), 10.9),
                 {rounded(box({-20.8, -9.5, -1}, {20.8, 9.5, 91}), 3.6)}),
         "1.5 2", 0},
        // A hatch divides the plate below, and the joint.
        {"hatch", without(box({-101, -60, -12}, {120, 60, 0}), {box({-21, -30, -13}, {31, 27, 1})}),
         box({-101, -4.1, 0}, {120, 4.1, 80}), "1 0", 7.2 * 7.2 / 2 * 80},
        // The flange on which it lies goes on behind the root.
        {"purlin", box({0, -60, -12}, {103, 80, 0}),
         without(box({-71, 0, 0}, {187, 47, 90}), {box({-72, 5.3, 7.9}, {188, 48, 82})}), "0 1.7",
         (5.3 * 5.3 / 2 + 5.3 * 1.7) * 103},
        // The seam ends in the corners of a hole, where the plate goes on.
        {"nut", hexagon(), without(box({-60, -60, 0}, {60, 60, 9.3}), {hexagon()}), "1 0",
         8.3 * 8.3 / 2 * 34.8 / std::sqrt(3)},
        // Its end is hardly higher than the bevel, and its back slopes.
        {"gusset", pipe(44.1),
         without(box({-47, -5.85, 0}, {47, 5.85, 130}),
                 {pipe(44.1), block(at(47, 0, 57.5), {0.6, 0, 0.8}, {0.8, 0, -0.6}, 50, 150)}),
         "0 1.7", 0},
        // On two sides the shell falls away below the end of the neck.
        {"neck", without(rod(30, 60, at(0, 0, 80.5)), {rod(25, 62, at(0, 0, 79))}),
         without(pipe(84), {pipe(78), rod(30, 99, {})}), "1 1", 0},
        // The strip is 63 wide, and the web runs on beyond it.
        {"askew", BV_BODY_create_solid_block(at(0, 0, -12), Z, {0.6, 0.8, 0}, 0.19, 0.063, 0.012),
         box({-110, -3.65, 0}, {97, 3.65, 80}), "1.4 0", 5.9 * 5.9 / 2 * 63 / 0.8},
        {"leaning", box({-90, -50, -12}, {90, 50, 0}),
         without(leaning(0), {leaning(2.7), box({-90, -50, -90}, {90, 50, 0})}), "0 0", 0},
        {"fin", pipe(28.1), without(box({-60, -4.6, 0}, {60, 4.6, 93}), {pipe(28.1)}), "1 1", 0},
        // It stands aside of the axis, and its land is wider than its bevel.
        {"nozzle", pipe(57.15), without(rod(24.1, 120, at(0, 27, 0)), {rod(20.9, 122, at(0, 27, -1)), pipe(57.15)}),
         "2.5 3.2", 0},
        // Both edges of its land are in two pieces.
        {"dome", ball(), without(rod(24.1, 210, {}), {rod(20.9, 212, at(0, 0, -1)), ball()}), "1.6 3.2", 0},
        {"post", pipe(52.3),
         without(rounded(box({-34, -34, 0}, {34, 34, 170}), 6.7),
                 {rounded(box({-29.5, -29.5, -1}, {29.5, 29.5, 171}), 2.2), pipe(52.3)}),
         "0 1.7", 0},
    };
    for (const auto& c : cases) {
        // Only the first joint of each pair is bevelled and welded, even where joints.js finds
        // several, as round the hexagon or on both sides of the hatch.
        const std::string joint = std::string(c.what) + "_0";
        part(c.what, {c.below, c.above});
        run_on(c.what, "joints.js");
        // The order counts: cut is complete before weld begins, and groove.js gets no measures
        // here, only the joint, so it must find the bevel in the saved part.
        const Outcome cut = run_on(c.what, "bevel.js " + joint + " 45 " + c.land_and_gap),
                      weld = run_on(c.what, "groove.js " + joint);
        double taken = 0, filled = 0;
        ASSERT_EQ(std::sscanf(cut.out.c_str(), "%*s %lf", &taken), 1) << c.what << cut.err;
        ASSERT_EQ(std::sscanf(weld.out.c_str(), "%*s %*s %lf", &filled), 1) << c.what << weld.err;
        // Two checks, as one could hide an error of the other: the weld against the reckoned
        // volume, if there is one, and then what was taken off against the weld.
        EXPECT_NEAR(filled, c.due > 0 ? c.due : taken, 0.01 * filled) << c.what;
        EXPECT_NEAR(taken, filled, 0.01 * filled) << c.what;
    }
}

// Its top follows the bore of the shell.
TEST_F(GrooveJob, InsideAShellHoldsWhatIsBevelled) {
    const auto rod = [](double radius, const Vector3& axis, double from, double to) {
        return BV_BODY_create_solid_cyl(Point3{} + axis * (from / 1000), axis, {0, 1, 0}, radius / 1000,
                                        (to - from) / 1000);
    };
    const auto without = [](BV_ENTITY_t body, const BV_list& others) {
        BV_BODY_boolean_2(body, others, {.function = BV_subtract});
        return body;
    };
    const struct { double shell, wall, nozzle; } cases[] = {{157, 8.7, 61}, {203, 11.3, 47}};
    const Vector3 along{1, 0, 0}, up{0, 0, 1};
    for (const auto& c : cases) {
        // The bore of the shell also cuts the foot of the nozzle, which therefore ends level with
        // the inside of the shell. The hole in the shell is made only upwards from the axis, so
        // the wall below stays closed.
        const double bore = c.shell - c.wall, end = c.shell + 77;
        part("vessel",
             {without(rod(c.shell, along, -231, 231), {rod(bore, along, -232, 232), rod(c.nozzle, up, 0, end)}),
              without(rod(c.nozzle, up, 0, end), {rod(c.nozzle - 8.7, up, -1, end + 1), rod(bore, along, -232, 232)})});
        run_on("vessel", "joints.js");
        const Outcome cut = run_on("vessel", "bevel.js vessel_0 40 1.1 0");
        double first = 0, second = 0;
        // Here the report has two amounts that were taken off, and the weld has to fill both.
        // Asking for exactly two numbers makes a changed report fail here and not in the sum.
        ASSERT_EQ(std::sscanf(cut.out.c_str(), "%*s %lf mm3 taken off %*s %lf", &first, &second), 2) << cut.err;
        const Outcome o = run_on("vessel", "groove.js vessel_0");
        ASSERT_EQ(o.out.substr(0, 12), "welded SPW1 ") << o.err;
        EXPECT_NEAR(std::stod(o.out.substr(12)), first + second, 2e-3 * (first + second)) << c.shell;
    }
}

// Between the same faces: the halves of a pipe meet in two seams.
TEST_F(GrooveJob, FillsTheBevelsOfItsOwnSeam) {
    // Cuts the bore, then all beyond a plane through the axis. With 1 and -1 the halves lie on
    // opposite sides and touch along two strips, each 57.1 - 50.8 = 6.3 broad.
    const auto half = [](double side) {
        const BV_ENTITY_t pipe = BV_BODY_create_solid_cyl({}, {0, 0, 1}, {0, 1, 0}, 0.0571, 0.0977);
        BV_BODY_boolean_2(pipe,
                          BV_list{BV_BODY_create_solid_cyl({0, 0, -1}, {0, 0, 1}, {0, 1, 0}, 0.0508, 2),
                                  BV_BODY_create_solid_block({}, {0, -side, 0}, {1, 0, 0}, 1, 1, 1)},
                          {.function = BV_subtract});
        return pipe;
    };
    part("pipe", {half(1), half(-1)});
    run_on("pipe", "joints.js");
    // Both seams lie between the same outer faces, so the faces alone cannot tell which bevels a
    // weld has to fill. The second joint is prepared after the first is already welded.
    for (const std::string joint : {"pipe_0", "pipe_1"}) {
        EXPECT_HOLDS(run_on("pipe", "bevel.js " + joint + " 30 1.3 0").out, "taken off");
        EXPECT_HOLDS(run_on("pipe", "groove.js " + joint).out, "welded SPW");
    }
    // Neither the cuts nor the welds may make the halves look like plates that meet anew.
    EXPECT_EQ(run_on("pipe", "joints.js").out, "no new joints\n");
}

// One of another depth would hang in the air between them.
TEST_F(GrooveJob, KeepsTheDepthOfTheBevelsThatItFills) {
    const auto plate = [](double x) {
        return BV_BODY_create_solid_block({x, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.14, 0.1037, 0.0097);
    };
    part("deck", {plate(-0.07), plate(0.07)});
    run_on("deck", "joints.js");
    run_on("deck", "bevel.js deck_0 30 2 0");
    EXPECT_EQ(run_on("deck", "groove.js deck_0").out, "welded SPW1  3549.76 mm3\n"); // 7.7 * 7.7 * tan 30 * 103.7
    // A land of 2 in plates of 9.7 fixed the depth at 7.7. An edit to 4 must be refused with the
    // name of the joint, and the listing then shows the old volume.
    EXPECT_HOLDS(run_on("deck", "groove.js SPW1 4").err, "SPW1 fills the bevels of deck_0");
    EXPECT_HOLDS(seam("show deck.prt").out, "  3549.76 mm3");
}

// All that the bevels leave open is the polygon between the corners of both plates.
TEST_F(GrooveJob, FillsTheBevelsOfPlatesThatFoldALittle) {
    // Flat plates 12.3 thick would leave 10.3 * 10.3 * tan 30 + 2 * 12.3 = 85.85 open. The fold of
    // 0.9 degrees adds about 0.8 to that, and the one of -0.87 takes about as much away.
    const struct {
        double thickness, fold; // upwards open, in degrees
        const char* bevel;
        double area;
    } cases[] = {{12.3, 0.9, "30 2 2", 86.6576}, {12.3, -0.87, "30 2 2", 85.0514}, {23.7, 0.62, "30 2 2", 321.304}};
    for (const auto& c : cases) {
        const double sine = std::sin(c.fold * degrees), cosine = std::cos(c.fold * degrees);
        // Both plates start from the lower edge at the origin and reach 140 outwards. Turning the
        // second about that edge keeps the roots together, so the fold opens or closes the joint
        // only above them.
        const auto plate = [&](const Vector3& up, const Vector3& out) {
            return BV_BODY_create_solid_block(Point3{} + out * 0.07, up, out, 0.14, 0.1873, c.thickness / 1000);
        };
        part("fold", {plate({0, 0, 1}, {-1, 0, 0}), plate({sine, 0, cosine}, {cosine, 0, -sine})});
        run_on("fold", "joints.js");
        run_on("fold", std::string("bevel.js fold_0 ") + c.bevel);
        const Outcome o = run_on("fold", "groove.js fold_0");
        ASSERT_EQ(o.out.substr(0, 12), "welded SPW1 ") << o.err;
        // A margin of 1 mm3 over a length of 187.3 allows 0.005 in the section, far less than what
        // even the smallest fold changes.
        EXPECT_NEAR(std::stod(o.out.substr(12)), c.area * 187.3, 1) << c.thickness << " " << c.fold;
    }
}

// Sharp tubes end to end, or as good as sharp, of which the second stands out by another amount on two sides. Each
// slice of the weld lies between two rectangles: the top that leads from edge to edge, and the bevels.
TEST_F(GrooveJob, GoesRoundTubesThatStandOutDifferently) {
    struct Tube {
        double width, height, wall;
    };
    const struct {
        Tube first, second;
        double angle, land, rounding = 0;
    } cases[] = {{{71.3, 47.9, 6.1}, {71.3, 47.9, 6.1}, 37.5, 1.1, 0.02},
                 {{83, 83, 6.9}, {85, 92, 8.9}, 30, 1.2},
                 {{143, 97, 9.3}, {147.4, 99.2, 11.7}, 30, 1.6},
                 {{83, 83, 6.9}, {85, 92, 8.9}, 20, 4.2}};
    for (const auto& c : cases) {
        const auto box = [](double width, double height, double from, double to) {
            return BV_BODY_create_solid_block({0, 0, from / 1000}, {0, 0, 1}, {1, 0, 0}, width / 1000, height / 1000,
                                              (to - from) / 1000);
        };
        // The outline is rounded before the bore is cut, so the bore stays sharp. It runs beyond
        // both ends by 1.
        const auto tube = [&](const Tube& t, double from, double to) {
            BV_ENTITY_t solid = box(t.width, t.height, from, to);
            if (c.rounding > 0) solid = shapes::rounded(solid, c.rounding);
            BV_BODY_boolean_2(solid, BV_list{box(t.width - 2 * t.wall, t.height - 2 * t.wall, from - 1, to + 1)},
                              {.function = BV_subtract});
            return solid;
        };
        part("tubes", {tube(c.first, -153, 0), tube(c.second, 0, 188)});
        run_on("tubes", "joints.js");
        run_on("tubes", fmt::format("bevel.js tubes_0 {} {} 0", c.angle, c.land));
        const Outcome o = run_on("tubes", "groove.js tubes_0");
        ASSERT_EQ(o.out.substr(0, 12), "welded SPW1 ") << o.err;

        // The width of the whole weld at the top. With walls of 6.9 and 8.9, a land of 1.2 and 30
        // degrees, the first tube gives 5.7 * tan 30 = 3.29 and the second 7.7 * tan 30 = 4.45, or
        // 7.74 together.
        const double slope = std::tan(c.angle * degrees), all = (c.first.wall + c.second.wall - 2 * c.land) * slope;
        double due = 0, come = 0;
        for (const bool is_second : {false, true}) {
            const Tube& t = is_second ? c.second : c.first;
            const double depth = t.wall - c.land, width = depth * slope;
            // Simpson's rule with a slice at the beginning, middle and end of each half. The area
            // between the rectangles is a quadratic function of the share, so three slices give
            // the exact volume.
            for (const auto& [share, weight] : {std::pair{0., 1.}, {0.5, 4.}, {1., 1.}}) {
                // on_top is how far the slice lies across the whole width, and the outer rectangle
                // is drawn between those of the two tubes by it. The bevel is deepest at the
                // joint, so below grows along the first tube and shrinks along the second. At the
                // joint, the first tube of 83 by 83 with a depth of 5.7 leaves 71.6 by 71.6.
                const double on_top = (come + share * width) / all, below = 2 * depth * (is_second ? 1 - share : share);
                due += weight / 6 * width *
                       (std::lerp(c.first.width, c.second.width, on_top) *
                            std::lerp(c.first.height, c.second.height, on_top) -
                        (t.width - below) * (t.height - below));
            }
            // The second tube goes on where the first one ends; before this its slices would start
            // again from the outline of the first.
            come += width;
        }
        EXPECT_NEAR(std::stod(o.out.substr(12)), due, 5e-3 * due) << c.first.width << " " << c.angle;
    }
}

// The tube is rounded by 7.3 and 5.1 thick, and stands on the whole of a plate with sharp corners. Bevels all round
// would stay open there. On each flat side fits a triangle of 5.1 by 5.1.
TEST_F(GrooveJob, FillsEachFlatSideOfARoundedTubeOnASharpPlate) {
    const auto rounded = [](double width, double height, double radius) {
        const BV_ENTITY_t solid =
            BV_BODY_create_solid_block({}, {0, 0, 1}, {1, 0, 0}, width / 1000, height / 1000, 0.2);
        BV_list edges = BV_BODY_ask_edges(solid);
        // Keeps only the edges whose middle is at half the height of 200, which are the four
        // upright ones. Those round the two ends stay sharp.
        std::erase_if(edges, [](BV_ENTITY_t e) { return std::abs(BVP_EDGE_get_mid_point(e).z - 0.1) > 1e-6; });
        BV_BODY_fix_blends(edges, radius / 1000);
        return solid;
    };
    const BV_ENTITY_t tube = rounded(73, 61, 7.3);
    BV_BODY_boolean_2(tube, rounded(73 - 10.2, 61 - 10.2, 2.2), {.function = BV_subtract});
    part("cap", {tube, BV_BODY_create_solid_block({0, 0, -0.0097}, {0, 0, 1}, {1, 0, 0}, 0.073, 0.061, 0.0097)});
    const std::string advice = run_on("cap", "fillet.js 4").out;
    EXPECT_HOLDS(advice, "stay open, where the outlines of both differ");
    // The bevel that is to be refused gets a part of its own, so that cap.prt keeps no joints when
    // the advised command runs on it.
    seam("run joints.js cap.prt -o joined.prt");
    EXPECT_HOLDS(seam("run bevel.js joined.prt cap_0 45 0 0 -o joined.prt").err, "the corners are sharp or clipped");
    std::smatch command;
    // Takes the arguments out of the advised command just as it is printed, between the name of
    // the part and -o. If the advice changes its form, the test stops here.
    ASSERT_TRUE(std::regex_search(advice, command, std::regex(R"(groove\.js cap\.prt (.*) -o)"))) << advice;
    const std::string told = run_on("cap", "groove.js " + command[1].str()).out;
    const std::regex weld(R"(welded SPW\d+  ([\d.]+) mm3)");
    std::vector<double> volumes;
    for (std::sregex_iterator found(told.begin(), told.end(), weld), end; found != end; ++found)
        volumes.push_back(std::stod((*found)[1]));
    // The order of the welds in the output does not matter. After sorting, the two on the short
    // sides come first: 46.4 * 13.005 = 603.43, then the two on the long ones with 58.4 * 13.005 =
    // 759.49.
    std::ranges::sort(volumes);
    ASSERT_EQ(volumes.size(), 4u);
    for (const int i : {0, 1, 2, 3}) EXPECT_NEAR(volumes[i], (i < 2 ? 61 - 14.6 : 73 - 14.6) * 5.1 * 5.1 / 2, 0.01);
}

// A tube of 40 x 2 stands flush with one side of a larger one, or with both. Its wall lies over the rounding there,
// from 5.5 to 7.5 beside where that begins: 8 mm2 open below it, and 1.24 as the root stands square to the rounding.
TEST_F(GrooveJob, LiesAlongAWallThatStandsOnARounding) {
    using shapes::box, shapes::rounded, shapes::X;
    // The post always ends flush with the side at width / 2 and is 40 wide. On a tube of 80 its
    // other side stands on the flat top; on one of 40 both sides stand on roundings.
    for (const double width : {80., 40.}) {
        const BV_ENTITY_t run = rounded(box({-210, -width / 2, -80}, {190, width / 2, 0}), 7.5, X),
                          post = rounded(box({-20, width / 2 - 40, 0}, {20, width / 2, 170}), 3);
        BV_BODY_boolean_2(run, rounded(box({-300, 5 - width / 2, -75}, {300, width / 2 - 5, -5}), 2.5, X),
                          {.function = BV_subtract});
        BV_BODY_boolean_2(post, rounded(box({-18, width / 2 - 38, -50}, {18, width / 2 - 2, 200}), 1),
                          {.function = BV_subtract});
        part("flush", {run, post});
        const std::string advice = run_on("flush", "fillet.js 4").out;
        std::smatch command;
        ASSERT_TRUE(std::regex_search(advice, command, std::regex(R"(groove\.js flush\.prt (.*) -o)"))) << advice;
        const std::string told = run_on("flush", "groove.js " + command[1].str()).out;
        const std::regex weld(R"(welded SPW\d+  ([\d.]+) mm3)");
        // The advice may lead to more than one weld, so their volumes are added. A flat side of
        // the post is 40 - 2 * 3 = 34 long, which makes 34 * 9.24 = 314.2 for one rounding and
        // twice that for two.
        double filled = 0;
        for (std::sregex_iterator found(told.begin(), told.end(), weld), end; found != end; ++found)
            filled += std::stod((*found)[1]);
        EXPECT_NEAR(filled, (width > 40 ? 1 : 2) * 34 * 9.24, 5) << told;
    }
}

// What the refusal of a bevelled corner advises gives a weld: over 80.4, two triangles with legs of 12.3 - 2.1 where
// the plates are flush, and one of 12.3 by 12.3 in the corner of mitred ones.
TEST_F(GrooveJob, TellsWhatWeldsABevelledCorner) {
    const auto plate = [](double x, double y, double width, double height) { // from its lower left corner
        return BV_BODY_create_solid_block({(x + width / 2) / 1000, (y + height / 2) / 1000, 0}, {0, 0, 1}, {1, 0, 0},
                                          width / 1000, height / 1000, 0.0804);
    };
    const auto mitred = [](BV_ENTITY_t solid, double side) {
        BV_BODY_boolean_2(solid, BV_BODY_create_solid_block({}, {side, side, 0}, {0, 0, 1}, 1, 1, 1),
                          {.function = BV_subtract});
        return solid;
    };
    // Returns both names with a space between them, as groove.js takes them, and without the line
    // end. The plate that lies along x comes first in either part, so the same two conditions fit
    // both.
    const auto outer_faces = [&](const std::string& part) { // those that look up and to the left
        write("outer.js", R"(print(QVOpen.find("").GetBodies().map(function (plate, i) {
            return plate.GetFaces().filter(function (f) {
                var normal = f.GetMiddle().Normal;
                return (i ? -normal.X : normal.Y) > 0.99;
            })[0].GetJournalidentifier();
        }).join(" "));)");
        const std::string out = seam("run outer.js " + part + ".prt").out;
        return out.substr(0, out.find('\n'));
    };
    // The flush plates overlap nowhere: the second ends at y = -12.3, where the first begins, and
    // both have their left ends at x = 0. Mitred, the second reaches up to y = 0 and the diagonal
    // cut parts them.
    step("flush", {plate(0, -12.3, 150, 12.3), plate(0, -112.3, 12.3, 100)});
    step("mitred", {mitred(plate(0, -12.3, 150, 12.3), -1), mitred(plate(0, -100, 12.3, 100), 1)});
    for (const std::string part : {"flush", "mitred"}) {
        ASSERT_EQ(seam("new " + part + ".step " + part + ".prt").err, "");
        EXPECT_HOLDS(run_on(part, "joints.js").out, "Corner  " + part + "_0  80.4");
    }
    EXPECT_HOLDS(run_on("flush", "bevel.js flush_0 45 2.1 1.3").err, "root opening; make that 0");
    // A refused opening must leave the part without any cut, so that the same joint can be
    // bevelled with an opening of 0 next.
    EXPECT_EQ(seam("show flush.prt").out.find("for manufacturing"), std::string::npos);
    ASSERT_EQ(run_on("flush", "bevel.js flush_0 45 2.1 0").status, 0);
    // The land leaves 12.3 - 2.1 = 10.2, and two triangles with such legs make 10.2 * 10.2 * 80.4
    // = 8364.82.
    EXPECT_EQ(run_on("flush", "groove.js flush_0").out, "welded SPW1  8364.82 mm3\n");

    const Outcome refused = run_on("mitred", "bevel.js mitred_0 45 2.1 0"); // before anything is cut
    EXPECT_HOLDS(refused.err, "a bevel groove 12.3 deep at 45 degrees");
    EXPECT_HOLDS(refused.err, " bevel 12.3 45 -o mitred.prt");
    EXPECT_EQ(seam("show mitred.prt").out.find("for manufacturing"), std::string::npos);
    // The joint is deleted first, and the weld is then made from the faces alone with the measures
    // from the refusal: 12.3 * 12.3 / 2 * 80.4 = 6081.86.
    ASSERT_EQ(run_on("mitred", "delete.js mitred_0").status, 0);
    EXPECT_EQ(run_on("mitred", "groove.js " + outer_faces("mitred") + " bevel 12.3 45").out,
              "welded SPW1  6081.86 mm3\n");
}

// The back of a beam's flange is its inside, not the other flange, which may have its groove already.
TEST_F(GrooveJob, IsNamedForEachFlangeOfBeamsInLineOnce) {
    BV_list beams;
    for (const double x : {-0.2, 0.2}) {
        // The web begins 0.1 below the upper side of the lower flange, and the upper flange begins
        // 0.1 below the top of the web. The three blocks overlap by that much when they are
        // united. With middles at -200 and 200 the two beams meet at x = 0.
        const auto bar = [&](double z, double wide, double high) {
            return BV_BODY_create_solid_block({x, 0, z}, {0, 0, 1}, {1, 0, 0}, 0.4, wide, high);
        };
        beams.push_back(bar(-0.0601, 0.0703, 0.0081));
        BV_BODY_boolean_2(beams.back(), BV_list{bar(-0.0521, 0.0053, 0.1041), bar(0.0519, 0.0703, 0.0081)},
                          {.function = BV_unite});
    }
    part("beams", beams);
    std::vector<std::string> typed;
    const std::regex command("(groove.js) beams.prt (O\\d.*) -o");
    std::smatch found;
    // Asks for advice, does the first groove that it names and asks again, until none is named. A
    // command that comes twice ends the test, which also keeps the loop from running forever.
    for (std::string out = run_on("beams", "fillet.js 3.1").out; std::regex_search(out, found, command);
         out = run_on("beams", "fillet.js 3.1").out) {
        ASSERT_EQ(std::ranges::count(typed, found.str(2)), 0) << out;
        // The matches point into out, so they are copied and used before out is asked for anew.
        typed.push_back(found.str(2));
        EXPECT_HOLDS(run_on("beams", "groove.js " + found.str(2)).out, "welded SPW");
    }
    EXPECT_GE(typed.size(), 2U);
}

// The copy lies on the joint of its original, whose groove is there already.
TEST_F(GrooveJob, IsNotMadeWhereAMirroredCopyFillsTheBevels) {
    BV_list bodies;
    for (const double y : {0.2, -0.2})
        for (const double x : {-0.06, 0.06})
            bodies.push_back(BV_BODY_create_solid_block({x, y, 0}, {0, 0, 1}, {1, 0, 0}, 0.12, 0.1037, 0.0097));
    part("decks", bodies);
    // Here the words hold the name of the part themselves. Output and errors are joined, as a
    // refusal is expected in one step and a report in another.
    const auto run_on = [&](const std::string& words) {
        const Outcome o = seam("run " + in_tree("app/scripts/" + words) + " -o decks.prt");
        return o.out + o.err;
    };
    run_on("joints.js decks.prt");
    for (const std::string joint : {"decks_0", "decks_1"}) run_on("bevel.js decks.prt " + joint + " 30 2 0");
    const std::string welded = run_on("groove.js decks.prt decks_0"),
                      mirrored = run_on("mirror.js decks.prt 0,0,0 0,1,0");
    // Mirrored at y = 0, the weld of the first pair comes to lie exactly in the bevels of the
    // second, which therefore count as filled.
    EXPECT_HOLDS(welded, "  3549.76 mm3\n"); // 7.7 * 7.7 * tan 30 * 103.7
    EXPECT_HOLDS(run_on("groove.js decks.prt decks_1"), "decks_1 has its groove weld already");
    // Reads the name of the copy from the report, between " to " and the comma. Once that copy is
    // deleted, the bevels are open again, and the joint must take a weld of its own with the same
    // volume.
    const std::size_t copy = mirrored.find(" to ") + 4;
    run_on("delete.js decks.prt " + mirrored.substr(copy, mirrored.find(',') - copy));
    const std::string again = run_on("groove.js decks.prt decks_1");
    EXPECT_HOLDS(again, "  3549.76 mm3\n");
}

TEST_F(GrooveJob, IsMirroredWithWhatItCutsIntoItsPlates) {
    BV_list bodies;
    for (const double y : {0.2, -0.2})
        for (const double x : {-0.06, 0.06})
            bodies.push_back(BV_BODY_create_solid_block({x, y, -0.0097}, {0, 0, 1}, {1, 0, 0}, 0.12, 0.1037, 0.0097));
    part("decks", bodies);
    // A plate has 120 * 103.7 * 9.7 = 120706.80, and the weld holds 3190.54. Only the first pair
    // is welded, so the same figure for all four plates shows that the mirrored weld cut the other
    // pair too.
    const std::string left =
        " 119111.53"; // of 120 * 103.7 * 9.7, without half the weld: 7.3 * 7.3 * tan 30 * 103.7 / 2
    EXPECT_HOLDS(run(example("part.GetBodies().slice(0, 2)", R"(["v", "7.3", "60"])") +
                         R"(args = ["0,0,0", "0,1,0"];)" + example_script("mirror.js") + "volumes();",
                     "decks.prt", "all.prt"),
                 "mirrored SPW1 to SPW2, a weld of its own\n" + left.substr(1) + left + left + left +
                     " 3190.54 3190.54\n");

    // Gives top a new meaning: the face whose centroid lies at -9.7 is the underside, while those
    // of the sides lie at half the thickness. The same piece of script then welds from below.
    const std::string v_of_2 = R"(["v", "2.3", "60"])", from_below = R"(top = function (b) {
        return b.GetFaces().filter(function (f) { return f.GetCentroid().Z < -9.6; })[0];
    };)";
    const std::string less = " 120390.08"; // by half of two welds of 2.3 * 2.3 * tan 30 * 103.7
    // Each weld holds 316.72 and takes half of it from each plate, so two of them take 316.72:
    // 120706.80 - 316.72 = 120390.08. Two grooves of 2.3 do not meet in a plate of 9.7.
    EXPECT_HOLDS(run(example("part.GetBodies().slice(0, 2)", v_of_2) + from_below +
                         example("part.GetBodies().slice(0, 2)", v_of_2) + R"(args = ["0,0,0", "0,1,0"];)" +
                         example_script("mirror.js") + "volumes();",
                     "decks.prt", "both.prt"),
                 less.substr(1) + less + less + less);
}

// The ends lean away from their tops and lie on each other all the same, with nothing open between them.
TEST_F(GrooveJob, FillsAValleyBetweenMitredPlates) {
    constexpr double rise = 17.3 * std::numbers::pi / 180, thick = 9.7;
    const double sine = std::sin(rise), cosine = std::cos(rise);
    BV_list bodies;
    for (const double side : {-1., 1.}) {
        // up leans towards the joint and out rises away from it, so the tops form a valley with
        // its lowest line at the origin.
        const Vector3 up{-side * sine, 0, cosine}, out{side * cosine, 0, sine};
        // Each plate starts 10 beyond the middle, as its lower edge would otherwise stop short of
        // x = 0: that one has to reach 9.7 * tan 17.3 = 3.02 across. The cut below then gives both
        // plates the same upright end.
        bodies.push_back(BV_BODY_create_solid_block(Point3{} + out * 0.05 - up * (thick / 1000), up, out, 0.12, 0.0804,
                                                    thick / 1000));
        BV_BODY_boolean_2(bodies.back(), BV_BODY_create_solid_block({}, {-side, 0, 0}, {0, 0, 1}, 1, 1, 1),
                          {.function = BV_subtract});
    }
    part("valley", bodies);
    // 7.3 along the second plate and as deep below its top, wherever the plates meet
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/groove.js") + " valley.prt O2/F.4 O3/F.4 bevel 7.3 45").out,
                 "welded SPW1  2142.26 mm3\n");
}

TEST_F(GrooveJob, KeepsItsSizeWhenItsCopyIsConverted) {
    // An end distance of 70 leaves 30 of 100, so the weld holds 0.3 * 5773.50 = 1732.05, while the
    // volumes of the plates stay as they were. Mirrored at x = 50, the copy lies at the other end
    // of the seam, and after the conversion it must still be 30 long.
    EXPECT_EQ(run(example("part.GetBodies()", R"(["v", "10", "60"])") + R"(
        var b = manager.CreateWeldGroove1Builder(groove());
        b.GetEnddistance().GetExpression().SetValue(70);
        b.Commit();
        b.Destroy();
        b = manager.CreateTransformBuilder(null);
        b.GetFeatures().Add(groove());
        b.SetMirrorplane(QVOpen.PlaneCollection(part).CreatePlane({X: 50, Y: 0, Z: 0}, {X: 1, Y: 0, Z: 0}));
        var copy = b.Commit();
        b.Destroy();
        QVOpen.Weld.CustomManager.ConvertTransformWeld([copy]);
        volumes();
    )",
                  "butt.prt", "v.prt"),
              "welded SPW1  5773.5 mm3\n47113.25 47113.25 5773.50\n47113.25 47113.25 1732.05 1732.05\n");
}

TEST_F(GrooveJob, KnowsPickedEdgesThatItHasCutAwayInTheNextSession) {
    // Picks the upper edge at y = 0, where the ordinates of both ends vanish. The groove itself
    // cuts this edge away, so its own input is gone from the plate as soon as it is made.
    EXPECT_EQ(run(R"(
        var b = manager.CreateWeldGroove1Builder(null), plates = part.GetBodies();
        b.GetFaceset1().ReplaceRules(rule(plates[0]));
        b.GetFaceset2().ReplaceRules(rule(plates[1]));
        b.GetEdgeset1().ReplaceRules([QVOpen.ScRuleFactory.CreateEdgeRule(top(plates[0]).GetEdges().filter(function (e) {
            return Math.abs(e.GetStartPoint().Y) + Math.abs(e.GetEndPoint().Y) < 1e-6;
        }))]);
        b.SetType(QVOpen.Weld.WeldGrooveBuilder.Types.VGroove);
        b.GetPenetrationdepth().SetValue(10);
        b.GetGrooveangle().SetValue(60);
        b.Commit();
        b.Destroy();
        volumes();
    )",
                  "butt.prt", "v.prt"),
              "47113.25 47113.25 5773.50\n");
    // Editing, and then suppressing and restoring, both have to find that edge again after the
    // part has been opened anew. The second line of volumes must equal the first.
    EXPECT_EQ(run(R"(
        var b = manager.CreateWeldGroove1Builder(groove());
        b.GetGrooveangle().SetValue(40);
        b.Commit();
        b.Destroy();
        volumes();
        groove().Suppress();
        groove().Unsuppress();
        QVOpen.Update.Run();
        volumes();
    )",
                  "v.prt", "narrower.prt"),
              "48180.15 48180.15 3639.70\n48180.15 48180.15 3639.70\n");
}

TEST_F(GrooveJob, CutsAwayTheEdgeOfABeadThatCanStillBeEdited) {
    // A round bead of diameter 1 along the seam holds pi / 4 * 100 = 78.54. plates is taken before
    // the bead exists, so the groove behind it is given the two plates and not the body of the
    // bead.
    EXPECT_EQ(run(R"(
        var plates = part.GetBodies(), b = manager.CreateWeldBeadBuilder(null), path = b.NewPath(), size = b.NewSize();
        b.SetType(QVOpen.Weld.WeldBeadBuilder.Types.Tube);
        b.GetSelecttopparts().ReplaceRules(rule(plates[0]));
        b.GetSelectbottomparts().ReplaceRules(rule(plates[0]));
        path.GetPathsection().ReplaceRules([QVOpen.ScRuleFactory.CreateEdgeRule(top(plates[0]).GetEdges().filter(function (e) {
            return Math.abs(e.GetStartPoint().Y) + Math.abs(e.GetEndPoint().Y) < 1e-6;
        }))]);
        b.GetPathlist().Append(path);
        size.SetTubediameter(1);
        b.GetSizelist().Append(size);
        b.Commit();
        b.Destroy();
    )" + example("plates", R"(["v", "10", "60"])"),
                  "butt.prt", "both.prt"),
              "welded SPW2  5773.5 mm3\n47113.25 47113.25 78.54 5773.50\n");
    // The edge under the bead is gone since the groove was cut. A diameter of 2 must still follow
    // its old course and give 314.16, with the groove and the plates unchanged.
    EXPECT_EQ(run(R"(
        var bead = QVOpen.Features.FeatureCollection(part).GetContents().filter(function (f) { return f.GetFeatureType() == "WELD_BEAD"; })[0];
        var b = manager.CreateWeldBeadBuilder(bead);
        b.GetSizelist().GetContents()[0].SetTubediameter(2);
        b.Commit();
        b.Destroy();
        volumes();
    )",
                  "both.prt", "thicker.prt"),
              "47113.25 47113.25 314.16 5773.50\n");
}

TEST_F(GrooveJob, WithUntouchedDefaultsIsSquare) {
    // Only the two sets of faces are given. The weld then has a section of 9 over 100, and each
    // plate gives half of it: 50000 - 450.
    EXPECT_EQ(run(R"(
        var b = manager.CreateWeldGroove1Builder(null);
        b.GetFaceset1().ReplaceRules(rule(part.GetBodies()[0]));
        b.GetFaceset2().ReplaceRules(rule(part.GetBodies()[1]));
        b.Commit();
        b.Destroy();
        volumes();
    )",
                  "butt.prt", "square.prt"),
              "49550.00 49550.00 900.00\n");
}

TEST_F(GrooveJob, IsTheSameFromTheOlderBuilder) {
    // Sets depth and angle as text. The help point of the first set was never given and reads 0,
    // while the second reads back as it was set; the volumes are those of the newer builder.
    EXPECT_EQ(run(R"(
        var b = older();
        b.SetSecondFacesetHelpPoint({X: 20, Y: -10, Z: 5});
        print(b.GetFirstFacesetHelpPoint().X, b.GetSecondFacesetHelpPoint().X.toFixed(3));
        b.SetPenetrationDepth("10");
        b.SetGrooveAngle("60");
        b.Commit();
        b.Destroy();
        volumes();
    )",
                  "butt.prt", "older.prt"),
              "0 20.000\n47113.25 47113.25 5773.50\n");
}

// Its opening follows the gap between the plates, which touch.
TEST_F(GrooveJob, HasTheOpeningThatItsBuilderSays) {
    // Of the older builder the opening of 1.7 has no effect: the newer one reads false, and the
    // volume stays at 5773.50. In the second round the opening is switched on and set, which adds
    // 1.7 * 10 * 100 = 1700. That round still prints false, as it prints before it sets.
    EXPECT_EQ(run(R"(
        var b = older();
        b.SetPenetrationDepth("10");
        b.SetGrooveAngle("60");
        b.SetRootOpening("1.7");
        b.Commit();
        b.Destroy();
        [false, true].forEach(function (open) {
            b = manager.CreateWeldGroove1Builder(groove());
            print(b.GetIsrootopening());
            if (open) b.SetIsrootopening(true);
            if (open) b.GetRootopening().SetFormula("1.7");
            b.Commit();
            b.Destroy();
            print(groove().GetBodies()[0].GetVolume().toFixed(2));
        });
    )",
                  "butt.prt", "older.prt"),
              "false\n5773.50\nfalse\n7473.50\n");
}

TEST_F(GrooveJob, OnPreparedEdgesHasNoOpeningThatNobodyGave) {
    plates("apart", {1.08, -1.08});
    // Runs in parts of both units; the length of the option, 0 or 7, keeps the names of the two
    // parts apart. Although the plates lie 4 apart, an edit of the weld must read no opening that
    // was given.
    for (const std::string units : {"", " --inch"}) {
        const std::string plates = "apart" + std::to_string(units.size()) + ".prt";
        ASSERT_EQ(seam("new apart.step " + plates + units).status, 0);
        EXPECT_EQ(run(R"(
            var b = manager.CreateWeldGroove1Builder(null), G = QVOpen.Weld.WeldGrooveBuilder;
            b.GetFaceset1().ReplaceRules(rule(part.GetBodies()[0]));
            b.GetFaceset2().ReplaceRules(rule(part.GetBodies()[1]));
            b.SetType(G.Types.VGroove);
            b.SetEdgetype(G.Edge.Prepared);
            b.Commit();
            b.Destroy();
            print(manager.CreateWeldGroove1Builder(groove()).GetIsrootopening());
        )",
                      plates, "welded.prt"),
                  "false\n")
            << units;
    }
}

TEST_F(GrooveJob, TellsWhenItsRootIsNarrowerThanTheGap) { // of 4
    plates("apart", {1.08, -1.08});
    // Of each type, only the opening of 3 is narrower than the gap and gets a diagnostic; one that
    // equals the gap does not. Each weld is undone again, so that the next finds the plates uncut
    // and groove() finds the one just made.
    EXPECT_EQ(run(R"(
        var Types = QVOpen.Weld.WeldGrooveBuilder.Types;
        [Types.VGroove, Types.BevelGroove].forEach(function (type) {
            [3, 4, 4.7].forEach(function (opening) {
                session.SetUndoMark(true, "one");
                var b = manager.CreateWeldGroove1Builder(null);
                b.GetFaceset1().ReplaceRules(rule(part.GetBodies()[0]));
                b.GetFaceset2().ReplaceRules(rule(part.GetBodies()[1]));
                b.SetType(type);
                b.SetIsrootopening(true);
                b.GetRootopening().SetFormula(opening);
                b.GetPenetrationdepth().SetFormula(6);
                b.GetGrooveangle().SetFormula(60);
                b.Commit();
                b.Destroy();
                print(opening, groove().GetDiagnostics().map(function (d) { return d.Code; }));
                session.UndoToMark("one");
            });
        });
    )",
                  "apart.prt", "welded.prt"),
              "3 3630292\n4 \n4.7 \n3 3630292\n4 \n4.7 \n");
}

// Its middle stays where it is, and so does the middle of all its edges.
TEST_F(GrooveJob, FollowsAPlateThatBecameShorterAtBothEnds) {
    // All plates have their middle at x = 50, so the one of 81.3 ends 9.35 earlier on both sides
    // than the one of 100.
    const auto write = [&](const std::string& name, double y, double length) {
        step(name, {BV_BODY_create_solid_block({0.05, y, 0}, {0, 0, 1}, {1, 0, 0}, length, 0.06, 0.01)});
    };
    write("first", 0.03, 0.1);
    write("second", -0.03, 0.1);
    write("shorter", -0.03, 0.0813);
    const std::string scripts = "run " + in_tree("app/scripts/");
    for (const std::string name : {"first", "second"}) seam("new " + name + ".step " + name + ".prt");
    seam(scripts + "assemble.js top first second");
    EXPECT_HOLDS(seam(scripts + "groove.js top.prt C2/O2/F.6 C3/O2/F.6 v 10 60 -o top.prt").out, "welded SPW1");
    // The plate is replaced in its own file, after the assembly was welded and saved. The table of
    // the assembly must then show the new length, though nothing has edited the weld.
    seam(scripts + "replace.js second.prt part shorter.step -o second.prt");
    EXPECT_HOLDS(seam(scripts + "information.js top.prt table").out, "81.3 mm");
}

// Of each rung 1.5 are cut off for the gap, and behind a land of 1 its wall leans by 37.5 degrees.
TEST_F(GrooveJob, RoundTheRungsOfAnAssemblyIsOpenToATorch) {
    // A square tube that starts at foot. The rungs start at x = 30, which is the side of the post
    // with its width of 60.
    const auto tube = [](const Point3& foot, const Vector3& along, double length, double width, double wall) {
        const auto bar = [&](double w) { return BV_BODY_create_solid_block(foot, along, {0, 1, 0}, w, w, length); };
        const BV_ENTITY_t outer = bar(width);
        BV_BODY_boolean_2(outer, bar(width - 2 * wall), {.function = BV_subtract});
        return outer;
    };
    step("post", {tube({0, 0, 0}, {0, 0, 1}, 0.4, 0.06, 0.0041)});
    step("low", {tube({0.03, 0, 0.1}, {1, 0, 0}, 0.2, 0.04, 0.0032)});
    step("high", {tube({0.03, 0, 0.29}, {1, 0, 0}, 0.2, 0.04, 0.0032)});
    for (const std::string name : {"post", "low", "high"}) seam("new " + name + ".step " + name + ".prt");
    seam("run " + in_tree("app/scripts/assemble.js") + " top post low high");
    run_on("top", "joints.js");
    // Two rungs with four sides each give the eight joints from 0 to 7.
    run_on("top", "bevel.js top_0-top_7 37.5 1 1.5");
    std::string out = run_on("top", "groove.js top_0-top_7").out;
    EXPECT_EQ(out.find("torch"), out.npos) << out;
    double filled = 0;
    // The number is read before the rest of the text replaces out, as the match points into it.
    for (std::smatch m; std::regex_search(out, m, std::regex("  ([0-9.]+) mm3")); out = std::string(m.suffix()))
        filled += std::stod(m[1]);
    // For one rung, the gap takes 1.5 * (40 * 40 - 33.6 * 33.6) = 706.56. The bevel, 2.2 deep with
    // a slope of tan 37.5, adds 286.22 round the outside, which shrinks towards the root.
    EXPECT_NEAR(filled, 2 * 992.775, 30);
}

TEST_F(GrooveJob, LeavesTheFilesOfComponentsAsTheyAre) {
    plates("plate", {1});
    // The groove cuts both components, but only as the assembly sees them. The file is read before
    // and after, and must be the same to the last byte.
    const std::string file = read("plate.prt");
    // First empties the part, then places the same file twice. Turned by half a circle at x = 100,
    // the second plate comes to lie from 0 to 100 on the other side of y = 0. With an opening of 2
    // the weld holds 5773.50 + 2 * 10 * 100, and each plate shows 50000 - 3886.75.
    EXPECT_EQ(run(R"(
        QVOpen.Update.LogForDeletion(QVOpen.Features.FeatureCollection(part).GetContents());
        QVOpen.Update.Run();
        var assembly = QVOpen.Assemblies.ComponentAssembly(part);
        assembly.AddComponent("plate.prt", "one", at(0, 0), at(1, 0), at(0, 1));
        assembly.AddComponent("plate.prt", "turned", at(100, 0), at(-1, 0), at(0, -1));
    )" + example("part.GetComponents().map(function (c) { return c.GetBodies()[0]; })", R"(["v", "10", "60", "2"])"),
                  "butt.prt", "assembly.prt"),
              "welded SPW1  7773.5 mm3\n46113.25 46113.25 7773.50\n");
    EXPECT_EQ(read("plate.prt"), file);
}
} // namespace

// Plates of 10 whose ends lean by 30 degrees, as they come from another program: the weld fills what is there, which is
// 10 * 10 * tan(30) in section, and cuts nothing.
TEST_F(GrooveJob, FillsBevelsThatPlatesHaveAlready) {
    const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    const auto plate = [&](double side) {
        const BV_ENTITY_t body = BV_BODY_create_solid_block({side * 0.05, 0, 0}, z, x, 0.1, 0.08, 0.01);
        // The cut starts at the lower edge at the origin and takes all within z * tan 30 of the
        // middle, so the ends touch below and are 11.55 apart at the top.
        const Vector3 leans = x * (-side * std::cos(std::numbers::pi / 6)) + z * 0.5;
        BV_BODY_boolean_2(body, {BV_BODY_create_solid_block({0, 0, 0}, leans, y, 0.5, 0.5, 0.3)}, {BV_subtract});
        return body;
    };
    part("butt", {plate(-1), plate(1)});
    const std::string before = seam("show butt.prt").out;
    std::string tops;
    // Collects the names of the faces that look straight up, each followed by a space, to stand
    // before the measures in the command.
    const std::regex top(R"((O\d+/F\.\d+) .*  normal 0 0 1\n)");
    for (std::sregex_iterator face(before.begin(), before.end(), top), end; face != end; ++face)
        tops += (*face)[1].str() + ' ';
    const Outcome o = seam("run " + in_tree("app/scripts/groove.js") + " butt.prt " + tops + "v 10 60 -o butt.prt");
    double volume = 0;
    ASSERT_EQ(std::sscanf(o.out.c_str(), "welded SPW1 %lf", &volume), 1) << o.out << o.err;
    EXPECT_NEAR(volume, 100 * std::tan(std::numbers::pi / 6) * 80, 0.1);
    const std::string after = seam("show butt.prt").out;
    std::istringstream lines(before);
    // Each line about a body must come back unchanged in the listing after welding, which shows
    // that the plates lost nothing.
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with("body ")) { EXPECT_HOLDS(after, line); }
}

// Both plates fall away from the seam by 10 degrees: square walls 2 apart meet 1 / sin 10 below it.
TEST_F(GrooveJob, WithSquareWallsThatMeetTellsHowDeepItIs) {
    // along falls by 10 degrees away from the middle, and the upper edges of both plates meet at
    // the origin. A wall square to its plate therefore leans towards the other one on its way
    // down.
    const auto plate = [](double side) {
        const Vector3 up{side * std::sin(std::numbers::pi / 18), 0, std::cos(std::numbers::pi / 18)},
            along{side * up.z, 0, -std::abs(up.x)};
        return BV_BODY_create_solid_block(Point3{} + along * 0.04 - up * 0.0093, up, along, 0.08, 0.15, 0.0093);
    };
    part("fold", {plate(-1), plate(1)});
    // Calls the base class directly, so there is no prelude and nothing is kept. The tops have a
    // normal with z = cos 10 = 0.985, which passes 0.9, while no other face comes near that.
    const std::string tops = Scripted::run("fold.prt", R"(print(part.GetBodies().map(function (body) {
        return body.GetFaces().filter(function (f) { return f.GetMiddle().Normal.Z > 0.9; })[0].GetJournalidentifier();
    }).join(" "));)");
    // The last character of the names is the line end, which would break the command. Each wall
    // starts 1 beside the middle, so they meet at 1 / sin 10 = 5.76, before the 9 that are asked
    // for.
    const Outcome o = seam("run " + in_tree("app/scripts/groove.js") + " fold.prt " + tops.substr(0, tops.size() - 1) +
                           " square 9 0 2");
    EXPECT_HOLDS(o.out + o.err, "The groove is only 5.76 deep, as its plates fold away from each other");
}
