// Aligns two rows of places and pairs them off.
#include "weld/kinds/mark/matching.h"
#include "host/part/part.h"
#include <algorithm>
#include <cmath>

namespace KYR::Weld {
namespace {
using Places = std::span<const Point3>;

// Pairs new places with old ones in two stages: shift_onto decides whether the row has moved as a
// whole, then Pairing hands out the closest pairs first. Fit is the measure for the first stage:
// how many places land on an old one, and how far off they are in total. The answer is indexed by
// old place.
struct Fit {
    std::size_t hits = 0;
    double sum = 0; // of their distances
};
Fit fit_of(Places now, Places old, const Vector3& shift, double hit) {
    Fit fit;
    std::vector<Point3> free(old.begin(), old.end());
    // No more places are tried than there are old ones, because each uses one up, hit or not;
    // `free` is therefore never empty at the search.
    for (const Point3& place : now.first(std::min(now.size(), old.size()))) {
        const Point3 p = place + shift;
        const auto nearest = std::ranges::min_element(free, {}, [&p](const Point3& q) { return distance(p, q); });
        if (const double d = distance(p, *nearest); d < hit) fit = {fit.hits + 1, fit.sum + d};
        free.erase(nearest);
    }
    return fit;
}

Vector3 shift_onto(Places now, Places old, const MatchTolerances& tol) {
    const Vector3 shift = LSFIT_ask_pts_centroid_3d(old) - LSFIT_ask_pts_centroid_3d(now);
    if (length(shift) <= tol.same_centre) return {};
    const Fit in_place = fit_of(now, old, {}, tol.hit), shifted = fit_of(now, old, shift, tol.hit);
    // Old marks at 0, 25 and 50 mm and new places at 25, 50 and 75 give a shift of -25: in place
    // two hit, shifted all three, so the shift counts. If both hit every old place the smaller sum
    // decides, and a tie leaves the row in place.
    const bool both_fit = in_place.hits == old.size() && shifted.hits == old.size();
    return (both_fit ? shifted.sum < in_place.sum : shifted.hits > in_place.hits) ? shift : Vector3{};
}

struct Pair {
    double apart; // in steps of 1e-10, so that rounding does not decide between equal distances
    // The members are compared in this order, so equal distances go to the lower new index, then
    // to the lower old one.
    std::size_t now, old;
    auto operator<=>(const Pair&) const = default;
};
class Pairing {
  public:
    Pairing(Places now, Places old, const Vector3& shift)
        : m_now(now), m_old(old), m_shift(shift), m_result(old.size(), -1), m_taken(now.size()) {}

    void pair_off_within(double reach) {
        std::vector<Pair> pairs;
        for (std::size_t i = 0; i < m_now.size(); ++i) {
            const Point3 p = m_now[i] + m_shift;
            for (std::size_t k = 0; !m_taken[i] && k < m_old.size(); ++k)
                if (m_result[k] < 0 && std::abs(p.x - m_old[k].x) <= reach && distance(p, m_old[k]) <= reach)
                    pairs.push_back({std::round(distance(p, m_old[k]) * 1e10), i, k});
        }
        std::ranges::sort(pairs);
        // A place can stand in several pairs, so both sides are tested again here.
        for (const Pair& p : pairs)
            if (m_result[p.old] < 0 && !m_taken[p.now]) {
                m_result[p.old] = static_cast<int>(p.now);
                m_taken[p.now] = true;
            }
    }
    const std::vector<int>& result() const { return m_result; }

  private:
    Places m_now, m_old;
    Vector3 m_shift;
    std::vector<int> m_result;
    std::vector<char> m_taken;
};
} // namespace

MatchTolerances UsualMatchTolerances(tag_t part) {
    const double millimetre = 1 / PART_millimetres_per_unit(part);
    // In a part in inches this gives about 0.039 and 0.738.
    return {millimetre, 0.75 * 25 * millimetre};
}

std::vector<int> MapFeaturesToIndices(Places now, Places old, const MatchTolerances& tol) {
    if (now.empty() || old.empty()) return std::vector(old.size(), -1);
    Pairing pairing(now, old, shift_onto(now, old, tol));
    pairing.pair_off_within(tol.hit); // these come first anyway, and mostly leave little to be sorted
    pairing.pair_off_within(HUGE_VAL);
    return pairing.result();
}
} // namespace KYR::Weld
