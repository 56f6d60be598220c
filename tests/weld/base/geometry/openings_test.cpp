// Notches, holes and slits of flat, bent, round and free-form sheets.
#include "host/geometry/loft.h"
#include "host/geometry/make_curve.h"
#include "tests/weld/base/geometry/in_part.h"
#include "tests/weld/base/geometry/leftovers.h"
#include "weld/base/geometry/owned.h"
#include "weld/base/geometry/repair/openings.h"
#include "weld/entry/exports/geometry.h"

using namespace KYR::Weld;
using namespace shapes;
using Openings = InPart;

namespace {
using Outline = std::vector<Point2>;
// Cuts notches, holes and slits into sheets and checks what the repairs bring back. The tables of
// cuts feed expect_restored(), which measures the whole sheet, cuts it, runs the repair and
// compares area, borders, faces and kernel leftovers. Cases in which little or nothing may be
// filled compare the area gained instead. Repairs change the sheet in place, so every row builds
// its own. Shapes and areas are in millimetres, while the kernel-side repairs take lengths in
// metres, hence the factors of mm.
constexpr double tol = 2.54e-5;

// The last corner is joined to the first, so the first must not be repeated at the end: that would
// make a side without length.
BV_ENTITY_t polygon(const Outline& corners, double z = 0) {
    OwnedList sides;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Point2 &a = corners[i], &b = corners[(i + 1) % corners.size()];
        sides.add(BVP_BCURVE_create_line_segment(at(a.x, a.y, z), at(b.x, b.y, z)));
    }
    return FlatSheet(sides);
}
// The outline comes down to (0, 0) and then takes these corners on its way back to (100, 0), so
// they are to be given from left to right. Without any, it is the plain square.
BV_ENTITY_t square_with(const Outline& bottom) { // 100 by 100, with these corners in its border y = 0
    Outline all{{100, 0}, {100, 100}, {0, 100}, {0, 0}};
    all.insert(all.end(), bottom.begin(), bottom.end());
    return polygon(all);
}
BV_ENTITY_t flat() { return square_with({}); }
BV_ENTITY_t two_faces() { // they meet at x = 50
    const BV_ENTITY_t sheet = flat();
    BV_BODY_imprint_plane(sheet, Owned(BV_PLANE_create(at(50, 0, 0), X, Y)), {});
    return sheet;
}
BV_ENTITY_t tube() { return tube_wall(25, 80, {}); } // its seam lies towards x
BV_ENTITY_t rounded_angle() {                        // like bent_sheet(), with a bend of radius 4
    const BV_ENTITY_t block = BV_BODY_create_solid_block(at(100, 50, 0), Z, X, 0.2, 0.1, 0.06);
    // Both faces are looked up before the blend, which replaces the edge they share. Bottom, bend
    // and back are then taken off the block as one sheet.
    const BV_ENTITY_t bottom = face_towards(block, -Z), back = face_towards(block, -Y);
    const BV_ENTITY_t bend = BV_BODY_fix_blends(BVP_FACE_ask_common_edges(bottom, back), 4 * mm).faces.at(0);
    return BV_FACE_make_sheet_body({bottom, bend, back});
}
BV_ENTITY_t drill(double radius, double x, double y) { return rod(radius, 200, at(x, y, -100)); }
// Cuts the given sheet itself and hands it back, so that calls can be nested.
BV_ENTITY_t without(BV_ENTITY_t sheet, BV_ENTITY_t solid) {
    BV_BODY_boolean_2(sheet, solid, {.function = BV_subtract});
    return sheet;
}

struct Cut {
    const char* name;
    BV_ENTITY_t sheet, tool;
    // Width of the mouth in millimetres, from which the limits for the notch repair are made. It
    // stays 0 where the limit is given directly.
    double width = 0;
    // How far the restored area may be off, in square millimetres.
    double accuracy = 1e-3;
    // So many faces more than the uncut sheet may remain; the notch in the seam of the tube is
    // granted one.
    std::size_t more_faces = 0;
};
// Cuts the sheet, and expects the repair to bring back what it was.
template <class Repair> void expect_restored(const Cut& c, const Repair& repair) {
    SCOPED_TRACE(c.name);
    const double whole = area_of(c.sheet);
    const std::size_t borders = BV_BODY_find_laminar_edges(c.sheet).size(), faces = BV_BODY_ask_faces(c.sheet).size();
    // The cut must take away more than 5 mm², or a tool that misses the sheet would pass as a
    // perfect repair.
    ASSERT_LT(area_of(without(c.sheet, c.tool)), whole - 5);
    // Made after the cut, so that only what the repair leaves behind is counted.
    const Leftovers left;
    EXPECT_EQ(repair(), 1);
    EXPECT_NEAR(area_of(c.sheet), whole, c.accuracy);
    EXPECT_EQ(BV_BODY_find_laminar_edges(c.sheet).size(), borders);
    EXPECT_LE(BV_BODY_ask_faces(c.sheet).size(), faces + c.more_faces);
    EXPECT_TRUE(sound(c.sheet));
    EXPECT_EQ(left.count(), 0);
}
} // namespace

TEST_F(Openings, NotchesAreClosedAsIfNeverCutUnlessTooWide) {
    // The triangle is 12 wide at its base and 18 high. At y, 6 above the base, it is 12 · 12 / 18
    // = 8 wide, just within the 8.1 allowed below.
    const auto wedge = [](double x, double y) {
        return swept(polygon({{x - 6, y - 6}, {x + 6, y - 6}, {x, y + 12}}, -50), {0, 0, 100});
    };
    // The width is the straight way across the mouth, not the way along the sheet: in the fold the
    // cut reaches 5 up both sides, which gives 5·√2 = 7.07, and in the rounded bend 7·√2 = 9.9. A
    // scallop is as wide as its drill, 2 · 6 = 12.
    const Cut cuts[] = {
        {"slot", flat(), box({40, -1, -1}, {48, 30, 1}), 8},
        {"shallow slot", flat(), box({40, -1, -1}, {48, 1, 1}), 8},
        {"scallop", flat(), drill(6, 50, 0), 12},
        {"across two faces", two_faces(), drill(6, 52, 0), 12},
        {"in a fold", bent_sheet(), box({-1, -1, -1}, {20, 5, 5}), 7.07},
        {"in a rounded bend", rounded_angle(), box({-1, -1, -1}, {20, 7, 7}), 9.9},
        {"through a fold", bent_sheet(), box({90, -1, -1}, {98, 10, 70}), 8},
        {"in a tube", tube(), box({-4, 10, -1}, {4, 30, 20}), 8},
        {"in the seam of a tube", tube(), box({10, -4, 60}, {30, 4, 90}), 8, 1e-3, 1},
        {"scallop in a tube", tube(), rod(5, 30, {}, Y), 10, 0.01},
        {"slot in a dome", dome(), box({140, -110, -50}, {150, -80, 50}), 10, 0.01},
        {"scallop in a saddle", saddle(), drill(6, 300, 30), 12, 0.5}, // the mouth does not bend as the border did
    };
    for (const Cut& c : cuts)
        expect_restored(c, [&] {
            // The limit below the width must leave the cut alone, so that the second call meets
            // the same notch. For a width of 8 the limits are 7.2 and 12.
            EXPECT_EQ(FillNotches(c.sheet, {0.9 * c.width * mm, tol}), 0);
            return FillNotches(c.sheet, {1.5 * c.width * mm, tol});
        });
    for (const Cut& c : {Cut{"V", flat(), wedge(50, 0)}, Cut{"V in a dome", dome(), wedge(150, -100), 0, 0.01}})
        expect_restored(c, [&] { return FillNotches(c.sheet, {8.1 * mm, tol}); });
}

TEST_F(Openings, OnlyWhatTurnsBackIsANotch) {
    // Where a ball of 10 is stuck in a V of 60°, this is 10·cos 30° wide. The ball keeps the tolerance from its own
    // wall.
    const double tip = std::pow(10 * std::cos(30 * degrees), 2) * std::sqrt(3) / 4, deep = 20 * std::sqrt(3);
    // The gain is the area filled, in mm². The comb has two slots of 3 by 9, so 54. The chamfered
    // mouth gives 4 · 20 plus two triangles of 2, so 84. The slot into the corner is 4·√2 by
    // 10·√2, so 80: it is closed by the straight line from (4, 0) to (0, 4), and the corner of 8
    // beyond is not brought back. The slot in the hole goes 10 past its border and is 4 wide, so
    // 40.
    const struct {
        const char* name;
        BV_ENTITY_t sheet;
        int notches;
        double gain;
        NotchOptions options{};
    } cases[] = {
        {"tongue", square_with({{40, 0}, {40, -2}, {43, -2}, {43, 0}}), 0, 0},
        {"step", without(flat(), box({-1, -1, -1}, {5, 5, 1})), 0, 0},
        {"blunt V", square_with({{46, 0}, {50, 3}, {54, 0}}), 0, 0},
        {"keyhole", without(without(flat(), drill(20, 50, 30)), box({48, -1, -1}, {52, 20, 1})), 0, 0},
        {"wide V: its tip", square_with({{30, 0}, {50, deep}, {70, 0}}), 1, tip},
        {"wide V: whole edges", square_with({{30, 0}, {50, deep}, {70, 0}}), 1, 20 * deep, {.whole_edges = true}},
        {"comb", square_with({{40, 0}, {40, 9}, {43, 9}, {43, 0}, {45, 0}, {45, 9}, {48, 9}, {48, 0}}), 2, 54},
        {"shallow slot that leans", square_with({{40, 0}, {40.2, 1}, {48.2, 1}, {48, 0}}), 1, 8},
        {"leans the other way", square_with({{40, 0}, {39.8, 1}, {47.8, 1}, {48, 0}}), 1, 8},
        {"chamfered mouth", square_with({{41, 0}, {43, 2}, {43, 20}, {47, 20}, {47, 2}, {49, 0}}), 1, 84},
        {"into a corner", polygon({{4, 0}, {100, 0}, {100, 100}, {0, 100}, {0, 4}, {10, 14}, {14, 10}}), 1, 80},
        {"in a hole", without(without(flat(), box({30, 30, -1}, {70, 70, 1})), box({48, 60, -1}, {52, 80, 1})), 0, 0},
        {"in a hole, asked for",
         without(without(flat(), box({30, 30, -1}, {70, 70, 1})), box({48, 60, -1}, {52, 80, 1})),
         1,
         40,
         {.in_holes = true}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const double before = area_of(c.sheet);
        EXPECT_EQ(FillNotches(c.sheet, {10 * mm, 1e-7}, c.options), c.notches);
        EXPECT_NEAR(area_of(c.sheet) - before, c.gain, 2e-3);
        EXPECT_EQ(BV_BODY_ask_faces(c.sheet).size(), 1u);
    }
}

TEST_F(Openings, ASpannedPatchEndsAtACurveThatLeavesTheSheetSmoothly) {
    const BV_ENTITY_t wall = tube();
    const double whole = area_of(wall);
    without(wall, rod(5, 30, {}, Y));
    // Both calls return 0, so the number of faces tells whether a patch was made. It stays a face
    // of its own beside the wall.
    EXPECT_EQ(Utils::PatchSheetBodyOpenings(0, false, 12, 12, wall), 0); // no room above the tolerance
    EXPECT_EQ(BV_BODY_ask_faces(wall).size(), 1u);
    // This entry takes its tolerance in millimetres, so the length in metres is divided by mm.
    EXPECT_EQ(Utils::PatchSheetBodyOpenings(0, false, 12, fine / mm, wall), 0);
    EXPECT_EQ(BV_BODY_ask_faces(wall).size(), 2u);
    EXPECT_NEAR(area_of(wall), whole, 0.2);
    // The scallop is 10 wide on a radius of 25, so a straight line across would lie 25 - √(25² -
    // 5²) ≈ 0.5 below the wall.
    EXPECT_LT(BV_range(wall, at(0, 25, 0)).distance, 0.01 * mm); // a straight line would be 0.5 off
}

TEST_F(Openings, HolesAreRemovedButNotTheEndsOfATube) {
    // Splitting at y = 0 puts a joint opposite the seam, and the rod towards -x goes through it.
    const BV_ENTITY_t halves = tube_wall(25, 80, {});
    BV_BODY_imprint_plane(halves, Owned(BV_PLANE_create({}, Y, X)), {});
    const Cut cuts[] = {
        {"flat", flat(), drill(30, 50, 50)},
        {"across two faces", two_faces(), drill(6, 52, 50)},
        {"in a fold", bent_sheet(), box({90, -1, -1}, {110, 5, 8})},
        {"in a rounded bend", rounded_angle(), box({90, -1, -1}, {110, 9, 8})},
        {"tube", tube(), rod(8, 30, at(0, 0, 40), Y)},
        {"in the seam of a tube", tube(), rod(8, 30, at(0, 0, 40), X), 0, 0.01},
        {"tube of two halves", halves, rod(8, 30, at(0, 0, 40), -X), 0, 0.01},
        {"dome", dome(), drill(20, 100, 10)},
    };
    // One hole is to be reported. The count of borders in expect_restored() shows that both ends
    // of a tube are still open.
    for (const Cut& c : cuts) expect_restored(c, [&] { return RemoveHoles(c.sheet, tol); });
}

TEST_F(Openings, SlitsAreClosedWhenALineGoesOnThroughThem) {
    // The side mirrors the half about the x axis and the lift turns it up around that axis. Two
    // halves then touch from 20 to 50 on either side of the middle, with a slit of 40 between
    // them.
    const auto half = [](double side, bool round, double lift) { // its inner border bulges by 0.2 over a length of 40
        const auto on = [&](double x, double y) { return at(x, side * y * std::cos(lift), y * std::sin(lift)); };
        const Point3 p[] = {on(-20, 0), on(0, 0.2),  on(20, 0),  on(50, 0),
                            on(50, 50), on(-50, 50), on(-50, 0), on(-20, 0)};
        OwnedList sides;
        if (round) sides.add(CurveThrough({p, 3}));
        // The rounded border replaces the first two straight pieces, so the loop starts behind
        // them.
        for (int i = round ? 2 : 0; i < 7; ++i) sides.add(BVP_BCURVE_create_line_segment(p[i], p[i + 1]));
        return FlatSheet(sides);
    };
    for (const auto& [round, lift] : {std::pair{false, 0.}, {true, 0.}, {true, 90 * degrees}}) {
        SCOPED_TRACE(testing::Message() << round << lift);
        const Owned sheet(half(-1, round, 0));
        BV_BODY_sew_bodies(BV_list{sheet, half(1, round, lift)}, 1e-6);
        BV_list seam;
        // An edge with two faces is one that was sewn; the borders of the slit and of the sheet
        // have one.
        for (const BV_ENTITY_t e : BV_BODY_ask_edges(sheet))
            if (BV_EDGE_ask_faces(e).size() == 2) seam.push_back(e);
        ASSERT_EQ(seam.size(), 2u);
        EXPECT_EQ(FillSlits(sheet, seam, {39.9 * mm, tol, 2}), 0);                   // longer than asked
        EXPECT_EQ(FillSlits(sheet, seam, {40 * mm, tol, 0.1}), 0);                   // the line bends
        EXPECT_EQ(FillSlits(sheet, seam[0], {40 * mm, tol, 2}), 0);                  // it does not go on behind
        EXPECT_EQ(FillSlits(sheet, BV_BODY_ask_edges(sheet), {40 * mm, tol, 2}), 0); // several end in one corner
        // The four calls that refused must have left the slit as it was. Two triangles of 40 · 0.2
        // / 2 make 8; two parabolic bulges of ⅔ · 40 · 0.2 make 32/3.
        EXPECT_NEAR(area_of(sheet), 10000 - (round ? 32 / 3. : 8), 1e-3);
        EXPECT_EQ(Utils::FillSheetBodyHoles(40, seam, fine / mm, 2, sheet), 0);
        EXPECT_NEAR(area_of(sheet), 10000, 1e-3);
        // Only the outer border is left, so the slit is closed over its whole length.
        EXPECT_EQ(BV_BODY_find_laminar_edges(sheet).size(), 1u);
    }
}
