// How far welds stand off the bends and the edges of each sheet that they join, and off the edges of others on these.
// In units of the displayed part.
#pragma once
#include "weld/kinds/autopoint/line.h"
#include "weld/kinds/autopoint/neighbours.h"

namespace KYR::Weld {
class Clearance {
  public:
    // Without limits of the site nothing is barred.
    Clearance(std::span<const tag_list> flanges, const Box3& metres, const Neighbours*, const PlacementRules&);
    // By how much a weld has to leave the place across the flange to keep all limits, where it also `fits`: as little
    // as possible. Nothing where there is no room for it.
    std::optional<double> Aside(const Line::Place&, const std::function<bool(const Point3&)>& fits) const;

    struct Width {
        double free, needed;
        int bends; // that it lies between; else edges
        std::string Told(const PlacementRules&) const;
    };
    std::optional<Width> WidthAt(const Line::Place&) const; // between what lacks most on either side

  private:
    struct Piece { // of an edge, as a straight line
        Point3 from, to;
        double least;
        bool is_bend;
        double error; // by which the edge may be nearer
    };
    void Add(const std::vector<Point3>&, double least, bool is_bend);

    const PlacementRules& m_rules;
    std::vector<Piece> m_pieces;
};
} // namespace KYR::Weld
