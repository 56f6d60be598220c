// Free-form surfaces are asked for places in steps from a net that is laid once.
#include "host/kernel/surface_net.h"
#include "host/kernel/occ.h"
#include "host/math/triangle.h"
#include <TColStd_Array1OfReal.hxx>
#include <algorithm>

namespace KYR::Kernel {
namespace {
constexpr double most_turn = 0.15; // radians, from one knot to the next
// Both are lengths in space: the steps end once one moves the place by no more than `settled`, and
// places within `exact` of each other count as one.
constexpr double settled = 1e-11, exact = 1e-9;

struct Tangents {
    gp_Pnt point;
    gp_Vec u, v;
};
Tangents tangents_at(const BRepAdaptor_Surface& s, const gp_Pnt2d& uv) {
    Tangents t;
    s.D1(uv.X(), uv.Y(), t.point, t.u, t.v);
    return t;
}

// Parameters along one way of the surface, closer together where it bends.
std::vector<double> stations(const BRepAdaptor_Surface& s, bool along_u) {
    constexpr int across = 5, fewest = 4;
    // The net gets a line at each end of a smooth span, so no mesh reaches across a break in the
    // derivatives.
    const int spans = along_u ? s.NbUIntervals(GeomAbs_CN) : s.NbVIntervals(GeomAbs_CN);
    TColStd_Array1OfReal ends(1, spans + 1);
    along_u ? s.UIntervals(ends, GeomAbs_CN) : s.VIntervals(ends, GeomAbs_CN);
    const double low = along_u ? s.FirstVParameter() : s.FirstUParameter(),
                 high = along_u ? s.LastVParameter() : s.LastUParameter();
    const auto at = [&](double t, double beside) {
        return tangents_at(s, along_u ? gp_Pnt2d(t, beside) : gp_Pnt2d(beside, t));
    };
    const auto is_bent = [&](double from, double to) { // so much that a straight mesh would lie beside a narrow strip
        for (int k = 0; k < across; ++k) {
            // Samples lie in the middle of five equal strips, at 0.1, 0.3, 0.5, 0.7 and 0.9 of the
            // range, and so keep off the borders.
            const double beside = low + (high - low) * (k + 0.5) / across;
            const Tangents a = at(from, beside), m = at((from + to) / 2, beside), b = at(to, beside);
            const gp_Vec normal = a.u ^ a.v, next = b.u ^ b.v, chord(a.point, b.point), half(a.point, m.point);
            // `half` is tested too, because on a closed surface both ends can coincide while the
            // middle is far away.
            if (chord.Magnitude() <= exact && half.Magnitude() <= exact) continue; // at a pole
            const double width = (along_u ? m.v : m.u).Magnitude() * (high - low);
            // The first test asks whether the normals differ by more than most_turn. The second
            // compares areas: |chord ^ half| is the chord times the distance of the middle from
            // it, so a strip 2 wide is divided once its middle lies more than 0.1 off the chord.
            if (normal * next < std::cos(most_turn) * normal.Magnitude() * next.Magnitude() ||
                (chord ^ half).Magnitude() > 0.05 * width * chord.Magnitude())
                return true;
        }
        return false;
    };
    // Integer division: a single span is cut into 4 pieces, two spans into 2 each, and three or
    // more stay whole.
    const int pieces = std::max(1, fewest / spans);
    // No piece shorter than a thousandth of the whole range is halved, which ends the loop below
    // even where the bend never eases.
    const double least = (ends(spans + 1) - ends(1)) / 1000;
    std::vector<double> out{ends(1)}, ahead;
    for (int i = 1; i <= spans; ++i)
        for (int k = 1; k <= pieces; ++k) {
            ahead.push_back(ends(i) + (ends(i + 1) - ends(i)) * k / pieces);
            // `ahead` is a stack with the nearest end on top. If 0 to 1 is too bent, 0.5 goes on
            // top; once 0.5 is accepted, 1 is tried again from there. The stations therefore come
            // out in rising order.
            while (!ahead.empty())
                if (const double to = ahead.back(); to - out.back() > least && is_bent(out.back(), to))
                    ahead.push_back((out.back() + to) / 2);
                else {
                    out.push_back(to);
                    ahead.pop_back();
                }
        }
    return out;
}
} // namespace

SurfaceNet::Knot SurfaceNet::knot_at(const gp_Pnt2d& uv) const {
    const Tangents at = tangents_at(m_surface, uv);
    Vector3 normal = occ_vector(at.u ^ at.v);
    const double size = length(normal);
    return {uv, occ_point(at.point), size > 0 ? normal / size : Vector3{}};
}
SurfaceNet::Mesh SurfaceNet::mesh_between(const std::array<const Knot*, 4>& k) const {
    Mesh m{k, knot_at({(k[0]->uv.X() + k[2]->uv.X()) / 2, (k[0]->uv.Y() + k[2]->uv.Y()) / 2}), 0, 0, 0};
    for (const int i : {0, 1}) {
        // Corners 0 and 2, and 1 and 3, face each other, so the width is the longer diagonal, and
        // the sag starts as the distance of the true centre from the middles of the diagonals.
        m.width = std::max(m.width, distance(k[i]->point, k[i + 2]->point));
        m.sag = std::max(m.sag, distance(m.centre.point, Math::middle(k[i]->point, k[i + 2]->point)));
    }
    for (const Knot* corner : k) {
        const double cosine = dot(corner->normal, m.centre.normal); // not above 0 beside a pole
        // Twice the sine, since the normal may turn as much again on the far side of the centre:
        // 0.1 radians to a corner gives about 0.2. The 2 for a pole is the largest value possible,
        // and with it `meet` never takes the mesh as steep.
        m.turn = std::max(m.turn, cosine > 0 ? 2 * length(cross(corner->normal, m.centre.normal)) : 2);
    }
    // With a width of 10, a turn of 0.1 and a measured sag of 0.04 this gives 0.06 + 0.0625, and
    // 1e-7 on top so that a flat mesh has some thickness too.
    m.sag = 1.5 * m.sag + m.width * m.turn / 16 + 1e-7; // it may wave
    return m;
}
SurfaceNet::SurfaceNet(const BRepAdaptor_Surface& s)
    : m_surface(s), m_u(stations(s, true)), m_v(stations(s, false)), m_width(0) {
    // All knots are laid before the first mesh, because meshes keep pointers into m_knots that a
    // later push_back could leave dangling. With u outside and v inside the order is the one that
    // index() expects.
    for (const double u : m_u)
        for (const double v : m_v) m_knots.push_back(knot_at({u, v}));
    std::vector<Box3> boxes;
    for (std::size_t i = 1; i < m_u.size(); ++i)
        for (std::size_t j = 1; j < m_v.size(); ++j) {
            const Mesh& m =
                m_meshes.emplace_back(mesh_between({&m_knots[index(i - 1, j - 1)], &m_knots[index(i, j - 1)],
                                                    &m_knots[index(i, j)], &m_knots[index(i - 1, j)]}));
            m_width = std::max(m_width, m.width);
            Box3 box = empty_box;
            for (const Knot* corner : m.corners) grow(box, corner->point);
            // Boxes are pushed in step with m_meshes, so box n belongs to mesh n; met_by uses the
            // tree's numbers as mesh numbers.
            boxes.push_back(FACETOPS_increase_box_3d(box, m.sag));
        }
    m_tree = BoxTree(std::move(boxes));
}

gp_Pnt2d SurfaceNet::within_limits(const gp_Pnt2d& p) const {
    return {std::clamp(p.X(), m_u.front(), m_u.back()), std::clamp(p.Y(), m_v.front(), m_v.back())};
}

void SurfaceNet::add(std::vector<Place>& places, const std::optional<gp_Pnt2d>& uv) const {
    if (!uv) return;
    const gp_Pnt p = m_surface.Value(uv->X(), uv->Y());
    // Compared in space and not by parameters, so a place on a seam, which has two pairs of
    // parameters, is kept once.
    if (std::ranges::none_of(places, [&](const Place& known) { return known.point.Distance(p) <= exact; }))
        places.push_back({*uv, p});
}

// ---- the nearest place --------------------------------------------------------------------------------------------

std::optional<gp_Pnt2d> SurfaceNet::foot_from(gp_Pnt2d uv, const Aim& aim) const {
    // Newton's method on half the squared distance or, for a far aim, on the height against the
    // axis. The slopes are its first derivatives and a, b, c its second ones. Without settling in
    // 50 steps there is no answer.
    for (int step = 0; step < 50; ++step) {
        gp_Pnt at;
        gp_Vec u, v, uu, vv, uv_both;
        m_surface.D2(uv.X(), uv.Y(), at, u, v, uu, vv, uv_both);
        const gp_Vec way = aim.way_to(at);
        const double slope_u = way * u, slope_v = way * v, uu_flat = u * u, uv_flat = u * v, vv_flat = v * v,
                     flat = uu_flat * vv_flat - uv_flat * uv_flat;
        // `flat` is the squared area spanned by the tangents. The test holds when one vanishes or
        // the sine between them is at most 1e-7, and the formulas below divide by `flat`.
        if (flat <= 1e-14 * uu_flat * vv_flat) return {}; // a pole
        const double round = aim.is_far ? 0 : 1;          // how a ball about the aim bends
        double a = round * uu_flat + way * uu, b = round * uv_flat + way * uv_both, c = round * vv_flat + way * vv;
        // How the distance bends where it does so least and most. Where that is not upwards it is taken to be, so that
        // the way leads down.
        const double mean = (a * vv_flat - 2 * b * uv_flat + c * uu_flat) / (2 * flat),
                     spread = std::sqrt(std::max(0., mean * mean - (a * c - b * b) / flat)), least = mean - spread,
                     most = std::max(std::abs(least), std::abs(mean + spread));
        if (least <= 1e-6 * most) {
            // Adding `lift` times the metric raises both bends by `lift`. For a ball, bends of -3
            // and 1 get a lift of 1 + 3 = 4 and become 1 and 5, so a, c and det are above 0 and
            // the divisions below hold.
            const double lift = std::max(round, 0.1 * most + 1e-9) - least;
            a += lift * uu_flat, b += lift * uv_flat, c += lift * vv_flat;
        }
        const double det = a * c - b * b;
        const double du = -(c * slope_u - b * slope_v) / det, dv = -(a * slope_v - b * slope_u) / det;
        gp_Pnt2d next = within_limits({uv.X() + du, uv.Y() + dv});
        // Once one parameter is held at its limit, the step of the other is solved again with that
        // one fixed; merely clamping would leave it aimed at a place outside.
        if (next.X() != uv.X() + du) // along its limit
            next = within_limits({next.X(), uv.Y() - (slope_v + b * (next.X() - uv.X())) / c});
        else if (next.Y() != uv.Y() + dv)
            next = within_limits({uv.X() - (slope_u + b * (next.Y() - uv.Y())) / a, next.Y()});
        // A step that leads farther away is halved, at most 12 times. The slack of `settled` keeps
        // rounding near the foot from counting as a rise.
        for (int k = 0; k < 12 && aim.distance(m_surface.Value(next.X(), next.Y())) > aim.distance(at) + settled; ++k)
            next = {(uv.X() + next.X()) / 2, (uv.Y() + next.Y()) / 2};
        const double moved = (u * (next.X() - uv.X()) + v * (next.Y() - uv.Y())).Magnitude();
        uv = next;
        if (moved > settled) continue;
        // Dividing by the tangent's length is avoided by squaring: the way may have at most 1e-9
        // along either tangent.
        const bool is_square =
            slope_u * slope_u <= exact * exact * (u * u) && slope_v * slope_v <= exact * exact * (v * v);
        return is_square ? std::optional(uv) : std::nullopt; // the limits stopped it
    }
    return {};
}
std::vector<SurfaceNet::Place> SurfaceNet::nearest_to(const Aim& aim, double within) const {
    std::vector<double> away(m_knots.size());
    std::ranges::transform(m_knots, away.begin(), [&](const Knot& k) { return aim.distance(occ_point(k.point)); });
    std::vector<std::pair<double, gp_Pnt2d>> hollows;
    for (std::size_t i = 0; i < m_u.size(); ++i)
        for (std::size_t j = 0; j < m_v.size(); ++j) {
            const double own = away[index(i, j)];
            // A foot within reach can lie beside a knot that is itself out of reach, hence the
            // slack of one mesh width.
            if (own > within + m_width) continue;
            bool is_least = true;
            // The neighbours, up to eight, are cut off at the borders. Equal distances pass, so a
            // level row gives several starts, and `add` merges those that end at one place.
            for (std::size_t k = i ? i - 1 : 0; is_least && k <= std::min(i + 1, m_u.size() - 1); ++k)
                for (std::size_t l = j ? j - 1 : 0; l <= std::min(j + 1, m_v.size() - 1); ++l)
                    is_least &= own <= away[index(k, l)];
            if (is_least) hollows.push_back({own, {m_u[i], m_v[j]}});
        }
    constexpr std::size_t most = 32; // all round a place on the axis of a bend
    // Sorted so that the cut to `most` drops the farthest starts.
    std::ranges::sort(hollows, {}, [](const auto& h) { return h.first; });
    if (hollows.size() > most) hollows.resize(most);

    std::vector<Place> found;
    for (const auto& [d, start] : hollows) add(found, foot_from(start, aim));
    return found;
}
std::vector<SurfaceNet::Place> SurfaceNet::feet(const gp_Pnt& p, double within) const {
    return nearest_to({gp_Vec(p.XYZ()), false}, within);
}
std::vector<SurfaceNet::Place> SurfaceNet::farthest_along(const gp_Dir& axis) const {
    // For a far aim the distance is minus the height along the axis, so the least distance is the
    // farthest place.
    return nearest_to({gp_Vec(axis), true}, HUGE_VAL);
}

// ---- lines --------------------------------------------------------------------------------------------------------

std::optional<gp_Pnt2d> SurfaceNet::meeting_from(gp_Pnt2d uv, const gp_Lin& line) const {
    for (int step = 0; step < 20; ++step) {
        const Tangents at = tangents_at(m_surface, uv);
        const gp_Vec off(at.point, line.Location()), way = line.Direction();
        const double det = (at.u ^ at.v) * way;
        // The line runs within the tangent plane, or the tangents span none.
        if (det == 0) return {};
        const double du = (off ^ at.v) * way / det, dv = (at.u ^ off) * way / det;
        uv = {uv.X() + du, uv.Y() + dv};
        if ((at.u * du + at.v * dv).Magnitude() > settled) continue;
        // The steps may leave the limits on their way; only the end is judged, and up to 1e-7 in
        // space beyond the border is drawn back onto it.
        const gp_Pnt2d inside = within_limits(uv);
        const gp_Vec over = at.u * (uv.X() - inside.X()) + at.v * (uv.Y() - inside.Y());
        return over.Magnitude() <= 1e-7 ? std::optional(inside) : std::nullopt;
    }
    return {};
}
// Where the line is steep to all of a mesh, steps lead to the only place that they share. Others are divided.
void SurfaceNet::meet(const Mesh& m, const gp_Lin& line, int depth, std::vector<Place>& found) const {
    const Point3 start = occ_point(line.Location());
    const Vector3 way = occ_vector(line.Direction());
    std::array<Point3, 4> seen; // from the start
    // Corners are moved along the line into the plane through `start` square to it. There the
    // whole line is the one point `start`, so its distance from a triangle tells how far the line
    // passes by.
    for (int i = 0; i < 4; ++i) seen[i] = m.corners[i]->point - way * dot(m.corners[i]->point - start, way);
    const auto is_off = [&](int a, int b, int c) {
        return distance(closest_point(start, {seen[a], seen[b], seen[c], 0}), start) > m.sag;
    };
    if (is_off(0, 1, 2) && is_off(0, 2, 3)) return;

    constexpr int deepest = 7;
    constexpr double level = 1e-9;
    const double slope = std::abs(dot(m.centre.normal, way));
    // `slope` is the sine of the angle between the line and the tangent plane at the centre. With
    // a turn of 0.1 it must exceed 0.2, about 11.5 degrees.
    const bool is_steep = slope > 2 * m.turn + level;
    double steepest = slope;
    for (const Knot* corner : m.corners) steepest = std::max(steepest, std::abs(dot(corner->normal, way)));
    if (!is_steep && steepest * m.width <= exact) return; // it slides along, as across a flange that bends lengthwise
    if (is_steep || depth == deepest) return add(found, meeting_from(m.centre.uv, line));
    const auto& [a, b, c, d] = m.corners;
    const auto between = [&](const Knot* k, const Knot* l) {
        return knot_at({(k->uv.X() + l->uv.X()) / 2, (k->uv.Y() + l->uv.Y()) / 2});
    };
    const Knot ab = between(a, b), bc = between(b, c), cd = between(c, d), da = between(d, a);
    // Each quarter keeps its corners going round, with 0 facing 2, as mesh_between needs. The new
    // knots live in this call only, so the meshes that point to them must not be stored.
    for (const auto& part : {std::array{a, &ab, &m.centre, &da}, std::array{&ab, b, &bc, &m.centre},
                             std::array{&m.centre, &bc, c, &cd}, std::array{&da, &m.centre, &cd, d}})
        meet(mesh_between(part), line, depth + 1, found);
}
std::vector<SurfaceNet::Place> SurfaceNet::met_by(const gp_Lin& line, double from) const {
    std::vector<Place> found;
    const Vector3 way = occ_vector(line.Direction());
    m_tree.any_along(occ_point(line.Location()) + way * from, way, 0,
                     [&](int mesh) { return meet(m_meshes[mesh], line, 0, found), false; });
    return found;
}
} // namespace KYR::Kernel
