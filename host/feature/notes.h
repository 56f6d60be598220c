// What features say is wrong with them, in lines for users.
#pragma once
#include "host/feature/record.h"
#include <string>
#include <vector>

class FREC_notes { // each note once, with the names of all that have it
  public:
    void add(const KYR::FEATURE_RECORD&, const FREC_diagnostic&);
    std::vector<std::string> lines() const;

  private:
    std::vector<std::pair<std::string, std::vector<std::string>>> m_notes; // with the names
};
