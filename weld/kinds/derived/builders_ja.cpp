// The builders of transformed, user-defined and compound welds as scripts see them.
#include "host/jam/describe.h"
#include "weld/kinds/derived/compound_builder.h"
#include "weld/kinds/derived/transform_builder.h"
#include "weld/kinds/derived/user_defined_builder.h"

// Describes three weld builders to the scripting layer: the class name, the properties and their
// types, and some defaults of each. The enums that properties take come first, then one namespace
// for each builder, in which macros list its properties between a class line and the end of the
// block. The tables hold no logic of their own.
JA_ENUM(JA_WELD_TRANSFORM_BUILDER_TransformationTypes, "QVOpen.Weld.TransformBuilder.TransformationTypes",
        "Mirror,Translate")
JA_ENUM(JA_WELD_TRANSFORM_BUILDER_ConnectedPartMethods, "QVOpen.Weld.TransformBuilder.ConnectedPartMethods",
        "TransformBody,ParentFaces")
JA_ENUM(KYR::Weld::UserDefinedWeldBuilder::WeldTypes, "QVOpen.Weld.UserDefinedWeldBuilder.WeldTypes",
        "Groove,Fillet,PlugSlot,Bead,Fill")

namespace transform {
// Each block sets this prefix for its own macros and drops it at the end, because defining it anew
// with another value while it still stands is an error.
#define JA_PREFIX WELD_TRANSFORM_BUILDER
CLASS(KYR::WeldJA::TransformBuilder, "QVOpen.Features.FeatureBuilder", 0xF592B963, object)
OWNED(Features, as("QVOpen.SelectQVObjectList", "QVOpen.SelectObjectList", "QVOpen.QVObject"), unprinted)
VALUE_AS(type, Type, named("transType"))
VALUE(ConnectedPartMethod, named("method"))
VALUE(MirrorPlane, as("QVOpen.Plane"))
VALUE(TranslateCsys, as("QVOpen.CoordinateSystem"), named("csys"))
OWNED(TranslateX)
OWNED(TranslateY)
OWNED(TranslateZ)
OWNED(ConnectedPartTolerance, named("tol"))
OWNED(Characteristics, no_subobject)
VALUE(Associative)
INITIALISED
#undef JA_PREFIX
} // namespace transform

namespace user_defined {
#define JA_PREFIX USER_DEFINED_WELD_BUILDER
CLASS(KYR::Weld::UserDefinedWeldBuilder, "QVOpen.Builder", 0x77E2EE0A, object)
OWNED(SelectBody, as("QVOpen.SelectDisplayableObjectList", "QVOpen.SelectObjectList", "QVOpen.DisplayableObject"))
OWNED(SelectEdge, as("QVOpen.SelectDisplayableObjectList", "QVOpen.SelectObjectList", "QVOpen.DisplayableObject"))
OWNED(SelectConnectParts)
OWNED(Characteristics)
VALUE(AssignWeldPMI)
VALUE(Class9kw, named("assignWeldPMI"))
DEFAULTS({"AssignWeldPMI", "0"})
#undef JA_PREFIX
} // namespace user_defined

namespace compound {
#define JA_PREFIX COMPOUND_WELD_BUILDER
// Both sides carry the same type names, so a script handles them alike. The welds that wait for
// conversion and the flag for the standard are plain members of the builder and are not listed
// here.
CLASS(KYR::WeldJA::CompoundWeldBuilder, "QVOpen.Features.FeatureBuilder", 0x4E6167B6, object)
OWNED(Side1Welds, as("QVOpen.Features.SelectFeatureList", "QVOpen.SelectObjectList", "QVOpen.Features.Feature"))
OWNED(Side2Welds, as("QVOpen.Features.SelectFeatureList", "QVOpen.SelectObjectList", "QVOpen.Features.Feature"))
VALUE(Staggered, named("bStaggered"))
DEFAULTS({"Staggered", "0"})
#undef JA_PREFIX
} // namespace compound
