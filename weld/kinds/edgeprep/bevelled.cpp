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
    // A known body without a copy has not been prepared, so it has no bevel. If neither is known,
    // as for a linked curve, the curve and the side alone decide.
    if (plate.body && !plate.copy) return nullptr;
    for (FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(plate.part))
        if (const auto* bevel = parms_of<EdgePrep>(f); bevel && bevel->GetTargetSide() == side &&
                                                       (!plate.copy || bevel->AskTargetBody() == plate.copy) &&
                                                       bevel->ContainsJoint(joint_curve))
            return f;
    return nullptr;
}

// Finds the plates on one side of a joint, each with its copy and its bevel if there are any. The
// result is empty only when a linked curve names the other side; a joint without source bodies
// raises instead. Unless the curve is linked and names its side, it must belong to a joint
// segment, which the callers test first.
std::vector<BevelledPlate> PlatesOfSide(tag_t curve, Side side) {
    const HeldCurve held = GetJointSplitFeatureOfCurve(curve);
    std::vector<BevelledPlate> plates;
    // A linked curve may say which side the plate of its own part is on.
    if (const auto index = held.links.empty() ? std::nullopt : AskJointIndex(curve)) {
        // Only the part is known here, so the body stays 0, and later steps have to allow for
        // that.
        if (*index == side) plates.push_back({PART_ask_part_of_object(DIEDES_UTILS_OCC_ask_prototype_of_tag(curve))});
    } else {
        const Joint& joint = *held.Segment();
        // The source bodies are asked from loaded parts, so loading comes first and its error code
        // is raised.
        if (const int code = joint.LoadPartsOfJoint()) ERROR_raise(code);
        const InPartOf working(joint);
        for (const tag_t body : joint.GetSourceBodiesForSide(side))
            plates.push_back({PART_ask_part_of_object(DIEDES_UTILS_OCC_ask_prototype_of_tag(body)), body});
        if (plates.empty()) ERROR_raise(Fault::body_gone, "No source bodies were found to prepare edges with.");
    }
    for (BevelledPlate& plate : plates) {
        // Objects prepared for this very curve point to the preparation body of the part.
        // Otherwise the manufacturing body of the plate is taken, and without a body there is no
        // copy. bevel_in reads the copy, so this must precede it.
        plate.copy = !FindPlatePreparationObjects(plate.part, curve).empty() ? AskPlatePreparationBody(plate.part)
                     : plate.body                                            ? Joint::FindManufacturingBody(plate.body)
                                                                             : 0;
        plate.bevel = bevel_in(plate, held.curve, side);
    }
    return plates;
}
// Each use of a plate has a cut of its own in its one copy, and so has each assembly. Of those that coincide the first
// has taken all.
static double taken_off(const BevelledPlate& plate, const tag_list& joints) {
    // Gathers the bevels in the copy, first those of every joint, and then keeps the joint's own
    // and those of the same shape. Say another use was cut first and took 100, and the own bevel
    // coincides with it and took 0: the sum is still 100, where the own bevel alone would give 0.
    std::vector<FEATURE_RECORD*> bevels = those(FREC_ask_all_frecs_of_part(plate.part), [&](const FEATURE_RECORD* f) {
        const auto* bevel = parms_of<EdgePrep>(f);
        return bevel && bevel->AskTargetBody() == plate.copy;
    });
    std::set<std::vector<double>> shapes;
    const auto is_own = [&](const FEATURE_RECORD* f) {
        const auto& bevel = *parms_of<EdgePrep>(f);
        return std::ranges::any_of(joints, [&](tag_t joint) { return bevel.ContainsJoint(joint); });
    };
    for (const FEATURE_RECORD* f : bevels)
        if (is_own(f)) shapes.insert(parms_of<EdgePrep>(f)->AskShape());
    // Bevels without a shape must not count as coinciding with each other.
    shapes.erase(std::vector<double>{});
    std::erase_if(bevels, [&](const FEATURE_RECORD* f) {
        return !is_own(f) && !shapes.contains(parms_of<EdgePrep>(f)->AskShape());
    });
    // A volume scales with the cube of the length factor: a factor of 2 makes it 8 times as large.
    return total(bevels, [](const FEATURE_RECORD* f) { return parms_of<EdgePrep>(f)->AskVolumeTaken(*f); }) *
           std::pow(scale_of(plate.part).to_part, 3);
}
// A lap joint has no plates to bevel, a fillet only those of the first side, and other joints
// those of both sides, first side first.
std::vector<BevelledPlate> PlatesToBevel(tag_t curve) {
    const Joint* joint = GetJointSplitFeatureOfCurve(curve).Segment();
    if (!joint || joint->GetWeldType() == Type::Lap) return {};
    std::vector<BevelledPlate> plates = PlatesOfSide(curve, Side::First);
    if (joint->GetWeldType() != Type::Fillet)
        std::ranges::copy(PlatesOfSide(curve, Side::Second), std::back_inserter(plates));
    // The same for both sides, so the search through the assembly is done once.
    const tag_list alike = JointsAlike(curve);
    for (BevelledPlate& plate : plates)
        if (plate.bevel) plate.taken_off = taken_off(plate, alike);
    return plates;
}

// Judged by the whole joint feature, not by this curve alone: a bevel on one of its curves counts
// for the others too. Apart from a lost attachment, it is enough that an edge preparation refers
// to the feature.
bool WasBevelled(tag_t curve) {
    const HeldCurve held = GetJointSplitFeatureOfCurve(curve);
    if (!held.split) return false;
    const FEATURE_RECORD& joint = *held.split->AskFrec();
    return joint.HasLostAttached() || std::ranges::any_of(OM::ask_references(joint.ask_tag()), [](tag_t t) {
               return EdgePrep::IsWeldEdgePrep(OM::find_as<FEATURE_RECORD>(t));
           });
}

// What is cut for other uses of its file lies in the one copy as well, and is no matter of this joint.
static std::vector<const EdgePrep*> bevels_of_others(const BevelledPlate& plate, const tag_list& alike) {
    std::vector<const EdgePrep*> bevels;
    for (const FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(plate.part)) {
        const auto* bevel = parms_of<EdgePrep>(f);
        // A suppressed bevel takes nothing away, and one with another target does not lie in this
        // copy.
        if (!bevel || f->IsSuppressed() || bevel->AskTargetBody() != plate.copy) continue;
        const HeldCurve other = GetJointSplitFeatureOfCurve(bevel->AskCurve());
        if (!other.Segment() || std::ranges::count(alike, other.curve)) continue;
        // PlatesOfSide raises when a joint has no bodies; Guarded keeps one such joint from ending
        // the search through the rest.
        const auto plates = Guarded([&] { return PlatesOfSide(other.curve, bevel->GetTargetSide()); });
        // The bevel has to be meant for this very body. Two uses of a plate share the copy, so the
        // target alone does not tell them apart.
        if (std::ranges::count(plates, plate.body, &BevelledPlate::body)) bevels.push_back(bevel);
    }
    return bevels;
}
std::vector<LeftPlate> PlatesCutByOthers(tag_t curve) {
    const tag_list alike = JointsAlike(curve);
    // As soon as one of the joints alike was bevelled, no plate is reported.
    if (std::ranges::any_of(alike, WasBevelled)) return {};
    std::vector<LeftPlate> cut;
    for (const BevelledPlate& plate : PlatesToBevel(curve)) {
        const auto bevels = plate.body && plate.copy ? bevels_of_others(plate, alike) : std::vector<const EdgePrep*>{};
        if (bevels.empty()) continue;
        OwnedList cutters;
        // The list takes over the cutters that are released here, and frees them with itself.
        for (const EdgePrep* bevel : bevels) cutters.add(bevel->AskCutters().release());
        // Beside a joint of its own part a plate has no other uses, and keeps no cutters.
        const tag_t solid = cutters.get().empty() ? plate.copy : DIEDES_UTILS_OCC_ask_prototype_of_tag(plate.body);
        // Works on a copy, so the solid in the part stays as it is. With cutters it starts from
        // the plate as modelled and takes them off below; without any it starts from the prepared
        // copy, which has the cuts already.
        Owned left(BV_ENTITY_copy(PX_ask_ptag_of_ky_eid(solid)));
        // A plate is left out when its cutters cannot be taken off; TakeOff is not called when
        // there are none.
        if (cutters.get().empty() || TakeOff(left, cutters, {})) cut.push_back({plate.body, std::move(left)});
    }
    return cut;
}

// Empty when the curve belongs to no joint. The parts are loaded before the faces are looked at,
// and a failed load is raised.
std::vector<Opening> GetOpenings(tag_t curve) {
    const HeldCurve held = GetJointSplitFeatureOfCurve(curve);
    if (!held.Segment()) return {};
    if (const int code = held.Segment()->LoadPartsOfJoint()) ERROR_raise(code);
    const InPartOf working(*held.split);
    const BodiesSeenBy uncut(held.split->AskFrec()); // a groove weld may have taken the edges since
    return OpeningsOf(*held.Segment(), held.curve);
}

// Computes the cuts where the joint itself lies. Points that come in are moved there by the
// inverse of held.place, and for a linked curve the results are moved back by held.place. No
// joint, or one with missing parts, gives no cuts.
std::optional<PlateCuts> CutsOfJoint(tag_t curve, const std::function<bool(const Opening&)>& is_filled,
                                     PartOfJoint part, tag_t feature) {
    const HeldCurve held = GetJointSplitFeatureOfCurve(curve);
    if (!held.Segment() || held.split->IsMissingParts()) return {};
    const auto move = [](Point3& p, const Matrix4& way) { p = Math::apply(way, p); };
    const Matrix4 to_joint = inverse(held.place);
    move(part.within, to_joint);
    // An end that is not given stays so.
    for (auto& end : part.ends)
        if (end) move(*end, to_joint);
    const InPartOf working(*held.split);
    const BodiesSeenBy uncut(held.split->AskFrec());
    std::optional<PlateCuts> cuts = CutsOf(*held.Segment(), held.curve, is_filled, part, feature);
    if (!cuts || held.links.empty()) return cuts;
    const Owned way(BV_TRANSF_create(held.place));
    for (PlateCut& cut : *cuts) {
        // The solids are moved in place, and the points inside and beside them must go along or
        // they would no longer mark the same spots.
        for (const BV_ENTITY_t solid : cut.cutters.solids.get()) BV_BODY_transform(solid, way);
        for (auto* points : {&cut.cutters.inside, &cut.cutters.beside})
            for (Point3& p : *points) move(p, held.place);
    }
    return cuts;
}

// True when each side shares at least one face with some picked group, in whatever order. Groups
// {a} and {b} lie on sides {b, c} and {a}, but not on {b, c} and {d}. A side without faces is
// never met.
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
    // Without a bevel the welds along the curve are not even searched for.
    const std::vector<ShownWeld> grooves = WasBevelled(curve) ? GroovesAlong(curve) : std::vector<ShownWeld>{};
    if (grooves.empty()) return false;
    // None where its plates have left each other, as the joint tells itself.
    const std::vector<Opening> openings = Guarded([&] { return GetOpenings(curve); });
    // A groove is behind only if it fits no opening in front and fits at least one from behind.
    // Without openings the second test fails, so nothing is reported.
    return std::ranges::any_of(grooves, [&](const ShownWeld& groove) {
        const auto lies_on = [&](const std::array<tag_list, 2>& sides) { return LiesOn(*groove.weld, sides); };
        return std::ranges::none_of(openings, lies_on, &Opening::faces) &&
               std::ranges::any_of(openings, lies_on, &Opening::behind);
    });
}
std::vector<BevelMisfit> MisfitsOf(tag_t joint) {
    auto* split = parms_of<JointSplit>(OM::find_as<FEATURE_RECORD>(joint));
    std::vector<BevelMisfit> misfits;
    // An empty result may also mean that the joint could not be judged.
    if (!split || split->IsMissingParts()) return misfits;
    for (const JointSplit::Misfit& m : split->FindMisfits())
        misfits.push_back({m.curve, "has steps for another thickness"});
    // Looked at only when the thickness fits everywhere, so a joint is reported for one of the two
    // reasons, never for both.
    for (const tag_t curve : misfits.empty() ? split->GetSplitCurves() : tag_list{})
        if (opens_behind_its_weld(curve)) misfits.push_back({curve, "opens behind its groove weld now"});
    return misfits;
}

// ---- joints of other uses -------------------------------------------------------------------------------------------

namespace {
struct Track { // of a joint along one plate, as the file of that plate sees it
    std::set<tag_t> edges_or_faces;
    Station middle;
    double length;
    bool is_closed;
    // The middle may differ across the course but not along it: 3 mm sideways still matches, while
    // 5 mm or more does not, nor does a shift of `fine` along the tangent. For a closed course the
    // middle is not compared at all.
    bool operator==(const Track& t) const { // its course may lie on the other plate, across a gap
        const Vector3 apart = t.middle.point - middle.point;
        const bool is_there =
            is_closed || (std::abs(dot(apart, middle.tangent)) < fine && Math::length(apart) < 5 * mm);
        return edges_or_faces == t.edges_or_faces && std::abs(length - t.length) < fine && is_there;
    }
};
std::vector<Track> tracks_of(const Joint& joint) { // none: its plates lie in its own part, which has no other uses
    const Picks picks = joint.AskPicks();
    const Path path = PathOfCurve(joint.AskOutputCurve());
    std::vector<Track> tracks;
    // One track for each plate that counts: two for groove and corner joints, one for the others,
    // which therefore never count as exchanged.
    for (const Input i : picks.type == Type::Groove   ? std::vector{primary_edge, secondary_edge}
                         : picks.type == Type::Corner ? std::vector{master_edge, target_face}
                                                      : std::vector{master_edge}) {
        // One plate without a transform leaves the whole joint without tracks, not just without
        // this one.
        if (picks[i].empty() || !picks[i][0].xform) return {};
        // Taken into the file of the plate, the middles of joints at different uses can be
        // compared directly.
        const Matrix4 to_file = inverse(XFORM_ask_place(picks[i][0].xform));
        const Station middle = Middle(path);
        tracks.push_back({{},
                          {Math::apply(to_file, middle.point), Math::apply(to_file, middle.tangent)},
                          path.length(),
                          IsClosed(path)});
        for (const Piece& piece : picks[i]) tracks.back().edges_or_faces.insert(piece.entity);
    }
    return tracks;
}
// Where the ends of one file are joined to each other, as in a ring of its uses, the next joint has them the other way
// round.
std::vector<Track> exchanged(std::vector<Track> tracks) {
    // The tracks came by value, so the caller's order is kept; a single track stays the same.
    std::ranges::reverse(tracks);
    return tracks;
}
} // namespace

bool AreSidesExchanged(tag_t curve, tag_t alike) {
    const HeldCurve own = GetJointSplitFeatureOfCurve(curve), other = GetJointSplitFeatureOfCurve(alike);
    if (!own.Segment() || !other.Segment() || own.curve == other.curve) return false;
    const std::vector<Track> tracks = tracks_of(*own.Segment()), others = tracks_of(*other.Segment());
    // Tracks that already match as they stand are not exchanged, even if they would match the
    // other way round as well.
    return tracks.size() == 2 && tracks != others && tracks == exchanged(others);
}
tag_list JointsAlike(tag_t curve) {
    const HeldCurve own = GetJointSplitFeatureOfCurve(curve);
    const std::vector<Track> tracks = own.Segment() ? tracks_of(*own.Segment()) : std::vector<Track>{};
    // Such a joint is alike to itself alone.
    if (tracks.empty()) return {own.curve};
    tag_list alike;
    // Searches from the root part, so other uses in the whole assembly are found. The type is
    // compared first, and a curve already listed is skipped, as a joint may be shown more than
    // once; only then are tracks worked out.
    for (const ShownWeld& shown : ShownWelds(CONTEXT_ask_root_part(), JointSplit::IsWeldJointSplit))
        if (const auto* split = parms_of<JointSplit>(shown.weld);
            split && split->GetWeldType() == own.split->GetWeldType())
            for (const Joint* segment : split->GetJoints())
                if (const tag_t other = segment->AskOutputCurve(); !std::ranges::count(alike, other))
                    if (const auto theirs = tracks_of(*segment); theirs == tracks || exchanged(theirs) == tracks)
                        alike.push_back(other);
    return alike;
}

std::vector<ShownWeld> GroovesAlong(tag_t curve) {
    const HeldCurve held = GetJointSplitFeatureOfCurve(curve);
    if (!held.Segment()) return {};
    const InPartOf working(*held.split);
    // The thicker plate sets the reach: with plates of 10 mm and 20 mm, welds are looked for up to
    // 30 mm from the curve.
    const double thickest =
        std::max(held.split->AskPlateThickness(Side::First),
                 held.split->AskPlateThickness(Side::Second)); // on the far side of which it may lie
    return WeldsCutAlong(curve, 1.5 * thickest);
}
} // namespace KYR::Weld::Bevels
