// Asks a site's own code for the icon of a datum.
#include "weld/kinds/datum/icon_builder.h"
#include "host/ui/messages.h"
#include "weld/base/exits/exits.h"
#include "weld/kinds/datum/feature.h"

// Wraps a datum in a temporary builder, hands its tag to the site's handler and reads back the
// icon name that the handler set on it.
OM_REGISTER_BUILDER(KYR::WeldJA::DatumIconBuilder, 5)

namespace KYR::WeldJA {
void DatumIconBuilder::InitCreate(FEATURE_RECORD& datum) {
    const auto& parms = *parms_of<Weld::DatumParms>(&datum);
    init_object(nullptr);
    (parms.GetDatumType() == Weld::DatumType::pin ? m_datumPinFeature : m_datumSurfaceFeature) = &datum;
    m_derived = parms.GetDerived();
    m_customType = parms.GetCustomType();
}

std::string DatumIconBuilder::AskSiteForIcon(FEATURE_RECORD& datum) {
    if (!Weld::IsExitRegistered(Weld::WeldExit::DatumIcon)) return {};
    const tag_t t = OM::Factory<DatumIconBuilder>::Create(datum)->ask_tag();
    const Error::Cause fault = Weld::AskSite(Weld::WeldExit::DatumIcon, t).fault;
    if (fault.code) mtInformationDialog("Datum", {"A handler of datum icons failed: " + fault.text});
    UPDATE_log_object_to_delete(t);
    // Looked up again by its tag; if it is gone, the answer is empty, as it is when no handler is
    // registered. A name set before a handler failed is still used.
    const auto* answer = OM::find_as<DatumIconBuilder>(t);
    return answer ? answer->m_iconName : "";
}
} // namespace KYR::WeldJA
