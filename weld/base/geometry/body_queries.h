// Small questions about kernel bodies: their borders, whether they are sound, where they pinch. In metres.
#pragma once
#include "host/kernel/entity.h"
#include <set>

namespace KYR::Weld::Utils {
struct LaminarLoop {
    BV_list edges;                // none: the body has no border
    std::vector<BV_list> strings; // the same, cut at its corners
};
LaminarLoop AskLaminarEdgeLoopNearPoint(BV_ENTITY_t body, const Point3&, double tol);
BV_ENTITY_t AskFaceEdgeNearestPoint(BV_ENTITY_t face, const Point3&, double bound); // null: none so near

// Where a face meets the others in a point alone.
std::set<BV_ENTITY_t> AskNonManifoldVertices(BV_ENTITY_t body);
bool IsBodyValid(BV_ENTITY_t body); // false too for one that is dead, or that the check cannot cope with
} // namespace KYR::Weld::Utils
