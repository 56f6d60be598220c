// A place on a path, given by its distance from one end or by a point.
#pragma once
#include "host/builder/sc_section.h"
#include "host/feature/expression.h"

namespace KYR {
class OnPathDimBuilder : public Observable, public IGenericObserver {
    OM_BEGIN(OnPathDimBuilder, Observable)
    OM_JOURNAL_CLASS("QVOpen.GeometricUtilities.OnPathDimensionBuilder")
    OM_MEMBER(1, OM::Ref<EXP_expression>, m_expression)
    OM_MEMBER(2, OM::Ref<OM::Object>, m_path)
    OM_MEMBER(3, OM::Ref<OM::Object>, m_point)
    OM_MEMBER(4, bool, m_fromEnd)
    OM_MEMBER(5, bool, m_percent)
    OM_PUBLIC
    void InitCreate(EXP_expression&, tag_t path, bool from_end, bool percent);

    EXP_expression* GetExpression() const { return m_expression; }
    tag_t AskPath() const { return OM_ask_object_tag(m_path); } // 0: none yet, only the value exists
    void SetPath(tag_t curve_edge_or_section);
    tag_t AskPoint() const { return OM_ask_object_tag(m_point); }
    void SetPoint(tag_t point); // rules the expression until somebody sets that; 0: none
    bool IsFromEnd() const { return m_fromEnd; }

    double AskValue() const; // distance from its end of the path, in units of the part
    struct Location {
        Point3 point;
        Vector3 tangent; // the way the distance is measured: against the path when that is from its end
    };
    std::optional<Location> AskLocation() const; // nothing without a path; held to the path
    bool IsValid() const;                        // there is a path, and the place lies on it
    void Update();                               // with a point: writes its distance into the expression

    void Notify(OM::TaggedObject* expression) override;

  private:
    std::optional<CurveEvaluator> course() const;
    double value_on(const CurveEvaluator& path) const;
};

namespace OnPathDimBuilderFactory {
OnPathDimBuilder* New(EXP_expression*, tag_t path = 0, bool from_end = false);       // a length
OnPathDimBuilder* Parameter(EXP_expression*, tag_t path = 0, bool from_end = false); // percent of the whole length
OnPathDimBuilder* ByUnit(EXP_expression*, tag_t path = 0, bool from_end = false);    // percent if it has no unit
} // namespace OnPathDimBuilderFactory
} // namespace KYR
using KYR::OnPathDimBuilder;
