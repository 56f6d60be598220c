// The usual bevel: a V between butted plates, half of one under a standing plate, and a square land below it.
#include "host/feature/earlier.h"
#include "host/feature/thickness.h"
#include "host/jam/identifier.h"
#include "host/part/unit.h"
#include "weld/kinds/edgeprep/faults.h"
#include "weld/kinds/edgeprep/plate_edge.h"
#include "weld/kinds/edgeprep/values_builder.h"
#include "weld/kinds/joint/grooved_side.h"
#include "weld/kinds/joint/plates.h"
#include "weld/kinds/joint/profile.h"
#include <fmt/format.h>

namespace KYR::WeldJA {
using namespace Joints;
using Bevels::SingleBevel;

// From the outside of a corner, and upwards below flat plates, whose lands lie where they are flush.
static Position bevel_of(const Weld::Joint& joint) {
    const BodiesSeenBy uncut(joint.Split()->AskFrec()); // a groove weld may have taken the edges since
    const Picks picks = joint.AskPicks();
    Scene scene;
    return ReachableSteps(scene, picks, PathOfCurve(joint.AskOutputCurve()))
        .value_or(picks.type == Type::Groove ? Position::Lower : Position::Upper);
}

[[noreturn]] static void refuse_land(const JointExitBuilder& joint, Side side, double thickness, double land) {
    const Input picked = joint.GetWeldType() != Type::Groove ? master_edge
                         : side == Side::First               ? primary_edge
                                                             : secondary_edge;
    const tag_list edges = joint.Collector(picked)->AskKyEids();
    const std::string plate = edges.empty() ? "The plate" : JAM::ask_identifier(ES_solid_ask_body(edges[0]));
    ERROR_raise(Fault::no_bevel_profile,
                thickness > 0 ? fmt::format("{} is {:.9g} thick, too thin for a land of {:.9g}", plate, thickness, land)
                              : plate + " is no flat plate: its thickness has to be given as an attribute");
}

// Across a corner the bevel eats into the side of the second plate, which may be thinner than the first. An open corner
// would lose what the plates touch with.
static void refuse_to_cut_through(const Weld::Joint& joint, double depth, double angle) {
    const Picks picks = joint.AskPicks();
    Scene scene;
    if (!DoesCornerOverlap(scene, picks))
        ERROR_raise(Fault::no_bevel_profile,
                    "The plates touch along an edge only, and leave the corner open by themselves; fillets weld it");
    const tag_t side = Shown(picks[target_face].at(0)), curve = joint.AskOutputCurve();
    const bool goes_round = IsClosed(PathOfCurve(curve)); // a tube, of whose wall each side has only a part beside it
    const double thickness = PART_convert_length(PLATE_measure_thickness(side, goes_round ? 0 : curve),
                                                 PART_ask_part_of_object(side), joint.ask_part());
    // Where the second plate leans over the first its end falls away from the corner, and the bevel gets wider.
    const Point3 place = Middle(PathOfCurve(curve)).point;
    const auto end = scene.Nearest(Bevels::PicksOfSide(picks, Side::Second).source, place),
               outside = scene.Nearest(Bevels::PicksOfSide(picks, Side::First).source, place),
               wall = scene.Nearest(picks[target_face], place);
    if (end && outside && dot(end->normal, outside->normal) < std::cos(1 * degrees)) return; // no angle fits a fold
    const double rises = end && wall ? std::clamp(dot(end->normal, wall->normal), 0., 0.99) : 0,
                 falls = thickness * rises / std::sqrt(1 - rises * rises);
    if (thickness <= 0 || (depth + falls) * std::tan(angle * degrees) <= thickness * (1 + 1e-6)) return;
    ERROR_raise(Fault::no_bevel_profile,
                fmt::format("{} is {:.6g} thick, and a bevel of {:.6g} degrees would cut through it: at most {} fit",
                            JAM::ask_identifier(ES_solid_ask_body(side)), thickness, angle,
                            std::floor(std::atan(thickness / (depth + falls)) / degrees)));
}

SingleBevel EdgePrepValuesBuilder::GetSingleBevel() const {
    const double scale = PART_convert_length(1, Exit().ask_part(), ask_part());
    SingleBevel bevel{0, 0, Exit().GetRootOpening() * scale};
    const SegmentValues values = Exit().GetValues();
    for (const Step& step : values[Side::First])
        if (step.angle == 0)
            bevel.land += step.thickness * scale;
        else if (step.thickness > 0 && std::exchange(bevel.angle, step.angle) != 0)
            return {};
    return bevel.angle != 0 ? bevel : SingleBevel{};
}

void EdgePrepValuesBuilder::SetSingleBevel(const SingleBevel& bevel) {
    JointExitBuilder& exit = Exit();
    const auto* joint = parms_of<Weld::JointSplit>(exit.get_frec());
    const Type type = exit.GetWeldType();
    if (!joint || type == Type::Lap) ERROR_raise(Fault::no_joint_to_prepare, "A lap joint has no edges to bevel");
    const double scale = PART_convert_length(1, ask_part(), exit.ask_part());
    const Position opening = bevel_of(*joint->GetMasterJoint());
    SegmentValues values = exit.GetValues();
    for (const Side side : {Side::First, Side::Second}) {
        if (side == Side::Second && IsStanding(type)) continue;
        const double thickness = joint->AskPlateThickness(side), land = bevel.land * scale;
        if (thickness <= land) refuse_land(exit, side, thickness / scale, bevel.land);
        if (type == Type::Corner) refuse_to_cut_through(*joint->GetMasterJoint(), thickness - land, bevel.angle);
        for (const Position p : {Position::UpperChamfer, Position::Upper, Position::Lower, Position::LowerChamfer})
            values.SetStep(side, {p});
        // Nobody cuts a plate down to one that is so much thinner: that ends on it as on a floor.
        const bool stays = type == Type::Groove && thickness > 2.5 * joint->AskPlateThickness(Other(side));
        if (!stays) values.SetStep(side, {opening, thickness - land, bevel.angle});
        values.SetStep(side, {Position::Middle, stays ? thickness : land});
    }
    exit.SetValues(values);
    SetRootOpening(bevel.opening * scale);
    SetValuesOption(Bevels::Option::Entered);
}
} // namespace KYR::WeldJA
