// The checks between a weld and its neighbours: other welds, datums and measurement points. Of two welds the earlier
// gives the limit, and both fail.
#include "weld/base/feature/attributes.h"
#include "weld/base/terms/traits.h"
#include "weld/tools/advisor/checks.h"

namespace KYR::Weld::Advisor {
// Measures how far a weld lies from its neighbours and gathers those that are too near in a
// Verdict. Each check asks the run for the neighbours within a reach, drops those of the wrong
// kind and hands the rest to too_near. That fails the verdict for every neighbour it gets, but
// keeps only the smallest distance, with its limit, as the value of the whole. A check that does
// not apply returns nothing, which is different from a verdict that passed.
static void too_near(Verdict& verdict, const CheckedWeld& other, double value, double limit) {
    // A verdict that still passes has no value to compare with, so passed has to be tested first.
    // Distances of 12, 8 and 10 leave 8 as the value, though all three are failures.
    if (verdict.passed || value < *verdict.value - epsilon) {
        verdict.value = value;
        verdict.limit = limit;
    }
    verdict.Fail({value, limit, {other.object.tag}, other.id});
}
static double apart(const CheckedWeld& a, const CheckedWeld& b) { return distance(a.centre, b.centre); }
// The order is that of the addresses, so both welds must lie in the same array. As it does not
// depend on which of the two is being checked, both sides of a pair get the same limit.
static const CheckedWeld& earlier(const CheckedWeld& a, const CheckedWeld& b) { return &a < &b ? a : b; }

std::optional<Verdict> WELD_ADV_check_sw_point_coincidence(Checking& run, CheckedWeld& weld) {
    Verdict verdict;
    for (const CheckedWeld* other : run.Neighbours(weld, 0))
        if (IsPointWeld(other->feature_type) && apart(weld, *other) <= epsilon) too_near(verdict, *other, 0, 0);
    return verdict;
}

std::optional<Verdict> WELD_ADV_check_sw_min_point_dist(Checking& run, CheckedWeld& weld) {
    Verdict verdict;
    // The limit may be that of the neighbour, so the search must reach beyond the weld's own. With
    // an own limit of 10 and an earlier neighbour that asks for 25, a distance of 20 fails.
    for (const CheckedWeld* other : run.Neighbours(weld, run.WidestSpacing())) {
        const double d = weld.RoundedLength(apart(weld, *other)), limit = earlier(weld, *other).limits.minSpacing;
        if (IsPointWeld(other->feature_type) && d <= limit - epsilon) too_near(verdict, *other, d, limit);
    }
    return verdict;
}

// ---- datums and measurement points --------------------------------------------------------------------------------

static std::optional<Verdict> check_locators(Checking& run, const CheckedWeld& weld, bool (*is_locator)(int),
                                             WELD_ADV_settings::Type type) {
    // Serves both sides of a pair: a point weld looks for locators, anything else looks for point
    // welds.
    const auto partner = IsPointWeld(weld.feature_type) ? is_locator : IsPointWeld;
    if (!run.Holds(partner)) return std::nullopt;
    const double limit = run.settings[type].minSpacing;
    Verdict verdict;
    // The distance is compared as measured; only the reported value is rounded.
    for (const CheckedWeld* other : run.Neighbours(weld, limit))
        if (const double d = distance(weld.centre, other->centre); partner(other->feature_type) && d <= limit - epsilon)
            too_near(verdict, *other, weld.RoundedLength(d), limit);
    return verdict;
}
std::optional<Verdict> WELD_ADV_check_sw_min_point_datum_dist(Checking& run, CheckedWeld& weld) {
    return check_locators(run, weld, IsDatum, WELD_ADV_settings::Type::Datum);
}
std::optional<Verdict> WELD_ADV_check_sw_min_point_measurement_dist(Checking& run, CheckedWeld& weld) {
    return check_locators(run, weld, IsMeasurement, WELD_ADV_settings::Type::Measurement);
}

// ---- by the panels that it joins ----------------------------------------------------------------------------------

PanelCombination WELD_ADV__ask_spacing_for_panels(const CheckedWeld& weld, const WELD_ADV_CSV_TABLE_s& table) {
    PanelCombination out;
    const std::string title = PMAN_ask_string("Weld_ConnectedPartTitle") + ' ';
    for (std::size_t k = 1; k <= weld.face_sets.size(); ++k)
        out.parts.insert(AskText(weld.AttributeHolder(), title + std::to_string(k)));
    out.names_missing = out.parts.contains("");

    std::vector<double> thicknesses = each(WELD_ADV__ask_panel_attributes(weld), &Panel::thickness);
    out.stack = SpacingOfStack(thicknesses, table);
    return out;
}

std::optional<Verdict> WELD_ADV_check_sw_spacing_per_panel_combination(Checking& run, CheckedWeld& weld) {
    if (!weld.is_resistance_spot || run.tables[AdvisorTable::spacing].empty()) return std::nullopt;
    // Stays in use through the loop below while other combinations are asked for, so those calls
    // must not move or change it.
    const PanelCombination& own = run.CombinationOf(weld);
    if (own.names_missing || !own.stack.spacing) return Verdict{.passed = false, .names_missing = own.names_missing};

    double widest = 0;
    // The rule of an earlier neighbour may be wider than the own one, so the search takes the
    // widest of the table. Text that is no number, such as a heading, counts as 0.
    for (const auto& row : run.tables[AdvisorTable::spacing])
        if (row.size() >= 3) widest = std::max(widest, NumberIn(row[2]).value_or(0));
    Verdict verdict;
    for (const CheckedWeld* other : run.Neighbours(weld, widest)) {
        if (!Is(other->feature_type, Trait::resistance) || other->face_sets.size() != weld.face_sets.size() ||
            run.CombinationOf(*other).parts != own.parts)
            continue;
        const CheckedWeld& first = earlier(weld, *other);
        const StackSpacing& rule = run.CombinationOf(first).stack;
        const double d = weld.RoundedLength(apart(weld, *other));
        if (!first.is_resistance_spot || !rule.spacing || d > *rule.spacing - epsilon) continue;
        too_near(verdict, *other, d, *rule.spacing);
        // The thickness must belong to the limit that the verdict shows. After 20 against 30, a
        // neighbour at 25 against 40 changes neither the value nor the thickness.
        if (verdict.limit == *rule.spacing) verdict.determining_thickness = rule.thickness;
    }
    return verdict;
}
} // namespace KYR::Weld::Advisor
