// For features that share a costly result: within one round of the update, what they all rest on is built before them.
#pragma once
#include <cstdint>

std::uint64_t UPDATE_ask_round(); // another number in each round; 0 outside of an update
