// Lists of connected parts or faces, one for each plate of a weld, as commands hand them to scripts.
#pragma once
#include "host/om/object.h"

namespace KYR::WeldJA {
class ConnectedPart : public OM::TaggedObject { // of no part; lives until the script disposes of it
    OM_BEGIN(ConnectedPart, TaggedObject)
    OM_JOURNAL_CLASS("QVOpen.Weld.ConnectedPart")
    OM_MEMBER(0, std::vector<std::vector<OM::Tag>>, m_sets)
    OM_PUBLIC
    static ConnectedPart* Create(const std::vector<std::vector<tag_t>>& sets);
    int GetNumberSets() const { return static_cast<int>(m_sets.size()); }
    std::vector<tag_t> GetSetInformation(int index) const; // none for a set that isn't there
};
} // namespace KYR::WeldJA
