// Inside of host/kernel: how much a flat face, or one of a tube or cone, measures.
#pragma once
#include <TopoDS_Face.hxx>
#include <gp_XYZ.hxx>
#include <optional>

namespace KYR::Kernel {
struct Volume {
    double amount = 0;
    gp_XYZ moment; // the centre times the amount
};
struct PlainFace { // a flat face, or one of a tube or cone
    double area;
    gp_XYZ moment;         // the centre times the area
    Volume cone;           // from the apex to the face
    bool is_exact = false; // its edges lie right on it
};
std::optional<PlainFace> plain_face_of(const TopoDS_Face&, const gp_XYZ& apex = {}); // none: another face

inline bool bounds_a_side(const TopoDS_Shape& face_or_edge) {
    return face_or_edge.Orientation() == TopAbs_FORWARD || face_or_edge.Orientation() == TopAbs_REVERSED;
}
} // namespace KYR::Kernel
