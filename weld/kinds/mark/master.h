// The master feature of a jointmark: what the weld locations of one command have in common. Each location is an element
// feature (element.h) that is attached to it. The master of a point mark adds the type of weld.
#pragma once
#include "host/feature/optional_answers.h"
#include "weld/kinds/mark/connections.h"
#include "weld/kinds/mark/guide.h"
#include "weld/kinds/mark/point_types.h"

namespace KYR::Weld {
enum class MarkMethod { guide_curve, mirror, points, translate, existing_points };
constexpr bool HasSourceMark(MarkMethod m) { return m == MarkMethod::mirror || m == MarkMethod::translate; }
std::string IconOfMethod(MarkMethod, const std::string& otherwise);
enum class ConnectPartType { all_unique_parts, only_one_part, ignore_filtering };
enum class MarkOrientation { surface_normal, coordinate_system };

using MarkBase = WeldFeature<DiedesGenericBCNewParms>;
class JointmarkParms : public MarkBase, public HasProxyObjects {
    OM_BEGIN(JointmarkParms, MarkBase)
    OM_MEMBER(1001, XformList, m_xforms)
    OM_PUBLIC
    static bool IsWeldJointmark(const FEATURE_RECORD* f) { return parms_of<JointmarkParms>(f); }
    void InitCreate();

    WELD_ITEM(0, 0, Integer, MarkMethod, ConstructionMethod)
    WELD_ITEM(0, 1, Integer, bool, Associativity)
    WELD_ITEM(0, 3, Integer, ConnectPartType, ConnectPart)
    WELD_ITEM(0, 4, Integer, MarkOrientation, OrientationMethod)
    WELD_ITEM(1, 0, String, std::string, SymbolName)
    WELD_ITEM(2, 0, Tag, FEATURE_RECORD*, SheetFrec)
    WELD_ITEM(3, 0, Tag, tag_t, Reference) // the mirror plane, or the Y direction of marks at points
    WELD_ITEM(4, 0, Tag, tag_t, Symbol)    // the curve that each element shows a copy of
    void ReplaceSymbol(tag_t);             // the old one goes, unless another jointmark shows it
    WELD_ITEM(6, 0, Tag, tag_t, TranslateCsys)
    DIEDES_GENERIC_exp_len* GetTranslation() const { return Item<DIEDES_GENERIC_exp_len>(7); } // along X, Y and Z
    DIEDES_GENERIC_exp_len& Translation() { return NeedItem<DIEDES_GENERIC_exp_len>(7); }
    DIEDES_GENERIC_tag* GetCachedTagElement() const { return Item<DIEDES_GENERIC_tag>(8); }
    DIEDES_GENERIC_tag& CachedFaces() { return NeedItem<DIEDES_GENERIC_tag>(8); }
    tag_list GetXforms() const { return TagsOf(m_xforms); }
    void SetXforms(tag_span now) { set(m_xforms, ReplacedXforms(m_xforms, now)); }

    SheetNewParms* AskSheet() const { return parms_of<SheetNewParms>(GetSheetFrec()); }
    void AdoptSheet(FEATURE_RECORD&); // for itself and its elements; it goes with the master
    Tolerances AskTolerances() const;
    std::vector<FEATURE_RECORD*> AskElements() const;
    std::vector<JointmarkChildGuideParms*> GetGuideChildrenParms() const;
    JointmarkChildGuideParms& AddGuide();
    void KeepGuides(std::span<JointmarkChildGuideParms* const>); // these, in this order; the others go
    tag_list GetOutputs() const;                                 // the curves of all guides

    const WeldTraits& Traits() const override;
    WeldInputs Inputs() const override;
    ConnectedParts AskConnectedParts() const override { return AskPartsAt(0); }
    ConnectedParts AskPartsAt(tag_t mark) const; // the point of one of its elements; 0: the first of each face set
    tag_list AskBodyIds() const override;        // the symbol of each element
    tag_list AskShownObjects() const override { return {}; }
    bool LinksBroken() override;
    bool IsMissingParts() override { return false; } // its elements say so
    bool IsXformPilo() override { return AskSheet() && AskSheet()->IsXformPilo(); }
    std::string ask_icon() override { return IconOfMethod(GetConstructionMethod(), Traits().icon); }
    tag_t AskOwningBody() override;
    tag_list AskProxyObjects(const Filter& = {}) const override; // those of its elements
    bool HasAnyChildInTimeStamp() override { return true; }
    std::vector<FEATURE_RECORD*> GetTimeStampSubstructure() const { return AskElements(); } // its folder in a navigator
    bool ExpandSmartContainersDuringEdit() override { return true; }
    Exps appl_ask_exps(FEATURE_RECORD&) override;
    bool IsAllowedInConnectedFaceFinder() override { return false; }
    tag_list UpdateFromConnectedFaceFinder(const FaceSets&, bool) override;

    int GetParents(FEATURE_RECORD&, int flag, OM::Set&) override;
    int GetRMChildrenFMIUniqueData(FEATURE_RECORD&, OM::Set&) override;
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override { return {}; }
    int ApplyFeature(FEATURE_RECORD&, BuildMode) override;
    int appl_post_update(FEATURE_RECORD&) override { return 0; }
    int DeleteLinks(FEATURE_RECORD&, bool unlink, OM::Set& deleting) override; // it goes with its last element
    int DeleteFeatParmsFMIUniqueData(FEATURE_RECORD&) override;
    int PostLoad(FEATURE_RECORD&) override;
    int Checker(FEATURE_RECORD& f) override { return CheckXforms(f, m_xforms); }
    void fixup_xfered_object(FEATURE_PARMS&) override;

  private:
    void CreateMirrorReference();
    void RebuildSheet(const std::vector<SC_collector*>&);
};

class PointMark : public JointmarkParms {
    OM_BEGIN(PointMark, JointmarkParms)
    OM_ATTRIBUTE(1001, std::string, CustomTypeName, m_customTypeName)
    OM_ATTRIBUTE(1002, JA_POINTMARK_BUILDER_WeldTypes, WeldType, m_weldType)
    OM_PUBLIC
    static bool IsPointMark(const FEATURE_RECORD* f) { return parms_of<PointMark>(f); }
    const WeldTraits& Traits() const override;
    std::string ask_icon() override { return IconOfMethod(GetConstructionMethod(), AskWeldIcon(m_weldType)); }
    std::string ask_name_prefix() override { return AskWeldTypeName(m_weldType, m_customTypeName); }
};
} // namespace KYR::Weld
