// Knows stubs by the faces beside them: all that is left of the plate's own is hollow.
#include "weld/base/geometry/stubs.h"
#include "host/feature/bref.h"
#include "host/geometry/curve.h"
#include "host/kernel/modify.h"

namespace KYR::Weld {
static bool is_hollow(BV_ENTITY_t face, BV_ENTITY_t edge) {
    const CurveEnds rim = CurveEvaluator(edge).ends();
    const Vector3 turn = BVP_FACE_evaluate_normal(face, rim.end) - BVP_FACE_evaluate_normal(face, rim.start);
    return dot(turn, rim.end - rim.start) < -fine * fine;
}
static bool is_stub(BV_ENTITY_t face, tag_t maker) {
    const auto is_own = [&](BV_ENTITY_t f) { // of the plate, and not made by a cut as the land round a bore is
        return FREF_ask_face_label_of_face(f).value_or(FaceLabel{}).frec == maker;
    };
    int hollow = 0, others = 0;
    for (const BV_ENTITY_t edge : is_own(face) ? BV_FACE_ask_edges(face) : BV_list{})
        for (const BV_ENTITY_t beside : BV_EDGE_ask_faces(edge))
            if (beside != face && is_own(beside)) ++(is_hollow(beside, edge) ? hollow : others);
    return hollow && !others;
}

OwnedList SolidsOverStubs(BV_ENTITY_t plate, const std::function<double(const Point3&)>& lack) {
    constexpr double clear = 0.001;
    const BREF* body = BREF_ask_bref_of_target(plate);
    OwnedList solids;
    for (const BV_ENTITY_t face : body ? BV_BODY_ask_faces(plate) : BV_list{}) {
        if (!BVP_FACE_is_planar(face) || !is_stub(face, body->GetMaker().tag)) continue;
        const BV_point_on middle = BVP_FACE_GetMidFaceNormal(face);
        if (const double by = lack(middle.point); by > fine)
            solids.add(BV_BODY_extrude(Owned(BV_FACE_make_sheet_body(BV_list{face})), middle.normal, -by, clear));
    }
    return solids;
}
} // namespace KYR::Weld
