// Edges projected square on a surface.
//
// The kernel has a tool for this, which loses edges now and then without a word, even between two flat faces.
#include "host/kernel/shape/project.h"
#include "host/kernel/shape/bounded_curve.h"
#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Common.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepLib.hxx>
#include <BRep_Tool.hxx>
#include <GCPnts_TangentialDeflection.hxx>
#include <Geom2dAPI_Interpolate.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Line.hxx>
#include <GeomProjLib.hxx>
#include <Geom_Plane.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TColgp_HArray1OfPnt2d.hxx>
#include <algorithm>
#include <optional>

namespace KYR::Shape {
// Throws edges square on a surface and, if asked, cuts them off at the border of a face.
// on_surface_of picks the way: planes go to the kernel's plane projection, spheres may first get
// another axis, and the rest goes to Projection. That class walks along the curve, looks for the
// foot of each place starting from the one before, and turns each unbroken run of true feet into
// an edge. on_face collects these edges and keeps what a Boolean finds inside the face.
static Edges on_plane(const TopoDS_Edge& e, const Handle(Geom_Plane) & plane, double tol) {
    const BoundedCurve c = e;
    const Handle(Geom_Curve) p = GeomProjLib::ProjectOnPlane(new Geom_TrimmedCurve(c.curve, c.first, c.last), plane,
                                                             plane->Pln().Axis().Direction(), true);
    if (p.IsNull()) return {};
    // Measured to the middle and not to the far end, since the ends of a closed curve coincide
    // though it is not seen end on.
    const double a = p->FirstParameter(), b = p->LastParameter();
    if (p->Value(a).Distance(p->Value((a + b) / 2)) < tol) return {}; // seen end on
    BRepBuilderAPI_MakeEdge make(p);
    return make.IsDone() ? Edges{make.Edge()} : Edges{};
}

namespace {
class Projection {
  public:
    Projection(const TopoDS_Edge& e, const Handle(Geom_Surface) & s, double tol)
        : m_curve(e), m_surface(s), m_foot(new ShapeAnalysis_Surface(s)), m_tol(tol) {}

    // Runs of places whose foot is a true one; each run becomes an edge.
    Edges edges() {
        // At least nine places, because a straight edge has no bend that would call for more,
        // while the surface below it may curve or end.
        const GCPnts_TangentialDeflection steps(m_curve, m_curve.FirstParameter(), m_curve.LastParameter(), 0.1,
                                                20 * m_tol, 9, 1e-9);
        Edges all;
        std::vector<gp_Pnt2d> run;
        // May be called with an empty run, as edge_through gives nothing for fewer than two
        // places.
        const auto finish = [&] {
            if (const auto e = edge_through(run)) all.push_back(*e);
            run.clear();
        };
        std::optional<gp_Pnt2d> before;
        bool was_on = false;
        for (int i = 1; i <= steps.NbPoints(); ++i) {
            const double t = steps.Parameter(i);
            const auto [uv, on] = foot(t, before);
            if (i > 1 && on != was_on) {
                // The border between two steps belongs to the run on either change: it comes first
                // when the curve gets onto the surface and last when it leaves. The search is
                // handed the foot on the good side, the new one or the one before.
                run.push_back(limit(steps.Parameter(i - 1), t, was_on, on ? uv : *before));
                if (!on) finish();
            }
            // Places that coincide would make the interpolation fail.
            if (on && (run.empty() || run.back().Distance(uv) > 1e-9)) run.push_back(uv);
            before = uv;
            was_on = on;
        }
        finish();
        return all;
    }

  private:
    struct Foot {
        gp_Pnt2d uv;
        bool on; // the way from it to the curve is square to the surface
    };
    Foot foot(double t, const std::optional<gp_Pnt2d>& near) const {
        const gp_Pnt p = m_curve.Value(t);
        gp_Pnt2d uv = near ? m_foot->NextValueOfUV(*near, p, m_tol) : m_foot->ValueOfUV(p, m_tol);
        if (near) { // on the same turn of a closed surface
            // Without this a run would leap back at the seam. With a period of 6.283, a last u of
            // 6.2 and a new one of 0.1, the difference of 6.1 rounds to one turn, and u becomes
            // 6.383.
            if (m_surface->IsUPeriodic())
                uv.SetX(uv.X() + m_surface->UPeriod() * std::round((near->X() - uv.X()) / m_surface->UPeriod()));
            if (m_surface->IsVPeriodic())
                uv.SetY(uv.Y() + m_surface->VPeriod() * std::round((near->Y() - uv.Y()) / m_surface->VPeriod()));
        }
        gp_Pnt q;
        gp_Vec du, dv;
        m_surface->D1(uv.X(), uv.Y(), q, du, dv);
        const gp_Vec way(q, p), normal = du ^ dv;
        const double d = way.Magnitude();
        // So near the surface the direction of the way means nothing, and the place counts as
        // lying on it.
        if (d < m_tol) return {uv, true};
        // The cross product is how far the way strays sideways from the normal. At a distance of
        // 50 the share of 1e-3 allows 0.05, if the tolerance is smaller. Where the surface has no
        // normal the foot does not count, and nothing is divided by zero.
        return {uv, normal.Magnitude() > 0 && way.Crossed(normal.Normalized()).Magnitude() < std::max(m_tol, 1e-3 * d)};
    }
    // Halves the step 30 times, which narrows it about a billionfold. The place a keeps the state
    // it had at the start and b the opposite one. The result is the last true foot found, or the
    // one handed in, so a run never ends on a false one.
    gp_Pnt2d limit(double a, double b, bool on_at_a, gp_Pnt2d last) const {
        for (int k = 0; k < 30; ++k) {
            const double t = (a + b) / 2;
            const auto [uv, on] = foot(t, last);
            (on == on_at_a ? a : b) = t;
            if (on) last = uv;
        }
        return last;
    }

    std::optional<TopoDS_Edge> edge_through(const std::vector<gp_Pnt2d>& run) const {
        if (run.size() < 2) return {};
        BRepBuilderAPI_MakeEdge make;
        if (is_straight(run))
            make.Init(new Geom2d_Line(run.front(), gp_Dir2d(gp_Vec2d(run.front(), run.back()))), m_surface, 0,
                      run.front().Distance(run.back()));
        else {
            const Handle(TColgp_HArray1OfPnt2d) points = new TColgp_HArray1OfPnt2d(1, static_cast<int>(run.size()));
            for (std::size_t i = 0; i < run.size(); ++i) points->SetValue(static_cast<int>(i) + 1, run[i]);
            Geom2dAPI_Interpolate curve(points, false, 1e-12);
            curve.Perform();
            if (!curve.IsDone()) return {};
            make.Init(curve.Curve(), m_surface, curve.Curve()->FirstParameter(), curve.Curve()->LastParameter());
        }
        if (!make.IsDone()) return {};
        TopoDS_Edge e = make.Edge();
        // The edge was made from a curve in u and v alone; this gives it one in space.
        BRepLib::BuildCurve3d(e, m_tol / 10);
        return e;
    }
    bool is_straight(const std::vector<gp_Pnt2d>& run) const { // in u and v; how far off is measured in space
        const gp_Pnt2d& a = run.front();
        const gp_Vec2d along(a, run.back());
        // A run that ends where it began has no direction, so it is left to the interpolation.
        if (along.Magnitude() < 1e-12) return false;
        return std::all_of(run.begin(), run.end(), [&](const gp_Pnt2d& p) {
            const gp_Pnt2d q = a.Translated(along * (gp_Vec2d(a, p).Dot(along) / along.SquareMagnitude()));
            return m_surface->Value(q.X(), q.Y()).Distance(m_surface->Value(p.X(), p.Y())) < m_tol / 2;
        });
    }

    BRepAdaptor_Curve m_curve;
    Handle(Geom_Surface) m_surface;
    Handle(ShapeAnalysis_Surface) m_foot;
    double m_tol;
};
} // namespace

// Feet jump at the pole of a sphere, so where the curve comes near one another axis is taken.
static Handle(Geom_SphericalSurface) turned_away(const Handle(Geom_SphericalSurface) & sphere, const TopoDS_Edge& e) {
    const gp_Ax3& own = sphere->Position();
    const BRepAdaptor_Curve curve(e);
    std::vector<gp_Vec> ways;
    constexpr int steps = 16;
    for (int i = 0; i <= steps; ++i) {
        const double t = std::lerp(curve.FirstParameter(), curve.LastParameter(), double(i) / steps);
        if (const gp_Vec way(own.Location(), curve.Value(t)); way.Magnitude() > 1e-9) ways.push_back(way.Normalized());
    }
    const auto nearness = [&](const gp_Dir& axis) {
        // The cosine of the smallest angle between axis and curve, with the sign dropped because a
        // sphere has a pole at either end.
        double most = 0;
        for (const gp_Vec& way : ways) most = std::max(most, std::abs(way.Dot(axis)));
        return most;
    };
    // A cosine of 0.9 is about 26 degrees; a curve that stays farther from both poles keeps the
    // sphere as it is.
    if (ways.empty() || nearness(own.Direction()) < 0.9) return sphere;
    std::vector<gp_Dir> axes{own.Direction(), own.XDirection(), own.YDirection(),
                             gp_Vec(own.XDirection()) + gp_Vec(own.YDirection()),
                             gp_Vec(own.XDirection()) - gp_Vec(own.YDirection())};
    // For an arc of a great circle this axis is the best, as the whole arc is square to it. The
    // product vanishes if both ways lie on one line, and then gives no axis.
    if (const gp_Vec square = ways.front() ^ ways[ways.size() / 2]; square.Magnitude() > 1e-6) axes.push_back(square);
    const gp_Dir axis = *std::min_element(axes.begin(), axes.end(),
                                          [&](const gp_Dir& a, const gp_Dir& b) { return nearness(a) < nearness(b); });
    // Centre and radius stay, so it is the same sphere in space; only u and v differ from those of
    // the face.
    return new Geom_SphericalSurface(gp_Ax3(own.Location(), axis), sphere->Radius());
}

Edges on_surface_of(const TopoDS_Face& f, const TopoDS_Edge& e, double tolerance) {
    Handle(Geom_Surface) surface = BRep_Tool::Surface(f);
    if (const auto plane = Handle(Geom_Plane)::DownCast(surface)) return on_plane(e, plane, tolerance);
    if (const auto sphere = Handle(Geom_SphericalSurface)::DownCast(surface)) surface = turned_away(sphere, e);
    return Projection(e, surface, tolerance).edges();
}

static bool runs_along_border(const TopoDS_Edge& line, const TopoDS_Face& f, double tolerance) {
    const BRepAdaptor_Curve curve(line);
    const TopoDS_Shape border = compound_of(edges_of(f));
    constexpr int steps = 7;
    for (int i = 0; i <= steps; ++i) {
        const gp_Pnt p = curve.Value(std::lerp(curve.FirstParameter(), curve.LastParameter(), double(i) / steps));
        const BRepExtrema_DistShapeShape gap(BRepBuilderAPI_MakeVertex(p).Shape(), border);
        if (!gap.IsDone() || gap.Value() > tolerance) return false;
    }
    // Lines hardly longer than the tolerance lie near the border anyway and prove nothing. The
    // middle is used because a line all round ends where it starts.
    return curve.Value(curve.FirstParameter()).Distance(middle_of(line)) > 2 * tolerance;
}
Edges on_face(const TopoDS_Face& f, const Edges& edges, double tolerance) {
    Edges lines;
    for (const TopoDS_Edge& e : edges)
        for (const TopoDS_Edge& line : on_surface_of(f, e, tolerance)) lines.push_back(line);
    // The Boolean reports an error when it gets no arguments, yet an edge that throws nothing is
    // no failure.
    if (lines.empty()) return lines;
    TopTools_ListOfShape thrown, face;
    for (const TopoDS_Edge& e : lines) thrown.Append(e);
    face.Append(f);
    BRepAlgoAPI_Common inside;
    inside.SetArguments(thrown);
    inside.SetTools(face);
    inside.SetNonDestructive(true);
    inside.SetFuzzyValue(tolerance);
    inside.Build();
    if (inside.HasErrors()) fail("the curve could not be cut off at the border of a face");
    Edges kept = edges_of(inside.Shape());
    // The kernel loses a line that runs all round the border of a closed face.
    for (const TopoDS_Edge& line : lines)
        if (inside.IsDeleted(line) && runs_along_border(line, f, tolerance)) kept.push_back(line);
    return kept;
}
} // namespace KYR::Shape
