// For bodies of thousands of faces, of which each weld looks for a few.
#pragma once
#include "host/kernel/entity.h"

// The faces that have these numbers as an attribute of this definition, in their order in the body.
BV_list BV_BODY_find_faces(BV_ENTITY_t body, int def, const std::vector<int>& numbers);
