// One guide of a jointmark under edit: how its curve comes about on the reference sheet, and how marks are spaced on
// it.
#pragma once
#include "host/builder/jax_builder.h"
#include "host/geometry/join.h"
#include "weld/kinds/mark/guide.h"

namespace KYR::WeldJA {
class JointmarkBuilder;
struct Location;

struct RowSettings { // what a mark remembers of its guide, for a row that is laid anew without the master
    Weld::GuideLocation location{};
    double offset = 0;
    bool extend = false, respace = true;
    Join::Spacing spacing{};
};

class JointmarkGuideBuilder : public JAX_BUILDER {
    OM_BEGIN(JointmarkGuideBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.JointmarkGuideBuilder")
    OM_ATTRIBUTE(0, Weld::GuideLocation, LocationOption, m_locationOption)
    OM_ATTRIBUTE(1, OM::Owned<EXP_expression>, OffsetDistance, m_offsetDistance)
    OM_ATTRIBUTE(2, bool, ExtendOffset, m_extendOffset)
    OM_ATTRIBUTE(3, OM::Owned<SC_section>, Section1, m_section1) // these two: the edges beside a centre line
    OM_ATTRIBUTE(4, OM::Owned<SC_section>, Section2, m_section2)
    OM_ATTRIBUTE(5, OM::Owned<SC_section>, Section3, m_section3) // the edges that are offset
    OM_ATTRIBUTE(6, OM::Owned<SC_section>, Section4, m_section4) // existing curves
    OM_MEMBER(7, bool, m_reverseDirection)
    OM_ATTRIBUTE(8, Join::SpacingMethod, SpacingMethod, m_spacingMethod)
    OM_ATTRIBUTE(9, OM::Owned<OnPathDimBuilder>, StartDistance, m_startDistance)
    OM_ATTRIBUTE(10, OM::Owned<OnPathDimBuilder>, EndDistance, m_endDistance)
    OM_ATTRIBUTE(11, Join::SpaceOption, SpacingOption, m_spacingOption)
    OM_ATTRIBUTE(12, OM::Owned<EXP_expression>, Spacing, m_spacing)
    OM_ATTRIBUTE(13, int, NumberOfPoints, m_numberOfPoints)
    OM_ATTRIBUTE(14, OM::Ref<Weld::JointmarkChildGuideParms>, DataBaseItem, m_dataBaseItem) // null: a new guide
    OM_MEMBER(15, OM::Tag, m_parentBuilder)
    OM_MEMBER(16, OM::Ref<SC_section>, m_guideCurve)
    OM_MEMBER(17, std::vector<OM::Owned<OM::Object>>, m_preview) // the section and the curves that it made for that
    OM_ATTRIBUTE(18, bool, RespacePoints, m_respacePoints, true)
    OM_MEMBER(19, int, m_temporaryPointsLabel)
    OM_PUBLIC
    void InitCreate(const JointmarkBuilder&);
    void FromParms(Weld::JointmarkChildGuideParms&);
    void ToParms(Weld::JointmarkChildGuideParms&) const;
    void TakeSettings(const RowSettings&);
    RowSettings Settings() const;
    std::vector<SC_section*> SectionsInUse() const;
    int validate_nothrow() override;
    int CheckSections(bool allow_missing) const;

    // ---- the curve
    int CreateGuideCurves();
    // Along the middle of a body of the sheet, from the end that is nearer to the place. It keeps as far from the ends
    // as from the sides. Raises 3630297 for one that is neither a strip nor a ring.
    void RunAlong(tag_t body, const Point3& start);
    SC_section* GetGuideCurve() const { return m_guideCurve; }
    void SetGuideCurve(SC_section*); // its own one goes
    tag_list GetGuideCurves() const;
    std::optional<CurveEvaluator> Course() const;
    bool GetReverseDirection() const { return m_reverseDirection; }
    void SetReverseDirection(bool);
    // Picks the edges of the sheet that these marks remember, and runs as they look. False: they are not there.
    bool FindSectionsAgain(std::span<FEATURE_RECORD* const> marks);
    struct Arrow {
        Point3 point;
        Vector3 direction;
    };
    Arrow GetOffsetDirection() const; // from the middle of the first edge into the sheet

    // ---- marks on it
    std::vector<FEATURE_RECORD*> OldMarks() const; // its own, or those to be reused
    std::vector<Location> GetWeldPointsForGuide();
    Matrix3 AxesAt(const Point3&) const;
    struct Preview {
        int number = 0;
        double spacing = 0; // straight from the first to the second
    };
    Preview AskNumberPointsAndSpacing(); // shows the inner ones
    int RediscoverGuideEnds();           // the distances that the marks to be reused have kept free

    void cascade_destroy() override;

  private:
    JointmarkBuilder& Parent() const;
    template <class Use> static void EachSetting(const Use&);
    void TakeCurves(tag_span); // become its guide
    std::vector<Point3> Places(const CurveEvaluator&) const;
    OnPathDimBuilder* NewEnd(const Weld::JointmarkChildGuideParms::PathData&, bool from_end);
    void DestroyTemporaryPointslabel();
};
} // namespace KYR::WeldJA
