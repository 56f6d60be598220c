// The faces that a measurement pattern cuts: those that were picked, and the flange along the path that they lead to.
#pragma once
#include "weld/kinds/datum/pattern/planes.h"

namespace KYR::Weld {
// As the assembly shows them. A linked face that was picked stays itself, but has the neighbours of its source.
tag_list FindFlangeFaces(const SC_collector& picked, const PatternPath&, double tol);
} // namespace KYR::Weld
