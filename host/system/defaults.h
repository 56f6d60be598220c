// Customer defaults: the settings that a site gives its users, as lines "Key = value" in text files.
#pragma once
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

bool PMAN_is_known_default(std::string_view key);
bool PMAN_is_set_by_site(std::string_view key); // it differs from what the program ships
// A missing value raises 204; a string without value is empty.
int PMAN_ask_int(std::string_view key);
double PMAN_ask_real(std::string_view key);
bool PMAN_ask_logical(std::string_view key);
std::string PMAN_ask_string(std::string_view key);
std::vector<std::string> PMAN_ask_string_list(std::string_view key); // one line "Key += entry" for each
std::string cdUIgetDefaultByPlatform(std::string_view key);          // environment variables expanded; empty: none

// Later files win over earlier ones. Answers the keys that no table had so far, which are often mistyped.
std::vector<std::string> PMAN_load_file(const std::filesystem::path&);
std::vector<std::string> PMAN_load(std::string_view lines, const std::string& source);
std::string PMAN_ask_lines_of_site(); // all that differs from what the program ships, to be loaded again
void PMAN_set(std::string_view key, std::string_view value);
