// The types of point mark that a command offers, each with the looks that the customer defaults give it.
#pragma once
#include "host/jam/types.h"
#include "weld/kinds/mark/finishing.h"

namespace KYR::WeldJA {
class PointMarkCustomTypes : public OM::SubObject {
    using BySheets = std::array<int, 3>; // for 2, 3 and 4 connected parts
    OM_BEGIN(PointMarkCustomTypes, SubObject)
    OM_ATTRIBUTE(0, std::string, Name, m_name)
    OM_ATTRIBUTE(1, Weld::PointType, WeldType, m_weldType)
    OM_ATTRIBUTE(2, int, OutputDisplay, m_outputDisplay)
    OM_ATTRIBUTE(3, BySheets, SolidColors, m_solidColors)
    OM_ATTRIBUTE(4, BySheets, PointColors, m_pointColors)
    OM_ATTRIBUTE(5, BySheets, PointMarkers, m_pointMarkers)
    OM_PUBLIC
    void InitCreate(Weld::PointType, const Weld::PointMarkDefaults&);
    Weld::MarkLooks LooksFor(int connected_parts) const;
};
using PointMarkCustomTypesFactory = OM::Factory<PointMarkCustomTypes>;

using OfferedTypes = std::vector<OM::Owned<PointMarkCustomTypes>>; // for a member of a builder, which then owns them
OfferedTypes NewOfferedTypes(tag_t part); // in the order of the types; the resistance spot when none is in use
int DefaultIndex(const OfferedTypes&, Weld::PointType);                        // 0 for one that is not offered
const PointMarkCustomTypes& OfferedType(const OfferedTypes&, Weld::PointType); // the first for one that is not offered
std::string CustomNameOf(const OfferedTypes&, Weld::PointType);                // empty for the built-in types
} // namespace KYR::WeldJA

JA_ENUM(KYR::Weld::PointType, "QVOpen.Weld.PointMarkBuilder.WeldTypes", KYR::Weld::NamesOfPointTypes())
