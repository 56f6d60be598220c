// The characteristics of one type while they are edited: an entry for each definition in the customer defaults.
#pragma once
#include "weld/base/characteristics/value_builder.h"

namespace KYR::WeldJA {
class CharacteristicsBuilder;

class CharacteristicsSelectionBuilder : public JAX_BUILDER {
    OM_BEGIN(CharacteristicsSelectionBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.CharacteristicsSelectionBuilder")
    OM_ATTRIBUTE(0, OM::Owned<UICOMPJA_list>, AttributeList, m_attributeList)
    OM_ATTRIBUTE(1, OM::Owned<SELECT_OBJECT_list>, SelectObjectList, m_selectObjectList) // get them at the commit
    OM_ATTRIBUTE(2, OM::Ref<CharacteristicsBuilder>, ParentBuilder, m_parentBuilder)
    OM_MEMBER(3, bool, m_allowInheritancy)
    OM_PUBLIC
    void InitCreate(CharacteristicsBuilder& parent, int type, const OM::Object* data, bool allow_inheritance = false,
                    const InheritanceContext& = {});
    void ChangeWeldType(int type); // new entries, with the values of their definitions

    std::vector<CharacteristicsValueBuilder*> Entries() const;
    CharacteristicsValueBuilder* AddEntry(CharacteristicsValueType, const CharacteristicsEntry&,
                                          const Attr::Value& = {}, const std::vector<std::string>& options = {});
    void ApplyAttributes(const std::vector<tag_t>&) const;
    // The other one, which takes their place, then writes its own. Nothing when it has more entries, or fewer.
    void RemoveAllAttributesAndSetValueChanged(const std::vector<tag_t>& objects,
                                               const CharacteristicsSelectionBuilder& other) const;
    void ApplyAttributesToSelected() const { ApplyAttributes(m_selectObjectList->AskObjects()); }

  protected:
    tag_t commit() override {
        ApplyAttributesToSelected();
        return 0;
    }
};
} // namespace KYR::WeldJA
