// A value of the user's that a formula gives, such as a leg length of "2*thickness".
#pragma once
#include "host/feature/expression.h"

namespace KYR::Weld {
struct Formula {
    EXP_expression* exp = nullptr; // null while no feature holds the value
    std::string text = "0.0000";
    double value = 0; // in units of the part; what the geometry uses
};
} // namespace KYR::Weld
