// What the search knows of all plates: which of their faces rest on each other, and where a torch gets to.
#pragma once
#include "host/feature/hollow.h"
#include "weld/kinds/fillet/neighbours.h"
#include "weld/kinds/joint/search.h"
#include "weld/kinds/needed/plate.h"
#include <map>
#include <set>

namespace KYR::Weld::Needed {
struct Spot;
struct Run;
class PlateSearch {
  public:
    PlateSearch(const tag_list& tags, double leg); // `leg`: in units of the part

    const double to_kernel;
    const Fit fit;
    std::vector<Plate> plates{};
    std::set<std::set<tag_t>> with_joint{}; // pairs of them that nobody asks about
    Joints::Search joints{};

    Skin skin(const Neighbour&); // an empty one where the kernel can't judge it: it is in nobody's way
    const tag_list& joined_by(const Neighbour& weld);
    bool are_met(tag_t plate, tag_t other); // they touch each other

    // Whether a torch gets to a place, among these plates; none: all of them.
    bool is_open_at(const Spot&, const tag_list& among);
    // To most of what runs between two plates: once all are there, or before others are put on, which close a box. Then
    // there are the two, and what rests on both right beside all of it, as the post behind rails that meet there.
    bool is_in_reach(const Plates&, const Run&, bool before_others);

  private:
    tag_list first_plates(const Plates&, const Run&);

    std::map<tag_list, ToolAccess> m_torch; // among these plates; none: all of them
    std::map<tag_t, tag_list> m_joined{};
    std::map<std::pair<tag_t, tag_t>, bool> m_met{}; // asked at many places
};
} // namespace KYR::Weld::Needed
