// Templates: text files whose lines pair a title or value with what a site calls it, "Weld_Type;Type".
#pragma once
#include "weld/tools/exchange/values.h"

namespace KYR::Weld::Exchange {
// Each of its characters separates. With a blank one a line is a title as a whole.
class Separator {
  public:
    explicit Separator(std::string characters);
    std::string Title(std::string_view line) const;
    std::string Key(std::string_view line) const; // lines with the same one name the same title; empty: it names none
    std::optional<std::string> Replacement(std::string_view line) const;
    std::string ColumnTitle(const std::string& line) const { return Replacement(line).value_or(line); }

  private:
    std::string Piece(std::string_view line, int index) const;
    std::string m_characters;
};

std::optional<Texts> ReadTemplateLines(const std::string& path); // nothing: it cannot be read
} // namespace KYR::Weld::Exchange
