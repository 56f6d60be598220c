// The line along which a joint runs. It is a plain value in metres, which becomes a curve of the part only to be shown.
// Places on it are arc lengths from its start.
#pragma once
#include "host/feature/items.h"
#include "host/geometry/curve.h"
#include "weld/kinds/joint/pieces.h"

namespace KYR::Weld::Joints {
using Path = CurveEvaluator;
using Paths = std::vector<Path>;

Path PathOfCurve(tag_t); // an occurrence as the work part sees it
bool IsClosed(const Path&);
bool GoesRound(const Path&);                // a tube, of which a part may hang over its plate
double PlaceOf(const Path&, const Point3&); // of its nearest point
struct Station {
    Point3 point;
    Vector3 tangent;
};
Station At(const Path&, double place);
inline Station Middle(const Path& p) { return At(p, p.length() / 2); }
// Backwards when `to` lies before `from`; on a closed path then across its start.
Path Stretch(const Path&, double from, double to);

tag_t NewCurve(const Path&, tag_t part);
void Reshape(tag_t curve, const Path&); // it keeps its tag, its looks and its attributes

// ---- from what was picked
// As much of the first as the second runs beside; of two rings the shorter.
Path Overlap(const Path& first, const Path& second);
// Of a butt joint where its edges lie side by side, of others their master edges as far as the target goes.
std::optional<Path> CreateOverlapCurve(Scene&, const Picks&);
// Without its ends that hang over no target.
Path Standing(Scene&, const Picks&, const Path&);
// Between windows in its targets that are wider than the plate is thick. Shorter stretches than that are left out.
std::vector<std::array<double, 2>> StandingStretches(Scene&, const Picks&, const Path&);

// Where a ring begins that stands on its plate along these stretches alone: in the middle of its longest free one. Over
// a strip two are alike, and the upper one counts. None: it stands all round.
std::optional<double> StartOfRing(const Path& ring, std::span<const std::array<double, 2>> standing);

// ---- limits
// Where they lie on the path. The end is measured backwards from the end, on a closed path forwards from its start.
std::array<Point3, 2> LimitPoints(const Path&, const DIEDES_generic_limits_s&, tag_t part);
bool DoLimitsCross(const Path&, const DIEDES_generic_limits_s&, tag_t part); // two distances that leave nothing
Path TrimBetweenPoints(const Path&, const Point3& start, const Point3& end); // the whole when next to nothing is left
Path Limited(const Path&, const DIEDES_generic_limits_s&, tag_t part);
} // namespace KYR::Weld::Joints
