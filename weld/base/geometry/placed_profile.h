// Profiles and the places on a path where they stand. In metres.
#pragma once
#include "host/geometry/make_curve.h"
#include "weld/base/geometry/profile_body.h"
#include <algorithm>

namespace KYR::Weld {
struct Profile {
    OwnedList curves; // one behind the other
    bool closed;
    Box3 box;
    double width() const { return box.hi.x - box.lo.x; }
    double height() const { return box.hi.y - box.lo.y; }
    double size() const { return std::max(width(), height()); }
};

struct PlacedStation : PathStation {
    double t;                       // on the path
    std::optional<Vector3> mitre{}; // in a corner: the normal of the plane that halves it
};
struct PlacedProfile {
    PlacedStation at;
    OwnedList curves;
    BV_list cover; // what it fills: a rectangle, or its curves when it is flat
    Owned rectangle;
};
// Knows which profile stands where, and how far it has grown into the next.
class ProfilePlacer {
  public:
    ProfilePlacer(const PathBodyInput&, const CurveEvaluator& path);

    const Profile& first() const { return m_profiles.front(); }
    bool alike() const;                                            // all profiles have as many curves
    const std::vector<double>& places() const { return m_places; } // on the path, of the profiles that have one
    PlacedProfile place(const PlacedStation&) const;

  private:
    std::vector<Profile> m_profiles; // all start and run as the first does
    std::vector<double> m_places;
    bool m_flip;
    double m_tol;
};
} // namespace KYR::Weld
