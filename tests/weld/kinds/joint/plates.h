// Plates with their mold faces, as the tests of welding joints start from. In millimetres.
#pragma once
#include "host/feature/record.h"
#include "host/geometry/faces.h"
#include "host/kernel/primitives.h"
#include "host/kernel/topology.h"
#include "host/part/context.h"
#include <algorithm>

namespace structure {
inline constexpr double mm = 0.001;
inline constexpr Vector3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};

inline tag_t face(tag_t body, const Vector3& towards) { // the one that looks most that way
    const auto how_much = [&](tag_t f) { return dot(PX_face_ask_normal_at_midpoint(f).normal, towards); };
    return std::ranges::max(ES_solid_ask_faces(body), {}, how_much);
}
inline tag_t edge(tag_t body, const Vector3& a, const Vector3& b) {
    return pxlook(
        BVP_FACE_ask_common_edges(PX_ask_ptag_of_ky_eid(face(body, a)), PX_ask_ptag_of_ky_eid(face(body, b))).at(0));
}
inline void mark(tag_t body, const Vector3& towards, const char* value = "YES") {
    KYR::Attr::SetUserAttribute(face(body, towards), "MOLD_FACE", value);
}
inline tag_t adopt(BV_ENTITY_t solid, const Vector3& mold, double thickness) { // in the work part
    const tag_t body = KYR::BREF::create(CONTEXT_ask_work_part(), solid).ask_tag();
    mark(body, mold);
    KYR::Attr::SetUserAttribute(body, "THICKNESS", thickness);
    return body;
}
inline tag_t plate(const Point3& lo, const Point3& hi, const Vector3& mold) {
    const Vector3 size = hi - lo;
    const Point3 base{(lo.x + hi.x) / 2, (lo.y + hi.y) / 2, lo.z};
    return adopt(BV_BODY_create_solid_block(base * mm, Z, X, size.x * mm, size.y * mm, size.z * mm), mold,
                 std::min({size.x, size.y, size.z}));
}

struct Frame { // a web across a base, and a second base butting the first
    tag_t base = plate({0, 0, 0}, {300, 200, 10}, Z);
    tag_t web = plate({100, 0, 10}, {112, 200, 110}, X);
    tag_t next = plate({300, 0, 0}, {500, 200, 10}, Z);
    Frame() { CM_create_brep_frecs(CONTEXT_ask_work_part()); }
};
} // namespace structure
