// Booleans between bodies that fit badly, or share most of their faces. The kernel may miss there how they cross, and
// not tell: so it is tried with other tolerances, until the outcome is right.
#pragma once
#include "host/kernel/modify.h"
#include <functional>

namespace KYR::Weld {
// Where the kernel misses how free-form bodies cross, it does not with one of them a hair aside. The tool is consumed.
bool Combine(BV_ENTITY_t body, BV_span tool, BV_FUNCTION, const std::function<bool()>& is_right);
double ShareWithin(BV_ENTITY_t body, BV_ENTITY_t other); // of its volume
} // namespace KYR::Weld
