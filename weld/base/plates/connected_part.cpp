// Keeps the lists that scripts were handed.
#include "weld/base/plates/connected_part.h"

// Holds sets of tags for scripts: Create copies them into a new object, and GetSetInformation
// hands out one set as plain tags.
OM_REGISTER_BUILDER(KYR::WeldJA::ConnectedPart, 1)

namespace KYR::WeldJA {
ConnectedPart* ConnectedPart::Create(const std::vector<std::vector<tag_t>>& sets) {
    auto* record = OM::create<ConnectedPart>();
    for (const auto& tags : sets) record->m_sets.emplace_back(tags.begin(), tags.end());
    return record;
}
std::vector<tag_t> ConnectedPart::GetSetInformation(int index) const {
    // With two sets, 0 and 1 are valid; others give an empty list.
    if (index < 0 || index >= GetNumberSets()) return {};
    const auto& tags = m_sets[static_cast<std::size_t>(index)];
    return {tags.begin(), tags.end()};
}
} // namespace KYR::WeldJA
