// Faces divided along lines, regions kept, holes closed.
#include "tests/shapes/shapes.h"
#include <gtest/gtest.h>
#include <numbers>

using namespace shapes;
using std::numbers::pi;

// Sums the lengths of separate edges and turns metres into millimetres, as the expected values
// below are written.
static double length(const BV_list& edges) {
    double all = 0;
    for (const BV_ENTITY_t e : edges) all += BVP_EDGE_GetLength(e);
    return all / mm;
}
static BV_ENTITY_t segment(const Point3& a, const Point3& b) { return BVP_BCURVE_create_line_segment(a, b); }

// An imprint marks and removes nothing, so kind and volume stay. The circle falls on one face and
// parts it: 6 + 1 = 7.
TEST(Imprint, BodiesMarkEachOther) {
    const BV_ENTITY_t p = plate(), tube = tube_wall();
    const BV_imprint_r r = BV_BODY_imprint_body(p, tube, {});
    EXPECT_NEAR(length(r.edges), 2 * pi * 25, 1e-3);
    EXPECT_EQ(BV_BODY_ask_faces(p).size(), 7u);
    EXPECT_EQ(BV_BODY_ask_type(p), BV_BODY_TYPE::solid);
    EXPECT_NEAR(volume(p), 300 * 200 * 10, 1e-3);
    EXPECT_TRUE(BV_ENTITY_is(tube));
}

// The line runs 20 mm above the top for 200 mm. Aslant it lands 20 mm further along y with its
// length unchanged; upwards it finds no plate, so no edge comes back.
TEST(Imprint, CurvesFallOnTheNearestPlace) {
    const BV_ENTITY_t curve = segment(at(50, 0, 20), at(250, 0, 20)); // over a plate 10 mm thick
    struct Case {
        const char* name;
        std::function<BV_imprint_r(BV_ENTITY_t)> draw;
        double length;
    };
    for (const Case& c :
         {Case{"square to the surface", [&](BV_ENTITY_t b) { return BV_BODY_imprint_curves_normal(b, curve, {}); },
               200},
          Case{"downwards", [&](BV_ENTITY_t b) { return BV_BODY_imprint_curves_vector(b, curve, -Z, {}); }, 200},
          Case{"upwards", [&](BV_ENTITY_t b) { return BV_BODY_imprint_curves_vector(b, curve, Z, {}); }, 0},
          Case{"aslant",
               [&](BV_ENTITY_t b) {
                   return BV_BODY_imprint_curves_vector(b, curve, {0, 1, -1}, {});
               },
               200}}) {
        SCOPED_TRACE(c.name);
        const BV_ENTITY_t p = plate();
        const BV_imprint_r r = c.draw(p);
        EXPECT_NEAR(length(r.edges), c.length, 1e-4);
        // The underside lies at z = -10. An edge there would mean that the line had gone through
        // the plate and marked it twice.
        for (const BV_ENTITY_t e : r.edges) EXPECT_NEAR(BVP_EDGE_get_mid_point(e).z, 0, 1e-9);
        // From x = 50 to 250 the line ends short of both borders, so it parts no face.
        EXPECT_EQ(BV_BODY_ask_faces(p).size(), 6u);
        EXPECT_TRUE(sound(p));
    }
    for (const auto make_sheet : {plate_top, dome}) { // on to the border
        const BV_ENTITY_t sheet = make_sheet();
        // With the flag set the line is drawn on to the border and does divide the sheet.
        BV_BODY_imprint_curves_normal(sheet, curve, {1e-7, true});
        EXPECT_EQ(BV_BODY_ask_faces(sheet).size(), 2u);
        EXPECT_TRUE(sound(sheet));
    }
}

TEST(Imprint, OneFaceAloneGetsTheLine) {
    const BV_ENTITY_t p = plate(), top = face_towards(p, Z);
    const BV_ENTITY_t round = BV_CIRCLE_create(at(0, 0, 0), Z, X, 0.05); // half of it lies on the top
    // The half circle on the top starts and ends at the border x = 0, so it cuts off a region of
    // its own: 7 faces.
    const BV_imprint_r r = BV_FACE_imprint_curve(top, round, {0, 2 * pi});
    EXPECT_NEAR(length(r.edges), pi * 50, 1e-3);
    EXPECT_EQ(BV_BODY_ask_faces(p).size(), 7u);
    EXPECT_TRUE(sound(p));
}

TEST(Imprint, RegionsAreKeptByTheirBorder) {
    for (const auto make : {plate_top, dome}) {
        const BV_ENTITY_t sheet = make();
        const double whole = area(sheet);
        const BV_ENTITY_t plane = BV_PLANE_create(at(100, 0, 0), X, Y);
        const BV_list edges = BV_BODY_imprint_plane(sheet, plane, {}).edges;
        // Copied after the imprint and before the first trim, so that both bodies carry the line
        // and one can keep each side.
        const BV_ENTITY_t copy = BV_ENTITY_copy(sheet);
        double sum = 0;
        for (const auto& [body, near] : {std::pair{sheet, at(0, 0, 0)}, {copy, at(300, 0, 0)}}) {
            BV_list border;
            // Edges returned for the sheet say nothing about those of its copy, so the border is
            // sought by place in both: at x = 100 mm, with a face on either side.
            for (const BV_ENTITY_t e : BV_BODY_ask_edges(body))
                if (std::abs(BVP_EDGE_get_mid_point(e).x - 0.1) < 1e-9 && BV_EDGE_ask_faces(e).size() == 2)
                    border.push_back(e);
            EXPECT_EQ(border.size(), edges.size());
            // The face nearest to the given point tells which side stays: x = 0 for the sheet, x =
            // 300 for the copy.
            BV_BODY_trim(body, border, BVP_FACE_closest_point(BV_BODY_ask_faces(body), near)->face);
            sum += area(body);
        }
        // Flat parts are 100 and 200 wide, a ratio of 2. The dome differs, hence the lower bound
        // of 1.5.
        EXPECT_GT(area(copy), 1.5 * area(sheet));
        EXPECT_NEAR(sum, whole, 1e-3);
    }
    // A line that bounds nothing keeps everything as it was, and says so.
    const BV_ENTITY_t top = plate_top();
    const BV_list line = BV_BODY_imprint_curves_normal(top, segment(at(50, 0, 0), at(250, 0, 0)), {}).edges;
    EXPECT_THROW(BV_BODY_trim(top, line, BV_BODY_ask_faces(top)[0]), KYR::Error::Exception);
    EXPECT_NEAR(area(top), 60000, 1e-6);
}

TEST(Imprint, ShadowsDivideWhatLiesBelow) {
    // Two slabs, one above the other and overhanging: from above all of the upper one is seen, and what it leaves.
    const BV_ENTITY_t slabs = plate(300, 200, 10),
                      upper = BV_BODY_create_solid_block(at(250, 0, 20), Z, X, 0.2, 0.1, 0.01);
    BV_BODY_boolean_2(slabs, upper, {BV_unite});
    const BV_list seen = BV_BODY_imprint_cus_shadow(slabs, -Z, 1e-5);
    EXPECT_NEAR(area(seen), 300 * 200 - 150 * 100 + 200 * 100, 1e-3);
}

TEST(Faces, HolesCloseWhenTheirFacesGo) {
    const auto drilled = [] {
        const BV_ENTITY_t p = plate();
        BV_BODY_boolean_2(p, rod(10, 30, at(100, 0, -20)), {BV_subtract});
        return p;
    };
    const BV_ENTITY_t solid = drilled();
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(solid))
        if (BV_FACE_ask_loops(f).size() == 2 && BV_LOOP_ask_type(BV_FACE_ask_loops(f)[0]) == BV_LOOP_TYPE::winding) {
            BV_FACE_delete_2(f);
            // The list was made before the deletion, so the search stops once the body has
            // changed.
            break;
        }
    EXPECT_NEAR(volume(solid), 300 * 200 * 10, 1e-3);

    const BV_ENTITY_t sheet = sheet_towards(drilled(), Z);
    for (const BV_ENTITY_t l : BV_FACE_ask_loops(BV_BODY_ask_faces(sheet)[0]))
        if (BV_LOOP_ask_type(l) == BV_LOOP_TYPE::inner) {
            BV_LOOP_delete_from_sheet_body(l);
            break;
        }
    EXPECT_NEAR(area(sheet), 300 * 200, 1e-6);
}

TEST(Faces, PatchesFillHolesSmoothly) {
    struct Case {
        const char* name;
        BV_ENTITY_t sheet;
        Point3 hole;
        Vector3 axis;
        double area, error;
    };
    // The rod goes right through the plate. In the tube it starts at the axis and pierces one
    // wall, and the curved patch is allowed a larger error than the flat one.
    for (const Case& c :
         {Case{"a plate", plate_top(), at(100, 0, -50), Z, 300 * 200, 1e-3},
          Case{"a tube", tube_wall(50, 300, at(0, 0, 0), X), at(150, 0, 0), Z, 2 * pi * 50 * 300, 0.05}}) {
        SCOPED_TRACE(c.name);
        BV_BODY_boolean_2(c.sheet, rod(10, 100, c.hole, c.axis), {BV_subtract});
        // The window holds either hole, at x from 90 to 110 or from 140 to 160, and leaves out the
        // outer borders.
        const BV_list hole =
            edges_where(c.sheet, [](const Point3& p) { return p.x > 0.08 && p.x < 0.17 && std::abs(p.y) < 0.02; });
        ASSERT_FALSE(hole.empty());
        const BV_list patch = BV_BODY_fill_hole(c.sheet, hole, 1e-5);
        ASSERT_EQ(patch.size(), 1u);
        EXPECT_EQ(BV_FACE_ask_body(patch[0]), c.sheet);
        EXPECT_NEAR(area(c.sheet), c.area, c.error);
    }
}

TEST(Faces, BodiesChangeTheirKind) {
    const BV_ENTITY_t p = plate();
    // Region 1 is the inside of the plate. Emptied, it leaves its faces behind as a sheet; filled
    // again, it makes the solid.
    BV_REGION_make_void(BV_BODY_ask_regions(p)[1]);
    EXPECT_EQ(BV_BODY_ask_type(p), BV_BODY_TYPE::sheet);
    // With normals turned inwards the face towards Z would be the underside, whose middle lies at
    // z = -10 mm.
    EXPECT_GT(BVP_FACE_GetMidFaceNormal(face_towards(p, Z)).point.z, -1e-9); // the normals still point out
    BV_REGION_make_solid(BV_BODY_ask_regions(p)[1]);
    EXPECT_EQ(BV_BODY_ask_type(p), BV_BODY_TYPE::solid);

    const BV_ENTITY_t top = plate_top(), face = BV_BODY_ask_faces(top)[0];
    BV_BODY_reverse_orientation(top);
    EXPECT_EQ(BVP_FACE_GetMidFaceNormal(face).normal, -Z);
}

TEST(Faces, CoplanarFacesJoin) {
    const BV_ENTITY_t p = plate();
    BV_BODY_imprint_plane(p, BV_PLANE_create(at(100, 0, 0), X, Y), {});
    // The plane x = 100 crosses four of the six faces and parts each: 6 + 4 = 10.
    ASSERT_EQ(BV_BODY_ask_faces(p).size(), 10u);
    BV_BODY_simplify_geom(p);
    EXPECT_EQ(BV_BODY_ask_faces(p).size(), 6u);
    // Joining faces is not enough: the four long edges cut at x = 100 must be whole again to make
    // 12.
    EXPECT_EQ(BV_BODY_ask_edges(p).size(), 12u);
}
