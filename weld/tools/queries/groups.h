// Welds that join the same parts, together in one feature group for each kind.
#pragma once
#include "host/system/tag.h"
#include <vector>

namespace KYR::Weld::Utils {
struct ConnectedGroup {
    tag_t weld;
    int group; // from 1; welds between the same parts share it, whichever part they name first
};
// Sorted by group, then by kind. Fewer connected parts come first.
std::vector<ConnectedGroup> GroupByCommonConnectedParts(const std::vector<tag_t>& welds);

// Moves the features out of their groups into new ones named "Connection". A single weld stays where it is.
// 0 or the code of what went wrong; the part is then as it was. None given: the jointmark elements of the work part
// that stand alone.
int CreateFeatureGroupsForCommonConnectedParts(std::vector<tag_t> features);
} // namespace KYR::Weld::Utils
