// How the plates of a part meet, as far as fillets are concerned: which stand or lie on others, and the corners between
// them that are due for a weld.
#pragma once
#include "host/geometry/objects.h"
#include "weld/kinds/fillet/record.h"

namespace KYR::Weld::Fillet {
struct Corner { // between faces that hang together
    tag_list side, ground;
    bool gapes; // a little, so that edges have to be extended
};
struct PlatePair {
    tag_t plate, other;          // when one rests on the other, it comes first
    bool rests;                  // with a face; else they touch only, or an end of each looks at the other
    FILLWELD_joint type;         // lap for what lies there, such as a pad
    std::vector<Corner> corners; // that are open
    std::vector<Corner> laps;    // likewise, where one lies on a part of the other
    bool ends_meet;              // perhaps they lie in line, and take a groove
    bool is_joined;              // by any weld
};
// Of plates that the displayed part shows. What lies farther apart than the leg bridges doesn't meet.
std::vector<PlatePair> FindPlatePairs(const tag_list& plates, double leg);
} // namespace KYR::Weld::Fillet
