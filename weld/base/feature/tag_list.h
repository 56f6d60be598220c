// The lists of tags in which exported functions answer their callers. Each tag is in a list once; a new list is one
// node with the tag 0, and counts as empty. All answer 0 or a code.
#pragma once
#include "host/system/tag.h"
#include <span>
#include <vector>

struct qd_list_s {
    tag_t eid;
    qd_list_s* next;
};

int WELD_modl_create_list(qd_list_s**);
int WELD_modl_delete_list(qd_list_s**);         // and clears the pointer; null is fine
int WELD_modl_put_list_item(qd_list_s*, tag_t); // 875009: no list
int WELD_modl_ask_list_count(const qd_list_s*, int* count);
int WELD_modl_ask_list_item(const qd_list_s*, int index, tag_t*); // 875009; 875010, 875011: before or behind it
int WELD_modl_delete_feature(const qd_list_s* features);

namespace KYR::Weld {
qd_list_s* NewTagList(std::span<const tag_t>); // without 0s and repetitions; the caller's
std::vector<tag_t> TagsIn(const qd_list_s*);
} // namespace KYR::Weld
