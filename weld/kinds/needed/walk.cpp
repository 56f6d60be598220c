// Walks the edges of plates that touch, and looks round a circle about each place: where it leaves one plate and enters
// the other, two faces look at each other.
#include "host/geometry/curve.h"
#include "host/kernel/measure.h"
#include "host/math/unit.h"
#include "weld/base/plates/candidates.h"
#include "weld/base/plates/inventory.h"
#include "weld/kinds/needed/touch.h"
#include <algorithm>
#include <numbers>

namespace KYR::Weld::Needed {
constexpr double whole = 0.95;     // legs: how far to look round a place
constexpr double from_root = 0.75; // of that: a face that begins farther away makes no corner there

bool IsOverFlare(const Plate& ground, const Point3& border, const Vector3& up, const Vector3& out, const Fit& fit) {
    const Point3 above = border + up * touching;
    const double deep = ground.way_to_surface(above, -up);
    if (deep < fit.play() || ground.holds(above)) return false; // it has sunk into a hollow one
    if (deep > from_root * whole * fit.leg) return true;
    const Point3 root = border - up * deep;
    const Section section(std::array{&ground}, root, cross(out, up), fit.leg);
    return std::ranges::none_of(section.crossings(fit.leg), [&](const Crossing& c) {
        const Point3 toe = section.circle(fit.leg).at(c.angle);
        const Vector3 over = root + up * fit.leg - toe;
        return dot(toe - root, out) > 0 && dot(BVP_FACE_evaluate_normal(c.side->face, toe), over) > 0.01 * length(over);
    });
}

namespace {
class Walk {
  public:
    explicit Walk(Touch& t)
        : m_plates(t.plates), m_fit(t.search.fit), m_play(m_fit.most_play()), m_contacts(t.contacts),
          m_common(FACETOPS_increase_box_3d(common_box(m_plates[0]->box, m_plates[1]->box), m_fit.leg)) {
        for (const Neighbour& n : BodiesNear(FACETOPS_increase_box_3d(m_common, m_fit.leg)))
            if (n.weld)
                m_welds.push_back({t.search.skin(n), IsGrooveWeld(n), n.weld});
            else if (!std::ranges::count(m_plates, n.shown, &Plate::tag) && IsPlate(n.shown))
                m_others.push_back(t.search.skin(n));
        walk(0);
        Spots first = std::exchange(m_found, {});
        walk(1);
        // Where edges of both lie on each other, that of the plate which ends there counts, in whatever order they are.
        const auto ends_second = [](const Spot& s) { return s.standing == 1; };
        const auto is_among = [](const Spots& others, const Spot& s, const auto& counts) {
            return std::ranges::any_of(others, [&](const Spot& o) {
                return distance(o.at, s.at) < 0.6 * (o.length + s.length) && o.side == s.side && o.kind == s.kind &&
                       counts(o);
            });
        };
        std::erase_if(m_found, [&](const Spot& s) {
            return is_among(first, s, [&](const Spot& f) { return !ends_second(s) || !ends_second(f); });
        });
        std::erase_if(first, [&](const Spot& f) { return is_among(m_found, f, ends_second); });
        m_found.insert(m_found.end(), first.begin(), first.end());
    }
    const Spots& spots() const { return m_found; }

  private:
    static constexpr double behind = 0.3, close = 0.1; // legs: how far to look beside it
    static constexpr double broken = 0.8;              // legs: so broad is an edge that a groove takes away
    static constexpr double leaning = -0.94; // by up to 20 degrees, as the foot of a plate may that was only turned

    void walk(int own) {
        for (const BV_ENTITY_t e : BV_BODY_ask_edges(m_plates[own]->solid)) {
            if (squared_gap(BV_TOPOL_find_box(e), m_common) > 0) continue;
            const CurveEvaluator edge(e);
            const Steps steps(edge.length(), m_fit.leg);
            Sides beside;
            for (const Side& s : m_plates[own]->sides)
                if (std::ranges::count(s.edges, e)) beside.push_back(&s);
            for (int i = 0; i < steps.count; ++i) {
                m_spots.clear();
                look_round(beside, e, edge, steps, i, own);
                m_found.insert(m_found.end(), m_spots.begin(), m_spots.end());
            }
        }
    }
    void look_round(const Sides& beside, BV_ENTITY_t e, const CurveEvaluator& edge, const Steps& steps, int i,
                    int own) {
        const double t = edge.parameter_at(steps.middle(i));
        const Point3 p = edge.at(t).point;
        if (squared_gap(m_common, {p, p}) > 0) return;
        const double off = m_plates[1 - own]->way_off(p, m_fit.leg);
        if (off > m_fit.leg || (off > m_fit.play() && m_plates[1 - own]->holds(p))) return; // or it has sunk in
        const Vector3 along = edge.tangent(t);
        const auto rounding = off > m_play ? rounding_below(e, p, along, own) : std::nullopt;
        const Point3 root = rounding.value_or(p);
        const bool is_apart = off > m_play && !rounding;
        const Section section(m_plates, root, along, whole * m_fit.leg);
        if (is_apart && !is_beside_slit(section, own)) return;
        std::ranges::any_of(std::array{whole, 0.6, 0.3, 0.15},
                            [&](double legs) { return sees_all_round(section, legs * m_fit.leg, off, steps.length); });
        // They touch in a point only, or the corner is the slit below the foot.
        std::erase_if(m_spots, [&](const Spot& s) {
            return part_both_ways(edge, steps.middle(i), *s.side[1 - own]) ||
                   (off > m_play && dot(s.normal[0], s.normal[1]) < (is_apart ? leaning : 0));
        });
        for (Spot& s : m_spots) s.slit = is_apart ? off : 0;
        if (off <= m_fit.play() + Joints::hair && find_contacts(beside, e, p, along, own, steps.length))
            find_seam(section, steps.length);
    }
    // Square to the edge.
    static Vector3 into(BV_ENTITY_t face, const Vector3& normal, BV_ENTITY_t edge, const Vector3& along) {
        return cross(normal, BV_EDGE_runs_round(edge, face) ? along : -along);
    }
    // Whether it is the border of a side that lies on the other plate there.
    bool find_contacts(const Sides& beside, BV_ENTITY_t edge, const Point3& p, const Vector3& along, int own,
                       double length) {
        const Plate& other = *m_plates[1 - own];
        const double play = m_fit.play() + Joints::hair;
        bool is_border = false;
        for (const Side* s : beside) {
            const Vector3 down = s->nearest(p)->normal;
            const Point3 above = p + into(s->face, down, edge, along) * 1e-4 - down * play; // they may have sunk in
            const Skin::Hit below = other.first_along(above, down);
            if (below.way > 2 * play || dot(below.normal, down) > -0.5) continue;
            is_border = true;
            if (const Side& ground = other.side(below.face); s->is_flat == ground.is_flat)
                m_contacts.Add(*s, ground, length, own == 1); // else they touch along a line
        }
        return is_border;
    }
    // Below the side that ends there, on a rounding beside a flat.
    std::optional<Point3> rounding_below(BV_ENTITY_t edge, const Point3& p, const Vector3& along, int own) const {
        const Plate& ground = *m_plates[1 - own];
        for (const BV_ENTITY_t face : BV_EDGE_ask_faces(edge)) {
            const Vector3 down = -into(face, BVP_FACE_evaluate_normal(face, p), edge, along);
            const Point3 below = p + down * std::min(m_fit.leg, ground.way_to_surface(p, down));
            for (const Side& s : ground.sides)
                if (s.leads_into_flat() && s.nearest(below, touching)) return below;
        }
        return {};
    }
    // Below a foot that leans, or beside a tube that lies nearer to the other walls of its opening.
    bool is_beside_slit(const Section& section, int own) const {
        const Circle c = section.circle(whole * m_fit.leg);
        const std::vector<Crossing> all = section.crossings(c.radius);
        return std::ranges::any_of(openings_of(all), [&](const Opening& o) {
            return dot(o.from.normal, o.to.normal) <= leaning &&
                   (o.to.plate == own ? o.to : o.from).side->nearest(c.middle, touching);
        });
    }
    // Two pipes that lie along each other meet in a line: at its ends their edges pass each other in a point.
    bool part_both_ways(const CurveEvaluator& edge, double at, const Side& ground) const {
        const double length = edge.length(), aside = 2 * m_fit.leg;
        const auto way_to_ground = [&](double to) { // 0: the face ends before
            const Point3 p = edge.at(edge.parameter_at(to)).point;
            const PointNormal on = *ground.nearest(p, 4 * m_fit.leg);
            const double way = dot(p - on.point, on.normal);
            return way > 0.98 * distance(p, on.point) ? way : 0; // above an edge between triangles it leans, too
        };
        const double here = way_to_ground(at);
        int parts = 0, ends = 0;
        for (double to : {at - aside, at + aside}) {
            if (edge.closed(touching)) to -= length * std::floor(to / length);
            if (to < 0 || to > length)
                ++ends; // where another edge may go on
            else
                parts += way_to_ground(to) > here + m_play / 4;
        }
        return parts > 0 && parts + ends == 2;
    }
    double way_to(const Skin& weld, const Point3& p) const { // infinite: it is farther than a leg
        const double off = weld.way_off(p, m_fit.leg);
        return off < touching || weld.holds(p) ? 0 : off > m_fit.leg ? HUGE_VAL : off;
    }
    struct Opening { // between the surfaces of both plates, in the sense in which the circle turns
        const Crossing &from, &to;
        double angle() const { return to.angle - from.angle + (to.angle < from.angle ? 2 * std::numbers::pi : 0); }
    };
    static std::vector<Opening> openings_of(const std::vector<Crossing>& all) {
        std::vector<Opening> openings;
        for (std::size_t i = 0; i < all.size(); ++i)
            if (const Crossing& from = all[i], &to = all[(i + 1) % all.size()];
                !from.enters && to.enters && from.plate != to.plate)
                openings.push_back({from, to});
        return openings;
    }
    bool is_in_plate(const Point3& p) const {
        return std::ranges::any_of(m_plates, [&](const Plate* plate) { return plate->holds(p); });
    }
    // Not where there is no corner, or a plate ends within the circle: a smaller one may show what is left.
    bool sees_all_round(const Section& around, double radius, double off, double length) {
        constexpr double sharpest = 15 * degrees, widest = 165 * degrees;
        const Circle circle = around.circle(radius);
        const auto& [p, along, x, y, _] = circle;
        bool is_corner = !m_spots.empty(), ends_within = false;
        const std::vector<Crossing> all = around.crossings(radius);
        for (const Opening& o : openings_of(all)) {
            const auto& [from, to] = o;
            const double angle = o.angle();
            if (angle < sharpest || angle > widest) continue;
            const double middle = from.angle + angle / 2, depth = std::cos(angle / 2);
            // Where a plate ends within the leg there is a corner all the same, but not in a slit.
            if (radius < m_fit.leg / 2 && is_in_plate(around.circle(whole * m_fit.leg).at(middle))) continue;
            // The edges beside the root may be rounded, or lie a little within the other plate.
            const bool is_off = off > m_fit.leg / 40 && off < m_fit.play();
            const std::array ways{is_off ? 0.5 : 0.25, 0.5, 0.75};
            const auto free =
                std::ranges::find_if(ways, [&](double way) { return !is_in_plate(circle.at(middle, depth * way)); });
            if (free == ways.end()) continue;
            const Point3 within = circle.at(middle, depth * *free);
            const std::array section{within, circle.at(middle, 0.5 * depth), circle.at(middle, 0.9 * depth),
                                     circle.at(from.angle + 0.05, 0.9), circle.at(to.angle - 0.05, 0.9)};
            const auto is_in_other = [&](const Point3& q) {
                return std::ranges::any_of(m_others, [&](const Skin& other) { return other.holds(q); });
            };
            if (is_in_other(within) || is_in_other(section[2])) {
                is_corner = true;
                continue;
            }
            Spot spot{.root = p,
                      .at = within,
                      .along = along,
                      .length = length,
                      .reach = radius,
                      .is_in_slit = std::ranges::any_of(section, is_in_other)};
            const double above = find_ways(spot, circle, from, to, angle), flush = dot(spot.normal[0], spot.normal[1]);
            ends_within |= above == HUGE_VAL;
            if (std::ranges::count(m_spots, spot.side, &Spot::side)) continue;
            if (!run_along(spot) || std::abs(flush) > std::cos(sharpest) || leads_away(spot, flush, above)) continue;
            // Beside a rounding the weld lies a little lower. One in a slit beside the corner is farther from the root.
            const auto lies_lower = [&](const Skin& weld) {
                const double way = way_to(weld, section[1]);
                return way < m_fit.leg / 5 && way_to(weld, p) <= way;
            };
            for (const auto& [weld, is_groove, tag] : m_welds) {
                if (lies_lower(weld) || closes(weld, within, circle.way(middle)))
                    spot.is_welded = true, spot.weld = tag;
                if (is_groove) spot.to_groove = std::min(spot.to_groove, way_to(weld, p));
            }
            spot.is_welded |= spot.to_groove < m_play; // it fills the joint
            spot.length = open_length(within, along, length);
            m_spots.push_back(spot);
            is_corner = true;
        }
        return is_corner && !ends_within;
    }
    double open_length(const Point3& p, const Vector3& along, double step) const { // up to a further plate
        double length = step;
        for (const Vector3& way : {along, -along})
            for (const Skin& other : m_others)
                if (other.holds(p + way * step)) length += other.way_to_surface(p, way) - step / 2;
        return length;
    }
    static bool run_along(const Spot& s) { // both sides, unlike one that crosses the end of the edge
        return std::ranges::all_of(s.normal, [&](const Vector3& n) { return std::abs(dot(n, s.along)) < hardly; });
    }
    // Beyond a broken edge the sides count from farther off.
    void find_seam(const Section& around, double length) {
        const auto& [root, along, x, y, _] = around.circle(0);
        double reach = m_fit.play();
        const std::size_t known = m_spots.size();
        for (const double legs : {0.15, 0.3, whole}) {
            const std::vector<Crossing> all = around.crossings(legs * m_fit.leg);
            for (const Opening& o : openings_of(all))
                if (is_broken_edge(*o.from.side, *m_plates[o.from.plate]) ||
                    is_broken_edge(*o.to.side, *m_plates[o.to.plate]))
                    reach = broken * m_fit.leg;
                else if (const auto seam = seam_in(o, {root, root, along, length, Between::seam}, reach))
                    m_spots.push_back(*seam);
            if (m_spots.size() > known) return;
        }
    }
    std::optional<Spot> seam_in(const Opening& o, Spot s, double reach) const {
        if (o.angle() < 90 * degrees) return {};
        std::array<Point3, 2> on;
        for (const Crossing* x : {&o.from, &o.to}) {
            const auto begin = x->side->nearest(s.root, reach);
            if (!begin) return {};
            on[x->plate] = begin->point;
            s.side[x->plate] = &before(*x->side, *m_plates[x->plate], s.root), s.toe[x->plate] = x->side;
            s.normal[x->plate] = begin->normal;
            s.way[x->plate] = unit(cross(s.along, begin->normal)) * (x == &o.from ? -1 : 1);
        }
        const bool are_flat = s.is_between_flats(); // else one may turn away from the edge
        if (s.side[0]->is_hollow() != s.side[1]->is_hollow() || (are_flat && !run_along(s)) || !leave_no_corner(s))
            return {};
        const Vector3 out = unit(s.normal[0] + s.normal[1]);
        s.at = s.root + out * (std::max(dot(on[0] - s.root, out), dot(on[1] - s.root, out)) + 1e-4);
        s.is_welded = std::ranges::any_of(m_welds, [&](const Weld& w) { return w.skin.is_near(s.root, m_fit.play()); });
        return s;
    }
    // Sides that turn towards each other leave one for a fillet, and only roundings may do so for a while.
    static bool leave_no_corner(const Spot& s) {
        const double flush = dot(s.normal[0], s.normal[1]);
        if (std::max(dot(s.way[0], s.normal[1]), dot(s.way[1], s.normal[0])) < 0.02) return flush >= -0.9;
        return !s.side[0]->is_flat && !s.side[1]->is_flat && flush >= 0.05;
    }
    // The band at the edge of a dome is narrower than its triangles are exact.
    static const Side& before(const Side& side, const Plate& plate, const Point3& root) {
        const auto off = [&](const Side& s) { return s.finder.nearest(root)->distance; };
        const Side* nearest = &side;
        for (const Side& s : plate.sides)
            if (!side.is_flat && !s.is_flat && s.hangs_on(side) && off(s) < off(*nearest) - touching) nearest = &s;
        return *nearest;
    }
    bool is_broken_edge(const Side& s, const Plate& plate) const { // and no corner of a tube
        return s.leads_into_flat() && s.breadth() < broken * m_fit.leg &&
               plate.metal_behind(s.middle.point, s.middle.normal) > s.breadth();
    }
    // The weld over a broken edge leaves a hollow below that.
    bool closes(const Skin& weld, const Point3& corner, const Vector3& out) const {
        const double way = weld.way_to_surface(corner, out);
        return way < 2 * m_fit.leg &&
               std::ranges::all_of(m_plates, [&](const Plate* p) { return p->way_to_surface(corner, out) > way; });
    }
    bool leads_away(const Spot& s, double flush, double above) const {
        constexpr double leans = 0.42; // by 25 degrees from square
        if (flush < -leans) return above > m_fit.leg / 30;
        if (s.standing < 0 || !s.side[1 - s.standing]->leads_into_flat())
            return above > (flush > leans ? m_play / 2 : m_fit.leg);
        const auto border = s.side[s.standing]->nearest(s.root, m_fit.leg);
        return border &&
               IsOverFlare(*m_plates[1 - s.standing], border->point, s.way[s.standing], s.normal[s.standing], m_fit);
    }
    // As through the ring between the hole of a nut and its outside, or on the inside of a mitred tube with a thin
    // wall: one face ends on the other one farther out, at an edge that is walked, too.
    bool is_before_other_edge(const Spot& s, const Point3& p, const std::array<Point3, 2>& on) const {
        return std::ranges::any_of(both, [&](int i) {
            const double way = distance(p, on[i]), near = way / 4;
            return way > close * m_fit.leg && s.side[1 - i]->nearest(on[i], near) &&
                   m_plates[i]->is_at_border(*s.side[i], on[i], near);
        });
    }
    // A flat that ends within the circle may lead into a rounding, which that crosses: the root of a weld lies on the
    // one, its toe on the other.
    const Side& side_at_root(const Circle& c, const Crossing& x, const Crossing& other, const Vector3& out) const {
        const auto side = other.side->nearest(c.middle, c.radius);
        const Point3 foot = side ? side->point : c.middle;
        const auto beyond = x.side->is_flat ? std::nullopt : x.side->nearest(foot, 2 * c.radius);
        if (beyond)
            for (const Side& f : m_plates[x.plate]->sides)
                if (f.is_flat && f.hangs_on(*x.side))
                    if (const auto flat = f.nearest(foot, distance(beyond->point, foot) - touching);
                        flat && dot(flat->normal, beyond->normal) > smooth && dot(flat->normal, out) > 0)
                        return f;
        return *x.side;
    }
    // How the faces run away from the place, and which of them goes on behind it, below the other plate.
    double find_ways(Spot& s, const Circle& c, const Crossing& from, const Crossing& to, double angle) const {
        const double middle = from.angle + angle / 2, depth = std::cos(angle / 2);
        const double near_surface = close * m_fit.leg;
        double apart = 0;
        std::array<double, 2> off{}; // behind the place, from either plate
        std::array<Point3, 2> on{};
        for (const Crossing* x : {&from, &to}) {
            const Side& side = side_at_root(c, *x, x == &from ? to : from, c.way(middle));
            const auto near = side.nearest(c.middle, from_root * c.radius);
            const PointNormal base = near.value_or(PointNormal{c.middle, x->normal});
            Vector3 way = cross(c.along, base.normal);
            if (dot(way, c.at(x->angle) - base.point) < 0) way = -way;
            VEC3_unitize(way);
            s.side[x->plate] = &side, s.toe[x->plate] = x->side;
            s.normal[x->plate] = base.normal;
            s.way[x->plate] = way;
            off[x->plate] = m_plates[x->plate]->way_off(base.point - way * (behind * m_fit.leg), near_surface);
            on[x->plate] = base.point;
            // The face begins beyond the foot of a thin wall, or beyond a ledge that stands out of the fillet.
            if (!near || dot(base.point - c.middle, c.way(middle)) > c.radius * depth + touching) return HUGE_VAL;
            if (x == &to && is_before_other_edge(s, c.middle, on)) return HUGE_VAL;
            if (!side.is_flat) apart = std::max(apart, distance(base.point, c.middle));
        }
        // One goes on there, below the other. Behind a sharp mitre the ends of both are near.
        const int below = off[1] < off[0];
        if (off[below] < near_surface && off[1 - below] - off[below] > near_surface / 50) {
            s.standing = 1 - below;
            s.root = on[below];
        }
        return apart;
    }

    Plates m_plates;
    Fit m_fit;
    double m_play;
    Contacts& m_contacts;
    Box3 m_common;
    struct Weld {
        Skin skin;
        bool is_groove;
        tag_t tag;
    };
    std::vector<Skin> m_others{};
    std::vector<Weld> m_welds{};
    Spots m_spots{}; // at the place of an edge that is looked at
    Spots m_found{};
};
} // namespace

void WalkEdges(Touch& t) {
    for (const Run& r : RunsOf(Walk(t).spots())) (r.kind == Between::seam ? t.seams : t.corners).push_back(r);
    t.contacts.TellBottoms(t.plates);
}
} // namespace KYR::Weld::Needed
