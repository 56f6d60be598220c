// Looks for the bevels, the groove welds and the other joints of the same plates.
#include "weld/kinds/edgeprep/bevelled.h"
#include "host/feature/earlier.h"
#include "host/part/context.h"
#include "host/part/in_part.h"
#include "host/part/occurrence.h"
#include "host/part/xform.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/kinds/edgeprep/feature.h"
#include "weld/kinds/edgeprep/plate_design.h"
#include <set>

namespace KYR::Weld::Bevels {
using namespace Joints;

// It is known again by the curve, the side and the copy that it cuts.
static FEATURE_RECORD* bevel_in(const BevelledPlate& plate, tag_t joint_curve, Side side) {
    if (plate.body && !plate.copy) return nullptr;
    for (FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(plate.part))
        if (const auto* bevel = parms_of<EdgePrep>(f); bevel && bevel->GetTargetSide() == side &&
                                                       (!plate.copy || bevel->AskTargetBody() == plate.copy) &&
                                                       bevel->ContainsJoint(joint_curve))
            return f;
    return nullptr;
}

std::vector<BevelledPlate> PlatesOfSide(tag_t curve, Side side) {
    const HeldCurve held = GetJointSplitFeatureOfCurve(curve);
    std::vector<BevelledPlate> plates;
    // A linked curve may say which side the plate of its own part is on.
    if (const auto index = held.links.empty() ? std::nullopt : AskJointIndex(curve)) {
        if (*index == side) plates.push_back({PART_ask_part_of_object(DIEDES_UTILS_OCC_ask_prototype_of_tag(curve))});
    } else {
        const Joint& joint = *held.Segment();
        if (const int code = joint.LoadPartsOfJoint()) ERROR_raise(code);
        const InPartOf working(joint);
        for (const tag_t body : joint.GetSourceBodiesForSide(side))
            plates.push_back({PART_ask_part_of_object(DIEDES_UTILS_OCC_ask_prototype_of_tag(body)), body});
        if (plates.empty()) ERROR_raise(Fault::body_gone, "No source bodies were found to prepare edges with.");
    }
    for (BevelledPlate& plate : plates) {
        plate.copy = !FindPlatePreparationObjects(plate.part, curve).empty() ? AskPlatePreparationBody(plate.part)
                     : plate.body                                            ? Joint::FindManufacturingBody(plate.body)
                                                                             : 0;
        plate.bevel = bevel_in(plate, held.curve, side);
    }
    return plates;
}
static std::vector<FEATURE_RECORD*> bevels_in(const BevelledPlate& plate, const tag_list& joints) { // of any of these
    return those(FREC_ask_all_frecs_of_part(plate.part), [&](const FEATURE_RECORD* f) {
        const auto* bevel = parms_of<EdgePrep>(f);
        return bevel && bevel->AskTargetBody() == plate.copy &&
               std::ranges::any_of(joints, [&](tag_t joint) { return bevel->ContainsJoint(joint); });
    });
}
// Each use of a plate has a cut of its own in its one copy, of which the first has taken all.
static double taken_off(const BevelledPlate& plate, const tag_list& joints) {
    return total(bevels_in(plate, joints),
                 [](const FEATURE_RECORD* f) { return parms_of<EdgePrep>(f)->AskVolumeTaken(*f); }) *
           std::pow(scale_of(plate.part).to_part, 3);
}
std::vector<BevelledPlate> PlatesToBevel(tag_t curve) {
    const Joint* joint = GetJointSplitFeatureOfCurve(curve).Segment();
    if (!joint || joint->GetWeldType() == Type::Lap) return {};
    std::vector<BevelledPlate> plates = PlatesOfSide(curve, Side::First);
    if (joint->GetWeldType() != Type::Fillet)
        std::ranges::copy(PlatesOfSide(curve, Side::Second), std::back_inserter(plates));
    const tag_list alike = JointsAlike(curve);
    for (BevelledPlate& plate : plates)
        if (plate.bevel) plate.taken_off = taken_off(plate, alike);
    return plates;
}

bool WasBevelled(tag_t curve) {
    const HeldCurve held = GetJointSplitFeatureOfCurve(curve);
    if (!held.split) return false;
    const FEATURE_RECORD& joint = *held.split->AskFrec();
    return joint.HasLostAttached() || std::ranges::any_of(OM::ask_references(joint.ask_tag()), [](tag_t t) {
               return EdgePrep::IsWeldEdgePrep(OM::find_as<FEATURE_RECORD>(t));
           });
}

std::vector<BevelledPlate> PlatesCutByOthers(tag_t curve) {
    const tag_list alike = JointsAlike(curve);
    if (std::ranges::any_of(alike, WasBevelled)) return {};
    tag_list others;
    for (const ShownWeld& shown : ShownWelds(CONTEXT_ask_root_part(), JointSplit::IsWeldJointSplit))
        std::ranges::copy_if(parms_of<JointSplit>(shown.weld)->GetSplitCurves(), std::back_inserter(others),
                             [&](tag_t other) { return !std::ranges::count(alike, other); });
    return those(PlatesToBevel(curve),
                 [&](const BevelledPlate& plate) { return plate.body && !bevels_in(plate, others).empty(); });
}

std::vector<Opening> GetOpenings(tag_t curve) {
    const HeldCurve held = GetJointSplitFeatureOfCurve(curve);
    if (!held.Segment()) return {};
    if (const int code = held.Segment()->LoadPartsOfJoint()) ERROR_raise(code);
    const InPartOf working(*held.split);
    const BodiesSeenBy uncut(held.split->AskFrec()); // a groove weld may have taken the edges since
    return OpeningsOf(*held.Segment(), held.curve);
}

std::optional<PlateCuts> CutsOfJoint(tag_t curve, const std::function<bool(const Opening&)>& is_filled,
                                     PartOfJoint part, tag_t feature) {
    const HeldCurve held = GetJointSplitFeatureOfCurve(curve);
    if (!held.Segment() || held.split->IsMissingParts()) return {};
    const auto move = [](Point3& p, const Matrix4& way) { p = Math::apply(way, p); };
    const Matrix4 to_joint = inverse(held.place);
    move(part.within, to_joint);
    for (auto& end : part.ends)
        if (end) move(*end, to_joint);
    const InPartOf working(*held.split);
    const BodiesSeenBy uncut(held.split->AskFrec());
    std::optional<PlateCuts> cuts = CutsOf(*held.Segment(), held.curve, is_filled, part, feature);
    if (!cuts || held.links.empty()) return cuts;
    const Owned way(BV_TRANSF_create(held.place));
    for (PlateCut& cut : *cuts) {
        for (const BV_ENTITY_t solid : cut.cutters.solids.get()) BV_BODY_transform(solid, way);
        for (auto* points : {&cut.cutters.inside, &cut.cutters.beside})
            for (Point3& p : *points) move(p, held.place);
    }
    return cuts;
}

bool LiesOn(FEATURE_RECORD& weld, const std::array<tag_list, 2>& sides) {
    const std::vector<tag_list> picked = parms_of<DIEDES_GENERIC_BODY_PARMS>(&weld)->AskParentFaces().faces;
    const auto in_its_file = DIEDES_UTILS_OCC_ask_prototype_of_tag; // a plate may be used several times
    const auto has_one_of = [&](const tag_list& side) {
        return std::ranges::any_of(picked, [&](const tag_list& own) {
            return std::ranges::find_first_of(own, side, {}, in_its_file, in_its_file) != own.end();
        });
    };
    return std::ranges::all_of(sides, has_one_of);
}

// As when a plate leans to the other side now, and its bevel opens there.
static bool opens_behind_its_weld(tag_t curve) {
    const std::vector<ShownWeld> grooves = WasBevelled(curve) ? GroovesAlong(curve) : std::vector<ShownWeld>{};
    if (grooves.empty()) return false;
    // None where its plates have left each other, as the joint tells itself.
    const std::vector<Opening> openings = Guarded([&] { return GetOpenings(curve); });
    return std::ranges::any_of(grooves, [&](const ShownWeld& groove) {
        const auto lies_on = [&](const std::array<tag_list, 2>& sides) { return LiesOn(*groove.weld, sides); };
        return std::ranges::none_of(openings, lies_on, &Opening::faces) &&
               std::ranges::any_of(openings, lies_on, &Opening::behind);
    });
}
std::vector<BevelMisfit> MisfitsOf(tag_t joint) {
    auto* split = parms_of<JointSplit>(OM::find_as<FEATURE_RECORD>(joint));
    std::vector<BevelMisfit> misfits;
    if (!split || split->IsMissingParts()) return misfits;
    for (const JointSplit::Misfit& m : split->FindMisfits())
        misfits.push_back({m.curve, "has steps for another thickness"});
    for (const tag_t curve : misfits.empty() ? split->GetSplitCurves() : tag_list{})
        if (opens_behind_its_weld(curve)) misfits.push_back({curve, "opens behind its groove weld now"});
    return misfits;
}

// ---- joints of other uses -------------------------------------------------------------------------------------------

namespace {
struct Track { // of a joint along one plate, as the file of that plate sees it
    std::set<tag_t> edges_or_faces;
    Point3 middle;
    double length;
    bool operator==(const Track& t) const {
        return edges_or_faces == t.edges_or_faces && distance(middle, t.middle) < fine &&
               std::abs(length - t.length) < fine;
    }
};
std::vector<Track> tracks_of(const Joint& joint) { // none: its plates lie in its own part, which has no other uses
    const Picks picks = joint.AskPicks();
    const Path path = PathOfCurve(joint.AskOutputCurve());
    std::vector<Track> tracks;
    for (const Input i : picks.type == Type::Groove   ? std::vector{primary_edge, secondary_edge}
                         : picks.type == Type::Corner ? std::vector{master_edge, target_face}
                                                      : std::vector{master_edge}) {
        if (picks[i].empty() || !picks[i][0].xform) return {};
        tracks.push_back(
            {{}, Math::apply(inverse(XFORM_ask_place(picks[i][0].xform)), Middle(path).point), path.length()});
        for (const Piece& piece : picks[i]) tracks.back().edges_or_faces.insert(piece.entity);
    }
    return tracks;
}
} // namespace

tag_list JointsAlike(tag_t curve) {
    const HeldCurve own = GetJointSplitFeatureOfCurve(curve);
    const std::vector<Track> tracks = own.Segment() ? tracks_of(*own.Segment()) : std::vector<Track>{};
    if (tracks.empty()) return {own.curve};
    tag_list alike;
    for (const ShownWeld& shown : ShownWelds(CONTEXT_ask_root_part(), JointSplit::IsWeldJointSplit))
        if (const auto* split = parms_of<JointSplit>(shown.weld);
            split && split->GetWeldType() == own.split->GetWeldType())
            for (const Joint* segment : split->GetJoints())
                if (const tag_t other = segment->AskOutputCurve();
                    !std::ranges::count(alike, other) && tracks_of(*segment) == tracks)
                    alike.push_back(other);
    return alike;
}

std::vector<ShownWeld> GroovesAlong(tag_t curve) {
    const HeldCurve held = GetJointSplitFeatureOfCurve(curve);
    if (!held.Segment()) return {};
    const InPartOf working(*held.split);
    const double thickest =
        std::max(held.split->AskPlateThickness(Side::First),
                 held.split->AskPlateThickness(Side::Second)); // on the far side of which it may lie
    return WeldsCutAlong(curve, 1.5 * thickest);
}
} // namespace KYR::Weld::Bevels
