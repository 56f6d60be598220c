// "QVOpen.Expression": a number of a part, and the formula that gives it.
#include "host/feature/expression.h"
#include "host/jam/describe.h"
#define JA_PREFIX HOST_EXPRESSION
CLASS(KYR::EXP_expression, "QVOpen.TaggedObject", 0, object)
PROPERTY(Formula, &B::ask_rhs, EXP_edit_exp)
PROPERTY(Value, &B::ask_value, [](B& e, double value) { EXP_edit_exp(e, EXP_format_value(value)); })
