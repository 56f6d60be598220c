// Beads along straight, bent, cornered and closed paths.
#include "host/geometry/make_curve.h"
#include "host/system/error.h"
#include "tests/weld/base/geometry/in_part.h"
#include "tests/weld/base/geometry/leftovers.h"
#include "weld/base/geometry/faults.h"
#include "weld/base/geometry/profile_body.h"
#include "weld/base/terms/faults.h"
#include <algorithm>

using namespace KYR::Weld;
using enum PathBodyInput::Method;
using PathBodies = InPart;

namespace {
// Joins each corner to the one before it, so n corners give n - 1 lines. A closed outline has to
// repeat its first corner at the end.
tag_list lines(const std::vector<Point3>& corners) {
    tag_list all;
    for (std::size_t i = 1; i < corners.size(); ++i)
        all.push_back(ES_create_line_in_part(0, corners[i - 1], corners[i]));
    return all;
}
tag_t polyline(const std::vector<Point3>& corners) {
    return GEN_BVTPAD_combine_curves(lines(corners), join_any, 0.01).curve;
}
// Runs counterclockwise round the origin from the lower left corner. Entries 0 and 2 of the result
// are therefore opposite sides that share no corner, which the failure test uses as a profile in
// pieces.
tag_list rectangle(double width, double height) {
    const double x = width / 2, y = height / 2;
    return lines({{-x, -y, 0}, {x, -y, 0}, {x, y, 0}, {-x, y, 0}, {-x, -y, 0}});
}
tag_list square(double a) { return rectangle(a, a); }
tag_t circle(double radius, double angle = 2 * M_PI) { return ES_create_arc({{}, {}, radius, 0, angle}); }
tag_t helix() { // half a turn of radius 50 that rises by 60
    // 37 points, 5 degrees and 60 / 36 of height apart, with both ends of the half turn included.
    std::vector<Point3> points;
    for (int i = 0; i <= 36; ++i)
        points.push_back({50 * std::cos(i * M_PI / 36), 50 * std::sin(i * M_PI / 36), i * 60. / 36});
    return DIE_PUNCH__create_spline(points);
}

// Spreads the stations evenly by arc length, the first and last on the ends of the path. The count
// must be 0 or at least 2, because the step divides by stations - 1.
PathBodyInput along(tag_t path, int stations, std::vector<PathProfile> profiles, PathBodyInput::Method method = loft) {
    PathBodyInput in{method, 0.01, false, std::move(profiles), path, {}};
    const CurveEvaluator e(path);
    for (int i = 0; i < stations; ++i) {
        const double t = e.parameter_at(e.length() * i / (stations - 1));
        // A station on a corner takes the direction in which the path arrives. The first has
        // nothing before it and takes the direction in which the path leaves.
        const Vector3 tangent = i ? e.tangent_before(t) : e.tangent(t);
        // The flat paths here lie in the XY plane, so Z is square to their tangents. On the helix
        // it is not; the cross product gives a level vector square to the tangent instead. That is
        // shorter than 1, about 157 / 168 = 0.93, and so has to be unitized.
        Vector3 up = e.plane_normal(0.01) || tangent.z == 0 ? shapes::Z : cross(tangent, shapes::Z);
        VEC3_unitize(up);
        in.stations.push_back({e.at(t).point, tangent, up});
    }
    return in;
}
} // namespace

// The expected volume is the profile's area times the length of the path, which holds because the
// profiles are centred on it: what a bend or corner adds outside it takes away inside. Where the
// side grows from 4 to 6 over 100, the integral of its square gives 100 * (16 + 8 + 4 / 3) = 7600
// / 3.
TEST_F(PathBodies, HaveTheVolumeOfTheirProfileTimesTheWay) {
    const tag_t line = polyline({{0, 0, 0}, {100, 0, 0}}), bend = circle(100, M_PI / 2), ring = circle(100),
                coil = helix();
    // 100 + 50 + 100 long, the last leg being the hypotenuse of 60 and 80. The frame below is 300
    // round.
    const tag_t zigzag = polyline({{0, 0, 0}, {100, 0, 0}, {100, 50, 0}, {160, 130, 0}});
    const tag_t frame = polyline({{0, 0, 0}, {100, 0, 0}, {100, 50, 0}, {0, 50, 0}, {0, 0, 0}});
    const PathProfile four{square(4), {}}, round{{circle(3)}, {}};
    // Unrolled, the helix is the hypotenuse of half a circumference and its rise, about 168.
    const double disc = 9 * M_PI, coiled = std::hypot(50 * M_PI, 60);
    // The lines now come in the opposite order. If corners were paired by their place in the list,
    // the body would twist and miss the volume of the plain widening.
    tag_list backwards = square(6); // another start, another sense
    std::ranges::reverse(backwards);
    PathBodyInput open_ring = along(ring, 73, {round});
    // The last of the 73 stations falls on the first, 5 degrees after the one before it. Without
    // it the list stops short of the closing point, yet the full ring is expected.
    open_ring.stations.pop_back();
    const struct {
        const char* name;
        PathBodyInput in;
        double volume, accuracy = 1e-3;
    } cases[] = {
        {"square", along(line, 5, {four}), 1600},
        {"widening", along(line, 5, {{square(4), 0}, {backwards, 100}}), 7600 / 3.},
        {"widening, swept", along(line, 5, {{square(4), 0}, {backwards, 100}}, sweep), 7600 / 3.},
        {"widening in two steps", along(line, 8, {{square(4), 0}, {square(5), 50}, {square(5), 50}, {square(6), 100}}),
         7600 / 3.},
        {"flattening", along(line, 5, {{square(4), 0}, {rectangle(8, 2), 100}}), 5200 / 3.},
        {"round, bent", along(bend, 19, {round}), disc * 50 * M_PI, 0.05},
        {"round, bent, swept", along(bend, 19, {round}, sweep), disc * 50 * M_PI, 0.05},
        {"round, bent, from its ends alone", along(bend, 2, {round}, loft_with_tangents), disc * 50 * M_PI, 0.5},
        {"ring", along(ring, 73, {round}), disc * 200 * M_PI, 0.05},
        {"ring whose stations do not close", open_ring, disc * 200 * M_PI, 0.05},
        {"ring, swept", along(ring, 73, {four}, sweep), 16 * 200 * M_PI, 0.05},
        {"coil", along(coil, 25, {four}), 16 * coiled, 0.5},
        {"coil, swept", along(coil, 25, {four}, sweep), 16 * coiled, 5},
        {"corners", along(zigzag, 26, {four}), 16 * 250},
        {"corners between the stations", along(zigzag, 4, {round}), disc * 250},
        {"corners, swept", along(zigzag, 26, {four}, sweep), 16 * 250},
        {"frame", along(frame, 61, {round}), disc * 300},
        {"frame, swept", along(frame, 61, {four}, sweep), 16 * 300},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // Set up after the row's curves exist and before the body does, so that the count covers
        // what the call itself leaves.
        const Leftovers left;
        Owned body;
        EXPECT_NO_THROW(body = FILLWELD_create_path_body(c.in).body);
        // A row that threw has already been reported; the others still get their turn.
        if (!body) continue;
        EXPECT_EQ(BV_BODY_ask_type(body), BV_BODY_TYPE::solid);
        EXPECT_NEAR(shapes::volume(body), c.volume, c.accuracy);
        EXPECT_TRUE(shapes::sound(body));
        // The body, still owned here, is the one thing that may remain.
        EXPECT_EQ(left.count(), 1);
    }
}

// Half of the square reaches 3 to either side. Beyond the axis of a tighter bend the ways before and behind it overlap.
TEST_F(PathBodies, FillEachPlaceOnceWhereThePathBendsTightlyOrComesBack) {
    // A straight of 50, an arc of radius r to the left, and another straight of 50 along the
    // turned direction. With r = 2 and a quarter turn the arc ends at (52, 2); with a half turn
    // the path comes back 2 * r = 4 beside itself.
    const auto rounded = [](double r, double turn) { // 50 long before and behind the bend
        const Vector3 onwards{std::cos(turn), std::sin(turn), 0};
        const Point3 end{50 + r * std::sin(turn), r - r * std::cos(turn), 0};
        const tag_t arc = ES_create_arc({{}, {50, r, 0}, r, -M_PI / 2, turn - M_PI / 2});
        return GEN_BVTPAD_combine_curves(
                   tag_list{lines({{0, 0, 0}, {50, 0, 0}})[0], arc, lines({end, end + onwards * 50})[0]}, join_any,
                   0.01)
            .curve;
    };
    // Its legs add up to 100 + 50 + 60 + 80 = 290. The last one crosses the first at (40, 0),
    // where a cube of 6 * 6 * 6 = 216 would count twice.
    const tag_t crossing = polyline({{0, 0, 0}, {100, 0, 0}, {100, 50, 0}, {40, 50, 0}, {40, -30, 0}});
    PathBodyInput upwards =
        along(rounded(2, M_PI / 2), 100, {{lines({{-3, 0, 0}, {3, 0, 0}, {3, 6, 0}, {-3, 6, 0}, {-3, 0, 0}}), {}}});
    // Up now points to the centre of the bend, and the profile reaches 6 that way from the path.
    // With a radius of 2 each straight goes 4 beyond the centre, so 6 * 4 * 4 is filled by both
    // and counts once.
    for (PathStation& s : upwards.stations) s.up = cross(shapes::Z, s.tangent); // in the corner of a bent plate
    // Two straights of 36 * 50 and a quarter of a ring between r - 3 and r + 3, 6 high. Below r =
    // 3 there is no inner radius; the straights share a square of side 3 - r instead, which comes
    // off once. For r = 2 that is 3600 + 37.5 * pi - 6.
    const auto quarter = [](double r) {
        return 36 * 100 + 6 * M_PI / 4 * (r + 3) * (r + 3) -
               (r < 3 ? 6 * (3 - r) * (3 - r) : 6 * M_PI / 4 * (r - 3) * (r - 3));
    };
    const struct {
        const char* name;
        PathBodyInput in;
        double volume;
    } cases[] = {
        {"just wide enough", along(rounded(3.2, M_PI / 2), 100, {{square(6), {}}}), quarter(3.2)},
        {"wider", along(rounded(4.5, M_PI / 2), 100, {{square(6), {}}}), quarter(4.5)},
        {"tighter than half the width", along(rounded(2, M_PI / 2), 100, {{square(6), {}}}), quarter(2)},
        {"in the corner of a bent plate", upwards, 3600 + 6 * M_PI - 6 * 16},
        {"back beside itself", along(rounded(2, M_PI), 100, {{square(6), {}}}), 6 * 50 * 10 + 6 * M_PI / 2 * 25},
        {"across itself", along(crossing, 100, {{square(6), {}}}), 36 * 290 - 216},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const Owned body = FILLWELD_create_path_body(c.in).body;
        EXPECT_NEAR(shapes::volume(body), c.volume, 0.001 * c.volume);
        EXPECT_TRUE(shapes::sound(body));
    }
}

// The upright leg of 5 follows the path at radius 100. The flat leg of 10 lies inside or outside
// it depending on flip, so its middle runs at radius 95 or 105.
TEST_F(PathBodies, OfOpenProfilesAreSheetsOnTheSideAskedFor) {
    PathBodyInput in = along(circle(100, M_PI / 2), 19, {{lines({{0, 5, 0}, {0, 0, 0}, {10, 0, 0}}), {}}});
    for (const bool flip : {false, true}) {
        in.flip = flip;
        const PathBody made = FILLWELD_create_path_body(in);
        EXPECT_NEAR(shapes::area(BV_BODY_ask_faces(made.body)), (5 * 100 + 10 * (flip ? 105 : 95)) * M_PI / 2, 0.01);
        // Two lines of the profile at each of the two ends.
        EXPECT_EQ(made.end_edges.size(), 4u);
    }
}

TEST_F(PathBodies, FailWithTheirCodeAndLeaveNothing) {
    const tag_t line = polyline({{0, 0, 0}, {100, 0, 0}});
    // The middle leg is 3 long, while the square reaches 2 to either side of the path, so the two
    // corners leave no room for each other.
    const tag_t hairpin = polyline({{0, 0, 0}, {50, 0, 0}, {50, 3, 0}, {0, 3, 0}});
    const tag_list apart{square(4)[0], square(4)[2]};
    const struct {
        const char* name;
        PathBodyInput in;
        int code;
    } cases[] = {
        {"a profile without curves", along(line, 2, {{}}), Fault::bad_profile},
        {"a profile in pieces", along(line, 2, {{apart, {}}}, sweep), Fault::bad_profile},
        {"no stations", along(line, 0, {{square(4), {}}}), Fault::body_along_path_failed},
        {"corners nearer than the profile is wide", along(hairpin, 21, {{square(4), {}}}),
         Fault::body_along_path_failed},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // The row's path and profiles already exist at this point, so a count of 0 means that the
        // failed call removed whatever it had made.
        const Leftovers left;
        try {
            FILLWELD_create_path_body(c.in);
            ADD_FAILURE();
        } catch (const KYR::Error::Exception& e) { EXPECT_EQ(e.askCode(), c.code); }
        EXPECT_EQ(left.count(), 0);
    }
    // Unlike the body call, the wire alone reports unconnected curves by an empty result instead
    // of an exception.
    EXPECT_FALSE(FILLWELD_make_profile_wire(apart));
    EXPECT_EQ(BV_BODY_ask_edges(FILLWELD_make_profile_wire(square(4))).size(), 4u);
}
