// Which plate of a new release is which one of the last.
#pragma once
#include "host/kernel/entity.h"
#include <string>
#include <vector>

namespace KYR {
struct NamedPlate {
    BV_ENTITY_t body;
    std::string name;
};

using Successors = std::vector<std::pair<std::size_t, std::size_t>>; // places of an old plate and of its new one

// Plates keep their names. The others are known by their place or by their shape; one that shares neither with any old
// plate is a new one. The only plate of a part has always a successor.
Successors successors(const std::vector<NamedPlate>& old, const std::vector<NamedPlate>& now);
} // namespace KYR
