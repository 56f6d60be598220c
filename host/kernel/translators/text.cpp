// Finds where a STEP file begins, whether it is whole, and in which letters its names are written.
#include "host/kernel/translators/text.h"
#include "host/system/files.h"
#include "host/system/utf8.h"
#include <algorithm>
#include <fstream>
#include <iconv.h>
#include <optional>
#include <set>

namespace {
constexpr std::string_view head = "ISO-10303-21";

// Behind the first word, which remarks may speak of, too.
std::size_t behind_head(std::string_view text) {
    // The dash in front tells the closing END-ISO-10303-21 from the opening word, and must be
    // looked at before the position moves on to the next character that is not blank.
    // "ISO-10303-21 ;" counts, while a remark such as "ISO-10303-21 file" is passed over.
    for (std::size_t at = 0; (at = text.find(head, at)) != text.npos;)
        if (const bool is_end = at && text[at - 1] == '-';
            (at = text.find_first_not_of(" \t\r\n", at + head.size())) != text.npos && text[at] == ';' && !is_end)
            return at + 1;
    return text.npos;
}

// ---- letters ------------------------------------------------------------------------------------------------------

std::optional<std::string> from_page(const char* page, std::string_view text) {
    const iconv_t way = iconv_open("UTF-8", page);
    if (way == reinterpret_cast<iconv_t>(-1)) return {};
    // No letter takes more than four bytes in UTF-8, so the conversion cannot fail for want of
    // room, only on bytes that the page does not have or a letter cut off at the end.
    std::string in(text), out(4 * text.size() + 4, '\0');
    char *from = in.data(), *to = out.data();
    std::size_t in_left = in.size(), out_left = out.size();
    const bool is_whole = iconv(way, &from, &in_left, &to, &out_left) != static_cast<std::size_t>(-1);
    iconv_close(way);
    out.resize(out.size() - out_left);
    return is_whole ? std::optional(std::move(out)) : std::nullopt;
}

enum class Script { none, latin, greek, cyrillic, east_asian };
Script script_of(char32_t c) {
    const auto is_in = [c](char32_t first, char32_t last) { return first <= c && c <= last; };
    // 0xD7 and 0xF7 are the multiplication and division signs, which lie among the accented
    // letters.
    if (is_in('A', 'Z') || is_in('a', 'z') || (is_in(0xC0, 0x17F) && c != 0xD7 && c != 0xF7)) return Script::latin;
    if (is_in(0x386, 0x3CE)) return Script::greek;
    if (is_in(0x401, 0x45F)) return Script::cyrillic;
    return is_in(0x3041, 0x30FF) || is_in(0x4E00, 0x9FFF) ? Script::east_asian : Script::none;
}
bool is_small(char32_t c) { return (c >= 'a' && c <= 'z') || (c >= 0x3AC && c <= 0x3CE) || (c >= 0x430 && c <= 0x45F); }
// 0x390 is a small iota in the midst of the Greek capitals.
bool is_capital(char32_t c) { return (c >= 0x386 && c <= 0x3AB && c != 0x390) || (c >= 0x401 && c <= 0x42F); }

// How many of the foreign letters stand where their language has them: beside others of their script, the Latin ones
// beside plain ones, and no capital behind a small one.
double sense_of(std::string_view text) {
    char32_t before = 0;
    int all = 0, sound = 0;
    for (std::size_t i = 0; i < text.size();) {
        const char32_t c = KYR::Utf8::next(text, i);
        if (c >= 0x80) {
            // Looks ahead with an index of its own, so that the loop still comes to the next
            // letter.
            std::size_t next = i;
            const char32_t after = i < text.size() ? KYR::Utf8::next(text, next) : 0;
            const auto fits = [&, script = script_of(c)](char32_t neighbour) {
                return script_of(neighbour) == script && (script != Script::latin || neighbour < 0x80);
            };
            ++all;
            // The bytes F6 DF of "Größe" are ö and ß in CP1252, each beside a plain letter, which
            // gives 2 of 2. In CP1251 they are a small ц and a capital Я behind it, which gives 1
            // of 2. Without the test for none, signs would fit beside other signs.
            sound +=
                script_of(c) != Script::none && (fits(before) || fits(after)) && !(is_small(before) && is_capital(c));
        }
        before = c;
    }
    return all ? static_cast<double>(sound) / all : 1;
}
std::string names_with_foreign_letters(std::string_view text) {
    std::string names;
    for (std::size_t from = 0, to; (from = text.find('\'', from)) != text.npos; from = to + 1) {
        if ((to = text.find('\'', from + 1)) == text.npos) break;
        const std::string_view name = text.substr(from + 1, to - from - 1);
        // The line break keeps the last letter of one name from counting as a neighbour of the
        // first of the next.
        if (std::ranges::any_of(name, [](char c) { return c & 0x80; })) names.append(name) += '\n';
        // A sample is enough to choose the page, and keeps the trials short for large files.
        if (names.size() > 100'000) break;
    }
    return names;
}
std::string in_utf8(std::string text) {
    if (std::ranges::none_of(text, [](char c) { return c & 0x80; })) return text;
    std::erase_if(text, [](char c) { return c == '\n' || c == '\r'; }); // a line may end within a letter
    if (KYR::Utf8::is_valid(text)) return text;
    const std::string names = names_with_foreign_letters(text);
    const char* best = "CP1252";
    double most = -1;
    // A later page must be better by more than 0.01, so on a tie the earlier one stays. Pages that
    // cannot read all the names drop out.
    for (const char* page : {"CP1252", "CP1250", "CP1251", "CP1253", "CP932", "GBK"})
        if (const auto told = from_page(page, names); told && sense_of(*told) > most + 0.01)
            most = sense_of(*told), best = page;
    // The page was tried on the names only, so the whole text may still hold bytes that it lacks.
    // LATIN1 has a letter for each byte.
    return from_page(best, text).value_or(from_page("LATIN1", text).value_or(text));
}
} // namespace

void CheckHead(const std::filesystem::path& file) {
    // Asked first, since a folder is no regular file either and would be told as missing.
    if (std::filesystem::is_directory(file)) throw UnusableFile{"is a folder"};
    if (!std::filesystem::is_regular_file(file)) throw UnusableFile{"does not exist"};
    std::ifstream in(file, std::ios::binary);
    if (!in) throw UnusableFile{"cannot be opened"};
    std::string text(1 << 20, '\0'); // some systems begin with long remarks
    in.read(text.data(), static_cast<std::streamsize>(text.size()));
    if (behind_head(text) == text.npos)
        throw UnusableFile{"is of another kind: it does not begin with \"" + std::string(head) + '"'};
}
std::string TextOfStepFile(const std::filesystem::path& file) {
    CheckHead(file);
    std::string text = ReadFile(file);
    const std::size_t end =
        text.rfind("END-ISO-10303-21"); // of a cut file, which would take the reader time and memory
    if (end == text.npos) throw UnusableFile{"is incomplete"};
    if (text.find('\0') < end) throw UnusableFile{"is damaged"}; // the reader skips what a disk has lost
    // CheckHead has found the head, so there is an end to what is replaced. Remarks in front of it
    // go before the letters are looked at, and have no say in the choice of page.
    return in_utf8(text.replace(0, behind_head(text), std::string(head) + ';'));
}
std::vector<std::string> OuterFilesIn(std::string_view text) {
    std::set<std::string> names;
    for (const std::string_view entity : {"DOCUMENT_FILE", "EXTERNAL_IDENTIFICATION_ASSIGNMENT"})
        for (std::size_t at = 0; (at = text.find(entity, at)) != text.npos; at += entity.size()) {
            // Takes the first quoted text behind the word: DOCUMENT_FILE('bolt.stp','') gives
            // bolt.stp. The set drops names that are told twice and sorts the rest.
            const std::size_t from = text.find('\'', at), to = from == text.npos ? from : text.find('\'', from + 1);
            if (to != text.npos) names.emplace(text.substr(from + 1, to - from - 1));
        }
    return {names.begin(), names.end()};
}
