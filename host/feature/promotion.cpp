// Which bodies of components are promoted.
#include "host/feature/promotion.h"
#include "host/part/stand_in.h"
#include "host/part/xform.h"
#include "host/system/defaults.h"

using namespace KYR;

// Finds the component that a promoted body came from, and tells whether a component's body is
// promoted by a feature in any assembly above it. Both follow the feature's link transform to a
// part occurrence, which is that component. The second test is handed to OCC_stand_in_test during
// static initialization.
bool PROM_allow_promotions() { return PMAN_ask_logical("Assemblies_AllowPromotions"); }

tag_t PROM_ask_src_occ_part_of_object(tag_t promoted) {
    if (!PROM_is_object_a_promotion(promoted)) return 0;
    const auto& maker = *OM::find_as<FEATURE_RECORD>(BREF_ask_bref_of_eidbody(promoted)->GetMaker().tag);
    return XFORM_assy_context_ask_part_occ(VEXIL_ask_link_xform(maker), 0);
}

// The promotion may lie in any assembly above the component.
static bool is_promoted(const PartOccurrence& component, tag_t body) {
    for (OM::Object* o : OM::referencing(body, FEATURE_RECORD::ThisClass())) {
        const auto& f = static_cast<const FEATURE_RECORD&>(*o);
        if (!PROM_is_prom_frec(f) || f.IsSuppressed()) continue;
        // A part can occur several times, so the link is resolved from each occurrence above. Only
        // a link that leads back to this very component counts.
        for (const PartOccurrence* above = component.ask_parent(); above; above = above->ask_parent())
            if (above->ask_part() == f.ask_part() &&
                XFORM_assy_context_ask_part_occ(VEXIL_ask_link_xform(f), above->ask_tag()) == component.ask_tag())
                return true;
    }
    return false;
}
[[maybe_unused]] static const bool s_known = (OCC_stand_in_test = is_promoted, true);
