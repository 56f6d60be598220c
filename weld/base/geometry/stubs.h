// What is left of a profile's end at its root radii, where no joint runs, once the walls on both sides were cut. It
// would still touch the other plate, and keep the root shut.
#pragma once
#include "host/geometry/objects.h"
#include "weld/base/geometry/owned.h"
#include <functional>

namespace KYR::Weld {
// Solids that set such stubs back by what `lack` answers for a point on their ends, in metres.
OwnedList SolidsOverStubs(BV_ENTITY_t plate, const std::function<double(const Point3&)>& lack);
} // namespace KYR::Weld
