// "QVOpen.Weld.Columns" tells scripts which attributes of a weld stand in a column of a list. It has no instances.
#include "host/jam/describe.h"
#include "weld/base/feature/columns.h"

#define JA_PREFIX WELD_COLUMNS
NAMED_CLASS(void, "QVOpen.Weld.Columns", "QVOpen.QVObject", 0, none)
METHOD(GetTitles, KYR::Weld::TitlesOfColumn, in("object", "QVOpen.QVObject"), in("column"), out("titles"))
