// Reads the numbers of connected parts from welds and from components.
#include "weld/base/plates/part_titles.h"
#include "host/system/defaults.h"
#include "host/system/text.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/weld_queries.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/kind_titles.h"

using namespace KYR;

// Collects the part numbers that a weld names, looking at its feature first and then at the weld
// itself, and caches those that components carry, so a caller can compare the two. An attribute
// counts only when it has the type asked for; a null tag, a missing attribute and one of another
// type all read as nothing.
template <class T> static std::optional<T> read(tag_t t, const std::string& title) {
    const auto a = t ? WELD__read_attribute(t, title) : std::nullopt;
    const T* value = a ? std::get_if<T>(&a->value) : nullptr;
    return value ? std::optional(*value) : std::nullopt;
}

static int count_connected_parts(tag_t feature, tag_t weld) {
    if (Weld::IsFeatureAllowedInConnectedFaceFinder(feature))
        return static_cast<int>(Weld::AskConnectedPartTitles(feature).size());
    // The first whole number found wins, even a 0; the later places are then not read.
    for (const auto& [object, title] :
         {std::pair{feature, Title::sheets_welded}, {weld, Title::sheets}, {weld, Title::sheets_welded}})
        if (const auto n = read<int>(object, title)) return *n;
    return 0;
}

std::vector<std::optional<std::string>> WELD_read_all_conn_parts_attrib(tag_t weld) {
    constexpr int most = 397; // the count is an attribute, which anybody can write
    const tag_t feature = OM_ask_object_tag(Weld::WeldOf(weld));
    // A negative count leaves the list empty, as the loop below doesn't run.
    const int n = std::min(count_connected_parts(feature, weld), most);
    std::vector<std::optional<std::string>> titles;
    for (int k = 1; k <= n; ++k) {
        const std::string title = PMAN_ask_string("Weld_ConnectedPartTitle") + ' ' + std::to_string(k);
        const auto value = read<std::string>(feature, title);
        titles.push_back(value ? value : read<std::string>(weld, title));
        if (titles.back() == unnamed_part) titles.back().reset();
    }
    // A nut counted with two parts, of which just the first has a title, ends with one entry.
    // Other kinds keep their empty entries, so the list still tells how many parts are counted.
    const std::size_t least = feature && Weld::MayStandOnOneSheet(Weld::KindOf(feature)) ? 1 : titles.size();
    while (titles.size() > least && !titles.back()) titles.pop_back(); // nobody has named a second one
    return titles;
}

namespace KYR::Weld {
PartNumbers::PartNumbers(Family family) : m_title(AskPartNumberTitle(family)) {}

const std::optional<std::string>& PartNumbers::Of(tag_t part) {
    const auto [entry, fresh] = m_read.try_emplace(part);
    // With no title to look for, each part gets "" rather than nothing, which is kept for a part
    // without the attribute.
    if (fresh && m_title.empty())
        entry->second = "";
    else if (fresh)
        for (std::string& value : WELD_read_conn_part_attributes(m_title, {&part, 1})) entry->second = std::move(value);
    return entry->second;
}
bool PartNumbers::IsInAssembly(const std::string& number) {
    // Filled at the first question and kept. Numbers changed later are not seen; that takes a new
    // object.
    if (m_all.empty())
        for (const tag_t component : ComponentsShown()) m_all.insert(STR_make_uc(Of(component).value_or("")));
    return m_all.contains(STR_make_uc(number));
}
} // namespace KYR::Weld
