// One characteristic as scripts see it. Whatever they change is marked as changed.
#include "host/jam/describe.h"
#include "weld/base/characteristics/selection_builder.h"
namespace value {
#define JA_PREFIX CHARACTERISTICS_VALUE_BUILDER
CLASS(KYR::WeldJA::CharacteristicsValueBuilder, "QVOpen.QVObject", 0xC91BA149, object)

GET(Required, &B::GetRequired)
PROPERTY(Active, &B::GetActive, &B::ChangeActive)
VALUE(ValueChanged, named("status"))
GET(Title, &B::GetTitle)
GET(AttributeType, &B::GetAttributeType)
PROPERTY(ValueString, &B::GetValueString, &B::ChangeValueString)
PROPERTY(ValueInteger, &B::GetValueInteger, &B::ChangeValueInteger)
PROPERTY(ValueDouble, &B::GetValueDouble, &B::ChangeValueDouble)
METHOD(GetOptionStrings, &B::GetOptionStrings, out("strings"))
PROPERTY(Inherited, &B::AskInherited, &B::ChangeInherited)
} // namespace value
