// Judges the runs along which the sides of two plates go on from each other, or turn away: which take a groove weld,
// and how deep.
#include "host/geometry/curve.h"
#include "host/math/groups.h"
#include "host/math/unit.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/base/geometry/loose.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/joint/grooved_side.h"
#include "weld/kinds/needed/stands.h"
#include "weld/kinds/needed/touch.h"
#include <algorithm>
#include <map>

namespace KYR::Weld::Needed {
namespace {
struct Seam {
    Run* run;
    Vector3 out;                      // of both sides
    std::array<BV_ENTITY_t, 2> edge;  // that run there
    std::array<double, 2> slimness{}; // how much broader these are than their plates are thick
    std::array<double, 2> wall{};     // so deep a groove may go into either
    bool is_flush = false;
    int through = 0;             // the plate with the thinner wall, which the groove goes through,
    double deep = HUGE_VAL;      // how thick that is,
    const Run* behind = nullptr; // and what runs behind it

    double length() const { return true_length({run}); }
    double longest_edge() const { return std::max(BVP_EDGE_GetLength(edge[0]), BVP_EDGE_GetLength(edge[1])); }
    bool is_of_bar() const { return 2 * deep >= length(); } // as thick there as it is broad
    bool is_flat() const { return run->is_between_flats(); }
    bool is_mixed() const { return run->side[0]->is_flat != run->side[1]->is_flat; }
    // As the edges of flanges. The end of a plate is narrow beside the side of the other one, and across that nobody
    // misses a short weld.
    bool is_narrow(double leg) const {
        constexpr double rim = 1.75;
        const int slim =
                      std::ranges::count_if(both, [&](int k) { return slimness[k] < rim || run->side[k]->is_end(); }),
                  most = is_missed(length(), leg, Bare::across);
        return slim > most || !is_missed(length(), leg, Bare::at_end);
    }
};
using Chain = std::vector<Seam>;

// Beside the edge, but not through an end that is sawn off aslant, and falls back below it. Such an end leans by less
// than a bevel does, or lies on the other plate, as at the corner of a hopper.
double wall_beside(const Plate& plate, const Plate& other, const Side& side, const Point3& root, const Vector3& way,
                   const Vector3& out) {
    constexpr double farthest = 0.01;
    if (!side.is_flat)
        if (const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(side.face))
            return plate.metal_behind(inside->point, inside->normal);
    const Point3 below = side.nearest(root)->point - out * touching;
    for (double beside = 1e-4;; beside *= 2) {
        const Point3 from = below + way * beside;
        const Skin::Hit far = plate.first_along(from, -out, true);
        const auto lies_on_other = [&] { return other.holds(from - out * (far.way + 10 * touching)); };
        if (far.way == HUGE_VAL || beside > farthest || dot(far.normal, out) < -std::sin(35 * degrees) ||
            (dot(far.normal, out) < -std::sin(15 * degrees) && !lies_on_other()))
            return far.way + touching;
    }
}
void measure(Seam& s, const Plates& plates) {
    const Run& r = *s.run;
    for (const int k : both) {
        const Side& side = *r.side[k];
        s.slimness[k] = side.breadth() * plates[k]->surface / (2 * plates[k]->volume);
    }
    s.is_flush = dot(BVP_FACE_evaluate_normal(r.side[0]->face, r.root),
                     BVP_FACE_evaluate_normal(r.side[1]->face, r.root)) > 0.9999 ||
                 dot(r.way[0], r.way[1]) < -0.9999; // or roundings in line, of which one is tighter
}
const Run* run_behind(const Seam& seam, const Point3& p, const Touch& t, double reach) { // and looks away
    const Run* nearest = nullptr;
    for (const std::vector<Run>* runs : {&t.seams, &t.corners})
        for (const Run& r : *runs)
            for (const Spot& s : r.places)
                if (const double off = distance(s.root, p) - s.length / 2;
                    off < reach && dot(r.at - r.root, seam.out) < 0)
                    reach = off, nearest = &r;
    return nearest;
}
void look_behind(Seam& s, Touch& t) {
    std::array<double, 3> deep;
    for (std::size_t i = 0; i < deep.size(); ++i) { // behind one of the places a web or a rib may stand
        const Spot& p = s.run->place(std::array{0.2, 0.5, 0.8}[i]);
        const std::vector walls = each(both, [&](int k) {
            return wall_beside(*t.plates[k], *t.plates[1 - k], *p.side[k], p.root, p.way[k], s.out);
        });
        s.through = walls[1] < walls[0], deep[i] = walls[s.through];
        const Run* behind = run_behind(s, p.root - s.out * deep[i], t, t.search.fit.play());
        if (behind && (!s.behind || deep[i] < s.deep - touching)) s.behind = behind, s.deep = deep[i];
    }
    std::ranges::sort(deep);
    s.deep = deep[1];
}
void measure_walls(Chain& seams, Touch& t, bool is_bar) { // which takes long
    for (Seam& s : seams)
        for (const int k : both) {
            const double thick = BVP_EDGE_measure_thickness(s.edge[k]);
            s.wall[k] = s.run->side[k]->is_flat ? std::min(thick, s.run->side[k]->breadth()) : thick;
            if (s.deep < 0.8 * s.wall[k]) s.wall[k] = s.deep; // half-lapped flats are thinner there
            if (!is_bar) continue;
            const BV_mass end = std::ranges::max(t.contacts, {}, &Contact::share).side[k]->size();
            s.wall[k] = std::min(thick / 2, 2 * end.amount / end.periphery);
        }
}

// ---- which of them are due ----------------------------------------------------------------------------------------

template <class Test> bool leave(Chain& seams, const char* rule, const Test& test) {
    return std::erase_if(seams, [&](const Seam& s) {
               if (!test(s)) return false;
               s.run->verdict.rule = rule;
               return true;
           }) > 0;
}
Chain all_seams(Touch& t) {
    Chain seams;
    for (Run& r : t.seams) {
        const auto edge_of = [&](const Side* s) {
            return s->edges[static_cast<std::size_t>(BV_range(s->edges, r.root).a.index)];
        };
        seams.push_back({&r, unit(r.normal[0] + r.normal[1]), {edge_of(r.side[0]), edge_of(r.side[1])}});
    }
    return seams;
}
Chain open_seams(Touch& t) {
    Chain seams = all_seams(t);
    leave(seams, "a weld lies there", [](const Seam& s) { return s.run->is_welded; });
    leave(seams, "a wall lies over it, as within a tube", [&](const Seam& s) { // and not only that of a wide shell
        return std::ranges::any_of(both, [&](int k) {
            return s.run->side[k]->is_hollow() ? is_at_most(HoleIn(*t.plates[k], *s.run, k).thickness, for_a_welder)
                                               : t.plates[k]->way_to_surface(s.run->at, s.out) < HUGE_VAL;
        });
    });
    for (Seam& s : seams) measure(s, t.plates), look_behind(s, t);
    leave(seams, "its wall runs out to a sharp edge", [](const Seam& s) { return s.deep < misfit; });
    return seams;
}
bool is_round_bar(const Chain& seams) { // or nearly so, with five sides or more, or roundings between four
    return seams.size() > 4 && std::ranges::all_of(seams, &Seam::is_of_bar);
}
bool is_covered(const Seam& s, Touch& t) { // as below plates that both lie on a third one
    return !t.search.is_in_reach(t.plates, *s.run, true);
}
// A further plate that lies on both sides is put on later, but a rail beside a post that ends at the cap of that leaves
// a corner for a fillet.
bool lies_below(const Seam& s, Touch& t) {
    const auto is_filled = [&](int k) { // a little above that side
        const Point3 p = s.run->at + (s.run->way[k] + s.out) * t.search.fit.leg;
        return NeighboursOf({t.plates[0]->tag, t.plates[1]->tag}, {p, p}).fill(p);
    };
    return is_filled(0) == is_filled(1);
}
bool lies_in_frame(const Side& side, const Plate& plate) {
    return std::ranges::any_of(plate.sides, [&](const Side& foot) {
        return &foot != &side && std::ranges::find_first_of(foot.hole_edges, side.edges) != foot.hole_edges.end();
    });
}
// By a groove weld that has closed the wall from there, or by a fillet in the corner behind an edge. That holds a plate
// which stands on another one, but the flush walls of tubes, frames and profiles are welded from both sides.
bool is_held_behind(const Seam& s, Touch& t, bool is_butted) {
    const auto ends_there = [&](const Neighbour& n) { // and not only in its middle, as that of a web behind its flange
        return IsGrooveWeld(n) && std::ranges::all_of(std::array{0.2, 0.8}, [&](double share) {
                   const Point3 p = s.run->place(share).root - s.out * s.deep;
                   const Skin& weld = t.search.skin(n);
                   return weld.is_near(p, t.search.fit.play()) || weld.holds(p); // up to a thicker plate
               });
    };
    if (std::ranges::any_of(t.welds, ends_there)) return true;
    const Run* r = s.behind;
    if (!r || (!r->is_welded && r->verdict.due != Due::Fillet)) return false;
    constexpr double of_hollow = 3.5; // the walls of tubes are broader, and most flanges
    return !s.is_flush || (is_butted && !s.is_of_bar() && std::ranges::min(s.slimness) < of_hollow &&
                           !lies_in_frame(*r->side[s.through], *t.plates[s.through]) && t.search.is_open_at(*r, {}));
}

// ---- how they hang together ---------------------------------------------------------------------------------------

std::vector<Chain> chains_of(const Chain& seams) {
    const auto are_in_corner = [](const Seam& a,
                                  const Seam& b) { // of tubes, one of them tighter, so that it parts amid
        return a.edge == b.edge && a.run->side == b.run->side;
    };
    return connected_groups(seams, [&](const Seam& a, const Seam& b) {
        return std::ranges::all_of(both, [&](int k) { return a.run->side[k]->hangs_on(*b.run->side[k]); }) &&
               (go_on(*a.run, *b.run) || are_in_corner(a, b));
    });
}
double length_along(const Chain& chain) { // once, though both borders of a step were walked
    const Runs runs = each(chain, &Seam::run);
    const auto runs_on = [&](const Run* r) { return std::abs(dot(r->along, runs[0]->along)) > alike; };
    return std::min(true_length(runs), std::ranges::all_of(runs, runs_on) ? width_of(runs) : HUGE_VAL);
}
double deep_of(const Chain& chain) { return std::ranges::min(chain, {}, &Seam::deep).deep; }
Corner groove_along(const Chain& chain) {
    Corner groove{.place = {chain[chain.size() / 2].run->at, length_along(chain)}, .wall = HUGE_VAL};
    const bool has_flats = std::ranges::any_of(chain, &Seam::is_flat); // between them corners may be thinner
    std::array<std::set<tag_t>, 2> faces;
    for (const Seam& s : chain) {
        for (const int k : both) faces[k].insert({s.run->side[k]->tag, s.run->toe[k]->tag});
        if (s.is_flat() || !has_flats) groove.wall = std::min({groove.wall, s.wall[0], s.wall[1]});
        s.run->verdict.rule = "the sides go on from each other, or turn away";
    }
    for (const Seam& s : chain)
        for (const Seam& t : chain) // round the edge of a solid bar each side has half of it
            if (s.is_flat() && t.is_flat() && std::abs(dot(s.out, t.out)) < hardly)
                groove.wall = std::min(groove.wall, s.length() / 2);
    groove.side.assign(faces[0].begin(), faces[0].end()), groove.ground.assign(faces[1].begin(), faces[1].end());
    return groove;
}
// Each wall is welded through from one side. A thick bar has a groove on either side, for which its breadth is too
// small.
void leave_far_sides(std::vector<Chain>& chains, const Plates& plates) {
    Box3 both = plates[0]->box;
    grow(both, plates[1]->box);
    std::ranges::stable_sort(
        chains, std::greater{}, [&](const Chain& c) { // of two alike the flush one, that outside, or above
            const bool looks_out = dot(c[0].run->at - middle(both.lo, both.hi), c[0].out) > 0;
            return std::tuple(std::llround(length_along(c) / misfit), c[0].run->kind == Between::seam, looks_out,
                              dot(c[0].out, Joints::upwards));
        });
    Chain through;
    for (Chain& chain : chains) {
        leave(chain, "its wall is welded from the other side",
              [&](const Seam& s) { return std::ranges::count(through, s.behind, &Seam::run) > 0; });
        if (!chain.empty() && groove_along(chain).wall > 0.9 * deep_of(chain))
            through.insert(through.end(), chain.begin(), chain.end());
    }
    std::erase_if(chains, &Chain::empty);
}
} // namespace

Seams SeamsBetween(Touch& touch, bool is_butted) {
    Seams found;
    Chain seams = open_seams(touch);
    const bool is_bar = touch.corners.empty() && is_round_bar(seams);
    const auto is_narrow = [&](const Seam& s) { return !is_bar && s.is_narrow(touch.search.fit.leg); };
    const auto are_covered = [&](const Seam& s) { return is_covered(s, touch); };
    leave(seams, "it is narrow or short", [&](const Seam& s) { return s.is_flat() && is_narrow(s); });
    leave(seams, "it is a step", [&](const Seam& s) { return is_butted && !s.is_flush; });
    leave(seams, "a weld holds the wall behind it", [&](const Seam& s) { return is_held_behind(s, touch, is_butted); });
    // No groove weld goes round a corner that is sharp or clipped on one plate and rounded on the other, as between a
    // lid and its tube: the flats beside it have one each.
    const bool has_mixed = leave(seams, "one plate is flat there, and the other round", [all = seams](const Seam& s) {
        return s.is_mixed() && std::ranges::none_of(all, [&](const Seam& t) { // the other corner is only tighter
                   return !t.is_mixed() && !t.is_flat() &&
                          (t.run->side[0] == s.run->side[0] || t.run->side[1] == s.run->side[1]);
               });
    });
    found.leaves_corners = has_mixed && std::ranges::any_of(seams, [&](const Seam& s) {
                               return std::abs(dot(s.out, seams[0].out)) < mostly;
                           });
    measure_walls(seams, touch, is_bar);
    std::vector<Chain> chains;
    for (Chain& chain : chains_of(seams)) { // round hollow sections it goes on below what lies on some of it
        const bool goes_on = !std::ranges::all_of(chain, &Seam::is_flat) && !std::ranges::all_of(chain, are_covered);
        leave(chain, "no torch gets there",
              [&](const Seam& s) { return are_covered(s) && !(goes_on && lies_below(s, touch)); });
        if (!std::ranges::all_of(chain, is_narrow))
            std::ranges::move(chains_of(chain), std::back_inserter(chains)); // a plate may lie across it
    }
    leave_far_sides(chains, touch.plates);
    const auto lies_inside = [](const Chain& chain) { return chain[0].run->side[0]->is_hollow(); };
    if (!std::ranges::all_of(chains, lies_inside)) std::erase_if(chains, lies_inside); // of a shell
    for (const Chain& chain : chains) {
        Corner groove = groove_along(chain);
        const Run* behind = std::ranges::all_of(chain, &Seam::is_of_bar) ? chain[0].behind : nullptr;
        const auto lies_behind = [&](const Chain& other) {
            return &other != &chain && std::ranges::count(other, chain[0].behind, &Seam::run) > 0;
        };
        if ((behind && behind->kind == Between::corner) || // with a fillet
            std::ranges::any_of(chains, lies_behind))
            groove.wall = std::min(groove.wall, deep_of(chain) / 2);
        if (length_along(chain) < 0.9 * groove.wall) continue; // of bars it is as deep
        found.grooves.push_back(groove);
        found.are_flush &= std::ranges::all_of(chain, &Seam::is_flush);
        found.run_past_end |= std::ranges::any_of(
            chain, [&](const Seam& s) { return s.longest_edge() > s.length() + touch.search.fit.play(); });
    }
    return found;
}
Corner GrooveBeyondBevels(Touch& touch) {
    const auto rank = [](const Chain& round) {
        const Run& r = *round[0].run;
        const double deep = dot(r.side[0]->nearest(r.root)->point - r.root, round[0].out);
        return std::pair(std::llround(deep / misfit), dot(round[0].out, Joints::upwards));
    };
    return groove_along(std::ranges::max(chains_of(all_seams(touch)), {}, rank));
}
std::vector<Corner> RimsBetween(Touch& touch) {
    Chain rims = open_seams(touch);
    std::erase_if(rims, [&](const Seam& s) { return !s.is_flush || is_covered(s, touch); });
    measure_walls(rims, touch, false);
    std::vector<Corner> grooves;
    for (const Chain& chain : chains_of(rims)) {
        grooves.push_back(groove_along(chain));
        grooves.back().wall = std::min(grooves.back().wall, touch.search.fit.leg);
    }
    return grooves;
}
// The edge of a plate between two others has a seam along either border, and each groove takes half of it.
void ShareNarrowSides(std::vector<PlatePair>& pairs, const std::vector<Plate>& plates) {
    constexpr double half = 0.86; // so deep a V of 60 degrees takes that much of it
    std::map<tag_t, std::vector<Corner*>> seams;
    for (PlatePair& pair : pairs)
        for (Corner& groove : pair.grooves)
            for (const tag_list* faces : {&groove.side, &groove.ground})
                for (const tag_t face : *faces) seams[face].push_back(&groove);
    for (const Plate& plate : plates)
        for (const Side& side : plate.sides) {
            const auto own = seams.find(side.tag);
            if (own == seams.end()) continue;
            const double breadth = side.breadth();
            const auto run_beside = [&](const Corner* a, const Corner* b) { // and not at its two ends
                const double length = std::min(a->place.length, b->place.length);
                return a != b && length > 2 * breadth &&
                       distance(a->place.middle, b->place.middle) < length / 2 + breadth;
            };
            for (Corner* groove : own->second)
                if (std::ranges::any_of(own->second, [&](const Corner* other) { return run_beside(groove, other); }))
                    groove->wall = std::min(groove->wall, half * breadth);
        }
}
} // namespace KYR::Weld::Needed
