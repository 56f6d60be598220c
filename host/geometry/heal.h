// Flaws that cutting and sewing leave in a body.
#pragma once
#include "host/kernel/entity.h"

namespace KYR::Join {
void HealGeometryOfBody(BV_ENTITY_t body); // takes away the edges that lie in a face without dividing it
}
