// Joins curves end to end, with lines over what lies between them.
#include "weld/base/geometry/bridged.h"
#include "weld/base/geometry/curve_queries.h"
#include <algorithm>

namespace KYR::Weld {
ScratchCurve BridgedCurve(ScratchCurves chains, double tol, const MayBridge& may_bridge) {
    if (chains.empty()) return {};
    const auto take = [&](ScratchCurves::iterator chain) {
        ScratchCurve taken = std::move(*chain);
        chains.erase(chain);
        return taken;
    };
    ScratchCurve whole = take(std::ranges::max_element(chains, {}, DIE_ADD_ask_arc_length));
    while (whole && !chains.empty()) {
        auto next = chains.end();
        Point3 from, to;
        for (auto chain = chains.begin(); chain != chains.end(); ++chain)
            for (const Point3& a : SWEEP_extract_end_pts(whole))
                for (const Point3& b : SWEEP_extract_end_pts(*chain))
                    if (next == chains.end() || distance(a, b) < distance(from, to) - 1e-10)
                        next = chain, from = a, to = b;
        if (may_bridge && !may_bridge(from, to)) return {};
        const ScratchCurve line = ScratchLine(from, to), further = take(next);
        const tag_list row{whole, line, further};
        whole = ScratchCurve(GEN_BVTPAD_combine_curves(row, join_any, tol).curve);
    }
    return whole;
}
} // namespace KYR::Weld
