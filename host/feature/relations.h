// Inside of host/feature: what rests on what.
#pragma once
#include "host/feature/bref.h"

namespace KYR {
// What an object refers to, itself or through what it owns.
std::vector<tag_t> references_of(const OM::Object&);
// What a feature's parameters refer to, without what the feature makes.
std::vector<tag_t> inputs_of(FEATURE_RECORD&);

// What lies behind references: collectors, sections and smart objects are followed to their ends.
struct Ground {
    OM::Set features; // for `user`: of those that change a body, the earlier ones
    OM::Set direct;   // those of them that matter for more than the faces of a body
    std::vector<BREF*> bodies;
    std::vector<BODY_PIECE*> pieces;
    std::vector<tag_t> ways;        // transforms from other parts
    std::vector<tag_t> occurrences; // seen where the assembly shows them, without a transform
    bool complete = true;           // false: some of it is deleted or not loaded
};
Ground ground_of(std::span<const tag_t> references, const FEATURE_RECORD* user);

FEATURE_RECORD* maker_of_output(tag_t); // null: no feature has it as an output
// Features and smart objects that rest on an object which is none of them.
std::vector<tag_t> users_of(const OM::Object&);

int part_rank(tag_t part); // parts that others take geometry from come first
} // namespace KYR
