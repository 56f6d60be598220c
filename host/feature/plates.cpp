// Gives imported bodies new geometry.
#include "host/feature/plates.h"
#include "host/feature/build.h"
#include "host/feature/found_again.h"
#include "host/kernel/exchange.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/math/pairs.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/part/part.h"
#include <fmt/format.h>
#include <map>
#include <set>

using namespace KYR;

static std::vector<BREF*> imported_bodies(tag_t part) {
    std::vector<BREF*> out;
    for (OM::Object* o : OM::objects_of(part, BREF::ThisClass())) {
        auto* body = static_cast<BREF*>(o);
        const auto* maker = OM::find_as<FEATURE_RECORD>(body->GetMaker().tag);
        if (!parms_of<BREP_PARMS>(maker)) continue;
        if (maker->IsSuppressed())
            ERROR_raise(Fault::wrong_argument,
                        FREC_ask_displayed_name(*maker) + " is suppressed and cannot be replaced");
        out.push_back(body);
    }
    return out;
}

namespace {
struct Plate {
    BV_ENTITY_t body;
    std::string name;
    BV_mass mass;  // stays what it is while the plate only moves
    Vector3 sizes; // of its box, the smallest first
    std::array<Vector3, 4> place;
};

// How the corners spread between the axes: two braces that cross each other have the same box and centre, but lean to
// other sides.
Vector3 lean(BV_ENTITY_t body, const Box3& box) {
    const Point3 centre = middle(box.lo, box.hi);
    const BV_list corners = BV_BODY_ask_vertices(body);
    Vector3 sum{0, 0, 0};
    for (BV_ENTITY_t corner : corners) {
        const Vector3 v = BVP_VERTEX_ask_coords(corner) - centre;
        sum = sum + Vector3{v.y * v.z, v.z * v.x, v.x * v.y};
    }
    const double whole = static_cast<double>(corners.size()) * distance(box.lo, box.hi);
    return whole > 0 ? sum * (1 / whole) : sum;
}

Plate plate(BV_ENTITY_t body, const std::string& name) {
    const Box3 box = BV_TOPOL_find_box(body);
    constexpr Point3 origin{0, 0, 0};
    const BV_mass mass = BV_TOPOL_eval_mass_props(body);
    std::array<double, 3> sizes{box.hi.x - box.lo.x, box.hi.y - box.lo.y, box.hi.z - box.lo.z};
    std::ranges::sort(sizes);
    return {body,
            name,
            mass,
            {sizes[0], sizes[1], sizes[2]},
            {box.lo - origin, box.hi - origin, mass.centre - origin, lean(body, box)}};
}

std::vector<Plate> plates_in(const std::filesystem::path& file) {
    const BV_model model = BV_STEP_read(file);
    std::vector<Plate> out;
    for (const BV_product& p : model.products) {
        if (!p.components.empty())
            ERROR_raise(Fault::wrong_argument,
                        file.string() + " is an assembly: replace the plates of each component by a file of its own");
        for (std::size_t i = 0; i < p.bodies.size(); ++i)
            out.push_back(
                plate(p.bodies[i], i < p.body_names.size() && !p.body_names[i].empty() ? p.body_names[i] : p.name));
    }
    return out;
}

// By names that stand for one plate each. Names that only count the plates tell no more than their order does.
std::map<std::string, std::size_t> names_of(const std::vector<Plate>& plates) {
    std::map<std::string, std::size_t> named;
    std::set<std::string> stems, shared;
    for (std::size_t i = 0; i < plates.size(); ++i) {
        const std::string& name = plates[i].name;
        stems.insert(name.substr(0, name.find_last_not_of("0123456789") + 1));
        if (!named.try_emplace(name, i).second) shared.insert(name);
    }
    std::erase_if(named, [&](const auto& n) { return stems.size() == 1 || shared.contains(n.first); });
    return named;
}

bool same_shape(const Plate& a, const Plate& b) {
    const auto same = [](double x, double y) { return std::abs(x - y) <= 1e-5 * std::max(std::abs(x), std::abs(y)); };
    return same(a.mass.amount, b.mass.amount) && same(a.mass.periphery, b.mass.periphery);
}
// Squares, so that a row which moved as a whole, or was stretched, keeps its sequence.
double way(const Plate& a, const Plate& b) {
    const auto square = [](const Vector3& v) { return dot(v, v); };
    double sum = square(a.sizes - b.sizes);
    for (std::size_t i = 0; i < a.place.size(); ++i) sum += square(a.place[i] - b.place[i]);
    return sum;
}

using Successors = std::vector<std::pair<std::size_t, std::size_t>>; // places of an old plate and of its new one

// A plate that stands unchanged in its place is its own successor. Of the others as many as possible keep their shape;
// then they move and grow as little as possible, and where that is equally good they keep their order. When there are
// more plates on one side, those that fit worst stay alone.
Successors best_match(const std::vector<Plate>& old, const std::vector<Plate>& now,
                      const std::vector<std::size_t>& before, const std::vector<std::size_t>& after) {
    constexpr double nowhere = 1e-10; // square metres
    Successors found, in_order;
    for (std::size_t n = 0; n < std::min(before.size(), after.size()); ++n) in_order.emplace_back(before[n], after[n]);

    std::vector<std::size_t> changed, left = after;
    for (const std::size_t i : before) {
        const auto same = std::ranges::find_if(
            left, [&](std::size_t k) { return same_shape(old[i], now[k]) && way(old[i], now[k]) < nowhere; });
        if (same == left.end()) {
            changed.push_back(i);
        } else {
            found.emplace_back(i, *same);
            left.erase(same);
        }
    }

    double longest = 0;
    for (const std::size_t i : before)
        for (const std::size_t k : after) longest = std::max(longest, way(old[i], now[k]));
    const auto count = static_cast<double>(std::max(old.size(), now.size()));
    const auto cost = [&](std::size_t i, std::size_t k) {
        const double off = (static_cast<double>(i) - static_cast<double>(k)) / count;
        return way(old[i], now[k]) + (same_shape(old[i], now[k]) ? 0 : count * longest) + nowhere * 100 * off * off;
    };
    const std::vector<std::size_t> partners =
        cheapest_pairs(std::max(changed.size(), left.size()), [&](std::size_t i, std::size_t k) {
            return i < changed.size() && k < left.size() ? cost(changed[i], left[k]) : 0;
        });
    for (std::size_t i = 0; i < changed.size(); ++i)
        if (partners[i] < left.size()) found.emplace_back(changed[i], left[partners[i]]);

    const auto sum = [&](const Successors& all) {
        double out = 0;
        for (const auto& [i, k] : all) out += cost(i, k);
        return out;
    };
    return before.size() == after.size() && sum(in_order) <= sum(found) ? in_order : found;
}

// Plates keep their names. The others are known by their shape, then by their place and size.
Successors successors(const std::vector<Plate>& old, const std::vector<Plate>& now) {
    const auto names = names_of(old), new_names = names_of(now);
    Successors found;
    std::set<std::size_t> known, taken;
    for (const auto& [name, i] : names)
        if (const auto same = new_names.find(name); same != new_names.end()) {
            known.insert(i), taken.insert(same->second);
            found.emplace_back(i, same->second);
        }
    const auto others = [](std::size_t count, const std::set<std::size_t>& named) {
        std::vector<std::size_t> out;
        for (std::size_t i = 0; i < count; ++i)
            if (!named.contains(i)) out.push_back(i);
        return out;
    };
    const Successors rest = best_match(old, now, others(old.size(), known), others(now.size(), taken));
    found.insert(found.end(), rest.begin(), rest.end());
    return found;
}
} // namespace

void PART_replace_plates(tag_t part, const std::filesystem::path& file) {
    const std::vector<BREF*> plates = imported_bodies(PART_ask(part).ask_tag());
    UNDO_scope undo("Replace plates");
    const std::vector<Plate> now = plates_in(file);
    if (2 * std::min(now.size(), plates.size()) <= std::max(now.size(), plates.size()))
        ERROR_raise(Fault::wrong_argument,
                    fmt::format("The number of plates is {} in {}, but {} in {}: the file needs all plates of the part",
                                now.size(), file.string(), plates.size(), PART_name_for_display(part)));
    std::vector<Plate> old;
    for (BREF* body : plates) {
        Build::forget_changes(*body);
        old.push_back(plate(body->ask_body(), body->GetUserName()));
    }
    std::set<std::size_t> gone, added;
    for (std::size_t i = 0; i < old.size(); ++i) gone.insert(i);
    for (std::size_t k = 0; k < now.size(); ++k) added.insert(k);
    for (const auto& [i, k] : successors(old, now)) {
        exchange_body(*plates[i], now[k].body);
        UPDATE_log_object_to_update(plates[i]->GetMaker().tag);
        gone.erase(i), added.erase(k);
    }
    for (const std::size_t i : gone) UPDATE_log_object_to_delete(plates[i]->ask_tag());
    for (const std::size_t k : added) BREF::create(part, now[k].body).SetUserName(now[k].name);
    CM_create_brep_frecs(part);
    undo.keep();
}
