// Joins the corners of the border. Where the face bulges from a side within it, that is halved, again and again: the
// triangles on both sides come to the same corners.
#include "host/kernel/divided_face.h"
#include "host/kernel/occ.h"
#include "host/kernel/shape/sheet.h"
#include "host/math/outline.h"
#include "host/math/unit.h"
#include "host/system/lists.h"
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <GCPnts_TangentialDeflection.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>

namespace KYR::Kernel {
namespace {
struct Corner {
    Point3 at;
    double u, v;
    bool is_tip = false; // of a cone: any u leads there
    int next = 0;        // along the border
};
using Border = std::vector<Corner>;

class Divider {
  public:
    Divider(const TopoDS_Face& f, double error)
        : m_face(TopoDS::Face(f.Oriented(TopAbs_FORWARD))), m_surface(f, false),
          m_isFlat(m_surface.GetType() == GeomAbs_Plane), m_isTurned(f.Orientation() == TopAbs_REVERSED),
          m_isWavy(m_surface.GetType() > GeomAbs_Sphere), m_error(error) {}
    std::vector<Triangle> triangles() {
        if (is_for_library()) return {};
        std::vector<Border> loops;
        int count = 0;
        for (TopoDS_Iterator wire(m_face); wire.More(); wire.Next()) {
            Border& loop = loops.emplace_back(loop_of(wire.Value()));
            if (loop.size() < 3) return {};
            for (Corner& c : loop) c.next = ++count;
            loop.back().next = count - static_cast<int>(loop.size());
        }
        const Border all = in_one(loops);
        const auto [wide, high] = stretch(all);
        const auto outline = each(loops, [&](const Border& loop) {
            return each(loop, [&](const Corner& c) { return Point3{wide * c.u, high * c.v, 0}; });
        });
        for (const std::array<int, 3>& t : Math::divided(outline)) {
            std::array<bool, 3> is_border;
            for (const int i : {0, 1, 2}) is_border[i] = all[t[i]].next == t[(i + 1) % 3];
            add({&all[t[0]], &all[t[1]], &all[t[2]]}, is_border);
        }
        if (m_isFolded) return {};
        return std::move(m_triangles);
    }

  private:
    // Lines of parameters run together at the poles of balls and heads: triangles between few corners lie askew there.
    // And with small free forms it is as quick; for a large one it takes half a second.
    bool is_for_library() const {
        constexpr double large = 0.1;
        if (!m_isWavy) return m_surface.GetType() == GeomAbs_Sphere;
        for (TopExp_Explorer x(m_face, TopAbs_EDGE); x.More(); x.Next())
            if (BRep_Tool::Degenerated(TopoDS::Edge(x.Current()))) return true;
        return Shape::size_of(m_face) < large;
    }
    // How the parameters are drawn: as long as they are, but where a face is round only one way, its triangles are to
    // reach along its axis.
    std::array<double, 2> stretch(const Border& all) {
        if (m_isFlat) return {1, 1};
        const auto [u0, u1] = std::ranges::minmax(each(all, &Corner::u));
        const auto [v0, v1] = std::ranges::minmax(each(all, &Corner::v));
        const double u = (u0 + u1) / 2, v = (v0 + v1) / 2;
        const Corner middle = corner(u, v);
        const auto look = [&](const Corner& a, const Corner& b) {
            return std::pair(distance(a.at, middle.at) + distance(middle.at, b.at),
                             distance(nearest_between(a.at, b.at, middle.at), middle.at));
        };
        const auto [wide, round_u] = look(corner(u0, v), corner(u1, v));
        const auto [high, round_v] = look(corner(u, v0), corner(u, v1));
        m_size = wide + high;
        const auto is_straight = [&](double own, double other) { return own < m_error && own < 0.01 * other; };
        constexpr double far = 1000;
        return {wide / (u1 - u0) * (is_straight(round_v, round_u) ? far : 1),
                high / (v1 - v0) * (is_straight(round_u, round_v) ? far : 1)};
    }
    // Broken alike for both faces beside it. The library breaks it there, too.
    Border side_of(const TopoDS_Edge& e) const {
        double from = 0, to = 0;
        const Handle(Geom2d_Curve) in_uv = m_isFlat ? nullptr : BRep_Tool::CurveOnSurface(e, m_face, from, to);
        if (!m_isFlat && in_uv.IsNull()) return {};
        Border side;
        const auto add = [&](double t, const gp_Pnt& at) {
            double u, v;
            if (m_isFlat)
                ElSLib::Parameters(m_surface.Plane(), at, u, v);
            else
                in_uv->Value(t).Coord(u, v);
            side.push_back({occ_point(at), u, v});
        };
        const gp_Pnt first = BRep_Tool::Pnt(TopExp::FirstVertex(e)), last = BRep_Tool::Pnt(TopExp::LastVertex(e));
        if (BRep_Tool::Degenerated(e)) { // the tip of a cone
            add(from, first);
            add(to, last);
            for (Corner& c : side) c.is_tip = true;
        } else {
            const BRepAdaptor_Curve curve(e);
            add(curve.FirstParameter(), first);
            if (curve.GetType() != GeomAbs_Line) {
                const int least = curve.GetType() == GeomAbs_Circle ? 4 : 2;
                const GCPnts_TangentialDeflection steps(curve, bend / 2, m_error / 2, least);
                for (int i = 2; i < steps.NbPoints(); ++i) add(steps.Parameter(i), steps.Value(i));
            }
            add(curve.LastParameter(), last);
        }
        if (e.Orientation() == TopAbs_REVERSED) std::ranges::reverse(side);
        return side;
    }
    Border loop_of(const TopoDS_Shape& wire) const { // empty: it has gaps
        std::vector<Border> sides;
        for (TopoDS_Iterator e(wire); e.More(); e.Next()) {
            if (e.Value().Orientation() > TopAbs_REVERSED) return {};
            sides.push_back(side_of(TopoDS::Edge(e.Value())));
            if (sides.back().empty()) return {};
        }
        if (sides.empty()) return {};
        const auto gap = [](const Corner& a, const Corner& b) { return std::hypot(a.u - b.u, a.v - b.v); };
        constexpr double widest = 1e-3; // some files leave room between the ends of edges
        Border loop = std::move(sides.back());
        sides.pop_back();
        while (!sides.empty()) {
            const auto way = [&](const Border& side) { return gap(loop.back(), side.front()); };
            const auto next = std::ranges::min_element(sides, {}, way);
            if (way(*next) > widest) return {};
            loop.insert(loop.end(), next->begin() + 1, next->end());
            sides.erase(next);
        }
        if (gap(loop.back(), loop.front()) > widest) return {};
        loop.pop_back();
        return loop;
    }
    Corner corner(double u, double v) const { return {occ_point(m_surface.Value(u, v)), u, v}; }
    static gp_Pnt2d between(const Corner& a, const Corner& b, double share = 0.5) {
        return {std::lerp(a.is_tip ? b.u : a.u, b.is_tip ? a.u : b.u, share), std::lerp(a.v, b.v, share)};
    }
    // How far the face lies beside a side, as a share of what it may. Along a tube or cone it only counts above that.
    double bulge(const Corner& a, const Corner& b, double share = 0.5) const {
        gp_Pnt on;
        gp_Vec along_u, along_v;
        const gp_Pnt2d uv = between(a, b, share);
        m_surface.D1(uv.X(), uv.Y(), on, along_u, along_v);
        const Point3 p = occ_point(on);
        const Vector3 beside = p - nearest_between(a.at, b.at, p), up = unit(occ_vector(along_u ^ along_v), 1e-30);
        const double size = distance(a.at, p) + distance(p, b.at),
                     off = m_isWavy ? length(beside) : std::abs(dot(beside, up));
        return std::max(off / m_error, size > 6 * m_error ? 4 * off / size / bend : 0);
    }
    double bulge_of_side(const Corner& a, const Corner& b) const { // more than 1: it is to be halved
        double most = bulge(a, b);
        const int steps =
            m_isWavy ? 4 + static_cast<int>(12 * distance(a.at, b.at) / m_size) : 0; // it may cross the side
        for (int i = 1; i < steps && most < 1; ++i) most = std::max(most, bulge(a, b, double(i) / steps));
        return most;
    }
    using Corners = std::array<const Corner*, 3>;
    using Sides = std::array<bool, 3>; // which of them lie in the border; each leads on from its corner
    std::size_t side_to_halve(const Corners& corners, const Sides& is_border) const { // 3: none
        double most = 1;
        std::size_t side = 3;
        for (std::size_t i = 0; i < 3; ++i)
            if (!is_border[i])
                if (const double off = bulge_of_side(*corners[i], *corners[(i + 1) % 3]); off > most)
                    most = off, side = i;
        return side;
    }
    void add(const Corners& corners, const Sides& is_border, int halved = 0) {
        constexpr int most_times = 25; // in some files a border lies beside its face
        const std::size_t side = m_isFlat || halved == most_times ? 3 : side_to_halve(corners, is_border);
        if (side < 3) {
            const auto [a, b, c] = std::array{corners[side], corners[(side + 1) % 3], corners[(side + 2) % 3]};
            const gp_Pnt2d uv = between(*a, *b);
            const Corner middle = corner(uv.X(), uv.Y());
            add({a, &middle, c}, {false, false, is_border[(side + 2) % 3]}, halved + 1);
            add({&middle, b, c}, {false, is_border[(side + 1) % 3], false}, halved + 1);
        } else if (m_isWavy && is_border == Sides{true, true, true}) { // the whole face, which may bulge between them
            const gp_Pnt2d uv = centre_of(corners);
            const Corner middle = corner(uv.X(), uv.Y());
            for (std::size_t i = 0; i < 3; ++i) add({corners[i], corners[(i + 1) % 3], &middle}, {true, false, false});
        } else
            keep(corners);
    }
    static gp_Pnt2d centre_of(const Corners& corners) {
        const auto& [a, b, c] = corners;
        return {(a->u + b->u + c->u) / 3, (a->v + b->v + c->v) / 3};
    }
    void keep(const Corners& corners) {
        const auto& [a, b, c] = corners;
        if (a->at == b->at || b->at == c->at || c->at == a->at) return; // it lies at a tip
        const Vector3 up = cross(b->at - a->at, c->at - a->at);
        if (m_isFlat || dot(up, occ_vector(normal_at(centre_of(corners)))) > 0) {
            m_triangles.push_back({a->at, m_isTurned ? c->at : b->at, m_isTurned ? b->at : c->at, 0});
            return;
        }
        const double longest = std::max({distance(a->at, b->at), distance(b->at, c->at), distance(c->at, a->at)});
        m_isFolded |= length(up) > 2 * m_error * longest; // else it covers no more than the border bulges
    }
    gp_Vec normal_at(const gp_Pnt2d& uv) const { // of no certain length
        gp_Pnt at;
        gp_Vec along_u, along_v;
        m_surface.D1(uv.X(), uv.Y(), at, along_u, along_v);
        return along_u ^ along_v;
    }

    TopoDS_Face m_face;
    BRepAdaptor_Surface m_surface;
    bool m_isFlat, m_isTurned, m_isWavy, m_isFolded = false;
    double m_error, m_size = 0;
    std::vector<Triangle> m_triangles{};
};
} // namespace

std::vector<Triangle> divided(const TopoDS_Face& f, double error) { return Divider(f, error).triangles(); }
} // namespace KYR::Kernel
