// Profiles and the places on a path where they stand. In metres.
#pragma once
#include "host/geometry/make_curve.h"
#include "weld/geometry/profile_body.h"

namespace KYR::Weld {
struct Profile {
    OwnedList curves; // one behind the other
    bool closed;
    Box3 box;
    double width() const { return box.hi.x - box.lo.x; }
    double height() const { return box.hi.y - box.lo.y; }
};
std::vector<Profile> TakeProfiles(const PathBodyInput&); // all start and run as the first does

struct PlacedStation : PathStation {
    double t; // on the path
};
struct PlacedProfile {
    PlacedStation at;
    int station; // the one whose profile it has
    OwnedList curves;
    BV_list cover; // what it fills: a rectangle, or its curves when it is flat
    Owned rectangle;
};
// Knows which profile stands where, and how far it has grown into the next.
class ProfilePlacer {
  public:
    ProfilePlacer(const PathBodyInput&, const CurveEvaluator& path, std::vector<PathStation>);

    const std::vector<PlacedStation>& stations() const { return m_stations; }
    const Profile& first() const { return m_profiles.front(); }
    bool alike() const; // all profiles have as many curves
    PlacedProfile place(const PlacedStation&, int station) const;

  private:
    struct Pair {
        int from, to, profile; // stations, and the first of the two profiles
    };
    void find_pairs(const PathBodyInput&, const CurveEvaluator& path, double tol);

    std::vector<Profile> m_profiles;
    std::vector<PlacedStation> m_stations;
    std::vector<Pair> m_pairs;
    bool m_flip;
    double m_tol;
};
} // namespace KYR::Weld
