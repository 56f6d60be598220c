// What an operation leaves behind in the kernel.
#pragma once
#include "host/kernel/curve.h"

class Leftovers { // counts from the moment when it is made
  public:
    int count() const { // bodies, curves and transforms
        int alive = 0;
        for (std::uint32_t n = m_first, last = next_number(); n < last; ++n) {
            const BV_CLASS c = BV_ENTITY_ask_class(BV_ENTITY_t{n});
            alive +=
                c == BV_CLASS::body || c == BV_CLASS::transform || (c >= BV_CLASS::line && c <= BV_CLASS::other_curve);
        }
        return alive;
    }

  private:
    static std::uint32_t next_number() {
        const BV_ENTITY_t probe = BV_TRANSF_create({});
        BV_ENTITY_delete(probe);
        return static_cast<std::uint32_t>(probe);
    }
    const std::uint32_t m_first = next_number();
};
