// Inside of host/kernel/translators: the text of a STEP file, as the library can read it.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

struct UnusableFile {
    std::string cause; // goes on from "File F "
};
// A file of another kind is refused before anything reads it whole.
void CheckHead(const std::filesystem::path&);
// From its first word on, and in UTF-8, whatever its system wrote before that, and names in.
std::string TextOfStepFile(const std::filesystem::path&);
// Names that it gives to outer files, which hold the members of an assembly; they may be of other documents, too.
std::vector<std::string> OuterFilesIn(std::string_view text);
