// The legs of a fillet whose throat is the depth of the groove.
#include "weld/kinds/groove/flare_section.h"
#include "host/math/search.h"
#include "weld/base/terms/place_text.h"
#include "weld/kinds/groove/faults.h"

namespace KYR::Weld::Groove {
using Fillet::PlateSection;

// The flank that turns away less from its first stretch, as a plate does beside a bar. It may end before the other.
static int straighter_of(const FlareSection::Flanks& flank, double size) {
    const auto bend_of = [&](int k) -> std::optional<double> {
        const auto near = flank[k].at_distance(size / 4), far = flank[k].at_distance(size);
        if (!near || !far) return {};
        return length(cross(*near - flank[k].root(), *far - flank[k].root()));
    };
    const auto first = bend_of(0), second = bend_of(1);
    if ((!first || !second) && size > fine) return straighter_of(flank, size / 2);
    return first && second && *second < *first - 1e-12;
}

FlareSection::FlareSection(Flanks flank, bool one_sided, double depth)
    : m_flank(std::move(flank)), m_first(one_sided ? straighter_of(m_flank, depth) : 0),
      m_root(one_sided ? m_flank[m_first].root() : middle(m_flank[0].root(), m_flank[1].root())),
      m_one_sided(one_sided) {}

std::optional<std::array<double, 2>> FlareSection::legs(double depth) const {
    const auto found =
        Fillet::legs_for({depth, m_root, m_one_sided}, std::array{m_flank[m_first], m_flank[1 - m_first]});
    if (!found) return {};
    const bool is_flat = PNT3_is_colinear(*m_flank[0].at_distance(depth), m_root, *m_flank[1].at_distance(depth),
                                          fine); // refused later, as not flared
    if (!found->exact && !is_flat) return {};
    return std::array{found->length[m_first], found->length[1 - m_first]};
}

std::optional<std::array<Point3, 2>> FlareSection::toes(double depth) const {
    const auto leg = legs(depth);
    if (!leg) return {};
    const auto a = m_flank[0].at_length((*leg)[0]), b = m_flank[1].at_length((*leg)[1]);
    return a && b ? std::optional(std::array{*a, *b}) : std::nullopt;
}
double FlareSection::width(double depth) const {
    const auto toe = toes(depth);
    return toe ? distance((*toe)[0], (*toe)[1]) : HUGE_VAL;
}
double FlareSection::reach(double depth) const {
    const auto toe = toes(depth);
    return toe ? std::max(distance(m_flank[0].root(), (*toe)[0]), distance(m_flank[1].root(), (*toe)[1])) : 0;
}

double FlareSection::deepest(double at_most) const {
    return Math::most_below(at_most, 1e-8, [&](double depth) { return legs(depth).has_value(); });
}

// Flanks hold a little more than their size. What is told is to fit with fewer digits, too.
static double surely_held(double most) { return std::max(0., most - PlateSection::near_plate / 2); }
static std::string advice(double deepest, double asked, double to_part) {
    if (deepest < asked / 100) return "make it shallower";
    return "make it " + TextOfMost(deepest * to_part, 1.1 * PlateSection::near_plate * to_part) + " deep";
}
TooDeep::TooDeep(const std::string& reason, double most, double asked, const PART_scale& scale,
                 std::source_location where)
    : Exception(Fault::throat_gives_no_legs, reason + "; " + advice(surely_held(most), asked, scale.to_part), where),
      deepest(surely_held(most)) {}
} // namespace KYR::Weld::Groove
