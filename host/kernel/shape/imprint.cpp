// Lines that edges throw on faces, and those in which faces meet.
#include "host/kernel/shape/imprint.h"
#include "host/kernel/shape/project.h"
#include "host/kernel/shape/sweep.h"
#include "host/math/search.h"
#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Section.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Tool.hxx>
#include <GeomLProp_SLProps.hxx>
#include <IntCurvesFace_ShapeIntersector.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <algorithm>
#include <gp_Lin.hxx>

namespace KYR::Shape {
Edges section(const TopoDS_Shape& a, const TopoDS_Shape& b, double tolerance) {
    BRepAlgoAPI_Section cross(a, b, false);
    cross.SetNonDestructive(true);
    cross.SetFuzzyValue(tolerance);
    cross.Approximation(true);
    cross.Build();
    if (cross.HasErrors()) fail("the faces could not be intersected");
    return edges_of(cross.Shape());
}

// How far the place on the edges is that throws this point, and where it lies.
struct Source {
    gp_Pnt at;
    double distance;
};
// The kernel's own search now and then misses the place where a line meets a curve, such as the rim of a hole in a
// tube.
static std::optional<Source> met_by(const gp_Lin& back, const TopoDS_Shape& edges, double reach) {
    constexpr double beside = 1e-5;
    std::optional<Source> nearest;
    for (const TopoDS_Edge& e : edges_of(edges)) {
        const BRepAdaptor_Curve curve(e);
        const auto gap = [&](double t) { return back.Distance(curve.Value(t)); };
        constexpr int steps = 32;
        const double first = curve.FirstParameter(), step = (curve.LastParameter() - first) / steps;
        for (int i = 0; i < steps; ++i) {
            const double a = first + i * step, b = a + step, c = (a + b) / 2;
            if (std::min({gap(a), gap(b), gap(c)}) > curve.Value(a).Distance(curve.Value(c)) * 2) continue;
            const gp_Pnt at = curve.Value(Math::lowest_between(a, b, 1e-9 * step, gap));
            const double way = gp_Vec(back.Location(), at).Dot(back.Direction());
            if (back.Distance(at) <= beside && way > -1e-4 && way < reach && (!nearest || way < nearest->distance))
                nearest = {at, std::abs(way)};
        }
    }
    return nearest;
}
static std::optional<Source> source_of(const gp_Pnt& p, const TopoDS_Shape& edges, const std::optional<gp_Dir>& along,
                                       double reach) {
    if (along) return met_by(gp_Lin(p, along->Reversed()), edges, reach);
    const BRepExtrema_DistShapeShape gap(BRepBuilderAPI_MakeVertex(p), edges);
    return gap.IsDone() ? std::optional(Source{gap.PointOnShape2(1), gap.Value()}) : std::nullopt;
}

// Whether a place on the edges throws the point square on the face, and has nothing of the sheet nearer. The place that
// is nearest to the point is another one wherever the edges do not run parallel to the face.
static bool is_foot_of_edges(const gp_Pnt& p, const TopoDS_Face& face, const TopoDS_Shape& edges,
                             const TopoDS_Shape& sheet, double reach) {
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
    const gp_Pnt2d uv = ShapeAnalysis_Surface(surface).ValueOfUV(p, 1e-7);
    GeomLProp_SLProps at(surface, uv.X(), uv.Y(), 1, 1e-9);
    if (!at.IsNormalDefined()) return false;
    for (const gp_Dir& along : {at.Normal().Reversed(), at.Normal()})
        if (const auto source = source_of(p, edges, along, reach))
            if (source->distance <=
                BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(source->at), sheet).Value() + 1e-5)
                return true;
    return false;
}

// What the edge sweeps on its way. The kernel loses pieces where a free curve, such as the rim of a hole in a tube,
// sweeps through a round face: it finds them all with a plane or a cylinder.
static TopoDS_Shape swept(const TopoDS_Edge& e, const gp_Dir& along, double reach,
                          IntCurvesFace_ShapeIntersector& sheet) {
    constexpr double before = 1e-5; // the edge may lie on the sheet already
    const BRepAdaptor_Curve curve(e);
    constexpr int steps = 12;
    std::vector<gp_Pnt> points;
    std::vector<double> depths;
    for (int i = 0; i <= steps; ++i) {
        points.push_back(curve.Value(std::lerp(curve.FirstParameter(), curve.LastParameter(), double(i) / steps)));
        depths.push_back(gp_Vec(gp_Pnt(), points.back()).Dot(along));
    }
    const auto [nearest, farthest] = std::ranges::minmax(depths);
    bool is_clear = curve.GetType() != GeomAbs_Line && curve.GetType() != GeomAbs_Circle;
    for (std::size_t i = 0; is_clear && i < points.size(); ++i) { // nothing of the sheet lies before the edge
        const double way = depths[i] - nearest + before;
        points[i].Translate(gp_Vec(along) * -way);
        sheet.PerformNearest(gp_Lin(points[i], along), 0, way);
        is_clear = !sheet.NbPnt() || sheet.WParameter(1) > way - before;
    }
    for (std::size_t i = 2; is_clear && i < points.size(); ++i) // seen edge-on it may run there and back
        is_clear = gp_Vec(points[i - 2], points[i - 1]) * gp_Vec(points[i - 1], points[i]) > 0;
    // As one sees it along the way, from a plane just before it.
    if (const auto seen = is_clear ? plain_curve_through(points, 1e-6) : std::nullopt)
        return prism(BRepBuilderAPI_MakeEdge(seen->curve, seen->first, seen->last),
                     gp_Vec(along) * (farthest - nearest + reach + before))
            .shape;
    gp_Trsf back;
    back.SetTranslation(gp_Vec(along) * -before);
    return prism(e.Moved(TopLoc_Location(back)), gp_Vec(along) * (reach + before)).shape;
}

Edges projected(const Edges& edges, const Faces& sheet, const std::optional<gp_Dir>& along, double tolerance) {
    const TopoDS_Shape all = compound_of(edges), surface = compound_of(sheet);
    Edges hits;
    TopTools_DataMapOfShapeShape face_of; // of hits that are thrown square
    const double reach = size_of(compound_of(std::vector<TopoDS_Shape>{all, surface}));
    IntCurvesFace_ShapeIntersector ray;
    if (along) {
        ray.Load(surface, 1e-7);
        for (const TopoDS_Edge& e : edges)
            for (const TopoDS_Edge& hit : section(swept(e, *along, reach, ray), surface, tolerance))
                hits.push_back(hit);
    } else {
        for (const TopoDS_Face& f : sheet)
            for (const TopoDS_Edge& hit : on_face(f, edges, tolerance)) {
                hits.push_back(hit);
                face_of.Bind(hit, f);
            }
    }
    // The far wall of a plate gets a line too: keep what no nearer place hides.
    std::erase_if(hits, [&](const TopoDS_Edge& hit) {
        const auto source = source_of(middle_of(hit), all, along, reach);
        if (!source) return true;
        double nearest;
        if (along) {
            ray.PerformNearest(gp_Lin(source->at, *along), -1e-5, reach);
            nearest = ray.NbPnt() ? ray.WParameter(1) : source->distance;
        } else
            nearest = BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(source->at), surface).Value();
        return source->distance > nearest + 1e-5 &&
               (along || !is_foot_of_edges(middle_of(hit), TopoDS::Face(face_of(hit)), all, surface, reach));
    });
    return hits;
}
} // namespace KYR::Shape
