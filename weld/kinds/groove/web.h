// Grooves that are cut as edge preparations are: those that fill the bevels of a joint, and one beside a plate that
// ends on a round floor, as a branch does on its pipe. There the weld is what that takes off the plates.
#pragma once
#include "weld/kinds/edgeprep/cutter.h"
#include "weld/kinds/groove/solid.h"

namespace KYR::Weld::Groove {
// Those of the joint for which the weld was made, as long as it is to fill all of them, and nothing else.
std::optional<Bevels::PlateCuts> CutsOfJoint(const Joint&, const GWELD_appl_data_s&);
// From the weld's own plates, between the ends; without any all along the edge.
Bevels::PlateCuts CutsBesideBentFloor(const Joint&, const std::optional<std::array<End, 2>>&, tag_t feature);
Owned WhatTheyOpen(const Joint&, const Bevels::PlateCuts&, tag_t feature);
} // namespace KYR::Weld::Groove
