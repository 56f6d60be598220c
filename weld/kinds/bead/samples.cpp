// Sampling a path, moving the samples sideways, and fitting a path through them.
#include "weld/kinds/bead/samples.h"
#include "host/geometry/make_curve.h"
#include "host/math/angle.h"
#include "host/math/unit.h"
#include <algorithm>

namespace KYR::Weld::Bead {
namespace {
// Turns a curve into a row of samples, shifts such a row sideways, and fits a curve through a row
// again. SamplesOf leaves the normals empty, so its rows need them before MovedSideways, which
// takes the side from normal and tangent. A sample whose arrival is set is a corner: the fit ends
// one spline there and begins the next. MovedSideways first fits a curve through the unmoved row,
// to measure which moved samples came too near to it.
constexpr double corner = SampleTolerances{}.corner, bend = 12; // DEGREES

SampleTolerances GetSampleTols(const CurveEvaluator& curve, const PART_scale& scale) {
    return {.distance = scale.tol(), .max_step = std::min(scale.mm(7.5), curve.length() / 2), .chord = scale.mm(1)};
}
Vector3 sideways(const Vector3& normal, const Vector3& tangent) { return unit(cross(normal, tangent)); }

// A spline through points that crowd would swing out between them. The ends and the corners stay.
void RemoveBackUpPoints(Samples& samples, double apart) {
    if (samples.size() < 3) return;
    Samples kept{samples.front()};
    for (const Sample& s : std::span(samples).subspan(1)) {
        const bool needed = s.before || &s == &samples.back();
        // At a spacing of 0.5, points at 0, 0.3, 0.6 and a last one at 0.8 leave 0 and 0.8: the
        // last takes the place of 0.6. The first is not replaced.
        if (distance(s.point, kept.back().point) >= apart)
            kept.push_back(s);
        else if (needed && kept.size() > 1)
            kept.back() = s;
        else if (&s == &samples.back())
            kept.push_back(s);
    }
    samples = std::move(kept);
}

// Where the lines along which one is left and the other is met come together, when that lies between the two.
std::optional<Sample> meeting(const Sample& a, const Sample& b) {
    if (a.before || b.before || VEC3_angle_with_sense(a.tangent, b.tangent) <= corner) return {};
    const auto point = h633(a.point, a.point + a.tangent, b.point, sideways(b.up, b.tangent));
    // The point has to lie ahead of a and behind b. Left from (0,0) along X and met at (10,5)
    // along Y it is (10,0), which passes; met at (10,-5) it would lie past b.
    if (!point || dot(*point - a.point, a.tangent) < 0 || dot(b.point - *point, b.tangent) < 0) return {};
    return Sample{{*point, b.tangent, b.up}, Sample::Arrival{a.tangent, a.up}};
}
} // namespace

Samples SamplesOf(tag_t curve) {
    const CurveEvaluator course(curve);
    const SampleTolerances tolerances = GetSampleTols(course, scale_of(curve));
    std::vector<CurveSample> row = course.sample(tolerances);
    // The index stays after an insertion, so the new first half is tested again: an even bend of
    // 40° goes to 20° and then to 10°, under the limit.
    for (std::size_t i = 1; i < row.size();) { // more of them in bends
        const CurveSample &a = row[i - 1], &b = row[i];
        const double t = (a.parameter + b.parameter) / 2;
        const Point3 middle = course.at(t).point;
        // The tangent before b keeps a corner at b out of the bend. The second test ends the
        // halving where the middle is as good as on the chord.
        if (VEC3_angle_with_sense(a.tangent, course.tangent_before(b.parameter)) > bend &&
            !PNT3_is_colinear(a.point, b.point, middle, tolerances.distance))
            row.insert(row.begin() + static_cast<std::ptrdiff_t>(i), {t, middle, course.tangent(t), false});
        else
            ++i;
    }
    Samples samples;
    for (const CurveSample& s : row)
        samples.push_back(
            {{s.point, s.tangent, {}},
             s.corner ? std::optional(Sample::Arrival{course.tangent_before(s.parameter), {}}) : std::nullopt});
    // Both ends of a ring with a corner at its closing point get the same pair of directions, so
    // that they move alike and the ring stays closed.
    if (const CurveEnds ends = course.ends();
        course.closed(tolerances.distance) && VEC3_angle_with_sense(ends.end_direction, ends.start_direction) > corner)
        for (Sample* closing : {&samples.front(), &samples.back()}) {
            closing->before = {ends.end_direction, {}};
            closing->tangent = ends.start_direction;
        }
    return samples;
}

ScratchCurve FitSplineThruPoints(Samples samples, const Record& bead) {
    RemoveBackUpPoints(samples, bead.scale.mm(0.5));
    if (samples.size() > 3 && distance(samples.front().point, samples.back().point) <= bead.tol)
        samples.back().point = samples.front().point;
    const double to_kernel = bead.scale.to_kernel;
    constexpr double exact = 1e-7; // metres; points so near to a line or a circle give that
    OwnedList curves;
    std::vector<Point3> run;
    for (const Sample& s : samples) {
        run.push_back(s.point * to_kernel);
        // A corner ends one run and starts the next, so the two share its point: seven samples
        // with a corner at the fourth give 1 to 4 and 4 to 7.
        if (run.size() < 2 || (!s.before && &s != &samples.back())) continue;
        if (const BV_ENTITY_t curve = CurveThrough(run, exact); curve != BV_ENTITY_null) curves.add(curve);
        run = {run.back()};
    }
    return ScratchCurve(curves.get().empty() ? 0 : DIEDES_UTILS_curve_from_edges(curves, bead.tol * to_kernel));
}

Samples MovedSideways(const Samples& samples, double by, const Record& bead) {
    const auto way = [&](const Sample& s) {
        const Vector3 side = sideways(s.up, s.tangent);
        return Mitre(side, s.before ? sideways(s.before->up, s.before->tangent) : side) * by;
    };
    const ScratchCurve fitted = FitSplineThruPoints(samples, bead);
    if (!fitted) return {};
    const CurveEvaluator origin(fitted);
    // Moved by 10 with a tolerance of 0.01, a sample nearer than 9.94 to the path is swallowed.
    // The slack spares those that small errors of the fit bring nearer.
    const double clear = 0.995 * std::abs(by) - bead.tol;

    Samples moved;
    bool after_gap = false;
    for (Sample s : samples) {
        s.point = s.point + way(s);
        const bool swallowed = origin.closest(s.point).distance < clear;
        if (!swallowed) {
            if (const auto between = after_gap && !moved.empty() ? meeting(moved.back(), s) : std::nullopt)
                moved.push_back(*between);
            moved.push_back(s);
        }
        after_gap = swallowed;
    }
    if (origin.closed(bead.tol) && moved.size() > 2 &&
        after_gap) { // the closing point was swallowed: the ring gets another
        if (const auto between = meeting(moved.back(), moved.front())) moved.insert(moved.begin(), *between);
        moved.push_back(moved.front());
    }
    return moved;
}
} // namespace KYR::Weld::Bead
