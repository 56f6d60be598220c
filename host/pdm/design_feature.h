// Design features: how the data management sees a weld. Each has an implementation that a module derives for its
// objects.
#pragma once
#include "host/pdm/design_context.h"
#include <map>

namespace KYR::Gateway {
struct Template { // what a new part starts from
    std::string specialization;
    int units = 0;
};
struct FileNewManager {
    static Template FindDefaultTemplate(int kind, const std::string& specialization, bool metric);
};
} // namespace KYR::Gateway

namespace KYR::Assy {
class ProductContentBuilder : public OM::Object { // log it for deletion after use
    OM_BEGIN(ProductContentBuilder, Object)
    OM_PUBLIC
};
struct ProductContentBuilderFactory {
    static ProductContentBuilder* Create();
};
} // namespace KYR::Assy

namespace KYR::Part {
struct PdmDesignFeatureRelationship {
    int kind; // 21: linked through the context
    Assy::Core::InterPartLinkContext* context;
};

class PdmDesignFeatureImplementation : public OM::SubObject {
    OM_BEGIN(PdmDesignFeatureImplementation, SubObject)
    OM_MEMBER(1, std::vector<OM::Ref<OM::Object>>, m_objects)
    OM_PUBLIC
    PdmDesignFeature* GetDesignFeature() const;
    std::vector<tag_t> GetTrackedObjects() const; // also those whose part is not open, but no deleted ones
    void RemoveAllObjects();
    void AddObjects(std::span<const tag_t>);

    virtual void OnReferenceResolved(tag_t /*object*/) {} // the part of a tracked object was loaded
    virtual void Highlight(tag_t /*context_occ*/) {}
    virtual void GetObjectRelationships(std::vector<PdmDesignFeatureRelationship>&) {}
    virtual std::vector<tag_t> GetDisplayableObjects() { return GetTrackedObjects(); }
    virtual void OnInvokeDelete() {}
    virtual void PrepareForSave(PdmDesignFeature&) {}
    virtual std::map<std::string, std::string> GetJTFiles() { return {}; } // key → path
    virtual void PostSave() {}                                             // whether the save succeeded or not
    virtual std::string GetJTData() { return {}; }
    virtual bool HasAlertMessages() { return false; }
    virtual void GetAllFailureMessages(const std::string& /*separator*/, std::string& /*text*/) {}
    virtual int GetIconIdentifier() const { return 0; } // its state, as the navigator shows it
    virtual tag_t GetParentDesignFeature() { return 0; }
    virtual Box3 GetBoundingBox() { return {}; }
    virtual void PostSubsetSynchronization() {}
    virtual std::string GetUIImplementationOmClassName() { return {}; }
    virtual std::string GetPelmarClassName() { return "Zrk0DesignFeature"; }
    virtual void FixUpDesignFeaturePdmInterpartLink() {}
    virtual tag_t GetConnectedPartOccurrence() { return 0; }
    // What one of its attributes measures, in units of so many millimetres.
    virtual Attr::Value AskMeasured(const Attr::Attr& a, double /*millimetres*/) const { return a.value; }
    void on_loaded() override;
};

class StoredFile : public OM::SubObject { // a file that the data management took over with a save
    OM_BEGIN(StoredFile, SubObject)
    OM_ATTRIBUTE(1, std::string, Key, m_key)
    OM_ATTRIBUTE(2, std::vector<char>, Content, m_content)
    OM_PUBLIC
};

class PdmDesignFeature : public ENTITY {
    OM_BEGIN(PdmDesignFeature, ENTITY)
    OM_JOURNAL_CLASS("QVOpen.PDM.DesignFeature")
    OM_MEMBER(1, OM::Owned<PdmDesignFeatureImplementation>, m_implementation)
    OM_MEMBER(2, OM::Ref<Assy::Core::DesignFeatureRevision>, m_revision)
    OM_MEMBER(3, OM::Ref<Assy::Core::DesignControlElement>, m_controlElement)
    OM_MEMBER(4, std::vector<OM::Owned<StoredFile>>, m_files)
    OM_ATTRIBUTE(5, std::string, Pictured, m_pictured) // what the files show, to tell whether they still do
    OM_PUBLIC
    struct Created {
        PdmDesignFeature* feature;
        tag_t part; // 0 when the design feature lies in a control element
    };
    // In a part of its own, which becomes a component of the subset.
    static Created CreatePdmDesignFeature(Assy::ProductContentBuilder&, const Gateway::Template&,
                                          const std::array<std::string, 4>&, const OM::Class& implementation,
                                          tag_t subset_part);
    static Created CreatePdmDesignFeature(Assy::ProductContentBuilder&, const Gateway::Template&,
                                          const std::array<std::string, 4>&, const OM::Class& implementation,
                                          Assy::Core::DesignControlElement&, Assy::Core::DesignOccurrenceInstance&);

    PdmDesignFeatureImplementation* GetImplementation() const { return m_implementation; }
    Assy::Core::DesignFeatureRevision* GetDesignFeatureRevision() const { return m_revision; }
    Assy::Core::DesignControlElement* GetDesignControlElement() const { return m_controlElement; }
    std::vector<tag_t> GetDisplayableObjects() const;
    // The next update takes it out of the design: the component of its own part, or it and its objects out of their
    // control element.
    void LogForDeletion();

    const std::vector<OM::Owned<StoredFile>>& ask_files() const { return m_files; }
    void store_files(const std::map<std::string, std::string>& paths); // replaces what was stored before

    ES_type entity_type() const override { return {38, 0}; }
    bool is_displayable() const override { return false; }

  private:
    static PdmDesignFeature& create(tag_t part, const OM::Class& implementation, const std::string& id);
};

class DesignFeaturePart : public PART_part {
    OM_BEGIN(DesignFeaturePart, PART_part)
    OM_PUBLIC
    PdmDesignFeature* GetPdmDesignFeature() const; // null: none
};
} // namespace KYR::Part

namespace KYR::Automotive::Utils {
// The navigator shows on each design feature whether its weld has something to say, and that may be something else now.
void NotifyDesignFeatureAlertUpdated(tag_t feature);
} // namespace KYR::Automotive::Utils

// Raised by those who change design features. Tags: the design feature, and for a new one the occurrence of its
// component; for a changed state its revision.
extern const int OCC_design_feature_created_reason, OCC_design_feature_state_changed_reason,
    OCC_design_feature_disconnected_reason;
