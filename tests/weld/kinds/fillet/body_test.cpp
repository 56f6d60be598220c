// Fillet welds between plates, by the volume of their bodies.
#include "commit.h"
#include "host/geometry/make_curve.h"
#include "host/part/occurrence.h"
#include "steel.h"
#include "weld/base/geometry/faults.h"
#include "weld/kinds/fillet/faults.h"

using namespace joint;

namespace {
// ---- what is asked for --------------------------------------------------------------------------------------------

Setting operator+(const Setting& a, const Setting& b) {
    // Both settings are captured by value, and b runs after a, so where the two set the same thing
    // b wins. Neither may be empty, because calling an empty function throws.
    return [=](Builder& builder) { a(builder), b(builder); };
}
// With the toggle on, the first leg's expression carries the throat instead of a leg. Between
// square plates a throat of 5 means legs of 5 times the root of 2, an area of 25, and so 5000
// along the 200 of the tee.
Setting throat(double size) {
    return [=](Builder& b) {
        ANN_GBL_preferences().weldStandard = "ISO";
        b.SetThroatThickToggle(true);
        edit(b.GetFirstLeg(), size);
    };
}
// The sign of the rise only picks the kind of contour; the builder gets the height without its
// sign. A rise of 0 would count as concave, so callers with a flat weld leave this setting out.
Setting contour(double rise) {
    return [=](Builder& b) {
        b.SetContourType(rise > 0 ? Builder::EnumContour::Convex : Builder::EnumContour::Concave);
        edit(b.GetContourHeight(), std::abs(rise));
    };
}
// On an open path start and end are the lengths left free. On a closed one, across chooses the
// other part, through the point where the path closes: round a column of 400, limits of 10 and 10
// leave 380, but across they weld just the 10 on either side of that point.
Setting limits(double start, double end, bool across = false) {
    return [=](Builder& b) {
        edit(b.GetStartDist()->GetExpression(), start);
        edit(b.GetEndDist()->GetExpression(), end);
        b.SetDirectToggle(across);
    };
}
// A row gives one feature for each segment, so whoever measures it has to add up what commit
// returns.
Setting segments(int number, double length) {
    return [=](Builder& b) {
        b.SetToggleCreateSkipWelds(true);
        edit(b.GetNumberOfWelds(), number);
        edit(b.GetSegmentLength(), length);
    };
}
// For plates with a gap between them: their faces are led on until they meet. Some rows with a gap
// of only 0.02 do without it, as that lies within the tolerance.
const Setting extended = [](Builder& b) { b.SetExtendEdges(Builder::EnumExtendEdges::Automatic); };

// ---- joints -------------------------------------------------------------------------------------------------------

using Maker = std::function<Plates()>;
// Makers return a function instead of plates because the table of cases is filled before any test
// has its part. It also lets a test build the same joint anew as often as it needs. The captures
// are copies, so the outline may be a temporary.
Maker round(const Outline& outline, const Vector3& up = {0, 0, 100}, double gap = 0) {
    return [=] { return on_plate(walls(swept(flat(outline, at(150, 0, gap), X, Y), up))); };
}
Maker beside(const Outline& side) {
    return [=] { return on_plate({face_towards(bracket(side), Y)}); };
}
// The rod runs along y right through the web. At x = 120 with radius 25 it takes the foot away
// from 95 to 145, which leaves 145 to 250, or 105, on the side picked at x = 200. At x = 50, z = 3
// with radius 4 it bites 4 into the web's end, and 196 remain.
Maker web_without(double x, double z, double radius) {
    return [=] { return on_plate({face_towards(without(web(), rod(radius, 40, at(x, -20, z), Y)), Y)}); };
}
// The block reaches from 20 below to 20 above the top, so it cuts right through. The root lies at
// y = 4 and a leg of 6 needs the plate up to y = 10: a cut from x = 225 that begins at y = 5 ends
// the weld after 225 - 50 = 175, while the small hole that begins at y = 8 is bridged.
Maker on_plate_without(double x0, double x1, double y0, double y1) {
    return [=] {
        return Plates{{face_towards(without(plate(), block(x0, x1, y0, y1, -20, 20)), Z)}, {face_towards(web(), Y)}};
    };
}
// A larger y brings the tube to the border at y = 100. With y = 72 the toe, 25 + 6 = 31 from the
// axis, has 28 to go, so it stays on the plate for half a turn and twice asin(28 / 31) more.
Maker tube(double y = 0, double gap = 0) {
    return [=] { return on_plate(round_faces(rod(25, 80, at(150, y, gap)), 25)); };
}
// 1100 square, so that a tube of radius 500 or a column 1000 wide still has 50 of plate all round
// for its toe.
BV_list wide_plate() { return {face_towards(block(-550, 550, -550, 550, -10, 0), Z)}; }
Maker wide_tube(double gap) {
    return [=] { return Plates{wide_plate(), round_faces(rod(500, 80, at(0, 0, gap)), 500)}; };
}
// The leg is measured along the faces: 4 up the wall and the remaining 2 up the chamfer, which is
// the root of 2 inwards and as much upwards. That adds the root of 2 to the 12 of a triangle with
// legs 6 and 4.
Plates chamfered_web() { // 4 high below its chamfer
    const BV_ENTITY_t web =
        swept(flat({{-10, 0}, {4, 0}, {4, 4}, {-2, 10}, {-10, 10}}, at(50, 0, 0), Y, Z), {200, 0, 0});
    // The bound of 0.5 takes in both the upright face, whose normal has y = 1, and the chamfer
    // with 0.707.
    return on_plate(faces_where(web, [](auto&, auto& n) { return n.y > 0.5; }));
}
Plates bevelled_column() { // upright up to 4, then 45 degrees inwards on all sides
    const BV_ENTITY_t column = profile(box(100, 60), {0, 0, 40});
    // A large block is laid against each upper edge, its base tilted by 45 degrees and centred on
    // that edge, so that all above the slanted plane goes. The column is changed in place, which
    // is why the result of without is not kept.
    for (const Vector3& side : {X, Y, -X, -Y}) {
        const Point3 edge = at(150 + 50 * side.x, 30 * side.y, 4);
        without(column, BV_BODY_create_solid_block(edge, side + Z, cross(Z, side), 0.5, 0.5, 0.3));
    }
    // The bevels of the long sides meet at 4 + 30 = 34, below the 40 of the profile, so no flat
    // top is left. The bound drops the foot and keeps walls and bevels, whose normals have z = 0
    // and 0.707.
    return on_plate(faces_where(column, [](auto&, auto& n) { return std::abs(n.z) < 0.9; }));
}
// The weld runs along both legs of the bracket on either side and round its two ends: 4 * 100 + 2
// * 8 = 416. Four outer corners add a full turn of the bead's centre, and the two hollow ones
// where deck and bulkhead meet take away twice its distance each.
Plates gusset() { // in the angle between a deck and a bulkhead, welded all round
    const BV_ENTITY_t angle =
        swept(flat({{0, 0}, {200, 0}, {200, -10}, {-10, -10}, {-10, 200}, {0, 200}}, at(0, 50, 0), X, Z), Y * -100);
    // The ends of deck and bulkhead have the same normals as the inner faces, but lie at 200, so
    // the bound of 199 leaves them out. Of the bracket the two faces that stand against the angle
    // are dropped.
    return {faces_where(angle, [](auto& p, auto& n) { return n.x + n.z > 0.9 && std::max(p.x, p.z) < 199; }),
            faces_where(bracket({{0, 0}, {100, 0}, {100, 15}, {15, 100}, {0, 100}}),
                        [](auto&, auto& n) { return n.x + n.z > -0.9; })};
}
Plates crossed_askew() {
    const BV_ENTITY_t upper = BV_BODY_create_solid_block({}, Z, {4, -3, 0}, 0.5, 0.08, 0.01);
    return {BV_BODY_ask_faces(block(-50, 50, -200, 200, -10, 0)), BV_BODY_ask_faces(upper)};
}

// Rows fill the fields in this order, so one that gives only a picked point still has to write out
// setting and error before it. An empty setting leaves the builder as commit made it.
struct Case {
    const char* name;
    Maker plates;
    double volume; // of all segments
    Setting setting = {};
    // Times the volume, so for the 3600 of the tee the default allows 0.0036.
    double error = 1e-6;            // as a share
    // Given in millimetres for the joint as its maker builds it; the test carries it along when
    // the joint is moved.
    std::optional<Point3> picked{}; // on the first plate
};
// GoogleTest prints the parameter of a failing test with this; without it the report would show
// the raw bytes of the struct.
std::ostream& operator<<(std::ostream& o, const Case& c) { return o << c.name; }

// These have to stand before the table, because globals of one file are initialised from top to
// bottom and the rows read them. Area and centre are those of the section: 18 for a flat bead of
// 6, with its centre 2 from either plate.
const Bead flat_bead(6), convex(6, 1), concave(6, -1);
// Volumes are the area times the way of its centre. The tee gives 200 * 18 = 3600 and a tube of
// radius 25 gives 2 pi * 27 * 18. A square outer corner adds a quarter turn at radius 2, which is
// 18 pi, and a hollow one loses 2 * 2 * 18 = 72 to its mitre.
const Case cases[] = {
    {"tee", tee, 3600},
    {"kept_free_at_its_ends", tee, 3060, limits(10, 20)},
    {"convex", tee, 4743.8437, contour(1)},
    {"concave", tee, 2456.1563, contour(-1)},
    {"as_concave_as_the_plates_allow", tee, 200 * Bead(6, -0.99 * 6 * (1 - std::sqrt(0.5))).area, contour(-1.875)},
    {"by_its_throat", tee, 5000, throat(5)},
    {"oblique_plates", [] { return corner(120); }, 50 * 24 * std::sin(120 * degrees), legs(6, 4)},
    {"acute_by_its_throat", [] { return corner(30); }, 100 * 25 * std::tan(15 * degrees), throat(5)},
    {"obtuse_by_its_throat", [] { return corner(150); }, 100 * 25 * std::tan(75 * degrees), throat(5)},
    {"toe_on_the_border", lap, 2500, legs(5, 5)},
    {"toe_on_a_chamfer", chamfered_web, 200 * (12 + std::sqrt(2))},
    {"toes_on_the_bevels_of_a_column",
     bevelled_column, // beside each corner the toe stands still for a little way
     (12 + std::sqrt(2)) * (320 - 8 * std::sqrt(2)) + 8 * (24 * std::sqrt(2) + 4) / 3 +
         4 * 9 * pi*(4 + std::sqrt(2)) / 3,
     {},
     1e-5},
    {"round_a_tube", tube(), 2 * pi * 27 * 18, {}, 1e-4},
    {"round_a_column", column, 400 * 18 + pi * 72},
    {"inside_a_corner", inner_corner, 180 * 18 - 72},

    // Profiles all round. Inner corners are true mitres, whatever the contour.
    {"round_an_I_beam", round(i_beam()), flat_bead.round(i_beam())},
    {"round_a_rolled_I_beam", round(i_beam(12)), convex.round(i_beam(12)), contour(1), 1e-4},
    {"convex_round_an_angle", round(angle_bar()), convex.round(angle_bar()), contour(1), 1e-5},
    {"concave_round_a_channel", round(channel()), concave.round(channel()), contour(-1), 1e-5},
    {"in_a_rounding_as_small_as_the_leg", round(angle_bar(6, 4)), flat_bead.round(angle_bar(6, 4)), {}, 1e-4},
    {"round_a_hollow_section", round(box(100, 60, 10)), flat_bead.round(box(100, 60, 10)), {}, 1e-4},
    {"past_a_step_lower_than_the_leg",
     round({{-50, 0}, {50, 0}, {50, 50}, {0, 50}, {0, 48}, {-50, 48}}),
     300 * 18 + 5 * pi * 18 - 72,
     {},
     1e-4},
    {"round_a_gusset", gusset, convex.area*(416 + (2 * pi - 4) * convex.centre), contour(1), 1e-5},

    // Corners whose toes do not meet by themselves, and some where the weld changes sides. No formula gives the volumes
    // of those that lean: they are what was built when the rows were written.
    {"round_a_leaning_column", leaning_column, 5877.5, {}, 5e-4},
    {"round_a_leaning_angle", round(angle_bar(), {100, 0, 100}), 4454, {}, 3e-3},
    {"round_a_leaning_hollow_section", round(box(100, 60, 10), {20, 10, 100}), 5614, {}, 5e-4},
    {"round_crossed_plates", crossed, 400 * 18 + 72, {}, 1e-5},
    {"round_plates_crossed_askew", crossed_askew, 450 * 18 + 4 * 72, {}, 5e-3},

    // Bent and free forms. The tubes were measured on a fine net of triangles.
    {"on_a_bent_wall", [] { return bent_wall(270); }, 1.5 * pi * 48 * 18, {}, 1e-4},
    {"round_a_tube_at_45_degrees", [] { return leaning_tube(45); }, 3136.13, {}, 1e-4},
    {"round_a_tube_at_60_degrees", [] { return leaning_tube(60); }, 3575.86, {}, 2e-4},
    {"tube_on_tube", [] { return saddle_joint(50); }, 5143.87, {}, 1e-4},
    {"leaning_tube_on_tube", [] { return saddle_joint(30, 45); }, 3502.2, {}, 3e-4},
    {"half_round_a_tube_on_one_of_its_size", [] { return saddle_joint(60); }, 2835, {}, 4e-3}, // up to 81 or 85 degrees
    {"on_a_free_form_panel",
     [] {
         return Plates{BV_BODY_ask_faces(dome()), BV_BODY_ask_faces(web_side(50, 200, -50))};
     },
     199 * 18,
     {},
     0.01},
    {"on_a_rib_along_a_tube",
     [] {
         // The rib begins at z = 50, inside the tube, so that its side really cuts the round face:
         // at y = 4 that lies at the root of 3600 - 16, about 59.87.
         return Plates{round_faces(rod(60, 300, {}, X), 60), {face_towards(block(50, 250, -4, 4, 50, 150), Y)}};
     },
     3514.05,
     {},
     1e-5},

    // Plates that end before the weld would. It keeps one tolerance away from a border that it would only touch.
    {"until_the_web_narrows", beside({{50, 0}, {250, 0}, {200, 60}, {100, 60}}), 190 * 18, {}, 1e-5},
    {"on_a_sniped_bracket", beside({{70, 0}, {250, 0}, {250, 3}, {50, 103}, {50, 20}}), 174 * 18, {}, 1e-5},
    {"up_to_a_scallop", web_without(120, 0, 25), 105 * 18, {}, 1e-6, Point3{200, 10, 0}},
    {"up_to_a_bite_between_root_and_toe", web_without(50, 3, 4), (196 - 0.0254) * 18, {}, 1e-5},
    {"until_the_plate_narrows", on_plate_without(225, 375, 5, 95), 175 * 18, {}, 1e-6, Point3{100, 10, 0}},
    {"on_the_picked_side_of_a_notch",
     on_plate_without(100, 120, 7, 200),
     (130 - 0.0254) * 18,
     {},
     1e-5,
     Point3{200, 10, 0}},
    {"round_a_tube_as_far_as_the_plate_goes", tube(72), (pi + 2 * std::asin(28. / 31)) * 27 * 18, {}, 1e-4},
    {"round_a_column_flush_with_the_border",
     [] {
         // The column ends at y = 100 with the plate, so there is no room on that side. Left are
         // 60 + 100 + 60 = 220 and the two corners between them.
         return Plates{walls(block(100, 200, 40, 100, 0, 50)), top()};
     },
     220 * 18 + 2 * pi * 18},
    {"over_a_hole", on_plate_without(146, 154, 8, 16), 3600},

    // Plates that do not quite meet.
    {"under_a_raised_tube", tube(0, 2), 2 * pi * 27 * 18, extended, 1e-4},
    {"under_a_raised_column", round(box(100, 60), {0, 0, 100}, 1.5), flat_bead.round(box(100, 60)), extended},
    {"all_along_a_web_that_is_a_hair_askew", beside({{50, -0.01}, {250, 0.01}, {250, 100}, {50, 100}}), 3600, {}, 2e-3},
    {"under_a_web_that_touches_with_one_corner", beside({{50, -1e-4}, {250, 0.35}, {250, 100}, {50, 100}}), 3600,
     extended},

    // Within the tolerance the faces of the weld miss each other. The error stays below misfit / leg + 0.1 %.
    {"round_a_wide_tube_a_hair_above", wide_tube(0.02), 2 * pi*(500 + 4. / 3) * 8, legs(4, 4), 0.006},
    {"round_a_wide_tube_a_hair_sunk", wide_tube(-0.02), 2 * pi*(500 + 4. / 3) * 8, legs(4, 4), 0.006},
    {"round_a_wide_column_a_hair_above",
     [] {
         // Raised by 0.02, under a leg of 4: the bound named above comes to 0.02 / 4 + 0.001 =
         // 0.006.
         return Plates{wide_plate(), walls(block(-500, 500, -500, 500, 0.02, 80))};
     },
     Bead(4).round(box(1000, 1000)), legs(4, 4), 0.006},
    {"tube_a_hair_off_its_chord", [] { return saddle_joint(50, 0, 0, 0.02); }, 5143.87, {}, 0.02 / 6 + 0.001},

    // Closed paths in part.
    {"a_quarter_of_a_tube", tube(), pi * 27 * 9, limits(0, 37.5 * pi), 1e-4},
    {"one_corner_of_a_column", column, 20 * 18 + pi * 18, limits(10, 10, true), 1e-5},
    {"from_the_closing_corner_on", column, 10 * 18 + pi * 9, limits(10, 0, true), 1e-5},
    {"from_the_start_of_the_picked_wall", round(box(100, 60)), 80 * 18 + pi * 9,
     Setting([](Builder& b) { b.SetStartVector(true); }) + limits(0, 240), 1e-5, Point3{150, 40, 0}},
    {"cut_through_two_corners", column, 200 * 18 + pi * 36, limits(100, 100)},
    {"segments_round_three_corners", column, 4 * 60 * convex.area + 1.5 * pi* convex.area* convex.centre,
     limits(70, 70) + segments(3, 80) + contour(1), 1e-5},
    {"segments_across_the_closing_point", tube(), 3 * 20 * 27. / 25 * 18, limits(40, 40, true) + segments(3, 20), 1e-4},
};

class FilletBody : public InPart, public testing::WithParamInterface<Case> {};
// The row's name becomes part of the test's name, so it must be unique and made of letters, digits
// and underscores only.
INSTANTIATE_TEST_SUITE_P(Joints, FilletBody, testing::ValuesIn(cases), [](const auto& i) { return i.param.name; });

// The joint is built and welded twice, first as its maker leaves it and then put elsewhere,
// against the same volume. This catches results that depend on the axes or on being near the
// origin.
TEST_P(FilletBody, HasTheVolumeOfItsOutlineWhereverItLies) {
    const Case& c = GetParam();
    for (const bool moved : {false, true}) {
        SCOPED_TRACE(moved ? "turned and far away" : "upright");
        const Plates plates = c.plates();
        // The seed is the volume without its fraction, 4743 for the convex tee, so a row is thrown
        // to the same place in every run and a failure can be repeated.
        const Matrix4 place = moved ? scatter(plates, static_cast<unsigned>(c.volume)) : Matrix4{};
        const auto set = [&](Builder& b) {
            // The matrix works in metres and the picked point is in millimetres, hence the scaling
            // before and after. Without the matrix the point would stay behind when the plates are
            // moved.
            if (c.picked) b.CalculateSeedInformationFromPoint1(apply(place, *c.picked * mm) * (1 / mm));
            // Rows without a setting hold an empty function, which would throw if it were called.
            if (c.setting) c.setting(b);
        };
        double sum = 0;
        for (const KYR::FEATURE_RECORD* segment : commit(plates, set)) {
            // The test stops here for anything but a solid, since the volume below would mean
            // nothing for a sheet or a wire.
            ASSERT_EQ(BV_BODY_ask_type(body_of(segment)), BV_BODY_TYPE::solid);
            // Only the upright joint is checked in this way; for the moved one the left side is
            // true and sound isn't called.
            EXPECT_TRUE(moved || sound(body_of(segment)));
            sum += volume(body_of(segment));
        }
        EXPECT_NEAR(sum, c.volume, c.error * c.volume);
    }
}

class Fillet : public InPart {};

// No formula gives their volumes; leaning by less than 30 degrees takes a few hundredths from those of upright ones.
TEST_F(Fillet, GoesRoundLeaningProfilesWithRoundingsFarSmallerThanTheLeg) {
    // The vector is the way along which the outline is swept, and so gives the lean: the second
    // goes 51.3 aside on 100 up, which is 27.2 degrees.
    const std::tuple<Outline, Vector3, double> profiles[] = {
        {box(100, 60, 2.2), {-30.2, 30, 100}, 4.3},   // a straight toe runs on over a rounding
        {angle_bar(0.5, 2.4), {29.5, -42, 100}, 5.1}, // a toe loses a loop
        {angle_bar(0.346), {34.5, 24.9, 100}, 4.2},   // a piece of a toe is hardly longer than it may be inexact
    };
    for (const auto& [outline, up, leg] : profiles) {
        const BV_ENTITY_t body = body_of(commit(alone(round(outline, up)()), legs(leg, leg)).at(0));
        EXPECT_TRUE(sound(body)) << leg;
        // The formula for the upright profile serves as a yardstick: from 0.90 to 1.00 of it
        // passes. A weld that lost a side or filled a corner twice would fall outside.
        EXPECT_NEAR(volume(body) / Bead(leg).round(outline), 0.95, 0.05) << leg;
    }
}

// Its roundings are much tighter where they meet the plate flatly than they are all in all: there the toes get behind
// them. The flat sides alone hold that much.
TEST_F(Fillet, ClosesRoundABraceThatLeansFlatly) {
    for (const double angle : {20., 25., 33.})
        for (const double leg : {2.3, 3.6, 5.5}) {
            SCOPED_TRACE(testing::Message() << angle << " degrees, leg " << leg);
            // Of each side of 60 the two roundings of 3 leave 54 flat.
            const double slope = std::sin(angle * degrees), flat_side = 54;
            const Vector3 along{std::cos(angle * degrees), 0, slope}, across = cross(Y, along);
            // The outline lies square to the axis and starts 200 back along it, so of the 500 some
            // 300 come out above the plate and the brace pierces it even at 20 degrees.
            const BV_ENTITY_t brace = swept(flat(box(60, 60, 3), Point3{} - along * 0.2, across, Y), along * 500);
            const BV_ENTITY_t body = body_of(commit(alone({wide_plate(), walls(brace)}), legs(leg, leg)).at(0));
            EXPECT_TRUE(sound(body));
            // Two sides meet the plate squarely along 54 / slope each, the other two along 54 at
            // the angle and its supplement, where the section is leg * leg * slope / 2. For 20
            // degrees and a leg of 2.3 that makes about 933.
            EXPECT_GT(volume(body), leg * leg * flat_side * (1 / slope + slope));
        }
}

// The toe on the wall reaches each rounding well before or after the root does.
TEST_F(Fillet, DoesNotCutThroughTheCornersOfALeaningProfile) {
    const std::tuple<Outline, Vector3, double, double> profiles[] = {
        {box(100, 60, 2), {50, 0, 100}, 6, 0},          // a square section would pass through the wall
        {box(100, 60, 4), {15.8, 37.4, 100}, 4.9, 0},   // the pieces of a toe meet a hair beside an edge
        {channel(1.8, 4), {25.5, 3.6, 100}, 5.7, 0},    // a toe that lags is led to a sharp corner
        {i_beam(2.9), {-15.1, 49.1, 100}, 6.8, 0.8},    // convex faces would cross in a hollow
        {channel(3, 1.4), {33.7, 46.7, 100}, 4.6, 0.3}, // faces narrow to a point in the hollow
        {angle_bar(), {23.8, 32.9, 100}, 7.65, 1.38},   // toes are led to a sharp hollow corner, under high faces
    };
    for (const auto& [outline, up, leg, rise] : profiles) {
        // A contour is set only where there is a rise, as contour(0) would ask for a concave weld.
        const Setting sizes = rise > 0 ? legs(leg, leg) + contour(rise) : legs(leg, leg);
        const BV_ENTITY_t body = body_of(commit(alone(round(outline, up)()), sizes).at(0));
        EXPECT_TRUE(sound(body)) << leg;
        EXPECT_NEAR(volume(body) / Bead(leg, rise).round(outline), 0.95, 0.05) << leg;
    }
}

TEST_F(Fillet, GoesAllRoundRoundedProfilesOnBentPlates) {
    const std::tuple<Outline, std::function<BV_ENTITY_t()>, double, double> joints[] = {
        {i_beam(2.1), dome, 2.2, 0}, // the tolerance must not pull the ends of the roundings aside
        {angle_bar(0, 0.95), [] { return rod(239, 600, at(-150, 0, -239), X); }, 2.7, 0.39}, // no toe is straight
    };
    for (const auto& [outline, plate, leg, rise] : joints) {
        // The column starts 60 below the top of the plate and passes through it, so its walls meet
        // the bent face all round without being extended.
        const BV_ENTITY_t column = swept(flat(outline, at(150, 0, -60), X, Y), {0, 0, 200});
        // Leaves out the flat ends of the rod, whose normals lie along x.
        const auto on_top = [](auto&, auto& n) { return std::abs(n.x) < 0.9; };
        const auto welds = commit(alone({faces_where(plate(), on_top), walls(column)}),
                                  rise > 0 ? legs(leg, leg) + contour(rise) : legs(leg, leg));
        // No formula is at hand for these, so the test asks whether the path closes and the body
        // is sound. A weld that gave up at a corner would be open.
        EXPECT_TRUE(FILLWELD_ask_intersection_curves_from_feature(welds.at(0)->ask_tag()).result.closed) << leg;
        EXPECT_TRUE(sound(body_of(welds[0]))) << leg;
    }
}

TEST_F(Fillet, IsTheSameKilometresAway) { // on a bent plate, turned at random
    const auto made = [](const Outline& outline, unsigned turn, const Setting& sizes, const Vector3& away) {
        const BV_ENTITY_t column = swept(flat(outline, at(150, 0, -60), X, Y), {0, 0, 200});
        // Outlines with rounded corners are welded all round, the sharp ones on a single long
        // side. The first corner stands for the whole outline.
        const bool all_round = outline[0].radius > 0;
        const double radius = all_round ? 125.119 : 113;
        const Plates plates{round_faces(rod(radius, 600, at(-150, 0, -radius), X), radius),
                            all_round ? walls(column) : BV_list{face_towards(column, Y)}};
        scatter(plates, turn);
        // One face of each plate is enough to find its body. Both get the same shift after the
        // turn, so the joint itself stays as it was and only its distance from the origin grows.
        for (const BV_ENTITY_t f : {plates.first[0], plates.second[0]})
            BV_BODY_transform(BV_FACE_ask_body(f), BV_TRANSF_create_translation(away));
        return volume(body_of(commit(plates, sizes).at(0)));
    };
    const std::tuple<Outline, unsigned, Setting> welds[] = {
        {box(200, 8), 17, legs(8.6, 10.7)}, // where the plates meet is hard to find
        {box(200, 8), 26, legs(8.6, 10.7)},
        {box(100, 60, 2.68585), 6037, legs(7.56035, 14.82) + contour(-1.28969)}, // seems to be turned inside out
    };
    for (const auto& [outline, turn, sizes] : welds) {
        const double near = made(outline, turn, sizes, {});
        // The shift is in metres, 9 km along x and 4 km back along y. The yardstick is the weld of
        // the same joint with the same turn near the origin, not a formula.
        EXPECT_NEAR(made(outline, turn, sizes, {9000, -4000, 500}), near, 1e-4 * near) << turn;
    }
}

// Its walls are extended to the plate, by less than the tolerance.
TEST_F(Fillet, GoesRoundALeaningProfileAHairAboveItsPlate) {
    const auto made = [](const Outline& outline, double gap) {
        const Plates plates = round(outline, {20, 12, 100}, gap)();
        // The seed is fixed, so the joint with a gap is turned just as the one without, and only
        // the gap can make a difference.
        scatter(plates, 7);
        return volume(body_of(commit(alone(plates), legs(2, 2) + extended).at(0)));
    };
    for (const Outline& outline : {box(100, 60, 1.34), angle_bar(0, 1.7)}) {
        const double exact = made(outline, 0);
        // Half the gap is the misfit over the leg of 2, plus 0.1 %: for a gap of 0.0195 the volume
        // may differ by about 1.1 %.
        for (const double gap : {0.0055, 0.0195}) EXPECT_NEAR(made(outline, gap), exact, (gap / 2 + 1e-3) * exact);
    }
}

TEST_F(Fillet, TwoStretchesRoundALeaningProfileMakeTheWholeWeld) {
    const Maker plates = round(box(100, 60, 2), {50, 0, 100});
    const auto made = [&](const Setting& set) { return volume(body_of(commit(alone(plates()), set).at(0))); };
    const double whole = made({});
    // The same limits with across set weld exactly what the first stretch leaves free, so the two
    // must add up to the closed weld wherever the cuts fall. Both are built on plates of their
    // own.
    for (const double start : {1.5, 30., 97.5})
        EXPECT_NEAR(made(limits(start, 40)) + made(limits(start, 40, true)), whole, 1e-3 * whole) << start;
}

TEST_F(Fillet, TellsWhereItsPlatesHardlyFold) { // by 45 and 30 degrees on one side of the tube
    const auto is_told = [](double lean) {
        return std::ranges::count(commit(leaning_tube(lean)).at(0)->AskDiagnostics(), Fault::thin_throat,
                                  &FREC_diagnostic::code) > 0;
    };
    EXPECT_FALSE(is_told(45));
    EXPECT_TRUE(is_told(60));
}

TEST_F(Fillet, StartsAtAPointOfThePath) { // the path runs from x = 250 down to 50
    Record r = weld(tee(), 6, 6);
    // The point lies 20 from the beginning of the path, which leaves 180 of the 200. The call also
    // writes that distance back into the record, where the last line looks for it.
    r.start_path_ref = ES_create_point({230, 4, 0});
    EXPECT_NEAR(volume(FILLWELD_create_fillet_weld_body(r).body), 180 * 18, 1e-3);
    EXPECT_NEAR(r.start.value, 20, 1e-6);
}

TEST_F(Fillet, EndsSquareToItsPathEvenInALongMitre) {
    // The path is 100 along x and 80 along y, so leaving 50 free at either end lets it reach 50
    // and 30 from the corner. The long mitre must not pull the ends aside.
    const BV_ENTITY_t body = body_of(commit(inner_corner(), limits(50, 50) + contour(1)).at(0));
    const Box3 box = BV_TOPOL_find_box(body);
    EXPECT_NEAR(box.hi.x / mm, 50, 1e-3);
    EXPECT_NEAR(box.hi.y / mm, 30, 1e-3);
    // One face on the floor, two on the walls, two curved ones that meet in the mitre, and the two
    // ends.
    EXPECT_EQ(BV_BODY_ask_faces(body).size(), 7u);
}

TEST_F(Fillet, ThatAlmostClosesIsOpenAndSaysSo) {
    // The gap of 0.001 is far too small to see, but the path no longer counts as closed: the body
    // is built with almost the whole volume and carries a single note.
    const KYR::FEATURE_RECORD* weld = commit(tube()(), limits(0.001, 0)).at(0);
    EXPECT_NEAR(volume(body_of(weld)), 2 * pi * 27 * 18, 3);
    ASSERT_EQ(weld->AskDiagnostics().size(), 1u);
    EXPECT_EQ(weld->AskDiagnostics()[0].code, Fault::ends_very_close);
}

TEST_F(Fillet, RaisedWebIsExtendedToThePlate) {
    const Plates plates = on_plate({face_towards(web(50, 200, 150, 3), Y)});
    Record r = weld(plates, 6, 6);
    auto& edges = *KYR::SC_sectionFactory::object(part);
    // The wall begins 3 above the plate. Its lower edge has its middle at z = 0.003, in metres,
    // and those of the others lie higher, so just this edge is named as the one to extend.
    for (const BV_ENTITY_t e : BV_FACE_ask_edges(plates.second[0]))
        if (BVP_EDGE_get_mid_point(e).z < 0.004) edges.AddRule(SC_edge_rule(std::array{pxlook(e)}));
    r.face_set2.section = edges.ask_tag();
    EXPECT_NEAR(volume(FILLWELD_create_fillet_weld_body(r).body), 3600, 1e-3);
    r.extension_method = FILLWELD_extension::by_value;
    // An extension by 2 can't bridge the gap of 3, so the plates don't meet and the call must
    // refuse.
    r.extension.value = 2;
    EXPECT_THROW(FILLWELD_create_fillet_weld_body(r), KYR::Error::Exception);
}

TEST_F(Fillet, ACurledWallThatIsExtendedThroughItselfIsRefused) {
    // The last points run back from y = 22 to y = 10 on the way up, towards the upright part of
    // the same wall. Led on by 20 from there, the sheet passes through itself.
    const Point3 curl[] = {{150, 0, 100}, {150, 0, 60},  {150, 2, 25}, {150, 14, 10},
                           {150, 28, 22}, {150, 22, 38}, {150, 10, 42}};
    const BV_ENTITY_t profile = pxcutc(DIE_PUNCH__create_spline(curl));
    const BV_list wall = BV_BODY_ask_faces(swept(BV_CURVE_make_wire_body(BV_list{profile}), {100, 0, 0}));
    Record r = weld(on_plate(wall), 3, 3);
    auto& edges = *KYR::SC_sectionFactory::object(part);
    for (const BV_ENTITY_t e : BV_FACE_ask_edges(wall[0]))
        if (distance(BVP_EDGE_get_mid_point(e), at(200, 10, 42)) < 1e-6)
            edges.AddRule(SC_edge_rule(std::array{pxlook(e)}));
    r.face_set2.section = edges.ask_tag();
    r.extension_method = FILLWELD_extension::by_value;
    r.extension.value = 20;
    try {
        // The line after this is reached only if nothing was thrown, and fails the test; the code
        // of the error tells this refusal from others.
        FILLWELD_create_fillet_weld_body(r);
        FAIL();
    } catch (const KYR::Error::Exception& e) { EXPECT_EQ(e.askCode(), Fault::extension_failed) << e.what(); }
}

TEST_F(Fillet, PathRunsTheSameWayWhateverTheEdgesDo) {
    for (const bool forward : {true, false}) {
        Record r = weld(tee(), 6, 4);
        r.start_vector_flag = forward;
        // The picked point also sets where the section is shown: its legs start from the root at x
        // = 100, 6 out on the plate to y = 10 and 4 up the web.
        r.face_set1.seed_point = {100, 8, 0};
        const auto [code, path] = FILLWELD_create_fillet_weld_under_mark(r);
        ASSERT_EQ(code, 0);
        EXPECT_NEAR(path.path_length, 200, 1e-9);
        EXPECT_FALSE(path.closed);
        ASSERT_EQ(path.curves.size(), 1u);
        EXPECT_NEAR(SWEEP_ask_ky_endpoints(path.curves[0]).start.x, forward ? 250 : 50, 1e-6);
        const CurveEnds first = SWEEP_ask_ky_endpoints(path.section_legs[0]),
                        second = SWEEP_ask_ky_endpoints(path.section_legs[1]);
        EXPECT_LT(distance(first.start, {100, 4, 0}) + distance(first.end, {100, 10, 0}), 1e-6);
        EXPECT_LT(distance(second.end, {100, 4, 4}), 1e-6);
    }
}

// Their normals hardly differ at the root, which says little about where the weld starts.
TEST_F(Fillet, PathBetweenNearlyFlushPlatesRunsAsBetweenSquareOnes) {
    for (const double angle : {90., 178.5}) {
        Record r = weld(corner(angle), 6, 6);
        r.face_set1.seed_point = {50, 10, 0};
        // Ten from the root on the second plate, whichever way that leans: at 178.5 degrees it is
        // y = -9.997, z = 0.262, almost in the plane of the first.
        r.face_set2.seed_point = {50, 10 * std::cos(angle * degrees), 10 * std::sin(angle * degrees)};
        const auto [code, path] = FILLWELD_create_fillet_weld_under_mark(r);
        ASSERT_EQ(code, 0);
        EXPECT_NEAR(SWEEP_ask_ky_endpoints(path.curves.at(0)).start.x, 100, 1e-6) << angle;
    }
}

// The web comes 100 along x and 5 up from where its own part has it.
TEST_F(Fillet, JoinsPlatesOfTwoComponents) {
    const auto component = [](const char* name, BV_ENTITY_t face) {
        // The process id in the name keeps test runs at the same time from writing to one file.
        const auto file = std::filesystem::temp_directory_path() / (name + std::to_string(getpid()) + ".prt");
        const tag_t own = PART_create(file, 0);
        KYR::BREF::create(own, BV_FACE_ask_body(face));
        const tag_t picked = pxlook(face);
        PART_save(own);
        return std::pair{file, picked};
    };
    const auto [plate_file, top] = component("plate_", face_towards(plate(), Z));
    // Built from x = 0 and z = -5, the web comes to x = 80 and z = 0 by the shift of its
    // component. The lower corner of the weld at (80, 4, 0) shows that the shift was taken into
    // account.
    const auto [web_file, side] = component("web_", face_towards(web(0, 200, 150, -5), Y));
    OCC_add_component(part, plate_file, {}, "PLATE", OCC_ordinary);
    OCC_add_component(part, web_file, get_translation_matrix(80, 0, 5), "WEB", OCC_ordinary);
    Record r;
    r.face_set1.leg = r.face_set2.leg = value(6);
    for (const auto& [set, face] : {std::pair{&r.face_set1, top}, {&r.face_set2, side}}) {
        // The faces picked belong to the components' own parts. The weld needs them as they appear
        // in the assembly, and each part is added just once, so the first occurrence is the right
        // one.
        const tag_t shown = OCC_ask_occurrences_of_entity(face).at(0);
        set->collector = KYR::SC_collectorFactory::from_rules(part, {SC_face_rule({&shown, 1})})->ask_tag();
    }
    const BV_ENTITY_t body = FILLWELD_create_fillet_weld_body(r).body;
    EXPECT_NEAR(volume(body), 3600, 1e-3);
    EXPECT_LT(distance(BV_TOPOL_find_box(body).lo, at(80, 4, 0)), 1e-5);
}

class InchFillet : public InPart {
  protected:
    InchFillet() : InPart(1) {}
};
TEST_F(InchFillet, SizesAreInUnitsOfThePart) {
    // Sizes of 6 and 10 mm are given in inches, while the volume is still measured in cubic
    // millimetres: 190 * 18.
    Record r = weld(tee(), 6 / 25.4, 6 / 25.4);
    r.start.value = 10 / 25.4;
    EXPECT_NEAR(volume(FILLWELD_create_fillet_weld_body(r).body), 190 * 18, 1e-3);
    // A throat of 6 / sqrt(2) means legs of 6, so with a rise of 1 this must match the convex bead
    // of the metric cases. Throat, contour and extension over the gap of 1 have to be read in the
    // part's unit alike.
    const auto welds = commit(alone(round(angle_bar(), {0, 0, 100}, 1)()),
                              throat(6 / std::sqrt(2) / 25.4) + contour(1 / 25.4) + extended);
    EXPECT_NEAR(volume(body_of(welds.at(0))), convex.round(angle_bar()), 0.1);
}
} // namespace
