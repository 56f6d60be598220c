// Singly linked lists of tags, in memory that callers outside the module may free.
#include "weld/base/feature/tag_list.h"
#include "host/system/memory.h"
#include "weld/base/feature/faults.h"
#include "weld/base/feature/services.h"
#include <utility>

using namespace KYR::Weld;

// Builds, fills, reads and frees lists whose nodes come from SM_alloc and go back through SM_free.
// A list is never without a node: the tag 0 in its head marks it as empty, so the caller's pointer
// stays the same when the first tag arrives. Reading stops at the first 0, and the count follows
// from that.
static qd_list_s* new_node(tag_t t) { return new (SM_alloc(sizeof(qd_list_s))) qd_list_s{t, nullptr}; }

qd_list_s* KYR::Weld::NewTagList(std::span<const tag_t> tags) {
    KYR::OM::Set seen;
    // Points to the link that the next node goes into, so the first node needs no case of its own.
    qd_list_s *first = nullptr, **end = &first;
    for (const tag_t t : tags)
        if (seen.insert(t)) end = &(*end = new_node(t))->next;
    return first ? first : new_node(0);
}
std::vector<tag_t> KYR::Weld::TagsIn(const qd_list_s* list) {
    std::vector<tag_t> tags;
    for (; list && list->eid; list = list->next) tags.push_back(list->eid);
    return tags;
}

int WELD_modl_create_list(qd_list_s** list) {
    if (!list) return Fault::no_list;
    *list = new_node(0);
    return 0;
}
// The pointer moves on to the next node before the old one is freed, and is null at the end.
int WELD_modl_delete_list(qd_list_s** list) {
    while (list && *list) SM_free(std::exchange(*list, (*list)->next));
    return 0;
}
int WELD_modl_put_list_item(qd_list_s* list, tag_t t) {
    if (!list) return Fault::no_list;
    // An empty head takes the tag itself. Otherwise the walk ends at the node that has the tag or
    // at the last one, and only the latter gets a new node behind it.
    if (!list->eid) list->eid = t;
    while (list->eid != t && list->next) list = list->next;
    if (t && list->eid != t) list->next = new_node(t);
    return 0;
}
int WELD_modl_ask_list_count(const qd_list_s* list, int* count) {
    if (!count) return Fault::wrong_argument;
    *count = static_cast<int>(TagsIn(list).size());
    return 0;
}
int WELD_modl_ask_list_item(const qd_list_s* list, int index, tag_t* item) {
    if (!item) return Fault::wrong_argument;
    *item = 0;
    if (!list) return Fault::no_list;
    if (index < 0) return Fault::before_the_list;
    // Counts from 0: index 2 follows two links to the third node.
    for (; list && index; --index) list = list->next;
    // The lone 0 node of an empty list is caught here too, so index 0 fails there.
    if (!list || !list->eid) return Fault::behind_the_list;
    *item = list->eid;
    return 0;
}
int WELD_modl_delete_feature(const qd_list_s* features) { return WELD_modl_delete_feature(tag_span(TagsIn(features))); }
