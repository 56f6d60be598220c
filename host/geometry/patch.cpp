// Patches for the openings of a sheet.
#include "host/geometry/patch.h"
#include "host/geometry/fit.h"
#include "host/kernel/operation.h"
#include "host/kernel/shape/sweep.h"
#include "host/kernel/shape/trim.h"
#include "host/math/search.h"
#include "host/math/unit.h"
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRep_Tool.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <Geom_BezierCurve.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <ShapeFix_Face.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <algorithm>

using namespace KYR::Shape;

namespace {
struct Side {           // a piece of the rim
    BoundedCurve curve; // running as the rim does
    BV_ENTITY_t edge, face;
};
using Sides = std::vector<Side>;

Sides sides_of(const Rim& rim) {
    Sides sides;
    for (const auto& [edge, from, to] : rim) {
        const BoundedCurve curve(occ_curve(edge).curve, std::min(from, to), std::max(from, to));
        sides.push_back({from < to ? curve : curve.reversed(), edge, BV_EDGE_ask_faces(edge).at(0)});
    }
    return sides;
}
bool closes(const Sides& sides, double tol) {
    return sides.front().curve.start().Distance(sides.back().curve.end()) <= tol;
}
Vector3 normal_beside(const Side& s, const gp_Pnt& p) { return BVP_FACE_evaluate_normal(s.face, occ_point(p)); }

// Surfaces run wild when they are forced into an outline. A true patch has no more area than a dome over it.
TopoDS_Face checked(const TopoDS_Face& patch) {
    double around = total(edges_of(patch), length_of);
    const double area = area_of(patch);
    if (!BRepCheck_Analyzer(patch).IsValid() || area <= 0 || area > around * around / (2 * M_PI))
        fail("the outline bounds no patch");
    return patch;
}

BV_ENTITY_t sheet_like(BV_ENTITY_t model, const TopoDS_Face& patch) {
    const TopoDS_Face old = occ_face(model);
    return occ_new_body(sheet_of({patch}), BV_FACE_ask_body(model),
                        [&](const TopoDS_Shape& s, std::vector<TopoDS_Shape>& now) {
                            if (s.IsSame(old)) now.push_back(patch);
                            return true;
                        });
}

// ---- faces that go on ---------------------------------------------------------------------------------------------

class Region { // of the opening, on the surface of one face
  public:
    Region(BV_ENTITY_t face, double tol)
        : m_face(face), m_surface(new ShapeAnalysis_Surface(occ_surface(face))), m_tol(tol) {}
    BV_ENTITY_t face() const { return m_face; }

    bool holds(const BoundedCurve& c) const {
        return std::ranges::all_of(std::array{0., 0.23, 0.5, 0.81, 1.}, [&](double share) {
            const gp_Pnt p = c.at(share);
            return foot(p).Distance(p) <= m_tol;
        });
    }
    void add(const BoundedCurve& c) {
        if (!holds(c)) fail("the faces do not meet over the opening");
        m_outline.push_back(c);
    }
    void add_mouth(const gp_Pnt& a, const gp_Pnt& b) { // the shadow of the straight line
        constexpr int steps = 16;
        std::vector<gp_Pnt> points{a};
        for (int i = 1; i < steps; ++i) points.push_back(foot(a.Translated(gp_Vec(a, b) * i / steps)));
        points.push_back(b);
        if (const auto mouth = fit_curve(points, 1e-8)) add(*mouth);
    }

    TopoDS_Face patch() const {
        const TopoDS_Face face = face_left_of(wire_through(m_outline, m_tol));
        return checked(area_of(face) > 0 ? face
                                         : face_left_of(TopoDS::Wire(wire_through(m_outline, m_tol).Reversed())));
    }

  private:
    TopoDS_Face face_left_of(const TopoDS_Wire& outline) const {
        if (!is_closed(outline)) fail("the outline of a patch is open");
        ShapeFix_Face fix(BRepBuilderAPI_MakeFace(m_surface->Surface(), outline, false).Face());
        fix.SetPrecision(1e-7);
        fix.SetMaxTolerance(m_tol);
        fix.FixAddNaturalBoundMode() = fix.FixMissingSeamMode() = fix.FixSplitFaceMode() = fix.FixOrientationMode() =
            fix.FixPeriodicDegeneratedMode() = 0; // which breaks down on some outlines
        fix.Perform();                            // draws the outline on the surface
        return fix.Face();
    }
    gp_Pnt foot(const gp_Pnt& p) const { return m_surface->Value(m_surface->ValueOfUV(p, 1e-9)); }

    BV_ENTITY_t m_face;
    Handle(ShapeAnalysis_Surface) m_surface;
    double m_tol;
    std::vector<BoundedCurve> m_outline;
};

// The edge between two faces that ends at the rim, carried on into the opening.
class Crease {
  public:
    Crease(const Side& before, const Side& after) {
        const gp_Pnt p = after.curve.start();
        BoundedCurve edge;
        for (const BV_ENTITY_t e : BVP_FACE_ask_common_edges(before.face, after.face)) {
            const BoundedCurve c = occ_curve(e);
            for (const BoundedCurve& way : {c, c.reversed()})
                if (edge.curve.IsNull() || way.end().Distance(p) < edge.end().Distance(p)) edge = way;
        }
        if (edge.curve.IsNull()) fail("no edge leads into the opening");
        m_curve = edge.curve;
        while (const auto cut = Handle(Geom_TrimmedCurve)::DownCast(m_curve)) m_curve = cut->BasisCurve();
        m_from = edge.last;
    }

    BoundedCurve up_to(const gp_Pnt& p) const {
        const GeomAPI_ProjectPointOnCurve foot(p, m_curve);
        double to = foot.LowerDistanceParameter();
        if (m_curve->IsPeriodic()) to += m_curve->Period() * std::ceil((m_from - to) / m_curve->Period());
        return piece(to);
    }
    // Up to where the shortest way from a to b crosses it.
    BoundedCurve up_to_mouth(const gp_Pnt& a, const gp_Pnt& b) const {
        const auto shortens = [&](double t) {
            const gp_Pnt p = m_curve->Value(t);
            return (gp_Vec(a, p).Normalized() + gp_Vec(b, p).Normalized()).Dot(m_curve->DN(t, 1)) < 0;
        };
        const gp_Pnt start = m_curve->Value(m_from);
        const double reach = 2 * std::max(start.Distance(a), start.Distance(b)) / m_curve->DN(m_from, 1).Magnitude();
        const double last = m_curve->IsPeriodic() ? m_from + m_curve->Period() / 2 : m_curve->LastParameter();
        return piece(KYR::Math::end_between(m_from, std::min(m_from + reach, last), shortens));
    }

  private:
    BoundedCurve piece(double to) const {
        if (to <= m_from + 1e-9) fail("the edge does not go on");
        return {m_curve, m_from, to};
    }
    Handle(Geom_Curve) m_curve;
    double m_from;
};

std::optional<Region> single_region(const Sides& sides, double tol) {
    BV_list tried;
    for (const Side& candidate : sides) {
        if (std::ranges::count(tried, candidate.face)) continue;
        tried.push_back(candidate.face);
        Region region(candidate.face, tol);
        if (!std::ranges::all_of(sides, [&](const Side& s) { return region.holds(s.curve); })) continue;
        for (const Side& s : sides) region.add(s.curve);
        if (!closes(sides, tol)) region.add_mouth(sides.back().curve.end(), sides.front().curve.start());
        return region;
    }
    return {};
}

// Along the rim, faces are entered and left like brackets. Where the rim comes back to the face before, the crease
// runs across to there; those that are left open run to the mouth.
std::vector<Region> regions_between_creases(Sides sides, double tol) {
    const bool hole = closes(sides, tol);
    if (hole) { // starts where it enters a face, and comes back to the one before
        const Region last(sides.back().face, tol);
        std::ranges::rotate(sides, std::ranges::find_if(sides, [&](const Side& s) { return !last.holds(s.curve); }));
        std::ranges::rotate(sides, sides.end() - 1);
    }
    std::vector<Region> done, open{Region(sides[0].face, tol)};
    std::vector<Crease> creases; // between those that are open
    for (std::size_t i = 0; i < sides.size() + hole; ++i) {
        const Side& side = sides[i % sides.size()];
        if (open.back().holds(side.curve)) {
        } else if (open.size() > 1 && open.end()[-2].holds(side.curve)) {
            const BoundedCurve across = creases.back().up_to(side.curve.start());
            creases.pop_back();
            done.push_back(open.back());
            open.pop_back();
            for (Region* r : {&done.back(), &open.back()}) r->add(across);
        } else {
            creases.emplace_back(sides.at(i - 1), side);
            open.emplace_back(side.face, tol);
        }
        if (i < sides.size()) open.back().add(side.curve);
    }
    if (hole && !creases.empty()) fail("three faces meet in the hole");
    const gp_Pnt a = sides.front().curve.start(), b = sides.back().curve.end();
    gp_Pnt from = a;
    for (std::size_t i = 0; i < creases.size(); ++i) {
        const BoundedCurve crease = creases[i].up_to_mouth(a, b);
        open[i].add(crease);
        open[i + 1].add(crease);
        open[i].add_mouth(from, crease.end());
        from = crease.end();
    }
    if (!hole) open.back().add_mouth(from, b);
    done.insert(done.end(), open.begin(), open.end());
    return done;
}

// ---- a face spanned -----------------------------------------------------------------------------------------------

BoundedCurve dividing_curve(const Side& first, const Side& last) {
    const gp_Pnt p = first.curve.start(), q = last.curve.end();
    const Vector3 np = normal_beside(first, p), nq = normal_beside(last, q), chord = occ_vector(gp_Vec(p, q));
    const double sine = std::sin(TOLER_ask_angular_tol() / 10 * degrees);
    if (VEC3_is_parallel(np, nq, sine) && VEC3_is_perpendicular(np, chord, sine)) return line_between(p, q);
    const auto handle = [&](const Vector3& n) {
        const Vector3 along = unit(cross(cross(n, chord), n));
        return occ_vector(along * (length(chord) / 3));
    };
    const gp_Pnt poles[] = {p, p.Translated(handle(np)), q.Translated(-handle(nq)), q};
    return {new Geom_BezierCurve(TColgp_Array1OfPnt(poles[0], 1, 4)), 0, 1};
}

BV_ENTITY_t smoothest_neighbour(const Sides& sides, const TopoDS_Face& patch) {
    const Handle(ShapeAnalysis_Surface) surface = new ShapeAnalysis_Surface(BRep_Tool::Surface(patch));
    return std::ranges::max(
               sides, {},
               [&](const Side& s) {
                   const gp_Pnt p = s.curve.at(0.5);
                   return std::abs(dot(normal_beside(s, p), occ_vector(normal_at(patch, surface->ValueOfUV(p, 1e-9)))));
               })
        .face;
}
} // namespace

BV_list ContinueFacesOver(const Rim& rim, double tol) {
    try {
        const Sides sides = sides_of(rim);
        const std::optional<Region> single = single_region(sides, tol);
        const std::vector<Region> regions = single ? std::vector{*single} : regions_between_creases(sides, tol);
        Faces patches = each(regions, &Region::patch);
        BV_list sheets;
        for (std::size_t i = 0; i < regions.size(); ++i) sheets.push_back(sheet_like(regions[i].face(), patches[i]));
        return sheets;
    } catch (const Standard_Failure&) { return {}; }
}

BV_ENTITY_t SpanFaceOver(const Rim& rim, double tol) {
    try {
        const Sides sides = sides_of(rim);
        std::vector<BoundedCurve> outline = each(sides, &Side::curve);
        if (!closes(sides, tol)) outline.push_back(dividing_curve(sides.front(), sides.back()));
        const TopoDS_Wire wire = wire_through(outline, tol);
        const TopoDS_Face patch = checked(spanned(wire, [&](BRepOffsetAPI_MakeFilling& fill) {
            for (const TopoDS_Edge& e : edges_of(wire)) fill.Add(e, GeomAbs_C0);
        }));
        return sheet_like(smoothest_neighbour(sides, patch), patch);
    } catch (const Standard_Failure&) { return BV_ENTITY_null; }
}
