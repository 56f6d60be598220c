// Measures along each sheet, from the foot of the weld on it.
#include "weld/kinds/autopoint/clearance.h"
#include "host/geometry/faces.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/part/occurrence.h"
#include "weld/base/geometry/face_queries.h"
#include "weld/kinds/autopoint/flanges.h"
#include <algorithm>

namespace KYR::Weld {
Clearance::Clearance(const ClearanceBrowserInterference& region, const PlacementRules& rules) : m_rules(rules) {
    if (!rules.site.count) return;
    for (const tag_list& faces : region.faces) {
        if (faces.empty()) continue;
        Sheet& sheet = m_sheets.emplace_back(Sheet{ES_solid_ask_body(faces[0]), faces});
        std::map<BV_ENTITY_t, bool> is_bend; // of the faces beside
        for (const tag_t face : ES_solid_ask_faces(sheet.body))
            is_bend[PX_ask_ptag_of_ky_eid(face)] = !std::ranges::count(faces, face) && IsBend(face, rules);
        for (const tag_t face : faces)
            for (const BV_ENTITY_t edge : BV_FACE_ask_edges(PX_ask_ptag_of_ky_eid(face)))
                if (!BV_EDGE_is_smooth(edge, 45 * degrees))
                    sheet.borders.push_back(edge);
                else if (std::ranges::any_of(BV_EDGE_ask_faces(edge), [&](BV_ENTITY_t f) { return is_bend[f]; }))
                    sheet.bends.push_back(edge);
    }
}

std::vector<Clearance::Lack> Clearance::LacksAt(const Point3& p) const {
    std::vector<Lack> lacks;
    for (const Sheet& sheet : m_sheets) {
        const auto on = FILLWELD_range_array_occurrences(p, sheet.faces);
        if (!on) continue;
        const tag_t own = DIEDES_UTILS_OCC_ask_prototype_of_tag(sheet.body);
        const Point3 foot =
            (own == sheet.body ? on->point : OCC_untransform_point(sheet.body, on->point)) * scale_of(own).to_kernel;
        const auto keep_off = [&](const BV_list& edges, double least) {
            const BV_range_r near = BV_range(edges, foot, {least * m_rules.scale.to_kernel});
            const double lack = near ? least - near.distance * m_rules.scale.to_part : 0;
            if (lack <= m_rules.Tolerance() || near.distance < fine) return;
            const Vector3 off = (foot - near.a.point) * (1 / near.distance);
            lacks.push_back({lack, own == sheet.body ? off : OCC_transform_direction(sheet.body, off)});
        };
        keep_off(sheet.bends, m_rules.site.to_bend);
        keep_off(sheet.borders, m_rules.site.to_border);
    }
    return lacks;
}

Point3 Clearance::Clear(const Point3& p, const Vector3& across) const {
    double forth = 0, back = 0;
    for (const auto& [way, off] : LacksAt(p)) {
        const double along = dot(off, across);
        if (std::abs(along) < 0.5) return p; // the end of the flange is near, and its sides are no help
        double& step = along > 0 ? forth : back;
        step = std::max(step, way / std::abs(along));
    }
    if ((forth > 0) == (back > 0)) return p;
    const Point3 at = p + across * (forth - back);
    return LacksAt(at).empty() ? at : p;
}
} // namespace KYR::Weld
