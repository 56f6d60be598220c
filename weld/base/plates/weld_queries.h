// What kind a weld is, where it sits and how it is turned, whatever its class. In the units and space of its own part.
#pragma once
#include "weld/base/feature/discrete.h"

namespace KYR::Weld {
// Tags: a feature, or what it made. A weld point is not "allowed": the finder knows it, but not through these hooks.
bool IsFeatureAllowedInConnectedFaceFinder(const FEATURE_RECORD*);
bool IsFeatureAllowedInConnectedFaceFinder(tag_t);
int GetFeatureType(tag_t);       // a resistance spot when the feature doesn't say
Point3 GetCenterLocation(tag_t); // the origin for what is no weld

// Nothing: a weld point without a coordinate system, or no weld.
std::optional<DIEDES_GENERIC_BODY_PARMS::Direction> GetWeldDirection(const FEATURE_RECORD*);
std::optional<WeldMatrix> GetWeldMatrix(const FEATURE_RECORD*);
} // namespace KYR::Weld
