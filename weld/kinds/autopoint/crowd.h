// The advisor measures between all welds, also from one flange to the next round a corner. So the rows are laid one by
// one, and each keeps off the welds that are there. In units of the displayed part.
#pragma once
#include "weld/kinds/autopoint/regions.h"

namespace KYR::Weld {
struct Flange {
    ClearanceBrowserInterference* region;
    OverlapSheet* sheet;
};
// The smaller ones first, as they have fewer places to choose from; and in the same order whatever that of the parts
// is.
void SortFlanges(std::vector<Flange>&);

class Crowd {
  public:
    Crowd(const Regions&, const OldPoints&);
    void Lay(const OverlapSheet&); // others keep off its welds from now on
    bool IsLaid(const OverlapSheet& sheet) const { return RowOn(sheet) && RowOn(sheet)->is_laid; }
    void TellOf(Neighbours&, const ClearanceBrowserInterference&, const OverlapSheet&, double least) const;
    // Those that lie on the sheet and join all of its region: old ones, and its own.
    std::vector<Neighbours::Weld> WeldsOn(const ClearanceBrowserInterference&, const OverlapSheet&) const;
    // Through all sheets of the region, on the rest of its flange and beside it.
    std::vector<Point3> WeldsAround(const ClearanceBrowserInterference&, const OverlapSheet& rest) const;
    // Between the welds of a row, so that those of the next one beside it, which is laid later, find places between
    // them; no less than `least`. Two rows rather have wider gaps than that one of them gets no welds.
    double SpacingBeside(const OverlapSheet&, double least) const;

  private:
    struct Row {
        const OverlapSheet* sheet;
        std::vector<std::string> parts; // in alphabetic order
        std::vector<Point3> welds;      // where they would stand without others
        const ClearanceBrowserInterference* region;
        int pile;
        bool is_laid = false;
        // Through other sheets of a pile, where one weld takes the place of both.
        bool TakesTurnsWith(const Row& other) const {
            return pile == other.pile && region != other.region &&
                   !FACETOPS_ask_are_boxes_disjoint_3d(sheet->box, other.sheet->box);
        }
    };
    const Row* RowOn(const OverlapSheet&) const;

    const Regions& m_regions;
    const PlacementRules& m_rules;
    const OldPoints& m_old;
    std::vector<Row> m_rows;
};
} // namespace KYR::Weld
