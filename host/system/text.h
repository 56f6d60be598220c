// Texts: UTF-8 everywhere. Comparing, checking, and translating for the user.
#pragma once
#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace KYR {
using UString = std::string;
}

int STR_compare_i(std::string_view, std::string_view); // without regard to case
int STR_collate(std::string_view, std::string_view); // without regard to case, then by bytes; the same on every machine
struct STR_collating_less {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const { return STR_collate(a, b) < 0; }
};
std::string STR_make_uc(std::string);
bool STR_is_all_digits(std::string_view);                             // false for an empty text
std::string_view STR_trim(std::string_view);                          // without the blanks at both ends
std::vector<std::string> STR_split(std::string_view, char separator); // with empty pieces; none for an empty text
// Control characters as signs that a terminal only shows: names and texts come with parts. `kept` stay as they are.
std::string STR_visible(std::string_view, std::string_view kept = {});
bool STR_exceeds_limits(std::string_view, std::size_t bytes, std::size_t characters);

// Menu texts carry a mark "##nn" that tells translators apart what English writes alike; the user never sees it.
std::string nat110(std::string_view english);

namespace KYR::System::L10N {
std::string Localize(std::string_view key, std::string_view default_text, std::string_view menu_context);
} // namespace KYR::System::L10N
