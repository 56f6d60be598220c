#include "weld/kinds/edgeprep/joint_cuts.h"
#include "weld/kinds/edgeprep/ends.h"
#include "weld/kinds/edgeprep/faults.h"
#include "weld/kinds/edgeprep/planned_bevel.h"

namespace KYR::Weld::Bevels {
using namespace Joints;

// The upper half of a double bevel ends below its land, which the weld from above fills. Middle: it is no double one.
static std::array<double, 2> depths_of(Position half, const PlannedBevel& bevel, bool mirror) {
    std::array depths = Profile{}.between;
    if (half == Position::Middle) return depths;
    depths[half == Position::Upper] = EndsOfSteps(bevel.type, bevel.own, bevel.other, bevel.angle, fine)[3].y;
    return mirror ? std::array{-depths[1], -depths[0]} : depths;
}
static PlateCut cut_along(const Joint& joint, tag_t curve, Side own, Position half, tag_t feature) {
    const Picks picks = joint.AskPicks();
    const SidePicks side = PicksOfSide(picks, own);
    const PlateEdge edge(picks, side, curve, {});
    const PlannedBevel bevel(joint, picks, own, edge, {});
    if (bevel.LeavesTheEdgeAsItIs()) return {};
    Course course = bevel.CourseAlong(edge);
    if (course.legs.empty()) ERROR_raise(Fault::bevel_not_cut);
    if (!IsStanding(picks.type)) MoveOntoPlate(course, edge);
    Scene scene;
    const BV_ENTITY_t plate = scene(BodyOf(side.source[0]));
    const Owned longer(BV_ENTITY_copy(plate));
    const auto is_at_end = [&](const Point3& p) { return edge.opposite.Nearest(p).distance < fine; };
    Profile profile = bevel.ProfileOn(course);
    profile.between = depths_of(half, bevel, course.mirror);
    return {CuttersThrough(plate, DrawOut(longer, is_at_end, course.Apart()), edge, course, profile, feature),
            course.Apart()};
}
// Where another weld goes on.
static void end_at(Cutters& cutters, const Boundary& end, tag_t feature) {
    for (const BV_ENTITY_t solid : cutters.solids.get()) {
        const Box3 box = BV_TOPOL_find_box(solid);
        const double size = diagonal(box) + distance(end.point, box.lo);
        if (!CutOff(solid, {&end, 1}, size, size, feature, 0)) ERROR_raise(Fault::bevel_end_not_limited);
    }
    std::erase_if(cutters.inside, [&](const Point3& p) { return dot(p - end.point, end.outwards) > 0; });
}
std::optional<PlateCuts> CutsOf(const Joint& joint, tag_t curve, const std::function<bool(const Opening&)>& is_filled,
                                tag_t feature) {
    const auto all = Guarded([&] { return OpeningsOf(joint, curve); });
    const auto open = std::ranges::find_if(all, is_filled);
    if (open == all.end() || !open->misfit.empty()) return {};
    const bool is_double = std::ranges::any_of(all, [&](const Opening& other) { return other.at != open->at; });
    const Position half = is_double ? open->at : Position::Middle;
    const Path path = PathOfCurve(curve);
    PlateCuts cuts;
    for (const int i : {0, 1}) {
        if (IsStanding(joint.GetWeldType()) && open->plates[i] != Side::First) continue;
        cuts[i] = cut_along(joint, curve, open->plates[i], half, feature);
        for (const int end : {0, 1})
            if (const double share = open->along[end]; share > 0 && share < 1) {
                const Station at = At(path, share * path.length());
                end_at(cuts[i].cutters, {at.point, end ? at.tangent : -at.tangent}, feature);
            }
    }
    return cuts;
}
} // namespace KYR::Weld::Bevels
