// What welds at a point answer beyond the hooks of all welds: weld points, and the elements of jointmarks and point
// marks. Ask a feature with parms_of<DiscreteWeld>(feature).
#pragma once
#include "host/weld/generic.h"
#include "weld/base/feature/stack_faces.h"

namespace KYR::Weld {
struct WeldMatrix : WeldFrame {
    bool is_default = false; // nobody turned it
};
struct OwnFaces {
    std::vector<tag_list> sets{}; // sheet by sheet, as the assembly shows them; none when they are of no use
    bool reference_sheet_none = false;
    bool hidden_counts = false; // the weld may lie on a face that nobody sees
};

class DiscreteWeld {
  public:
    virtual ~DiscreteWeld() = default;
    virtual OwnFaces AskOwnFaces(bool check_run) const = 0; // a check takes what a search would look for anew
    virtual WELD_face_sets AskStack() const { return {}; }  // of a weld point: its faces, also when some are gone
    virtual bool IsSpot() const { return true; }            // false: it only marks a place, and has no type of weld
    virtual bool StandsForItself() const { return false; }  // as a feature; the others are known by their point
    // The axes of a weld that the finder does not ask through the hooks of features with a body.
    virtual std::optional<WeldMatrix> AskOwnMatrix() const { return std::nullopt; }
};
} // namespace KYR::Weld
