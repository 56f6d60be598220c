// Features on their way into another part: pasted one by one, or all of a part at once. They keep their coordinates.
//
// Both parts must have the same units. Each function gives the new features in their order, built and behind the
// current feature; it raises, and then both parts are as they were.
#pragma once
#include "host/feature/record.h"

// With what they make and with the points, formulas and other inputs that belong to no other feature.
std::vector<FEATURE_RECORD*> FREC_copy_features(std::span<FEATURE_RECORD* const>, tag_t part);
std::vector<FEATURE_RECORD*> FREC_cut_features(std::span<FEATURE_RECORD* const>, tag_t part); // the originals go

// Also those that cannot be copied alone, and their symbols. The other part stays as it is, and nothing refers to it
// afterwards. Its components do not come along: what lay on them is retained until it is given new ones.
std::vector<FEATURE_RECORD*> FREC_import_features(tag_t from, tag_t part);

std::vector<FEATURE_RECORD*> FREC_ask_faulty_features(tag_t part); // by their own check
