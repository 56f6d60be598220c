// Each line of the table becomes a function.
#include "weld/entry/exports/defaults.h"

using namespace KYR::Weld;

#define WELD_DEFINE(TYPE, NAME, ANSWER)                                                                                \
    TYPE NAME() { return ANSWER; }
WELD_DEFAULTS(WELD_DEFINE)
