// Finds the attributes of an object that stand in a column of a list.
#include "weld/base/feature/columns.h"
#include "host/part/attribute.h"
#include "host/system/text.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/terms/titles.h"
#include <algorithm>

namespace KYR::Weld {
// Resolves the title of a column in steps: the exact title wins, then the numbered titles of
// connected parts, then one that differs only in case, and last the titles of this table, of which
// the first that the object has is taken.
static std::vector<const char*> titles_behind(const std::string& column) {
    if (!STR_compare_i(column, "Type"))
        return {"Joint_Type", Title::weld_type, Title::datum_type, Title::measurement_type};
    if (!STR_compare_i(column, "Length")) return {length_titles.begin(), length_titles.end()};
    if (!STR_compare_i(column, "Volume")) return {volume_titles.begin(), volume_titles.end()};
    return {};
}
std::vector<std::string> TitlesOfColumn(tag_t object, const std::string& column) {
    if (Attr::HasUserAttribute(object, column)) return {column};
    if (!STR_compare_i(column, "Connected parts")) return TitlesOfConnectedParts(object);
    Attr::Iterator all(object);
    while (const auto a = all.GetNext())
        if (!STR_compare_i(a->desc.title, column)) return {a->desc.title};
    // An object without "Length" shows its "Segment Length" in that column, and "Weld Length" only
    // when both are missing.
    for (const char* title : titles_behind(column))
        if (Attr::HasUserAttribute(object, title)) return {title};
    return {};
}
} // namespace KYR::Weld
