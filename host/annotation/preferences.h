// How annotations write: the standard of weld symbols, and the look of numbers. A site chooses them; a part may have a
// standard of its own.
#pragma once
#include "host/system/tag.h"
#include <array>
#include <optional>
#include <string>

struct AnnotationPreferences {
    std::string weldStandard = "ISO"; // a name that holds ANSI, ISO, DIN, JIS, ESKD or GB
    int decimalPlaces = 3;
    bool trailingZeros = false;
    int decimalPoint = 1; // 2: a comma
    int pmiPlane = 1;     // 1 XY, 3 XZ, 4 YZ, other: that of the model view
    int arrowheadType = 1;
};
AnnotationPreferences& ANN_GBL_preferences(); // of the running program: first those of the site

// Of a text that annotations have written, or a user beside them: with a comma of their own they put none between
// thousands.
std::optional<double> ANN_read_number(std::string);

inline constexpr std::array ANN_WELD_standards{"ANSI", "ISO", "DIN", "JIS", "ESKD", "GB"};
// From 1 for ANSI on; 0: the name holds none of them.
int ANN_WELD_standard_of_name(const std::string&);
std::string ANN_WELD_ask_standard(tag_t part); // its own, else that of the program
void ANN_WELD_set_standard(tag_t part, const std::string&);
