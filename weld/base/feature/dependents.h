// What depends on a feature, and what lies behind the faces of a weld: asked before a link is given up or replaced.
#pragma once
#include "host/builder/sc_collector.h"
#include "host/feature/record.h"

using WELD_feature_filter = bool (*)(const FEATURE_RECORD*);
struct WELD_dependents { // each in feature order
    std::vector<FEATURE_RECORD*> weld_sets, accepted, others;
};
// Without a filter, welds are accepted.
WELD_dependents WELD_ask_feature_dependents(FEATURE_RECORD&, WELD_feature_filter, bool recurse);
// Used by more than that weld set and what the filter accepts; without a set, by anything.
bool WELDPT_is_feature_shared(FEATURE_RECORD&, const FEATURE_RECORD* set, WELD_feature_filter);

// The linked faces, linked bodies and promotions whose faces it picks, in feature order.
std::vector<FEATURE_RECORD*> WELDPT_ask_links_of_collector(const SC_collector*);

struct WELD_nearest_edges {
    tag_list edges;      // each once
    double distance = 0; // of all points together
};
// For each point the nearest edge of the faces; in the units and the space of their part.
WELD_nearest_edges WELDPT_ask_edges_nearest_points(std::span<const Point3>, tag_span faces);
tag_list WELDPT_ask_faces_of_features(std::span<FEATURE_RECORD* const>);
