// Inside of host/kernel: which parameters lie on a face. On a flat one each loop is asked by itself, and only about
// what is near it: some panels have hundreds of holes.
#pragma once
#include <BRepTopAdaptor_FClass2d.hxx>
#include <TopoDS_Face.hxx>
#include <algorithm>
#include <gp_Pnt2d.hxx>
#include <memory>
#include <vector>

namespace KYR::Kernel {
class FaceBorder {
  public:
    explicit FaceBorder(const TopoDS_Face&);
    TopAbs_State side(const gp_Pnt2d&) const; // in, out or on it
    bool is_reckoned() const {                // else it takes long to tell where a point lies that is on it
        return std::ranges::none_of(m_loops, [](const Loop& l) { return bool(l.kernel); });
    }

  private:
    struct Stretch { // straight, or an arc between the same ends
        gp_XY start, end;
        gp_XY middle{};
        double radius = 0, turn = 0; // radians, to the left

        double area() const; // that it sweeps round the origin, twice
        double distance(const gp_XY&) const;
        bool is_crossed(const gp_XY&) const; // by a line from there along u; once more between an arc and its chord
    };
    struct Loop {
        double u0, u1, v0, v1;
        std::vector<Stretch> stretches;                          // of lines and circles, or else
        std::unique_ptr<const BRepTopAdaptor_FClass2d> kernel{}; // the kernel tells
        bool is_hole = false;

        TopAbs_State side_of(const gp_Pnt2d&) const;
    };
    static std::vector<Stretch> stretches_of(const TopoDS_Face&); // none: it has other curves, or gaps
    std::vector<Loop> m_loops;                                    // the only one of a bent face has no limits
};
} // namespace KYR::Kernel
