// Lines of comma-separated values.
#pragma once
#include <cstddef>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

std::string CsvLine(std::span<const std::string> fields); // ends with a line feed
// The record at `pos`, which moves behind it; none at the end. A quote counts only at the start of a field, so that an
// inch mark is an inch mark; one that is never closed holds to the end of its line.
enum class CsvBlanks { keep, drop }; // those around a field; within quotes they always stay
std::optional<std::vector<std::string>> CsvNext(std::string_view text, std::size_t& pos, CsvBlanks = CsvBlanks::keep);
// What keeps this first record from being read in columns; empty: nothing does.
std::string CsvHint(std::span<const std::string> titles);
