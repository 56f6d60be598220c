// "QVOpen.Expression": a number of a part, and the formula that gives it.
#include "host/feature/expression.h"
#include "host/jam/describe.h"
namespace expression {
#define JA_PREFIX HOST_EXPRESSION
CLASS(KYR::EXP_expression, "QVOpen.TaggedObject", 0, object)
static void set_value(B& e, double value) { // a plain number that says so already stays as it was written
    if (value != e.ask_value() || e.ask_rhs().find_first_not_of("0123456789.") != std::string::npos)
        EXP_edit_exp(e, EXP_format_value(value));
}
PROPERTY(Name, &B::ask_name, EXP_rename_exp)
PROPERTY(Formula, &B::ask_rhs, EXP_edit_exp)
PROPERTY(Value, &B::ask_value, set_value)
} // namespace expression
