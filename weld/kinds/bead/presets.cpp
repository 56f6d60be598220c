// The five sizes that a site offers for each shape of bead.
#include "host/system/defaults.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/bead/feature.h"
#include <iterator>
#include <sstream>

namespace KYR::Weld {
// Supplies the sizes of a bead for the index of a preset. GetBeadCustomerDefaults first fills in
// built-in values by the unit of the part at work, then read_preset overwrites the numbers of one
// shape at a time from the default that key_of names. A default that is unknown or holds the wrong
// count of numbers leaves its shape at the built-in values and does not touch the other shapes.
static bool is_inch() {
    const tag_t part = PartAtWork();
    return part && PART_ask_units(part) == 1;
}
static std::string key_of(const std::string& shape) {
    return "Weld_Bead" + shape + (is_inch() ? "EnglishSizes_EU" : "MetricSizes_MU");
}
std::string WeldBeadParms::GetCustomerDefaultTubeName() { return key_of("Tube"); }
std::string WeldBeadParms::GetCustomerDefaultTriangleName() { return key_of("Triangle"); }
std::string WeldBeadParms::GetCustomerDefaultEllipseName() { return key_of("Ellipse"); }
std::string WeldBeadParms::GetCustomerDefaultRectangleName() { return key_of("Rectangle"); }

// The second line of the default holds all five presets. One that is not as it should be changes nothing.
static void read_preset(const std::string& key, int index, const std::vector<double*>& values) {
    constexpr int presets = 5;
    if (index < 0 || index >= presets || !PMAN_is_known_default(key)) return;
    const std::vector<std::string> lines = PMAN_ask_string_list(key);
    if (lines.size() != 2) return;
    std::istringstream text(lines[1]);
    const std::vector<double> numbers{std::istream_iterator<double>(text), {}};
    // An ellipse has two values, so its line must hold ten numbers, grouped by preset: index 2
    // reads numbers 4 and 5, counted from 0. A word among them ends the reading early and the
    // count falls short.
    if (numbers.size() != presets * values.size()) return;
    for (std::size_t i = 0; i < values.size(); ++i)
        if (numbers[i] <= scale_of(PartAtWork()).tol()) return;
    for (std::size_t i = 0; i < values.size(); ++i)
        *values[i] = numbers[static_cast<std::size_t>(index) * values.size() + i];
}

Bead::Size WeldBeadParms::GetBeadCustomerDefaults(int index) {
    Bead::Size s;
    s.tube_diameter = s.throat = is_inch() ? 0.4 : 10;
    s.semi_minor = s.semi_major = s.rectangle_height = s.rectangle_base = s.tube_diameter / 2;
    read_preset(GetCustomerDefaultTubeName(), index, {&s.tube_diameter});
    read_preset(GetCustomerDefaultTriangleName(), index, {&s.throat});
    read_preset(GetCustomerDefaultEllipseName(), index, {&s.semi_minor, &s.semi_major});
    read_preset(GetCustomerDefaultRectangleName(), index, {&s.rectangle_height, &s.rectangle_base});
    // Comes after the reads, so that base and height follow a throat that was read and not the
    // built-in one.
    s.triangle_base = s.triangle_height = s.throat;
    return s;
}
} // namespace KYR::Weld
