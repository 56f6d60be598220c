// The tables of a site, in CSV files: symbols of materials, resistances, weld schedules and spacings.
#pragma once
#include "host/part/part.h"
#include "weld/base/preferences/defaults.h"
#include <map>
#include <set>

using WELD_ADV_CSV_TABLE_s = std::vector<std::vector<std::string>>; // rows of fields; empty lines are no rows
// Empty for an empty path. Raises 3630225 when the file is not there; 3065080 when it cannot be read, or holds a quote
// that is never closed.
WELD_ADV_CSV_TABLE_s WELD_ADV__read_csv_table(const std::string& path);

double WELD_ADV_round_up(double value, int decimals); // halves away from zero

namespace KYR::Weld::Advisor {
constexpr double epsilon = 1e-10;                                                  // of every comparison, in any unit
inline int DecimalsIn(const PART_scale& units) { return units.mm(1) < 1 ? 4 : 2; } // inches as fine as millimetres

class Tables { // each is read when it is first asked for; a missing one is empty, and named on the status line
  public:
    const WELD_ADV_CSV_TABLE_s& operator[](AdvisorTable);
    // The names that the table has, once for each that it lacks; none: a sheet names no material.
    void TellMaterials(const std::string& lacking);

  private:
    std::map<AdvisorTable, WELD_ADV_CSV_TABLE_s> m_read;
    std::set<std::string> m_unknown;
};

// What a field tells: 0 when it is empty; none: it is no number.
std::optional<double> NumberIn(const std::string& field);
bool IsInRange(double, const std::string& least, const std::string& most);
} // namespace KYR::Weld::Advisor
