// Makes the records of welds: where each one is, and on which faces of which parts it lies now.
#pragma once
#include "weld/base/plates/face_sets.h"
#include "weld/base/plates/welds.h"

namespace KYR::Weld {
struct GatheringOptions {
    bool kernel_search = true; // a face is near a point only when the point lies above it, not beside its border
    bool check_run = false;    // for the advisor's checks, not for the finder
};

// One for each analysis: it looks at the displayed assembly when it is made, and keeps what it learns for all welds.
// Nothing may change the assembly while it lives.
class WeldGathering {
  public:
    explicit WeldGathering(GatheringOptions options = {}) : m_options(options) {}
    WeldGathering(const WeldGathering&) = delete;

    // `weld`: the feature of a weld with a body, the final point of a weld point, the point or feature of a mark.
    // `context`: what it was picked by; 0: itself. Outside a check run, all welds of one weld object list their face
    // sets in the order of the first one that was gathered.
    WELD_ADV_POINT_s Gather(tag_t weld, tag_t context = 0);
    std::vector<WELD_ADV_POINT_s> Gather(WELD_ADV_welds); // in feature order
    enum class Selection { all, fixed_or_retained };
    std::vector<WELD_ADV_POINT_s> GatherWeldPoints(Selection); // of the whole assembly

  private:
    PartNumbers& NumbersOf(Family);
    void AlignFaceSets(WELD_ADV_POINT_s&);

    GatheringOptions m_options;
    Candidates m_assembly;
    PlateSearch m_plates{m_assembly, m_options.kernel_search ? above_face : anywhere};
    PlateSearch m_trimmed{m_assembly,
                          m_options.kernel_search ? at_trimmed_edge : anywhere}; // for points at their edges
    std::map<Family, PartNumbers> m_numbers;
    ResultsByBodies m_searched;
    std::map<tag_t, tag_list> m_partOrders; // by weld object
};
} // namespace KYR::Weld
