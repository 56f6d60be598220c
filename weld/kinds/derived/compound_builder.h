// Makes and edits compound welds. A commit that makes one also converts those of older releases.
#pragma once
#include "host/builder/jax_builder.h"
#include "weld/kinds/derived/compound.h"

namespace KYR::WeldJA {
class CompoundWeldBuilder : public JAX_FEAT_BUILDER {
    OM_BEGIN(CompoundWeldBuilder, JAX_FEAT_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.CompoundWeldBuilder")
    OM_ATTRIBUTE(0, OM::Owned<SELECT_OBJECT_list>, Side1Welds, m_side1Welds)
    OM_ATTRIBUTE(1, OM::Owned<SELECT_OBJECT_list>, Side2Welds, m_side2Welds)
    OM_MEMBER(2, std::vector<OM::Ref<OM::Object>>, m_userDefinedCompoundWelds) // that wait to be converted
    OM_MEMBER(3, bool, m_standardValid, true)
    OM_ATTRIBUTE(4, bool, Staggered, m_staggered)
    OM_PUBLIC
    void SetStandardValid(bool); // a dialog says so
    bool IsStandardValid() const { return m_standardValid; }
    bool IsValidWeldToAdd(tag_t weld, int side) const; // side 1 or 2

    void ConvertFrecToBuilderData(FEATURE_RECORD*) override;
    int validate_nothrow() override;
    int commit_feature(FEATURE_RECORD*&) override;

  private:
    void set_up(FEATURE_RECORD*) override;
    Weld::CompoundWeld::Sides Sides() const { return {m_side1Welds->AskObjects(), m_side2Welds->AskObjects()}; }
};
using CompoundWeldBuilderFactory = OM::Factory<CompoundWeldBuilder>;
} // namespace KYR::WeldJA
