// Weld feature sets: the welds of one command, which all have one kind and appear as one in the part navigator.
#pragma once
#include "host/feature/fset.h"
#include "weld/base/feature/weld_parms.h"

namespace KYR {
using WeldFsetBase = Weld::WeldIdentity<FSET_parms>;
class WeldFsetParms : public WeldFsetBase {
    OM_BEGIN(WeldFsetParms, WeldFsetBase)
    OM_MEMBER(2001, int, collection_type)
    OM_PUBLIC
    int GetCollectionType() const { return collection_type; } // the kind of all members
    void SetCollectionType(int kind) { set(collection_type, kind); }

    const Weld::WeldTraits& Traits() const override;
    int Kind() const override { return collection_type; }
    Weld::ConnectedParts AskConnectedParts() const override; // those of its first weld
    std::string ask_journal_class_name() const override;
    std::string ask_icon() override;
    std::string ask_name_prefix() override;
    int ask_unsupported_edu_options() override { return 12288; }
    std::string GetName() override;
    bool CanEditWithRollback() override;
    bool IsBrowseable(FEATURE_RECORD& member, int) override;
    bool DeleteWithParent(FEATURE_RECORD&) override { return true; }
    int DeleteLinks(FEATURE_RECORD&, bool unlink, OM::Set& deleting) override;
    int suppress(bool) override;
    std::vector<tag_t> GetWeldBodiesInFeatureSet() const;
};
} // namespace KYR

FEATURE_RECORD& WELDPT_create_fset(std::span<FEATURE_RECORD* const> members, int kind);
void WELDPT_replace_fset_members(FEATURE_RECORD& set,
                                 std::span<FEATURE_RECORD* const> members); // none: nothing happens
bool WELDPT_is_weld_point_fset(const FEATURE_RECORD*);
// The members whose type name contains the text, in their order. A feature that is no set is its own only member.
std::vector<FEATURE_RECORD*> WELD__ask_feat_tag_from_fset(FEATURE_RECORD&, std::string_view name);
// Nothing is left of the set but geometry that follows no plate any more.
bool WELD__is_non_assoc_frozen_seam(FEATURE_RECORD& set);
bool WELD__is_non_assoc_frozen_spot(FEATURE_RECORD& set);

namespace KYR::Weld {
FEATURE_RECORD* SetOf(const FEATURE_RECORD& weld); // the weld feature set that it is in, or that it is; null: none
FEATURE_RECORD* FirstMember(FEATURE_RECORD& set, std::string_view name); // with this in its type name; null: none
// The members of its weld set that are of one class, in feature order; without a set the weld alone.
template <class P> std::vector<FEATURE_RECORD*> SetMembers(FEATURE_RECORD& weld) {
    const FEATURE_RECORD* set = SetOf(weld);
    return those(set ? FSET_GetAllMembersOfFeatureSet(*set) : std::vector{&weld},
                 [](const FEATURE_RECORD* m) { return parms_of<P>(m); });
}
} // namespace KYR::Weld
