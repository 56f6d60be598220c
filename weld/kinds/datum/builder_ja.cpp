// The datum builders, the object of the icon exit and the builder of further parts as scripts see them.
#include "host/jam/describe.h"
#include "weld/kinds/datum/builder.h"
#include "weld/kinds/datum/icon_builder.h"
#include "weld/kinds/datum/reference_builder.h"

// Describes five classes to scripts in tables of macros, one namespace for each table. The pin and
// surface tables name the common builder as their base and add their own members and start values.
// Most entries bind a script name straight to a method; lambdas step in where a result must become
// a Code or an object must travel by its tag. The type names here are shared by the datum builders
// and the reference builder, whose additional references are of the same kind.
static constexpr KYR::JAM::as components{"QVOpen.Assemblies.SelectComponentList", "QVOpen.SelectObjectList",
                                         "QVOpen.Assemblies.Component"};

namespace common {
// Each table defines this macro anew and removes it at its end; left defined, it would clash with
// the next definition.
#define JA_PREFIX DATUM_COMMON_BUILDER
// B stands for the class named here, in this table as in the others. The section plane normal is
// passed as a tagged object both ways, hence the pair of lambdas. Start values are not listed here
// but in the tables of the pin and the surface.
CLASS(KYR::WeldJA::DatumCommonBuilder, "QVOpen.Builder", 0x48AF9A0B, object)
VALUE(CustomTypeName)
VALUE(Derived)
VALUE(DirectionAxis, as("QVOpen.Axis"))
VALUE(ProjectAlongDirection)
PROPERTY(SectionPlaneNormal, ([](B& b) { return ByTag{b.GetSectionPlaneNormal().get()}; }),
         ([](B& b, ByTag<KYR::DIRECTION> d) { b.SetSectionPlaneNormal(d.object); }))
OWNED(AdditionalReferences, components, unprinted)
VALUE(ControlMethod)
VALUE(SolidType)
VALUE(PrincipalAxisX)
VALUE(PrincipalAxisY)
VALUE(PrincipalAxisZ)
OWNED(Characteristics, no_subobject)
VALUE(ModelingTolerance)
VALUE(PlaneHeight)
VALUE(PlaneWidth)
VALUE(DirectionLength)
VALUE(CreationDirection)
VALUE(CustomRadius)
GET(CustomAboveLength, &B::GetCustomAboveLength)
SET(CustomAboveLength, &B::SetCustomAboveLength, named("directionLength"))
VALUE(CustomTotalLength)
VALUE(CreatePlane)
VALUE(CreateDirectionVector)
VALUE(CreatePoint)
METHOD_AS(update_with_derived_datum, UpdateWithDerivedDatum, &B::UpdateWithDerivedDatum)
METHOD(MirrorDerivedDatum, &B::MirrorDerivedDatum, in("mirrorplane", "QVOpen.Plane"))
VALUE(CustomType)
INITIALISED
#undef JA_PREFIX
} // namespace common

namespace pin {
#define JA_PREFIX DATUM_PIN_BUILDER
// InitializeAxis passes true to InitializeCenterPoint, so a script call also turns the axis and
// resets the held axes, and it receives the code even when the pin was moved. UpdateAxisData gives
// scripts no code for a pin, while the surface table returns one. The defaults hold no principal
// axis, so the flags stay 0 until a direction or a caller sets them.
CLASS(KYR::WeldJA::DatumPinBuilder, "QVOpen.Weld.DatumCommonBuilder", 0x251C62D6, object)
OWNED(BoundaryCurve)
METHOD_BY_TAG(MoveToCenter, MoveToCenter, ([](B& b) { return Code{b.MoveToCenter()}; }))
OWNED(DerivedDatum, as("QVOpen.Weld.SelectDatumPin", "QVOpen.SelectObject", "QVOpen.Weld.DatumPin"))
METHOD_AS(initialize_axis, InitializeAxis, ([](B& b) { return Code{b.InitializeCenterPoint(true)}; }))
METHOD_AS(update_axis_data, UpdateAxisData, ([](B& b) { b.UpdateAxisData(); }))
METHOD(LeaveFreeAlongSlot, &B::LeaveFreeAlongSlot)
DEFAULTS({"ControlMethod", "PrincipalAxis"}, {"CreateDirectionVector", "1"}, {"CreatePlane", "1"}, {"CreatePoint", "1"},
         {"Derived", "0"}, {"DirectionLength", "20", "1.0"}, {"ModelingTolerance", "0.0254"},
         {"PlaneHeight", "20", "1.0"}, {"PlaneWidth", "20", "1.0"}, {"PrincipalAxisX", "0"}, {"PrincipalAxisY", "0"},
         {"PrincipalAxisZ", "0"})
#undef JA_PREFIX
} // namespace pin

namespace surface {
#define JA_PREFIX DATUM_SURFACE_BUILDER
// The grid and the projection are both on by default, so a fresh surface builder with an axis
// snaps and projects from its first MoveTo. UpdateAxisData returns its code here, which is how a
// script learns that a leaning axis cannot snap. Names and defaults must agree with the members
// they stand for, as scripts address them by these texts.
CLASS(KYR::WeldJA::DatumSurfaceBuilder, "QVOpen.Weld.DatumCommonBuilder", 0xDB75CA7D, object)
OWNED(RestingFace)
METHOD_BY_TAG(MoveMinimumDistance, MoveMinimumDistance, &B::MoveMinimumDistance)
VALUE(SnapPointToGrid)
VALUE(GridSnapTolerance)
VALUE(XCoordinate)
VALUE(YCoordinate)
VALUE(ZCoordinate)
METHOD_AS(initialize_axis, InitializeAxis, &B::InitializeAxis, in("approximatepoint"))
METHOD_AS(update_axis_data, UpdateAxisData, ([](B& b) { return Code{b.UpdateAxisData()}; }))
OWNED(DerivedDatum, as("QVOpen.Weld.SelectDatumSurface", "QVOpen.SelectObject", "QVOpen.Weld.DatumSurface"))
VALUE(MirrorPlane, as("QVOpen.Plane"))
VALUE_AS(type, Type)
METHOD_AS(update_with_reference_datum, UpdateWithReferenceDatum, &B::UpdateWithReferenceDatum)
METHOD(IsAxisOriginOnFace, &B::IsAxisOriginOnFace, result("isonface"))
DEFAULTS({"ControlMethod", "PrincipalAxis"}, {"CreateDirectionVector", "1"}, {"CreatePlane", "1"}, {"CreatePoint", "1"},
         {"Derived", "0"}, {"DirectionLength", "20", "1.0"}, {"GridSnapTolerance", "1", "0.05"},
         {"ModelingTolerance", "0.0254"}, {"PlaneHeight", "20", "1.0"}, {"PlaneWidth", "20", "1.0"},
         {"PrincipalAxisX", "0"}, {"PrincipalAxisY", "0"}, {"PrincipalAxisZ", "0"}, {"ProjectAlongDirection", "1"},
         {"SnapPointToGrid", "1"}, {"XCoordinate", "0.0"}, {"YCoordinate", "0.0"}, {"ZCoordinate", "0.0"})
#undef JA_PREFIX
} // namespace surface

namespace icon {
#define JA_PREFIX WELD_DATUM_ICON_BUILDER
// Only the icon name can be written; the other members are getters that tell a script which datum
// the icon is for. Its base is the plain tagged object, not a builder.
CLASS(KYR::WeldJA::DatumIconBuilder, "QVOpen.TaggedObject", 0xBF7C8AA9, object)
GET(DatumSurface, ([](B& b) { return ByTag{b.GetDatumSurface().get()}; }), named("feature"),
    as("QVOpen.Weld.DatumSurface"))
GET(DatumPin, ([](B& b) { return ByTag{b.GetDatumPin().get()}; }), named("feature"), as("QVOpen.Weld.DatumPin"))
GET(CustomType, &B::GetCustomType)
GET(Derived, &B::GetDerived, named("isDerived"))
VALUE(IconName)
IMPLEMENTS("QVOpen.GeometricUtilities.IComponentBuilder")
#undef JA_PREFIX
} // namespace icon

namespace references {
#define JA_PREFIX LOCATOR_REFERENCE_BUILDER
// Members carry two spellings, one with underscores and one in capitals, and both have to stay in
// step. A single feature can be added through the method, besides the list itself.
CLASS(KYR::WeldJA::LocatorReferenceBuilder, "QVOpen.Builder", 0x4AFD69B2, object)
OWNED_AS(select_locator, SelectLocator, as("QVOpen.SelectQVObjectList", "QVOpen.SelectObjectList", "QVOpen.QVObject"))
OWNED_AS(additional_references, AdditionalReferences, components)
METHOD_AS(set_additional_reference_from_feature, SetAdditionalReferenceFromFeature,
          &B::SetAdditionalReferenceFromFeature, in("additionalreference", "QVOpen.Features.Feature"))
INITIALISED
#undef JA_PREFIX
} // namespace references
