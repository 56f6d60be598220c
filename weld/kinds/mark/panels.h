// The faces of the panels that marks join, and the reference sheet that is made of them.
#pragma once
#include "weld/base/sheet/weld_sheet.h"

namespace KYR::Weld {
using Panels = std::vector<tag_list>; // the faces of each, as the displayed assembly shows them

tag_list SourceFacesOf(const SC_collector&); // a linked face stands for its source, as long as that is there
Panels PanelsOf(const SheetNewParms&);

struct SheetRequest {
    Panels panels; // those that have faces
    JA_WELD_point_reference_sheet_type type;
    double tolerance;
    std::size_t face_sets; // also those without faces
};
bool IsMadeOf(const SheetNewParms&, const SheetRequest&);
// The reference sheet is in the work part, and links the faces of other parts; links of the `former` sheet are used
// again. A new one raises when the panels do not overlap, an old one keeps that code.
FEATURE_RECORD& NewSheet(const SheetRequest&, const SheetNewParms* former);
void RebuildSheet(FEATURE_RECORD& sheet, const SheetRequest&);
} // namespace KYR::Weld
