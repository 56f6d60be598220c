// A cut that ends inside a face stays there as an edge with the same face on either side.
#include "host/geometry/heal.h"
#include "host/kernel/operation.h"
#include <BRep_Tool.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Wire.hxx>

using namespace KYR::Shape;

static TopoDS_Face without_loose_edges(const TopoDS_Face& face) {
    const EdgeFaces uses = edge_faces({face});
    const auto is_loose = [&](const TopoDS_Edge& e) {
        return e.Orientation() == TopAbs_INTERNAL ||
               (uses.FindFromKey(e).Extent() == 2 && !BRep_Tool::IsClosed(e, face));
    };
    BRep_Builder build;
    TopoDS_Face now = TopoDS::Face(face.EmptyCopied().Oriented(TopAbs_FORWARD));
    bool fewer = false;
    for (TopoDS_Iterator w(face.Oriented(TopAbs_FORWARD)); w.More(); w.Next()) {
        if (w.Value().ShapeType() != TopAbs_WIRE) continue;
        TopoDS_Wire wire;
        build.MakeWire(wire);
        for (TopoDS_Iterator e(w.Value()); e.More(); e.Next())
            if (is_loose(TopoDS::Edge(e.Value())))
                fewer = true;
            else
                build.Add(wire, e.Value());
        if (wire.NbChildren()) build.Add(now, wire);
    }
    return fewer ? TopoDS::Face(now.Oriented(face.Orientation())) : face;
}

void KYR::Join::HealGeometryOfBody(BV_ENTITY_t body) {
    occ_change("HealGeometryOfBody", body, [&]() -> Changed {
        const Handle(BRepTools_History) history = new BRepTools_History;
        for (const TopoDS_Face& f : occ_faces_of(body))
            if (const TopoDS_Face now = without_loose_edges(f); !now.IsSame(f)) history->AddModified(f, now);
        return {rebuilt(occ_shape(body), history), history};
    });
}
