// Leaves out pairs of which triangles tell that they are apart.
#include "host/kernel/shape/crossings.h"
#include "host/kernel/closest.h"
#include <BOPDS_DS.hxx>
#include <BOPDS_Iterator.hxx>
#include <BOPDS_Tools.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <TopoDS.hxx>

namespace KYR::Shape {
namespace {
bool takes_long(const TopoDS_Edge& e, const TopoDS_Face& f) {
    return !BRep_Tool::Degenerated(e) && BRepAdaptor_Curve(e).GetType() != GeomAbs_Line &&
           BRepAdaptor_Surface(f, false).GetType() >= GeomAbs_BezierSurface;
}
bool lie_apart(const TopoDS_Edge& e, const TopoDS_Face& f, double tolerance) {
    const auto line = Kernel::facets_of(e), face = Kernel::facets_of(f);
    const double reach = line->error + face->error + tolerance;
    bool are_near = false;
    BoxTree::each_near_pair(
        line->tree, face->tree, [&] { return are_near ? -1 : reach; },
        [&](int i, int k) { are_near = closest_points(line->triangles[i], face->triangles[k]).distance <= reach; });
    return !are_near;
}

class Pairs : public BOPDS_Iterator {
    using BOPDS_Iterator::BOPDS_Iterator;
    void Intersect(const Handle(IntTools_Context) & context, bool oriented_boxes, double tolerance) override {
        BOPDS_Iterator::Intersect(context, oriented_boxes, tolerance);
        BOPDS_VectorOfPair& lines_and_faces = myLists(BOPDS_Tools::TypeToInteger(TopAbs_EDGE, TopAbs_FACE));
        BOPDS_VectorOfPair left;
        for (const BOPDS_Pair& pair : lines_and_faces) {
            int line, face;
            pair.Indices(line, face);
            if (myDS->Shape(line).ShapeType() == TopAbs_FACE) std::swap(line, face);
            const TopoDS_Edge& e = TopoDS::Edge(myDS->Shape(line));
            const TopoDS_Face& f = TopoDS::Face(myDS->Shape(face));
            if (!takes_long(e, f) || !lie_apart(e, f, tolerance + BRep_Tool::Tolerance(e) + BRep_Tool::Tolerance(f)))
                left.Append(pair);
        }
        lines_and_faces = left;
    }
};
} // namespace

Crossings::Crossings(const TopTools_ListOfShape& some, const TopTools_ListOfShape& others, double tolerance) {
    for (const TopTools_ListOfShape* shapes : {&some, &others})
        for (const TopoDS_Shape& s : *shapes) myArguments.Append(s);
    SetNonDestructive(true);
    SetFuzzyValue(tolerance);
    Perform();
}
void Crossings::Init(const Message_ProgressRange& progress) {
    BOPAlgo_PaveFiller::Init(progress);
    delete myIterator;
    myIterator = new Pairs(myAllocator);
    myIterator->SetRunParallel(myRunParallel);
    myIterator->SetDS(myDS);
    myIterator->Prepare(myContext, myUseOBB, myFuzzyValue);
}
} // namespace KYR::Shape
