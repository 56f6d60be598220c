// The paths and outlines of a weld that has got other plates.
#pragma once
#include "weld/base/reconnect/finder_update.h"

namespace KYR::Weld {
// What the section picked on the old links, or in a component that is gone, becomes the nearest of the new ones.
void FollowFaces(DIEDES_GENERIC_BODY_PARMS& weld, const FinderChange&, SC_section&);
} // namespace KYR::Weld
