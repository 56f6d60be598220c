// The faces of bodies beside a weld as triangles. Free-form ones take long to divide, and each corner beside them asks
// for the same, so they are kept until their body changes.
#pragma once
#include "host/kernel/facets.h"
#include "weld/base/plates/bystanders.h"

namespace KYR::Weld::Fillet {
// In the space of the body that the face belongs to.
const std::vector<BV_triangle>& FacetsOf(const Neighbour&, BV_ENTITY_t face);
} // namespace KYR::Weld::Fillet
