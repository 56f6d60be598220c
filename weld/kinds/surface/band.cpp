// A band on the panel: a side at half its width on either hand of the centre line, measured within the faces, and a
// line across each end.
#include "host/geometry/join.h"
#include "host/kernel/modify.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/geometry/owned.h"
#include "weld/kinds/surface/construction.h"
#include <algorithm>
#include <numbers>

namespace KYR::Weld::Surface {
// A side passes from face to face elsewhere than the centre line, unless that crosses the border squarely.
static Pieces divided_by_faces(Pieces side, const Panel& panel) {
    // With one face there is no fold to cross, so the sides are returned as they were offset,
    // without another projection.
    if (panel.faces.size() < 2) return side;
    Pieces whole;
    // Neighbouring pieces with the same source form a run, and the inner loop leaves to at the
    // first piece of the next one. Sources 7, 7, 9 give the runs [0, 2) and [2, 3).
    for (std::size_t from = 0, to; from < side.size(); from = to) {
        BV_list run;
        for (to = from; to < side.size() && side[to].source == side[from].source; ++to) run.push_back(side[to].curve);
        // A run of one needs no joining. It takes the same way as a run that could not be joined:
        // its pieces are moved on unchanged.
        const ScratchCurve joined(run.size() > 1 ? DIEDES_UTILS_curve_from_edges(run, panel.tolerance) : 0);
        if (joined)
            whole.push_back({Owned(pxcutc(joined)), side[from].source});
        else
            std::move(side.begin() + static_cast<std::ptrdiff_t>(from), side.begin() + static_cast<std::ptrdiff_t>(to),
                      std::back_inserter(whole));
    }
    // The panel is built anew without its direction, so the sides go along the normals even where
    // the centre line was thrown along a vector.
    return Project(whole, {panel.sheets, panel.faces, panel.tolerance});
}

// The sign of the distance chooses the hand. The source of an offset curve is an index into the
// centre pieces, so CurvesOf has to keep their order and number.
static Pieces side_of(const Pieces& centre, const Panel& panel, double distance) {
    Pieces side;
    for (const Join::OffsetCurve& c : Attempt(
             [&] { return Join::OffsetEdgesInSheet(panel.faces, CurvesOf(centre), distance, false, panel.tolerance); }))
        side.push_back({Owned(c.curve), centre[static_cast<std::size_t>(c.source)].source});
    return divided_by_faces(std::move(side), panel);
}

static std::vector<End> ends_of(const Pieces& pieces) {
    std::vector<End> ends;
    for (const Piece& p : pieces) {
        const auto [low, high] = BV_CURVE_ask_interval(p.curve);
        for (const double t : {low, high}) ends.push_back({BV_CURVE_eval_with_tangent(p.curve, t).point, p.source});
    }
    return ends;
}
// Each end also counts itself, so a count of one means that it stands alone. Where two pieces
// meet, both ends count two and drop out. A single closed curve has no free end either, which Band
// takes as a sign that nothing is to be closed.
std::vector<End> FreeEnds(const Pieces& pieces, double tolerance) {
    const std::vector<End> all = ends_of(pieces);
    std::vector<End> free;
    std::ranges::copy_if(all, std::back_inserter(free), [&](const End& e) {
        return std::ranges::count_if(all, [&](const End& o) { return distance(e.point, o.point) <= tolerance; }) == 1;
    });
    return free;
}

// From just above the panel, so that it meets neither the far side of a tube nor another layer.
static void add_end_line(const End& from, const Point3& to, const Panel& panel, Pieces& band) {
    const Point3 centre = middle(from.point, to);
    const BV_closest beneath = BVP_FACE_closest_point(panel.faces, centre).value();
    // Twice the distance brings the line clear of a face that bulges over it. With the middle 3 mm
    // below the face and a tolerance of 0.01 mm the lift is 6.1 mm, which leaves 3.1 mm above the
    // face.
    const Vector3 lift = beneath.normal * (2 * beneath.distance + 10 * panel.tolerance);
    const Owned above(BVP_BCURVE_create_line_segment(from.point + lift, to + lift));
    BV_list line = Attempt([&] {
        return BV_CURVE_project(above, BV_CURVE_ask_interval(above), panel.faces, panel.tolerance / 25,
                                -beneath.normal);
    });
    // If nothing is projected, a straight line between the unlifted points still closes the end.
    if (line.empty()) line = {CurveThrough(std::array{from.point, to})};
    for (const BV_ENTITY_t curve : line) band.push_back({Owned(curve), from.source});
}

// Round a roll the band comes back to itself, and covers that only once.
static double width_round(const Pieces& centre, const Panel& panel, double width) {
    const auto axis = CommonAxis(panel);
    if (!axis) return width;
    for (const Piece& p : centre) {
        const BV_interval whole = BV_CURVE_ask_interval(p.curve);
        // The middle of the piece stands for all of it: radius and slope are measured there alone.
        const BV_point_on at = BV_CURVE_eval_with_tangent(p.curve, whole.middle());
        const Vector3 from_axis = at.point - axis->point,
                      out = from_axis - axis->direction * dot(from_axis, axis->direction);
        const double girth = 2 * std::numbers::pi * length(out), along = std::abs(dot(at.tangent, axis->direction));
        // Going back by twice the radius leads to the opposite point of the circle. Only if the
        // panel is there, too, does it go round.
        const bool is_round = BVP_FACE_closest_point(panel.faces, at.point - out * 2)->distance <= panel.tolerance;
        // Unrolled, one turn shifts the piece by girth * sine along itself and by girth * along
        // across. It meets its own neighbour only if it is longer than the first, and then the
        // second limits the width. At radius 0.05 m a line along the axis gets at most 0.314 m,
        // less the gap of four tolerances. The min keeps rounding from making the root negative.
        if (is_round && girth * std::sqrt(1 - std::min(1., along * along)) < BV_CURVE_find_length(p.curve, whole))
            width = std::min(width, girth * along - 4 * panel.tolerance);
    }
    return width;
}

Pieces Band(const Pieces& centre, const Panel& panel, double width) {
    width = width_round(centre, panel, width);
    Pieces band = side_of(centre, panel, width / 2), other = side_of(centre, panel, -width / 2);
    if (band.empty() || other.empty()) return {};
    // The free ends are taken of each side by itself and before the merge, which empties the other
    // side.
    const std::vector<End> left = FreeEnds(band, panel.tolerance), right = FreeEnds(other, panel.tolerance);
    std::ranges::move(other, std::back_inserter(band));
    if (left.empty() || right.empty()) return band; // it comes back to itself

    const bool is_round = CommonAxis(panel).has_value();
    const auto nearest = [&](const Point3& p) { return BVP_FACE_closest_point(panel.faces, p).value(); };
    std::vector<std::array<Point3, 2>> closed;
    for (const End& end : FreeEnds(centre, panel.tolerance)) {
        const auto away = [&](const End& e) { return distance(e.point, end.point); };
        // Neither list is empty here, as the return above has seen to it; min needs at least one
        // element.
        const End a = std::ranges::min(left, {}, away), b = std::ranges::min(right, {}, away);
        // Two centre ends may choose the same pair, which is closed once. The exact comparison
        // holds because the points are copies out of the same two lists.
        if (std::ranges::count(closed, std::array{a.point, b.point}) || distance(a.point, b.point) <= panel.tolerance)
            continue;
        closed.push_back({a.point, b.point});
        // The normals tell how far round the side lies. A side 60 degrees from the centre gives
        // 0.5 and one straight line; at 120 degrees it is -0.5 and the way goes in steps.
        if (!is_round || dot(nearest(a.point).normal, nearest(end.point).normal) > 0) {
            add_end_line(a, b.point, panel, band);
            continue;
        }
        // More than half round a roll the straight way from side to side leads behind it.
        const std::array steps{a.point, nearest(middle(a.point, end.point)).point, end.point,
                               nearest(middle(end.point, b.point)).point, b.point};
        for (std::size_t i = 1; i < steps.size(); ++i) add_end_line({steps[i - 1], end.source}, steps[i], panel, band);
    }
    return band;
}
} // namespace KYR::Weld::Surface
