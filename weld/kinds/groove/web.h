// A plate that ends on a round floor, as a branch does on its pipe. Its root rises and falls beside the edge of its
// top: the groove is measured square to that, and cut as an edge preparation is.
#pragma once
#include "weld/kinds/edgeprep/cutter.h"
#include "weld/kinds/groove/solid.h"

namespace KYR::Weld::Groove {
// A copy of the plate, as long as it has to be to reach the floor. Its faces have the labels that they leave on the
// weld.
Owned WebUpToFloor(const Joint&, tag_t feature);
// What takes the groove off that plate, between the ends; without any all along its edge.
Bevels::Cutters CuttersOfWeb(const Joint&, BV_ENTITY_t plate, const std::optional<std::array<End, 2>>&, tag_t feature,
                             int label_shift);
} // namespace KYR::Weld::Groove
