// Two limits on one path.
#include "host/builder/die_limits.h"
#include "host/geometry/make_curve.h"

using namespace KYR;
using DieDes::DieLimitsBuilder;

OM_REGISTER(KYR::DieDes::DieLimitsBuilder, 0, KYR::OM::builder, "host", 0)

static double one_place(tag_t part) { return 0.0254e-3 * PART_ask_bv_scale_factors(part).to_part; }

DieLimitsBuilder* DieDes::DieLimitsBuilderFactory::Create(tag_t part) { return CreateExp(part, nullptr, nullptr); }
DieLimitsBuilder* DieDes::DieLimitsBuilderFactory::CreateExp(tag_t part, EXP_expression* start, EXP_expression* end) {
    return OM::Factory<DieLimitsBuilder>::Create(part, start, end);
}
void DieLimitsBuilder::InitCreate(tag_t part, EXP_expression* start, EXP_expression* end) {
    // Has to come first: the part set here is the one in which NewLimit makes its expressions.
    init_object(PART_ask_cm_part_of_part(part));
    set(m_start, OM::Owned<OnPathDimBuilder>(NewLimit(start, false)));
    set(m_end, OM::Owned<OnPathDimBuilder>(NewLimit(end, true)));
}
// A given distance is used as it is and is not kept by this builder; the "0" made in its place is.
OnPathDimBuilder* DieLimitsBuilder::NewLimit(EXP_expression* distance, bool from_end) {
    return distance ? OnPathDimBuilderFactory::New(distance, 0, from_end) : NewOnPathDim("0", 0, from_end);
}

void DieLimitsBuilder::SetPath(tag_t curve) {
    const bool from_end = !curve || !CurveEvaluator(curve).closed(one_place(ask_part()));
    if (from_end != m_end->IsFromEnd()) {
        // The direction is fixed when a limit is made, so a change needs a new one. Keep holds the
        // old one alive, as its point is still read below. The expression moves over unchanged: on
        // an open path of length 100 a distance of 5 puts the end at 95, on a closed one at 5.
        const OnPathDimBuilder* old = Keep(m_end.get());
        set(m_end, OM::Owned<OnPathDimBuilder>(NewLimit(old->GetExpression(), from_end)));
        m_end->SetPoint(old->AskPoint());
    }
    m_start->SetPath(curve);
    m_end->SetPath(curve);
}
void DieLimitsBuilder::TakePath(tag_t curve) {
    SetPath(curve);
    if (!curve) return;
    RM_set_sleep_state(curve, true);
    Keep(OM::find(curve));
}
void DieLimitsBuilder::ResetFromCurve(tag_t curve) {
    if (!AskPath()) return;
    const CurveEvaluator path(AskPath());
    const auto place = [&](OnPathDimBuilder& limit, const Point3& at) {
        const double t = path.closest(at).parameter;
        limit.SetPoint(0);
        // Edits the expression in place, so a borrowed one changes too. With the nearest place 30
        // along an open path of 100, the start gets 30 and an end there gets 70.
        EXP_edit_exp(*limit.GetExpression(),
                     EXP_format_value(limit.IsFromEnd() ? path.length(t, path.last()) : path.length(path.first(), t)));
    };
    const auto [start, end] = SWEEP_extract_end_pts(curve);
    // Mirrors the swap in MakeLimitedCurve: when reversed, the curve begins at the end limit.
    place(*m_start, m_reverse ? end : start);
    place(*m_end, m_reverse ? start : end);
}

tag_t DieLimitsBuilder::MakeLimitedCurve() const {
    if (!AskPath()) return 0;
    Point3 from = m_start->AskLocation()->point, to = m_end->AskLocation()->point;
    const double tolerance = one_place(ask_part());
    // Covers a closed path with both distances 0, where trimming would have no stretch to keep.
    if (distance(from, to) <= tolerance) return GEN_BVTPAD_curve_copy_asleep(AskPath());
    if (m_reverse) std::swap(from, to);
    const tag_t curve = DIE_ADD_trim_curve_to_pts(AskPath(), from, to, tolerance);
    if (curve) RM_set_sleep_state(curve, true);
    return curve;
}
// Neither the path nor m_reverse goes into the record, so its user has to take them separately.
DIEDES_generic_limits_s DieLimitsBuilder::ToRecord() const {
    return {m_start->GetExpression(), m_end->GetExpression(), m_start->AskPoint(), m_end->AskPoint()};
}
