// Groups the selection by type, and writes the summary and the details of the information report.
#include "weld/tools/exchange/information_builder.h"
#include "host/part/in_part.h"
#include "host/part/occurrence.h"
#include "host/system/text.h"
#include "host/ui/listing.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/terms/design_mode.h"
#include "weld/tools/exchange/values.h"

OM_REGISTER_BUILDER(KYR::WeldJA::InformationBuilder, 6)

namespace KYR::WeldJA {
using namespace Weld;
using namespace Weld::Exchange;

void InformationBuilder::InitCreate(PART_part* part) {
    init_object(part);
    m_fabricationObjects = NewSelectionList();
}

InformationBuilder::Groups InformationBuilder::GetAttributes() const {
    Texts types;
    std::map<std::string, tag_list> objects;
    std::set<std::pair<tag_t, tag_t>> surface_welds; // each counts once in each component, whatever curves are picked
    for (const tag_t t : m_fabricationObjects->AskObjects()) {
        const std::string type = InformationData::GetWeldType(t);
        const tag_t use = OCC_ask_part_occurrence(t);
        if (type == "Surface" && WeldOf(t) && !surface_welds.insert({WeldOf(t)->ask_tag(), use}).second) continue;
        if (!objects.contains(type)) types.push_back(type);
        objects[type].push_back(t);
    }
    Groups groups;
    for (const std::string& type : types) groups.emplace_back(type, std::move(objects[type]));
    return groups;
}

template <class Amount>
static Amount sum(const InformationBuilder::Groups& groups, Amount (InformationData::*amount)() const) {
    Amount all = 0;
    for (const InformationData& g : groups) all += (g.*amount)();
    return all;
}
double InformationBuilder::GetTotalLength() const { return sum(GetAttributes(), &InformationData::AskTotalLength); }
double InformationBuilder::GetTotalVolume() const { return sum(GetAttributes(), &InformationData::AskTotalVolume); }

bool InformationBuilder::FromDesignFeatures() const {
    return m_attributeOrigin == InformationOrigin::Df && IsCollaborativeDesign();
}

tag_t InformationBuilder::commit() {
    const Groups groups = GetAttributes();
    StartListing();
    PrintSummaryInformation(groups);
    if (m_outputAttributes) PrintDetailInformation(groups);
    return 0;
}

void InformationBuilder::PrintSummaryInformation(const Groups& groups) const {
    LISTUI_write(Rule('=') + Centred(nat110("SUMMARY INFORMATION"), 100) + '\n' + Rule('=') + '\n');
    listUIprintf("\t%-40s%s\n", nat110("Part Units:"),
                 nat110(PART_ask_units(CONTEXT_ask_users_part()) ? "inches" : "millimeters"));
    listUIprintf("\t%-40s%d\n", nat110("Number of all objects:"), sum(groups, &InformationData::GetNumObjects));
    if (m_outputLengthAndVolume) {
        listUIprintf("\t%-40s%g\n", nat110("Total Length:"), sum(groups, &InformationData::AskTotalLength));
        listUIprintf("\t%-40s%g\n", nat110("Total Volume:"), sum(groups, &InformationData::AskTotalVolume));
    }
    LISTUI_write("\n");
    for (const InformationData& g : groups) {
        LISTUI_write("\n");
        g.OutputHead(m_outputLengthAndVolume);
        g.OutputConnectedToInformationHead(FromDesignFeatures(), m_connectedToInformation);
        LISTUI_write("\n");
    }
    LISTUI_write(std::string(100, '=') + "\n\n");
}
void InformationBuilder::PrintDetailInformation(const Groups& groups) const {
    for (const InformationData& g : groups) {
        LISTUI_write("\n");
        g.OutputEntities(FromDesignFeatures());
        LISTUI_write("\n");
    }
}
} // namespace KYR::WeldJA
