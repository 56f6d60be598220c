// Small answers about the records of a run.
#include "weld/tools/advisor/results.h"
#include "host/part/occurrence.h"

// The lowest set bit picks the text, so the texts must keep the order of the values in
// Panel::Flag: flags 12 is 4 + 8, its lowest bit is number 2, and the answer is "No thickness
// found". With no flag set the bit number is 32, past the table, and the text stays. The reference
// is to one shared string, which a later call may change.
const std::string& WELD_ADV_get_check_status_message(unsigned flags, int checker) {
    constexpr const char* by_bit[] = {
        "No this object found", "No material found", "No thickness found", "No metal symbol found in csv file",
        "No owner part found",  "No CSV file found", "Usage Exceptions",   " P_GAUGE exceeds the region"};
    static std::string last;
    const auto bit = static_cast<std::size_t>(std::countr_zero(flags));
    if (checker == static_cast<int>(KYR::Weld::Advisor::Check::MetalStackUp) && bit < std::size(by_bit))
        last = by_bit[bit];
    return last;
}

namespace KYR::Weld::Advisor {
// The order of the tests ranks the reasons: a missing material hides whatever is wrong with the
// gauge.
std::string Panel::GaugeText() const {
    if (flags & no_material) return fmt::format("No {} found", MaterialTitle());
    if (flags & no_thickness)
        return gauge.empty() ? fmt::format("No {} found", ThicknessTitle())
                             : fmt::format("{} {} is no length", ThicknessTitle(), gauge);
    if (flags & not_in_table) return "Material not found in table";
    if (flags & gauge_out_of_range)
        return fmt::format("Material gauge {} is not between {} - {}", gauge, least_gauge, most_gauge);
    return gauge;
}

const Verdict* CheckedWeld::VerdictOf(Check check) const {
    const auto found = verdicts.find(check);
    return found == verdicts.end() ? nullptr : &found->second;
}
const char* CheckedWeld::Standard() const {
    // Without this, all_of over no verdicts would be true and give "Yes".
    if (verdicts.empty()) return "";
    return std::ranges::all_of(verdicts, [](const auto& v) { return v.second.passed; }) ? "Yes" : "No";
}
tag_t CheckedWeld::Face(std::size_t set) const {
    const WELD_ADV_OBJECT_s& head = face_sets[set][0].object;
    return head.status == WELD_ADV_status::error ? 0 : head.tag;
}
tag_t CheckedWeld::AttributeHolder() const {
    return feature ? feature : DIEDES_UTILS_OCC_ask_prototype_of_tag(object.tag);
}

// emplace keeps an entry that is already there, so contexts go in first and win over tags. Two
// uses 11 and 12 of weld 5 are found apart by context, while 5 finds the first.
void Run::Index() {
    for (std::size_t i = 0; i < welds.size(); ++i) m_welds.emplace(welds[i].object.context, i);
    for (std::size_t i = 0; i < welds.size(); ++i) m_welds.emplace(welds[i].object.tag, i);
    for (std::size_t i = 0; i < beads.size(); ++i) m_beads.emplace(beads[i].context, i);
    for (std::size_t i = 0; i < beads.size(); ++i) m_beads.emplace(beads[i].feature, i);
}
CheckedWeld* Run::FindWeld(tag_t t) { return m_welds.contains(t) ? &welds[m_welds[t]] : nullptr; }
CheckedBead* Run::FindBead(tag_t t) { return m_beads.contains(t) ? &beads[m_beads[t]] : nullptr; }
} // namespace KYR::Weld::Advisor
