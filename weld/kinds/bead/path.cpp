// One path of a bead: from what was picked to the curve that the bead follows.
#include "host/geometry/make_curve.h"
#include "host/kernel/measure.h"
#include "host/math/angle.h"
#include "host/math/unit.h"
#include "host/part/entity_form.h"
#include "host/part/xform.h"
#include "weld/base/geometry/bridged.h"
#include "weld/kinds/bead/faults.h"
#include "weld/kinds/bead/samples.h"
#include <algorithm>
#include <ranges>

namespace KYR::Weld {
using namespace Bead;

// Turns what was picked for one path into the curve that the bead follows. UpdatePath leads
// through the steps: PickedCurve joins the picked curves or runs a spline through the picked
// points, FindEvaluationInfo looks for a place of it over the primary faces, and AlongCenterline
// or InFace makes samples on the faces from Ground. The samples are then lifted if asked, and a
// new curve is fitted only if they have left the picked one. A step that finds nothing to go on
// ends in no_path, which puts its reason behind the text of the fault.
[[noreturn]] static void no_path(const std::string& why) {
    ERROR_raise(Fault::no_bead_path, ERROR_decode(Fault::no_bead_path) + ": " + why);
}

BeadData::BeadData(const Record& bead)
    : m_bead(bead), m_primary(bead.primary, bead), m_secondary(bead.secondary, bead) {}

// A bead in space gets the primary faces too, since its normals still come from them. The result
// is never empty, as no_path raises first.
const Faces& BeadData::Ground() const {
    const Faces& faces = m_bead.location == Location::SecondaryParts ? m_secondary : m_primary;
    if (faces.empty()) no_path("pick the faces that it lies on");
    return faces;
}

// A notch parts the edge that was picked, and the path goes straight on behind it. Other sides are no part of it.
static ScratchCurve over_notches(std::span<const SC_loop> loops, const Record& bead) {
    ScratchCurves pieces;
    for (const SC_loop& loop : loops) pieces.push_back(CurveOfLoop(loop, bead.tol * bead.scale.to_kernel));
    // The straight way over the gap must lie within 45 degrees of the tangent at both of its ends,
    // each taken from the nearest loop. A loop may run either way, hence the abs. A way at 30
    // degrees gives 0.87, above 0.71, and goes on; one at right angles gives 0 and does not.
    const auto goes_on = [loops](const Point3& from, const Point3& to) {
        const auto tangent_at = [loops](const Point3& p) {
            const auto away = [&p](const SC_loop& l) { return l.AskCourse().closest(p); };
            return std::ranges::min(loops | std::views::transform(away), {}, &CurveHit::distance).tangent;
        };
        const Vector3 way = unit(to - from);
        return std::abs(dot(way, tangent_at(from))) > std::cos(45 * degrees) &&
               std::abs(dot(way, tangent_at(to))) > std::cos(45 * degrees);
    };
    return BridgedCurve(std::move(pieces), bead.tol, goes_on);
}
ScratchCurve BeadData::PickedCurve(const Path& path) const {
    const std::vector<SC_loop> loops = path.section ? path.section->AskLoops().all : std::vector<SC_loop>{};
    std::vector<Point3> points;
    for (const SC_loop& loop : loops)
        if (loop.IsPoint()) points.push_back(loop.AskPoint());
    if (points.empty()) return over_notches(loops, m_bead);
    // Points and curves do not mix: two points and a curve are three loops against two points,
    // which raises, as a single point does.
    if (points.size() < 2 || points.size() < loops.size()) ERROR_raise(Fault::bead_path_of_one_point);
    return ScratchCurve(DIE_PUNCH__create_spline(points));
}

Evaluation BeadData::FindEvaluationInfo(const Path& path) const {
    const ScratchCurve picked = m_primary.empty() ? ScratchCurve() : PickedCurve(path);
    if (!picked) return {};
    const CurveEvaluator curve(picked);
    const auto at = [&](const Point3& p) -> std::optional<Evaluation> {
        // The normal is that of the primary faces even if the bead lies on the secondary ones;
        // InFace compares the two to find the side of its offset.
        const Faces::Foot foot = m_primary.foot_of(p);
        return foot.under ? std::optional(Evaluation{true, p, curve.closest(p).tangent, foot.normal}) : std::nullopt;
    };
    for (const auto& [member, xform] : path.section->AskEntities()) {
        const Point3 own = es0017(member) == EntityForm::point ? ES_ask_coordinates_of_point(member)
                                                               : DFM_ask_start_mid_end_pts(member)[1];
        // The middle is in the coordinates of the entity's own part until the xform, if there is
        // one, has carried it to its place.
        const Point3 middle = xform ? apply(XFORM_ask_xform(xform), own) : own;
        if (const auto found = at(middle)) return *found;
    }
    for (const Point3& p : curve.equal_points(17)) // the middles may lie over holes
        if (const auto found = at(p)) return *found;
    return {};
}

// One sharp turn between straight stretches is a corner, which a spline would swing past.
static void mark_corners(Samples& samples) {
    constexpr double sharp = 15, straight = 3; // DEGREES
    const auto way = [&](std::size_t i) { return samples[i].point - samples[i - 1].point; };
    // One entry for each sample: the angle between the stretch that arrives and the one that
    // leaves. The two ends get 0, so that they pass as straight neighbours.
    std::vector<double> turns{0};
    for (std::size_t i = 1; i + 1 < samples.size(); ++i) turns.push_back(VEC3_angle_with_sense(way(i), way(i + 1)));
    turns.push_back(0);
    // Turns of 0, 1, 40, 2, 0 make the third sample a corner. Turns of 0, 20, 20, 0 make none,
    // because each 20 has a neighbour that is not straight, as on a tight bend.
    for (std::size_t i = 1; i + 1 < samples.size(); ++i)
        if (turns[i] > sharp && turns[i - 1] < straight && turns[i + 1] < straight && !samples[i].before) {
            // The direction of arrival goes into `before`, that of departure into the tangent. The
            // points stay as they are, so the turns measured above remain valid.
            samples[i].before = {unit(way(i)), samples[i].up};
            samples[i].tangent = unit(way(i + 1));
        }
}
Samples BeadData::AlongCenterline(tag_t curve) const {
    std::vector<Faces::Laid> row;
    const std::vector<Point3> line = ComputeCenterline(curve);
    for (const Point3& p : line) { // it goes straight over openings, not round them
        const Faces::Foot foot = Ground().foot_of(p);
        // Points over an opening are left out, but the two ends stay in any case, so that an
        // opening there does not shorten the path. They are told by their address, for which `p`
        // has to be a reference into `line`.
        if (foot.under || &p == &line.front() || &p == &line.back())
            row.push_back({{{foot.point, {}, foot.normal}}, foot});
    }
    Samples samples = Ground().Over(std::move(row));
    if (samples.empty())
        no_path("its faces overlap in no strip that runs along the picked curve; pick a long side of their overlap, "
                "not an end of it");
    mark_corners(samples);
    return samples;
}

Sampled BeadData::InFace(const Path& path, tag_t curve, const Evaluation& on_primary) const {
    const Ends extended = ExtendedEnds(path);
    const Sampled dropped = GetPointsTangentsNormals(curve, extended);
    double offset = path.reverse_offset ? -EXP_value_or_0(path.in_face) : EXP_value_or_0(path.in_face);
    if (std::abs(offset) <= m_bead.tol) return dropped;
    // Kilometres beside the faces a ring would have millions of samples.
    const double size = diagonal(BV_TOPOL_find_box(Ground().get())) * m_bead.scale.to_part;
    // Faces 100 across and a curve 300 long allow an offset of up to 400, in units of the part.
    if (std::abs(offset) > size + DIE_ADD_ask_arc_length(curve)) no_path("its offset in the face leads off the faces");

    // The side is the one that the user sees on the primary faces, also where the secondary ones face them.
    if (m_bead.location == Location::SecondaryParts &&
        dot(m_secondary.foot_of(on_primary.point).normal, on_primary.normal) < 0)
        offset = -offset;
    const ScratchCurve beside = FitSplineThruPoints(MovedSideways(dropped.samples, offset, m_bead), m_bead);
    if (!beside) no_path("its offset in the face leaves nothing of the curve");
    // The shifted curve may leave faces that are not flat, so it is dropped on them a second time.
    // The flag of that second pass compares with `beside` and not with the picked curve, which is
    // why true is given here.
    return {GetPointsTangentsNormals(beside, extended).samples, true};
}

ScratchCurve BeadData::UpdatePath(const Path& path) const {
    if (m_primary.empty()) no_path("pick the primary faces");
    ScratchCurve curve = PickedCurve(path);
    if (!curve) no_path("each path needs one chain of curves, or points");
    const Evaluation on_primary = FindEvaluationInfo(path);
    if (!on_primary.found) no_path("the picked curve lies beside the primary faces");

    auto [samples, moved] = path.method == OffsetMethod::Centerline ? Sampled{AlongCenterline(curve), true}
                                                                    : InFace(path, curve, on_primary);
    if (samples.empty()) no_path("it does not run over the faces that it is to lie on");
    if (const double lift = EXP_value_or_0(path.along_normal); std::abs(lift) > m_bead.tol) {
        // At a corner the normals of both sides go into one direction of lift; elsewhere Mitre
        // gets the same normal twice. A negative lift moves the path against the normal.
        for (Sample& s : samples) s.point = s.point + Mitre(s.up, s.before ? s.before->up : s.up) * lift;
        moved = true;
    }
    // Samples that stayed on the picked curve are not fitted, so the path remains that very curve.
    if (moved) curve = FitSplineThruPoints(std::move(samples), m_bead);
    if (!curve || DIE_ADD_ask_arc_length(curve) < m_bead.tol) ERROR_raise(Fault::ends_coincide);
    return curve;
}
} // namespace KYR::Weld
