// Ramps from the edge of an upper panel down to the panel below.
//
// Each is a strip of straight lines that lean outwards from the edge. Where two meet at a corner of the panel, both end
// on the line in which they cut each other.
#include "host/geometry/ruled.h"
#include "host/kernel/modify.h"
#include "host/math/angle.h"
#include "host/math/unit.h"
#include "weld/base/geometry/attempt.h"
#include "weld/kinds/fill/faults.h"
#include "weld/kinds/fill/patch.h"
#include <algorithm>

namespace KYR::Weld::Layer {
namespace {
struct Rim { // a free edge, running with its face on the left when that is seen from above
    Rim(BV_ENTITY_t edge, const Vector3& upwards) : up(upwards), curve(running(edge, upwards)), line(curve.get()) {
        const double level = 90 - DFM_abs_angle_between_vecs(normal_at(edge), up); // DEGREES; 0 for a wall
        constexpr std::pair<double, double> leans[] = {{47, 45}, {32, 30}, {22, 20}, {12, 10}, {7, 5}};
        for (const auto& [from, angle] : leans)
            if (!lean && level > from - 1e-10) lean = angle;
    }
    static Vector3 normal_at(BV_ENTITY_t edge) {
        return BVP_EDGE_getMidEdgeNormal(edge, BV_EDGE_ask_faces(edge).front());
    }
    static Owned running(BV_ENTITY_t edge, const Vector3& up) {
        Owned curve(BV_EDGE_curve_on_face(edge, BV_EDGE_ask_faces(edge).front()));
        return dot(normal_at(edge), up) >= 0 ? std::move(curve) : Owned(BV_CURVE_make_curve_reversed(curve));
    }

    struct Place {
        Point3 point;
        Vector3 tangent, outwards;
    };
    Place at(double way) const { // straight on beyond its ends
        const double held = std::clamp(way, 0., line.length()), t = line.parameter_at(held);
        const Vector3 outwards = unit(cross(line.tangent(t), up));
        return {line.at(t).point + line.tangent(t) * (way - held), line.tangent(t), outwards};
    }
    Place start() const { return at(0); }
    Place end() const { return at(line.length()); }

    Vector3 up;
    Owned curve;
    CurveEvaluator line;
    double lean = 0;        // of its ramp from the upright, in DEGREES
    bool overhangs = false; // it gets a ramp
};

// How far the sheets lie below the rim, at most; 0 when there are none.
double drop_beside(const Rim& rim, const FaceFinder& below, double tol) {
    const int n = std::clamp(static_cast<int>(rim.line.length() / 0.005), 5, 50);
    double drop = 0;
    for (int i = 0; i < n; ++i) {
        const Rim::Place p = rim.at(rim.line.length() * (i + 0.5) / n);
        for (const FaceHit& hit : below.ray(p.point + p.outwards * (2 * tol), -rim.up))
            if (hit.distance > tol) drop = std::max(drop, hit.distance);
    }
    return drop;
}

class Rims {
  public:
    Rims(BV_span edges, const Fence& fence) : m_tol(fence.tol) {
        for (const BV_ENTITY_t e : edges) m_rims.emplace_back(e, fence.frame.up);
    }
    double find_overhangs(const FaceFinder& below) { // answers the greatest drop
        double deepest = 0;
        for (Rim& rim : m_rims) {
            const double drop = drop_beside(rim, below, m_tol);
            rim.overhangs = drop > 0 && rim.lean > 0;
            deepest = std::max(deepest, drop);
        }
        while (spread_over_smooth_joints()) {}
        return deepest;
    }
    // Empty when one of them cannot be made. Each leans by so much less than its rim asks for.
    OwnedList ramps(double depth, double less) const {
        OwnedList made;
        for (const Rim& rim : m_rims) {
            if (!rim.overhangs) continue;
            const BV_ENTITY_t ramp = Attempt([&] { return ramp_of(rim, depth, less); });
            if (ramp == BV_ENTITY_null) return {};
            made.add(ramp);
        }
        return made;
    }
    bool any_overhangs() const { return std::ranges::any_of(m_rims, &Rim::overhangs); }

  private:
    bool follows(const Rim& a, const Rim& b) const { return distance(a.end().point, b.start().point) <= m_tol; }

    // Rims that join smoothly have one ramp, which leans as the steepest of them.
    bool spread_over_smooth_joints() {
        constexpr double smooth = 0.1 / degrees;
        bool changed = false;
        for (Rim& a : m_rims)
            for (Rim& b : m_rims) {
                if (!(a.overhangs || b.overhangs) || !a.lean || !b.lean ||
                    (a.overhangs == b.overhangs && a.lean == b.lean) || !follows(a, b) ||
                    VEC3_angle_with_sense(a.end().outwards, b.start().outwards) > smooth)
                    continue;
                a.lean = b.lean = std::min(a.lean, b.lean);
                a.overhangs = b.overhangs = changed = true;
            }
        return changed;
    }

    static double reach(const Rim& rim, double depth, double less) {
        return depth * std::tan((rim.lean > less ? rim.lean - less : std::fmod(rim.lean - 1, 15) + 1) * degrees);
    }
    // From a corner to where the feet of both ramps meet, seen from above. One that has none stands upright.
    static Vector3 mitre(const Vector3& out_a, double reach_a, const Vector3& out_b, double reach_b) {
        const double c = dot(out_a, out_b), s2 = 1 - c * c;
        if (s2 < 1e-8) return out_a * std::max(reach_a, reach_b);
        return out_a * ((reach_a - c * reach_b) / s2) + out_b * ((reach_b - c * reach_a) / s2);
    }

    BV_ENTITY_t ramp_of(const Rim& rim, double depth, double less) const {
        const double own = reach(rim, depth, less), length = rim.line.length();
        const Rim::Place ends[] = {rim.start(), rim.end()};
        Vector3 foot[] = {ends[0].outwards * own, ends[1].outwards * own};
        for (const Rim& other : m_rims) {
            const double others = other.overhangs ? reach(other, depth, less) : 0;
            if (follows(other, rim)) foot[0] = mitre(other.end().outwards, others, ends[0].outwards, own);
            if (follows(rim, other)) foot[1] = mitre(ends[1].outwards, own, other.start().outwards, others);
        }
        const auto ahead = [&](int end) {
            return dot(foot[end], ends[end].tangent) / dot(cross(rim.up, ends[end].outwards), ends[end].tangent);
        };
        const double from = ahead(0), to = length + ahead(1);
        const auto offset = [&](double share) {
            const Rim::Place p = rim.at(std::lerp(from, to, share));
            return p.point + p.outwards * own;
        };
        constexpr int checks = 32;
        for (int i = 0; i < checks; ++i) // in a tight bend, or between two inner corners, the foot would run backwards
            if (dot(offset((i + 1.) / checks) - offset(double(i) / checks),
                    rim.at(std::lerp(from, to, (i + .5) / checks)).tangent) <= 0)
                return BV_ENTITY_null;
        const Vector3 slip[] = {ends[0].point + foot[0] - offset(0), ends[1].point + foot[1] - offset(1)};
        return RuledSheet(rim.curve, [&](double share) {
            return offset(share) + slip[0] * (1 - share) + slip[1] * share - rim.up * depth;
        });
    }

    std::vector<Rim> m_rims;
    double m_tol;
};
} // namespace

OwnedList RampsOf(BV_span free_edges, BV_span others, const Fence& fence) {
    Rims rims(free_edges, fence);
    const double drop = rims.find_overhangs(FaceFinder(others));
    if (!rims.any_overhangs()) return {};
    const double depth = 1.25 * drop + 0.0005; // the panel below may fall away beside the edge
    for (const double less : {0, 15, 30, 40})
        if (OwnedList ramps = rims.ramps(depth, less + fence.steeper); !ramps.get().empty()) return ramps;
    ERROR_raise(Fault::fill_not_on_its_faces, "No ramp can be laid from the edge of the upper panel to the lower one");
}
} // namespace KYR::Weld::Layer
