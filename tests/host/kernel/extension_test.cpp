// Sheets that grow at their boundary.
#include "tests/shapes/shapes.h"
#include <gtest/gtest.h>
#include <numbers>

using namespace shapes;
using std::numbers::pi;

// Predicates see places in metres, whereas at() takes millimetres. at_x0 and at_bottom have no
// lower bound, so places at negative x or z pass as well.
static auto anywhere = [](const Point3&) { return true; };
static auto at_x0 = [](const Point3& p) { return p.x < 1e-6; };
static auto at_bottom = [](const Point3& p) { return p.z < 1e-6; };

// Growth has to follow the surface, so areas are reckoned on the unrolled shape. Half a tube of
// radius 25 and height 80, grown all round, becomes 80 + 2 * 5 high and pi * 25 + 2 * 5 wide.
TEST(Extension, EachFaceGrowsOnItsOwnSurface) {
    struct Case {
        const char* name;
        std::function<BV_ENTITY_t()> make;
        std::function<bool(const Point3&)> where;
        double area; // mm², 5 mm on
        std::size_t edges;
    };
    const auto disc = [] { return sheet_towards(rod(30, 10), Z); };
    const auto half_pipe = [] {
        const BV_ENTITY_t tube = tube_wall(25, 80, at(0, 0, 0));
        // The block reaches from y = 0 to y = 200, so the half of the tube with positive y stays.
        BV_BODY_boolean_2(tube, BV_BODY_create_solid_block(at(0, 100, -10), Z, X, 0.2, 0.2, 0.1), {BV_intersect});
        return tube;
    };
    const auto turned_tube = [] { // whose surface begins on its far side
        const BV_ENTITY_t circle = BV_CURVE_trim(BV_CIRCLE_create(at(0, 0, 0), Z, X, 0.025), {pi, 3 * pi});
        return swept(BV_CURVE_make_wire_body(BV_list{circle}), {0, 0, 80});
    };
    const auto oblique_tube = [] { // cut at one end, extended at the other
        const BV_ENTITY_t tube = tube_wall(25, 80, at(0, 0, 0));
        // The plane crosses the axis at z = 50. Its tilt adds on one side what it takes on the
        // other, so the wall counts as 50 high, and as 55 once the bottom has grown.
        const BV_ENTITY_t cut = BV_BODY_create_sheet_rectangle(at(0, 0, 50), {0.3, 0, 1}, Y, 0.2, 0.2);
        BV_FACE_boolean_2(BV_BODY_ask_faces(tube), BV_BODY_ask_faces(cut), {BV_subtract, BV_side::behind});
        return tube;
    };
    const auto slotted = [] { // 41 wide and 73 deep
        const BV_ENTITY_t solid = plate();
        // The block spans x from 120 to 161 and y from 27 to 127. The plate ends at y = 100, which
        // leaves a slot 73 deep.
        BV_BODY_boolean_2(solid, BV_BODY_create_solid_block(at(140.5, 77, -20), Z, X, 0.041, 0.1, 0.04), {BV_subtract});
        return sheet_towards(solid, Z);
    };
    // The side at 140.5 - 20.5 = 120 mm. Growing there leads into the slot, which narrows from 41
    // to 36.
    const auto beside_slot = [](const Point3& p) { return std::abs(p.x - 0.12) < 1e-6; };
    for (const Case& c : {Case{"one side of a plate", plate_top, at_x0, 305 * 200, 4},
                          Case{"one side of a slot", slotted, beside_slot, 300 * 200 - 36 * 73, 8},
                          Case{"all sides of a plate", plate_top, anywhere, 310 * 210, 4},
                          Case{"a disc", disc, anywhere, pi * 35 * 35, 1},
                          Case{"the end of a tube", [] { return tube_wall(); }, at_bottom, 2 * pi * 25 * 85, 2},
                          Case{"the end of a turned tube", turned_tube, at_bottom, 2 * pi * 25 * 85, 2},
                          Case{"half a tube", half_pipe, anywhere, 90 * (pi * 25 + 10), 4},
                          Case{"an obliquely cut tube", oblique_tube, at_bottom, 2 * pi * 25 * 55, 2},
                          Case{"a bent sheet at one end", bent_sheet, at_x0, 205 * 160, 7},
                          Case{"a bent sheet all round", bent_sheet, anywhere, 210 * 170, 7}}) {
        SCOPED_TRACE(c.name);
        const BV_ENTITY_t sheet = c.make();
        const BV_list faces = BV_BODY_ask_faces(sheet), edges = edges_where(sheet, c.where);
        BV_BODY_extend(edges, 0.005);
        // The faces were listed before the growth: the old ones must have become larger, with no
        // strip added beside them.
        EXPECT_EQ(BV_BODY_ask_faces(sheet), faces);
        for (const BV_ENTITY_t e : edges) EXPECT_TRUE(BV_ENTITY_is(e)); // the new border has the old numbers
        EXPECT_EQ(BV_BODY_ask_edges(sheet).size(), c.edges);
        EXPECT_TRUE(sound(sheet));
        EXPECT_NEAR(area(sheet), c.area, 1e-3);
    }
}

TEST(Extension, TheRimOfAHoleInAPipeGrowsEvenly) {
    const BV_ENTITY_t wall = tube_wall(70, 400, at(-100, 0, 0), X);
    // Starting at the axis and reaching 100 mm upwards, the cylinder pierces the upper wall alone
    // and leaves one rim.
    BV_BODY_boolean_2(wall, BV_BODY_create_solid_cyl({}, Z, X, 0.0303, 0.1), {BV_subtract});
    const auto rim = [&] { return edges_where(wall, [](const Point3& p) { return std::abs(p.x) < 0.031; }).at(0); };
    // Fetched before the growth as the line to measure from, because the edge lies elsewhere
    // afterwards.
    const BV_ENTITY_t before = BVP_EDGE_ask_curve(rim());
    BV_BODY_extend(BV_list{rim()}, 0.0003);
    const BV_interval t = BV_CURVE_ask_interval(rim());
    // The rim is closed, so its last parameter would repeat the first place; i / 200 stops short
    // of it.
    for (int i = 0; i < 200; ++i) {
        const Point3 p = BVP_EDGE_eval_with_tangent(rim(), std::lerp(t.low, t.high, i / 200.)).point;
        EXPECT_NEAR(BV_range(p, before).distance, 0.0003, 1e-6) << i;
    }
}

// The rounding is free-form, since the walls lean along it. Far from the origin its sides have to stay one edge, too.
TEST(Extension, StraightSidesOfLeaningRoundedWallsStayWhole) {
    const BV_ENTITY_t circle = BV_CIRCLE_create(at(2, 2, 0), Z, X, 0.002);
    // The three pieces must join end to end: down to (0, 2), round to (2, 0), then on along x.
    const BV_list profile{BVP_BCURVE_create_line_segment(at(0, 60, 0), at(0, 2, 0)),
                          BV_CURVE_trim(circle, {pi, 1.5 * pi}),
                          BVP_BCURVE_create_line_segment(at(2, 0, 0), at(100, 0, 0))};
    const BV_ENTITY_t walls = swept(BV_CURVE_make_wire_body(profile), {20, 12, 100});
    // Picked before the move, since at_bottom tells nothing once the walls are turned.
    const BV_list bottom = edges_where(walls, at_bottom);
    ASSERT_EQ(bottom.size(), 3u);
    // Both have length 1 and stand square to each other, so the move keeps sizes and angles.
    const Vector3 x{0.6, 0.64, 0.48}, y{-0.8, 0.48, 0.36};
    BV_BODY_transform(walls, BV_TRANSF_create(MTX4_csys_to_csys({}, X, Y, {-27.6, 36.4, -31.9}, x, y)));
    BV_BODY_extend(bottom, 1e-4);
    // Three four-sided faces in a row share two edges: 3 * 4 - 2 = 10. A side broken in two would
    // add to that.
    EXPECT_EQ(BV_BODY_ask_edges(walls).size(), 10u);
    EXPECT_TRUE(sound(walls));
}

TEST(Extension, FreeFormPanelsGoOnSmoothly) {
    for (const auto make_panel : {dome, saddle}) {
        const BV_ENTITY_t sheet = make_panel(), face = BV_BODY_ask_faces(sheet)[0];
        const double before = area(sheet);
        const BV_list edges = edges_where(sheet, at_x0);
        ASSERT_EQ(edges.size(), 1u);
        const double length = BVP_EDGE_GetLength(edges[0]) / mm;
        BV_BODY_extend(edges, 0.005);
        EXPECT_EQ(BV_BODY_ask_faces(sheet), BV_list{face});
        EXPECT_TRUE(sound(sheet));
        EXPECT_NEAR(area(sheet) - before, 5 * length, 0.02 * 5 * length); // the panel narrows or widens a little
    }
}

TEST(Extension, WhatWasAddedCanBeCutOffAgain) {
    const auto half_tube = [] { // of two faces that meet at the seam of their cylinder
        const BV_ENTITY_t tube = tube_wall(100, 300, at(0, 0, -100), X);
        // What lies above z = -50 stays. The axis is at -100 and the radius 100, so that is 120
        // degrees of the round.
        BV_BODY_boolean_2(tube, BV_BODY_create_solid_block(at(150, 0, -50), Z, X, 0.4, 0.4, 0.2), {BV_intersect});
        return tube;
    };
    for (const auto& make : std::initializer_list<std::function<BV_ENTITY_t()>>{half_tube, dome, saddle, bent_sheet}) {
        const BV_ENTITY_t sheet = make();
        const Point3 p = at(150, 0, 0);
        const Vector3 normal{1, 0.6, 0.2};
        // Run twice with the same plane: first to make a border, then to take off what grew beyond
        // it.
        const auto cut = [&] {
            const BV_ENTITY_t plane = BV_BODY_create_sheet_rectangle(p, normal, cross(normal, Z), 1, 1);
            EXPECT_EQ(BV_BODY_boolean_2(sheet, plane, {BV_subtract, 1e-7, BV_side::behind}).status, BV_boolean_done);
        };
        cut();
        const double before = area(sheet);
        // The new border is found by its distance from the plane, magnified about 1.18 times
        // because the normal is longer than 1.
        const BV_list edges = edges_where(sheet, [&](const Point3& q) { return std::abs(dot(q - p, normal)) < 1e-6; });
        BV_BODY_extend(edges, 0.005);
        EXPECT_TRUE(sound(sheet));
        // Growing by 5 mm along a border of more than 100 mm adds at least 500 mm².
        EXPECT_GT(area(sheet), before + 500);
        cut();
        EXPECT_NEAR(area(sheet), before, 0.05);
    }
}

TEST(Extension, TellsHowFarSheetsAreApart) {
    for (const double degrees : {90., 60.}) {
        const double a = degrees * pi / 180;
        // A plate that ends 3 mm, and one 5 mm, before the line where their planes meet.
        const BV_ENTITY_t flat = BV_BODY_create_sheet_rectangle(at(0, 53, 0), Z, X, 0.1, 0.1);
        // Points up the slope, at the given angle to the flat plate. Both planes contain the x
        // axis, which is their corner.
        const Vector3 up{0, std::cos(a), std::sin(a)};
        const BV_ENTITY_t slope = BV_BODY_create_sheet_rectangle(Point3{} + up * 0.055, cross(X, up), X, 0.1, 0.1);
        // The near edges lie at 3 and 5 mm, so bounds of 3.1 and 5.1 mm take in nothing else.
        const BV_list edge1 = edges_where(flat, [](const Point3& p) { return p.y < 0.0031; });
        const BV_list edge2 = edges_where(slope, [&](const Point3& p) { return dot(p - Point3{}, up) < 0.0051; });
        const auto [d1, d2] = BVP_CalcExtensionDistToMakeCorner_2(edge1, edge2);
        // Distances are counted within each plate, so the angle between them does not enter.
        EXPECT_NEAR(d1, 0.003, 1e-7);
        EXPECT_NEAR(d2, 0.005, 1e-7);
        // To the plate itself it is farther, since that ends before the corner: they never meet.
        EXPECT_LT(BVP_CalcExtensionDistToTarget_2(edge2, BV_BODY_ask_faces(flat)), 0);
        BV_BODY_extend(edge1, 0.003);
        // Now that the flat plate reaches the corner, the slope meets it after its own 5 mm.
        EXPECT_NEAR(BVP_CalcExtensionDistToTarget_2(edge2, BV_BODY_ask_faces(flat)), 0.005, 1e-7);
    }
}
