// The root follows the floor at the depth of the groove; what is sunk into the floor, or missing above it, the kernel
// sees to.
#include "weld/kinds/groove/web.h"
#include "host/feature/bref.h"
#include "host/feature/thickness.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/part/xform.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/kinds/edgeprep/ends.h"
#include "weld/kinds/groove/faults.h"
#include <algorithm>

namespace KYR::Weld::Groove {
namespace {
// Works out what cuts a groove into the end of a plate, and builds the plate drawn up to the
// floor. Both public functions go through web_of, which finds the plate's end faces, its edge and
// the course of the root along it. CuttersOfWeb then turns the sizes into a profile and passes it
// on with that course, while WebUpToFloor asks the course whether the plate must be lengthened.
// The end faces in a Web belong to the plate that was passed in, so use them before that body is
// changed.
Owned solid_behind(const Side& side, double deep) { // of a sheet, as much as the groove needs
    const SC_entity top = BehindLink(side.tops[0]);
    const BV_ENTITY_t body = BV_FACE_ask_body(PX_ask_ptag_of_ky_eid(top.entity));
    const bool is_solid = BV_BODY_ask_type(body) == BV_BODY_TYPE::solid;
    Owned solid(BV_ENTITY_copy(is_solid ? body : side.sheet.get()));
    if (!is_solid) BV_BODY_thicken(solid, 0, deep, 1e-6);
    // The solid is copied from the body behind the link, so the copy still has to be moved to
    // where the assembly shows it. The sheet is taken as it lies.
    if (is_solid && top.xform) BV_BODY_transform(solid, Owned(XFORM_ask_kernel_transform(top.xform)));
    return solid;
}

struct Web {
    BV_list end; // faces of the plate
    Bevels::PlateEdge edge;
    Bevels::Course course;
    double below; // of the plate, under the root
};
Web web_of(const Joint& joint, BV_ENTITY_t plate, const std::optional<std::array<End, 2>>& ends) {
    const auto& side = joint.sides().side;
    OwnedList along;
    for (const Run& run : joint.runs()) {
        const CurveEvaluator& line = run.guide();
        const double from = ends && &run == (*ends)[0].place.run ? (*ends)[0].place.at : 0,
                     to = ends && &run == (*ends)[1].place.run ? (*ends)[1].place.at : line.length();
        // Runs are compared by address, so both ends must point into the list that joint.runs()
        // gives. With ends in runs 1 and 3 of five, runs 0 and 4 are skipped, 2 is taken whole,
        // and 1 and 3 are trimmed.
        if (ends && (&run < (*ends)[0].place.run || &run > (*ends)[1].place.run)) continue;
        along.add(line.curves(line.parameter_at(from), line.parameter_at(to)));
    }
    const BV_list all = BV_BODY_ask_faces(plate);
    Bevels::Faces top, end, floor;
    BV_list end_faces;
    // One edge whose midpoint lies elsewhere is enough to rule a face out.
    for (const BV_ENTITY_t face : all)
        if (std::ranges::all_of(BV_FACE_ask_edges(face),
                                [&](BV_ENTITY_t e) { return joint.ends_web(BVP_EDGE_get_mid_point(e)); }))
            end_faces.push_back(face);
    for (const BV_ENTITY_t face : end_faces) end.Add(face);
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(side[1].sheet)) top.Add(face);
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(side[0].sheet)) floor.Add(face);
    Bevels::PlateEdge edge(CurveEvaluator(along, 12 * fine), top, end, floor);
    const Owned uncut = solid_behind(side[1], joint.sizes().depth[1] + joint.sizes().penetration);
    const double thickness = BVP_BODY_measure_thickness(uncut, side[1].help), // `plate` may be drawn out beside that
        depth = Bevels::RootDepth(edge, joint.sizes().depth[1], thickness);
    // What remains under the groove is held at 0: a thickness of 10 and a depth of 12 give 0, not
    // -2.
    Bevels::Course course =
        Bevels::GetFilletPath(edge, joint.sizes().depth[1], std::max(0., thickness - joint.sizes().depth[1]));
    if (course.legs.empty()) ERROR_raise(Fault::groove_walls);
    return {end_faces, std::move(edge), std::move(course), std::max(0., thickness - depth)};
}

// x leads out of the plate's end, and y into it from its top. The root lies on the floor, or stands off it.
Joints::Profile profile_of(const Sizes& z, const Web& web) {
    const Wall wall = WallAt({{}, {0, -1, 0}, {-1, 0, 0}}, 1, z);
    const double depth = z.depth[1], more = (depth + z.penetration) / 5;
    Joints::Profile profile{.depth = depth + z.penetration};
    // Shifting the wall by the depth puts y = 0 at the root, so the top lies at -depth and the
    // penetration at positive y.
    std::vector<Point2>& line = profile.points;
    for (const auto* part : {&wall.flank, &wall.rounding})
        for (const Point3& p : *part) line.push_back({p.x, p.y - depth});
    // Slides `end` along its own line until it reaches to_y; the two points must differ in y. From
    // (0, 0) through (1, -10) to y = -12 gives x = 1.2.
    const auto go_on = [](const Point2& from, Point2& end, double to_y) {
        end = {end.x + (end.x - from.x) * (to_y - end.y) / (end.y - from.y), to_y};
    };
    // Lifts the first point above the top by a fifth of the whole depth, so that the cut clears
    // the surface: depth 8 and penetration 2 end at y = -10.
    go_on(line[1], line[0], -depth - more);
    if (line.size() > 2) profile.arc = 2;
    const double opening = z.offset[1];
    if (opening > fine && z.penetration > fine) line.push_back({-opening, z.penetration});
    // Without an opening, a plain flank runs on through the plate and a rounded one stops. With an
    // opening, it runs through when the penetration reaches the underside or nearly so: 2 left
    // below and a penetration of 3 do.
    if (opening < fine ? !profile.arc : web.below < z.penetration + 4 * fine) // out of the plate
        go_on(line[line.size() - 2], line.back(), web.below + depth);
    return profile;
}
} // namespace

Bevels::Cutters CuttersOfWeb(const Joint& joint, BV_ENTITY_t plate, const std::optional<std::array<End, 2>>& ends,
                             tag_t feature, int label_shift) {
    const Web web = web_of(joint, plate, ends);
    const Joints::Profile profile = profile_of(joint.sizes(), web);
    Bevels::Cutters cutters = Bevels::CuttersThrough(plate, web.end, web.edge, web.course, profile, feature);
    for (const BV_ENTITY_t cutter : cutters.solids.get())
        for (const BV_ENTITY_t face : BV_BODY_ask_faces(cutter))
            FREF_set_face_label_of_face(face, {feature, 100 + label_shift + static_cast<int>(Face::second_wall)});
    return cutters;
}

Owned WebUpToFloor(const Joint& joint, tag_t feature) {
    const Sizes& z = joint.sizes();
    Owned plate = solid_behind(joint.sides().side[1], z.depth[1] + z.penetration);
    const Web web = web_of(joint, plate, {});
    if (!web.course.touching) {
        // The end is pushed a little past the gap, and the floor, if it is a sheet, is made twice
        // as thick as that, so the plate can't come out behind it. What overlaps is then taken
        // off.
        const std::vector by(web.end.size(), web.course.gap + 50 * fine);
        if (!Attempt([&] { return BV_FACE_offset_2(web.end, by, fine) == BV_local_done; }) ||
            !TakeOff(plate, BV_list{solid_behind(joint.sides().side[0], 2 * by[0])}, {}))
            ERROR_raise(Fault::groove_walls);
    }
    // Faces are asked for anew, as the steps above may have replaced them.
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(plate)) {
        const bool is_top = joint.is_top_of_web(BVP_FACE_GetMidFaceNormal(face).point);
        FREF_set_face_label_of_face(face, {feature, 100 + static_cast<int>(is_top ? Face::top : Face::first_wall)});
    }
    return plate;
}
} // namespace KYR::Weld::Groove
