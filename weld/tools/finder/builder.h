// The command that finds for many welds what they join now, lets users correct the result, and gives it to the welds.
#pragma once
#include "weld/tools/finder/outcome.h"
#include "weld/tools/finder/tree.h"

namespace KYR::WeldJA {
// A commit saves all marked welds or none. When some cannot take their faces it raises the code of the first and names
// them; they are then failed and no longer marked, so that the next commit saves the others.
class ConnectedFaceFinderBuilder : public JAX_FEAT_BUILDER {
    OM_BEGIN(ConnectedFaceFinderBuilder, JAX_FEAT_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.ConnectedFaceFinderBuilder")
    OM_ATTRIBUTE(0, OM::Owned<SELECT_OBJECT_list>, RetainedWelds, m_retainedWelds)
    OM_ATTRIBUTE(1, OM::Owned<ConnectionFinderBuilder>, ConnectionFinder, m_connectionFinder)
    OM_MEMBER(2, bool, m_listFeatureSet, true)
    OM_ATTRIBUTE(3, bool, FeaturesAdded, m_featuresAdded) // more welds were looked at than were picked
    OM_PUBLIC
    void InitCreate(PART_part*, const tag_list& welds = {}); // with welds or sets of them: the tree is there at once
    void PerformAnalysis();                                  // of the retained welds; an error leaves the tree empty

    bool GetListFeatureSet() const { return m_listFeatureSet; }
    void SetListFeatureSet(bool);

    int validate_nothrow() override { return m_connectionFinder->validate_nothrow(); }
    std::string WhatIsWrong(int code) const override { return m_connectionFinder->WhatIsWrong(code); }
    int commit_feature(FEATURE_RECORD*&) override;
    // Commits until those that cannot take their faces keep no other from it, and answers these.
    std::vector<Weld::FinderFailure> SaveWhatFits();
    // Saves what has passed, also with a warning if doubts are accepted, and tells what has become of each weld that
    // the builder was made with. Those in one place that know how go onto their plates if asked to.
    std::vector<WeldOutcome> Reconnect(bool accept_doubts, bool onto_plates);
    tag_list GetCommittedObjects() override { return m_connectionFinder->AskWrittenWelds(); }
    bool CanHaveMultipleCommittedObjects() const override { return true; }

  protected:
    std::function<void()> KeepResults() override;

  private:
    void AnalyseGiven();
    tag_list m_given;                            // when it was made: also what picks no faces anew
    std::vector<Weld::FinderFailure> m_failures; // of the last commit, whatever is rolled back
};
} // namespace KYR::WeldJA
