// What features say is wrong with them, in lines for users.
#pragma once
#include "host/feature/record.h"
#include <map>
#include <string>
#include <vector>

class FREC_notes { // each note once, with the names of all that have it
  public:
    void add(const KYR::FEATURE_RECORD&, const FREC_diagnostic&);
    std::vector<std::string> lines() const;

  private:
    std::vector<std::pair<std::string, std::vector<std::string>>> m_notes; // with the names
};

// What no build tells, as nothing that the feature rests on has changed: a plate was put into a weld. By the features
// of the displayed part and its subsets. The welding module publishes it.
class FREC_ISurroundings {
  public:
    virtual std::map<tag_t, FREC_diagnostic> AskNotes() = 0;

  protected:
    ~FREC_ISurroundings() = default;
};
std::map<tag_t, FREC_diagnostic> FREC_ask_notes_of_surroundings(); // none without the module
