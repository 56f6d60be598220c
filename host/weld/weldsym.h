// What a weld symbol shows, and what kind of weld an object belongs to. All of it is asked of the welding module;
// without that the answers are empty.
#pragma once
#include "host/system/tag.h"
#include "host/weld/weld_symbols.h"
#include <array>
#include <string>
#include <vector>

namespace KYR::Annot {
struct SymbolContent {
    std::string weldType;
    Symbol arrowSide{}, otherSide{};
    FinishMethod finish{};
    std::array<double, 6> filletSizes{};          // throat and both legs; then the same of the opposite side
    int segments = 0;                             // of an intermittent weld; 0: it runs through
    double segmentLength = 0, segmentSpacing = 0; // from the end of one to the start of the next
};
struct Sides {
    std::vector<tag_t> side1, side2;
};
} // namespace KYR::Annot

bool WELD_SYM_is_compound_weld_entity(tag_t); // its weld is in a compound weld
KYR::Annot::Sides WELD_SYM_ask_compound_weld_entites_with_sides(tag_t);
