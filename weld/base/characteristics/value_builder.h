// One characteristic while it is edited: a titled value that becomes a user attribute of a weld.
#pragma once
#include "host/builder/jax_builder.h"
#include "weld/base/characteristics/inheritance.h"
#include "weld/base/characteristics/types.h"

namespace KYR::WeldJA {
class CharacteristicsSelectionBuilder;

struct CharacteristicsEntry { // what a definition fixes
    bool required = false, active = false, locked = false, inherited = false;
    std::string icon{};
    int marker = 0, colour = 0; // of a point that gets the attribute; 0: none
    std::string title{}, displayText{};
};
struct InheritanceContext {                                // what a value is read for
    const Weld::CharacteristicsInherit* feature = nullptr; // that of the feature that owns the characteristics
    bool editing = false; // the feature's own values are read: all of them, not the inherited ones alone
};

// A characteristic titled "none" only gives points their marker and colour. No object ever carries it.
class CharacteristicsValueBuilder : public JAX_BUILDER {
    OM_BEGIN(CharacteristicsValueBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.CharacteristicsValueBuilder")
    OM_ATTRIBUTE(0, std::string, ValueString, m_valueString)
    OM_ATTRIBUTE(1, int, ValueInteger, m_valueInteger)
    OM_ATTRIBUTE(2, double, ValueDouble, m_valueDouble)
    OM_ATTRIBUTE(3, int, PointMarker, m_pointMarker)
    OM_ATTRIBUTE(4, int, Color, m_color)
    OM_ATTRIBUTE(5, std::string, Category, m_category)
    OM_ATTRIBUTE(6, std::string, Title, m_title)
    OM_ATTRIBUTE(7, std::string, DisplayText, m_displayText)
    OM_ATTRIBUTE(8, std::string, Icon, m_icon)
    OM_ATTRIBUTE(9, std::vector<std::string>, OptionStrings, m_optionStrings)
    OM_ATTRIBUTE(10, int, UserDefinedOption, m_userDefinedOption) // the place of "User Defined" among the options
    OM_ATTRIBUTE(11, bool, Active, m_active)                      // the object has the attribute, or gets it
    OM_ATTRIBUTE(12, bool, Required, m_required)
    OM_ATTRIBUTE(13, bool, Locked, m_locked)
    OM_ATTRIBUTE(14, bool, CdInherited, m_cdInherited) // its definition says so
    OM_ATTRIBUTE(15, bool, ValueChanged, m_valueChanged)
    OM_ATTRIBUTE(16, CharacteristicsValueType, AttributeType, m_attributeType)
    OM_ATTRIBUTE(17, OM::Ref<CharacteristicsSelectionBuilder>, ParentBuilder, m_parentBuilder)
    OM_ATTRIBUTE(18, bool, AllowInheritancy, m_allowInheritancy)
    OM_ATTRIBUTE(19, bool, Inherited, m_inherited)
    OM_ATTRIBUTE(22, bool, StringIsReadOnly, m_stringIsReadOnly) // several texts share its title
    OM_PUBLIC
    void InitCreate(CharacteristicsSelectionBuilder& parent, CharacteristicsValueType, const CharacteristicsEntry&,
                    const Attr::Value& = {}, const std::vector<std::string>& options = {});

    Attr::Value Value() const;
    void SetValue(const Attr::Value&);
    std::string GetValue() const; // as text; empty without value
    bool IsInherited(const InheritanceContext& c) const { return c.feature && c.feature->IsInherited(m_title); }
    bool GetInheritanceState(tag_t object) const; // as the feature of the object has it; true when it knows nothing

    // ---- objects that carry the attribute, or get it
    bool HasAttribute(tag_t object) const;
    bool TakeFrom(tag_t object,
                  const InheritanceContext&); // its attribute; false: it has none, the entry gets inactive
    void AddAttribute(tag_t object) const;
    void EditAttribute(tag_t object) const;
    void RemoveAttribute(tag_t object) const;

    // ---- other entries
    void CopyAttribute(const CharacteristicsValueBuilder&); // the value of an active one
    void CopyChangedSettings(const CharacteristicsValueBuilder&);

    // ---- what users and scripts do: a change is marked
    void ChangeActive(bool);
    void ChangeValueString(const std::string&);
    void ChangeValueInteger(int);
    void ChangeValueDouble(double);
    bool AskInherited() const { return !m_allowInheritancy || m_inherited; }
    void ChangeInherited(bool on) { SetInherited(!m_allowInheritancy || on); }

  protected:
    tag_t commit() override { return 0; }

  private:
    bool IsInert() const;
    std::optional<Attr::Attr> ReadAttribute(tag_t object) const;
    Attr::Attr MakeAttribute() const;
    void SetMarkerAndColor(tag_t object) const;
};
} // namespace KYR::WeldJA
