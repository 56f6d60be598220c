// Distances, directions and matching edges.
#include "host/pdm/jt.h"
#include "toy_weld.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/faults.h"
#include "weld/base/feature/measures.h"

using namespace test;

// Checks the geometric questions asked about welds: which edges or curves belong with a face,
// which way a curve runs near a place, and how far apart objects are. Expected values follow from
// simple shapes: a web standing on a plate whose top is at z = 0, a half circle and one facet
// triangle. Where there is no answer the result is empty; input of the wrong type raises a fault.
TEST_F(Welds, EdgesAndCurvesAreMatchedWithAFace) {
    // The web's side and its bottom share the edge along the root; the plate's top has no such edge.
    const tag_t bottom = face_at(upper, {50, -5, 0});
    const tag_list root = WELD__ask_corr_edge(weld_modl_ask_face_edges(side), bottom);
    ASSERT_EQ(root.size(), 1u);
    expect_at(CurveEvaluator(root[0]).centroid(), {50, 0, 0});
    EXPECT_TRUE(WELD__ask_corr_edge(root, top).empty());
    EXPECT_EQ(code_of([&] { WELD__ask_corr_edge({&side, 1}, top); }), Fault::not_an_edge);

    const tag_t along = line({10, 10, 0}, {90, 10, 0});
    // The first line rises off the face, the second lies in it at 45 degrees to the given curve,
    // and the third lies in it at right angles. Only the third is accepted, and the answer is its
    // index, 2.
    const tag_list others{line({10, 10, 0}, {10, 10, 9}), line({10, 10, 0}, {20, 20, 0}),
                          line({10, 30, 0}, {10, 0, 0})};
    EXPECT_EQ(WELD__get_curve_related_to_face(top, along, others), 2u);
    EXPECT_FALSE(WELD__get_curve_related_to_face(top, along, tag_span(others).first(2)));

    const tag_t bow = arc({}, 10, 0, 180);
    // The place is off the curve; the nearest point of the arc is its summit (0, 10, 0), where the
    // tangent runs along x.
    const Vector3 tangent = DIRR_ask_direction(WELD__cre_sm_dir_tangent_to_crv(bow, {0, 15, 3}, true));
    EXPECT_NEAR(length(tangent - Vector3{1, 0, 0}), 0, 1e-7);
    EXPECT_EQ(code_of([&] { WELD__cre_sm_dir_tangent_to_crv(top, {}, false); }), Fault::not_a_feature);
    // The plane y = 6 cuts the circle of radius 10 at x = -8 and x = 8, and -8 is nearer to -1.
    expect_at(*AskNearestCurvePlanePoint(bow, {-1, 6, 0}, {0, 1, 0}), {-8, 6, 0}, 1e-7);
    EXPECT_FALSE(AskNearestCurvePlanePoint(bow, {0, 11, 0}, {0, 1, 0}));
    expect_at(*WELD__project_pt_normal_to_face({5, 6, 7}, top), {5, 6, 0});
    // At x = -5 the perpendicular misses the plate.
    EXPECT_FALSE(WELD__project_pt_normal_to_face({-5, 6, 7}, top));
}

TEST_F(Welds, DistancesAreMeasuredBetweenObjectsPlacesAndFacets) {
    auto* facets = OM::create<FacetBody>(part);
    facets->SetCorners(std::vector<Point3>{{0, 10, 7}, {50, 10, 7}, {0, 40, 7}});
    const tag_t triangle = facets->ask_tag(), point = ES_create_point({10, 20, 3});
    const Point3 high{10, 20, 12};
    // The point is 3 above the plate. The two places given as well, at z = 12, do not change that.
    EXPECT_NEAR(WELD_modl_ask_minimum_dist(point, lower, high, high).distance, 3, 1e-9);
    EXPECT_NEAR(WELD_modl_ask_minimum_dist(lower, triangle).distance, 7, 1e-5);
    EXPECT_NEAR(WELD_modl_ask_minimum_dist(triangle, point).distance, 4, 1e-5);
    EXPECT_NEAR(WELD_modl_ask_minimum_dist(triangle, line({5, 15, 9}, {5, 15, 20})).distance, 2, 1e-5);
    // A tag of 0 means that the place takes the part of the second object: z = 12 against the
    // triangle at z = 7.
    const MinDist to_place = WELD_modl_ask_minimum_dist(triangle, 0, {}, high);
    expect_at(to_place.on_first, {10, 20, 7}, 1e-5);
    expect_at(to_place.on_second, high, 1e-5);
    // With neither a tag nor a place there is nothing to measure to.
    EXPECT_EQ(code_of([&] { WELD_modl_ask_minimum_dist(triangle, 0); }), Fault::measurement_failed);

    // What is nearer by less than the tolerance does not count as nearer.
    const double little = TOLER_ask_distance_tol() / 2;
    // The distances are 6, 5 and 5 less half the tolerance. The last is the smallest, but the
    // exact 5 found before it stands.
    const tag_list others{ES_create_point({10, 20, 9}), ES_create_point({15, 20, 3}),
                          ES_create_point({5 + little, 20, 3})};
    EXPECT_EQ(WELD_find_min_dist_with_two_point_set({&point, 1}, others), 5);
    EXPECT_FALSE(WELD_find_min_dist_with_two_point_set(others, {}));
    // The smallest distance over all pairs counts: the underside of the plate is 10 away, its far
    // side 50.
    EXPECT_NEAR(
        *AskMinimumFaceSetDistance({&side, 1}, std::array{face_at(lower, {50, 50, -5}), face_at(lower, {50, 0, -10})}),
        10, 1e-9);
}
