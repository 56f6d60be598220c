// Elements leave their master and join another one; they stay the same features.
#pragma once
#include "host/feature/record.h"

namespace KYR::Weld {
enum class Afterwards {
    stands_alone, // it takes the master's place in a group of features
    joins_another
};
// Nothing for one that has no master. A master goes, with its sheet, in the update after its last element has left.
void TakeFromMaster(FEATURE_RECORD& element, Afterwards = Afterwards::stands_alone);
// A master comes before its elements: those that are older move behind it.
void PutBehindMaster(std::vector<FEATURE_RECORD*> elements, FEATURE_RECORD& master);
} // namespace KYR::Weld
