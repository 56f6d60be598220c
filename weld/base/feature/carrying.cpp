// Copies of formulas in another part.
#include "weld/base/feature/carrying.h"
#include "host/part/context.h"
#include "host/part/part.h"

namespace KYR::Weld {
Carrying::Carrying(tag_t from)
    : m_scale(PART_millimetres_per_unit(from) / PART_millimetres_per_unit(CONTEXT_ask_work_part())),
      m_isAtHome(from == CONTEXT_ask_work_part()) {}

EXP_expression* Carrying::CopyOf(EXP_expression* e) {
    if (!e) return nullptr;
    EXP_expression*& copy = m_copies[e];
    const double value = e->ask_value() * (e->ask_unit() == Unit::length ? m_scale : 1);
    if (!copy) copy = EXP_create_sys_exp_with_units_all_errors(EXP_format_value(value), e->ask_unit());
    return copy;
}
} // namespace KYR::Weld
