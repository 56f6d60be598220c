// Inside of host/kernel: the volume of solids whose faces meet only within the tolerances of their edges.
#pragma once
#include <TopoDS_Shape.hxx>
#include <gp_XYZ.hxx>

namespace KYR::Kernel {
struct Volume {
    double amount = 0;
    gp_XYZ moment; // the centre times the amount
};
Volume volume_of(const TopoDS_Shape&, double accuracy);

// All of its faces are flat and all edges straight: a few points measure it exactly, many times faster than the search
// for a given accuracy does.
bool is_angular(const TopoDS_Shape&);
} // namespace KYR::Kernel
