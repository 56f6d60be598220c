// Inside of host/kernel: a free-form surface as a net of places. Open CASCADE searches all of such a surface whenever
// it is asked for the nearest point or for a line; from the net a few steps lead there.
#pragma once
#include "host/math/box_tree.h"
#include <BRepAdaptor_Surface.hxx>
#include <array>
#include <gp_Lin.hxx>
#include <gp_Pnt2d.hxx>
#include <optional>
#include <vector>

namespace KYR::Kernel {
class SurfaceNet {
  public:
    explicit SurfaceNet(const BRepAdaptor_Surface&); // which outlives it

    struct Place {
        gp_Pnt2d uv;
        gp_Pnt point;
    };
    // Where the surface comes nearer than anywhere around, as far as that is no farther away than `within`.
    std::vector<Place> feet(const gp_Pnt&, double within) const;
    std::vector<Place> farthest_along(const gp_Dir&) const;      // than anywhere around
    std::vector<Place> met_by(const gp_Lin&, double from) const; // beyond that place on the line

  private:
    struct Knot {
        gp_Pnt2d uv;
        Point3 point;
        Vector3 normal; // unit; 0 at a pole
    };
    struct Mesh {
        std::array<const Knot*, 4> corners; // going round
        Knot centre;
        double width, turn, sag; // how much the surface turns within it, and how far it lies off the straight mesh
    };
    Knot knot_at(const gp_Pnt2d&) const;
    Mesh mesh_between(const std::array<const Knot*, 4>&) const;
    void meet(const Mesh&, const gp_Lin&, int depth, std::vector<Place>&) const;
    std::size_t index(std::size_t i, std::size_t j) const { return i * m_v.size() + j; }
    struct Aim { // a point, or one that is endlessly far away
        gp_Vec place;
        bool is_far;
        gp_Vec way_to(const gp_Pnt& p) const { return is_far ? -place : gp_Vec(p.XYZ()) - place; }
        double distance(const gp_Pnt& p) const { return is_far ? -(place * gp_Vec(p.XYZ())) : way_to(p).Magnitude(); }
    };
    std::vector<Place> nearest_to(const Aim&, double within) const;
    gp_Pnt2d within_limits(const gp_Pnt2d&) const;
    void add(std::vector<Place>&, const std::optional<gp_Pnt2d>&) const; // unless it is there
    std::optional<gp_Pnt2d> foot_from(gp_Pnt2d, const Aim&) const;
    std::optional<gp_Pnt2d> meeting_from(gp_Pnt2d, const gp_Lin&) const;

    const BRepAdaptor_Surface& m_surface;
    std::vector<double> m_u, m_v;
    std::vector<Knot> m_knots; // at each u, for each v
    std::vector<Mesh> m_meshes;
    BoxTree m_tree;
    double m_width; // of the widest mesh
};
} // namespace KYR::Kernel
