// Whether the path that was picked for a bead still lies on the bodies that it was picked on.
#include "host/part/in_part.h"
#include "weld/base/geometry/selections.h"
#include "weld/base/plates/face_sets.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/bead/feature.h"
#include "weld/tools/advisor/checks.h"

namespace KYR::Weld::Advisor {
namespace {
struct PathComparison {
    Scene& scene;
    tag_list bodies;
    Verdict verdict{};
    const double tol = scene.scale.tol();
    const double to_work = scale_of(CONTEXT_ask_root_part()).to_kernel * scene.scale.to_part;

    std::optional<Hit> Nearest(const Point3& p) const {
        std::optional<Hit> best;
        for (const tag_t body : bodies)
            if (const auto hit = scene.NearestOnBody(body, p); hit && (!best || hit->distance < best->distance))
                best = hit;
        return best;
    }
    std::optional<double> Away(const Point3& p) { // none: it lies on them
        const auto hit = Nearest(p);
        if (!hit || hit->distance > tol) verdict.passed = false;
        return hit && hit->distance > tol ? std::optional(hit->distance) : std::nullopt;
    }
    std::optional<double> LengthOfEdgeAt(const Point3& p) const {
        std::optional<double> found;
        if (const auto on = Nearest(p); on && on->distance <= tol)
            scene.EachEdgeNear(
                on->face, p, [&] { return found ? -1 : tol; },
                [&](const Scene::Edge& edge, double d) {
                    if (d <= tol) found = scene.Length(edge);
                });
        return found;
    }

    void ComparePoint(tag_t point) {
        const Point3 own = ES_ask_coordinates_of_point(DIEDES_UTILS_OCC_ask_prototype_of_tag(point));
        if (const auto d = Away(Math::apply(PlaceOfWeld(point), own) * to_work))
            verdict.value = std::min(*d, verdict.value.value_or(*d));
    }
    // A curve that keeps one distance was merely offset. One that doesn't, or that runs along an edge of another
    // length, belongs to a shape that the bodies no longer have.
    void CompareCurve(tag_t curve) {
        const Matrix4 place = PlaceOfWeld(curve);
        const CurveEvaluator own(DIEDES_UTILS_OCC_ask_prototype_of_tag(curve));
        const double own_length = own.length(), whole = own_length * length(Math::apply(place, Vector3{to_work, 0, 0}));
        const auto at = [&](double share) {
            return Math::apply(place, own.at(own.parameter_at(share * own_length)).point) * to_work;
        };
        if (const auto edge = LengthOfEdgeAt(at(0.5))) {
            if (std::abs(*edge - whole) > tol) Changed();
            return;
        }
        const int n = static_cast<int>(std::clamp(whole, 10.0, 1000.0));
        for (int k = 0; k < n; ++k) {
            const auto d = Away(at(k / (n - 1.0)));
            if (!verdict.value) verdict.value = d;
            if (d && std::abs(*d - *verdict.value) > tol) return Changed();
        }
    }
    void Changed() {
        verdict.passed = false;
        verdict.guide_changed = true;
    }
};

struct Picked {
    tag_list bodies, path;
};
// As the assembly shows them in that use of the bead's part in which the bead was picked.
Picked picked_for(const WeldBeadParms& bead, tag_t context) {
    const InPartOf use(OCC_is_occurrence(context) ? context : 0);
    const auto shown = [](tag_t t) {
        const tag_t use = UseAtWork(), beside = use && !OCC_is_occurrence(t) ? OCC_find_occurrence(use, t) : 0;
        return beside ? beside : DIEDES_UTILS_OCC_ask_occ_of_tag(t);
    };
    Picked picked;
    for (const tag_t body : FILLWELD_ask_source_bodies_of_objects(OM_ask_object_tag(bead.GetCollectors().top)))
        if (BoxInAssembly(body)) picked.bodies.push_back(shown(body));
    for (const SC_section* path : bead.GetInputPathCollectors())
        if (path) std::ranges::transform(path->AskKyEids(), std::back_inserter(picked.path), shown);
    return picked;
}
} // namespace

Verdict WELD_ADV_check_sw_bead_compare(Checking& run, const CheckedBead& checked) {
    const auto* bead = parms_of<WeldBeadParms>(OM::find_as<FEATURE_RECORD>(checked.feature));
    if (!bead) return {}; // a transformed one has no path of its own
    const Picked picked = picked_for(*bead, checked.context);
    PathComparison paths{run.scene, picked.bodies};
    for (const tag_t t : picked.path) {
        if (OM::find_as<POINT>(DIEDES_UTILS_OCC_ask_prototype_of_tag(t)))
            paths.ComparePoint(t);
        else if (!paths.verdict.guide_changed)
            paths.CompareCurve(t);
    }
    if (paths.bodies.empty() && checked.retained) paths.verdict.passed = false; // its path may have gone with them
    if (auto& away = paths.verdict.value) away = WELD_ADV_round_up(*away, DecimalsIn(run.scene.scale));
    if (!paths.verdict.passed) paths.verdict.Fail({paths.verdict.value, 0, {checked.body}});
    return paths.verdict;
}
} // namespace KYR::Weld::Advisor
