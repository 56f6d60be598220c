// Cuts the triangles of a body with lines.
#include "host/geometry/obstacle.h"
#include "host/geometry/face_set.h"
#include "host/kernel/closest.h"
#include "host/kernel/table.h"
#include "host/kernel/volume.h"
#include "host/math/unit.h"
#include "host/part/body.h"
#include <BRepAdaptor_Surface.hxx>
#include <algorithm>
#include <span>

namespace Obstacles {
using KYR::Kernel::Facets;

enum class Met { no, perhaps, yes };
// A triangle of a face. The face itself lies up to `error` beside it: it bulges, or has a round border there.
class Pane {
  public:
    Pane(const Triangle& t, bool is_bent, double error)
        : m_triangle(t), m_up(unit(cross(t.b - t.a, t.c - t.a), 1e-30)), m_isBent(is_bent), m_error(error) {
        for (int i = 0; i < 3; ++i) m_inwards[i] = unit(cross(m_up, corner(i + 1) - corner(i)));
    }
    std::size_t face() const { return static_cast<std::size_t>(m_triangle.face); }
    const Point3& corner(int i) const { return std::array{&m_triangle.a, &m_triangle.b, &m_triangle.c}[i % 3][0]; }
    void lies_at_border(int side) { m_spare[side] = m_isBent ? m_error / flattest : m_error; }

    Met by(const Point3& p, const Vector3& way, double reach) const { // a line from there on
        const double falls = dot(way, m_up);
        if (std::abs(falls) < (m_isBent ? flattest : 1e-12)) {
            if (!m_isBent) return Met::no;
            const Point3 end = p + way * reach;
            const auto [low, high] = std::minmax({dot(p - m_triangle.a, m_up), dot(end - m_triangle.a, m_up)});
            const bool may_be_near = low < m_error && high > -m_error;
            return may_be_near && closest_points(m_triangle, {p, end, end, 0}).distance < m_error ? Met::perhaps
                                                                                                  : Met::no;
        }
        const double at = dot(m_triangle.a - p, m_up) / falls, aside = m_isBent ? m_error / flattest : behind;
        if (at < -aside || at > reach + aside) return Met::no;
        bool is_sure = !m_isBent || (at > aside && at < reach - aside);
        for (int i = 0; i < 3; ++i) {
            const double inside = dot(p + way * at - corner(i), m_inwards[i]);
            if (inside < -m_spare[i]) return Met::no;
            is_sure &= inside >= m_spare[i] || m_spare[i] == behind;
        }
        return is_sure ? Met::yes : Met::perhaps;
    }

  private:
    static constexpr double behind = 1e-7, flattest = 0.3; // a line that falls by less may pass beside a bulge
    Triangle m_triangle;
    Vector3 m_up;
    std::array<Vector3, 3> m_inwards;
    std::array<double, 3> m_spare{behind, behind, behind};
    bool m_isBent;
    double m_error;
};
std::vector<Pane> panes_of(std::span<const Triangle> triangles, const TopoDS_Face& face, double most) {
    const double error = KYR::Kernel::is_angular(face) ? 0 : most;
    const bool is_bent = BRepAdaptor_Surface(face, false).GetType() != GeomAbs_Plane;
    std::vector<Pane> panes;
    struct Side {
        std::array<double, 6> ends;
        std::size_t pane;
        int side;
    };
    std::vector<Side> sides; // each within the face belongs to two triangles
    for (const Triangle& t : triangles) {
        const Pane& pane = panes.emplace_back(t, is_bent, error);
        for (int i = 0; error > 0 && i < 3; ++i) {
            const auto xyz = [](const Point3& p) { return std::array{p.x, p.y, p.z}; };
            const auto [a, b] = std::minmax({xyz(pane.corner(i)), xyz(pane.corner(i + 1))});
            sides.push_back({{a[0], a[1], a[2], b[0], b[1], b[2]}, panes.size() - 1, i});
        }
    }
    std::ranges::sort(sides, {}, &Side::ends);
    for (auto s = sides.begin(); s != sides.end();) {
        const auto next = std::find_if(s, sides.end(), [&](const Side& other) { return other.ends != s->ends; });
        if (next - s == 1) panes[s->pane].lies_at_border(s->side);
        s = next;
    }
    return panes;
}
} // namespace Obstacles

struct Obstacle::Body {
    struct Wall {
        std::ptrdiff_t first = 0; // of its triangles
        std::vector<Obstacles::Pane> panes{};
    };
    FaceSet faces;
    const KYR::Kernel::Facets& facets;
    double to_kernel;
    gp_Trsf back;
    mutable std::vector<Wall> walls; // of each face, once a line comes near it
    mutable int in_way = -1;         // of the last line: many look at one wall

    const Obstacles::Pane& pane(int i) const {
        const std::vector<Triangle>& all = facets.triangles;
        const auto face = static_cast<std::size_t>(all[i].face);
        auto& [first, panes] = walls[face];
        if (panes.empty()) {
            const auto own = std::ranges::equal_range(all, all[i].face, {}, &Triangle::face);
            first = own.begin() - all.begin();
            panes = Obstacles::panes_of(own, faces[face].face(), facets.error);
        }
        return panes[static_cast<std::size_t>(i - first)];
    }
};

Obstacle::Obstacle(tag_t body) : m_tag(body), m_body(std::make_shared<std::shared_ptr<const Body>>()) {}
const Obstacle::Body& Obstacle::body() const {
    if (!*m_body)
        occ_call("Obstacle", [&] {
            FaceSet faces;
            faces.add(m_tag, 0);
            const KYR::Kernel::Facets& facets =
                KYR::Kernel::find_topology("Obstacle", PX_ask_ptag_of_ky_eid(m_tag)).state->pieces->facets(0);
            std::vector<Body::Wall> walls(faces.size());
            *m_body = std::make_shared<Body>(std::move(faces), facets, scale_of(m_tag).to_kernel,
                                             placement_of(m_tag).Inverted(), std::move(walls));
        });
    return **m_body;
}
bool Obstacle::IsMet(const Point3& start, const Vector3& direction, double within) const {
    const Body& b = body();
    const auto& [faces, facets, to_kernel, back, walls, in_way] = b;
    const gp_Pnt from = occ_point(start * to_kernel);
    const gp_Dir ahead = occ_direction(direction);
    const Point3 p = occ_point(from.Transformed(back));
    const Vector3 way = occ_vector(ahead.Transformed(back));
    const double reach = within * to_kernel;
    std::vector<std::size_t> doubts; // faces
    const auto is_met = [&](int i) {
        const Obstacles::Pane& pane = b.pane(i);
        const Obstacles::Met met = pane.by(p, way, reach);
        if (met == Obstacles::Met::perhaps && !std::ranges::count(doubts, pane.face())) doubts.push_back(pane.face());
        if (met == Obstacles::Met::yes) in_way = i;
        return met == Obstacles::Met::yes;
    };
    const auto is_there = [&](std::size_t face) {
        bool is_there = false;
        faces[face].along(
            from, ahead, [&](double, const gp_Pnt2d&, const gp_Pnt&) { is_there = true; }, reach);
        return is_there;
    };
    return (in_way >= 0 && is_met(in_way)) || facets.tree.any_along(p, way, facets.error, is_met, reach) ||
           std::ranges::any_of(doubts, is_there);
}
