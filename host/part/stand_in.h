// An assembly may have a body of its own in place of a component's. Only features know; they say so here.
#pragma once
#include "host/part/occurrence.h"

inline bool (*OCC_has_stand_in)(const KYR::PartOccurrence& component, tag_t body) = nullptr;
