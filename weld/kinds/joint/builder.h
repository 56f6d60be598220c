// The command that makes and edits welding joints, in two stages. ShowJoints finds joints and shows each as an item
// with a preview curve, which can be limited, split, retyped or deleted. The commit turns each group of items into one
// feature. Items, previews and groups go with the builder: features take copies of all that they need.
#pragma once
#include "host/builder/line_style.h"
#include "weld/base/commit/structure_weld_builder.h"
#include "weld/kinds/joint/item_builder.h"
#include "weld/kinds/joint/joint_split.h"
#include "weld/kinds/joint/plates.h"

JA_NEW_ENUM(KYR::Weld::Joints, Method, "QVOpen.Weld.WeldJointBuilder.Types", CreateAutomatic, CreateManual,
            CreateMultiple, CreateAttributes)
JA_NEW_ENUM(KYR::Weld::Joints, Destination, "QVOpen.Weld.WeldJointBuilder.DestinationTypes", WorkPart, NewComponent)
JA_NEW_ENUM(KYR::Weld::Joints, CoordinateSystem, "QVOpen.Weld.WeldJointBuilder.CoordinateSystem", Absolute, Ship)

namespace KYR::Weld::Joints {
struct JointMidPointData {
    Point3 point;
    Vector3 tangent, primary_normal, secondary_normal, primary_direction;
    std::optional<bool> aligned; // of a butt joint: its direction points along the nearest axis, not against it
};
} // namespace KYR::Weld::Joints

namespace KYR::WeldJA {
class JointBuilder : public StructureWeldBuilder {
    OM_BEGIN(JointBuilder, StructureWeldBuilder)
    OM_JOURNAL_CLASS("QVOpen.Weld.WeldJointBuilder")
    // ---- what is picked
    OM_ATTRIBUTE(0, OM::Ref<SELECT_OBJECT_list>, ShipComponent, m_shipComponent) // bodies to search, or ports
    OM_ATTRIBUTE(1, OM::Ref<SELECT_OBJECT_list>, Joint, m_joint)                 // the curves that commands act on
    OM_MEMBER(2, std::vector<OM::Ref<SC_collector>>, m_collectors)               // one for each Joints::Input
    OM_ATTRIBUTE(3, OM::Ref<DieLimitsBuilder>, Limits, m_limits)
    OM_MEMBER(4, OM::Owned<CURVE>, m_limitCurve) // between these limits, as they were when last handed on
    OM_MEMBER(5, bool, m_limitsReverseValue)
    // ---- settings
    OM_ATTRIBUTE(6, Joints::Method, CreateMethod, m_createMethod)
    OM_ATTRIBUTE(7, Joints::Method, Type, m_type) // kept for the dialog
    OM_ATTRIBUTE(8, Joints::Type, WeldType, m_weldType)
    OM_ATTRIBUTE(9, Joints::Application, CreatedApplication, m_mode)
    OM_ATTRIBUTE(10, double, MaximumFaceGap, m_maximumFaceGap)
    OM_ATTRIBUTE(11, bool, CombineConnectedJoints, m_combineConnectedJoints)
    OM_ATTRIBUTE(12, bool, DuplicateCheck, m_duplicateCheck)
    OM_ATTRIBUTE(13, Joints::SplitType, SplitOption, m_splitOption)
    OM_ATTRIBUTE(14, int, NumberSegments, m_numberSegments)
    OM_ATTRIBUTE(15, double, SplitAngle, m_splitAngle)
    OM_ATTRIBUTE(16, double, SplitLength, m_splitLength)
    OM_ATTRIBUTE(17, double, SpacingLength, m_spacingLength)
    OM_ATTRIBUTE(18, bool, AssociativeSplit, m_associativeSplit, true)
    OM_ATTRIBUTE(19, Joints::Destination, Destination, m_destination)
    OM_ATTRIBUTE(20, std::string, NamePrefix, m_namePrefix)   // of new components and design features
    OM_ATTRIBUTE(21, std::string, JointPrefix, m_jointPrefix) // of identifiers
    OM_ATTRIBUTE(22, OM::Ref<PART_part>, SubsetPart, m_subsetPart)
    OM_ATTRIBUTE(23, OM::Ref<PART_part>, WorkPart, m_workPart)
    OM_MEMBER(24, std::vector<OM::Ref<Part::LineColorFontWidthBuilder>>, m_styles) // from Groove to Boss
    OM_ATTRIBUTE(25, OM::Ref<CharacteristicsBuilder>, WeldingCharacteristics, m_weldingCharacteristics)
    OM_ATTRIBUTE(26, bool, WeldingCharChanged, m_weldingCharChanged)
    OM_MEMBER(27, OM::Owned<Weld::CharacteristicsInherit>, m_characteristicsInheritanceObject)
    // ---- the joints
    OM_MEMBER(28, std::vector<OM::Ref<JointItemBuilder>>, m_jointCurves)
    OM_ATTRIBUTE(29, OM::Ref<UICOMPJA_list>, JointList, m_jointList) // kept for the dialog
    OM_MEMBER(30, int, m_groupsMade)
    OM_MEMBER(31, std::vector<OM::Tag>, m_jointsInAssembly)
    OM_MEMBER(32, std::vector<OM::Tag>, m_workBodies)
    // ---- what the last steps found
    OM_ATTRIBUTE(33, int, ErrorCode, m_errorCode)
    OM_ATTRIBUTE(34, int, NumJointCreated, m_numJointCreated, -1)
    OM_MEMBER(35, std::vector<std::vector<OM::Tag>>, m_lists) // one for each List
    OM_ATTRIBUTE(36, std::vector<std::string>, PipeTypeMessageStrings, m_pipeTypeMessageStrings)
    OM_ATTRIBUTE(37, std::vector<std::string>, ErrorMessageStrings, m_errorMessageStrings)
    OM_ATTRIBUTE(38, std::string, CallbackMessage, m_callbackMessage)
    OM_ATTRIBUTE(39, std::string, FilterAlert, m_filterAlert)
    OM_ATTRIBUTE(40, std::vector<double>, VariableBevelAngles, m_variableAngles)
    OM_MEMBER(41, Joints::Measures, m_measures)
    OM_ATTRIBUTE(42, double, AngleBetween, m_angleBetweenValue)
    OM_ATTRIBUTE(43, bool, IsLongPoint, m_isLongPointValue)
    OM_ATTRIBUTE(44, bool, CornerOpen, m_cornerOpen)
    OM_PUBLIC
    using Item = JointItemBuilder;
    using Items = std::vector<Item*>;

    void InitCreate(PART_part*, FEATURE_RECORD* edited);
    void InitForSegment(const Weld::Joint&); // as for its feature, but without the other segments

    SC_collector* Collector(Joints::Input i) const { return m_collectors[i]; }
    Joints::Picks AskPicks() const;
    Part::LineColorFontWidthBuilder* StyleOf(Joints::Type) const;
    Joints::SplitRule AskSplitRule() const;
    bool IsPipeJoint() const { return m_mode == Joints::Application::Routing; }
    tag_t GetLimitCurve() const { return OM_ask_object_tag(m_limitCurve); }

    // ---- items
    Items GetItems() const { return {m_jointCurves.begin(), m_jointCurves.end()}; }
    Items ActiveItems() const; // those that have a curve
    Items SelectedItems() const;
    Items ItemsOfGroup(tag_t group) const;
    Item* GetJointFromCurve(tag_t preview) const;
    Item* GetJointFromFrecCurve(tag_t) const;
    Item* GetSingleJoint(tag_t curve) const; // by either curve; for 0 the first
    Item* NewItem();                         // which is in no list
    Items GetNewlyCreatedJoints();           // they are new no longer
    bool HasActiveJoints() const;            // that this command has made
    bool IsJointFeatureSelected() const;
    void Delete(); // the selected joints, with all their segments
    void DeleteOnBack();
    void MarkJointsToKeep();
    void UpdateWeldType(Joints::Type);   // of the selected joints
    void UpdateScFromJoint(tag_t curve); // the builder's collectors show what was picked for it
    void FollowPicks(Item&);             // its collectors have changed

    // ---- finding joints
    int ShowJoints();
    void CreateJointsForFeaturesInPart();
    void CreateSingleJointFromFeature(FEATURE_RECORD&, bool update_builder);
    void CategorizeFilletJoints(const Items&);

    // ---- splits and limits
    void Split();                                 // the selected joints, by the builder's settings
    void CreateNewJoints(Item&, tag_span pieces); // splits it into these curves, which are used up
    std::vector<double> AskBevelAngles(Item&);
    DieLimitsBuilder* GetJointLimits(tag_t curve) const;
    tag_t CreatePath(tag_t curve); // anew, for its limits
    void ReplaceLimits(DieLimitsBuilder* source);
    void LimitsChange(DieLimitsBuilder* edited); // hands what has changed in it on to the selected joints
    tag_list GetCurvesFromGroups() const;

    // ---- characteristics
    void AddCharacteristicsInheritaceInformation();
    void DeleteCharacteristicsInheritaceInformation();
    void SetWeldingCharacteristicsCategory(const Item&, tag_t curve, const std::string& category) const;
    void CheckForCharacteristicsOnEdges();           // of the selected joints,
    void CheckForCharacteristicsOnEdgesNewCreated(); // of the new ones: both fill List::other_characteristics

    // ---- for dialogs and handlers
    enum class List {
        no_fillet_joint, // inputs that gave none; and ports that gave no curve
        no_groove_joint,
        no_joint,              // bodies
        no_pipe_joint,         // ports, each with a message
        small_segments,        // edges of joints whose limits left one
        other_characteristics, // joints whose edges have other ones than the builder
        t_joints,
        laps,
        corners,
        corners_by_other_edges, // than their master edges
        switched_to_exit,
        duplicated,
        unmarked_edges,
        master_edges_of_several_bodies,
        master_edge_not_on_placement,
        placement_of_several_bodies,
        targets_of_several_bodies,
        target_on_placement_body,
        primary_edge_not_on_face,
        secondary_edge_not_on_face,
        primary_on_secondary_body,
        count
    };
    tag_list AskList(List) const;
    void AddToList(List, tag_t);
    void AddErrorMessage(const std::string& text) { set_at(m_errorMessageStrings, m_errorMessageStrings.size(), text); }
    void CheckSelection() const;
    void AreAllInputsUsed();
    bool JointGroupTest() const; // the selection is one whole joint
    Joints::Type FindWeldTypeOfSelection() const;
    void FindJointsInAssembly();
    void FindBodiesInWorkPart();
    tag_list GetJointsInAssembly() const { return {m_jointsInAssembly.begin(), m_jointsInAssembly.end()}; }
    bool FilterSolidBody(tag_t body_or_feature);
    bool FilterPlacementFace(tag_t face_or_body) const;
    tag_list FindPlacementFaceFromEdge() const; // those that are not picked yet
    double AskNearestGap(double reach) const;   // between two of the bodies; 0: none are within reach of each other
    bool DoBodiesCross() const;                 // two of them run into each other
    tag_list AskHangingPlates() const;          // of new joints: tubes with walls over the roundings of another one
    std::array<tag_list, 2> FindGrooveEdgesFromFaces() const; // primary and secondary edges, pair by pair
    tag_list GetConnectedParts() const;
    void CalculateAngleBetweenValue(tag_t curve = 0); // 0: the first selected one
    std::optional<Joints::JointMidPointData> GetMidPointInformation(Joints::CoordinateSystem) const;
    double GetPrimaryThickness() const;
    double GetSecondaryThickness() const;
    double GetSecondaryThicknessActual() const; // also of a corner that of the target

    // ---- committing
    int validate_nothrow() override;
    int commit_feature(FEATURE_RECORD*&) override;
    tag_list GetCommittedObjects() override;
    bool CanHaveMultipleCommittedObjects() const override { return true; }
    Weld::JointData ToData(const Items& segments) const;

  protected:
    void SetUp(tag_t part, FEATURE_RECORD* edited, const Weld::Joint* segment = nullptr);

  private:
    class Showing;
    void ClearList(List);
    Item& AddItem(Joints::Type, const JointRules&, tag_t port = 0);
    void RemoveLastJoint();
    tag_t CreateGroup(tag_span curves);
    DieLimitsBuilder* NewLimits(const std::optional<Joints::Path>&);
    void ShowLimitCurve(const Joints::Path&);
    void SetJointColorFontWidth(const Item&) const;
    void UpdateSplit(tag_t group);
    void EditSplitJoints(const Joints::Paths&, tag_t group);
    void AddCurvesToExclude();
    Item& LoadSegment(const Weld::Joint&, DieLimitsBuilder*);
    DieLimitsBuilder* LoadLimits(const Weld::Joint& master);
    void LoadForEdit(const Weld::JointSplit&, const std::vector<const Weld::Joint*>&);
    std::vector<Items> GroupsToCommit();
    int CommitJointSplit(const Items& segments, FEATURE_RECORD*&);
    int CommitJointSplitEdit();
    void FinishFeature(FEATURE_RECORD&, const Items& segments);
};
using JointBuilderFactory = OM::Factory<JointBuilder>;
} // namespace KYR::WeldJA
