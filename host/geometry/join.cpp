// The smaller services that weld features lean on.
#include "host/geometry/join.h"
#include "host/geometry/fit.h"
#include "host/math/unit.h"
#include "host/part/body.h"
#include "host/part/entity_type.h"
#include <GeomAdaptor_Curve.hxx>
#include <IntCurvesFace_ShapeIntersector.hxx>

namespace KYR::Join {
Split SplitCurveAtPoint(const Point3& p, double tol, tag_t t) {
    const CurveEvaluator curve(t);
    const BoundedCurve whole = curve_in_work(t);
    // This parameter later bounds the kernel curve in `whole`, so evaluator and curve have to
    // share one parametrisation.
    const double at = curve.closest(p).parameter;
    const auto copy = [&](double from, double to) { return new_curve({whole.curve, from, to}).ask_tag(); };
    if (curve.length(curve.first(), at) <= tol) return {Split::at_start, 0, copy(whole.first, whole.last)};
    if (curve.length(at, curve.last()) <= tol) return {Split::at_end, copy(whole.first, whole.last), 0};
    return {Split::inside, copy(whole.first, at), copy(at, whole.last)};
}

static bool has_faces(tag_t t) {
    const BV_CLASS c = BV_ENTITY_ask_class(PX_ask_ptag_of_ky_eid(t));
    return c == BV_CLASS::face || c == BV_CLASS::body;
}
std::optional<RangeHit> RangeArrayOccurrences(const Point3& p, tag_span entities, double max_distance) {
    // Faces and bodies are gathered for one common search further down; other entities are
    // measured at once.
    std::vector<tag_t> faces;
    std::optional<RangeHit> best;
    for (tag_t t : entities) {
        if (has_faces(t))
            faces.push_back(t);
        else if (const auto d = MIN_point_object(p, t);
                 d && d->distance <= max_distance && (!best || d->distance < best->distance)) {
            const Vector3 towards = unit(p - d->on_second);
            best = RangeHit{d->distance, t, towards, d->on_second};
        }
    }
    // The finder counts within `faces`, not within `entities`, hence the way back through
    // faces[h->index]. At equal distance the hit found before stays.
    if (const auto h = FaceFinder(faces).nearest(p, max_distance); h && (!best || h->distance < best->distance))
        best = RangeHit{h->distance, faces[h->index], h->normal, h->point};
    return best;
}

// The first of equally near objects wins. An object without a distance reports 1e300, which is not
// below the starting value, so a list of such objects ends with index -1 as an empty one does.
template <class F> static Nearest nearest_of(tag_span objects, const F& distance_to) {
    Nearest n{1e300, -1};
    for (int i = 0; i < static_cast<int>(objects.size()); ++i)
        if (const double d = distance_to(objects[i]); d < n.distance) n = {d, i};
    return n;
}
Nearest CalculateMinDistOfObjects(const Point3& p, tag_span objects) {
    return nearest_of(objects, [&](tag_t t) {
        const auto d = MIN_point_object(p, t);
        return d ? d->distance : 1e300;
    });
}
Nearest CalculateMinDistOfCenterPoints(const Point3& p, tag_span objects) {
    return nearest_of(objects, [&](tag_t t) {
        if (has_faces(t)) return distance(p, PX_face_ask_centroid(t));
        // Points are dealt with before the evaluator is made, because what is left is taken as a
        // curve.
        if (RM_ask_entity_type(t) == EntityType::point.type) return distance(p, ES_ask_coordinates_of_point(t));
        const CurveEvaluator c(t);
        return distance(p, c.at_share(0.5).point);
    });
}

std::optional<CurveHit> IntersectPlaneWithKyCurves(const Point3& p, const Vector3& normal, tag_span curves,
                                                   double tol) {
    std::optional<CurveHit> best;
    for (int i = 0; i < static_cast<int>(curves.size()); ++i)
        for (CurveHit h : CurveEvaluator(curves[i]).cut(p, normal, tol))
            if (!best || h.distance < best->distance) {
                // A cut knows a single curve, so the place in the list has to be filled in here.
                h.index = i;
                best = h;
            }
    return best;
}
std::optional<Point3> IntersectCurveBody(BV_ENTITY_t curve, BV_ENTITY_t body, const Point3& near) {
    return occ_call("IntersectCurveBody", [&]() -> std::optional<Point3> {
        const BoundedCurve c = occ_curve(curve);
        IntCurvesFace_ShapeIntersector faces;
        faces.Load(occ_shape(body), 1e-7);
        // The range is widened by 1e-7 at both ends, so that a curve ending just on a face still
        // meets it.
        faces.Perform(new GeomAdaptor_Curve(c.curve, c.first, c.last), c.first - 1e-7, c.last + 1e-7);
        std::optional<Point3> best;
        // Results count from 1. A search that did not finish skips the loop and gives no point.
        for (int i = 1; faces.IsDone() && i <= faces.NbPnt(); ++i)
            if (const Point3 p = occ_point(faces.Pnt(i)); !best || distance(p, near) < distance(*best, near)) best = p;
        return best;
    });
}
tag_t CopyCsys(tag_t t) {
    const PointAndFrame f = DIEDES_UTILS__get_pt_and_dir(t);
    return ES_create_csys(f.point, f.axes);
}
} // namespace KYR::Join
