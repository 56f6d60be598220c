// Tubes that lie end to end round a corner take a groove weld round their outside.
#pragma once
#include "weld/kinds/fillet/plate_pairs.h"
#include "weld/kinds/fillet/plate_sides.h"
#include "weld/kinds/joint/search.h"

namespace KYR::Weld::Fillet {
struct Mitre {
    Corner outsides; // all round either tube
    double wall;     // of the thinner one, in metres
};
bool is_end(const Plate&, const Joints::Foot&);
std::optional<Mitre> MitreOf(const Plate&, const Plate& other, const Joints::Feet&);
} // namespace KYR::Weld::Fillet
