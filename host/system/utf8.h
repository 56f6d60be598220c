// Reading and writing the characters of UTF-8 texts.
#pragma once
#include <cstddef>
#include <string>
#include <string_view>

namespace KYR::Utf8 {
inline constexpr char32_t invalid = 0xFFFFFFFF;

// The character at `pos`, which moves behind it. A byte that belongs to no character gives `invalid`.
inline char32_t next(std::string_view s, std::size_t& pos) {
    const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(s[i]); };
    const unsigned char first = byte(pos++);
    if (first < 0x80) return first;
    const int more = first >= 0xF0 && first < 0xF5   ? 3
                     : first >= 0xE0 && first < 0xF0 ? 2
                     : first >= 0xC2 && first < 0xE0 ? 1
                                                     : 0;
    if (!more || s.size() - pos < static_cast<std::size_t>(more)) return invalid;
    char32_t c = first & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
        if ((byte(pos + i) & 0xC0) != 0x80) return invalid;
        c = c << 6 | (byte(pos + i) & 0x3F);
    }
    const bool too_long = (more == 2 && c < 0x800) || (more == 3 && c < 0x10000);
    if (too_long || c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) return invalid;
    pos += more;
    return c;
}

inline void append(std::string& out, char32_t c) {
    const auto tail = [&](int shift) { out += static_cast<char>(0x80 | (c >> shift & 0x3F)); };
    if (c < 0x80)
        out += static_cast<char>(c);
    else if (c < 0x800)
        out += static_cast<char>(0xC0 | c >> 6), tail(0);
    else if (c < 0x10000)
        out += static_cast<char>(0xE0 | c >> 12), tail(6), tail(0);
    else
        out += static_cast<char>(0xF0 | c >> 18), tail(12), tail(6), tail(0);
}

inline bool is_valid(std::string_view s) {
    for (std::size_t i = 0; i < s.size();)
        if (next(s, i) == invalid) return false;
    return true;
}
} // namespace KYR::Utf8
