// Triangles of bodies.
#include "host/kernel/facets.h"
#include "host/kernel/occ.h"
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <BRep_Tool.hxx>
#include <Poly_Triangulation.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

std::vector<BV_triangle> BV_TOPOL_facet(BV_ENTITY_t e, double deviation) {
    return occ_call("BV_TOPOL_facet", [&] {
        constexpr double widest_angle = 20 * degrees;
        // The mesher writes into the shape; bodies share theirs with their copies.
        const TopoDS_Shape shape = BRepBuilderAPI_Copy(occ_shape(e), false, false).Shape();
        BRepMesh_IncrementalMesh(shape, deviation, false, widest_angle, false);
        std::vector<BV_triangle> out;
        for (TopExp_Explorer x(shape, TopAbs_FACE); x.More(); x.Next()) {
            TopLoc_Location at;
            const Handle(Poly_Triangulation) mesh = BRep_Tool::Triangulation(TopoDS::Face(x.Current()), at);
            if (mesh.IsNull()) continue;
            const bool reversed = x.Current().Orientation() == TopAbs_REVERSED;
            const auto node = [&](int n) {
                const gp_Pnt p = mesh->Node(n).Transformed(at.Transformation());
                return Point3{p.X(), p.Y(), p.Z()};
            };
            for (int i = 1; i <= mesh->NbTriangles(); ++i) {
                int a, b, c;
                mesh->Triangle(i).Get(a, b, c);
                if (reversed) std::swap(b, c);
                out.push_back({node(a), node(b), node(c)});
            }
        }
        return out;
    }, e);
}
