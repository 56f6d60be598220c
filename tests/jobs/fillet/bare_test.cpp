// Corners that no joint tells: each one beside plates that touch has its weld, or its line.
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

namespace {
using shapes::box, shapes::cone, shapes::pipe, shapes::X, shapes::Y, shapes::Z;
BV_ENTITY_t rounded_bar(double half_thickness, double radius) { // along the edges on which it stands
    const BV_ENTITY_t bar = box({13.1, -half_thickness, 0}, {201.4, half_thickness, 60});
    BV_list below = BV_BODY_ask_edges(bar);
    std::erase_if(below, [](BV_ENTITY_t e) {
        const Point3 p = BVP_EDGE_get_mid_point(e);
        return p.z > 1e-6 || std::abs(p.y) < 1e-6;
    });
    BV_BODY_fix_blends(below, radius / 1e3);
    return bar;
}
} // namespace

TEST_F(Program, WeldsBothSeamsOfASlipOnFlange) {
    for (const auto& [outer, inside, leg] : {std::array{41.3, 37.2, 4.3}, {60.7, 50.3, 3.3}}) {
        part("flange", {pipe(0, 17.3, 2 * outer, outer), pipe(7.9, 213, outer, inside)}); // it ends within the flange
        const std::string weld =
            fmt::format("run {} flange.prt {} -o flange.prt", in_tree("app/scripts/fillet.js"), leg);
        const std::string out = seam(weld).out;
        const std::vector<double> lengths = lengths_in(out);
        ASSERT_EQ(lengths.size(), 2u) << out;
        for (const double length : lengths) EXPECT_NEAR(length, 2 * std::numbers::pi * outer, 1e-2) << out;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
    // The pipe has some play, and ends 2.7 within the flange: the wall of the bore is no higher there.
    part("flange", {pipe(0, 12, 80, 30.3), pipe(2.7, 150, 30.15, 26.95)});
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/fillet.js") + " flange.prt 3.1").out, " 2.7 -o flange.prt");
}

// A torch gets into a wide shell, and into no narrow one. A hub that stands out of its disc has a wall beside it.
TEST_F(Program, WeldsRoundWallsInsideWhereATorchGetsTo) {
    struct Case {
        const char* name;
        BV_list solids;
        std::vector<double> radii;
    };
    for (const auto& [name, solids, radii] :
         {Case{"wide shell", {box({-250, -250, -11.3}, {250, 250, 0}), pipe(0, 317, 203.7, 197.6)}, {197.6, 203.7}},
          {"narrow shell", {box({-250, -250, -11.3}, {250, 250, 0}), pipe(0, 317, 43.7, 37.6)}, {43.7}},
          {"low cone", {box({-250, -250, -11.3}, {250, 250, 0}), cone(71.3, 6.1, 57, 31)}, {71.3}},
          {"hub", {pipe(0, 11.3, 95.1, 31.7), BV_BODY_create_solid_cyl({}, Z, X, 0.0317, 0.0363)}, {31.7}}}) {
        part("round", solids);
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " round.prt 4.3 -o round.prt",
                          out = seam(weld).out;
        const std::vector<double> lengths = lengths_in(out);
        ASSERT_EQ(lengths.size(), radii.size()) << name << out;
        for (std::size_t i = 0; i < radii.size(); ++i)
            EXPECT_NEAR(lengths[i], 2 * std::numbers::pi * radii[i], 0.1) << name << out;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n") << name;
    }
}

// What a small hole leaves of a plate is a plate. Within a frame there is a corner: in a wide one it is welded at once,
// in a narrow one it is named, and in a tube nobody gets to it. Outside, what is flush takes a groove.
TEST_F(Program, WeldsOrNamesTheCornersWithinAFrame) {
    const auto frame = [](double length, double width, double wall, double high) { // on z = 0
        const BV_ENTITY_t whole = box({0, 0, 0}, {length, width, high});
        BV_BODY_boolean_2(whole, {box({wall, wall, -9}, {length - wall, width - wall, high + 9})}, {BV_subtract});
        return whole;
    };
    const auto ring = [](double outer, double inner, double high) { return pipe(0, high, outer, inner); };
    constexpr double round = 2 * std::numbers::pi;
    struct Case {
        const char* name;
        BV_ENTITY_t frame;
        double margin; // of the plate below, round the frame
        std::vector<double> at_once, in_all;
    };
    for (const auto& [name, frame, margin, at_once, in_all] :
         {Case{"low walls", frame(203, 111, 15, 40.7), 0, {}, {2 * (173 + 81), 2 * (203 + 111)}},
          {"lower walls", frame(203, 111, 15, 20.3), 0, {}, {2 * (173 + 81), 2 * (203 + 111)}},
          {"wide box", frame(411, 307, 15, 40.7), 0, {2 * (381 + 277)}, {2 * (381 + 277), 2 * (411 + 307)}},
          {"piece of tube", frame(31, 31, 2.3, 9.7), 40, {4 * 31}, {4 * 31}},
          {"tube", frame(31, 31, 2.3, 59.7), 40, {4 * 31}, {4 * 31}},
          {"flat frame",
           frame(303, 207, 19.5, 9.1),
           40,
           {2 * (264 + 168), 2 * (303 + 207)},
           {2 * (264 + 168), 2 * (303 + 207)}},
          {"ring pad", ring(65.5, 41.9, 8.9), 90, {round * 65.5}, {round * 41.9, round * 65.5}}}) {
        SCOPED_TRACE(name);
        const Box3 at = BV_TOPOL_find_box(frame);
        const auto mm = [](double metres, double margin) { return std::round(metres * 1e4) / 10 + margin; };
        part("frame",
             {box({mm(at.lo.x, -margin), mm(at.lo.y, -margin), -10.3}, {mm(at.hi.x, margin), mm(at.hi.y, margin), 0}),
              frame});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " frame.prt 4.3 -o frame.prt",
                          out = seam(weld).out;
        follow_commands(out);
        const std::string table = seam("run " + in_tree("app/scripts/information.js") + " frame.prt table").out;
        for (const auto& [told, due] : {std::pair{out, at_once}, {table, in_all}}) {
            const std::vector<double> lengths = lengths_in(told);
            ASSERT_EQ(lengths.size(), due.size()) << out << table;
            for (std::size_t i = 0; i < due.size(); ++i) EXPECT_NEAR(lengths[i], due[i], 0.1) << out << table;
        }
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// A duct is turned a little in the opening of its flange, so that the corner of two sides is nearer to that than these
// are.
TEST_F(Program, WeldsAllSidesOfADuctThatAreNamedTogether) {
    const BV_ENTITY_t flange = box({-150, -125, 0}, {150, 125, 2}), duct = box({-100, -75, 0}, {100, 75, 300});
    BV_BODY_boolean_2(flange, {box({-100.2, -75.2, -9}, {100.2, 75.2, 9})}, {BV_subtract});
    BV_BODY_transform(duct, BV_TRANSF_create(MTX4_csys_to_csys({}, X, Y, {}, {1, 0.001, 0}, {-0.001, 1, 0})));
    part("duct", {flange, duct});
    const std::string show = seam("show duct.prt").out;
    const auto face = [&](const char* plate, const std::string& looks) { // by the way that it looks
        const std::regex line(fmt::format("({}/F\\.\\d+) .* normal {}\n", plate, looks));
        std::smatch found;
        return std::regex_search(show, found, line) ? found.str(1) : "none";
    };
    const std::string weld = fmt::format("run {} duct.prt {} {}+{} 3", in_tree("app/scripts/fillet.js"),
                                         face("O2", "0 0 1"), face("O3", "1 0.001 0"), face("O3", "-0.001 1 0"));
    const Outcome o = seam(weld);
    EXPECT_EQ(lengths_in(o.out), std::vector{350.}) << weld << o.out << o.err; // 200 + 150
}

// From its ends a torch gets as far into a slit as 2.4 times its width: between bars of 90 that stand 6.3 apart it
// leaves 60 of each, and none where they stand 60 apart. It gets round a flange and a bracket, but not into 12 mm
// between a flange and a wall.
TEST_F(Program, TellsToWhichSidesOfAMemberNoTorchGets) {
    const auto floor = [] { return box({-303, -250, 0}, {100, 242, 5.3}); };
    const auto bar = [](double x) { return box({x, 0, 5.3}, {x + 90, 90, 305.3}); };
    const BV_ENTITY_t bored = floor();
    BV_BODY_boolean_2(bored, {BV_BODY_create_solid_cyl({0, 0, -0.01}, Z, X, 0.03015, 0.03)}, {BV_subtract});
    const auto before_wall = [](double apart) {
        return BV_list{box({-500, -500, -10}, {500, 500, 0}), pipe(0, apart + 30, 30.15, 26.55),
                       pipe(apart, 18.3, 82.5, 30.15)};
    };
    const BV_ENTITY_t open_box = box({-150, -150, 0}, {150, 150, 400});
    BV_BODY_boolean_2(open_box, {box({-144, -144, 6}, {144, 144, 500})}, {BV_subtract});
    struct Case {
        const char* name;
        BV_list solids;
        std::string told;
    };
    for (const auto& [name, solids, told] :
         {Case{"slit", {floor(), bar(0), bar(-96.3)}, "some sides of SPW1 SPW2 "},
          {"gap", {floor(), bar(0), bar(-150)}, ""},
          {"nozzle", {bored, pipe(-5, 124, 30.15, 26.25), pipe(99.3, 14.3, 70, 30.15)}, ""},
          {"flange", before_wall(96.3), ""},
          {"flange close to its wall", before_wall(12.3), "SPW1 SPW3 "},
          {"bracket", {open_box, box({-20.3, -144, 150}, {29.7, -104, 158})}, ""}}) {
        part("sides", solids);
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " sides.prt 4.3 -o sides.prt",
                          out = seam(weld).out;
        EXPECT_EQ(out.find("no torch") == out.npos, told.empty()) << name << out;
        EXPECT_HOLDS(out, told.empty() ? told : "\nno torch gets to " + told + "once all plates are there");
        EXPECT_TRUE(lengths_in(seam(weld).out).empty()) << name;
    }
}

// It stands 3.4 into the shell at two places, and sqrt(198.4^2 - 16.85^2) - 195 = 2.683 at the two between them.
TEST_F(Program, NamesTheLegThatFitsAllRoundANozzleInsideItsShell) {
    const BV_ENTITY_t shell = BV_BODY_create_solid_cyl({-0.2, 0, 0}, X, Z, 0.2035, 0.4);
    BV_BODY_boolean_2(
        shell,
        {BV_BODY_create_solid_cyl({-0.3, 0, 0}, X, Z, 0.1984, 0.6), BV_BODY_create_solid_cyl({}, Z, X, 0.01685, 0.3)},
        {BV_subtract});
    part("vessel", {shell, pipe(195, 60, 16.85, 10.75)});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " vessel.prt ", out = seam(weld + "3.3").out;
    EXPECT_EQ(lengths_in(out).size(), 1u) << out; // outside
    EXPECT_HOLDS(out, " 2.683 -o vessel.prt");
    EXPECT_HOLDS(seam(weld + "2.694").out, " 2.683 -o vessel.prt"); // the toes hardly miss the nozzle's end
}

// Below the shell and at its own top the fin is as long as it is thick.
TEST_F(Program, TellsHowLongTheCornersAcrossAFinAre) {
    const BV_ENTITY_t fin = box({300, -6, -200}, {390, 6, 300});
    BV_BODY_boolean_2(fin, {BV_BODY_create_solid_cyl({0, 0, -0.3}, Z, X, 0.3055, 1)}, {BV_subtract});
    part("fin", {pipe(0, 800, 305.5, 300.2), fin});
    for (const std::string leg : {"3.7", "2.3"}) {
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " fin.prt " + leg).out;
        EXPECT_TRUE(std::regex_search(out, std::regex(R"(O2 and O3 \(12 mm at [^;]*; 12 mm at [^;]*\))"))) << out;
    }
}

TEST_F(Program, NamesARailThatIsShortAtBothEnds) {
    part("rail",
         {box({0, 0, 0}, {60, 60, 300}), box({67.3, 10, 100}, {400, 50, 140}), box({411, 0, 0}, {470, 60, 300})});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " rail.prt 4.1").out;
    EXPECT_HOLDS(out, "O2 and O3: they lie 7.3 mm apart");
    EXPECT_HOLDS(out, "O3 and O4: they lie 11 mm apart");
}

// Its long edges are round, by 2 mm: two legs cover them, and a shorter one leaves room for flared grooves only.
TEST_F(Program, WeldsAFlatBarThatStandsOnRoundedEdges) {
    const BV_ENTITY_t bar = rounded_bar(4.3, 2);
    const std::string fillets = "run " + in_tree("app/scripts/fillet.js") + " rounded.prt ";
    part("rounded", {box({0, -50, -12}, {230, 50, 0}), bar});
    const std::string out = seam(fillets + "4.1").out;
    EXPECT_EQ(lengths_in(out), (std::vector{188.3, 188.3})) << out;
    for (const std::string leg : {"3.8", "3.1", "2.3"}) {
        part("rounded", {box({0, -50, -12}, {230, 50, 0}), bar});
        const std::vector<std::string> done = follow_commands(seam(fillets + leg).out);
        ASSERT_EQ(done.size(), 1U) << leg;
        EXPECT_HOLDS(done[0], "O3/F.") << leg;
        EXPECT_HOLDS(done[0], " flared-bevel ") << leg;
    }
}

// A wall that was cut square and then turned touches its floor along one edge of its foot. The slit below the other
// edge is wider than a weld closes unasked.
TEST_F(Program, NamesTheCornerAboveTheSlitOfALeaningWall) {
    for (const auto& [thickness, lean, leg] : {std::array{8.8, 12.9, 4.2}, {11.3, 9.1, 5.3}, {8.1, 16.7, 3.9}}) {
        const double angle = lean * degrees;
        const Vector3 up{-std::sin(angle), 0, std::cos(angle)}, across{std::cos(angle), 0, std::sin(angle)};
        part("leaning", {box({-150, -57.3, -10}, {150, 57.3, 0}),
                         BV_BODY_create_solid_block(Point3{} + across * (thickness / 2e3), up, across, thickness / 1e3,
                                                    0.1146, 0.12)});
        const std::string weld =
            fmt::format("run {} leaning.prt {} -o leaning.prt", in_tree("app/scripts/fillet.js"), leg);
        const std::string out = seam(weld).out;
        EXPECT_EQ(lengths_in(out), (std::vector{114.6})) << out;
        EXPECT_HOLDS(out, "corners stay open: O2 and O3 (114.6 mm");
        EXPECT_EQ(follow_commands(out).size(), 1U) << out;
        EXPECT_EQ(seam(weld).out.find("corners stay open"), std::string::npos);
    }
}

// A thin plate is as wide as its edge below a post, and no more: what crosses it there is all that holds the post. The
// toes, 2.9 from a pipe of 42.4, leave the edge of 9.3 before the root does.
TEST_F(Program, WeldsWhatCrossesTheEdgeOfAPlateBelowAPost) {
    const double round = 2 * 21.2 * std::asin(4.65 / 24.1);
    for (const double place : {0., 51.7, 101.3}) {
        const auto post = [&](double x) {
            const BV_ENTITY_t pipe = BV_BODY_create_solid_cyl(shapes::at(x, 0, 0), Z, X, 0.0212, 0.3);
            BV_BODY_boolean_2(pipe, {BV_BODY_create_solid_cyl(shapes::at(x, 0, -10), Z, X, 0.0186, 0.4)},
                              {BV_subtract});
            return pipe;
        };
        part("rail", {box({-200, -4.65, -181}, {200, 4.65, 0}), post(place - 100),
                      box({place, -20.1, 0}, {place + 8.3, 20.1, 200})});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " rail.prt 2.9 -o rail.prt";
        seam(weld);
        const std::vector<double> lengths =
            lengths_in(seam("run " + in_tree("app/scripts/information.js") + " rail.prt table").out);
        ASSERT_EQ(lengths.size(), 4U) << place;
        for (const int i : {0, 1}) EXPECT_NEAR(lengths[i], round, 0.01) << place;
        for (const int i : {2, 3}) EXPECT_NEAR(lengths[i], 9.3, 0.01) << place;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// Its lower part leans out by 68, and 10 of that is the plate: no bevel, but a corner on either side.
TEST_F(Program, WeldsBothSidesOfAPlateThatIsKinkedAboveItsFoot) {
    const std::vector<Point3> outline{{0, 0, 0},        {0.01, 0, 0},       {0.078, 0, 0.06}, {0.078, 0, 0.16},
                                      {0.068, 0, 0.16}, {0.068, 0, 0.0645}, {0, 0, 0.0127}};
    part("kinked", {box({-50, -20, -12}, {250, 243, 0}), shapes::prism(outline, Y * 0.203)});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " kinked.prt 4.1").out;
    EXPECT_EQ(lengths_in(out), (std::vector{203., 203.})) << out;
    EXPECT_EQ(out.find("bevel"), std::string::npos) << out;
}

// The edges of a thick bar are round, by 7.6. Each has one groove, which is a leg wide, not two in one place.
TEST_F(Program, FillsTheGrooveAlongALargeRoundingOnce) {
    const BV_ENTITY_t bar = rounded_bar(14.3, 7.6);
    part("round", {box({0, -50, -12}, {230, 50, 0}), bar});
    std::smatch found;
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " round.prt 3.1").out;
    ASSERT_TRUE(std::regex_search(out, found, std::regex("run \\S*groove.js round.prt .*"))) << out;
    const std::string grooves = seam(found.str()).out;
    std::smatch volumes;
    ASSERT_TRUE(std::regex_match(grooves, volumes, std::regex("welded SPW1  (\\S+) mm3\nwelded SPW2  (\\S+) mm3\n")))
        << grooves;
    for (const int weld : {1, 2}) EXPECT_NEAR(std::stod(volumes[weld]), 5.7013 * 188.3, 6) << grooves; // below the arc
}

// At the corners of a cushion, between the grooves, spheres touch the plate in a point.
TEST_F(Program, NamesAGrooveForEachSideOfACushion) {
    const BV_ENTITY_t cushion = box({-83.1, -61.7, 0}, {83.1, 61.7, 70.3});
    BV_BODY_fix_blends(BV_BODY_ask_edges(cushion), 0.0337);
    part("cushion", {box({-150, -150, -12}, {150, 150, 0}), cushion});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " cushion.prt 1.7 -o cushion.prt",
                      out = seam(weld).out;
    EXPECT_TRUE(std::regex_search(out, std::regex("cushion.prt( O\\d/F.\\d+){8} flared-bevel "))) << out;
    EXPECT_EQ(follow_commands(out).size(), 1U);
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// A groove in the plate is wider than the rib that stands in it: the leg finds no ground there but beside the groove.
TEST_F(Program, WeldsARibInAWiderGrooveAtTheTop) {
    const BV_ENTITY_t plate = box({-90, -60, 0}, {90, 60, 17.3});
    BV_BODY_boolean_2(plate, box({-100, -4.45, 9.4}, {100, 4.45, 30}), {BV_subtract});
    part("keyway", {plate, box({-61.7, -3.95, 9.4}, {61.7, 3.95, 80})});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " keyway.prt 4.9 -o keyway.prt";
    EXPECT_EQ(lengths_in(seam(weld).out), (std::vector{123.4, 123.4}));
    EXPECT_TRUE(lengths_in(seam(weld).out).empty());
}

// The wall stands beside the end of the plate, and above it: outside there is a corner, too. However they are placed.
TEST_F(Program, WeldsBothSidesOfPlatesThatTouchAlongAnEdge) {
    for (const auto& [length, floor, wall, leg] : {std::array{203.7, 9.7, 9.1, 4.3}, {131.9, 7.1, 12.3, 3.1}})
        for (const auto& [along, up] :
             {std::pair{X, Z}, {Vector3{2, -1, 2} * (1 / 3.), Vector3{2, 2, -1} * (1 / 3.)}}) {
            const Vector3 aside = cross(up, along);
            const Point3 edge{0.0131, 0.2071, -0.0517};
            part("edge",
                 {BV_BODY_create_solid_block(edge - aside * 0.05 - up * (floor / 1e3), up, along, length / 1e3, 0.1,
                                             floor / 1e3),
                  BV_BODY_create_solid_block(edge + aside * (wall / 2e3), up, along, length / 1e3, wall / 1e3, 0.08)});
            const std::string weld =
                fmt::format("run {} edge.prt {} -o edge.prt", in_tree("app/scripts/fillet.js"), leg);
            EXPECT_EQ(lengths_in(seam(weld).out), std::vector(2, length));
            EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
        }
    // The floor's end has no room for this leg.
    part("edge", {box({0, 0, -5.1}, {203.7, 100, 0}), box({0, -9.3, 0}, {203.7, 0, 80})});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " edge.prt 7.3").out;
    EXPECT_EQ(lengths_in(out), std::vector{203.7});
    const std::vector<std::string> below = follow_commands(out);
    ASSERT_EQ(below.size(), 1U) << out;
    EXPECT_TRUE(below[0].ends_with(" 5.1")) << below[0];
}

// Sheets that are thinner than the leg, with play between them, lap as others do.
TEST_F(Program, NamesTheLegForThinSheetsThatLapWithPlay) {
    part("lap", {box({0, 0, 0}, {81.3, 61.7, 1.9}), box({47.9, 0, 2.6}, {139.1, 61.7, 4.5})}); // 0.7 apart
    const std::vector<std::string> legs =
        follow_commands(seam("run " + in_tree("app/scripts/fillet.js") + " lap.prt 3.1 -o lap.prt").out);
    ASSERT_EQ(legs.size(), 1U);
    EXPECT_TRUE(legs[0].ends_with(" 2.6")) << legs[0]; // up to the far side of either
}

// The plate is narrower than the block below its end, and nobody welds on such a ledge; below the wall, neither. There
// the wall is 7.9 wide.
TEST_F(Program, NamesCornersThatItLeavesOpen) {
    for (const auto& [leg, fitting] : {std::pair{"3.9", "3.9"}, {"9.3", "7.9"}}) {
        part("ledge", {box({0, 0, -12.7}, {211.3, 100, 0}), box({0, 91.7, 0}, {211.3, 107.9, 90})});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " ledge.prt " + leg + " -o ledge.prt";
        std::string out;
        for (const std::size_t welds : {1u, 0u}) {
            out = seam(weld).out;
            EXPECT_EQ(lengths_in(out), std::vector(welds, 211.3)) << out;
            EXPECT_HOLDS(out, "corners stay open: O2 and O3 (211.3 mm at 105");
        }
        const std::vector<std::string> done = follow_commands(out);
        ASSERT_EQ(done.size(), 1u) << out;
        EXPECT_TRUE(done[0].ends_with(std::string(" ") + fitting)) << done[0];
    }
}

// The lower side of a plate begins where the upper side of another one ends: on either side of that edge is a corner.
TEST_F(Program, NamesBothCornersOfPlatesThatTouchAlongAnEdgeOnly) {
    for (const auto& [thick, beyond] : {std::pair{10.3, 30.}, {7.1, 0.}}) {
        part("edge",
             {box({0, 0, -thick}, {200, 87.3, 0}), box({-150, -beyond, -thick - 5.9}, {0, 87.3 + beyond, -thick})});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " edge.prt 4.7 -o edge.prt";
        EXPECT_EQ(follow_commands(seam(weld).out).size(), 1U);
        EXPECT_EQ(lengths_in(seam("run " + in_tree("app/scripts/information.js") + " edge.prt table").out),
                  std::vector(2, 87.3));
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// Below the plate another one leaves a short way free, which goes on up its narrow side: neither is much alone.
TEST_F(Program, NamesACornerThatBendsRoundShortPieces) {
    part("bent", {box({0, 0, 0}, {26.2, 33.6, 131}), box({26.2, -28.3, 27.5}, {101.1, 80.4, 38.2}),
                  box({26.2, 8.7, 0}, {190.4, 33.6, 27.5})});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " bent.prt 4.6 -o bent.prt";
    seam(weld);
    EXPECT_HOLDS(seam(weld).out, "corners stay open: O2 and O3 (");
}

// The slot has some play, and goes on far beyond the end of the gusset, which runs aslant: a weld ends with its toe
// there.
TEST_F(Program, WeldsASlottedTubeAlongAGussetThatEndsBeforeItsSlot) {
    const double radius = 0.03805, half = 0.00585, high = std::sqrt(radius * radius - half * half);
    const auto end_at = [](double z) { return 0.07 + 0.31 * z; };
    const auto p = [](double x, double z) { return Point3{x, -0.00585, z}; };
    const BV_ENTITY_t tube = BV_BODY_create_solid_cyl({}, X, Z, radius, 0.6),
                      gusset = shapes::prism(
                          {p(-0.08, -0.06), p(end_at(-0.06), -0.06), p(end_at(0.06), 0.06), p(-0.08, 0.06)},
                          {0, 2 * half, 0});
    BV_BODY_boolean_2(tube, BV_BODY_create_solid_cyl({-0.1, 0, 0}, X, Z, 0.03405, 0.8), {BV_subtract});
    BV_BODY_boolean_2(tube, box({-10, -6.65, -50}, {119, 6.65, 50}), {BV_subtract});
    part("slotted", {gusset, tube});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " slotted.prt 4.1 -o slotted.prt",
                      out = seam(weld).out;
    const std::vector<double> lengths = lengths_in(out);
    ASSERT_EQ(lengths.size(), 4u) << out;
    for (std::size_t i = 0; i < 4; ++i)
        EXPECT_NEAR(lengths[i], 1e3 * end_at(i < 2 ? -high - 0.0041 : high), 0.01) << out;
}

// On a round ground the border of its section is cut into many pieces along its broad sides.
TEST_F(Program, WeldsTheBroadSidesOfAFlatBarAcrossAPipe) {
    for (const auto& [radius, wide, thick, leg] :
         {std::array{24.15, 30.3, 8.1, 3.1}, {21.2, 25.1, 8.1, 4.3}, {57.1, 30.3, 10.3, 4.1}}) {
        const BV_ENTITY_t rail = pipe(-150, 300, radius, radius - 3.2),
                          bar = box({0, -wide / 2, 0}, {150, wide / 2, thick});
        BV_BODY_boolean_2(bar, {BV_BODY_create_solid_cyl({0, 0, -0.2}, Z, X, radius / 1e3, 0.4)}, {BV_subtract});
        part("railing", {rail, bar});
        const std::string out = seam(fmt::format("run {} railing.prt {}", in_tree("app/scripts/fillet.js"), leg)).out;
        const std::vector<double> lengths = lengths_in(out);
        ASSERT_EQ(lengths.size(), 2u) << out;
        for (const double length : lengths) EXPECT_NEAR(length, wide, leg) << out;
    }
}

// Mitred, they lean by 33 degrees, and meet in a corner 200 high. It ends within a leg of their rims.
TEST_F(Program, WeldsTheWallsOfAHopperToEachOther) {
    const double out = std::tan(33 * degrees), thick = 4.1 / std::cos(33 * degrees);
    BV_list walls;
    for (const Vector3& ahead : {X, shapes::Y}) {
        const Vector3 aside = cross(Z, ahead);
        const auto p = [&](double way, double across, double height) {
            return Point3{} + (ahead * way + aside * across + Z * height) * 1e-3;
        };
        const auto profile = [&](double at, double high) { return p(at + high * out, -400, high); };
        walls.push_back(shapes::prism(
            {profile(60, 0), profile(60 + thick, 0), profile(60 + thick, 200), profile(60, 200)}, aside * 0.8));
        for (const double side : {1., -1.}) // the mitres
            BV_BODY_boolean_2(walls.back(),
                              shapes::prism({p(0, 0, -1), p(900, side * 900, -1), p(0, side * 900, -1)}, Z),
                              {BV_subtract});
    }
    part("hopper", walls);
    const std::string told = seam("run " + in_tree("app/scripts/fillet.js") + " hopper.prt 2.9").out;
    const std::vector<double> lengths = lengths_in(told);
    ASSERT_EQ(lengths.size(), 1u) << told;
    EXPECT_NEAR(lengths[0], 200 * std::sqrt(1 + 2 * out * out), 2.9) << told;
}

// A wall that leans by 32 degrees hangs below a frame, whose edge stands out a little beyond it: a plate of its own, or
// round an opening. The corner takes no longer leg than that ledge is wide.
TEST_F(Program, NamesTheLegThatFitsOnALedgeAboveALeaningWall) {
    for (const double ledge : {1.7, 2.25, 3.6})
        for (const bool has_opening : {false, true}) {
            const BV_ENTITY_t frame = box({has_opening ? -80 : -ledge, -160, 0}, {60, 160, 10});
            if (has_opening) BV_BODY_boolean_2(frame, box({-70, -150, -1}, {-ledge, 150, 11}), {BV_subtract});
            part("ledge",
                 {shapes::prism({{0, -0.1, 0}, {0.0073, -0.1, 0}, {-0.0551, -0.1, -0.1}, {-0.0624, -0.1, -0.1}},
                                {0, 0.2, 0}),
                  frame});
            const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " ledge.prt 3.4").out;
            EXPECT_EQ(lengths_in(out), std::vector(ledge < 3.4 ? 1 : 2, 200.)) << ledge << has_opening << out;
            if (ledge < 3.4) {
                EXPECT_HOLDS(out, "corners stay open: O2 and O3 (200 mm at ");
                EXPECT_HOLDS(out, fmt::format(" {} -o ledge.prt", ledge));
            }
        }
}

// Where the shell ends beside the pipe, these pass each other in a point, for which no fillet is due. Of the wear
// plate, which is a part of a shell, there is room on either side of the pipe as well.
TEST_F(Program, NamesTheGrooveBetweenAShellAndThePipeThatLiesAlongIt) {
    const BV_ENTITY_t leg = BV_BODY_create_solid_cyl({0.2216, 0, -0.2}, Z, X, 0.0343, 0.35);
    BV_BODY_boolean_2(leg, BV_BODY_create_solid_cyl({0.2216, 0, -0.3}, Z, X, 0.0291, 0.6), {BV_subtract});
    const BV_ENTITY_t wear_plate = pipe(0, 121, 187.3, 180.1);
    BV_BODY_boolean_2(wear_plate, {box({100, -50.7, -10}, {200, 50.7, 130})}, {BV_intersect});
    for (const BV_ENTITY_t shell : {pipe(0, 400, 187.3, 180.1), wear_plate}) {
        part("vessel", {shell, leg});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " vessel.prt 3.7 -o vessel.prt",
                          out = seam(weld).out;
        EXPECT_TRUE(lengths_in(out).empty()) << out;
        const std::vector<std::string> done = follow_commands(out);
        ASSERT_EQ(done.size(), 1u) << out;
        EXPECT_HOLDS(done[0], " flared-v ");
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// Two flats of 51 that are half-lapped to a cross, with a play of 0.1: each of the eight corners is half as long as
// they are high, less the play between them.
TEST_F(Program, WeldsAllCornersOfHalfLappedFlats) {
    const BV_ENTITY_t along = box({0, -2.55, 0}, {400, 2.55, 51}), across = box({197.45, -200, 0}, {202.55, 200, 51});
    BV_BODY_boolean_2(along, {box({197.35, -9, 25.5}, {202.65, 9, 60})}, {BV_subtract});
    BV_BODY_boolean_2(across, {box({190, -2.65, -9}, {210, 2.65, 25.5})}, {BV_subtract});
    part("crate", {along, across});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " crate.prt 3.3").out;
    EXPECT_EQ(lengths_in(out), std::vector(4, 51.)) << out;
}

// Lying flat, with long edges as round as on hollow sections: between them the flats of the narrow sides meet. That of
// a tube is a side all the same, be it as slim as the end of a plate.
TEST_F(Program, WeldsTheInnerCornerOfAMitredFrameThatLiesFlat) {
    for (const auto& [wide, high, radius, wall] :
         {std::array{80.3, 40.7, 7.6, 0.}, {100.1, 50.3, 9.5, 0.}, {72.6, 35.2, 11.1, 5.3}}) {
        BV_list members{box({0, 0, 0}, {400, wide, high}), box({0, 0, 0}, {wide, 400, high})};
        for (const int i : {0, 1}) {
            shapes::rounded(members[i], radius, i == 0 ? Vector3{1, 0, 0} : Vector3{0, 1, 0});
            const Point3 low = i == 0 ? Point3{-1, wall, wall} : Point3{wall, -1, wall},
                         far = i == 0 ? Point3{401, wide - wall, high - wall} : Point3{wide - wall, 401, high - wall};
            if (wall > 0) BV_BODY_boolean_2(members[i], {box(low, far)}, {BV_subtract});
            const Point3 beyond = i == 0 ? Point3{0, 1, -0.1} : Point3{1, 0, -0.1};
            BV_BODY_boolean_2(members[i], shapes::prism({{0, 0, -0.1}, {1, 1, -0.1}, beyond}, Z), {BV_subtract});
        }
        part("frame", members);
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " frame.prt 3.1").out;
        const std::vector<double> lengths = lengths_in(out);
        ASSERT_EQ(lengths.size(), 1u) << out;
        EXPECT_NEAR(lengths[0], high - 2 * radius, 0.01) << out;
    }
}

// Six-sided, with a chamfer of 30 degrees at its foot that leaves a circle as wide as told.
static BV_ENTITY_t chamfered_nut(double across, double high, double foot) {
    std::vector<Point3> hexagon;
    for (int i = 0; i < 6; ++i)
        hexagon.push_back(Point3{} + (X * std::cos(i * 60 * degrees) + Y * std::sin(i * 60 * degrees)) *
                                         (across / std::sqrt(3) / 1e3));
    const BV_ENTITY_t nut = shapes::prism(hexagon, Z * (high / 1e3));
    BV_BODY_boolean_2(nut, {BV_BODY_create_solid_cone({}, Z, X, foot / 2e3, high / 1e3, 60 * degrees)}, {BV_intersect});
    return nut;
}
// The chamfer of its foot leaves a hollow behind the weld, which is as long as the nut is round. Over the hole for its
// bolt only a thin ring of it rests, narrower than the leg.
TEST_F(Program, WeldsAChamferedNutOnce) {
    const struct {
        double leg, across, high, foot, thread, hole; // foot: how wide the chamfer leaves it
    } nuts[] = {{1.3, 19, 10, 18.04, 0, 0},       {2, 19, 10, 18.04, 0, 0},          {3.7, 19, 10, 18.04, 0, 0},
                {2.9, 19, 10, 18.04, 10.1, 13.5}, {4, 13, 6.8, 12.35, 6.65, 9},      {5, 13, 6.8, 13, 6.65, 9},
                {5.2, 16, 8.4, 14.4, 8.38, 11},   {4.3, 18, 10.8, 17.1, 10.1, 13.5}, {6, 24, 14.8, 22.8, 13.8, 17.5},
                {6, 16, 8.4, 15.2, 8.38, 0}};
    for (const auto& [leg, across, high, foot, thread, hole] : nuts) {
        SCOPED_TRACE(fmt::format("{} across with a leg of {}", across, leg));
        const double corner = across / std::sqrt(3);
        const BV_ENTITY_t nut = chamfered_nut(across, high, foot), plate = box({-41, -40, -8}, {43, 40, 0});
        const auto drill = [](BV_ENTITY_t body, double wide) {
            BV_BODY_boolean_2(body, {BV_BODY_create_solid_cyl({0, 0, -0.01}, Z, X, wide / 2e3, 0.03)}, {BV_subtract});
        };
        if (thread > 0) {
            drill(nut, thread);
            const double sunk = 0.62 * thread / 1e3;
            BV_BODY_boolean_2(nut, {BV_BODY_create_solid_cone({}, Z, X, sunk, sunk, -45 * degrees)}, {BV_subtract});
        }
        if (hole > 0) drill(plate, hole);
        part("nut", {plate, nut});
        const std::string weld = fmt::format("run {} nut.prt {} -o nut.prt", in_tree("app/scripts/fillet.js"), leg);
        const std::string out = seam(weld).out;
        ASSERT_EQ(lengths_in(out).size(), 1u) << out;
        EXPECT_EQ(std::ranges::count(out, '\n'), 1) << out;
        EXPECT_NEAR(lengths_in(out)[0], 6 * corner, 0.1) << out;
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// The flats of a lock nut end at its upper chamfer, too.
TEST_F(Program, NamesTheLegThatFitsALowNut) {
    for (const auto& [leg, across, high, foot] : {std::array{5.1, 16.1, 5.2, 15.2}, {3.2, 10.2, 3.1, 9.4}}) {
        const BV_ENTITY_t nut = chamfered_nut(across, high, foot);
        BV_BODY_boolean_2(nut,
                          {BV_BODY_create_solid_cone({0, 0, high / 1e3}, -Z, X, foot / 2e3, high / 1e3, 60 * degrees)},
                          {BV_intersect});
        part("nut", {box({-41, -40, -8}, {43, 40, 0}), nut});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " nut.prt ",
                          out = seam(fmt::format("{}{}", weld, leg)).out;
        const std::size_t at = out.find(" -o nut.prt\n");
        ASSERT_NE(at, out.npos) << out;
        EXPECT_EQ(std::ranges::count(out, '\n'), 2) << out;
        const double fits = std::stod(out.substr(out.rfind(' ', at - 1))),
                     chamfer = (across / std::sqrt(3) - foot / 2) / std::sqrt(3);
        EXPECT_GT(fits, 0.9 * (high - 2 * chamfer)) << out;
        const std::vector<double> lengths = lengths_in(seam(fmt::format("{}{}", weld, fits)).out);
        ASSERT_EQ(lengths.size(), 1u) << fits;
        EXPECT_NEAR(lengths[0], 6 * across / std::sqrt(3), 0.1);
    }
}

// A channel that stands with both edges on a plate, turned in space: only together they close round its inner corners.
// 80 long it is open enough for a torch from either end, and 600 long it is not.
TEST_F(Program, WeldsTheInnerCornersOfAChannelOnItsEdgesWhereATorchGetsTo) {
    const Vector3 along = Vector3{2, -1, 2} * (1 / 3.), up = Vector3{2, 2, -1} * (1 / 3.), aside = cross(up, along);
    for (const auto& [wide, high, thick, length, welds] :
         {std::tuple{65.3, 78.1, 4.4, 80.7, 4u}, {65.3, 78.1, 4.4, 600.9, 2u}, {107.9, 41.3, 5.9, 61.3, 4u}}) {
        const auto p = [&](double x, double z) { return Point3{} + (aside * x + up * z) * 1e-3; };
        const double inner = wide - thick, top = high - thick;
        part("tunnel", {shapes::prism({p(-40, -9.7), p(160, -9.7), p(160, 0), p(-40, 0)}, along * (length / 1e3)),
                        shapes::prism({p(0, 0), p(thick, 0), p(thick, top), p(inner, top), p(inner, 0), p(wide, 0),
                                       p(wide, high), p(0, high)},
                                      along * (length / 1e3))});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " tunnel.prt 2.9 -o tunnel.prt",
                          out = seam(weld).out;
        EXPECT_EQ(lengths_in(out), std::vector(welds, length)) << out;
        EXPECT_EQ(seam(weld).out, welds == 4 ? "no new welds: there are no T-joints, or all have theirs\n"
                                             : "not welded: O2 and O3: no torch gets to the corners inside\n");
    }
}

// A gusset between two angles that stand back to back. From above and from below a torch gets 2.4 * 6.1 = 14.6 into the
// slot beside its ends, of 51 or 41: they stay bare, also when a groove has closed the slot below.
TEST_F(Program, LeavesTheEndsOfAGussetInTheSlotBetweenAngles) {
    const auto angle = [](double side) {
        const auto leg = [&](double wide, double high) {
            const double near = 3.05 * side, far = near + wide * side;
            return box({-300, std::min(near, far), 0}, {600, std::max(near, far), high});
        };
        const BV_ENTITY_t body = leg(5.1, 51);
        BV_BODY_boolean_2(body, {leg(51, 5.1)}, {BV_unite});
        return body;
    };
    for (const double above_heels : {0., 10.}) {
        part("node", {angle(-1), angle(1), box({0, -3.05, above_heels}, {251, 3.05, 181})});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " node.prt 2.9 laps -o node.prt",
                          out = seam(weld).out;
        EXPECT_EQ(lengths_in(out), std::vector(above_heels > 0 ? 4 : 2, 251.)) << out;
        EXPECT_HOLDS(out, "no torch gets to the corners inside");
        follow_commands(out);
        EXPECT_EQ(lengths_in(seam(weld).out), std::vector<double>{}) << above_heels;
    }
}

// The rods of a piston go through the cover of its cylinder. Whoever welds them inside does so before the cylinder is
// put on, whose wall is beside a half of each ring: four of 8 pi, and the one round the cylinder.
TEST_F(Program, WeldsBothRodsOfAPistonInside) {
    for (const double turn : {0., 37., 90.}) {
        const auto rods = [&] {
            const double x = 8.4e-3 * std::cos(turn * degrees), y = 8.4e-3 * std::sin(turn * degrees);
            return BV_list{BV_BODY_create_solid_cyl({x, y, -0.02}, Z, X, 0.004, 0.061),
                           BV_BODY_create_solid_cyl({-x, -y, -0.02}, Z, X, 0.004, 0.061)};
        };
        const BV_ENTITY_t cover = pipe(-8, 8, 21, 0.001), piston = pipe(40, 10, 16, 0.001);
        BV_BODY_boolean_2(cover, rods(), {BV_subtract});
        BV_BODY_boolean_2(piston, rods(), {BV_unite});
        part("piston", {cover, piston, pipe(0, 60, 19.5, 16)});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " piston.prt 2 -o piston.prt").out;
        const std::vector<double> lengths = lengths_in(out);
        ASSERT_EQ(lengths.size(), 5u) << turn << out;
        for (int i = 0; i < 4; ++i) EXPECT_NEAR(lengths[i], 8 * std::numbers::pi, 0.01) << turn << out;
    }
}

// A flat reaches over the border of its plate by less than the leg: the corner below it takes a smaller one.
TEST_F(Program, NamesTheLegThatFitsBelowAPlateThatHardlyOverhangs) {
    for (const double over : {0.9, 2.3}) {
        part("overhang", {box({-70, -70, 0}, {70, 70, 10}), box({-50.3, 20, 10}, {50.3, 70 + over, 17})});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " overhang.prt 3.4 -o overhang.prt";
        EXPECT_EQ(follow_commands(seam(weld).out), std::vector{fmt::format("fillet.js O2/F.4 O3/F.5 {}", over)});
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// A square tube of 400 that ends in a mitre. Programs write its edges down in whatever order it was made.
static BV_ENTITY_t mitred_tube(bool is_mirrored, double width, double wall, bool is_inside_first) {
    const auto solid = [&](double inset, double beyond) {
        const auto p = [&](double x, double y) {
            return is_mirrored ? Point3{y / 1e3, x / 1e3, inset / 1e3} : Point3{x / 1e3, y / 1e3, inset / 1e3};
        };
        const double low = inset, high = width - inset;
        return shapes::prism({p(low, low), p(high, high), p(-beyond, high), p(-beyond, low)},
                             {0, 0, (high - low) / 1e3});
    };
    const BV_ENTITY_t body = is_inside_first ? box({-900, -900, -900}, {900, 900, 900}) : solid(0, 400);
    BV_BODY_boolean_2(body, {solid(wall, 500)}, {BV_subtract});
    if (is_inside_first) BV_BODY_boolean_2(body, {solid(0, 400)}, {BV_intersect});
    return body;
}

// The corner inside a mitred frame is as open above a wide shelf as without one.
TEST_F(Program, WeldsInsideAFrameAboveAShelf) {
    part("frame", {mitred_tube(false, 31.3, 2.3, false), mitred_tube(true, 31.3, 2.3, false),
                   box({-1130, -1130, -355}, {1130, 1130, -340})});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " frame.prt 2.1 -o frame.prt").out;
    ASSERT_EQ(lengths_in(out).size(), 1U) << out;
    EXPECT_NEAR(lengths_in(out)[0], 31.3, 0.01) << out;
}

// A brace closes a hollow of 8 by 8 in the corner of two tubes.
TEST_F(Program, NamesTheCornerBehindABrace) {
    const auto p = [](double x, double y) { return Point3{x / 1e3, y / 1e3, 0}; };
    part("braced", {mitred_tube(false, 60.3, 2.9, false), mitred_tube(true, 60.3, 2.9, false),
                    shapes::prism({p(-8, 0), p(-16, 0), p(0, -16), p(0, -8)}, {0, 0, 0.0603})});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " braced.prt 4.7").out;
    EXPECT_HOLDS(out, "not welded: O2 and O3, O2 and O4, O3 and O4: no torch gets to the corners inside\n");
}

// Past a wall that is thinner than the leg, the inner edge of a tube looks into the corner of its outer ones, too.
TEST_F(Program, WeldsTheInnerCornerOfThinTubes) {
    for (const auto& [leg, wall] : {std::array{4.7, 2.1}, {6.1, 1.5}})
        for (const bool is_inside_first : {false, true}) {
            part("frame",
                 {mitred_tube(false, 30.3, wall, is_inside_first), mitred_tube(true, 30.3, wall, is_inside_first)});
            const std::string out =
                seam(fmt::format("run {} frame.prt {} -o frame.prt", in_tree("app/scripts/fillet.js"), leg)).out;
            ASSERT_EQ(lengths_in(out).size(), 1U) << leg << is_inside_first << out;
            EXPECT_NEAR(lengths_in(out)[0], 30.3, 0.01);
        }
}

// A strap lies closely over most of a pipe that lies on a plate, and closes in the flared grooves beside it.
TEST_F(Program, TellsThatAGrooveIsLaidBeforeAStrap) {
    const auto lying = [](double radius) {
        return BV_BODY_create_solid_cyl({0, -0.05, 0.01685}, Y, X, radius / 1e3, 0.1);
    };
    const BV_ENTITY_t strap = box({-22, -37, 0}, {22, 37, 39});
    BV_BODY_boolean_2(strap, {box({-16.85, -60, -9}, {16.85, 60, 16.85}), lying(16.85)}, {BV_subtract});
    part("strap", {box({-90, -50, -6}, {90, 50, 0}), lying(16.85), strap});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " strap.prt 2.9 -o strap.prt").out;
    std::smatch command;
    ASSERT_TRUE(std::regex_search(out, command, std::regex("run \\S*groove.js strap.prt .*"))) << out;
    const std::string grooved = seam(command.str()).out;
    EXPECT_TRUE(std::regex_search(grooved, std::regex("\nno torch gets to (SPW\\d+ ){2}once all plates"))) << grooved;
}

// Each kind of line stands in every run until the place is welded, whatever other welds the plates have got.
TEST_F(Program, NamesWhatIsOpenAlikeInEachRun) {
    const auto without = [](BV_ENTITY_t body, BV_ENTITY_t tool) {
        BV_BODY_boolean_2(body, {tool}, {BV_subtract});
        return body;
    };
    const auto lying = [](double radius) {
        return BV_BODY_create_solid_cyl({0, -0.05, radius / 1e3}, Y, X, radius / 1e3, 0.1);
    };
    const BV_ENTITY_t plate = box({-90, -80, -9.3}, {90, 80, 0}), post = box({-80, -60, 0}, {-71.9, 60, 77});
    const struct {
        const char* line;
        BV_list solids;
    } cases[] = {
        {"lie in line, and take a groove weld", {box({-90, -80, 0}, {0, 80, 10.3}), box({0, -80, 0}, {90, 80, 25.4})}},
        {"lie in line, and take a groove weld", {box({-90, -80, 0}, {0, 80, 10.3}), box({0, -47, 0}, {90, 113, 10.3})}},
        {"lie in line, and take a groove weld", {pipe(0, 290, 57.1, 51.7), pipe(281.8, 8.2, 51.7, 0.001)}},
        {"laps are not welded", {plate, box({-10, -95, 0}, {70, 60, 7.1}), post}},
        {"holes are not welded", {plate, without(box({-50, -50, 0}, {50, 50, 8}), pipe(-9, 30, 7, 0.001)), post}},
        {"no torch gets to the corners inside",
         {box({-90, -400, -9}, {90, 400, 0}),
          without(box({-30, -400, 0}, {30, 400, 50}), box({-26, -450, -9}, {26, 450, 46})), post}},
        {"no torch gets to the corners inside", // in the slit between a wall and a shelf on its ledge
         {box({-10, -100, -50}, {0, 100, 50}), box({0, -75, -3}, {40, 75, 0}), box({3.6, -150, 0}, {102, 150, 15})}},
        {"touch along a line, and take a groove weld", {plate, lying(8.1), post}},
        {"they run into each other", {plate, box({-20, -20, -4}, {20, 20, 50}), post}},
        {"mm apart", {plate, box({-20, -20, 4}, {20, 20, 50}), post}}};
    for (const auto& [line, solids] : cases) {
        part("open", solids);
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " open.prt 3.1 -o open.prt",
                          first = seam(weld).out, second = seam(weld).out;
        EXPECT_HOLDS(first, line);
        EXPECT_TRUE(first.ends_with(second)) << first << second;
    }
}

// Where a pipe is wider than the edge on which it stands, some of the corners below it have no room.
TEST_F(Program, NamesCommandsOnlyForFilletsThatFit) {
    const struct {
        const char* leg;
        double thick, radius;
    } cases[] = {{"3.7", 7.8, 15}, {"2.4", 11.8, 21}};
    for (const auto& [leg, thick, radius] : cases) {
        part("edge", {box({-thick / 2, -150, -90}, {thick / 2, 150, 0}), pipe(0, 120, radius, radius - 2.1)});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " edge.prt " + leg + " -o edge.prt";
        follow_commands(seam(weld).out);
        EXPECT_TRUE(follow_commands(seam(weld).out).empty()) << leg;
    }
}

// Its end is as wide as the post is round, and touches that at its rim only.
TEST_F(Program, TellsThatAHandleTouchesItsPostInALineOnly) {
    for (const double height : {361.3, 340.2}) {
        const BV_ENTITY_t handle = BV_BODY_create_solid_cyl({0.0142, 0, height / 1e3}, X, Z, 0.0142, 0.2);
        BV_BODY_boolean_2(handle, BV_BODY_create_solid_cyl({0, 0, height / 1e3}, X, Z, 0.0121, 0.3), {BV_subtract});
        part("handle", {pipe(0, 788, 14.2, 12.1), handle});
        EXPECT_HOLDS(seam("run " + in_tree("app/scripts/fillet.js") + " handle.prt 2.6").out,
                     "O2 and O3: they touch in a line or a point only");
    }
}

// An angle ends in the corner of its post, toe to toe: what nobody welds unasked is as long as its flange.
TEST_F(Program, TellsHowLongAnOpenCornerIs) {
    for (const double flange : {29.3, 31.1}) {
        const auto angle = [](double size, double thick, const auto& at) {
            return std::vector{at(0, 0), at(size, 0), at(size, thick), at(thick, thick), at(thick, size), at(0, size)};
        };
        const auto post = [](double x, double y) { return Point3{x / 1e3, y / 1e3, 0}; };
        const auto shelf = [](double y, double z) { return Point3{0.004, (y + 4) / 1e3, (z + 500) / 1e3}; };
        part("rack", {shapes::prism(angle(40, 4, post), Z * 0.8), shapes::prism(angle(flange, 3, shelf), X * 0.692)});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " rack.prt 2.9").out;
        EXPECT_HOLDS(out, fmt::format("corners stay open: O2 and O3 ({} mm at ", flange));
    }
}

// The groove round the tab of a wall lies below the floor, and closes no end of the wall above.
TEST_F(Program, NamesTheEndsOfAWallBesideTheGrooveOfItsTab) {
    const BV_ENTITY_t floor = box({0, 0, 0}, {301, 121, 8.3}), wall = box({10, 60, 8.3}, {291, 68.3, 89.3});
    BV_BODY_boolean_2(floor, {box({130, 59.7, -1}, {171.6, 68.6, 9})}, {BV_subtract});
    BV_BODY_boolean_2(wall, {box({130.3, 60, 0}, {171.3, 68.3, 9})}, {BV_unite});
    part("tab", {floor, wall});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " tab.prt 2.1").out;
    EXPECT_HOLDS(out, "lie in line, and take a groove weld");
    EXPECT_HOLDS(out, "corners stay open: O2 and O3 (8.3 mm at ");
}

// A joggled plate lies on the lower one of two that lap, and on the upper one, with which it is nowhere in line. No
// torch gets into the hollow below its step, which all three close, with a corner between each two.
TEST_F(Program, WeldsAJoggledPlateToBothPlatesOfALap) {
    const auto p = [](double x, double height) { return Point3{x / 1e3, 0.02, height / 1e3}; };
    part("joggle", {box({0, 0, -6.3}, {200, 180, 0}), box({-150, -30, -13.4}, {60, 210, -6.3}),
                    shapes::prism({p(-80, -6.3), p(-8.3, -6.3), p(-2, 0), p(90, 0), p(90, 7.1), p(-5, 7.1),
                                   p(-11.3, 0.8), p(-80, 0.8)},
                                  {0, 0.14, 0})});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " joggle.prt 3.5").out;
    EXPECT_EQ(out.find("in line"), std::string::npos) << out;
    const std::vector<double> lengths = lengths_in(out);
    ASSERT_EQ(lengths.size(), 2U) << out;
    EXPECT_NEAR(lengths[0], 140 + 2 * 71.7, 0.01) << out;
    EXPECT_NEAR(lengths[1], 140 + 2 * 90, 0.01) << out; // on the upper one, up to its border
    EXPECT_HOLDS(out, "not welded: O2 and O3, O2 and O4, O3 and O4: no torch gets to the corners inside\n");
}

// Its toe is 3.04 thick, and round from 1.52 on: where the leg reaches the rounding there is a lap all the same.
TEST_F(Program, NamesTheLapAtTheRoundToeOfAnAngleOnce) {
    const BV_ENTITY_t angle = box({-60, 0, 0}, {100, 40.3, 40});
    BV_BODY_boolean_2(angle, box({-70, 3.04, 3.04}, {110, 50, 50}), {BV_subtract});
    BV_list toe = BV_BODY_ask_edges(angle);
    std::erase_if(toe, [](BV_ENTITY_t e) {
        return distance(BVP_EDGE_get_mid_point(e), {0.02, 0.0403, 0.00304}) > 1e-6;
    });
    BV_BODY_fix_blends(toe, 0.00152);
    part("lap", {box({0, -300, -40}, {39.6, 300, 0}), angle});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " lap.prt 2.66 -o lap.prt";
    EXPECT_EQ(follow_commands(seam(weld).out), std::vector<std::string>{"fillet.js 2.66 laps"});
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// A square tube stands in an opening of its plate, and ends 3.8 mm above the plate's lower side: it is welded above,
// and below it there is a corner as long.
TEST_F(Program, NamesTheCornerBelowAPostThatEndsInItsOpening) {
    const auto post = [](double wide, double z, double high) {
        return BV_BODY_create_solid_block({0, 0, z}, {0, 0, 1}, {1, 0, 0}, wide, wide, high);
    };
    const BV_ENTITY_t plate = BV_BODY_create_solid_block({0, 0, -0.02}, {0, 0, 1}, {1, 0, 0}, 0.18, 0.18, 0.02),
                      tube = post(0.0757, -0.0162, 0.2);
    BV_BODY_boolean_2(plate, {post(0.0757, -0.03, 0.04)}, {BV_subtract});
    BV_BODY_boolean_2(tube, {post(0.0667, -0.03, 0.3)}, {BV_subtract});
    part("post", {plate, tube});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " post.prt 2.8 -o post.prt").out;
    EXPECT_HOLDS(out, "  302.8 mm long\n"); // 4 x 75.7
    EXPECT_HOLDS(out, "corners stay open: ");
    EXPECT_EQ(follow_commands(out).size(), 1U) << out;
}

// The foot of a bar is as round as the root of the angle in which it lies. One weld goes all round it, at its ends over
// the rounding, too.
TEST_F(Program, WeldsTheEndsOfABarOverTheRootRadiusItIsFittedTo) {
    const auto with_round_edge = [](BV_ENTITY_t body, Point3 on, double radius) { // along y
        BV_list edges = BV_BODY_ask_edges(body);
        std::erase_if(edges, [&](BV_ENTITY_t e) { return distance(BVP_EDGE_get_mid_point(e), on) > 1e-4; });
        BV_BODY_fix_blends(edges, radius / 1e3);
        return body;
    };
    for (const auto& [wide, high, long_, radius, leg] :
         {std::array{25.3, 41.7, 250.9, 11., 6.1}, {31.1, 33.9, 120.3, 8.3, 4.7}}) {
        const BV_ENTITY_t angle = box({-9, -170, -9}, {90, 170, 90});
        BV_BODY_boolean_2(angle, {with_round_edge(box({0, -200, 0}, {200, 200, 200}), {}, radius)}, {BV_subtract});
        part("fitted", {angle, with_round_edge(box({0, -long_ / 2, 0}, {wide, long_ / 2, high}), {}, radius)});
        const std::string weld =
            fmt::format("run {} fitted.prt {} -o fitted.prt", in_tree("app/scripts/fillet.js"), leg);
        const std::vector<double> lengths = lengths_in(seam(weld).out);
        const double round_end = wide + high - 2 * radius + std::numbers::pi / 2 * radius;
        ASSERT_EQ(lengths.size(), 1U);
        EXPECT_NEAR(lengths[0], 2 * (round_end + long_), 0.01);
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// The flat on which a pipe stands is hardly wider: beside the pipe the toe has no ground for a while, 13 long.
TEST_F(Program, NamesAGapInAWeldHoweverShort) {
    part("post", {box({-150, -25, -10}, {150, 25, 0}), pipe(0, 400, 21.2, 18)});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " post.prt 5 -o post.prt";
    const std::string out = seam(weld).out;
    for (const double length : lengths_in(out)) // until 21.2 + 5 reaches the border
        EXPECT_NEAR(length, 2 * 21.2 * std::asin(25 / 26.2), 0.01) << out;
    for (const std::string& told : {out, seam(weld).out}) EXPECT_HOLDS(told, "corners stay open: O2 and O3 (");
}

// A bar lies 9 over the border of a plate: on top round its end, and below, where it is as long as the bar is wide.
TEST_F(Program, NamesTheOtherCornerAlsoWhereOneIsWelded) {
    for (const double wide : {20.3, 11.1}) {
        part("over", {box({-100, -50, -10}, {100, 50, 0}), box({91, -wide / 2, 0}, {241, wide / 2, 60})});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " over.prt ";
        seam(weld + "O2/F.2 O3/F.5 6 -o over.prt");
        follow_commands(seam(weld + "6").out);
        const std::string table = seam("run " + in_tree("app/scripts/information.js") + " over.prt table").out;
        EXPECT_EQ(lengths_in(table), (std::vector{wide, 18 + wide})) << table;
    }
}

// Both halves of a stiffening ring end right at the line where the surface of the pipe begins anew. Each has a weld
// above and below, of half a round, wherever the whole lies.
TEST_F(Program, WeldsHalfRingsRoundAPipe) {
    constexpr double radius = 84.15;
    for (const auto& [x, y] : {std::pair{X, Y}, {Vector3{0.48, 0.64, 0.6}, Vector3{-0.8, 0.6, 0}}, {-Y, X}}) {
        BV_list members{pipe(0, 403.1, radius, 79.1)};
        for (const double side : {-1, 1}) {
            members.push_back(pipe(201.3, 8.1, 121.3, radius));
            BV_BODY_boolean_2(members.back(), {box({-300, side > 0 ? -300. : 0, 0}, {300, side > 0 ? 0 : 300., 400})},
                              {BV_subtract});
        }
        const Matrix4 aside = MTX4_csys_to_csys({}, X, Y, {0.1743, -0.0756, 0.0656}, x, y);
        for (const BV_ENTITY_t member : members) BV_BODY_transform(member, BV_TRANSF_create(aside));
        part("ring", members);
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " ring.prt 4.7").out;
        const std::vector<double> lengths = lengths_in(out);
        ASSERT_EQ(lengths.size(), 4U) << out;
        for (const double length : lengths) EXPECT_NEAR(length, std::numbers::pi * radius, 0.02) << out;
    }
}

// A strip of its end, 0.4 wide, is left beside the cut. It ends the plate and is no side of it.
TEST_F(Program, WeldsBothSidesOfAPlateThatLeansOnAShellAndHangsOut) {
    constexpr double radius = 305.5;
    const BV_ENTITY_t plate = shapes::prism(
        {{0.3355, 0, -0.2}, {0.29944, -0.03606, -0.2}, {0.30319, -0.03981, -0.2}, {0.33925, -0.00375, -0.2}},
        {0, 0, 0.5});
    BV_BODY_boolean_2(plate, {pipe(-300, 800, radius, 200)}, {BV_subtract});
    part("shell", {pipe(0, 800, radius, 301.2), plate});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " shell.prt 3.7").out;
    EXPECT_EQ(lengths_in(out), (std::vector{300., 300.})) << out; // from the border of the shell up
}

// Its inner side fits the shell as well as that fits the fin, but the shell goes on far beyond it.
TEST_F(Program, WeldsNoEndOfAShellAcrossAFinThatHangsOut) {
    constexpr double radius = 305.5;
    const BV_ENTITY_t fin = box({300, -6, -200}, {400, 6, 300});
    BV_BODY_boolean_2(fin, {pipe(-300, 800, radius, 200)}, {BV_subtract});
    part("tank", {pipe(0, 800, radius, 301.2), fin});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " tank.prt 3.7").out;
    EXPECT_EQ(lengths_in(out), (std::vector{300., 300.})) << out; // and no 12 below
}

// Three legs are thin, and five and a half no end of a bar: where the plate lies must not tip the scales.
TEST_F(Program, TreatsPlatesAsThickAsRoundLegsAlikeWhereverTheyLie) {
    for (const double thick : {12., 22.})
        for (const auto& [x, y] : {std::pair{X, Y}, {Vector3{0.48, 0.64, 0.6}, Vector3{-0.8, 0.6, 0}}, {-Y, X}}) {
            const BV_list members{box({-50, -50, -10}, {250, 150, 0}), box({0, 0, 0}, {120, thick, 80})};
            const Matrix4 aside = MTX4_csys_to_csys({}, X, Y, {0.1743, -0.0756, 0.0656}, x, y);
            for (const BV_ENTITY_t member : members) BV_BODY_transform(member, BV_TRANSF_create(aside));
            part("round", members);
            const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " round.prt 4").out;
            EXPECT_EQ(lengths_in(out), (std::vector{120., 120.})) << thick << out;
            EXPECT_EQ(out.find("stay open: O2 and O3 (22 mm") != std::string::npos, thick == 22) << out;
        }
}

// The rim of a tray is as wide as the leg, and stands in a corner: the weld ends at its inner border.
TEST_F(Program, EndsAWeldAtTheInnerBorderOfARim) {
    const BV_ENTITY_t angle = box({-4.1, -4.1, 0}, {85, 75, 90}), tray = box({0, 0, 11}, {203, 157, 42});
    BV_BODY_boolean_2(angle, {box({0, 0, -1}, {99, 99, 99})}, {BV_subtract});
    BV_BODY_boolean_2(tray, {box({2.9, 2.9, 13.9}, {200.1, 154.1, 99})}, {BV_subtract});
    part("tray", {angle, tray});
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " tray.prt 2.9 laps");
    EXPECT_EQ(lengths_in(o.out), (std::vector{31., 31., 160., 160.}))
        << o.out; // beside it, and above and below: 85 + 75
    EXPECT_EQ((o.out + o.err).find("opening"), std::string::npos) << o.out << o.err;
}

// Up to where they may be meant to touch they have their weld, and beyond that a line that tells what is wrong.
TEST_F(Program, SaysHowFarPlatesMayRunIntoEachOther) {
    for (const double deep : {0.7, 1.3, 2.7})
        for (const bool is_pad : {false, true}) {
            const double wide = is_pad ? 37.7 : 4.1;
            part("sunk", {box({-100, -60, -10.3}, {100, 60, 0}), box({-wide, -47, -deep}, {wide, 47, 41})});
            const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " sunk.prt 4.3").out;
            if (deep < 1)
                EXPECT_TRUE(out.starts_with("welded ")) << deep << out;
            else
                EXPECT_EQ(out, "not welded: O2 and O3: they run into each other; cut or move one of them\n") << deep;
        }
}

// Two welds have no room beside each other in its mouth of 5.3, and none can be led all round.
TEST_F(Program, WeldsTheOtherSidesOfAProfileWithANarrowSlot) {
    const BV_ENTITY_t profile = box({-20, 0, 0}, {20, 30, 67});
    BV_BODY_boolean_2(profile, {box({-2.65, 28, -1}, {2.65, 31, 68})}, {BV_subtract});
    BV_BODY_boolean_2(profile, {box({-3.25, 25.2, -1}, {3.25, 28.5, 68})}, {BV_subtract});
    part("slotted", {profile, box({-30, -20, -20}, {30, 40, 0})});
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " slotted.prt 2.7 -o slotted.prt",
                      out = seam(weld).out;
    std::vector<double> lengths = lengths_in(out);
    std::erase_if(lengths, [](double length) { return length < 10; }); // within the slot
    EXPECT_EQ(lengths, (std::vector<double>{17.35, 17.35, 30, 30, 40})) << out;
    EXPECT_EQ(lengths_in(seam(weld).out), std::vector<double>{});
}
