// The attributes behind the columns of lists, whose titles differ from one kind of weld to another.
#pragma once
#include "host/system/tag.h"
#include <array>
#include <string>
#include <vector>

namespace KYR::Weld {
// The segments of a joint have a true length each, besides the one that they were to get.
inline constexpr std::array length_titles{"Length", "Segment Length", "Weld Length"};
inline constexpr std::array volume_titles{"Weld Volume", "Estimated Volume"};

// Those that the object has of "Type", "Length", "Volume" or "Connected parts"; of any other title that one, if it has
// it. Capitals do not matter.
std::vector<std::string> TitlesOfColumn(tag_t object, const std::string& column);
} // namespace KYR::Weld
