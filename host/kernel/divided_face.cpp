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
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>

namespace KYR::Kernel {
namespace {
struct Corner {
    Point3 at;
    double u, v;
    int next = 0; // along the border
};
using Border = std::vector<Corner>;

class Divider {
  public:
    Divider(const TopoDS_Face& f, double error)
        : m_face(TopoDS::Face(f.Oriented(TopAbs_FORWARD))), m_surface(f, false),
          m_isFlat(m_surface.GetType() == GeomAbs_Plane), m_isTurned(f.Orientation() == TopAbs_REVERSED),
          m_isBall(m_surface.GetType() == GeomAbs_Sphere), m_error(m_isBall ? error / 2 : error) {
    } // it bulges both ways
    std::vector<Triangle> triangles() {
        if (!is_known()) return {};
        std::vector<Border> loops;
        int count = 0;
        for (TopoDS_Iterator wire(m_face); wire.More(); wire.Next()) {
            Border& loop = loops.emplace_back(loop_of(wire.Value()));
            if (loop.size() < 3) return {};
            for (Corner& c : loop) c.next = ++count;
            loop.back().next = count - static_cast<int>(loop.size());
        }
        const Border all = in_one(loops);
        const double wide = m_isFlat || m_isBall ? 1 : 1000; // tubes and cones are straight along their axis
        const auto outline = each(loops, [wide](const Border& loop) {
            return each(loop, [wide](const Corner& c) { return Point3{wide * c.u, c.v, 0}; });
        });
        for (const std::array<int, 3>& t : Math::divided(outline)) {
            std::array<bool, 3> is_border;
            for (const int i : {0, 1, 2}) is_border[i] = all[t[i]].next == t[(i + 1) % 3];
            add({&all[t[0]], &all[t[1]], &all[t[2]]}, is_border);
        }
        if (m_isBeside) return {};
        return std::move(m_triangles);
    }

  private:
    bool is_known() const { // others need corners that lie closer to each other here than there
        if (m_surface.GetType() <= GeomAbs_Cone) return true;
        const auto is_rim = [&](const TopoDS_Edge& e) {
            return !BRep_Tool::Degenerated(e) && !BRep_Tool::IsClosed(e, m_face);
        };
        return m_isBall && std::ranges::none_of(Shape::edges_of(m_face), is_rim);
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
        if (BRep_Tool::Degenerated(e)) { // a pole, or the tip of a cone
            add(from, first);
            add(to, last);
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
    Corner between(const Corner& a, const Corner& b) const {
        const double u = (a.u + b.u) / 2, v = (a.v + b.v) / 2;
        return {occ_point(m_surface.Value(u, v)), u, v};
    }
    // How far the face rises above a side, as a share of what it may.
    double bulge(const Corner& a, const Corner& b) const {
        gp_Pnt middle;
        gp_Vec along_u, along_v;
        m_surface.D1((a.u + b.u) / 2, (a.v + b.v) / 2, middle, along_u, along_v);
        const Point3 p = occ_point(middle);
        const double length = distance(a.at, p) + distance(p, b.at),
                     off = std::abs(dot(p - Math::middle(a.at, b.at), unit(occ_vector(along_u ^ along_v), 1e-30)));
        return std::max(off / m_error, length > 5 * m_error ? 4 * off / length / bend : 0);
    }
    void add(const std::array<const Corner*, 3>& corners, const std::array<bool, 3>& is_border, int halved = 0) {
        constexpr int most_times = 25;
        double most = 1;
        std::size_t side = 3;
        for (std::size_t i = 0; i < 3 && !m_isFlat; ++i)
            if (!is_border[i])
                if (const double off = bulge(*corners[i], *corners[(i + 1) % 3]); off > most) most = off, side = i;
        const auto [a, b, c] = std::array{corners[side % 3], corners[(side + 1) % 3], corners[(side + 2) % 3]};
        if (halved == most_times)
            m_isBeside = true;
        else if (side < 3) {
            const Corner middle = between(*a, *b);
            add({a, &middle, c}, {false, false, is_border[(side + 2) % 3]}, halved + 1);
            add({&middle, b, c}, {false, is_border[(side + 1) % 3], false}, halved + 1);
        } else if (a->at != b->at && b->at != c->at && c->at != a->at) // else it lies at a pole
            m_triangles.push_back({a->at, m_isTurned ? c->at : b->at, m_isTurned ? b->at : c->at, 0});
    }

    TopoDS_Face m_face;
    BRepAdaptor_Surface m_surface;
    bool m_isFlat, m_isTurned, m_isBall;
    bool m_isBeside = false; // its border lies beside it, as in some files
    double m_error;
    std::vector<Triangle> m_triangles{};
};
} // namespace

std::vector<Triangle> divided(const TopoDS_Face& f, double error) { return Divider(f, error).triangles(); }
} // namespace KYR::Kernel
