// The work part, its occurrence, and the ways that lead there.
#include "weld/base/terms/work_place.h"
#include "host/part/xform.h"

namespace KYR::Weld {
// Asks the host's context afresh on each call and keeps nothing, so a result holds only until the
// work part changes.
tag_t PartAtWork() { return CONTEXT_ask_work_part(); }
tag_t UseAtWork() { return CONTEXT_ask_work_occ(); }
bool IsAtHome(tag_t object) { return PART_ask_part_of_object(object) == PartAtWork(); }

tag_t UseOf(tag_t object) {
    if (IsAtHome(object)) return UseAtWork();
    return first_of(OCC_ask_part_occs_in_part(CONTEXT_ask_root_part(), PART_ask_part_of_object(object)));
}
tag_t WayFrom(tag_t component) { return XFORM_assy_context_parms_create(UseAtWork(), component); }

Matrix4 WorkToRoot() { return OCC_ask_transform_of_occurrence(UseAtWork()); }
Matrix4 WayToWork(tag_t object) {
    const std::optional<tag_t> component = IP_is_object_not_in_work_context(object);
    // Read from right to left: from the object up to the root, then from the root down to the work
    // part. An object already in the work context gets the default matrix.
    return component ? concat_matrices(inverse(WorkToRoot()), OCC_ask_transform_of_occurrence(*component)) : Matrix4{};
}
} // namespace KYR::Weld
