// Reads the values of a joint, and takes off them what its plates leave open already.
#include "weld/kinds/edgeprep/planned_bevel.h"
#include "weld/kinds/edgeprep/faults.h"

namespace KYR::Weld::Bevels {
using namespace Joints;

static Bevel in_metres(const Joint& joint, Side side) {
    const double scale = scale_of(joint.ask_part()).to_kernel;
    Bevel bevel = joint.AskEdgePrepData(side);
    bevel.root_opening *= scale;
    for (Step& step : bevel.steps) step.thickness *= scale;
    return bevel;
}
// Plates that are butted, or meet at a corner, may lie apart already: the cuts take off only what the root lacks.
// Others run into each other a little. Between ends that were sawn off askew the gap grows from there.
static std::array<double, 2> gap_between_ends(const Picks& picks) {
    Scene scene;
    const Pieces first = PicksOfSide(picks, Side::First).opposite, second = PicksOfSide(picks, Side::Second).opposite;
    if (first.empty() || second.empty()) return {};
    const BV_range_r nearest = BV_range(scene(first), scene(second));
    const auto beyond_first = [&](const Point3& p) {
        const auto hit = scene.Nearest(first, p);
        return dot(p - hit->point, hit->normal);
    };
    const double least = beyond_first(nearest.b.point) > 0 ? nearest.distance : 0;
    double widest = least;
    for (const Piece& edge : picks.type == Type::Groove ? EdgesOf(second) : Pieces{})
        for (const Point3& p : {CurveEvaluator(scene(edge)).ends().start, scene.MidPoint(edge)})
            widest = std::max(widest, beyond_first(p));
    return {least, widest};
}

PlannedBevel::PlannedBevel(const Joint& joint, const Picks& picks, Side side, const PlateEdge& edge,
                           const Matrix4& to_here)
    : type(picks.type), own(in_metres(joint, side)), other(in_metres(joint, Other(side))) {
    Faces faces;
    faces.Add(picks.Faces(StandsOnTarget(type) ? Side::Second : Other(side)), to_here);
    angle = AngleBetween(edge, faces).angle;
    if (IsStanding(type)) return;
    const auto [least, widest] = gap_between_ends(picks);
    apart = widest;
    if (own.root_opening > 0) own.root_opening = std::max(0., own.root_opening - least);
}
Course PlannedBevel::CourseAlong(const PlateEdge& edge) const {
    Course course = IsStanding(type) ? GetFilletPath(edge, own.Upper(), own.Lower()) : GetGroovePath(edge);
    if (course.legs.empty()) ERROR_raise(Fault::bevel_not_cut);
    if (!IsStanding(type)) MoveOntoPlate(course, edge);
    return course;
}
Profile PlannedBevel::ProfileOn(const Course& course) const {
    const bool apart = !course.touching && course.gap > fine;
    return ProfileOf(type, own, other, angle, {.trim = !apart, .mirror = course.mirror}, fine);
}
bool PlannedBevel::LeavesTheEdgeAsItIs() const {
    const bool square = type == Type::Groove ? angle <= 0.1 : StandsOnTarget(type, Type::Socket) && 90 - angle <= 0.1;
    return square && std::abs(own.root_opening) <= 1e-13 &&
           std::ranges::all_of(own.steps, [](const Step& s) { return std::abs(s.angle) <= 1e-10; });
}
} // namespace KYR::Weld::Bevels
