// The table of labels, as two lists that a part file can hold.
#include "host/feature/body_parms.h"

OM_REGISTER(KYR::DIEDES_BODY_PARMS, 0, KYR::OM::abstract_class | KYR::OM::parameters, "host", 1)

namespace KYR {
std::vector<LabelEntry> DIEDES_BODY_PARMS::GetLabelTable() const {
    std::vector<LabelEntry> out;
    for (std::size_t i = 0; i < m_labelNumbers.size(); ++i)
        out.push_back({m_labelNumbers[i], {m_labelOrigins[i].begin(), m_labelOrigins[i].end()}});
    return out;
}
void DIEDES_BODY_PARMS::SetLabelTable(const std::vector<LabelEntry>& table) {
    log();
    m_labelNumbers.clear();
    m_labelOrigins.clear();
    for (const LabelEntry& e : table) {
        m_labelNumbers.push_back(e.number);
        m_labelOrigins.emplace_back(e.origins.begin(), e.origins.end());
    }
}
} // namespace KYR
