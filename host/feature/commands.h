// What users do with whole features: move them, put them in another order, take them into another part. Each function
// raises, and then nothing has changed.
#pragma once
#include "host/feature/record.h"

// By a rigid matrix in the units of the part, and builds them again. A feature that only follows its parents, as a
// fillet does its plates, can be moved together with them and not alone.
void FREC_move_features(tag_t part, std::span<FEATURE_RECORD* const>, const Matrix4&);

enum class FREC_place { before, after };
// In the order given, directly before or behind the target. New features go on arriving where they did. 670156 when a
// feature would come before one that it rests on.
void FREC_reorder(std::span<FEATURE_RECORD* const> moved, FEATURE_RECORD& target, FREC_place);

// Into a part with the same units; they keep their coordinates. Answered are the new features in their order, built and
// behind the current one.
// With what they make and with the points, formulas and other inputs that belong to no other feature.
std::vector<FEATURE_RECORD*> FREC_copy_features(std::span<FEATURE_RECORD* const>, tag_t part);
std::vector<FEATURE_RECORD*> FREC_cut_features(std::span<FEATURE_RECORD* const>, tag_t part); // the originals go

// Also those that cannot be copied alone, and their symbols. The other part stays as it is, and nothing refers to it
// afterwards. Its components do not come along: what lay on them is retained until it is given new ones.
std::vector<FEATURE_RECORD*> FREC_import_features(tag_t from, tag_t part);

std::vector<FEATURE_RECORD*> FREC_ask_faulty_features(tag_t part); // by their own check
