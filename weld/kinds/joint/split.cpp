// The rules by which a joint is split: evenly, at its limits, where its plates have turned, and for a skip weld.
#include "weld/kinds/joint/split.h"
#include "host/system/text.h"
#include "weld/base/exits/exits.h"
#include "weld/kinds/joint/faults.h"
#include "weld/kinds/joint/plates.h"
#include <fmt/printf.h>

namespace KYR::Weld::Joints {
// The places are lengths from the start of the path, ascending and without its end, which is added
// here. A path of 10 with places 4 and 7 gives 0-4, 4-7 and 7-10.
static Paths split_at(const Path& path, std::vector<double> places) {
    if (places.empty()) return {path};
    places.push_back(path.length());
    Paths pieces;
    double from = 0;
    for (const double to : places) pieces.push_back(Stretch(path, std::exchange(from, to), to));
    return pieces;
}
static Paths split_evenly(const Path& path, int count) {
    // Pieces no longer than fine are refused by an empty result, which Split turns into a fault. A
    // count of 1 or less gives the whole path.
    if (count > 1 && path.length() / count <= fine) return {};
    std::vector<double> places;
    for (int k = 1; k < count; ++k) places.push_back(path.length() * k / count);
    return split_at(path, places);
}
// The welds alone; the last one may be shorter.
static Paths skip_welds(const Path& path, double weld, double spacing) {
    const double length = path.length(), pitch = weld + spacing;
    if (std::min(weld, spacing) < 0) return {};
    // Comes before the test for a weld of no length: if weld and spacing are both zero the path is
    // welded whole, and the loop below never runs with a pitch of zero.
    if (pitch <= fine || weld >= length - fine) return {path};
    if (weld <= fine) return {};
    // With welds of 20 and a spacing of 30, an open path of 110 gets 0-20, 50-70 and 100-110. On a
    // ring of 110 the last weld must end by 80, which leaves 0-20 and 50-70.
    const double last = path.closed(fine) ? length - spacing : length; // on a ring the first weld follows the last
    Paths welds{Stretch(path, 0, weld)};
    for (int k = 1; k * pitch < last - fine; ++k) {
        const double end = k * pitch + weld;
        // An end that passes the last place, or comes within fine of it, is set to it, so no
        // sliver is left over.
        welds.push_back(Stretch(path, k * pitch, end >= last - fine ? last : end));
    }
    return welds;
}

static Segments split_at_limits(const Path& whole, const Path& limited) {
    constexpr double at_end = 1e-8;
    // Sorted, since the limited path may run against the whole one.
    const auto [from, to] = std::minmax({PlaceOf(whole, limited.ends().start), PlaceOf(whole, limited.ends().end)});
    Segments out;
    // Before, between and after the limits: 20 and 60 on a path of 100 give 0-20, 20-60 and
    // 60-100. A piece of at most 1e-8 means that the limit is at the end of the path, and is no
    // fault. One that is longer, but not above 2 * fine, is left out and reported, while the
    // others are still returned.
    for (const auto& [a, b] : {std::pair(0., from), {from, to}, {to, whole.length()}})
        if (b - a > 2 * fine)
            out.paths.push_back(Stretch(whole, a, b));
        else if (b - a > at_end)
            out.code = Fault::split_piece_too_small;
    if (out.paths.size() < 2 && !out.code) out.code = Fault::split_gives_one_piece;
    return out;
}

static std::vector<double> band_limits(double step) { // DEGREES: 25 gives 0, 25, 50, 75, 90
    constexpr double finest = 1e-3; // nobody bevels more exactly, and a finer step would fill the memory
    // Written with a negation so that a NaN is refused too.
    if (!(step >= finest)) return {};
    std::vector<double> limits;
    // Multiplied rather than summed, so that rounding errors don't pile up. The bound is a little
    // above 90 to let a step such as 30 reach 90 itself.
    for (int k = 0; k * step < 90.1; ++k) limits.push_back(k * step);
    // A last limit within half a degree of 90 stands for it: a step of 22.4 ends at 89.6 and gets
    // no band of 0.4 degrees.
    if (std::abs(limits.back() - 90) > 0.5) limits.push_back(90);
    return limits;
}
// Needs ascending limits. Of 0, 25, 50, 75, 90 an angle of 30 is in band 2, and so is 25, as a
// limit belongs to the band above it. Angles below the first limit count as band 1. Fewer than two
// limits give one number for all angles, hence no split.
static int band_of(double angle, std::span<const double> limits) {
    if (limits.size() < 2) return static_cast<int>(limits.size());
    const auto above = std::find_if(limits.begin() + 1, limits.end(), [&](double limit) { return limit > angle; });
    return static_cast<int>(above - limits.begin());
}
static Segments split_at_angles(Scene& scene, const Picks& picks, const Path& path, const std::vector<double>& limits) {
    if (limits.empty()) return {{}, Fault::split_gives_one_piece};
    const Plates plates(scene, picks);
    const auto samples = path.sample({fine, 2.5, 0.01, 5 * fine});
    std::vector<double> places;
    std::optional<int> band;
    double smallest = 1000, largest = 0;
    for (std::size_t i = 0; i + 1 < samples.size(); ++i) {
        // The angle is taken midway between two samples and stands for the whole stretch between
        // them.
        const double t = (samples[i].parameter + samples[i + 1].parameter) / 2;
        // Rounded, since plates that stand at just the limit of a band would else flicker between two bands.
        const double angle = std::round(plates.AngleAt({path.at(t).point, path.tangent(t)}).angle * 1e6) / 1e6;
        smallest = std::min(smallest, angle);
        largest = std::max(largest, angle);
        const int now = band_of(angle, limits);
        // The cut goes to the sample where the stretch with the new band begins. The first stretch
        // has none before it to differ from, so there is no cut at the start.
        if (band && *band != now) places.push_back(path.length(path.first(), samples[i].parameter));
        band = now;
    }
    if (!places.empty()) return {split_at(path, places)};
    // With one band the path comes back whole, along with the code and the range of angles found,
    // which tells the user what limits would split it.
    return {{path}, Fault::split_gives_one_piece, fmt::sprintf(nat110("Angle range %4.1f - %4.1f"), smallest, largest)};
}

Segments Split(Scene& scene, const SplitInput& in) {
    // Turns an empty list, the sign of refusal from the rules for skip welds and even pieces, into
    // a fault.
    const auto all = [](Paths paths) {
        const int code = paths.empty() ? Fault::split_gives_one_piece : 0;
        return Segments{std::move(paths), code};
    };
    switch (in.rule.type) {
    case SplitType::None:
        return {{in.limited}};
    case SplitType::Limits:
        return split_at_limits(in.whole, in.limited);
    case SplitType::Angle:
        return split_at_angles(scene, in.picks, in.limited, band_limits(in.rule.angle));
    case SplitType::ComputedAngle:
        // Tested before ask_site is called, so that a lack of handlers gets a fault of its own.
        if (!IsExitRegistered(WeldExit::VariableBevel)) return {{}, Fault::no_bevel_handler};
        return split_at_angles(scene, in.picks, in.limited, in.ask_site());
    case SplitType::Skip:
        return all(skip_welds(in.limited, in.rule.length * in.to_kernel, in.rule.spacing * in.to_kernel));
    default:
        return all(split_evenly(in.limited, in.rule.segments));
    }
}
} // namespace KYR::Weld::Joints
