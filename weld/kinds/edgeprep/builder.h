// The command that cuts the bevels of joints into manufacturing copies of their plates: one feature for each segment,
// side and plate, in the plate's own part. A segment that fails is taken back alone, and reported.
#pragma once
#include "host/builder/jax_builder.h"
#include "weld/kinds/joint/terms.h"

namespace KYR::WeldJA {
class EdgePrepBuilder : public JAX_FEAT_BUILDER {
    OM_BEGIN(EdgePrepBuilder, JAX_FEAT_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.EdgePrepBuilder")
    OM_ATTRIBUTE(0, OM::Ref<SELECT_OBJECT_list>, WeldObjects, m_weldObjects) // joints, their curves, design features
    OM_ATTRIBUTE(1, OM::Tag, EditedJoint, m_editedJoint)
    OM_ATTRIBUTE(2, Weld::Joints::Side, TargetSide, m_targetSide) // of the edited feature
    OM_MEMBER(3, std::vector<OM::Tag>, m_warningCurves)
    OM_ATTRIBUTE(4, int, FirstError, m_firstError)
    OM_MEMBER(5, std::vector<OM::Tag>, m_features) // of the last commit
    OM_PUBLIC
    tag_list GetWeldJointCurves() const;
    bool IsObjectSelected(tag_t) const;
    tag_list GetNoResultsInfo() const { return {m_warningCurves.begin(), m_warningCurves.end()}; }

    int commit_feature(FEATURE_RECORD*&) override;
    tag_list GetCommittedObjects() override { return {m_features.begin(), m_features.end()}; }
    bool CanHaveMultipleCommittedObjects() const override { return true; }

  private:
    void set_up(FEATURE_RECORD*) override;
    void InitFromPersistentData(FEATURE_RECORD&);
    bool CommitOne(tag_t curve); // false: a side has no steps
    void ShowWarningCurves() const;
};
using EdgePrepBuilderFactory = OM::Factory<EdgePrepBuilder>;
} // namespace KYR::WeldJA
