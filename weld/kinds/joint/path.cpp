// Makes the path of a joint from its edges, and cuts it to its plates and its limits.
#include "weld/kinds/joint/path.h"
#include "host/geometry/make_curve.h"
#include "host/math/box_tree.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include "weld/base/geometry/curve_queries.h"
#include "weld/kinds/joint/grooved_side.h"
#include "weld/kinds/joint/plates.h"
#include <algorithm>

namespace KYR::Weld::Joints {
// Wider than the 5 * fine that IsClosed allows, so edges are still joined across a gap that is too
// wide for the path to count as closed.
static constexpr double loose = 12 * fine; // for edges whose ends do not quite meet

static OwnedList whole(const CurveEvaluator& c) { return OwnedList(c.curves(c.first(), c.last())); }
// An occurrence is evaluated through a temporary curve that Owned releases again; any other curve
// is taken piece by piece over its whole range.
Path PathOfCurve(tag_t curve) {
    if (OCC_is_occurrence(curve)) return Path(Owned(pxcutc(curve)).get());
    return Path(whole(CurveEvaluator(curve)), loose);
}
bool IsClosed(const Path& path) { return path.closed(5 * fine); }
// Also true of a ring with a slit, which IsClosed rejects. Three quarters of a circle of radius 1
// have ends 1.41 apart and half a length of 2.36, so they go round; a half circle, with 2 against
// 1.57, does not.
bool GoesRound(const Path& path) { return distance(path.ends().start, path.ends().end) < path.length() / 2; }
// The point need not lie on the path: the place is the length from the start to the point nearest
// to it. At the seam of a closed path both 0 and the full length are right answers.
double PlaceOf(const Path& path, const Point3& p) { return path.length(path.first(), path.closest(p).parameter); }
Station At(const Path& path, double place) {
    const double t = path.parameter_at(place);
    return {path.at(t).point, path.tangent(t)};
}
// The order of the places gives the direction. With a length of 100, 80 to 30 on a closed path
// runs over the seam and is 50 long; on an open path it is the piece from 30 to 80 turned round.
// Equal places on a closed path give the full turn, beginning there, which trimmed_to relies on.
Path Stretch(const Path& path, double from, double to) {
    const double a = path.parameter_at(from), b = path.parameter_at(to);
    OwnedList curves;
    if (a < b)
        curves.add(path.curves(a, b));
    else if (IsClosed(path)) {
        curves.add(path.curves(a, path.last()));
        curves.add(path.curves(path.first(), b));
    } else
        curves = Backwards(OwnedList(path.curves(b, a)));
    return Path(curves, loose);
}

// The curve drawn here is only a means to get the shape and is destroyed again. It has to be
// converted before its shape is read, so that each joint curve is stored as a B-curve.
static CURVE::Shape shape_of(const Path& path) {
    auto* drawn = OM::find_as<CURVE>(DIEDES_UTILS_curve_from_edges(whole(path), loose));
    if (!drawn) ERROR_raise(Fault::wrong_argument, "The path of the joint cannot be drawn as one curve");
    ARC_SPLINE_convert_to_bcurve(drawn->ask_tag());
    CURVE::Shape shape = drawn->shape();
    OM::destroy(drawn);
    return shape;
}
tag_t NewCurve(const Path& path, tag_t part) {
    // Taken before the curve is created: when the path cannot be drawn, the error leaves no empty
    // curve in the part.
    CURVE::Shape shape = shape_of(path);
    CURVE* curve = OM::create<CURVE>(part);
    curve->set_shape(std::move(shape));
    return curve->ask_tag();
}
// Keeps the tag, so that whatever refers to the curve still finds it. The tag has to be that of an
// existing curve.
void Reshape(tag_t curve, const Path& path) { OM::find_as<CURVE>(curve)->set_shape(shape_of(path)); }

// ---- from what was picked -------------------------------------------------------------------------------------------

static std::optional<Path> chain_of(Scene& scene, const Pieces& edges) { // nothing when they are not one chain
    const BV_list curves = scene.Curves(edges);
    // Only the number of chains counts here: edges that fall into two or more give no path, just
    // as no edges do.
    if (curves.empty() || DFM_sort_bv_edges(curves, fine).size() != 1) return std::nullopt;
    return Path(curves, loose);
}

// The stretches of an open path beside which the second one runs: two where both are rings with a slit, or parts of
// them.
static std::vector<std::array<double, 2>> stretches_beside(const Path& first, const Path& second) {
    // The ends of the second path, projected onto the first, cut it into at most three intervals,
    // each judged by its middle. With ends at 20 and 70 on a length of 100 the middles are 10, 45
    // and 85; if only 45 runs beside, the answer is 20 to 70.
    std::vector cuts{0., first.length()};
    for (const Point3& end : {second.ends().start, second.ends().end}) cuts.push_back(PlaceOf(first, end));
    std::ranges::sort(cuts);
    const auto runs_beside = [&](double place) { // its nearest place is no end of it
        const Station s = At(first, place);
        const Vector3 way = second.at(second.closest(s.point).parameter).point - s.point;
        // Towards an inner point of the second path the way is square to the tangent, towards an
        // end that lies further on it leans along it. Up to 60 degrees from the tangent it counts
        // as past the end; the added fine lets touching paths pass, whose way has next to no
        // length.
        return std::abs(dot(way, s.tangent)) <= length(way) / 2 + fine;
    };
    std::vector<std::array<double, 2>> stretches;
    for (std::size_t i = 0; i + 1 < cuts.size(); ++i) {
        const auto [from, to] = std::pair(cuts[i], cuts[i + 1]);
        if (to - from <= 2 * fine || !runs_beside((from + to) / 2)) continue;
        // Neighbours are joined again, also across an interval that was skipped for being too
        // short.
        if (!stretches.empty() && from - stretches.back()[1] <= 2 * fine)
            stretches.back()[1] = to;
        else
            stretches.push_back({from, to});
    }
    return stretches;
}
// Where it runs beside the second one. All of it where that is so in several stretches, each of which gets a joint.
Path Overlap(const Path& first, const Path& second) {
    // Nothing can be cut off by a closed second path. Of two closed ones the shorter is taken.
    if (IsClosed(second)) return IsClosed(first) && IsLess(second.length(), first.length()) ? second : first;
    if (!IsClosed(first)) {
        const auto stretches = stretches_beside(first, second);
        if (stretches.size() != 1 || stretches[0][1] - stretches[0][0] >= first.length() - 1e-9) return first;
        return Stretch(first, stretches[0][0], stretches[0][1]);
    }
    // The ends of the open path divide the ring into two arcs, and its middle tells which one is
    // meant. On a ring of 100 with ends at 10 and 90 and the middle at 98, it is the arc from 90
    // over the seam to 10.
    const CurveEnds ends = second.ends();
    const auto [from, to] = std::minmax({PlaceOf(first, ends.start), PlaceOf(first, ends.end)});
    if (to - from <= 2 * fine) return first;
    const double middle = PlaceOf(first, Middle(second).point);
    return middle >= from && middle <= to ? Stretch(first, from, to) : Stretch(first, to, from);
}

namespace {
// Also the least distance between two neighbouring crossings: what is closer counts as one.
constexpr double on_target = 10 * fine;

// How far a place on the path lies beside the faces: 0 on them or straight above, as the edge of a plate with a gap is.
struct Overhang {
    const Path& path;
    const FaceFinder& target;
    bool passes_by = false; // none of it is above them, as at an open corner: then only what goes on beyond them counts

    double operator()(double place) const {
        const Station s = At(path, place);
        const auto hit = target.nearest(s.point);
        // With no face near, the place is infinitely far off and so never over the target.
        if (!hit) return HUGE_VAL;
        const Vector3 rise = s.point - hit->point;
        // The cross product drops the height above the face: a point 3 above it and 2 beyond its
        // border gives 2. When the path passes by, only the part along its own direction is
        // measured, so a constant sideways distance does not count.
        return passes_by ? std::abs(dot(rise, s.tangent)) : length(cross(rise, hit->normal));
    }
    bool IsOver(double place) const { return (*this)(place) <= on_target; }
    bool IsExactlyOver(double place) const { return (*this)(place) <= 1e-8; }
};

// The edge of a plate with a gap meets no border: it passes above them. These places are found by halving.
void add_passings(std::vector<double>& places, const Overhang& beside) {
    constexpr int steps = 32;
    constexpr double exact = 1e-9;
    const double whole = beside.path.length(), step = whole / steps;
    bool was_over = beside.IsOver(0);
    for (int i = 1; i <= steps; ++i) {
        // From here on one of the two lies over the faces and the other does not, once they are
        // swapped where needed.
        double on = i * step, off = on - step;
        const bool over = beside.IsOver(on);
        const auto is_between = [&](double s) { return s >= off - on_target && s <= on + on_target; };
        // was_over is brought up to date even when the step is skipped. A step that holds a border
        // crossing already needs no second place. This has to be asked before the swap, as
        // is_between expects off to be the lower one.
        if (std::exchange(was_over, over) == over || std::ranges::any_of(places, is_between)) continue;
        if (!over) std::swap(on, off);
        // The place that was found on it may lie just beside it.
        if (const double deeper = std::clamp(2 * on - off, 0., whole); beside(deeper) < beside(on)) on = deeper;
        // Measured against the overhang at the place found, not against on_target: so the halving
        // ends where the overhang begins to grow, not where it has already reached the tolerance.
        for (const double allowed = beside(on) + 10 * exact; std::abs(on - off) > exact;) {
            const double middle = (on + off) / 2;
            (beside(middle) <= allowed ? on : off) = middle;
        }
        places.push_back(on);
    }
}
// Two curves of the path may meet beside a border, and are then found there, too.
double exactly_at_border(double place, const Overhang& beside) {
    constexpr double exact = 1e-9;
    const auto is_on = [&](double s) { return beside.IsExactlyOver(s); };
    double on = std::min(place + 2 * on_target, beside.path.length()), off = std::max(place - 2 * on_target, 0.);
    if (!is_on(on)) std::swap(on, off);
    if (!is_on(on) || is_on(off)) return place;
    while (std::abs(on - off) > exact) (is_on((on + off) / 2) ? on : off) = (on + off) / 2;
    return on;
}
// Where the path begins, crosses the borders of the faces and ends, in order.
std::vector<double> crossings(Scene& scene, const Pieces& faces, const Overhang& beside) {
    const Path& path = beside.path;
    std::vector<double> places;
    const OwnedList curves = whole(path);
    const Pieces borders = EdgesOf(faces);
    for (const BV_ENTITY_t curve : curves.get())
        for (const Piece& edge : borders) {
            if (squared_gap(BV_CURVE_find_box(curve), scene.Box(edge)) > on_target * on_target) continue;
            // Both points of a meeting are taken; those that fall together are merged at the end.
            for (const Meeting& m : Guarded([&] { return INT_curve_curve(curve, scene(edge), on_target); }))
                places.insert(places.end(), {PlaceOf(path, m.a), PlaceOf(path, m.b)});
        }
    // Comes after the borders, since it leaves out the steps in which one of them was found.
    add_passings(places, beside);
    for (double& place : places) place = exactly_at_border(place, beside);
    double first = 0, last = path.length();
    if (!IsClosed(path)) { // it may stick out by next to nothing
        first = exactly_at_border(first, beside);
        last = exactly_at_border(last, beside);
    }
    // Crossings next to an end give way to the end itself. So the list begins with the first place
    // and ends with the last, which find_on_target needs to tell whether all of the path stands.
    std::erase_if(places, [&](double s) { return s <= first + on_target || s >= last - on_target; });
    places.insert(places.end(), {first, last});
    std::ranges::sort(places);
    places.erase(std::unique(places.begin(), places.end(), [](double a, double b) { return b - a <= on_target; }),
                 places.end());
    return places;
}

// Stretches that meet at a border between two faces stay apart here, with no free length between
// them.
struct OnTarget {
    std::vector<std::array<double, 2>> stretches{}; // in order
    bool all = true;
};
OnTarget find_on_target(Scene& scene, const Pieces& faces, const Overhang& beside) {
    const std::vector<double> places = crossings(scene, faces, beside);
    OnTarget on;
    // The exact comparison holds because an end that needed no correction comes back unchanged.
    // Places 0, 30, 70 and 100 with a hole in the middle give 0 to 30 and 70 to 100, and not all.
    on.all = places.front() == 0 && places.back() == beside.path.length();
    for (std::size_t i = 0; i + 1 < places.size(); ++i)
        if (beside.IsOver((places[i] + places[i + 1]) / 2))
            on.stretches.push_back({places[i], places[i + 1]});
        else
            on.all = false;
    return on;
}
} // namespace

// The middle of the longest free gap; of gaps equally long within on_target, the highest. The
// stretches must be in order. Nothing when there are none, or when each gap is shorter than
// on_target.
std::optional<double> StartOfRing(const Path& ring, std::span<const std::array<double, 2>> standing) {
    std::optional<double> start;
    double longest = 2 * on_target, highest = 0; // where it only touches a border nothing is free
    for (std::size_t i = 0; i < standing.size(); ++i) {
        // The gap after the last stretch runs over the seam to the first one. On a ring of 100
        // with 10 to 40 and 60 to 90 standing, it reaches from 90 to 110, and its middle, 100, is
        // brought back to 0.
        const double from = standing[i][1],
                     to = i + 1 < standing.size() ? standing[i + 1][0] : standing[0][0] + ring.length(),
                     middle = std::fmod((from + to) / 2, ring.length()), free = to - from,
                     height = dot(At(ring, middle).point - Point3{}, upwards);
        if (free < longest - on_target || (start && free < longest + on_target && height < highest)) continue;
        start = middle;
        longest = free;
        highest = height;
    }
    return start;
}

// Across holes in its target it runs on: it only loses what sticks out, a closed one its longest free stretch.
static Path trimmed_to(Scene& scene, const Path& path, const Pieces& faces) {
    const BV_list placed = scene(faces);
    if (placed.empty()) return path;
    const FaceFinder target{BV_span(placed)};
    const bool closed = IsClosed(path);
    const Overhang beside{path, target};
    // What lies between does not matter for an open path, since holes are bridged anyway, so the
    // costly search for crossings is spared.
    if (!closed && beside.IsExactlyOver(0) && beside.IsExactlyOver(path.length())) return path;

    OnTarget found = find_on_target(scene, faces, beside);
    if (found.stretches.empty() && !closed) found = find_on_target(scene, faces, {path, target, true});
    const auto& [on, all] = found;
    if (on.empty() || all) return path;

    // Stretches 5 to 30 and 70 to 95 give 5 to 95: the hole between stays in the joint.
    if (!closed) return Stretch(path, on.front()[0], on.back()[1]);

    const auto start = StartOfRing(path, on);
    if (!start) return path;
    // Beginning in the free gap keeps the seam from dividing what stands. The places found before
    // belong to the old start, so they are searched anew on the turned path.
    const Path turned = Stretch(path, *start, *start);
    auto again = find_on_target(scene, faces, {turned, target}).stretches;
    if (again.empty()) return path;
    // Over the corner of a plate it sticks out twice, and next to nothing of it rests on the tip between.
    const auto length = [](const std::array<double, 2>& stretch) { return stretch[1] - stretch[0]; };
    const double longest = length(std::ranges::max(again, {}, length));
    // Here `beside` is the length of the free gap next to the stretch. A tip is shorter than half
    // of it and than a quarter of the longest stretch: with a gap of 10 and a longest of 40, one
    // of 2 is dropped and one of 6 is kept.
    const auto is_tip = [&](const auto& stretch, double beside) {
        return 4 * length(stretch) < std::min(longest, 2 * beside);
    };
    while (again.size() > 1 && is_tip(again.front(), again[1][0] - again[0][1])) again.erase(again.begin());
    while (again.size() > 1 && is_tip(again.back(), again.back()[0] - again.end()[-2][1])) again.pop_back();
    return Stretch(turned, again.front()[0], again.back()[1]);
}

// A joint that stands on faces is cut to them, any other to the run of its second edge. Without a
// single open chain there, or when the path is closed, it stays whole.
Path Standing(Scene& scene, const Picks& picks, const Path& path) {
    if (StandsOnTarget(picks.type)) return trimmed_to(scene, path, picks[target_face]);
    const auto second = IsClosed(path) ? std::nullopt : chain_of(scene, picks[secondary_edge]);
    return second && !IsClosed(*second) ? Overlap(path, *second) : path;
}
// Never answers an empty list: where nothing is found, or nothing long enough, the whole path is
// one stretch.
std::vector<std::array<double, 2>> StandingStretches(Scene& scene, const Picks& picks, const Path& path) {
    const std::vector<std::array<double, 2>> whole{{0, path.length()}};
    if (IsClosed(path)) return whole;
    std::vector<std::array<double, 2>> found;
    if (StandsOnTarget(picks.type)) {
        if (const BV_list placed = scene(picks[target_face]); !placed.empty())
            found = find_on_target(scene, picks[target_face], {path, FaceFinder{BV_span(placed)}}).stretches;
    } else if (const auto second = chain_of(scene, picks[secondary_edge]); second && !IsClosed(*second))
        found = stretches_beside(path, *second);
    if (found.empty() || (picks.type == Type::Groove && found.size() == 1)) return whole; // it was cut to that
    // The measure both for gaps to be bridged and for stretches to be dropped. With 10, the
    // stretches 0 to 6, 12 to 18 and 50 to 55 become 0 to 18 alone. Joining has to come first, or
    // the two short ones would be lost.
    const double thickness = WallBehind(picks[picks.type == Type::Groove ? primary_edge : master_edge]);
    std::vector<std::array<double, 2>> stretches;
    for (const auto& next : found)
        if (!stretches.empty() && next[0] - stretches.back()[1] <= thickness)
            stretches.back()[1] = next[1];
        else
            stretches.push_back(next);
    std::erase_if(stretches, [&](const auto& s) { return s[1] - s[0] < thickness; });
    return stretches.empty() ? whole : stretches;
}

// Edges that stand on a target must form one chain, else there is no path. Otherwise one good
// chain of the two is enough.
std::optional<Path> CreateOverlapCurve(Scene& scene, const Picks& picks) {
    if (StandsOnTarget(picks.type)) {
        const auto edges = chain_of(scene, picks[master_edge]);
        return edges ? std::optional(Standing(scene, picks, *edges)) : std::nullopt;
    }
    const auto first = chain_of(scene, picks[primary_edge]), second = chain_of(scene, picks[secondary_edge]);
    if (first && second) return Overlap(*first, *second);
    return first ? first : second;
}

// ---- limits ---------------------------------------------------------------------------------------------------------

std::array<Point3, 2> LimitPoints(const Path& path, const DIEDES_generic_limits_s& limits, tag_t part) {
    const double to_kernel = PART_ask_bv_scale_factors(part).to_kernel;
    const auto limit = [&](tag_t point, const EXP_expression* distance, bool backwards) {
        // Expressions count in the units of the part, paths in those of the kernel. A missing
        // expression is 0, the end of the path itself. A point, where given, overrides the
        // distance.
        const double along = distance ? distance->ask_value() * to_kernel : 0;
        if (!point) return At(path, backwards ? path.length() - along : along).point;
        const Point3 p = ES_ask_coordinates_of_point(point);
        const bool shown = OCC_is_occurrence(point);
        // A point of a component is brought into the work part first; both kinds are then scaled.
        return (shown ? CONTEXT_adjust_point(CONTEXT_ABSOLUTE, p, CONTEXT_WORK_PART) : p) * to_kernel;
    };
    // On an open path of 100, distances 20 and 10 give the places 20 and 90. On a closed one both
    // count forwards from the seam, so 20 and 70 give 20 and 70.
    return {limit(limits.start_point, limits.start_exp, false),
            limit(limits.end_point, limits.end_exp, !IsClosed(path))};
}
bool DoLimitsCross(const Path& path, const DIEDES_generic_limits_s& limits, tag_t part) {
    // Only two distances from the ends of an open path can overrun each other: 60 and 50 on a
    // length of 100 do, 60 and 40 just meet.
    if (limits.start_point || limits.end_point || !limits.start_exp || !limits.end_exp || IsClosed(path)) return false;
    const double left_out = limits.start_exp->ask_value() + limits.end_exp->ask_value();
    return left_out * PART_ask_bv_scale_factors(part).to_kernel > path.length() + 2 * fine;
}
Path TrimBetweenPoints(const Path& path, const Point3& start, const Point3& end) {
    const double from = PlaceOf(path, start), to = PlaceOf(path, end);
    // Compares points, not places, because the seam of a closed path may be found as 0 or as the
    // full length. Limits that coincide leave the path whole.
    if (distance(At(path, from).point, At(path, to).point) <= 2 * fine) return path;
    // An end before the start makes a closed path run over its seam and turns an open one round.
    return to - from >= path.length() - 1e-9 ? path : Stretch(path, from, to);
}
// Distances count from the ends of the path given, so it must not have been limited before: 10 off
// each end of 100 leaves 80, and a second time 60.
Path Limited(const Path& path, const DIEDES_generic_limits_s& limits, tag_t part) {
    const auto [start, end] = LimitPoints(path, limits, part);
    return TrimBetweenPoints(path, start, end);
}
} // namespace KYR::Weld::Joints
