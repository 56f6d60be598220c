// From a point to the coordinate system that follows the same parent point.
#include "weld/tools/advisor/old_points.h"
#include "host/feature/modelling.h"
#include "host/feature/smart.h"
#include "host/part/occurrence.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/sources.h"

using namespace KYR;

tag_list WELD_ask_points_parms(const FEATURE_RECORD* f) {
    if (!f || !WELD_feat_name_cmp(f, "POINTS")) ERROR_raise(Fault::not_a_feature_set, "It is no feature of points");
    return WELD_ask_points_in_feat(f);
}

static tag_t csys_of(const FEATURE_RECORD& datum) {
    for (const tag_t t : FREC_ask_rm_children(datum))
        if (OM::find_as<CSYS>(t)) return t;
    return 0;
}
tag_t WELD_spot_ask_parent_sm_pt(const FEATURE_RECORD& datum) {
    const tag_t csys = csys_of(datum);
    const tag_list parents = SO_is_so(csys) ? SO_ask_parents(csys) : tag_list{};
    for (const tag_t t : parents.empty() ? tag_list{} : SO_ask_parents(parents[0]))
        if (OM::find_as<POINT>(t)) return t;
    return 0;
}
FEATURE_RECORD* WELD_spot_ask_csys_feat_at_point(tag_t point, FEATURE_RECORD& set) {
    for (FEATURE_RECORD* datum : WELD__ask_feat_tag_from_fset(set, "DATUM_CSYS"))
        if (point && WELD_spot_ask_parent_sm_pt(*datum) == point) return datum;
    return nullptr;
}

tag_t Weld::Advisor::CsysOfOldPoint(tag_t point, tag_t set_tag) {
    auto* set = OM::find_as<FEATURE_RECORD>(set_tag);
    const tag_t own = DIEDES_UTILS_OCC_ask_prototype_of_tag(point);
    if (!set || !OM::find_as<POINT>(own) || !parms_of<POINT_feature_parms>(MOD_UI_ask_frec_of_disp_entity(own)))
        return 0;
    const FEATURE_RECORD* datum = WELD_spot_ask_csys_feat_at_point(WELD__ask_parent_point(own), *set);
    return datum ? csys_of(*datum) : 0;
}
