// What the checks of one run share.
#include "weld/tools/advisor/checks.h"

namespace KYR::Weld::Advisor {
// Prepares what the checks of a run share: the weld kinds present, a tree of weld centres and the
// widest minimum spacing. Sealers and panel combinations are worked out at the first request and
// kept under the weld's address, so the vector of welds must outlive this object and must not
// reallocate.
Checking::Checking(const std::vector<CheckedWeld>& all, const WELD_ADV_settings& limits, bool include_sealer)
    : welds(all), settings(limits), m_includeSealer(include_sealer) {
    std::vector<Box3> places;
    for (const CheckedWeld& weld : welds) {
        m_kinds.insert(weld.feature_type);
        // One box of no size per weld, in order, so that an index from the tree is also an index
        // into welds.
        places.push_back({weld.centre, weld.centre});
        m_widestSpacing = std::max(m_widestSpacing, weld.limits.minSpacing);
    }
    m_places = BoxTree(std::move(places));
}

// A weld may have been picked twice, such as by its feature and by its body. In another use of its part it is another.
static bool is_same_weld(const CheckedWeld& a, const CheckedWeld& b) {
    const auto own = [](const CheckedWeld& w) { return DIEDES_UTILS_OCC_ask_prototype_of_tag(w.object.tag); };
    const auto use = [](const CheckedWeld& w) {
        return OCC_is_occurrence(w.object.context) ? OCC_ask_part_occurrence(w.object.context) : 0;
    };
    // The use decides only if both welds have one; otherwise their centres must coincide.
    return own(a) == own(b) && (use(a) && use(b) ? use(a) == use(b) : distance(a.centre, b.centre) <= epsilon);
}
std::vector<const CheckedWeld*> Checking::Neighbours(const CheckedWeld& weld, double reach) const {
    std::vector<const CheckedWeld*> near;
    // The margin keeps welds that reach the limit only through rounding: a reach of 5 searches to
    // 5.01.
    m_places.each_near(
        {weld.centre, weld.centre}, [&] { return reach + rounding; },
        [&](int i) { near.push_back(&welds[static_cast<std::size_t>(i)]); });
    std::erase_if(near, [&](const CheckedWeld* other) { return is_same_weld(weld, *other); });
    // All pointers lead into one vector, so sorting by address restores the run's order.
    std::ranges::sort(near);
    return near;
}

const std::map<std::size_t, tag_t>& Checking::SealersOf(const CheckedWeld& weld) {
    if (m_includeSealer && !m_sealed.contains(&weld)) {
        if (!m_sealers) m_sealers.emplace(scene);
        m_sealed.emplace(&weld, m_sealers->Of(weld));
    }
    // Creates an empty entry when sealers are not included.
    return m_sealed[&weld];
}
const PanelCombination& Checking::CombinationOf(const CheckedWeld& weld) {
    if (!m_combinations.contains(&weld))
        m_combinations.emplace(&weld, WELD_ADV__ask_spacing_for_panels(weld, tables[AdvisorTable::spacing]));
    return m_combinations[&weld];
}

Verdict VerdictOfLargest(const std::vector<Finding>& measured, double limit, int decimals) {
    Verdict verdict{.value = 0.0, .limit = limit};
    for (Finding f : measured) {
        f.limit = limit;
        // Judged before rounding: with limit 3 and two decimals, 2.991 passes although it is shown
        // as 3.00.
        const bool passed = f.value && *f.value < limit + epsilon;
        if (f.value) f.value = WELD_ADV_round_up(*f.value, decimals);
        // One missing value empties the result for good, while an empty list leaves 0.
        verdict.value = f.value && verdict.value ? std::max(f.value, verdict.value) : std::nullopt;
        if (!passed) verdict.Fail(std::move(f));
    }
    return verdict;
}
} // namespace KYR::Weld::Advisor
