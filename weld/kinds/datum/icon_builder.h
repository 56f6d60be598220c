// What the handlers of the datum icon exit are given: a datum, for which they may name an icon.
#pragma once
#include "host/builder/jax_builder.h"
#include "weld/kinds/datum/terms.h"

namespace KYR::WeldJA {
class DatumIconBuilder : public JAX_BASE_BUILDER {
    OM_BEGIN(DatumIconBuilder, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.DatumIconBuilder")
    OM_ATTRIBUTE(0, OM::Ref<FEATURE_RECORD>, DatumPin, m_datumPinFeature) // one of these two is null
    OM_ATTRIBUTE(1, OM::Ref<FEATURE_RECORD>, DatumSurface, m_datumSurfaceFeature)
    OM_ATTRIBUTE(2, bool, Derived, m_derived)
    OM_ATTRIBUTE(3, Weld::DatumCustomType, CustomType, m_customType)
    OM_ATTRIBUTE(4, std::string, IconName, m_iconName)
    OM_PUBLIC
    void InitCreate(FEATURE_RECORD& datum);
    static std::string AskSiteForIcon(FEATURE_RECORD& datum); // raises the exit; empty: the usual one
};
} // namespace KYR::WeldJA
