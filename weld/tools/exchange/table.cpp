// Fills the table of an export column by column, and writes it as CSV or into the listing.
#include "weld/tools/exchange/table.h"
#include "host/system/csv.h"
#include "host/ui/listing.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/terms/titles.h"

namespace KYR::Weld::Exchange {
namespace {
using ByKey = std::map<std::string, Attr::Value>;
// Builds a table with a row for each weld and columns for the requested entries, then writes it
// out. Attributes and entries meet by the key that the separator makes of their titles; of two
// attributes with one key the first is kept. A column function adds a value to every row for each
// title it adds, since mapping, listing and XML find values by the place of the title.
// GroupColumns rearranges titles for display but keeps those places.
ByKey by_key(const Attributes& attributes, const Separator& separator) {
    ByKey values;
    for (const Attr::Attr& a : attributes) values.emplace(separator.Key(a.desc.title), a.value);
    return values;
}

// "Joint" is in "Welding Joint", but neither in "Fillet T-Joint" nor in "Jointmark".
bool holds_words(const std::string& text, const std::string& words) {
    // The blanks around both texts let a word match at the very start or end too.
    return (' ' + text + ' ').find(' ' + words + ' ') != text.npos;
}

// Only types have other names at a site. The line for the very type counts before those that only hold it.
Attr::Value mapped(const TableRequest& r, const std::string& key, const Attr::Value& value) {
    constexpr std::array types{"MEASUREMENT TYPE", "WELD TYPE", "WELD_TYPE", "DATUM TYPE"};
    // Columns other than the types return here with their value unchanged.
    if (!std::ranges::count(types, key)) return value;
    const std::string text = Weld_ExportInternal_FormatAttributeValue(value).text;
    const Texts& lines = r.value_mappings;
    const auto title = [&r](const std::string& line) { return r.separator.Title(line); };
    auto line = std::ranges::find(lines, text, title);
    if (line == lines.end())
        line = std::ranges::find_if(lines, [&](const std::string& l) { return holds_words(title(l), text); });
    // One half of a mapping line, its title, is compared with the value; the other, its column
    // title, replaces it. Without a fitting line, or for an empty text, the value stays.
    return text.empty() || line == lines.end() ? value : r.separator.ColumnTitle(*line);
}

void add_weld_column(Table& table, const TableRequest& r, const std::vector<ByKey>& welds, const std::string& entry) {
    const std::string key = r.separator.Key(entry);
    table.titles.push_back(r.separator.ColumnTitle(entry));
    // A weld without the attribute still gets a cell, or its later values would slip under the
    // wrong titles. WELD_is_charx_attribute decides by the kind of weld between `unused` and an
    // empty text.
    for (std::size_t i = 0; i < welds.size(); ++i)
        if (const auto own = welds[i].find(key); own != welds[i].end())
            table.rows[i].push_back(mapped(r, key, own->second));
        else
            table.rows[i].emplace_back(std::string(WELD_is_charx_attribute(KindOf(r.objects[i]), key) ? unused : ""));
}

// Only a weld whose identifier is among the collected attributes tells its parts.
ConnectedParts parts_of(tag_t object, const ByKey& weld, const TableRequest& r) {
    // With design features as the source the identifier stands under another title, but it is
    // still compared with the one on the object.
    const auto id =
        weld.find(r.separator.Key(r.source == Source::design_feature ? "Zrk0DesignFeature:object_name" : Title::id));
    return id != weld.end() && id->second == Attr::Value(AskText(object, Title::id)) ? AskConnectedPartsOfAnyUse(object)
                                                                                     : ConnectedParts{};
}
void add_part_columns(Table& table, const TableRequest& r, const std::vector<ByKey>& welds, const std::string& entry) {
    constexpr std::size_t most_parts = 4;
    const std::string key = r.separator.Key(entry);
    // All four titles are written, however few parts the welds have.
    for (std::size_t n = 1; n <= most_parts; ++n)
        table.titles.push_back(fmt::sprintf("Connected Part %d:%s", n, r.separator.ColumnTitle(entry)));
    for (std::size_t i = 0; i < welds.size(); ++i) {
        ConnectedParts parts = parts_of(r.objects[i], welds[i], r);
        // Fills up or cuts to four: two parts leave two places empty, and of six the last two are
        // dropped.
        parts.resize(most_parts);
        for (const tag_list& bodies : parts) {
            // The first body stands for its whole part. A place without a body asks for tag 0, and
            // a key that is not found gives an empty text.
            const ByKey part =
                by_key(AttributesOf(bodies.empty() || !bodies[0] ? 0 : OwnPartOf(bodies[0])), r.separator);
            table.rows[i].push_back(part.contains(key) ? part.at(key) : Attr::Value(std::string()));
        }
    }
}
} // namespace

Table MakeTable(const TableRequest& r) {
    // This table has no rows either, which ComputeJointRecords takes as joints without values.
    if (r.entries.empty()) return {};
    const Collected collected = CollectWeldAttributes(r.objects, r.source);
    std::set<std::string> known;
    for (const std::string& title : collected.titles) known.insert(r.separator.Key(title));
    // Otherwise an entry with an empty key would count as an attribute of the welds.
    known.erase("");
    std::vector<ByKey> welds;
    for (const Attributes& weld : collected.welds) welds.push_back(by_key(weld, r.separator));

    // The rows must exist before the first column, which adds to them by index. That index also
    // picks from `r.objects`, so the collected welds must come in the order of the objects.
    Table table{{}, std::vector<Row>(welds.size())};
    // An entry that no weld knows gives columns of the connected parts if they are wanted, and
    // otherwise no column at all.
    for (const std::string& entry : r.entries)
        if (known.contains(r.separator.Key(entry)))
            add_weld_column(table, r, welds, entry);
        else if (r.connected_parts)
            add_part_columns(table, r, welds, entry);
    return table;
}

// ---- writing ------------------------------------------------------------------------------------------------------

std::string CsvText(const Table& table) {
    // Without titles the text is empty, not a bare line end.
    if (table.titles.empty()) return {};
    std::string text = CsvLine(table.titles);
    for (const Row& row : table.rows) {
        Texts fields;
        for (const Attr::Value& value : row) fields.push_back(Weld_ExportInternal_FormatAttributeValue(value).text);
        if (const std::string line = CsvLine(fields); line != "\n") text += line; // an empty line is no row
    }
    return text;
}

std::vector<ColumnGroup> GroupColumns(const Texts& titles) {
    std::vector<ColumnGroup> groups(1); // those without a group come first, so that they stand under no heading
    for (std::size_t i = 0; i < titles.size(); ++i) {
        // "Gap1::Depth" gives group "Gap1" and column "Depth"; "Length" goes to the nameless
        // group. Only the first "::" cuts, so "A::B::C" keeps "B::C" as its column.
        const std::size_t cut = titles[i].find("::");
        const bool has_group = cut != std::string::npos;
        const std::string name = has_group ? titles[i].substr(0, cut) : "";
        // Looking among all groups brings together columns that stand apart in the titles. New
        // groups follow in the order in which they first occur.
        auto group = std::ranges::find(groups, name, &ColumnGroup::name);
        if (group == groups.end()) group = groups.insert(group, {name, {}});
        // The index into the titles goes along, because the values of a row are not regrouped.
        group->columns.emplace_back(titles[i].substr(has_group ? cut + 2 : 0), i);
    }
    return groups;
}

void ListAttributeGroups(const Texts& titles, const Row& row) {
    const std::vector<ColumnGroup> groups = GroupColumns(titles);
    // One width for all groups, so that the values line up under every heading; 39 is the least.
    int width = 39;
    for (const ColumnGroup& group : groups)
        for (const auto& column : group.columns) width = std::max(width, Columns(column.first));
    for (const ColumnGroup& group : groups) {
        if (!group.name.empty()) listUIprintf("\n <%s>\n", group.name);
        for (const auto& [name, place] : group.columns)
            listUIprintf(" %-*s%s\n", width + 1, name, Weld_ExportInternal_FormatAttributeValue(row[place]).text);
    }
    LISTUI_write("\n");
}
void ListAttributeTable(const Table& table) {
    // Both must be empty: rows without titles still open the listing.
    if (table.titles.empty() && table.rows.empty()) return;
    StartListing();
    for (const Row& row : table.rows) {
        // Comparing addresses finds the first row, so the rule stands only between rows.
        if (&row != table.rows.data()) listUIprintf("\n%s\n", Rule('-'));
        ListAttributeGroups(table.titles, row);
    }
}
} // namespace KYR::Weld::Exchange
