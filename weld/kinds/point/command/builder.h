// Makes and edits weld points, datums and measurement points: in rows, singly, or from other points.
//
// The command goes step by step: face sets, reference sheets, sections, guides, points, commit. What a step makes is
// an object of the part that the next one can pick from, and goes with the builder unless a weld uses it by then.
#pragma once
#include "host/builder/jax_builder.h"
#include "host/om/unstored.h"
#include "weld/kinds/point/command/data.h"

namespace KYR::Weld {
class WeldPointBuilder : public JAX_BUILDER {
    OM_BEGIN(WeldPointBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.WeldPointBuilder")
    OM_MEMBER(0, OM::Unstored<WELDUI_SPOT_ui_data_s>, m_uiData)
    OM_PUBLIC
    void InitCreate(PART_part*, FEATURE_RECORD* point_or_set); // null: new ones
    bool needs_defaults() const override { return !WELDUI_SPOT_is_edit(m_uiData); }
    std::vector<tag_t> GetCommittedObjects() override; // the members of each set, and then the set
    bool CanHaveMultipleCommittedObjects() const override { return true; }

    WELDUI_SPOT_ui_data_s& GetUiData() { // to read it, or to change values that touch nothing else
        log();
        return m_uiData;
    }
    // A step that works in the part. When it raises, part and data are as they were.
    void Step(const std::function<void(WELDUI_SPOT_ui_data_s&)>&);
    int SetUIFaceData(int index, tag_span objects); // 0, or 3630078: then there are no face sets at all

  protected:
    tag_t commit() override; // answers the set, the first of several
    void give_back() override;
    bool has_lost_feature() const override;
};
using WeldPointBuilderFactory = OM::Factory<WeldPointBuilder>;
} // namespace KYR::Weld
