// Identifiers: each weld, datum and measurement has a number that is unique in its family and part.
#pragma once
#include "weld/base/terms/faults.h"
#include "weld/base/terms/kinds.h"
#include <map>

namespace KYR::Weld {
// Gives out numbers for one command. The free ones of a family are read from the work part at the first request, so two
// open builders never give the same number.
class Identifiers {
  public:
    int NextNumber(int kind); // may lie above the range, when that is used up
    std::string
    Next(int kind,
         int too_high = Fault::identifiers_used_up); // with the prefix: "SPW5"; raises `too_high` above the range

  private:
    struct Range {
        int first, last;
    };
    struct Numbers {
        std::vector<Range> free; // ascending; the last one stays when it is used up, and counting goes on above it
        int current;             // the last number that was given out
    };
    Numbers& NumbersOf(int kind);
    std::map<Family, Numbers> m_numbers;
};
int NumberOfId(std::string_view id); // 5 of "SPW5"; 0: it ends with no number, or a huge one
int AskNumber(tag_t object);         // of its attribute "ID"

bool HasId(tag_t feature);
// On the feature as attribute "ID" and as its name; the others get the name, if asked also the attribute.
void WriteId(tag_t feature, const std::string& id, std::span<const tag_t> named = {}, bool attribute_on_named = false);
bool IsIdTaken(const FEATURE_RECORD& weld, tag_t part, const FEATURE_RECORD* except); // by a weld of that part
void CheckPastedId(const FEATURE_RECORD&); // raises 3630233 when another weld of the part has the same identifier
} // namespace KYR::Weld

// Names a new weld and its first body; raises 3630100 above the range. Empty id: the next one, which for fillets,
// grooves and the kinds from the joint on is the number alone, whatever the range.
void WELD_attr_assign_id(int kind, FEATURE_RECORD&, const std::string& id = {});
