// How annotations write: the standard of weld symbols, and the look of numbers. One set for the running program.
#pragma once
#include <string>

struct AnnotationPreferences {
    std::string weldStandard = "ISO"; // a name that holds ANSI, ISO, DIN, JIS, ESKD or GB
    int weldSymbolStandard = 2;       // 1 to 6 in that order
    int decimalPlaces = 3;
    bool leadingZero = true, trailingZeros = false;
    int decimalPoint = 1; // 2: a comma
    int pmiPlane = 1;     // 1 XY, 3 XZ, 4 YZ, other: that of the model view
    int arrowheadType = 1;
    bool filledArrowhead = true;
};
AnnotationPreferences& ANN_GBL_preferences();
