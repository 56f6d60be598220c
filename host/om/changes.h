// Which objects were made, changed or deleted since somebody last asked: for answers about a whole part that must not
// cost more as it grows.
#pragma once
#include "host/system/tag.h"
#include <vector>

namespace KYR::OM {
tag_t last_tag(); // that an object has had until now: later ones have higher tags

class Changes {
  public:
    Changes(); // all objects that there are count as made
    ~Changes();
    Changes(const Changes&) = delete;
    // Each once, in the order of creation. Undo, loading and closing count, and so does losing a referrer.
    std::vector<tag_t> take();

  private:
    friend struct Store;
    std::vector<tag_t> m_tags;
};
} // namespace KYR::OM
