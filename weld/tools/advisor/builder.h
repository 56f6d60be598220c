// The command that checks welds against limits and tables. It makes no object: its commit is a run, and its questions
// are answered from the last run of any such builder.
#pragma once
#include "host/builder/jax_builder.h"
#include "host/om/unstored.h"
#include "weld/tools/advisor/messages.h"

namespace KYR::Weld {
class WeldAdvisorBuilder : public JAX_BUILDER {
    OM_BEGIN(WeldAdvisorBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.WeldAdvisorBuilder")
    OM_MEMBER(1, std::vector<OM::Tag>, m_objects) // as they were picked: weld points, then beads
    OM_ATTRIBUTE(3, std::vector<Advisor::Check>, Checkers, m_checkers)
    OM_MEMBER(4, OM::Unstored<WELD_ADV_settings>, m_settings)
    OM_PUBLIC
    void InitCreate(PART_part*);
    void cascade_destroy() override; // the run goes with it, and sealers are no longer included

    void SetObjects(const tag_list&); // nothing changes when there is no weld point or bead among them
    tag_list GetObjects() const;      // those that are still there

    const WELD_ADV_settings& GetSettings() const { return m_settings; }
    void SetSettings(const WELD_ADV_settings& s) { set(m_settings, OM::Unstored<WELD_ADV_settings>{s}); }
    void InitializeSettings();

    void DeleteFeaturesFromResult(const tag_list&); // weld points, and the bodies of beads: not saved, not reported
    void SaveResult();
    void ReportResult(const std::string& path) const;

  protected:
    tag_t commit() override;
};
using WeldAdvisorBuilderFactory = OM::Factory<WeldAdvisorBuilder>;
} // namespace KYR::Weld
