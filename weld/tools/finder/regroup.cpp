// Sorts weld points by their parts, makes their sets and clears the old ones away.
#include "weld/tools/finder/regroup.h"
#include "host/feature/links.h"
#include "host/part/in_part.h"
#include "host/system/text.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/plates/utilities.h"
#include "weld/kinds/point/feature.h"
#include <map>
#include <ranges>

namespace KYR::Weld {
namespace {
using Features = std::vector<FEATURE_RECORD*>;

// Points whose keys are equal may share a new set. The defaulted comparison goes through the
// fields in the order they stand here, and lets the key serve in a std::map.
struct Key {
    tag_t part;
    int kind;
    std::vector<std::string> titles;
    tag_list plates; // two uses of one file have the same number, and are not the same plate
    tag_t alone;     // with a plate missing a point is like no other, but those in its node
    auto operator<=>(const Key&) const = default;
};
struct Target {
    int kind;
    Features points{};
    OM::Set old_sets{};
};

// Titles are put in upper case, so that those differing only in case count as the same. Titles and
// plates are compared in the order in which they come.
Key key_of(const Reconnected& r, const FEATURE_RECORD& set) {
    Key key{set.ask_part(), parms_of<WeldFsetParms>(&set)->Kind(), {}, {}, 0};
    for (const std::string& title : r.titles) key.titles.push_back(STR_make_uc(title));
    for (const tag_list& faces : r.point->found.faces)
        key.plates.push_back(faces.empty() ? 0 : PartOrComponentOf(faces[0]));
    // Two points with plates {A, none} that were listed in sets 5 and 6 get 5 and 6 here and stay
    // apart, while two from set 5 stay together. With all plates found this remains 0 and has no
    // say.
    if (key.plates.empty() || std::ranges::count(key.plates, 0u))
        key.alone = r.point->listed_in ? r.point->listed_in->ask_tag() : r.point->nodes[0];
    return key;
}

FEATURE_RECORD& feature(tag_t t) { return *OM::find_as<FEATURE_RECORD>(t); }

// A mirrored or translated point never joins the set of its original, on which it rests.
class Images {
  public:
    // The children of a set's members are gathered at the first question about that set and kept.
    // So the first question must come before take_out changes the members.
    bool IsRelated(tag_t set, const FEATURE_RECORD& point) {
        const auto [known, is_new] = m_ofSets.try_emplace(set);
        if (is_new)
            for (const FEATURE_RECORD* member : FSET_ask_group_members(feature(set)))
                known->second.merge(WeldPtParms::FindChildren(WELDPT_get_final_point(WELDPT_get_weldpt_parms(member))));
        return known->second.contains(point.ask_tag());
    }

  private:
    std::map<tag_t, std::set<tag_t>> m_ofSets;
};

void take_out(FEATURE_RECORD& set, const OM::Set& leaving) {
    Features members = FSET_ask_group_members(set);
    std::erase_if(members, [&](const FEATURE_RECORD* f) { return leaving.contains(f->ask_tag()); });
    FSET_replace_members(set, members);
    UPDATE_log_object_to_update(set.ask_tag());
}

// The set stands behind the last of the old ones, and its points directly before it. Only a point that other features
// rest on keeps its place.
FEATURE_RECORD& make_set(const Target& target) {
    Features members, movable, groups = FSET_frec_ask_groups_of_member(*target.points[0]);
    for (FEATURE_RECORD* point : target.points) {
        // Groups hold a point without resting on it, so they do not count as users.
        Features users = those(MODL_ask_feature_dependents(*point, false), std::not_fn(FSET_frec_is_a_group));
        std::ranges::copy_if(users, std::back_inserter(members), parms_of<EXTRACT_point_parms>);
        members.push_back(point);
        if (users.empty()) movable.push_back(point);
    }
    FEATURE_RECORD* set = &WELDPT_create_fset(members, target.kind);

    Features earlier = members;
    for (const tag_t old : target.old_sets) earlier.push_back(&feature(old));
    FEATURE_RECORD* last = std::ranges::max(earlier, {}, &FEATURE_RECORD::time_stamp);
    // Inserting puts features before the given one. From the order last, X, set the first call
    // makes set, last, X and the second last, set, X: the new set ends up directly behind.
    FREC_insert_feature_no_checking(*last, {&set, 1});
    FREC_insert_feature_no_checking(*set, {&last, 1});
    FREC_sort_frecs(movable);
    if (!movable.empty()) FREC_insert_feature_no_checking(*set, movable);
    UPDATE_log_object_to_update(set->ask_tag());

    for (FEATURE_RECORD* group : groups) {
        Features all = FSET_ask_group_members(*group);
        all.push_back(set);
        // A group that is itself a weld set does not take the new set in; it is only logged for
        // update.
        if (!parms_of<WeldFsetParms>(group)) WELDPT_replace_fset_members(*group, all);
        UPDATE_log_object_to_update(group->ask_tag());
    }
    return *set;
}
} // namespace

// The first loop only plans, while the old sets still have their members. Then all leaving points
// are taken out, and only after that are new sets made.
void Regrouping::PutPointsIntoCorrectFsets(std::span<const Reconnected> points) {
    std::vector<Target> targets;
    std::map<Key, std::vector<std::size_t>> known;
    Images images;
    OM::Set old_sets, leaving;
    for (const Reconnected& r : points) {
        FEATURE_RECORD* const set = r.point->listed_in ? r.point->listed_in : SetOf(*r.point->weld);
        // The insertion stands last in the condition, so that a point passed over for another
        // reason is not taken out of its set. It also drops a weld that comes a second time.
        if (r.forwarded || !parms_of<WeldFsetParms>(set) || !leaving.insert(r.point->weld->ask_tag())) continue;
        const Key key = key_of(r, *set);
        // Say set B holds mirrored points of set A, with the same key. The first of B is refused
        // by the target of A and opens its own; the next finds B among that one's old sets and
        // joins it.
        const auto takes_it = [&](std::size_t i) {
            const OM::Set& sets = targets[i].old_sets;
            const auto related = [&](tag_t old) { return images.IsRelated(old, *r.point->weld); };
            return sets.contains(set->ask_tag()) || std::ranges::none_of(sets, related);
        };
        std::vector<std::size_t>& alike = known[key];
        auto place = std::ranges::find_if(alike, takes_it);
        if (place == alike.end()) {
            // The index is noted before the target is added, so it is the one that the new target
            // gets. Indices stay good when the vector grows, where pointers would not.
            place = alike.insert(place, targets.size());
            targets.push_back({key.kind});
        }
        targets[*place].points.push_back(r.point->weld);
        targets[*place].old_sets.insert(set->ask_tag());
        old_sets.insert(set->ask_tag());
    }
    for (const tag_t set : old_sets) take_out(feature(set), leaving);

    for (const Target& target : targets) {
        const InPartOf working(*target.points[0]);
        FEATURE_RECORD& set = make_set(target);
        // An old set whose points went to several targets has one successor, the first that was
        // made, because erasing succeeds only once.
        for (const tag_t old : target.old_sets)
            if (old_sets.erase(old)) m_successors.emplace_back(&feature(old), &set);
    }
}

void Regrouping::DropEmptySets() {
    for (const auto& [old, successor] : std::exchange(m_successors, {})) {
        Features members = FSET_ask_group_members(*old);
        if (std::ranges::any_of(members, WELDPT_is_weldpt_type)) continue;

        // The sheet that a row was laid out on comes after its links, and needs them.
        FREC_sort_frecs(members);
        // Emptied before the loop, so that being a member there means being in some other group.
        FSET_replace_members(*old, {});
        OM::Set going;
        // From the last to the first: once a sheet is going, it no longer counts as a user of its
        // link, and the link can go too.
        for (FEATURE_RECORD* member : members | std::views::reverse) {
            Features users = MODL_ask_feature_dependents(*member, false);
            std::erase_if(users,
                          [&](const auto* f) { return FSET_frec_is_a_group(f) || going.contains(f->ask_tag()); });
            // What something else still uses moves to the set of its first user, if that has one.
            // What nothing uses but another group holds is left alone.
            if (users.empty() && !FSET_frec_is_a_member(*member))
                going.insert(member->ask_tag());
            else if (FEATURE_RECORD* set = users.empty() ? nullptr : SetOf(*users[0]))
                FSET_append_members(*set, {&member, 1});
        }
        // What the user wrote on the set is not lost with it.
        Attr::CopyUserAttributes(old.tag, successor.tag, false);
        if (!old->GetUserName().empty()) successor->SetUserName(old->GetUserName());
        for (const tag_t t : going) UPDATE_log_object_to_delete(t);
        UPDATE_log_object_to_delete(old.tag);
    }
}
} // namespace KYR::Weld
