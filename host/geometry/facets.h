// Bodies as triangles, made once for each shape. For the sources of this folder only.
#pragma once
#include "host/geometry/clearance.h"
#include "host/geometry/face_set.h"
#include "host/geometry/shapes.h"
#include "host/kernel/triangles.h"
#include <TopoDS_TShape.hxx>
#include <gp_Trsf.hxx>
#include <optional>
#include <unordered_map>

inline constexpr double facet_error = 1e-4; // metres; how far a triangle may lie off its face

class FacetedBody { // in its own frame
  public:
    explicit FacetedBody(const TopoDS_Shape&);

    const TopoDS_Shape& shape() const { return m_shape; }
    const Box3& box() const { return m_box; }
    const FaceSet& face(int i) const { return m_faces[i]; }
    // What the triangles of this face may be wrong by: nothing on a plane with straight edges.
    double error(int face) const { return m_flat[face] ? 0 : facet_error; }
    const std::vector<Triangle>& triangles() const; // made when first asked for
    const BoxTree& tree() const;

  private:
    void make_triangles() const;

    TopoDS_Shape m_shape;
    Box3 m_box;
    std::vector<FaceSet> m_faces;
    std::vector<bool> m_flat;
    mutable std::vector<Triangle> m_triangles;
    mutable std::optional<BoxTree> m_tree;
};

// Bodies that are copies of each other share one shape, wherever they are.
struct FacetCache::Bodies {
    std::unordered_map<const TopoDS_TShape*, FacetedBody> by_shape;
    const FacetedBody& of(const TopoDS_Shape&);
};

struct PlacedBody {
    const FacetedBody* body;
    gp_Trsf place;
};
PlacedBody placed_body(tag_t body, FacetCache&); // in metres, as the assembly shows it

// A rigid move, ready for many boxes and triangles.
class Placement {
  public:
    explicit Placement(const gp_Trsf&);
    Point3 operator()(const Point3&) const;
    Box3 operator()(const Box3&) const; // holds the moved box
    Triangle operator()(const Triangle& t) const { return {(*this)(t.a), (*this)(t.b), (*this)(t.c), t.face}; }

  private:
    Matrix3 m_turn;
    Vector3 m_shift;
};
