// Looks up how the sides of a plate hang together, and cuts them with circles.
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

// ---- sides --------------------------------------------------------------------------------------------------------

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
    return {area(), total(edges, BVP_EDGE_GetLength), {}};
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

Plate::Plate(const Neighbour& n, Joints::Scene& scene)
    : Skin(scene(Joints::PieceOf(n.shown))), tag(n.shown), box(n.box), piece(Joints::PieceOf(tag)), solid(scene(piece)),
      volume(Skin::volume()), surface(area()) {
    const tag_list tags = ES_solid_ask_faces(tag);
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(solid)) {
        BV_list hole_edges;
        for (const BV_ENTITY_t loop : BV_FACE_ask_loops(f))
            if (BV_LOOP_ask_type(loop) == BV_LOOP_TYPE::inner)
                std::ranges::copy(BV_LOOP_ask_edges(loop), std::back_inserter(hole_edges));
        const std::size_t i = sides.size();
        sides.push_back({Skin(f), static_cast<int>(i), tags[i], f, BV_TOPOL_find_box(f), BV_FACE_ask_edges(f),
                         hole_edges, BVP_FACE_is_planar(f), BVP_FACE_GetMidFaceNormal(f), FaceFinder(BV_list{f})});
    }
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

// ---- about a place ------------------------------------------------------------------------------------------------

Section::Section(std::span<const Plate* const> plates, const Point3& middle, const Vector3& along, double reach)
    : m_whole{middle, along, unit(VEC3_ask_perpendicular(along)), {}, reach}, m_plates(plates.begin(), plates.end()),
      m_cuts(each(plates, [&](const Plate* plate) { return plate->cut(middle, along, reach); })) {
    m_whole.y = unit(cross(along, m_whole.x));
}
Circle Section::circle(double radius) const {
    Circle c = m_whole;
    c.radius = radius;
    return c;
}
std::vector<Crossing> Section::crossings(double radius) const {
    std::vector<Crossing> all;
    for (std::size_t i = 0; i < m_cuts.size(); ++i)
        for (const Skin::Cut& c : m_cuts[i]) {
            const Vector3 from = c.from - m_whole.middle, on = c.to - c.from;
            const double a = dot(on, on), b = dot(from, on), d = b * b - a * (dot(from, from) - radius * radius);
            if (a <= 0 || d <= 0) continue;
            for (const double root : {-std::sqrt(d), std::sqrt(d)})
                if (const double t = (root - b) / a; t >= 0 && t < 1) {
                    const Vector3 out = from + on * t;
                    const bool enters = dot(c.normal, cross(m_whole.along, out)) < 0;
                    all.push_back({std::atan2(dot(out, m_whole.y), dot(out, m_whole.x)), enters, static_cast<int>(i),
                                   &m_plates[i]->side(c.face), c.normal});
                }
        }
    std::ranges::sort(all, {}, &Crossing::angle);
    return all;
}
} // namespace KYR::Weld::Needed
