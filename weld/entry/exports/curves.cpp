// The names by which other libraries know curves, cuts and shadows.
#include "weld/entry/exports/curves.h"

using namespace KYR::Weld;

// A curve that is no spline goes straight to kfp_bv_edge. A spline is sampled, and CurveThrough
// tries to lay a simpler curve through the samples. That one replaces the spline only if it exists
// and is not a spline itself; otherwise the given curve is converted as it stands.
tag_t FILLWELD_create_curve_from_bv_curve(BV_ENTITY_t curve, double tol) {
    if (BV_ENTITY_ask_class(curve) == BV_CLASS::bcurve) {
        const CurveEvaluator course(curve);
        std::vector<Point3> points = course.equal_points(17);
        const double metres = tol * pxsfac().to_kernel;
        // A closed course gets its first sample again at the end, so the fit sees the whole round:
        // 17 samples become 18 points.
        if (course.closed(metres)) points.push_back(points[0]);
        // The tolerance of the fit is capped at 1e-8 m, however coarse `tol` is. With a to_kernel
        // of 0.001, a tol of 0.01 gives 1e-5 m, and 1e-8 m is used. A looser fit could turn a
        // spline that merely resembles an arc into one.
        const Owned simple(CurveThrough(points, std::min(metres, 1e-8)));
        if (simple && BV_ENTITY_ask_class(simple) != BV_CLASS::bcurve) return kfp_bv_edge(simple);
    }
    return kfp_bv_edge(curve);
}

tag_t FILLWELD_create_circle(const Point3& centre, double diameter, const Vector3& normal) {
    return ES_create_arc({MTX3_init_z(normal), centre, diameter / 2, 0, 360 * degrees});
}

tag_list FILLWELD_section_body_with_plane(BV_ENTITY_t body, const Point3& p, const Vector3& normal, double min_length,
                                          double tol) {
    const double k = pxsfac().to_kernel;
    // The point and the lengths are scaled to metres; the normal is not, as it only gives a
    // direction.
    const OwnedList section = SectionOfBody(body, p * k, normal, min_length * k, tol * k);
    return each(section.get(), kfp_bv_edge);
}

tag_t FILLWELD_project_curve_to_body(tag_t curve, double tol, BV_ENTITY_t body, const Vector3& direction,
                                     double reach) {
    if (!curve) return 0;
    const double k = pxsfac().to_kernel;
    const OwnedList shadow = ShadowOnBody(Owned(pxcutc(curve)), body, direction, reach * k, tol * k);
    // An empty shadow is answered here, before the edges are joined to one curve.
    return shadow.get().empty() ? 0 : DIEDES_UTILS_curve_from_edges(shadow, tol * k);
}

tag_t FILLWELD_ask_side_curve_of_sheet(BV_ENTITY_t sheet, tag_t path, const Point3& start, const Point3& end,
                                       double tol) {
    const double k = pxsfac().to_kernel;
    // A strip has either one border loop of at least four edges, two short ones and the long
    // sides, or two loops. Two loops are already the two sides; one loop must first be cut apart.
    std::vector<BV_list> sides = BV_BODY_find_laminar_edges(sheet);
    if (sides.size() == 1 && sides[0].size() >= 4) {
        BV_list border = sides[0];
        // The edge nearest to each end point is taken out, which leaves the long sides as separate
        // chains. The search runs over the untouched loop, so that removing the first edge cannot
        // shift the second search to a long side.
        for (const Point3& p : {start, end}) std::erase(border, BV_range(sides[0], p * k).a.entity);
        sides = DFM_sort_bv_edges(border, tol * k);
    } else if (sides.size() != 2) // those of a strip that runs all round
        return 0;
    // The middle of the path (index 1 of start, middle, end) decides which side is nearer.
    const tag_t side =
        DIEDES_UTILS_curve_from_edges(NearestChain(sides, DFM_ask_start_mid_end_pts(path)[1] * k), tol * k);
    if (side && DIE_ADD_ask_parameterized_same(side, path) == 0) CURVE_reverse(side);
    return side;
}

std::optional<Point3> FILLWELD_ask_closest_curve_body_intersection(BV_ENTITY_t curve, BV_ENTITY_t body,
                                                                   const Point3& near) {
    const PART_scale scale = pxsfac();
    const auto p = KYR::Join::IntersectCurveBody(curve, body, near * scale.to_kernel);
    return p ? std::optional(*p * scale.to_part) : std::nullopt;
}

std::optional<CurveHit> FILLWELD_intersect_plane_with_ky_curves(const Point3& p, const Vector3& normal,
                                                                tag_span curves) {
    return KYR::Join::IntersectPlaneWithKyCurves(p, normal, curves, TOLER_ask_distance_tol());
}

std::optional<Projection> FILLWELD_project_point_along_direction(const Point3& p, const Vector3& direction,
                                                                 BV_span bodies, double max_distance) {
    const PART_scale scale = pxsfac();
    const auto hit = ProjectAlong(p * scale.to_kernel, direction, bodies, max_distance * scale.to_kernel);
    if (!hit) return {};
    return Projection{hit->point * scale.to_part, hit->distance * scale.to_part, hit->normal};
}
std::optional<FILLWELD_ray_pick> FILLWELD_pick_faces_along_ray(const Point3& p, const Vector3& direction,
                                                               BV_span faces) {
    const std::vector<FaceHit> hits = FaceFinder(faces).ray(p, direction);
    // Only the distance is converted: 0.25 m with a to_part of 1000 becomes 250, while the point
    // stays in metres.
    if (hits.empty()) return {};
    return FILLWELD_ray_pick{hits[0].point, hits[0].distance * pxsfac().to_part};
}
