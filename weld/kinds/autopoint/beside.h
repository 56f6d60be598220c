// The row of a flange on which other sheets lie, too.
#pragma once
#include "weld/kinds/autopoint/clearance.h"
#include "weld/kinds/autopoint/row.h"

namespace KYR::Weld {
class RowBeside {
  public:
    RowBeside(const Line&, int side, const Neighbours&, const Clearance&);
    // The stations of a row that keeps off the borders of the other sheets, and goes on from the welds through them.
    // Where nothing is in its way it stays even. Where welds of other flanges are too near everywhere, one weld goes as
    // far from them as it can.
    std::vector<double> Stations(const EvenRow&) const;
    // Beside the border of another sheet a weld may leave the middle, not below that sheet.
    std::optional<Line::Place> PlaceAt(double station) const;

  private:
    std::optional<Line::Place> InLine(double station) const; // whatever lies beside it
    std::optional<Line::Place> WithinLimits(Line::Place) const;
    std::optional<Line::Place> WithRoom(Line::Place) const;
    bool IsAside(const Line::Place&) const; // from the line of the row
    double UsualWayAside() const;

    std::vector<RowPlace> WeldsBeside() const;
    RowRules RulesFor(const EvenRow&) const;
    double ShortCut(double from, double to) const; // by how much the straight way is shorter than the row
    bool IsFree(const EvenRow&, const RowRules&) const;
    std::vector<double> StationsToTry(const EvenRow&, const std::vector<RowPlace>& welds, const RowRules&) const;
    double Step(const RowRules&) const; // between the stations that are tried

    const Line& m_line;
    const int m_side;
    const Neighbours& m_neighbours;
    const Clearance& m_clearance;
    const PlacementRules& m_rules;
    const double m_usual_way_aside; // off a bend the whole row leaves the middle of its flange
};
} // namespace KYR::Weld
