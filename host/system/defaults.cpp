// The table of customer defaults: what the program ships, and the files of the site over it.
#include "host/system/defaults.h"
#include "host/system/error.h"
#include "host/system/files.h"
#include "host/system/library.h"
#include "host/system/numbers.h"
#include <map>

// Keeps one table from keys to lists of entries, filled from the shipped text at the first
// question and changed by later loads and by PMAN_set. Both the shipped text and that of the site
// pass through read_table. Questions for numbers and logicals go through value_of, which raises an
// error when there is no value, while those for strings answer empty. What the site has changed is
// found by comparing with a second, untouched table of the shipped text.
extern const char* const PMAN_shipped_defaults; // made by the build from host/system/defaults/

namespace {
using Entries = std::vector<std::string>;
using Table = std::map<std::string, Entries, std::less<>>;

Table read_table(std::string_view text, const std::string& source) {
    Table table;
    for (int number = 1; !text.empty(); ++number) {
        const auto end = std::min(text.find('\n'), text.size());
        const std::string_view line = STR_trim(text.substr(0, end));
        // The last line may lack its line feed; then `end` is the size already, and one more would
        // be out of range.
        text.remove_prefix(std::min(end + 1, text.size()));
        if (line.empty() || line.front() == '#') continue;
        const auto equals = line.find('=');
        // In "Pin += x" the equals sign is at 5 and the plus at 4. `adds` counts as 1, so the key
        // is cut from the first 4 characters and trimmed to "Pin".
        const bool adds = equals != line.npos && equals > 0 && line[equals - 1] == '+';
        const auto key = STR_trim(line.substr(0, equals == line.npos ? 0 : equals - adds));
        if (key.empty())
            ERROR_raise(Fault::file_unusable, source + ":" + std::to_string(number) + ": \"" + std::string(line) +
                                                  "\" is no line \"Key = value\"");
        const auto value = STR_trim(line.substr(equals + 1));
        // With "Pin* = Surface*" an earlier "Surface.Size" is stored again as "Pin.Size",
        // replacing a list that was there. Only lines above in the same text take part. The
        // matches are copied first, since the loop inserts into the table that they come from.
        // Without a match the line is kept as an ordinary key that ends with an asterisk.
        if (key.ends_with('*') && value.ends_with('*')) { // "Pin* = Surface*": what stands above for one, for the other
            const std::string from(value.substr(0, value.size() - 1)), to(key.substr(0, key.size() - 1));
            const Table above(table.lower_bound(from), table.lower_bound(from + '\x7f'));
            for (const auto& [each, entries] : above) table[to + each.substr(from.size())] = entries;
            if (!above.empty()) continue;
        }
        // "A = 1", "A = 2", "A += 3" leave the list 2, 3. "A =" leaves an empty list, yet the key
        // exists and counts as known.
        Entries& entries = table[std::string(key)];
        if (!adds) entries.clear();
        if (!value.empty()) entries.emplace_back(value);
    }
    return table;
}

// Never deleted, so that code which runs while the program ends can still ask.
Table& defaults() {
    static Table& t = *new Table(read_table(PMAN_shipped_defaults, "shipped defaults"));
    return t;
}

// Of several entries the first one counts. The reference points into the table and holds only
// until the entries of this key change.
const std::string& value_of(std::string_view key) {
    const auto i = defaults().find(key);
    if (i == defaults().end() || i->second.empty())
        ERROR_raise(Fault::default_without_value, "The customer default " + std::string(key) + " has no value");
    return i->second.front();
}
[[noreturn]] void raise_wrong_kind(std::string_view key, const std::string& value, const char* kind) {
    ERROR_raise(Fault::default_without_value,
                "The customer default " + std::string(key) + " is \"" + value + "\", which is no " + kind);
}
template <class T> T number(std::string_view key, const char* kind) {
    const std::string& text = value_of(key);
    const auto value = KYR::PlainNumber<T>(text);
    if (!value) raise_wrong_kind(key, text, kind);
    return *value;
}
} // namespace

bool PMAN_is_known_default(std::string_view key) { return defaults().contains(key); }
// Whole lists are compared, with their order. A key that the shipped text lacks counts as set by
// the site; a site line that repeats the shipped value does not.
bool PMAN_is_set_by_site(std::string_view key) {
    static const Table& shipped = *new Table(read_table(PMAN_shipped_defaults, "shipped defaults"));
    const Table::const_iterator i = defaults().find(key), own = shipped.find(key);
    return i != defaults().end() && (own == shipped.end() || own->second != i->second);
}
int PMAN_ask_int(std::string_view key) { return number<int>(key, "integer"); }
double PMAN_ask_real(std::string_view key) { return number<double>(key, "number"); }
// A value outside these six words raises an error, so that a mistyped one is not taken for no.
bool PMAN_ask_logical(std::string_view key) {
    const std::string& value = value_of(key);
    for (const char* yes : {"true", "yes", "1"})
        if (STR_compare_i(value, yes) == 0) return true;
    for (const char* no : {"false", "no", "0"})
        if (STR_compare_i(value, no) == 0) return false;
    raise_wrong_kind(key, value, "yes or no");
}
std::string PMAN_ask_string(std::string_view key) {
    const Entries entries = PMAN_ask_string_list(key);
    return entries.empty() ? std::string{} : entries.front();
}
std::vector<std::string> PMAN_ask_string_list(std::string_view key) {
    const auto i = defaults().find(key);
    return i == defaults().end() ? Entries{} : i->second;
}
std::string cdUIgetDefaultByPlatform(std::string_view key) { return ENV_expand_name(PMAN_ask_string(key)); }

std::vector<std::string> PMAN_load_file(const std::filesystem::path& path) {
    return PMAN_load(ReadTextFile(path.string()), path.string());
}
// The first entry is written with "=", which clears what was there, and the others with "+=", so
// that a, b comes back as a, b. The first is told by its address, since a later entry may have the
// same text. An empty list becomes "Key =".
std::string PMAN_ask_lines_of_site() {
    std::string lines;
    for (const auto& [key, entries] : defaults()) {
        if (!PMAN_is_set_by_site(key)) continue;
        if (entries.empty()) lines += key + " =\n";
        for (const std::string& entry : entries) lines += key + (&entry == &entries[0] ? " = " : " += ") + entry + '\n';
    }
    return lines;
}
// The text is read completely before the table changes, so a bad line raises an error and leaves
// everything as it was. Each key replaces its whole list: "+=" adds to lines of the same text, not
// to entries loaded before.
std::vector<std::string> PMAN_load(std::string_view lines, const std::string& source) {
    std::vector<std::string> unknown;
    for (auto& [key, entries] : read_table(lines, source)) {
        // Must come before the assignment below, which creates the key and so makes it known.
        if (!PMAN_is_known_default(key)) unknown.push_back(key);
        defaults()[key] = std::move(entries);
    }
    return unknown;
}
// An empty value keeps the key but takes its entries: value_of then raises an error, and the
// string questions answer empty.
void PMAN_set(std::string_view key, std::string_view value) {
    Entries& entries = defaults()[std::string(key)];
    entries.clear();
    if (!value.empty()) entries.emplace_back(value);
}
