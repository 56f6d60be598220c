// New components for welding joints and surface welds, in assemblies and in collaborative designs.
#include "weld/base/commit/structure_weld_builder.h"
#include "weld/base/commit/container.h"
#include "weld/base/commit/design_creation.h"
#include "weld/base/feature/services.h"
#include "weld/base/terms/work_place.h"

// Makes the component that a new weld goes into, records it among the committed ones and finishes
// it once the weld exists. An empty creation leads to a container component, any other to a design
// feature or a control element.
OM_REGISTER_BUILDER(KYR::WeldJA::StructureWeldBuilder, 1)

namespace KYR::WeldJA {
tag_t StructureWeldBuilder::EnterNewComponent(Weld::CpdCreation& creation, const Target& target,
                                              const std::string& name, const DesignMetaData* design_feature) {
    tag_t made = 0;
    if (!creation)
        Weld::Utils::CreateWeldContainerComponent(Weld::PartAtWork(), Weld::UseAtWork(), name,
                                                  PMAN_ask_string(target.item_type_default));
    else if (design_feature)
        made = creation.EnterDesignFeature(*design_feature);
    else
        creation.EnterElement();
    // This must follow the branches: only now is the component at work the new one and no longer
    // its parent.
    if (const tag_t component = Weld::UseAtWork()) set_at(m_compParts, m_compParts.size(), OM::Tag(component));
    return made;
}
void StructureWeldBuilder::FinishNewComponent(const FEATURE_RECORD& weld, const Target& target) {
    // A collaborative design skips the reference set, but its part is marked all the same.
    if (!Weld::IsCollaborativeDesign())
        Weld::AddFeatureChildrenToReferenceSet(weld, PMAN_ask_string("Assemblies_ModelReferenceSet"));
    MarkWorkPart(target);
}
void StructureWeldBuilder::MarkWorkPart(const Target& target) {
    Attr::SetNullUserAttribute(Weld::PartAtWork(), target.part_attribute);
}
} // namespace KYR::WeldJA
