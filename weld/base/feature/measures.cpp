// Measures between the objects of welds.
#include "weld/base/feature/measures.h"
#include "host/feature/smart.h"
#include "host/part/entity_form.h"
#include "host/part/entity_type.h"
#include "host/part/occurrence.h"
#include "host/pdm/jt.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/faults.h"
#include "weld/base/feature/lookup.h"

using namespace KYR;
using namespace KYR::Weld;

// ---- along curves and faces ---------------------------------------------------------------------------------------

tag_list WELD__ask_corr_edge(tag_span edges, tag_t face) {
    if (edges.empty()) return {};
    tag_list own = weld_modl_ask_face_edges(face);
    // The face's own edges are thinned out, instead of collecting matches for the given ones. That
    // keeps the face's order, and an edge that matches two given edges still appears once. Only
    // ends are compared, not the course between them.
    std::erase_if(own, [&](tag_t edge) {
        return std::ranges::none_of(edges, [&](tag_t given) { return WELD__edges_share_end_points(edge, given); });
    });
    return own;
}

// The curve functions below get their evaluator here, so an object of the wrong form raises the
// same error in each of them.
static CurveEvaluator course_of(tag_t t) {
    if (es0017(t) != EntityForm::curve && es0017(t) != EntityForm::edge)
        ERROR_raise(Fault::not_a_feature, "The object is no curve and no edge");
    return CurveEvaluator(t);
}

std::optional<std::size_t> WELD__get_curve_related_to_face(tag_t face, tag_t curve, tag_span candidates) {
    // With unit vectors, a curve that starts along (1,0,0) on a face with normal (0,0,1) and a
    // candidate along (0,1,0) give the product (0,0,1), which is the normal. A candidate along
    // (0,-1,0) gives its opposite, hence the two tests. One at 45 degrees within the face gives
    // (0,0,0.71) and is refused. The limit allows about 8 degrees off square within the face, but
    // only about half a degree out of it.
    constexpr double near = 0.01;
    const CurveEnds ends = course_of(curve).ends();
    const Vector3 normal = MODL_ask_face_parm(face, ends.start).normal;
    for (std::size_t i = 0; i < candidates.size(); ++i) {
        // The tangent is taken where the candidate is closest to the start, so the two curves need
        // not touch.
        const Vector3 across = cross(ends.start_direction, course_of(candidates[i]).closest(ends.start).tangent);
        if (length(across - normal) <= near || length(across + normal) <= near) return i;
    }
    return std::nullopt;
}

tag_t WELD__cre_sm_dir_tangent_to_crv(tag_t curve, const Point3& p, bool reverse) {
    const CurveEvaluator course = course_of(curve);
    // The fraction is one of length, not of the parameter, which need not advance evenly along a
    // curve. A nearest point 10 along a curve of length 40 gives 0.25.
    const double fraction = course.length(course.first(), course.closest(p).parameter) / course.length();
    return DIRR_create_on_curve(0, curve, fraction, reverse);
}

std::optional<Point3> WELD__project_pt_normal_to_face(const Point3& p, tag_t face) {
    const std::vector<FaceHit> feet = FaceFinder(tag_span{&face, 1}).feet(p);
    return feet.empty() ? std::nullopt : std::optional(feet[0].point);
}

std::optional<Point3> KYR::Weld::AskNearestCurvePlanePoint(tag_t curve, const Point3& p, const Vector3& normal) {
    // The tolerance comes from the curve given. A curve can cross the plane several times, so the
    // crossings are compared by their distance from the point; of equally near ones the first is
    // kept.
    const std::vector<CurveHit> hits = course_of(curve).cut(p, normal, scale_of(curve).tol());
    if (hits.empty()) return std::nullopt;
    return std::ranges::min(hits, {}, [&](const CurveHit& h) { return distance(h.point, p); }).point;
}

// ---- distances ----------------------------------------------------------------------------------------------------

static bool is_facets(tag_t t) { return RM_ask_entity_type(t) == EntityType::facets.type; }
// Facets have a measuring function of their own; this picks the right one for a single place.
static std::optional<MinDist> from_place(const Point3& p, tag_t t) {
    return is_facets(t) ? FACET_measure_distance(p, t) : MIN_point_object(p, t);
}

// Objects go before places: a place is used only where its object is 0. With neither on one side
// no branch applies, and the function ends in the same error as a measurement that found nothing.
MinDist WELD_modl_ask_minimum_dist(tag_t a, tag_t b, const std::optional<Point3>& at_a,
                                   const std::optional<Point3>& at_b) {
    std::optional<MinDist> found;
    if (a && b)
        found = is_facets(a) || is_facets(b) ? FACET_measure_distance(a, b) : s392(a, b);
    else if (b && at_a)
        found = from_place(*at_a, b);
    else if (a && at_b) {
        found = from_place(*at_b, a);
        // This was measured from the place to the object, so the two ends are exchanged to make
        // on_first belong to the first argument again.
        if (found) std::swap(found->on_first, found->on_second);
    } else if (!a && !b && at_a && at_b)
        found = MinDist{distance(*at_a, *at_b), *at_a, *at_b};
    if (!found) ERROR_raise(Fault::measurement_failed, "Measurement failed.");
    return *found;
}

static double tol_of(tag_span objects) { return objects.empty() ? 0 : scale_of(objects[0]).tol(); }
template <class T, class Measure> static std::optional<double>
least_between(std::span<const T> first, std::span<const T> second, double tol, Measure measure) {
    // With a tolerance of 0.01 and distances 5.000, 4.995 and 4.980, the second is not below 4.990
    // and is ignored, while the third replaces the first. Nearly equal distances thus do not
    // displace an earlier one, but the result depends on the order of the lists.
    const auto keep_less = [tol](std::optional<double>& least, double d) {
        if (!least || d < *least - tol) least = d;
    };
    std::optional<double> of_all;
    for (const T& a : first) {
        // The least is found for each first object and then among those, with the tolerance
        // applied both times. The result can therefore lie up to two tolerances above the true
        // minimum. If the second list is empty this stays without a value, and so does the whole
        // result.
        std::optional<double> of_one;
        for (const T& b : second) keep_less(of_one, measure(a, b));
        if (of_one) keep_less(of_all, *of_one);
    }
    return of_all;
}

static std::vector<Point3> places_of(tag_span objects) {
    std::vector<Point3> out;
    for (const tag_t t : objects) {
        // A point is read directly and gets no feature. Only for other objects is the weld looked
        // up, as a jointmark's element has its place in its parameters.
        const FEATURE_RECORD* f = es0017(t) == EntityForm::point ? nullptr : WeldOf(t);
        const Point3 p = ES_ask_coordinates_of_point(IsJointmarkElement(f) ? parms_of<WeldParms>(f)->AskPoint() : t);
        // The weld's point is in the coordinates of its own part, so for an occurrence it must be
        // moved to where the assembly shows it.
        out.push_back(f && OCC_is_occurrence(t) ? OCC_transform_point(t, p) : p);
    }
    return out;
}
std::optional<double> WELD_find_min_dist_with_two_point_set(tag_span first, tag_span second) {
    return least_between<Point3>(places_of(first), places_of(second), tol_of(first),
                                 [](const Point3& a, const Point3& b) { return distance(a, b); });
}
std::optional<double> KYR::Weld::AskMinimumFaceSetDistance(tag_span first, tag_span second) {
    return least_between(first, second, tol_of(first),
                         [](tag_t a, tag_t b) { return WELD_modl_ask_minimum_dist(a, b).distance; });
}
