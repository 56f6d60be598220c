// How two plates meet, and what is due between them.
#pragma once
#include "weld/kinds/joint/search.h"
#include "weld/kinds/needed/hollows.h"
#include "weld/kinds/needed/plate_pairs.h"
#include "weld/kinds/needed/plate_sides.h"
#include <map>
#include <set>

namespace KYR::Weld::Needed {
struct PlateSearch {
    double to_kernel;
    Fit fit;
    const tag_list& tags;
    Joints::Search joints{}; // says which faces of plates rest on each other
    Around around{{tags, to_kernel, joints.scene}};
    std::map<tag_t, tag_list> joined{}; // the plates of each weld
    std::vector<Plate> plates{};
    std::set<std::set<tag_t>> with_joint{}; // pairs of them that nobody asks about

    const Skin& skin(const Plate& plate) { return around.skins.of(plate.body); }
};

std::vector<PlatePair> met_by(PlateSearch&, const Plate&, const Plate& other); // none: they don't meet
// What is open of a pair's corners now, but for those that other welds take.
std::vector<PlatePair> open_still(PlateSearch&, const PlatePair& before, const std::array<const Plate*, 2>& plates);
PlatePair parted(PlateSearch&, const Plate&, const Plate& other, double gap);
bool ends_short(PlateSearch&, const Plate&, const Plate& other, const BV_range_r& gap);
} // namespace KYR::Weld::Needed
