// Holes and slots in the sheets of a weld point: where pins stand, and what measurements measure. In the space and the
// units of the part that holds the face sets.
#pragma once
#include "weld/base/feature/weld_parms.h"
#include "weld/base/sheet/face_sets.h"
#include "weld/kinds/point/faults.h"

namespace KYR::Weld {
struct NearestSheet { // a face of the whole body behind a face set: of a linked face, that of its source
    tag_t face;       // in its own part,
    Matrix4 way;      // and from there to ours
    double distance;
    Point3 point;
    Vector3 normal;
};
std::optional<NearestSheet> FindNearestSheet(const WELDPT_face_set_info_s&, const Point3&);

struct RimOfOpening { // in metres, where the body lies
    BV_list edges{};  // none: the face has no opening
    Point3 centre{};
    Vector3 axis{};
};
inline PlaceInOpening InOpening(const Vector3& way, const Vector3& axis) {
    const double along = dot(way, axis);
    return {length(way - axis * along), std::abs(along)};
}
// The nearest one that may be it; the border of a sheet is none.
RimOfOpening FindRimOfOpening(BV_ENTITY_t face, const Point3&,
                              const std::function<bool(const RimOfOpening&)>& may_be_it = {});

inline constexpr int wrong_opening = Fault::wrong_opening; // the diagnostic that carries a complaint
// From a weld of the kind to where it touches the sheet of the face: a nut over its hole does so beside that.
Vector3 WayOntoSheet(int kind, BV_ENTITY_t face, const Point3&); // in metres
Point3 PlaceOnSheet(int kind, tag_t face, const Point3& shown);  // as the assembly shows it
// Into the middle, where the hole has moved below a nut, or else of the nearest one that it may take.
using IsFreeHole = std::function<bool(const Point3& middle)>;
Point3 PlaceOverHole(int kind, tag_t face, const Point3& shown, const IsFreeHole&);
} // namespace KYR::Weld

struct WELDPT_opening {
    bool is_hole = false, is_slot = false; // a slot has straight sides; neither: only the border of the sheet is near
    Point3 centre{};                       // the point itself unless that lies on the sheet
    Matrix3 axes{};                        // along its length, across it, and the normal of the sheet
    double size1 = 0, size2 = 0;           // length and width
    std::string complaint{};               // it is not what a measurement of the kind is for
};
// The opening whose edge is the nearest one.
WELDPT_opening WELDPT_is_creating_on_slot_or_hole(int kind, const WELDPT_face_set_info_s&, const Point3&);
