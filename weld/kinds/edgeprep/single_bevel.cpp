// The usual bevel: a V between butted plates, half of one under a standing plate, and a square land below it.
#include "host/jam/identifier.h"
#include "host/part/unit.h"
#include "weld/kinds/edgeprep/faults.h"
#include "weld/kinds/edgeprep/values_builder.h"
#include "weld/kinds/joint/profile.h"
#include <fmt/format.h>

namespace KYR::WeldJA {
using namespace Joints;
using Bevels::SingleBevel;

// Steps count from the flush faces of a butt joint, and from the outside of a corner.
static Position bevel_of(Type type) { return type == Type::Groove ? Position::Lower : Position::Upper; }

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

SingleBevel EdgePrepValuesBuilder::GetSingleBevel() const {
    const double scale = PART_millimetres_per_unit(Exit().ask_part()) / PART_millimetres_per_unit(ask_part());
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
    const double scale = PART_millimetres_per_unit(ask_part()) / PART_millimetres_per_unit(exit.ask_part());
    SegmentValues values = exit.GetValues();
    for (const Side side : {Side::First, Side::Second}) {
        if (side == Side::Second && IsStanding(type)) continue;
        const double thickness = joint->AskPlateThickness(side), land = bevel.land * scale;
        if (thickness <= land) refuse_land(exit, side, thickness / scale, bevel.land);
        for (const Position p : {Position::UpperChamfer, Position::Upper, Position::Lower, Position::LowerChamfer})
            values.SetStep(side, {p});
        values.SetStep(side, {bevel_of(type), thickness - land, bevel.angle});
        values.SetStep(side, {Position::Middle, land});
    }
    exit.SetValues(values);
    SetRootOpening(bevel.opening * scale);
    SetValuesOption(Bevels::Option::Entered);
}
} // namespace KYR::WeldJA
