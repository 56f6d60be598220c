// Groups: objects of one part that belong together.
#pragma once
#include "host/part/entity.h"
#include <span>

namespace KYR {
class GROUP : public ENTITY {
    OM_BEGIN(GROUP, ENTITY)
    OM_ATTRIBUTE(1, std::vector<OM::Ref<ENTITY>>, Members, m_members)
    OM_END
  public:
    ES_type entity_type() const override { return {15, 0}; }
    bool is_displayable() const override { return false; }
};
} // namespace KYR

tag_t GROUP_create(tag_t part, std::span<const tag_t> members);
tag_t GROUP_ask_owning_group(tag_t object);        // 0: it is in none
std::vector<tag_t> GROUP_ask_members(tag_t group); // those that exist; 1105004: no group
