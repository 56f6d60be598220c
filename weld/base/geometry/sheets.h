// What every construction does with its working sheets: extend them, cut them by each other, sew them. In metres.
#pragma once
#include "weld/base/geometry/repair/sew.h"

namespace KYR::Weld {
// Of one sheet; dead edges are skipped. Raises 3630024.
void ExtendEdges(BV_span edges, double distance);

struct SidedSheet {
    BV_ENTITY_t sheet;
    BV_side keep = BV_side::front; // of the other sheet stays what lies on this side of this one
};
// The target becomes both sheets, each cut off by the other, and the tool is consumed. Answers 0, or the kernel's
// status when nothing was changed: BV_boolean_apart when they do not meet.
int UniteSheets(SidedSheet target, SidedSheet tool, double tol);
// The cutter stays as it is; one that passes by takes nothing away. Raises 3630014.
void TrimSheet(BV_ENTITY_t sheet, SidedSheet cutter, double tol);

// SewSheets, after which no edge ends in the middle of a face.
SewFault SewAndHeal(OwnedList& sheets, double tol, BV_SEW closed = BV_sew_to_solid);
} // namespace KYR::Weld
