// Expressions under names of the user's. Part 0: the work part.
#pragma once
#include "host/feature/expression.h"
#include <functional>

// Raises 641000 also for a name that is taken, or that no formula could use.
EXP_expression* EXP_create_named_exp(const std::string& name, const std::string& rhs, KYR::Unit, tag_t part = 0);
EXP_expression* EXP_find_exp(const std::string& name, tag_t part = 0); // null: the part has none of this name
void EXP_rename_exp(EXP_expression&, const std::string& name);         // also in the formulas that use it
// The formula with other names for the expressions in it.
std::string EXP_formula_with_names(const EXP_expression&, const std::function<std::string(const EXP_expression&)>&);
