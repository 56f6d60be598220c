// Cuts the triangles of a plate with circles, lines and planes, and looks up how its sides hang together.
#include "weld/kinds/needed/plate.h"
#include "host/geometry/curve.h"
#include "host/kernel/measured.h"
#include "host/kernel/topology.h"
#include "host/math/unit.h"
#include "host/part/body.h"
#include "weld/kinds/fillet/construction.h"
#include <algorithm>
#include <numbers>

namespace KYR::Weld::Needed {
Steps::Steps(double whole, double at_most, int least)
    : count(std::clamp(static_cast<int>(std::ceil(whole / at_most - 1e-6)), least, 2000)), // alike where it is turned
      length(whole / count) {}
Rectangle RectangleLike(double area, double border) {
    const double half = border / 2, rest = half * half - 4 * area;
    if (rest <= 0) return {2 * area / half, 2 * area / half}; // a round one, or a square
    return {(half + std::sqrt(rest)) / 2, (half - std::sqrt(rest)) / 2};
}
bool lie_near(const Box3& a, const Box3& b, double reach) { return squared_gap(a, b) < reach * reach; }

constexpr double hair = 1e-9; // nothing lies between what is so close

// ---- triangles ----------------------------------------------------------------------------------------------------

static BoxTree tree_of(std::span<const Facet> facets) {
    std::vector<Box3> boxes(facets.size(), empty_box);
    for (std::size_t i = 0; i < facets.size(); ++i)
        for (const Point3& p : facets[i].corner) grow(boxes[i], p);
    return BoxTree(std::move(boxes));
}
Skin::Skin(const Neighbour& n) : tag(n.shown), box(n.box) {
    int side = 0;
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(n.Solid())) {
        for (const BV_triangle& own : BV_FACE_ask_facets(face)) {
            Facet facet{own, cross(own[1] - own[0], own[2] - own[0]), side};
            if (VEC3_unitize(facet.normal, 1e-30) <= 1e-30) continue;
            for (Point3& p : facet.corner) p = Math::apply(n.place, p);
            facet.normal = Math::apply(n.place, facet.normal);
            m_facets.push_back(facet);
        }
        ++side;
    }
    m_tree = tree_of(m_facets);
}
double Skin::way_off(const Point3& p, double reach, double enough) const {
    double least = HUGE_VAL;
    m_tree.each_near(
        {p, p}, [&] { return least <= enough ? -1 : std::min(least, reach); },
        [&](int i) { least = std::min(least, distance(m_facets[static_cast<std::size_t>(i)].nearest(p), p)); });
    return least;
}
Skin::Hit Skin::first_along(const Point3& from, const Vector3& way, bool leaves) const {
    Hit first;
    m_tree.any_along(from, way, hair, [&](int i) {
        const Facet& f = m_facets[static_cast<std::size_t>(i)];
        const double slope = dot(f.normal, way),
                     at = std::abs(slope) < 1e-9 ? -1 : dot(f.corner[0] - from, f.normal) / slope;
        if (at <= 0 || at >= first.way || (leaves && slope < 0)) return false;
        const Point3 p = from + way * at;
        if (distance(f.nearest(p), p) < hair) first = {at, &f}; // no line slips through between two of them
        return false;
    });
    return first;
}
bool Skin::reaches_into(const Skin& other, double deep) const {
    bool found = false;
    BoxTree::each_near_pair(
        m_tree, other.m_tree, [&] { return found ? -1. : 0.; },
        [&](int i, int j) {
            const Facet &own = m_facets[static_cast<std::size_t>(i)],
                        &wall = other.m_facets[static_cast<std::size_t>(j)];
            for (const std::size_t k : {0, 1, 2}) {
                const Point3 &a = own.corner[k], &b = own.corner[(k + 1) % 3];
                const double before = dot(a - wall.corner[0], wall.normal),
                             behind = dot(b - wall.corner[0], wall.normal);
                if (std::min(before, behind) > -deep || std::max(before, behind) < 0) continue;
                const Point3 p = a + (b - a) * ((before + deep) / (before - behind)); // below that wall
                found |= distance(wall.nearest(p), p) < 2 * deep && other.holds(p) && !other.is_near(p, deep / 2);
            }
        });
    return found;
}
bool Skin::holds(const Point3& p) const {
    if (squared_gap(box, {p, p}) > 0) return false;
    const Vector3 way{0.48, 0.6, 0.64}; // along few sides
    const Hit first = first_along(p, way);
    return first.on && dot(first.on->normal, way) > 0;
}

// ---- sides --------------------------------------------------------------------------------------------------------

std::optional<PointNormal> Side::nearest(const Point3& p, double reach) const {
    std::optional<PointNormal> found;
    tree.each_near(
        {p, p}, [&] { return reach; },
        [&](int i) {
            const Facet& f = facets[static_cast<std::size_t>(i)];
            if (const Point3 on = f.nearest(p); distance(on, p) <= reach)
                reach = distance(on, p), found = {on, f.normal};
        });
    return found;
}
double Side::share_near(const Skin& other, double reach) const {
    double near = 0, border = 0;
    for (const BV_ENTITY_t e : edges) {
        const CurveEvaluator edge(e);
        const Steps steps(edge.length(), reach);
        border += edge.length();
        for (int i = 0; i < steps.count;) {
            const double beyond = other.way_off(edge.at(edge.parameter_at(steps.middle(i))).point) - reach;
            const int alike = std::min(1 + static_cast<int>(std::abs(beyond) / steps.length), steps.count - i);
            if (beyond <= 0) near += alike * steps.length;
            i += alike; // it comes nearer by no more than it goes on
        }
    }
    return border > 0 ? near / border : 0; // a ball has none
}
BV_mass Side::size() const {
    if (BV_ENTITY_ask_class(BV_FACE_ask_surf(face)) != BV_CLASS::bsurface) return BV_TOPOL_eval_mass_props(face);
    BV_mass rough{};
    for (const auto& [a, b, c] : each(facets, &Facet::corner)) rough.amount += length(cross(b - a, c - a)) / 2;
    rough.periphery = total(edges, BVP_EDGE_GetLength);
    return rough;
}
double Side::breadth() const {
    const BV_list along = BVP_FACE_ask_long_edges(face);
    const BV_mass all = size();
    return !hole_edges.empty() ? 2 * all.amount / all.periphery
           : along.size() == 2 ? 2 * all.amount / total(along, BVP_EDGE_GetLength) // mitred, one is shorter
                               : RectangleLike(all.amount, all.periphery).thickness;
}
bool Side::is_hollow() const {
    return !is_flat && BV_FACE_ask_once(face, [](BV_ENTITY_t f) {
        const BV_point_on middle = BVP_FACE_GetMidFaceNormal(f);
        return double(std::ranges::any_of(BV_FACE_ask_edges(f), [&](BV_ENTITY_t e) { // one may go all round
            return dot(CurveEvaluator(e).at_share(0.25).point - middle.point, middle.normal) > touching;
        }));
    });
}
bool Side::leads_into_flat() const {
    return !is_flat && BV_FACE_ask_once(face, [](BV_ENTITY_t f) {
        return double(std::ranges::any_of(BV_FACE_ask_edges(f), [](BV_ENTITY_t e) {
            return BV_EDGE_is_smooth(e, 0.01) && std::ranges::any_of(BV_EDGE_ask_faces(e), BVP_FACE_is_planar);
        }));
    });
}
bool Side::hangs_on(const Side& other) const {
    return this == &other || std::ranges::find_first_of(edges, other.edges) != edges.end();
}

// ---- the plate ----------------------------------------------------------------------------------------------------

Plate::Plate(const Neighbour& n, Joints::Scene& scene) : Skin(n), piece(Joints::PieceOf(tag)), solid(scene(piece)) {
    const tag_list tags = ES_solid_ask_faces(tag);
    const BV_list faces = BV_BODY_ask_faces(solid);
    for (std::size_t i = 0, end = 0; i < faces.size(); ++i) {
        const BV_ENTITY_t f = faces[i];
        BV_list hole_edges;
        for (const BV_ENTITY_t loop : BV_FACE_ask_loops(f))
            if (BV_LOOP_ask_type(loop) == BV_LOOP_TYPE::inner)
                std::ranges::copy(BV_LOOP_ask_edges(loop), std::back_inserter(hole_edges));
        const std::size_t first = end;
        while (end < m_facets.size() && m_facets[end].side == static_cast<int>(i)) ++end;
        const std::span<const Facet> facets(m_facets.data() + first, end - first);
        sides.push_back({tags[i], f, BV_TOPOL_find_box(f), BV_FACE_ask_edges(f), hole_edges, BVP_FACE_is_planar(f),
                         BVP_FACE_GetMidFaceNormal(f), FaceFinder(BV_list{f}), facets, tree_of(facets)});
    }
    for (const Facet& f : m_facets) {
        const auto& [a, b, c] = f.corner;
        const double area = std::abs(dot(cross(b - a, c - a), f.normal)) / 2;
        surface += area, volume += area * dot(a - box.lo, f.normal) / 3;
    }
}
void Plate::divide() const {
    m_tree.Divide();
    for (const Side& side : sides) side.tree.Divide();
}
Sides Plate::sides_near(const Box3& there, double reach) const {
    Sides near;
    for (const Side& s : sides)
        if (lie_near(s.box, there, reach)) near.push_back(&s);
    return near;
}
bool Plate::is_at_border(const Side& side, const Point3& on, double reach) const {
    return std::ranges::any_of(sides,
                               [&](const Side& s) { return &s != &side && s.hangs_on(side) && s.nearest(on, reach); });
}
double Plate::metal_behind(const Point3& on, const Vector3& normal) const {
    const std::vector<BV_pick> through = BV_BODY_pick_faces(solid, on, -normal);
    const auto behind = std::ranges::find_if(through, [](const BV_pick& hit) { return hit.t > touching; });
    return behind == through.end() ? 0 : behind->t;
}
// A side in the plane is not cut, whatever rounding does to it.
static std::optional<std::array<Point3, 2>> cut_of(const Facet& f, const Point3& on_plane, const Vector3& up) {
    std::array<Point3, 2> ends;
    std::size_t cut = 0;
    for (const std::size_t i : {0, 1, 2}) {
        const Point3 &a = f.corner[i], &b = f.corner[(i + 1) % 3];
        const double before = dot(a - on_plane, up), behind = dot(b - on_plane, up);
        if ((before > -hair) != (behind > -hair) && cut < 2) ends[cut++] = a + (b - a) * (before / (before - behind));
    }
    return cut < 2 || ends[0] == ends[1] ? std::nullopt : std::optional(ends);
}
// Stretches of one flat side lie in a line. They are put together, however it is divided.
static void join_stretches(std::vector<Cut>& border, std::size_t first) {
    const auto all = std::ranges::subrange(border.begin() + static_cast<std::ptrdiff_t>(first), border.end());
    if (all.empty()) return;
    const Point3 start = all.front().from;
    const Vector3 way = all.front().to - start;
    std::ranges::sort(all, {}, [&](const Cut& c) { return dot(c.from - start, way); });
    auto last = all.begin();
    for (const Cut& c : std::ranges::subrange(last + 1, border.end()))
        if (distance(last->to, c.from) < hair)
            last->to = c.to;
        else
            *++last = c;
    border.erase(last + 1, border.end());
}
std::vector<Cut> Plate::cut(const Point3& on_plane, const Vector3& up, const Side* only) const {
    std::vector<Cut> border;
    for (const Side& side : sides) {
        if (only && &side != only) continue;
        const std::size_t first = border.size();
        for (const Facet& f : side.facets)
            if (const auto ends = cut_of(f, on_plane, up)) {
                const bool is_turned = dot(cross(up, f.normal), (*ends)[1] - (*ends)[0]) < 0;
                border.push_back({(*ends)[is_turned], (*ends)[!is_turned], &side, f.normal});
            }
        if (side.is_flat) join_stretches(border, first);
    }
    return border;
}

// ---- about a place ------------------------------------------------------------------------------------------------

Section::Section(std::span<const Plate* const> plates, const Point3& middle, const Vector3& along, double reach)
    : m_whole{middle, along, unit(VEC3_ask_perpendicular(along)), {}, reach} {
    m_whole.y = unit(cross(along, m_whole.x));
    for (std::size_t i = 0; i < plates.size(); ++i)
        plates[i]->each_near(middle, reach, [&](const Facet& f) {
            const auto ends = cut_of(f, middle, along);
            if (!ends) return;
            const Vector3 from = (*ends)[0] - middle, on = (*ends)[1] - (*ends)[0];
            m_cuts.push_back({dot(from, m_whole.x), dot(from, m_whole.y), dot(on, m_whole.x), dot(on, m_whole.y),
                              static_cast<int>(i), &plates[i]->sides[static_cast<std::size_t>(f.side)], f.normal});
        });
}
Circle Section::circle(double radius) const {
    Circle c = m_whole;
    c.radius = radius;
    return c;
}
std::vector<Crossing> Section::crossings(double radius) const {
    std::vector<Crossing> all;
    for (const Cut& c : m_cuts) {
        const double a = c.du * c.du + c.dv * c.dv, b = c.u * c.du + c.v * c.dv,
                     d = b * b - a * (c.u * c.u + c.v * c.v - radius * radius);
        if (a <= 0 || d <= 0) continue;
        for (const double root : {-std::sqrt(d), std::sqrt(d)})
            if (const double t = (root - b) / a; t >= 0 && t < 1) {
                const double angle = std::atan2(c.v + t * c.dv, c.u + t * c.du);
                const bool enters = dot(c.normal, m_whole.way(angle + std::numbers::pi / 2)) < 0;
                all.push_back({angle, enters, c.plate, c.side, c.normal});
            }
    }
    std::ranges::sort(all, {}, &Crossing::angle);
    return all;
}
} // namespace KYR::Weld::Needed
