// Where the plates of a weld were, for a weld whose own faces do not lie on them.
#pragma once
#include "weld/base/plates/search.h"

namespace KYR::Weld {
class KnowsItsGround {
  public:
    // For each plate the sheets that look at it, in metres, in the space of the weld's part: where it may have been.
    // None: only the weld's faces tell.
    virtual std::vector<OwnedList> AskGround() const = 0;
    // For a copy of another weld: the plates within `reach`, in metres. None: it is no copy.
    virtual std::vector<Utils::ConnectionFinderResult> FindPlates(const Candidates&, double /*reach*/) const {
        return {};
    }

  protected:
    ~KnowsItsGround() = default;
};

class FillsAnOpening { // of its first plate: what lies against such a weld is the wall of that
  public:
    virtual std::vector<tag_t> AskFaceRoundOpening(const std::vector<tag_t>& wall,
                                                   const std::vector<tag_t>& floor) const = 0;

  protected:
    ~FillsAnOpening() = default;
};
} // namespace KYR::Weld
