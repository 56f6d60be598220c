// Weld feature sets: what they answer from their kind, and what goes with them.
#include "weld/base/feature/feature_set.h"
#include "host/feature/links.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/links.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/traits.h"

namespace Kind = KYR::Weld::Kind;
namespace Trait = KYR::Weld::Trait;

// Implements the parameters of weld feature sets and the functions that create, refill and search
// such sets. A set stores one kind number, and its name, icon, prefix and permissions are looked
// up from that number when asked. Deleting works through a shared collection of objects to go: the
// set either reacts to members that are in it, or, being in it itself, adds members of its own.
// The free functions below treat a feature that is no set as a set of one, so welds without a set
// pass through the same queries.
OM_REGISTER(KYR::WeldFsetParms, 2000, KYR::OM::parameters, "KYR::WELD", 5, "WeldFsetParms")

namespace KYR {
const Weld::WeldTraits& WeldFsetParms::Traits() const {
    // One table serves all sets of this class, so it cannot hold the kind of a single set. Kind()
    // and the overrides below answer from collection_type instead.
    static constexpr Weld::WeldTraits traits{.className = "KYR::WeldFsetParms",
                                             .journalName = "",
                                             .genericName = "FSET",
                                             .namePrefix = "",
                                             .icon = "",
                                             .kind = Kind::none,
                                             .flags = Weld::no_copy | Weld::no_body | Weld::not_in_sets,
                                             .typeName = ""};
    return traits;
}
std::string WeldFsetParms::ask_journal_class_name() const {
    // A kind without a journal word falls back to the name that the base class gives.
    const std::string own = Weld::WordsOf(collection_type).journal;
    return own.empty() ? FSET_parms::ask_journal_class_name() : own;
}
std::string WeldFsetParms::ask_icon() { return Weld::AskKind(collection_type).icon; }
std::string WeldFsetParms::ask_name_prefix() { return Weld::AskKind(collection_type).namePrefix; }
std::string WeldFsetParms::GetName() { return Weld::AskKind(collection_type).keyword; }
bool WeldFsetParms::CanEditWithRollback() { return !Weld::Is(collection_type, Trait::no_rollback); }
bool WeldFsetParms::IsBrowseable(FEATURE_RECORD& member, int) {
    const bool is_link = parms_of<EXTRACT_point_parms>(&member) || parms_of<EXTRACT_face_parms>(&member) ||
                         parms_of<EXTRACT_datum_parms>(&member);
    return !Weld::Is(collection_type, Trait::hides_links) || !is_link;
}

// ---- what goes with it --------------------------------------------------------------------------------------------

// Fillet and groove welds say how many their command has made, on the feature and on the body.
static void refresh_counts(const std::vector<OM::Ref<FEATURE_RECORD>>& members) {
    constexpr const char* title = Title::number_of_welds;
    std::vector<tag_t> welds;
    for (const auto& m : members)
        if (m && Weld::Is(WELD__ask_feat_type_of_set2(m.tag), Trait::counted)) welds.push_back(m.tag);
    // The tags are collected first because the full count must be known before the first one is
    // written. The number is only renewed where the attribute already exists: if one of three
    // counted welds goes, the other two and their bodies change from 3 to 2. A weld without a body
    // gives tag 0, which is skipped.
    for (const tag_t weld : welds)
        for (const tag_t t : {weld, FREC_ask_body_eid(*OM::find_as<FEATURE_RECORD>(weld))})
            if (t && Attr::HasUserAttribute(t, title, Attr::Type::integer))
                Attr::SetUserAttribute(t, title, static_cast<int>(welds.size()));
}

// There are two cases. If the set itself stays, it only checks whether enough members are left,
// and otherwise enters itself into deleting. If the set is already in there, it adds those members
// that must go with it. Members are dropped from the set only with unlink, and added to deleting
// only without it.
int WeldFsetParms::DeleteLinks(FEATURE_RECORD& set, bool unlink, OM::Set& deleting) {
    // An empty reference counts as gone, just like a member that is about to be deleted.
    const auto goes = [&](const auto& m) { return !m || deleting.contains(m.tag); };
    const auto is_weld = [](const auto& m) { return m && WELD_IsAWeldFeature(m); };
    if (!deleting.contains(set.ask_tag())) {
        if (std::none_of(m_members.begin(), m_members.end(), goes)) return 0;
        const auto stays_as_weld = [&](const auto& m) { return !goes(m) && is_weld(m); };
        // Keeps sets apart that hold no weld at all: such a set lives on while a single member
        // stays. A set of two welds and a linked face goes as soon as both welds go, although the
        // face is left.
        const bool had_welds = std::any_of(m_members.begin(), m_members.end(), is_weld);
        const bool all = std::all_of(m_members.begin(), m_members.end(), goes);
        if (all || (had_welds && std::none_of(m_members.begin(), m_members.end(), stays_as_weld)))
            deleting.insert(set.ask_tag());
        else if (unlink) {
            auto stay = those(m_members, std::not_fn(goes));
            // Must come before SetMembers, which takes the list over by move.
            refresh_counts(stay);
            SetMembers(std::move(stay));
        }
        return 0;
    }
    if (unlink) return 0;
    TakeAlong(set, deleting);

    // The welds go with their set, and the linked faces that they alone have used. A groove's prepared plates stay.
    // So does a reference sheet on which the points of another set lie.
    const auto serves_another = [&](const auto& m) {
        // This set is itself in deleting by now, so it does not count as one that stays.
        const auto stays = [&](const FEATURE_RECORD* f) {
            return parms_of<WeldFsetParms>(f) && !deleting.contains(f->ask_tag());
        };
        // Welds never count as serving another set; only other members, such as a sheet, can be
        // kept for one.
        return !is_weld(m) && std::ranges::any_of(FSET_frec_ask_groups_of_member(*m), stays);
    };
    // Linked faces wait for the second loop. For kinds that cut plates, only members of the set's
    // own kind go, which is what spares the plates.
    for (const auto& m : m_members)
        if (m && !parms_of<EXTRACT_face_parms>(m) && !serves_another(m) &&
            (!Weld::Is(collection_type, Trait::cuts_plates) || WELD__ask_feat_type_of_set2(m.tag) == collection_type))
            deleting.insert(m.tag);
    // Runs second because IsLinkUnused is given deleting, which must already hold the welds that
    // go; asked earlier, they would still look like users of the face.
    for (const auto& m : m_members)
        if (m && !goes(m) && parms_of<EXTRACT_face_parms>(m) && Weld::IsLinkUnused(*m, &set, deleting))
            deleting.insert(m.tag);
    return 0;
}

// Linked faces are not suppressed with the set: other welds may rest on them.
int WeldFsetParms::suppress(bool on) {
    for (const auto& m : m_members)
        if (m && WELD_IsAWeldFeature(m)) m->GetParms()->suppress(on);
    return Super::suppress(on);
}

Weld::ConnectedParts WeldFsetParms::AskConnectedParts() const {
    for (const auto& m : m_members)
        if (const auto* weld = parms_of<Weld::WeldParms>(m)) return weld->AskConnectedParts();
    return {};
}
std::vector<tag_t> WeldFsetParms::GetWeldBodiesInFeatureSet() const {
    for (const auto& m : m_members)
        if (auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(m)) return parms->GetWeldBodiesInFeatureSet();
    return {};
}

FEATURE_RECORD* Weld::SetOf(const FEATURE_RECORD& weld) {
    // The feature is fetched again by its tag because the argument is const and the result is not.
    if (parms_of<WeldFsetParms>(&weld)) return OM::find_as<FEATURE_RECORD>(weld.ask_tag());
    for (FEATURE_RECORD* set : FSET_frec_ask_groups_of_member(weld))
        if (parms_of<WeldFsetParms>(set)) return set;
    return nullptr;
}
} // namespace KYR

using namespace KYR;

// Behind its last member, without which it is nothing.
static void put_behind_members(FEATURE_RECORD& set) {
    std::vector<FEATURE_RECORD*> members = FSET_ask_group_members(set);
    FREC_sort_frecs(members);
    // After sorting, back() is the latest member. With the set at 9 and its members at 2 and 7
    // nothing has to move; with the set at 3 it does.
    if (members.empty() || members.back()->time_stamp() < set.time_stamp()) return;
    FEATURE_RECORD* const last = members.back();
    FEATURE_RECORD* moved = &set;
    // Two moves are needed: the set is first brought next to its last member, then that member is
    // put in front of it. The variable moved is used again because the call takes a span, here of
    // length one.
    FREC_insert_feature_no_checking(*last, {&moved, 1});
    moved = last;
    FREC_insert_feature_no_checking(set, {&moved, 1});
}

FEATURE_RECORD& WELDPT_create_fset(std::span<FEATURE_RECORD* const> members, int kind) {
    const Weld::WeldKind row = Weld::AskKind(kind);
    // The set is created in the part of its first member; without members, 0 is passed as the
    // part.
    auto* parms = OM::create<WeldFsetParms>(members.empty() ? 0 : members[0]->ask_part());
    // Stored before the feature is created, since name, prefix and icon are all read from this
    // number.
    parms->SetCollectionType(kind);
    FEATURE_RECORD& set = CM_create_frec(*parms);
    FSET_populate_feature(set, members, false, "");
    if (!row.setName.empty()) set.SetUserName(row.setName);
    return set;
}
void WELDPT_replace_fset_members(FEATURE_RECORD& set, std::span<FEATURE_RECORD* const> members) {
    if (members.empty()) return;
    FSET_set_hidden_flag(set, false);
    FSET_replace_members(set, members);
    // Comes after the replacement because it reads the members from the set, and the new ones may
    // be later than the set.
    put_behind_members(set);
}
bool WELDPT_is_weld_point_fset(const FEATURE_RECORD* f) {
    const auto* set = parms_of<WeldFsetParms>(f);
    // Decided by the stored kind and not by the members, so an empty set of point welds qualifies
    // too.
    return set && Weld::IsPointWeld(set->Kind());
}
std::vector<FEATURE_RECORD*> WELD__ask_feat_tag_from_fset(FEATURE_RECORD& f, std::string_view name) {
    return those(WELD__ask_fset_members(f), [&](const FEATURE_RECORD* m) { return WELD_feat_name_cmp(m, name); });
}

FEATURE_RECORD* Weld::FirstMember(FEATURE_RECORD& set, std::string_view name) {
    return first_of(WELD__ask_feat_tag_from_fset(set, name));
}

static bool has_only(FEATURE_RECORD& set, std::initializer_list<std::string_view> names) {
    const auto members = WELD__ask_fset_members(set);
    const auto is_one = [names](const FEATURE_RECORD* m) {
        return std::any_of(names.begin(), names.end(), [m](std::string_view n) { return WELD_feat_name_cmp(m, n); });
    };
    // all_of is true for an empty range, so without the first test an empty set would pass as
    // frozen.
    return !members.empty() && std::all_of(members.begin(), members.end(), is_one);
}
bool WELD__is_non_assoc_frozen_seam(FEATURE_RECORD& set) { return has_only(set, {"EXTRACT_BODY"}); }
// One member of another type is enough for false; not all three types have to be present.
bool WELD__is_non_assoc_frozen_spot(FEATURE_RECORD& set) { return has_only(set, {"POINTS", "DATUM_CSYS", "WELD_PT"}); }
