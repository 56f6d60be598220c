// When a weld gets other faces, the curves and points that it picked on the old ones follow to the new ones.
#pragma once
#include "host/builder/sc_section.h"
#include "host/weld/generic.h"

namespace KYR::Weld::Utils {
std::optional<Point3> EvaluateCurveMidPoint(tag_t curve_or_edge); // by its parameter
std::vector<Point3> GetSectionCurveMidPoints(const SC_section*);  // in the space of its part

// The edges among the entities form one rule for each part, everything else one each.
void ConnectionFinderRebuildSection(SC_section&, tag_span entities);

// Curves of the old features become the nearest edges of the new ones, or go when those have none. Points on the old
// ones are made anew on the weld's faces or on such edges. Loops keep their direction.
void ConnectionFinderUpdateSectionFromFeatures(DIEDES_GENERIC_BODY_PARMS& weld, std::span<FEATURE_RECORD* const> now,
                                               std::span<FEATURE_RECORD* const> old, SC_section&);
} // namespace KYR::Weld::Utils
