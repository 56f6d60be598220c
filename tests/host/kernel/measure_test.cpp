// Distances, picks, clashes and amounts.
#include "host/geometry/skin.h"
#include "host/kernel/curve.h"
#include "host/kernel/facets.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/kernel/outlined_solid.h"
#include "host/kernel/topology.h"
#include "host/math/unit.h"
#include "tests/shapes.h"
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Fuse.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRep_Builder.hxx>
#include <TopoDS_Compound.hxx>
#include <gp_Circ.hxx>
#include <gp_Pln.hxx>
#include <gtest/gtest.h>

// Distance counts to the boundary and is not 0 inside the body. Whether a point lies within is
// asked separately.
TEST(Measure, a_point_inside_a_solid_has_a_distance_to_its_faces) {
    const BV_ENTITY_t plate = shapes::slab(0.3, 0.2, 0.01);
    const BV_range_r r = BV_range(plate, Point3{0, 0, -0.002});
    ASSERT_TRUE(r);
    EXPECT_NEAR(r.distance, 0.002, 1e-12);
    EXPECT_EQ(r.a.entity, plate);
    EXPECT_EQ(BV_ENTITY_ask_class(r.a.sub), BV_CLASS::face);
    EXPECT_NEAR(r.a.point.z, 0, 1e-12);
    EXPECT_TRUE(BV_BODY_contains_vector(plate, {0, 0, -0.002}));
}

// Two plates with their tops at z = 0: one with a blind hole, one of two lumps that touch at x = 0.
TEST(Measure, what_a_body_contains) {
    constexpr Vector3 up{0, 0, 1}, ahead{1, 0, 0};
    const BV_ENTITY_t holed = shapes::slab(0.3, 0.2, 0.01);
    // From z = -0.006 to 0, so 4 mm of plate stay below the floor. The wall stands 5 mm from the
    // axis at x = 0.023.
    BV_BODY_boolean_2(holed, BV_BODY_create_solid_cyl({0.023, 0, -0.006}, up, ahead, 0.005, 0.006),
                      {.function = BV_subtract});
    // Put side by side without being united, the blocks keep two faces at x = 0. A search that
    // takes the nearest face may hit that of the other lump.
    TopoDS_Compound both;
    BRep_Builder().MakeCompound(both);
    for (const double x : {-0.05, 0.05})
        BRep_Builder().Add(both, occ_shape(BV_BODY_create_solid_block({x, 0, -0.01}, up, ahead, 0.1, 0.1, 0.01)));
    const BV_ENTITY_t pair = occ_new_body(both);
    // Places on the boundary count as contained. Several others lie a fraction of a millimetre
    // from a rim or corner, where the nearest piece is an edge or a vertex and no single normal
    // tells the side. At x = 0.0281 a point is 5.1 mm from the axis of the hole and so in the
    // material.
    const struct {
        const char* place;
        BV_ENTITY_t body;
        Point3 at;
        bool expected;
    } cases[] = {{"within the plate", holed, {0, 0, -0.002}, true},
                 {"above it", holed, {0, 0, 0.002}, false},
                 {"on its top", holed, {0.003, 0.007, 0}, true},
                 {"beyond its corner", holed, {0.151, 0.101, 0.001}, false},
                 {"just within its corner", holed, {0.1499, 0.0999, -0.0001}, true},
                 {"in the hole", holed, {0.027, 0, -0.001}, false},
                 {"beside the rim of the hole", holed, {0.0281, 0, -0.0001}, true},
                 {"beyond the edge of its top", holed, {0.1507, 0.011, 0.0004}, false},
                 {"beneath the rim of the hole's floor", holed, {0.0283, 0, -0.0065}, true},
                 {"beneath the floor of the hole", holed, {0.023, 0.001, -0.007}, true},
                 {"beside the other lump", pair, {-0.0005, 0.003, -0.0041}, true},
                 {"in the other lump", pair, {0.0005, 0.003, -0.0041}, true},
                 {"above both lumps", pair, {0.0001, 0.003, 0.0002}, false}};
    for (const auto& c : cases) EXPECT_EQ(BV_BODY_contains_vector(c.body, c.at), c.expected) << c.place;
}

// Both lines are 1 m from the origin, so the order of the list decides. A shift of 1e-9 towards
// the left one is enough to override it.
TEST(Measure, ranges_name_the_first_of_equals_and_the_smallest_piece) {
    const BV_ENTITY_t left = BVP_BCURVE_create_line_segment({-1, -1, 0}, {-1, 1, 0});
    const BV_ENTITY_t right = BVP_BCURVE_create_line_segment({1, -1, 0}, {1, 1, 0});
    EXPECT_EQ(BV_range(BV_list{left, right}, Point3{}).a.entity, left);
    EXPECT_EQ(BV_range(BV_list{right, left}, Point3{}).a.entity, right);
    // The index counts within the list that was given, so the left line, listed second, is 1.
    EXPECT_EQ(BV_range(BV_list{right, left}, Point3{-1e-9, 0, 0}).a.index, 1);

    const BV_ENTITY_t plate = shapes::slab(0.2, 0.2, 0.01);
    // The nearest places are (0.1, 0.1, 0) and (0.1, 0.03, 0). They belong to faces as well, but
    // the piece of lowest dimension is named.
    const BV_range_r corner = BV_range(plate, Point3{0.2, 0.2, 0.1}), edge = BV_range(plate, Point3{0.2, 0.03, 0.1});
    EXPECT_EQ(BV_ENTITY_ask_class(corner.a.sub), BV_CLASS::vertex);
    EXPECT_EQ(BV_ENTITY_ask_class(edge.a.sub), BV_CLASS::edge);
    // The parameter must belong to the piece named in sub, here the edge, and lead back to the
    // same place.
    const BV_point_on at = BVP_EDGE_eval_with_tangent(edge.a.sub, edge.a.t);
    EXPECT_NEAR(distance(at.point, {0.1, 0.03, 0}), 0, 1e-12);
    // A bound includes its value.
    EXPECT_TRUE(BV_range(plate, Point3{0, 0, 0.5}, {0.5}));
    EXPECT_FALSE(BV_range(plate, Point3{0, 0, 0.5}, {0.4999}));
    EXPECT_FALSE(BV_range(plate, BV_list{})); // nothing is near
    EXPECT_FALSE(BV_range(BV_list{}, plate));
}

// A strip over a plate, in the same plane: where they touch is told on both, also when they are placed and turned.
TEST(Measure, faces_touch_where_both_are) {
    // Half the strip is 0.0235 by 0.0115. Adding these to the corner of the plate at (0.155,
    // 0.085) sets corner on corner. In the last two rows no borders cross, so a search along the
    // borders alone would find no contact.
    const struct {
        const char* where;
        Point3 middle; // of the strip, on the plate of 0.31 by 0.17
        double length, breadth, turn;
    } cases[]{
        {"a corner on a corner", {0.155 + 0.0235, 0.085 + 0.0115, 0}, 0.047, 0.023, 0},
        {"a corner on a side", {0.155 + 0.0235, 0.0115, 0}, 0.047, 0.023, 0},
        {"with its end in the plate", {0.163, 0.011, 0}, 0.047, 0.023, 0.3},
        {"across the plate", {0.021, 0.003, 0}, 0.029, 0.4, 0.2},
        {"all in it", {0.021, 0.003, 0}, 0.029, 0.013, 0.7},
        {"all round it", {0.021, 0.003, 0}, 0.9, 0.8, 0.7},
    };
    // A turn about a slanting axis, applied to both faces alike, so that nothing stays parallel to
    // the axes.
    gp_Trsf place;
    place.SetRotation({{0.1, 0.2, 0.3}, {1, 2, 3}}, 0.83);
    const auto face = [&](const Point3& middle, double length, double breadth, double turn) {
        gp_Trsf own;
        own.SetRotation(gp::OZ(), turn);
        own.SetTranslationPart(occ_vector(middle - Point3{}));
        const gp_Pln plane(gp::XOY());
        const TopoDS_Face flat =
            BRepBuilderAPI_MakeFace(plane, -length / 2, length / 2, -breadth / 2, breadth / 2).Face();
        // Read from the right: the face is first turned and moved within the plane, then both are
        // placed. The transformation is returned too, since lies_in has to undo it.
        return std::pair(occ_new_body(BRepBuilderAPI_Transform(flat, place * own, true).Shape()), place * own);
    };
    const auto lies_in = [&](const Point3& p, const gp_Trsf& at, double length, double breadth) {
        // Taken back to where the face was made, the test is against a rectangle about the origin,
        // in the plane z = 0.
        const gp_Pnt own = occ_point(p).Transformed(at.Inverted());
        return std::abs(own.X()) < length / 2 + 1e-9 && std::abs(own.Y()) < breadth / 2 + 1e-9 &&
               std::abs(own.Z()) < 1e-9;
    };
    const auto [plate, at] = face({}, 0.31, 0.17, 0);
    for (const auto& c : cases) {
        const auto [strip, there] = face(c.middle, c.length, c.breadth, c.turn);
        // Asked both ways round, because the two sides of a search may be handled differently.
        for (const auto& [a, b] : {std::pair(plate, strip), {strip, plate}}) {
            const BV_range_r r = BV_range(a, b);
            EXPECT_NEAR(r.distance, 0, 1e-12) << c.where;
            // At distance 0 each of the two reported places must lie on both faces, not just on
            // the one it is reported for.
            for (const Point3& p : {r.a.point, r.b.point})
                EXPECT_TRUE(lies_in(p, at, 0.31, 0.17) && lies_in(p, there, c.length, c.breadth)) << c.where;
        }
    }
}

TEST(Measure, parameters_belong_to_the_face_even_at_its_border) {
    const BV_ENTITY_t tube = shapes::tube(0.05, 0.1), face = BV_BODY_ask_faces(tube)[0];
    // One place beside the wall, one beyond its upper end, one within the tube and one on its
    // lower rim.
    for (const Point3 p : {Point3{0.06, 0, 0.05}, {0, 0.06, 0.2}, {-0.02, 0.01, 0.03}, {0.05, 0, 0}}) {
        const auto c = BVP_FACE_closest_point(face, p);
        ASSERT_TRUE(c);
        EXPECT_EQ(c->face, face);
        // Putting the returned u and v into the surface must give the returned point again, also
        // where the border held the point back.
        EXPECT_NEAR(distance(BV_SURF_eval_with_normal(BV_FACE_ask_surf(face), c->u, c->v).point, c->point), 0, 1e-9);
        // The normal stays that of the wall, level, even where the nearest place is on a rim.
        EXPECT_NEAR(c->normal.z, 0, 1e-12);
    }
    // The seam is no edge that a point could lie on.
    EXPECT_EQ(BV_range(tube, Point3{0.06, 0, 0.05}).a.sub, face);
}

TEST(Measure, endless_curves_and_surfaces_reach_as_far_as_needed) {
    const BV_ENTITY_t ball = BV_BODY_create_solid_sphere({30, 0, 5}, {0, 0, 1}, {1, 0, 0}, 1);
    const BV_ENTITY_t line = BV_LINE_create({-20, 0, 0}, {1, 0, 0});
    // The nearest place on the line is 50 m from where it was created. The centre of the ball is 5
    // m from it, less the radius of 1.
    EXPECT_NEAR(BV_range(ball, line).distance, 4, 1e-9);
    EXPECT_NEAR(BV_range(ball, BV_PLANE_create({0, 0, 1}, {0, 0, 1}, {1, 0, 0})).distance, 3, 1e-9);
    EXPECT_NEAR(BV_range(line, Point3{100, 3, 4}).distance, 5, 1e-9);
    const BV_ENTITY_t tube = shapes::tube(0.05, 0.1);
    // The line passes at z = 7 while the tube ends at 0.1. The bare surface has no such end, so
    // both crossings at x = -0.05 and 0.05 count.
    EXPECT_EQ(
        BV_GEOM_range_local(BV_LINE_create({-1, 0, 7}, {1, 0, 0}), BV_FACE_ask_surf(BV_BODY_ask_faces(tube)[0])).size(),
        2u);
}

TEST(Measure, a_line_from_inside_a_plate_picks_two_faces) {
    const BV_ENTITY_t plate = shapes::slab(0.2, 0.2, 0.01);
    struct Case {
        const char* name;
        Point3 from;
        Vector3 direction;
        std::vector<double> hits;
    };
    const double s = std::sqrt(2.0);
    // At an edge two faces meet and at a corner three, yet the place must come back as a single
    // hit.
    const Case cases[] = {
        {"across", {0, 0, -0.004}, {0, 0, 1}, {-0.006, 0.004}},
        {"along", {0, 0, -0.005}, {1, 0, 0}, {-0.1, 0.1}},
        {"from a face", {0.01, 0.01, 0}, {0, 0, 1}, {-0.01, 0}},
        {"through an edge", {0.095, 0, -0.005}, {1, 0, 1}, {-0.005 * s, 0.005 * s}},
        {"through a corner", {0.095, 0.095, -0.005}, {1, 1, 1}, {-0.005 * std::sqrt(3.0), 0.005 * std::sqrt(3.0)}},
        {"past it", {0.2, 0, 0}, {0, 0, 1}, {}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto hits = BV_BODY_pick_topols(plate, c.from, c.direction).faces;
        ASSERT_EQ(hits.size(), c.hits.size());
        for (std::size_t i = 0; i < hits.size(); ++i) EXPECT_NEAR(hits[i].t, c.hits[i], 1e-9);
    }
    // Starting a nanometre above the top, the second hit has to be the start itself to the last
    // digit, not its foot on the face.
    EXPECT_EQ(BV_BODY_pick_topols(plate, {0.01, 0.01, 1e-9}, {0, 0, 1}).faces[1].point, (Point3{0.01, 0.01, 1e-9}));
    EXPECT_EQ(BV_BODY_pick_topols(plate, {0.095, 0, -0.005}, {1, 0, 1}).edges.size(), 1u);
    const BV_ENTITY_t other = BV_BODY_create_solid_block({0, 0, 0.1}, {0, 0, 1}, {1, 0, 0}, 0.1, 0.1, 0.1);
    // Hits of both bodies are merged along the line: the plate at z = -0.01 and 0, the block at
    // 0.1 and 0.2. The first one belongs to the plate, which is number 1 in the list.
    const auto both = BV_BODY_pick_topols({other, plate}, {0, 0, 0.05}, {0, 0, 1}).faces;
    ASSERT_EQ(both.size(), 4u);
    EXPECT_EQ(both.front().body, 1);
}

// Half a pipe that lies askew. Places and directions count from its axis: x lies in the cut, and y leads into the wall.
TEST(Measure, lines_meet_the_wall_of_half_a_pipe) {
    constexpr double inner = 0.0411, outer = 0.0537, length = 0.213;
    // Any x will do. The cross products make y and z square to it, and unit keeps lengths true, so
    // distances along the line can be compared with plain radii.
    const Vector3 x = unit(Vector3{2, 1, -0.7}), y = unit(cross(Vector3{0.3, -1, 2}, x)), z = cross(x, y);
    const auto turned = [&](const Vector3& v) { return x * v.x + y * v.y + z * v.z; };
    const Point3 start{0.31, -0.17, 0.053};
    const BV_ENTITY_t half = BV_BODY_create_solid_cyl(start, z, x, outer, length);
    BV_BODY_boolean_2(half, BV_BODY_create_solid_cyl(start, z, x, inner, length), {.function = BV_subtract});
    // Centred 0.1 behind the axis and 0.2 deep, the block takes away the half with negative y.
    BV_BODY_boolean_2(half, BV_BODY_create_solid_block(start - y * 0.1, z, x, 0.2, 0.2, length),
                      {.function = BV_subtract});
    // From (0.01, 0) along (0.6, 0.8) the line passes the axis at 0.01 * 0.8 = 0.008, squared
    // 0.000064, and its nearest place lies 0.01 * 0.6 = 0.006 behind the start. For the inner
    // radius that gives 0.0403 - 0.006 = 0.0343.
    const auto up_to = [](double radius) { return std::sqrt(radius * radius - 0.000064) - 0.006; };
    const struct {
        const char* name;
        Vector3 from, direction;
        std::vector<double> hits;
    } cases[]{
        {"across", {0, 0, 0.07}, {0, 1, 0}, {inner, outer}},
        {"from the other side", {0, 0, 0.07}, {0, -1, 0}, {-outer, -inner}},
        {"aside of the axis", {0.01, 0, 0.07}, {0.6, 0.8, 0}, {up_to(inner), up_to(outer)}},
        {"leaning", {0, 0, 0.07}, {0, 0.6, 0.8}, {inner / 0.6, outer / 0.6}},
        {"through both walls",
         {0, 0.02, 0.1},
         {1, 0, 0},
         {-std::sqrt(outer * outer - 0.0004), -std::sqrt(inner * inner - 0.0004), std::sqrt(inner * inner - 0.0004),
          std::sqrt(outer * outer - 0.0004)}},
        {"within the wall", {0, 0.047, 0.07}, {0, 0, 1}, {-0.07, length - 0.07}},
        {"past its end", {0, 0, 0.22}, {0, 1, 0}, {}},
        {"beside it", {0, 0.054, 0.07}, {1, 0, 0}, {}},
    };
    for (const auto& c : cases) {
        // Places are written as vectors from the axis, turned first and then added to the start of
        // the pipe.
        const std::vector<BV_pick> hits = BV_BODY_pick_faces(half, start + turned(c.from), turned(c.direction));
        ASSERT_EQ(hits.size(), c.hits.size()) << c.name;
        for (std::size_t i = 0; i < hits.size(); ++i) EXPECT_NEAR(hits[i].t, c.hits[i], 1e-9) << c.name;
    }
}

TEST(Measure, clashes_are_found_with_their_kind) {
    const BV_ENTITY_t plate = shapes::slab(0.2, 0.2, 0.01);
    const auto block = [](double z, double size) {
        return BV_BODY_create_solid_block({0, 0, z}, {0, 0, 1}, {1, 0, 0}, size, size, size);
    };
    // With its normal along y the rectangle stands upright and reaches 0.025 up and down from its
    // middle. At z = 0.025 its lower edge just meets the flat one; at z = 0 it goes through.
    const auto rectangle = [](double z, const Vector3& n) {
        return BV_BODY_create_sheet_rectangle({0, 0, z}, n, {1, 0, 0}, 0.05, 0.05);
    };
    struct Case {
        const char* name;
        BV_ENTITY_t target, tool;
        BV_CLASH kind; // any: none
    };
    const BV_ENTITY_t flat = rectangle(0, {0, 0, 1});
    // Blocks are given by the height of their base. At -0.006 the one of 1 mm ends at -0.005,
    // wholly within the plate, which reaches from -0.01 to 0.
    const Case cases[] = {
        {"standing on it", plate, block(0, 0.05), BV_CLASH::touching},
        {"standing in it", plate, block(-0.005, 0.05), BV_CLASH::crossing},
        {"inside", plate, block(-0.006, 0.001), BV_CLASH::inside},
        {"above", plate, block(0.001, 0.05), BV_CLASH::any},
        {"sheets crossing", flat, rectangle(0, {0, 1, 0}), BV_CLASH::crossing},
        {"one sheet standing on the other", flat, rectangle(0.025, {0, 1, 0}), BV_CLASH::touching},
        {"two sheets in one plane", flat, rectangle(0, {0, 0, 1}), BV_CLASH::touching},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto found = BV_TOPOL_clash(c.target, c.tool, true);
        // A pair gives at most one clash, however many of its faces meet, and its kind speaks for
        // the whole bodies.
        ASSERT_EQ(found.size(), c.kind == BV_CLASH::any ? 0u : 1u);
        for (const BV_clash& f : found) EXPECT_EQ(f.kind, c.kind);
    }
}

TEST(Measure, curves_are_cut_reversed_and_sampled) {
    const double pi = std::numbers::pi;
    const BV_ENTITY_t circle = BV_CIRCLE_create({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.1);
    EXPECT_EQ(BV_CURVE_ask_param(circle).kind, BV_PARAM::periodic);
    // A trimmed circle is no longer periodic, even though its parameters stay those of the circle.
    const BV_ENTITY_t half = BV_CURVE_trim(circle, {0, pi});
    EXPECT_EQ(BV_CURVE_ask_param(half).kind, BV_PARAM::open);
    EXPECT_EQ(BV_CURVE_ask_interval(half), (BV_interval{0, pi}));
    const BV_ENTITY_t back = BV_CURVE_make_curve_reversed(half);
    const BV_interval i = BV_CURVE_ask_interval(back);
    // Turned round, the half circle starts where it used to end, at x = -0.1, and keeps its
    // length.
    EXPECT_NEAR(BV_CURVE_eval(back, i.low, 0)[0].x, -0.1, 1e-12);
    EXPECT_NEAR(BV_CURVE_find_length(back, i), 0.1 * pi, 1e-9);
    const BV_ENTITY_t b = BV_CURVE_make_bcurve(half, {0, pi / 2}, 1e-6);
    EXPECT_EQ(BV_ENTITY_ask_class(b), BV_CLASS::bcurve);
    // Coincidence has a direction: the quarter lies wholly on the circle, but the circle is not
    // covered by the quarter.
    EXPECT_TRUE(BV_GEOM_is_coincident(b, circle));
    EXPECT_FALSE(BV_GEOM_is_coincident(circle, b));

    // Two limits hold at once. On a radius of 0.1 a chord that strays by 1e-4 is sqrt(8 * 0.1 *
    // 1e-4) = 0.0089 long, so here the error limits the steps before the length of 0.02 does.
    const BV_vectors v = BV_CURVE_output_vectors(half, {0, pi}, 1e-4, 0.02);
    for (std::size_t k = 1; k < v.points.size(); ++k) {
        EXPECT_LE(distance(v.points[k - 1], v.points[k]), 0.02 * 1.0001);
        // A chord strays most at its middle: by the radius less the distance of that middle from
        // the centre.
        EXPECT_LE(0.1 - length(middle(v.points[k - 1], v.points[k]) - Point3{}), 1e-4 * 1.001);
    }
    EXPECT_NEAR(v.points.back().x, -0.1, 1e-12);
    const BV_list cut = BV_FACE_intersect_face(BV_BODY_ask_faces(shapes::free_form_panel(0.3, 0.03))[0],
                                               BV_BODY_ask_faces(shapes::tube(0.05, 0.1))[0]);
    ASSERT_FALSE(cut.empty());
    double all = 0;
    for (const BV_ENTITY_t c : cut) all += BV_CURVE_find_length(c, BV_CURVE_ask_interval(c));
    // The tube is 2 * pi * 0.05 = 0.1 * pi round. A cut with a curved panel rises and falls and
    // must be longer. It may come in several pieces, so their lengths are added.
    EXPECT_GT(all, 0.1 * pi);
}

TEST(Measure, amounts_and_boxes_are_exact) {
    const double pi = std::numbers::pi;
    const BV_ENTITY_t rod = BV_BODY_create_solid_cyl({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.05, 0.2);
    const BV_mass m = BV_TOPOL_eval_mass_props(rod);
    // For a solid the amount is the volume and the periphery its surface, 2 * pi * r * (h + r).
    // For a sheet they are the area and the length of the border, 2 * (0.3 + 0.2) = 1.
    EXPECT_NEAR(m.amount, pi * 0.05 * 0.05 * 0.2, 1e-9);
    EXPECT_NEAR(m.periphery, 2 * pi * 0.05 * 0.25, 1e-8);
    EXPECT_NEAR(m.centre.z, 0.1, 1e-9);
    const Box3 b = BV_TOPOL_find_box(rod);
    EXPECT_NEAR(b.lo.x, -0.05, 1e-9);
    EXPECT_NEAR(b.hi.z, 0.2, 1e-9);
    const BV_mass sheet =
        BV_TOPOL_eval_mass_props(BV_BODY_create_sheet_rectangle({1, 2, 3}, {0, 1, 1}, {1, 0, 0}, 0.3, 0.2));
    EXPECT_NEAR(sheet.amount, 0.06, 1e-12);
    EXPECT_NEAR(sheet.periphery, 1.0, 1e-9);

    // A plate lying askew, once in its place and once moved back.
    const BV_ENTITY_t plate = BV_BODY_create_solid_block({1, 1, 1}, {1, 1, 0}, {0, 0, 1}, 0.3, 0.2, 0.01);
    const BV_oriented_box o = BV_TOPOL_find_nabox(plate);
    const Vector3 size = o.high - o.low;
    // Boxes along the axes would be larger. Only one that lies askew with the plate has its
    // volume.
    EXPECT_NEAR(size.x * size.y * size.z, 0.3 * 0.2 * 0.01, 1e-9);
    const BV_ENTITY_t away = BV_TRANSF_create_translation({5, 0, 0});
    // The translation is handed along with the plate, and the box comes out 5 m further along x.
    EXPECT_NEAR(BV_TOPOL_find_nabox(plate, {{away}}).origin.x, o.origin.x + 5, 1e-9);
}

TEST(Measure, a_frame_holds_nothing_in_its_opening_on_either_side_of_a_mirror) { // 0.3 x 0.2, open over 0.1 x 0.05
    std::vector<Point3> corners;
    // Corners 0 to 3 are the outer and 4 to 7 the inner ones below, 8 to 11 and 12 to 15 those
    // above. The polygons rely on this order.
    for (const double z : {0.0, 0.01})
        for (const auto& [x0, x1, y0, y1] : {std::array{7.0, 7.3, 0.0, 0.2}, std::array{7.04, 7.14, 0.06, 0.11}})
            for (const Point3& p : {Point3{x0, y0, z}, {x1, y0, z}, {x1, y1, z}, {x0, y1, z}}) corners.push_back(p);
    // Seen from outside, outlines run anticlockwise and openings clockwise. Below, seen from
    // above, it is the other way round. The walls of the opening run against the outer ones for
    // the same reason.
    std::vector<BV_polygon> sides{{{3, 2, 1, 0}, {4, 5, 6, 7}}, {{8, 9, 10, 11}, {15, 14, 13, 12}}};
    for (std::size_t i = 0; i < 4; ++i) {
        const std::size_t next = (i + 1) % 4;
        sides.push_back({{i, next, next + 8, i + 8}});
        sides.push_back({{next + 4, i + 4, i + 12, next + 12}});
    }
    // The faces follow the order of the polygons, which is why face 1 is taken for the top below.
    const BV_ENTITY_t frame = BV_BODY_create_solid_polyhedron(corners, sides);
    for (const double side : {1, -1}) {
        const BV_mass m = BV_TOPOL_eval_mass_props(frame), top = BV_TOPOL_eval_mass_props(BV_BODY_ask_faces(frame)[1]);
        // The opening takes 0.005 from 0.06, which leaves 0.055. Outer and inner borders add up to
        // 1.0 + 0.3 = 1.3, and the four outer and four inner walls to 1.3 * 0.01.
        EXPECT_NEAR(m.amount, 0.055 * 0.01, 1e-15);
        EXPECT_NEAR(m.periphery, 2 * 0.055 + 1.3 * 0.01, 1e-13);
        EXPECT_NEAR(top.amount, 0.055, 1e-13);
        EXPECT_NEAR(top.periphery, 1.3, 1e-13);
        // The centre is the weighted difference of plate and opening: (0.009 - 0.00045) / 0.055 =
        // 0.1555 from the left side. Lying 7 m from the origin, the frame would show digits lost
        // in the sums.
        const double middle = 7 + (0.06 * 0.15 - 0.005 * 0.09) / 0.055;
        EXPECT_LT(distance(m.centre, {side * middle, (0.06 * 0.1 - 0.005 * 0.085) / 0.055, 0.005}), 1e-12);
        EXPECT_NEAR(top.centre.x, side * middle, 1e-12);
        // A reflection turns the sense of every outline. The second pass sees that amounts stay
        // positive and that the centre changes sides.
        BV_BODY_transform(frame, BV_TRANSF_create_reflection({}, {1, 0, 0}));
    }
}

// 0.3 x 0.2 with a hole, a bite out of one corner, and a round relief where the opposite one was notched.
TEST(Measure, round_edges_of_a_plate_are_measured_exactly) {
    const Point3 corner{7, 0, 0}, relief{7.2, 0.12, 0}, hole{7.11, 0.13, 0};
    constexpr double bite = 0.05, round = 0.03, drill = 0.01, deep = 0.01, pi = std::numbers::pi;
    const auto bar = [](Point3 at, double radius) {
        return BV_BODY_create_solid_cyl(at - Vector3{0, 0, 0.1}, {0, 0, 1}, {1, 0, 0}, radius, 0.2);
    };
    const BV_ENTITY_t plate = BV_BODY_create_solid_block({7.15, 0.1, 0}, {0, 0, 1}, {1, 0, 0}, 0.3, 0.2, deep);
    // The notch takes x from 7.2 and y from 0.12 onwards, 0.1 by 0.08 of the plate. Its inner
    // corner is the centre of the relief.
    const BV_ENTITY_t notch = BV_BODY_create_solid_block({7.3, 0.2, -0.1}, {0, 0, 1}, {1, 0, 0}, 0.2, 0.16, 0.2);
    for (const BV_ENTITY_t tool : {notch, bar(corner, bite), bar(relief, round), bar(hole, drill)})
        BV_BODY_boolean_2(plate, tool, {.function = BV_subtract});
    // A quarter of the bite lies on the plate. Of the relief three quarters do, as the notch has
    // already taken the fourth: 0.06 - 0.008 - pi * 0.0014 = 0.0476.
    const double area = 0.06 - 0.1 * 0.08 - pi * (bite * bite / 4 + round * round * 3 / 4 + drill * drill);
    // A quarter of a disc has a third of its radius, cubed, as its moment about each of its straight sides.
    const auto middle = [&](double Point3::*x, double whole, double notched) {
        // The quarter disc lies on the positive side of the corner, so its own moment is added to
        // that of its centre.
        const double bitten = pi * bite * bite / 4 * corner.*x + std::pow(bite, 3) / 3;
        // A full disc has no moment about its middle. Without the quarter on the positive side the
        // rest weighs to the negative one by the same amount.
        const double relieved = pi * round * round * 3 / 4 * relief.*x - std::pow(round, 3) / 3;
        return (0.06 * whole - 0.008 * notched - bitten - relieved - pi * drill * drill * hole.*x) / area;
    };
    const Point3 centre{middle(&Point3::x, 7.15, 7.25), middle(&Point3::y, 0.1, 0.16), deep / 2};
    for (const double side : {1, -1}) {
        const BV_mass m = BV_TOPOL_eval_mass_props(plate);
        EXPECT_NEAR(m.amount, area * deep, 1e-12);
        EXPECT_LT(distance(m.centre, {side * centre.x, centre.y, centre.z}), 1e-8);
        for (const double z : {0., deep}) {
            // The point (7.05, 0.1) lies clear of bite, relief and hole, so the nearest face is
            // the flat one at that height.
            const BV_mass face = BV_TOPOL_eval_mass_props(BVP_BODY_FindClosestFace(plate, {side * 7.05, 0.1, z}));
            EXPECT_NEAR(face.amount, area, 1e-13);
            EXPECT_LT(distance(face.centre, {side * centre.x, centre.y, z}), 1e-12);
        }
        BV_BODY_transform(plate, BV_TRANSF_create_reflection({}, {1, 0, 0}));
    }
}

// A bar cut off at z = high + slope * x. Seen from above, what is left of a cone lies between a circle and an ellipse.
TEST(Measure, slanting_ends_of_bars_and_cones_are_measured_exactly) {
    constexpr double radius = 0.013, high = 0.0171, slope = 0.37, tip = 0.061, pi = std::numbers::pi;
    // tip is the height at which the cone would close. Its radius at a height z is radius * (1 - z
    // / tip), and rim is that radius at z = high.
    const double half_angle = std::atan(radius / tip), lean = slope * radius / tip, rim = radius * (1 - high / tip);
    // Seen from above, the cut follows r = rim - lean * x, which is an ellipse with one focus on
    // the axis and lean as its eccentricity. Its area is pi * rim² / (1 - lean²)^1.5.
    const double cut = pi * rim * rim / std::pow(1 - lean * lean, 1.5);
    const auto cut_off = [&](BV_ENTITY_t bar) {
        // The base of the block lies in the slanting plane: its normal is (-slope, 0, 1), and (1,
        // 0, slope) is square to that. Everything above goes.
        BV_BODY_boolean_2(bar, BV_BODY_create_solid_block({0, 0, high}, {-slope, 0, 1}, {1, 0, slope}, 1, 1, 1),
                          {.function = BV_subtract});
        return bar;
    };
    const BV_ENTITY_t bar = cut_off(BV_BODY_create_solid_cyl({}, {0, 0, 1}, {0.6, 0.8, 0}, radius, 0.05)),
                      cone =
                          cut_off(BV_BODY_create_solid_cone({}, {0, 0, 1}, {0.6, 0.8, 0}, radius, 0.05, -half_angle));
    // On the bar the slope evens out, so the wall is as large as one cut level at high. The wall
    // of the cone is the ring seen from above divided by the sine of the half angle; a slanting
    // end is its shadow times hypot(1, slope).
    for (const auto& [body, wall, end] :
         {std::tuple(bar, 2 * pi * radius * high, pi * radius * radius * std::hypot(1, slope)),
          {cone, (pi * radius * radius - cut) / std::sin(half_angle), cut * std::hypot(1, slope)}}) {
        EXPECT_NEAR(BV_TOPOL_eval_mass_props(BVP_BODY_FindClosestFace(body, {radius, 0, high / 2})).amount, wall,
                    1e-10);
        EXPECT_NEAR(BV_TOPOL_eval_mass_props(BVP_BODY_FindClosestFace(body, {0, 0, high})).amount, end, 1e-10);
    }
    const BV_mass m = BV_TOPOL_eval_mass_props(bar);
    EXPECT_NEAR(m.amount, pi * radius * radius * high, 1e-13);
    // The slope moves material to the higher side. Integrating the height over the disc gives
    // slope * r² / (4 * high) along x and a small rise of the middle.
    EXPECT_LT(distance(m.centre, {slope * radius * radius / (4 * high), 0,
                                  high / 2 + slope * slope * radius * radius / (8 * high)}),
              1e-8);
}

// A line that ends amid the face parts nothing, wherever it begins.
TEST(Measure, places_beside_a_line_drawn_on_a_face_still_lie_on_it) {
    const BV_ENTITY_t sheet = BV_BODY_create_sheet_rectangle({}, {0, 0, 1}, {1, 0, 0}, 0.31, 0.17);
    // The first line lies wholly within the sheet, the second starts on the border at x = -0.155.
    // Both end inside.
    for (const auto& [from, to] : {std::pair(Point3{-0.07, 0.011, 0}, Point3{0.09, 0.037, 0}),
                                   {Point3{-0.155, -0.02, 0}, Point3{0.03, -0.05, 0}}})
        BV_BODY_imprint_curves(sheet, BV_list{BVP_BCURVE_create_line_segment(from, to)});
    ASSERT_EQ(BV_BODY_ask_faces(sheet).size(), 1U);
    const BV_ENTITY_t face = BV_BODY_ask_faces(sheet)[0];
    // At x = 0.01 the first line is halfway, at y = 0.024, so the first place lies on it and the
    // next two on either side. The places at x = -0.1 lie on either side of the second line; the
    // last three test the border to within a millimetre.
    for (const auto& [x, y, is_on] : {std::tuple(0.01, 0.024, true),
                                      {0.01, 0.03, true},
                                      {0.01, 0.01, true},
                                      {-0.1, -0.02, true},
                                      {-0.1, -0.04, true},
                                      {0.154, 0.084, true},
                                      {0.156, 0.01, false},
                                      {0.01, 0.086, false}})
        EXPECT_EQ(BV_FACE_contains_vectors(face, {x, y, 0}), is_on) << x << ' ' << y;
}

// A round hole marks an ellipse on a plate that lies askew, and the ellipse is drawn out along the hole.
TEST(Measure, a_drawn_ellipse_holds_as_much_as_its_hole) {
    const BV_ENTITY_t plate = BV_BODY_create_sheet_rectangle({}, {0.6, 0, 0.8}, {0, 1, 0}, 0.1, 0.1);
    const BV_ENTITY_t rod = BV_BODY_create_solid_cyl({0, 0, 0.01}, {0, 0, 1}, {1, 0, 0}, 0.005, 0.01);
    BV_list rim = BV_BODY_ask_edges(rod);
    // The rod also has edges that are not closed, such as the seam along its wall. Without them
    // the list holds the two rims, and either casts the same shadow.
    std::erase_if(rim, [](BV_ENTITY_t e) { return BV_EDGE_ask_type(e) != BV_EDGE_TYPE::closed; });
    BV_BODY_imprint_curves_vector(plate, BV_list{rim[0]}, {0, 0, -1}, {});
    // The axis of the rod passes through the origin, so the ellipse surrounds it and the marked
    // face is the nearest.
    const BV_ENTITY_t marked = BVP_BODY_FindClosestFace(plate, {});
    const BV_ENTITY_t floor = BV_FACE_make_sheet_body(BV_list{marked});
    // Drawn out along z, the slanting ellipse fills as much as the circle it came from: its larger
    // area and the slant cancel out, which leaves pi * r² * h.
    const BV_mass m = BV_TOPOL_eval_mass_props(BV_BODY_extrude(floor, {0, 0, 1}, 0, 0.005));
    EXPECT_NEAR(m.amount, std::numbers::pi * 0.005 * 0.005 * 0.005, 1e-13);
    EXPECT_LT(distance(m.centre, {0, 0, 0.0025}), 1e-7);
}

TEST(Measure, the_check_finds_faces_that_cross) {
    EXPECT_TRUE(BV_BODY_check(shapes::slab(1, 1, 0.1)).empty());
    EXPECT_TRUE(BV_BODY_check(shapes::free_form_panel(0.3, 0.03)).empty());
    // A folded sheet whose last wall comes back through the first.
    const BV_ENTITY_t crossed =
        shapes::folded_sheet({{0, 0, 0}, {0.1, 0, 0}, {0.1, 0.1, 0}, {0.05, -0.1, 0}}, {0, 0, 0.05});
    const auto faults = BV_BODY_check(crossed);
    const BV_list faces = BV_BODY_ask_faces(crossed);
    ASSERT_FALSE(faults.empty());
    EXPECT_EQ(faults[0].state, BV_FAULT::faces_cross);
    EXPECT_EQ(faults[0].a, faces[0]);
    EXPECT_EQ(faults[0].b, faces[2]);
}

TEST(Measure, round_bodies_are_as_far_apart_as_they_should_be) {
    const auto ball = [](const Point3& c, double r) {
        // Leaning axes keep the poles and the seam away from the line between the centres.
        return BV_BODY_create_solid_sphere(c, {1, 2, 3}, {3, 0, -1}, r);
    };
    EXPECT_NEAR(BV_range(ball({0, 0, 0}, 0.01), ball({0.03, 0.04, 0}, 0.02)).distance, 0.02, 1e-9);
    // The centres are 5000 apart, so 5000 - 4999 - 0.01 = 0.99 is a small difference of large
    // numbers; hence the wider tolerance.
    EXPECT_NEAR(BV_range(ball({0, 0, 0}, 0.01), ball({3000, 4000, 0}, 4999)).distance, 0.99, 1e-6);
    const auto tube = [](double x) { return BV_BODY_create_solid_cyl({x, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.01, 0.05); };
    EXPECT_NEAR(BV_range(tube(0), tube(0.0205)).distance, 0.0005, 1e-9);
    // Bodies that overlap are at distance 0 exactly, not at a small or negative one.
    EXPECT_EQ(BV_range(tube(0), tube(0.019)).distance, 0);
    // Plates with holes above each other, three of them in line.
    const auto plate = [](double z) {
        const BV_ENTITY_t body = BV_BODY_create_solid_block({0, 0, z}, {0, 0, 1}, {1, 0, 0}, 0.1, 0.05, 0.001);
        BV_list holes;
        for (const double x : {-0.025, 0., 0.025})
            holes.push_back(BV_BODY_create_solid_cyl({x, 0, -1}, {0, 0, 1}, {1, 0, 0}, 0.004, 2));
        BV_BODY_boolean_2(body, holes, {BV_subtract});
        return body;
    };
    // The upper plate starts at 0.003 and the lower one ends at 0.001. Hole lies over hole, so the
    // nearest places must be found beside them.
    EXPECT_NEAR(BV_range(plate(0), plate(0.003)).distance, 0.002, 1e-9);
}

// Of two bodies that share their free-form face, each lies in a place of its own.
TEST(Measure, free_form_faces_are_as_far_from_flat_ones_as_they_should_be) {
    constexpr double height = 0.047; // of the middle; the ends of each side lie a fifth of it above and below its own
    const BV_ENTITY_t panel = shapes::free_form_panel(0.39, height);
    const BV_ENTITY_t above =
        BV_BODY_create_solid_block({0.003, -0.002, 0.0613}, {0, 0, 1}, {1, 2, 0}, 0.037, 0.029, 0.01);
    const BV_ENTITY_t below = shapes::slab(1, 1, 0.01);
    const BV_ENTITY_t copy = BV_ENTITY_copy(panel);
    BV_BODY_transform(copy, BV_TRANSF_create_translation({0, 0, 0.0041}));
    BV_BODY_transform(below, BV_TRANSF_create_translation({0, 0, -0.0211}));
    // The panel is asked again after its copy. Anything remembered for the shared face in the
    // place of the copy would then show as an error of 0.0041.
    for (const auto& [body, lift] : {std::pair(panel, 0.), {copy, 0.0041}, {panel, 0.}}) {
        EXPECT_NEAR(BV_range(body, above).distance, 0.0613 - height - lift, 2e-6);
        // The distances are 0.0143 and, for the lifted copy, 0.0102, so a bound of 0.01 must find
        // nothing in either case.
        EXPECT_EQ(BV_range(body, above, {0.01}).result, BV_RANGE::not_found);
        for (const BV_ENTITY_t side : BV_BODY_ask_edges(body))
            EXPECT_NEAR(BV_range(side, below).distance, 0.0211 - 0.2 * height + lift, 2e-6);
    }
    for (const BV_ENTITY_t corner : BV_BODY_ask_vertices(copy)) EXPECT_NEAR(BV_range(corner, copy).distance, 0, 1e-9);
}

TEST(Measure, a_free_form_face_answers_the_same_however_often_it_was_asked) {
    const BV_ENTITY_t panel = shapes::free_form_panel(0.39, 0.047);
    const auto answers = [&] { // -1: too far away, as most are
        std::vector<double> distances;
        for (int i = 0; i < 300; ++i) {
            // Differing steps for x, y and z scatter the places over the panel and a little beyond
            // its border, up to 0.0297 high.
            const Point3 p{0.21 * std::sin(0.7 * i), 0.21 * std::cos(1.1 * i), 0.0003 * (i % 100)};
            const BV_range_r r = BV_range(panel, p, {0.0037});
            distances.push_back(r ? r.distance : -1);
        }
        return distances;
    };
    const std::vector<double> first = answers();
    // Compared to the last digit: what the first round may have left behind must not change the
    // answers of the second.
    EXPECT_EQ(answers(), first);
    const auto far = std::ranges::count(first, -1.);
    // Guards the test itself, so that both outcomes, near and too far, occur often enough.
    EXPECT_TRUE(far > 150 && far < 280) << far;
}

TEST(Measure, a_free_form_tube_is_measured_like_a_round_one) {
    constexpr double radius = 0.0513, height = 0.107, tilt = 0.4;
    const TopoDS_Shape round = occ_shape(shapes::tube(radius, height));
    const BV_ENTITY_t tube = occ_new_body(BRepBuilderAPI_NurbsConvert(round, true).Shape());
    // The conversion must have replaced the cylinder, or the rest would measure a round tube after
    // all.
    EXPECT_EQ(BV_ENTITY_ask_class(BV_FACE_ask_surf(BV_BODY_ask_faces(tube)[0])), BV_CLASS::bsurface);

    // In the last row the place is 3 mm outside the wall and 4 mm above the rim, so the rim is 5
    // mm away. On the axis every direction is equally near.
    for (const auto& [from_axis, z, distance] : {std::array{0., 0.03, radius},
                                                 {0.0507, 0.0611, 0.0006},
                                                 {0.0004, 0.02, radius - 0.0004},
                                                 {0.31, 0.1, 0.31 - radius},
                                                 {radius + 0.003, height + 0.004, 0.005}})
        for (const double turn : {0., 1.1, 3.7}) {
            const Point3 p{from_axis * std::cos(turn), from_axis * std::sin(turn), z};
            EXPECT_NEAR(BV_range(tube, p).distance, distance, 1e-9) << from_axis << " " << turn;
        }
    // Past the axis, along its tangent but for a hair, and outside.
    for (const double beside : {0., 0.0377, radius - 1e-7, radius + 1e-7})
        for (const double turn : {0.3, 2.9}) {
            const Vector3 way{std::cos(turn), std::sin(turn), 0.1}, side{-std::sin(turn), std::cos(turn), 0};
            const auto hits = BV_BODY_pick_topols(tube, Point3{0, 0, 0.05} + side * beside, way).faces;
            // Half the chord, sqrt(radius² - beside²), is counted level; length(way) allows for
            // the climb of 0.1. A ten-thousandth of a millimetre inside the wall this is still 0.1
            // mm, so two hits are due; as far outside there are none.
            const double half = std::sqrt(std::max(0., radius * radius - beside * beside)) * length(way);
            ASSERT_EQ(hits.size(), half > 0 ? 2u : 0u) << beside;
            for (std::size_t i = 0; i < hits.size(); ++i) EXPECT_NEAR(hits[i].t, i ? half : -half, 1e-7);
        }
    // A turn about y that carries the upper end towards positive x.
    BV_BODY_transform(tube, BV_TRANSF_create({{std::cos(tilt), 0, std::sin(tilt), 0, 0, 1, 0, 0, -std::sin(tilt), 0,
                                               std::cos(tilt), 0, 0, 0, 0, 1}}));
    const Box3 box = BV_TOPOL_find_box(tube);
    // The upper rim reaches furthest along x, by its tilted radius and the tilted height together.
    // A box round the control points would be larger than these bounds.
    EXPECT_NEAR(box.hi.x, radius * std::cos(tilt) + height * std::sin(tilt), 1e-6);
    EXPECT_NEAR(box.lo.x, -radius * std::cos(tilt), 1e-6);
    EXPECT_NEAR(box.hi.y, radius, 1e-6);
    EXPECT_NEAR(box.lo.z, -radius * std::sin(tilt), 1e-6);
}

// Straight from rim to rim, it needs no corners between them: with these it took half a minute and a gigabyte.
TEST(Measure, a_large_cone_is_told_by_few_triangles) {
    // The radius grows from 1.35 at the bottom to 1.8 at the top.
    constexpr double radius = 1.8, height = 0.9, slope = 0.5, least = radius - height * slope, error = 2e-5; // metres
    const BV_ENTITY_t cone = BV_BODY_create_solid_cone({}, {0, 0, 1}, {1, 0, 0}, least, height, std::atan(slope));
    const BV_list faces = BV_BODY_ask_faces(cone);
    const auto bent = std::ranges::find_if(faces, [](BV_ENTITY_t f) { return !BVP_FACE_is_planar(f); });
    double area = 0;
    const std::vector<Triangle> triangles = BV_TOPOL_facet(*bent, error);
    // A chord that strays by 2e-5 on a radius of 1.8 is 0.017 long, which makes about 670 strips
    // round the cone and two triangles for each.
    EXPECT_LT(triangles.size(), 2000u);
    for (const auto& [a, b, c, face] : triangles) {
        const Vector3 up = cross(b - a, c - a);
        const Point3 amid = Point3{} + ((a - Point3{}) + (b - Point3{}) + (c - Point3{})) * (1. / 3);
        area += length(up) / 2;
        EXPECT_GT(dot(up, {amid.x, amid.y, 0}), 0) << "it looks inwards";
        // Flat triangles lie inside the round wall. Their middles show how far, with a fifth
        // allowed beyond the error asked for.
        EXPECT_NEAR(std::hypot(amid.x, amid.y), least + amid.z * slope, 1.2 * error);
    }
    EXPECT_NEAR(area, std::numbers::pi * (radius + least) * height * std::hypot(1, slope), 1e-4);
}

TEST(Measure, triangles_cover_flat_faces_of_any_outline_once) {
    using Outline = std::vector<Point3>;
    // Outlines run anticlockwise and holes clockwise as seen from above, so that material lies to
    // the left of every border.
    const auto face = [](const Outline& outline, const std::vector<Outline>& holes = {}) {
        const auto wire = [](const Outline& points) {
            BRepBuilderAPI_MakePolygon line;
            for (const Point3& p : points) line.Add(occ_point(p));
            line.Close();
            return line.Wire();
        };
        BRepBuilderAPI_MakeFace made(gp_Pln(gp::XOY()), wire(outline));
        for (const Outline& hole : holes) made.Add(wire(hole));
        return occ_new_body(made.Face());
    };
    BRepBuilderAPI_MakeFace panel(gp_Pln(gp::XOY()), 0, 0.5, 0, 0.3);
    for (int i = 0; i < 40; ++i) {
        // The axis points down to make these circles run clockwise, as holes must. Whole numbers
        // are divided in i / 10, which gives four rows of ten.
        const gp_Ax2 at({0.03 + 0.0475 * (i % 10), 0.04 + 0.07 * (i / 10), 0}, gp::DZ().Reversed());
        panel.Add(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(at, 0.009)).Edge()).Wire());
    }
    const BV_ENTITY_t comb = occ_new_body(panel.Face());
    // Areas are simple sums: the L has 0.3 * 0.1 + 0.1 * 0.15 = 0.045. The last three have a
    // corner on or within a micrometre of a straight side, where a careless division yields
    // triangles without width.
    const struct {
        const char* name;
        BV_ENTITY_t body;
        double area;
    } cases[] = {
        {"convex", face({{0, 0, 0}, {0.3, 0, 0}, {0.4, 0.1, 0}, {0.3, 0.2, 0}, {0, 0.2, 0}}), 0.07},
        {"L", face({{0, 0, 0}, {0.3, 0, 0}, {0.3, 0.1, 0}, {0.1, 0.1, 0}, {0.1, 0.25, 0}, {0, 0.25, 0}}), 0.045},
        {"L from its inner corner",
         face({{0.1, 0.1, 0}, {0.1, 0.25, 0}, {0, 0.25, 0}, {0, 0, 0}, {0.3, 0, 0}, {0.3, 0.1, 0}}), 0.045},
        {"arrow", face({{0, 0, 0}, {0.1, 0.1, 0}, {0, 0.4, 0}, {-0.1, 0.1, 0}, {-0.05, 0.1, 0}}), 0.0375},
        {"with a hole",
         face({{0, 0, 0}, {0.3, 0, 0}, {0.3, 0.2, 0}, {0, 0.2, 0}}, {{{0.1, 0.1, 0}, {0.1, 0.15, 0}, {0.2, 0.1, 0}}}),
         0.0575},
        {"with holes in a row",
         face({{0, 0, 0}, {0.3, 0, 0}, {0.3, 0.2, 0}, {0, 0.2, 0}},
              {{{0.1, 0.1, 0}, {0.1, 0.15, 0}, {0.2, 0.1, 0}},
               {{0.02, 0.1, 0}, {0.02, 0.15, 0}, {0.07, 0.1, 0}},
               {{0.22, 0.1, 0}, {0.22, 0.15, 0}, {0.27, 0.1, 0}}}),
         0.055},
        {"with a comb of holes", comb, 0.5 * 0.3 - 40 * std::numbers::pi * 0.009 * 0.009},
        {"straight corner", face({{0, 0, 0}, {0.1, 0, 0}, {0.3, 0, 0}, {0.3, 0.2, 0}, {0, 0.2, 0}}), 0.06},
        {"hardly bent out", face({{0, 0, 0}, {0.1, -1e-6, 0}, {0.3, 0, 0}, {0.3, 0.2, 0}, {0, 0.2, 0}}), 0.06},
        {"hardly bent in", face({{0, 0, 0}, {0.1, 1e-6, 0}, {0.3, 0, 0}, {0.3, 0.2, 0}, {0, 0.2, 0}}), 0.06}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        double area = 0;
        for (const Triangle& t : BV_TOPOL_facet(c.body, 1e-4)) {
            // Twice the signed area. Since each triangle must be positive, overlaps cannot cancel
            // out, and a total that fits means that the face is covered once.
            const double twice = cross(t.b - t.a, t.c - t.a).z;
            EXPECT_GT(twice, 1e-7) << "without width, or seen from behind";
            area += std::abs(twice) / 2;
        }
        EXPECT_NEAR(area, c.area, c.body == comb ? 3e-4 : 1e-6); // round holes lose a little to their chords
    }
}

// Each face is divided by itself. Where two meet they have the same corners, or rays would slip in between.
TEST(Measure, the_triangles_of_faces_close_a_body) {
    const auto cut = [](BV_ENTITY_t body, BV_ENTITY_t by) {
        BV_BODY_boolean_2(body, by, {.function = BV_subtract});
        return body;
    };
    constexpr Vector3 up{0, 0, 1}, aslant{0.6, 0, 0.8}, ahead{0, 1, 0}, right{1, 0, 0};
    const auto pin = [&](const Vector3& axis, double radius) {
        return BV_BODY_create_solid_cyl(Point3{0.0031, 0, 0} - axis * 0.1, axis, right, radius, 0.2);
    };
    const auto post = [&] { return BV_BODY_create_solid_cyl({0, 0, -0.05}, up, right, 0.0213, 0.09); };
    const struct {
        const char* name;
        BV_ENTITY_t body;
    } cases[] = {{"a plate with a hole aslant", cut(shapes::slab(0.3, 0.2, 0.01), pin(aslant, 0.0117))},
                 {"a post with a hole in its wall", cut(post(), pin(ahead, 0.0071))},
                 {"a mitred post", cut(post(), BV_BODY_create_solid_block({0, 0, 0.02}, aslant, ahead, 1, 1, 1))},
                 {"a cone with a tip", BV_BODY_create_solid_cone({}, up, right, 0, 0.03, 0.3)}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // Keyed by both ends in a fixed order, so neighbouring triangles find the same entry
        // whichever way they run.
        std::map<std::array<long, 6>, int> sides; // how often each is run one way, less how often the other
        const auto rounded = [](const Point3& p) {
            // Rounded to 1e-8 m, so that corners computed on different faces may differ in their
            // last digits.
            return std::array{std::lround(p.x * 1e8), std::lround(p.y * 1e8), std::lround(p.z * 1e8)};
        };
        for (const BV_ENTITY_t face : BV_BODY_ask_faces(c.body))
            for (const Triangle& t : Skin(face).triangles())
                for (const auto& [from, to] : {std::pair(t.a, t.b), {t.b, t.c}, {t.c, t.a}}) {
                    const auto a = rounded(from), b = rounded(to), first = std::min(a, b), last = std::max(a, b);
                    // A run from the smaller end adds 1 and one from the larger takes 1. In a
                    // closed body each side is run once either way and ends at 0; a gap or a
                    // corner on one face alone leaves something over.
                    sides[{first[0], first[1], first[2], last[0], last[1], last[2]}] += (a < b) - (b < a);
                }
        // Without triangles the next check would pass for nothing.
        EXPECT_GT(sides.size(), 30u);
        EXPECT_EQ(std::ranges::count_if(sides, [](const auto& side) { return side.second != 0; }), 0);
    }
}

TEST(Measure, the_triangles_of_a_large_free_form_face_lie_near_it_and_cover_it_once) {
    const BV_ENTITY_t panel = shapes::free_form_panel(0.413, 0.037);
    const double error = 1e-4;
    double area = 0;
    for (const auto& [a, b, c, face] : BV_TOPOL_facet(panel, error)) {
        const Vector3 up = cross(b - a, c - a);
        // The panel can be seen from above everywhere, so a triangle that looks down must have
        // been folded over.
        EXPECT_GT(up.z, 0) << "folded";
        // Half of a and a quarter each of b and c: a place within the triangle, away from the
        // corners.
        EXPECT_LT(BV_range(panel, middle(a, middle(b, c))).distance, 1.5 * error);
        area += length(up) / 2;
    }
    EXPECT_NEAR(area, BV_TOPOL_eval_mass_props(panel).amount, 1e-4);
}

TEST(Measure, the_triangles_of_a_ball_lie_near_it_and_look_outwards) {
    const Point3 centre{0.31, -0.17, 0.023};
    const double radius = 0.0063, error = 1e-5;
    double volume = 0;
    for (const auto& [a, b, c, face] :
         BV_TOPOL_facet(BV_BODY_create_solid_sphere(centre, {0, 0.6, 0.8}, {1, 0, 0}, radius), error)) {
        const Point3 middle{(a.x + b.x + c.x) / 3, (a.y + b.y + c.y) / 3, (a.z + b.z + c.z) / 3};
        // Corners lie on the ball and the triangles cut inside it, so the middle may be nearer to
        // the centre by the error at most.
        EXPECT_GT(distance(middle, centre), radius - error);
        // Signed volume of the wedge from the centre to the triangle. One that looked inwards
        // would be taken off the sum.
        volume += dot(a - centre, cross(b - centre, c - centre)) / 6;
    }
    const double whole = 4 * std::numbers::pi * std::pow(radius, 3) / 3, area = 3 * whole / radius;
    EXPECT_LT(volume, whole);
    // A layer as thick as the error over the whole surface is the most that may be missing:
    // 4.99e-9 of 1.05e-6, about half a percent.
    EXPECT_GT(volume, whole - area * error);
}

// A pan with a flange all round. The reliefs in the corners of the flange miss its walls by less than a thousandth.
TEST(Measure, slivers_keep_no_other_face_from_being_divided_into_triangles) {
    // Millimetres here, unlike the rest of the file, and turned into metres before the triangles
    // are asked for.
    const double x = 403.1, y = 287.3, flange = 18.2, t = 1.2, height = 31;
    const auto box = [](const Point3& a, const Point3& b) {
        return BRepPrimAPI_MakeBox(occ_point(a), occ_point(b)).Shape();
    };
    // A box set in from the outline by the flange and a further wall: with 0 it is the outside of
    // the pan, with t its cavity.
    const auto inside = [&](double wall, double from, double to) {
        return box({flange + wall, flange + wall, from}, {x - flange - wall, y - flange - wall, to});
    };
    for (const double relief : {0., 0.41, 2.53})
        for (const double miss : {-1e-4, 0., 1e-4}) {
            TopoDS_Shape pan = BRepAlgoAPI_Fuse(box({}, {x, y, t}), inside(0, 0, height));
            // Starting below the flange and ending t under the top, the cut leaves walls and a
            // closed top, all t thick.
            pan = BRepAlgoAPI_Cut(pan, inside(t, -1, height - t));
            // A miss of 1e-4 mm either leaves a thread of flange at the wall or scratches into the
            // wall. These are the slivers in question.
            const double near = flange + miss, far = flange + relief;
            for (const double right : {0., x})
                for (const double behind : {0., y})
                    for (const auto& [along, across] : {std::pair(near, far), {far, near}}) {
                        // Counted from whichever corner it is: abs(x - along) on the right, plain
                        // along on the left. The box then runs 1 mm beyond the outline.
                        const Point3 inner{std::abs(right - along), std::abs(behind - across), -1};
                        pan = BRepAlgoAPI_Cut(pan, box(inner, {right ? x + 1 : -1, behind ? y + 1 : -1, t}));
                    }
            gp_Trsf to_metres;
            to_metres.SetScaleFactor(1e-3);
            double volume = 0;
            // Signed wedges from the origin add up to the volume of a closed body; 6e-9 brings in
            // the sixth and turns m³ into mm³. A face left without triangles would put the sum far
            // out.
            for (const Triangle& f : BV_TOPOL_facet(occ_new_body(BRepBuilderAPI_Transform(pan, to_metres, true)), 1e-4))
                volume += dot(f.a - Point3{}, cross(f.b - Point3{}, f.c - Point3{})) / 6e-9;
            const double in_x = x - 2 * flange, in_y = y - 2 * flange;
            const double walls = in_x * in_y * height - (in_x - 2 * t) * (in_y - 2 * t) * (height - t);
            // The L at each corner covers 2 * flange * (flange + relief) less the flange² counted
            // twice, that is flange * (flange + 2 * relief).
            const double rim = x * y - in_x * in_y - 4 * flange * (flange + 2 * relief);
            // With no relief about 154405 + 26977 = 181382 mm³ are due. The slivers, left out of
            // the formula, stay well within the 5 allowed.
            EXPECT_NEAR(volume, walls + rim * t, 5) << relief << ' ' << miss;
        }
}
