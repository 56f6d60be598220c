// The build of an edge preparation: from the joint's values to a profile, a course, cutters, and the cut.
#include "host/feature/earlier.h"
#include "host/feature/links.h"
#include "host/kernel/modify.h"
#include "host/part/xform.h"
#include "weld/kinds/edgeprep/ends.h"
#include "weld/kinds/edgeprep/faults.h"
#include "weld/kinds/edgeprep/feature.h"
#include "weld/kinds/edgeprep/planned_bevel.h"
#include "weld/kinds/edgeprep/plate_design.h"

namespace KYR::Weld {
using namespace Joints;
using namespace Bevels;

namespace {
// From the part of the joint to that of the body: along the links to its curve, else back from the plate's component.
Matrix4 way_to(const BREF& body, const HeldCurve& held, const Pieces& plates, bool of_a_design) {
    if (of_a_design && !held.links.empty()) {
        Matrix4 way;
        for (const tag_t link : held.links)
            way = concat_matrices(way, XFORM_ask_place(VEXIL_ask_link_xform(*OM::find_as<FEATURE_RECORD>(link))));
        return way;
    }
    const tag_t original = VEXIL_ask_link_source(*BREF_ask_all_frecs_of_bref(body).at(0));
    for (const Piece& plate : plates)
        if (of_a_design || !original ? PART_ask_part_of_object(plate.entity) == body.ask_part()
                                     : plate.entity == original)
            return inverse(XFORM_ask_place(plate.xform));
    ERROR_raise(Fault::body_gone, "The joint no longer lies on the plate that this edge preparation cuts");
}

BV_list end_faces(const BREF& body, const Pieces& of_plate) { // with all pieces that earlier cuts have left
    BV_list faces;
    for (const BV_ENTITY_t face : MapFacesByLabel(body.ask_tag(), of_plate))
        std::ranges::copy(FREF_ask_top_targets_of_fref(pxlook(face)), std::back_inserter(faces));
    return faces;
}
} // namespace

// The first cut along these faces has offset them for all that follow, such as those of further segments.
bool EdgePrep::IsFirstAlong(const Pieces& placement_faces, const FEATURE_RECORD& own, const BREF& body) {
    return std::ranges::none_of(BREF_ask_all_frecs_of_bref(body), [&](const FEATURE_RECORD* f) {
        const auto* earlier = parms_of<EdgePrep>(f);
        return earlier && !f->IsSuppressed() && f->time_stamp() < own.time_stamp() &&
               earlier->RunsAlong(placement_faces, body);
    });
}

int EdgePrep::ApplyFeature(FEATURE_RECORD& f, BuildMode) {
    HeldCurve held;
    const BREF* body = OM::find_as<BREF>(AskTargetBody());
    if (const int code = FindOpenJoint(held)) return IsJointUnloaded() && body ? RepeatCut(*body) : code;
    SaveWithAssembly();
    if (held.split->AskFrec()->IsSuppressed()) {
        if (body) KeepCut(*body, {}, held);
        return 0;
    }
    const Joint& joint = *held.Segment();
    // A groove weld may have been cut into the plates since. The joint is still picked on their edges of then.
    const BodiesSeenBy plates_of_the_joint(held.split->AskFrec());
    const Picks picks = joint.AskPicks();
    const Type type = picks.type;
    if (type == Type::Lap || type == Type::Mechanical) return Fault::no_joint_to_prepare;
    if (!body || !BV_ENTITY_is(body->ask_body()))
        ERROR_raise(Fault::body_gone, "Target body to prepare edges on does not exist.");
    if (body->ask_part() != ask_part()) return Fault::manufacturing_body_elsewhere;

    SidePicks side = PicksOfSide(picks, m_targetSide);
    const Pieces plates = BodiesOf(side.source), picked_edges = side.edges, placement = side.opposite;
    if (plates.empty()) ERROR_raise(Fault::body_gone, "No source bodies were found to prepare edges with.");
    if (plates.size() > 1 && !m_multiBody) return Fault::several_bodies_to_prepare;
    const tag_list design = FindPlatePreparationObjects(ask_part(), AskCurve());
    const Matrix4 to_here = way_to(*body, held, plates, !design.empty());
    PlateEdge edge(picks, side, held.curve, to_here);
    WriteWeldParameters(joint, design);

    const PlannedBevel bevel(joint, picks, m_targetSide, edge, to_here);
    if (bevel.LeavesTheEdgeAsItIs()) return 0;

    TakeTopology(edge, side, ask_part(), held.curve);
    Course course = bevel.CourseAlong(edge);
    const Profile profile = bevel.ProfileOn(course);
    if (profile.points.size() < 2) return Fault::no_bevel_profile;
    if (!design.empty())
        TransferSamples(course, edge, side.edges, side.edges == picked_edges ? to_here : Matrix4{}, body->ask_tag(),
                        design);

    // One that lies no farther away than it is to be keeps its end, which may be a land beside a modelled bevel.
    const bool is_near = course.gap > fine && course.gap < bevel.own.root_opening + fine;
    const double grown = profile.trimmed || is_near || course.touching ? 0 : course.Apart() + profile.overhang;
    Cut cut;
    if (grown > 0 && IsFirstAlong(placement, f, *body)) cut = {LabelsOf(*body, side.opposite), grown, {}};
    Grow(*body, cut);
    // The shoulders beside a tab are told by the plate itself: they may have bevels of their own by now.
    const tag_t original = design.empty() ? VEXIL_ask_link_source(*BREF_ask_all_frecs_of_bref(*body).at(0)) : 0;
    cut.cutters = CuttersThrough(original ? PX_ask_ptag_of_ky_eid(original) : body->ask_body(),
                                 end_faces(*body, side.opposite), edge, course, profile, f.ask_tag());
    Subtract(body->ask_body(), cut.cutters);
    if (design.empty() && joint.ask_part() != ask_part()) KeepCut(*body, cut, held);
    RememberWelds(held);
    return 0;
}
} // namespace KYR::Weld
