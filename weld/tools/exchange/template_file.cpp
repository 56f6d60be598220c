// Reads templates and takes their lines apart.
#include "weld/tools/exchange/template_file.h"
#include "host/system/error.h"
#include "host/system/files.h"

namespace KYR::Weld::Exchange {
// Cuts template lines into pieces at any of the separator's characters, and reads such lines from
// a file without the blank ones. Title, Key and Replacement rest on Piece, which trims what it
// cuts out. If the characters given are blank, m_characters is empty: Title then keeps the line
// untouched, and Replacement finds no second piece.
Separator::Separator(std::string characters) : m_characters(IsBlank(characters) ? "" : std::move(characters)) {}

std::string Separator::Piece(std::string_view line, int index) const {
    // Leading separators are skipped first, so a run of them counts as one: piece 1 of "X_Pos;;
    // Length" is "Length". Past the end the piece is empty.
    for (;; --index) {
        line.remove_prefix(std::min(line.find_first_not_of(m_characters), line.size()));
        const std::size_t end = std::min(line.find_first_of(m_characters), line.size());
        if (index == 0) return std::string(STR_trim(line.substr(0, end))); // "X_Pos; Length"
        line.remove_prefix(end);
    }
}
std::string Separator::Title(std::string_view line) const {
    return m_characters.empty() ? std::string(line) : Piece(line, 0);
}
std::string Separator::Key(std::string_view line) const { return STR_make_uc(Title(line)); }
std::optional<std::string> Separator::Replacement(std::string_view line) const {
    std::string second = Piece(line, 1);
    if (second.empty() || Piece(line, 0).empty()) return {};
    return second;
}

std::optional<Texts> ReadTemplateLines(const std::string& path) {
    Texts lines;
    try {
        lines = STR_split(ReadTextFile(path), '\n');
    } catch (const Error::Exception&) { return {}; }
    for (std::string& line : lines)
        if (line.ends_with('\r')) line.pop_back();
    std::erase_if(lines, IsBlank);
    return lines;
}
} // namespace KYR::Weld::Exchange
