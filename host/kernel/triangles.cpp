// Shapes as triangles.
#include "host/kernel/triangles.h"
#include "host/kernel/occ.h"
#include "host/kernel/shape/sheet.h"
#include "host/system/lists.h"
#include <BRepAdaptor_Curve2d.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <IMeshTools_Parameters.hxx>
#include <Poly_Triangulation.hxx>
#include <ShapeFix_Shape.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>

namespace KYR::Kernel {
constexpr double least_width = 2.54e-5; // the distance tolerance of parts

static bool is_sliver(const TopoDS_Face& f) { // so small, or narrow, that it is not missed
    constexpr double least_area = 1e-12;
    double width = least_width; // its ends may have shrunk to points that are as wide
    for (TopExp_Explorer v(f, TopAbs_VERTEX); v.More(); v.Next())
        width = std::max(width, 2 * BRep_Tool::Tolerance(TopoDS::Vertex(v.Current())));
    return Shape::area_of(f) <= std::max(least_area, width * Shape::size_of(f));
}

static bool is_flat(const TopoDS_Face& f) { return BRep_Tool::Surface(f)->IsKind(STANDARD_TYPE(Geom_Plane)); }

// The corners of a flat face with straight sides that bulges at each of them, anticlockwise. Empty: another face.
static std::vector<Point3> corners_of_convex(const TopoDS_Face& f) {
    TopoDS_Iterator wire(f);
    if (!is_flat(f) || !wire.More()) return {};
    std::vector<std::pair<TopoDS_Vertex, TopoDS_Vertex>> sides;
    for (TopoDS_Iterator i(wire.Value()); i.More(); i.Next()) {
        const TopoDS_Edge& side = TopoDS::Edge(i.Value());
        const bool has_shrunk = TopExp::FirstVertex(side).IsSame(TopExp::LastVertex(side)) &&
                                Shape::length_of(side) < least_width; // to a point, when the face was sewn
        if (has_shrunk) continue;
        double from, to;
        const Handle(Geom_Curve) curve = BRep_Tool::Curve(side, from, to);
        if (curve.IsNull() || !curve->IsKind(STANDARD_TYPE(Geom_Line))) return {};
        sides.emplace_back(TopExp::FirstVertex(side, true), TopExp::LastVertex(side, true));
    }
    wire.Next();
    if (wire.More() || sides.size() < 3) return {}; // it has a hole

    std::vector<Point3> corners;
    TopoDS_Vertex at = sides[0].first;
    for (std::size_t n = 0; n < sides.size(); ++n) {
        corners.push_back(occ_point(BRep_Tool::Pnt(at)));
        const auto next = std::ranges::find_if(sides, [&](const auto& side) { return side.first.IsSame(at); });
        if (next == sides.end()) return {};
        at = next->second;
    }
    const auto corner = [&](std::size_t i) { return corners[i % corners.size()]; };
    const Vector3 up = cross(corner(1) - corner(0), corner(2) - corner(0));
    constexpr double bulge = 1e-3; // beside a straighter corner the triangles would have no width
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vector3 before = corner(i + 1) - corner(i), after = corner(i + 2) - corner(i + 1);
        if (dot(up, cross(before, after)) <= bulge * length(up) * length(before) * length(after)) return {};
    }
    return corners;
}
// Most plates and welds: far quicker than the general way. Empty: a face is no convex polygon.
static std::vector<Triangle> fans_of(const Shape::Faces& faces) {
    std::vector<Triangle> triangles;
    for (std::size_t face = 0; face < faces.size(); ++face) {
        const std::vector<Point3> corners = corners_of_convex(faces[face]);
        if (corners.empty()) return {};
        for (std::size_t i = 2; i < corners.size(); ++i)
            triangles.push_back({corners[0], corners[i - 1], corners[i], static_cast<int>(face)});
    }
    return triangles;
}

// Rings of triangles round an axis. A cone is straight from rim to rim, but the library puts hundreds of them between
// these; for the ball of a spot weld it takes many times as long. Empty: another face, or one whose border has further
// corners.
static std::vector<Triangle> rings_of(const TopoDS_Face& f, double error) {
    const BRepAdaptor_Surface surface(f, false);
    const bool is_ball = surface.GetType() == GeomAbs_Sphere;
    if (!is_ball && surface.GetType() != GeomAbs_Cone) return {};
    double u0, u1, v0, v1;
    BRepTools::UVBounds(f, u0, u1, v0, v1);
    for (TopExp_Explorer i(f, TopAbs_EDGE); i.More(); i.Next()) {
        const BRepAdaptor_Curve2d border(TopoDS::Edge(i.Current()), f);
        const double from = border.FirstParameter(), to = border.LastParameter();
        const auto lies_on = [&](const auto& is_on) {
            return is_on(border.Value(from)) && is_on(border.Value((from + to) / 2)) && is_on(border.Value(to));
        };
        const auto is = [](double x, double side) { return std::abs(x - side) < 1e-7; };
        if (!lies_on([&](const gp_Pnt2d& p) { return is(p.X(), u0); }) &&
            !lies_on([&](const gp_Pnt2d& p) { return is(p.X(), u1); }) &&
            !lies_on([&](const gp_Pnt2d& p) { return is(p.Y(), v0); }) &&
            !lies_on([&](const gp_Pnt2d& p) { return is(p.Y(), v1); }))
            return {};
    }
    const auto radius = [&](double v) {
        return std::abs(is_ball ? surface.Sphere().Radius() * std::cos(v)
                                : surface.Cone().RefRadius() + v * std::sin(surface.Cone().SemiAngle()));
    };
    const double widest = is_ball ? surface.Sphere().Radius() : std::max(radius(v0), radius(v1)),
                 bulge = is_ball ? error / 2 : error, // a ball bulges both ways
        step = std::clamp(2 * std::acos(1 - std::min(1., bulge / widest)), 1e-4, 0.35);
    const int steps = static_cast<int>(std::ceil((u1 - u0) / step));
    const bool turned = f.Orientation() == TopAbs_REVERSED;
    const int rings = is_ball ? static_cast<int>(std::ceil((v1 - v0) / step)) : 1;
    std::vector<Triangle> triangles;
    const auto add = [&](const Point3& a, const Point3& b, const Point3& c) {
        if (turned)
            triangles.push_back({a, c, b, 0});
        else
            triangles.push_back({a, b, c, 0});
    };
    const auto at = [&](int k, double v) { return occ_point(surface.Value(std::lerp(u0, u1, double(k) / steps), v)); };
    for (int ring = 0; ring < rings; ++ring) {
        const double low = std::lerp(v0, v1, double(ring) / rings), high = std::lerp(v0, v1, double(ring + 1) / rings);
        for (int k = 0; k < steps; ++k) { // at a tip or pole there is nothing to add
            if (radius(low) > least_width) add(at(k, low), at(k + 1, low), at(k + 1, high));
            if (radius(high) > least_width) add(at(k, low), at(k + 1, high), at(k, high));
        }
    }
    return triangles;
}

// For each face; none of those at which the library fails. A copy takes the mesh: the shape itself is shared, and would
// carry it into the part file.
static std::vector<std::vector<Triangle>> mesh_of(const TopoDS_Shape& s, double error, IMeshTools_MeshAlgoType way,
                                                  double enlarged = 1) {
    gp_Trsf enlarge;
    enlarge.SetScale(gp::Origin(), enlarged);
    const TopoDS_Shape copy = BRepBuilderAPI_Transform(s, enlarge, true).Shape();
    IMeshTools_Parameters how;
    how.Deflection = error * enlarged;
    how.Angle = 0.35;
    how.MeshAlgo = way;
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
static bool has_many_edges(const TopoDS_Shape& s) {
    TopTools_IndexedMapOfShape edges;
    TopExp::MapShapes(s, TopAbs_EDGE, edges);
    return edges.Extent() > 100;
}
std::vector<Triangle> triangles_of(const TopoDS_Shape& s, double error) {
    const std::vector<TopoDS_Face> faces = Shape::faces_of(s);
    if (std::vector<Triangle> fans = fans_of(faces); !fans.empty()) return fans;
    if (faces.size() == 1) // else its rims are to have the corners of the faces beside them
        if (std::vector<Triangle> rings = rings_of(faces[0], error); !rings.empty()) return rings;
    // The usual way takes a minute for a panel with a thousand holes, but is the proven one for bent faces. The other
    // breaks down on slivers, and on some sectors of rings.
    constexpr auto usual = IMeshTools_MeshAlgoType_Watson, quick = IMeshTools_MeshAlgoType_Delabella;
    const bool is_plain =
        has_many_edges(s) && std::ranges::all_of(faces, [](const auto& f) { return is_flat(f) && !is_sliver(f); });
    // In metres the library fails at small faces, as its tolerances are made for millimetres. Then again it finds fault
    // with a border that crosses itself by less than it sees in metres.
    constexpr double millimetres = 1024; // a power of two, so that the corners come back exactly
    std::vector<Triangle> triangles;
    std::vector<std::vector<Triangle>> of_faces = mesh_of(s, error, is_plain ? quick : usual, millimetres);
    for (std::size_t i = 0; i < faces.size(); ++i) {
        if (of_faces[i].empty() && !is_sliver(faces[i])) { // at the tip of a narrow one it does so at some steps
            for (const double coarser : {1., 5., 25.})
                if (of_faces[i].empty()) of_faces[i] = in_one(mesh_of(faces[i], coarser * error, usual));
            if (of_faces[i].empty()) of_faces[i] = in_one(mesh_of(repaired(faces[i]), error, usual));
            for (Triangle& t : of_faces[i]) t.face = static_cast<int>(i);
            if (of_faces[i].empty())
                occ_raise("triangles_of", BV_ERROR_failed, "one of its faces cannot be divided into triangles");
        }
        triangles.insert(triangles.end(), of_faces[i].begin(), of_faces[i].end());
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
