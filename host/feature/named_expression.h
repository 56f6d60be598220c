// Expressions under names of the user's. Part 0: the work part.
#pragma once
#include "host/feature/expression.h"

// Raises 641000 also for a name that is taken, or that no formula could use.
EXP_expression* EXP_create_named_exp(const std::string& name, const std::string& rhs, KYR::Unit, tag_t part = 0);
EXP_expression* EXP_find_exp(const std::string& name, tag_t part = 0); // null: the part has none of this name
