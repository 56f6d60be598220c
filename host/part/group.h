// Groups: objects of one part that belong together.
#pragma once
#include "host/part/entity.h"
#include <span>

namespace KYR {
class GROUP : public ENTITY {
    OM_BEGIN(GROUP, ENTITY)
    OM_ATTRIBUTE(1, std::vector<OM::Ref<ENTITY>>, Members, m_members)
    OM_ATTRIBUTE(2, bool, UniqueMembership, m_uniqueMembership) // its members are in no other group
    OM_PUBLIC
    ES_type entity_type() const override { return {15, 0}; }
    bool is_displayable() const override { return false; }
};
} // namespace KYR

tag_t GROUP_create(tag_t part, std::span<const tag_t> members);
tag_t GROUP_ask_owning_group(tag_t object);        // 0: it is in none
std::vector<tag_t> GROUP_ask_members(tag_t group); // those that exist; 1105004: no group

tag_t ES_create_group(tag_t part, const std::string& name); // an empty one
tag_t GROUP_find(tag_t part, std::string_view name);        // the first of this name; 0: none
void GROUP_set_unique_membership(tag_t group, bool);
// Members that the group has already keep their places. They leave their other groups when it or those ask for that.
void GROUP_add_members(tag_t group, std::span<const tag_t> members);
void GROUP_remove_member(tag_t group, tag_t member);
