// Rows of welds along a path.
#include "weld/base/geometry/path.h"
#include "host/system/error.h"
#include "weld/base/terms/faults.h"
#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace KYR::Weld {
namespace {
constexpr double zero = 1e-10;

// Works out the missing value from the other two; `room` is the length without what is kept free.
void derive(SkipLayout& l, const SkipInput& in, double room) {
    // Checks what is divided by below: the pitch when the number is sought, otherwise the number.
    if (in.derived == SkipInput::Number ? l.spacing + l.length < zero : l.number < 1)
        ERROR_raise(Fault::no_segments, "Invalid skip parameters: Should be greater than zero!");
    // On a closed path a gap also follows the last weld. With room 100, 3 welds and spacing 5, the
    // length is (100 - 10) / 3 = 30 on an open path and (100 - 15) / 3 = 28.33 on a closed one.
    const int gaps = in.closed ? l.number : l.number - 1;
    if (in.derived == SkipInput::Length)
        l.length = (room - gaps * l.spacing) / l.number;
    else if (in.derived == SkipInput::Spacing) {
        // A single weld on an open path has no gap; the divisor 1 keeps this defined, and a
        // negative result is let through for it.
        l.spacing = (room - l.number * l.length) / std::max(1, gaps);
        if (l.spacing < 0 && l.number > 1)
            ERROR_raise(
                Fault::path_too_short,
                ERROR_for_log("FILLWELD_compute_skip_weld_trim_locations: Spacing of welds computed less than zero."));
    } else {
        // The last weld of an open row needs no gap, hence the added spacing. Room 100, length 20
        // and spacing 10 give 110 / 30 = 3.67, so 4 welds, the last to be shortened; closed, 100 /
        // 30 gives 3. A half is rounded down.
        const double n = (in.closed ? room : room + l.spacing) / (l.spacing + l.length), whole = std::floor(n);
        l.number = static_cast<int>(in.closed || n - whole <= 0.5000000001 ? whole : std::ceil(n));
        if (l.number < 0)
            ERROR_raise(
                Fault::path_too_short,
                ERROR_for_log("FILLWELD_compute_skip_weld_trim_locations: Number of welds computed less than zero."));
    }
}

std::vector<SkipSegment> along(const SkipLayout& l, const SkipInput& in, double path) {
    std::vector<SkipSegment> row;
    for (int i = 0; i < l.number; ++i) {
        // `path - row.back().end` is where the weld before ends, measured from the start.
        const double start = i == 0 ? in.start : path - row.back().end + l.spacing;
        row.push_back({start, path - (l.length + start)});
    }
    if (row.empty()) return row;
    SkipSegment& last = row.back();
    // Shortens a last weld that runs into the free end, and drops it when no more than about the
    // tolerance is left.
    last.end = std::max(last.end, in.end);
    if (path - last.start - last.end < in.tol + zero) row.pop_back();
    return row;
}

std::vector<SkipSegment> across_closing_point(const SkipLayout& l, const SkipInput& in, double path) {
    std::vector<SkipSegment> row;
    // Set one pitch too early, so that the first weld starts `in.end` before the closing point.
    double before = path - in.end - l.spacing - l.length; // where the weld before this one starts
    for (int i = 0; i < l.number; ++i) {
        double start = before + l.length + l.spacing;
        // A start just short of the closing point would otherwise count as a weld that crosses it.
        if (std::abs(start - path) <= in.tol) start = 0;
        if (start > path) start -= path;
        const double end = path - start - l.length;
        if (end < -in.tol) {
            // On a path of 100, a weld of 25 from 90 has `end` -15 and becomes {15, 10, across}.
            // The next is counted from 15 - 25 = -10.
            row.push_back({-end, path - start, true});
            before = -end - l.length;
        } else {
            row.push_back({start, end > in.tol ? end : 0});
            before = start;
        }
    }
    return row;
}
} // namespace

SkipLayout LayOutSkipWelds(const SkipInput& given, double path) {
    SkipInput in = given;
    // With something kept free at either end, the row is laid out as on an open path.
    in.closed = in.closed && std::abs(in.start) <= zero && std::abs(in.end) <= zero;
    const double room = in.direct ? in.start + in.end : path - in.start - in.end;
    if (in.direct && std::abs(room) <= in.tol)
        ERROR_raise(Fault::ends_coincide,
                    ERROR_for_log(
                        "FILLWELD_compute_skip_weld_trim_locations: The distance arc length between the start and end "
                        "is zero."));
    if (!in.direct && room < -zero)
        ERROR_raise(Fault::path_too_short,
                    ERROR_for_log("FILLWELD_compute_skip_weld_trim_locations: Start and values too big."));
    SkipLayout l{in.spacing, in.length, in.number, {}};
    derive(l, in, room);
    l.segments = in.direct ? across_closing_point(l, in, path) : along(l, in, path);
    return l;
}

void RefuseSkipWelds(int code, double path_length, double start, double end) {
    ERROR_raise(code, fmt::format("Such segments do not fit on a path of {:g} with limits of {:g} and {:g}",
                                  path_length, start, end));
}
} // namespace KYR::Weld
