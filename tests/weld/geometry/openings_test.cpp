// Notches in the border of a sheet, and slits in the line between two.
#include "host/geometry/loft.h"
#include "host/geometry/make_curve.h"
#include "tests/shapes/shapes.h"
#include "weld/geometry/owned.h"
#include "weld/geometry/repair/openings.h"
#include <gtest/gtest.h>

using namespace KYR::Weld;
using namespace shapes;

// Cuts notches and slits of known size into sheets, fills them, and judges the result by the area
// and by the count that the fill returns. polygon() makes a flat sheet from corners in millimetres
// and joins the last corner to the first, so the first must not be repeated. The widths and
// lengths passed to the fills are in metres, while areas are in square millimetres.
static BV_ENTITY_t polygon(const std::vector<std::pair<double, double>>& corners) {
    OwnedList sides;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const auto& [x, y] = corners[i];
        const auto& [u, v] = corners[(i + 1) % corners.size()];
        sides.add(BVP_BCURVE_create_line_segment(at(x, y, 0), at(u, v, 0)));
    }
    return FlatSheet(sides);
}
static double area_of(BV_ENTITY_t sheet) { return area(BV_BODY_ask_faces(sheet)); }

TEST(FillNotches, ClosesWhatIsNarrowerThanAsked) {
    // Two slots of 5 and 10 wide, and a tongue of 5.
    const Owned sheet(polygon({{0, 0},
                               {100, 0},
                               {100, 100},
                               {80, 100},
                               {80, 60},
                               {75, 60},
                               {75, 100},
                               {50, 100},
                               {50, 70},
                               {40, 70},
                               {40, 100},
                               {20, 100},
                               {20, 120},
                               {15, 120},
                               {15, 100},
                               {0, 100}}));
    EXPECT_EQ(FillNotches(sheet, {4e-3, 1e-5}), 0);
    // The square of 10000 loses slots of 5 * 40 and 10 * 30 and gains a tongue of 5 * 20. A width
    // of 4 closes neither slot.
    EXPECT_NEAR(area_of(sheet), 10000 - 200 - 300 + 100, 1e-3);
    EXPECT_EQ(FillNotches(sheet, {6e-3, 1e-5}), 1);
    EXPECT_NEAR(area_of(sheet), 10000 - 300 + 100, 1e-3);
    // The 5 wide slot was closed by the step before, so only the 10 wide one is left to count. The
    // tongue sticks out and stays at any width.
    EXPECT_EQ(FillNotches(sheet, {12e-3, 1e-5}), 1);
    EXPECT_NEAR(area_of(sheet), 10000 + 100, 1e-3);
    EXPECT_EQ(BV_BODY_ask_faces(sheet).size(), 1);
}

TEST(FillNotches, FollowsTheWallOfATube) {
    const Owned wall(tube_wall(25, 80, {}));
    const double whole = area_of(wall);
    // The cutter is 4 wide and opens the wall from z = 50 up to its border at 80, so about 4 * 30
    // = 120 is missing.
    Owned cutter(BV_BODY_create_solid_block(at(25, 0, 50), Z, X, 20 * mm, 4 * mm, 40 * mm));
    BV_BODY_boolean_2(wall, cutter.get(), {.function = BV_subtract});
    ASSERT_LT(area_of(wall), whole - 100);
    EXPECT_EQ(FillNotches(wall, {5e-3, 1e-5}), 1);
    // A flat patch across the slot would be about 0.13 too small, since the arc over 4 is 4.0043
    // long. The limit of 0.01 therefore asks for a patch that is bent like the wall.
    EXPECT_NEAR(area_of(wall), whole, 0.01);
}

TEST(FillSlits, ClosesThoseInWhichTheLineGoesOn) {
    const auto half = [](double side, bool round) { // its inner border bulges by 0.2 over a length of 40
        const Point3 p[] = {at(-20, 0, 0),        at(0, side * 0.2, 0),  at(20, 0, 0),  at(50, 0, 0),
                            at(50, side * 50, 0), at(-50, side * 50, 0), at(-50, 0, 0), at(-20, 0, 0)};
        OwnedList sides;
        if (round) sides.add(CurveThrough({p, 3}));
        // The curve replaces the first two segments, so the lines start from the third point.
        for (int i = round ? 2 : 0; i < 7; ++i) sides.add(BVP_BCURVE_create_line_segment(p[i], p[i + 1]));
        return FlatSheet(sides);
    };
    for (const bool round : {false, true}) {
        SCOPED_TRACE(round);
        const Owned sheet(half(-1, round));
        BV_BODY_sew_bodies(BV_list{sheet, half(1, round)}, 1e-6);
        BV_list seam;
        // Edges with a face on either side are the sewn stretches left and right of the slit, and
        // the borders of the slit have only one.
        for (const BV_ENTITY_t e : BV_BODY_ask_edges(sheet))
            if (BV_EDGE_ask_faces(e).size() == 2) seam.push_back(e);
        ASSERT_EQ(seam.size(), 2);
        EXPECT_EQ(FillSlits(sheet, seam, {30e-3, 1e-5, 2}), 0); // longer than asked
        // The slit of 40 is within the length here, and it is the last number alone that keeps it
        // open.
        EXPECT_EQ(FillSlits(sheet, seam, {50e-3, 1e-5, 0.1}), 0);
        // The two halves leave two triangles of 40 * 0.2 / 2, together 8, or when round two
        // segments of about 2 / 3 * 40 * 0.2, together 32 / 3.
        EXPECT_NEAR(area_of(sheet), 10000 - (round ? 32 / 3. : 8), 1e-3);
        EXPECT_EQ(FillSlits(sheet, seam, {50e-3, 1e-5, 2}), 1);
        EXPECT_NEAR(area_of(sheet), 10000, 1e-3);
    }
}
