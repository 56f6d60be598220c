// The guides of a jointmark: each is a curve on the reference sheet, made from picked edges or curves, along which some
// of its elements lie.
#pragma once
#include "weld/base/sheet/weld_sheet.h"

namespace KYR::Weld {
enum class GuideLocation { centre_line, offset_from_edge, existing_curve };

struct GuideShape {
    GuideLocation location;
    std::vector<SC_section*> sections; // two for a centre line
    double offset;
    bool extend, reverse;
};
// New curves of the work part on the nearest body of the sheet, one behind the other; none when nothing falls on it.
tag_list NewGuideCurves(const GuideShape&, const SheetNewParms&, double tolerance);
inline double FractionAt(const CurveEvaluator& guide, const CurveHit& place) {
    return guide.length(guide.first(), place.parameter) / guide.length();
}

class JointmarkParentGuideParms : public DIEDES_GEN_PARENT_MOD_PARMS {
    OM_BEGIN(JointmarkParentGuideParms, DIEDES_GEN_PARENT_MOD_PARMS)
    OM_PUBLIC
};

class JointmarkChildGuideParms : public DIEDES_GEN_CHILD_MOD_PARMS {
    OM_BEGIN(JointmarkChildGuideParms, DIEDES_GEN_CHILD_MOD_PARMS)
    OM_MEMBER(4001, std::vector<OM::Ref<FEATURE_RECORD>>, m_elementFrecs)
    OM_PUBLIC
    void InitCreate();
    WELD_ITEM(0, 0, Tag, SC_section*, Section1) // these two: the edges beside a centre line
    WELD_ITEM(0, 1, Tag, SC_section*, Section2)
    WELD_ITEM(0, 2, Tag, SC_section*, Section3) // the edges that are offset
    WELD_ITEM(0, 3, Tag, SC_section*, Section4) // existing curves
    WELD_ITEM(1, 0, Integer, GuideLocation, GuideCreationOption)
    WELD_ITEM(1, 1, Integer, bool, ReverseDirection)
    WELD_ITEM(1, 2, Integer, bool, OffsetExtend)
    WELD_ITEM(1, 3, Integer, int, SpacingMethod) // Join::SpacingMethod
    WELD_ITEM(1, 4, Integer, int, SpacingOption) // Join::SpaceOption
    WELD_ITEM(1, 5, Integer, int, SpacingNumber)
    WELD_ITEM(1, 6, Integer, bool, KeepSpacing)
    WELD_ITEM(1, 7, Integer, bool, RunsFromEndToEnd) // its edges were all that the sheet has on either side
    WELD_ITEM(2, 0, ExpressionLen, EXP_expression*, OffsetInFace)
    WELD_ITEM(2, 1, ExpressionLen, EXP_expression*, SpacingDistance)
    bool GetRespacePoints() const { return !GetKeepSpacing(); }
    void SetRespacePoints(bool on) { SetKeepSpacing(!on); }

    struct PathData { // where the marks start or end
        EXP_expression* exp;
        tag_t reference;
    };
    PathData GetStartPathData() const { return PathDataAt(0); } // 690000 for both a length and a number without unit
    PathData GetEndPathData() const { return PathDataAt(1); }
    void SetPathData(const PathData& start, const PathData& end);
    void SetSections(GuideLocation, std::span<SC_section* const>); // those that it uses; the old ones go
    void Discard();                                                // with its curves and inputs

    std::vector<FEATURE_RECORD*> GetElementFrecs() const;
    bool AddElementFrec(FEATURE_RECORD*); // false: null, or listed already
    void CleanUpFrec(const FEATURE_RECORD*);

    tag_list GetOutputCurves() const; // one behind the other, all running the same way
    // Lays the curves anew; they keep their tags. Without a section, or without a path on the sheet, they stay.
    bool CreateGuideCurves(const SheetNewParms&, const Tolerances&); // false: it finds no place on the sheet

    void ask_exps(const std::string& prefix, const std::string& suffix, ExpressionList&) override;

  private:
    PathData PathDataAt(int end) const;
    std::vector<SC_section*> SectionsInUse() const;
    void FollowSides(const SheetNewParms&, const Tolerances&, std::span<SC_section* const>);
};
} // namespace KYR::Weld
