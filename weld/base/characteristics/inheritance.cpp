// The list of inherited characteristics, or of those that are not.
#include "weld/base/characteristics/inheritance.h"
#include "weld/base/feature/lookup.h"

OM_REGISTER(KYR::Weld::CharacteristicsInherit, 0, KYR::OM::parameters, "KYR::Weld::CharacteristicsInherit", 0)

namespace KYR::Weld {
void CharacteristicsInherit::InitCreate(int type, const std::vector<Entry>& entries) {
    m_type = type;
    for (const auto& [category, title] : entries) {
        m_categories.push_back(category);
        m_titles.push_back(title);
    }
}
CharacteristicsInherit* CharacteristicsInherit::Clone(const OM::Object& beside) const {
    return static_cast<CharacteristicsInherit*>(OM::deep_copy(*this, &beside));
}
CharacteristicsInherit* InheritanceOf(tag_t object) {
    auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(WeldOf(object));
    return parms ? dynamic_cast<CharacteristicsInherit*>(parms->GetCharacteristicsInheritanceObject()) : nullptr;
}
} // namespace KYR::Weld
