// Spreads welds along a row in which some places are barred and others have a weld already. Lengths along the row, all
// in one unit.
#pragma once
#include <functional>
#include <span>
#include <vector>

namespace KYR::Weld {
struct EvenRow { // as it is laid where nothing is in its way
    int count;
    double start, spacing;

    double Station(int weld) const { return start + weld * spacing; }
    std::vector<double> Stations() const {
        std::vector<double> stations;
        for (int weld = 0; weld < count; ++weld) stations.push_back(Station(weld));
        return stations;
    }
};
struct RowPlace {
    double at;
    bool has_weld = false;
    bool joins_others = false; // than the row: the distance to that weld may be a different one
    double detour = 0;     // by which neighbours are farther from that weld than the row tells, as it stands beside it
    bool is_aside = false; // a weld would leave the line of the row here
};
struct RowRules {
    double first, last; // where the row starts and ends if nothing bars that
    double least, most; // between neighbours
    double least_to_others;
    bool is_strict = false;                          // rather a wide gap than one below the least
    std::function<double(double, double)> shorter{}; // the straight way between two places, by so much; empty: nowhere

    double Least(const RowPlace& a, const RowPlace& b) const {
        return a.joins_others || b.joins_others ? least_to_others : least;
    }
    double Bend(double from, double to) const { return shorter ? shorter(from, to) : 0; }
};
// Where new welds go: as few as keep within `most`, as evenly as the places allow. These are in ascending order, and no
// farther apart than `step` where nothing is barred between them.
std::vector<double> SpreadWelds(std::span<const RowPlace>, const RowRules&, double step);
} // namespace KYR::Weld
