// Who goes with whom, so that all together cost least.
#pragma once
#include <functional>
#include <vector>

// For each of `count` rows the column that it gets, each column once. The time grows with the cube of the count.
std::vector<std::size_t> cheapest_pairs(std::size_t count,
                                        const std::function<double(std::size_t row, std::size_t column)>& cost);

// Which of several that are alike is which one after a change. Those that stand where they stood are the same ones. But
// where most of a row have gone elsewhere, as it was moved or stretched, a few came by chance to where another one
// stood: all keep their sequence then. For each before its place now, or -1: who of the others went, and who came,
// distances alone can't tell.
std::vector<int> pair_alike(std::size_t before, std::size_t now,
                            const std::function<bool(std::size_t before, std::size_t now)>& stands,
                            const std::function<double(std::size_t before, std::size_t now)>& distance);
