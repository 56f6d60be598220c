// Cuts the path of a joint into its segments. The preview of a builder and the update of a feature both come here.
#pragma once
#include "weld/kinds/joint/path.h"

namespace KYR::Weld::Joints {
struct Segments {
    Paths paths{};
    int code = 0;          // why they are not what was asked for; there may be some all the same
    std::string message{}; // for the user, of a split at angles that found one band only
};
struct SplitInput {
    const Picks& picks;
    const Path &whole, &limited;
    SplitRule rule;
    double to_kernel;                              // for the lengths of the rule
    std::function<std::vector<double>()> ask_site; // the band limits of a split at computed angles
};
Segments Split(Scene&, const SplitInput&);
} // namespace KYR::Weld::Joints
