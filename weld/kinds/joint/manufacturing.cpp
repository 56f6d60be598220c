// The copies of its plates that a joint has made for edge preparation, so that the plates stay as they were designed.
#include "host/feature/links.h"
#include "host/part/occurrence.h"
#include "weld/base/feature/bodies.h"
#include "weld/kinds/joint/joint.h"

namespace KYR::Weld {
using namespace Joints;

static FEATURE_RECORD* maker_of(tag_t body) {
    const BREF* own = BREF_ask_bref_of_eidbody(body);
    return first_of(own ? BREF_ask_all_frecs_of_bref(*own) : std::vector<FEATURE_RECORD*>{});
}

tag_t Joint::FindManufacturingBody(tag_t plate, const FEATURE_RECORD* feature, bool* elsewhere) {
    if (elsewhere) *elsewhere = false;
    FEATURE_RECORD* maker = maker_of(plate);
    if (!maker) return 0;
    for (const FEATURE_RECORD* child : MODL_ask_feature_dependents(*maker, true)) {
        const tag_t body = FREC_ask_body_eid(*child);
        if (!body || !IsManufacturingBody(body)) continue;
        // The feature may make several plates, each with a copy of its own.
        const tag_t source = VEXIL_ask_link_source(*child);
        if (source && source != DIEDES_UTILS_OCC_ask_prototype_of_tag(plate)) continue;
        if (elsewhere && feature) *elsewhere = child->ask_part() != feature->ask_part();
        return body;
    }
    return 0;
}

FEATURE_RECORD* Joint::ExtractManufacturingBodyFromSource(tag_t plate) {
    const BREF* source = BREF_ask_bref_of_eidbody(plate);
    if (!source) return nullptr;
    const tag_t own = source->ask_tag();
    if (const tag_t found = FindManufacturingBody(own)) return maker_of(found);

    auto* parms = OM::create<EXTRBDY_feature_parms>(source->ask_part());
    parms->SetSources({&own, 1});
    FEATURE_RECORD& copy = FREC_create(*parms);
    MarkManufacturingBody(FREC_ask_body_eid(copy));
    return &copy;
}

FEATURE_RECORD* Joint::ExtractManufacturingBody(Side side) const {
    const tag_list plates = GetSourceBodiesForSide(side);
    return plates.empty() ? nullptr : ExtractManufacturingBodyFromSource(plates[0]);
}
} // namespace KYR::Weld
