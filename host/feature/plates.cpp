// Gives imported bodies new geometry.
#include "host/feature/plates.h"
#include "host/feature/build.h"
#include "host/feature/found_again.h"
#include "host/kernel/exchange.h"
#include "host/kernel/measure.h"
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
    Box3 box;
};
Plate plate(BV_ENTITY_t body, const std::string& name) { return {body, name, BV_TOPOL_find_box(body)}; }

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

using Successors = std::vector<std::pair<std::size_t, std::size_t>>; // places of an old plate and of its new one
double way(const Box3& a, const Box3& b) { return distance(a.lo, b.lo) + distance(a.hi, b.hi); }

Successors nearest_first(const std::vector<Plate>& old, const std::vector<Plate>& now, const Successors& in_order) {
    std::vector<std::tuple<double, std::size_t, std::size_t>> ways;
    for (const auto& [i, first] : in_order)
        for (const auto& [second, k] : in_order) ways.emplace_back(way(old[i].box, now[k].box), i, k);
    std::ranges::sort(ways);
    Successors found;
    std::set<std::size_t> known, taken;
    for (const auto& [length, i, k] : ways)
        if (!known.contains(i) && !taken.contains(k)) {
            known.insert(i), taken.insert(k);
            found.emplace_back(i, k);
        }
    return found;
}

// Plates keep their names, and others their order in the file, unless they lie nearer to each other in another one.
Successors successors(const std::vector<Plate>& old, const std::vector<Plate>& now) {
    const auto names = names_of(old), new_names = names_of(now);
    Successors found, rest;
    std::set<std::size_t> known, taken;
    for (const auto& [name, i] : names)
        if (const auto same = new_names.find(name); same != new_names.end()) {
            known.insert(i), taken.insert(same->second);
            found.emplace_back(i, same->second);
        }
    for (std::size_t i = 0, k = 0; i < old.size(); ++i) {
        if (known.contains(i)) continue;
        while (taken.contains(k)) ++k;
        rest.emplace_back(i, k++);
    }
    const auto moved = [&](const Successors& all) {
        double sum = 0;
        for (const auto& [i, k] : all) sum += way(old[i].box, now[k].box);
        return sum;
    };
    if (const Successors nearest = nearest_first(old, now, rest); moved(nearest) < moved(rest) - 1e-6) rest = nearest;
    found.insert(found.end(), rest.begin(), rest.end());
    return found;
}
} // namespace

void PART_replace_plates(tag_t part, const std::filesystem::path& file) {
    const std::vector<BREF*> plates = imported_bodies(PART_ask(part).ask_tag());
    UNDO_scope undo("Replace plates");
    const std::vector<Plate> now = plates_in(file);
    if (now.size() != plates.size())
        ERROR_raise(Fault::wrong_argument, fmt::format("The number of plates is {} in {}, but {} in {}", now.size(),
                                                       file.string(), plates.size(), PART_name_for_display(part)));
    std::vector<Plate> old;
    for (BREF* body : plates) {
        Build::forget_changes(*body);
        old.push_back(plate(body->ask_body(), body->GetUserName()));
    }
    for (const auto& [i, k] : successors(old, now)) {
        exchange_body(*plates[i], now[k].body);
        UPDATE_log_object_to_update(plates[i]->GetMaker().tag);
    }
    undo.keep();
}
