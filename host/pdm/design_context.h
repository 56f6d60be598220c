// Collaborative design: a workset shows subsets, a subset holds panels, design features and control elements.
//
// All of it is ordinary parts, components and objects in their files. Showing a workset switches the mode on.
#pragma once
#include "host/part/xform.h"
#include "host/pdm/attribute_group.h"

namespace KYR::Part {
class PdmDesignFeature;
}

namespace KYR::Assy::Core {
class DesignControlElement;
class DesignOccurrenceInstance;
class DesignOccurrenceRevision;

// The version of an element that the data management knows.
class ModelElement : public ENTITY, public Attr::IAttributeGroupOwner {
    OM_BEGIN(ModelElement, ENTITY)
    OM_MEMBER(1, std::vector<OM::Owned<Attr::AttributeGroup>>, m_groups)
    OM_PUBLIC
    static std::string GetStagingDirectory(); // where files for the data management are put; empty: nobody takes any
    std::vector<DesignOccurrenceInstance*> GetAllModelElementInstances() const;

    std::vector<Attr::AttributeGroup*> AskGroups() const override;
    void AddGroup(Attr::AttributeGroup&) override;
    tag_t AskPart() const override { return ask_part(); }
    ES_type entity_type() const override { return {321, 0}; }
    bool is_displayable() const override { return false; }
};

class DesignFeatureRevision : public ModelElement {
    OM_BEGIN(DesignFeatureRevision, ModelElement)
    OM_ATTRIBUTE(1, std::string, EffectivityFormula, m_effectivityFormula)
    OM_ATTRIBUTE(2, std::string, EffectivityDisplayString, m_effectivityDisplayString)
    OM_ATTRIBUTE(3, std::vector<std::string>, PartitionSet, m_partitionSet)
    OM_PUBLIC
    std::vector<DesignControlElement*> GetAllReferencingDesignControlElements() const;
};

class DesignOccurrenceRevision : public ModelElement {
    OM_BEGIN(DesignOccurrenceRevision, ModelElement)
    OM_ATTRIBUTE(1, OM::Ref<DesignControlElement>, DesignControlElement, m_designControlElement)
    OM_PUBLIC
};

// Of an element that belongs to another one, as the joints of a reused section do.
class DesignSubordinateRevision : public ModelElement {
    OM_BEGIN(DesignSubordinateRevision, ModelElement)
    OM_PUBLIC
};

// Holds design features that have no part of their own.
class DesignControlElement : public ENTITY {
    OM_BEGIN(DesignControlElement, ENTITY)
    OM_MEMBER(1, std::vector<OM::Ref<KYR::Part::PdmDesignFeature>>, m_designFeatures)
    OM_PUBLIC
    std::vector<KYR::Part::PdmDesignFeature*> GetDesignFeatures() const;
    void AddDesignFeature(KYR::Part::PdmDesignFeature&);
    DesignOccurrenceRevision* GetReferencingDor() const; // null: none

    ES_type entity_type() const override { return {322, 0}; }
    bool is_displayable() const override { return false; }
};

// A component that stands for a version of an element.
class DesignOccurrenceInstance : public OCC_instance {
    OM_BEGIN(DesignOccurrenceInstance, OCC_instance)
    OM_ATTRIBUTE(1, OM::Ref<ModelElement>, Revision, m_revision)
    OM_PUBLIC
};
class DesignFeatureInstance : public DesignOccurrenceInstance {
    OM_BEGIN(DesignFeatureInstance, DesignOccurrenceInstance)
    OM_ATTRIBUTE(1, bool, ChosenByUser, m_chosenByUser) // else it is here for a panel
    OM_PUBLIC
};

namespace Utilities {
bool IsIndependentDesignFeatureCreationEnabled(); // at first it is
void SetIndependentDesignFeatureCreation(bool);
ModelElement* GetModelElementRevision(tag_t part_occ); // of its component; null: none
} // namespace Utilities
} // namespace KYR::Assy::Core

namespace KYR::Assy::Subset {
// The component through which a workset shows a subset of a collaborative design.
class SubsetInstance : public OCC_instance {
    OM_BEGIN(SubsetInstance, OCC_instance)
    OM_ATTRIBUTE(1, std::string, Design, m_design)
    OM_ATTRIBUTE(2, std::vector<std::string>, TargetPartitionSet, m_targetPartitionSet)
    OM_ATTRIBUTE(3, std::string, TargetEffectivity, m_targetEffectivity)
    OM_ATTRIBUTE(4, std::string, TargetEffectivityDisplayString, m_targetEffectivityDisplayString)
    OM_MEMBER(5, std::vector<OM::Ref<KYR::Part::PdmDesignFeature>>, m_designFeatures)
    OM_PUBLIC
    // Design features of other subsets that belong to this one too, for a weld between panels of both.
    void AddDesignFeatureComponentPath(KYR::Part::PdmDesignFeature&, bool add);
    std::vector<KYR::Part::PdmDesignFeature*> GetDesignFeatureComponentPaths() const;
    // The element's component, from the subset that holds it, is repeated in this subset.
    void CopyDesignElementsFromSource(const SubsetInstance& source, const OCC_instance& element);
};
} // namespace KYR::Assy::Subset

KYR::Assy::Subset::SubsetInstance* GetOwningSubsetInstance(tag_t part_occ); // the nearest at or above it; null: none
namespace KYR::OCC {
Assy::Subset::SubsetInstance* GetSubsetInstanceForPart(tag_t part); // of its first occurrence under the displayed root
}

// What scripts need to set up a design. Each answers the part; a file that exists is loaded.
tag_t PDM_create_workset(const std::filesystem::path&, int units);
tag_t PDM_add_subset(tag_t workset, const std::filesystem::path&, const std::string& design);
tag_t PDM_add_element(tag_t subset, const std::filesystem::path& panel, const Matrix4& rigid);
tag_t PDM_add_control_element(tag_t subset, const std::filesystem::path&);
void PDM_set_staging_directory(const std::filesystem::path&); // empty: none
