// The list of inherited characteristics, or of those that are not.
#include "weld/base/characteristics/inheritance.h"
#include "host/weld/generic.h"
#include "host/feature/record.h"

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
bool CharacteristicsInherit::DoesExist(std::string_view category, std::string_view title) const {
    for (std::size_t i = 0; i < m_titles.size(); ++i)
        if (m_categories[i] == category && m_titles[i] == title) return true;
    return false;
}
CharacteristicsInherit* InheritanceOf(const OM::Object* feature) {
    auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(dynamic_cast<const FEATURE_RECORD*>(feature));
    return parms ? dynamic_cast<CharacteristicsInherit*>(parms->GetCharacteristicsInheritanceObject()) : nullptr;
}
} // namespace KYR::Weld
