// Shapes as triangles.
#include "host/kernel/triangles.h"
#include "host/kernel/occ.h"
#include "host/kernel/shape/sheet.h"
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepGProp.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <BRep_Tool.hxx>
#include <GProp_GProps.hxx>
#include <Poly_Triangulation.hxx>

namespace KYR::Kernel {
static constexpr double least_area = 1e-12; // m2; a sliver that is smaller is not missed
static double area_of(const TopoDS_Face& f) {
    GProp_GProps props;
    BRepGProp::SurfaceProperties(f, props);
    return props.Mass();
}

std::vector<Triangle> triangles_of(const TopoDS_Shape& s, double error) {
    // A copy takes the mesh: the shape itself is shared, and would carry it into the part file.
    const TopoDS_Shape copy = BRepBuilderAPI_Copy(s, false, false).Shape();
    BRepMesh_IncrementalMesh(copy, error, false, 0.35, false);
    std::vector<Triangle> triangles;
    int face = 0;
    for (const TopoDS_Face& f : Shape::faces_of(copy)) {
        TopLoc_Location place;
        Handle(Poly_Triangulation) mesh = BRep_Tool::Triangulation(f, place);
        if (mesh.IsNull()) { // alone, or a little coarser, it may succeed
            BRepMesh_IncrementalMesh(f, 2 * error, false, 0.35, false);
            mesh = BRep_Tool::Triangulation(f, place);
        }
        if (mesh.IsNull() && area_of(f) > least_area)
            occ_raise("triangles_of", BV_ERROR_failed, "one of its faces cannot be divided into triangles");
        const bool turned = f.Orientation() == TopAbs_REVERSED;
        for (int i = 1; !mesh.IsNull() && i <= mesh->NbTriangles(); ++i) {
            int n[3];
            mesh->Triangle(i).Get(n[0], n[1], n[2]);
            const auto corner = [&](int k) { return occ_point(mesh->Node(n[k]).Transformed(place)); };
            triangles.push_back({corner(0), corner(turned ? 2 : 1), corner(turned ? 1 : 2), face});
        }
        ++face;
    }
    return triangles;
}
BoxTree tree_of(const std::vector<Triangle>& triangles) {
    std::vector<Box3> boxes;
    for (const Triangle& t : triangles) {
        boxes.push_back({t.a, t.a});
        grow(boxes.back(), t.b);
        grow(boxes.back(), t.c);
    }
    return BoxTree(std::move(boxes));
}
} // namespace KYR::Kernel
