// Moves features to another place in the order of their part.
#pragma once
#include "host/feature/record.h"

enum class FREC_place { before, after };
// In the order given, directly before or behind the target. New features go on arriving where they did. Raises 670156,
// and changes nothing, when a feature would come before one that it rests on.
void FREC_reorder(std::span<FEATURE_RECORD* const> moved, FEATURE_RECORD& target, FREC_place);
