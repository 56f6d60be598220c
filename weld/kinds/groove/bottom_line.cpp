/*
 * Traces the bottom of a groove between two sheets as a row of stations. Flanks wraps the sheets
 * and answers nearest-point queries, free or held to a plane across the joint; the second point of
 * a Facing is sought from the first. A Descent walks down the first flank within such a plane,
 * brackets the bottom and halves the bracket. StationAt, StationAmid and WholeStation yield a
 * station to begin with, and BottomLine steps from it both ways through StationBeside, fitting its
 * step to bends, borders and ends.
 */
#include "weld/kinds/groove/bottom_line.h"
#include "host/kernel/measure.h"
#include "host/math/grain.h"
#include "weld/base/geometry/loose.h"
#include <algorithm>

namespace KYR::Weld::Groove {
static constexpr double exact = Flanks::exact, parallel = 1e-7;

// ---- the flanks ---------------------------------------------------------------------------------------------------

// Along which both flanks are straight, as those of bars and hollow sections that lie beside each other, or nearly so.
static std::optional<Vector3> grain_of(const std::array<Side, 2>& side) {
    std::vector<Vector3> all;
    for (const Side& s : side) {
        for (const BV_ENTITY_t face : BV_BODY_ask_faces(s.sheet))
            for (const BV_ENTITY_t e : BV_FACE_ask_edges(face)) {
                const CurveEvaluator edge(e);
                for (const double share : {0.1, 0.4, 0.7, 0.95})
                    all.push_back(BVP_FACE_evaluate_normal(face, edge.at_share(share).point));
            }
        const FaceFinder sheet(s.sheet.get());
        const Box3 box = BV_TOPOL_find_box(s.sheet.get());
        for (const double x : {box.lo.x, box.hi.x}) // a ball has but one edge, which lies in a plane
            for (const double y : {box.lo.y, box.hi.y}) all.push_back(sheet.nearest({x, y, box.hi.z})->normal);
    }
    // When this comes back empty, are_straight() is false: station_at() then turns its plane at
    // each station, and BottomLine() looks out for steps in the border.
    return GrainOf(all, askew);
}

Flanks::Flanks(const std::array<Side, 2>& side)
    : m_sheet{FaceFinder(side[0].sheet.get()), FaceFinder(side[1].sheet.get())},
      m_box{BV_TOPOL_find_box(side[0].sheet.get()), BV_TOPOL_find_box(side[1].sheet.get())}, m_grain(grain_of(side)) {
    // Each edge gets a box of its own, since within_border() measures to the middle of a single
    // edge; the middle of a whole loop would lie somewhere inside it.
    for (const Side& s : side)
        for (const BV_list& loop : BV_BODY_find_laminar_edges(s.sheet))
            for (const BV_ENTITY_t edge : loop) m_border.push_back(BV_TOPOL_find_box(edge));
}

Facing Flanks::near(const Point3& p) const {
    // The second flank is asked from the hit on the first, not from p, so the two points face each
    // other even when p lies far off.
    const FaceHit a = *m_sheet[0].nearest(p), b = *m_sheet[1].nearest(a.point);
    return {{a.point, b.point}, {a.normal, b.normal}};
}
std::optional<Facing> Flanks::near(const Point3& p, const Plane& plane) const {
    const auto a = within(0, p, plane);
    const auto b = a ? within(1, a->point, plane) : std::nullopt;
    return b ? std::optional(Facing{{a->point, b->point}, {a->normal, b->normal}}) : std::nullopt;
}
std::optional<Facing> Flanks::across_opening(const Point3& p, const Plane& plane) const {
    constexpr int places = 8;
    // The search runs both ways along the first flank within the plane, in eighths of the diagonal
    // of its box. Both ways must find a wall, and the one nearer to p is taken.
    const Vector3 farthest = cross(plane.along, m_sheet[0].nearest(p)->normal) * length(m_box[0].hi - m_box[0].lo);
    std::array<std::optional<Facing>, 2> beside;
    for (const int side : {0, 1})
        for (int i = 1; i <= places && !beside[side]; ++i)
            beside[side] = near(p + farthest * (double(side ? i : -i) / places), plane);
    const auto& [a, b] = beside;
    if (!a || !b) return {}; // the flank ends there
    return distance(a->on[0], p) < distance(b->on[0], p) ? a : b;
}
// Finds a point of one flank that lies in the plane, by moving p along the joint until its nearest
// point arrives there. Say the hit is 4 mm off and p moves by 4, but the hit follows by only 2:
// follows becomes 0.5, so the next step for the remaining 2 is again 4, and that lands in the
// plane.
std::optional<FaceHit> Flanks::within(int side, Point3 p, const Plane& plane) const {
    double last = 0, step = 0,
           follows = 1; // the hit moves along by that share of what p does; on a slanting border by less
    for (int i = 0; i < 60; ++i) {
        const FaceHit hit = *m_sheet[side].nearest(p);
        const double off = dot(hit.point - plane.origin, plane.along);
        if (std::abs(off) < exact) return hit;
        // The hit stayed where it was although p moved on, so no further step would bring it
        // nearer to the plane.
        if (i > 0 && std::abs(last - off) < 1e-6 * std::abs(step)) return {}; // the flank ends there
        if (i > 0) follows = std::clamp((last - off) / step, 0.05, 1.);
        last = off, step = off / follows;
        p = p - plane.along * step;
    }
    return {};
}

Fillet::PlateSection Flanks::plate(int side, const Station& s) const {
    const Point3& root = s.bottom.on[side];
    return {m_sheet[side], root, s.along, s.above.on[side] - root};
}
std::optional<std::array<Point3, 2>> Flanks::toes(const Station& s, double depth) const {
    std::array<Point3, 2> toes;
    for (const int k : {0, 1}) {
        // The direction of a plate's section runs from bottom to above, and from points this close
        // together it would be mostly noise. It also turns away a station for which highest()
        // found no way up.
        if (distance(s.above.on[k], s.bottom.on[k]) < depth / 100) return {};
        const auto toe = plate(k, s).at_distance(depth);
        if (!toe) return {};
        toes[k] = m_sheet[k].nearest(*toe)->point;
    }
    return toes;
}
FlareSection Flanks::section(const Station& s, bool one_sided, double depth) const {
    return {{plate(0, s), plate(1, s)}, one_sided, depth};
}
bool Flanks::hold(const std::array<Point3, 2>& places, double tol) const {
    return std::ranges::all_of(std::array{0, 1}, [&](int k) { // above or below a flank that lies a little askew
        const FaceHit hit = *m_sheet[k].nearest(places[k]);
        // Only the offset along the surface counts, as the cross product drops the part along the
        // normal: a place 5 mm straight above the flank still holds, one 5 mm past its border does
        // not.
        return length(cross(places[k] - hit.point, hit.normal)) < tol;
    });
}
static double reach_of(const Box3& box, const Vector3& way) { // from its middle
    // Half of the box's extent along the way: for half sizes 2, 1, 0 and a way of 0.6, 0.8, 0 it
    // is 1.2 + 0.8 = 2.
    const Vector3 half = (box.hi - box.lo) / 2;
    return std::abs(half.x * way.x) + std::abs(half.y * way.y) + std::abs(half.z * way.z);
}
std::pair<double, double> Flanks::shared(const Plane& seen_from) const {
    std::pair all{-HUGE_VAL, HUGE_VAL};
    for (const Box3& box : m_box) {
        const double at = dot(middle(box.lo, box.hi) - seen_from.origin, seen_from.along),
                     reach = reach_of(box, seen_from.along);
        // The overlap of both extents, measured from the origin of the plane: -10 to 30 and 5 to
        // 50 give 5 to 30. If the boxes do not overlap, first exceeds second.
        all = {std::max(all.first, at - reach), std::min(all.second, at + reach)};
    }
    return all;
}

double Flanks::within_border(const Point3& from, const Vector3& along, double step) const {
    for (const Box3& edge : m_border) {
        const Vector3 size = edge.hi - edge.lo, way = edge.lo + size / 2 - from;
        const double ahead = dot(way, along);
        // An edge counts if its middle lies ahead within the step, less than its box's diagonal
        // aside, and if it has some extent along the joint. With a step of 10, a middle 6 ahead
        // and 2 aside of an edge of diagonal 5 shortens the step to 6. Edges closer than an eighth
        // are passed over, else the steps would dwindle in front of each one.
        if (ahead > step / 8 && ahead < step && length(way - along * ahead) < length(size) &&
            reach_of(edge, along) > misfit)
            step = ahead;
    }
    return step;
}

std::optional<Vector3> Flanks::way_of_joint(const Facing& f) const {
    // Where the normals are nearly parallel their product has no usable direction, so the way
    // between the flanks is tried next; this differs from the normal only at a border.
    for (const Vector3& other : {f.normal[1], f.across()}) {
        Vector3 along = cross(f.normal[0], other);
        if (VEC3_unitize(along, 1e-12) > 1e-3)
            return !m_grain ? along : dot(along, *m_grain) < 0 ? -*m_grain : *m_grain;
    }
    return {};
}

// ---- down to the bottom -------------------------------------------------------------------------------------------

namespace {
// Holds one plane for its whole life and keeps a reference to the flanks, which must outlive it.
// The start fixes which way is down and which side of the second flank is the groove; later places
// are judged by these.
class Descent {
  public:
    Descent(const Flanks& flanks, const Plane& plane, const Facing& start)
        : m_flanks(flanks), m_plane(plane), m_sense(dot(start.on[0] - start.on[1], start.normal[1]) < 0 ? -1 : 1),
          m_down(cross(plane.along, start.normal[0])) {
        if (dot(m_down, away(start)) > 0) m_down = -m_down;
    }
    // At the bottom the flanks touch or run beside each other; below it they part again, or lie within each other.
    bool is_above(const Facing& f) const {
        // Two conditions: the first flank has not passed through the second, and going down still
        // narrows the gap.
        return dot(f.on[0] - f.on[1], away(f)) > -exact && dot(down_at(f), away(f)) < -parallel;
    }
    std::optional<Facing> bottom_below(Facing above, double step) const {
        std::optional<Facing> below;
        // Strides grow by half each round until one lands below the bottom. After a miss the
        // quartered step is multiplied by 1.5 as well, leaving 0.375 of it.
        for (int i = 0; i < 60 && !below; ++i, step *= 1.5) {
            const auto next = m_flanks.near(above.on[0] + down_at(above) * step, m_plane);
            if (!next)
                step /= 4; // beyond the flank, and nearer to a part of it that lies beside the plane
            else if (!is_above(*next))
                below = next;
            else if (distance(next->on[0], above.on[0]) < step / 100) // the first flank has its border there
                return next;
            else
                above = *next;
        }
        // Halves the bracket down to a nanometre; from 5 mm that takes 23 rounds, well within the
        // 60.
        for (int i = 0; i < 60 && below && distance(above.on[0], below->on[0]) > exact; ++i) {
            const auto half = m_flanks.near(middle(above.on[0], below->on[0]), m_plane);
            if (!half) return {};
            (is_above(*half) ? above : *below) = *half;
        }
        // The upper end is returned, so the result still passes is_above() and the flanks do not
        // lie within each other there.
        return above;
    }
    // Where the joint goes on straight, the bottom lies right below that of the last station.
    std::optional<Facing> bottom_at(const Point3& guess) const {
        const auto here = m_flanks.near(guess, m_plane);
        // The guess must already lie on the first flank and in the plane. Then a place 2 nm higher
        // must be above the bottom and one 2 nm lower must not, unless the flank ends there.
        // Otherwise the caller makes the full descent.
        if (!here || distance(here->on[0], guess) > exact) return {};
        const Vector3 down = down_at(*here) * (2 * exact);
        const auto above = m_flanks.near(guess - down, m_plane), below = m_flanks.near(guess + down, m_plane);
        if (!above || !below || !is_above(*above)) return {};
        const bool is_border = distance(below->on[0], here->on[0]) < exact / 10;
        return is_border || !is_above(*below) ? here : std::nullopt;
    }
    // Up where both flanks go on, by about that much.
    Facing highest(const Facing& f, double most) const {
        // Tries the full height, then 1/4, 1/16 and 1/64 of it. If none will do, f itself is
        // returned, and above and bottom coincide.
        for (double step = most; step > most / 200; step /= 4)
            if (const auto up = m_flanks.near(f.on[0] - down_at(f) * step, m_plane);
                up && is_above(*up) && moved(f, *up) > step / 2)
                return *up;
        return f;
    }

  private:
    static double moved(const Facing& from, const Facing& to) { // both flanks
        return std::min(distance(from.on[0], to.on[0]), distance(from.on[1], to.on[1]));
    }
    Vector3 away(const Facing& f) const { return f.at_border() ? f.across() : f.normal[1] * m_sense; }
    Vector3 down_at(const Facing& f) const {
        // Taken afresh at each place, so that the descent follows a curved flank; m_down only
        // settles the sign.
        Vector3 down = cross(m_plane.along, f.normal[0]);
        VEC3_unitize(down);
        return dot(down, m_down) < 0 ? -down : down;
    }
    const Flanks& m_flanks;
    Plane m_plane;
    double m_sense; // of the second flank's normal
    Vector3 m_down;
};
} // namespace

// A bottom is guessed only beside a known one: a place high up on a flank may look like it.
static std::optional<Station> station_at(const Flanks& flanks, const Point3& above, Plane plane, double depth,
                                         const std::optional<Point3>& guess) {
    auto start = flanks.near(above, plane);
    const bool may_turn = start && !flanks.are_straight();
    // On curved flanks the given plane may be askew to the joint. It is turned square to it at the
    // start, keeping the sense of the old one so that a walk does not reverse, and the start is
    // sought again in the new plane.
    if (const auto along = may_turn ? flanks.way_of_joint(flanks.near(start->on[0])) : std::nullopt) {
        plane = {start->on[0], dot(*along, plane.along) < 0 ? -*along : *along};
        start = flanks.near(start->on[0], plane);
    }
    if (!start) return {};
    const Descent descent(flanks, plane, *start);
    if (!descent.is_above(*start)) return {};
    auto bottom = guess ? descent.bottom_at(*guess) : std::nullopt;
    if (!bottom) bottom = descent.bottom_below(*start, depth / 8);
    return bottom ? std::optional(Station{descent.highest(*bottom, depth), *bottom, plane.along}) : std::nullopt;
}
std::optional<Station> StationAt(const Flanks& flanks, const Point3& above, const Plane& plane, double depth) {
    return station_at(flanks, above, plane, depth, {});
}
std::optional<Station> StationBeside(const Flanks& flanks, const Station& known, const Vector3& by, double depth) {
    const Point3 bottom = known.bottom.on[0] + by;
    return station_at(flanks, known.above.on[0] + by, {bottom, known.along}, depth, bottom);
}

std::optional<Station> StationAmid(const Flanks& flanks, const Station& first, double depth) {
    const Plane here{first.above.on[0], first.along};
    const auto [from, to] = flanks.shared(here);
    const Plane amid{here.origin + here.along * ((from + to) / 2), here.along};
    const auto beside = flanks.across_opening(amid.origin, amid);
    return beside ? StationAt(flanks, beside->on[0], amid, depth) : std::nullopt;
}

std::optional<Station> WholeStation(const Flanks& flanks, const Plane& seen_from, double depth) {
    constexpr int places = 32;
    const auto [from, to] = flanks.shared(seen_from);
    std::optional<Station> nearest;
    for (int i = 0; i < places; ++i) {
        const Vector3 by = seen_from.along * std::lerp(from, to, (i + 0.5) / places);
        // A place farther away than the best so far cannot improve on it, so the costly descent is
        // spared.
        if (nearest && length(by) > distance(nearest->above.on[0], seen_from.origin)) continue;
        const Point3 p = seen_from.origin + by;
        const auto found = StationAt(flanks, p, {p, seen_from.along}, depth);
        if (found && !found->bottom.is_cut_short() && !found->bottom.have_parted() && flanks.toes(*found, depth))
            nearest = found;
    }
    return nearest;
}

// ---- along the joint ----------------------------------------------------------------------------------------------

// Where a plate's end is not quite square to the joint, a corner of it is missing there.
static void leave_out_missing_corner(std::deque<Station>& line, bool at_front) {
    const auto nth = [&](std::size_t i) -> const Station& { return line[at_front ? i : line.size() - 1 - i]; };
    std::size_t missing = 0;
    while (missing < line.size() && nth(missing).bottom.is_cut_short()) ++missing;
    // A run of cut stations longer than misfit is a real end of the flank and stays, as does a
    // line in which all are cut short.
    if (missing == line.size() || distance(nth(0).above.on[0], nth(missing).above.on[0]) > misfit) return;
    for (; missing > 0; --missing) at_front ? line.pop_front() : line.pop_back();
}

std::deque<Station> BottomLine(const Flanks& flanks, const Station& first, double depth) {
    std::deque<Station> line{first};
    // The first station may itself be wider than twice the depth, so its own gap, with 1% to
    // spare, is allowed as well.
    const double widest = std::max(2 * depth, 1.01 * first.bottom.apart());
    for (const double way : {1., -1.}) {
        Station last = first;
        for (double step = depth; step > 1e-7 && line.size() < 4000;) {
            const double taken = flanks.within_border(last.bottom.on[0], last.along * way, step);
            const Vector3 by = last.along * (way * taken);
            const auto next = StationBeside(flanks, last, by, depth);
            const bool goes_on =
                next && next->bottom.apart() < widest && (!next->bottom.have_parted() || last.bottom.have_parted());
            const double jump = goes_on ? distance(next->bottom.on[0], last.bottom.on[0]) : HUGE_VAL;
            // A bottom that strays from the straight forecast next to a cut station marks a step
            // in the border. It is approached until the step taken is at most depth / 8, and then
            // the jump is accepted whatever its size.
            const bool at_step = goes_on && !flanks.are_straight() &&
                                 (next->bottom.is_cut_short() || last.bottom.is_cut_short()) &&
                                 distance(next->bottom.on[0], last.bottom.on[0] + by) > depth / 50;
            // Without a next station the jump is infinite, so this branch is taken and next is not
            // dereferenced below.
            if (at_step ? taken > depth / 8 : jump > 2 * taken) {
                step = taken / 2; // at last it comes up to the end of a flank, or to a step in its border
                continue;
            }
            // More than three stations must exist, or the walk would close right beside its
            // beginning.
            if (way > 0 && line.size() > 3 && distance(next->bottom.on[0], first.bottom.on[0]) < taken) {
                line.push_back(first); // all round
                return line;
            }
            // For a depth of 10 mm, a step under 0.1 mm is halved even after success, so the rest
            // of the walk covers less than 0.2 mm and ends at the lower limit of the loop.
            // Otherwise steps grow to about the depth on a bend, and without limit where the
            // bottom lies as forecast.
            if (step < depth / 100) // the end is near; along a rounded corner it would come ever more slowly
                step /= 2;
            else if (!at_step && (step < depth / 2 || distance(next->bottom.on[0], last.bottom.on[0] + by) < 1e-7))
                step *= 2;
            if (way > 0)
                line.push_back(*next);
            else
                line.push_front(*next);
            last = *next;
        }
        // Drops the crowd of short steps before the end, but keeps the end itself and the first
        // station, from which the other way still has to start.
        std::erase_if(line, [&](const Station& s) { // a smooth line needs room between its points
            const double to_end = distance(s.bottom.on[0], last.bottom.on[0]);
            return to_end > 0 && to_end < depth / 4 && to_end < distance(first.bottom.on[0], last.bottom.on[0]);
        });
        leave_out_missing_corner(line, way < 0);
    }
    return line;
}
} // namespace KYR::Weld::Groove
