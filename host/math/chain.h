// Curves put in order, end to end.
#pragma once
#include "host/math/math.h"
#include <vector>

struct ChainLink {
    int index; // place of the curve in the list given
    bool reversed;
    bool operator==(const ChainLink&) const = default;
};
using ChainOrder = std::vector<ChainLink>;

// Chains run as the list does: the first one listed comes before the second. A closed chain starts with the first.
std::vector<ChainOrder> order_chains(std::span<const std::array<Point3, 2>> ends, double tol);
// The chain as it runs when its first curve in the list is passed in the sense given.
void turn_to(ChainOrder&, bool reversed, bool closed);
