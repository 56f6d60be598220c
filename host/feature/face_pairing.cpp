// Pairs the faces of two bodies from the surest evidence to the weakest, and leaves open what the evidence does not
// tell.
//
// Faces in the same place with the same size are the same. For the others their surroundings count: a face is coloured
// by its kind and by the colours of its neighbours, again and again, and a colour that one face before and one face now
// have to themselves makes a pair. Every pair found singles out more faces round it. But a twin, another face of the
// same kind and size, could have come from elsewhere: then the faces must have moved together, or hardly at all.
// A body that was turned as a whole is known by its shape.
#include "host/feature/face_pairing.h"
#include "host/geometry/curve.h"
#include "host/kernel/curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/math/box_tree.h"
#include "host/math/pairs.h"
#include "host/math/unit.h"
#include <algorithm>
#include <map>

namespace KYR {
namespace {
constexpr double same_place = 1e-6, same_size = 1e-6, same_direction = 0.9998; // metres, relative, cosine of one degree
constexpr double clearly_nearer = 10;                                          // a wrong face is worse than none
constexpr double widest_turn = 45 * degrees; // beyond it a square plate might as well have turned the other way

class Pairer {
  public:
    Pairer(const std::vector<FaceLook>& before, const std::vector<FaceLook>& now)
        : m_faces{&before, &now}, m_partner{std::vector<int>(before.size(), -1), std::vector<int>(now.size(), -1)} {}

    Pairing run() {
        for (int side : {0, 1})
            for (const FaceLook& f : *m_faces[side]) grow(m_boxes[side], f.box());
        pair_known();
        pair_moved();
        pair_equal();
        m_unclear.assign(m_faces[0]->size(), false);
        if (open_faces(0).empty() || open_faces(1).empty()) return {m_partner[1], m_partner[0], m_unclear};
        sort_kinds();
        pair_outlines();
        while (pair_pieces() || pair_nearest() || pair_grown()) {}
        return {m_partner[1], m_partner[0], m_unclear};
    }

  private:
    using Colours = std::array<std::vector<int>, 2>;
    using Group = std::array<std::vector<int>, 2>; // faces of one colour without a partner, before and now

    int size(int side) const { return static_cast<int>(m_faces[side]->size()); }
    const FaceLook& face(int side, int i) const { return (*m_faces[side])[i]; }
    int& partner(int side, int i) { return m_partner[side][i]; }
    bool is_open(int side, int i) { return partner(side, i) < 0 && face(side, i).known < 0; }
    template <class Fits> std::vector<int> open_faces(int side, const Fits& fits) {
        std::vector<int> out;
        for (int i = 0; i < size(side); ++i)
            if (is_open(side, i) && fits(i)) out.push_back(i);
        return out;
    }
    std::vector<int> open_faces(int side) {
        return open_faces(side, [](int) { return true; });
    }
    void pair(int before, int now) {
        partner(0, before) = now;
        partner(1, now) = before;
    }

    void pair_known() {
        std::map<int, int> by_number;
        for (int i = 0; i < size(0); ++i)
            if (face(0, i).known >= 0) by_number.emplace(face(0, i).known, i);
        for (int i = 0; i < size(1); ++i)
            if (const auto k = by_number.find(face(1, i).known); k != by_number.end() && partner(0, k->second) < 0)
                pair(k->second, i);
    }
    // One side of a body that went somewhere as a whole may lie where another one lay.
    void pair_moved() {
        const Vector3 way = m_boxes[1].lo - m_boxes[0].lo;
        if (size(0) != size(1) || length(way) <= same_place ||
            Math::distance(m_boxes[0].hi + way, m_boxes[1].hi) > same_place)
            return;
        std::vector<int> now;
        for (const FaceLook& f : *m_faces[0]) {
            const auto is_it = [&](const FaceLook& other) {
                return other.kind == f.kind && Math::distance(f.centre() + way, other.centre()) <= same_place &&
                       std::abs(other.area() - f.area()) <= same_size * f.area();
            };
            const auto there = std::ranges::find_if(*m_faces[1], is_it);
            if (there == m_faces[1]->end()) return;
            now.push_back(static_cast<int>(there - m_faces[1]->begin()));
        }
        for (int i = 0; i < size(0); ++i)
            if (is_open(0, i) && is_open(1, now[i])) pair(i, now[i]);
    }
    // Faces that are equal to this one, of a list in the order of their areas.
    std::vector<int> equal_to(const FaceLook& f, int side, const std::vector<int>& by_area) {
        const auto area = [&](int i) { return face(side, i).area(); };
        std::vector<int> out;
        for (auto i = std::ranges::lower_bound(by_area, f.area() * (1 - same_size), {}, area);
             i != by_area.end() && area(*i) <= f.area() * (1 + same_size); ++i)
            if (const FaceLook& other = face(side, *i);
                is_open(side, *i) && other.kind == f.kind &&
                (length(f.normal) == 0 || dot(other.normal, f.normal) > same_direction))
                out.push_back(*i);
        return out;
    }
    // The walls of a row of holes are equal: most lie where they lay, or the row has moved or was stretched.
    void pair_equal() {
        std::array<std::vector<int>, 2> by_area;
        for (int side : {0, 1}) {
            by_area[side] = open_faces(side);
            std::ranges::sort(by_area[side], {}, [&](int i) { return face(side, i).area(); });
        }
        std::vector<bool> seen(m_faces[0]->size());
        for (const int first : by_area[0]) {
            if (seen[first] || !is_open(0, first)) continue;
            const std::vector<int> before = equal_to(face(0, first), 0, by_area[0]),
                                   now = equal_to(face(0, first), 1, by_area[1]);
            for (const int b : before) seen[b] = true;
            pair_all(before, now);
        }
    }
    bool pair_all(const std::vector<int>& before, const std::vector<int>& now) {
        std::array<std::vector<Point3>, 2> centres;
        for (const int b : before) centres[0].push_back(face(0, b).centre());
        for (const int n : now) centres[1].push_back(face(1, n).centre());
        const std::vector<int> partners = pair_alike(centres[0], centres[1], same_place);
        bool found = false;
        for (std::size_t i = 0; i < before.size(); ++i)
            if (partners[i] >= 0 && !leaves_neighbours(before[i], now[partners[i]]))
                pair(before[i], now[partners[i]]), found = true;
        return found;
    }
    // Beyond a notch that stayed where it was, there is by chance a face of the same size now.
    bool leaves_neighbours(int before, int now) {
        const auto& there = face(1, now).neighbours;
        bool leaves = false;
        for (const int n : face(0, before).neighbours) {
            if (partner(0, n) < 0) continue;
            if (std::ranges::count(there, partner(0, n))) return false;
            leaves = true;
        }
        return leaves;
    }

    // A flat face that ends where it ended is the same one, whatever holes it has now.
    void pair_outlines() {
        const auto same_outline = [&](int b, int n) {
            const Box3 &before = face(0, b).box(), &now = face(1, n).box();
            return length(face(0, b).normal) > 0 && m_kinds[0][b] == m_kinds[1][n] &&
                   Math::distance(before.lo, now.lo) <= same_place && Math::distance(before.hi, now.hi) <= same_place;
        };
        for (const int b : open_faces(0)) {
            const std::vector<int> same = open_faces(1, [&](int n) { return same_outline(b, n); });
            if (same.size() == 1 && open_faces(0, [&](int other) { return same_outline(other, same[0]); }).size() == 1)
                pair(b, same[0]);
        }
    }

    // One number for each kind of surface and, of flat faces, each direction.
    void sort_kinds() {
        std::vector<const FaceLook*> kinds;
        for (int side : {0, 1})
            for (int i = 0; i < size(side); ++i) {
                const FaceLook& f = face(side, i);
                const auto k = std::find_if(kinds.begin(), kinds.end(), [&](const FaceLook* x) {
                    return x->kind == f.kind && (length(f.normal) == 0 || dot(x->normal, f.normal) > same_direction);
                });
                m_kinds[side].push_back(static_cast<int>(k - kinds.begin()));
                if (k == kinds.end()) kinds.push_back(&f);
            }
        join_turned(kinds);
    }
    // The sides of a plate that leans more now: a direction that is gone goes on in the new one that is nearest to it.
    void join_turned(const std::vector<const FaceLook*>& kinds) {
        std::array<std::vector<int>, 2> alone; // flat kinds that only one of the bodies has
        for (int k = 0; k < static_cast<int>(kinds.size()); ++k)
            for (int side : {0, 1})
                if (length(kinds[k]->normal) > 0 && std::ranges::count(m_kinds[side], k) &&
                    !std::ranges::count(m_kinds[1 - side], k))
                    alone[side].push_back(k);
        const auto nearness = [&](int a, int b) { return dot(kinds[a]->normal, kinds[b]->normal); };
        const auto nearest = [&](int side, int k) {
            return *std::ranges::max_element(alone[side], {}, [&](int other) { return nearness(k, other); });
        };
        if (alone[0].empty() || alone[1].empty()) return;
        for (const int before : alone[0])
            if (const int now = nearest(1, before);
                nearest(0, now) == before && nearness(before, now) > std::cos(widest_turn))
                std::ranges::replace(m_kinds[1], now, before);
    }

    // Colours after each step of refinement: first the kind alone, at the end as much of the surroundings as tells
    // anything.
    std::vector<Colours> colour() {
        std::vector<Colours> steps{m_kinds};
        const int paired = static_cast<int>(m_kinds[0].size() + m_kinds[1].size());
        for (int side : {0, 1})
            for (int i = 0; i < size(side); ++i)
                if (const int p = partner(side, i); p >= 0) steps[0][side][i] = paired + (side == 0 ? i : p);
        for (std::size_t count = 0;;) {
            std::map<std::vector<int>, int> numbers;
            Colours next;
            for (int side : {0, 1})
                for (int i = 0; i < size(side); ++i) {
                    std::vector<int> key;
                    for (const int n : face(side, i).neighbours) key.push_back(steps.back()[side][n]);
                    std::sort(key.begin(), key.end());
                    key.push_back(steps.back()[side][i]);
                    next[side].push_back(numbers.emplace(key, static_cast<int>(numbers.size())).first->second);
                }
            if (numbers.size() <= count) return steps;
            count = numbers.size();
            steps.push_back(std::move(next));
        }
    }

    std::map<int, Group> open_groups(const Colours& colours) {
        std::map<int, Group> groups;
        for (int side : {0, 1})
            for (const int i : open_faces(side)) groups[colours[side][i]][side].push_back(i);
        return groups;
    }
    bool keeps_neighbours(int before, int now) {
        const auto& there = face(1, now).neighbours;
        const auto& all = face(0, before).neighbours;
        const auto kept = std::count_if(all.begin(), all.end(), [&](int n) {
            return partner(0, n) >= 0 && std::find(there.begin(), there.end(), partner(0, n)) != there.end();
        });
        return 2 * kept >= static_cast<std::ptrdiff_t>(std::min(all.size(), there.size())); // one may have been divided
    }

    bool is_twin(int before, int now) const {
        const double a = face(0, before).area(), b = face(1, now).area();
        return m_kinds[0][before] == m_kinds[1][now] && std::abs(a - b) <= same_size * std::max(a, b);
    }

    // Of a bent face its pieces lie within its box.
    bool is_on_surface(int side, int whole, int piece) const {
        const FaceLook &a = face(side, whole), &b = face(1 - side, piece);
        if (m_kinds[side][whole] != m_kinds[1 - side][piece]) return false;
        if (length(a.normal) > 0) return std::abs(dot(b.centre() - a.centre(), a.normal)) <= same_place;
        Box3 both = a.box();
        grow(both, b.box());
        return b.area() < a.area() && Math::distance(both.lo, a.box().lo) <= same_place &&
               Math::distance(both.hi, a.box().hi) <= same_place;
    }
    // A flat face that reaches over its old place, such as that of an end whose relief was closed.
    bool pair_grown() {
        const auto lie_on_each_other = [&](int b, int n) {
            return length(face(0, b).normal) > 0 && is_on_surface(0, b, n) &&
                   squared_gap(face(0, b).box(), face(1, n).box()) == 0;
        };
        for (const int b : open_faces(0)) {
            const std::vector<int> same = open_faces(1, [&](int n) { return lie_on_each_other(b, n); });
            if (same.size() == 1 && keeps_neighbours(b, same[0]) &&
                open_faces(0, [&](int other) { return lie_on_each_other(other, same[0]); }).size() == 1) {
                pair(b, same[0]);
                return true;
            }
        }
        return false;
    }

    // A face that something new divides: its pieces lie on its surface and have most of its neighbours. Without what
    // divided them, they are one face again.
    bool pair_pieces() { return pair_pieces_of(0) || pair_pieces_of(1); }
    bool pair_pieces_of(int side) { // on which the face is whole
        const auto were_one = [&](int a, int b) {
            return face(0, a).divided >= 0 && face(0, a).divided == face(0, b).divided;
        };
        for (const int whole : open_faces(side)) {
            const std::vector<int> pieces = open_faces(1 - side, [&](int p) {
                return is_on_surface(side, whole, p) &&
                       (side == 0 ? keeps_neighbours(whole, p) : keeps_neighbours(p, whole));
            });
            if (pieces.size() < 2) continue;
            bool alone = open_faces(side, [&](int other) { return is_on_surface(side, other, pieces[0]); }).size() == 1;
            if (side == 1) // else they might as well have been two faces from the start
                for (const int p : pieces) alone = alone && were_one(p, pieces[0]);
            if (!alone) continue;
            for (const int p : pieces) side == 0 ? pair(whole, p) : pair(p, whole);
            return true;
        }
        return false;
    }

    // How far the ends of a face went, as seen from where they lay or from either end of the body: a tube that became
    // longer or thicker, or lies elsewhere, keeps its outer and inner sides, though their centres are far away.
    double distance(int before, int now) const {
        const Box3 &b = face(0, before).box(), &n = face(1, now).box();
        double sum = 0;
        for (const auto axis : {&Point3::x, &Point3::y, &Point3::z}) {
            const auto way = [axis](const Point3& from, const Point3& to) { return to.*axis - from.*axis; };
            const double low = way(m_boxes[0].lo, m_boxes[1].lo), high = way(m_boxes[0].hi, m_boxes[1].hi);
            for (const double went : {way(b.lo, n.lo), way(b.hi, n.hi)}) {
                const double least = std::min({std::abs(went), std::abs(went - low), std::abs(went - high)});
                sum += least * least;
            }
        }
        return std::min(std::sqrt(sum / 2), Math::distance(face(0, before).centre(), face(1, now).centre()));
    }
    // Where another face of before is lost, much nearer, that one has got another shape: a round hole has become a
    // slot, and the slot far from it a round hole.
    bool is_beyond_another(int before, int now) {
        constexpr double much_nearer = 3;
        for (int b = 0; b < size(0); ++b)
            if (b != before && is_open(0, b) && much_nearer * distance(b, now) < distance(before, now)) return true;
        return false;
    }
    bool pair_nearest() {
        m_unclear.assign(m_faces[0]->size(), false);
        const auto steps = colour();
        for (auto colours = steps.rbegin(); colours != steps.rend(); ++colours) {
            const bool is_kind_alone = colours == steps.rend() - 1;
            bool found = false;
            for (const auto& [colour, group] : open_groups(*colours)) {
                // The only flat face that looks up is not always the same one: its neighbours must bear it out.
                const bool are_sure =
                    colours == steps.rbegin() || (!is_kind_alone && group[0].size() == 1 && group[1].size() == 1);
                const auto may_be = [&](int b, int n) {
                    return is_open(0, b) && is_open(1, n) && (are_sure || keeps_neighbours(b, n));
                };
                // A row may have changed its sizes, too, such as slots in a plate that is thicker now.
                if (colours == steps.rbegin() && group[0].size() > 1 && group[0].size() == group[1].size()) {
                    found = pair_all(group[0], group[1]) || found;
                    continue;
                }
                for (const int b : group[0]) {
                    std::vector<int> options, rivals;
                    std::copy_if(group[1].begin(), group[1].end(), std::back_inserter(options),
                                 [&](int n) { return may_be(b, n); });
                    if (options.empty()) continue;
                    const int n = *std::min_element(options.begin(), options.end(),
                                                    [&](int x, int y) { return distance(b, x) < distance(b, y); });
                    std::copy_if(group[0].begin(), group[0].end(), std::back_inserter(rivals),
                                 [&](int o) { return may_be(o, n); });
                    // Twins: others that the face before could be now, and that the face now could have been.
                    for (const int t : open_faces(1, [&](int other) { return is_twin(b, other); }))
                        options.push_back(t);
                    for (const int t : open_faces(0, [&](int other) { return is_twin(other, n); })) rivals.push_back(t);
                    const double far = std::max(distance(b, n), same_place) * clearly_nearer;
                    if (std::all_of(options.begin(), options.end(),
                                    [&](int o) { return o == n || distance(b, o) >= far; }) &&
                        std::all_of(rivals.begin(), rivals.end(),
                                    [&](int r) { return r == b || distance(r, n) >= far; }) &&
                        !is_beyond_another(b, n)) {
                        pair(b, n);
                        found = true;
                    } else
                        m_unclear[b] = true;
                }
            }
            if (found) return true;
        }
        return false;
    }

    std::array<const std::vector<FaceLook>*, 2> m_faces;
    std::array<std::vector<int>, 2> m_partner;
    Colours m_kinds;
    std::array<Box3, 2> m_boxes{empty_box, empty_box}; // of the whole bodies
    std::vector<bool> m_unclear;                       // by place before
};
} // namespace

FaceLook::FaceLook(BV_ENTITY_t face) : m_face(face) {
    const BV_ENTITY_t surface = BV_FACE_ask_surf(face);
    kind = static_cast<int>(BV_ENTITY_ask_class(surface));
    BV_ENTITY_delete(surface);
    if (kind == static_cast<int>(BV_CLASS::plane))
        normal = BVP_FACE_GetMidFaceNormal(face).normal;
    else if (BV_FACE_is_reversed(face))
        kind = -kind; // a hole is no bolt
}
FaceLook::FaceLook(BV_ENTITY_t edge, BV_ENTITY_t face) : m_face(edge) {
    if (BV_EDGE_ask_type(edge) == BV_EDGE_TYPE::closed) return;
    const BV_ENTITY_t border = BV_EDGE_curve_on_face(edge, face);
    const CurvePoint at = CurveEvaluator(border).at_share(0.5);
    normal = unit(cross(BVP_FACE_evaluate_normal(face, at.point), at.d1));
    BV_ENTITY_delete(border);
}
void FaceLook::measure() const {
    if (m_area >= 0) return;
    const BV_mass mass = BV_TOPOL_eval_mass_props(m_face);
    m_centre = mass.centre;
    m_area = mass.amount;
}
const Box3& FaceLook::box() const {
    if (!m_box) m_box = BV_TOPOL_find_box(m_face);
    return *m_box;
}
bool looks_the_same(const FaceLook& a, const FaceLook& b) {
    return a.kind == b.kind && Math::distance(a.centre(), b.centre()) <= same_place &&
           std::abs(a.area() - b.area()) <= same_size * std::max(a.area(), b.area()) &&
           (length(a.normal) == 0 || dot(a.normal, b.normal) > same_direction);
}

// ---- a body that was turned, and else is the same -------------------------------------------------------------------

namespace {
double area_of(const std::vector<FaceLook>& faces) { return total(faces, &FaceLook::area); }
Point3 centre_of(const std::vector<FaceLook>& faces) {
    Vector3 sum;
    for (const FaceLook& f : faces) sum = sum + (f.centre() - Point3{}) * f.area();
    return Point3{} + sum / area_of(faces);
}
bool is_flat(const FaceLook& f) { return length(f.normal) > 0; }

// The largest flat face, of those that do not look along another one.
const FaceLook* largest(const std::vector<FaceLook>& faces, const FaceLook* beside = nullptr) {
    const FaceLook* out = nullptr;
    for (const FaceLook& f : faces)
        if (is_flat(f) && (!beside || std::abs(dot(f.normal, beside->normal)) < 0.9) &&
            (!out || f.area() > out->area()))
            out = &f;
    return out;
}

// The smallest turn that brings the directions of the largest flat faces to directions that there are now. Nothing:
// there is none, or it would change the angle between them.
std::optional<Matrix4> turn_between(const std::vector<FaceLook>& before, const std::vector<FaceLook>& now) {
    const auto is_known = [](const FaceLook& f) { return f.known >= 0; };
    const FaceLook *first = largest(before), *second = first ? largest(before, first) : nullptr;
    if (!first || before.size() != now.size() || std::ranges::any_of(before, is_known) ||
        std::abs(area_of(before) - area_of(now)) > same_size * area_of(before))
        return {};
    const auto nearest = [&](const Vector3& to) {
        return std::ranges::max_element(now, {}, [&](const FaceLook& f) { return dot(f.normal, to); })->normal;
    };
    const Vector3 a = nearest(first->normal);
    Vector3 axis = cross(first->normal, a);
    if (!second && VEC3_unitize(axis) == 0) return {};
    const Vector3 b = second ? nearest(second->normal) : axis, beside = second ? second->normal : axis;
    if (std::min(dot(first->normal, a), dot(beside, b)) > same_direction ||
        dot(first->normal, a) < std::cos(widest_turn) || std::abs(dot(a, b) - dot(first->normal, beside)) > 1e-6)
        return {};
    return MTX4_csys_to_csys(centre_of(before), first->normal, beside, centre_of(now), a, b);
}

// Nothing unless a move brings each face to one that is there now.
std::optional<Pairing> pair_by(const Matrix4& move, const std::vector<FaceLook>& before,
                               const std::vector<FaceLook>& now) {
    Pairing out{std::vector<int>(now.size(), -1), {}, std::vector<bool>(before.size())};
    for (const FaceLook& f : before) {
        const FaceLook image(f.kind, apply(move, f.normal), apply(move, f.centre()), f.area());
        std::size_t n = 0;
        while (n < now.size() && (out.before[n] >= 0 || !looks_the_same(image, now[n]))) ++n;
        if (n == now.size()) return {};
        out.before[n] = static_cast<int>(out.now.size());
        out.now.push_back(static_cast<int>(n));
    }
    return out;
}
} // namespace

Pairing pair_faces(const std::vector<FaceLook>& before, const std::vector<FaceLook>& now) {
    if (const auto turn = turn_between(before, now))
        if (auto pairs = pair_by(*turn, before, now)) return *std::move(pairs);
    return Pairer(before, now).run();
}
} // namespace KYR
