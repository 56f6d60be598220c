// Reads numbers as people write them, and lists of numbers.
#include "host/system/numbers.h"
#include <array>

namespace KYR {

// "12,345.5" has one to three digits before the first comma, and three behind each.
static std::optional<std::string> without_commas(std::string_view text) {
    const std::string_view whole = text.substr(0, text.find('.'));
    std::size_t comma = whole.find(',');
    if (comma == whole.npos) return std::string(text);
    if (comma < 1 || comma > 3 || whole[0] == '0') return std::nullopt;
    std::string out(whole.substr(0, comma));
    for (; comma < whole.size(); comma += 4) {
        const std::string_view group = whole.substr(comma, 4);
        if (group.size() < 4 || group[0] != ',' || !STR_is_all_digits(group.substr(1))) return std::nullopt;
        out += group.substr(1);
    }
    return out.append(text.substr(whole.size()));
}
// "5/16" is 0.3125; anything else that has no sign of its own, a plain number.
static std::optional<double> amount(std::string_view text) {
    if (text.empty() || !(STR_is_all_digits(text.substr(0, 1)) || text[0] == '.')) return std::nullopt;
    const std::size_t slash = text.find('/');
    if (slash == text.npos) {
        const auto plain = without_commas(text);
        return plain ? PlainNumber(*plain) : std::nullopt;
    }
    const auto above = PlainNumber<unsigned>(text.substr(0, slash)),
               below = PlainNumber<unsigned>(text.substr(slash + 1));
    return above && below && *below ? std::optional(double(*above) / *below) : std::nullopt;
}
std::optional<double> WrittenNumber(std::string_view text) {
    text = STR_trim(text);
    const bool is_negative = text.starts_with('-');
    if (is_negative || text.starts_with('+')) text.remove_prefix(1);
    double whole = 0;
    if (const auto gap = text.find_first_of("- "); gap != text.npos && text.find('/') != text.npos) { // 1-1/4
        const auto count = PlainNumber<unsigned>(text.substr(0, gap));
        if (!count) return std::nullopt;
        whole = *count;
        text = STR_trim(text.substr(gap + 1));
        if (text.find('/') == text.npos) return std::nullopt;
    }
    const auto rest = amount(text);
    if (!rest) return std::nullopt;
    return is_negative ? -(whole + *rest) : whole + *rest;
}
int WrittenInteger(std::string_view text) {
    const double number = WrittenNumber(text).value_or(0);
    return std::abs(number) <= 2e9 ? static_cast<int>(number) : 0;
}
std::string_view LeadingNumber(std::string_view text) {
    while (!text.empty() && !WrittenNumber(text)) text.remove_suffix(1);
    return STR_trim(text);
}
double WithoutNoise(double value) {
    for (const double unit : {1., 25.4}) { // inches may be told of a plate that was made in millimetres
        std::array<char, 32> digits;       // as many as sizes have
        const char* const end =
            std::to_chars(digits.data(), digits.data() + digits.size(), value * unit, std::chars_format::general, 9)
                .ptr;
        const double written = PlainNumber({digits.data(), end}).value_or(value) / unit;
        if (std::abs(written - value) <= 1e-11 * std::abs(value)) return written;
    }
    return value;
}
} // namespace KYR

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
