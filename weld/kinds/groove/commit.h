// What both builders of groove welds do with their record: the plates come into the weld's part, the features are made
// or changed, grouped in a set, and written on.
#pragma once
#include "weld/base/commit/design_creation.h"
#include "weld/kinds/groove/links.h"

namespace KYR::Weld::Groove {
using Features = std::vector<FEATURE_RECORD*>;

// Faces of other parts are linked, and the set gets a new collector for the copies, its edges and its help point on
// them. `creation` tells where the work part lies when the command has left its own.
void BringIntoWorkPart(GWELD_data_set_s&, Utils::LinkMethod, const CpdCreation* creation = nullptr);

// Makes the feature, or changes that of the record.
FEATURE_RECORD* UpdateFeature(GWELD_appl_data_s, tag_t design_feature = 0);
void PlaceAndDescribe(const Features& welds); // layers, colour, attributes, and identifiers for those without one
} // namespace KYR::Weld::Groove
