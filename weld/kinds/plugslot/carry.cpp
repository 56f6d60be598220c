// The plug or slot weld that a mirrored or translated copy of one becomes. There must be a hole where it lies.
#include "weld/base/reconnect/carry.h"
#include "weld/kinds/plugslot/feature.h"

namespace KYR::Weld {
FEATURE_PARMS& PlugSlot::Carried(Carry& carry) {
    PLUGSLOT_appl_data_s r = ReadPlugSlot(*Feature());
    carry.Values<PlugSlot>(r);
    std::vector<tag_list> faces = carry.FindFaces(AskParentFaces().faces);
    faces.resize(2);
    const SC_collector& top = *carry.Collector(faces[0]);
    r.face1 = top.ask_tag();
    r.face2 = carry.Collector(faces[1])->ask_tag();
    r.edge = OM_ask_object_tag(carry.Edges(m_edge, top));
    r.direction = carry.Direction(r.direction);
    return carry.Parms<PlugSlot>(r);
}
} // namespace KYR::Weld
