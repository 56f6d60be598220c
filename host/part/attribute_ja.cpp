// "QVOpen.IAttributeOwner": the user attributes of parts, components, features, bodies, faces, edges and curves.
//
//     weld.SetUserAttribute("Inspector", "Berg");
//     print(weld.GetUserAttribute("Weld Volume"));    // a text, a number, true or false; null when there is no value
#include "host/jam/describe.h"
#include "host/om/undo.h"
#include "host/part/attribute_text.h"
#include "host/part/entity_type.h"
#include "host/part/faults.h"
#include "host/part/occurrence.h"
#include "host/part/unit.h"
#include <cmath>

namespace Attr = KYR::Attr;
using KYR::JAM::Plain;

namespace {
struct AttributeInformation {
    std::string title;
    Attr::Type type{};
    Plain value;
    bool locked = false;
};
} // namespace
JA_ENUM(Attr::Type, "QVOpen.AttributeType", "Null = 1, Boolean, Integer, Real, String, Time")
JA_STRUCT(AttributeInformation, "QVOpen.AttributeInformation", JA_FIELD("Title", title), JA_FIELD("Type", type),
          JA_FIELD("Value", value), JA_FIELD("Locked", locked))

// ---- reading: lengths in the units of the part that the object is seen in -----------------------------------------

static Plain value_of(tag_t object, const Attr::Attr& a) {
    return std::visit(
        [&]<class T>(const T& v) -> Plain {
            if constexpr (std::is_same_v<T, double>)
                return {KYR::Part::Unit::ConvertFromBaseType(PART_ask_part_of_object(object), a.desc.unit, v)};
            else if constexpr (std::is_same_v<T, Attr::Time>)
                return {Attr::ToFormattedString(v)};
            else
                return {v};
        },
        a.value);
}
static Plain read_one(KYR::ENTITY& e, std::string title) {
    const auto a = Attr::GetUserAttribute(e.ask_tag(), title);
    return a ? value_of(e.ask_tag(), *a) : Plain{};
}
static std::vector<AttributeInformation> read_all(KYR::ENTITY& e) {
    std::vector<AttributeInformation> out;
    Attr::Iterator attributes(e.ask_tag());
    while (const auto a = attributes.GetNext())
        out.push_back({a->desc.title, a->desc.type, value_of(e.ask_tag(), *a), a->desc.locked});
    return out;
}
static bool has(KYR::ENTITY& e, std::string title) { return Attr::HasUserAttribute(e.ask_tag(), title); }

// ---- writing ------------------------------------------------------------------------------------------------------

static std::optional<Attr::Attr> unlocked(tag_t object, const std::string& title) {
    auto a = Attr::GetUserAttribute(object, title);
    if (a && a->desc.locked) ERROR_raise(Fault::attribute_locked, "The attribute \"" + title + "\" is locked");
    return a;
}
// Whoever follows the attributes of the object may refuse, too.
template <class F> static void change(tag_t object, const F& steps) {
    UNDO_scope undo("attribute");
    steps();
    undo.keep();
    // A face or edge only stands for a piece of its body, and does not count as a change by itself.
    if (const tag_t t = DIEDES_UTILS_OCC_ask_prototype_of_tag(object); RM_ask_entity_type(t) == EntityType::body.type)
        PART_set_modified(PART_ask_part_of_object(t));
}

// An attribute that is there keeps its description, such as its category and that it is a length or a volume.
static void write(tag_t object, const std::string& title, Attr::Value value) {
    if (const auto* real = std::get_if<double>(&value); real && !std::isfinite(*real))
        ERROR_raise(Fault::wrong_argument, "The value of the attribute \"" + title + "\" is no finite number");
    Attr::Attr a(title, std::move(value));
    if (const auto old = unlocked(object, title); old && old->desc.type == a.desc.type) {
        a.desc = old->desc;
        a.desc.SetUnitType(UNIT_get_unit_type_of(PART_ask_part_of_object(object), UNIT_ask_dimension(a.desc.unit)));
    }
    change(object, [&] { Attr::SetUserAttribute(object, a); });
}
// Scripts have one kind of number: a whole one is an integer, unless the attribute is a real already.
static void write_any(KYR::ENTITY& e, std::string title, Plain plain) {
    Attr::Value value;
    std::visit(
        [&]<class T>(const T& v) {
            if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, int> || std::is_same_v<T, double> ||
                          std::is_same_v<T, std::string>)
                value = v;
        },
        static_cast<const KYR::JAM::Value::variant&>(plain.value));
    const auto* whole = std::get_if<int>(&value);
    if (whole && Attr::HasUserAttribute(e.ask_tag(), title, Attr::Type::real)) value = static_cast<double>(*whole);
    write(e.ask_tag(), title, std::move(value));
}
static void write_real(KYR::ENTITY& e, std::string title, double value) { write(e.ask_tag(), title, value); }
static void remove_one(KYR::ENTITY& e, std::string title) {
    if (unlocked(e.ask_tag(), title)) change(e.ask_tag(), [&] { Attr::RemoveUserAttribute(e.ask_tag(), title); });
}

#define JA_PREFIX HOST_ATTRIBUTE_OWNER
NAMED_CLASS(KYR::ENTITY, "QVOpen.IAttributeOwner", "QVOpen.IQVObject", 0, object)
METHOD(GetUserAttributes, read_all, out("attributes"))
METHOD(HasUserAttribute, has, in("title"), result("ispresent"))
METHOD(GetUserAttribute, read_one, in("title"), result("value"))
METHOD(SetUserAttribute, write_any, in("title"), in("value"))
METHOD(SetRealUserAttribute, write_real, in("title"), in("value"))
METHOD(DeleteUserAttribute, remove_one, in("title"))
