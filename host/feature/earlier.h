// Bodies as they were before a feature changed them in place.
#pragma once
#include "host/feature/record.h"

namespace KYR {
// While it lives, the bodies that the feature changes are as it found them, with the faces and edges that it consumed.
// Nothing may be built meanwhile. Null: a feature that does not exist yet, and has changed nothing.
class BodiesBefore {
  public:
    explicit BodiesBefore(const FEATURE_RECORD*);
    ~BodiesBefore();
    BodiesBefore(const BodiesBefore&) = delete;

  protected:
    BodiesBefore(std::uint64_t time_stamp, const std::vector<BREF*>&);

  private:
    std::vector<std::pair<BV_ENTITY_t, BV_ENTITY_t>> m_now; // each body, and its state
};

// The same for the bodies that the feature rests on, without changing them: an edge that was picked for it may have
// been cut away since.
class BodiesSeenBy : public BodiesBefore {
  public:
    explicit BodiesSeenBy(FEATURE_RECORD*);
    BodiesSeenBy(const FEATURE_RECORD&, const std::vector<BREF*>&);
};
} // namespace KYR

// Gives back the bodies as the feature found them. The next update builds it and all that changed them later again.
void FREC_take_back_changes(FEATURE_RECORD&);
