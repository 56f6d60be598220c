// Copies of objects in another part, as if they had been written to a part file and read into that part.
#pragma once
#include "host/om/object.h"
#include <unordered_map>

namespace KYR::OM {
using TagMap = std::unordered_map<tag_t, tag_t>;

// With what they own, and with kernel bodies of their own. What they refer to among each other, the copies refer to
// among each other; every other reference becomes what `instead` answers. Gives the copy of each object.
TagMap copy_to_part(std::span<const tag_t> objects, tag_t part, const std::function<tag_t(tag_t)>& instead);
} // namespace KYR::OM
