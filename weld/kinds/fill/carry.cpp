// The fill that a mirrored or translated copy of one becomes.
#include "weld/base/reconnect/carry.h"
#include "host/part/in_part.h"
#include "weld/kinds/fill/feature.h"

namespace KYR::Weld {
// A fill rises along Z, so that is the image of Z; X or Y turns round where the frame would be left-handed.
static tag_t carried_frame(const Carry& carry, const FillFrame& old, JA_WELD_FILL_BUILDER_WidthAlongType width_along) {
    const Vector3 up = carry.Direction(old.up), width = carry.Direction(old.width);
    const Matrix3 axes = width_along == JA_WELD_FILL_BUILDER_WidthAlongType::Xc ? Matrix3{width, cross(up, width), up}
                                                                                : Matrix3{cross(width, up), width, up};
    return NewOrientation(carry.Place(old.origin), axes);
}

FEATURE_PARMS& Fill::Carried(Carry& carry) {
    Weld_Fill_s d = Read();
    FillFrame frame;
    std::array<std::optional<Point3>, 2> corners;
    {
        const InPartOf working(*this);
        frame = FrameOfFill(d.orientation, d.width_along);
        if (OM::find(d.corner1) && OM::find(d.corner2)) corners = {PlaceOfCorner(d.corner1), PlaceOfCorner(d.corner2)};
    }
    tag_list faces = in_one(carry.FindFaces(AskParentFaces().faces));

    d.frec = nullptr;
    carry.Values<Fill>(d);
    d.placement = carry.Collector(faces);
    d.orientation = carried_frame(carry, frame, d.width_along);
    d.boundary = carry.Curves(d.boundary);
    d.inner_boundary = carry.Curves(d.inner_boundary);
    d.corner1 = corners[0] ? ES_create_point_condemned(carry.Place(*corners[0])) : 0;
    d.corner2 = corners[1] ? ES_create_point_condemned(carry.Place(*corners[1])) : 0;
    if (d.strip) d.strip = {carry.Place(d.strip->center), carry.Length(d.strip->length)};
    return carry.Parms<Fill>(d);
}
} // namespace KYR::Weld
