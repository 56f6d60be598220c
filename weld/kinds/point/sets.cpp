// Finds weld feature sets, and their linked points.
#include "weld/kinds/point/sets.h"
#include "host/feature/links.h"
#include "host/system/text.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/terms/work_place.h"

using namespace KYR;
using Features = std::vector<FEATURE_RECORD*>;

Features WELDPT_get_all_WeldFsetParms(std::string_view name) {
    Features sets = FREC_ask_all_frecs_of_part(Weld::PartAtWork());
    // The test for the type comes first in the condition, so the name is read only from features
    // that have such parameters.
    std::erase_if(
        sets, [&](const FEATURE_RECORD* f) { return !parms_of<WeldFsetParms>(f) || f->GetParms()->GetName() != name; });
    return sets;
}
Features WELDPT_ask_extracted_point_members(const FEATURE_RECORD* group) {
    // A feature that is no group gives an empty list.
    return those(FSET_frec_is_a_group(group) ? FSET_ask_group_members(*group) : Features{},
                 [](const FEATURE_RECORD* f) { return parms_of<EXTRACT_point_parms>(f); });
}
bool WELDPT_any_update_failure_suppressed(std::span<FEATURE_RECORD* const> features) {
    // Null entries are passed over, and one feature with an error is enough.
    return std::ranges::any_of(features, [](const FEATURE_RECORD* f) { return f && f->AskLastError(); });
}
void WELDPT_delete_face_set(WELDPT_face_set_info_s& info, int index) {
    // An index out of range changes nothing. The sets behind the erased one move up: after erasing
    // 1 of three, the former 2 is 1, so indices held elsewhere must be renewed.
    if (index >= 0 && index < std::ssize(info.face_sets)) info.face_sets.erase(info.face_sets.begin() + index);
}
std::string WELDPT_string_to_upper(std::string_view text) { return STR_make_uc(std::string(text)); }
