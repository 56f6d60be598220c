// Shapes as triangles.
#include "host/kernel/triangles.h"
#include "host/kernel/divided_face.h"
#include "host/kernel/occ.h"
#include "host/kernel/shape/sheet.h"
#include "host/system/lists.h"
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <BRep_Tool.hxx>
#include <IMeshTools_Parameters.hxx>
#include <Poly_Triangulation.hxx>
#include <ShapeFix_Shape.hxx>
#include <TopExp_Explorer.hxx>
#include <algorithm>

namespace KYR::Kernel {
static bool is_sliver(const TopoDS_Face& f) { // so small, or narrow, that it is not missed
    constexpr double least_area = 1e-12;
    double width = 2.54e-5; // the distance tolerance of parts; its ends may have shrunk to points that are as wide
    for (TopExp_Explorer v(f, TopAbs_VERTEX); v.More(); v.Next())
        width = std::max(width, 2 * BRep_Tool::Tolerance(TopoDS::Vertex(v.Current())));
    return Shape::area_of(f) <= std::max(least_area, width * Shape::size_of(f));
}

// For each face; none of those at which the library fails. A copy takes the mesh: the shape itself is shared, and would
// carry it into the part file.
static std::vector<std::vector<Triangle>> mesh_of(const TopoDS_Shape& s, double error, double enlarged = 1) {
    gp_Trsf enlarge;
    enlarge.SetScale(gp::Origin(), enlarged);
    const TopoDS_Shape copy = BRepBuilderAPI_Transform(s, enlarge, true).Shape();
    IMeshTools_Parameters how;
    how.Deflection = error * enlarged;
    how.Angle = bend;
    BRepMesh_IncrementalMesh(copy, how);
    std::vector<std::vector<Triangle>> of_faces;
    for (const TopoDS_Face& f : Shape::faces_of(copy)) {
        TopLoc_Location place;
        const Handle(Poly_Triangulation) mesh = BRep_Tool::Triangulation(f, place);
        const bool turned = f.Orientation() == TopAbs_REVERSED;
        const int face = static_cast<int>(of_faces.size());
        of_faces.emplace_back();
        for (int i = 1; !mesh.IsNull() && i <= mesh->NbTriangles(); ++i) {
            int n[3];
            mesh->Triangle(i).Get(n[0], n[1], n[2]);
            const auto corner = [&](int k) { return occ_point(mesh->Node(n[k]).Transformed(place)) * (1 / enlarged); };
            of_faces.back().push_back({corner(0), corner(turned ? 2 : 1), corner(turned ? 1 : 2), face});
        }
    }
    return of_faces;
}
// Where two surfaces hardly part, the border may cross itself at any step.
static TopoDS_Shape repaired(const TopoDS_Face& f) {
    ShapeFix_Shape fix(BRepBuilderAPI_Copy(f).Shape());
    fix.Perform();
    return fix.Shape();
}
std::vector<Triangle> triangles_of(const TopoDS_Shape& s, double error) {
    const Shape::Faces faces = Shape::faces_of(s);
    std::vector<std::vector<Triangle>> of_faces =
        each(faces, [error](const TopoDS_Face& f) { return divided(f, error); });
    Shape::Faces others;
    for (std::size_t i = 0; i < faces.size(); ++i)
        if (of_faces[i].empty()) others.push_back(faces[i]);
    // In metres the library fails at small faces, as its tolerances are made for millimetres. Then again it finds fault
    // with a border that crosses itself by less than it sees in metres.
    constexpr double millimetres = 1024; // a power of two, so that the corners come back exactly
    std::vector<std::vector<Triangle>> meshed;
    if (!others.empty()) meshed = mesh_of(Shape::compound_of(others), error, millimetres);
    std::vector<Triangle> triangles;
    for (std::size_t i = 0, other = 0; i < faces.size(); ++i) {
        if (of_faces[i].empty()) of_faces[i] = std::move(meshed[other++]);
        if (of_faces[i].empty() && !is_sliver(faces[i])) { // at the tip of a narrow one it does so at some steps
            for (const double coarser : {1., 5., 25.})
                if (of_faces[i].empty()) of_faces[i] = in_one(mesh_of(faces[i], coarser * error));
            if (of_faces[i].empty()) of_faces[i] = in_one(mesh_of(repaired(faces[i]), error));
            if (of_faces[i].empty())
                occ_raise("triangles_of", BV_ERROR_failed, "one of its faces cannot be divided into triangles");
        }
        for (Triangle& t : of_faces[i])
            if (length(cross(t.b - t.a, t.c - t.a)) > 1e-30) // those at a pole may have no width
                t.face = static_cast<int>(i), triangles.push_back(t);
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
