// A groove beside a plate that ends on a round floor, as a branch does on its pipe. Its root rises and falls beside the
// edge of its top: the groove is measured square to that, and cut as an edge preparation is.
#pragma once
#include "weld/kinds/edgeprep/cutter.h"
#include "weld/kinds/groove/solid.h"

namespace KYR::Weld::Groove {
// From the weld's own plates, between the ends; without any all along the edge.
Bevels::PlateCuts CutsBesideBentFloor(const Joint&, const std::optional<std::array<End, 2>>&, tag_t feature);
} // namespace KYR::Weld::Groove
