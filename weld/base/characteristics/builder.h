// The characteristics of a weld: user attributes that the customer defaults define for each type of weld.
//
// Every weld builder owns such a builder, made in its InitCreate, and applies it to the features that it made.
#pragma once
#include "weld/base/characteristics/selection_builder.h"

namespace KYR::WeldJA {
class CharacteristicsBuilder : public JAX_BUILDER {
    OM_BEGIN(CharacteristicsBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.CharacteristicsBuilder")
    OM_ATTRIBUTE(0, OM::Owned<UICOMPJA_list>, SelectionList, m_selectionList)
    OM_ATTRIBUTE(1, OM::Owned<SELECT_OBJECT>, InheritObject, m_inheritObject)
    OM_ATTRIBUTE(2, int, WeldType, m_weldType)
    OM_ATTRIBUTE(3, std::string, Prefix, m_prefix) // "FILT:"
    OM_ATTRIBUTE(4, OM::Ref<CharacteristicsValueBuilder>, Selected, m_selected)
    OM_ATTRIBUTE(5, bool, DisplayInheritancy, m_displayInheritancy)
    OM_MEMBER(6, OM::Owned<Weld::CharacteristicsInherit>, m_owningFeatureInheritance)
    OM_PUBLIC
    // Type: a CharacteristicsType, which for weld features is their kind. The entries start with the values of `data`,
    // which is the feature being edited; null: with those of their definitions. Only joints hand on characteristics.
    void InitCreate(PART_part*, int type, const OM::Object* data = nullptr, bool inheritance = false,
                    bool editing = false);

    // ---- objects
    void ApplyAttributes(const std::vector<tag_t>&); // those that were changed, and required ones that are missing
    void ApplyAttributesToSelected();
    void RemoveAllAttributes(const std::vector<tag_t>&);
    void CopyAttributesFromObject(tag_t);          // makes the entries that the object has active and changed
    void CopyAttributesFromObjectForPaint(tag_t);  // the same, and others inactive that aren't required
    void CopyNonActiveAttributesFromObject(tag_t); // leaves active entries as they are
    void InheritAttributesFromObject(tag_t);
    bool DoesObjectHaveAttributes(tag_t); // takes their values, too

    // ---- all entries
    CharacteristicsSelectionBuilder* CreateSelectionSet(int type, tag_t data);
    void ChangeWeldType(int type);
    bool AreAttributesDefault(int type) const;
    bool AreAnyAttributesChanged() const;
    bool HasActiveValues() const;
    void SetAllAttributesChanged(bool);
    void DeactivateAttributes();
    void RemoveInheritedAttributes();    // makes them inactive, but for required ones and those with a category
    void RemoveNonInheritedAttributes(); // those with a category
    std::pair<std::string, Attr::Type> GetAttributeTitleAndType(int index) const; // beyond the last: empty
    std::vector<std::string> GetDisplayedTitles() const;
    void Journal() const; // gives the entries their names in the journal that is being written

    // ---- against another builder of the same type, entry by entry
    void CopyChangedSettings(const CharacteristicsBuilder&);
    void CopyValueChangedSetting(const CharacteristicsBuilder&);
    bool IsAttrChanged(const CharacteristicsBuilder&) const;
    bool IsAttrChanged(const CharacteristicsBuilder&, int& count) const; // count: 1 when an inherited one has changed
    void SetCategoryAndInherit(const CharacteristicsBuilder&, const std::string& category);
    void SetCategoryForUserDefinedChars(const CharacteristicsBuilder&, const std::string& category);

    // ---- inheritance
    Weld::CharacteristicsInherit* GetOwningFeatureInheritance() const { return m_owningFeatureInheritance; }
    void SetOwningFeatureInheritance(Weld::CharacteristicsInherit*); // owns it; the old one goes
    void DeleteCharacteristicsInheritSubobject() { SetOwningFeatureInheritance(nullptr); }
    // What the entries say now; the caller owns it. Null when this builder has no inheritance.
    Weld::CharacteristicsInherit* CreateInheritanceObject(int inheritance_type, const std::string& category) const;

  protected:
    tag_t commit() override { return 0; }

  private:
    std::vector<CharacteristicsSelectionBuilder*> Selections() const;
    using Entries_t = std::vector<CharacteristicsValueBuilder*>;
    Entries_t Entries() const;      // of all selections
    Entries_t FirstEntries() const; // of the first one
    InheritanceContext Context() const { return {m_owningFeatureInheritance, false}; }
};
using CharacteristicsBuilderFactory = OM::Factory<CharacteristicsBuilder>;
} // namespace KYR::WeldJA
