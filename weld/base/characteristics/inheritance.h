// Which characteristics a weld has of its own, and which follow the feature that it was made from.
#pragma once
#include "host/om/object.h"
#include <algorithm>

namespace KYR::Weld {
// Kept with the parameters of joints. It lists characteristics by category and title: those that are inherited, or
// those that are not.
class CharacteristicsInherit : public OM::SubObject {
    OM_BEGIN(CharacteristicsInherit, SubObject)
    OM_MEMBER(1, int, m_type)
    OM_MEMBER(2, std::vector<std::string>, m_categories)
    OM_MEMBER(3, std::vector<std::string>, m_titles) // each in the category of the same place
    OM_PUBLIC
    struct Entry {
        std::string category, title;
    };
    enum Type { lists_own = 0, lists_inherited = 1 };

    void InitCreate(int type, const std::vector<Entry>&);
    // For another owner, which keeps it in an owning member.
    CharacteristicsInherit* Clone(const OM::Object& beside) const;
    // By its title alone: the category of an attribute changes with where its value came from.
    bool DoesExist(std::string_view title) const { return std::ranges::find(m_titles, title) != m_titles.end(); }
    bool IsInherited(std::string_view title) const { return DoesExist(title) == (m_type == lists_inherited); }
};
using CharacteristicsInheritFactory = OM::Factory<CharacteristicsInherit>;
CharacteristicsInherit* InheritanceOf(tag_t object); // of the weld behind it; null: there is none, or it has none
} // namespace KYR::Weld
