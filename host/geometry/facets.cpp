// Triangles of bodies.
#include "host/geometry/facets.h"
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <BRep_Tool.hxx>
#include <Poly_Triangulation.hxx>
#include <algorithm>

FacetedBody::FacetedBody(const TopoDS_Shape& s) : m_shape(s), m_box(box_of(s)) {
    for (const TopoDS_Face& f : KYR::Shape::faces_of(s)) {
        m_faces.emplace_back().add(f, 0);
        const auto edges = KYR::Shape::edges_of(f);
        m_flat.push_back(BRepAdaptor_Surface(f, false).GetType() == GeomAbs_Plane &&
                         std::all_of(edges.begin(), edges.end(), [](const TopoDS_Edge& e) {
                             return BRepAdaptor_Curve(e).GetType() == GeomAbs_Line;
                         }));
    }
}
const std::vector<Triangle>& FacetedBody::triangles() const {
    if (!m_tree) make_triangles();
    return m_triangles;
}
const BoxTree& FacetedBody::tree() const {
    if (!m_tree) make_triangles();
    return *m_tree;
}
void FacetedBody::make_triangles() const {
    // A copy takes the mesh: the shape itself is shared, and would carry it into the part file.
    const TopoDS_Shape copy = BRepBuilderAPI_Copy(m_shape, false, false).Shape();
    BRepMesh_IncrementalMesh(copy, facet_error, false, 0.35, false);
    int face = 0;
    for (const TopoDS_Face& f : KYR::Shape::faces_of(copy)) {
        TopLoc_Location place;
        const Handle(Poly_Triangulation) mesh = BRep_Tool::Triangulation(f, place);
        for (int i = 1; !mesh.IsNull() && i <= mesh->NbTriangles(); ++i) {
            int n[3];
            mesh->Triangle(i).Get(n[0], n[1], n[2]);
            const auto corner = [&](int k) { return occ_point(mesh->Node(n[k]).Transformed(place)); };
            const bool turned = f.Orientation() == TopAbs_REVERSED; // corners run anticlockwise, seen from outside
            m_triangles.push_back({corner(0), corner(turned ? 2 : 1), corner(turned ? 1 : 2), face});
        }
        ++face;
    }
    std::vector<Box3> boxes;
    for (const Triangle& t : m_triangles) {
        boxes.push_back({t.a, t.a});
        grow(boxes.back(), t.b);
        grow(boxes.back(), t.c);
    }
    m_tree = BoxTree(std::move(boxes));
}

FacetCache::FacetCache() : m_bodies(std::make_unique<Bodies>()) {}
FacetCache::~FacetCache() = default;
const FacetedBody& FacetCache::Bodies::of(const TopoDS_Shape& s) {
    const auto known = by_shape.find(s.TShape().get()); // each holds its shape, so no address comes up twice
    return known != by_shape.end() ? known->second
                                   : by_shape.try_emplace(s.TShape().get(), s.Located({})).first->second;
}

PlacedBody placed_body(tag_t t, FacetCache& cache) {
    const TopoDS_Shape s = shape_of(t);
    return {&cache.bodies().of(s), s.Location().Transformation()};
}

Placement::Placement(const gp_Trsf& t) : m_shift(occ_vector(t.TranslationPart())) {
    const gp_Mat m = t.HVectorialPart();
    m_turn = {occ_vector(m.Row(1)), occ_vector(m.Row(2)), occ_vector(m.Row(3))};
}
Point3 Placement::operator()(const Point3& p) const { return Point3{} + turn(m_turn, p - Point3{}) + m_shift; }
Box3 Placement::operator()(const Box3& b) const {
    const Vector3 half = (b.hi - b.lo) / 2;
    const auto reach = [&](const Vector3& row) {
        return std::abs(row.x) * half.x + std::abs(row.y) * half.y + std::abs(row.z) * half.z;
    };
    const Point3 middle = (*this)(b.lo + half);
    const Vector3 moved_half{reach(m_turn.x), reach(m_turn.y), reach(m_turn.z)};
    return {middle - moved_half, middle + moved_half};
}
