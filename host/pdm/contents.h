// What a workset, a subset or a design part holds. In an ordinary assembly the answers are those that it gives itself.
#pragma once
#include "host/feature/record.h"
#include "host/pdm/design_feature.h"

// The design features in the part and below it; a subset also has those of other subsets that weld its panels.
std::vector<KYR::Part::PdmDesignFeature*> PDM_ask_design_features(tag_t part);

// The features of the part and of its subsets, and those in parts of their own, for which the design features stand.
std::vector<KYR::FEATURE_RECORD*> PDM_ask_features(tag_t part);
// False: it is linked to a panel of another subset, and its own is opened alone.
bool PDM_is_shown_whole(tag_t weld_or_its_object);
// The components below the part, at any depth.
std::vector<tag_t> PDM_ask_components(tag_t part);
// Several subsets may show one panel, or one weld, in the same place: of these uses the first one stays.
void PDM_drop_repeated_uses(std::vector<tag_t>& occurrences);
