// Bodies, curves and surfaces that are moved, mirrored and stretched.
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "tests/shapes.h"
#include <gtest/gtest.h>

TEST(Transform, bodies_keep_their_numbers_and_stay_sound) {
    // Written row by row: a quarter turn about z, then a move by (1, 2, 3).
    const Matrix4 turned{{0, -1, 0, 1, 1, 0, 0, 2, 0, 0, 1, 3, 0, 0, 0, 1}};
    const Matrix4 doubled{{2, 0, 0, 0, 0, 2, 0, 0, 0, 0, 2, 0, 0, 0, 0, 1}};
    const Matrix4 stretched{{2, 0, 0, 0, 0, 1, 0, 0, 0, 0, 3, 0, 0, 0, 0, 1}};
    struct Case {
        const char* name;
        Matrix4 m;
        // How much the volume grows, without a sign: 2 * 2 * 2 = 8, 2 * 1 * 3 = 6, and 1 for the
        // mirror although it swaps left and right.
        double factor;
    };
    const Case cases[] = {{"turned and moved", turned, 1},
                          {"mirrored", MTX4_mirror({0.3, 0, 0}, {1, 1, 0}), 1},
                          {"doubled", doubled, 8},
                          {"stretched", stretched, 6}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const BV_ENTITY_t body = shapes::slab(0.3, 0.2, 0.01),
                          sheet = shapes::folded_sheet({{0, 0, 0}, {0.1, 0, 0}, {0.1, 0.1, 0}}, {0, 0, 0.05});
        const BV_list faces = BV_BODY_ask_faces(body);
        const auto before = BVP_FACE_GetMidFaceNormal(BV_BODY_ask_faces(sheet)[0]);
        const Point3 centre = BV_TOPOL_eval_mass_props(body).centre; // it remembers that
        const BV_ENTITY_t t = BV_TRANSF_create(c.m);
        BV_BODY_transform(body, t);
        BV_BODY_transform(sheet, t);
        // The body is changed in place, and its faces keep their handles and their order even when
        // uneven stretching changes the geometry itself.
        EXPECT_EQ(BV_BODY_ask_faces(body), faces);
        EXPECT_TRUE(BV_BODY_check(body).empty());
        const BV_mass moved = BV_TOPOL_eval_mass_props(body);
        EXPECT_NEAR(moved.amount, 0.3 * 0.2 * 0.01 * c.factor, 1e-9);
        // The centre of mass goes along with the matrix even under uneven stretching. A remembered
        // value that was not renewed would fail here.
        EXPECT_NEAR(distance(moved.centre, apply(c.m, centre)), 0, 1e-9);
        const BV_ENTITY_t back = BV_TRANSF_create(inverse(c.m));
        BV_BODY_transform(body, back);
        // The body goes back through the inverse, while the sheet stays moved for the checks that
        // follow.
        EXPECT_NEAR(distance(BV_TOPOL_eval_mass_props(body).centre, centre), 0, 1e-9);
        // The front of a sheet stays its front.
        const auto after = BVP_FACE_GetMidFaceNormal(BV_BODY_ask_faces(sheet)[0]);
        EXPECT_NEAR(distance(after.point, apply(c.m, before.point)), 0, 1e-9);
        // Only the side is tested, since a stretched normal has neither unit length nor, in
        // general, the right direction. A mirror swaps the sense of a surface, and the face has to
        // make up for that.
        EXPECT_GT(dot(after.normal, apply(c.m, before.normal)), 0);
        const BV_ENTITY_t rectangle = BV_BODY_create_sheet_rectangle({}, {0, 0, 1}, {1, 0, 0}, 0.1, 0.1);
        // None of the matrices tips the z axis. The second pass shows that a mirrored sheet can be
        // mirrored again without its front changing over.
        for (const int times : {1, 2}) {
            BV_BODY_transform(rectangle, t);
            EXPECT_GT(BVP_FACE_GetMidFaceNormal(BV_BODY_ask_faces(rectangle)[0]).normal.z, 0.9) << times;
        }
    }
}

TEST(Transform, curves_and_surfaces_move_in_place_or_as_copies) {
    const BV_ENTITY_t circle = BV_CIRCLE_create({1, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.1);
    const BV_ENTITY_t up = BV_TRANSF_create_translation({0, 0, 2});
    // With true the original stays where it is and a moved copy comes back; with false, further
    // down, the same handle comes back and the circle itself has moved.
    const BV_ENTITY_t copy = BV_GEOM_transform_2(circle, up, true)[0];
    EXPECT_EQ(BV_CURVE_eval(circle, 0, 0)[0], (Vector3{1.1, 0, 0}));
    EXPECT_EQ(BV_CURVE_eval(copy, 0, 0)[0], (Vector3{1.1, 0, 2}));
    EXPECT_EQ(BV_GEOM_transform_2(circle, up, false)[0], circle);
    EXPECT_EQ(BV_CURVE_eval(circle, 0, 0)[0], (Vector3{1.1, 0, 2}));
    const BV_ENTITY_t both = BV_TRANSF_transform(up, BV_TRANSF_create_reflection({0, 0, 0}, {0, 0, 1}));
    // The first transformation acts first: 1 goes up to 3 and is reflected to -3. The other order
    // would give -1 + 2 = 1.
    EXPECT_EQ(apply(BV_TRANSF_ask(both), Point3{0, 0, 1}), (Point3{0, 0, -3}));
    const BV_ENTITY_t ellipse =
        BV_GEOM_transform_2(copy, BV_TRANSF_create({{1, 0, 0, 0, 0, 3, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}}), true)[0];
    // Stretched threefold in y alone, the circle of radius 0.1 can no longer be a circle; it
    // reaches 0.3 in y.
    EXPECT_NEAR(BV_CURVE_find_box(ellipse).hi.y, 0.3, 1e-6);
}
