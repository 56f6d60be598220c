// Weld points are kept in sets, one for each combination of parts. Those that the finder saves move to the set of the
// parts that they join now.
#pragma once
#include "weld/tools/finder/commit.h"

namespace KYR::Weld {
struct Reconnected {
    const PointToSave* point;
    std::vector<std::string> titles; // the part numbers of each face set
    bool forwarded = false;          // it follows another point, and the dialog library has taken its faces
};

class Regrouping {
  public:
    // Points of one kind between the same parts get a new set together, behind those that they come from and in the
    // same feature groups. A point that was in no weld set stays alone.
    void PutPointsIntoCorrectFsets(std::span<const Reconnected>);
    // Once the points have their new faces: sets without a point are logged for deletion. What they hold and others
    // still use goes to the set of the user.
    void DropEmptySets();

  private:
    std::vector<std::pair<OM::Ref<FEATURE_RECORD>, OM::Ref<FEATURE_RECORD>>> m_successors; // old set, first new one
};
} // namespace KYR::Weld
