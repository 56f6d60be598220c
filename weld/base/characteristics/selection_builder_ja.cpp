// The characteristics of one type as scripts see them.
#include "host/jam/describe.h"
#include "weld/base/characteristics/selection_builder.h"
namespace selection {
#define JA_PREFIX CHARACTERISTICS_SELECTION_BUILDER
CLASS(KYR::WeldJA::CharacteristicsSelectionBuilder, "QVOpen.QVObject", 0x6EDCE560, object)

using ValueType = KYR::WeldJA::CharacteristicsValueType;
using ValueBuilder = KYR::WeldJA::CharacteristicsValueBuilder;
using std::string;

// The older form of each command takes no `inherited`.
template <ValueType type, class... V> struct Add {
    static ValueBuilder* now(B& b, bool required, bool active, bool locked, bool inherited, string icon, int marker,
                             int color, string title, V... value) {
        return b.AddEntry(type, {required, active, locked, inherited, icon, marker, color, title, title}, value...);
    }
    static ValueBuilder* before(B& b, bool required, bool active, bool locked, string icon, int marker, int color,
                                string title, V... value) {
        return now(b, required, active, locked, true, icon, marker, color, title, value...);
    }
};
#define ENTRY(NOW, BEFORE, NAME, ADD, ...)                                                                             \
    METHOD_N(NOW, NAME, NAME, &ADD::now, in("required"), in("onobject"), in("locked"), in("inherited"),                \
             in("iconname"), in("pointmarker"), in("color"), in("title"), __VA_ARGS__)                                 \
    METHOD_N(BEFORE, NAME, NAME, &ADD::before, in("required"), in("onobject"), in("locked"), in("iconname"),           \
             in("pointmarker"), in("color"), in("title"), __VA_ARGS__, old)

using AddInteger = Add<ValueType::Integer, int>;
using AddDouble = Add<ValueType::Double, double>;
using AddNone = Add<ValueType::None>;
using AddString = Add<ValueType::String, string>;
using AddOption = Add<ValueType::Option, string, std::vector<string>>;

OWNED(SelectObjectList, as("QVOpen.SelectQVObjectList", "QVOpen.SelectObjectList", "QVOpen.QVObject"))
ENTRY(2, 1, CreateIntegerAttributeListEntry, AddInteger, in("currentvalue"), result("listentry"))
ENTRY(4, 3, CreateDoubleAttributeListEntry, AddDouble, in("currentvalue"), result("listentry"))
ENTRY(6, 5, CreateAttributeListEntry, AddNone, result("listentry"))
ENTRY(8, 7, CreateStringAttributeListEntry, AddString, in("currentvalue"), result("listentry"))
ENTRY(10, 9, CreateOptionAttributeListEntry, AddOption, in("currentvalue"), in("options"), result("listentry"))
OWNED(AttributeList, as("QVOpen.QVObjectList", "QVOpen.ObjectList", "QVOpen.QVObject"))
} // namespace selection
