// Makes the features of a plate-preparation design, and keeps its texts in the kernel.
#include "host/weld/plate_preparation.h"
#include "host/om/refs.h"
#include "host/part/part.h"

OM_REGISTER(KYR::Ship::PlatePreparationParms, 0, KYR::OM::parameters, "host", 1)

namespace KYR::Ship {
FEATURE_RECORD& CreatePlateFeature(const std::string& name, tag_t body, std::span<const tag_t> curves) {
    auto* parms = OM::create<PlatePreparationParms>(PART_ask_part_of_object(body));
    parms->SetSources({&body, 1});
    parms->SetCurves(OM::refs_to(curves));
    FEATURE_RECORD& feature = FREC_create(*parms);
    OM::UserObjectName::Set(feature.ask_tag(), name);
    return feature;
}

// The kernel has no texts: each byte is a number.
void SetEntityStringAttribute(tag_t entity, const char* definition, const std::string& text) {
    BV_ATTRIB_set_ints(PX_ask_ptag_of_ky_eid(entity), BV_ATTDEF_create({definition, BV_CLASS::face, BV_FIELD::ints}),
                       std::vector<int>(text.begin(), text.end()));
}
std::string AskEntityStringAttribute(tag_t entity, const char* definition) {
    std::string text;
    if (!definition) return text;
    for (const int byte : BV_ATTRIB_ask_ints(PX_ask_ptag_of_ky_eid(entity), BV_ATTDEF_find(definition)))
        text += static_cast<char>(byte);
    return text;
}
} // namespace KYR::Ship
