// Measures from plate to plate.
#include "weld/kinds/fillet/gap.h"
#include "host/kernel/curve.h"
#include "host/kernel/measure.h"
#include "host/math/unit.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/kinds/fillet/openings.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
static constexpr std::array places{0., 0.25, 0.5, 0.75, 1.}; // shares of a line

Gap::Gap(const Task& task) : m_task(task), m_reach(task.longer_leg() + together) {
    if (task.is_extended()) m_plates = plates_as_picked(task);
}

// The root lies on both plates, which may go on as far as to it. The shorter way is that across the gap.
double Gap::at(const Point3& root) const {
    if (m_plates[0].get().empty() || m_plates[1].get().empty()) return 0;
    const auto across = [&](int from) {
        return BV_range(m_plates[1 - from].get(), BV_range(m_plates[from].get(), root).a.point).distance;
    };
    return std::min(across(0), across(1));
}
// Where a plate bends away, the shortest way across leads aslant: the toe may still end below the other plate.
bool Gap::is_bridged(const Point3& root) const {
    if (at(root) > m_reach) return false;
    return std::ranges::none_of(std::array{0, 1}, [&](int side) {
        const BV_list &plate = m_plates[side].get(), &other = m_plates[1 - side].get();
        if (plate.empty() || other.empty()) return false;
        const BV_range_r foot = BV_range(plate, root);
        const bool bends = BV_ENTITY_ask_class(foot.a.sub) == BV_CLASS::face && !BVP_FACE_is_planar(foot.a.sub);
        return foot.distance <= together && bends && BV_range(other, root).distance > m_task.leg(1 - side) + together;
    });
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

ThinPlace Gap::throat(const Section& s) const {
    ThinPlace thin = throat_of(s);
    const Vector3 out = Math::square_to(unit(s.toe[1] - s.toe[0]), s.toe[0] - s.root);
    for (const OwnedList& plate : m_plates) {
        if (plate.get().empty()) continue;
        const BV_range_r end = BV_range(plate.get(), s.root);
        const double left = dot(s.toe[0] - end.a.point, out);
        if (left < thin.size) thin = {std::max(left, 0.), s.root, end.distance};
    }
    return thin;
}

// A tube bends away in its rounding from what stands on the flat beside that: they cannot come any nearer.
bool Gap::is_over_rounding(const Point3& root) const {
    return std::ranges::any_of(std::array{0, 1}, [&](int side) {
        const BV_list &plate = m_plates[side].get(), &other = m_plates[1 - side].get();
        const BV_ENTITY_t foot = BV_range(plate, BV_range(other, root).a.point).a.sub;
        if (BV_ENTITY_ask_class(foot) != BV_CLASS::face || BVP_FACE_is_planar(foot)) return false;
        const PlacedFaces around = PlaceFaces(OM::find_as<SC_collector>(m_task.set[side]->collector), corner_angle);
        BV_list flats = those(around.faces(), [](BV_ENTITY_t face) { return BVP_FACE_is_planar(face); });
        return !flats.empty() && BV_range(flats, other, {together});
    });
}
double Gap::widest_to_close(const std::vector<Rail>& root) const {
    double widest = 0;
    for (const Rail& r : root)
        for (const double share : places) {
            const Point3 p = r.at_share(share);
            if (const double gap = at(p); gap > widest + together && !is_over_rounding(p)) widest = gap;
        }
    return widest;
}
} // namespace KYR::Weld::Fillet
