// Who goes with whom, so that all together cost least.
#pragma once
#include "host/math/math.h"
#include <functional>
#include <span>
#include <vector>

// For each of `count` rows the column that it gets, each column once. The time grows with the cube of the count.
std::vector<std::size_t> cheapest_pairs(std::size_t count,
                                        const std::function<double(std::size_t row, std::size_t column)>& cost);

// Which of several that are alike is which one after a change. If more than half of them stand where they stood, or
// have gone the same way, these are known by that; who of the others went, and who came, distances alone can't tell:
// -1. Else a few came by chance to where another one stood, as in a row that was stretched: as many as there were keep
// their sequence.
std::vector<int> pair_alike(std::span<const KYR::Math::Point3> before, std::span<const KYR::Math::Point3> now,
                            double same_place);
