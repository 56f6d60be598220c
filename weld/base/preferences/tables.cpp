// Reads the tables, and the numbers in them alike in every locale.
#include "weld/base/preferences/tables.h"
#include "host/system/csv.h"
#include "host/system/files.h"
#include "host/system/numbers.h"
#include "host/ui/messages.h"
#include "weld/base/preferences/faults.h"
#include <csv.h>
#include <filesystem>
#include <fmt/format.h>

// What is measured is a half for all that its last digits say: the same weld in another place has other ones.
double WELD_ADV_round_up(double value, int decimals) {
    // The small surplus lifts values that lie just under a half: 2.345 to two decimals becomes
    // 2350.000001, then 235, then 2.35.
    constexpr double half = 5 + 1e-6;
    const double scale = std::pow(10.0, decimals);
    // Halves go away from zero, so -2.345 gives -2.35. Tiny negative values count as zero and
    // round like positive ones.
    return std::trunc((10 * scale * value + (value >= -1e-10 ? half : -half)) / 10) / scale + 0.0; // never -0
}

WELD_ADV_CSV_TABLE_s WELD_ADV__read_csv_table(const std::string& path) {
    // No path means no table and is no error, unlike a path whose file does not exist.
    if (path.empty()) return {};
    if (!CFI_ask_file_exist(path)) ERROR_raise(Fault::no_advisor_table);
    const std::string text = ReadTextFile(path);

    // Fields go to the last row, so one must be open before parsing starts; the end of a row opens
    // the next.
    WELD_ADV_CSV_TABLE_s rows(1);
    // The parser takes plain C functions, so the lambdas capture nothing and reach the rows
    // through the pointer.
    const auto add_field = [](void* field, std::size_t size, void* to) {
        static_cast<WELD_ADV_CSV_TABLE_s*>(to)->back().emplace_back(size ? static_cast<const char*>(field) : "", size);
    };
    const auto end_row = [](int, void* to) { static_cast<WELD_ADV_CSV_TABLE_s*>(to)->emplace_back(); };
    csv_parser parser;
    csv_init(&parser, 0);
    // Frees the parser's buffer on the way out, also when an error is raised below.
    const std::unique_ptr<csv_parser, void (*)(csv_parser*)> release(&parser, csv_free);
    const bool whole = csv_parse(&parser, text.data(), text.size(), add_field, end_row, &rows) == text.size();
    constexpr int within_field = 2; // the library would take the rest of the file as that field, and say nothing
    // This has to be asked before csv_fini, which ends the open field and resets the state. Line
    // breaks within quotes end no row, so the number of rows names the one where the quote began.
    if (!whole || (parser.quoted && parser.pstate == within_field))
        ERROR_raise(Fault::file_unusable, path + ": a quote in row " + std::to_string(rows.size()) + " is not closed");
    // Delivers the last row of a file that does not end with a line break.
    csv_fini(&parser, add_field, end_row, &rows);
    // Removes the row opened after the last line break. Later code can thus rely on a first field
    // in each row.
    std::erase_if(rows, [](const auto& row) { return row.empty(); });
    return rows;
}

namespace KYR::Weld::Advisor {
// Columns count from 0. The remaining tables are searched by their headings, in upper or lower
// case, so their columns may move.
static std::vector<std::size_t> columns_of_numbers(AdvisorTable which, const std::vector<std::string>& header) {
    if (which == AdvisorTable::spacing) return {0, 1, 2};
    if (which == AdvisorTable::schedules) return {2, 3, 5};
    if (which == AdvisorTable::resistance_welds) return {1, 2, 4, 5};
    std::vector<std::size_t> columns;
    for (std::size_t c = 0; c < header.size(); ++c)
        if (STR_make_uc(header[c]).ends_with("NOMINAL THICKNESS")) columns.push_back(c);
    return columns;
}
// A row that gives no number where it should fits no weld.
static void tell_bad_numbers(AdvisorTable which, const std::string& path, const WELD_ADV_CSV_TABLE_s& table) {
    // Row 0 is the header, and messages count it as row 1. Short rows are passed over, and an
    // empty field is no fault, as it reads as 0.
    for (std::size_t r = 1; r < table.size(); ++r)
        for (const std::size_t c : columns_of_numbers(which, table[0]))
            if (c < table[r].size() && !NumberIn(table[r][c]))
                mtStatusAreaImmediate(fmt::format("{}: \"{}\" in row {} is no number, so that row does not count", path,
                                                  table[r][c], r + 1));
}

// A table is read at its first use and kept. A missing file is kept as an empty table, so its
// message comes once; if the reading raises an error, nothing is kept and the next use tries
// again.
const WELD_ADV_CSV_TABLE_s& Tables::operator[](AdvisorTable which) {
    if (const auto known = m_read.find(which); known != m_read.end()) return known->second;
    const std::string& path = AskAdvisorTable(which);
    const bool missing = !path.empty() && !CFI_ask_file_exist(path);
    if (missing)
        mtStatusAreaImmediate(ERROR_decode(Fault::no_advisor_table) + ' ' + path + ", looked for in " +
                              std::filesystem::absolute(path).parent_path().string());
    const WELD_ADV_CSV_TABLE_s& table =
        m_read.emplace(which, missing ? WELD_ADV_CSV_TABLE_s{} : WELD_ADV__read_csv_table(path)).first->second;
    if (const std::string hint = table.empty() ? "" : CsvHint(table[0]); !hint.empty())
        mtStatusAreaImmediate(path + ": " + hint);
    if (!table.empty()) tell_bad_numbers(which, path, table);
    return table;
}

void Tables::TellMaterials(const std::string& lacking) {
    constexpr std::size_t most = 12;
    const WELD_ADV_CSV_TABLE_s& table = (*this)[AdvisorTable::material_symbols];
    // Each lacking material is told once. Without any row below the header there is nothing to
    // list, and the name is not noted either.
    if (table.size() < 2 || !m_unknown.insert(lacking).second) return;
    std::string names;
    for (std::size_t i = 1; i < std::min(table.size(), most + 1); ++i) names += (i > 1 ? ", " : "") + table[i][0];
    // With 19 materials below the header, 12 are named and "and 7 more" follows.
    if (table.size() > most + 1) names += " and " + std::to_string(table.size() - most - 1) + " more";
    const std::string no = lacking.empty() ? "" : "no \"" + lacking + "\", only ";
    mtStatusAreaImmediate("The table of materials has " + no + names);
}

// Empty means 0, while text that is no number gives no value; the two must stay apart for
// IsInRange.
std::optional<double> NumberIn(const std::string& field) { return STR_trim(field).empty() ? 0 : WrittenNumber(field); }
bool IsInRange(double value, const std::string& least, const std::string& most) {
    // An empty lower bound starts the range at 0, and a bound that is no number lets nothing fit.
    // Both ends belong to the range, widened by epsilon.
    const auto from = NumberIn(least), to = NumberIn(most);
    return from && to && *from - epsilon <= value && value <= *to + epsilon;
}
} // namespace KYR::Weld::Advisor
