// Keeps leaders on the objects that they point to.
#include "host/annotation/leader_end.h"
#include "host/geometry/faces.h"
#include "host/part/part.h"
#include "host/system/error.h"

namespace KYR::Annot {
std::vector<LeaderDefinition> AskLeaderEnds(const LabelObject& label) {
    const double near = 0.01 / PART_millimetres_per_unit(label.ask_part()); // what lies so near is on it
    std::vector<LeaderDefinition> leaders = label.Ask().leaders;
    for (LeaderDefinition& leader : leaders) {
        try {
            const auto way = OM::find(leader.object) ? MIN_point_object(leader.point, leader.object) : std::nullopt;
            if (way && way->distance > near) leader.point = way->on_second;
        } catch (const Error::Exception&) { ERROR_acknowledge(); } // it is suppressed, or has no geometry
    }
    return leaders;
}
} // namespace KYR::Annot
