// Faces that share their edges from the start need neither be sewn nor cut.
#include "host/kernel/polyhedron.h"
#include "host/kernel/occ.h"
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRep_Builder.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Vertex.hxx>
#include <gp_Pln.hxx>
#include <map>

BV_ENTITY_t BV_BODY_create_solid_polyhedron(const std::vector<Point3>& corners, const std::vector<BV_polygon>& faces) {
    return occ_call("BV_BODY_create_solid_polyhedron", [&] {
        std::vector<TopoDS_Vertex> vertices;
        for (const Point3& p : corners) vertices.push_back(BRepBuilderAPI_MakeVertex(occ_point(p)));
        std::map<std::pair<std::size_t, std::size_t>, TopoDS_Edge> edges;
        const auto edge = [&](std::size_t from, std::size_t to) {
            TopoDS_Edge& e = edges[std::minmax(from, to)];
            if (e.IsNull()) e = BRepBuilderAPI_MakeEdge(vertices[std::min(from, to)], vertices[std::max(from, to)]);
            return TopoDS::Edge(e.Oriented(from < to ? TopAbs_FORWARD : TopAbs_REVERSED));
        };
        const BRep_Builder build;
        TopoDS_Shell shell;
        build.MakeShell(shell);
        for (const BV_polygon& loops : faces) {
            std::vector<TopoDS_Wire> wires;
            for (const auto& loop : loops) {
                BRepBuilderAPI_MakeWire wire;
                for (std::size_t i = 0; i < loop.size(); ++i) wire.Add(edge(loop[i], loop[(i + 1) % loop.size()]));
                wires.push_back(wire);
            }
            const std::vector<std::size_t>& outline = loops.at(0);
            Vector3 normal;
            for (std::size_t i = 2; i < outline.size(); ++i)
                normal = normal + cross(corners[outline[i - 1]] - corners[outline[0]],
                                        corners[outline[i]] - corners[outline[0]]);
            const gp_Ax3 frame(occ_point(corners[outline[0]]), occ_direction(normal),
                               occ_direction(corners[outline[1]] - corners[outline[0]]));
            BRepBuilderAPI_MakeFace face(gp_Pln(frame), wires[0], false); // the outline runs round the normal
            for (std::size_t i = 1; i < wires.size(); ++i) face.Add(wires[i]);
            build.Add(shell, face.Face());
        }
        shell.Closed(true);
        return occ_new_body(BRepBuilderAPI_MakeSolid(shell));
    });
}
