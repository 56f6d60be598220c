// Where the weld begins and ends on its path.
#include "host/geometry/objects.h"
#include "weld/fillet/construction.h"
#include "weld/fillet/skip.h"
#include <algorithm>

// Works out which stretch of the path the weld covers and cuts the strands down to it.
// ask_extent() lets reference points override the typed limits, then lets the chosen segment of a
// skip weld override both, and returns the stretch as lengths along the path; within() keeps what
// falls inside it. The record holds the user's units and the path kernel units, so values are
// scaled by to_kernel on each crossing.
static constexpr double zero = 1e-10; // of the user's values

SkipLayout FILLWELD_compute_skip_weld_trim_locations(FILLWELD_appl_data_s& r, double path_length, bool closed) {
    using In = KYR::Weld::SkipInput;
    // Exactly one value is derived. Length comes first, so it is the one derived when neither
    // length nor spacing is given.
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

namespace KYR::Weld::Fillet {
namespace {
// Up to the place on the path that is nearest to the point.
double distance_along(const Path& path, const Point3& p) {
    double best = 1e300, found = 0, before = 0;
    for (const Rail& r : path.edges) {
        const CurveHit hit = r.line().closest(p);
        // On a tie the earlier rail wins. With rails of 30 and 50, a point nearest to a place 10
        // into the second gives 40.
        if (hit.distance < best) {
            best = hit.distance;
            found = before + r.line().length(r.from(), hit.parameter);
        }
        before += r.length();
    }
    return found;
}

void take_limits_from_points(const Task& task, const Path& path) {
    FILLWELD_appl_data_s& r = task.record;
    const double length = path.length();
    for (const bool at_start : {true, false}) {
        const tag_t point = at_start ? r.start_path_ref : r.end_path_ref;
        if (!point) continue;
        const double along = distance_along(path, ES_ask_coordinates_of_point(point) * task.to_kernel);
        const double kept_free = at_start ? along : length - along;
        // A point within the tolerance of its end of the path, or beyond it, leaves the typed
        // value as it is. On a path of 100, an end point at 80 sets the end to 20.
        if (kept_free > task.tol) (at_start ? r.start : r.end).value = kept_free / task.to_kernel;
    }
}
} // namespace

Extent ask_extent(const Task& task, const Path& path) {
    FILLWELD_appl_data_s& r = task.record;
    take_limits_from_points(task, path);
    const double length = path.length();
    if (r.skip_weld) {
        const SkipLayout l = FILLWELD_compute_skip_weld_trim_locations(r, length / task.to_kernel, path.closed);
        if (r.segment_index >= static_cast<int>(l.segments.size()))
            ERROR_raise(3630025, "FILLWELD__create_fillet_weld: The creation end to start is not the same after edit.");
        const SkipSegment& s = l.segments[r.segment_index];
        r.start.value = s.start;
        r.end.value = s.end;
        r.direct_toggle = s.across;
    }
    const double start = task.metres(r.start.value), end = task.metres(r.end.value);
    if (length < start + end + task.tol) ERROR_raise(3630011, "Start and end too big.");
    const bool limited = std::abs(r.start.value) > zero || std::abs(r.end.value) > zero || r.skip_weld;
    if (path.closed && !limited) return {0, length, true};
    // The weld runs over the seam. With length 100, start 20 and end 10 it goes from 90 on to 20,
    // where the other case goes from 20 to 90. The length check above keeps from greater than to
    // here, and within() recognises the seam by that.
    if (path.closed && r.direct_toggle) return {length - end, start, false};
    return {start, length - end, false};
}

std::vector<Strand> within(const Extent& extent, const Path& path, std::vector<Strand> strands) {
    if (extent.whole) return strands;
    const double length = path.length();
    std::vector<Strand> kept;
    const auto keep = [&](double from, double to) {
        for (const Strand& s : strands) {
            const double size = s.root.length();
            if (size > 0) {
                const double a = std::max(from, s.at), b = std::min(to, s.at + size);
                // Strand::part() counts in the root's parameters, which need not grow evenly with
                // length, so the length is converted first.
                const auto share = [&](double at) {
                    return (s.root.parameter_at(at - s.at) - s.root.from()) / (s.root.to() - s.root.from());
                };
                if (b - a > 1e-7) kept.push_back(s.part(share(a), share(b)));
            } else if (s.at > from - 1e-7 && s.at < to - 1e-7) // a corner; a closed path is cut through its middle
                kept.push_back(path.closed && std::abs(s.at - extent.from) < 1e-7 ? s.part(0.5, 1) : s);
        }
    };
    // The stretch before the seam comes first, so the strands stay in the order of the weld.
    if (extent.from > extent.to) {
        keep(extent.from, length);
        keep(0, extent.to);
    } else
        keep(extent.from, extent.to);
    if (kept.empty()) ERROR_raise(3630011, "Start and end too big.");
    // A corner at the far limit was left out by keep(); its first half closes the weld. The
    // remainder makes a corner at 0 match a limit at the full length.
    for (const Strand& s : strands)
        if (path.closed && s.root.is_point() && std::abs(std::remainder(s.at - extent.to, length)) < 1e-7)
            kept.push_back(s.part(0, 0.5));
    return kept;
}
} // namespace KYR::Weld::Fillet
