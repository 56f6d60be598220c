// Each state of a body has a number of its own, which an undo brings back with it.
#include "host/kernel/reading.h"
#include "host/kernel/table.h"

namespace KYR::Kernel {
static std::uint64_t last_edition = 0;

void Reading::begin() {
    s_firstLater = Table::get().next();
    last_edition = Pieces::last_edition;
}
Reading::Reading() : m_outer(std::exchange(Table::get().reading, this)) {}
Reading::~Reading() {
    Table::get().reading = m_outer;
    if (!m_outer) return;
    m_outer->m_seen.merge(m_seen);
    m_outer->m_here_alone |= m_here_alone;
}
void Reading::note(BV_ENTITY_t e) {
    if (is_known_here_alone(e)) return; // what the work has made itself
    const std::uint64_t edition = Table::get().edition_of(e);
    m_here_alone |= !edition || edition > last_edition;
    m_seen.emplace(e, edition);
}
bool Reading::is_same(BV_ENTITY_t body, std::uint64_t edition) {
    Table::get().at(body); // an outer one is to note it, too
    return Table::get().edition_of(body) == edition;
}
} // namespace KYR::Kernel
