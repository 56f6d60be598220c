// Keeps leaders on the objects that they point to.
#include "host/annotation/leader_end.h"
#include "host/geometry/faces.h"
#include "host/part/body.h"
#include "host/part/part.h"
#include "host/system/error.h"

namespace KYR::Annot {
// A body that is made of other faces now has lost the one that was pointed to: the leader ends on the nearest of them.
static tag_t present_object(const LeaderDefinition& leader) {
    if (PX_ask_ptag_of_ky_eid(leader.object) != BV_ENTITY_null) return leader.object;
    const std::vector<tag_t> faces = ES_solid_ask_faces(ES_solid_ask_body(leader.object));
    if (faces.empty()) return leader.object; // it is a point or a curve, or the body is suppressed
    constexpr double anywhere = 1e9;
    return faces[static_cast<std::size_t>(FaceFinder(faces).nearest(leader.point, anywhere).value().index)];
}

std::vector<LeaderDefinition> AskLeaderEnds(const LabelObject& label) {
    const double near = 0.01 / PART_millimetres_per_unit(label.ask_part()); // what lies so near is on it
    std::vector<LeaderDefinition> leaders = label.Ask().leaders;
    for (LeaderDefinition& leader : leaders) {
        try {
            leader.object = present_object(leader);
            const auto way = OM::find(leader.object) ? MIN_point_object(leader.point, leader.object) : std::nullopt;
            if (way && way->distance > near) leader.point = way->on_second;
        } catch (const Error::Exception&) { ERROR_acknowledge(); } // it is suppressed, or has no geometry
    }
    return leaders;
}
} // namespace KYR::Annot
