// Whether two bodies touch. For the sources of this folder only.
#pragma once
#include "host/geometry/facets.h"

bool are_touching(const PlacedBody&, const PlacedBody&,
                  double gap); // no farther apart than the gap; or one in the other
