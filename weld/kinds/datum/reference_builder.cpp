// Reads and replaces the further parts of a datum.
#include "weld/kinds/datum/reference_builder.h"
#include "host/part/in_part.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/kinds/datum/feature.h"

// Stores one list of further parts in the datums that are picked. InitCreate makes two empty
// selection lists, which the caller fills, the second one from an existing datum if it likes. On
// commit each picked object is traced back to its feature and from there to its datum, and every
// datum found gets the same list, less its own component.
OM_REGISTER_BUILDER(KYR::WeldJA::LocatorReferenceBuilder, 2)

namespace KYR::WeldJA {

static Weld::DatumParms* datum_of(tag_t feature) {
    return parms_of<Weld::DatumParms>(OM::find_as<FEATURE_RECORD>(feature));
}

void LocatorReferenceBuilder::InitCreate(PART_part* part) {
    init_object(part);
    m_selectLocator = NewSelectionList();
    m_additionalReferences = NewSelectionList();
}
tag_t LocatorReferenceBuilder::GetFeatureOfWeldObject(tag_t object) {
    return OM_ask_object_tag(MOD_UI_ask_frec_of_disp_entity(object));
}
tag_t LocatorReferenceBuilder::GetPartOccOfCollector(tag_t feature) {
    return datum_of(feature) ? datum_of(feature)->AskOwnComponent() : 0;
}
void LocatorReferenceBuilder::SetAdditionalReferenceFromFeature(tag_t feature) {
    m_additionalReferences->Set(datum_of(feature) ? datum_of(feature)->AskAdditionalReferences() : tag_list{});
}

// Takes the list by value, since the component struck from it differs from datum to datum; the
// caller's list stays whole for the next one.
static void set_references(Weld::DatumParms& datum, tag_list references) {
    const InPartOf working(datum);
    WELD_pref_populate_udo_data_from_part(datum.ask_part(), false);
    std::erase(references, datum.AskOwnComponent()); // it is named anyway
    datum.SetAdditionalReferences(references);
    if (const int code = datum.appl_post_update(*datum.Feature())) ERROR_raise(code);
}

tag_t LocatorReferenceBuilder::commit() {
    const tag_list picked = m_selectLocator->AskObjects();
    if (picked.empty()) ERROR_raise(Fault::wrong_argument, "No datum is picked");
    for (const tag_t object : picked) {
        Weld::DatumParms* datum = datum_of(GetFeatureOfWeldObject(object));
        if (!datum) ERROR_raise(Fault::wrong_argument, "An object that is picked belongs to no datum");
        set_references(*datum, m_additionalReferences->AskObjects());
    }
    // A commit only changes datums that exist, so there is no new object whose tag it could
    // return.
    return 0;
}
} // namespace KYR::WeldJA
