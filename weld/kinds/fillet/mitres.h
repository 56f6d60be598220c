// Tubes that lie end to end round a corner take a groove weld round their outside, and so does a flush lid.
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
// Between flat sides, as round the lid of a tube, which may stand out or have play by the gap.
std::vector<Corner> FlushSeams(const Plate&, const Plate& other, double gap);
} // namespace KYR::Weld::Fillet
