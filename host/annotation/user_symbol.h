// Symbol files: parts whose curves, drawn about the origin, show a symbol, and whose attribute "CustomSymbol" names it.
// Each is opened when it is first asked for, and stays open.
#pragma once
#include "host/system/tag.h"
#include <filesystem>
#include <string>

// A symbol from a file as one new curve of the part, which lies as it was drawn. Raises when the file cannot be read,
// is no symbol, or its curves do not hang together.
tag_t CopyUserSymbol(tag_t part, const std::filesystem::path&);
std::string AskCustomSymbolName(const std::filesystem::path&); // empty: the file is no symbol
