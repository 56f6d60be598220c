// The faces that a bead lies on: what lies below a place, and the way over them.
#pragma once
#include "host/geometry/faces.h"
#include "weld/base/geometry/profile_body.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/kinds/bead/record.h"

namespace KYR::Weld::Bead {
struct Sample : PathStation { // `up` is the normal of the face below
    struct Arrival {
        Vector3 tangent, up;
    };
    std::optional<Arrival> before{}; // in a corner: how the path comes to it
};
using Samples = std::vector<Sample>;
Samples Backwards(Samples);
// So far along the first direction and also along the second, as the corner of two lines that are both moved by 1.
Vector3 Mitre(const Vector3&, const Vector3&);

class Faces { // of one side
  public:
    Faces(const SC_collector*, const Record&);
    const BV_list& get() const { return m_faces; }
    bool empty() const { return m_faces.empty(); }
    struct Foot {
        Point3 point;
        Vector3 normal;
        std::vector<int> faces; // several on a fold
        double distance;
        bool under; // the point lies on the faces or straight above one
        bool IsOffTheFaces() const { return !under && faces.size() < 2; } // above an outer fold no face lies under it
    };
    // There must be faces. On a fold the normal is that of the face that the path follows.
    Foot foot_of(const Point3&, const Vector3& path = {}) const;

    struct Laid {
        Sample sample;
        Foot foot;
        bool IsAboveAFold() const { return foot.faces.size() > 1 && !sample.before; }
    };
    // The row with the corners of all folds and steps between its places, over which the path goes straight.
    Samples Over(std::vector<Laid> row) const;
    // From a place on the faces up to their border in this direction, or up to the place there that is nearest to a
    // point.
    Samples UpToBorder(const Sample& from, const Vector3& ahead, std::optional<Point3> near) const;

  private:
    bool go_smoothly_on(const Foot& from, const Foot& to) const;
    Samples between(const Foot& from, const Foot& to) const; // none where the faces do not hang together
    Samples along(const CurveEvaluator&, double from, double to) const;

    PlacedFaces m_placed;
    BV_list m_faces;
    FaceFinder m_finder;
    PART_scale m_scale;
    double m_tol;
};
} // namespace KYR::Weld::Bead

namespace KYR::Weld {
double AskChordVectorAngle(const Point3& a, const Point3& b, const Vector3&); // DEGREES between their lines
}
