// Feature sets: their members, and how they shrink and go.
#include "host/feature/fset.h"
#include "host/om/refs.h"
#include <algorithm>

using namespace KYR;

OM_REGISTER(KYR::FSET_parms, 0, KYR::OM::parameters, "host", 1)

bool FSET_parms::is_a_member(const FEATURE_RECORD& f) const { return OM::refer_to(m_members, f.ask_tag()); }
int FSET_parms::GetParents(FEATURE_RECORD&, int, OM::Set& parents) {
    for (const tag_t t : OM::living_tags(m_members)) parents.insert(t);
    return 0;
}
// A set that is deleted takes its members along; one whose members all go, goes with them.
int FSET_parms::DeleteLinks(FEATURE_RECORD& set, bool unlink, OM::Set& deleting) {
    const auto goes = [&](const auto& m) { return !m || deleting.contains(m.tag); };
    if (unlink) {
        if (deleting.contains(set.ask_tag()) || std::none_of(m_members.begin(), m_members.end(), goes)) return 0;
        auto stay = those(m_members, std::not_fn(goes));
        SetMembers(std::move(stay));
    } else if (deleting.contains(set.ask_tag())) {
        for (const tag_t t : OM::living_tags(m_members)) deleting.insert(t);
    } else if (!m_members.empty() && std::all_of(m_members.begin(), m_members.end(), goes))
        deleting.insert(set.ask_tag());
    return 0;
}

static FSET_parms& set_of(const FEATURE_RECORD& f) {
    auto* p = parms_of<FSET_parms>(&f);
    if (!p) ERROR_raise(Fault::not_a_feature_set, FREC_ask_displayed_name(f) + " is no feature set");
    return *p;
}
void FSET_populate_feature(FEATURE_RECORD& set, std::span<FEATURE_RECORD* const> members, bool hidden,
                           const std::string& name) {
    FSET_replace_members(set, members);
    set_of(set).SetHidden(hidden);
    set_of(set).SetSetName(name);
}
void FSET_replace_members(FEATURE_RECORD& set, std::span<FEATURE_RECORD* const> members) {
    set_of(set).SetMembers({members.begin(), members.end()});
}
void FSET_append_members(FEATURE_RECORD& set, std::span<FEATURE_RECORD* const> members) {
    auto all = set_of(set).GetMembers();
    for (FEATURE_RECORD* m : members)
        if (std::find(all.begin(), all.end(), OM::Ref(m)) == all.end()) all.emplace_back(m);
    set_of(set).SetMembers(std::move(all));
}
void FSET_RemoveMembersfromGroup(FEATURE_RECORD& set, std::span<FEATURE_RECORD* const> members) {
    auto all = set_of(set).GetMembers();
    for (FEATURE_RECORD* m : members) std::erase(all, OM::Ref(m));
    set_of(set).SetMembers(std::move(all));
}
void FSET_RemoveMembersfromAllGroups(std::span<FEATURE_RECORD* const> members) {
    for (FEATURE_RECORD* m : members)
        for (FEATURE_RECORD* set : FSET_frec_ask_groups_of_member(*m)) FSET_RemoveMembersfromGroup(*set, {&m, 1});
}
void FSET_set_hidden_flag(FEATURE_RECORD& set, bool hidden) { set_of(set).SetHidden(hidden); }

std::vector<FEATURE_RECORD*> FSET_ask_group_members(const FEATURE_RECORD& set) {
    return OM::living(set_of(set).GetMembers());
}
std::vector<FEATURE_RECORD*> FSET_GetAllMembersOfFeatureSet(const FEATURE_RECORD& set) {
    std::vector<FEATURE_RECORD*> out;
    OM::Set seen;
    const auto open = [&](const auto& self, const FEATURE_RECORD& s) -> void {
        for (FEATURE_RECORD* m : FSET_ask_group_members(s)) {
            if (!seen.insert(m->ask_tag())) continue;
            if (FSET_frec_is_a_group(m))
                self(self, *m);
            else
                out.push_back(m);
        }
    };
    open(open, set);
    FREC_sort_frecs(out);
    return out;
}
std::vector<FEATURE_RECORD*> FSET_frec_ask_groups_of_member(const FEATURE_RECORD& f) {
    std::vector<FEATURE_RECORD*> out = OM::referencing<FEATURE_RECORD>(f.ask_tag());
    std::erase_if(
        out, [&](const FEATURE_RECORD* set) { return !FSET_frec_is_a_group(set) || !set_of(*set).is_a_member(f); });
    FREC_sort_frecs(out);
    return out;
}
FEATURE_RECORD* FSET_frec_ask_group_of_member(const FEATURE_RECORD& f) {
    return first_of(FSET_frec_ask_groups_of_member(f));
}
bool FSET_frec_is_a_member(const FEATURE_RECORD& f) { return FSET_frec_ask_group_of_member(f) != nullptr; }
bool FSET_frec_is_a_group(const FEATURE_RECORD* f) { return parms_of<FSET_parms>(f) != nullptr; }
std::string MODL_ask_feat_type(const FEATURE_RECORD* f) {
    if (const auto* set = parms_of<FSET_parms>(f); set && !set->GetSetName().empty()) return set->GetSetName();
    return f && f->GetParms() ? f->GetParms()->GetName() : "";
}
