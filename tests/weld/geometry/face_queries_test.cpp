// Questions about faces of parts and of components.
#include "host/part/body.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include "tests/shapes/shapes.h"
#include "weld/geometry/face_queries.h"
#include <gtest/gtest.h>
#include <unistd.h>

using namespace shapes;

// Asks for distance, projection, bend, side and smooth neighbours of faces, given as faces of a
// part, as occurrences in an assembly or as bare BV faces. The fixture makes a part and sets it as
// the root, and host() gives a body an object there when it has none, so that its faces have tags
// to ask with. Points and distances are in millimetres, but the box is in metres.
class FaceQueries : public testing::Test {
  protected:
    static std::filesystem::path file(const char* name) {
        return std::filesystem::temp_directory_path() / (name + std::to_string(getpid()) + ".prt");
    }
    static tag_t host(BV_ENTITY_t face) {
        if (!pxlook(BV_FACE_ask_body(face))) KYR::BREF::create(0, BV_FACE_ask_body(face));
        return pxlook(face);
    }
    // Members are initialized before this body runs, so the part already exists here although it
    // is declared below.
    FaceQueries() { CONTEXT_set_root_part_quiet(part); }
    const tag_t part = PART_create(file("faces"), 0);
};

TEST_F(FaceQueries, NearestFaceOfAComponentLiesWhereTheAssemblyShowsIt) {
    const tag_t face = host(face_towards(plate(), Z));
    const tag_t assembly = PART_create(file("assembly"), 0);
    CONTEXT_set_root_part_quiet(assembly);
    // The component is added from the file, so the part must be saved first.
    PART_save(part);
    OCC_add_component(assembly, file("faces"), get_translation_matrix(0, 0, 40), "PLATE", OCC_ordinary);
    const tag_t shown = DIEDES_UTILS_OCC_ask_occ_of_tag(face);
    ASSERT_NE(shown, face);
    // The shift of 40 lifts the top face to z = 40, 10 below the point. A limit of 9 then finds
    // nothing.
    const auto hit = FILLWELD_range_point_and_face_set({100, 0, 50}, {&shown, 1});
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->entity, shown);
    EXPECT_NEAR(hit->distance, 10, 1e-9);
    EXPECT_FALSE(FILLWELD_range_point_and_face_set({100, 0, 50}, {&shown, 1}, 9));
    const BV_oriented_box box = FILLWELD_ask_nabox_of_topols({&shown, 1});
    // The box has axes of its own, so the height of its low corner is summed over all three.
    EXPECT_NEAR(box.origin.z + box.axes.z.z * box.low.z + box.axes.x.z * box.low.x + box.axes.y.z * box.low.y, 0.04,
                1e-6);

    // Without the shift of the assembly the face is back at z = 0, 50 below the point.
    CONTEXT_set_work_part_quiet(part); // now the same face is asked in its own space
    EXPECT_NEAR(FILLWELD_range_point_and_face_set({100, 0, 50}, {&shown, 1})->distance, 50, 1e-9);
}

TEST_F(FaceQueries, ProjectionTakesTheFirstFaceAheadOrOneBesideTheWay) {
    const BV_ENTITY_t top = plate_top();
    const auto ahead = FILLWELD_project_point_along_direction({100, 0, 30}, -Z, top);
    ASSERT_TRUE(ahead);
    EXPECT_NEAR(ahead->distance, 30, 1e-9);
    EXPECT_FALSE(FILLWELD_project_point_along_direction({302, 0, 30}, -Z, top));
    EXPECT_FALSE(FILLWELD_project_point_along_direction({302, 0, 30}, -Z, top, 1));
    // x = 302 is 2 past the border, so the way down misses the face. A reach of 3 finds it and
    // gives the distance to the side, 2, not the 30 ahead.
    EXPECT_NEAR(FILLWELD_project_point_along_direction({302, 0, 30}, -Z, top, 3)->distance, 2, 1e-9);
}

TEST_F(FaceQueries, FacesAreToldByTheirBend) {
    const tag_t flat = host(face_towards(plate(), Z)), tube = host(BV_BODY_ask_faces(tube_wall(5))[0]);
    EXPECT_TRUE(FILLWELD_is_face_radius_greater(flat, 1e6));
    EXPECT_TRUE(FILLWELD_is_face_radius_greater(tube, 4.9));
    EXPECT_FALSE(FILLWELD_is_face_radius_greater(tube, 5.1));
    EXPECT_TRUE(FILLWELD_is_face_on_positive_side(Y, {0, 0, -20}, -X, flat)); // y × -x looks up
    // x × -y looks down, away from the face, which lies 20 above the point.
    EXPECT_FALSE(FILLWELD_is_face_on_positive_side(X, {0, 0, -20}, -Y, flat));
}

TEST_F(FaceQueries, SmoothRegionEndsAtSharpBends) {
    const BV_ENTITY_t block = plate(300, 200, 10);
    // The rounding of 3 is wider than the 2.5 asked for below, so the region can cross it.
    BV_BODY_fix_blends(BVP_FACE_ask_common_edges(face_towards(block, Z), face_towards(block, X)), 0.003);
    const tag_t top = host(face_towards(block, Z));
    EXPECT_EQ(FILLWELD_ask_smoothly_connected_faces({&top, 1}, 2.5).size(),
              3u); // the rounding, and what lies behind it
}
