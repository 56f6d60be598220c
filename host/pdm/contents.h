// The design features that a workset, a subset or a design part holds.
#pragma once
#include "host/pdm/design_feature.h"

// Those in the part and below it; a subset also has those of other subsets that weld its panels.
std::vector<KYR::Part::PdmDesignFeature*> PDM_ask_design_features(tag_t part);
