// Pairs the faces of two bodies from the surest evidence to the weakest, and leaves open what the evidence does not tell.
//
// Faces in the same place with the same size are the same. For the others their surroundings count: a face is coloured by
// its kind and by the colours of its neighbours, again and again, and a colour that one face before and one face now have
// to themselves makes a pair. Every pair found singles out more faces round it. Equal ribs and holes keep equal colours;
// there the nearest wins, when no other is nearly as near.
#include "host/feature/face_pairing.h"
#include "host/kernel/curve.h"
#include "host/kernel/measure.h"
#include <algorithm>
#include <map>

namespace KYR {
namespace {
constexpr double same_place = 1e-6, same_size = 1e-6, same_direction = 0.9998; // metres, relative, cosine of one degree
constexpr double clearly_nearer = 10; // a wrong face is worse than none

class Pairer {
  public:
    Pairer(const std::vector<FaceLook>& before, const std::vector<FaceLook>& now)
        : m_faces{&before, &now}, m_partner{std::vector<int>(before.size(), -1), std::vector<int>(now.size(), -1)} {}

    Pairing run() {
        pair_known();
        sort_kinds();
        if (!is_told_by_surroundings()) pair_unmoved();
        do
            while (pair_by_surroundings()) {}
        while (pair_by_likeness());
        return {m_partner[1], m_unclear};
    }

  private:
    using Colours = std::array<std::vector<int>, 2>;
    using Group = std::array<std::vector<int>, 2>; // faces of one colour without a partner, before and now

    int size(int side) const { return static_cast<int>(m_faces[side]->size()); }
    const FaceLook& face(int side, int i) const { return (*m_faces[side])[static_cast<std::size_t>(i)]; }
    int& partner(int side, int i) { return m_partner[side][static_cast<std::size_t>(i)]; }
    void pair(int before, int now) {
        partner(0, before) = now;
        partner(1, now) = before;
    }

    void pair_known() {
        std::map<int, int> by_number;
        for (int i = 0; i < size(0); ++i)
            if (face(0, i).known >= 0) by_number.emplace(face(0, i).known, i);
        for (int i = 0; i < size(1); ++i)
            if (const auto k = by_number.find(face(1, i).known); k != by_number.end() && partner(0, k->second) < 0) pair(k->second, i);
    }
    void pair_unmoved() {
        std::multimap<double, int> by_area;
        for (int i = 0; i < size(0); ++i)
            if (partner(0, i) < 0 && face(0, i).known < 0) by_area.emplace(face(0, i).area(), i);
        for (int i = 0; i < size(1); ++i) {
            if (partner(1, i) >= 0 || face(1, i).known >= 0) continue;
            const double a = face(1, i).area();
            for (auto c = by_area.lower_bound(a * (1 - same_size)); c != by_area.end() && c->first <= a * (1 + same_size); ++c)
                if (partner(0, c->second) < 0 && looks_the_same(face(0, c->second), face(1, i))) {
                    pair(c->second, i);
                    break;
                }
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
    }

    // Colours after each step of refinement: first the kind alone, at the end as much of the surroundings as tells anything.
    std::vector<Colours> colour() {
        std::vector<Colours> steps{m_kinds};
        const int paired = static_cast<int>(m_kinds[0].size() + m_kinds[1].size());
        for (int side : {0, 1})
            for (int i = 0; i < size(side); ++i)
                if (const int p = partner(side, i); p >= 0) steps[0][side][static_cast<std::size_t>(i)] = paired + (side == 0 ? i : p);
        for (std::size_t count = 0;;) {
            std::map<std::vector<int>, int> numbers;
            Colours next;
            for (int side : {0, 1})
                for (int i = 0; i < size(side); ++i) {
                    std::vector<int> key;
                    for (const int n : face(side, i).neighbours) key.push_back(steps.back()[side][static_cast<std::size_t>(n)]);
                    std::sort(key.begin(), key.end());
                    key.push_back(steps.back()[side][static_cast<std::size_t>(i)]);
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
            for (int i = 0; i < size(side); ++i)
                if (partner(side, i) < 0 && face(side, i).known < 0) groups[colours[side][static_cast<std::size_t>(i)]][side].push_back(i);
        return groups;
    }
    bool is_told_by_surroundings() {
        const auto groups = open_groups(colour().back());
        return std::all_of(groups.begin(), groups.end(), [](const auto& g) { return g.second[0].size() == 1 && g.second[1].size() == 1; });
    }
    bool pair_by_surroundings() {
        const auto steps = colour();
        for (auto colours = steps.rbegin(); colours != steps.rend(); ++colours) {
            bool found = false;
            for (const auto& [colour, group] : open_groups(*colours)) {
                if (group[0].size() != 1 || group[1].size() != 1) continue;
                // The only flat face that looks up is not always the same one: its neighbours must bear it out.
                if (colours == steps.rend() - 1 && !keeps_neighbours(group[0][0], group[1][0])) continue;
                pair(group[0][0], group[1][0]);
                found = true;
            }
            if (found) return true;
        }
        return false;
    }
    bool keeps_neighbours(int before, int now) {
        const auto& there = face(1, now).neighbours;
        const auto& all = face(0, before).neighbours;
        const auto kept = std::count_if(all.begin(), all.end(), [&](int n) {
            return partner(0, n) >= 0 && std::find(there.begin(), there.end(), partner(0, n)) != there.end();
        });
        return 2 * kept >= static_cast<std::ptrdiff_t>(all.size());
    }

    double distance(int before, int now) const { return Math::distance(face(0, before).centre(), face(1, now).centre()); }
    bool has_size(int before, int now) const {
        const double a = face(0, before).area(), b = face(1, now).area();
        return std::abs(a - b) <= same_size * std::max(a, b);
    }
    bool has_place(int before, int now) const { // of a flat face: its plane
        const Vector3 way = face(1, now).centre() - face(0, before).centre(), normal = face(0, before).normal;
        return (length(normal) == 0 ? length(way) : std::abs(dot(way, normal))) <= same_place;
    }
    // Those of the group that the face could be now. None when its size points to one and its place to another.
    std::vector<int> candidates(int before, const Group& group, bool weak) {
        std::vector<int> all, sized, placed, both;
        for (const int n : group[1]) {
            if (partner(1, n) >= 0 || (weak && !keeps_neighbours(before, n))) continue;
            all.push_back(n);
            if (has_size(before, n)) sized.push_back(n);
            if (has_place(before, n)) placed.push_back(n);
        }
        std::set_intersection(sized.begin(), sized.end(), placed.begin(), placed.end(), std::back_inserter(both));
        if (!sized.empty() && !placed.empty()) return both;
        return !sized.empty() ? sized : !placed.empty() ? placed : all;
    }
    bool pair_by_likeness() {
        m_unclear.assign(m_faces[0]->size(), false);
        const auto steps = colour();
        for (auto colours = steps.rbegin(); colours != steps.rend(); ++colours) {
            bool found = false;
            for (const auto& [colour, group] : open_groups(*colours)) {
                if (group[0].empty() || group[1].empty()) continue;
                std::map<int, std::vector<int>> now_of, before_of;
                for (const int b : group[0])
                    for (const int n : now_of[b] = candidates(b, group, colours != steps.rbegin())) before_of[n].push_back(b);
                for (const int b : group[0]) {
                    const auto& options = now_of[b];
                    const auto n = std::min_element(options.begin(), options.end(), [&](int x, int y) { return distance(b, x) < distance(b, y); });
                    if (n != options.end() && partner(1, *n) < 0 && is_clear(b, *n, options, before_of[*n])) {
                        pair(b, *n);
                        found = true;
                    } else if (n != options.end() || colours == steps.rbegin()) m_unclear[static_cast<std::size_t>(b)] = true;
                }
            }
            if (found) return true;
        }
        return false;
    }
    bool is_clear(int before, int now, const std::vector<int>& options, const std::vector<int>& rivals) const {
        const double d = std::max(distance(before, now), same_place) * clearly_nearer;
        return std::all_of(options.begin(), options.end(), [&](int n) { return n == now || distance(before, n) >= d; }) &&
               std::all_of(rivals.begin(), rivals.end(), [&](int b) { return b == before || distance(b, now) >= d; });
    }

    std::array<const std::vector<FaceLook>*, 2> m_faces;
    std::array<std::vector<int>, 2> m_partner;
    Colours m_kinds;
    std::vector<bool> m_unclear; // by place before
};
} // namespace

FaceLook::FaceLook(BV_ENTITY_t face) : m_face(face) {
    const BV_ENTITY_t surface = BV_FACE_ask_surf(face);
    kind = static_cast<int>(BV_ENTITY_ask_class(surface));
    BV_ENTITY_delete(surface);
    if (kind == static_cast<int>(BV_CLASS::plane)) normal = BVP_FACE_GetMidFaceNormal(face).normal;
    else if (BV_FACE_is_reversed(face)) kind = -kind; // a hole is no bolt
}
void FaceLook::measure() const {
    if (m_area >= 0) return;
    const BV_mass mass = BV_TOPOL_eval_mass_props(m_face);
    m_centre = mass.centre;
    m_area = mass.amount;
}
bool looks_the_same(const FaceLook& a, const FaceLook& b) {
    return a.kind == b.kind && Math::distance(a.centre(), b.centre()) <= same_place &&
           std::abs(a.area() - b.area()) <= same_size * std::max(a.area(), b.area()) &&
           (length(a.normal) == 0 || dot(a.normal, b.normal) > same_direction);
}

Pairing pair_faces(const std::vector<FaceLook>& before, const std::vector<FaceLook>& now) { return Pairer(before, now).run(); }
} // namespace KYR
