// The command that lists welds, datums and measurements with their totals. It changes nothing in the part.
#pragma once
#include "host/builder/jax_builder.h"
#include "weld/tools/exchange/information_data.h"

JA_NEW_ENUM(KYR::WeldJA, InformationOrigin, "QVOpen.Weld.InformationBuilder.AttributeOriginType", Object, Df)

namespace KYR::WeldJA {
class InformationBuilder : public JAX_BUILDER {
    OM_BEGIN(InformationBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.InformationBuilder")
    OM_ATTRIBUTE(0, OM::Owned<SELECT_OBJECT_list>, FabricationObjects, m_fabricationObjects)
    OM_ATTRIBUTE(2, InformationOrigin, AttributeOrigin, m_attributeOrigin)
    OM_ATTRIBUTE(3, bool, OutputAttributes, m_outputAttributes)
    OM_ATTRIBUTE(4, bool, OutputLengthAndVolume, m_outputLengthAndVolume)
    OM_ATTRIBUTE(5, bool, ConnectedToInformation, m_connectedToInformation)
    OM_PUBLIC
    using Groups = std::vector<Weld::InformationData>;
    void InitCreate(PART_part*);
    Groups GetAttributes() const; // the selection by type, in the order in which the types first come
    double GetTotalLength() const;
    double GetTotalVolume() const;

  protected:
    tag_t commit() override;

  private:
    bool FromDesignFeatures() const;
    void PrintSummaryInformation(const Groups&) const;
    void PrintDetailInformation(const Groups&) const;
};
using InformationBuilderFactory = OM::Factory<InformationBuilder>;
} // namespace KYR::WeldJA
