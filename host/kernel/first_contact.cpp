// Where faces or edges touch. Open CASCADE would find the same place, after it has compared all their corners, edges
// and faces with each other, which takes long.
#include "host/kernel/closest.h"
#include "host/kernel/nearest.h"
#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>
#include <TopExp.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>
#include <algorithm>

namespace KYR::Kernel {
namespace {
constexpr double near = 2e-7;
struct Bounds { // of a face or edge, in the order of the library
    const Pieces& pieces;
    int place;
    std::vector<gp_Pnt> corners{};
    std::vector<int> sides{};

    Bounds(const Pieces& p, int at) : pieces(p), place(at) {
        TopTools_IndexedMapOfShape found;
        TopExp::MapShapes(p.at(at), TopAbs_VERTEX, found);
        for (int i = 1; i <= found.Extent(); ++i) corners.push_back(BRep_Tool::Pnt(TopoDS::Vertex(found(i))));
        found.Clear();
        TopExp::MapShapes(p.at(at), TopAbs_EDGE, found);
        for (int i = 1; i <= found.Extent(); ++i) sides.push_back(p.find(found(i)));
    }
    bool is_face() const { return pieces.faces().contains(place); }
};

class FirstContact {
  public:
    FirstContact(const Bounds& a, const Bounds& b) {
        const auto at_corners = [&] {
            return std::ranges::any_of(a.corners, [&](const gp_Pnt& p) {
                return std::ranges::any_of(b.corners, [&](const gp_Pnt& q) { return meet_at(p, q, false); });
            });
        };
        const auto in_faces = [&](const Bounds& of_corners, const Bounds& face, bool turned) {
            return face.is_face() && lies_on(of_corners.corners, face, {face.place}, turned);
        };
        at_corners() || lies_on(a.corners, b, b.sides, false) || lies_on(b.corners, a, a.sides, true) ||
            in_faces(a, b, false) || in_faces(b, a, true) || sides_cross(a, b);
    }
    const std::optional<Closest>& found() const { return m_found; }

  private:
    // Of places that are a hair apart the library takes the nearest: that is left to it.
    bool meet_at(const gp_Pnt& p, const gp_Pnt& q, bool turned) {
        constexpr double touching = 1e-12;
        const double d = p.Distance(q);
        if (d > near) return false;
        if (d <= touching) m_found = turned ? Closest{d, q, p} : Closest{d, p, q};
        return true;
    }
    bool lies_on(const std::vector<gp_Pnt>& corners, const Bounds& other, const std::vector<int>& places, bool turned) {
        const auto is_on = [&](const gp_Pnt& p, int place) {
            const Foot f = nearest_on(other.pieces, place, p, near);
            return f.place && meet_at(p, f.point, turned);
        };
        // The library goes through the places of the second for each of the first.
        if (turned)
            return std::ranges::any_of(places, [&](int place) {
                return std::ranges::any_of(corners, [&](const gp_Pnt& p) { return is_on(p, place); });
            });
        return std::ranges::any_of(corners, [&](const gp_Pnt& p) {
            return std::ranges::any_of(places, [&](int place) { return is_on(p, place); });
        });
    }
    bool sides_cross(const Bounds& a, const Bounds& b) {
        for (const int i : a.sides)
            for (const int j : b.sides) {
                if (a.pieces.box_of(i).Distance(b.pieces.box_of(j)) > near) continue;
                const BRepAdaptor_Curve first(TopoDS::Edge(a.pieces.at(i))), second(TopoDS::Edge(b.pieces.at(j)));
                if (first.GetType() != GeomAbs_Line || second.GetType() != GeomAbs_Line) return true; // it may know
                const gp_Vec u = first.Line().Direction(), v = second.Line().Direction(), n = u ^ v,
                             between(first.Line().Location(), second.Line().Location());
                if (n.Magnitude() < 1e-9) continue; // they would touch at a corner of one of them
                const double s = (between ^ v) * n / n.SquareMagnitude(), t = (between ^ u) * n / n.SquareMagnitude();
                if (s > first.FirstParameter() && s < first.LastParameter() && t > second.FirstParameter() &&
                    t < second.LastParameter() && meet_at(first.Value(s), second.Value(t), false))
                    return true;
            }
        return false;
    }

    std::optional<Closest> m_found;
};
} // namespace

std::optional<Closest> first_contact(const Pieces& a, int at, const Pieces& b, int on) {
    if (a.box_of(at).Distance(b.box_of(on)) > near) return {};
    return FirstContact(Bounds(a, at), Bounds(b, on)).found();
}
} // namespace KYR::Kernel
