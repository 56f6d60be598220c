// Lists of tags under the names of the process aids, and lists of relations.
#include "weld/base/feature/faults.h"
#include "weld/kinds/datum/aids/sets.h"
#include "weld/kinds/datum/faults.h"

using namespace KYR::Weld;

static tag_span span_of(const tag_t* tags, int count) { return {tags, static_cast<std::size_t>(std::max(count, 0))}; }

int PROCESS_AID__create_list(qd_list_s** list) { return PROCESS_AID__create_list_and_put_objs(list, nullptr, 0); }
int PROCESS_AID__create_list_and_put_objs(qd_list_s** list, const tag_t* tags, int count) {
    if (const int code = Aids::Clear(list)) return code;
    return ERROR_as_code([&] { *list = NewTagList(span_of(tags, count)); });
}
int PROCESS_AID__delete_list(qd_list_s** list) { return WELD_modl_delete_list(list); }
int PROCESS_AID__put_list_item(qd_list_s* list, tag_t t) { return WELD_modl_put_list_item(list, t); }
int PROCESS_AID__remove_list_item(qd_list_s** list, tag_t t) {
    if (!list || !*list) return Fault::no_list;
    if (!(*list)->eid) return Fault::list_is_empty;
    while (*list && (*list)->eid != t) list = &(*list)->next;
    if (!*list) return Fault::not_in_the_list;
    SM_free(std::exchange(*list, (*list)->next));
    return 0;
}
int PROCESS_AID__is_in_list(const qd_list_s* list, tag_t t) { return std::ranges::count(TagsIn(list), t) ? 1 : 0; }
void PROCESS_AID__free_string_list(QD_string_list_s* strings) {
    if (!strings) return;
    SM_free(strings->string);
    SM_free(strings->dir);
    SM_free(strings->id);
    *strings = {};
}

int PROCESS_AID__update_relation_info(qd_list_s** list, QD_PROCESS_AID_relation_type_e type, const tag_t* sets,
                                      int count) {
    if (!list) return Fault::no_list;
    return ERROR_as_code([&] {
        const auto is_type = [](tag_t t) { return t <= QD_RELATION_3; };
        const tag_span given = span_of(sets, count);
        tag_list entries = those(TagsIn(*list), [&](tag_t t) { return !std::ranges::count(given, t); });
        if (type && !given.empty()) {
            const auto group = std::ranges::find(entries, static_cast<tag_t>(type));
            if (group == entries.end())
                entries.insert(entries.begin(), static_cast<tag_t>(type));
            else
                std::rotate(entries.begin(), group, std::find_if(group + 1, entries.end(), is_type));
            entries.insert(entries.begin() + 1, given.begin(), given.end());
        }
        tag_list kept; // no type stays without sets
        for (std::size_t i = 0; i < entries.size(); ++i)
            if (!is_type(entries[i]) || (i + 1 < entries.size() && !is_type(entries[i + 1])))
                kept.push_back(entries[i]);
        WELD_modl_delete_list(list);
        if (!kept.empty()) *list = NewTagList(kept);
    });
}
