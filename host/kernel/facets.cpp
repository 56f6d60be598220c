// Triangles of bodies.
#include "host/kernel/facets.h"
#include "host/kernel/occ.h"
#include "host/kernel/triangles.h"

// Hands the shape behind an entity to the triangulation, under this call's name and entity.
std::vector<Triangle> BV_TOPOL_facet(BV_ENTITY_t e, double deviation) {
    return occ_call("BV_TOPOL_facet", e, [&] { return KYR::Kernel::triangles_of(occ_shape(e), deviation); });
}
