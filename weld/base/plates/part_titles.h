// The two ends of "this weld joins part 4711": the numbers written on a weld, and those that the components carry.
#pragma once
#include "weld/base/plates/candidates.h"
#include "weld/base/terms/traits.h"
#include <map>
#include <set>

inline constexpr char unnamed_part[] = "-------"; // the title of a part that nobody has named

// One entry for each connected part that the weld counts; an empty one where its title is missing or names no part.
std::vector<std::optional<std::string>> WELD_read_all_conn_parts_attrib(tag_t weld);

namespace KYR::Weld {
inline bool MayStandOnOneSheet(int kind) { return IsPointWeld(kind) && !Is(kind, Trait::joins_sheets); } // as a nut

class PartNumbers { // each is read once
  public:
    explicit PartNumbers(Family);
    const std::optional<std::string>& Of(tag_t component_or_part);
    bool IsInAssembly(const std::string& number); // whatever the case; "": a component has none

  private:
    std::string m_title; // of the attribute; empty: nobody said where numbers are written
    std::map<tag_t, std::optional<std::string>> m_read;
    std::set<std::string> m_all; // in upper case
};
} // namespace KYR::Weld
