// The bodies that stand for a weld, and the bodies that its collectors pick from.
#pragma once
#include "host/builder/sc_collector.h"
#include "weld/base/terms/kinds.h"
#include <set>

// What stands for a weld feature or weld set: bodies, points, curves or symbols. Raises 875033 for what has no kind,
// such as a weld point without its set.
tag_list WELD_ask_body_id(tag_t weld);
// The bodies of whatever has a kind, else nothing; of a jointmark's element its point. With `features` the members of
// fillet, groove, fill and bead sets stand for their bodies.
tag_list WELD_get_objects_from_feat_set(tag_t weld, bool features = false);
// The solids that show the points of a set, a plug or slot weld or a datum; the curves of a joint. Nothing for others.
tag_list WELD_ask_solid_body_id(tag_t weld);
tag_t WELD_modl_ask_feat_body(tag_t feature);     // 0: none
tag_t WELD_modl_ask_feat_top_body(tag_t feature); // its own, else the one that it changes; 875233: no feature

// As written on the first body, lengths in units of the part; 0 when there is none or it does not say.
int WELD_ask_number_of_welds(tag_t weld);
double WELD_ask_segment_len_of_welds(tag_t weld);
double WELD_ask_spacing_of_welds(tag_t weld);

namespace KYR::Weld {
// The copy of a plate in which edges are prepared. It lies in the place of the plate, and is no plate of its own.
bool IsManufacturingBody(tag_t body);
void MarkManufacturingBody(tag_t body);

std::vector<FEATURE_RECORD*> WeldMembersOfSet(FEATURE_RECORD& set, int kind); // that make its bodies or points

bool IsInSeveralSubsets(tag_t part); // and the place of work does not tell which of them is meant

struct BodySearch {
    // Bodies of other parts as the displayed assembly shows them, else as prototypes. Raises 720220 where that has no
    // one answer: the weld's part lies in several subsets of a collaborative design.
    bool in_assembly = true;
    bool placeholder = true;    // a 0 follows the bodies of a collector that has lost some, or has none
    Family sort = Family::none; // those of each collector by the number that names their part in this family
};
tag_list BodiesBehind(const SC_base*); // that it picks from, as the displayed assembly shows them
struct CollectorBodies {
    tag_list bodies;                            // collector after collector
    std::vector<std::set<tag_t>> per_collector; // without placeholders
};
// Rule by rule: the component that it picks from, or the body when that lies in the collector's own part.
CollectorBodies ComponentsOfRules(std::span<SC_collector* const>);
} // namespace KYR::Weld

// Links from other parts lead to their sources. Null collectors are passed over.
KYR::Weld::CollectorBodies WELD_ask_bodies_from_collectors(std::span<SC_collector* const>,
                                                           const KYR::Weld::BodySearch& = {});
