// Formulas that name a measurement.
#include "weld/base/terms/measured.h"
#include "host/feature/measurement.h"

namespace KYR::Weld {
// Turns a formula that names a measurement into a plain number: the name is looked up in the part
// of its expression, valued there, and the formatted value replaces it.
bool Utils::IsMeasureExpression(const EXP_expression* e) { return e && EXP_kf_is_measure_exp(*e); }

void DropMeasurement(Formula& f) {
    const tag_t part = f.exp ? f.exp->ask_part() : 0;
    const std::string text = f.exp ? f.exp->ask_rhs() : f.text;
    // Other formulas stay untouched.
    if (!MEASURE_get_so_of_name(text, part)) return;
    f.value = EXP_ask_value_of_exp_str(text, part);
    f.text = EXP_format_value(f.value);
    if (f.exp) EXP_edit_exp(*f.exp, f.text);
}
} // namespace KYR::Weld
