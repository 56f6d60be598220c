// One sheet out of several, also where they run over each other.
#pragma once
#include "weld/geometry/owned.h"

namespace KYR::Weld {
enum SewFault { sewn = 0, sheets_without_faces = 671664, sheets_apart = 670458 };
// In metres. The first sheet becomes the result, and a solid when nothing stays open.
//
// Sheets that cross or overlap are divided where they meet. Of each stays what lies in front of the others, and what
// lies twice in one place stays once; the result is then a new body. After a fault all sheets are as they were.
SewFault SewSheets(OwnedList&, double tol);
} // namespace KYR::Weld
