// Reads lists of numbers.
#include "host/system/numbers.h"

std::vector<double> DFM_convert_to_doubles(std::string_view text) {
    std::vector<double> numbers;
    for (std::size_t at = 0; (at = text.find_first_not_of(" \t\r,;+", at)) != text.npos;) {
        double value = 0;
        const auto [end, error] = std::from_chars(text.data() + at, text.data() + text.size(), value);
        if (error != std::errc{} || !std::isfinite(value)) break;
        numbers.push_back(value);
        at = static_cast<std::size_t>(end - text.data());
    }
    return numbers;
}
