// Walks the features of a part one by one, for callers in C.
#pragma once
#include "host/system/tag.h"

tag_t ES_cycle_frecs(tag_t part, tag_t before); // in feature order; 0 stands before the first and behind the last
