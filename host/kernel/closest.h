// Inside of host/kernel: the distance between faces or edges with round or free-form borders.
#pragma once
#include "host/kernel/pieces.h"
#include "host/kernel/triangles.h"
#include <gp_Trsf.hxx>
#include <optional>

namespace KYR::Kernel {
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

// A body, face or edge as triangles, to find where it comes near another. An edge gives triangles without width.
struct Facets {
    Facets() : error(0) {} // of nothing
    Facets(const TopoDS_Shape& face_or_edge, double error);
    explicit Facets(const Pieces&); // the whole body, of what its faces keep
    Facets(std::shared_ptr<const Facets>, const Placement&, bool is_turned = false); // moved there
    std::vector<Triangle> triangles;
    BoxTree tree;
    double error;                          // how far they may lie off
    std::shared_ptr<const Facets> unmoved; // null: it is this one
};
// Those of a face are kept while anybody has them: it is the same in each body that shares it, and wherever that lies.
std::shared_ptr<const Facets> facets_of(const TopoDS_Shape& face_or_edge);

struct Closest {
    double distance;
    gp_Pnt on_a, on_b;
};
// From a place near both to where they are nearest around, or no farther apart than `enough`. The second one lies where
// `b_to_a` takes it; the answer is told where the first one is.
Closest way_between(const Pieces& a, int place_a, const Pieces& b, int place_b, gp_Pnt from, const gp_Trsf& b_to_a = {},
                    double enough = 1e-10);
// Whether they are no farther apart somewhere: triangles settle most pairs of bodies, faces and edges, and the faces
// themselves are asked only where these could mislead.
bool come_within(const Pieces& a, int place_a, const Pieces& b, int place_b, double gap, const gp_Trsf& b_to_a = {});
bool is_blind_search(const TopoDS_Shape&, const TopoDS_Shape&); // for Open CASCADE
// None: they don't touch, or only the library can tell where they do so first.
std::optional<Closest> first_contact(const Pieces& a, int place_a, const Pieces& b, int place_b);
std::optional<Closest> closest_between(const Pieces& a, int place_a, const Pieces& b, int place_b, double bound);
} // namespace KYR::Kernel
