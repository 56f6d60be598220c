// The lengths of welds, as fillet.js and the table of information.js tell them.
#pragma once
#include <algorithm>
#include <regex>
#include <string>
#include <vector>

inline std::vector<double> lengths_in(const std::string& told) { // from the shortest on
    std::vector<double> lengths;
    const std::regex weld("SPW\\d+ .* ([0-9.]+) mm(  | long)");
    for (std::sregex_iterator i(told.begin(), told.end(), weld), end; i != end; ++i)
        lengths.push_back(std::stod((*i)[1]));
    std::ranges::sort(lengths);
    return lengths;
}
