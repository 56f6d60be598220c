// Welds with a body answer through their hooks, weld points by their point and coordinate system.
#include "weld/base/plates/weld_queries.h"
#include "host/part/occurrence.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/sheet/made_objects.h"
#include "weld/base/terms/traits.h"

namespace KYR::Weld {
// Tells where a weld sits and how it is turned, from one of two sources. The generic body
// parameters answer when they admit the connected face finder; otherwise location comes from a
// point and orientation from the matrix of a discrete weld. The queries for location, direction
// and matrix all try the first source before the second.
static DIEDES_GENERIC_BODY_PARMS* hooks_of(const FEATURE_RECORD* f) {
    auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(f);
    return parms && parms->IsAllowedInConnectedFaceFinder() ? parms : nullptr;
}
bool IsFeatureAllowedInConnectedFaceFinder(const FEATURE_RECORD* f) { return hooks_of(f); }
bool IsFeatureAllowedInConnectedFaceFinder(tag_t t) { return hooks_of(WeldOf(t)); }

int GetFeatureType(tag_t t) {
    FEATURE_RECORD* f = WeldOf(t);
    auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(f);
    // Doesn't go through hooks_of, so parameters that decline the finder are still asked for their
    // type.
    return parms ? parms->GetConnectionFinderFeatureType(f) : usual_point;
}
Point3 GetCenterLocation(tag_t t) {
    if (auto* hooks = hooks_of(WeldOf(t))) return hooks->GetConnectionFinderCenterLocation();
    const tag_t of_weld = WELDPT_get_point_from_feature(t); // a plain point in a named set stands for itself
    // An occurrence is traced to its prototype, so the position is in the space of the part
    // itself.
    const auto* point = OM::find_as<POINT>(DIEDES_UTILS_OCC_ask_prototype_of_tag(of_weld ? of_weld : t));
    return point ? point->GetPosition() : Point3{};
}
std::optional<DIEDES_GENERIC_BODY_PARMS::Direction> GetWeldDirection(const FEATURE_RECORD* f) {
    if (auto* hooks = hooks_of(f)) return hooks->GetConnectionFinderWeldDirection();
    if (const auto matrix = GetWeldMatrix(f)) return {{0, matrix->axes.z}};
    return std::nullopt;
}
std::optional<WeldMatrix> GetWeldMatrix(const FEATURE_RECORD* f) {
    if (auto* hooks = hooks_of(f)) {
        const WeldFrame frame = hooks->GetConnectionFinderWeldMatrix();
        // The second value tells whether the axes are an identity within 1e-10.
        return WeldMatrix{frame, MTX3_is_identity(frame.axes, 1e-10)};
    }
    const auto* discrete = parms_of<DiscreteWeld>(f);
    return discrete ? discrete->AskOwnMatrix() : std::nullopt;
}
} // namespace KYR::Weld
