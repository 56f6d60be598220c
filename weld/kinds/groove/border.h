// The open edges of a plate's sheet in their order, and chains of them that a groove weld runs along. In metres.
#pragma once
#include "host/math/math.h"
#include "host/math/unit.h"
#include "weld/kinds/groove/construction.h"
#include <algorithm>
#include <deque>

namespace KYR::Weld::Groove {
struct Edge { // with its face on the left
    BV_ENTITY_t edge;
    Owned curve;
    CurveEvaluator line;
    Box3 box;
    Edge *before = nullptr, *after = nullptr;

    Point3 middle() const { return line.at_share(0.5).point; }
    double length_to(const Point3& p) const { return line.length(line.first(), line.closest(p).parameter); }
    Vector3 into_face(const CurveHit& at) const {
        return cross(BVP_FACE_evaluate_normal(BV_EDGE_ask_faces(edge)[0], at.point), at.tangent);
    }
    bool is_smooth_with(const Edge& next) const {
        return dot(line.ends().end_direction, next.line.ends().start_direction) > std::cos(2.5 * degrees);
    }
    bool turns_into_face() const {
        const CurveEnds here = line.ends();
        return before && dot(here.start_direction, before->into_face(before->line.closest(here.start))) > 0.5;
    }
};
using Border = std::deque<Edge>;

// All of them, or those in the section of picked ones.
Border BorderOf(BV_ENTITY_t sheet, tag_t section, double to_kernel, double tol);

using Chain = std::deque<const Edge*>;
bool IsClosed(const Chain&);
// From the seed both ways. Of the next edge and the two that meet there, `belongs` says whether the joint goes on.
template <class Belongs> Chain Follow(const Edge& seed, const Belongs& belongs) {
    Chain chain{&seed};
    const auto is_next = [&](const Edge* e) { return e && !std::ranges::count(chain, e); }; // or it is closed
    for (const Edge* e; is_next(e = chain.back()->after) && belongs(*e, *chain.back(), *e);) chain.push_back(e);
    for (const Edge* e; is_next(e = chain.front()->before) && belongs(*e, *e, *chain.front());) chain.push_front(e);
    return chain;
}
std::vector<Chain> CutAtCorners(Chain);
void AddEdges(G1Piece&, int side, Chain, bool turned);
} // namespace KYR::Weld::Groove
