// Faces, edges and loops, above all of closed surfaces.
#include "host/kernel/modify.h"
#include "host/kernel/topology.h"
#include "tests/shapes.h"
#include <BRepAlgoAPI_Splitter.hxx>
#include <algorithm>
#include <gp_Pln.hxx>
#include <gtest/gtest.h>

// Open CASCADE closes a cylinder's wall with a seam edge that the face uses twice. The queries
// must hide it: what counts are the two circles, each a closed edge with one vertex.
TEST(Topology, a_tube_has_two_round_edges_and_no_seam) {
    const BV_ENTITY_t tube = shapes::tube(0.025, 0.1);
    EXPECT_EQ(BV_BODY_ask_type(tube), BV_BODY_TYPE::sheet);
    EXPECT_EQ(BV_BODY_ask_edges(tube).size(), 2u);
    EXPECT_EQ(BV_BODY_ask_vertices(tube).size(), 2u);
    EXPECT_EQ(BV_BODY_find_laminar_edges(tube).size(), 2u);
    const BV_list loops = BV_FACE_ask_loops(BV_BODY_ask_faces(tube)[0]);
    ASSERT_EQ(loops.size(), 2u);
    for (const BV_ENTITY_t l : loops) {
        // Neither circle encloses the other on the wall; both run round it, so neither is an outer
        // or an inner loop.
        EXPECT_EQ(BV_LOOP_ask_type(l), BV_LOOP_TYPE::winding);
        ASSERT_EQ(BV_LOOP_ask_edges(l).size(), 1u);
        const BV_ENTITY_t edge = BV_LOOP_ask_edges(l)[0];
        EXPECT_EQ(BV_EDGE_ask_type(edge), BV_EDGE_TYPE::closed);
        // One face uses the edge, so there is one fin. The vertex below still lists two oriented
        // edges, because the closed edge both starts and ends there.
        EXPECT_EQ(BV_EDGE_ask_fins(edge).size(), 1u);
        EXPECT_EQ(BV_VERTEX_ask_oriented_edges(BV_EDGE_ask_vertices(edge)[0]).size(), 2u);
        EXPECT_NEAR(BVP_EDGE_GetLength(edge), 0.025 * 2 * std::numbers::pi, 1e-9);
    }
    // The move comes last because it invalidates the loop handles used above. The edges are asked
    // for again and must still number two.
    BV_BODY_transform(tube, BV_TRANSF_create_translation({1, 0, 0}));
    EXPECT_FALSE(BV_ENTITY_is(loops[0])) << "loops go when the body changes";
    EXPECT_EQ(BV_BODY_ask_edges(tube).size(), 2u);
}

TEST(Topology, a_tube_cut_along_its_seam_has_an_edge_there) {
    const BV_ENTITY_t tube = shapes::tube(0.025, 0.1);
    BRepAlgoAPI_Splitter splitter; // a plane through the seam leaves two half pipes
    TopTools_ListOfShape a, b;
    // The splitter works on the tube's own shape. The non-destructive mode has to be set before
    // Build, so that the arguments are not modified on the way.
    a.Append(occ_shape(tube));
    b.Append(BRepBuilderAPI_MakeFace(gp_Pln(gp::Origin(), gp::DY()), -0.1, 0.1, -0.2, 0.2).Face());
    splitter.SetArguments(a);
    splitter.SetTools(b);
    splitter.SetNonDestructive(true);
    splitter.Build();
    const occ_images images = occ_images_of(splitter);
    // The handle of the tube takes over the split shape. The images, read from the finished
    // splitter, tell what became of the old parts.
    occ_adopt(tube, splitter.Shape(), {}, images);
    ASSERT_EQ(BV_BODY_ask_faces(tube).size(), 2u);
    // The plane y = 0 meets the wall at +x and at -x. The seam now lies between two different
    // faces, and so it counts as an ordinary edge like the one opposite.
    EXPECT_EQ(BVP_FACE_ask_common_edges(BV_BODY_ask_faces(tube)[0], BV_BODY_ask_faces(tube)[1]).size(), 2u);
    const BV_ENTITY_t half = occ_new_body(occ_shape(BV_BODY_ask_faces(tube)[0]));
    ASSERT_EQ(BV_BODY_find_laminar_edges(half).size(), 1u);
    // Taken alone, the half pipe has a single border of two half circles and two straight edges.
    EXPECT_EQ(BV_BODY_find_laminar_edges(half)[0].size(), 4u);
}

TEST(Topology, loops_are_told_apart) {
    struct Case {
        const char* name;
        BV_ENTITY_t face;
        std::vector<BV_LOOP_TYPE> loops;
    };
    using enum BV_LOOP_TYPE;
    // Changes the body in place and returns its faces as they are after the cut.
    const auto cut = [](BV_ENTITY_t body, BV_ENTITY_t tool) {
        BV_BODY_boolean_2(body, tool, {.function = BV_subtract, .keep = {}});
        return BV_BODY_ask_faces(body);
    };
    const BV_ENTITY_t plate = shapes::slab(0.1, 0.1, 0.01);
    const auto hole = [](double x) { return BV_BODY_create_solid_cyl({x, 0, -0.05}, {0, 0, 1}, {1, 0, 0}, 0.01, 0.1); };
    cut(plate, hole(-0.03));
    const BV_list plate_faces = cut(plate, hole(0.03));
    const BV_ENTITY_t top = BVP_BODY_FindClosestFace(plate, {0, 0, 0.01});
    // The slot crosses the seam of the wall, at +x.
    const BV_ENTITY_t slotted =
        cut(shapes::tube(0.025, 0.1),
            BV_BODY_create_solid_block({0.025, 0, 0.04}, {0, 0, 1}, {1, 0, 0}, 0.02, 0.01, 0.02))[0];
    // Two equal balls, because the cut changes one of them and the test also needs a sphere that
    // is still whole.
    const BV_ENTITY_t ball = BV_BODY_create_solid_sphere({}, {0, 0, 1}, {1, 0, 0}, 0.05);
    const BV_ENTITY_t whole_ball = BV_BODY_create_solid_sphere({}, {0, 0, 1}, {1, 0, 0}, 0.05);
    // Takes away the half below z = 0. The cap that is left has one border, which counts as an
    // outer loop although the whole sphere has none.
    cut(ball, BV_BODY_create_solid_block({0, 0, -1}, {0, 0, 1}, {1, 0, 0}, 1, 1, 1));
    const Case cases[] = {
        {"plate with two holes", top, {outer, inner, inner}},
        {"slotted tube", slotted, {winding, winding, inner}},
        {"cap of a sphere", BVP_BODY_FindClosestFace(ball, {0, 0, 1}), {outer}},
        {"sphere", BV_BODY_ask_faces(whole_ball)[0], {}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        std::vector<BV_LOOP_TYPE> found;
        for (const BV_ENTITY_t l : BV_FACE_ask_loops(c.face)) found.push_back(BV_LOOP_ask_type(l));
        // Both lists are sorted, so the comparison covers kinds and numbers but not order. That
        // the outer loop comes first is checked separately below.
        std::sort(found.begin(), found.end());
        auto expected = c.loops;
        std::sort(expected.begin(), expected.end());
        EXPECT_EQ(found, expected);
    }
    EXPECT_EQ(BV_LOOP_ask_type(BV_FACE_ask_loops(top)[0]), outer);
    // Open CASCADE gives a sphere a seam and vertices at its poles; these must not show.
    EXPECT_TRUE(BV_BODY_ask_vertices(whole_ball).empty());
    const BV_list regions = BV_BODY_ask_regions(plate);
    // The space outside comes first, then the material.
    ASSERT_EQ(regions.size(), 2u);
    EXPECT_FALSE(BV_REGION_is_solid(regions[0]));
    EXPECT_TRUE(BV_REGION_is_solid(regions[1]));
    // The six sides of the slab and the walls of the two holes.
    EXPECT_EQ(plate_faces.size(), 8u);
}

TEST(Topology, folded_sheets_know_their_neighbours_and_borders) {
    const BV_ENTITY_t sheet =
        shapes::folded_sheet({{0, 0, 0}, {0.1, 0, 0}, {0.2, 0.01, 0}, {0.2, 0.1, 0}}, {0, 0, 0.05});
    const BV_list faces = BV_BODY_ask_faces(sheet);
    ASSERT_EQ(faces.size(), 3u);
    EXPECT_EQ(BVP_FACE_FindAllAdjacentFaces(faces[1]), (BV_list{faces[0], faces[2]}));
    const BV_list slight = BVP_FACE_ask_common_edges(faces[0], faces[1]),
                  sharp = BVP_FACE_ask_common_edges(faces[1], faces[2]);
    ASSERT_EQ(slight.size(), 1u);
    EXPECT_TRUE(BV_EDGE_is_smooth(slight[0], 0.1)); // bent by 0.0997
    EXPECT_FALSE(BV_EDGE_is_smooth(slight[0], 0.09));
    // The second fold turns by pi / 2 - 0.0997, about 1.47, far above the limit.
    EXPECT_FALSE(BV_EDGE_is_smooth(sharp[0], 0.5));

    const auto border = BV_BODY_find_laminar_edges(sheet);
    ASSERT_EQ(border.size(), 1u);
    // Three edges below, three above and one at either end. The two folds are shared by faces and
    // do not belong to the border.
    ASSERT_EQ(border[0].size(), 8u);
    for (std::size_t i = 0; i < 8; ++i) { // each edge starts where the one before ends
        const auto a = BV_EDGE_ask_vertices(border[0][i]), b = BV_EDGE_ask_vertices(border[0][(i + 1) % 8]);
        // The vertices of an edge may come in either order, so four pairings are tried; the
        // remainder by 8 also ties the last edge to the first.
        EXPECT_TRUE(a[0] == b[0] || a[0] == b[1] || a[1] == b[0] || a[1] == b[1]) << i;
    }
    // The curve on the face has the face on its left.
    for (const BV_ENTITY_t e : BV_FACE_ask_edges(faces[0])) {
        const BV_ENTITY_t c = BV_EDGE_curve_on_face(e, faces[0]);
        const BV_point_on on = BV_CURVE_eval_with_tangent(c, BVP_CURVE_ask_middle_parameter(c)),
                          mid = BVP_FACE_GetMidFaceNormal(faces[0]);
        // Normal cross tangent points to the left: with the normal along z and the tangent along x
        // it gives y. The face is a rectangle, so its middle lies on that side of each of its
        // edges.
        EXPECT_GT(dot(cross(mid.normal, on.tangent), mid.point - on.point), 0);
    }
}
