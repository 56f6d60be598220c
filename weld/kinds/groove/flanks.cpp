// Goes down the flanks within planes across the joint, from one end of it to the other.
#include "weld/kinds/groove/flanks.h"
#include "host/geometry/faces.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/measure.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/flare_section.h"
#include <algorithm>
#include <deque>

namespace KYR::Weld::Groove {
namespace {
constexpr double exact = 1e-9, parallel = 1e-7;

struct Plane {
    Point3 origin;
    Vector3 along; // the joint
};
struct Facing { // a place on the first flank, and that of the second which is nearest to it
    std::array<Point3, 2> on;
    std::array<Vector3, 2> normal;
    // The second flank has its border there: what counts is the way from it to the first.
    bool at_border() const {
        const Vector3 between = on[0] - on[1];
        return length(between) > 1e-6 && std::abs(dot(between, normal[1])) < (1 - 1e-6) * length(between);
    }
    double apart() const { return distance(on[0], on[1]); }
    // At the bottom: one flank ends there, before they touch or run beside each other.
    bool is_cut_short() const { return apart() > 1e-8 && length(cross(normal[0], normal[1])) > 1e-4; }
    // They run beside each other, but no longer one above the other: beyond the slanting end of a plate.
    bool have_parted() const {
        return length(cross(normal[0], normal[1])) < 1e-4 && length(cross(on[0] - on[1], normal[1])) > 1e-8;
    }
    Vector3 across() const { return at_border() ? (on[0] - on[1]) / apart() : normal[1]; }
};

struct Station {
    Facing above, bottom;
    Vector3 along;
};

class Flanks {
  public:
    explicit Flanks(const std::array<Side, 2>& side)
        : m_sheet{FaceFinder(side[0].sheet.get()), FaceFinder(side[1].sheet.get())},
          m_box{BV_TOPOL_find_box(side[0].sheet.get()), BV_TOPOL_find_box(side[1].sheet.get())} {}

    Facing near(const Point3& p) const {
        const FaceHit a = *m_sheet[0].nearest(p), b = *m_sheet[1].nearest(a.point);
        return {{a.point, b.point}, {a.normal, b.normal}};
    }
    std::optional<Facing> near(const Point3& p, const Plane& plane) const { // none where a flank does not reach it
        const auto a = within(0, p, plane);
        const auto b = a ? within(1, a->point, plane) : std::nullopt;
        return b ? std::optional(Facing{{a->point, b->point}, {a->normal, b->normal}}) : std::nullopt;
    }

    Point3 first_near(const Point3& on_second) const { return m_sheet[0].nearest(on_second)->point; }
    // As far from the bottom as the groove is deep; none where a flank ends before.
    std::optional<std::array<Point3, 2>> toes(const Station& s, double depth) const {
        std::array<Point3, 2> toes;
        for (const int k : {0, 1}) {
            const Point3& root = s.bottom.on[k];
            if (distance(s.above.on[k], root) < depth / 100) return {};
            const auto toe = Fillet::PlateSection(m_sheet[k], root, s.along, s.above.on[k] - root).at_distance(depth);
            if (!toe) return {};
            toes[k] = m_sheet[k].nearest(*toe)->point;
        }
        return toes;
    }
    FlareSection section(const Station& s, bool one_sided, double depth) const {
        const auto flank = [&](int k) {
            const Point3& root = s.bottom.on[k];
            return Fillet::PlateSection(m_sheet[k], root, s.along, s.above.on[k] - root);
        };
        return {{flank(0), flank(1)}, one_sided, depth};
    }
    bool hold(const std::array<Point3, 2>& on, const Vector3& moved) const {
        return m_sheet[0].nearest(on[0] + moved)->distance < 10 * exact &&
               m_sheet[1].nearest(on[1] + moved)->distance < 10 * exact;
    }

    std::pair<double, double> shared(const Plane& seen_from) const { // along the joint, at most
        std::pair all{-HUGE_VAL, HUGE_VAL};
        for (const Box3& box : m_box) {
            const Vector3 half = (box.hi - box.lo) / 2, &along = seen_from.along;
            const double at = dot(box.lo + half - seen_from.origin, along),
                         reach = std::abs(half.x * along.x) + std::abs(half.y * along.y) + std::abs(half.z * along.z);
            all = {std::max(all.first, at - reach), std::min(all.second, at + reach)};
        }
        return all;
    }

  private:
    std::optional<FaceHit> within(int side, Point3 p, const Plane& plane) const {
        double last = 0, step = 0,
               follows = 1; // the hit moves along by that share of what p does; on a slanting border by less
        for (int i = 0; i < 60; ++i) {
            const FaceHit hit = *m_sheet[side].nearest(p);
            const double off = dot(hit.point - plane.origin, plane.along);
            if (std::abs(off) < exact) return hit;
            if (i > 0 && std::abs(last - off) < 1e-6 * std::abs(step)) return {}; // the flank ends there
            if (i > 0) follows = std::clamp((last - off) / step, 0.05, 1.);
            last = off, step = off / follows;
            p = p - plane.along * step;
        }
        return {};
    }
    std::array<FaceFinder, 2> m_sheet;
    std::array<Box3, 2> m_box;
};

// The joint runs square to both flanks. None where these are parallel, as at the bottom.
std::optional<Vector3> way_of_joint(const Facing& f) {
    for (const Vector3& other : {f.normal[1], f.across()}) {
        Vector3 along = cross(f.normal[0], other);
        if (VEC3_unitize(along, 1e-12) > 1e-3) return along;
    }
    return {};
}

// ---- where the groove is ------------------------------------------------------------------------------------------

std::optional<Facing> place_near(const Flanks& flanks, const Facing& behind, const std::array<Side, 2>& side,
                                 double depth) {
    const Point3& bottom = behind.on[0];
    const Vector3 x{depth, 0, 0}, y{0, depth, 0}, z{0, 0, depth};
    // The flanks may touch at the second pick as well, and at the border of a slanting plate only one side has air.
    const Point3 within = flanks.first_near(side[1].help);
    const std::vector<Point3> likely{bottom, bottom + z, bottom + y, bottom + x, side[1].help},
        all_round{within + z, within + y, within + x, within - z, within - y,
                  within - x, bottom - z, bottom - y, bottom - x};
    for (const double outwards : {1., -1.}) { // there is air between them; a sheet may show its back to it
        if (outwards < 0 && side[0].solid) break;
        for (const auto* points : {&likely, &all_round})
            for (const bool beside : {false, true}) // where the second flank ends there may be no groove
                for (const Point3& p : *points) {
                    const Facing f = flanks.near(p);
                    if (f.at_border() != beside || dot(f.on[1] - f.on[0], f.normal[0]) * outwards < exact) continue;
                    if (const auto along = way_of_joint(f))
                        return flanks.near(f.on[0] + *along * dot(f.on[1] - f.on[0], *along));
                }
    }
    return {};
}
std::optional<Facing> place_in_groove(const Flanks& flanks, const std::array<Side, 2>& side, double depth) {
    Facing behind = flanks.near(flanks.near(side[0].help).on[1]);
    for (const double close : {2 * depth, depth / 100}) { // to where a bar crosses, or the border of a slanting plate
        for (double before = HUGE_VAL; behind.apart() > close && behind.apart() < 0.999 * before;) {
            before = behind.apart();
            behind = flanks.near(behind.on[1]);
        }
        if (const auto place = place_near(flanks, behind, side, depth)) return place;
    }
    return {};
}

// ---- down to its bottom -------------------------------------------------------------------------------------------

class Descent {
  public:
    Descent(const Flanks& flanks, const Plane& plane, const Facing& start)
        : m_flanks(flanks), m_plane(plane), m_sense(dot(start.on[0] - start.on[1], start.normal[1]) < 0 ? -1 : 1),
          m_down(cross(plane.along, start.normal[0])) {
        if (dot(m_down, away(start)) > 0) m_down = -m_down;
    }
    // At the bottom the flanks touch or run beside each other; below it they part again, or lie within each other.
    bool is_above(const Facing& f) const {
        return dot(f.on[0] - f.on[1], away(f)) > -exact && dot(down_at(f), away(f)) < -parallel;
    }
    std::optional<Facing> bottom_below(Facing above, double step) const {
        std::optional<Facing> below;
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
        for (int i = 0; i < 60 && below && distance(above.on[0], below->on[0]) > exact; ++i) {
            const auto half = m_flanks.near(middle(above.on[0], below->on[0]), m_plane);
            if (!half) return {};
            (is_above(*half) ? above : *below) = *half;
        }
        return above;
    }
    // Where the joint goes on straight, the bottom lies right below that of the last station.
    std::optional<Facing> bottom_at(const Point3& guess) const {
        const auto here = m_flanks.near(guess, m_plane);
        if (!here || distance(here->on[0], guess) > exact) return {};
        const Vector3 down = down_at(*here) * (2 * exact);
        const auto above = m_flanks.near(guess - down, m_plane), below = m_flanks.near(guess + down, m_plane);
        if (!above || !below || !is_above(*above)) return {};
        const bool is_border = distance(below->on[0], here->on[0]) < exact / 10;
        return is_border || !is_above(*below) ? here : std::nullopt;
    }
    // As far up as both flanks go on, but no farther than `most`.
    Facing highest(Facing f, double most) const {
        const double step = most / 4;
        for (int i = 0; i < 4; ++i) {
            const auto next = m_flanks.near(f.on[0] - down_at(f) * step, m_plane);
            if (!next || !is_above(*next) || moved(f, *next) < step / 2) break;
            f = *next;
        }
        return f;
    }
    // A flank that ends there does not go on below it.
    std::optional<Facing> above_border(const Facing& bottom, double by) const {
        std::optional<Facing> best;
        double farthest = 0;
        for (const double way : {-by, by}) {
            const auto f = m_flanks.near(bottom.on[0] + down_at(bottom) * way, m_plane);
            if (f && moved(bottom, *f) > farthest) best = f, farthest = moved(bottom, *f);
        }
        return best;
    }

  private:
    static double moved(const Facing& from, const Facing& to) { // both flanks
        return std::min(distance(from.on[0], to.on[0]), distance(from.on[1], to.on[1]));
    }
    Vector3 away(const Facing& f) const { return f.at_border() ? f.across() : f.normal[1] * m_sense; }
    Vector3 down_at(const Facing& f) const {
        Vector3 down = cross(m_plane.along, f.normal[0]);
        VEC3_unitize(down);
        return dot(down, m_down) < 0 ? -down : down;
    }
    const Flanks& m_flanks;
    Plane m_plane;
    double m_sense; // of the second flank's normal
    Vector3 m_down;
};

// A bottom is guessed only beside a known one: a place high up on a flank may look like it.
std::optional<Station> station_at(const Flanks& flanks, const Point3& above, Plane plane, double depth,
                                  const std::optional<Point3>& guess = {}) {
    auto start = flanks.near(above, plane);
    if (const auto along = start ? way_of_joint(flanks.near(start->on[0])) : std::nullopt) {
        plane = {start->on[0], dot(*along, plane.along) < 0 ? -*along : *along};
        start = flanks.near(start->on[0], plane);
    }
    if (!start) return {};
    const Descent descent(flanks, plane, *start);
    if (!descent.is_above(*start)) return {};
    auto bottom = guess ? descent.bottom_at(*guess) : std::nullopt;
    if (!bottom) bottom = descent.bottom_below(*start, depth / 8);
    if (!bottom) return {};
    if (bottom->is_cut_short()) start = descent.above_border(*bottom, depth / 2);
    return start ? std::optional(Station{descent.highest(*start, depth), *bottom, plane.along}) : std::nullopt;
}
std::optional<Station> station_beside(const Flanks& flanks, const Station& known, const Vector3& by, double depth) {
    const Point3 bottom = known.bottom.on[0] + by;
    return station_at(flanks, known.above.on[0] + by, {bottom, known.along}, depth, bottom);
}

// From the first station both ways, with longer steps where the joint is straight. It ends where a flank leads away
// from the other, such as that of a bar which crosses a tube.
std::deque<Station> bottom_line(const Flanks& flanks, const Station& first, double depth) {
    std::deque<Station> line{first};
    const double widest = std::max(2 * depth, 1.01 * first.bottom.apart());
    for (const double way : {1., -1.}) {
        Station last = first;
        for (double step = depth; step > 1e-8 && line.size() < 4000;) {
            const Vector3 by = last.along * (way * step);
            const auto next = station_beside(flanks, last, by, depth);
            const bool goes_on =
                next && next->bottom.apart() < widest && (!next->bottom.have_parted() || last.bottom.have_parted());
            const double jump = goes_on ? distance(next->bottom.on[0], last.bottom.on[0]) : HUGE_VAL;
            const bool at_step = goes_on && (next->bottom.is_cut_short() || last.bottom.is_cut_short()) &&
                                 distance(next->bottom.on[0], last.bottom.on[0] + by) > depth / 50;
            if (at_step ? step > depth / 8 : jump > 2 * step) {
                step /= 2; // at last it comes up to the end of a flank, or to a step in its border
                continue;
            }
            if (way > 0 && line.size() > 3 && distance(next->bottom.on[0], first.bottom.on[0]) < step) {
                line.push_back(first); // all round
                return line;
            }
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
        std::erase_if(line, [&](const Station& s) { // a smooth line needs room between its points
            const double to_end = distance(s.bottom.on[0], last.bottom.on[0]);
            return to_end > 0 && to_end < depth / 4 && to_end < distance(first.bottom.on[0], last.bottom.on[0]);
        });
    }
    return line;
}

// ---- beside the end of a profile, or of a plate that is cut away below --------------------------------------------

// Part of a straight joint in which both flanks are as high as the groove is deep, from one level on.
struct Stretch {
    Station within;
    std::array<Point3, 2> toe;
    double from = 0, to = 0; // along the joint, seen from there
    double length() const { return to - from; }
    Point3 amid_flank(int k) const { return middle(within.bottom.on[k], toe[k]) + within.along * ((from + to) / 2); }
};

// Between the stations, also where a flank that slants away is just as high as the groove is deep.
void add_last_with_room(std::deque<Station>& line, const Flanks& flanks, double depth) {
    const auto has_room = [&](const Station& s) { return flanks.toes(s, depth).has_value(); };
    bool had_room = has_room(line[0]);
    for (std::size_t i = 1; i < line.size(); ++i) {
        std::array<Station, 2> side{line[i - 1], line[i]};
        if (const bool before = std::exchange(had_room, has_room(side[1])); before == had_room) continue;
        Station &inside = side[had_room], &outside = side[!had_room];
        while (std::abs(dot(outside.bottom.on[0] - inside.bottom.on[0], inside.along)) > 1e-7) {
            const Vector3 by = inside.along * (dot(outside.bottom.on[0] - inside.bottom.on[0], inside.along) / 2);
            const auto half = station_beside(flanks, inside, by, depth);
            if (!half) break;
            (has_room(*half) ? inside : outside) = *half;
        }
        line.insert(line.begin() + static_cast<std::ptrdiff_t>(i++), inside);
    }
}

std::optional<Stretch> stretch_level_with(const std::deque<Station>& line, std::size_t place, const Flanks& flanks,
                                          double depth) {
    Stretch found{line[place], {}};
    Station& s = found.within;
    if (s.bottom.at_border()) s.bottom.on[0] = flanks.first_near(s.bottom.on[1]); // also beside a slanting border
    const auto toe = flanks.toes(s, depth);
    if (!toe) return {};
    found.toe = *toe;
    const auto has_room = [&](double by) {
        return flanks.hold(s.bottom.on, s.along * by) && flanks.hold(*toe, s.along * by);
    };
    const auto go_on = [&](double& end, double outside) {
        if (has_room(outside)) {
            end = outside;
            return true;
        }
        while (std::abs(outside - end) > exact) {
            const double half = (outside + end) / 2;
            (has_room(half) ? end : outside) = half;
        }
        return false;
    };
    const auto way_to = [&](const Station& other) { return dot(other.bottom.on[0] - s.bottom.on[0], s.along); };
    std::size_t first = place, last = place;
    while (first > 0 && go_on(found.from, way_to(line[first - 1]))) --first;
    while (last + 1 < line.size() && go_on(found.to, way_to(line[last + 1]))) ++last;
    // The line may end a little before the flanks do.
    while (first == 0 && go_on(found.from, found.from - depth)) {}
    while (last + 1 == line.size() && go_on(found.to, found.to + depth)) {}
    return found;
}

// At the end of a slanting plate the flanks are cut short, though elsewhere along the joint they touch.
std::optional<Station> whole_station(const Flanks& flanks, const Plane& seen_from, double depth) {
    constexpr int places = 32;
    const auto [from, to] = flanks.shared(seen_from);
    std::optional<Station> nearest;
    for (int i = 0; i < places; ++i) {
        const Vector3 by = seen_from.along * std::lerp(from, to, (i + 0.5) / places);
        if (nearest && length(by) > distance(nearest->above.on[0], seen_from.origin)) continue;
        const Point3 p = seen_from.origin + by;
        const auto found = station_at(flanks, p, {p, seen_from.along}, depth);
        if (found && !found->bottom.is_cut_short() && !found->bottom.have_parted() && flanks.toes(*found, depth))
            nearest = found;
    }
    return nearest;
}

// Such as that of a plate which is thinner than the rounding beside it, and not of one that leads away from the joint.
bool has_level_border(const std::deque<Station>& line, const Station& there) {
    const auto is_level = [&](const Station& s) {
        return std::ranges::all_of(std::array{0, 1}, [&](int k) {
            const Vector3 way = s.bottom.on[k] - there.bottom.on[k];
            return length(cross(way, there.along)) < 0.1 * length(way);
        });
    };
    const auto place = std::ranges::find_if(
        line, [&](const Station& s) { return distance(s.above.on[0], there.above.on[0]) < exact; });
    return (place != line.begin() && is_level(place[-1])) || (line.end() - place > 1 && is_level(place[1]));
}

bool is_cut_short(const Station& s) { return s.bottom.is_cut_short(); }
// The border of a flank is no straight line along the joint.
bool has_to_be_level(const std::deque<Station>& line) {
    const auto is_straight = [&](const Station& s) { return dot(s.along, line[0].along) > 1 - 1e-9; };
    return std::ranges::any_of(line, is_cut_short) && std::ranges::all_of(line, is_straight);
}

// As long as both flanks have room for a groove that is level all the same; none where it is too deep for them.
std::optional<Stretch> longest_level(const Flanks& flanks, std::deque<Station> line, double depth) {
    add_last_with_room(line, flanks, depth);
    std::optional<Stretch> longest;
    const auto is_better =
        [&](const Stretch& s) { // of those as long as each other, the one where the flanks are closest
            const double more = s.length() - longest->length();
            return more > depth / 100 ||
                   (more > -depth / 100 && s.within.bottom.apart() < longest->within.bottom.apart() - exact);
        };
    const auto is_whole = [&](const Stretch& s) { // the stations may lie on either wall of a hollow profile
        return std::ranges::all_of(std::array{0.125, 0.25, 0.375, 0.5, 0.625, 0.75, 0.875}, [&](double share) {
            return flanks.hold(s.within.bottom.on, s.within.along * std::lerp(s.from, s.to, share));
        });
    };
    std::optional<Stretch> touching; // from the very bottom, which a slanting border leaves only at its end
    for (std::size_t i = 0; i < line.size(); ++i) {
        const auto s = stretch_level_with(line, i, flanks, depth);
        if (!s) continue;
        if (!longest || is_better(*s)) longest = s;
        if (!is_cut_short(line[i]) && (!touching || s->length() > touching->length()) && is_whole(*s)) touching = s;
    }
    if (touching && touching->length() > 0.8 * longest->length()) longest = touching;
    if (!longest || (longest->within.bottom.apart() > depth / 10 && !has_level_border(line, longest->within)))
        if (const auto whole = whole_station(flanks, {line[0].above.on[0], line[0].along}, depth))
            if (const auto s = stretch_level_with({*whole}, 0, flanks, depth);
                s && is_whole(*s) && (!longest || s->length() > longest->length() / 5))
                return s;
    if (!longest || longest->length() < distance(line.front().bottom.on[0], line.back().bottom.on[0]) / 3) return {};
    return longest;
}

// Beside the end of a tube that is its wall, which reaches higher in the roundings. 0: unknown.
double deepest_level(const Flanks& flanks, const std::deque<Station>& line, double depth, bool one_sided) {
    std::vector<double> rooms;
    for (const double share : {0.1, 0.3, 0.5, 0.7, 0.9}) {
        const Point3 place = line.front().above.on[0] + (line.back().above.on[0] - line.front().above.on[0]) * share;
        const Station& there =
            *std::ranges::min_element(line, {}, [&](const Station& s) { return distance(s.above.on[0], place); });
        rooms.push_back(flanks.section(there, one_sided, depth).deepest(depth));
    }
    std::ranges::sort(rooms);
    const double most = rooms[rooms.size() / 2];
    return most > depth / 100 && longest_level(flanks, line, most) ? most : 0;
}

// All along the line, with no web that goes on below it.
bool ends_at(BV_ENTITY_t flank, const CurveEvaluator& line, double tol) {
    const CurveEnds ends = line.ends();
    const bool all_round = line.closed(fine);
    double border = 0;
    for (const BV_list& loop : BV_BODY_find_laminar_edges(flank))
        for (const BV_ENTITY_t e : loop) {
            const CurveEvaluator edge(e);
            const double from = all_round ? edge.first() : edge.closest(ends.start).parameter,
                         to = all_round ? edge.last() : edge.closest(ends.end).parameter;
            if (line.closest(edge.at((from + to) / 2).point).distance < tol) border += std::abs(edge.length(from, to));
        }
    return border > line.length() - 10 * tol;
}
} // namespace

void EndFlanksAtBottom(std::array<Side, 2>& side, const GWELD_appl_data_s& groove) {
    const double to_kernel = groove.scale.to_kernel, tol = groove.distance_tol * to_kernel,
                 depth = groove.section.penetration_depth.value * to_kernel;
    const auto is_flat = [](const Side& s) {
        return std::ranges::all_of(BV_BODY_ask_faces(s.sheet), [](BV_ENTITY_t f) {
            return BV_ENTITY_ask_class(BV_FACE_ask_surf(f)) == BV_CLASS::plane;
        });
    };
    if (is_flat(side[1]) && !is_flat(side[0])) { // whichever was picked first
        std::swap(side[0], side[1]);
        EndFlanksAtBottom(side, groove);
        std::swap(side[0], side[1]);
        return;
    }
    const Flanks flanks(side);
    const auto start = place_in_groove(flanks, side, depth);
    if (!start) ERROR_raise(Fault::groove_not_flared);
    for (const int k : {0, 1}) side[k].help = start->on[k];
    const Vector3 along = *way_of_joint(*start);
    std::optional<Station> first;
    for (const double aside : {0., depth / 3, -depth / 3}) // the way down may run right along the border of a flank
        if (const Point3 p = start->on[0] + along * aside; !first) first = station_at(flanks, p, {p, along}, depth);
    if (!first) first = whole_station(flanks, {start->on[0], along}, depth);
    if (!first) return;
    const std::deque<Station> line = bottom_line(flanks, *first, depth);
    const bool is_level = has_to_be_level(line);
    const std::optional<Stretch> level = is_level ? longest_level(flanks, line, depth) : std::nullopt;
    if (is_level && !level) {
        const double deepest = deepest_level(flanks, line, depth, IsOneSided(groove.section.groove_shape));
        ERROR_raise(Fault::throat_gives_no_legs,
                    "The groove is deeper than the end of the plate or profile beside the rounding is thick; " +
                        AdviseDepth(deepest, depth, groove.scale.to_part));
    }
    const auto room = [](const Station& s) { // little beside the slanting end of a plate
        return std::min(distance(s.above.on[0], s.bottom.on[0]), distance(s.above.on[1], s.bottom.on[1]));
    };
    const Station& within = level ? level->within : *std::ranges::max_element(line, {}, room);
    for (const int k : {0, 1}) {
        const Point3 inside = level ? level->amid_flank(k) : within.above.on[k];
        std::vector<Point3> points;
        if (level) {
            const Point3& bottom = within.bottom.on[k];
            points = {bottom + within.along * level->from, bottom + within.along * level->to};
            KeepBetween(side[k].sheet, points[0], points[1], inside);
            side[k].help = inside;
        } else
            for (const Station& s : line) points.push_back(s.bottom.on[k]);
        const Owned curve(CurveThrough(points, 1e-7));
        if (!curve || ends_at(side[k].sheet, CurveEvaluator(curve.get()), tol)) continue;
        if (BV_BODY_find_laminar_edges(side[k].sheet).size() != 1) { // it wraps round the joint
            const double reach = flanks.section(within, IsOneSided(groove.section.groove_shape), depth).reach(depth);
            FILLWELD_trim_to_bounding_box(side[k].sheet, curve.get(), std::max(1.5 * depth, 1.3 * reach), inside);
        }
        KeepOneSide(side[k].sheet, curve.get(), inside, tol);
    }
}
} // namespace KYR::Weld::Groove
