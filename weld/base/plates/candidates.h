// The bodies of the displayed assembly on which a weld could lie. It is made once for all welds of an analysis, and
// looks into a body only when a weld comes near it. In metres, in the space of the displayed part.
#pragma once
#include "host/geometry/faces.h"
#include "host/math/box_tree.h"
#include "host/part/occurrence.h"
#include "weld/base/geometry/owned.h"

bool WELD_ADV__is_hidden(tag_t); // 0, blanked, on a hidden layer or on the construction layer

namespace KYR::Weld {
std::optional<Box3> BoxInAssembly(tag_t body_or_face);
Point3 InSpaceOf(tag_t occurrence, const Point3& shown); // of its prototype, in metres; from the displayed part
Box3 MovedBox(const Box3&, const Matrix4&);              // round the moved one

// How far a point may lie beside a face, in metres.
constexpr double anywhere = 1e300;
constexpr double above_face = 2.54e-5;     // tables are as fine as that
constexpr double at_trimmed_edge = 2.2e-4; // 0.005 inches along each axis, as in a table with two decimals

class ShownFace { // a face where the assembly shows it
  public:
    ShownFace(tag_t face, const Matrix4& place);
    explicit ShownFace(tag_t face) : ShownFace(face, OCC_ask_place(face)) {}
    ShownFace(BV_ENTITY_t face_of_no_part, const Matrix4& place); // which must outlive it

    tag_t Tag() const { return m_tag; } // 0: it belongs to no part
    const Box3& Box() const { return m_box; }
    const std::optional<Vector3>& FlatNormal() const { return m_flatNormal; } // none: it is bent
    bool IsCylindrical() const { return m_cylindrical; }
    const PointNormal& Inside() const; // a place well inside
    // Nothing for a point that lies farther beside the border of the face than that.
    std::optional<FaceHit> Nearest(const Point3&, double beside = anywhere, double reach = 1e300) const;
    // Where the line through the point, of a unit direction, meets it; and of these the place nearest to that point.
    std::vector<FaceHit> AllAlong(const Point3&, const Vector3& direction) const;
    std::optional<FaceHit> Pierce(const Point3&, const Vector3& direction) const;
    BV_ENTITY_t Entity() const; // a copy in its place, made when it is first asked for: most faces never need one
    BV_range_r GapTo(const ShownFace&, double reach) const; // is asked once for both
    bool IsIn(const Matrix4& place) const { return m_place == place; }

  private:
    void Look();
    BV_ENTITY_t Prototype() const;
    const FaceFinder& Finder() const; // of the prototype
    FaceHit InPlace(FaceHit) const;

    tag_t m_tag;
    BV_ENTITY_t m_untagged = BV_ENTITY_null;
    Matrix4 m_place, m_back;
    Box3 m_box;
    std::optional<Vector3> m_flatNormal;
    bool m_cylindrical = false;
    struct Known { // also to copies of this object
        Owned entity{};
        std::map<std::pair<BV_ENTITY_t, double>, BV_range_r> gaps{};
    };
    std::shared_ptr<Known> m_known = std::make_shared<Known>();
    mutable std::optional<FaceFinder> m_finder;
    mutable std::optional<PointNormal> m_inside;
};

tag_list ComponentsShown(); // all, also hidden and empty ones; the first is the displayed part itself

// Gives nothing that is hidden, and no copy: the body of the component is found in its place.
class Candidates {
  public:
    class Body {
      public:
        explicit Body(tag_t body);
        tag_t tag, component; // a part occurrence; of a single part the part
        bool sheet, of_weld;
        std::vector<const ShownFace*> FacesNear(const Box3&, double reach) const; // in the order of the body

      private:
        mutable std::vector<ShownFace> m_faces; // hidden ones left out
        mutable std::optional<BoxTree> m_boxes;
    };
    std::vector<const Body*> BodiesNear(const Box3&, double reach) const; // in the order of the assembly
    // A face of a plate at the place of a copy. The copies of many small welds ask for the same one.
    const ShownFace& Moved(tag_t face, const Matrix4& place) const;

  private:
    mutable std::map<tag_t, std::vector<ShownFace>> m_moved;
    mutable std::map<tag_t, std::optional<Body>> m_known;
};
} // namespace KYR::Weld
