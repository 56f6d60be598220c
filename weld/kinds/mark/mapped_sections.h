// Finds the edges of a guide on a new reference sheet, by the middles of the old edges that its elements remember.
#pragma once
#include "weld/base/sheet/weld_sheet.h"

namespace KYR::Weld {
// The edges of each section; none for one that is not found. An edge that has moved by more than a millimetre is
// taken, up to twenty, when it runs as the marks do.
std::vector<tag_list> CreateMappedSections(double tolerance, const SheetNewParms&,
                                           std::span<FEATURE_RECORD* const> elements, int sections);
} // namespace KYR::Weld
