// Reads the offered types from the customer defaults, and looks them up.
#include "weld/kinds/mark/offered_types.h"
#include <algorithm>

// Builds the list of point mark types that a command offers, and answers questions about it by
// type. NewOfferedTypes copies the customer defaults of a type into an object, which later gives
// the looks by number of connected parts. The lookups rest on that list having at least one entry.
OM_REGISTER(KYR::WeldJA::PointMarkCustomTypes, (1u << 31) + 6, KYR::OM::builder_part,
            "KYR::WeldJA::PointMarkCustomTypes", 0)

namespace KYR::WeldJA {
using namespace Weld;

void PointMarkCustomTypes::InitCreate(PointType type, const PointMarkDefaults& d) {
    m_name = d.name;
    m_weldType = type;
    m_outputDisplay = d.output_display;
    m_solidColors = d.solid_colours;
    m_pointColors = d.point_colours;
    m_pointMarkers = d.markers;
}
MarkLooks PointMarkCustomTypes::LooksFor(int connected_parts) const {
    // Three parts take the second entry and four the third; any other number, such as 2 or 5,
    // takes the first.
    const std::size_t i = connected_parts == 3 ? 1 : connected_parts == 4 ? 2 : 0;
    return {m_pointMarkers[i], m_pointColors[i], m_solidColors[i]};
}

OfferedTypes NewOfferedTypes(tag_t part) {
    OfferedTypes types;
    // The values are walked from 0 up to the first unknown one, so they must follow each other
    // without a gap.
    for (int i = 0; IsKnown(PointType(i)); ++i)
        if (const PointMarkDefaults d = ReadWeldPointCustomerDefaults(PointType(i), part); d.use)
            types.emplace_back(PointMarkCustomTypesFactory::Create(PointType(i), d));
    // Added even if its defaults say that it is not in use, so index 0 exists.
    if (constexpr PointType spot = PointType::ResistanceSpot; types.empty())
        types.emplace_back(PointMarkCustomTypesFactory::Create(spot, ReadWeldPointCustomerDefaults(spot, part)));
    return types;
}
int DefaultIndex(const OfferedTypes& types, PointType type) {
    const auto found = std::ranges::find(types, type, [](const auto& t) { return t->GetWeldType(); });
    return found == types.end() ? 0 : static_cast<int>(found - types.begin());
}
const PointMarkCustomTypes& OfferedType(const OfferedTypes& types, PointType type) {
    return *types.at(static_cast<std::size_t>(DefaultIndex(types, type)));
}
std::string CustomNameOf(const OfferedTypes& types, PointType type) {
    return IsCustom(type) ? OfferedType(types, type).GetName() : "";
}
} // namespace KYR::WeldJA
