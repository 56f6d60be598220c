// Wires, straight sweeps, sweeps along paths, and lofts.
#include "tests/shapes/shapes.h"
#include <gtest/gtest.h>
#include <numbers>

using namespace shapes;
using std::numbers::pi;

// The curves arrive out of order, one of them reversed, and still have to form a single chain.
TEST(Wire, FindsTheOrderOfItsCurves) {
    const auto line = [](const Point3& a, const Point3& b) { return BVP_BCURVE_create_line_segment(a, b); };
    const BV_list curves{line(at(0, 0, 0), at(10, 0, 0)), line(at(30, 5, 0), at(20, 5, 0)), // the second runs backwards
                         line(at(10, 0, 0.004), at(20, 5, 0))}; // and the third begins beside
    // The third curve starts 0.004 mm off the end of the first, within the tolerance of 0.01 mm.
    // The two ends therefore share a vertex, and three curves give four vertices.
    const BV_ENTITY_t w = BV_CURVE_make_wire_body(curves, 1e-5);
    EXPECT_EQ(BV_BODY_ask_type(w), BV_BODY_TYPE::wire);
    EXPECT_EQ(BV_BODY_ask_vertices(w).size(), 4u);
    // Without the connecting curve, about 11 mm lie between (10, 0) and (20, 5), and the wire is
    // refused.
    EXPECT_THROW(BV_CURVE_make_wire_body({curves[0], curves[1]}, 1e-5), KYR::Error::Exception);
}

TEST(Wire, EdgesRunTheSameWayAndCanBeDivided) {
    const BV_ENTITY_t w = wire({at(0, 0, 0), at(10, 0, 0), at(10, 10, 0)});
    const BV_list edges = BV_BODY_ask_edges(w);
    const BV_interval t = BV_CURVE_ask_interval(edges[1]);
    // The parameter lies at 30 % of the edge's own interval. The old handle stays with one part,
    // the return value is the other, and together they keep the length of 10 mm.
    const BV_ENTITY_t rest = BV_EDGE_split_at_param(edges[1], t.low + 0.3 * (t.high - t.low));
    ASSERT_EQ(BV_BODY_ask_edges(w).size(), 3u);
    EXPECT_TRUE(BV_ENTITY_is(edges[1]));
    EXPECT_NEAR(BVP_EDGE_GetLength(edges[1]) + BVP_EDGE_GetLength(rest), 0.01, 1e-12);
    // A cut at the very end would leave an edge without length, so the answer is null and the wire
    // stays as it is.
    EXPECT_EQ(BV_EDGE_split_at_param(rest, BV_CURVE_ask_interval(rest).high), BV_ENTITY_null);
    // Giving the edges a common direction must neither add edges nor replace their handles.
    BV_EDGE_propagate_orientation(edges[0]);
    EXPECT_EQ(BV_BODY_ask_edges(w).size(), 3u);
    EXPECT_TRUE(BV_ENTITY_is(rest));
}

TEST(Wire, AnEdgeBetweenTwoFacesCanBeDivided) {
    const BV_ENTITY_t p = plate(), edge = BV_BODY_ask_edges(p)[0];
    const BV_list faces = BV_BODY_ask_faces(p);
    const BV_interval t = BV_CURVE_ask_interval(edge);
    // The edge borders two faces, and both must take up the new vertex or the solid would come
    // apart. A block's 12 edges become 13, while the face handles stay.
    BV_EDGE_split_at_param(edge, (t.low + t.high) / 2);
    EXPECT_EQ(BV_BODY_ask_edges(p).size(), 13u);
    EXPECT_EQ(BV_BODY_ask_faces(p), faces);
    EXPECT_TRUE(sound(p));
}

TEST(Sweep, SheetsBecomeSolidsAndKeepTheirFaces) {
    const BV_ENTITY_t body = bent_sheet(), face = BV_BODY_ask_faces(body)[0];
    // Counted before the sweep, because afterwards the sheet's border has become part of a solid.
    // One side wall is expected for each of these edges.
    const std::size_t border = edges_where(body, [](const Point3&) { return true; }).size();
    const BV_sweep_r r = BV_BODY_sweep(body, {0, -0.002, -0.002}, true);
    EXPECT_EQ(r.status, BV_sweep_sound);
    EXPECT_EQ(BV_BODY_ask_type(body), BV_BODY_TYPE::solid);
    EXPECT_TRUE(BV_ENTITY_is(face));
    // Both flanges, 100 and 60 mm wide, move 2 mm along their normals: 200 * 100 * 2 + 200 * 60 *
    // 2 = 64000 mm³.
    EXPECT_NEAR(volume(body), 200 * 160 * 2, 1e-3); // no wall stays inside
    ASSERT_EQ(r.laterals.size(), border);
    // The two lists run in parallel: entry i of bases is the edge from which side wall i rose.
    for (std::size_t i = 0; i < border; ++i) EXPECT_TRUE(BVP_EDGE_IsEdgeOnFace(r.bases[i], r.laterals[i]));
}

TEST(Sweep, AFoldedSweepIsNotSound) {
    // The flanges lean towards each other; swept sideways they run through each other.
    const BV_ENTITY_t body = swept(wire({at(-50, 0, 50), at(0, 0, 0), at(50, 0, 50)}), {0, 100, 0});
    // Moved by 60 mm, the left flange z = -x becomes z = 60 - x and meets the right one, z = x, at
    // x = 30 mm. The status reports this instead of an exception.
    EXPECT_EQ(BV_BODY_sweep(body, {0.06, 0, 0}, true).status, BV_sweep_not_sound);
}

TEST(Sweep, ProfilesFollowPathsExactly) {
    struct Case {
        const char* name;
        BV_ENTITY_t path, profile;
        std::optional<Vector3> up;
        double volume;
    };
    const BV_ENTITY_t bend = wire({at(0, 0, 0), at(100, 0, 0), at(100, 100, 0)});
    // A closed right triangle of 18 mm² standing across the start of the path. Its centroid lies 2
    // mm to the side, and the sign of y chooses the side.
    const auto triangle = [](double y) { return wire({at(0, 0, 0), at(0, y, 0), at(0, 0, 6), at(0, 0, 0)}); };
    const BV_interval quarter{0, pi / 2};
    const BV_ENTITY_t circle = BV_CIRCLE_create(at(0, 0, 0), Z, X, 0.1);
    const BV_ENTITY_t arc = BV_CURVE_make_wire_body_2(circle, {&quarter, 1}, 1e-7);
    // The arc starts at (100, 0, 0) heading along y, so the circle is placed there with y as its
    // normal.
    const BV_ENTITY_t round = BV_CURVE_make_wire_body(BV_CIRCLE_create(at(100, 0, 0), Y, X, 0.003));
    // At the mitred corner each leg is shorter or longer by the 2 mm of the centroid: 3600 - 72 =
    // 3528 mm³ inside, 3672 outside. The bead is its section of 9 * pi times the arc's length of
    // 50 * pi.
    for (const Case& c : {Case{"inside a corner", bend, triangle(6), Z, 18 * 200 - 2 * 18 * 2.},
                          Case{"outside a corner", bend, triangle(-6), Z, 18 * 200 + 2 * 18 * 2.},
                          Case{"a round bead on an arc", arc, round, {}, pi * 9 * 50 * pi}}) {
        SCOPED_TRACE(c.name);
        const BV_swept_r r = BV_BODY_make_swept_body(c.profile, c.path, {1e-7, c.up});
        ASSERT_EQ(r.status, BV_sweep_done);
        EXPECT_EQ(BV_BODY_ask_type(r.body), BV_BODY_TYPE::solid);
        EXPECT_TRUE(sound(r.body));
        EXPECT_NEAR(volume(r.body), c.volume, 1e-5 * c.volume);
    }
}

TEST(Sweep, LoftsJoinProfiles) {
    const auto square = [](double x, double side) {
        const double h = side / 2;
        return wire({at(x, -h, -h), at(x, h, -h), at(x, h, h), at(x, -h, h), at(x, -h, -h)});
    };
    const BV_ENTITY_t bead = BV_BODY_make_lofted_body({square(0, 4), square(100, 6)}, {1e-6, false, true});
    EXPECT_TRUE(sound(bead));
    // A truncated pyramid: 100 / 3 * (16 + 36 + sqrt(16 * 36)) = 100 / 3 * 76.
    EXPECT_NEAR(volume(bead), 7600 / 3., 1e-3);

    // Profiles that are open give a sheet, here 6 mm by 50 mm.
    const BV_ENTITY_t band =
        BV_BODY_make_lofted_body({wire({at(0, 0, 0), at(0, 6, 0)}), wire({at(50, 0, 0), at(50, 6, 0)})});
    EXPECT_EQ(BV_BODY_ask_type(band), BV_BODY_TYPE::sheet);
    EXPECT_NEAR(area(band), 300, 1e-6);

    // Four sections round a square frame, closed.
    BV_list sections;
    for (const auto& [x, y] : {std::pair{-50., -50.}, {50., -50.}, {50., 50.}, {-50., 50.}}) {
        // Scaling a corner from 50 to 56 in both x and y sets the section on the diagonal, so that
        // across each side of the frame it measures 6 mm.
        const double out = 1 + 6 / 50.;
        sections.push_back(wire({at(x, y, 0), at(x * out, y * out, 0), at(x, y, 6), at(x, y, 0)}));
    }
    const BV_ENTITY_t frame = BV_BODY_make_lofted_body(sections, {1e-6, true, true});
    EXPECT_EQ(BV_BODY_ask_type(frame), BV_BODY_TYPE::solid);
    // The centroid runs 2 mm outside the inner square, on a square with sides of 104 mm: 18 * 416
    // = 7488 mm³, the same as 7200 + 288.
    EXPECT_NEAR(volume(frame), 400 * 18 + 4 * 2 * 36., 1e-3);
}
