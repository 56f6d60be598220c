// Inside of host/kernel: the volume of solids whose faces meet only within the tolerances of their edges.
#pragma once
#include <TopoDS_Face.hxx>
#include <gp_XYZ.hxx>
#include <optional>

namespace KYR::Kernel {
struct Volume {
    double amount = 0;
    gp_XYZ moment; // the centre times the amount
};
Volume volume_of(const TopoDS_Shape&, double accuracy);
// Else a face lies on the wrong side of its border or is twisted there, and the volume depends on the apex.
bool is_closed_all_round(const TopoDS_Shape& solid);

// A flat face with straight and round edges, without a misfit: the triangles between one corner and all edges, with
// what lies between a round edge and its chord, measure it exactly, and at once where it has a thousand holes.
struct FlatFace {
    double area;
    gp_XYZ moment; // the centre times the area
    Volume cone;   // from the apex to the face
};
std::optional<FlatFace> flat_face_of(const TopoDS_Face&, const gp_XYZ& apex = {});

// All of its faces are flat and all edges straight: a few points measure it exactly, many times faster than the search
// for a given accuracy does.
bool is_angular(const TopoDS_Shape&);
} // namespace KYR::Kernel
