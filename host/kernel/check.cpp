// The check of a body: whether its pieces hang together, and whether they cross each other or themselves.
#include "host/kernel/measure.h"
#include "host/kernel/measured.h"
#include "host/kernel/shape/sheet.h"
#include "host/kernel/table.h"
#include "host/kernel/triangles.h"
#include "host/kernel/volume.h"
#include <BOPAlgo_CheckerSI.hxx>
#include <BOPDS_DS.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepCheck_Result.hxx>
#include <BRepLib.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <set>

using namespace KYR::Kernel;
namespace Shape = KYR::Shape;

namespace {
bool share_a_corner(const Triangle& x, const Triangle& y) {
    for (const Point3& p : {x.a, x.b, x.c})
        for (const Point3& q : {y.a, y.b, y.c})
            if (distance(p, q) < 1e-9) return true;
    return false;
}
// Corners of one lie on both sides of the other, and clearly: the net is not exact.
bool straddles(const Triangle& plane, const Triangle& t, double error) {
    const Vector3 n = cross(plane.b - plane.a, plane.c - plane.a);
    const double clear = error * length(n);
    const auto [low, high] = std::minmax({dot(n, t.a - plane.a), dot(n, t.b - plane.a), dot(n, t.c - plane.a)});
    return low < -clear && high > clear;
}

// Places of faces that run through each other, or twice the same: through itself. The kernel's own search does not end
// where free-form faces touch smoothly, and takes a tip, where a face narrows to a point, for a crossing.
std::set<std::pair<int, int>> crossing_faces(const Pieces& pieces) {
    double error = 1e300; // a share of the smallest bent face
    for (int i = pieces.faces().first; i <= pieces.faces().last; ++i)
        if (BRepAdaptor_Surface(TopoDS::Face(pieces.at(i)), false).GetType() != GeomAbs_Plane)
            error = std::min(error, std::sqrt(pieces.box_of(i).SquareExtent()) / 300);
    error = std::clamp(error, 5e-6, std::max(5e-6, std::sqrt(pieces.box_of(0).SquareExtent()) / 1000));
    const std::vector<Triangle> net = triangles_of(pieces.at(0), error);
    const BoxTree tree = tree_of(net);
    std::set<std::pair<int, int>> found;
    BoxTree::each_near_pair(
        tree, tree, [] { return 0.; },
        [&](int i, int k) {
            const Triangle &x = net[i], &y = net[k];
            if (i < k && straddles(x, y, 2 * error) && straddles(y, x, 2 * error) && !share_a_corner(x, y) &&
                closest_points(x, y).distance == 0)
                found.insert(std::minmax(x.face + 1, y.face + 1));
        });
    return found;
}

// The analyzer holds each border of a face against each other one, and works out anew each time how it runs on a flat
// face. For a plate with hundreds of holes it gets a copy that knows.
TopoDS_Shape with_known_borders(const TopoDS_Shape& body) {
    constexpr int many = 50;
    const auto has_many_holes = [](const TopoDS_Shape& face) { return face.NbChildren() > many; };
    const Shape::Faces faces = Shape::faces_of(body);
    if (std::ranges::none_of(faces, has_many_holes)) return body;
    const TopoDS_Shape copy = BRepBuilderAPI_Copy(body, false, false).Shape();
    for (const TopoDS_Face& face : Shape::faces_of(copy))
        if (has_many_holes(face) && BRepAdaptor_Surface(face, false).GetType() == GeomAbs_Plane)
            for (const TopoDS_Edge& edge : Shape::edges_of(face)) BRepLib::BuildPCurveForEdgeOnPlane(edge, face);
    return copy;
}

// A face whose border crosses itself has no inside, and no sound net.
bool has_no_inside(const BRepCheck_Analyzer& analyzer, const TopoDS_Shape& piece) {
    if (piece.ShapeType() != TopAbs_FACE) return false;
    const BRepCheck_ListOfStatus& status = analyzer.Result(piece)->Status();
    return std::find(status.begin(), status.end(), BRepCheck_UnorientableShape) != status.end();
}

// Whether a shell is turned inside out is asked along a ray, which thin rings mislead. Their volume tells surely.
bool only_seems_turned(const BRepCheck_Analyzer& analyzer, const TopoDS_Shape& body) {
    const auto harmless = [](const BRepCheck_ListOfStatus& found) {
        return std::all_of(found.begin(), found.end(), [](BRepCheck_Status s) {
            return s == BRepCheck_NoError || s == BRepCheck_BadOrientationOfSubshape;
        });
    };
    for (const TopAbs_ShapeEnum type : {TopAbs_SOLID, TopAbs_SHELL})
        for (TopExp_Explorer x(body, type); x.More(); x.Next()) {
            const Handle(BRepCheck_Result)& r = analyzer.Result(x.Current());
            if (!harmless(r->Status())) return false;
            for (r->InitContextIterator(); r->MoreShapeInContext(); r->NextShapeInContext())
                if (!harmless(r->StatusOnShape())) return false;
        }
    return volume_of(body, 1e-6).amount > 0;
}
} // namespace

std::vector<BV_fault> BV_BODY_check(BV_ENTITY_t body, int max, bool find_crossings) {
    return occ_call("BV_BODY_check", body, [&] {
        const Found f = find_of_class("BV_BODY_check", body, BV_CLASS::body);
        std::vector<BV_fault> out;
        const auto add = [&](BV_FAULT state, int a, int b) {
            if (out.size() < static_cast<std::size_t>(std::max(max, 0)))
                out.push_back({state, f.number(a), b ? f.number(b) : BV_ENTITY_null});
        };
        const TopoDS_Shape shape = with_known_borders(f.shape());
        const BRepCheck_Analyzer analyzer(shape);
        if (!analyzer.IsValid()) {
            const Pieces pieces(shape); // in the same order as its own
            for (int i = 1; i <= pieces.size(); ++i) try {
                    if (const TopoDS_Shape& piece = pieces.at(i); !analyzer.IsValid(piece))
                        add(has_no_inside(analyzer, piece) ? BV_FAULT::self_crossing : BV_FAULT::invalid, i, 0);
                } catch (const Standard_NoSuchObject&) {} // the analyzer gave up before it came to this piece
            if (out.empty() && !only_seems_turned(analyzer, shape)) add(BV_FAULT::invalid, 0, 0);
        }
        if (out.empty() && f.shape().ShapeType() == TopAbs_SOLID && !is_angular(f.shape()) &&
            !is_closed_all_round(f.shape(), BV_BODY_ask_volume(body)))
            add(BV_FAULT::invalid, 0, 0);
        if (!find_crossings) return out;
        for (const auto& [a, b] : crossing_faces(f.pieces()))
            add(a == b ? BV_FAULT::self_crossing : BV_FAULT::faces_cross, a, a == b ? 0 : b);
        // Edges and vertices that lie on each other. The checker writes tolerances into what it is given.
        BRepBuilderAPI_Copy copy(f.shape(), false, false);
        constexpr int edges_and_faces = 4;
        BOPAlgo_CheckerSI crossings;
        crossings.SetLevelOfCheck(edges_and_faces);
        TopTools_ListOfShape arguments;
        arguments.Append(copy.Shape());
        crossings.SetArguments(arguments);
        crossings.SetNonDestructive(true);
        crossings.Perform();
        const Pieces copied(copy.Shape()); // in the same order as the original
        for (BOPDS_MapIteratorOfMapOfPair i(crossings.DS().Interferences()); i.More(); i.Next()) {
            int a, b;
            i.Value().Indices(a, b);
            const int on_a = copied.find(crossings.DS().Shape(a)), on_b = copied.find(crossings.DS().Shape(b));
            if (on_a && on_b) add(BV_FAULT::invalid, std::min(on_a, on_b), std::max(on_a, on_b));
        }
        return out;
    });
}
