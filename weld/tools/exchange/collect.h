// All that can be exported of a weld: its attributes, and the settings of its feature in the form of attributes.
#pragma once
#include "host/geometry/objects.h"
#include "weld/tools/exchange/values.h"

namespace KYR::Weld::Exchange {
enum class Source { object, object_and_groups, design_feature }; // the groups are those of its design feature

struct Collected {
    Texts titles;                  // each once whatever its case, in the order in which they first come
    std::vector<Attributes> welds; // one entry for each object
};
Collected CollectWeldAttributes(tag_span objects, Source);
} // namespace KYR::Weld::Exchange
