// Cuts the triangles of a body with lines.
#include "host/geometry/obstacle.h"
#include "host/geometry/face_set.h"
#include "host/kernel/closest.h"
#include "host/kernel/table.h"
#include "host/kernel/volume.h"
#include "host/math/unit.h"
#include "host/part/body.h"
#include <algorithm>

// Tells whether a straight line meets a body, from triangles and faces that are collected at the
// first question and kept. Each line is scaled to kernel units and carried back by the inverse
// placement to where the triangles lie. A clear hit on a triangle settles the matter; faces that
// the line just comes near are noted and asked themselves at the end. The last triangle hit and
// the answers about flat faces are remembered between calls.
struct Obstacle::Body {
    FaceSet faces;
    std::shared_ptr<const KYR::Kernel::Facets> facets;
    double to_kernel;
    gp_Trsf back;
    mutable std::vector<std::optional<bool>> are_exact; // of each face: it is flat, with a straight border
    mutable int in_way = -1;                            // of the last line: many look at one wall

    bool is_exact(int face) const {
        std::optional<bool>& known = are_exact[static_cast<std::size_t>(face)];
        if (!known) known = KYR::Kernel::is_angular(faces[static_cast<std::size_t>(face)].face());
        return *known;
    }
};

// The outer pointer is made at once and its content later, so copies of an Obstacle share whatever
// the first of them builds.
Obstacle::Obstacle(tag_t body) : m_tag(body), m_body(std::make_shared<std::shared_ptr<const Body>>()) {}
const Obstacle::Body& Obstacle::body() const {
    if (!*m_body)
        occ_call("Obstacle", [&] {
            FaceSet faces;
            faces.add(m_tag, 0);
            const KYR::Kernel::Found f = KYR::Kernel::find_topology("Obstacle", PX_ask_ptag_of_ky_eid(m_tag));
            // Counted before the set is moved away below; are_exact needs one empty entry for each
            // face.
            const std::size_t count = faces.size();
            auto facets = std::make_shared<const KYR::Kernel::Facets>();
            try {
                facets = f.pieces().shared_facets(0);
            } catch (const std::exception&) { ERROR_acknowledge(); } // it stands in nobody's way
            *m_body = std::make_shared<Body>(std::move(faces), std::move(facets), scale_of(m_tag).to_kernel,
                                             placement_of(m_tag).Inverted(), std::vector<std::optional<bool>>(count));
        });
    return **m_body;
}
bool Obstacle::IsMet(const Point3& start, const Vector3& direction, double within) const {
    constexpr double close = 1e-7, flattest = 0.3; // a line that falls by less may pass beside a bulge
    const Body& b = body();
    const gp_Pnt from = occ_point(start * b.to_kernel);
    const gp_Dir ahead = occ_direction(direction);
    const Point3 p = occ_point(from.Transformed(b.back));
    const Vector3 way = occ_vector(ahead.Transformed(b.back));
    const double reach = within * b.to_kernel, error = b.facets->error;
    const Triangle line{p, p + way * reach, p + way * reach, 0};
    // That far from its sides, and from the ends of the line.
    const auto is_crossed = [&](const Triangle& t, double least_fall, double inside) {
        const Vector3 up = unit(cross(t.b - t.a, t.c - t.a), 1e-30);
        // How far ahead the line meets the plane: from height 5 straight down to a triangle at
        // height 2, fall is -1 and at is -3 / -1 = 3. A parallel line has a fall of 0, which the
        // next test turns away before at counts.
        const double fall = dot(way, up), at = dot(t.a - p, up) / fall;
        if (std::abs(fall) < least_fall || at < inside || at > reach - inside) return false;
        const Point3 on = p + way * at;
        const auto is_inside = [&](const Point3& a, const Point3& b) {
            // The cross product is as long as the side, so the margin is multiplied by that length
            // instead of dividing by it.
            return dot(cross(up, b - a), on - a) >= inside * distance(a, b);
        };
        return is_inside(t.a, t.b) && is_inside(t.b, t.c) && is_inside(t.c, t.a);
    };
    std::vector<int> doubts; // faces that bulge from their triangles, or have a round border
    const auto is_met = [&](int i) {
        const Triangle& t = b.facets->triangles[static_cast<std::size_t>(i)];
        const bool is_exact = b.is_exact(t.face);
        // Flat faces may be missed by 1e-7 and still count, which closes the gaps between
        // triangles. Others need a hit well inside: an error of 3e-5 asks for 1e-4 from the sides
        // and ends.
        if (is_exact ? is_crossed(t, 1e-12, -close) : is_crossed(t, flattest, error / flattest)) {
            b.in_way = i;
            return true;
        }
        if (!is_exact && !std::ranges::count(doubts, t.face) && closest_points(t, line).distance < error)
            doubts.push_back(t.face);
        return false;
    };
    const auto is_there = [&](int face) {
        bool is_there = false;
        // The face takes the line before it was carried back, unlike the triangles.
        b.faces[static_cast<std::size_t>(face)].along(
            from, ahead, [&](double, const gp_Pnt2d&, const gp_Pnt&) { is_there = true; }, reach);
        return is_there;
    };
    // Cheapest first: the last triangle hit, then the tree, and the doubtful faces just when no
    // triangle was met.
    return (b.in_way >= 0 && is_met(b.in_way)) || b.facets->tree.any_along(p, way, error, is_met, reach) ||
           std::ranges::any_of(doubts, is_there);
}
