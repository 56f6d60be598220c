// Questions about faces of parts and of components.
#include "tests/weld/base/geometry/in_part.h"
#include "weld/entry/exports/curves.h"

using namespace shapes;

using FaceQueries = InPart;

// Puts questions about distance, projection, bend and pairing to faces of simple bodies. Kernel
// faces become host objects through host(), and an assembly is made only after that, because it
// becomes the new work part. Answers about a component depend on the work part: the same face is
// first measured in the assembly and then in the space of its own part.
TEST_F(FaceQueries, NearestFaceOfAComponentLiesWhereTheAssemblyShowsIt) {
    const tag_t face = host(face_towards(plate(), Z));
    assemble({0, 0, 40});
    const tag_t shown = DIEDES_UTILS_OCC_ask_occ_of_tag(face);
    ASSERT_NE(shown, face);
    // The top of the plate is at z = 0 in its part and at 40 in the assembly, so the point at 50
    // is 10 away. A reach of 9 finds nothing.
    const auto hit = FILLWELD_range_point_and_face_set({100, 0, 50}, {&shown, 1});
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->entity, shown);
    EXPECT_NEAR(hit->distance, 10, 1e-9);
    EXPECT_FALSE(FILLWELD_range_point_and_face_set({100, 0, 50}, {&shown, 1}, 9));
    // On a plate of 300 by 200 the point is at a quarter of one side and three quarters of the
    // other. Absolute values make the sum hold whichever way the parameters run.
    const Point2 across = FILLWELD_range_point_and_face_set1({75, 50, 50}, {&shown, 1})->parameters;
    EXPECT_NEAR(std::abs(across.x - 0.5) + std::abs(across.y - 0.5), 0.5, 1e-9); // a quarter off the middle both ways
    const BV_oriented_box box = FILLWELD_ask_nabox_of_topols({&shown, 1});
    // The axes of the box may point anywhere, so the height of its low corner is summed over all
    // three.
    EXPECT_NEAR(box.origin.z + box.axes.z.z * box.low.z + box.axes.x.z * box.low.x + box.axes.y.z * box.low.y, 0.04,
                1e-6);

    CONTEXT_set_work_part_quiet(part); // now the same face is asked in its own space
    EXPECT_NEAR(FILLWELD_range_point_and_face_set({100, 0, 50}, {&shown, 1})->distance, 50, 1e-9);
}

TEST_F(FaceQueries, ProjectionTakesTheNearestFaceOnTheLineOrOneBesideIt) {
    const BV_ENTITY_t top = plate_top();
    const auto ahead = FILLWELD_project_point_along_direction({100, 0, 30}, -Z, top);
    ASSERT_TRUE(ahead);
    EXPECT_NEAR(ahead->distance, 30, 1e-9);
    const BV_list two{top, BV_BODY_create_sheet_rectangle(at(100, 0, 35), Z, X, 0.1, 0.1)};
    // The second sheet lies 5 behind the start and the plate 30 ahead. The projection looks both
    // ways along the line and takes the nearer.
    EXPECT_NEAR(FILLWELD_project_point_along_direction({100, 0, 30}, -Z, two)->point.z, 35, 1e-9);
    const BV_list faces{BV_BODY_ask_faces(two[0])[0], BV_BODY_ask_faces(two[1])[0]};
    EXPECT_NEAR(FILLWELD_pick_faces_along_ray(at(100, 0, 30), Z * -2, faces)->distance, 30,
                1e-9); // a ray only goes ahead
    // The direction has length 2, yet the distance is 30 and not 15: it is measured in
    // millimetres, not in multiples of the vector.
    EXPECT_NEAR(FILLWELD_project_point_along_direction({100, 0, 30}, Z * -2, top)->distance, 30, 1e-9);
    EXPECT_EQ(FILLWELD_ask_sheet_normal_and_point(top, at(100, 0, 30)).point, at(100, 0, 0));
    // The plate ends at x = 300, so the line passes 2 beside it. That is a miss by default and
    // with a limit of 1; with 3 it is a hit, and the distance is the 2 to the side, not the 30
    // down.
    EXPECT_FALSE(FILLWELD_project_point_along_direction({302, 0, 30}, -Z, top));
    EXPECT_FALSE(FILLWELD_project_point_along_direction({302, 0, 30}, -Z, top, 1));
    EXPECT_NEAR(FILLWELD_project_point_along_direction({302, 0, 30}, -Z, top, 3)->distance, 2, 1e-9);
}

TEST_F(FaceQueries, FacesAreToldByTheirBend) {
    const tag_t flat = host(face_towards(plate(), Z)), tube = host(BV_BODY_ask_faces(tube_wall(5))[0]);
    // A flat face counts as bent with an endless radius. For the tube the comparison is strict: 5
    // is not greater than 5.
    EXPECT_TRUE(FILLWELD_is_face_radius_greater(flat, 1e6));
    EXPECT_TRUE(FILLWELD_is_face_radius_greater(tube, 4.9));
    EXPECT_FALSE(FILLWELD_is_face_radius_greater(tube, 5));
    EXPECT_TRUE(FILLWELD_is_face_on_positive_side(Y, {0, 0, -20}, -X, flat)); // y × -x looks up
    EXPECT_FALSE(FILLWELD_is_face_on_positive_side(X, {0, 0, -20}, -Y, flat));
}

TEST_F(FaceQueries, SmoothRegionEndsAtSharpBends) {
    const BV_ENTITY_t block = plate(300, 200, 10);
    // The rounding makes the way from the top to the x side smooth. The other edges of the top
    // stay at 90° and end the region.
    BV_BODY_fix_blends(BVP_FACE_ask_common_edges(face_towards(block, Z), face_towards(block, X)), 0.003);
    const tag_t top = host(face_towards(block, Z));
    EXPECT_EQ(FILLWELD_ask_smoothly_connected_faces({&top, 1}, 2.5).size(),
              3u); // the rounding, and what lies behind it
}

TEST_F(FaceQueries, FlangesPairWhenTheyAreParallel) {
    const auto flange = [](double z, double tilt) { // 2 thick
        const Vector3 up{0, std::sin(tilt * degrees), std::cos(tilt * degrees)};
        return BV_BODY_create_solid_block(at(0, 0, z), up, X, 0.1, 0.02, 0.002);
    };
    const BV_ENTITY_t lower = flange(-2, 0), upper = flange(3, 0), tilted = flange(3, 10);
    const auto faces = [](BV_ENTITY_t body) { return ES_solid_ask_faces(host(body)); };
    const tag_list below = faces(lower), above = faces(upper), askew = faces(tilted);
    const auto find = [&](const tag_list& second, double block_from, int& side) {
        // The block is 100 high. From -90 it ends at 10, just above the flanges, which lie between
        // -2 and 5; from -10 it begins just below them. While the side is still -1, this decides
        // which faces are paired.
        const BV_ENTITY_t block = BV_BODY_create_solid_block(at(0, 0, block_from), Z, X, 0.2, 0.2, 0.1);
        return FILLWELD_find_facing_face_pair(FILLWELD_flange(below), FILLWELD_flange(second), {{{0, 0, 0}, {0, 0, 3}}},
                                              {3, 4, block}, side);
    };
    int side = -1;
    const auto from_above = find(above, -90, side);
    ASSERT_TRUE(from_above);
    EXPECT_EQ(side, 1);
    EXPECT_EQ(from_above->face, pxlook(face_towards(upper, Z)));
    EXPECT_EQ(from_above->other, pxlook(face_towards(lower, Z)));
    EXPECT_EQ(find(above, -10, side)->face, from_above->face); // the side stays once it is known
    // Once the side is forgotten the block decides again, and now the underside of the lower
    // flange comes first.
    side = -1;
    EXPECT_EQ(find(above, -10, side)->face, pxlook(face_towards(lower, -Z)));
    EXPECT_FALSE(find(askew, -90, side));
}
