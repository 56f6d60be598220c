// Sheets made thick, faces moved and turned, edges rounded.
#include "host/kernel/shape/offset.h"
#include "host/kernel/operation.h"
#include "host/kernel/shape/face_blend.h"

using namespace KYR::Shape;

void BV_BODY_thicken_3(BV_ENTITY_t sheet, double front, double behind, double tolerance) {
    constexpr auto me = "BV_BODY_thicken_3";
    if (front < 0 || behind < 0 || front + behind <= BV_SESSION_ask_precision())
        occ_raise(me, BV_ERROR_bad_argument, "no thickness", sheet);
    occ_change(me, sheet, [&] { return thickened(occ_shape(sheet), front, behind, tolerance); });
}

// What cannot be built is an answer here, since callers try again with other values.
template <class Make> static int changed_or_failed(const char* function, BV_ENTITY_t body, Make&& make) {
    try {
        if (occ_on_call) occ_on_call(function);
        const Changed c = make();
        occ_adopt(body, c.shape, {}, occ_images_of(c.history));
        return BV_local_done;
    } catch (const Standard_Failure&) { return BV_local_failed; }
}

int BV_FACE_offset_2(BV_span faces, std::span<const double> distances, double tolerance) {
    constexpr auto me = "BV_FACE_offset_2";
    const BV_ENTITY_t body = occ_common_body(me, faces);
    if (distances.size() != faces.size()) occ_raise(me, BV_ERROR_bad_argument, "each face needs its distance", body);
    return changed_or_failed(me, body, [&] {
        return with_faces_moved(occ_shape(body), occ_faces(faces), {distances.begin(), distances.end()}, tolerance);
    });
}

int BV_FACE_taper(BV_span faces, BV_span references, const Vector3& draw, double angle, double) {
    constexpr auto me = "BV_FACE_taper";
    const BV_ENTITY_t body = occ_common_body(me, faces);
    if (references.size() != faces.size()) occ_raise(me, BV_ERROR_bad_argument, "each face needs its edge", body);
    const gp_Dir along = occ_direction(draw);
    return changed_or_failed(me, body, [&] {
        std::vector<Turned> turned;
        for (std::size_t i = 0; i < faces.size(); ++i) turned.push_back({occ_face(faces[i]), occ_edge(references[i])});
        return tapered(occ_shape(body), turned, along, angle);
    });
}

static int fault_of(Blend outcome) {
    return outcome == Blend::done ? BV_blend_ok : outcome == Blend::too_large ? BV_blend_too_large : BV_blend_failed;
}

BV_blend_r BV_BODY_fix_blends(BV_span edges, double radius, double) {
    constexpr auto me = "BV_BODY_fix_blends";
    const BV_ENTITY_t body = occ_common_body(me, edges);
    if (radius <= BV_SESSION_ask_precision()) occ_raise(me, BV_ERROR_bad_argument, "no radius", body);
    return occ_call(me, body, [&] {
        const Blended b = blended(occ_shape(body), occ_edges(edges), radius);
        BV_blend_r r{fault_of(b.outcome), {}};
        if (b.outcome != Blend::done) return r;
        occ_adopt(body, b.result.shape, {}, occ_images_of(b.result.history));
        r.faces = occ_find_all(body, b.roundings);
        return r;
    });
}

BV_ENTITY_t BV_FACE_make_blend(BV_span faces1, BV_span faces2, double radius, const Point3& near, double) {
    return occ_call("BV_FACE_make_blend", [&] {
        const Faces rounding = rounding_between(occ_faces(faces1), occ_faces(faces2), radius, occ_point(near));
        return rounding.empty() ? BV_ENTITY_null : occ_new_body(sheet_of(rounding));
    });
}
