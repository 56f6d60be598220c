// Looks along the axis of the weld for a wall, and below that for a way out. In doubt a hollow is open.
#include "weld/kinds/autopoint/hollows.h"
#include "host/part/body.h"

namespace KYR::Weld {
namespace {
constexpr double highest_wall = 60, deepest_reach = 60, width_of_a_gun = 150; // in millimetres

tag_list faces_of(const Regions& regions) {
    OM::Set bodies;
    for (const ClearanceBrowserInterference& region : regions.Items())
        for (const tag_t body : region.AskBodies()) bodies.insert(body);
    tag_list faces;
    for (const tag_t body : bodies.tags()) std::ranges::copy(ES_solid_ask_faces(body), std::back_inserter(faces));
    return faces;
}
} // namespace

Hollows::Hollows(const Regions& regions)
    : m_rules(regions.rules), m_faces(faces_of(regions)), m_finder(tag_span(m_faces)) {}

tag_t Hollows::AskWallOver(const EasySpotPoint& weld, int sheets) const {
    for (const Vector3& up : {weld.normal, -weld.normal}) {
        double top = 0; // of the stack
        for (const FaceHit& hit : m_finder.ray(weld.vertex, up)) {
            if (hit.distance > m_rules.Millimetres(highest_wall)) break;
            if (hit.distance <= m_rules.Depth(sheets)) {
                top = hit.distance;
                continue;
            }
            if (!IsOpenBeside(weld.vertex + up * ((top + hit.distance) / 2), up, weld.direction))
                return ES_solid_ask_body(m_faces[hit.index]);
            break;
        }
    }
    return 0;
}

// The open side of a channel lets a gun in however deep it is, the mouth of a tunnel only as far as electrodes reach.
bool Hollows::IsOpenBeside(const Point3& inside, const Vector3& up, const Vector3& along) const {
    constexpr int ways = 24;
    const double reach = m_rules.Millimetres(deepest_reach), height = m_rules.Millimetres(highest_wall);
    const auto is_free = [&](const Point3& from, const Vector3& way, double far) {
        const std::vector<FaceHit> hits = m_finder.ray(from, way);
        return hits.empty() || hits[0].distance > far;
    };
    int wide = 0;
    for (int i = 0; i < ways; ++i) {
        const double angle = 360 * degrees * i / ways;
        const Vector3 way = along * std::cos(angle) + cross(up, along) * std::sin(angle);
        if (!is_free(inside, way, reach)) continue;
        if (is_free(inside + way * reach, up, height)) return true;
        wide += is_free(inside, way, m_rules.Millimetres(width_of_a_gun));
    }
    return wide > ways / 4;
}
} // namespace KYR::Weld
