// Bodies, faces and edges as the part of a joint sees them: each is an object of some part and the way to its
// component. How they hang together is asked of the objects; where they lie, of a Scene.
#pragma once
#include "host/builder/sc_collector.h"
#include "host/geometry/faces.h"
#include "host/geometry/tolerance.h"
#include "host/kernel/measure.h"
#include "host/system/error.h"
#include "weld/base/geometry/owned.h"
#include "weld/kinds/joint/terms.h"
#include <algorithm>
#include <map>

namespace KYR::Weld::Joints {
using Piece = SC_entity;
using Pieces = std::vector<Piece>;

inline bool Has(const Pieces& list, const Piece& p) { return std::ranges::find(list, p) != list.end(); }
bool ShareOne(const Pieces&, const Pieces&);
void AddOnce(Pieces&, const Piece&); // but not a piece of nothing
void AddOnce(Pieces&, const Pieces&);
struct ByTags {
    bool operator()(const Piece& a, const Piece& b) const {
        return std::pair(a.entity, a.xform) < std::pair(b.entity, b.xform);
    }
};

Piece PieceOf(tag_t shown); // as the work part sees it
tag_t Shown(const Piece&);  // as the displayed assembly does
tag_list Shown(const Pieces&);
std::vector<SC_rule> RulesOf(const Pieces&, SC_rule_type);

Piece BodyOf(const Piece&);
Pieces BodiesOf(const Pieces&);
Pieces FacesOf(const Piece& body_or_edge);
Pieces EdgesOf(const Piece& face);
Pieces EdgesOf(const Pieces& faces);
Pieces OutlineOf(const Pieces& faces); // their edges without those of bolt holes and the bore of a tube
bool ShareCorner(const Piece& edge, const Pieces& others);
std::vector<Pieces> GroupFacesByBody(const Pieces&);
bool IsEnd(const Pieces& faces);  // of a plate or bar, and none of its sides
Piece OpposingFace(const Piece&); // on the other side of the plate; of nothing when there is none
// For each edge the face that lies across it from the given faces: the mold face of a plate that stands on them.
Pieces AdjacentFaces(const Pieces& edges, const Pieces& faces);
Pieces WithTangentOnes(Pieces faces); // and so on
// Between the ends of a plate and its side there may be a bevel that was modelled, or a broken edge. Any other face is
// its own side.
Piece SideBeyondBevel(const Piece& face, const Pieces& ends);

std::string TextOf(tag_t object, const std::string& title); // of an attribute; empty: none
bool HasAttributeValue(tag_t object, const std::string& title, const std::string& value); // in any case of letters

// What is picked for one joint.
struct Picks : PerInput<Pieces> {
    Type type = Type::Fillet;
    static Picks Of(Type, const PerInput<SC_collector*>&);
    bool AreComplete() const;
    // The faces whose angle and thicknesses count for the joint.
    Pieces Faces(Side) const;
};

bool AreOneContact(const Picks&, const Picks&); // the same faces touch, along whichever edge the joint runs

// Puts pieces where they lie for the part that sees them, in metres. Each body of another component is copied once.
class Scene {
  public:
    BV_ENTITY_t operator()(const Piece& body_face_or_edge);
    BV_list operator()(const Pieces&);
    BV_list Curves(const Pieces& edges_or_curves);
    const Box3& Box(const Piece&);
    bool MayBeWithin(const Piece& a, const Piece& b, double reach); // false: their boxes are farther apart
    BV_range_r Range(const Piece& a, const Piece& b, double reach); // not found: they are farther apart

    Vector3 Normal(const Piece& face); // in the middle of its parameters
    Vector3 Normal(const Piece& face, const Point3& near);
    Point3 MidPoint(const Piece& edge);
    std::optional<FaceHit> Nearest(const Pieces& faces, const Point3&);
    bool Touch(const Piece& face, const Piece& other);
    std::vector<Pieces> Chains(const Pieces& edges, double tol);

  private:
    using Copy = std::map<BV_ENTITY_t, BV_ENTITY_t>; // of a body, with all that it consists of; empty: not moved
    const Copy& Placed(const Piece& body);

    std::map<Piece, Copy, ByTags> m_copies;
    std::map<Piece, Box3, ByTags> m_boxes;
    OwnedList m_made;
};
double AreaOf(const Pieces& faces);      // square metres
double RoughVolumeOf(const Piece& body); // cubic metres; of its triangles, to a thousandth
double LengthOf(const Piece& edge);      // metres
// Sizes that are equal by design differ in their last digits, and otherwise in each place.
inline bool IsLess(double a, double b) { return a < b - 1e-7 * std::abs(b); }
bool IsSmooth(const Piece& edge); // its faces go on from each other without a bend
bool IsSeam(const Piece& edge);   // within one surface, where the plate has no border
inline bool AreRoughlyParallel(const Vector3& a, const Vector3& b) { // within 45 degrees
    return VEC3_is_parallel(a, b, std::sin(45 * degrees));
}

// One test of a search that fails on awkward geometry is logged, and the search goes on.
template <class Test, class Result = std::invoke_result_t<Test>>
Result Guarded(const Test& test, std::type_identity_t<Result> failed = {}) {
    try {
        return test();
    } catch (const std::exception&) {
        ERROR_acknowledge();
        return failed;
    }
}
} // namespace KYR::Weld::Joints
