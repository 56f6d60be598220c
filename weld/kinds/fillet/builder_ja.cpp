// The fillet builder as scripts see it.
#include "host/jam/describe.h"
#include "weld/kinds/fillet/builder.h"
#include "weld/kinds/fillet/faults.h"

JA_STRUCT(KYR::WeldJA::FilletBuilder::Refusal, "QVOpen.Weld.FilletBuilder.Refusal", JA_FIELD("Reason", reason),
          JA_FIELD("IsForRoom", is_for_room), JA_FIELD("LacksLegs", lacks_legs))

#define JA_PREFIX FILLET_BUILDER
CLASS(KYR::WeldJA::FilletBuilder, "QVOpen.Features.FeatureBuilder", 0x61D4C177, object)

static void seed_face(B&, tag_t) {
    ERROR_raise(Fault::seed_face_is_automatic,
                "Seed Face is set automatically during selection. This function is deprecated.");
}
template <const B::Parameters& (B::*get)() const, int i> static double parameter(B& b) { return (b.*get)()[i]; }
static void ignored(B&, double) {} // it follows from the point

VALUE(ExtendEdges)
VALUE(ConstructionMethod)
OWNED(FaceSet1)
OWNED(FaceSet2)
VALUE(DirectionVector1)
VALUE(DirectionVector2)
OWNED(EdgeSet1)
OWNED(EdgeSet2)
VALUE(ExtensionMethod)
OWNED(ExtensionDistance)
VALUE(ContourType, named("contour"))
VALUE(ThroatThickToggle)
OWNED(FirstLeg)
OWNED(SecondLeg)
OWNED(ContourHeight)
OWNED(StartDist)
OWNED(EndDist)
VALUE(StartVector)
VALUE(EndVector)
VALUE(DirectToggle)
VALUE(ToggleCreateSkipWelds)
VALUE(ToggleRecreateDeletedWelds)
VALUE(EnumMethod)
OWNED(NumberOfWelds, named("expressionNumber"))
OWNED(SegmentLength, named("lineardimLength"))
OWNED(Spacing, named("lineardimSpacing"))
VALUE(FilletType)
VALUE(FieldWeld)
OWNED(WeldingCharacteristics)
VALUE(Associative)
VALUE(AllowBroken)
VALUE(FillFaceHoles, named("fillFaceHolestype"))
VALUE(AddCosmeticEnd)
VALUE(DistTolerance)
VALUE(AssignWeldPMI)
PROPERTY(SeedFace1, &B::GetSeedFace1, seed_face, as("QVOpen.Face"))
PROPERTY(SeedPoint1, &B::GetSeedPoint1, &B::CalculateSeedInformationFromPoint1)
PROPERTY(SeedFace2, &B::GetSeedFace2, seed_face, as("QVOpen.Face"))
PROPERTY(SeedPoint2, &B::GetSeedPoint2, &B::CalculateSeedInformationFromPoint2, named("seedPoint1"))
PROPERTY(Uparameter1, (parameter<&B::GetSeedParameter1, 0>), ignored, named("u1"), old)
PROPERTY(Vparameter1, (parameter<&B::GetSeedParameter1, 1>), ignored, named("v1"), old)
PROPERTY(Uparameter2, (parameter<&B::GetSeedParameter2, 0>), ignored, named("u2"), old)
PROPERTY(Vparameter2, (parameter<&B::GetSeedParameter2, 1>), ignored, named("v2"), old)
VALUE(Pmi)
VALUE(FaceFillGapDistance)
VALUE(OnlyWhereOpen)
METHOD(PickPlace, &B::PickPlace, in("point"))
METHOD(CommitWhereOpen, &B::CommitWhereOpen)
METHOD(AskMeaning, ([](B&, int code, std::string text) { return B::AskMeaning(code, text); }), in("code"), in("text"),
       result("refusal"))
METHOD(AskOtherPlaces, &B::AskOtherPlaces, result("places"))
METHOD(AskFittingLegs, &B::AskFittingLegs, result("legs"))

// What scripts start from. It differs on purpose from what InitCreate gives to callers in C++.
DEFAULTS({"AddCosmeticEnd", "0"}, {"AllowBroken", "0"}, {"AssignWeldPMI", "0"}, {"Associative", "1"},
         {"ContourHeight.Value", "1.875", ".073818"}, {"ContourType", "None"}, {"EnumMethod", "NumberLength"},
         {"ExtendEdges", "Manual"}, {"ExtensionDistance.Value", "0.0254", "0.001"}, {"ExtensionMethod", "Automatic"},
         {"FaceFillGapDistance", "0.0"}, {"FieldWeld", "0"}, {"FillFaceHoles", "None"}, {"FilletType", "T"},
         {"FirstLeg.Value", "6.25", ".246062"}, {"NumberOfWelds.Value", "3"}, {"SecondLeg.Value", "6.25", ".246062"},
         {"SegmentLength.Value", "3", ".118110"}, {"Spacing.Value", "3", ".118110"}, {"ThroatThickToggle", "0"},
         {"ToggleCreateSkipWelds", "0"}, {"ToggleRecreateDeletedWelds", "0"})
