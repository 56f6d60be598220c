// Sheets through section curves.
#pragma once
#include "host/kernel/entity.h"

// All sections are of one build: lines, arcs of one form, or placed copies of one curve. The sheet runs smoothly from
// each to the next, and from the last to the first when it is closed. A section shrunk to a point gives it a tip. Null
// when it cannot be made.
BV_ENTITY_t LoftSheet(BV_span sections, bool closed);
