// The groove builder as scripts see it.
#include "host/jam/describe.h"
#include "weld/kinds/groove/builder.h"

// The quoted names are what scripts read, the bare ones are the members behind them. A member can
// be renamed here without breaking a script, but a changed string breaks those that use it.
JA_STRUCT(KYR::WeldJA::WeldGrooveBuilder::ModelledBevels, "QVOpen.Weld.WeldGrooveBuilder.ModelledBevels",
          JA_FIELD("Type", type), JA_FIELD("Angle", angle), JA_FIELD("OnFirst", onFirst), JA_FIELD("Behind1", behind1),
          JA_FIELD("Behind2", behind2))

namespace groove {
#define JA_PREFIX WELD_GROOVE_BUILDER
// Scripts get the inputs and the questions about bevels and depth. The path, the outline and the
// linking of faces ahead of a commit are not listed below and stay with the dialog.
CLASS(KYR::WeldJA::WeldGrooveBuilder, "QVOpen.Features.FeatureBuilder", 0x4735321E, object)

template <int side, int i> static double parameter(B& b) { return b.GetSeedParameter(side, i); }
// Side and index are template arguments, so each of the four properties gets a plain function: <1,
// 0> is u of the second plate, <0, 1> is v of the first.
template <int side, int i> static void set_parameter(B& b, double value) { b.SetSeedParameter(side, i, value); }

// Defaults at the end of this list with two numbers are lengths in millimetres and inches: 3.0 /
// 25.4 gives 0.118. Angles, counts and choices have one, as units do not matter to them.
// PrepareEdges, TaperMethod and WeldSymmetric have their start values in the class as well, and
// both places must agree. AskMisfit is static, so a small lambda takes the builder and ignores it.
VALUE_AS(type, Type)
OWNED(FaceSet1, unprinted)
OWNED(FaceSet2, unprinted)
OWNED(EdgeSet1, unprinted)
OWNED(EdgeSet2, unprinted)
VALUE(ContourType, named("contour"))
VALUE(IsRootOpening)
VALUE(IsRootPenetration)
OWNED(RootOpening)
OWNED(RootPenetration)
OWNED(ContourHeight)
OWNED(GrooveAngle)
OWNED(GrooveRadius)
OWNED(PenetrationDepth)
VALUE(WeldSymmetric)
OWNED(SecondPenetrationDepth)
OWNED(StartDistance, named("startDist"), unprinted)
OWNED(StartAngle)
OWNED(EndDistance, named("endDist"), unprinted)
OWNED(EndAngle)
VALUE(CreateSkipWelds)
VALUE(RecreateDeletedWelds)
VALUE(Method)
OWNED(NumberOfWelds, named("expressionNumber"))
OWNED(SegmentLength, named("lineardimLength"))
OWNED(Spacing, named("lineardimSpacing"))
OWNED(Characteristics, no_subobject)
VALUE(UseFillin)
VALUE(EdgeType)
VALUE(PrepareEdges)
VALUE(TaperMethod)
VALUE(DistanceTolerance)
VALUE(SingleFaceSet)
VALUE(AssignWeldPMI)
VALUE(SeedFace1, as("QVOpen.Face"))
VALUE(SeedPoint1)
VALUE(SeedFace2, as("QVOpen.Face"))
VALUE(SeedPoint2, named("seedPoint1"))
PROPERTY(Uparameter1, (parameter<0, 0>), (set_parameter<0, 0>), named("u1"))
PROPERTY(Vparameter1, (parameter<0, 1>), (set_parameter<0, 1>), named("v1"))
PROPERTY(Uparameter2, (parameter<1, 0>), (set_parameter<1, 0>), named("u2"))
PROPERTY(Vparameter2, (parameter<1, 1>), (set_parameter<1, 1>), named("v2"))
VALUE(ChamferAngle)
VALUE(ShareOpening)
METHOD(FillBevels, &B::FillBevels, in("curve", "QVOpen.Curve"), in("opening"))
METHOD(AskMisfit, ([](B&, tag_t curve) { return B::AskMisfit(curve); }), in("curve", "QVOpen.Curve"), result("misfit"))
METHOD(FitToBevels, &B::FitToBevels, result("joint", "QVOpen.Curve"))
METHOD(GetModelledBevels, &B::GetModelledBevels, result("bevels"))
METHOD(AskEdgesPrepared, &B::AskEdgesPrepared, result("prepared"))
METHOD(AskDeepest, &B::AskDeepest, result("depth"))

DEFAULTS({"AssignWeldPMI", "0"}, {"ContourHeight.Value", "3.0", "0.118"}, {"ContourType", "None"},
         {"CreateSkipWelds", "0"}, {"EdgeType", "NotPrepared"}, {"EndAngle.Value", "0"}, {"GrooveAngle.Value", "45.0"},
         {"GrooveRadius.Value", "1.0", "0.04"}, {"IsRootOpening", "0"}, {"IsRootPenetration", "0"},
         {"Method", "NumberLength"}, {"NumberOfWelds.Value", "3"}, {"PenetrationDepth.Value", "3.0", "0.118"},
         {"PrepareEdges", "EntireLength"}, {"RecreateDeletedWelds", "0"}, {"RootOpening.Value", "3.0", "0.118"},
         {"RootPenetration.Value", "3.0", "0.118"}, {"SecondPenetrationDepth.Value", "0"},
         {"SegmentLength.Value", "3.0", "0.118"}, {"SingleFaceSet", "0"}, {"Spacing.Value", "3.0", "0.118"},
         {"StartAngle.Value", "0"}, {"TaperMethod", "FromTopFace"}, {"Type", "SquareButt"}, {"UseFillin", "0"},
         {"WeldSymmetric", "1"}, {"ChamferAngle", "0"}, {"ShareOpening", "0"})
} // namespace groove
