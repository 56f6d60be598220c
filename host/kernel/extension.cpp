// Sheets extended at their boundary.
#include "host/kernel/operation.h"
#include "host/kernel/shape/extend.h"

using namespace KYR::Shape;

// Sheets grow outwards from chosen border edges, either by a given distance or by the one needed
// to meet other faces or a second sheet. Each call first packs its edges into a Growth: the faces
// of the one body they share, and the edges to grow from. Only the first call changes a body; the
// other two measure and return lengths.
static Growth growth_of(const char* function, BV_span edges) {
    return {occ_faces_of(occ_common_body(function, edges)), occ_edges(edges)};
}

void BV_BODY_extend(BV_span edges, double distance, int) {
    constexpr auto me = "BV_BODY_extend";
    const BV_ENTITY_t body = occ_common_body(me, edges);
    if (distance <= BV_SESSION_ask_precision()) occ_raise(me, BV_ERROR_bad_argument, "no length to extend by", body);
    occ_change(me, body, [&] {
        const Growth g = growth_of(me, edges);
        return extended(g.sheet, g.at, distance);
    });
}

double BVP_CalcExtensionDistToTarget_2(BV_span edges, BV_span faces, double at_most) {
    constexpr auto me = "BVP_CalcExtensionDistToTarget_2";
    return occ_call(me, [&] {
        const auto reach = extension_to_meet(growth_of(me, edges), {occ_faces(faces), {}}, at_most);
        // Faces that are only a target come without edges to grow from, so the first length alone
        // counts; -1 stands for no meeting found.
        return reach ? (*reach)[0] : -1.;
    });
}

std::pair<double, double> BVP_CalcExtensionDistToMakeCorner_2(BV_span edges1, BV_span edges2, double at_most) {
    constexpr auto me = "BVP_CalcExtensionDistToMakeCorner_2";
    return occ_call(me, [&]() -> std::pair<double, double> {
        const auto reach = extension_to_meet(growth_of(me, edges1), growth_of(me, edges2), at_most);
        return reach ? std::pair{(*reach)[0], (*reach)[1]} : std::pair{-1., -1.};
    });
}
