// The words of welding joints: their types, what is picked for them, and the rules by which they are split.
#pragma once
#include "host/jam/types.h"
#include <array>

JA_NEW_ENUM(KYR::Weld::Joints, Type, "QVOpen.Weld.WeldJointBuilder.WeldTypes", Any, Groove, Fillet, Corner, Lap, Socket,
            Mechanical, Sleeve, Boss)
JA_NEW_ENUM(KYR::Weld::Joints, SplitType, "QVOpen.Weld.WeldJointBuilder.SplitTypes", EqualSegments, Limits, Angle,
            ComputedAngle, Length, None, Skip)
JA_NEW_ENUM(KYR::Weld::Joints, Application, "QVOpen.Weld.WeldJointBuilder.Application", Girderon, Routing)
JA_NEW_ENUM(KYR::Weld::Joints, Position, "QVOpen.Weld.JointExitBuilder.Positions", UpperChamfer, Upper, Middle, Lower,
            LowerChamfer)
JA_NEW_ENUM(KYR::Weld::Joints, Side, "QVOpen.Weld.JointExitBuilder.BodySide", First, Second)

namespace KYR::Weld::Joints {
// One plate stands or lies on the other: its placement faces rest on the target faces, and the joint runs along its
// master edges. The plates of the other types meet edge to edge, as a primary and a secondary one.
constexpr bool StandsOnTarget(Type t, Type last = Type::Boss) { return t >= Type::Fillet && t <= last; }
constexpr Side Other(Side s) { return s == Side::First ? Side::Second : Side::First; }

enum Input { // in the order of the part file
    master_edge,
    placement_face,
    target_face,
    primary_face,
    secondary_face,
    primary_edge,
    secondary_edge,
    backing_face
};
inline constexpr std::array all_inputs{master_edge,    placement_face, target_face,    primary_face,
                                       secondary_face, primary_edge,   secondary_edge, backing_face};
template <class T> using PerInput = std::array<T, all_inputs.size()>;
constexpr bool IsEdges(Input i) { return i == master_edge || i == primary_edge || i == secondary_edge; }
inline std::vector<Input> RequiredInputs(Type t) {
    if (StandsOnTarget(t)) return {master_edge, placement_face, target_face};
    return {primary_face, secondary_face, primary_edge, secondary_edge};
}

struct SplitRule {
    SplitType type = SplitType::None;
    int segments = 0;
    double angle = 0;               // DEGREES; the width of the bands
    double length = 0, spacing = 0; // of a skip weld, in units of the part
};

inline constexpr int characteristics_type = 54;
inline constexpr char joint_part_title[] = "WeldingJointPart", joint_type_title[] = "Joint_Type",
                      length_title[] = "Length", volume_title[] = "Estimated Volume";
} // namespace KYR::Weld::Joints
