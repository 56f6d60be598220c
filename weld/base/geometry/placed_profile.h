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

struct BendAxis { // where it cuts the x and the y axis of a profile; 0: beyond its reach
    double x = 0, y = 0;
};
struct PlacedStation : PathStation {
    double t;                       // on the path
    std::optional<Vector3> mitre{}; // in a corner: the normal of the plane that halves it
    BendAxis axis{};                // in a tight bend: there the profile is to end
};
struct PlacedProfile {
    PlacedStation at;
    OwnedList curves;
};
struct ProfileReach { // of one in its place, along its own axes
    Vector3 side;     // the x axis
    double left, right, low, high;
};
// Knows which profile stands where, and how far it has grown into the next.
class ProfilePlacer {
  public:
    ProfilePlacer(const PathBodyInput&, const CurveEvaluator& path);

    const Profile& first() const { return m_profiles.front(); }
    bool alike() const;                                            // all profiles have as many curves
    const std::vector<double>& places() const { return m_places; } // on the path, of the profiles that have one
    PlacedProfile place(const PlacedStation&) const;
    ProfileReach reach(const PlacedStation&) const;

  private:
    struct Size {
        const Profile& profile;
        double x = 1, y = 1; // how far it has grown
    };
    Size size_at(double t) const;

    std::vector<Profile> m_profiles; // all start and run as the first does
    std::vector<double> m_places;
    bool m_flip;
    double m_tol;
};
} // namespace KYR::Weld
