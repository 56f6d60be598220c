// Finds the edges of a guide on a new reference sheet, by the middles of the old edges that its elements remember.
#pragma once
#include "weld/base/sheet/weld_sheet.h"

namespace KYR::Weld {
struct MappedSections {
    std::vector<tag_list> edges; // of each section; none for one that is not found
    bool by_direction = false;   // one was not in its place
    bool complete() const { return std::ranges::none_of(edges, &tag_list::empty); }
};
// An edge that has moved by more than a millimetre is taken, up to twenty, when it runs as the marks do.
MappedSections CreateMappedSections(double tolerance, const SheetNewParms&, std::span<FEATURE_RECORD* const> elements,
                                    int sections);
bool RunsAgainst(const SC_section&, const FEATURE_RECORD& element); // the Y axis of the mark, beside that
} // namespace KYR::Weld
