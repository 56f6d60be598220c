// The entries of one type of characteristics: made from the definitions, read from objects and written on them.
#include "weld/base/characteristics/selection_builder.h"
#include "weld/base/characteristics/builder.h"
#include "weld/base/characteristics/definitions.h"
#include <ranges>

OM_REGISTER_BUILDER(KYR::WeldJA::CharacteristicsSelectionBuilder, 5)

namespace KYR::WeldJA {
using ValueType = CharacteristicsValueType;

void CharacteristicsSelectionBuilder::InitCreate(CharacteristicsBuilder& parent, int type, const OM::Object* data,
                                                 bool allow_inheritance, const InheritanceContext& context) {
    init_object(parent.GetOwningPart());
    m_allowInheritancy = allow_inheritance;
    m_attributeList = NewList();
    m_selectObjectList = NewSelectionList();
    m_parentBuilder = &parent;
    ChangeWeldType(type);
    if (!data) return;
    const tag_t object = data->ask_tag();
    for (CharacteristicsValueBuilder* e : Entries()) {
        const bool found = e->TakeFrom(object, context);
        if (!found && !(allow_inheritance && context.editing)) continue;
        const bool inheritable = allow_inheritance && e->GetCdInherited();
        e->SetAllowInheritancy(inheritable);
        if (!inheritable) continue;
        if (context.feature)
            e->SetInherited(e->IsInherited(context));
        else if (found && !e->GetInheritanceState(object))
            e->SetInherited(false);
    }
}

std::vector<CharacteristicsValueBuilder*> CharacteristicsSelectionBuilder::Entries() const {
    return m_attributeList->AskObjectsOf<CharacteristicsValueBuilder>();
}
CharacteristicsValueBuilder* CharacteristicsSelectionBuilder::AddEntry(ValueType type,
                                                                       const CharacteristicsEntry& entry,
                                                                       const Attr::Value& value,
                                                                       const std::vector<std::string>& options) {
    auto* e = Keep(OM::Factory<CharacteristicsValueBuilder>::Create(*this, type, entry, value, options));
    m_attributeList->Add(e->ask_tag());
    return e;
}

// Shows scripts each kind of entry without any customer default.
static void add_test_entries(CharacteristicsSelectionBuilder& s) {
    const auto add = [&](ValueType type, const char* title, const char* icon, const Attr::Value& value,
                         const std::vector<std::string>& options = {}) {
        s.AddEntry(type, {.icon = icon, .colour = 1, .title = title, .displayText = title}, value, options);
    };
    add(ValueType::String, "Test String", "a_uc_box", std::string());
    add(ValueType::Integer, "Test Integer", "address_book", 0);
    add(ValueType::Double, "Test Double", "weld_flare_v_bot", 0.0);
    add(ValueType::Option, "Test Option", "", std::string("option 2"), {"option 1", "option 2", "option 3"});
    add(ValueType::None, "Test None", "", {});
    s.AddEntry(ValueType::None,
               {.required = true, .colour = 1, .title = "Test Required None", .displayText = "Test Required None"});
}

void CharacteristicsSelectionBuilder::ChangeWeldType(int type) {
    const auto old = Entries();
    m_attributeList->Clear();
    for (CharacteristicsValueBuilder* e : old) e->Destroy();

    const auto definitions = type ? Weld::ReadCharacteristics(type) : Weld::CharacteristicDefinitions{};
    m_parentBuilder->SetPrefix(definitions.prefix);
    if (!type) add_test_entries(*this);
    for (const Weld::Characteristic& c : definitions.list) {
        const Attr::Value& value = c.attribute.value;
        const auto options = Weld::SplitTrimmed(c.options, ",");
        const CharacteristicsEntry entry{.required = c.required,
                                         .locked = c.locked,
                                         .inherited = c.inherited,
                                         .marker = c.marker,
                                         .colour = c.colour,
                                         .title = c.title(),
                                         .displayText = c.name};
        CharacteristicsValueBuilder* e = nullptr;
        if (!options.empty())
            e = AddEntry(ValueType::Option, entry, c.type() == Attr::Type::string ? value : Attr::Value(options[0]),
                         options);
        else if (c.type() == Attr::Type::null)
            e = AddEntry(ValueType::None, entry);
        else if (c.type() == Attr::Type::integer)
            e = AddEntry(ValueType::Integer, entry, value);
        else if (c.type() == Attr::Type::real)
            e = AddEntry(ValueType::Double, entry, value);
        else if (c.type() == Attr::Type::string)
            e = AddEntry(ValueType::String, entry, value);
        if (e && m_allowInheritancy && c.inherited) e->SetAllowInheritancy(true);
    }

    // Texts that share a title are a choice: an object has one of them.
    const auto entries = Entries();
    for (CharacteristicsValueBuilder* e : entries)
        for (const CharacteristicsValueBuilder* other : entries)
            if (e != other && e->GetAttributeType() == ValueType::String &&
                other->GetAttributeType() == ValueType::String && e->GetTitle() == other->GetTitle())
                e->SetStringIsReadOnly(true);
}

void CharacteristicsSelectionBuilder::ApplyAttributes(const std::vector<tag_t>& objects) const {
    const auto entries = Entries();
    for (const tag_t object : objects)
        for (const CharacteristicsValueBuilder* e : entries | std::views::reverse) {
            const bool active = e->GetActive(), changed = e->GetValueChanged();
            if (e->HasAttribute(object)) {
                if (changed && active)
                    e->EditAttribute(object);
                else if (changed)
                    e->RemoveAttribute(object);
            } else if (active && (changed || e->GetRequired() || e->GetStringIsReadOnly()))
                e->AddAttribute(object);
        }
}
void CharacteristicsSelectionBuilder::RemoveAllAttributesAndSetValueChanged(
    const std::vector<tag_t>& objects, const CharacteristicsSelectionBuilder& other) const {
    const auto mine = Entries(), theirs = other.Entries();
    if (mine.size() != theirs.size()) return;
    for (const tag_t object : objects)
        for (std::size_t i = 0; i < mine.size(); ++i) {
            if (!mine[i]->HasAttribute(object)) continue;
            mine[i]->RemoveAttribute(object);
            theirs[i]->SetValueChanged(true);
        }
}
} // namespace KYR::WeldJA
