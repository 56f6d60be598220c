// Moves annotations along with the objects that they point to.
#include "host/annotation/following.h"
#include "host/annotation/drafting.h"
#include "host/geometry/faces.h"
#include "host/part/body.h"
#include "host/part/part.h"
#include <algorithm>

namespace KYR::Annot {
// A body may get other faces, so that of the whole body counts.
static std::optional<std::array<Point3, 8>> box_round(tag_t object) {
    const tag_t body = ES_solid_ask_body(object);
    return BBOX_ask_corners(body ? body : object);
}
std::vector<Point3> AskMiddles(const AnnotationData& d, tag_t part) {
    tag_list objects = each(d.leaders, &LeaderDefinition::object);
    if (objects.empty() && !d.associated.empty()) objects.push_back(d.associated[0]);
    if (!std::ranges::all_of(objects, OM::find)) return {};
    const double to_part = PART_ask_bv_scale_factors(part).to_part;
    std::vector<Point3> middles;
    try {
        for (const tag_t t : objects)
            if (const auto corners = box_round(t))
                middles.push_back((corners->front() + (corners->back() - corners->front()) * 0.5) * to_part);
    } catch (const Error::Exception&) { ERROR_acknowledge(); } // it is suppressed, or has no geometry
    return middles.size() == objects.size() ? middles : std::vector<Point3>{};
}

// A body that is made of other faces now has lost the one that was pointed to: the leader ends on the nearest of them.
static tag_t present_object(const LeaderDefinition& leader) {
    if (PX_ask_ptag_of_ky_eid(leader.object) != BV_ENTITY_null) return leader.object;
    const std::vector<tag_t> faces = ES_solid_ask_faces(ES_solid_ask_body(leader.object));
    if (faces.empty()) return leader.object; // it is a point or a curve, or the body is suppressed
    constexpr double anywhere = 1e9;
    return faces[static_cast<std::size_t>(FaceFinder(faces).nearest(leader.point, anywhere).value().index)];
}
static void end_on_object(LeaderDefinition& leader, double near) { // what lies so near is on it
    try {
        leader.object = present_object(leader);
        const auto way = OM::find(leader.object) ? MIN_point_object(leader.point, leader.object) : std::nullopt;
        if (way && way->distance > near) leader.point = way->on_second;
    } catch (const Error::Exception&) { ERROR_acknowledge(); } // it is suppressed, or has no geometry
}

// In a drawing the text lies on its sheet, and moves as the view shows it.
static Vector3 way_of_text(tag_t view, const Point3& from, const Point3& to) {
    if (!OM::find(view)) return to - from;
    const Point2 a = MAP_model_to_drawing(view, from), b = MAP_model_to_drawing(view, to);
    return Vector3{b.x - a.x, b.y - a.y, 0} * (1 / DWG_ask_part_to_drawing_factor(DWG_ask_drawing_of_view(view)));
}
void Follow(AnnotationData& d, tag_t part, std::span<const Point3> middles) {
    const std::vector<Point3> now = middles.empty() ? std::vector<Point3>{} : AskMiddles(d, part);
    const bool is_known = !now.empty() && now.size() == middles.size();
    if (d.leaders.empty()) {
        if (is_known) d.origin = d.origin + (now[0] - middles[0]);
        return;
    }
    const Point3 pointed_at = d.leaders[0].point;
    for (std::size_t i = 0; is_known && i < d.leaders.size(); ++i)
        d.leaders[i].point = d.leaders[i].point + (now[i] - middles[i]);
    for (LeaderDefinition& leader : d.leaders) end_on_object(leader, 0.01 / PART_millimetres_per_unit(part));
    // The text stays where it was beside the end of its leader.
    d.origin = d.origin + way_of_text(d.leaders[0].view, pointed_at, d.leaders[0].point);
}
} // namespace KYR::Annot
