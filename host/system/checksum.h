// A quick sum over bytes that tells whether they were altered. Any change within one word shows.
#pragma once
#include <cstdint>
#include <cstring>

inline constexpr std::uint64_t checksum_start = 1469598103934665603u;

inline std::uint64_t mix_checksum(std::uint64_t h, const void* data, std::size_t n) {
    const auto* b = static_cast<const unsigned char*>(data);
    for (; n >= 8; n -= 8, b += 8) {
        std::uint64_t word;
        std::memcpy(&word, b, 8);
        h = (h ^ word) * 0x9E3779B97F4A7C15u;
        h ^= h >> 32;
    }
    for (; n > 0; --n, ++b) h = (h ^ *b) * 1099511628211u;
    return h;
}
