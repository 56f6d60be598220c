// Cuts the triangles of a plate with circles, lines and planes.
#include "weld/kinds/needed/skin.h"
#include "host/geometry/curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/surface_axis.h"
#include "host/kernel/topology.h"
#include <algorithm>
#include <numbers>

namespace KYR::Weld::Needed {
// Turns a solid once into triangles, moved to where the plate lies, and answers geometric
// questions from them: the nearest place, the first surface along a line, the crossings with a
// circle, the border in a plane. The constructor fills the facets and the edges face by face, and
// the queries leave those as they are. One box tree spans the whole plate and one more each face,
// so that a search can pass over triangles that lie far off. The steps along an edge and the
// rectangle of a given area and border serve those who measure with it.
Circle::Circle(const Point3& p, const Vector3& tangent, double r)
    : middle(p), along(tangent), x(VEC3_ask_perpendicular(tangent)), y(cross(tangent, x)), radius(r) {
    // The tangent may have any length, and y has taken over that of x, so both are made unit
    // vectors last; otherwise way() would describe an ellipse or a wrong radius.
    VEC3_unitize(x);
    VEC3_unitize(y);
}

// Rounds the count up, so that a step is no longer than at_most until the limit of 2000 is
// reached: 0.1 in steps of 0.03 gives 4 of 0.025. The small deduction keeps 3.0000001 from
// becoming 4. A length of zero gives `least` steps of length zero.
Steps::Steps(double whole, double at_most, int least)
    : count(std::clamp(static_cast<int>(std::ceil(whole / at_most - 1e-6)), least, 2000)), // alike where it is turned
      length(whole / count) {}

// Half the border is length plus thickness, and the root gives their difference: area 0.002 and
// border 0.42 make 0.21 and 0.19, so 0.2 by 0.01. A circle has more area than any rectangle of its
// border; there the root is held at zero and a square comes out.
Rectangle RectangleLike(double area, double border) {
    const double half = border / 2, difference = std::sqrt(std::max(0., half * half - 4 * area));
    return {(half + difference) / 2, (half - difference) / 2};
}

Skin::Skin(const Neighbour& n) : m_plate(n) {
    std::vector<Box3> boxes;
    const BV_list faces = BV_BODY_ask_faces(n.Solid());
    for (std::size_t i = 0; i < faces.size(); ++i) {
        m_flat.push_back(BVP_FACE_is_planar(faces[i]));
        m_edges.push_back(BV_FACE_ask_edges(faces[i]));
        const std::size_t first = m_facets.size();
        for (const BV_triangle& own : BV_FACE_ask_facets(faces[i])) {
            Facet facet{own, cross(own[1] - own[0], own[2] - own[0]), static_cast<int>(i)};
            // Triangles without area have no normal. They are left out before either list grows,
            // because a box and its facet must keep the same index.
            if (VEC3_unitize(facet.normal, 1e-30) <= 1e-30) continue;
            Box3 box = empty_box;
            for (Point3& p : facet.corner) grow(box, p = Math::apply(n.place, p));
            facet.normal = Math::apply(n.place, facet.normal);
            const auto& [a, b, c] = facet.corner;
            // Adds the signed pyramid from the low corner of the box to this triangle: twice its
            // area times its height, by 6. In a cube with that corner, three faces give nothing
            // and the six triangles of the others a sixth each. The absolute value keeps the area
            // positive if the placing mirrors the corners, so that the sign comes from the height
            // alone.
            m_volume += std::abs(dot(cross(b - a, c - a), facet.normal)) * dot(a - n.box.lo, facet.normal) / 6;
            boxes.push_back(box);
            m_facets.push_back(facet);
        }
        // The tree of a face counts from zero, so `first` has to be added to reach the facet. The
        // boxes are copied here and moved away only after the last face.
        m_faces.push_back({first, BoxTree({boxes.begin() + static_cast<std::ptrdiff_t>(first), boxes.end()})});
    }
    m_tree = BoxTree(std::move(boxes));
}
std::optional<Vector3> Skin::axis_of(int face) const {
    const auto axis = BV_FACE_ask_axis(BV_BODY_ask_faces(m_plate.Solid())[static_cast<std::size_t>(face)]);
    return axis ? std::optional(Math::apply(m_plate.place, axis->direction)) : std::nullopt;
}
// Faces belong together when they share an edge, or are the same one; lying close is not enough.
bool Skin::hang_together(int face, int other) const {
    const BV_list &a = m_edges[static_cast<std::size_t>(face)], &b = m_edges[static_cast<std::size_t>(other)];
    return face == other || std::ranges::find_first_of(a, b) != a.end();
}
bool Skin::leads_into_flat(int face) const {
    if (is_flat(face)) return false;
    const auto [known, is_new] = m_leadIntoFlat.try_emplace(face);
    // Since the face itself is not flat, a planar face at one of its smooth edges can only be the
    // neighbour. The answer is kept, as the edges do not change.
    if (is_new)
        known->second = std::ranges::any_of(m_edges[static_cast<std::size_t>(face)], [](BV_ENTITY_t e) {
            return BV_EDGE_is_smooth(e, 0.01) && std::ranges::any_of(BV_EDGE_ask_faces(e), BVP_FACE_is_planar);
        });
    return known->second;
}

Point3 Skin::closest_on(const Facet& f, const Point3& p) {
    const Point3 foot = p - f.normal * dot(p - f.corner[0], f.normal);
    // Taken from the corners and not from the stored normal, so that the test for inside follows
    // the order in which they run.
    const Vector3 around = cross(f.corner[1] - f.corner[0], f.corner[2] - f.corner[0]);
    Point3 nearest = foot;
    double least = HUGE_VAL;
    for (const std::size_t i : {0, 1, 2}) {
        const Point3 &a = f.corner[i], &b = f.corner[(i + 1) % 3];
        // Only edges that the foot lies beyond are tried. It may lie beyond two of them at a sharp
        // corner, so the nearer place wins; beyond none, the foot itself is the answer.
        if (dot(cross(b - a, foot - a), around) >= 0) continue;
        const Point3 on = nearest_between(a, b, p);
        if (distance(on, p) < least) least = distance(on, p), nearest = on;
    }
    return nearest;
}
std::optional<PointNormal> Skin::nearest(int face, const Point3& p, double reach) const {
    std::optional<PointNormal> found;
    const auto& [first, tree] = m_faces[static_cast<std::size_t>(face)];
    // The search reads `reach` again as it goes, and each hit shortens it, so that the last one
    // found is the nearest. Nothing within the first reach leaves the result empty.
    tree.each_near(
        {p, p}, [&] { return reach; },
        [&](int i) {
            const Facet& f = m_facets[first + static_cast<std::size_t>(i)];
            if (const Point3 on = closest_on(f, p); distance(on, p) <= reach)
                reach = distance(on, p), found = {on, f.normal};
        });
    return found;
}
bool Skin::is_at_border(int face, const Point3& on, double reach) const {
    for (int f = 0; f < faces(); ++f)
        if (f != face && hang_together(f, face) && nearest(f, on, reach)) return true;
    return false;
}
std::array<Point3, 2> Skin::ends_of(int face, const Vector3& axis) const {
    std::vector<Point3> corners;
    for (const Facet& f : m_facets)
        if (f.face == face) corners.insert(corners.end(), f.corner.begin(), f.corner.end());
    // The face must have at least one triangle, as there is no lowest of no corners.
    const auto [low, high] = std::ranges::minmax(corners, {}, [&](const Point3& p) { return dot(p - Point3{}, axis); });
    return {low, high};
}
double Skin::way_off(const Point3& p, double reach, double enough) const {
    double least = HUGE_VAL;
    m_tree.each_near(
        {p, p}, [&] { return least <= enough ? -1 : std::min(least, reach); },
        [&](int i) { least = std::min(least, distance(closest_on(m_facets[static_cast<std::size_t>(i)], p), p)); });
    return least;
}
double Skin::share_near(int face, const Skin& other, double reach) const {
    const Box3 around = FACETOPS_increase_box_3d(other.plate().box, reach);
    double near = 0, border = 0;
    for (const BV_ENTITY_t e : m_edges[static_cast<std::size_t>(face)]) {
        const CurveEvaluator edge(e);
        // The reach is also the length of a step, so it must be above zero. Each step counts whole
        // or not at all, by its middle.
        const Steps steps(edge.length(), reach);
        border += edge.length();
        for (int i = 0; i < steps.count; ++i) {
            const Point3 p = Math::apply(m_plate.place, edge.at(edge.parameter_at(steps.middle(i))).point);
            if (squared_gap(around, {p, p}) == 0 && other.is_near(p, reach)) near += steps.length;
        }
    }
    return border > 0 ? near / border : 0; // a ball has none
}
void Skin::add_crossings(const Circle& c, int plate, std::vector<Crossing>& all) const {
    m_tree.each_near(
        {c.middle, c.middle}, [&] { return c.radius; },
        [&](int of) {
            const Facet& f = m_facets[static_cast<std::size_t>(of)];
            std::array<double, 2> u{}, v{};
            int cut = 0;
            for (const std::size_t i : {0, 1, 2}) {
                const Vector3 a = f.corner[i] - c.middle, b = f.corner[(i + 1) % 3] - c.middle;
                const double before = dot(a, c.along), behind = dot(b, c.along);
                // A corner in the plane counts as above it, so a triangle has either no cut edge
                // or two, and the division below is never by zero.
                if ((before >= 0) == (behind >= 0) || cut == 2) continue;
                const Vector3 p = a + (b - a) * (before / (before - behind));
                u[cut] = dot(p, c.x), v[cut] = dot(p, c.y);
                ++cut;
            }
            if (cut < 2) return;
            // Solves |start + t * (du, dv)| = radius for t. With radius 5 and a stretch from (0,
            // 3) to (8, 3), a is 64, b is 0 and d is 1024, so t is 0.5 or -0.5; only the first
            // lies on the stretch, at (4, 3).
            const double du = u[1] - u[0], dv = v[1] - v[0], a = du * du + dv * dv, b = u[0] * du + v[0] * dv,
                         d = b * b - a * (u[0] * u[0] + v[0] * v[0] - c.radius * c.radius);
            if (a <= 0 || d <= 0) return;
            for (const double root : {-std::sqrt(d), std::sqrt(d)})
                if (const double t = (root - b) / a; t >= 0 && t < 1) {
                    // Angles run from -pi to pi and are added in the order of the search, not
                    // sorted. Going on with a growing angle against the normal means entering the
                    // plate.
                    const double angle = std::atan2(v[0] + t * dv, u[0] + t * du);
                    all.push_back(
                        {angle, dot(f.normal, c.way(angle + std::numbers::pi / 2)) < 0, plate, f.face, f.normal});
                }
        });
}

Skin::Hit Skin::first_along(const Point3& from, const Vector3& way) const {
    Hit first;
    m_tree.any_along(from, way, 1e-9, [&](int i) {
        const Facet& f = m_facets[static_cast<std::size_t>(i)];
        const double slope = dot(f.normal, way), at = slope == 0 ? -1 : dot(f.corner[0] - from, f.normal) / slope;
        // A surface at the start itself does not count, nor one parallel to the line, which has
        // got -1. The callback returns false even for a hit, so that a nearer one can still
        // replace it.
        if (at <= 0 || at >= first.way) return false;
        const Point3 p = from + way * at;
        const Vector3 around = cross(f.corner[1] - f.corner[0], f.corner[2] - f.corner[0]);
        const auto is_inside = [&](std::size_t k) {
            return dot(cross(f.corner[(k + 1) % 3] - f.corner[k], p - f.corner[k]), around) >= 0;
        };
        if (is_inside(0) && is_inside(1) && is_inside(2)) first = {at, &f};
        return false;
    });
    return first;
}
double Skin::way_to_surface(const Point3& from, const Vector3& way) const { return first_along(from, way).way; }
bool Skin::holds(const Point3& p) const {
    if (squared_gap(m_plate.box, {p, p}) > 0) return false;
    const Vector3 way{0.48, 0.6, 0.64}; // along few sides
    // The first surface met tells enough: if its normal points along the line, the line leaves the
    // plate there and so began within it.
    const Hit first = first_along(p, way);
    return first.on && dot(first.on->normal, way) > 0;
}

std::vector<Cut> Skin::cut(const Point3& on_plane, const Vector3& up) const {
    std::vector<Cut> border;
    for (const Facet& f : m_facets) {
        std::array<Point3, 2> ends;
        int cut = 0;
        for (const std::size_t i : {0, 1, 2}) {
            const Point3 &a = f.corner[i], &b = f.corner[(i + 1) % 3];
            const double before = dot(a - on_plane, up), behind = dot(b - on_plane, up);
            if ((before >= 0) != (behind >= 0) && cut < 2) ends[cut++] = a + (b - a) * (before / (before - behind));
        }
        if (cut < 2 || ends[0] == ends[1]) continue;
        // Seen from above, the plate lies to the left: with up along z and a normal along x, the
        // stretch runs along y. The stretches come in the order of the facets and are not joined.
        if (dot(cross(up, f.normal), ends[1] - ends[0]) < 0) std::swap(ends[0], ends[1]);
        border.push_back({ends[0], ends[1], f.face, f.normal});
    }
    return border;
}
} // namespace KYR::Weld::Needed
