#include "weld/kinds/edgeprep/joint_cuts.h"
#include "weld/kinds/edgeprep/ends.h"
#include "weld/kinds/edgeprep/faults.h"
#include "weld/kinds/edgeprep/planned_bevel.h"

namespace KYR::Weld::Bevels {
using namespace Joints;

static PlateCut cut_along(const Joint& joint, tag_t curve, Side own, tag_t feature) {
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
    return {CuttersThrough(plate, DrawOut(longer, is_at_end, course.Apart()), edge, course, bevel.ProfileOn(course),
                           feature),
            course.Apart()};
}
std::optional<PlateCuts> CutsOf(const Joint& joint, tag_t curve, const std::function<bool(const Opening&)>& is_filled,
                                tag_t feature) {
    const auto all = Guarded([&] { return OpeningsOf(joint, curve); });
    if (all.size() != 1 || !all[0].misfit.empty() || !is_filled(all[0])) return {};
    PlateCuts cuts;
    for (const int i : {0, 1})
        if (!IsStanding(joint.GetWeldType()) || all[0].plates[i] == Side::First)
            cuts[i] = cut_along(joint, curve, all[0].plates[i], feature);
    return cuts;
}
} // namespace KYR::Weld::Bevels
