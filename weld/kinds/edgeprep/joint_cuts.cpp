// Lays out the cutters of both plates as the bevel features would, on a copy of what is there.
#include "weld/kinds/edgeprep/joint_cuts.h"
#include "weld/kinds/edgeprep/ends.h"
#include "weld/kinds/edgeprep/faults.h"
#include "weld/kinds/edgeprep/planned_bevel.h"

namespace KYR::Weld::Bevels {
using namespace Joints;

// The upper half of a double bevel ends below its land, which the weld from above fills. Middle: it is no double one.
static std::array<double, 2> depths_of(Position half, const PlannedBevel& bevel, bool mirror) {
    std::array depths = Profile{}.between;
    const auto ends = EndsOfSteps(bevel.type, bevel.own, bevel.other, bevel.angle, fine);
    if (half != Position::Middle) depths[half == Position::Upper] = ends[3].y;
    const Bevel welded = bevel.type == Type::Groove ? WithoutTapers(bevel.own, bevel.other, fine) : bevel.own;
    const auto is_taper = [&](Position p) { return welded[p].thickness < bevel.own[p].thickness; };
    if (is_taper(Position::UpperChamfer)) depths[0] = std::max(depths[0], ends[1].y);
    if (is_taper(Position::LowerChamfer)) depths[1] = std::min(depths[1], ends[4].y);
    return mirror ? std::array{-depths[1], -depths[0]} : depths;
}
// A ring is laid out anew, with its seam where the part begins.
static void keep_part(PlateEdge& edge, const Opening& open, const PartOfJoint& part) {
    const double whole = edge.path.length(), within = PlaceOf(edge.path, part.within);
    edge.part = {open.along[0] * whole, open.along[1] < 1 ? open.along[1] * whole : HUGE_VAL};
    auto [start, end] = part.ends;
    if (start && end && IsClosed(edge.path)) {
        const double from = PlaceOf(edge.path, *start), to = PlaceOf(edge.path, *end);
        if ((within - from) * (to - within) * (to - from) < 0) std::swap(start, end);
        const double seam = PlaceOf(edge.path, *start);
        edge.path = Stretch(edge.path, seam, seam);
        edge.part = {0, PlaceOf(edge.path, *end)};
        return;
    }
    for (const auto& p : part.ends)
        if (const double at = p ? PlaceOf(edge.path, *p) : 0; p) edge.part[at > within] = at;
}
static PlateCut cut_along(const Joint& joint, tag_t curve, Side own, Position half, const PartOfJoint& part,
                          const Opening& open, tag_t feature) {
    const Picks picks = joint.AskPicks();
    const SidePicks side = PicksOfSide(picks, own);
    PlateEdge edge(picks, side, curve, {});
    const PlannedBevel bevel(joint, picks, own, edge, {});
    if (bevel.LeavesTheEdgeAsItIs()) return {};
    keep_part(edge, open, part);
    const Course course = bevel.CourseAlong(edge);
    Scene scene;
    const BV_ENTITY_t plate = scene(BodyOf(side.source[0]));
    const Owned longer(BV_ENTITY_copy(plate));
    const auto is_at_end = [&](const Point3& p) { return edge.opposite.Nearest(p).distance < fine; };
    Profile profile = bevel.ProfileOn(course);
    profile.between = depths_of(half, bevel, course.mirror);
    return {CuttersThrough(plate, DrawOut(longer, is_at_end, course.Apart()), edge, course, profile, feature),
            std::max(course.Apart(), bevel.apart > fine ? bevel.apart + 50 * fine : 0)};
}
std::optional<PlateCuts> CutsOf(const Joint& joint, tag_t curve, const std::function<bool(const Opening&)>& is_filled,
                                const PartOfJoint& part, tag_t feature) {
    const std::vector<Opening> all = OpeningsOf(joint, curve);
    const auto open = std::ranges::find_if(all, is_filled);
    if (open == all.end() || !open->misfit.empty()) return {};
    const bool is_double = std::ranges::any_of(all, [&](const Opening& other) { return other.at != open->at; });
    const Position half = is_double ? open->at : Position::Middle;
    const bool is_standing = IsStanding(joint.GetWeldType()); // on a plate that is not cut
    PlateCuts cuts;
    for (const int i : {0, 1})
        if (!is_standing || open->plates[i] == Side::First)
            cuts[i] = cut_along(joint, curve, open->plates[i], half, part, *open, feature);
    // The gap between butted plates is filled all through, and all along.
    const bool fills_gap =
        joint.GetWeldType() != Type::Corner && half == Position::Middle && !part.ends[0] && !part.ends[1];
    if (!is_standing && cuts[1].apart > 0 && !fills_gap) return {};
    return cuts;
}
} // namespace KYR::Weld::Bevels
