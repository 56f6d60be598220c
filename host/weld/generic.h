// Bases of the weld features: parameters whose data lies in generic items, and what welds answer to each other.
#pragma once
#include "host/feature/body_parms.h"
#include "host/weld/checksum.h"
#include <memory>

namespace KYR {
struct FaceSets {
    std::vector<std::vector<tag_t>> faces, edges; // one list for each face set
};
struct PartOccurrences {
    std::vector<tag_t> occurrences;
    bool missing = true;
};
struct WeldFrame {
    tag_t reference = 0; // the object that gives it; 0: none
    Matrix3 axes;
};
struct DesignMetaData {
    std::string implementation, prefix, specialization, characteristics;
};

class DIEDES_GENERIC_BODY_PARMS : public DIEDES_BODY_PARMS, public DieDesItems {
    OM_BEGIN(DIEDES_GENERIC_BODY_PARMS, DIEDES_BODY_PARMS)
    OM_MEMBER(1, Table, m_items)
    OM_MEMBER(2, int, m_parmType)
    OM_MEMBER(3, int, m_algorithmVersion)
    OM_MEMBER(4, double, m_distanceTol)
    OM_MEMBER(5, double, m_angleTol)
    OM_ATTRIBUTE(6, OM::Owned<ChecksumInfo>, ChecksumInfo, m_checksumInfo)
    OM_ATTRIBUTE(7, std::vector<OM::Owned<DIEDES_GEN_PARENT_MOD_PARMS>>, Modules, m_modules)
    OM_PUBLIC
    void on_loaded() override;
    int ask_parm_type() const { return m_parmType; }
    int ask_algorithm_version() const { return m_algorithmVersion; }
    double ask_distance_tol() const { return m_distanceTol; }
    double ask_angle_tol() const { return m_angleTol; }
    void set_parm_type(int v) { set(m_parmType, v); }
    void set_algorithm_version(int v) { set(m_algorithmVersion, v); }
    void set_distance_tol(double v) { set(m_distanceTol, v); }
    void set_angle_tol(double v) { set(m_angleTol, v); }

    // ---- a build, in this order; the first code other than 0 ends it
    virtual std::unique_ptr<ApplData> alloc_appl_data(FEATURE_RECORD*) { return std::make_unique<ApplData>(); }
    virtual int read_parms(bool, ApplData&) { return 0; }
    virtual int check_data(ApplData&) { return 0; }
    virtual int appl_create_curves(ApplData&) { return 0; }
    virtual BodyResult appl_create_body(ApplData&) { return {}; }

    int populate_parms(FEATURE_RECORD*, ApplData&, int /*mode*/) override { return 0; }
    virtual int appl_post_update(FEATURE_RECORD&) { return 0; }
    virtual std::string appl_generic_name() { return "FEATURE"; }

    // Added to what the base finds and does.
    virtual int GetParentsFMIUniqueData(FEATURE_RECORD&, int /*flag*/, OM::Set&) { return 0; }
    virtual int GetRMChildrenFMIUniqueData(FEATURE_RECORD&, OM::Set&) { return 0; }
    virtual int DeleteFeatParmsFMIUniqueData(FEATURE_RECORD&) { return 0; }

    int GetParents(FEATURE_RECORD&, int flag, OM::Set&) override;
    int GetRMChildren(FEATURE_RECORD&, OM::Set&) override;
    int DeleteParms(FEATURE_RECORD&) override;
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override;
    int PostUpdate(FEATURE_RECORD& f) override { return appl_post_update(f); }
    std::string GetName() override { return appl_generic_name(); }

    // ---- what welds answer to the finder of connected parts and to reports
    virtual bool IsAllowedInConnectedFaceFinder() { return false; }
    virtual int GetConnectionFinderFeatureType(FEATURE_RECORD*) { return 0; }
    virtual int GetConnectionFinderSaveMethodOperation() { return 0; }
    virtual int GetConnectionFinderUseFaces() { return 0; }
    virtual Point3 GetConnectionFinderCenterLocation() { return GetFeatureCenterLocation(); }
    virtual WeldFrame GetConnectionFinderWeldMatrix() { return {}; }
    struct Direction {
        tag_t reference = 0;
        Vector3 direction{0, 0, 1};
    };
    virtual Direction GetConnectionFinderWeldDirection() { return {}; }
    virtual std::vector<tag_t> UpdateFromConnectedFaceFinder(const FaceSets&, bool) { return {}; }
    virtual FaceSets AskParentFaces() { return {}; }
    virtual std::vector<std::vector<tag_t>> AskBaseFaces(tag_t /*body*/) { return {}; }
    virtual std::vector<tag_t> GetWeldBodiesInFeatureSet() { return {}; }
    virtual std::vector<tag_t> AskConnectionFinderBodies() { return {}; }
    virtual std::vector<FEATURE_RECORD*> AskConnectionFinderSiblingMembers() { return {}; }
    virtual PartOccurrences AskPartOccurrences() { return {}; }
    virtual void AskExtractSourcesCascade(std::vector<tag_t>&) {}
    virtual void AskExtractXformsCascade(std::vector<tag_t>&) {}
    virtual bool AreLinksBroken() { return false; }
    virtual bool IsBroken() { return false; }
    virtual bool IsRetained() { return false; }
    virtual bool IsXformPilo() { return false; }
    virtual bool IsExtractPilo() { return false; }
    virtual int GetMaximumWeldIdValue() { return 0; }
    virtual void ApplyFeatureUpdateChecksums(bool) {}
    virtual void PostUpdateChecksums(bool) {}
    void UpdateChecksums(bool);
    virtual void AddRetainedWarningDiagnostic(FEATURE_RECORD&);
    virtual DesignMetaData Get9KWFeatureSpecificMetaData() { return {}; }
    virtual OM::Object* GetCharacteristicsInheritanceObject() { return nullptr; }

    Point3 GetFeatureCenterLocation();          // of the box round the feature's first body, in the units of the part
    void ConvertXformsToConnectedToUsageLink(); // what it takes geometry through becomes a link between managed parts
    void ResetChecksumsOfFset(); // all members of its set: the next state that is measured counts as approved
    bool IsParentOfTransform();  // a transformed weld refers to the feature's body

  protected:
    const Table& item_table() const override { return m_items; }
    void set_item_table(Table t) override { set(m_items, std::move(t)); }
};

class DiedesGenericBCNewParms : public DIEDES_GENERIC_BODY_PARMS {
    OM_BEGIN(DiedesGenericBCNewParms, DIEDES_GENERIC_BODY_PARMS)
    OM_PUBLIC
};
class DiedesGenericShipWeldParms : public DiedesGenericBCNewParms {
    OM_BEGIN(DiedesGenericShipWeldParms, DiedesGenericBCNewParms)
    OM_PUBLIC
    enum class Measure { length = 0, volume = 2 };
    // UNIT_type of the attribute that the object has under this title, else the usual one of its part.
    static int GetUnitType(tag_t object, Measure, const std::string& title);
};

// Makes curves or points and no body. Not derived from the body parameters: weld points are told apart by that.
class DIEDES_GENERIC_CURVE_PARMS : public FEATURE_PARMS, public DieDesItems {
    OM_BEGIN(DIEDES_GENERIC_CURVE_PARMS, FEATURE_PARMS)
    OM_MEMBER(1, Table, m_items)
    OM_ATTRIBUTE(2, int, ParmType, m_parmType)
    OM_ATTRIBUTE(3, double, DistanceTol, m_distanceTol)
    OM_ATTRIBUTE(4, double, AngleTol, m_angleTol)
    OM_MEMBER(5, std::vector<OM::Ref<OM::Object>>, m_outputs) // beside those in output items
    OM_PUBLIC
    virtual std::unique_ptr<ApplData> alloc_appl_data(FEATURE_RECORD*) { return std::make_unique<ApplData>(); }
    int populate_parms(FEATURE_RECORD*, ApplData&, int /*mode*/) override { return 0; }
    virtual int read_parms(bool, ApplData&) { return 0; }
    virtual int ask_parents(int flag, OM::Set&);
    virtual int apply_feature(ApplData&) { return 0; }
    virtual std::vector<tag_t> get_output_tags() const; // the living ones
    void set_output_tags(std::span<const tag_t>);

    int GetParents(FEATURE_RECORD&, int flag, OM::Set&) override;
    int GetRMChildren(FEATURE_RECORD&, OM::Set&) override;
    int ApplyFeature(FEATURE_RECORD&, BuildMode) override;

  protected:
    const Table& item_table() const override { return m_items; }
    void set_item_table(Table t) override { set(m_items, std::move(t)); }
};
} // namespace KYR
