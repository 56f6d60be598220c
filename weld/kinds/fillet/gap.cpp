// Measures from plate to plate.
#include "weld/kinds/fillet/gap.h"
#include "host/kernel/measure.h"
#include "weld/kinds/fillet/openings.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
static constexpr std::array places{0., 0.25, 0.5, 0.75, 1.}; // shares of a line

Gap::Gap(const Task& task) : m_reach(std::max(task.leg(0), task.leg(1)) + together) {
    if (task.is_extended(0) || task.is_extended(1)) m_plates = plates_as_picked(task);
}

// The root lies on both plates, which may go on as far as to it. The shorter way is that across the gap.
double Gap::at(const Point3& root) const {
    if (m_plates[0].get().empty() || m_plates[1].get().empty()) return 0;
    const auto across = [&](int from) {
        return BV_range(m_plates[1 - from].get(), BV_range(m_plates[from].get(), root).a.point).distance;
    };
    return std::min(across(0), across(1));
}
bool Gap::is_bridged(const Rail& root) const {
    return std::ranges::any_of(places, [&](double share) { return is_bridged(root.at_share(share)); });
}
double Gap::widest(const std::vector<Rail>& root) const {
    double widest = 0;
    for (const Rail& r : root)
        for (const double share : places) widest = std::max(widest, at(r.at_share(share)));
    return widest;
}
} // namespace KYR::Weld::Fillet
