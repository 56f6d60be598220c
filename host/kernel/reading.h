// Notes which bodies a piece of work looks at, to tell later whether it would still find the same.
#pragma once
#include "host/kernel/entity.h"
#include <cstdint>
#include <map>

namespace KYR::Kernel {
class Reading { // while it lives; an outer one notes what an inner one does
  public:
    Reading();
    ~Reading();
    Reading(const Reading&) = delete;
    // From now on only bodies that are there count, and only as they are: what comes later, or changes, is known here
    // alone.
    static void begin();
    static bool is_known_here_alone(BV_ENTITY_t e) { return e >= s_firstLater; }
    void note(BV_ENTITY_t);
    using Editions = std::map<BV_ENTITY_t, std::uint64_t>;
    const Editions& seen() const { return m_seen; }
    bool is_known_here_alone() const { return m_here_alone; }
    static bool is_same(BV_ENTITY_t, std::uint64_t edition);

  private:
    static inline BV_ENTITY_t s_firstLater{~0U}; // none before it begins
    Reading* m_outer;
    Editions m_seen;
    bool m_here_alone = false;
};
} // namespace KYR::Kernel
