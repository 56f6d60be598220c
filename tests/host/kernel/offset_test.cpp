// Sheets made thick, faces moved and turned, edges rounded.
#include "tests/shapes/shapes.h"
#include <gtest/gtest.h>
#include <numbers>

using namespace shapes;
using std::numbers::pi;

// Thickening works in place: the handle of the sheet is afterwards the handle of the solid. Sizes
// in the table are in millimetres, and the expected volumes come from closed formulas, so a corner
// that is rounded off or left open shows up as a wrong number.
TEST(Offset, ThickSheetsAreExact) {
    struct Case {
        const char* name;
        std::function<BV_ENTITY_t()> make;
        double front, behind, volume;
    };
    const auto tube = [] { return tube_wall(25, 80); };
    // Volume between two cylinders 80 mm long. The tube of radius 25 with 1 mm in front and 3 mm
    // behind fills radii 22 to 26, so its front faces outwards.
    const auto ring = [](double outer, double inner) { return pi * 80 * (outer * outer - inner * inner); };
    // The normals of the bent sheet point out of the bend.
    for (const Case& c :
         {Case{"a bend, inside", bent_sheet, 0, 2, 200 * (100 * 60 - 98 * 58.)},
          Case{"a bend, outside", bent_sheet, 2, 0, 200 * (102 * 62 - 100 * 60.)},
          Case{"a bend, both sides", bent_sheet, 3, 1, 200 * (103 * 63 - 99 * 59.)},
          Case{"a tube", tube, 1, 3, ring(26, 22)}, Case{"a thin tube", tube, 0.002, 0, ring(25.002, 25)}}) {
        SCOPED_TRACE(c.name);
        const BV_ENTITY_t sheet = c.make();
        // Taken before the change, because the loop at the end asks whether these same handles are
        // still alive in the solid.
        const BV_list faces = BV_BODY_ask_faces(sheet);
        BV_BODY_thicken(sheet, c.front * mm, c.behind * mm, 1e-6);
        EXPECT_TRUE(sound(sheet));
        // The tolerance is relative because the volumes lie far apart: the thin tube holds about
        // 25 mm³, the bend thickened on both sides 200 * (6489 - 5841) = 129600 mm³.
        EXPECT_NEAR(volume(sheet), c.volume, 1e-5 * c.volume);
        for (const BV_ENTITY_t f : faces) EXPECT_TRUE(BV_ENTITY_is(f));
    }
}

TEST(Offset, FacesMoveAndTurn) {
    const BV_ENTITY_t p = plate(100, 50, 12), top = face_towards(p, Z), side = face_towards(p, X);
    // Metres along the outward normal, one value for each face given. The top rises by 3 mm, and
    // the negative value draws the side in by 10 mm, hence 90 * 50 * 15.
    const double up[]{0.003}, in[]{-0.01};
    EXPECT_EQ(BV_FACE_offset_2(top, up, 1e-6), BV_local_done);
    EXPECT_EQ(BV_FACE_offset_2(side, in, 1e-6), BV_local_done);
    EXPECT_NEAR(volume(p), 90 * 50 * 15, 1e-3);

    BV_ENTITY_t foot{};
    // The plate now reaches from z = -12 mm to 3 mm. The upright edges have their middle at -4.5
    // mm, so the limit of -11.9 mm lets through just the bottom edge.
    for (const BV_ENTITY_t e : BV_FACE_ask_edges(side))
        if (BVP_EDGE_get_mid_point(e).z < -0.0119) foot = e;
    // The face turns about its foot. At 45 degrees it leans in by 15 mm over its height of 15 mm,
    // which takes away a wedge of 15 * 15 / 2 * 50 = 5625 mm³.
    EXPECT_EQ(BV_FACE_taper(side, foot, Z, pi / 4, 1e-7), BV_local_done);
    EXPECT_NEAR(volume(p), 90 * 50 * 15 - 15 * 15 / 2. * 50, 1e-3);
    EXPECT_TRUE(BV_ENTITY_is(side));
}

// The end of a pipe goes on by itself, whatever holes there are elsewhere, and so does one that was cut to a saddle.
TEST(Offset, EndsOfPipesGoOn) {
    const auto rod = [](const Point3& from, const Vector3& way, double radius) {
        return BV_BODY_create_solid_cyl(from * mm, way, VEC3_ask_perpendicular(way), radius * mm, 0.3);
    };
    for (const bool has_saddle : {false, true}) {
        const BV_ENTITY_t pipe = rod({}, Z, 57);
        // The first rod bores the pipe out. The second starts on the axis and runs towards +x, so
        // it pierces one side of the wall, between z = 124 mm and 176 mm.
        BV_list cuts{rod({}, Z, 51), rod({0, 0, 150}, X, 26)};
        if (has_saddle) cuts.push_back(rod({-150, 0, 0}, X, 110));
        BV_BODY_boolean_2(pipe, cuts, {.function = BV_subtract});
        BV_list end = BV_BODY_ask_faces(pipe);
        // Keeps the faces of the lower end. A saddle of radius 110 mm rises to z = 110 mm and the
        // side hole starts at 124 mm, so 120 mm separates them; the walls reach beyond it.
        std::erase_if(end, [](BV_ENTITY_t f) { return BV_TOPOL_find_box(f).hi.z > 0.12; });
        const double before = volume(pipe);
        ASSERT_EQ(BV_FACE_offset_2(end, std::vector(end.size(), 0.002), 1e-6), BV_local_done);
        EXPECT_TRUE(sound(pipe));
        EXPECT_EQ(std::ranges::count_if(end, BV_ENTITY_is), 1) << has_saddle; // its halves become one
        // The added volume over the ring's area is the mean growth along the axis, in millimetres.
        // The saddle's radius goes from 110 to 108, which adds 2 mm at y = 0 but 94.08 - 91.73 =
        // 2.35 mm at y = 57.
        const double section = pi * (57 * 57 - 51 * 51), longer = (volume(pipe) - before) / section;
        EXPECT_GE(longer, 2 - 1e-6); // on both sides of the pipe a saddle lies aslant
        EXPECT_LE(longer, has_saddle ? 4 : 2 + 1e-6);
    }
}

TEST(Offset, EdgesAreRoundedOrTheRadiusIsTooLarge) {
    const BV_ENTITY_t p = plate(100, 50, 12);
    const BV_list rim = [&] { return BV_FACE_ask_edges(face_towards(p, Z)); }();
    // Both radii exceed the plate's thickness of 12 mm. The refusal comes as a fault in the
    // result, not as an exception, and the face handles must stay the same.
    for (const double radius : {0.02, 0.03}) {
        const std::vector<BV_ENTITY_t> before = BV_BODY_ask_faces(p);
        EXPECT_EQ(BV_BODY_fix_blends(rim, radius).fault, BV_blend_too_large);
        EXPECT_EQ(BV_BODY_ask_faces(p), before);
    }
    const BV_ENTITY_t sheet = bent_sheet();
    const BV_list faces = BV_BODY_ask_faces(sheet);
    const BV_blend_r r = BV_BODY_fix_blends(BVP_FACE_ask_common_edges(faces[0], faces[1]), 0.006);
    ASSERT_EQ(r.fault, BV_blend_ok);
    ASSERT_EQ(r.faces.size(), 1u);
    // A right-angled bend gives a quarter of a cylinder: an arc of pi / 2 * 6 mm along 200 mm.
    EXPECT_NEAR(area(r.faces), pi / 2 * 6 * 200, 1e-4);
}

TEST(Offset, ARoundingFitsBetweenSheetsThatDoNotTouch) {
    const BV_ENTITY_t top = plate_top(), side = web_side(0, 300, 1); // 1 mm above the plate
    const BV_ENTITY_t rounding =
        BV_FACE_make_blend(BV_BODY_ask_faces(top), BV_BODY_ask_faces(side), 0.006, at(150, 8, 2), 6e-5);
    ASSERT_NE(rounding, BV_ENTITY_null);
    EXPECT_NEAR(area(rounding), pi / 2 * 6 * 300, 1e-3);
    // The rounding is a result of its own: the plate keeps its full area and is not trimmed back
    // to the line of contact.
    EXPECT_NEAR(area(top), 60000, 1e-6);
    // A radius of 500 mm finds no room on these sheets, and the answer is then null rather than an
    // exception.
    EXPECT_EQ(BV_FACE_make_blend(BV_BODY_ask_faces(top), BV_BODY_ask_faces(side), 0.5, at(150, 8, 2), 5e-3),
              BV_ENTITY_null);
}
