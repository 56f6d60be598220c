// Names that count on become one range.
#include "host/system/ranges.h"
#include <cstddef>
#include <fmt/format.h>
#include <string_view>

static bool counts_on(std::string_view name, std::string_view next) { // SPW9, SPW10 or Clinch_009, Clinch_010
    const std::size_t word = name.find_last_not_of("0123456789") + 1, digits = name.size() - word;
    if (digits < 1 || digits > 9 || next.substr(0, word) != name.substr(0, word)) return false;
    return next.substr(word) == fmt::format("{:0{}}", std::stoi(std::string(name.substr(word))) + 1, digits);
}

std::string STR_join_ranges(std::span<const std::string> names) {
    std::string out;
    for (std::size_t i = 0, last; i < names.size(); i = last + 1) {
        for (last = i; last + 1 < names.size() && counts_on(names[last], names[last + 1]);) ++last;
        if (last == i + 1) last = i; // two are named one by one
        out += (out.empty() ? "" : " ") + names[i] + (last > i ? "-" + names[last] : "");
    }
    return out;
}
