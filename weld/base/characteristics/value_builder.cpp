// One characteristic while it is edited, and its attribute on objects.
#include "host/feature/smart.h"
#include "host/system/text.h"
#include "weld/base/characteristics/definitions.h"
#include "weld/base/characteristics/selection_builder.h"
#include <cmath>

// Keeps one titled value while it is edited and carries it to and from user attributes of objects.
// InitCreate fills the entry from its definition, TakeFrom reads an object into it, and the Add,
// Edit and Remove methods work on objects. Reading and writing both go through MakeAttribute, so
// they agree on title and type. The Change methods compare with the stored value before they set
// the new one, and mark the entry as changed.
OM_REGISTER_BUILDER(KYR::WeldJA::CharacteristicsValueBuilder, 23)

namespace KYR::WeldJA {
// The tolerance is absolute: 0.1 + 0.2 and 0.3 are the same number here, and so are 0 and 1e-11.
static bool same_number(double a, double b) { return std::abs(a - b) <= 1e-10; }

void CharacteristicsValueBuilder::InitCreate(CharacteristicsSelectionBuilder& parent, CharacteristicsValueType type,
                                             const CharacteristicsEntry& e, const Attr::Value& value,
                                             const std::vector<std::string>& options) {
    init_object(parent.GetOwningPart());
    m_parentBuilder = &parent;
    m_attributeType = type;
    m_required = e.required;
    // A required entry starts active even when its definition leaves active off.
    m_active = e.active || e.required;
    m_locked = e.locked;
    m_cdInherited = e.inherited;
    m_icon = e.icon;
    m_pointMarker = e.marker;
    m_color = e.colour;
    m_title = e.title;
    m_displayText = e.displayText;
    m_optionStrings = options;
    // The text must match exactly, case included. With two such options the last one wins; with
    // none the member keeps its value.
    for (std::size_t i = 0; i < options.size(); ++i)
        if (options[i] == "User Defined") m_userDefinedOption = static_cast<int>(i);
    SetValue(value);
}

Attr::Value CharacteristicsValueBuilder::Value() const {
    switch (m_attributeType) {
    case CharacteristicsValueType::Integer:
        return m_valueInteger;
    case CharacteristicsValueType::Double:
        return m_valueDouble;
    case CharacteristicsValueType::None:
        return {};
    default:
        return m_valueString;
    }
}
// What the variant holds picks the member, not m_attributeType. A double given to an Integer entry
// lands in m_valueDouble, while Value() goes on answering m_valueInteger. An empty value changes
// nothing.
void CharacteristicsValueBuilder::SetValue(const Attr::Value& v) {
    if (const auto* i = std::get_if<int>(&v)) SetValueInteger(*i);
    if (const auto* d = std::get_if<double>(&v)) SetValueDouble(*d);
    if (const auto* s = std::get_if<std::string>(&v)) SetValueString(*s);
}
std::string CharacteristicsValueBuilder::GetValue() const { return Weld::TextOfValue(Value()); }
bool CharacteristicsValueBuilder::GetInheritanceState(tag_t object) const {
    const auto* inheritance = Weld::InheritanceOf(object);
    return !inheritance || inheritance->IsInherited(m_title);
}

// ---- objects ----------------------------------------------------------------------------------------------------

bool CharacteristicsValueBuilder::IsInert() const { return m_title.empty() || !STR_compare_i(m_title, "none"); }

std::optional<Attr::Attr> CharacteristicsValueBuilder::ReadAttribute(tag_t object) const {
    if (!object || IsInert()) return std::nullopt;
    const Attr::Attr own = MakeAttribute();
    auto found = Attr::GetUserAttribute(object, own.desc.title, own.desc.type);
    // Among entries that share a title only the one with the object's text may claim the
    // attribute: for an object that carries "B", the entry "A" answers that there is none.
    if (found && m_stringIsReadOnly && found->value != own.value) return std::nullopt;
    return found;
}
bool CharacteristicsValueBuilder::HasAttribute(tag_t object) const { return ReadAttribute(object).has_value(); }
bool CharacteristicsValueBuilder::TakeFrom(tag_t object, const InheritanceContext& context) {
    if (!object || IsInert()) return false;
    const auto found = ReadAttribute(object);
    if (!found) {
        // A required entry stays as it is when the object lacks the attribute.
        if (!m_required) SetActive(false);
        return false;
    }
    // For a feature that is not being edited, a value that is not inherited stays as the entry has
    // it. The entry still becomes active and takes the object's category.
    if (!context.feature || context.editing || IsInherited(context)) SetValue(found->value);
    SetActive(true);
    SetCategory(found->desc.category);
    return true;
}

Attr::Attr CharacteristicsValueBuilder::MakeAttribute() const {
    // Titles are written in upper case, and lookups use this same spelling: "Weld Type" is stored
    // and sought as "WELD TYPE".
    Attr::Attr a(STR_make_uc(m_title), Value());
    a.desc.category = m_category;
    a.SetLockedNow(m_locked);
    return a;
}
void CharacteristicsValueBuilder::AddAttribute(tag_t object) const {
    SetMarkerAndColor(object);
    if (object && !IsInert()) Attr::SetUserAttribute(object, MakeAttribute());
}
void CharacteristicsValueBuilder::EditAttribute(tag_t object) const {
    // Comes before the inert test, as an entry titled "none" would otherwise give no marker or
    // colour.
    SetMarkerAndColor(object);
    if (!object || IsInert()) return;
    const Attr::Attr now = MakeAttribute();
    const auto old = Attr::GetUserAttribute(object, now.desc.title, now.desc.type);
    // Two doubles are compared with the tolerance, so 2.5 against 2.50000000001 causes no write.
    // Other values must be equal exactly, type included.
    const auto* a = old ? std::get_if<double>(&old->value) : nullptr;
    const auto* b = std::get_if<double>(&now.value);
    const bool same_value = old && (a && b ? same_number(*a, *b) : old->value == now.value);
    // An entry without a category accepts whatever category the object has. Case makes no
    // difference.
    const bool other_category = old && !m_category.empty() && STR_compare_i(old->desc.category, m_category);
    if (!same_value || other_category) Attr::SetUserAttribute(object, now);
}
void CharacteristicsValueBuilder::RemoveAttribute(tag_t object) const {
    if (!object || IsInert()) return;
    const Attr::Attr own = MakeAttribute();
    Attr::RemoveUserAttribute(object, own.desc.title, own.desc.type);
}
void CharacteristicsValueBuilder::SetMarkerAndColor(tag_t object) const {
    if (!RM_ask_entity_type(object)) return;
    auto* point = OM::find_as<POINT>(object);
    // The marker needs a point that is a smart object, whereas the colour goes to other entities,
    // too. Both are written only when they differ from what the object has.
    if (point && SO_is_so(object) && m_pointMarker && m_pointMarker != point->GetMarker())
        point->SetMarker(m_pointMarker);
    if (m_color && m_color != ES_ask_entity_color(object)) ES_write_color(object, m_color);
}

// ---- other entries, users and scripts -----------------------------------------------------------------------------

void CharacteristicsValueBuilder::CopyAttribute(const CharacteristicsValueBuilder& from) {
    // An inactive source leaves this entry untouched, its active state included.
    if (!from.m_active) return;
    SetValue(from.Value());
    SetActive(true);
}
void CharacteristicsValueBuilder::CopyChangedSettings(const CharacteristicsValueBuilder& from) {
    // Unlike CopyAttribute this also takes over from an inactive source, and the changed mark is
    // copied instead of being set.
    SetValue(from.Value());
    m_active = from.m_active;
    m_category = from.m_category;
    m_required = from.m_required;
    SetValueChanged(from.m_valueChanged);
}

void CharacteristicsValueBuilder::ChangeActive(bool on) {
    SetValueChanged(true);
    SetActive(on);
}
void CharacteristicsValueBuilder::ChangeValueString(const std::string& text) {
    // Case is ignored for the mark: going from "steel" to "STEEL" stores the new spelling without
    // marking a change.
    if (STR_compare_i(text, m_valueString)) SetValueChanged(true);
    SetValueString(text);
}
void CharacteristicsValueBuilder::ChangeValueInteger(int value) {
    if (value != m_valueInteger) SetValueChanged(true);
    SetValueInteger(value);
}
void CharacteristicsValueBuilder::ChangeValueDouble(double value) {
    if (!same_number(value, m_valueDouble)) SetValueChanged(true);
    SetValueDouble(value);
}
} // namespace KYR::WeldJA
