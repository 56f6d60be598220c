// What stands behind the design feature of every weld: it shows the weld's objects to the data management, and keeps
// their attributes and those of the design feature alike. Each kind of weld has a class of its own below it.
#pragma once
#include "host/pdm/design_feature.h"
#include "weld/base/feature/attributes.h"

namespace KYR::Weld {
// The title of an attribute of the weld, in whatever case, and the property that the data management keeps it under.
using AttributeNameMap = std::map<std::string, std::string, std::less<>>;

class PdmWeldDesignFeatureImplementation : public Part::PdmDesignFeatureImplementation {
    OM_BEGIN(PdmWeldDesignFeatureImplementation, PdmDesignFeatureImplementation)
    OM_ATTRIBUTE(0, std::string, JtFileName, m_jtFile) // only while the part is being saved
    OM_ATTRIBUTE(101, int, WeldState, m_weldState)
    OM_PUBLIC
    static constexpr int parent_of_transform = -2, missing_parts = -1; // icons; from 0 on each kind has its own
    int GetIconIdentifier() const override { return m_weldState; }
    void SetIconIdentifier(int);

    // ---- what it is elsewhere
    struct Names {
        const char *pdm_class = "Zrk0DesignFeature", *windows = nullptr; // without their "DesignFeatureOperations"
    };
    virtual Names AskNames() const { return {}; }
    std::string GetPelmarClassName() override { return AskNames().pdm_class; }
    std::string GetUIImplementationOmClassName() override;

    // ---- the weld
    FEATURE_RECORD* GetQvWeldFeature() const; // null: none, or not loaded
    virtual std::vector<tag_t> GetLoadedWeldObjects();
    std::vector<tag_t> GetDisplayableObjects() override;
    virtual std::vector<tag_t> GetXformFromFeature(); // the ways to the parts that it joins
    virtual std::vector<std::string> GetSyncChecksums();
    virtual int GetWeldLayer(); // of the component that shows it; -1: any
    void GetObjectRelationships(std::vector<Part::PdmDesignFeatureRelationship>&) override;
    void Highlight(tag_t context_occ) override;
    Box3 GetBoundingBox() override; // in units of its part
    bool HasAlertMessages() override { return !AskMessages().empty(); }
    void GetAllFailureMessages(const std::string& separator, std::string& text) override;

    // ---- attributes
    Attr::Value AskMeasured(const Attr::Attr& a, double millimetres) const override {
        return MeasuredIn(millimetres, ask_tag(), a);
    }
    virtual std::string GetPelmarBaseClassName() { return "Zrk0DesignFeature"; }
    virtual AttributeNameMap GetQvPqAttributeNameMap() { return {}; }
    virtual std::string GetCustomTypeName() { return {}; }
    virtual std::vector<std::string> GetCharacteristicsStringList() { return {}; }
    virtual std::optional<Attr::Attr> AskWeldAttribute(const std::string& title); // in whatever case
    // From the weld to the design feature, to its attribute groups, and the name of the design feature to a weld that
    // has no identifier.
    virtual void SetDesignFeatureAttributes();
    void SetAttrGroup(tag_t weld_object);
    // What was just written on the weld goes where there is a place for it. What was taken off it stays in most
    // properties.
    virtual void TakeAttribute(tag_t weld, const Attr::Attr&);
    virtual void LoseAttribute(const std::string& /*title*/) {}
    virtual void SetWeldObjectIdWithDFName();
    virtual bool IsAttributeGroupEnabled(); // for welding joints
    void CreateAttrGroup();
    // The other way: what was changed in the data management reaches the weld. Lengths and volumes are measured on the
    // weld, and go only from there.
    bool IsDfAttributesAvailable() const;
    void SynchronizeWeldFeatureAttributesWithDf();
    void OnReferenceResolved(tag_t) override;
    void PostSubsetSynchronization() override;
    void FixUpDesignFeaturePdmInterpartLink() override; // an edit in one subset alone may have led the weld elsewhere
    // Writes only a value that differs, and keeps the lock of the one that it replaces.
    // The value is told in the units of either object.
    static void CopyAttributeOntoObject(tag_t source, const Attr::Attr&, const std::string& title, tag_t object);

    // ---- its picture, for viewers
    virtual std::vector<tag_t> GetWeldJtObjects() { return GetDisplayableObjects(); }
    void PrepareForSave(Part::PdmDesignFeature&) override;
    std::map<std::string, std::string> GetJTFiles() override { return {{"WELD$.jt", m_jtFile}}; }
    void PostSave() override;
    std::string GetJTData() override; // a new file in the staging directory; empty: none

  protected:
    // A new file in the directory; empty when there is nothing to show.
    std::string WriteJt(std::span<const tag_t> objects, const std::string& directory) const;

  private:
    Assy::Core::DesignFeatureRevision* Revision() const;
    std::vector<std::string> AskMessages() const;
    bool HasAttributeInCharx(const std::string& title);
};

PdmWeldDesignFeatureImplementation* ImplementationOf(tag_t design_feature); // null: it stands for no weld
bool WantsAttributeGroups(const std::string& characteristics); // that customer default has "HasAttributeGroup[true]"
inline constexpr char design_feature_name[] = "Zrk0DesignFeature:object_name"; // title of the attribute
} // namespace KYR::Weld
