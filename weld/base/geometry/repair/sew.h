// One sheet out of several, also where they run over each other.
#pragma once
#include "host/kernel/modify.h"
#include "weld/base/geometry/faults.h"
#include "weld/base/geometry/owned.h"

namespace KYR::Weld {
enum SewFault { sewn = 0, sheets_without_faces = Fault::nothing_to_sew, sheets_apart = Fault::cannot_sew };
// In metres. The list is left with the result alone, which is its first sheet when they all fit edge to edge.
//
// Sheets that cross or overlap are divided where they meet. Of each stays what lies in front of the others, and what
// lies twice in one place stays once. After a fault all sheets are as they were.
SewFault SewSheets(OwnedList&, double tol, BV_SEW closed = BV_sew_to_solid);
} // namespace KYR::Weld
