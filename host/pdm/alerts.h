// The data management shows on each design feature whether its weld has something to say.
#pragma once
#include "host/system/tag.h"

namespace KYR::Automotive::Utils {
void NotifyDesignFeatureAlertUpdated(tag_t feature); // its diagnostics may be others; without design feature: nothing
}
