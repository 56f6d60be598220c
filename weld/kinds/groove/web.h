// A plate whose groove is cut as an edge preparation is: one that fills the bevel of its joint, and one that ends on a
// round floor, as a branch does on its pipe. The weld is what that takes off the plate.
#pragma once
#include "weld/kinds/edgeprep/cutter.h"
#include "weld/kinds/groove/solid.h"

namespace KYR::Weld::Groove {
// That of the joint for which the weld was made, as long as it is to fill all of that.
std::optional<Bevels::StandingCut> CutOfJoint(const Joint&, const GWELD_appl_data_s&);
// From the weld's own plates, between the ends; without any all along the edge.
Bevels::StandingCut CutOfWeb(const Joint&, const std::optional<std::array<End, 2>>&, tag_t feature);
// What the cut opens above the floor.
Owned OpenedInWeb(const Joint&, const Bevels::StandingCut&, tag_t feature);
} // namespace KYR::Weld::Groove
