// Compares the plates of two releases by names, places and shapes.
#include "host/feature/successors.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/math/box_tree.h"
#include "host/math/pairs.h"
#include <algorithm>
#include <array>
#include <map>
#include <set>

using namespace KYR;

namespace {
struct Plate {
    std::string name;
    BV_mass mass;  // stays what it is while the plate only moves
    Vector3 sizes; // of its box, the smallest first
    Box3 box;
    Vector3 lean; // how the corners spread between the axes
};

// Two braces that cross each other have the same box and centre, but lean to other sides.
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

std::vector<Plate> seen_in(const Matrix4& frame, const std::vector<NamedPlate>& plates) {
    const BV_ENTITY_t way = BV_TRANSF_create(frame);
    std::vector<Plate> out;
    for (const NamedPlate& p : plates) {
        const BV_ENTITY_t body = BV_ENTITY_copy(p.body);
        BV_BODY_transform(body, way);
        const Box3 box = BV_TOPOL_find_box(body);
        std::array<double, 3> sizes{box.hi.x - box.lo.x, box.hi.y - box.lo.y, box.hi.z - box.lo.z};
        std::ranges::sort(sizes);
        BV_mass mass = BV_TOPOL_eval_mass_props(p.body);
        mass.centre = apply(frame, mass.centre);
        out.push_back({p.name, mass, {sizes[0], sizes[1], sizes[2]}, box, lean(body, box)});
        BV_ENTITY_delete(body);
    }
    BV_ENTITY_delete(way);
    return out;
}
struct View {
    Matrix4 frame;
    std::vector<Plate> plates;
};
// The axes along which most plates lie: the treads of a stair, not the stringers that slope.
Matrix3 most_common_axes(const std::vector<NamedPlate>& plates) {
    std::vector<Matrix3> axes;
    for (const NamedPlate& p : plates) axes.push_back(BV_TOPOL_find_nabox(p.body).axes);
    const auto lie_alike = [](const Matrix3& a, const Matrix3& b) {
        const auto runs_with = [&b](const Vector3& v) {
            return std::max({std::abs(dot(v, b.x)), std::abs(dot(v, b.y)), std::abs(dot(v, b.z))}) > 0.9999;
        };
        return runs_with(a.x) && runs_with(a.y);
    };
    return std::ranges::max(axes, {}, [&](const Matrix3& a) {
        return std::ranges::count_if(axes, [&](const Matrix3& b) { return lie_alike(a, b); });
    });
}
// A structure that was drawn aslant is looked at along its own axes, if the plates fill their boxes better there.
View best_view(const std::vector<NamedPlate>& plates) {
    View drawn{{}, seen_in({}, plates)};
    if (plates.empty()) return drawn;
    const Matrix3 axes = most_common_axes(plates);
    const Matrix4 frame = MTX4_csys_to_csys({}, axes.x, axes.y, {}, {1, 0, 0}, {0, 1, 0});
    View along{frame, seen_in(frame, plates)};
    const auto room = [](const View& v) {
        return total(v.plates, [](const Plate& p) { return p.sizes.x * p.sizes.y * p.sizes.z; });
    };
    return room(along) < 0.9 * room(drawn) ? along : drawn;
}

constexpr double nowhere = 1e-10; // square metres

bool alike(double x, double y, double within) { return std::abs(x - y) <= within * std::max(std::abs(x), std::abs(y)); }

bool same_shape(const Plate& a, const Plate& b) {
    return alike(a.mass.amount, b.mass.amount, 1e-5) && alike(a.mass.periphery, b.mass.periphery, 1e-5);
}
bool leans_alike(const Plate& a, const Plate& b) { return length(a.lean - b.lean) < 0.1 * length(a.sizes); }
// It may be thicker now, or have other holes.
bool same_outline(const Plate& a, const Plate& b) {
    const auto filled = [](const Plate& p) { return p.mass.amount / std::max(p.sizes.x, 1e-9); };
    return alike(a.sizes.y, b.sizes.y, 0.01) && alike(a.sizes.z, b.sizes.z, 0.01) && alike(filled(a), filled(b), 0.3);
}

// Squares, so that a row which moved as a whole, or was stretched, keeps its sequence.
double way(const Plate& a, const Plate& b) {
    double sum = 0;
    for (const Vector3& v :
         {a.sizes - b.sizes, a.box.lo - b.box.lo, a.box.hi - b.box.hi, a.mass.centre - b.mass.centre, a.lean - b.lean})
        sum += dot(v, v);
    return sum;
}

// The room that both boxes take, as a part of all that they take together. `beside`: how much wider they are taken.
double shared_room(const Box3& a, const Box3& b, double beside = 0) {
    double shared = 1, room_a = 1, room_b = 1;
    for (const auto axis : {&Point3::x, &Point3::y, &Point3::z}) {
        const double lo = std::max(a.lo.*axis, b.lo.*axis), hi = std::min(a.hi.*axis, b.hi.*axis);
        shared *= std::max(0., hi - lo + 2 * beside);
        room_a *= a.hi.*axis - a.lo.*axis + 2 * beside;
        room_b *= b.hi.*axis - b.lo.*axis + 2 * beside;
    }
    return shared > 0 ? shared / (room_a + room_b - shared) : 0;
}
// Thicker, longer or cut out, but where it was.
bool nearly_same_place(const Plate& a, const Plate& b) { return shared_room(a.box, b.box) > 0.5 && leans_alike(a, b); }
// Two of its sizes: what is left of a long bar may be shorter than that is wide.
bool same_section(const Plate& a, const Plate& b) {
    const std::array before{a.sizes.x, a.sizes.y, a.sizes.z}, now{b.sizes.x, b.sizes.y, b.sizes.z};
    int same = 0;
    for (std::size_t i = 0, k = 0; i < 3 && k < 3;)
        if (alike(before[i], now[k], 0.01))
            ++same, ++i, ++k;
        else
            ++(before[i] < now[k] ? i : k);
    return same >= 2;
}
// One that is only longer or shorter may also have moved a little.
bool can_follow(const Plate& a, const Plate& b) {
    return same_shape(a, b) || same_outline(a, b) ||
           shared_room(a.box, b.box, same_section(a, b) ? a.sizes.y / 2 : 0) > 0.1;
}

// Beside its neighbour, in the same place by one of their ends or by the middle: such as a post at the end of a rail.
bool stands_alike(const Box3& a, const Box3& beside_a, const Box3& b, const Box3& beside_b) {
    constexpr double touching = 1e-3, same = 1e-4;
    if (std::max(squared_gap(a, beside_a), squared_gap(b, beside_b)) > touching * touching) return false;
    return std::ranges::all_of(std::array{&Point3::x, &Point3::y, &Point3::z}, [&](auto axis) {
        const auto ways = [axis](const Box3& own, const Box3& other) {
            const double lo = own.lo.*axis, hi = own.hi.*axis, from = other.lo.*axis, to = other.hi.*axis;
            const double mid = (lo + hi) / 2;
            return std::array{lo - from, lo - to, hi - from, hi - to, mid - from, mid - to, mid - (from + to) / 2};
        };
        const auto is_same = [](double x, double y) { return std::abs(x - y) < same; };
        return !std::ranges::equal(ways(a, beside_a), ways(b, beside_b), std::not_fn(is_same));
    });
}

Plate moved(Plate p, const Vector3& by) {
    p.box = {p.box.lo + by, p.box.hi + by};
    p.mass.centre = p.mass.centre + by;
    return p;
}

struct Move {
    Vector3 by;
    double volume; // of the plate that may have made it
};
// The way that most plates have gone together: more than half of them, or of their volume where one is much larger than
// the others; of two that lie side by side, each may have become as wide as the other was. Of two such ways the larger
// plates went the right one, and else the shorter one is.
Vector3 common_way(const std::vector<Plate>& old, const std::vector<Plate>& now) {
    std::vector<Move> moves;
    for (const Plate& b : now)
        for (const auto& is_alike : {same_shape, same_outline}) { // as another only where none has kept its shape
            const std::size_t before = moves.size();
            for (const Plate& a : old)
                if (leans_alike(a, b) && is_alike(a, b))
                    moves.push_back({b.mass.centre - a.mass.centre, a.mass.amount});
            if (moves.size() > before) break;
        }
    // Equal plates stand in rows: aslant to these hardly two ways look alike.
    const auto aslant = [](const Move& w) { return dot(w.by, {0.523, 0.731, 0.438}); };
    std::ranges::sort(moves, {}, aslant);
    constexpr double near = 1e-4;
    double whole = 0;
    for (const Plate& p : old) whole += p.mass.amount;
    const auto went = [&](const Vector3& by) { // how many, and their share of the volume, in hundredths
        const double at = aslant({by, 0});
        const auto end = std::ranges::upper_bound(moves, at + near, {}, aslant);
        std::size_t count = 0;
        double volume = 0; // plates that hardly differ in size count alike, and then the shorter way does
        for (auto w = std::ranges::lower_bound(moves, at - near, {}, aslant); w != end; ++w)
            if (length(w->by - by) < near) ++count, volume += w->volume;
        return std::pair(count, std::round(100 * volume / whole));
    };
    std::vector<double> volumes = each(old, [](const Plate& p) { return p.mass.amount; });
    std::ranges::sort(volumes, std::greater{});
    const bool one_stands_out = volumes.size() > 1 && volumes[0] > 2 * volumes[1];
    Vector3 best{0, 0, 0}, last = best;
    auto most = went(best);
    for (const Move& m : moves) {
        if (length(m.by - last) < 1e-3 * near) continue;
        last = m.by;
        const auto those = went(m.by);
        const bool is_common =
            2 * those.first > std::min(old.size(), now.size()) || (those.second > 50 && one_stands_out);
        if (is_common && (those > most || (those == most && length(m.by) < length(best)))) best = m.by, most = those;
    }
    return best;
}

// Plates that have not found each other yet.
struct Others {
    std::vector<std::size_t> old, now;
};

// Those that stand where they stood find themselves.
void take(Others& others, Successors& found, const std::vector<Plate>& old, const std::vector<Plate>& now) {
    std::erase_if(others.old, [&](std::size_t i) {
        auto nearest = others.now.end();
        for (auto k = others.now.begin(); k != others.now.end(); ++k)
            if (nearly_same_place(old[i], now[*k]) &&
                (nearest == others.now.end() || way(old[i], now[*k]) < way(old[i], now[*nearest])))
                nearest = k;
        if (nearest == others.now.end()) return false;
        found.emplace_back(i, *nearest);
        others.now.erase(nearest);
        return true;
    });
}

// Equal plates, such as the ribs of a panel, that are as many as they were.
void take_rows(Others& others, Successors& found, const std::vector<Plate>& old, const std::vector<Plate>& now) {
    const auto equal_to = [](const Plate& p, const std::vector<std::size_t>& among, const std::vector<Plate>& plates) {
        std::vector<std::size_t> out;
        std::ranges::copy_if(among, std::back_inserter(out), [&](std::size_t i) {
            return leans_alike(p, plates[i]) && (same_shape(p, plates[i]) || same_outline(p, plates[i]));
        });
        return out;
    };
    std::set<std::size_t> seen;
    for (const std::size_t first : std::vector(others.old)) {
        if (seen.contains(first)) continue;
        const auto before = equal_to(old[first], others.old, old), after = equal_to(old[first], others.now, now);
        seen.insert(before.begin(), before.end());
        if (before.size() < 2) continue;
        const auto centres_of = [](const std::vector<std::size_t>& some, const std::vector<Plate>& plates) {
            std::vector<Point3> out;
            for (const std::size_t i : some) out.push_back(plates[i].mass.centre);
            return out;
        };
        const std::vector<int> partners = pair_alike(centres_of(before, old), centres_of(after, now), 1e-4);
        for (std::size_t i = 0; i < before.size(); ++i) {
            if (partners[i] < 0) continue;
            found.emplace_back(before[i], after[partners[i]]);
            std::erase(others.old, before[i]), std::erase(others.now, after[partners[i]]);
        }
    }
}

// Those that stand beside a plate that is found as they did before; and then those beside them.
void take_beside(Others& others, Successors& found, const std::vector<Plate>& old, const std::vector<Plate>& now) {
    for (std::size_t n = 0; n < found.size(); ++n)
        std::erase_if(others.old, [&](std::size_t i) {
            const auto [before, after] = found[n];
            const auto same = std::ranges::find_if(others.now, [&](std::size_t k) {
                return stands_alike(old[i].box, old[before].box, now[k].box, now[after].box);
            });
            if (same == others.now.end()) return false;
            found.emplace_back(i, *same);
            others.now.erase(same);
            return true;
        });
}

// Where all others have kept their places in the file, one of another section that has moved, too, has kept its own.
void take_in_order(Others& others, Successors& found, const std::vector<Plate>& old, const std::vector<Plate>& now) {
    const auto has_kept_size = [&](std::size_t i) {
        const Vector3 &a = old[i].sizes, &b = now[i].sizes;
        return alike(a.x, b.x, 0.5) && alike(a.y, b.y, 0.5) && alike(a.z, b.z, 0.5) && leans_alike(old[i], now[i]);
    };
    if (old.size() != now.size() || others.old != others.now || 2 * found.size() < old.size() ||
        !std::ranges::all_of(found, [](const auto& pair) { return pair.first == pair.second; }))
        return;
    for (const std::size_t i : others.old)
        if (has_kept_size(i)) found.emplace_back(i, i);
}

// Plates that stand in their places, or have moved together with most others, are their own successors. Of the rest as
// many as possible keep their shape; then they move and grow as little as possible, and where that is equally good they
// keep their order.
Successors best_match(const std::vector<Plate>& old, const std::vector<Plate>& now, const Others& all) {
    std::vector<Plate> together;
    for (const Vector3 by = common_way(old, now); const Plate& p : old) together.push_back(moved(p, by));

    Successors found;
    Others others = all;
    take_rows(others, found, together, now);
    for (const auto& from : {together, old}) take(others, found, from, now);
    // Where most have changed, such as all bars of a rack that got wider and higher, the few that stand where one stood
    // before may have come there by chance.
    const bool most_changed = 2 * found.size() < std::min(all.old.size(), all.now.size());
    if (most_changed) found.clear(), others = all;

    double longest = 0;
    for (const std::size_t i : all.old)
        for (const std::size_t k : all.now) longest = std::max(longest, way(old[i], now[k]));
    const auto count = static_cast<double>(std::max(old.size(), now.size()));
    const auto follows = [&](std::size_t i, std::size_t k) {
        return old.size() == 1 || can_follow(old[i], now[k]) || can_follow(together[i], now[k]) ||
               (most_changed && same_section(old[i], now[k]));
    };
    const auto cost = [&](std::size_t i, std::size_t k) {
        if (!follows(i, k)) return 2 * count * longest;
        const double off = (static_cast<double>(i) - static_cast<double>(k)) / count;
        return way(old[i], now[k]) + nowhere * 100 * off * off + (same_shape(old[i], now[k]) ? 0 : count * longest);
    };
    const std::vector<std::size_t> partners =
        cheapest_pairs(std::max(others.old.size(), others.now.size()), [&](std::size_t i, std::size_t k) {
            return i < others.old.size() && k < others.now.size() ? cost(others.old[i], others.now[k]) : 0;
        });
    for (std::size_t i = 0; i < others.old.size(); ++i)
        if (partners[i] < others.now.size() && follows(others.old[i], others.now[partners[i]]))
            found.emplace_back(others.old[i], others.now[partners[i]]);
    for (const auto& [i, k] : found) std::erase(others.old, i), std::erase(others.now, k);
    take_beside(others, found, old, now);
    take_in_order(others, found, old, now);
    return found;
}

// By names that stand for one plate each. Names that only count plates tell no more than their order does.
std::map<std::string, std::size_t> names_of(const std::vector<Plate>& plates) {
    std::map<std::string, std::size_t> named;
    std::map<std::string, int> uses; // of a name without its number
    const auto stem = [](const std::string& name) { return name.substr(0, name.find_last_not_of("0123456789") + 1); };
    for (std::size_t i = 0; i < plates.size(); ++i) {
        named[plates[i].name] = i;
        ++uses[stem(plates[i].name)];
    }
    std::erase_if(named, [&](const auto& n) { return uses[stem(n.first)] > 1; });
    return named;
}
} // namespace

Successors KYR::successors(const std::vector<NamedPlate>& before, const std::vector<NamedPlate>& after) {
    const View then = best_view(before);
    const std::vector<Plate>& old = then.plates;
    const std::vector<Plate> now = seen_in(then.frame, after);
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
    const Successors rest = best_match(old, now, {others(old.size(), known), others(now.size(), taken)});
    found.insert(found.end(), rest.begin(), rest.end());
    return found;
}
