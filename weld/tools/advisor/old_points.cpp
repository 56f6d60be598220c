// From a point to the coordinate system that follows the same parent point.
#include "weld/tools/advisor/old_points.h"
#include "host/feature/modelling.h"
#include "host/feature/smart.h"
#include "host/part/occurrence.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/sources.h"

using namespace KYR;

// Finds the axes that belong to a weld kept as a plain point. Point and coordinate system don't
// refer to each other; they are matched because both follow the same parent point. CsysOfOldPoint
// asks for the parent of the point and then searches the set for the datum whose own parent is
// that one.
tag_list WELD_ask_points_parms(const FEATURE_RECORD* f) {
    if (!f || !WELD_feat_name_cmp(f, "POINTS")) ERROR_raise(Fault::not_a_feature_set, "It is no feature of points");
    return WELD_ask_points_in_feat(f);
}

static tag_t csys_of(const FEATURE_RECORD& datum) {
    const auto* parms = parms_of<DATUM_CSYS_parms>(&datum);
    return parms ? OM_ask_object_tag(parms->GetCsys()) : 0;
}
// The datum stands on that point itself, or on one that follows it as the weld point does.
tag_t WELD_spot_ask_parent_sm_pt(const FEATURE_RECORD& datum) {
    const tag_t csys = csys_of(datum);
    const tag_list parents = SO_is_so(csys) ? SO_ask_parents(csys) : tag_list{};
    // The first parent decides; if it is no point, the datum counts as following none.
    if (parents.empty() || !OM::find_as<POINT>(parents[0])) return 0;
    const tag_t followed = WELD__ask_parent_point(parents[0]);
    return followed ? followed : parents[0];
}
FEATURE_RECORD* WELD_spot_ask_csys_feat_at_point(tag_t point, FEATURE_RECORD& set) {
    // The test for 0 is needed because a datum that follows nothing also answers 0 and would
    // otherwise match a missing point.
    for (FEATURE_RECORD* datum : WELD__ask_feat_tag_from_fset(set, "DATUM_CSYS"))
        if (point && WELD_spot_ask_parent_sm_pt(*datum) == point) return datum;
    return nullptr;
}

tag_t Weld::Advisor::CsysOfOldPoint(tag_t point, tag_t set_tag) {
    auto* set = OM::find_as<FEATURE_RECORD>(set_tag);
    // The point may be an occurrence, while features belong to the prototype.
    const tag_t own = DIEDES_UTILS_OCC_ask_prototype_of_tag(point);
    if (!set || !OM::find_as<POINT>(own) || !parms_of<POINT_feature_parms>(MOD_UI_ask_frec_of_disp_entity(own)))
        return 0;
    const FEATURE_RECORD* datum = WELD_spot_ask_csys_feat_at_point(WELD__ask_parent_point(own), *set);
    return datum ? csys_of(*datum) : 0;
}
