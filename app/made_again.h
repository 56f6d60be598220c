// Who runs a journal or a script where it ran before may weld all a second time, in the same places.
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
