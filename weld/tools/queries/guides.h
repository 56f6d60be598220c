// Along which curves the weld of a named set runs. Such a set holds ordinary features: sweeps, curves, points.
#pragma once
#include "host/feature/record.h"
#include "host/geometry/objects.h"

// Nothing for grooves, edge, plug and slot welds, and for the kinds from the fillet weld on. Raises 875233 when the
// weld says that it was cut off from its guides, 875033 for what has no kind.
tag_list WELD_ask_guide_curves(tag_t weld_set);
// The two guides of a groove or edge weld; 0 for one that is missing, and for other kinds.
std::array<tag_t, 2> WELD_ask_groove_or_edge_guide(tag_t weld_set);

struct WELD_sweep_strings {
    std::vector<tag_list> guides, sections; // chains of curves
};
// Of a swept, sweep or extruded feature; nothing of any other. An extrusion has no guide.
WELD_sweep_strings WELD__ask_extrusion_along_guide(const FEATURE_RECORD&);
