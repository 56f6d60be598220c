// Declares a body that somebody modelled to be a weld, or edits such a weld.
#pragma once
#include "weld/base/characteristics/builder.h"

namespace KYR::Weld {
class CpdCreation;

class UserDefinedWeldBuilder : public JAX_BUILDER {
  public:
    enum class WeldTypes { Groove, Fillet, PlugSlot, Bead, Fill };

  private:
    OM_BEGIN(UserDefinedWeldBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.UserDefinedWeldBuilder")
    OM_ATTRIBUTE(0, OM::Owned<SELECT_OBJECT_list>, SelectBody, m_selectBody) // the first one becomes the weld
    OM_ATTRIBUTE(1, OM::Owned<SELECT_OBJECT_list>, SelectEdge, m_selectEdge)
    OM_ATTRIBUTE(2, OM::Owned<SC_collector>, SelectConnectParts, m_selectConnectParts)
    OM_ATTRIBUTE(3, bool, AssignWeldPMI, m_assignWeldPMI)
    OM_ATTRIBUTE(4, OM::Owned<WeldJA::CharacteristicsBuilder>, Characteristics, m_characteristics)
    OM_ATTRIBUTE(6, WeldTypes, Class9kw, m_class9kw) // as what it is published in a collaborative design
    OM_PUBLIC
    bool needs_defaults() const override { return !AskObject(); }
    std::vector<tag_t> GetCommittedObjects() override; // links, the weld, and their set

  protected:
    void set_up(FEATURE_RECORD* weld_or_set) override; // raises 3630199 for a weld without a set
    tag_t commit() override;                           // the set; without a body nothing is made
    bool has_lost_feature() const override;

  private:
    struct Picks {
        tag_list bodies, edges;
        SC_collector* faces;
        tag_t design_feature = 0;
    };
    Picks InDesignPart(CpdCreation&, tag_t source, const Picks&) const;
    FEATURE_RECORD* EditedWeld() const;
};
using UserDefinedWeldBuilderFactory = OM::Factory<UserDefinedWeldBuilder>;
} // namespace KYR::Weld
