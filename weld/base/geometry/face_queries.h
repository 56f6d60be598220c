// Questions about faces that many kinds of welds ask. Lengths in units of their part; faces may be occurrences.
#pragma once
#include "host/geometry/join.h"
#include "host/kernel/measure.h"
#include <functional>

// ---- the nearest one ----------------------------------------------------------------------------------------------

// Of faces of the work part the point and the answer are in its space, of other occurrences in that of the assembly.
std::optional<KYR::Join::RangeHit> FILLWELD_range_point_and_face_set(const Point3&, tag_span faces,
                                                                     double max_distance = 1e300);
struct FILLWELD_face_range : KYR::Join::RangeHit {
    Point2 parameters; // from 0 to 1 across the face
};
std::optional<FILLWELD_face_range> FILLWELD_range_point_and_face_set1(const Point3&, tag_span faces,
                                                                      double max_distance = 1e300);
// Points, curves, edges, faces and bodies, each where the assembly shows it.
std::optional<KYR::Join::RangeHit> FILLWELD_range_array_occurrences(const Point3& p, tag_span entities,
                                                                    double max_distance = 1e300);
Vector3 FILLWELD_ask_bv_face_normal(BV_ENTITY_t face, const Point3& metres);
Vector3 FILLWELD_ask_face_normal_at_point(tag_t face, const Point3& p);
PointNormal FILLWELD_ask_sheet_normal_and_point(BV_ENTITY_t sheet, const Point3&); // in metres

// ---- along a line -------------------------------------------------------------------------------------------------

namespace KYR::Weld {
struct Projection {
    Point3 point;
    double distance;
    Vector3 normal;
};
// The nearest place, ahead or behind, where the line through the point meets the bodies. When it misses them, what is
// nearer than `max_distance` to the line counts. In metres.
std::optional<Projection> ProjectAlong(const Point3&, const Vector3& direction, BV_span bodies, double max_distance);
} // namespace KYR::Weld
// The first face of the body, and of `faces` unless that is empty, that the ray leaves within 15° of its normal; or 0.
tag_t FILLWELD_ray_hits_facing_face(tag_t body, tag_span faces, const Point3&, const Vector3& direction,
                                    tag_t excluded);

// ---- two flanges that lie on each other ---------------------------------------------------------------------------

// Faces of one body, prepared once and asked at many places.
class FILLWELD_flange {
  public:
    explicit FILLWELD_flange(tag_list faces);
    FILLWELD_flange only(const std::function<bool(const Box3&)>& is_wanted) const; // by their boxes, in metres
    const tag_list& faces() const { return m_faces; }
    // One hit on each, the nearest first.
    std::vector<KYR::Join::RangeHit> nearest(const Point3&, int most, double max_distance) const;
    // Of solids: false when none of the faces of one faces the other, or none of those has another side to the sheet.
    bool may_lie_on(const FILLWELD_flange& other, double gap) const; // in metres

  private:
    struct Side {
        FaceFinder finder;
        Box3 box;                     // in metres
        std::optional<Vector3> plane; // its normal; none: the face is bent, and may look anywhere
    };
    bool may_be_sheet_below(const Side&) const;
    tag_list m_faces;
    std::vector<Side> m_sides; // one for each
};
struct FILLWELD_facing_search {
    int tries;          // how many of the nearest faces of each flange are looked at
    double gap;         // between the flanges, at most
    BV_ENTITY_t block;  // around both: its nearer wall tells the top from the bottom
    bool facing = true; // false for sheets, whose normals may point anywhere
};
struct FILLWELD_facing_pair {
    tag_t face;  // the outer face of the flange on top; of a sheet its only one
    tag_t other; // the inner face of the flange below
};
// `at`: where the first touches the second, and where the second does. `side` says which flange is on top: 0 the first,
// 1 the second. -1 is replaced by the answer of the block.
std::optional<FILLWELD_facing_pair> FILLWELD_find_facing_face_pair(const FILLWELD_flange& first,
                                                                   const FILLWELD_flange& second,
                                                                   const std::array<Point3, 2>& at,
                                                                   const FILLWELD_facing_search&, int& side);

// ---- what a face is like ------------------------------------------------------------------------------------------

bool FILLWELD_is_face_radius_greater(tag_t face, double radius); // in its middle it is bent less tightly
// Of the plane through p with the directions a and b: on the side of a × b.
bool FILLWELD_is_face_on_positive_side(const Vector3& a, const Point3& p, const Vector3& b, tag_t face);
std::vector<tag_t> FILLWELD_ask_smoothly_connected_faces(tag_span faces, double degrees); // these included
// Shares out the faces of one body, in their order, so that none in a group meets another at a corner.
std::vector<tag_list> FILLWELD_divide_at_corners(tag_span faces);
BV_oriented_box FILLWELD_ask_nabox_of_topols(tag_span); // in metres, small but not smallest

namespace KYR::Weld {
std::size_t ClosestPrincipalAxis(const Vector3& direction); // X, Y or Z, by its number; of equals the later one
}
