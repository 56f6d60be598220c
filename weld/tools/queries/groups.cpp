// Sorts welds by the parts that they join, and groups their features.
#include "weld/tools/queries/groups.h"
#include "host/feature/fset.h"
#include "host/system/text.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/terms/work_place.h"
#include <algorithm>
#include <set>

namespace KYR::Weld::Utils {
namespace {
// Sorts welds by the titles of the parts they join, numbers those with equal titles as one group,
// and makes feature groups from the result. GroupByCommonConnectedParts collects one record for
// each weld, turns reversed titles round and sorts, so that the numbering only has to compare
// neighbours. CreateFeatureGroupsForCommonConnectedParts walks that list and hands a batch to
// make_group when the group or the kind changes. It relies on the sort order for this, and does
// all its changes under one undo mark.
struct Joined { // one weld and what it joins
    tag_t weld;
    std::vector<std::string> titles;
    int kind, time;
};

Joined joined_by(tag_t weld) {
    const FEATURE_RECORD* f = WeldOf(weld);
    return {weld, AskConnectedPartTitles(f ? f->ask_tag() : weld), GetWeldObjectFormType(weld),
            f ? FREC_ask_time_stamp(*f) : 0};
}

// Welds that name the same parts from both ends are equal: they go by the end that sorts first.
void turn_alike(std::vector<Joined>& welds) {
    const auto before = [](const std::string& a, const std::string& b) { return STR_collate(a, b) < 0; };
    // All titles are collected before any are turned, so the order of the welds doesn't matter.
    // With {A, B} and {B, A} present, the second becomes {A, B}. A {B, A} whose reverse no weld
    // names stays as it is.
    std::set<std::vector<std::string>> named;
    for (const Joined& j : welds) named.insert(j.titles);
    for (Joined& j : welds) {
        const std::vector<std::string> reversed(j.titles.rbegin(), j.titles.rend());
        if (named.contains(reversed) && std::ranges::lexicographical_compare(reversed, j.titles, before))
            j.titles = reversed;
    }
}

bool comes_before(const Joined& a, const Joined& b) {
    if (a.titles.size() != b.titles.size()) return a.titles.size() < b.titles.size();
    for (std::size_t i = 0; i < a.titles.size(); ++i)
        if (const int c = STR_collate(a.titles[i], b.titles[i])) return c < 0;
    // Kind goes before time, so that welds of one kind lie together within a group, as the batches
    // need.
    return std::pair(a.kind, a.time) < std::pair(b.kind, b.time);
}

// Expects at least one member, whose part receives the group. All members join it, but only those
// on which nothing but the group depends are moved in front of it. The list is emptied at the end
// for the caller's next batch.
void make_group(std::vector<FEATURE_RECORD*>& members) {
    auto& parms = *OM::create<FSET_parms>(members[0]->ask_part());
    FEATURE_RECORD& group = CM_create_frec(parms);
    FSET_populate_feature(group, members, false,
                          System::L10N::Localize("Weld::Utils:FeatureGroupName", "Connection",
                                                 "Joinara::Weld Utilities::Create Feature Group"));
    // The members follow each other, directly before the group. One that something else rests on keeps its place.
    std::erase_if(members,
                  [&](FEATURE_RECORD* m) { return MODL_ask_feature_dependents(*m, false) != std::vector{&group}; });
    FREC_sort_frecs(members);
    FREC_insert_feature_no_checking(group, members);
    UPDATE_log_object_to_update(group.ask_tag());
    members.clear();
}

std::vector<tag_t> elements_without_master() {
    std::vector<tag_t> out;
    for (const FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(PartAtWork()))
        if (IsJointmarkElement(f) && !parms_of<WeldParms>(f)->AskMaster()) out.push_back(f->ask_tag());
    return out;
}
} // namespace

std::vector<ConnectedGroup> GroupByCommonConnectedParts(const std::vector<tag_t>& welds) {
    std::vector<Joined> sorted = each(welds, joined_by);
    turn_alike(sorted);
    std::ranges::stable_sort(sorted, comes_before);
    std::vector<ConnectedGroup> out;
    for (std::size_t i = 0; i < sorted.size(); ++i) {
        const bool same = i > 0 && sorted[i].titles == sorted[i - 1].titles;
        // Titles {A, B}, {A, B}, {A, C} get the groups 1, 1, 2. Welds without any titles are equal
        // to each other too, and come first.
        out.push_back({sorted[i].weld, i == 0 ? 1 : out.back().group + !same});
    }
    return out;
}

int CreateFeatureGroupsForCommonConnectedParts(std::vector<tag_t> features) {
    if (features.empty()) features = elements_without_master();
    // Drops duplicates, so the same feature given twice counts as one and nothing is changed.
    OM::Set each_once(features);
    if (each_once.size() < 2) return 0;
    return UNDO_protect("Group welds", [&] {
        std::vector<FEATURE_RECORD*> batch;
        std::pair<int, int> batch_key;
        for (const ConnectedGroup& g : GroupByCommonConnectedParts({each_once.begin(), each_once.end()})) {
            auto* f = OM::find_as<FEATURE_RECORD>(g.weld);
            if (!f) continue;
            // The old groups have to be noted for the update before the feature leaves them, as
            // they can't be asked from it afterwards.
            for (const FEATURE_RECORD* old : FSET_frec_ask_groups_of_member(*f))
                UPDATE_log_object_to_update(old->ask_tag());
            FSET_RemoveMembersfromAllGroups(std::array{f});
            const std::pair key(g.group, GetWeldObjectFormType(g.weld));
            // A change of group or kind closes the batch before this feature is added to the next
            // one.
            if (!batch.empty() && key != batch_key) make_group(batch);
            batch_key = key;
            batch.push_back(f);
        }
        // The loop closes a batch only when another begins, so the last one is left to close here.
        if (!batch.empty()) make_group(batch);
        return UPDATE_do_update().code;
    });
}
} // namespace KYR::Weld::Utils
