// What a part file is around its database: packed, and sealed at the end with a sum over its bytes, since SQLite
// notices a broken page structure, but not an altered value.
#pragma once
#include <string>
#include <string_view>

namespace KYR::OM {
// The whole file for a database. With the name of a note, it counts only when that isn't there.
std::string sealed(const std::string& image, const std::string& note = {});
std::string unsealed(std::string file);    // the database in it; 202 when that is no part, damaged or altered
std::string end_of(std::string_view file); // its seal, if it has one
bool is_seal(std::string_view);
inline constexpr std::size_t longest_end = 5000; // so much of a file tells its seal and note
std::string_view note_in(std::string_view end);
} // namespace KYR::OM
