// Places along a run of a flange: one in its middle, or two near the edges of a wide one. In units of the part.
#pragma once
#include "weld/kinds/autopoint/ladder.h"

namespace KYR::Weld {
class Line {
  public:
    Line(const Run&, const PlacementRules&);
    const Run& run() const { return m_run; }
    const PlacementRules& rules() const { return m_rules; }
    double station(std::size_t rung) const { return m_stations[rung]; }
    double length() const { return m_stations.back(); }
    int sides() const;

    struct Place {
        Point3 at;
        Vector3 direction;
        bool is_one_of_two;
        const Rung& behind;
        double aside = 0; // by which it has left the middle, across the flange
    };
    std::optional<Place> at(double station, int side) const; // there is a second side only where it is wide
    struct Foot {
        double station, away;
        int side;
    };
    Foot nearest(const Point3&) const;

  private:
    const Run& m_run;
    const PlacementRules& m_rules;
    std::vector<double> m_stations; // of each rung
};
} // namespace KYR::Weld
