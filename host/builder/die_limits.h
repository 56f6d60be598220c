// The stretch of a path between two limits, each given by a distance or a point.
#pragma once
#include "host/builder/jax_builder.h"

namespace KYR::DieDes {
// The start is measured from the start of the path and the end from its end; on a closed path both from its start.
class DieLimitsBuilder : public JAX_BASE_BUILDER {
    OM_BEGIN(DieLimitsBuilder, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Die.DieLimitsBuilder")
    OM_MEMBER(1, OM::Owned<OnPathDimBuilder>, m_start)
    OM_MEMBER(2, OM::Owned<OnPathDimBuilder>, m_end)
    OM_ATTRIBUTE(3, bool, Reverse, m_reverse) // the stretch runs from the end limit to the start limit
    // For the owner, when it hands a change on to other limits: they are measured along a path of their own, and
    // they count as changed wherever they lie.
    OM_ATTRIBUTE(4, bool, OwnPath, m_ownPath)
    OM_ATTRIBUTE(5, bool, ForceChange, m_forceChange)
    OM_ATTRIBUTE(6, std::vector<OM::Ref<OM::Object>>, ExcludedObjects, m_excluded) // no limit may be picked on them
    OM_PUBLIC
    void InitCreate(tag_t part, EXP_expression* start, EXP_expression* end);

    OnPathDimBuilder* GetStart() const { return m_start; } // with its expression, its point and its location
    OnPathDimBuilder* GetEnd() const { return m_end; }     // a new path may bring a new one

    tag_t AskPath() const { return m_start->AskPath(); } // 0: none
    void SetPath(tag_t curve);
    void TakePath(tag_t curve); // the same for a curve that was made for this: it sleeps, and goes with the builder
    void ResetFromCurve(tag_t curve); // the limits lie where its ends are nearest to the path, without points

    // A new, sleeping curve between the limits: the whole path when they are in one place. 0 without a path.
    tag_t MakeLimitedCurve() const;
    DIEDES_generic_limits_s ToRecord() const; // the expressions are its own: a feature that stores them keeps them

  private:
    OnPathDimBuilder* NewLimit(EXP_expression*, bool from_end);
};

namespace DieLimitsBuilderFactory {
DieLimitsBuilder* Create(tag_t part); // both distances 0
// Works on these very expressions, so the builder that edits their feature has to borrow them. Null: a new one of 0.
DieLimitsBuilder* CreateExp(tag_t part, EXP_expression* start, EXP_expression* end);
} // namespace DieLimitsBuilderFactory
} // namespace KYR::DieDes
