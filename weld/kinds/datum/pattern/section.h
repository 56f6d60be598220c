// The section of a panel in one plane of a pattern, and the measurement points on it. In units of the work part.
//
//        back edge                         path                 hem point
//            +------*--------------*--------+          +-----------*----.
//             main piece, with surface points                            )  back piece
//                                                  ----------*----------' path
#pragma once
#include "host/geometry/faces.h"
#include "weld/base/geometry/owned.h"
#include "weld/kinds/datum/pattern/planes.h"

namespace KYR::Weld {
class Stretch { // of a chain of kernel curves, from one arc length to another, which may lie before it
  public:
    Stretch(CurveEvaluator course, const PART_scale&, double from, double to);
    double Length() const { return std::abs(m_to - m_from); }
    Point3 At(double along) const;
    Vector3 Tangent(double along) const;
    Point3 End() const { return At(Length()); }
    Stretch Reversed() const;
    double Distance(const Point3&) const;                                           // of a point of the chain
    std::optional<Point3> Cut(const Point3& on_plane, const Vector3& normal) const; // the nearest one

  private:
    double Parameter(double along) const;
    bool Holds(double parameter) const;
    CurveEvaluator m_course;
    PART_scale m_scale;
    double m_from, m_to;
};

class Panel { // the faces that are cut, prepared once for all planes
  public:
    Panel(tag_span faces_of_work_part, const PART_scale&, double tol);

  private:
    friend class FlangeSection;
    struct Face {
        tag_t tag;
        Owned sheet;
        Box3 box;                                                       // in metres
        std::vector<std::pair<BV_ENTITY_t, std::vector<Point3>>> edges; // with some points of each
    };
    std::vector<Face> m_faces;
    PART_scale m_scale;
    double m_tol;
};

struct PointRules {
    int surface_points = 1;
    double trim_offset = 0, back_offset = 0, spacing = 0, least_width = 0;
    bool reverse = false, hem_normal_to_body = false;
};
struct MeasuredPoint {
    int kind;
    Point3 point;
    Vector3 x, z;
};

class FlangeSection {
  public:
    // Raises 3630112 when the cut is no curve, and 3630113 when a hem is asked for where there is none.
    FlangeSection(const Panel&, const PatternPath&, const PatternPlane&, bool hem);
    const tag_list& Faces() const { return m_faces; } // that the plane cuts
    // The surface points from the path inwards, then the trim or hem point; none when the plane misses the panel.
    std::vector<MeasuredPoint> PlacePoints(const PointRules&) const;

    double Width() const; // from the back edge to the path; 0 when the plane misses
    std::optional<double> DistanceFromBackEdge(const Point3&) const;
    Vector3 Normal(const Point3&) const; // of the nearest face

  private:
    using Nearest = std::function<std::optional<Point3>(const Point3&)>;
    struct Piece {
        BV_ENTITY_t curve;
        const Panel::Face* face;
        Point3 middle; // in metres
    };
    void CutFaces();
    bool IsBesidePath(const Stretch& piece) const;
    void Divide(const CurveEvaluator& chain, bool hem);
    std::optional<Point3> AtOffset(const Stretch& outward, const Nearest& reference, double offset) const;
    Nearest BackEdge() const;
    std::vector<Point3> SurfacePoints(const PointRules&) const;
    double MostSquarePlaceOfHem() const;

    const Panel& m_panel;
    PatternPath m_path; // without the edge at which the section ends
    PatternPlane m_plane;
    OwnedList m_curves;
    std::vector<Piece> m_pieces;
    tag_list m_faces;
    std::optional<FaceFinder> m_finder;
    std::optional<Stretch> m_main, m_back; // both begin at the path
};
} // namespace KYR::Weld
