// Which plate of a new release is which one of the last.
#pragma once
#include "host/kernel/measure.h"
#include "host/math/math.h"
#include <array>
#include <string>
#include <vector>

namespace KYR {
struct Plate {
    std::string name;
    BV_mass mass;  // stays what it is while the plate only moves
    Vector3 sizes; // of its box, the smallest first
    Box3 box;
    Vector3 lean; // how the corners spread between the axes
};
Plate plate(BV_ENTITY_t body, const std::string& name);

using Successors = std::vector<std::pair<std::size_t, std::size_t>>; // places of an old plate and of its new one

// Plates keep their names. The others are known by their place or by their shape; one that shares neither with any old
// plate is a new one. The only plate of a part has always a successor.
Successors successors(const std::vector<Plate>& old, const std::vector<Plate>& now);
} // namespace KYR
