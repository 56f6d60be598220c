// Leaves out pairs of which triangles tell that they are apart.
#include "host/kernel/shape/crossings.h"
#include "host/kernel/closest.h"
#include <BOPDS_DS.hxx>
#include <BOPDS_Iterator.hxx>
#include <BOPDS_Tools.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <TopoDS.hxx>
#include <algorithm>

namespace KYR::Shape {
namespace {
double way_to(const BRepAdaptor_Surface& plain, const gp_Pnt& p) {
    const auto from = [&](const auto& surface) {
        double u, v;
        ElSLib::Parameters(surface, p, u, v);
        return ElSLib::Value(u, v, surface).Distance(p);
    };
    switch (plain.GetType()) {
    case GeomAbs_Plane:
        return plain.Plane().Distance(p);
    case GeomAbs_Cylinder:
        return from(plain.Cylinder());
    case GeomAbs_Cone:
        return from(plain.Cone());
    case GeomAbs_Sphere:
        return from(plain.Sphere());
    default:
        return from(plain.Torus());
    }
}
struct Line {
    BRepAdaptor_Curve curve;
    double speed; // no more than that
};
// All of a stretch lies farther than that from a plain surface.
bool stays_off(const Line& line, double from, double to, const BRepAdaptor_Surface& plain, double reach) {
    constexpr double least = 1e-5; // so near they are taken to meet
    const double middle = (from + to) / 2, half = line.speed * (to - from) / 2,
                 off = way_to(plain, line.curve.Value(middle)) - reach;
    return off > half || (off > 0 && half > least && stays_off(line, from, middle, plain, reach) &&
                          stays_off(line, middle, to, plain, reach));
}
bool lie_apart(const TopoDS_Edge& e, const TopoDS_Face& f, double tolerance) {
    if (BRep_Tool::Degenerated(e)) return false;
    const BRepAdaptor_Curve curve(e);
    if (curve.GetType() == GeomAbs_Line) return false; // told quickly
    if (const BRepAdaptor_Surface surface(f, false); surface.GetType() <= GeomAbs_Torus) {
        constexpr double step = 1e-6;
        return stays_off({curve, step / curve.Resolution(step)}, curve.FirstParameter(), curve.LastParameter(), surface,
                         tolerance);
    }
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
            if (!lie_apart(e, f, tolerance + BRep_Tool::Tolerance(e) + BRep_Tool::Tolerance(f))) left.Append(pair);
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
