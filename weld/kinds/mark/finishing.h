// What a command gives a mark once it is built: its name, its marker and colours, and its place on the layers.
#pragma once
#include "weld/base/characteristics/markers.h"
#include "weld/base/feature/identifiers.h"
#include "weld/kinds/mark/point_types.h"

namespace KYR::Weld {
// The next identifier, also as the name of its symbol or point and of its solid; one that has an identifier keeps it.
// Raises when the range is used up.
void AssignNameAttributes(FEATURE_RECORD& element, Identifiers&);

struct MarkLooks { // 0: as it is
    int marker = 0, point_colour = 0, solid_colour = 0;
};
// A marker that its characteristics choose, with their colour, goes before the usual one.
MarkLooks LooksByCharacteristics(const FEATURE_RECORD& element, const Characteristics& definitions, MarkLooks usual);

struct MarkDisplay {
    bool csys = false;         // is shown beside the point
    bool show_through = false; // the point and the symbol
};
// Puts its objects on the layer and into the reference sets of welds. While parts are missing the colours wait.
void ShowMark(FEATURE_RECORD& element, const MarkLooks&, const MarkDisplay&);
} // namespace KYR::Weld
