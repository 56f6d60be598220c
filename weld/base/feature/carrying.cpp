// Copies of formulas in another part.
#include "weld/base/feature/carrying.h"
#include "weld/base/terms/measured.h"
#include "weld/base/terms/work_place.h"

namespace KYR::Weld {
// Each formula is copied once and looked up in a map afterwards, so fields that share one go on
// sharing its copy. Lengths are converted from one part to the other through the units of the
// kernel.
Carrying::Carrying(tag_t from)
    : m_to(scale_of(PartAtWork())), m_scale(scale_of(from).to_kernel * m_to.to_part), m_isAtHome(from == PartAtWork()) {
}

EXP_expression* Carrying::CopyOf(const EXP_expression* e, bool is_length) {
    if (!e) return nullptr;
    EXP_expression*& copy = m_copies[e];
    if (copy) return copy;
    // A measurement, or a formula from another part, is replaced by the value that it gives now.
    const bool keeps_formula = m_isAtHome && !Utils::IsMeasureExpression(e);
    const double value = e->ask_value() * (is_length ? m_scale : 1);
    return copy = EXP_create_sys_exp_with_units_all_errors(keeps_formula ? e->ask_rhs() : EXP_format_value(value),
                                                           e->ask_unit());
}
} // namespace KYR::Weld
