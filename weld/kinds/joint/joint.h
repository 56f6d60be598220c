// One welding joint, as a part stores it. A feature has a master joint, which holds what was picked and builds the
// whole curve, and one joint for each segment, which holds that segment's curve and weld data.
#pragma once
#include "host/feature/categories.h"
#include "host/weld/generic.h"
#include "weld/base/characteristics/inheritance.h"
#include "weld/kinds/joint/path.h"
#include "weld/kinds/joint/values.h"

namespace KYR::Weld {
class JointSplit;

class EdgePrepInfo : public OM::SubObject {
    OM_BEGIN(EdgePrepInfo, SubObject)
    OM_ATTRIBUTE(1001, Joints::Position, Position, m_position)
    OM_ATTRIBUTE(1002, double, Thickness, m_thickness)
    OM_ATTRIBUTE(1003, double, Angle, m_angle)
    OM_ATTRIBUTE(1004, double, Radius, m_radius)
    OM_PUBLIC
};
class FilletSizes : public OM::SubObject {
    OM_BEGIN(FilletSizes, SubObject)
    OM_MEMBER(1001, double, m_throatThickness)
    OM_MEMBER(1002, double, m_legLength1)
    OM_MEMBER(1003, double, m_legLength2)
    OM_MEMBER(1004, double, m_oppositeThroatThickness)
    OM_MEMBER(1005, double, m_oppositeLegLength1)
    OM_MEMBER(1006, double, m_oppositeLegLength2)
    OM_PUBLIC
    void Read(Joints::SegmentValues&) const;
    void Write(const Joints::SegmentValues&);
};

namespace Joints {
struct Style { // of a curve
    int colour = 0, font = 1, width = 0;
    static Style Of(tag_t curve);
    void ApplyTo(tag_t curve) const; // colour 0 leaves its own; font 0 is the usual one
};
tag_t CopyCurve(tag_t curve, tag_t part); // with its looks and attributes
struct Symbols {                          // as the annotations number them
    int type = 0, other_side = 0, finish = 0;
};
} // namespace Joints

struct JointParametersData { // one segment
    tag_t curve = 0;         // that a new one takes its looks and attributes from
    Joints::SegmentValues values{};
};
// What a builder hands to the feature. The feature takes copies of the collectors, expressions and inheritance.
struct JointData : ApplData {
    Joints::Type type = Joints::Type::Fillet;
    Joints::Application application{};
    Joints::Style style{};
    Joints::PerInput<SC_collector*> collectors{};
    tag_t port = 0;
    std::optional<DIEDES_generic_limits_s> limits{};
    Joints::SegmentValues values{};
    bool values_only = false; // the picks, limits and looks of the joint stay as they are
    std::optional<Joints::SplitRule> split{};
    std::vector<JointParametersData> segments{};
    const CharacteristicsInherit* inheritance = nullptr;
    std::string id_prefix{}; // of a new feature
};

enum JointStates_t { without_values, computed_values, entered_values };

class Joint : public DiedesGenericShipWeldParms {
    using Steps = std::vector<OM::Owned<EdgePrepInfo>>;
    OM_BEGIN(Joint, DiedesGenericShipWeldParms)
    OM_JOURNAL_CLASS("QVOpen.Weld.WeldJoint")
    OM_ATTRIBUTE(1001, Joints::Type, WeldType, m_weldType)
    OM_MEMBER(1002, double, m_rootOpening)
    OM_MEMBER(1003, Steps, m_side1Items)
    OM_MEMBER(1004, Steps, m_side2Items)
    OM_MEMBER(1005, int, m_color)
    OM_MEMBER(1006, int, m_width)
    OM_MEMBER(1007, int, m_font)
    OM_MEMBER(1008, OM::Ref<OM::Object>, m_ipParentPartnameSet) // these two only keep their places in the part file
    OM_MEMBER(1009, OM::Owned<OM::SubObject>, m_brokenLinkData)
    OM_MEMBER(1010, int, m_useCallbackValues, 1)
    OM_MEMBER(1011, int, m_isLongPoint)
    OM_MEMBER(1012, double, m_angleBetween)
    OM_MEMBER(1013, OM::Owned<FilletSizes>, m_filletInfo)
    OM_ATTRIBUTE(1014, bool, EdgesPrepared, m_edgesPrepared)
    OM_MEMBER(1015, std::vector<int>, m_shapes)
    OM_ATTRIBUTE(1016, double, LeaveLooseStartValue, m_leaveLooseStartValue)
    OM_ATTRIBUTE(1017, double, LeaveLooseEndValue, m_leaveLooseEndValue)
    OM_PUBLIC
    JointSplit* Split() const; // that it belongs to

    // ---- what was picked; each joint answers for the master
    SC_collector* Collector(Joints::Input) const;
    Joints::Picks AskPicks() const;
    tag_t AskPort() const;          // as it is kept in the part of the joint; 0: no pipe joint
    tag_t GetRoutingObject() const; // the port itself, as the displayed assembly shows it
    DIEDES_generic_limits_s GetLimits() const;
    Joints::Style GetStyle() const { return {m_color, m_font, m_width}; }
    int LoadPartsOfJoint() const;
    std::array<tag_t, 2> FindPartOfJoint() const;
    tag_t AskXformForCurvePosition(Joints::Side) const;
    tag_list GetSourceBodiesForSide(Joints::Side) const;

    // ---- its curve
    tag_t AskOutputCurve() const;
    void SetOutputCurve(const Joints::Path&);       // a curve that it has keeps its tag
    void StartCurveLike(tag_t model);               // with the shape, looks and attributes of the model
    std::optional<Joints::Path> CreatePath() const; // without its limits
    bool IsLimited() const;
    bool IsTouching() const;
    bool IsFaceSelectionsFromSameBody() const;

    // ---- its weld data, in units of its part
    Joints::SegmentValues ReadEdgePrepValues() const;
    void SetEdgePrepValues(const Joints::SegmentValues&);
    // The next two answer from the attribute group of the joint while it has one.
    Joints::Bevel AskEdgePrepData(Joints::Side) const;             // a lap joint has none
    std::array<Joints::FilletLengths, 2> AskFilletLengths() const; // on the mold side, and opposite
    std::string FindWeldParametersAttrValue(Joints::Side) const;
    Joints::Symbols GetSymbols() const;
    void SetSymbols(const Joints::Symbols&);
    double GetPrimaryThickness() const;
    double GetSecondaryThickness() const;
    bool HasThickness() const;
    struct Amounts {
        double length = -1, volume = -1;
    };
    Amounts CalculateLengthAndVolume() const;
    JointStates_t AskState() const;
    static const char* GetIconFromState(JointStates_t);
    static JointStates_t GetStateFromIcon(std::string_view);

    void Paint(Joint& target) const; // its characteristics, limits, looks and weld data

    // ---- for the feature
    int populate_parms(FEATURE_RECORD*, ApplData&, int mode) override;
    int read_parms(bool, ApplData&) override;
    std::unique_ptr<ApplData> alloc_appl_data(FEATURE_RECORD*) override { return std::make_unique<JointData>(); }
    int check_data(ApplData&) override;
    bool is_extract_dumb() override;
    Exps appl_ask_exps(FEATURE_RECORD&) override;
    std::vector<ParentSelect> GetUIParents(FEATURE_RECORD&) override;
    void AskExtractSourcesCascade(tag_list&) override;
    void AskExtractXformsCascade(tag_list&) override;
    OM::Object* GetCharacteristicsInheritanceObject() override;
    std::string ask_icon() override { return GetIconFromState(AskState()); }
    std::string ask_name_prefix() override { return "Welding Joint"; }
    std::string appl_generic_name() override { return "WELD_JOINT"; }
    int ask_category() override { return FeatureCategory::weld; }
    void cascade_destroy() override;

    enum Bodies { at_port = 9, connected = 10 }; // collectors that the master keeps up to date itself
    SC_collector* Collector(Bodies) const;
    void Collect(Bodies, const Joints::Pieces&);

    // ---- for other libraries. The features are those of split joints; faces and edges are as the assembly shows them
    enum ConstructionFaceSide { own_side, opposite_side };
    // The faces of the standing plate and of the target. Of a butt joint the primary faces, the end faces beside them,
    // and the same two of the secondary plate.
    static std::array<tag_list, 4> GetConstructionFaces(const FEATURE_RECORD&, ConstructionFaceSide);
    static tag_list GetTargetFaces(const FEATURE_RECORD&);
    static tag_t GetOppositeCurve(tag_t curve, const FEATURE_RECORD&); // a new one, on the far side of the plates; or 0
    static int DoesJointContainFillets(tag_t curve, const FEATURE_RECORD&); // 1 on the mold side, 2 opposite, 3 both
    static tag_t AskOpposingFace(tag_t face);
    // Two faces of the bodies that touch and look the same way.
    static std::optional<std::array<tag_t, 2>> FindGrooveFacesFromBodies(tag_t body1, tag_t body2);
    static bool IsWeldJoint(const FEATURE_RECORD*); // whose parameters are a joint that is no part of a split
    static bool IsClonedWeldJoint(tag_t object);
    // Titles that go on with a number only, unless all are asked for.
    static void DeleteAttributesStartingWith(tag_t, bool ignore_case, Attr::Type, std::string prefix,
                                             bool numbered_only = true);

    // ---- manufacturing bodies: copies of the plates, for edge preparation to cut
    // 0: the plate has none. `elsewhere`: it lies in another part than the feature.
    static tag_t FindManufacturingBody(tag_t plate, const FEATURE_RECORD* = nullptr, bool* elsewhere = nullptr);
    // The feature that makes it; a new one, in the part of the plate, when there is none. Null without a plate.
    static FEATURE_RECORD* ExtractManufacturingBodyFromSource(tag_t plate);
    FEATURE_RECORD* ExtractManufacturingBody(Joints::Side) const;

  private:
    enum Item { tags, limits, output, symbols };
    static constexpr int port_place = 8;
    const Joint& Master() const;
    tag_t Kept(int place) const { return GetSingleDieDesItems<ItemKind::Tag>(tags, place); }
    void Keep(int place, tag_t); // what was there goes, unless somebody else uses it
    void TakeLimits(const DIEDES_generic_limits_s&);
    void SetStyle(const Joints::Style&);
    friend JointSplit;
};
} // namespace KYR::Weld
