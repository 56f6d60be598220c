// Reads the thickness in the units that are asked for, and finds the row of the table for a stack.
#include "weld/base/preferences/gauges.h"
#include "host/part/unit.h"
#include "host/system/numbers.h"
#include <fmt/format.h>

namespace KYR::Weld::Advisor {
Gauge AskGauge(tag_t part, const PART_scale& units) {
    const auto text = Attr::GetText(part, ThicknessTitle());
    if (!text) return {};
    const double own = PART_read_length(*text, part).value_or(0);
    if (own <= epsilon) return {0, *text};
    const PART_scale scale = scale_of(part);
    const bool is_same = scale.to_part == units.to_part && WrittenNumber(*text);
    const double thickness = WELD_ADV_round_up(own * scale.to_kernel * units.to_part, DecimalsIn(units));
    return {thickness, is_same ? *text : fmt::format("{:g}", thickness)};
}

// By the second thickest sheet: the thinner one of two, the middle one of three.
StackSpacing SpacingOfStack(std::vector<double> thicknesses, const WELD_ADV_CSV_TABLE_s& spacings) {
    std::ranges::sort(thicknesses, std::greater{});
    if (thicknesses.size() < 2 || thicknesses.size() > 3 || thicknesses.back() <= epsilon) return {};
    StackSpacing out{thicknesses[1]};
    for (std::size_t r = 1; r < spacings.size() && !out.spacing; ++r)
        if (const auto& row = spacings[r]; row.size() >= 3 && IsInRange(out.thickness, row[0], row[1]))
            out.spacing = NumberIn(row[2]);
    return out;
}
} // namespace KYR::Weld::Advisor
