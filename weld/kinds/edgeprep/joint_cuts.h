// What the bevels of a joint take off its plates, without any feature or cut.
#pragma once
#include "weld/kinds/edgeprep/cutter.h"
#include "weld/kinds/edgeprep/opening.h"
#include <functional>

namespace KYR::Weld::Bevels {
struct PartOfJoint {                             // either way round; without ends it goes as far as the joint
    std::array<std::optional<Point3>, 2> ends{}; // both, or none, of a ring
    Point3 within{};
};
// For the weld of which `is_filled` says that it lies in that opening. The part of the joint is worked in.
std::optional<PlateCuts> CutsOf(const Joint&, tag_t curve, const std::function<bool(const Opening&)>& is_filled,
                                const PartOfJoint&, tag_t feature);
} // namespace KYR::Weld::Bevels
