// A curve is dropped on the faces of a bead, sample by sample, and its ends are brought to their border.
#include "weld/kinds/bead/faults.h"
#include "weld/kinds/bead/samples.h"
#include <algorithm>
#include <ranges>

namespace KYR::Weld {
using namespace Bead;

// Lays a curve on the faces of a bead and gives back samples with tangents and normals, along with
// a flag that tells whether they have left the curve. GetPointsTangentsNormals takes the foot of
// each sample from laid_on, drops the samples that have no face under them unless the bead lies in
// space, carries the ends to the border and lets follow compare the outcome with the curve.
// Stations takes a path and only looks up its normals.
constexpr double upright = 9; // DEGREES from the normal, within which a path gives its profile no direction

static std::vector<Faces::Laid> laid_on(const Faces& ground, tag_t curve, bool stays_in_space) {
    std::vector<Faces::Laid> row;
    for (Sample s : SamplesOf(curve)) {
        const Faces::Foot foot = ground.foot_of(s.point, s.tangent);
        s.up = foot.normal;
        // A corner holds a second tangent, that of the stretch before it. Its foot is looked up as
        // well, so that each side of the corner gets its own normal.
        if (s.before) s.before->up = ground.foot_of(s.point, s.before->tangent).normal;
        if (!stays_in_space) s.point = foot.point;
        if (DFM_abs_angle_between_vecs(s.tangent, s.up) > upright) row.push_back({s, foot});
    }
    return row;
}

// A ring that was drawn from above a fold begins on the fold.
static Samples from_a_corner(const Faces& ground, std::vector<Faces::Laid> ring) {
    std::erase_if(ring, &Faces::Laid::IsAboveAFold);
    if (ring.empty()) return {};
    // The first sample is repeated so that Over also sees the step from the last one to the first.
    // The copy comes off again before the rotation, which would otherwise leave it in the middle.
    ring.push_back(ring.front());
    Samples samples = ground.Over(std::move(ring));
    samples.pop_back();
    // With a `before` on B alone, A, B, C becomes B, C, A, and B is then added to close the ring.
    // Without any `before` the order stays.
    std::ranges::rotate(samples, std::ranges::find_if(samples, [](const Sample& s) { return s.before.has_value(); }));
    samples.push_back(samples.front());
    return samples;
}

static bool follow(const Samples& samples, const CurveEvaluator& curve, double tol) {
    const CurveEnds ends = curve.ends();
    // The ends are compared too, since samples that stop short of the end of the curve still lie
    // on it. Needs at least one sample.
    return distance(samples.front().point, ends.start) <= tol && distance(samples.back().point, ends.end) <= tol &&
           std::ranges::all_of(samples, [&](const Sample& s) { return curve.closest(s.point).distance <= tol; });
}

Sampled BeadData::GetPointsTangentsNormals(tag_t curve, Ends extended) const {
    const Faces& ground = Ground();
    const bool in_space = m_bead.location == Location::InSpace;
    std::vector<Faces::Laid> row = laid_on(ground, curve, in_space);
    if (in_space) return {each(row, &Faces::Laid::sample)};

    const CurveEvaluator course(curve);
    const bool ring = course.closed(m_bead.tol);
    if (ring && std::ranges::any_of(row, &Faces::Foot::IsOffTheFaces, &Faces::Laid::foot))
        ERROR_raise(Fault::no_bead_path, "The bead has no path: its ring leads off the faces that it is to lie on");
    const auto counts = [](const Faces::Laid& laid) { return laid.foot.under; };
    const auto up_to_border = [&](auto&& from_the_end, double sense, bool extends) {
        const auto on = std::ranges::find_if(from_the_end, counts);
        // If the third sample is the first with a face under it, the curve comes in from beside
        // the faces: it is cut at the border, and the second sample goes along as the point
        // beyond. If the first sample counts already, the end moves only when `extends` is set.
        const bool is_cut = on != from_the_end.begin();
        if (ring || on == from_the_end.end() || !(is_cut || extends)) return Samples{};
        return ground.UpToBorder(on->sample, on->sample.tangent * sense,
                                 is_cut ? std::optional(std::prev(on)->sample.point) : std::nullopt);
    };
    // Both ends must be found before the erase below, because a cut shows only by the samples that
    // lie off the faces.
    Samples samples = Backwards(up_to_border(row, -1, extended.start)),
            end = up_to_border(row | std::views::reverse, 1, extended.end);
    const bool from_a_fold = ring && !row.empty() && (row.front().IsAboveAFold() || !counts(row.front()));
    std::erase_if(row, std::not_fn(counts));
    if (row.empty()) return {};
    std::ranges::copy(from_a_fold ? from_a_corner(ground, std::move(row)) : ground.Over(row),
                      std::back_inserter(samples));
    std::ranges::copy(end, std::back_inserter(samples));
    const bool moved = !follow(samples, course, 2 * m_bead.tol);
    return {std::move(samples), moved};
}

std::vector<PathStation> BeadData::Stations(tag_t preview) const {
    constexpr double turned_round = -0.9999;
    std::vector<PathStation> stations;
    Vector3 before;
    for (const Sample& s : SamplesOf(preview)) {
        if (dot(s.before ? s.before->tangent : before, s.tangent) < turned_round)
            ERROR_raise(Fault::no_bead_path, "The path of the bead runs back on itself; do its paths overlap?");
        // Kept also for a sample that is left out below, so that the next one is compared with its
        // true neighbour.
        before = s.tangent;
        if (const Vector3 up = Ground().foot_of(s.point, s.tangent).normal;
            DFM_abs_angle_between_vecs(s.tangent, up) > upright)
            stations.push_back({s.point, s.tangent, up});
    }
    return stations;
}
} // namespace KYR::Weld
