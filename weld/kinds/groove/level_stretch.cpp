/*
 * Finds the longest part of a straight joint where both flanks have room for the full depth of a
 * flared groove, and the depth that fits where they do not. LongestLevel first adds the stations
 * at which the room begins or ends, then grows a stretch from each station in turn and weighs
 * these against each other. A stretch takes its directions and its first steps from the neighbours
 * of its station, so the line has to be in order along the joint. HasToBeLevel and DeepestAlong
 * read such a line on their own.
 */
#include "weld/kinds/groove/level_stretch.h"
#include "host/math/search.h"
#include "weld/base/geometry/loose.h"
#include <algorithm>

namespace KYR::Weld::Groove {
namespace {
// Between the stations, also where a flank that slants away is just as high as the groove is deep.
void add_last_with_room(std::deque<Station>& line, const Flanks& flanks, double depth) {
    const auto has_room = [&](const Station& s) { return flanks.toes(s, depth).has_value(); };
    bool had_room = has_room(line[0]);
    for (std::size_t i = 1; i < line.size(); ++i) {
        std::array<Station, 2> side{line[i - 1], line[i]};
        // From here on had_room tells of side[1], so it serves as an index, too: if the later
        // station has room, side[1] is inside, otherwise side[0].
        if (const bool before = std::exchange(had_room, has_room(side[1])); before == had_room) continue;
        Station &inside = side[had_room], &outside = side[!had_room];
        while (std::abs(dot(outside.bottom.on[0] - inside.bottom.on[0], inside.along)) > 1e-7) {
            // Each round halves what is left between the two, as from 0.008 to 0.004 and 0.002,
            // and inside stays a station with room throughout.
            const Vector3 by = inside.along * (dot(outside.bottom.on[0] - inside.bottom.on[0], inside.along) / 2);
            const auto half = StationBeside(flanks, inside, by, depth);
            if (!half) break;
            (has_room(*half) ? inside : outside) = *half;
        }
        // The new station goes between the two. The extra step of i follows the old line[i] to its
        // new place, so that the next pair begins with it.
        line.insert(line.begin() + static_cast<std::ptrdiff_t>(i++), inside);
    }
}

// As the farthest of the stations tells that follow in line with it, two at least.
Vector3 way_of_border(const std::deque<Station>& line, std::size_t place, int k) {
    const Vector3 &along = line[place].along, &normal = line[place].bottom.normal[k];
    const auto seen = [&](std::size_t i) { return line[i].bottom.on[k] - line[place].bottom.on[k]; };
    // Holds until two stations confirm a direction: that of the joint, laid into the plane of the
    // flank by taking off its part along the normal.
    Vector3 way = along - normal * dot(along, normal);
    double farthest = 0;
    for (const int step : {1, -1})
        for (std::size_t i = place + 2 * step; i < line.size(); i += step) { // below 0 it is beyond the size, too
            // Negative for stations behind, and the division by it turns their direction forward
            // again, so that both sides compare with along.
            const double far = dot(seen(i), along);
            const Vector3 there = seen(i) / far;
            // The border bends where station i is seen askew, or where the one before it lies off
            // the straight line from place to i.
            if (length(there - along) > askew ||
                length(seen(i - step) - there * dot(seen(i - step), along)) > 10 * Flanks::exact)
                break;
            // Has to come before farthest is raised. Stations behind replace the way found ahead
            // only if they reach farther.
            if (std::abs(far) > farthest) way = there;
            farthest = std::max(farthest, std::abs(far));
        }
    return way;
}

std::optional<LevelStretch> stretch_level_with(const std::deque<Station>& line, std::size_t place, const Flanks& flanks,
                                               double depth) {
    LevelStretch found{line[place], {}, {way_of_border(line, place, 0), way_of_border(line, place, 1)}};
    // A reference into found: a bottom point that is moved below is also the one from which the
    // toes, from and to are reckoned.
    Station& s = found.within;
    if (s.bottom.at_border()) s.bottom.on[0] = flanks.first_near(s.bottom.on[1]); // also beside a slanting border
    const auto toe = flanks.toes(s, depth);
    if (!toe) return {};
    found.toe = *toe;
    const auto has_room = [&](double by, double tol) {
        return flanks.hold(found.places(s.bottom.on, by), tol) && flanks.hold(found.places(*toe, by), tol);
    };
    // Moves end to outside and returns true if both flanks hold there. Otherwise it closes in on
    // the last place that holds and returns false, which ends the caller's loop. From 0 towards
    // 0.008 with a border at 0.005 it tries 0.004, 0.006, 0.005 and so on.
    const auto go_on = [&](double& end, double outside) {
        if (has_room(outside, 2e-7)) { // the border of a flank is no more exact than that
            end = outside;
            return true;
        }
        while (std::abs(outside - end) > Flanks::exact) {
            const double half = (outside + end) / 2;
            (has_room(half, 10 * Flanks::exact) ? end : outside) = half;
        }
        return false;
    };
    const auto way_to = [&](const Station& other) { return dot(other.bottom.on[0] - s.bottom.on[0], s.along); };
    std::size_t first = place, last = place;
    while (first > 0 && go_on(found.from, way_to(line[first - 1]))) --first;
    while (last + 1 < line.size() && go_on(found.to, way_to(line[last + 1]))) ++last;
    // The line may end a little before the flanks do.
    while (first == 0 && go_on(found.from, found.from - depth)) {}
    // Only if no station on this side stopped it does the end go on, by one depth at a time until
    // a step fails; depth has to be above 0 for that.
    while (last + 1 == line.size() && go_on(found.to, found.to + depth)) {}
    return found;
}
} // namespace

bool HasToBeLevel(const std::deque<Station>& line) {
    // For unit vectors this allows a turn of some 0.000045 radians.
    const auto is_straight = [&](const Station& s) { return dot(s.along, line[0].along) > 1 - 1e-9; };
    return std::ranges::any_of(line, [](const Station& s) { return s.bottom.is_cut_short(); }) &&
           std::ranges::all_of(line, is_straight);
}

std::optional<LevelStretch> LongestLevel(const Flanks& flanks, std::deque<Station> line, double depth) {
    add_last_with_room(line, flanks, depth);
    std::optional<LevelStretch> longest, whole; // along the true bottom of the groove, which a mitre or a hole cuts off
    const auto keep_better =                    // of those as long as each other, the one where the flanks are closest
        [&](std::optional<LevelStretch>& best, const LevelStretch& s) {
            // Lengths within a hundredth of the depth count as equal: for 0.005 that is 0.00005.
            // The first stretch beats an empty best by HUGE_VAL.
            const double more = best ? s.length() - best->length() : HUGE_VAL;
            if (more > depth / 100 ||
                (more > -depth / 100 && s.within.bottom.apart() < best->within.bottom.apart() - Flanks::exact))
                best = s;
        };
    const auto is_whole = [&](const LevelStretch& s) { // the stations may lie on either wall of a hollow profile
        return !s.within.bottom.is_cut_short() && !s.within.bottom.have_parted() &&
               std::ranges::all_of(std::array{0.125, 0.25, 0.375, 0.5, 0.625, 0.75, 0.875}, [&](double share) {
                   return flanks.hold(s.places(s.within.bottom.on, std::lerp(s.from, s.to, share)), 10 * Flanks::exact);
               });
    };
    for (std::size_t i = 0; i < line.size(); ++i)
        if (const auto s = stretch_level_with(line, i, flanks, depth)) {
            keep_better(longest, *s);
            if (is_whole(*s)) keep_better(whole, *s);
        }
    // With a single station there are no neighbours to step to, so both ends go on by depths
    // alone.
    if (!longest) // the line may lie on the wrong side of a flank's border
        if (const auto there = WholeStation(flanks, {line[0].above.on[0], line[0].along}, depth))
            if (const auto s = stretch_level_with({*there}, 0, flanks, depth); s && is_whole(*s)) return s;
    if (whole && longest->within.bottom.is_cut_short()) {
        const Vector3 up = longest->within.bottom.on[0] - whole->within.bottom.on[0];
        // Only across the joint, as the two stretches may have begun at stations far apart along
        // it.
        const double higher = length(up - longest->within.along * dot(up, longest->within.along));
        // A whole stretch of 0.1 that lies 0.002 off gives way only to one of 0.12 or more; if it
        // lies 0.05 off, the limit is 0.3, three times its length.
        if (longest->length() < std::min(whole->length() + 10 * higher, 3 * whole->length())) return whole;
    }
    // Less than a third of the line is too little. Whole stretches returned above are not held to
    // this.
    if (!longest || longest->length() < distance(line.front().bottom.on[0], line.back().bottom.on[0]) / 3) return {};
    return longest;
}

double DeepestAlong(const Flanks& flanks, const std::deque<Station>& line, double depth, bool one_sided) {
    std::vector<double> rooms;
    for (const double share : {0.01, 0.25, 0.5, 0.75, 0.99}) {
        const Point3 place = line.front().above.on[0] + (line.back().above.on[0] - line.front().above.on[0]) * share;
        // The nearest station stands for the place, so a short line may give the same one for
        // several shares.
        const Station& there =
            *std::ranges::min_element(line, {}, [&](const Station& s) { return distance(s.above.on[0], place); });
        const FlareSection section = flanks.section(there, one_sided, depth);
        rooms.push_back(section.holds(depth) ? depth : section.deepest(depth));
    }
    return Math::fullest_level(rooms);
}
} // namespace KYR::Weld::Groove
