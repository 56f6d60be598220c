// What lies below a place of a bead, and how its path goes on over folds and steps.
#include "weld/kinds/bead/faces.h"
#include "host/math/unit.h"
#include "weld/base/geometry/curve_queries.h"
#include <algorithm>

namespace KYR::Weld {
// Sets points of a bead's path down on the picked faces and finds the way the path takes across
// them. A point goes through foot_of, which gives the face below it and the normal there. Over
// takes a whole row of such places and fills in folds and steps, for which between cuts the faces
// with a plane and along samples the section curve. UpToBorder walks a section of the same sort
// out to the edge of the faces. Points come and go in part units, while finder, section and curve
// work in kernel units, so m_scale stands at each crossing.
double AskChordVectorAngle(const Point3& a, const Point3& b, const Vector3& v) {
    return DFM_abs_angle_between_vecs(a - b, v);
}
} // namespace KYR::Weld

namespace KYR::Weld::Bead {
// In a corner the two directions also change places. A path that comes along +X and leaves along
// +Y comes along -Y and leaves along -X once it is reversed.
Samples Backwards(Samples samples) {
    std::ranges::reverse(samples);
    for (Sample& s : samples) {
        // Both are copies taken before the sample is overwritten. Without a corner the arrival
        // equals the departure, and only the tangent flips.
        const Sample::Arrival goes{-s.tangent, s.up}, comes = s.before.value_or(Sample::Arrival{s.tangent, s.up});
        s.tangent = -comes.tangent, s.up = comes.up;
        if (s.before) s.before = goes;
    }
    return samples;
}
// For unit vectors. At 60 degrees the dot product is 0.5, so the sum is divided by 1.5 and reaches
// exactly 1 along each of them. The floor of 0.01 avoids a division by zero for opposite
// directions and keeps the result shorter than about 14.2.
Vector3 Mitre(const Vector3& a, const Vector3& b) { return (a + b) * (1 / std::max(1 + dot(a, b), 0.01)); }

Faces::Faces(const SC_collector* picked, const Record& bead)
    : m_placed(PlaceFaces(picked, bead.inference == FaceInference::TangentFaces ? std::optional(bead.tangent_angle)
                                                                                : std::nullopt)),
      m_faces(m_placed.faces()), m_finder(m_faces), m_scale(bead.scale), m_tol(bead.tol) {}

// A path that crosses a fold lies flat on one of its faces on either side. One along the fold leans on both.
static Vector3 normal_beside(const std::vector<FaceHit>& hits, const Vector3& path) {
    constexpr double flat = 0.02;
    // This is 0 where the path lies in the face and 1 where it runs along the normal.
    const auto slope = [&path](const FaceHit& hit) { return std::abs(dot(hit.normal, path)); };
    const double least = slope(std::ranges::min(hits, {}, slope));
    Vector3 sum;
    // With normals Z and X, a path along X has slopes 0 and 1 and gets Z alone. A path along Y has
    // 0 twice and gets the direction halfway between them.
    for (const FaceHit& hit : hits)
        if (slope(hit) <= least + flat) sum = sum + hit.normal;
    // Opposite normals cancel out and leave no direction, so the first hit decides.
    return length(sum) > flat ? unit(sum) : hits.front().normal;
}

Faces::Foot Faces::foot_of(const Point3& p, const Vector3& path) const {
    constexpr double straight_above = 3; // DEGREES
    const auto foot = [&](const std::vector<FaceHit>& hits) -> Foot {
        const Point3 on = hits.front().point * m_scale.to_part;
        const double d = hits.front().distance * m_scale.to_part;
        const auto is_below = [&](const FaceHit& hit) {
            return AskChordVectorAngle(p, on, hit.normal) < straight_above;
        };
        // Within twice the tolerance the line from foot to point is too short for its angle to
        // mean much, so distance alone counts there.
        return {on, normal_beside(hits, unit(path)), each(hits, &FaceHit::index), d,
                d <= 2 * m_tol || std::ranges::any_of(hits, is_below)};
    };
    const Foot nearest = foot(m_finder.all_nearest(p * m_scale.to_kernel, m_tol * m_scale.to_kernel));
    // The nearest face may be one whose edge is close by at the side, while the point stands over
    // another that is farther down.
    if (nearest.IsOffTheFaces() && m_faces.size() > 1) // it may lie above another one
        if (const auto others = m_finder.feet(p * m_scale.to_kernel); !others.empty()) return foot({others.front()});
    return nearest;
}

// ---- ways over them -----------------------------------------------------------------------------------------------

Samples Faces::along(const CurveEvaluator& line, double from, double to) const {
    Samples way;
    for (const CurveSample& s : line.sample({.distance = m_tol * m_scale.to_kernel, .chord = 5e-5})) {
        // Both ends are left out, since the callers have them already or add them themselves.
        if (s.parameter <= std::min(from, to) || s.parameter >= std::max(from, to)) continue;
        const Point3 p = s.point * m_scale.to_part;
        way.push_back({{p, s.tangent, foot_of(p, s.tangent).normal}});
        const Vector3 comes = line.tangent_before(s.parameter);
        // The sample itself carries the way on from the corner, and `before` the way into it, each
        // with the normal that fits its direction.
        if (s.corner) way.back().before = {comes, foot_of(p, comes).normal};
    }
    return from < to ? way : Backwards(std::move(way));
}

// Without feet in the middle of folds, which are the corners between their neighbours.
Samples Faces::Over(std::vector<Laid> row) const {
    const auto share_a_face = [](const Laid& a, const Laid& b) {
        return std::ranges::find_first_of(a.foot.faces, b.foot.faces) != a.foot.faces.end();
    };
    // A run of places above folds goes if its neighbours share no face, as between then finds the
    // true corner. The first place of the row stays, and so does a run that reaches its end.
    for (auto at = row.begin(); at != row.end(); ++at) {
        const auto next = std::ranges::find_if_not(at, row.end(), &Laid::IsAboveAFold);
        if (at == row.begin() || next == row.end()) continue;
        // Erasing yields the place after the run, and one step back lets the loop's increment land
        // on it.
        if (at != next && !share_a_face(*std::prev(at), *next)) at = std::prev(row.erase(at, next));
    }
    Samples way;
    for (std::size_t i = 0; i < row.size(); ++i) {
        // The tests go from cheap to dear, and a section is cut only when both others fail.
        if (i && !share_a_face(row[i - 1], row[i]) && !go_smoothly_on(row[i - 1].foot, row[i].foot))
            std::ranges::copy(between(row[i - 1].foot, row[i].foot), std::back_inserter(way));
        way.push_back(row[i].sample);
    }
    return way;
}

// Most faces of a panel do, and need no section.
bool Faces::go_smoothly_on(const Foot& from, const Foot& to) const {
    constexpr double bend = 5; // DEGREES
    const Vector3 way = to.point - from.point;
    return dot(from.normal, to.normal) > std::cos(bend * degrees) &&
           std::ranges::all_of(std::array{0.25, 0.5, 0.75}, [&](double share) {
               // Like normals are not enough: with a step of 2 mm midway on a long chord, the
               // point at a quarter is 0.5 mm off the lower face.
               return foot_of(from.point + way * share).distance <= m_scale.mm(0.1);
           });
}

Samples Faces::between(const Foot& from, const Foot& to) const {
    const double metres = m_tol * m_scale.to_kernel;
    // The plane holds the chord and the mean of both normals. If the chord is tiny or runs along
    // that mean, there is no plane to cut with.
    const Vector3 across = cross(to.point - from.point, from.normal + to.normal);
    if (length(across) <= m_tol) return {};
    const Point3 start = from.point * m_scale.to_kernel, end = to.point * m_scale.to_kernel;
    const OwnedList section = SectionOfBody(m_placed.sheets.get(), start, across, 0, metres);
    if (section.get().empty()) return {};
    CurveEvaluator line(section, metres);
    const double begin = line.closest(start).parameter;
    if (!line.closed(metres)) {
        const CurveHit there = line.closest(end);
        // An end that is not on the section belongs to a piece that does not hang together with
        // the start.
        return there.distance <= metres ? along(line, begin, there.parameter) : Samples{};
    }
    // Round a bar the shorter way counts.
    OwnedList turn(line.curves(begin, line.last()));
    // The loop is cut open at the start, so that either way round is a single range of parameters.
    // With a loop of 100 and the end at 70, the way goes backwards from the last parameter and is
    // 30 long.
    turn.add(line.curves(line.first(), begin));
    line = CurveEvaluator(turn, metres);
    const double there = line.closest(end).parameter;
    return along(line, line.length(line.first(), there) < line.length() / 2 ? line.first() : line.last(), there);
}

Samples Faces::UpToBorder(const Sample& from, const Vector3& ahead, std::optional<Point3> near) const {
    const double metres = m_tol * m_scale.to_kernel;
    const Point3 start = from.point * m_scale.to_kernel;
    const OwnedList section = SectionOfBody(m_placed.sheets.get(), start, cross(from.tangent, from.up), 0, metres);
    if (section.get().empty()) return {};
    const CurveEvaluator line(section, metres);
    if (line.closed(metres)) return {};

    const CurveHit here = line.closest(start);
    // The section may run either way, so its tangent is held against `ahead`. A `near` point
    // overrules this choice.
    double t = dot(here.tangent, ahead) > 0 ? line.last() : line.first();
    if (near) t = line.closest(*near * m_scale.to_kernel).parameter;
    const Point3 border = line.at(t).point * m_scale.to_part;
    if (distance(border, from.point) <= m_tol) return {};
    Samples way = along(line, here.parameter, t);
    // The border's tangent follows the way walked, not the parameter of the section.
    const Vector3 tangent = line.tangent(t) * (here.parameter < t ? 1. : -1.);
    way.push_back({{border, tangent, foot_of(border, tangent).normal}});
    return way;
}
} // namespace KYR::Weld::Bead
