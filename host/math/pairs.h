// Who goes with whom, so that all together cost least.
#pragma once
#include <functional>
#include <vector>

// For each of `count` rows the column that it gets, each column once. The time grows with the cube of the count.
std::vector<std::size_t> cheapest_pairs(std::size_t count,
                                        const std::function<double(std::size_t row, std::size_t column)>& cost);
