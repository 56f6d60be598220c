// The feature behind an object tells.
#include "weld/base/sheet/made_objects.h"
#include "host/part/entity_type.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/sheet/weld_sheet.h"
#include "weld/base/terms/traits.h"

using namespace KYR;
using namespace KYR::Weld;

tag_t WELDPT_get_point_from_feature(tag_t object) {
    const FEATURE_RECORD* f = WeldOf(object);
    const auto* weld = parms_of<WeldParms>(f);
    return weld ? weld->AskPoint() : f ? 0 : object;
}
tag_list WELDPT_objects_to_final_points(tag_span objects) {
    tag_list out(objects.begin(), objects.end());
    for (tag_t& t : out)
        if (const int type = RM_ask_entity_type(t); type == EntityType::body.type || type == EntityType::feature.type)
            if (const FEATURE_RECORD* f = WeldOf(t); IsWeldPoint(f)) t = parms_of<WeldParms>(f)->AskPoint();
    return out;
}
bool WELDPT_is_weld_generated_object(tag_t object) {
    const FEATURE_RECORD* f = MOD_UI_ask_frec_of_disp_entity(ES_solid_ask_body(object));
    const auto* weld = parms_of<WeldParms>(f);
    const int kind = weld ? weld->SetKind() : Kind::none;
    return Is(kind, Trait::generated) || IsWeldPoint(f) || WeldSheetParms::IsWeldSheetFrec(f) ||
           WELDPT_is_extract_face_frec(f);
}
bool WELDPT_is_extract_face_frec(const FEATURE_RECORD* f) { return parms_of<WeldExtractFaceParms>(f); }
