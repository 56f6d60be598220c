// Feature sets: groups of features, such as the welds of one command, that appear as one in the part navigator.
#pragma once
#include "host/feature/record.h"

namespace KYR {
class FSET_parms : public FEATURE_PARMS {
    OM_BEGIN(FSET_parms, FEATURE_PARMS)
    OM_ATTRIBUTE(1, std::vector<OM::Ref<FEATURE_RECORD>>, Members, m_members)
    OM_ATTRIBUTE(2, bool, Hidden, m_hidden) // the navigator shows the members in its place
    OM_ATTRIBUTE(3, std::string, SetName, m_setName)
    OM_PUBLIC
    bool is_a_member(const FEATURE_RECORD&) const;

    std::string GetName() override { return "FSET"; }
    std::string ask_name_prefix() override { return m_setName.empty() ? "Feature Set" : m_setName; }
    bool IsWithoutBody() override { return true; }
    int GetParents(FEATURE_RECORD&, int flag, OM::Set&) override; // the members
    int DeleteLinks(FEATURE_RECORD&, bool unlink, OM::Set& deleting) override;
};
} // namespace KYR

// All of these raise 875004 for a feature that is no set.
void FSET_populate_feature(FEATURE_RECORD& set, std::span<FEATURE_RECORD* const> members, bool hidden,
                           const std::string& name);
void FSET_replace_members(FEATURE_RECORD& set, std::span<FEATURE_RECORD* const> members);
void FSET_append_members(FEATURE_RECORD& set, std::span<FEATURE_RECORD* const> members); // each once
void FSET_RemoveMembersfromGroup(FEATURE_RECORD& set, std::span<FEATURE_RECORD* const> members);
void FSET_RemoveMembersfromAllGroups(std::span<FEATURE_RECORD* const> members);
void FSET_set_hidden_flag(FEATURE_RECORD& set, bool);

std::vector<FEATURE_RECORD*> FSET_ask_group_members(const FEATURE_RECORD& set);         // direct ones, as stored
std::vector<FEATURE_RECORD*> FSET_GetAllMembersOfFeatureSet(const FEATURE_RECORD& set); // sets opened, in feature order
std::vector<FEATURE_RECORD*> FSET_frec_ask_groups_of_member(const FEATURE_RECORD&);     // in feature order
FEATURE_RECORD* FSET_frec_ask_group_of_member(const FEATURE_RECORD&);                   // the first one, or null
bool FSET_frec_is_a_member(const FEATURE_RECORD&);
bool FSET_frec_is_a_group(const FEATURE_RECORD*);
std::string MODL_ask_feat_type(const FEATURE_RECORD*); // of a set its name, if it has one; empty for null
