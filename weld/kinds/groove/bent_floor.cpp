// The root follows the floor at the depth of the groove; what is sunk into the floor, or missing above it, the kernel
// sees to.
#include "weld/kinds/groove/bent_floor.h"
#include "host/feature/thickness.h"
#include "host/kernel/measure.h"
#include "weld/kinds/edgeprep/ends.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/taken_off.h"

namespace KYR::Weld::Groove {
namespace {
struct Web {
    Bevels::PlateEdge edge;
    Bevels::Course course;
    double below; // of the plate, under the root
};
Web web_of(const Joint& joint, BV_ENTITY_t plate, const std::optional<std::array<End, 2>>& ends) {
    const auto& side = joint.sides().side;
    OwnedList along;
    std::vector<Point3> breaks; // where straight sides and round corners meet
    for (const Run& run : joint.runs()) {
        const CurveEvaluator& line = run.guide();
        // The edge is gathered run by run: a run that holds an end is cut at the end's place, at
        // both when both ends share it, and the runs between them go in whole.
        const double from = ends && &run == (*ends)[0].place.run ? (*ends)[0].place.at : 0,
                     to = ends && &run == (*ends)[1].place.run ? (*ends)[1].place.at : line.length();
        // Runs are put in order by their addresses, so they must lie side by side in the order of
        // the path.
        if (ends && (&run < (*ends)[0].place.run || &run > (*ends)[1].place.run)) continue;
        along.add(line.curves(line.parameter_at(from), line.parameter_at(to)));
        for (const double at : run.breaks)
            if (at > from && at < to) breaks.push_back(line.at(line.parameter_at(at)).point);
    }
    Bevels::Faces top, end, floor;
    for (const BV_ENTITY_t face : DrawOut(joint, 1, plate, 0)) end.Add(face);
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(side[1].sheet)) top.Add(face);
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(side[0].sheet)) floor.Add(face);
    Bevels::PlateEdge edge(CurveEvaluator(along, 12 * fine), top, end, floor);
    edge.edge_ends.insert(edge.edge_ends.end(), breaks.begin(), breaks.end());
    const double depth = joint.sizes().depth[1], thickness = BVP_BODY_measure_thickness(plate, side[1].help);
    Bevels::Course course = Bevels::GetFilletPath(edge, depth, std::max(0., thickness - depth));
    if (course.legs.empty()) ERROR_raise(Fault::groove_walls);
    const double below = std::max(0., thickness - course.depth);
    return {std::move(edge), std::move(course), below};
}

// x leads out of the plate's end, and y into it from its top. The root lies on the floor, or stands off it.
Joints::Profile profile_of(const Sizes& z, const Web& web) {
    const Wall wall = WallAt({{}, {0, -1, 0}, {-1, 0, 0}}, 1, z);
    const double depth = z.depth[1], more = (depth + z.penetration) / 5;
    Joints::Profile profile{.depth = depth + z.penetration};
    std::vector<Point2>& line = profile.points;
    // Moving the wall by the depth puts y = 0 at the root's depth: the plate's top then lies at
    // -depth, and its far side at `below`.
    for (const auto* part : {&wall.flank, &wall.rounding})
        for (const Point3& p : *part) line.push_back({p.x, p.y - depth});
    // Lengthens a stretch along its own slope until it reaches `to_y`: from (0, 0) and (1, 2), to
    // 3, the end becomes (1.5, 3). The stretch must not be level, as its height is divided by.
    const auto go_on = [](const Point2& from, Point2& end, double to_y) {
        end = {end.x + (end.x - from.x) * (to_y - end.y) / (end.y - from.y), to_y};
    };
    go_on(line[1], line[0], -depth - more);
    if (line.size() > 2) profile.arc = 2;
    const double opening = z.offset[1];
    if (opening > fine && z.penetration > fine) line.push_back({-opening, z.penetration});
    // Without an opening a plain wall runs on through the plate, and a rounded one stops at its
    // last point. With an opening the web decides: where hardly more than the penetration is left
    // under the root, the cut goes right through, and by `depth` past the far side.
    if (opening < fine ? !profile.arc : web.below < z.penetration + 4 * fine) // out of the plate
        go_on(line[line.size() - 2], line.back(), web.below + depth);
    return profile;
}
} // namespace

Bevels::PlateCuts CutsBesideBentFloor(const Joint& joint, const std::optional<std::array<End, 2>>& ends,
                                      tag_t feature) {
    // The second copy is the one drawn out, by a distance that is known once web_of has measured
    // the first; so the plate to be cut keeps its own end.
    const Owned plate = WholePlate(joint, 1), longer(BV_ENTITY_copy(plate));
    const Web web = web_of(joint, plate, ends);
    const double apart = web.course.Apart();
    Bevels::PlateCuts cuts;
    cuts[1] = {Bevels::CuttersThrough(plate, DrawOut(joint, 1, longer, apart), web.edge, web.course,
                                      profile_of(joint.sizes(), web), feature),
               apart};
    return cuts;
}

} // namespace KYR::Weld::Groove
