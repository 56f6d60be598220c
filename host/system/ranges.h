// Long lists of names in few words: "SPW1-SPW48 SPW50".
#pragma once
#include <span>
#include <string>

std::string STR_join_ranges(std::span<const std::string> names); // in the order given, blanks between them
