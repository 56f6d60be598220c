// Finds the edges of a guide on a new reference sheet, by the middles of the old edges that its elements remember.
#pragma once
#include "weld/base/sheet/weld_sheet.h"

namespace KYR::Weld {
struct MappedSections {
    bool by_direction = false; // one edge was not in its place
    bool reversed = false;     // the guide has to run against them, to run on as the first element looks
};
// Picks them in the sections; nothing when one is not found. An edge that has moved by more than a millimetre is taken,
// up to twenty, when it runs as the marks do.
std::optional<MappedSections> CreateMappedSections(double tolerance, const SheetNewParms&,
                                                   std::span<FEATURE_RECORD* const> elements,
                                                   std::span<SC_section* const>);
} // namespace KYR::Weld
