// What stands around the welds of the displayed design, for notes that no build tells.
#pragma once
#include "weld/base/feature/weld_parms.h"
#include "weld/base/plates/candidates.h"

namespace KYR::Weld {
class Surroundings {
  public:
    explicit Surroundings(bool names_plates) : m_namesPlates(names_plates) {}
    const Candidates* Around(const FEATURE_RECORD&); // null: the weld is a component's, whose own file tells
    // Those that were put into the weld after it was built, such as a gusset.
    void NamePlatesIn(FEATURE_RECORD& weld, double thickness, std::vector<FREC_diagnostic>& notes);

  private:
    const bool m_namesPlates;
    std::optional<OM::Set> m_own;
    Candidates m_plates;
};
} // namespace KYR::Weld
