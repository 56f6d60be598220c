// Members that sit loosely, off their place or a little aslant, as in most models of real things. Their welds are those
// of members that fit.
#include "host/kernel/modify.h"
#include "host/kernel/primitives.h"
#include "host/math/math.h"
#include "tests/jobs/fillet/lengths.h"
#include "tests/jobs/program.h"
#include "tests/jobs/results/scripted.h"
#include "tests/shapes/shapes.h"
#include <fmt/format.h>
#include <numbers>

namespace {
using shapes::box, shapes::rounded, shapes::X, shapes::Y, shapes::Z, shapes::mm, shapes::at;
// Builds solids whose fit is off by hundredths or tenths of a millimetre, runs the fillet script
// on them through the program and compares the weld lengths it prints with those of an exact fit.
// The helpers make or alter a body and hand back its tag, so that calls nest into one expression.
// A test hands its bodies to part() and names the file in the command line. Where the printed
// commands are followed too, the file is overwritten, and a later show or second run sees the
// welds. Expected lengths are worked out from the same measures as the bodies, in millimetres.
constexpr double pi = std::numbers::pi;
// from and to are places along the axis in mm, measured from the origin; to must be the larger, as
// their difference is the height. Z and X, the axes used here, are both square to Y, which goes in
// as the second direction.
BV_ENTITY_t cylinder(double radius, double from, double to, const Vector3& axis = Z) {
    return BV_BODY_create_solid_cyl(Point3{} + axis * (from * mm), axis, Y, radius * mm, (to - from) * mm);
}
// The boolean alters body itself, so the tag returned is the one passed in.
BV_ENTITY_t without(BV_ENTITY_t body, BV_ENTITY_t tool) {
    BV_BODY_boolean_2(body, {tool}, {BV_subtract});
    return body;
}
// Turns about Y through the origin, not through the middle of the body, and then shifts. A
// positive slope in radians lifts the +x side and tips the top towards -x: 0.0009 moves a point 80
// up by about 0.07.
BV_ENTITY_t moved(BV_ENTITY_t body, const Vector3& by, double slope = 0) { // slope: along x
    const Vector3 along{std::cos(slope), 0, std::sin(slope)};
    BV_BODY_transform(body, BV_TRANSF_create(MTX4_csys_to_csys({}, X, Y, Point3{} + by * mm, along, Y)));
    return body;
}
// The opening is cut only as deep as its tool reaches: a cylinder from 7 to 99 leaves a blind hole
// of 1.7 in the 8.7 plate.
BV_ENTITY_t plate_with(BV_ENTITY_t opening) { return without(box({-90, -70, 0}, {90, 70, 8.7}), opening); }
// It stands out on both sides of the plate, hence two rings of weld for each tube.
BV_ENTITY_t tube_through_plate() { return without(cylinder(21.3, -70, 80), cylinder(17.7, -99, 99)); }
// Bent round the upper half of the pipe.
BV_ENTITY_t sleeve() {
    const BV_ENTITY_t half = without(cylinder(65.9, -60.7, 60.7, X), cylinder(60.3, -99, 99, X));
    // Cuts off all below z = 5, so each end of the sleeve is an arc of acos(5 / 60.3) to either
    // side of the top, and each straight edge is 121.4 long.
    return without(half, box({-99, -99, -99}, {99, 99, 5}));
}
BV_ENTITY_t sheet_with_tab() {
    const BV_ENTITY_t sheet = box({-50.3, -2, -60}, {50.3, 2, 0});
    // The tab starts 1 below the top of the sheet, so the two overlap when united. It ends at 8.7,
    // flush with the plate, while the shoulders beside it bear on the plate from below.
    BV_BODY_boolean_2(sheet, {box({-20, -2, -1}, {20, 2, 8.7})}, {BV_unite});
    return sheet;
}
BV_ENTITY_t sheet_with_short_tab() {
    const BV_ENTITY_t sheet = box({-50.3, -2, -60}, {50.3, 2, 7.2});
    // Cuts both upper corners away and leaves a tab from -20 to 20 that is 7.2 high, 1.5 short of
    // the far side of the plate.
    BV_BODY_boolean_2(sheet, {box({-99, -9, 0}, {-20, 9, 99}), box({20, -9, 0}, {99, 9, 99})}, {BV_subtract});
    return sheet;
}
// One of two ribs that are slotted half-way, as in an egg crate.
BV_ENTITY_t slotted(BV_ENTITY_t rib, const Point3& from, const Point3& to) { return without(rib, box(from, to)); }
// The outline of the section is 550 long: four flange faces of 72.2 less twice the web's 5.8, four
// flange edges of 8.2 and two web sides of 120. The cases write it as 2 * (2 * 68.2 + 2 * 72.2 -
// 5.8).
BV_ENTITY_t h_post(double turn = 0) { // radians about its axis
    const BV_ENTITY_t web = box({-60, -2.9, 0}, {60, 2.9, 140});
    BV_BODY_boolean_2(web, {box({-68.2, -36.1, 0}, {-60, 36.1, 140}), box({60, -36.1, 0}, {68.2, 36.1, 140})},
                      {BV_unite});
    BV_BODY_transform(web, BV_TRANSF_create(MTX4_csys_to_csys({}, X, Y, {}, {std::cos(turn), std::sin(turn), 0},
                                                              {-std::sin(turn), std::cos(turn), 0})));
    return web;
}
BV_ENTITY_t web_with_snipes() {
    // The block takes its sizes in metres, unlike box: 140.6 by 8.1 by 100 mm, standing on z =
    // -12.3.
    const BV_ENTITY_t foot = BV_BODY_create_solid_block(at(0, 0, -12.3), Z, X, 0.1406, 0.0081, 0.1);
    // The web is 180 wide only from z = 7.7 up, which leaves a notch 19.7 wide and 20 high at
    // either end. Only the 140.6 of the foot meets the plate.
    BV_BODY_boolean_2(foot, {box({-90, -4.05, 7.7}, {90, 4.05, 87.7})}, {BV_unite});
    return foot;
}
// By 30 degrees: it rests on an edge of its foot, with a corner on either side.
BV_ENTITY_t rib_on_edge(double above) {
    const Vector3 up{0, -0.5, std::sqrt(0.75)};
    // The foot is tilted by 30 degrees, so its lower edge lies half the thickness times sin 30
    // under its middle: 7.9 / 2 * 0.5 = 7.9 / 4. Adding that puts the edge exactly at above.
    return BV_BODY_create_solid_block(at(0, 0, above + 7.9 / 4), up, X, 0.15, 0.0079, 0.06);
}

BV_ENTITY_t angle_iron() {
    const BV_ENTITY_t seat = box({-100, 0, -6}, {500, 50, 0});
    BV_BODY_boolean_2(seat, {box({-100, 45, -6}, {500, 50, 94})}, {BV_unite});
    return seat;
}

// The lengths in due stand in the order in which the script prints its welds, as they are compared
// one by one.
struct Loose {
    const char* name;
    BV_list members;
    std::vector<double> due; // lengths of the welds
};
} // namespace

TEST_F(Program, WeldsWhatSitsLooselyAsWhatFits) {
    // A turn round the tube is 133.8 long; the arc of the sleeve spans twice acos(5 / 60.3) at the
    // radius of the pipe, about 179.4.
    const double ring = 2 * pi * 21.3, arc = 2 * std::acos(5 / 60.3) * 60.3;
    // The first tube is shifted by hypot(0.06, 0.08) = 0.1, just the difference of the radii: it
    // touches on one side and is 0.2 away on the other. The turned post has one corner about 0.018
    // above the plate and the opposite one 0.034 within it. On the saddle the leg of 3.1 needs
    // room too, so the arc ends where a radius of 240 + 3.1 reaches the half width of 190: about
    // 430.6 rather than 438.5.
    const std::vector<Loose> all{
        {"tube that rests in its hole",
         {plate_with(cylinder(21.4, -9, 99)), moved(tube_through_plate(), {0.06, 0.08, 0})},
         {ring, ring}},
        {"tube beside the middle of its hole",
         {plate_with(cylinder(21.3, -9, 99)), moved(tube_through_plate(), {0, -0.1, 0})},
         {ring, ring}},
        {"tube that leans in its hole",
         {plate_with(cylinder(21.3, -9, 99)), moved(tube_through_plate(), {0.02, 0.03, 0}, 0.0009)},
         {ring, ring}},
        {"disc that leans, and sinks in",
         {plate_with(cylinder(3, 7, 99)), moved(cylinder(27.643, 8.7, 18), {0, 0, -0.03}, 0.0008)},
         {2 * pi * 27.643}},
        {"post that leans, and sinks in by as much as plates may be apart",
         {box({-90, -70, -9}, {90, 70, 0}), moved(h_post(), {0, 0, -0.03}, 0.0002)},
         {2 * (2 * 68.2 + 2 * 72.2 - 5.8)}},
        {"post that leans to one of its corners, and is within the tolerance at the others",
         {box({-90, -70, -9}, {90, 70, 0}), moved(h_post(0.42), {0, 0, -0.008}, 0.00034)},
         {2 * (2 * 68.2 + 2 * 72.2 - 5.8)}},
        {"fin that is turned on its pipe",
         {without(cylinder(54.3, -200, 200, X), cylinder(49, -999, 999, X)),
          moved(without(box({-55.3, -4.1, 50}, {54.7, 4.1, 131}), cylinder(54.3, -999, 999, X)), {0, 0, 0}, 0.00035)},
         {110, 110}},
        {"branch in a wider hole of its pipe", // the line in which their walls meet, added up in small steps
         {without(without(cylinder(69.85, -200, 200, X), cylinder(65.85, -999, 999, X)), cylinder(30.35, 0, 99)),
          without(without(cylinder(30.15, 0, 180), cylinder(27.25, -9, 999)), cylinder(65.85, -999, 999, X))},
         {191.85}},
        {"half sleeve beside its place",
         {without(cylinder(60.3, -200, 200, X), cylinder(55, -999, 999, X)), moved(sleeve(), {0, 0.03, 0})},
         {2 * arc + 4 * 60.7}},
        {"tab in a slot", {plate_with(box({-20.1, -2.1, -9}, {20.1, 2.1, 99})), sheet_with_tab()}, {100.6, 100.6}},
        {"tab that ends within its slot",
         {sheet_with_short_tab(), plate_with(box({-20.2, -2.15, -9}, {20.2, 2.15, 99}))},
         {100.6, 100.6}},
        {"ribs with play in their slots",
         {slotted(box({-90, -4, 0}, {90, 4, 70.2}), {-4.12, -9, 35.1}, {4.12, 9, 99}),
          moved(slotted(box({-4, -90, 0}, {4, 90, 70.2}), {-9, -4.12, -9}, {9, 4.12, 35.1}), {0.05, -0.1, 0})},
         {70.2, 70.2, 70.2, 70.2}},
        {"ribs that are thinner than two legs",
         {slotted(box({-90, -2.6, 0}, {92, 2.6, 70.2}), {-2.8, -9, 35.1}, {2.8, 9, 99}),
          slotted(box({-2.6, -93, 0}, {2.6, 90, 70.2}), {-9, -2.8, -9}, {9, 2.8, 35.1})},
         {70.2, 70.2, 70.2, 70.2}},
        {"saddle that is turned on its tank, and where its ends leave no room for the leg", // within a second or two
         {without(cylinder(240, -300, 300, X), cylinder(232, -999, 999, X)),
          moved(without(box({-5, -190, -300}, {5, 190, -80}), cylinder(240, -999, 999, X)), {}, 0.0005)},
         {480 * std::asin(190 / 243.1), 480 * std::asin(190 / 243.1)}},
        {"rib on an edge, a hair above its plate", {box({-90, -70, -9}, {90, 70, 0}), rib_on_edge(0.02)}, {150, 150}},
        {"long rib that sinks into the leg of an angle, above its seat",
         {angle_iron(), box({0, -445, 0.12}, {5, 45.04, 80})},
         {45 + 80, 45 + 80}},
        {"cap set into the end of a tube", // the wall inside is 55.2 by 35.2, with roundings of 1.4
         {without(rounded(box({-30.5, -20.5, -300}, {30.5, 20.5, 9.1}), 4.3),
                  rounded(box({-27.6, -17.6, -400}, {27.6, 17.6, 99}), 1.4)),
          rounded(box({-27.4, -17.4, 0}, {27.4, 17.4, 4.1}), 1.3)},
         {2 * (52.4 + 32.4) + 2 * pi * 1.4}},
        {"web that sinks in", {box({-120, -60, -30}, {120, 60, -12.27}), web_with_snipes()}, {140.6, 140.6}}};
    for (const auto& [name, members, due] : all) {
        // All members get the same rigid placement, so their play is kept while no face stays
        // square to the axes. The two directions must be of unit length and square to each other:
        // 0.48, 0.64, 0.6 and -0.8, 0.6, 0 are.
        for (const BV_ENTITY_t member : members)
            BV_BODY_transform(member, BV_TRANSF_create(MTX4_csys_to_csys({}, X, Y, at(37.3, -211.7, 93.1),
                                                                         {0.48, 0.64, 0.6}, {-0.8, 0.6, 0})));
        part("loose", members);
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " loose.prt 3.1 -o loose.prt",
                          out = seam(weld).out;
        const std::vector<double> lengths = lengths_in(out);
        // Guards the indexing below, and ends the whole test, so the cases after a wrong count are
        // not run.
        ASSERT_EQ(lengths.size(), due.size()) << name << '\n' << out;
        for (std::size_t i = 0; i < due.size(); ++i) EXPECT_NEAR(lengths[i], due[i], 0.15) << name << '\n' << out;
    }
}

// A stiffener between the flanges of a beam, seldom as high as the room there: one weld on either side, 42.4 along each
// flange and 121.6 along the web.
TEST_F(Program, WeldsAStiffenerRoundItsCornersWhateverGapsItLeaves) {
    // The first entry sets the type for the braces after it, and its zeros need their point
    // because all its elements must deduce to double.
    for (const auto& [below, above, beside] :
         {std::array{0., 0., 0.12}, {0., 0.4, 0.}, {0.12, 0.12, 0.}, {0.4, 0.12, 0.12}, {0.12, 0.4, 0.6}}) {
        SCOPED_TRACE(fmt::format("{} below, {} above, {} beside", below, above, beside));
        const BV_ENTITY_t beam = box({-200, 0, 0}, {200, 91.3, 141});
        // Two cuts leave a web from 42.4 to 48.9 and flanges 9.7 thick, with a room of 121.6
        // between them.
        BV_BODY_boolean_2(beam, {box({-300, 48.9, 9.7}, {300, 99, 131.3}), box({-300, -9, 9.7}, {300, 42.4, 131.3})},
                          {BV_subtract});
        part("beam", {beam, box({13, 48.9 + beside, 9.7 + below}, {20.1, 91.3, 131.3 - above})});
        const std::vector<double> lengths =
            lengths_in(seam("run " + in_tree("app/scripts/fillet.js") + " beam.prt 3.3").out);
        ASSERT_EQ(lengths.size(), 2U);
        // In each case the gaps make the stiffener's own edges more than 0.1 shorter than this,
        // 0.24 with 0.12 beside. The weld must therefore be measured along the walls of the beam.
        for (const double found : lengths) EXPECT_NEAR(found, 2 * 42.4 + 121.6, 0.1);
    }
}

// The collar stands out beyond the tube, whose end is welded into it by the printed command.
TEST_F(Program, WeldsTheEndOfASquareTubeWithinItsCollar) {
    for (const double play : {0., 0.1}) {
        const double half = 30.5 + play;
        // The collar begins 3 below the end of the tube, which leaves a recess where the leg of
        // 2.7 finds room.
        part("collar", {without(rounded(box({-30.5, -30.5, 0}, {30.5, 30.5, 250}), 6),
                                rounded(box({-25.4, -25.4, -9}, {25.4, 25.4, 299}), 0.9)),
                        without(box({-39.5, -39.5, -3}, {39.5, 39.5, 9.3}),
                                rounded(box({-half, -half, -9}, {half, half, 19}), 6))});
        follow_commands(seam("run " + in_tree("app/scripts/fillet.js") + " collar.prt 2.7 -o collar.prt").out);
        const std::string welded = seam("show collar.prt").out;
        std::smatch second; // 4 x 49 and 2 pi 6, or 0.8 more on the wider collar
        // The sums are 233.7 and 234.5, and only the digits before the point are matched. The dot
        // does not cross a line break, so the length must stand on the same line as the name.
        EXPECT_TRUE(std::regex_search(welded, second, std::regex("SPW2 .* length (233|234)"))) << play << welded;
    }
}

// Off its middle it lies near two walls, and 1.5 from the two others, which a fillet bridges when it is asked to.
TEST_F(Program, NamesTheFarSidesOfATubeThatSitsLooselyInAnother) {
    // There is 0.9 of play on each side when centred. Shifted, the gaps are 0.3 and 1.5 along x,
    // 0.4 and 1.4 along y; the second pass swaps the near and far walls.
    for (const Vector3& off : {Vector3{0.6, -0.5, 0}, {-0.6, 0.5, 0}}) {
        part("mast", {without(rounded(box({-35, -25, -300}, {35, 25, 0}), 6.2),
                              rounded(box({-30.9, -20.9, -400}, {30.9, 20.9, 99}), 2.1)),
                      moved(without(rounded(box({-30, -20, -240}, {30, 20, 370}), 4.4),
                                    rounded(box({-27.1, -17.1, -400}, {27.1, 17.1, 499}), 1.5)),
                            off)});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " mast.prt 2.6 -o mast.prt",
                          out = seam(weld).out;
        EXPECT_HOLDS(out, "corners stay open: O2 and O3 (");
        EXPECT_FALSE(follow_commands(out).empty()) << out;
        // The way round is split into several welds, so only their sum is compared with the
        // outline of the inner tube.
        double length = 0;
        for (const double one :
             lengths_in(seam("run " + in_tree("app/scripts/information.js") + " mast.prt table").out))
            length += one;
        EXPECT_NEAR(length, 2 * (51.2 + 31.2) + 2 * pi * 4.4, 3); // the ends of three welds keep off each other
        // The same command again, on the file that now holds the welds, must find nothing left to
        // do.
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// A bracket lies on the side of a long bar, which leans to it by a hair.
TEST_F(Program, WeldsAcrossALongBarThatIsAHairAway) {
    // The lean takes the bar away from the bracket with height: the gap grows from about 0.021 to
    // 0.039 over the bracket, and the top of the bar is some 0.3 off.
    part("lap", {moved(box({0, -30.2, -260}, {10.2, 30.2, 920.3}), {}, -0.00035),
                 moved(box({-8.3, -24.3, -24.7}, {0, 201.7, 25.5}), {-0.03, 0, 0})});
    const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " lap.prt 3.6 laps").out;
    const std::vector<double> lengths = lengths_in(out);
    ASSERT_EQ(lengths.size(), 2U) << out;
    // One weld follows the edge of the bar across the bracket, 24.7 + 25.5 = 50.2. The other goes
    // round the end of the bracket on three sides, 54.5 + 50.2 + 54.5 = 159.2, as the two overlap
    // from -24.3 to 30.2.
    EXPECT_NEAR(lengths[0], 50.2, 0.01) << out;
    EXPECT_NEAR(lengths[1], 159.2, 0.01) << out;
}

// It ends flush with the floor. Whichever way it has more play, one groove goes all round it, along the border of its
// slot.
TEST_F(Program, GroovesAllSidesOfATabThatHasPlayInItsSlot) {
    for (const auto& [along, across] :
         {std::pair{0.1, 0.1}, {0.2, 0.1}, {0.1, 0.3}, {0., 0.1}, {0.5, 0.1}, {0.5, 0.}}) {
        SCOPED_TRACE(fmt::format("{} along, {} across", along, across));
        const double half_length = 20.5 + along, half_width = 2.05 + across;
        const BV_ENTITY_t wall = box({-70, -2.05, 4.1}, {70, 2.05, 81});
        // The tab reaches 0.9 into the wall so that they unite, and ends at z = 0, the underside
        // of the floor.
        BV_BODY_boolean_2(wall, {box({-20.5, -2.05, 0}, {20.5, 2.05, 5})}, {BV_unite});
        part("tab", {without(box({-90, -60, 0}, {90, 60, 4.1}),
                             box({-half_length, -half_width, -9}, {half_length, half_width, 9})),
                     wall});
        const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " tab.prt 2.1 -o tab.prt";
        follow_commands(seam(weld).out);
        // The length is the outline of the slot, not of the tab: 4 * (20.6 + 2.15) = 91 with 0.1
        // both ways.
        EXPECT_HOLDS(seam("show tab.prt").out,
                     fmt::format("type GROOVE-V  length {:.6g} mm", 4 * (half_length + half_width)));
        EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    }
}

// They lap over each other, and each bears a wall of its own, so that nobody takes them for alone.
TEST_F(Program, NamesSheetsThatLapWithPlay) {
    using namespace shapes;
    for (const double play : {0.9, 1.2}) {
        // The upper sheet starts at play above the lower one, and they overlap from x = 0 to 49.
        const double top = 2.3 + play;
        part("sheets", {box({0, 0, 0}, {301, 101, 2.3}), box({-151, 0, top}, {49, 101, top + 2.3}),
                        box({200, 0, 2.3}, {202.3, 101, 50}), box({-100, 0, top + 2.3}, {-97.7, 101, 50})});
        const std::string out = seam("run " + in_tree("app/scripts/fillet.js") + " sheets.prt 3").out;
        EXPECT_HOLDS(out, fmt::format("not welded: O2 and O3: they lie {:g} mm apart", play));
        // Two welds of 101 for each wall and no more: a weld across the gap between the sheets
        // would add to the list and fail here.
        EXPECT_EQ(lengths_in(out), (std::vector{101., 101., 101., 101.})) << out;
    }
}
