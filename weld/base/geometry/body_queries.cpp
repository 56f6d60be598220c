// Small questions about kernel bodies.
#include "weld/base/geometry/body_queries.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/geometry/curve_queries.h"
#include <algorithm>

namespace KYR::Weld::Utils {
LaminarLoop AskLaminarEdgeLoopNearPoint(BV_ENTITY_t body, const Point3& p, double tol) {
    const BV_list edges = NearestChain(BV_BODY_find_laminar_edges(body), p);
    if (edges.empty()) return {};
    return {edges, GEN_BVTPAD_sort_edges_into_g1_strings(edges, 2.5, tol)};
}

BV_ENTITY_t AskFaceEdgeNearestPoint(BV_ENTITY_t face, const Point3& p, double bound) {
    const BV_range_r nearest = BV_range(BV_FACE_ask_edges(face), p, {bound});
    return nearest ? nearest.a.entity : BV_ENTITY_null;
}

static bool is_non_manifold(BV_ENTITY_t vertex) {
    const BV_list faces = BV_VERTEX_ask_faces(vertex);
    const auto has_neighbour = [&](BV_ENTITY_t f) {
        return std::ranges::any_of(faces,
                                   [&](BV_ENTITY_t g) { return g != f && !BVP_FACE_ask_common_edges(f, g).empty(); });
    };
    return faces.size() > 1 && !std::ranges::all_of(faces, has_neighbour);
}

std::set<BV_ENTITY_t> AskNonManifoldVertices(BV_ENTITY_t body) {
    std::set<BV_ENTITY_t> found;
    if (BV_ENTITY_is(body))
        std::ranges::copy_if(BV_BODY_ask_vertices(body), std::inserter(found, found.end()), is_non_manifold);
    return found;
}

bool IsBodyValid(BV_ENTITY_t body) {
    return BV_ENTITY_is(body) && Attempt([&] { return BV_BODY_check(body, 1, false).empty(); });
}
} // namespace KYR::Weld::Utils
