// Comparing and checking UTF-8 texts, and the marks in menu texts.
#include "host/system/text.h"
#include "host/system/utf8.h"
#include <algorithm>
#include <clocale>
#include <cwctype>

using namespace KYR;

// One table of letters on every machine, whatever locale the user has.
static locale_t letters() {
    static const locale_t l = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return l;
}
static char32_t lower(char32_t c) {
    if (c < 0x80) return c >= 'A' && c <= 'Z' ? c + 32 : c;
    return c == Utf8::invalid || !letters() ? c : static_cast<char32_t>(towlower_l(static_cast<wint_t>(c), letters()));
}

int STR_compare_i(std::string_view a, std::string_view b) {
    std::size_t i = 0, j = 0;
    while (i < a.size() && j < b.size()) {
        const char32_t x = lower(Utf8::next(a, i)), y = lower(Utf8::next(b, j));
        if (x != y) return x < y ? -1 : 1;
    }
    return static_cast<int>(i < a.size()) - static_cast<int>(j < b.size());
}
int STR_collate(std::string_view a, std::string_view b) {
    const int order = STR_compare_i(a, b);
    return order ? order : a.compare(b);
}

std::string STR_make_uc(std::string text) {
    std::string out;
    for (std::size_t i = 0; i < text.size();) {
        const std::size_t begin = i;
        const char32_t c = Utf8::next(text, i);
        if (c < 0x80)
            out += static_cast<char>(c >= 'a' && c <= 'z' ? c - 32 : c);
        else if (c == Utf8::invalid || !letters())
            out.append(text, begin, i - begin);
        else
            Utf8::append(out, static_cast<char32_t>(towupper_l(static_cast<wint_t>(c), letters())));
    }
    return out;
}

static bool is_digit(char c) { return c >= '0' && c <= '9'; }
bool STR_is_all_digits(std::string_view s) { return !s.empty() && std::all_of(s.begin(), s.end(), is_digit); }

std::string_view STR_trim(std::string_view s) {
    constexpr const char* blanks = " \t\r\n\v\f";
    const auto first = s.find_first_not_of(blanks);
    return first == s.npos ? std::string_view{} : s.substr(first, s.find_last_not_of(blanks) - first + 1);
}
std::vector<std::string> STR_split(std::string_view s, char separator) {
    std::vector<std::string> out;
    if (s.empty()) return out;
    for (std::size_t end; (end = s.find(separator)) != s.npos; s.remove_prefix(end + 1))
        out.emplace_back(s.substr(0, end));
    out.emplace_back(s);
    return out;
}
std::string STR_visible(std::string_view text, std::string_view kept) {
    std::string out;
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t start = at;
        const char32_t c = KYR::Utf8::next(text, at);
        if (c < ' ' && kept.find(static_cast<char>(c)) == kept.npos)
            KYR::Utf8::append(out, 0x2400 + c);
        else if (c == KYR::Utf8::invalid || (c >= 0x7F && c < 0xA0))
            KYR::Utf8::append(out, c == 0x7F ? 0x2421 : 0xFFFD);
        else
            out += text.substr(start, at - start);
    }
    return out;
}
bool STR_exceeds_limits(std::string_view s, std::size_t bytes, std::size_t characters) {
    if (s.size() > bytes) return true;
    std::size_t count = 0;
    for (std::size_t i = 0; i < s.size(); ++count) Utf8::next(s, i);
    return count > characters;
}

std::string nat110(std::string_view english) {
    const bool marked =
        english.size() >= 4 && english.starts_with("##") && is_digit(english[2]) && is_digit(english[3]);
    return std::string(english.substr(marked ? 4 : 0));
}
std::string System::L10N::Localize(std::string_view, std::string_view default_text, std::string_view) {
    return nat110(default_text);
}
