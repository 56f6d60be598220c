// A journal that runs where it was recorded welds all a second time, in the same places.
// Only whole welds count here; scripts also tell how much a new weld shares with others (app/scripts/shared/twice.js).
#pragma once
#include "host/om/object.h"
#include <string>
#include <vector>

class MadeAgain {
  public:
    MadeAgain(); // what is there by now was made before
    std::vector<std::string> lines() const;

  private:
    KYR::OM::Set m_before;
};
