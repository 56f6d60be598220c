// Numbers in texts, read alike in every locale: with a full stop. What is infinite is no number.
#pragma once
#include "host/system/text.h"
#include <charconv>
#include <cmath>
#include <optional>

namespace KYR {
template <class T = double> std::optional<T> PlainNumber(std::string_view text) { // when the text is nothing else
    T number{};
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    const bool is_number = error == std::errc{} && stop == end && std::isfinite(static_cast<double>(number));
    return is_number ? std::optional(number) : std::nullopt;
}

// As people write numbers: with blanks round them, perhaps a plus, commas between thousands, and fractions such as
// 5/16, 1-1/4 and 1 1/4. Nothing else may stand there; "1,25" and "0,125" are none.
std::optional<double> WrittenNumber(std::string_view);
int WrittenInteger(std::string_view);             // 0: it is none
std::string_view LeadingNumber(std::string_view); // "1.5" of "1.5 kJ/mm"; empty: it begins with none

// What is computed in metres comes back as 24.999999999999996 mm: that is 25. Other values stay as they are.
double WithoutNoise(double);
} // namespace KYR

// Between them stand blanks, commas or semicolons. The list ends before the first thing that is no finite number.
std::vector<double> DFM_convert_to_doubles(std::string_view);
