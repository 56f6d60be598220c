// The exit builder of a joint, as a site's handlers see it.
#include "host/jam/describe.h"
#include "weld/kinds/joint/exit_builder.h"

namespace joint_exit {
// Describes the exit builder to the journal interface: which properties and methods a handler can
// use, and what their arguments are called. Most entries bind straight to the builder's own
// methods; reading a step goes through a small adapter.
#define JA_PREFIX JOINT_EXIT_BUILDER
CLASS(KYR::WeldJA::JointExitBuilder, "QVOpen.Weld.WeldJointBuilder", 0x9B054803, object)

static std::tuple<double, double> step_at(B& b, KYR::Weld::Joints::Position position) {
    // A handler gets thickness and angle as two separate outputs, so the step is taken apart here.
    // It is that of the side last set as Side.
    const KYR::Weld::Joints::Step step = b.GetEdgePrepValues(position);
    return {step.thickness, step.angle};
}

VALUE(RootOpening)
VALUE(LeaveLooseStartValue, named("startValue"))
VALUE(LeaveLooseEndValue, named("endValue"))
VALUE(Side)
VALUE(FinishMethod, named("method"))
VALUE(OtherSideSymbol, named("symbol"))
VALUE(SymbolType, named("symbol"))
METHOD(GetEdgePrepValues, step_at, in("position"), out("thickness"), out("angle"))
METHOD(SetEdgePrepValues, &B::SetEdgePrepValues, in("position"), in("thickness"), in("angle"))
METHOD(GetFilletLengths, &B::GetFilletLengths, result("sizes"))
METHOD(SetFilletLengths, &B::SetFilletLengths, in("sizes"))
METHOD(GetOppositeFilletLengths, &B::GetOppositeFilletLengths, result("oppositesizes"))
METHOD(SetOppositeFilletLengths, &B::SetOppositeFilletLengths, in("sizes"))
METHOD(SetBothFilletLengths, &B::SetBothFilletLengths, in("sizes"))

DEFAULTS({"NumberSegments", "2"}, {"RootOpening", "0"}, {"SplitAngle", "5.0"})
} // namespace joint_exit
