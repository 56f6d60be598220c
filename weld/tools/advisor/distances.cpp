// How far a weld is from the borders of its sheets, the sheets from each other, and the weld from the first of them.
#include "host/kernel/topology.h"
#include "weld/tools/advisor/checks.h"

namespace KYR::Weld::Advisor {
namespace {
// Goes from a face over every smooth edge that is too near: the sheet does not end there, only its face does.
struct BorderWalk {
    Scene& scene;
    const CheckedWeld& weld;
    Verdict verdict;
    Point3 centre{};                                // of the weld, in the sheet at hand
    std::optional<double> to_border{}, to_smooth{}; // the second counts only when there is no border at all
    std::set<tag_t> seen{};

    // The weld lies on one of its sheets; its way to the border of another one is not measured through their thickness.
    void From(tag_t face) {
        centre = weld.centre;
        if (const auto hit = scene.Nearest(face, centre))
            centre = centre + hit->normal * dot(hit->point - centre, hit->normal);
        Through(face);
    }
    void Through(tag_t face) {
        if (!seen.insert(face).second) return;
        tag_list beyond;
        const auto reach = [&] { return std::max(verdict.limit, to_border.value_or(1e300)) + rounding; };
        scene.EachEdgeNear(face, centre, reach, [&](const Scene::Edge& edge, double exact) {
            if (exact < distance(weld.position, weld.centre)) return; // the hole below a nut
            const double d = weld.RoundedLength(exact);
            const bool too_near = d <= verdict.limit - epsilon;
            if (too_near && edge.smooth) {
                for (const BV_ENTITY_t next : BV_EDGE_ask_faces(edge.entity))
                    beyond.push_back(OCC_establish_beside(face, pxlook(next)));
                return;
            }
            std::optional<double>& least = edge.smooth ? to_smooth : to_border;
            least = std::min(d, least.value_or(d));
            if (!too_near) return;
            if (const tag_t shown = OCC_establish_beside(face, pxlook(edge.entity)); seen.insert(shown).second)
                verdict.Fail({d, verdict.limit, {shown}});
        });
        for (const tag_t next : beyond) Through(next);
    }
    // A sheet that is folded over lies on the stack once more, and ends there, too. No weld goes through its fold.
    void OverFolds(const std::vector<StackedSheet>& sheets) {
        const double reach = std::max(verdict.limit, to_border.value_or(0));
        for (const Hit& outer : WELD_ADV__ask_stack_outer_faces(scene, sheets))
            for (const StackedSheet& sheet : sheets) {
                const double highest = length(sheet.Through()) + weld.limits.maxFaceDistance + scene.scale.tol();
                const NearFaces body = scene.Around(sheet.named.face, outer.point, outer.normal, reach);
                for (const tag_t face : body.Above(outer.point, outer.normal, sheet.Faces()).Tags()) {
                    const auto hit = scene.Nearest(face, outer.point);
                    const double height = hit ? dot(hit->point - outer.point, outer.normal) : 0;
                    const bool is_level = hit && DFM_abs_angle_between_vecs(hit->normal, outer.normal) < 10;
                    if (!is_level || height > highest) continue;
                    if (hit->distance <= height + scene.scale.tol()) {
                        to_border = 0;
                        verdict.Fail({0, verdict.limit, {face}});
                    } else
                        From(face);
                }
            }
    }
};
} // namespace

std::optional<Verdict> WELD_ADV_check_sw_min_edge_dist(Checking& run, CheckedWeld& weld) {
    const bool sealed = !run.SealersOf(weld).empty();
    const double limit = sealed ? weld.limits.minEdgeDistanceWithSealer : weld.limits.minEdgeDistance;
    BorderWalk walk{run.scene, weld, {.limit = limit, .with_sealer = sealed}};
    bool has_all_faces = true;
    for (const WELD_ADV_face_set& set : weld.face_sets) {
        if (const tag_t face = set[0].object.tag) {
            walk.From(face);
        } else {
            walk.verdict.Fail({std::nullopt, limit});
            has_all_faces = false;
        }
    }
    walk.OverFolds(SheetsOfStack(run.scene, weld));
    if (has_all_faces) walk.verdict.value = walk.to_border ? walk.to_border : walk.to_smooth;
    return walk.verdict;
}

// A sheet that ends beside the weld leaves a gap too: as wide as its nearest place is off the axis.
static std::optional<double> gap_between(Scene& scene, const CheckedWeld& weld, tag_t first, tag_t second) {
    const auto a = scene.Nearest(first, weld.position);
    const auto b = a ? scene.Nearest(second, a->point) : std::nullopt;
    const auto back = b ? scene.Nearest(first, b->point) : std::nullopt;
    if (!back) return std::nullopt;
    const Vector3 axis = weld.Face(0) ? scene.Normal(weld.Face(0), weld.position) : a->normal;
    return weld.RoundedLength(std::max(back->distance, length(cross(b->point - a->point, axis))));
}
// A weld may name either side of a sheet, but the gap lies between the sides that face each other.
static std::pair<tag_t, tag_t> facing_sides(const StackedSheet& a, const StackedSheet& b) {
    const Vector3 way = b.Middle() - a.Middle();
    const auto side_towards = [](const StackedSheet& s, const Vector3& other) {
        return dot(s.Through(), other) > 0 ? s.behind->face : s.named.face;
    };
    return {side_towards(a, way), side_towards(b, -way)};
}
std::optional<Verdict> WELD_ADV_check_sw_max_face_dist(Checking& run, CheckedWeld& weld) {
    const std::vector<StackedSheet> sheets = SheetsOfStack(run.scene, weld);
    const std::vector<std::size_t> sets = FaceSetsOf(sheets, weld.face_sets.size());
    std::vector<Finding> gaps;
    for (std::size_t i = 1; i < sets.size(); ++i) {
        gaps.push_back({.value = std::nullopt, .objects = {weld.Face(sets[i - 1]), weld.Face(sets[i])}});
        const auto first = std::ranges::find(sheets, sets[i - 1], &StackedSheet::set),
                   second = std::ranges::find(sheets, sets[i], &StackedSheet::set);
        if (first == sheets.end() || second == sheets.end()) continue;
        const auto [a, b] = facing_sides(*first, *second);
        gaps.back().value = gap_between(run.scene, weld, a, b);
    }
    return VerdictOfLargest(gaps, weld.limits.maxFaceDistance, weld.Decimals());
}

// A weld on the outer side of its stack lies on it, though the sheet that it names first may begin behind another one.
static double distance_to_stack(Scene& scene, const CheckedWeld& weld, double to_first) {
    if (to_first <= weld.limits.maxPointFaceDistance) return to_first;
    double least = to_first;
    for (const Hit& side : WELD_ADV__ask_stack_outer_faces(scene, SheetsOfStack(scene, weld)))
        if (const auto hit = scene.Nearest(side.face, weld.position)) least = std::min(least, hit->distance);
    return least;
}
std::optional<Verdict> WELD_ADV_ckeck_sw_point_face_dist(Checking& run, CheckedWeld& weld) {
    if (weld.face_sets.empty()) return Verdict{};
    Finding away{.value = std::nullopt, .objects = {weld.Face(0)}};
    if (const auto hit = run.scene.Nearest(weld.Face(0), weld.position))
        away.value = weld.RoundedLength(distance_to_stack(run.scene, weld, hit->distance));
    return VerdictOfLargest({away}, weld.limits.maxPointFaceDistance, weld.Decimals());
}
} // namespace KYR::Weld::Advisor
