// Inside of host/kernel: which parameters lie on a face. On a flat one each loop is asked by itself, and only about
// what is near it: some panels have hundreds of holes.
#pragma once
#include <BRepAdaptor_Surface.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <Precision.hxx>
#include <TopoDS_Face.hxx>
#include <cmath>
#include <gp_Pnt2d.hxx>
#include <memory>
#include <vector>

namespace KYR::Kernel {
class FaceBorder {
  public:
    explicit FaceBorder(const TopoDS_Face&); // with its border in u and v
    // In, out or on it. Beside free-form borders only the kernel can tell, which takes long; quickly that is unknown.
    TopAbs_State side(const gp_Pnt2d&, bool quickly = false) const;

  private:
    struct Stretch { // straight, or an arc between the same ends
        gp_XY start, end;
        gp_XY middle{};
        double radius = 0, turn = 0; // radians, to the left
        double error = 0;            // by which it may miss the border

        double area() const; // that it sweeps round the origin, twice
        double distance(const gp_XY&) const;
        bool is_crossed(const gp_XY&) const; // by a line from there along u; once more between an arc and its chord
    };
    struct Frame { // in which a loop is drawn. A tube is unrolled, other bent faces are as wide as they are high
        gp_XY origin{0, 0}, size{1, 1}, turn{HUGE_VAL, HUGE_VAL};
        double near = Precision::Confusion(); // less than that tells no two places apart
        bool is_exact = true;
        gp_XY operator()(const gp_Pnt2d& p) const {
            return {(p.X() - origin.X()) / size.X(), (p.Y() - origin.Y()) / size.Y()};
        }
    };
    struct Loop {
        TopoDS_Face face; // that it bounds alone
        gp_XY low, high;
        Frame frame{};
        bool is_hole = false;
        std::vector<Stretch> stretches{}; // none: it has gaps
        mutable std::unique_ptr<const BRepTopAdaptor_FClass2d> kernel{};

        void draw();
        TopAbs_State side(const gp_Pnt2d&) const;
        TopAbs_State ask_kernel(const gp_Pnt2d&) const;
    };
    static Loop round_bent(const TopoDS_Face&, const BRepAdaptor_Surface&);
    std::vector<Loop> m_loops;
};
} // namespace KYR::Kernel
