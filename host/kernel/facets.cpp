// Triangles of bodies.
#include "host/kernel/facets.h"
#include "host/kernel/closest.h"
#include "host/kernel/table.h"

std::vector<BV_triangle> BV_TOPOL_facet(BV_ENTITY_t e, double deviation) {
    return occ_call("BV_TOPOL_facet", e, [&] {
        std::vector<BV_triangle> out;
        for (const Triangle& t : KYR::Kernel::triangles_of(occ_shape(e), deviation)) out.push_back({t.a, t.b, t.c});
        return out;
    });
}
std::vector<BV_triangle> BV_FACE_ask_facets(BV_ENTITY_t face) {
    return occ_call("BV_FACE_ask_facets", face, [&] {
        const KYR::Kernel::Found f = KYR::Kernel::find_of_class("BV_FACE_ask_facets", face, BV_CLASS::face);
        std::vector<BV_triangle> out;
        for (const Triangle& t : f.pieces().facets(f.place).triangles) out.push_back({t.a, t.b, t.c});
        return out;
    });
}
