// Sheets through section curves, and sheets that fill an outline.
#pragma once
#include "host/kernel/entity.h"

// All sections are of one build: lines, arcs, or placed copies of one curve, each running as its neighbours do. The
// sheet leads smoothly from each to the next, and from the last to the first when it is closed; where all sections
// share an end it has a tip. Null when it cannot be made.
enum class LoftAlong { u, v }; // the surface parameter that leads from section to section
BV_ENTITY_t LoftSheet(BV_span sections, bool closed, LoftAlong = LoftAlong::u);

// One flat face within the curves, which need not come in order; its first parameter runs along the first of them. Null
// when they do not close or do not lie in a plane.
BV_ENTITY_t FlatSheet(BV_span outline, double tol = 1e-6);
