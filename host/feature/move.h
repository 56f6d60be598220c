// Moving features as a whole.
#pragma once
#include "host/feature/record.h"

// By a rigid matrix in the units of the part, and builds them again. A feature that only follows its parents, as a
// fillet does its plates, can be moved together with them and not alone. Raises, and then nothing has changed.
void FREC_move_features(tag_t part, std::span<FEATURE_RECORD* const>, const Matrix4&);
