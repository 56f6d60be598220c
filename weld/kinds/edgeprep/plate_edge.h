// The edge of one plate along one segment of a joint, as the part in which it is cut sees it. In metres.
#pragma once
#include "weld/kinds/joint/joint.h"

namespace KYR::Weld::Bevels {
inline constexpr double mm = 0.001;

// Faces of any parts. They stay where they are: the questions travel instead.
class Faces {
  public:
    void Add(const Joints::Pieces&, const Matrix4& to_here); // from the part that picked them
    void Add(BV_ENTITY_t face, const Matrix4& to_here = {});
    bool IsEmpty() const { return m_faces.empty(); }

    struct Hit {
        BV_ENTITY_t face;
        double distance;
        Point3 point;
        Vector3 normal;
    };
    Hit Nearest(const Point3&) const;                   // infinitely far when there are none
    Hit Nearest(const Point3&, const Point3& by) const; // on the face that is nearest to the second point

  private:
    struct Face {
        BV_ENTITY_t face;
        FaceFinder finder;
        Matrix4 to_here, from_here;
        Hit Nearest(const Point3&) const;
    };
    std::vector<Face> m_faces;
};

// What is picked on the plate of one side.
struct SidePicks {
    Joints::Pieces edges;    // along the joint
    Joints::Pieces source;   // the faces from which the depths are measured
    Joints::Pieces opposite; // the plate's end
};
SidePicks PicksOfSide(const Joints::Picks&, Joints::Side);

struct PlateEdge {
    PlateEdge(const Joints::Picks&, const SidePicks&, tag_t curve, const Matrix4& to_here);
    PlateEdge(Joints::Path, Faces top, Faces end, Faces floor); // of a plate that stands on the floor
    void TakeEdges(const Joints::Pieces&, const Matrix4& to_here);
    std::array<bool, 2> IsEdgeLimited() const; // the path stops short of the edges at its start, at its end

    Joints::Type type;
    Joints::Path path;
    std::array<double, 2> part{0, HUGE_VAL}; // of the path by its length, where not all of it is bevelled
    Faces source, opposite;
    Faces target;                                   // that a standing plate stands on
    std::vector<Point3> edge_ends, beyond_corner{}; // those of the other plate
    double edge_length = 0;
};
} // namespace KYR::Weld::Bevels
