// The stations along a path, in rows through each of which one smooth body can be drawn. In metres.
#pragma once
#include "weld/base/geometry/path_stations.h"

namespace KYR::Weld {
// One row, unless the path comes back to itself or bends more tightly than the profile is wide. The bodies of several
// rows overlap or share an end. None: the path is a ring that leaves no hole.
std::vector<Stations> RowsThatKeepApart(const Stations&, const ProfilePlacer&, bool ring, double tol);
} // namespace KYR::Weld
