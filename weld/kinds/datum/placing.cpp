// Nearest places on picked faces, and the middle of picked holes and slots.
#include "weld/kinds/datum/placing.h"
#include "host/geometry/planar.h"
#include "host/kernel/topology.h"
#include "host/math/unit.h"
#include "host/part/body.h"
#include "host/part/occurrence.h"
#include "host/part/xform.h"
#include "weld/base/geometry/face_queries.h"
#include "weld/base/plates/placed_faces.h"
#include <algorithm>

namespace KYR::Weld {
std::vector<SC_rule> RulesSeenFrom(tag_t work_part, const SC_collector& picked, tag_t shown) {
    std::vector<SC_rule> rules = picked.AskRules();
    if (work_part == picked.ask_part()) return rules;
    if (OCC_is_occurrence(shown)) {
        const tag_t use = OCC_ask_part_occurrence(shown);
        for (SC_rule& rule : rules)
            rule = SC_make_rule(rule.type, each(rule.seeds, [&](tag_t t) {
                                    return rule.xform ? XFORM_assy_context_ask_occ(rule.xform, use, t)
                                                      : OCC_establish_occurrence(use, t);
                                }));
        return rules;
    }
    SC_base* copy = picked.Copy(work_part);
    rules = copy->AskRules();
    OM::destroy(copy);
    return rules;
}

// ---- principal directions -----------------------------------------------------------------------------------------

std::optional<AxisFlags> AskAxesAcross(const Vector3& d) {
    const auto is_zero = [](double v) { return std::abs(v) <= EQ_ask_length_tolerance(); };
    const AxisFlags across{is_zero(d.x), is_zero(d.y), is_zero(d.z)};
    return std::ranges::count(across, true) == 2 ? std::optional(across) : std::nullopt;
}
AxisFlags Moved(const AxisFlags& axes, const Matrix4& way) {
    const Matrix3 part;
    const std::array own{part.x, part.y, part.z};
    std::array<std::size_t, 3> goals{0, 1, 2}, best = goals;
    double most = 0;
    do { // no two axes go to one
        double fit = 0;
        for (std::size_t i = 0; i < goals.size(); ++i)
            fit += std::abs(dot(unit(Math::apply(way, own[i])), own[goals[i]]));
        if (fit > most + 1e-9) most = fit, best = goals;
    } while (std::ranges::next_permutation(goals).found);
    AxisFlags moved{};
    for (std::size_t i = 0; i < best.size(); ++i) moved[best[i]] = axes[i];
    return moved;
}
Vector3 AskClosestPrincipalAxis(const Vector3& d) {
    const Matrix3 part;
    const Vector3 axis = std::array{part.x, part.y, part.z}[ClosestPrincipalAxis(d)];
    return dot(axis, d) > 0 ? Vector3{} - axis : axis;
}
double SnapToGrid(double coordinate, double grid) {
    if (!(grid > 0)) ERROR_raise(Fault::wrong_argument, "The spacing of the grid must be above zero");
    return std::round(coordinate / grid) * grid;
}

// ---- on faces -----------------------------------------------------------------------------------------------------

std::optional<Point3> ProjectOntoFaces(const SC_collector& faces, const Point3& p, const Vector3& direction) {
    const PART_scale scale = scale_of(faces.ask_part());
    const auto hit = ProjectAlong(p * scale.to_kernel, direction, PlaceFaces(&faces).faces(), 0);
    return hit ? std::optional(hit->point * scale.to_part) : std::nullopt;
}

// ---- in holes and slots -------------------------------------------------------------------------------------------

std::optional<Seed> FindFaceAroundOpening(const SC_collector& edges, const Point3& centre, const Vector3& axis) {
    const auto picked = edges.AskEntities();
    if (picked.empty() || !OM::find_as<EREF>(picked[0].entity)) return {};
    const auto lean = [&](const Seed& at) { return DFM_abs_angle_between_vecs(at.normal, axis); };
    std::optional<Seed> best;
    for (const BV_ENTITY_t face : BV_EDGE_ask_faces(PX_ask_ptag_of_ky_eid(picked[0].entity)))
        if (const auto at = SeedOn({pxlook(face), picked[0].xform}, centre))
            if (!best || lean(*at) < lean(*best)) best = at;
    return best;
}

// A hole consists of arcs round one centre, a slot of arcs round two and of straight sides.
static Opening by_its_arcs(std::span<const CurveEvaluator> curves, double tol) {
    std::vector<Point3> centres;
    int lines = 0;
    for (const CurveEvaluator& curve : curves) {
        const auto points = CMP_sample_curves({&curve, 1});
        if (const auto line = LSFIT_line_to_points_3d(points); line && line->deviation <= tol)
            ++lines;
        else if (const auto arc = LSFIT_circle_to_points_3d(points); arc && arc->deviation <= tol)
            if (std::ranges::none_of(centres, [&](const Point3& c) { return distance(c, arc->centre) <= tol; }))
                centres.push_back(arc->centre);
    }
    if (centres.size() == 1 && !lines) return {Opening::Shape::hole, centres[0]};
    if (centres.size() == 2 && lines >= 2)
        return {Opening::Shape::slot, middle(centres[0], centres[1]), {}, centres[1] - centres[0]};
    return {};
}
// The box lies in the plane that fits best, along the longest curve.
static Opening by_its_box(std::span<const CurveEvaluator> curves) {
    const auto plane = LSFIT_plane_to_points(CMP_sample_curves(curves));
    if (!plane) return {};
    constexpr int per_curve = 1025; // so many that no arc bulges out between two of them by what could be measured
    std::vector<Point3> points;
    for (const CurveEvaluator& c : curves) std::ranges::copy(c.equal_points(per_curve), std::back_inserter(points));
    const auto& longest = *std::ranges::max_element(curves, {}, [](const CurveEvaluator& c) { return c.length(); });
    const Matrix3 axes = MTX3_init_y_z(longest.ends().start_direction, plane->normal);
    Opening opening{Opening::Shape::other, plane->origin, plane->normal};
    std::vector<double> lengths;
    for (const Vector3& axis : {axes.x, axes.y, axes.z}) {
        const auto along = [&](const Point3& p) { return dot(p - plane->origin, axis); };
        const auto [low, high] = std::ranges::minmax(points, {}, along);
        opening.centre = opening.centre + axis * ((along(low) + along(high)) / 2);
        lengths.push_back(along(high) - along(low));
    }
    if (lengths[1] > 1.999 * lengths[0]) opening.along = axes.y;
    if (lengths[0] > 1.999 * lengths[1]) opening.along = axes.x;
    return opening;
}

// What a fit leaves of a principal direction must still be one.
static Vector3 straightened(const Vector3& v) {
    const Vector3 axis = AskClosestPrincipalAxis(-v);
    return VEC3_is_parallel(axis, v, 1e-9) ? axis : v;
}

Opening FormOfOpening(std::span<const CurveEvaluator> rim, double tol) {
    Opening opening = by_its_arcs(rim, tol);
    if (opening.shape == Opening::Shape::other) return by_its_box(rim);
    opening.inward = CMP_find_planar_normal(rim, tol);
    return opening;
}
Opening MeasureOpening(const SC_collector& edges, double tol) {
    std::vector<CurveEvaluator> curves;
    for (const SC_entity& e : edges.AskEntities())
        if (OM::find_as<EREF>(e.entity) || OM::find_as<CURVE>(e.entity))
            curves.emplace_back(std::array{PlacedCurve{e.entity, false, XFORM_ask_xform(e.xform)}}, edges.ask_part());
    if (curves.empty()) return {};

    Opening opening = FormOfOpening(curves, tol);
    if (!opening.inward) return opening;
    const auto face = FindFaceAroundOpening(edges, opening.centre, *opening.inward);
    opening.inward = straightened(face && dot(face->normal, *opening.inward) > 0 ? -*opening.inward : *opening.inward);
    return opening;
}
} // namespace KYR::Weld
