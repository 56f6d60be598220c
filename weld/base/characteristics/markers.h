// The symbols that show weld points, and how characteristics choose symbol and colour.
//
// A definition lists markers and colours either for welds of 2, 3 and 4 sheets, or for each of its options.
#pragma once
#include "weld/base/characteristics/definitions.h"

namespace KYR::Weld {
struct MarkerAndColour {
    int marker = 0, colour = 0; // 0: none
    bool operator==(const MarkerAndColour&) const = default;
};
int MarkerOfName(std::string_view); // "POINT_x_marker" or "6", in any case; 0 for all else
int MarkerForSheets(const std::string& markers, int sheets);
MarkerAndColour MarkerOfOption(const std::string& markers, const std::string& colours, const std::string& options,
                               std::string_view value);

// With a title the marker that suits it; without one that of the required characteristic, then of the one called
// "none".
MarkerAndColour AskDefaultMarker(const Characteristics& definitions, int sheets, const std::string& title = {});
MarkerAndColour AskDisplayMarker(const Characteristics& definitions, const Characteristics& of_point, int sheets);
MarkerAndColour AskMarkerOfObject(const Characteristics& definitions, tag_t object);
} // namespace KYR::Weld
