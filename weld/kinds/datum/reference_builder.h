// Says which further parts a datum holds, and leaves all else about it as it is.
#pragma once
#include "host/builder/jax_builder.h"

namespace KYR::WeldJA {
class LocatorReferenceBuilder : public JAX_BUILDER {
    OM_BEGIN(LocatorReferenceBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.LocatorReferenceBuilder")
    OM_ATTRIBUTE(0, OM::Owned<SELECT_OBJECT_list>, SelectLocator, m_selectLocator) // datums, or what they show
    OM_ATTRIBUTE(1, OM::Owned<SELECT_OBJECT_list>, AdditionalReferences, m_additionalReferences)
    OM_PUBLIC
    void InitCreate(PART_part*);
    void SetAdditionalReferenceFromFeature(tag_t);   // those of a datum; none for anything else
    static tag_t GetFeatureOfWeldObject(tag_t);      // of a body, point or curve, or of an occurrence of one
    static tag_t GetPartOccOfCollector(tag_t datum); // the component that it lies on

  protected:
    tag_t commit() override;
};
using LocatorReferenceBuilderFactory = OM::Factory<LocatorReferenceBuilder>;
} // namespace KYR::WeldJA
