// The feature of a welding joint. Each update builds the whole curve, splits it, and keeps one joint for each segment;
// the segments' curves are what users see, and carry identifier, length and volume.
#pragma once
#include "host/feature/paint.h"
#include "weld/base/feature/split_welds.h"
#include "weld/base/feature/weld_parms.h"
#include "weld/kinds/joint/joint.h"

namespace KYR::Weld {
using JointSplitBase = WeldFeature<DiedesGenericShipWeldParms>;
class JointSplit : public JointSplitBase, public SplitWeld, public OM::IPaintableObject {
    OM_BEGIN(JointSplit, JointSplitBase)
    OM_MEMBER(1001, Joints::SplitType, m_splitType)
    OM_MEMBER(1002, int, m_numberOfSegments)
    OM_MEMBER(1003, double, m_angle)
    OM_MEMBER(1004, double, m_length)
    OM_MEMBER(1005, OM::Owned<Joint>, m_masterJoint)
    OM_MEMBER(1006, std::vector<OM::Owned<Joint>>, m_joint)
    OM_MEMBER(1007, Joints::Application, m_featureType)
    OM_MEMBER(1008, double, m_spacingLength)
    OM_MEMBER(1009, std::string, m_weldIdPrefix)
    OM_MEMBER(1010, OM::Owned<CharacteristicsInherit>, m_inheritance)
    OM_PUBLIC
    static bool IsWeldJointSplit(const FEATURE_RECORD* f) { return parms_of<JointSplit>(f); }
    static bool IsPipeJoint(const FEATURE_RECORD*);
    static bool IsMechanicalWeldJointSplit(const FEATURE_RECORD*);
    static bool IsSocketWeldJointSplit(const FEATURE_RECORD*);
    static DesignMetaData DesignOf(Joints::Type, std::string name);
    static const char* TypeText(Joints::Type); // "T-joint"

    Joint* GetMasterJoint() const { return m_masterJoint; }
    std::vector<Joint*> GetJoints() const { return {m_joint.begin(), m_joint.end()}; } // along the curve
    std::size_t GetNumberJoints() const override { return m_joint.size(); }
    Joint* GetJointParmsFromCurve(tag_t curve) const; // also of an occurrence of it
    tag_list GetSplitCurves() const;
    Joints::Type GetWeldType() const { return m_masterJoint ? m_masterJoint->GetWeldType() : Joints::Type::Any; }
    Joints::SplitRule GetSplitRule() const {
        return {m_splitType, m_numberOfSegments, m_angle, m_length, m_spacingLength};
    }
    Joints::Application GetApplication() const { return m_featureType; }
    bool IsPipeJoint() const { return m_featureType == Joints::Application::Routing; }
    double GetPrimaryThickness() const { return m_masterJoint->GetPrimaryThickness(); }
    double GetSecondaryThickness() const { return m_masterJoint->GetSecondaryThickness(); }
    // Of the plate that is bevelled on this side, as its attributes tell, or else as it is measured. 0: it is no plate.
    // A corner is bevelled by its standing plate on both sides.
    double AskPlateThickness(Joints::Side) const;
    struct Misfit { // a segment whose bevels do not take up its plate
        tag_t curve;
        double made_for, plate; // thicknesses
    };
    std::vector<Misfit> FindMisfits();
    Joint::Amounts CalculateLengthAndVolume() const; // of all segments
    bool CanFeatureBeEdited() const;
    int ValidateForChangeManagement() const;

    // Each segment takes the characteristics of the edges, and gets its weld data from the site's handlers.
    void SetCharacteristicsAndCallPlugin();
    // In a collaborative design; answers the design feature. A new one is named after `name`.
    tag_t CreateUpdateWeldingJointDesignFeature(tag_t curve, const std::string& name = {});

    // ---- as a weld
    const WeldTraits& Traits() const override;
    WeldInputs Inputs() const override;
    ConnectedParts AskConnectedParts() const override;
    bool LinksBroken() override { return false; } // it fails instead
    bool IsMissingParts() override { return FindPlates() != 0; }
    tag_list AskBodyIds() const override { return GetSplitCurves(); }
    tag_list AskShownObjects() const override;
    SpecificChecksums AskSpecificChecksums() override;
    void AddNotes(Surroundings&, std::vector<FREC_diagnostic>&) override;
    int WriteAttributes(FEATURE_RECORD&) override;
    void Publish(FEATURE_RECORD&) override {} // each curve is, while its attributes are written
    void AddFacts(Facts&) override;
    tag_list GetXformsFromConnectedBodiesCollector() const override;
    tag_list AskConnectedComponents() const override;
    tag_list AskLinkedCollectors() const override;
    DesignMetaData Get9KWFeatureSpecificMetaData() override { return DesignOf(GetWeldType(), {}); }
    bool IsAllowedInConnectedFaceFinder() override { return false; }
    int GetMaximumWeldIdValue() override;

    // ---- as a feature
    void on_loaded() override;
    int populate_parms(FEATURE_RECORD*, ApplData&, int mode) override;
    int appl_create_curves(ApplData&) override;
    void on_logged_as_dependent(OM::Object& deleted) override;
    int GetRMChildrenFMIUniqueData(FEATURE_RECORD&, OM::Set&) override;
    int CopyFrecs(FEATURE_RECORD& source, FEATURE_RECORD& target) override;
    std::string ask_icon() override;
    bool HasAnyChildInTimeStamp() override { return m_joint.size() != 1; }
    tag_list GetTimeStampSubstructure() { return HasAnyChildInTimeStamp() ? GetSplitCurves() : tag_list{}; }
    Exps appl_ask_exps(FEATURE_RECORD& f) override { return m_masterJoint->appl_ask_exps(f); }
    std::vector<ParentSelect> GetUIParents(FEATURE_RECORD& f) override { return m_masterJoint->GetUIParents(f); }
    void AskExtractSourcesCascade(tag_list& sources) override { m_masterJoint->AskExtractSourcesCascade(sources); }
    void AskExtractXformsCascade(tag_list& xforms) override { m_masterJoint->AskExtractXformsCascade(xforms); }
    OM::Object* GetCharacteristicsInheritanceObject() override { return m_inheritance; }

    bool CanBePainted() override { return true; }
    bool IsCompatibleForPaint(IPaintableObject&) override;
    int Paint(IPaintableObject& target) override;

  private:
    void SetSplitRule(const Joints::SplitRule&);
    void SetInheritance(const CharacteristicsInherit*);
    Joint& NeedJoint(std::size_t index);
    std::optional<Joints::Path> PathWithoutLimits(Joints::Scene&) const;
    void KeepSegments(const Joints::Paths&);
    int FindPlates() const; // loads them
    void CollectConnectedBodies();
    void PublishCurve(tag_t curve);
    void ShowState(tag_t design_feature, tag_t curve);
};
} // namespace KYR::Weld
