// Plates of real models may sit loosely: one misses the other, or runs into it, by hundredths, and leans a little.
// Finds the way to where they are meant to touch.
#include "weld/base/geometry/loose.h"
#include "host/geometry/faces.h"
#include "host/math/unit.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/kinds/fillet/ahead.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/fillet/openings.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
namespace {
struct Contact { // of the border of one plate with the other one
    Point3 on_foot;
    Vector3 up; // out of the plate on which it stands
    double gap;
    bool of_first; // plate

    bool is_like(const Contact& c) const { return of_first == c.of_first && length(up - c.up) < askew; }
};
using Contacts = std::vector<Contact>;

Contacts contacts_of(const std::array<OwnedList, 2>& plates) {
    Contacts all;
    const std::array finders{FaceFinder(plates[0].get()), FaceFinder(plates[1].get())};
    for (const int k : {0, 1})
        for (const BV_ENTITY_t sheet : plates[k].get())
            for (const BV_list& border : BV_BODY_find_laminar_edges(sheet))
                for (const BV_ENTITY_t e : border)
                    for (const Point3& p : places_along(e)) {
                        const auto on = finders[1 - k].nearest(p, misfit);
                        if (!on || dot(IntoFace(e, BV_EDGE_ask_faces(e)[0], p), on->normal) < 0.7) continue;
                        all.push_back({p, on->normal, dot(p - on->point, on->normal), k == 0});
                    }
    return all;
}
// The gap between them as a plane. None: they lean by more than plates do that are meant to touch.
std::optional<Matrix4> way_over(const Contacts& foot, const Contact& most) {
    Vector3 sum;
    double gap = 0;
    for (const Contact& c : foot) sum = sum + (c.on_foot - most.on_foot), gap += c.gap;
    gap /= static_cast<double>(foot.size());
    const Point3 centre = most.on_foot + sum / static_cast<double>(foot.size());
    const auto far = [&](const Contact& c) { return distance(c.on_foot, centre); };
    const Vector3 x = Math::square_to(most.up, std::ranges::max_element(foot, {}, far)->on_foot - centre),
                  y = cross(most.up, x);
    const auto slope = [&](const Vector3& along) {
        double rise = 0, way = 0;
        for (const Contact& c : foot) {
            const double at = dot(c.on_foot - centre, along);
            rise += at * (c.gap - gap), way += at * at;
        }
        return way > 1e-8 ? rise / way : 0;
    };
    const Vector3 up = most.of_first ? -most.up : most.up; // the first plate moves, whichever stands on the other one
    const Vector3 x_there = x + up * slope(x), y_there = y + up * slope(y), up_there = unit(cross(x_there, y_there));
    if (length(up_there - unit(cross(x, y))) > askew) return {};
    return MTX4_csys_to_csys(centre, x, y, centre + up * gap, unit(x_there), cross(up_there, unit(x_there)));
}
} // namespace

static std::optional<Matrix4> way_to_touch(const Task& task) {
    constexpr double exact = 1e-8;
    const std::array<OwnedList, 2> plates = plates_as_picked(task);
    if (plates[0].get().empty() || plates[1].get().empty()) return {};
    Contacts foot = contacts_of(plates);
    if (foot.empty()) return {};
    // A plate may also touch the other one with a side: most places tell which is its foot.
    const Contact most = *std::ranges::max_element(foot, {}, [&](const Contact& a) {
        return std::ranges::count_if(foot, [&](const Contact& b) { return a.is_like(b); });
    });
    std::erase_if(foot, [&](const Contact& c) { return !most.is_like(c); });
    const auto is_same_place = [&](const Contact& c) { return distance(c.on_foot, most.on_foot) < touching; };
    if (std::ranges::all_of(foot, is_same_place)) return {}; // which tells no way
    const std::optional<Matrix4> way = way_over(foot, most);
    return way && !MTX4_is_identity(*way, exact) ? way : std::nullopt;
}
std::optional<Matrix4> WayToTouch(const Task& task) {
    return Ahead::Answer(about_plates(task, "way").text, [&] { return way_to_touch(task); });
}
} // namespace KYR::Weld::Fillet
