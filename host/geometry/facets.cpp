// Triangles of bodies.
#include "host/geometry/facets.h"
#include "host/kernel/shape/sheet.h"
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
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
    m_triangles = KYR::Kernel::triangles_of(m_shape, facet_error);
    m_tree = KYR::Kernel::tree_of(m_triangles);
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
