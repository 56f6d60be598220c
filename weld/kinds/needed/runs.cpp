// Joins short stretches that go on from each other.
#include "weld/kinds/needed/runs.h"
#include "host/math/groups.h"
#include "weld/base/feature/feature_set.h"
#include <algorithm>
#include <map>
#include <set>

namespace KYR::Weld::Needed {
// Builds runs from spots, groups them into pieces that hang together, and measures these or
// compares them with the welds beside them. A run copies its middle spot, then replaces the length
// by the sum and the reach by the median, so it needs at least one spot. Spots are kept in order
// from end to end, on which the tests at the ends of a run rely. Groups hold pointers, so the runs
// themselves must stay where they are.
Run::Run(const Spots& spots) : Spot(spots[spots.size() / 2]), places(spots) {
    length = 0;
    for (const Spot& s : spots) length += s.length;
    std::vector<double> reaches = each(spots, &Spot::reach);
    std::ranges::sort(reaches);
    reach = reaches[reaches.size() / 2];
}
double length_of(const Runs& runs) { return total(runs, &Run::length); }
// Projects each spot on the direction of the first run: two borders side by side, each 0.1 long,
// have a width of 0.1 but a length of 0.2.
double width_of(const Runs& runs) {
    double from = HUGE_VAL, to = -HUGE_VAL;
    for (const Run* r : runs)
        for (const Spot& s : r->places) {
            const double way = dot(s.at - runs[0]->at, runs[0]->along);
            from = std::min(from, way - s.length / 2), to = std::max(to, way + s.length / 2);
        }
    return to - from;
}
// Between spots of 10 mm the limit is 15 mm: neighbours 10 mm apart pass, but not those with one
// missing between them, at 20 mm.
static bool lie_beside(const Spot& a, const Spot& b) { return distance(a.at, b.at) < 0.75 * (a.length + b.length); }
static bool join(Spots& run, Spots next) { // where it goes on at one of its ends, and nothing changes
    // Only whether there is a slit counts, not how wide it is. The first spot speaks for its run,
    // as all in it are alike.
    const auto what = [](const Spot& s) {
        return std::tuple(s.side, s.standing, s.kind, s.is_welded, s.is_in_slit, s.slit > 0);
    };
    if (next.empty() || what(run[0]) != what(next[0])) return false;
    // The stretch may have been walked the other way, so it is tried as it is, then reversed;
    // either way the joined run stays in order.
    for (int turned = 0; turned < 2; ++turned, std::ranges::reverse(next)) {
        const bool is_before = lie_beside(next.back(), run.front());
        if (!is_before && !lie_beside(run.back(), next.front())) continue;
        run.insert(is_before ? run.begin() : run.end(), next.begin(), next.end());
        return true;
    }
    return false;
}
std::vector<Run> RunsOf(const Spots& spots) {
    std::vector<Spots> own;
    for (const Spot& s : spots) {
        Spots* run = nullptr;
        // The first run that takes the spot grows, and later ones are then tried against it, as
        // the spot may bridge a gap. Of spots at 1, 3 and 2 the first two start runs, and the last
        // joins both. Emptied runs stay until the loop is over, so that `run` still points to its
        // own.
        for (Spots& r : own)
            if (run ? join(*run, r) : join(r, {s})) run ? r.clear() : void(run = &r);
        if (!run) own.push_back({s});
        std::erase_if(own, &Spots::empty);
    }
    return {own.begin(), own.end()};
}
bool go_on(const Run& a, const Run& b) {
    // The end may lie beside any spot of the other run, not only its ends, hence the test in both
    // directions.
    const auto ends_at = [](const Run& end, const Run& run) {
        return std::ranges::any_of(run.places, [&](const Spot& s) {
            return lie_beside(end.places.front(), s) || lie_beside(end.places.back(), s);
        });
    };
    return ends_at(a, b) || ends_at(b, a);
}
std::vector<Runs> pieces_of(const Runs& runs) {
    return connected_groups(runs, [](const Run* a, const Run* b) { return go_on(*a, *b); });
}

// The welds that end at the piece, by their sets: those of one set in the same corner are the segments of a row, and so
// are copies, which have none.
static std::map<const FEATURE_RECORD*, std::set<tag_t>> rows_beside(const Runs& piece, const std::vector<Run>& all) {
    std::map<const FEATURE_RECORD*, std::set<tag_t>> rows;
    for (const Run& w : all) {
        // Both faces must hang on those of the weld; a weld round the corner on another face is no
        // segment of this row.
        const auto is_beside = [&](const Run* r) {
            return std::ranges::all_of(both, [&](int i) { return r->side[i]->hangs_on(*w.side[i]); }) && go_on(*r, w);
        };
        if (w.weld && std::ranges::any_of(piece, is_beside))
            rows[SetOf(*OM::find_as<FEATURE_RECORD>(w.weld))].insert(w.weld);
    }
    return rows;
}
void LeaveGaps(const std::vector<Runs>& corners, const std::vector<Run>& all, double leg) {
    // The shortest piece between two segments of a set gives its spacing, which must be known from
    // all corners before any piece is judged.
    std::map<const FEATURE_RECORD*, double> spacing; // 0: a weld by itself
    for (const Runs& corner : corners)
        for (const Runs& piece : pieces_of(corner))
            for (const auto& [row, segments] : rows_beside(piece, all))
                if (double& least = spacing[row]; segments.size() > 1)
                    least = least > 0 ? std::min(least, length_of(piece)) : length_of(piece);
    // Each segment beside a piece allows it one spacing. At a spacing of 50 mm, a piece between
    // two may be 100 mm long plus the bare end, and one beside a single segment 50 mm plus that.
    // Without a spacing nothing is a gap, or short pieces beside a lone weld would pass.
    const auto is_gap = [&](const Runs& piece) {
        double gaps = 0;
        for (const auto& [row, segments] : rows_beside(piece, all))
            gaps += spacing[row] * static_cast<double>(segments.size());
        return gaps > 0 && is_at_most(length_of(piece), gaps + most_bare(leg, Bare::at_end));
    };
    // One piece that is too long keeps the whole corner from being excused.
    for (const Runs& corner : corners)
        if (std::ranges::all_of(pieces_of(corner), is_gap))
            for (Run* r : corner) r->verdict = {{}, "it lies between the segments of a weld"};
}

// The face has not turned away up to there.
double true_length(const Runs& corner) {
    double length = length_of(corner);
    const auto add_end = [&](const Spot& s, const Vector3& on) {
        const auto way_to = [&](const Point3& p) { return dot(p - s.root, on); };
        const auto way_on = [&](int i) {
            // Asks for the face two steps further on; the nearest point is then its border, if it
            // ends before that.
            const PointNormal end = *s.side[i]->nearest(s.root + on * (2 * s.length));
            return dot(end.normal, s.normal[i]) > alike ? way_to(end.point) : 0;
        };
        // Other spots lie further on that way, so this is no end of the corner.
        if (std::ranges::any_of(corner, [&](const Run* r) {
                return std::ranges::any_of(r->places, [&](const Spot& t) { return way_to(t.root) > s.length / 4; });
            }))
            return;
        // Half a step is already counted: with steps of 10 mm, a border 8 mm from the root adds 3
        // mm, and one at 3 mm takes off 2 mm. From 12 mm on the run ended for another reason, and
        // nothing is added.
        if (const double way = std::min(way_on(0), way_on(1)); way > 0 && way < 1.2 * s.length)
            length += way - s.length / 2;
    };
    for (const Run* r : corner)
        for (const Spot* end : {&r->places.front(), &r->places.back()})
            for (const Vector3& on : {end->along, -end->along}) add_end(*end, on);
    return length;
}
} // namespace KYR::Weld::Needed
