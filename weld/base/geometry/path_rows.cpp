// Rows of stations are cut where the body would run into itself.
//
// In a bend that is tighter than half the width, the profiles cross each other. It gets a row of its own, whose
// profiles end at the axis of the bend; what they lack beyond it, the rows before and behind fill.
#include "weld/base/geometry/path_rows.h"
#include <algorithm>

namespace KYR::Weld {
namespace {
// Between two others on a straight stretch, where the profile grows as evenly without it.
bool is_idle(const PlacedStation& before, const PlacedStation& s, const PlacedStation& after,
             const ProfilePlacer& placer) {
    constexpr double nothing = 1e-9;
    const Vector3 way = after.point - before.point, from_before = s.point - before.point;
    const double share = dot(from_before, way) / dot(way, way);
    if (s.mitre || length(from_before - way * share) > nothing || length(cross(s.tangent, way)) > nothing ||
        length(s.up - before.up) + length(s.up - after.up) > nothing)
        return false;
    const ProfileReach a = placer.reach(before), b = placer.reach(s), c = placer.reach(after);
    const auto evenly = [&](double ProfileReach::*x) {
        return std::abs(std::lerp(a.*x, c.*x, share) - b.*x) < nothing;
    };
    return evenly(&ProfileReach::left) && evenly(&ProfileReach::right) && evenly(&ProfileReach::low) &&
           evenly(&ProfileReach::high);
}
Stations without_idle_ones(const Stations& all, const ProfilePlacer& placer) {
    Stations kept{all.front()};
    for (std::size_t i = 1; i + 1 < all.size(); ++i)
        if (!is_idle(kept.back(), all[i], all[i + 1], placer)) kept.push_back(all[i]);
    kept.push_back(all.back());
    return kept;
}

// Where the axis of the bend cuts the x and the y axis of the profile; 0 where the profile does not reach it.
BendAxis axis_within_reach(const PlacedStation& a, const PlacedStation& b, const ProfilePlacer& placer, double room) {
    constexpr double straight = 0.01; // the turn to one side
    if (a.mitre || b.mitre) return {};
    const ProfileReach reach = placer.reach(a);
    const auto along = [&](const Vector3& way, double low, double high) {
        const double turn = dot(b.tangent - a.tangent, way), within = turn > 0 ? high : -low;
        if (std::abs(turn) < straight || within < room) return 0.;
        const double radius = distance(a.point, b.point) / std::abs(turn);
        return radius > within + room ? 0. : std::copysign(std::max(radius - room, room / 10), turn);
    };
    return {along(reach.side, reach.left, reach.right), along(a.up, reach.low, reach.high)};
}

struct Footprint { // of the body between two stations
    std::array<Point3, 4> corners;
    Vector3 up;
    double low, high;
};
std::array<Point3, 2> base_line(const PlacedStation& s, const ProfileReach& reach) {
    const auto at = [&](double x) {
        const Vector3 aside = reach.side * x;
        return s.point + (s.mitre ? aside - s.tangent * (dot(aside, *s.mitre) / dot(s.tangent, *s.mitre)) : aside);
    };
    return {at(reach.left), at(reach.right)};
}
Footprint footprint(const PlacedStation& a, const PlacedStation& b, const ProfilePlacer& placer) {
    const ProfileReach reach = placer.reach(a);
    const auto [left, right] = base_line(a, reach);
    const auto [further_left, further_right] = base_line(b, placer.reach(b));
    return {{left, right, further_right, further_left}, a.up, reach.low, reach.high};
}
bool overlap(const Footprint& a, const Footprint& b, double tol) {
    const double rise = dot(b.corners[0] - a.corners[0], a.up);
    if (std::min(a.high, b.high + rise) - std::max(a.low, b.low + rise) <= tol) return false;
    for (const auto* corners : {&a.corners, &b.corners})
        for (std::size_t i = 0; i < 4; ++i) {
            Vector3 across = cross((*corners)[(i + 1) % 4] - (*corners)[i], a.up);
            if (VEC3_unitize(across) <= tol) continue;
            const auto along = [&](const Point3& p) { return dot(p - a.corners[0], across); };
            const auto [low_a, high_a] = std::ranges::minmax(a.corners, {}, along);
            const auto [low_b, high_b] = std::ranges::minmax(b.corners, {}, along);
            if (std::min(along(high_a), along(high_b)) - std::max(along(low_a), along(low_b)) <= tol) return false;
        }
    return true;
}

Stations part_of(const Stations& row, std::size_t from, std::size_t to) {
    return {row.begin() + static_cast<std::ptrdiff_t>(from), row.begin() + static_cast<std::ptrdiff_t>(to) + 1};
}

// Cuts half-way between two places that lie on each other.
void add_apart(std::vector<Stations>& rows, const Stations& row, const ProfilePlacer& placer, bool ring, double tol) {
    std::vector<Footprint> covered;
    std::size_t from = 0;
    for (std::size_t i = 0; i + 1 < row.size(); ++i) {
        covered.push_back(footprint(row[i], row[i + 1], placer));
        for (std::size_t k = from; k + 1 < i; ++k) {
            if ((ring && k == 0 && i + 2 == row.size()) || !overlap(covered[k], covered[i], tol)) continue;
            const std::size_t between = (k + 1 + i) / 2;
            rows.push_back(part_of(row, from, between));
            k = from = between;
        }
    }
    rows.push_back(part_of(row, from, row.size() - 1));
}
} // namespace

std::vector<Stations> RowsThatKeepApart(const Stations& given, const ProfilePlacer& placer, bool ring, double tol) {
    const Stations all = without_idle_ones(given, placer);
    std::vector<BendAxis> axes; // for each way to the next station
    for (std::size_t i = 0; i + 1 < all.size(); ++i)
        axes.push_back(axis_within_reach(all[i], all[i + 1], placer, 10 * tol));
    const auto sense = [](double x) { return (x > 0) - (x < 0); };
    const auto alike = [&](const BendAxis& a, const BendAxis& b) {
        return sense(a.x) == sense(b.x) && sense(a.y) == sense(b.y);
    };
    const auto free = std::ranges::count_if(axes, [&](const BendAxis& a) { return alike(a, {}); });
    std::vector<Stations> rows;
    if (ring && !free) return rows;

    for (std::size_t from = 0, to; from < axes.size(); from = to) {
        BendAxis nearest = axes[from];
        for (to = from + 1; to < axes.size() && alike(axes[from], axes[to]); ++to)
            for (double BendAxis::*x : {&BendAxis::x, &BendAxis::y})
                if (std::abs(axes[to].*x) < std::abs(nearest.*x)) nearest.*x = axes[to].*x;
        Stations row = part_of(all, from, to);
        for (PlacedStation& s : row) s.axis = nearest;
        add_apart(rows, row, placer, ring && free == std::ssize(axes), tol);
    }
    return rows;
}
} // namespace KYR::Weld
