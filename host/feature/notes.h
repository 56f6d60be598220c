// What features say is wrong with them, in lines for users.
#pragma once
#include "host/feature/record.h"
#include <map>
#include <span>
#include <string>
#include <vector>

namespace FREC_level {
constexpr int failure = 0, information = 1;
}

class FREC_notes { // each note once, with the names of all that have it
  public:
    void add(const KYR::FEATURE_RECORD&, const FREC_diagnostic&);
    std::vector<std::string> lines() const;

  private:
    std::vector<std::pair<std::string, std::vector<std::string>>> m_notes; // with the names
};

// By the features that have any: what their builds have said and still holds, and what none tells, as nothing that the
// feature rests on has changed. A plate was put into a weld, for example: to find out such things takes long, and
// nobody looks for them unless `around` is set.
using FREC_diagnostics = std::map<tag_t, std::vector<FREC_diagnostic>>;
FREC_diagnostics FREC_ask_notes(std::span<KYR::FEATURE_RECORD* const>, bool around = true);

class FREC_IUntold { // the latter; the welding module publishes it
  public:
    virtual void AddNotes(std::span<KYR::FEATURE_RECORD* const>, FREC_diagnostics&, bool around) = 0;

  protected:
    ~FREC_IUntold() = default;
};
