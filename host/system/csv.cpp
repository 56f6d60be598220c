// Lines of comma-separated values.
#include "host/system/csv.h"
#include "host/system/text.h"

std::string CsvLine(std::span<const std::string> fields) {
    std::string line;
    for (const std::string& f : fields) {
        if (&f != fields.data()) line += ',';
        const bool quoted = f.find_first_of(",\"\r\n") != f.npos || f.starts_with(' ') || f.ends_with(' ');
        if (!quoted) {
            line += f;
            continue;
        }
        line += '"';
        for (const char c : f) line.append(c == '"' ? 2 : 1, c);
        line += '"';
    }
    return line + '\n';
}

// The text of a quoted field that begins at `pos`, which moves behind its closing quote; none when that is missing.
static std::optional<std::string> quoted(std::string_view text, std::size_t& pos) {
    std::string field;
    for (std::size_t i = pos; i < text.size(); ++i) {
        if (text[i] != '"')
            field += text[i];
        else if (i + 1 < text.size() && text[i + 1] == '"')
            field += text[i++];
        else {
            // A quote in a later line that does not end a field belongs to that line.
            const std::size_t next = text.find_first_not_of(" \t\r", i + 1);
            if (field.find('\n') != field.npos && next != text.npos && text[next] != ',' && text[next] != '\n') break;
            pos = i + 1;
            return field;
        }
    }
    return std::nullopt;
}

std::optional<std::vector<std::string>> CsvNext(std::string_view text, std::size_t& pos, CsvBlanks blanks) {
    if (pos >= text.size()) return std::nullopt;
    std::vector<std::string> record;
    for (;;) {
        std::string field;
        std::size_t begin = std::min(text.find_first_not_of(' ', pos), text.size());
        bool to_line_end = false;
        if (begin < text.size() && text[begin] == '"') {
            pos = ++begin;
            if (auto f = quoted(text, pos))
                field = std::move(*f);
            else
                to_line_end = true;
        }
        const std::size_t end = std::min(text.find_first_of(to_line_end ? "\n" : ",\n", pos), text.size());
        const bool last = end == text.size() || text[end] == '\n';
        std::string_view bare = text.substr(pos, end - pos);
        if (last && bare.ends_with('\r')) bare.remove_suffix(1);
        field += blanks == CsvBlanks::drop ? STR_trim(bare) : bare;
        record.push_back(std::move(field));
        pos = end + 1;
        if (last) return record;
    }
}

// Spreadsheets of many languages separate columns by semicolons, since their numbers have commas.
std::string CsvHint(std::span<const std::string> titles) {
    const bool in_one = titles.size() == 1 && titles[0].find_first_of(";\t") != std::string::npos;
    return in_one ? "Columns must be separated by commas, and numbers have a decimal point" : "";
}
