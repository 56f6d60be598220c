// The table that an export writes: the chosen attributes as its columns, and one row for each object.
#pragma once
#include "weld/tools/exchange/collect.h"
#include "weld/tools/exchange/template_file.h"

namespace KYR::Weld::Exchange {
using Row = std::vector<Attr::Value>;
struct Table {
    Texts titles;
    std::vector<Row> rows;
};

struct TableRequest {
    tag_list objects;
    Source source;
    Separator separator;
    Texts entries, value_mappings; // lines of a template
    bool connected_parts;          // an entry that no weld has is looked for in the parts that they join
};
Table MakeTable(const TableRequest&);

// A title "group::name" is shown by its name, under its group.
struct ColumnGroup {
    std::string name;
    std::vector<std::pair<std::string, std::size_t>> columns; // each name with its place in a row
};
std::vector<ColumnGroup> GroupColumns(const Texts& titles);

std::string CsvText(const Table&);
void ListAttributeGroups(const Texts& titles, const Row&);
void ListAttributeTable(const Table&);
} // namespace KYR::Weld::Exchange
