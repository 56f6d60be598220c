// Curves that welds are laid out with.
#include "weld/base/geometry/curve_queries.h"
#include "host/geometry/planar.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/math/box_tree.h"
#include "weld/base/terms/work_place.h"

using namespace KYR::Weld;

namespace {
OwnedList curves_of(BV_span edges, double min_length = 0) {
    OwnedList curves;
    for (const BV_ENTITY_t e : edges)
        if (BVP_EDGE_GetLength(e) > min_length) curves.add(BVP_EDGE_ask_curve(e));
    return curves;
}
} // namespace

namespace KYR::Weld {
ScratchCurve ScratchLine(const Point3& from, const Point3& to) {
    return ScratchCurve(ES_create_line_in_part(PartAtWork(), from, to));
}
static std::optional<Vector3> plane_of(const std::vector<CurveEvaluator>& curves) {
    return CMP_find_planar_normal(curves, HUGE_VAL);
}
std::optional<Vector3> ComputeCurvesPlane(tag_span curves) { return plane_of({curves.begin(), curves.end()}); }
std::optional<Vector3> ComputeCurvesPlane(BV_span curves) { return plane_of({curves.begin(), curves.end()}); }

std::optional<EdgeChain> OrderEdges(BV_span edges, double tol) {
    const std::vector<BV_list> chains = DFM_sort_bv_edges(edges, tol);
    if (chains.size() != 1) return {};
    const CurveEvaluator course(chains[0], tol);
    return EdgeChain{chains[0], course.length() > tol && course.closed(tol)};
}

BV_list NearestChain(const std::vector<BV_list>& chains, const Point3& p) {
    const BV_list* nearest = nullptr;
    double least = 1e300;
    for (const BV_list& chain : chains)
        if (const BV_range_r r = BV_range(chain, p); r && r.distance < least) {
            least = r.distance;
            nearest = &chain;
        }
    return nearest ? *nearest : BV_list{};
}

OwnedList Backwards(BV_span chain) {
    OwnedList curves;
    for (auto c = chain.rbegin(); c != chain.rend(); ++c) curves.add(BV_CURVE_make_curve_reversed(*c));
    return curves;
}

OwnedList SectionOfBody(BV_span bodies, const Point3& p, const Vector3& normal, double min_length, double tol) {
    const Owned plane(BV_PLANE_create(p, normal, VEC3_ask_perpendicular(normal)));
    OwnedList copies;
    BV_list cut;
    for (const BV_ENTITY_t body : bodies) {
        copies.add(BV_ENTITY_copy(body));
        std::ranges::copy(BV_BODY_imprint_plane(copies.get().back(), plane, {.tolerance = tol}).edges,
                          std::back_inserter(cut));
    }
    return curves_of(NearestChain(DFM_sort_bv_edges(cut, tol), p), min_length);
}

Box3 SectionBox(BV_ENTITY_t body, const Point3& p, const Vector3& normal, double tol) {
    const OwnedList section = SectionOfBody(body, p, normal, tol, tol);
    if (section.get().empty()) return BV_TOPOL_find_box(body);
    Box3 box = empty_box;
    for (const BV_ENTITY_t curve : section.get()) grow(box, BV_CURVE_find_box(curve));
    return box;
}

OwnedList ShadowOnBody(BV_ENTITY_t curve, BV_ENTITY_t body, const Vector3& direction, double reach, double tol) {
    const Owned wire(BV_CURVE_make_wire_body(curve, tol)), band(BV_BODY_extrude(wire, direction, -reach, reach));
    const Owned copy(BV_ENTITY_copy(body));
    return curves_of(BV_BODY_imprint_faces(copy, BV_BODY_ask_faces(band), {.tolerance = tol}).edges);
}
} // namespace KYR::Weld

std::vector<CurvePoint> FILLWELD_intersect_curves_with_plane(const Point3& p, const Vector3& normal, tag_span curves,
                                                             double tol) {
    std::vector<CurvePoint> cuts;
    for (const tag_t t : curves) {
        const CurveEvaluator curve(t);
        for (const CurveHit& hit : curve.cut(p, normal, tol)) cuts.push_back(curve.at(hit.parameter));
    }
    return cuts;
}

BV_ENTITY_t WeldFillet_normalize_bcurve_knots(BV_ENTITY_t bcurve) {
    return BV_BCURVE_with_knots_within(bcurve, {0, 1});
}
