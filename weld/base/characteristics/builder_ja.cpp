// The characteristics builder as scripts see it.
#include "host/jam/describe.h"
#include "weld/base/characteristics/builder.h"
namespace characteristics {
// Describes the characteristics builder to the script interface, largely by tying script names
// straight to its methods. Where a command takes a type, two forms share one script name: the one
// marked `old` passes a plain number to the method, the other takes the enum and goes through a
// small adapter below. Both end in the same method, so a change there reaches old and new scripts
// alike.
#define JA_PREFIX CHARACTERISTICS_BUILDER
CLASS(KYR::WeldJA::CharacteristicsBuilder, "QVOpen.Builder", 0xC9D39FEE, object)

// Each command that takes a type has an older form with its number.
using CharacteristicsType = KYR::WeldJA::CharacteristicsType;
// The builder itself works with int types, so the adapters only cast. This holds as long as the
// values of CharacteristicsType equal the numbers that the builder expects.
static auto create_set(B& b, CharacteristicsType type, tag_t data) {
    return b.CreateSelectionSet(static_cast<int>(type), data);
}
static bool are_default(B& b, CharacteristicsType type) { return b.AreAttributesDefault(static_cast<int>(type)); }
static void change_type(B& b, CharacteristicsType type) { b.ChangeWeldType(static_cast<int>(type)); }

// Both are parts that the builder owns. Scripts know the second as "attributeList", though it
// holds selection sets; the entries lie one level deeper, in each set.
OWNED(InheritObject, as("QVOpen.SelectQVObject", "QVOpen.SelectObject", "QVOpen.QVObject"))
OWNED(SelectionList, named("attributeList"), as("QVOpen.QVObjectList", "QVOpen.ObjectList", "QVOpen.QVObject"))
METHOD_N(2, CreateSelectionSet, CreateSelectionSet, &B::CreateSelectionSet, in("weldtype"), in("data"),
         result("selectionbuilder"), old)
METHOD_N(3, CreateSelectionSet_enum, CreateSelectionSet, create_set, in("charxtype"), in("data"),
         result("selectionbuilder"))
METHOD(ApplyAttributes, &B::ApplyAttributes, in("objects"))
METHOD(RemoveInheritedAttributes, &B::RemoveInheritedAttributes)
METHOD(RemoveAllAttributes, &B::RemoveAllAttributes, in("objects"))
METHOD(ApplyAttributesToSelected, &B::ApplyAttributesToSelected)
METHOD(InheritAttributesFromObject, &B::InheritAttributesFromObject, in("object"))
METHOD(CopyAttributesFromObject, &B::CopyAttributesFromObject, in("object"))
METHOD(CopyNonActiveAttributesFromObject, &B::CopyNonActiveAttributesFromObject, in("object"))
METHOD(DoesObjectHaveAttributes, &B::DoesObjectHaveAttributes, in("object"), result("status"))
METHOD(HasActiveValues, &B::HasActiveValues, result("status"))
METHOD_N(13, AreAttributesDefault, AreAttributesDefault, &B::AreAttributesDefault, in("weldtype"), result("status"),
         old)
METHOD_N(14, AreAttributesDefault_enum, AreAttributesDefault, are_default, in("charxtype"), result("status"))
PROPERTY(Selected, &B::GetSelected, &B::SetSelected, named("valueBuilder"))
METHOD_N(17, ChangeFeatureType, ChangeFeatureType, &B::ChangeWeldType, in("weldtype"), old)
METHOD_N(18, ChangeFeatureType_enum, ChangeFeatureType, change_type, in("charxtype"))
METHOD_N(20, SetAllAttributesChanged, SetAllAttributesChanged, &B::SetAllAttributesChanged, in("status"))
METHOD_N(19, SetAllAttributesChanged, SetAllAttributesChanged, ([](B& b) { b.SetAllAttributesChanged(true); }))
METHOD(CopyAttributesFromObjectForPaint, &B::CopyAttributesFromObjectForPaint, in("objecttag"))
INITIALISED
} // namespace characteristics
