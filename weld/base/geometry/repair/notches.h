// Finding the notches in the border of a sheet. In metres.
//
// A ball as wide as the widest notch rolls along the border. Where it would touch the sheet on its far side too, the
// border is narrow; a narrow stretch that turns back on itself is a notch. So a slot counts as a whole, a wide V only
// near its tip, and a square inner corner not at all.
#pragma once
#include "host/geometry/border.h"
#include "host/geometry/faces.h"

namespace KYR::Weld {
using Join::Border;
struct NotchSearch {
    double widest, tol;
    bool whole_edges = false; // a notch that ends within an edge takes all of it, however wide its mouth becomes
};
std::vector<Rim> FindNotches(const Border&, const FaceFinder& sheet, const NotchSearch&);
} // namespace KYR::Weld
