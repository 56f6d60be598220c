// What somebody is still editing stands in the objects already, but no update may build it.
#pragma once
#include "host/system/tag.h"
#include <functional>
#include <vector>

// Is called before each update with what waits for it. It puts back what was before the edits, and answers what brings
// them again when the update has run. No observer hears of either.
using UPDATE_set_aside_t = std::function<void()> (*)(const std::vector<tag_t>& waiting);
void UPDATE_set_aside_unfinished(UPDATE_set_aside_t);
bool UPDATE_is_setting_aside();
