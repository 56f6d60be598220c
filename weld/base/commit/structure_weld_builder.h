// What the builders of welding joints and surface welds share: their welds may go into new components.
//
//     CpdCreation creation(inputs, Fault::no_subset_for_weld);
//     const CoreContextStateSaver context;
//     EnterNewComponent(creation, target, name, &design);
//     record.faces = CloneCollector(faces);
//     ...
//     FinishNewComponent(*feature, target);
#pragma once
#include "host/builder/jax_builder.h"

namespace KYR {
struct DesignMetaData;
namespace Weld {
class CpdCreation;
}
} // namespace KYR

namespace KYR::WeldJA {
class StructureWeldBuilder : public JAX_FEAT_BUILDER {
    OM_BEGIN(StructureWeldBuilder, JAX_FEAT_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.StructureWeldBuilder")
    OM_MEMBER(0, std::vector<OM::Tag>, m_compParts)
    OM_PUBLIC
    std::vector<tag_t> GetCommittedComponents() const { return {m_compParts.begin(), m_compParts.end()}; }
    int commit_feature(FEATURE_RECORD*&) override { return 0; }

  protected:
    struct Target {
        const char* item_type_default; // the customer default that names the item type of new components
        const char* part_attribute;    // marks the parts that hold such welds
    };
    // Makes a component below the work part and works in it; the caller brings the context back. In a collaborative
    // design it lies in the first subset of the creation: a design feature of the given kind, which is answered, or
    // without one a control element.
    tag_t EnterNewComponent(Weld::CpdCreation&, const Target&, const std::string& name,
                            const DesignMetaData* design_feature = nullptr);
    // The component shows the weld's curves also when it is reduced to its model.
    static void FinishNewComponent(const FEATURE_RECORD&, const Target&);
    static void MarkWorkPart(const Target&);
};
using StructureWeldBuilderFactory = OM::Factory<StructureWeldBuilder>;
} // namespace KYR::WeldJA
