// How users are told of types.
#pragma once
#include "host/jam/types.h"

namespace KYR::JAM {
std::string type_text(const Type&); // "whole number", "[QVOpen.Face]", "function(QVOpen.Weld.JointExitBuilder)"
} // namespace KYR::JAM
