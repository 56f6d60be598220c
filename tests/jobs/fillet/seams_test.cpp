// Plates that lie flush, or end at each other, have no corner for a fillet: the groove that welds them is named.
#include "host/kernel/modify.h"
#include "host/kernel/primitives.h"
#include "host/math/unit.h"
#include "tests/jobs/fillet/lengths.h"
#include "tests/jobs/fillet/pipes.h"
#include "tests/jobs/program.h"
#include "tests/jobs/results/scripted.h"
#include "tests/shapes.h"
#include "tests/shapes/shapes.h"
#include <algorithm>
#include <fmt/format.h>
#include <numbers>
#include <regex>

using shapes::at, shapes::box, shapes::cone, shapes::pipe, shapes::X, shapes::Y, shapes::Z;

static BV_ENTITY_t square(double wide, double radius, double z, double high) { // round the Z axis; wide: half of it
    return shapes::rounded(box({-wide, -wide, z}, {wide, wide, z + high}), radius);
}
static std::vector<double> solids_in(const std::string& shown) { // their volumes, that of the last weld behind all
    std::vector<double> volumes;
    const std::regex solid(R"(body \S+  solid  ([\d.]+))");
    for (std::sregex_iterator i(shown.begin(), shown.end(), solid), none; i != none; ++i)
        volumes.push_back(std::stod((*i)[1]));
    return volumes;
}

// The V between them is d deep, and its middle runs round at 84.15 - d / 3: d ^ 2 x tan(angle) x 2 pi x that.
TEST_F(Program, NamesTheGrooveThatFillsTheBevelsOfPipes) {
    const struct {
        double angle, land, filled;
    } cases[] = {{30, 0, 14955.5}, {60, 0, 44866.5}, {52.5, 1.6, 20389.8}, {55, 0.9, 28313.4}};
    const double outer = 0.08415, bore = 0.07705;
    for (const auto& [angle, land, filled] : cases) {
        const double inner = bore + land / 1e3, high = (outer - inner) * std::tan(angle * degrees);
        const auto bevelled = [&](const Vector3& along) {
            const BV_ENTITY_t whole = BV_BODY_create_solid_cone({}, along, X, inner, high, (90 - angle) * degrees);
            BV_BODY_boolean_2(whole, {BV_BODY_create_solid_cyl(Point3{} + along * high, along, X, outer, 0.2)},
                              {BV_unite});
            BV_BODY_boolean_2(whole, {BV_BODY_create_solid_cyl({0, 0, -1}, Z, X, bore, 2)}, {BV_subtract});
            return whole;
        };
        part("pipes", {bevelled(Z), bevelled(-Z)});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " pipes.prt 3.3 -o pipes.prt").out;
        EXPECT_HOLDS(out, "O2 and O3 lie in line, and take a groove weld:");
        follow_commands(out);
        EXPECT_NEAR(solids_in(seam("show pipes.prt").out).back(), filled, 1) << angle;
    }
}

// Each half of the upper course stands on a quarter of either half below it.
TEST_F(Program, NamesTheGroovesOfAllSeamsBetweenStaggeredHalfShells) {
    const auto half = [](double z, double high, const Point3& from, const Point3& to) { // without what lies between
        const BV_ENTITY_t shell = pipe(z, high, 237.3, 226.6);
        BV_BODY_boolean_2(shell, {box(from, to)}, {BV_subtract});
        return shell;
    };
    part("shells",
         {half(0, 195.3, {-300, -300, -9}, {300, 0, 500}), half(0, 195.3, {-300, 0, -9}, {300, 300, 500}),
          half(195.3, 171.9, {-300, -300, -9}, {0, 300, 500}), half(195.3, 171.9, {0, -300, -9}, {300, 300, 500})});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " shells.prt 4 -o shells.prt").out;
    EXPECT_HOLDS(
        out, "O2 and O4, O2 and O5, O3 and O4, O3 and O5, O2 and O3, O4 and O5 lie in line, and take a groove weld:");
    EXPECT_EQ(out.find("no groove fits"), out.npos) << out;
}

// The end of the lower one is flush with the outside of the other, so that it is sawn off aslant. The fillet inside
// holds them.
TEST_F(Program, NamesNoGrooveOutsideTheCornerOfAHopper) {
    for (const double angle : {99., 106.7, 118.3}) {
        const double thick = 4.77, c = -std::cos(angle * degrees), s = std::sin(angle * degrees);
        const auto up = [&](double x, double high) { return at(x + high * c, 0, high * s); };
        const Point3 root = up(0, 0), inner = up(-thick / s, 0), below = up(0, -thick / s);
        part("hopper", {shapes::prism({at(-91, 0, -thick), below, root, at(-91, 0, 0)}, Y * 0.4407),
                        shapes::prism({inner, root, up(0, 87), up(-thick / s, 87)}, Y * 0.4407)});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " hopper.prt 3.6 -o hopper.prt").out;
        EXPECT_HOLDS(out, "  440.7 mm long\n");
        EXPECT_EQ(std::ranges::count(out, '\n'), 1) << out;
    }
}

// The end of one plate falls back below the joint, and that of the other one fills the place: the groove goes all the
// way down.
TEST_F(Program, GroovesPlatesWhoseEndsAreSawnOffAslantThroughAllOfThem) {
    for (const auto& [thick, lean] : {std::pair{17.3, 2.1}, {8.9, -3.7}, {11.7, 1.2}}) {
        SCOPED_TRACE(lean);
        const double back = thick * std::tan(lean * degrees);
        const auto plate = [&, thick = thick](double far) {
            return shapes::prism({at(far, 0, 0), at(0, 0, 0), at(back, 0, thick), at(far, 0, thick)}, Y * 0.1307);
        };
        part("sawn", {plate(-170), plate(163)});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " sawn.prt 4").out;
        EXPECT_HOLDS(out, fmt::format(" v {} 60 ", thick));
    }
}

// Walls stand flush round a plate 10 thick. Of its sides the roundings along their edges leave less for the groove.
TEST_F(Program, GroovesTheSidesOfAPlateBetweenTheirRoundings) {
    for (const double radius : {0.3, 0.5}) {
        const auto rounded = [&](BV_ENTITY_t body) {
            BV_list edges = BV_BODY_ask_edges(body);
            std::erase_if(edges, [](BV_ENTITY_t e) { return std::abs(BVP_EDGE_EvaluateTangentAtMidpoint(e).z) > 0.5; });
            BV_BODY_fix_blends(edges, radius / 1e3);
            return body;
        };
        const BV_ENTITY_t walls = rounded(box({-100, -55, 0}, {100, 55, 40}));
        BV_BODY_boolean_2(walls, {box({-85, -40, -9}, {85, 40, 99})}, {BV_subtract});
        part("tray", {rounded(box({-100, -55, -10}, {100, 55, 0})), walls});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " tray.prt 2 -o tray.prt").out;
        EXPECT_HOLDS(out, fmt::format(" bevel {} 45", 10 - 2 * radius));
    }
}

// A dome that ends in a band of 0.4 leans by 45 degrees beyond that. Below its half of the V lies an area of 4.314 mm2
// that runs round at 82.28, and below that of the pipe one of 5.846 at 82.65: 5266 mm3, which both lose.
TEST_F(Program, NamesTheGrooveOfADomeThatEndsInANarrowBand) {
    const double band = 0.0004, outer = 0.08415, wall = 0.0045;
    const auto round = [](double radius, double from, double to) {
        return BV_BODY_create_solid_cyl({0, 0, from}, Z, X, radius, to - from);
    };
    const auto ball = [&](double radius) { return BV_BODY_create_solid_sphere({0, 0, band - outer}, Z, X, radius); };
    const BV_ENTITY_t pipe = round(outer, -0.2, 0), dome = ball(outer * std::sqrt(2));
    BV_BODY_boolean_2(pipe, {round(outer - wall, -1, 1)}, {BV_subtract});
    BV_BODY_boolean_2(dome, {ball(outer * std::sqrt(2) - wall)}, {BV_subtract});
    BV_BODY_boolean_2(dome, {round(outer, 0, 0.1)}, {BV_intersect});
    const double before = shapes::volume(pipe) + shapes::volume(dome);
    part("dome", {pipe, dome});
    follow_commands(seam("run " + in_tree("app/scripts/fillet.js") + " dome.prt 3.3 -o dome.prt").out);
    const std::vector<double> volumes = solids_in(seam("show dome.prt").out);
    ASSERT_EQ(volumes.size(), 3u);
    EXPECT_NEAR(volumes[2], 5266, 0.02 * 5266);
    EXPECT_NEAR(before - volumes[0] - volumes[1], 5266, 0.02 * 5266);
}

// Hot-finished on cold-formed tubes, whose corners are rounder: the V goes through both walls all round. Its middle
// lies a third of the wall within, and is as long as that of both tubes on the average.
TEST_F(Program, GroovesTubesInLineWhoseCornersDiffer) {
    const auto tube = [](double from, double wide, double wall, double radius) {
        const auto bar = [&](double in, double low, double high) {
            return shapes::rounded(box({in, in, low}, {wide - in, wide - in, high}), radius - in);
        };
        const BV_ENTITY_t whole = bar(0, from, from + 200);
        BV_BODY_boolean_2(whole, {bar(wall, from - 1, from + 201)}, {BV_subtract});
        return whole;
    };
    for (const auto& [wide, wall, first, second] :
         {std::array{71., 5., 7.5, 10.}, {61., 4., 6., 8.}, {61., 4., 8., 6.}, {100., 5., 5.5, 10.}}) {
        part("tubes", {tube(0, wide, wall, first), tube(200, wide, wall, second)});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " tubes.prt 3.3 -o tubes.prt",
                          out = seam(weld).out;
        EXPECT_HOLDS(out, "O2 and O3 lie in line, and take a groove weld:");
        EXPECT_EQ(follow_commands(out).size(), 1U) << out;
        const double round = 4 * wide + (std::numbers::pi - 4) * (first + second) - 2 * std::numbers::pi * wall / 3,
                     due = wall * wall * std::tan(30 * degrees) * round;
        const std::string shown = seam("show tubes.prt").out;
        std::smatch groove;
        ASSERT_TRUE(std::regex_search(shown, groove, std::regex(R"(([\d.]+) mm3 .* type GROOVE-V)"))) << shown;
        EXPECT_NEAR(std::stod(groove[1]), due, due / 100) << shown;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// A bar of 21 x 4.1 ends at the flange of a T whose own ends are mitred, as in the frame of a window. A mitre is no
// bevel of the flange: 4.1 ^ 2 x tan(30 deg) x 21 = 203.8 mm3.
TEST_F(Program, NamesTheGrooveOfABarInLineWithTheFlangeOfAMitredT) {
    const auto corner = [](double x) { return Point3{x / 1e3, 0.041, -0.01}; };
    const BV_ENTITY_t tee = box({0, 0, 0}, {500, 41, 4.1});
    BV_BODY_boolean_2(tee, {box({0, 18.45, 4.1}, {500, 22.55, 41})}, {BV_unite});
    for (const double end : {0., 500.}) {
        const Point3 inner = corner(end ? 459 : 41), outer = corner(end);
        BV_BODY_boolean_2(tee, {shapes::prism({inner, outer, outer - Y * 0.041}, Z * 0.1)}, {BV_subtract});
    }
    part("frame", {tee, box({240, 41, 0}, {261, 459, 4.1})});
    follow_commands(seam("run " + in_tree("app/scripts/fillet.js") + " frame.prt 2.3 -o frame.prt").out);
    EXPECT_HOLDS(seam("show frame.prt").out, "  203.81 mm3  ");
}

// Bevels from both sides leave a nose without a land: the plates touch along a line, and no fillet belongs there.
TEST_F(Program, NamesTheGrooveOfPlatesThatAreBevelledToANose) {
    const double thick = 0.0103, slope = std::tan(30 * degrees);
    for (const double nose : {0.003, 0.0047}) {
        std::vector<BV_ENTITY_t> plates;
        for (const double side : {1, -1}) {
            const auto p = [&](double at, double height) { return Point3{side * at, 0, height}; };
            plates.push_back(shapes::prism(
                {p(0.1, 0), p(0.1, thick), p((thick - nose) * slope, thick), p(0, nose), p(nose * slope, 0)},
                {0, 0.1331, 0}));
        }
        part("nose", plates);
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " nose.prt 4.1").out;
        EXPECT_TRUE(out.starts_with("O2 and O3 lie in line, and take a groove weld:")) << out;
    }
}

// One hangs down by 18 degrees, so that their ends leave a slit that is open above. A strap over it closes that.
TEST_F(Program, NamesNoGrooveInASlitBelowAStrap) {
    const double thick = 38.1, c = std::cos(18 * degrees), s = std::sin(18 * degrees), high = thick * (1 - c);
    const auto corner = [&](double along, double up) { return at(-along * c - up * s, 0, high - along * s + up * c); };
    const BV_ENTITY_t strap = box({-53, 0, thick}, {151, 88.9, thick + 19.3}),
                      hanging = shapes::prism({corner(203, 0), corner(0, 0), corner(0, thick), corner(203, thick)},
                                              Y * 0.0889);
    const std::vector bars{box({0, 0, 0}, {217, 88.9, thick}), hanging};
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " bars.prt 7.7";
    part("bars", bars);
    EXPECT_HOLDS(seam(weld).out, "O2 and O3 lie in line, and take a groove weld:");
    part("bars", {bars[0], bars[1], strap});
    const std::string out = seam(weld).out;
    EXPECT_EQ(out.find("groove.js"), out.npos) << out;
}

// A rail less broad than the plate is thick has a groove above and one below: they meet amid.
TEST_F(Program, GroovesANarrowRailAtTheEdgeOfAThickPlateFromBothSides) {
    const double thick = 12.94;
    part("rail", {box({0, 0, 0}, {77, 160.3, thick}), box({20, -10.43, 0}, {57.1, 0, thick})});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " rail.prt 7.6").out;
    EXPECT_TRUE(std::regex_search(out, std::regex("rail.prt (O\\S+ O\\S+ ){2}bevel 6.47 45 "))) << out;
}

// Two butts with bevels above and below, of which one is welded from one side: what is left takes three more grooves,
// and no fillet in the open V.
TEST_F(Program, NamesTheGroovesThatAreLeftOfPlatesBevelledFromBothSides) {
    constexpr double thick = 15.3, land = 2.1, slope = 0.57735, deep = (thick - land) / 2;
    std::vector<BV_ENTITY_t> plates;
    for (const double x : {0., 403.7})
        for (const double side : {1, -1}) {
            const auto p = [&](double y, double z) { return Point3{x, side * y, z} * 1e-3; };
            plates.push_back(shapes::prism(
                {p(90, 0), p(90, thick), p(deep * slope, thick), p(0, thick - deep), p(0, deep), p(deep * slope, 0)},
                X * 0.1517));
        }
    part("butts", plates);
    const std::string scripts = "run " + in_tree("app/scripts/"),
                      weld = scripts + "fillet.js butts.prt 4.1 -o butts.prt", out = seam(weld).out;
    std::smatch seams;
    ASSERT_TRUE(std::regex_search(out, seams, std::regex("butts.prt (O\\S+ O\\S+)( O\\S+ O\\S+){3} (v 15.3 60) ")))
        << out;
    seam(scripts + "groove.js butts.prt " + seams.str(1) + ' ' + seams.str(3) + " -o butts.prt");
    follow_commands(seam(weld).out);
    const std::string table = seam("run " + in_tree("app/scripts/information.js") + " butts.prt table").out;
    const std::regex groove("GROOVE-V +151.7 mm +([0-9.]+)");
    const std::vector found(std::sregex_iterator(table.begin(), table.end(), groove), {});
    EXPECT_EQ(found.size(), 4U) << table;
    for (const std::smatch& volume : found)
        EXPECT_GT(std::stod(volume[1]), 0.99 * deep * deep * slope * 151.7) << table;
    EXPECT_EQ(table.find("Fillet"), table.npos) << table;
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
}

TEST_F(Program, NamesEachWallOfBeamsThatLieEndToEnd) {
    const auto beam = [](double from_x) {
        const BV_ENTITY_t whole = box({from_x, -41.3, 0}, {from_x + 403.7, 41.3, 163});
        for (const double side : {-1., 1.})
            BV_BODY_boolean_2(whole, box({-1000, side * 27.9 - 25, 7.4}, {1000, side * 27.9 + 25, 155.6}),
                              {BV_subtract});
        return whole;
    };
    part("splice", {beam(-403.7), beam(0)});
    const std::string fillets = "run " + in_tree("app/scripts/fillet.js") + " splice.prt 4.7";
    const std::vector<std::string> done = follow_commands(seam(fillets).out);
    ASSERT_EQ(done.size(), 2u);
    EXPECT_HOLDS(done[0] + done[1], " v 7.4 60"); // both flanges
    EXPECT_HOLDS(done[0] + done[1], " v 5.8 60");
    EXPECT_EQ(seam(fillets).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// From inside a short box both seams are in reach as well, and as long.
TEST_F(Program, GroovesTwoChannelsToeToeFromOutside) {
    const auto channel = [](double side, double high) { // its toes at x = 0
        const BV_ENTITY_t whole = box({std::min(0., side * 53), -47, 0}, {std::max(0., side * 53), 47, high});
        BV_BODY_boolean_2(whole, box({-47.1, -41.1, -1}, {47.1, 41.1, high + 1}), {BV_subtract});
        return whole;
    };
    const std::string scripts = "run " + in_tree("app/scripts/"), weld = scripts + "fillet.js toes.prt 4.1 -o toes.prt";
    for (const auto& [high, first] : {std::pair{803., 1}, {211., 1}, {211., 2}}) {
        SCOPED_TRACE(fmt::format("{} high, seam {} first", high, first));
        part("toes", {channel(-1, high), channel(1, high)});
        const std::string out = seam(weld).out;
        std::smatch seams;
        ASSERT_TRUE(std::regex_search(out, seams, std::regex("toes.prt (O\\S+ O\\S+) (O\\S+ O\\S+) v 5.9 60 "))) << out;
        seam(scripts + "groove.js toes.prt " + seams.str(first) + " v 5.9 60 -o toes.prt");
        EXPECT_EQ(follow_commands(seam(weld).out), std::vector{"groove.js " + seams.str(3 - first) + " v 5.9 60"});
        const std::string lines = seam("show toes.prt").out;
        EXPECT_HOLDS(lines, " from 0 -47 ");
        EXPECT_HOLDS(lines, " from 0 47 ");
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// Their webs lie on each other behind the flanges, whose insides are no backs of the seams.
TEST_F(Program, GroovesTwoChannelsBackToBackFromOutside) {
    for (const auto& [web, flange] : {std::pair{5.2, 5.4}, {4.1, 6.3}, {7.3, 5.9}}) {
        const auto channel = [&, web = web, flange = flange](double side) { // its back at x = 0
            const BV_ENTITY_t whole = box({std::min(0., side * 41), -31.7, 0}, {std::max(0., side * 41), 31.7, 137});
            const BV_ENTITY_t inside = shapes::rounded(
                box({side > 0 ? web : -99, flange - 31.7, -1}, {side > 0 ? 99 : -web, 31.7 - flange, 138}), 5.2);
            BV_BODY_boolean_2(whole, {inside}, {BV_subtract});
            return whole;
        };
        part("backs", {channel(-1), channel(1)});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " backs.prt 2.3").out;
        EXPECT_TRUE(std::regex_search(out, std::regex("backs.prt (O\\S+ O\\S+ ){2}v [0-9.]+ 60 "))) << out;
    }
}

// A gusset between two angles, flush with their heels. There each V takes half of its edge: of 5.3, so that they are at
// most 4.6 deep, and 12.1 mm2 large.
TEST_F(Program, WeldsAGussetBetweenAnglesAlongBothBordersOfItsEdge) {
    const auto angle = [](double side) { // to which it looks
        const auto corner = [&](double y, double z) { return Point3{0, side * y / 1e3, z / 1e3}; };
        return shapes::prism({corner(2.65, 0), corner(64, 0), corner(64, 5.2), corner(7.85, 5.2), corner(7.85, 61.3),
                              corner(2.65, 61.3)},
                             X * 0.4);
    };
    part("truss", {angle(1), angle(-1), box({70.3, -2.65, 0}, {291.8, 2.65, 121.1})});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " truss.prt 2.9 laps -o truss.prt").out;
    EXPECT_EQ(follow_commands(out).size(), 1u) << out;
    const std::string table = seam("run " + in_tree("app/scripts/information.js") + " truss.prt table").out;
    const std::regex groove("GROOVE-V +221.5 mm +([0-9.]+)");
    const std::vector found(std::sregex_iterator(table.begin(), table.end(), groove), {});
    ASSERT_EQ(found.size(), 2u) << out << table;
    for (const std::smatch& volume : found) EXPECT_NEAR(std::stod(volume[1]), 12 * 221.5, 20) << table;
}

// Lying flat they are flush above and below: as a cross with two seams on either side, at the corner of a frame with
// one. Each half is 4.15 thick, and so is the groove deep: 41 x 4.15 ^ 2 x tan(30 deg) = 407.7 mm3.
TEST_F(Program, GroovesHalfLappedFlatsAsDeepAsTheirHalves) {
    for (const auto& [end, seams] : {std::pair{-200., 4}, {-20.5, 2}}) {
        const BV_ENTITY_t along = box({end, -20.5, 0}, {200, 20.5, 8.3}),
                          across = box({-20.5, end, 0}, {20.5, 200, 8.3});
        BV_BODY_boolean_2(along, {box({-20.5, -30, 4.15}, {20.5, 30, 9})}, {BV_subtract});
        BV_BODY_boolean_2(across, {box({-30, -20.5, -1}, {30, 20.5, 4.15})}, {BV_subtract});
        part("flats", {along, across});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " flats.prt 2.9 -o flats.prt";
        follow_commands(seam(weld).out);
        const std::string shown = seam("show flats.prt").out;
        const std::regex groove(R"(([\d.]+) mm3 .* type GROOVE-V)");
        const std::vector found(std::sregex_iterator(shown.begin(), shown.end(), groove), {});
        ASSERT_EQ(std::ssize(found), seams) << shown;
        for (const std::smatch& volume : found) EXPECT_NEAR(std::stod(volume[1]), 407.7, 0.1) << shown;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// Six fingers of 41.5, in a sheet of 4.1: outside, the seam goes along each and round its sides, also where these have
// some play. It is as long as the sheets are wide, and as ten sides.
TEST_F(Program, WeldsAFingerJointAllRoundItsFingers) {
    constexpr double wide = 41.5, thick = 4.1;
    for (const double play : {0., 0.1}) {
        BV_list floor{box({0, 0, 0}, {6 * wide, 150, thick})}, wall{box({0, 0, 0}, {6 * wide, thick, 121})};
        for (int i = 0; i < 6; ++i) {
            const BV_ENTITY_t room = box({i * wide - play, -5, -5}, {(i + 1) * wide + play, thick, thick});
            BV_BODY_boolean_2((i % 2 ? floor : wall)[0], {room}, {BV_subtract});
        }
        part("fingers", {floor[0], wall[0]});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " fingers.prt 1.9 -o fingers.prt",
                          out = seam(weld).out;
        EXPECT_EQ(lengths_in(out), std::vector{6 * wide}) << out;
        EXPECT_EQ(follow_commands(out).size(), 1u) << out;
        const std::string table = seam("run " + in_tree("app/scripts/information.js") + " fingers.prt table").out;
        std::smatch groove;
        ASSERT_TRUE(std::regex_search(table, groove, std::regex("GROOVE-V +([0-9.]+) mm "))) << table;
        EXPECT_NEAR(std::stod(groove[1]), 6 * wide + 10 * thick, 0.3) << table;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// The end of a cone on its shell is a ring that folds away from it, and as good an end as that of a tube.
TEST_F(Program, NamesTheGrooveBetweenAShellAndItsCone) {
    for (const double lean : {15., 45.}) {
        const double radius = 90.7, wall = 6.3;
        part("vessel",
             {pipe(-200, 200, radius, radius - wall), cone(radius, wall / std::cos(lean * degrees), 60, lean)});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " vessel.prt 4.1 -o vessel.prt";
        const std::vector<std::string> done = follow_commands(seam(weld).out);
        ASSERT_EQ(done.size(), 1U) << lean;
        EXPECT_TRUE(done[0].ends_with(" bevel 6.3 45")) << done[0];
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// The head of a vessel bends away from the ring with which it stands on the shell. Nobody welds it from inside.
TEST_F(Program, NamesTheGrooveOutsideBetweenAShellAndItsDishedHead) {
    const auto dished = [](double radius, double knuckle) {
        const BV_ENTITY_t solid = BV_BODY_create_solid_cyl({0, 0, -0.04}, Z, X, radius / 1e3, 0.04 + knuckle / 1e3);
        BV_list top = BV_BODY_ask_edges(solid);
        std::erase_if(top, [](BV_ENTITY_t e) { return BVP_EDGE_get_mid_point(e).z < 1e-6; });
        BV_BODY_fix_blends(top, knuckle / 1e3);
        BV_BODY_boolean_2(solid, {box({-99, -99, -50}, {99, 99, 0})}, {BV_subtract});
        return solid;
    };
    for (const double wall : {3.7, 5.9}) { // of the shell
        const BV_ENTITY_t head = dished(45.3, 21);
        BV_BODY_boolean_2(head, {dished(41.6, 17.3)}, {BV_subtract});
        part("vessel", {pipe(-200, 200, 45.3, 45.3 - wall), head});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " vessel.prt 4.1 -o vessel.prt";
        const std::vector<std::string> done = follow_commands(seam(weld).out);
        ASSERT_EQ(done.size(), 1U) << wall;
        EXPECT_TRUE(done[0].ends_with(" v 3.7 60")) << done[0];
        EXPECT_HOLDS(seam("show vessel.prt").out, "length 284.628 mm"); // 2 * pi * 45.3
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// The lid of a tube is flush with its end, or nearly. Inside no torch gets to it, 282 mm deep, and no fillet lies
// there.
TEST_F(Program, NamesTheGrooveRoundAFlushLid) {
    const BV_ENTITY_t tube = square(50.3, 8, 0, 290.3);
    BV_BODY_boolean_2(tube, {square(45.3, 3, -9, 400)}, {BV_subtract});
    // Round the corner of the square lid a V of 5 would have half its width, 2.9, and the cut a little more than 3.
    for (const auto& [members, deep] :
         {std::pair{BV_list{pipe(0, 290.3, 57.1, 51.7), pipe(282.1, 8.2, 51.7, 0.001)}, 5.4},
          {{pipe(0, 290.3, 57.1, 51.7), pipe(282.15, 8.2, 51.6, 0.001)}, 5.4},
          {{BV_ENTITY_copy(tube), square(45.3, 3, 282.1, 8.2)}, 4.4},
          {{BV_ENTITY_copy(tube), square(45.3, 7.3, 282.1, 8.2)}, 5}, // which has room for it
          {{tube, box({-45.3, -45.3, 282.1}, {45.3, 45.3, 290.3})}, 5}}) {
        part("lid", members);
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " lid.prt 3.1 -o lid.prt",
                          out = seam(weld).out;
        EXPECT_HOLDS(out, "not welded: O2 and O3: no torch gets to the corners inside");
        const std::vector<std::string> done = follow_commands(out);
        ASSERT_EQ(done.size(), 1U) << out;
        EXPECT_HOLDS(done[0], fmt::format(" v {}", deep)) << done[0];
        EXPECT_EQ(seam(weld).out.find("groove.js"), std::string::npos);
    }
}

// The corners of the lid are sharp or clipped, and those of the tube rounded: each of its flats has a groove, 4.9 deep.
TEST_F(Program, GroovesTheFlatsBesideALidAndNamesItsCorners) {
    for (const double clip : {0., 5.}) {
        const BV_ENTITY_t tube = square(35.5, 7.35, -353, 353), lid = square(35.5, 0, 0, 5.8);
        BV_BODY_boolean_2(tube, {square(30.6, 2.45, -400, 500)}, {BV_subtract});
        const double wide = (71 - clip) * std::numbers::sqrt2 / 1e3; // over the corners
        BV_BODY_boolean_2(lid, {BV_BODY_create_solid_block({0, 0, -0.01}, Z, {1, 1, 0}, wide, wide, 0.1)},
                          {BV_intersect});
        part("lid", {tube, lid});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " lid.prt 4 -o lid.prt",
                          out = seam(weld).out;
        EXPECT_HOLDS(out, "the corners of O2 and O3 stay open, where the outlines of both differ");
        EXPECT_EQ(follow_commands(out).size(), 1U) << out;
        const std::string shown = seam("show lid.prt").out;
        const std::regex weld_of_flat("  675.88. mm3  body"); // (71 - 2 * 7.35) * 4.9 * 4.9 / 2
        EXPECT_EQ(std::distance(std::sregex_iterator(shown.begin(), shown.end(), weld_of_flat), {}), 4) << shown;
    }
}

// The flats of the post are 44 wide between roundings of 8. Its cap is as thick as its wall, so that the groove takes
// the edge of the cap away. Beside the rail this has to stay for a fillet: 3 x 44 + 16 pi. A wall that lies on post and
// cap is put there later, and the groove goes on behind it: 4 x 44 + 16 pi.
TEST_F(Program, GroovesACapUpToTheRailBesideIt) {
    const BV_ENTITY_t post = square(30, 8, -400, 400), rail = BV_ENTITY_copy(post);
    for (const BV_ENTITY_t tube : {post, rail}) BV_BODY_boolean_2(tube, {square(26, 4, -500, 600)}, {BV_subtract});
    BV_BODY_transform(rail, BV_TRANSF_create(MTX4_csys_to_csys({}, X, Y, {0.43, 0, -0.03}, -Z, Y)));
    for (const auto& [beside, length] : {std::pair{rail, 3 * 44 + 16 * std::numbers::pi},
                                         {box({30, -50, -70}, {36, 50, 40}), 4 * 44 + 16 * std::numbers::pi}}) {
        part("post", {BV_ENTITY_copy(post), beside, square(30, 8, 0, 4)});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " post.prt 2.7 -o post.prt";
        follow_commands(seam(weld).out);
        const std::string table = seam("run " + in_tree("app/scripts/information.js") + " post.prt table").out;
        std::smatch groove;
        ASSERT_TRUE(std::regex_search(table, groove, std::regex("GROOVE-BEVEL +([0-9.]+) mm "))) << table;
        EXPECT_NEAR(std::stod(groove[1]), length, 0.2) << table;
        EXPECT_EQ(seam(weld).out.find("groove.js"), std::string::npos);
    }
}

// A frame lies round the top of a box, flush with it. A fillet below holds it on each of the four sheets, also on those
// whose ends touch it, too.
TEST_F(Program, WeldsAFlushFrameRoundABoxFromBelowOnly) {
    for (const auto& [sheet, high, wide, thick] :
         {std::array{3.1, 180., 25., 3.}, {8.1, 121., 31., 8.1}, {15.3, 60., 31., 15.3}, {2.1, 60., 21., 20.3}}) {
        const BV_ENTITY_t frame = box({-wide, -wide, high - thick}, {300 + wide, 200 + wide, high});
        BV_BODY_boolean_2(frame, {box({0, 0, 0}, {300, 200, 200})}, {BV_subtract});
        const double inner = 200 - 2 * sheet, outer = 300 + 2 * sheet; // the long ones also round their ends
        part("box", {box({0, 0, 0}, {300, sheet, high}), box({0, 200 - sheet, 0}, {300, 200, high}),
                     box({0, sheet, 0}, {sheet, 200 - sheet, high}),
                     box({300 - sheet, sheet, 0}, {300, 200 - sheet, high}), frame});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " box.prt 2.1").out;
        const std::vector<double> lengths = lengths_in(out), due{high, high, high, high, inner, inner, outer, outer};
        ASSERT_EQ(lengths.size(), due.size()) << out; // one below each sheet, and one at each upright corner
        for (std::size_t i = 0; i < due.size(); ++i) EXPECT_NEAR(lengths[i], due[i], 0.01) << out;
        EXPECT_EQ(out.find("groove.js"), std::string::npos) << out;
    }
}

// The pipe hides a little of the corner inside, and the wall has its fillet there all the same.
TEST_F(Program, GroovesNoFlushWallThatAPipeTouches) {
    part("wall", {box({-80, -16.55, -3.1}, {120, 83.45, 0}), box({-80, -16.55, 0}, {120, -13.45, 60}),
                  pipe(0, 300, 13.45, 11.15)});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " wall.prt 2.3").out;
    EXPECT_EQ(out.find("meet at an angle"), std::string::npos) << out;
}

// Of plates that have one outline, only the flush rims can be welded, and of a bush only the one that ends with its
// pipe: in a V of 60 degrees, a leg deep, or three quarters of what is there, which leaves room for the next plate's.
// Flanges are bolted.
TEST_F(Program, GroovesTheFlushRimsOfPlatesThatLieOnEachOther) {
    const auto flange = [](double from_z) {
        const BV_ENTITY_t whole = pipe(from_z, 12, 80, 30);
        for (const double x : {-55., 55.})
            BV_BODY_boolean_2(whole, {BV_BODY_create_solid_cyl({x / 1e3, 0, -0.1}, Z, X, 0.007, 0.2)}, {BV_subtract});
        return whole;
    };
    constexpr double round = 2 * std::numbers::pi, square = 8;
    const struct {
        const char* name;
        BV_list plates;
        double border, corners, deep; // the border is so much shorter where the groove is 1 deep
        int welds = 1;
    } cases[] = {{"washers", {pipe(0, 8, 30, 10), pipe(8, 5, 30, 10)}, round * 30, round, 3.3},
                 {"ring on a disc", {pipe(0, 12, 100, 0.001), pipe(12, 15, 100, 60)}, round * 100, round, 3.3},
                 {"rectangles", {box({0, 0, 0}, {120, 80, 10}), box({0, 0, 10}, {120, 80, 22})}, 400, square, 3.3},
                 {"stack",
                  {pipe(0, 8.3, 50, 0.001), pipe(8.3, 3, 50, 0.001), pipe(11.3, 12.7, 50, 0.001)},
                  round * 50,
                  round,
                  2.58, // 3 / 2 / tan 30, and a hair less
                  2},
                 {"bush", {pipe(0, 500, 21.2, 18), pipe(0, 20, 18, 8)}, round * 18, 0, 3.2},
                 {"flanges", {flange(0), flange(12)}, 0, 0, 0, 0}};
    const Matrix4 aside = MTX4_csys_to_csys({}, X, Y, {0.2113, -0.0879, 0.0531}, {0.48, 0.64, 0.6}, {-0.8, 0.6, 0});
    for (const auto& [name, plates, border, corners, deep, welds] : cases) {
        SCOPED_TRACE(name);
        for (const BV_ENTITY_t plate : plates) BV_BODY_transform(plate, BV_TRANSF_create(aside));
        part("rims", plates);
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " rims.prt 3.3 -o rims.prt";
        follow_commands(seam(weld).out);
        const std::string shown = seam("show rims.prt").out;
        const std::regex groove(R"(([\d.]+) mm3 .* type GROOVE-V)");
        int found = 0;
        for (std::sregex_iterator i(shown.begin(), shown.end(), groove), none; i != none; ++i, ++found)
            EXPECT_NEAR(std::stod((*i)[1]), std::tan(30 * degrees) * deep * deep * (border - corners * deep / 3), 0.5);
        EXPECT_EQ(found, welds) << shown;
        EXPECT_EQ(seam(weld).out.find("groove.js"), std::string::npos);
    }
}

// Two angles are cut at 45 degrees and meet round a corner. Their lying walls have a seam, which is open still when the
// corner inside has its fillet.
TEST_F(Program, NamesTheMitreOfAngles) {
    const auto half = [](double side) { // along x or y, on either side of x = y
        const auto leg = [&](double out, double high) {
            return side > 0 ? box({0, 0, 0}, {407.3, out, high}) : box({0, 0, 0}, {out, 407.3, high});
        };
        const BV_ENTITY_t angle = leg(61, 61);
        BV_BODY_boolean_2(angle, {side > 0 ? box({-9, 5.3, 5.3}, {500, 99, 99}) : box({5.3, -9, 5.3}, {99, 500, 99})},
                          {BV_subtract});
        const Vector3 beyond{-side, side, 0};
        BV_BODY_boolean_2(
            angle, {BV_BODY_create_solid_block(Point3{0, 0, -0.1} + beyond * 0.5, Z, beyond, std::sqrt(2), 4, 1)},
            {BV_subtract});
        return angle;
    };
    part("frame", {half(1), half(-1)});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " frame.prt 3.2 -o frame.prt";
    EXPECT_EQ(lengths_in(seam(weld).out), std::vector{61 - 5.3});
    const std::vector<std::string> done = follow_commands(seam(weld).out);
    ASSERT_EQ(done.size(), 1U);
    EXPECT_TRUE(done[0].ends_with(" v 5.3 60")) << done[0];
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// Two sheets of a hood that lean inwards by 300 over their height h, mitred at their corner, which is
// sqrt(2 x 300 ^ 2 + h ^ 2) long. A fillet of 2 has a section of 2 x sin(fold), and the cosine of the fold is
// 300 ^ 2 / (300 ^ 2 + h ^ 2). That of the shallow hood, which folds by 26 degrees, would be 0.4 thick: a groove goes
// through its sheets from outside. The rims of the sheets are flush, but nobody welds these.
TEST_F(Program, WeldsTheMitresOfAHoodHoweverShallow) {
    for (const auto& [high, volume] : {std::pair{100., 0.}, {250., 795.}, {400., 1088.}}) {
        const auto sheet = [high](const Vector3& out, const Vector3& along) {
            const auto p = [&](double x, double y, double z) {
                return Point3{} + (out * x + along * y + Z * z) * 1e-3;
            };
            const double wide = 2.9 * std::hypot(300, high) / high; // its rim
            const BV_ENTITY_t whole = shapes::prism(
                {p(400, -400, 0), p(100, -400, high), p(100 - wide, -400, high), p(400 - wide, -400, 0)}, along * 0.8);
            BV_BODY_boolean_2(whole, {shapes::prism({p(0, 0, -1), p(500, 500, -1), p(500, -500, -1)}, Z)},
                              {BV_intersect});
            return whole;
        };
        part("hood", {sheet(X, Y), sheet(Y, -X)});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " hood.prt 2 -o hood.prt";
        const std::string out = seam(weld).out;
        EXPECT_EQ(lengths_in(out).size(), volume > 0 ? 1U : 0U) << out;
        EXPECT_EQ(follow_commands(out).size(), volume > 0 ? 0U : 1U) << out;
        if (volume > 0) { EXPECT_NEAR(solids_in(seam("show hood.prt").out).back(), volume, 0.01 * volume) << high; }
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// Two members run together at an angle, and are cut where they meet: 20 behind the point in which their axes do. Their
// sides are flush above and below, up to the corner that has a fillet. A bar is welded through from one side.
TEST_F(Program, NamesTheFlushSeamsOfMembersThatRunTogether) {
    const auto without = [](BV_ENTITY_t body, const BV_list& tools) {
        BV_BODY_boolean_2(body, tools, {BV_subtract});
        return body;
    };
    const auto rounded = [](double wide, double high, double radius) {
        return shapes::rounded(box({-20, -wide / 2, -high / 2}, {500, wide / 2, high / 2}), radius, {1, 0, 0});
    };
    const struct {
        const char* name;
        BV_ENTITY_t member;
        double lean, wide, fillet;
        std::size_t seams;
        const char* sizes;
    } cases[] = {
        {"rails", without(rounded(63.1, 83.7, 7.1), {rounded(54.5, 75.1, 2.8)}), 22, 63.1, 69.5, 2, " bevel 4.3 45"},
        {"sharp rails", without(rounded(71.3, 52.9, 9.1), {rounded(60.9, 42.5, 3.9)}), 17.4, 71.3, 34.7, 2,
         " bevel 5.2 45"},
        {"bars", box({-20, -21.7, -15.3}, {500, 21.7, 15.3}), 31, 43.4, 30.6, 1, " v 30.6 60"},
        {"beams",
         without(box({-20, -31.3, -50}, {500, 31.3, 50}),
                 {box({-30, 2.9, -41.7}, {510, 40, 41.7}), box({-30, -40, -41.7}, {510, -2.9, 41.7})}),
         40, 62.6, 83.4, 2, " v 8.3 60"}};
    for (const auto& [name, member, lean, wide, fillet, seams, sizes] : cases) {
        SCOPED_TRACE(name);
        const double sine = std::sin(lean * degrees), cosine = std::cos(lean * degrees);
        BV_list members{member, BV_ENTITY_copy(member)};
        for (const int i : {0, 1}) {
            const double side = i ? 1 : -1;
            const Vector3 along{cosine, side * sine, 0};
            BV_BODY_transform(members[i], BV_TRANSF_create(MTX4_csys_to_csys({}, X, Y, {}, along, cross(Z, along))));
            without(members[i], {box({-900, i ? -900. : 0, -90}, {900, i ? 0 : 900., 90})});
            BV_BODY_transform(members[i], BV_TRANSF_create(MTX4_csys_to_csys({}, X, Y, {0.2113, -0.0879, 0.0531},
                                                                             {0.48, 0.64, 0.6}, {-0.8, 0.6, 0})));
        }
        part("fork", members);
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " fork.prt 3.3 -o fork.prt",
                          out = seam(weld).out, open = seam(weld).out;
        EXPECT_TRUE(out.ends_with(open)) << out << open; // whether the corner has its fillet or not
        EXPECT_NEAR(std::ranges::max(lengths_in(out)), fillet, 0.01) << out;
        const std::vector<std::string> done = follow_commands(open);
        ASSERT_FALSE(done.empty()) << open;
        EXPECT_TRUE(done[0].ends_with(sizes)) << done[0];
        const std::string table = seam("run " + in_tree("app/scripts/information.js") + " fork.prt table").out;
        const std::regex groove("GROOVE-\\w+ +([0-9.]+) mm ");
        std::size_t found = 0;
        for (std::sregex_iterator i(table.begin(), table.end(), groove), none; i != none; ++i, ++found)
            EXPECT_NEAR(std::stod((*i)[1]), wide / 2 / sine + 20 / cosine, 7) << table;
        EXPECT_EQ(found, seams) << table;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// Where the plates around leave no place for a weld between them.
TEST_F(Program, NamesNoGrooveThatLiesInAPlate) {
    const auto without = [](BV_ENTITY_t body, const BV_list& tools) {
        BV_BODY_boolean_2(body, tools, {BV_subtract});
        return body;
    };
    const auto wedge = [](bool before) { // on one side of the line that halves the angle between x and y
        const BV_ENTITY_t half = box({-900, before ? -900. : 0, -90}, {900, before ? 0 : 900., 90});
        BV_BODY_transform(half, BV_TRANSF_create(MTX4_csys_to_csys({}, X, Y, {}, unit(X + Y), unit(Y - X))));
        return half;
    };
    const auto rail = [&] { return without(box({0, 0, 0}, {411, 31.3, 31.3}), {box({-9, 2.3, 2.3}, {420, 29, 29})}); };
    const auto post = [&] { return without(box({0, 0, 0}, {31.3, 411, 31.3}), {box({2.3, -9, 2.3}, {29, 420, 29})}); };
    const struct {
        const char* name;
        BV_list plates;
        std::vector<double> fillets;
        const char* groove;
    } cases[] = {{"strip flush with a mitred tube",
                  {without(rail(), {wedge(false)}), without(post(), {wedge(true)}), box({-30, 0, -43}, {0, 3.1, 27})},
                  {27, 31.3},
                  "O2 and O3 meet at an angle, "},
                 {"bar as wide as the pad under it",
                  {box({-150, -100, -12}, {150, 100, 0}), box({-70, -30.5, 0}, {20, 30.5, 8.3}),
                   without(box({-40, -30.5, 0}, {110, 30.5, 31}), {box({-50, -40, -1}, {20, 40, 8.3})})},
                  {241, 241},
                  "laps are not welded: O3 and O4; "},
                 {"halves of a shaft in a pipe that fits",
                  {pipe(-20, 20, 16, 0.001), pipe(0, 20, 16, 0.001), pipe(-40, 80, 22, 16)},
                  {32 * std::numbers::pi, 32 * std::numbers::pi},
                  "not welded: O2 and O3: they touch"}};
    const Matrix4 aside = MTX4_csys_to_csys({}, X, Y, {0.2113, -0.0879, 0.0531}, {0.48, 0.64, 0.6}, {-0.8, 0.6, 0});
    for (const auto& [name, plates, fillets, groove] : cases) {
        SCOPED_TRACE(name);
        for (const BV_ENTITY_t plate : plates) BV_BODY_transform(plate, BV_TRANSF_create(aside));
        part("taken", plates);
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " taken.prt 2.1").out;
        const std::vector<double> lengths = lengths_in(out);
        ASSERT_EQ(lengths.size(), fillets.size()) << out;
        for (std::size_t i = 0; i < fillets.size(); ++i) EXPECT_NEAR(lengths[i], fillets[i], 0.01) << out;
        EXPECT_NE(out.find(groove), out.npos) << out;
        EXPECT_EQ(out.find("lie in line"), out.npos) << out;
    }
}

// Of two tubes or channels of one height the sides take fillets, and the flush walls above and below grooves.
TEST_F(Program, NamesTheFlushSeamsBesideTheFilletsOfButtedMembers) {
    const auto without = [](BV_ENTITY_t body, const BV_list& tools) {
        BV_BODY_boolean_2(body, tools, {BV_subtract});
        return body;
    };
    const struct {
        const char* name;
        BV_ENTITY_t rail, post; // along x, and along y from there
        double wide, wall;
        std::vector<double> fillets;
    } cases[] = {{"tubes",
                  without(box({-300, -61.7, 0}, {300, 0, 61.7}), {box({-301, -58.4, 3.3}, {301, -3.3, 58.4})}),
                  without(box({-26.1, 0, 0}, {26.1, 317, 61.7}), {box({-22.8, -1, 3.3}, {22.8, 318, 58.4})}),
                  52.2,
                  3.3,
                  {61.7, 61.7}},
                 {"channels",
                  without(box({-300, -53.1, 0}, {300, 0, 97.3}), {box({-301, -60, 7.9}, {301, -7.9, 89.4})}),
                  without(box({-26.1, 0, 0}, {26.1, 317, 97.3}), {box({-18.2, -1, 7.9}, {30, 318, 89.4})}),
                  52.2,
                  7.9,
                  {97.3, 185.9}}, // inside along the flanges and round their tips, too
                 {"channels that open to each other at the corner of a frame",
                  without(box({0, -53.1, 0}, {603, 0, 97.3}), {box({-1, -48.2, 4.9}, {604, 1, 92.4})}),
                  without(box({0, 0, 0}, {52.2, 317, 97.3}), {box({4.9, -1, 4.9}, {60, 318, 92.4})}),
                  52.2,
                  4.9,
                  {}}}; // a V of 60 degrees closes each of the two flange seams
    const Matrix4 aside = MTX4_csys_to_csys({}, X, Y, {0.2113, -0.0879, 0.0531}, {0.48, 0.64, 0.6}, {-0.8, 0.6, 0});
    for (const auto& [name, rail, post, wide, wall, fillets] : cases) {
        SCOPED_TRACE(name);
        for (const BV_ENTITY_t member : {rail, post}) BV_BODY_transform(member, BV_TRANSF_create(aside));
        part("frame", {rail, post});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " frame.prt 3.1 -o frame.prt",
                          out = seam(weld).out;
        const std::vector<double> lengths = lengths_in(out);
        ASSERT_EQ(lengths.size(), fillets.size()) << out;
        for (std::size_t i = 0; i < fillets.size(); ++i) EXPECT_NEAR(lengths[i], fillets[i], 0.1) << out;
        EXPECT_EQ(follow_commands(out).size(), 1U) << out;
        const std::string table = seam("run " + in_tree("app/scripts/information.js") + " frame.prt table").out;
        const std::regex groove("GROOVE-\\w+ +([0-9.]+) mm +([0-9.]+) mm3");
        const double broad = fillets.empty() ? 2 * std::tan(30 * degrees) : 1; // at the top, for one that is 1 deep
        int found = 0;
        for (std::sregex_iterator i(table.begin(), table.end(), groove), none; i != none; ++i, ++found) {
            EXPECT_NEAR(std::stod((*i)[1]), wide, 0.01) << table;
            EXPECT_NEAR(std::stod((*i)[2]), wall * wall / 2 * broad * wide, 0.5) << table;
        }
        EXPECT_EQ(found, 2) << table;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// Bars that lie in a T have a fillet on either side, and their tops a seam. What closes a box column was welded before
// the last plate, where no torch gets any more, so that its seams are welded from outside; the open ends of a short one
// let a torch in, also past a shelf. A rib in the corner of two plates closes none of it. However they are turned.
TEST_F(Program, NamesFlushSeamsBehindWhichThereIsNoFillet) {
    const auto column = [](double high) {
        return BV_list{box({0, 0, 0}, {8.7, 171, high}), box({162.3, 0, 0}, {171, 171, high}),
                       box({8.7, 0, 0}, {162.3, 8.7, high}), box({8.7, 162.3, 0}, {162.3, 171, high})};
    };
    const auto with_shelf = [](BV_list members) {
        members.push_back(box({8.7, 8.7, 40}, {162.3, 98.7, 49}));
        return members;
    };
    struct Case {
        const char* name;
        BV_list members;
        std::vector<double> lengths; // of the fillets, then of the grooves
        double deep = 0;             // these
    };
    for (const auto& [turn_x, turn_y] :
         {std::pair{X, Y}, {Vector3{0.48, 0.64, 0.6}, Vector3{-0.8, 0.6, 0}}, {{0.6, 0, 0.8}, {0, 1, 0}}}) {
        const Matrix4 aside = MTX4_csys_to_csys({}, X, Y, {0.2113, -0.0879, 0.0531}, turn_x, turn_y);
        for (const auto& [name, members, lengths, deep] :
             {Case{"bars", {box({-203, 0, 0}, {203, 53, 31}), box({-26, 53, 0}, {26, 307, 31})}, {31, 31, 52}, 31},
              {"column", column(907), {907, 907, 907, 907, 907, 907, 907, 907}, 8.7},
              {"short column", column(511), {511, 511, 511, 511}},
              {"shelf", with_shelf(column(511)), {40, 40, 90, 90, 90, 90, 153.6, 153.6, 462, 462, 511, 511}},
              {"ribbed corner",
               {box({-9, 0, -9}, {0, 126, 290}), box({0, 0, -9}, {400, 126, 0}), box({0, 49, 0}, {190, 63, 190})},
               {14, 14, 49, 63, 190, 190, 190, 190}}}) {
            SCOPED_TRACE(name);
            for (const BV_ENTITY_t member : members) BV_BODY_transform(member, BV_TRANSF_create(aside));
            part("flush", members);
            const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " flush.prt 4.3 -o flush.prt",
                              out = seam(weld).out;
            follow_commands(out);
            const std::string table = seam("run " + in_tree("app/scripts/information.js") + " flush.prt table").out;
            EXPECT_EQ(lengths_in(table), lengths) << out << table;
            EXPECT_EQ(deep > 0, out.find(fmt::format(" bevel {} 45", deep)) != out.npos) << out;
            EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
        }
    }
}

// An ear stands beside the corner of two mitred flats, flush with the first one, whose bevel the second one fills.
TEST_F(Program, GroovesNoEarIntoTheCornerOfAMitredFrame) {
    const double half = std::sqrt(0.5);
    const BV_ENTITY_t first = box({200, 0, 0}, {703, 6.1, 50}), second = box({696.9, 0, 0}, {703, 307, 50}),
                      past = BV_BODY_create_solid_block(Point3{0.703, 0, -0.01} + Vector3{half, half, 0} * 0.1, Z,
                                                        {half, half, 0}, 0.2, 0.2, 0.09),
                      before = BV_BODY_create_solid_block(Point3{0.703, 0, -0.01} - Vector3{half, half, 0} * 0.1, Z,
                                                          {half, half, 0}, 0.2, 0.2, 0.09);
    BV_BODY_boolean_2(first, {past}, {BV_subtract});
    BV_BODY_boolean_2(second, {before}, {BV_subtract});
    part("ear", {first, second, box({703, 0, 0}, {733, 6.1, 50})});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " ear.prt 3.7").out;
    EXPECT_EQ(out.find("groove.js"), out.npos) << out;
    EXPECT_EQ(lengths_in(out), (std::vector{50., 50.})) << out; // in the frame, and behind the ear
}

// A rounding of half a leg is a broken edge, and no flare.
TEST_F(Program, NamesTheFlushSeamOfButtedMembersWithBrokenEdges) {
    const auto tube = [](Point3 from, Point3 to, Point3 hollow_from, Point3 hollow_to) {
        const BV_ENTITY_t body = box(from, to);
        BV_list edges = BV_BODY_ask_edges(body);
        std::erase_if(edges, [](BV_ENTITY_t e) { return BVP_EDGE_GetLength(e) < 0.25; });
        BV_BODY_fix_blends(edges, 0.0014);
        BV_BODY_boolean_2(body, {box(hollow_from, hollow_to)}, {BV_subtract});
        return body;
    };
    part("frame", {tube({-300, -61.7, 0}, {300, 0, 61.7}, {-301, -58.4, 3.3}, {301, -3.3, 58.4}),
                   tube({-26.1, 0, 0}, {26.1, 317, 61.7}, {-22.8, -1, 3.3}, {22.8, 318, 58.4})});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " frame.prt 3.1 -o frame.prt").out;
    EXPECT_EQ(out.find("flared"), out.npos) << out;
    const auto groove = out.find("run ");
    ASSERT_NE(groove, out.npos) << out;
    const std::string laid = seam(out.substr(groove, out.find('\n', groove) - groove)).out;
    EXPECT_TRUE(laid.starts_with("welded SPW3  ")) << out << laid;
}

// 51 wide and 8.1 thick, with a root opening of 1.5: 51 x (8.1 ^ 2 x tan(30 deg) + 8.1 x 1.5) = 2551.5 mm3.
TEST_F(Program, NamesTheGrooveOfFlatsWithARootOpening) {
    part("flats", {box({0, 0, 0}, {250, 51, 8.1}), box({251.5, 0, 0}, {501.5, 51, 8.1})});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " flats.prt 3.3 -o flats.prt").out;
    EXPECT_HOLDS(out, "O2 and O3 lie in line, and take a groove weld:");
    follow_commands(out);
    EXPECT_HOLDS(seam("show flats.prt").out, "  2551.53 mm3  ");
}
