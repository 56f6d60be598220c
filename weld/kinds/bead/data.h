// The way of a bead over its faces: each path is laid on them, cut to its limits, and joined with the others.
//
// In units of the part of the bead, which must be the work part.
#pragma once
#include "weld/kinds/bead/faces.h"

namespace KYR::Weld {
namespace Bead {
struct Evaluation { // where the picked path lies on the primary faces, or straight above them
    bool found = false;
    Point3 point{};
    Vector3 tangent{}, normal{};
};
struct Sampled {
    Samples samples;
    bool moved = false; // they have left the curve
};

double DistanceOf(const Place&, tag_t path, bool from_end);
// Into the value of the place, which holds once its point is gone.
void WriteDistanceOfPoint(const Place&, tag_t path, bool from_end);
} // namespace Bead

class BeadData {
  public:
    explicit BeadData(const Bead::Record&); // which must outlive it

    Bead::Evaluation FindEvaluationInfo(const Bead::Path&) const; // raises 3630119 for a section that is no path
    bool IsPathOnPrimary(const Bead::Path& p) const { return FindEvaluationInfo(p).found; }
    ScratchCurve UpdatePath(const Bead::Path&) const; // with its offsets; raises why there is none

    // Each path between its limits, joined. Paths of which nothing is left are counted; null when that are all.
    struct Preview {
        ScratchCurve curve;
        int used_up = 0;
    };
    Preview CombinePreviewPath(std::span<const tag_t> laid_paths) const;
    std::vector<PathStation> Stations(tag_t preview) const; // on the curve itself

    struct Ends {
        bool start = false, end = false;
    };
    // Ends beside the faces are cut off at their border, to which those go on that are extended.
    Bead::Sampled GetPointsTangentsNormals(tag_t curve, Ends extended) const;
    std::vector<Point3> ComputeCenterline(tag_t curve) const; // none: there is no such line; 3630004: several overlaps
    const Bead::Faces& Ground() const; // that the bead lies on; raises 3630114 when there are none

  private:
    ScratchCurve PickedCurve(const Bead::Path&) const;
    Ends ExtendedEnds(const Bead::Path&) const;
    Bead::Samples AlongCenterline(tag_t curve) const;
    Bead::Sampled InFace(const Bead::Path&, tag_t curve, const Bead::Evaluation&) const;
    ScratchCurve Bridge(tag_t from, tag_t to) const;

    const Bead::Record& m_bead;
    Bead::Faces m_primary, m_secondary;
};
} // namespace KYR::Weld

// Along the middle of a strip, from one end to the other; none when it is narrower than `min_width` beside the curve.
std::vector<Point3> FILLWELD_compute_bead_centerline_points(tag_t curve, BV_ENTITY_t sheet, double tol,
                                                            double min_width);
