// What a part file is around its database: packed, and sealed at the end with a sum over its bytes, since SQLite
// notices a broken page structure, but not an altered value.
#pragma once
#include <filesystem>
#include <optional>
#include <string>

namespace KYR::OM {
std::string sealed(const std::string& image); // the whole file for a database
std::string unsealed(std::string file);       // the database in it; 202 when that is no part, damaged or altered
std::string end_of(std::string_view file);    // its seal, if it has one
bool is_seal(std::string_view);
// Nothing for a file that holds nothing to lose.
std::optional<std::string> end_of_file(const std::filesystem::path&);
} // namespace KYR::OM
