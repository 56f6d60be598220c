// A curve is dropped on the faces of a bead, sample by sample, and its ends are brought to their border.
#include "host/kernel/modify.h"
#include "weld/base/geometry/curve_queries.h"
#include "weld/kinds/bead/faults.h"
#include "weld/kinds/bead/samples.h"
#include <algorithm>
#include <ranges>

namespace KYR::Weld {
using namespace Bead;

double AskChordVectorAngle(const Point3& a, const Point3& b, const Vector3& v) {
    return DFM_abs_angle_between_vecs(a - b, v);
}

Faces::Faces(const SC_collector* picked, const Record& bead)
    : m_placed(PlaceFaces(picked, bead.inference == FaceInference::TangentFaces ? std::optional(bead.tangent_angle)
                                                                                : std::nullopt)),
      m_faces(m_placed.faces()), m_finder(m_faces), m_scale(bead.scale), m_tol(bead.tol) {}

Faces::Foot Faces::foot_of(const Point3& p) const {
    constexpr double straight_above = 3; // DEGREES
    const auto foot = [&](const FaceHit& hit) -> Foot {
        const Point3 on = hit.point * m_scale.to_part;
        const double d = hit.distance * m_scale.to_part;
        return {on, hit.normal, m_faces[static_cast<std::size_t>(hit.index)], d,
                d <= 2 * m_tol || AskChordVectorAngle(p, on, hit.normal) < straight_above};
    };
    const Foot nearest = foot(m_finder.nearest(p * m_scale.to_kernel).value());
    if (!nearest.under && m_faces.size() > 1) // beside the nearest face it may lie above another one
        if (const auto others = m_finder.feet(p * m_scale.to_kernel); !others.empty()) return foot(others.front());
    return nearest;
}

namespace {
constexpr double upright = 9; // DEGREES from the normal, within which a path gives its profile no direction

struct Dropped {
    Sample sample;
    Faces::Foot foot;
};

// Where the face ends when the path goes straight on, backwards for `sense` -1: near the point, or without one as far
// ahead as it reaches. Nothing when the path is there already.
std::optional<Sample> AskBeadEndOnFaceBoundary(const Dropped& last, double sense, std::optional<Point3> near,
                                               const Record& bead) {
    const PART_scale& scale = bead.scale;
    const Sample& s = last.sample;
    const Vector3 ahead = s.tangent * sense;
    const Owned sheet(BV_FACE_make_sheet_body(last.foot.face));
    const double metres = bead.tol * scale.to_kernel;
    const OwnedList section = SectionOfBody(sheet, s.point * scale.to_kernel, cross(s.tangent, s.up), 0, metres);
    if (section.get().empty()) return {};
    const CurveEvaluator line(section, metres);
    if (line.closed(metres)) return {};

    const CurveHit here = line.closest(s.point * scale.to_kernel);
    const bool forwards = dot(here.tangent, ahead) > 0;
    double t = forwards ? line.last() : line.first();
    if (near) t = line.closest(*near * scale.to_kernel).parameter;
    const Point3 border = line.at(t).point;
    if (distance(border, here.point) <= metres) return {};
    return Sample{{border * scale.to_part, line.tangent(t) * (forwards ? sense : -sense),
                   BVP_FACE_evaluate_normal(last.foot.face, border)}};
}
} // namespace

Sampled BeadData::GetPointsTangentsNormals(tag_t curve) const {
    const double tol = m_bead.tol;
    const bool in_space = m_bead.location == Location::InSpace;
    Sampled out;
    std::vector<Dropped> row;
    for (Sample s : SamplesOf(curve)) {
        const Faces::Foot foot = Ground().foot_of(s.point);
        if (!in_space) {
            out.moved |= foot.distance > 2 * tol;
            s.point = foot.point;
        }
        s.up = foot.normal;
        if (DFM_abs_angle_between_vecs(s.tangent, s.up) > upright) row.push_back({s, foot});
    }

    const bool adjusts = !in_space && !CurveEvaluator(curve).closed(tol);
    const auto counts = [&](const Dropped& d) { return !adjusts || d.foot.under; };
    for (const Dropped& d : row)
        if (counts(d)) out.samples.push_back(d.sample);
    if (out.samples.empty() || !adjusts) return out;

    const auto border = [&](auto&& from_the_end, double sense) -> std::optional<Sample> {
        const auto on = std::ranges::find_if(from_the_end, counts);
        if (on != from_the_end.begin())
            return AskBeadEndOnFaceBoundary(*on, sense, std::prev(on)->sample.point, m_bead);
        return m_bead.extend_to_boundary ? AskBeadEndOnFaceBoundary(*on, sense, {}, m_bead) : std::nullopt;
    };
    const auto start = border(row, -1), end = border(row | std::views::reverse, 1);
    if (start) out.samples.insert(out.samples.begin(), *start);
    if (end) out.samples.push_back(*end);
    out.moved |= start || end;
    return out;
}

std::vector<PathStation> BeadData::Stations(tag_t preview) const {
    constexpr double turned_round = -0.9999;
    std::vector<PathStation> stations;
    Vector3 before;
    for (const Sample& s : SamplesOf(preview)) {
        if (dot(s.before.value_or(before), s.tangent) < turned_round)
            ERROR_raise(Fault::no_bead_path, "The path of the bead runs back on itself; do its paths overlap?");
        before = s.tangent;
        if (const Vector3 up = Ground().foot_of(s.point).normal; DFM_abs_angle_between_vecs(s.tangent, up) > upright)
            stations.push_back({s.point, s.tangent, up});
    }
    return stations;
}
} // namespace KYR::Weld
