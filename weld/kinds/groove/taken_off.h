// A weld that fills just what was cut off its plates, as that in the bevels of a joint does.
#pragma once
#include "weld/kinds/edgeprep/cutter.h"
#include "weld/kinds/groove/joint.h"

namespace KYR::Weld::Groove {
// Those of the joint for which the weld was made, along this stretch, as long as it is to fill nothing else.
std::optional<Bevels::PlateCuts> CutsOfJoint(const Joint&, const GWELD_appl_data_s&, const Stretch& on_path);
Owned WhatTheyOpen(const Joint&, const Bevels::PlateCuts&, tag_t feature);

Owned WholePlate(const Joint&, int side); // before the groove; of a sheet as much as that needs
BV_list DrawOut(const Joint&, int side, BV_ENTITY_t plate, double by); // towards the other; gives the faces of its end
} // namespace KYR::Weld::Groove
