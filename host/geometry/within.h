// Whether one object lies near another: far cheaper than how near.
#pragma once
#include "host/system/tag.h"

bool MIN_is_within(tag_t small, tag_t large, double metres); // bodies, faces and their occurrences
