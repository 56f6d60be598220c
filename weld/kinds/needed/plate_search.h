// What the search knows of all plates: which of their faces rest on each other, and where a torch gets to.
#pragma once
#include "host/feature/hollow.h"
#include "weld/kinds/fillet/neighbours.h"
#include "weld/kinds/joint/search.h"
#include "weld/kinds/needed/plate.h"
#include <map>
#include <set>

namespace KYR::Weld::Needed {
class PlateSearch {
  public:
    PlateSearch(const tag_list& tags, double leg); // `leg`: in units of the part

    const double to_kernel;
    const Fit fit;
    std::vector<Plate> plates{};
    std::set<std::set<tag_t>> with_joint{}; // pairs of them that nobody asks about
    Joints::Search joints{};

    Skin skin(const Neighbour& n) { return Skin(joints.scene(Joints::PieceOf(n.shown))); }
    const tag_list& joined_by(const Neighbour& weld);
    bool are_met(tag_t plate, tag_t other); // they touch each other

    // Whether a torch gets to a place between the plates, or some of them. `up`: away from them; `along`: their corner,
    // if there is one.
    bool is_open_to(const Point3&, const Vector3& up, const Vector3& along = {}, const tag_list& among = {});
    // Before others are put on, which close a box, there are the two, and what rests on both right beside all of the
    // places, as the post behind rails that meet there.
    tag_list first_plates(const Plates&, std::span<const Point3> places);

  private:
    std::map<tag_list, ToolAccess> m_torch; // among these plates; none: all of them
    std::map<tag_t, tag_list> m_joined{};
    std::map<std::pair<tag_t, tag_t>, bool> m_met{}; // asked at many places
};
} // namespace KYR::Weld::Needed
