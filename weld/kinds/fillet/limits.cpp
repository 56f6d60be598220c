// Where the weld begins and ends on its path.
#include "host/feature/record.h"
#include "host/geometry/objects.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/fillet/faults.h"
#include "weld/kinds/fillet/skip.h"
#include <algorithm>

// Turns limits that were given as values, as points or as a row of segments into an extent of the
// path, and picks the strands of the weld that lie in it. ask_extent writes the limits it used
// back into the record. within then cuts the strands by such extents, joins them to runs without a
// break and returns the run nearest to the first seed point, with the places of the others noted.
// left_bare tells which places of an extent got no weld. Limits in the record are in the user's
// units, extents in metres.
static constexpr double zero = 1e-10; // of the user's values

SkipLayout FILLWELD_compute_skip_weld_trim_locations(FILLWELD_appl_data_s& r, double path_length, bool closed) {
    using In = KYR::Weld::SkipInput;
    // One of the three follows from the others: the length when it was not given, else the
    // spacing, and the number only when both were given. It is written back below as value and as
    // text, so that the record agrees with the layout.
    const In::Derived derived = !r.length_given ? In::Length : !r.spacing_given ? In::Spacing : In::Number;
    SkipLayout l =
        KYR::Weld::LayOutSkipWelds({r.start.value, r.end.value, r.spacing.value, r.length.value,
                                    static_cast<int>(r.number.value), derived, r.distance_tol, closed, r.direct_toggle},
                                   path_length);
    const auto [formula, value] = derived == In::Length    ? std::pair{&r.length, l.length}
                                  : derived == In::Spacing ? std::pair{&r.spacing, l.spacing}
                                                           : std::pair{&r.number, double(l.number)};
    formula->value = value;
    formula->text = EXP_format_value(value);
    return l;
}

void FILLWELD_take_limits_from_points(FILLWELD_appl_data_s& r, double length,
                                      const std::function<double(const Point3&)>& along) {
    const auto at = [&](tag_t point) { return along(ES_ask_coordinates_of_point(point)); };
    // A point before the start, or within the tolerance of it, leaves nothing free. The end counts
    // backwards: on a length of 100, an end point at 70 gives 30.
    const auto kept_free = [&](double limit) { return limit > r.distance_tol ? limit : 0; };
    r.start.value = r.start_path_ref ? kept_free(at(r.start_path_ref)) : std::max(r.start.value, 0.);
    r.end.value = r.end_path_ref ? kept_free(length - at(r.end_path_ref)) : std::max(r.end.value, 0.);
}

namespace KYR::Weld::Fillet {
// Between the two ends of a ring, which would be sewn to each other.
static double slit(const Task& task) { return 4 * task.tol; }

bool has_limits(const Task& task, const Path& path) {
    const FILLWELD_appl_data_s& r = task.record;
    return !r.skip_weld && !(path.closed && r.direct_toggle) &&
           (r.start_path_ref || r.end_path_ref || std::max(r.start.value, r.end.value) > zero);
}

Extent ask_extent(const Task& task, const Path& path, const Stretch& own) {
    FILLWELD_appl_data_s& r = task.record;
    const double length = path.length();
    const bool has_own_ends = has_limits(task, path) && own.length() < length - task.tol;
    const Stretch counted = has_own_ends ? own : Stretch{0, length};
    FILLWELD_take_limits_from_points(r, counted.length() / task.to_kernel, [&](const Point3& p) {
        // A stretch of a ring may go over the closing point: with a length of 100 and a stretch
        // from 80 to 110, a point at 5 counts as 105 and lies 25 behind the start.
        const double at = path.closest(p * task.to_kernel), round = path.closed && at < counted.from ? length : 0;
        return (at + round - counted.from) / task.to_kernel;
    });
    if (r.skip_weld) {
        const SkipLayout l = FILLWELD_compute_skip_weld_trim_locations(r, length / task.to_kernel, path.closed);
        if (r.segment_index >= static_cast<int>(l.segments.size()))
            ERROR_raise(
                Fault::no_room_for_segment,
                ERROR_for_log("FILLWELD__create_fillet_weld: The creation end to start is not the same after edit."));
        // Must come before the limits are read below: those of the segment take the place of the
        // user's, and direct_toggle now tells whether this segment goes over the closing point.
        const SkipSegment& s = l.segments[r.segment_index];
        r.start.value = s.start;
        r.end.value = s.end;
        r.direct_toggle = s.across;
    }
    const double start = task.metres(r.start.value), end = task.metres(r.end.value);
    // From the point before the closing point to the one behind it, also when the path closes somewhere else by now.
    const bool across = path.closed && r.direct_toggle;
    const double left = counted.length() - start - end;
    if (across ? std::abs(left) < task.tol || std::max(start, end) > length + task.tol : left < task.tol)
        ERROR_raise(Fault::path_too_short, "Start and end too big.");
    // Has to stand before the case of across, which for two zeros would lead from the closing
    // point to itself.
    if (path.closed && r.start.value <= zero && r.end.value <= zero && !r.skip_weld) return {0, length, true};
    if (path.closed && r.frec && start + end > 0 && start + end <= 20 * task.tol)
        FREC_log_diagnostic(*r.frec, Fault::ends_very_close);
    // A ring of 100 with start 10 and end 20 is welded from 80 over the closing point to 10. A
    // from greater than its to tells this to covered.
    if (across) return {length - end, start, false};
    if (has_own_ends) {
        const auto on_path = [&](double at) { return path.closed && at > length ? at - length : at; };
        return {on_path(own.from + start), on_path(own.to - end), false};
    }
    // On a ring, start and end together leave at least the slit free: with a start of 1 tolerance
    // and no end, the end becomes 3 tolerances.
    return {start, length - (path.closed ? std::max(end, slit(task) - start) : end), false};
}

// A limit right next to the end of a strand leaves no sliver. A closed path is cut through the middle of a corner; on
// an open one the corner goes with what follows it.
static std::vector<Strand> covered(const Extent& extent, const Path& path, const std::vector<Strand>& strands,
                                   double tol) {
    const double length = path.length();
    const auto cut_at = [&](const Strand& s, double limit) {
        // The remainder measures round the ring, so that a corner at 0 also meets a limit at the
        // full length.
        return path.closed && s.root.is_point() && std::abs(std::remainder(s.at - limit, length)) <= tol;
    };
    std::vector<Strand> kept;
    const auto keep = [&](double from, double to) {
        for (const Strand& s : strands) {
            const double size = s.root.length(), a = from - s.at, b = to - s.at;
            const auto share = [&](double along) { return s.root.share(s.root.parameter_at(along)); };
            if (size == 0) {
                // A corner right at the beginning is kept and one right at the end is not, so it
                // comes once where two stretches meet. Corners that a limit cuts through are left
                // to keep_of_corner.
                if (a <= tol && b > tol && !cut_at(s, extent.from) && !cut_at(s, extent.to)) kept.push_back(s);
            } else if (std::min(b, size) - std::max(a, 0.) > std::min(tol, size / 2))
                kept.push_back(s.part(a <= tol ? 0 : share(a), b >= size - tol ? 1 : share(b)));
        }
    };
    const auto keep_of_corner = [&](double limit, double from, double to) {
        for (const Strand& s : strands) {
            // A strand may hold only a part of the corner's turn. For one from 0.25 to 0.75, the
            // middle of the turn is its own share 0.5, and anything beyond 0.75 is clamped to 1.
            const auto share = [&](double t) {
                return std::clamp((t - s.of_turn.low) / (s.of_turn.high - s.of_turn.low), 0., 1.);
            };
            if (cut_at(s, limit) && share(to) - share(from) > 1e-3) kept.push_back(s.part(share(from), share(to)));
        }
    };
    // First the rear half of the corner at the start, then the stretch, then the front half of the
    // corner at the end: runs_within compares each strand with the one before it, so they must
    // come in the order of the path.
    keep_of_corner(extent.from, 0.5, 1);
    keep(extent.from, extent.from > extent.to ? length : extent.to);
    if (extent.from > extent.to) keep(0, extent.to);
    keep_of_corner(extent.to, 0, 0.5);
    return kept;
}

double Course::length() const {
    double sum = 0;
    for (const Strand& s : strands) sum += s.root.length();
    return sum;
}

Path Course::root() const {
    Path root;
    for (const Strand& s : strands)
        if (!s.root.is_point()) root.edges.push_back(s.root);
    return root;
}

// Without a break in any of them.
static std::vector<Course> runs_within(std::span<const Extent> extents, const Path& path,
                                       const std::vector<Strand>& strands, double tol) {
    std::vector<Course> runs;
    for (const Extent& extent : extents) {
        const std::size_t first = runs.size();
        for (const Strand& s : extent.whole ? strands : covered(extent, path, strands, tol)) {
            if (runs.size() == first || !runs.back().strands.back().goes_on_in(s)) runs.push_back({{}, false, extent});
            runs.back().strands.push_back(s);
        }
        if (!extent.whole || runs.empty() || !runs.back().strands.back().goes_on_in(runs[0].strands[0])) continue;
        runs[0].closed = runs.size() == 1;
        if (runs[0].closed) continue;
        // When the last run goes on in the first one over the closing point, the first is hung on
        // behind it: A, B and C become B and C with A.
        std::ranges::copy(runs[0].strands, std::back_inserter(runs.back().strands));
        runs.erase(runs.begin());
    }
    return runs;
}

Course within(const Task& task, std::span<const Extent> extents, const Path& path, const std::vector<Strand>& strands) {
    std::vector<Course> runs = runs_within(extents, path, strands, task.tol);
    if (runs.size() == 1 && runs[0].closed) return std::move(runs[0]);
    // A scrap counts only where there is nothing else, and a corner alone never.
    const auto is_short = [&](const Course& run) { return run.length() < task.shorter_leg(); };
    const bool are_scraps = std::ranges::all_of(runs, is_short);
    std::erase_if(runs, [&](const Course& run) { return are_scraps ? run.length() == 0 : is_short(run); });
    // Asked before the empty runs, since without strands there are no runs either, and the fault
    // would then blame the limits.
    if (strands.empty())
        ERROR_raise(Fault::plate_too_narrow,
                    ERROR_for_log("FILLWELD__construct_sheets: Could not offset intersection curves"));
    if (runs.empty()) ERROR_raise(Fault::path_too_short, "Start and end too big.");
    const auto away = [&](const Strand& s) { return distance(task.seed(0), s.root.nearest(task.seed(0))); };
    const auto picked = std::ranges::min_element(
        runs, {}, [&](const Course& run) { return away(*std::ranges::min_element(run.strands, {}, away)); });
    for (const Course& run : runs)
        if (&run != &*picked && !are_scraps) picked->others.push_back(run.root().places());
    // The weld ends with an edge of which it would get some hundredths only: no kernel meshes that piece of its face.
    std::vector<Strand>& own = picked->strands;
    const auto is_sliver = [&](const Strand& s) {
        return own.size() > 1 && s.root.length() > 0 && s.root.length() < 4 * task.tol;
    };
    while (is_sliver(own.back())) own.pop_back();
    while (is_sliver(own.front())) own.erase(own.begin());
    Strand& last = own.back();
    const double gap = distance(last.root.end(), own.front().root.start()), length = last.root.length();
    // With a gap of 1 tolerance the last strand gives up 3 of its length, which leaves about 4
    // between the ends.
    if (gap < slit(task) && length > slit(task)) // all round, but for a corner without room
        last = last.part(0, 1 - (slit(task) - gap) / length);
    return std::move(*picked);
}

std::vector<Point3> left_bare(const Task& task, const Extent& extent, const Path& path, const Stretch& welded) {
    const double end = extent.from + extent.length(path), leg = task.shorter_leg();
    double from = welded.from;
    if (path.closed && from < extent.from - task.tol) from += path.length(); // behind the closing point
    const double to = from + welded.length();
    std::vector<Point3> places;
    const auto add = [&](double begin, double size) {
        constexpr int most = 50;
        if (size <= 10 * task.tol) return;
        // A size of 25 with a leg of 10 makes 3 parts, with places in their middles at 4.2, 12.5
        // and 20.8.
        const int parts = std::clamp(static_cast<int>(std::ceil(size / leg)), 1, most);
        for (int i = 0; i < parts; ++i) places.push_back(path.at(begin + (i + 0.5) / parts * size));
    };
    if (extent.whole)
        add(to, path.length() - welded.length());
    else {
        add(extent.from, from - extent.from);
        add(to, end - to);
    }
    return places;
}
} // namespace KYR::Weld::Fillet
