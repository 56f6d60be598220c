// Frames, turns and fits.
#include "host/math/math.h"
#include "host/math/search.h"
#include <gtest/gtest.h>
#include <vector>

using namespace KYR::Math;

// Checks the frames, transforms, least-squares fits and one-dimensional searches of the math
// library against answers known beforehand. Vectors and points are compared by the two overloads
// of expect_near, the one for points passing its difference on to the one for vectors. The tests
// share no state and can run in any order.
static void expect_near(const Vector3& a, const Vector3& b, double tol = 1e-12) {
    EXPECT_NEAR(distance(Point3{} + a, Point3{} + b), 0, tol)
        << "(" << a.x << " " << a.y << " " << a.z << ") (" << b.x << " " << b.y << " " << b.z << ")";
}
static void expect_near(const Point3& a, const Point3& b, double tol = 1e-12) { expect_near(a - b, {}, tol); }

TEST(Math, AFrameFromItsZIsRightHandedAndTheIdentityForZ) {
    // Compared exactly: a direction along z, of whatever length 2 stands for here, must give the
    // identity without rounding.
    EXPECT_EQ(MTX3_init_z({0, 0, 2}), Matrix3{});
    for (const Vector3& z :
         {Vector3{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, -1}, {1, 2, 3}, {3, -1, 2}, {1, -1, 1}}) {
        const Matrix3 m = MTX3_init_z(z);
        // x cross y giving z, and not -z, is what makes the frame right-handed.
        expect_near(cross(m.x, m.y), m.z);
        // The frame's z is the unit vector, so scaling it by the given length must bring the input
        // back.
        expect_near(m.z * length(z), z);
        EXPECT_NEAR(length(m.x), 1, 1e-12);
        for (double c : {m.x.x, m.x.y, m.x.z, m.y.x, m.y.y, m.y.z, m.z.x, m.z.y, m.z.z})
            EXPECT_FALSE(c == 0 && std::signbit(c)) << "a negative zero reaches texts";
    }
}

// Directions such as (1, -1, 1) have components of equal size. A choice of axis by comparing them
// exactly could tip over with noise of 1e-16 and swing x far round, so the noisy frame has to
// agree with the plain one.
TEST(Math, RoundingDoesNotChooseBetweenTheAxesOfAFrame) {
    for (const Vector3& z : {Vector3{0, 0, 1}, {0, 0, -1}, {1, 0, 0}, {0, -1, 0}, {1, 0, 1}, {-1, 1, 0}, {1, -1, 1}})
        for (const Vector3& noise : {Vector3{3e-16, 1e-16, 2e-16}, {1e-16, -3e-16, 0}, {-1e-16, 2e-16, -4e-16}})
            expect_near(MTX3_init_z(z + noise).x, MTX3_init_z(z).x);
}

TEST(Math, TurningAFrameAboutItsZTakesXToY) {
    const Matrix3 m = MTX3_init_z({1, 2, 3});
    const Matrix3 turned = transposed(MTX3_multiply_t(m, MTX3_rot_about_axis(m.z, 90 * degrees)));
    expect_near(turned.x, m.y);
    expect_near(turned.y, -m.x);
    expect_near(turned.z, m.z);
}

TEST(Math, AMappingCarriesTheFirstFrameOntoTheSecond) {
    const Matrix3 a = MTX3_init_z({1, 2, 3}), b = MTX3_init_z({0, -4, 1});
    const Point3 o{10, 20, 30}, p{-5, 0, 7};
    const Matrix4 t = MTX4_csys_to_csys(o, a.x, a.y, p, b.x, b.y);
    // The mapping gets only x and y of each frame; the step along a.z shows that the third axis is
    // carried over too.
    expect_near(apply(t, o + a.x * 2 + a.z), p + b.x * 2 + b.z);
    expect_near(apply(inverse(t), p + b.y), o + a.y);
    // The plane's normal has length 2 and must not scale the result: z = 3 lies 2 below the plane
    // at 5 and goes to 7.
    const Matrix4 mirror = MTX4_mirror({0, 0, 5}, {0, 0, 2});
    expect_near(apply(mirror, Point3{1, 2, 3}), {1, 2, 7});
    EXPECT_TRUE(MTX4_is_identity(concat_matrices(mirror, mirror), 1e-12));
}

TEST(Math, FitsFindTheShapeAndRefusePointsThatDoNotSettleIt) {
    const Matrix3 m = MTX3_init_z({1, -2, 2});
    const Point3 c{100, 50, -20};
    std::vector<Point3> arc, line;
    for (int i = 0; i < 7; ++i) {
        // Seven points 0.2 rad apart cover 1.2 rad, less than a fifth of the circle, so the centre
        // lies well away from the points.
        arc.push_back(c + m.x * (30 * std::cos(i * 0.2)) + m.y * (30 * std::sin(i * 0.2)));
        line.push_back(c + m.x * i);
    }
    const auto circle = LSFIT_circle_to_points_3d(arc);
    ASSERT_TRUE(circle);
    expect_near(circle->centre, c, 1e-9);
    EXPECT_NEAR(circle->radius, 30, 1e-9);
    EXPECT_NEAR(circle->deviation, 0, 1e-9);
    EXPECT_TRUE(VEC3_is_parallel(circle->normal, m.z, 1e-9));
    // Points on one line lie in many planes, so no plane is given.
    EXPECT_FALSE(LSFIT_plane_to_points(line));
    EXPECT_NEAR(LSFIT_line_to_points_3d(line)->deviation, 0, 1e-12);
    line[3] = line[3] + m.y * 0.7;
    EXPECT_NEAR(LSFIT_line_to_points_3d(line)->deviation, 0.6, 1e-9); // the line moves a seventh towards it
    // Five equal points leave the direction of a line open.
    EXPECT_FALSE(LSFIT_line_to_points_3d(std::vector<Point3>(5, c)));
}

TEST(Search, FindsRootsAndLowestPlacesWithinItsEnds) {
    const auto cubic = [](double x) { return x * x * x - 2; };
    const auto with_slope = [&](double x) { return ValueAndSlope{cubic(x), 3 * x * x}; };
    const double root = std::cbrt(2);
    EXPECT_NEAR(root_between(1, 3, cubic(1), cubic(3), 1e-15, cubic), root, 1e-14);
    // From -0.9 a plain Newton step goes to about 0.22, and the next, over a slope of about 0.15,
    // to beyond 13. The search has to stay between -1 and 3.
    for (const double start : {-0.9, 0., 2.9}) // at 0 it is level, and Newton's method alone has no next step
        EXPECT_NEAR(rising_root_between(-1, 3, start, 1e-15, with_slope), root, 1e-14) << start;
    // The lowest place is a kink, so a method that relies on a smooth curve would not do.
    EXPECT_NEAR(lowest_between(-1, 5, 1e-9, [](double x) { return std::abs(x - 1.25) + 7; }), 1.25, 1e-9);
    // The condition holds at 0 and fails at 9; the place where it changes is wanted.
    EXPECT_NEAR(end_between(0, 9, [](double x) { return x * x < 2; }), std::sqrt(2), 1e-14);
    EXPECT_NEAR(most_below(9, 1e-9, [](double x) { return x * x < 2; }), std::sqrt(2), 2e-9);
}
