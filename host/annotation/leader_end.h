// Where the leaders of an annotation end now. They keep the point that they were given; when their object has moved
// or changed its shape since, they end on it as near to that point as they can.
#pragma once
#include "host/annotation/objects.h"

namespace KYR::Annot {
std::vector<LeaderDefinition> AskLeaderEnds(const LabelObject&);
} // namespace KYR::Annot
