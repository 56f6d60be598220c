// Follows the sides of both plates to where these end at each other, and measures the walls behind them.
#include "weld/kinds/fillet/seams.h"
#include "host/feature/thickness.h"
#include "host/geometry/curve.h"
#include "host/math/groups.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/base/geometry/loose.h"
#include "weld/kinds/fillet/construction.h"
#include <algorithm>
#include <map>

namespace KYR::Weld::Fillet {
// The sides all round it rise from it, as round the head of a screw that is sunk there.
static bool is_bottom_of_hole(const Side& face, const Plate& plate) {
    return std::ranges::all_of(face.edges, [&](BV_ENTITY_t e) {
        return std::ranges::count(face.hole_edges, e) || std::ranges::any_of(plate.sides, [&](const Side& s) {
                   return &s != &face && std::ranges::count(s.edges, e) &&
                          dot(IntoFace(e, s.face, BVP_EDGE_get_mid_point(e)), face.middle.normal) > 0.1;
               });
    });
}
bool is_end(const Plate& plate, const Joints::Foot& foot) {
    return std::ranges::all_of(sides_of(plate, foot.faces),
                               [&](const Side* s) { return is_end(*s, plate) && !is_bottom_of_hole(*s, plate); });
}
bool AreCutToEachOther(const Plate& plate, const Plate& other, const Joints::Feet& feet) {
    const auto is_flat = [](const Plate& own, const Joints::Foot& foot) {
        return std::ranges::all_of(sides_of(own, foot.faces),
                                   [&](const Side* s) { return s->is_flat && !is_bottom_of_hole(*s, own); });
    };
    return std::ranges::any_of(feet,
                               [&](const auto& both) { return is_flat(plate, both[0]) && is_flat(other, both[1]); });
}

namespace {
constexpr double aside = 1e-4; // of a seam, where its walls are measured
struct FarSide {               // of a wall
    Point3 point;
    Vector3 corner, along; // where it meets the other plate: the way out of it, and along it
};
struct SeamPart {      // a short one of a seam
    PointNormal above; // its middle, where the torch would be
    double length;
    bool is_outside; // no wall of the two plates lies over it, as within a tube or between two channels
};
struct Seam { // along which a side of either plate ends, where their feet touch, without a gap
    std::array<const Side*, 2> sides;
    std::vector<SeamPart> stretches{};
    std::array<double, 2> edge{}; // how long the longest one of either plate is that runs there
    bool is_flush = true;
    std::array<std::vector<double>, 2> thick{};   // the walls, from place to place
    std::array<std::vector<FarSide>, 2> behind{}; // these

    double length() const {
        double whole = 0;
        for (const SeamPart& s : stretches) whole += s.length;
        return whole;
    }
    bool goes_on_at(const Point3& p, double beside, double gap) const { // also round a corner, where one may be missing
        return std::ranges::any_of(
            stretches, [&](const SeamPart& s) { return distance(s.above.point, p) < s.length + beside + gap; });
    }
    bool is_flat() const { return sides[0]->is_flat && sides[1]->is_flat; }
    bool has_walls() const { return std::min(wall(0), wall(1)) > 2 * aside; } // and no sharp edge
    double wall(int plate) const {                                            // and not beside a web
        std::vector<double> sorted = thick[plate];
        std::ranges::sort(sorted);
        return sorted[sorted.size() / 4];
    }
    int thinner() const { return wall(1) < wall(0); } // which a groove weld goes through
};
double breadth_of(const Side& s) { // of the ring round a hole or a disc, too
    const bool is_ring = !s.hole_edges.empty() ||
                         std::ranges::count(BV_FACE_ask_loops(s.face), BV_LOOP_TYPE::winding, BV_LOOP_ask_type) > 0;
    return is_ring ? 2 * s.size.amount / s.size.periphery : RectangleLike(s.size.amount, s.size.periphery).thickness;
}
double slimness_of(const Side& s, const Plate& plate) { // how much broader it is than the plate is thick, on the whole
    double surface = 0;
    for (const Side& side : plate.sides) surface += side.size.amount;
    return breadth_of(s) * surface / (2 * plate.volume);
}
struct FootBorder { // of a plate, but for the insides of tubes
    BV_list edges;
    std::vector<const Side*> beyond; // each
    std::vector<double> aside;       // by which the edge lies off the foot, behind a broken one
    double length = 0;

    FootBorder(const Plate& plate, const Joints::Foot& foot, const Fit& fit) {
        const Sides faces = sides_of(plate, foot.faces);
        for (const Side* f : faces)
            for (const BV_ENTITY_t e : f->edges)
                for (const Side& s : plate.sides)
                    if (!std::ranges::count(faces, &s) && std::ranges::count(s.edges, e) &&
                        !std::ranges::count(f->hole_edges, e) && !add_behind(s, e, plate, fit))
                        add(s, e, 0);
    }

  private:
    static bool is_bend(const Side& rounding, const Plate& plate, double wide) { // of a sheet, and no broken edge
        return metal_behind(plate, rounding.middle.point, rounding.middle.normal) < wide;
    }
    void add(const Side& side, BV_ENTITY_t edge, double off) {
        edges.push_back(edge);
        beyond.push_back(&side);
        aside.push_back(off);
        length += BVP_EDGE_GetLength(edge);
    }
    bool add_behind(const Side& rounding, BV_ENTITY_t edge, const Plate& plate, const Fit& fit) {
        const double wide = rounding.is_flat ? HUGE_VAL : breadth_of(rounding);
        if (wide > 0.8 * fit.leg || is_bend(rounding, plate, wide)) return false;
        BV_list others = BVP_FACE_ask_long_edges(rounding.face);
        if (others.size() != 2 || std::erase(others, edge) != 1) return false;
        const Point3 far = BVP_EDGE_get_mid_point(others[0]); // there it leads into the side, unlike an upright corner
        const auto side = std::ranges::find_if(plate.sides, [&](const Side& s) {
            return &s != &rounding && s.is_flat && std::ranges::count(s.edges, others[0]) &&
                   dot(rounding.finder.nearest(far)->normal, s.middle.normal) > 0.9;
        });
        if (side == plate.sides.end()) return false;
        add(*side, others[0], wide);
        return true;
    }
};
struct Place {
    BV_ENTITY_t edge;
    const Side* side;
    Point3 on;

    Vector3 out() const { return side->finder.nearest(on)->normal; }
    bool is_hollow() const { return !side->is_flat && Fillet::is_hollow(*side); }
    Vector3 along() const { return IntoFace(edge, side->face, on); }
    bool winds_round() const { // by more than a rounding between two flats
        return !side->is_flat && Rail(CurveEvaluator(edge)).turn() > 100;
    }
};

// The sides run on from each other there, or turn away. Those that turn towards each other leave a corner for a fillet,
// and only roundings may do so for a while. A pipe touches the side of a square cap in one place.
bool is_closed_by_groove(const Place& a, const Place& b) {
    if ((a.side->is_flat && b.winds_round()) || (b.side->is_flat && a.winds_round())) return false;
    const double fold = dot(a.out(), b.out());
    if (!a.side->is_flat || !b.side->is_flat) return fold > 0.05 && !a.is_hollow() && !b.is_hollow();
    return fold > -0.9 && std::max(dot(a.along(), b.out()), dot(b.along(), a.out())) < 0.02;
}
void measure(Seam& seam, const std::array<const Plate*, 2>& plates, const std::array<Place, 2>& places,
             const Vector3& along, double length) {
    seam.is_flush &= dot(places[0].out(), places[1].out()) > 0.9999;
    Vector3 out = places[0].out() + places[1].out();
    VEC3_unitize(out);
    const Point3& top = places[dot(places[1].on - places[0].on, out) > 0].on;
    const Point3 above = top + out * aside;
    const bool is_outside =
        std::ranges::none_of(plates, [&](const Plate* p) { return metal_behind(*p, above, -out) > 0; });
    seam.stretches.push_back({{above, out}, length, is_outside});
    for (const int k : both) {
        const auto& [edge, side, on] = places[k];
        const double deep = metal_behind(*plates[k], on + places[k].along() * aside, out);
        const auto& [middle, up] = PointNormal{side->middle.point, side->middle.normal};
        seam.thick[k].push_back(side->is_flat ? deep * dot(out, places[k].out())
                                              : metal_behind(*plates[k], middle, up));
        Vector3 corner = places[k].along() - out;
        VEC3_unitize(corner);
        seam.behind[k].push_back({on - out * deep, corner, along});
        seam.edge[k] = std::max(seam.edge[k], BVP_EDGE_GetLength(edge));
    }
}
bool is_near(const std::vector<Neighbour>& welds, const Point3& p, double gap) {
    return std::ranges::any_of(welds, [&](const Neighbour& n) { return bool(BV_range(n.Solid(), n.There(p), {gap})); });
}
std::vector<Seam> all_seams(const std::array<const Plate*, 2>& plates, const Joints::Feet& feet,
                            const std::vector<Neighbour>& welds, const Fit& fit) {
    const double gap = fit.gap;
    std::vector<Seam> seams;
    for (const std::array<Joints::Foot, 2>& touching : feet) {
        const std::array borders{FootBorder(*plates[0], touching[0], fit), FootBorder(*plates[1], touching[1], fit)};
        const int own = borders[1].length < borders[0].length; // the other one may go on far beyond
        const FootBorder &border = borders[own], &opposite = borders[1 - own];
        for (std::size_t i = 0; i < border.edges.size(); ++i) {
            const CurveEvaluator edge(border.edges[i]);
            constexpr int parts = 9; // one of them in the middle
            for (int part = 0; part < parts; ++part) {
                const auto [p, along, _] = edge.at_share((part + 0.5) / parts);
                const BV_range_r beside = BV_range(opposite.edges, p, {gap + fit.leg});
                if (!beside) continue;
                const auto j = std::ranges::find(opposite.edges, beside.a.entity) - opposite.edges.begin();
                if (beside.distance > gap + border.aside[i] + opposite.aside[j] || is_near(welds, p, gap)) continue;
                std::array places{Place{border.edges[i], border.beyond[i], p},
                                  Place{beside.a.entity, opposite.beyond[j], beside.a.point}};
                const Vector3 its_way = CurveEvaluator(places[1].edge).closest(places[1].on).tangent;
                if (own == 1) std::swap(places[0], places[1]);
                if (!VEC3_is_parallel(along, its_way, 0.3) || !is_closed_by_groove(places[0], places[1])) continue;
                const std::array sides{places[0].side, places[1].side};
                const double length = edge.length() / parts;
                auto seam = std::ranges::find_if(
                    seams, [&](const Seam& s) { return s.sides == sides && s.goes_on_at(p, length, gap); });
                if (seam == seams.end()) seam = seams.insert(seam, {sides});
                measure(*seam, plates, places, along, length);
            }
        }
    }
    std::erase_if(seams, [](const Seam& s) { return !s.has_walls(); });
    return seams;
}

// The far side of its wall, on sides of a kind.
template <class Test> bool lies_on(const Seam& s, int k, const Plate& plate, double gap, const Test& is_such) {
    return 3 * std::ranges::count_if(s.behind[k],
                                     [&](const FarSide& p) {
                                         return std::ranges::any_of(plate.sides, [&](const Side& side) {
                                             if (!is_such(side)) return false;
                                             const auto near = side.finder.nearest(p.point, gap);
                                             return near && dot(near->normal, p.corner) > 0;
                                         });
                                     }) >
           std::ssize(s.behind[k]);
}
bool hang_together(const Seam& a, const Seam& b, double gap) {
    const auto share_edge = [&](int k) {
        const BV_list& edges = a.sides[k]->edges;
        return a.sides[k] == b.sides[k] || std::ranges::find_first_of(edges, b.sides[k]->edges) != edges.end();
    };
    return std::ranges::all_of(both, share_edge) && std::ranges::any_of(b.stretches, [&](const SeamPart& s) {
               return a.goes_on_at(s.above.point, s.length, gap);
           });
}
double length_along(const std::vector<Seam>& chain) {
    double length = 0;
    for (const Seam& s : chain) length += s.length();
    return length;
}
double length_outside(const std::vector<Seam>& chain) {
    double length = 0;
    for (const Seam& s : chain)
        for (const SeamPart& part : s.stretches) length += part.is_outside ? part.length : 0;
    return length;
}
bool is_covered(const Seam& s, const std::array<const Plate*, 2>& plates, const Fit& fit, Torch& torch) {
    return std::ranges::all_of(s.stretches, [&](const SeamPart& part) { // as below plates that both lie on a third one
        return !torch.GetsFirstTo(part.above.point, part.above.normal, {plates[0]->tag, plates[1]->tag}, fit);
    });
}
Corner groove_along(const std::vector<Seam>& chain) {
    Corner groove;
    groove.wall = HUGE_VAL;
    const bool has_flats = std::ranges::any_of(chain, &Seam::is_flat); // between them corners may be thinner
    const auto add = [](tag_list& faces, tag_t face) {
        if (!std::ranges::count(faces, face)) faces.push_back(face);
    };
    for (const Seam& s : chain) {
        add(groove.side, s.sides[0]->tag);
        add(groove.ground, s.sides[1]->tag);
        for (const int k : both)
            if (s.is_flat() || !has_flats) groove.wall = std::min({groove.wall, s.wall(k), breadth_of(*s.sides[k])});
    }
    const std::vector<SeamPart>& amid = chain[chain.size() / 2].stretches;
    groove.place = {amid[amid.size() / 2].above.point, length_along(chain)};
    std::ranges::sort(groove.side);
    std::ranges::sort(groove.ground);
    return groove;
}
} // namespace

Seams SeamsBetween(const Plate& plate, const Plate& other, const std::vector<Corner>& corners, const Joints::Feet& feet,
                   const std::vector<Neighbour>& welds, const Fit& fit, Torch& torch, bool is_butted) {
    const std::array plates{&plate, &other};
    const double gap = fit.gap;
    const auto has_fillet = [&](const Side& side) {
        return std::ranges::any_of(corners, [&](const Corner& c) {
            return c.due == Due::Fillet &&
                   (std::ranges::count(c.side, side.tag) || std::ranges::count(c.ground, side.tag));
        });
    };
    const auto are_slim = [&](const Seam& s, double least) { // how many of its sides are slimmer
        return std::ranges::count_if(both, [&](int k) { return slimness_of(*s.sides[k], *plates[k]) < least; });
    };
    // As the edges of flanges, or the rims of discs. The end of a tube is narrow beside its lid.
    const auto is_narrow = [&](const Seam& s) {
        constexpr double rim = 1.75;
        const auto runs_across = [&](int k) {
            return slimness_of(*s.sides[k], *plates[k]) < rim &&
                   std::min(s.length(), s.edge[k]) < 1.5 * breadth_of(*s.sides[k]);
        };
        return are_slim(s, rim) > (s.is_flush ? 1 : 0) || std::ranges::any_of(both, runs_across);
    };
    // A groove weld has closed the wall from there, or a fillet holds the corner behind an edge. Where a member stands
    // on another one, only the flush walls of tubes, frames and profiles are welded from both sides.
    const auto is_welded_behind = [&](const Seam& s) {
        const std::vector<FarSide>& behind = s.behind[s.thinner()];
        // Beside its ends a low wall may hide some of a corner that is open.
        const std::span amid = std::span(behind).subspan(behind.size() / 3, (behind.size() + 2) / 3);
        const auto is_within_frame = [&](const Side& side) {
            return std::ranges::any_of(plates[s.thinner()]->sides, [&](const Side& foot) {
                return &foot != &side &&
                       std::ranges::find_first_of(foot.hole_edges, side.edges) != foot.hole_edges.end();
            });
        };
        const auto is_closed_in = [&](const FarSide& p) {
            return torch.IsClosedIn(p.point + p.corner * aside, p.corner, p.along);
        };
        const bool may_be_fillet =
            !s.is_flush || (is_butted && are_slim(s, 3.5) && std::ranges::none_of(amid, is_closed_in) &&
                            !lies_on(s, s.thinner(), *plates[s.thinner()], gap, is_within_frame));
        const auto ends_at = [&](const FarSide& p) {
            return std::ranges::any_of(welds, [&](const Neighbour& n) {
                return (may_be_fillet || IsGrooveWeld(n)) && BV_range(n.Solid(), n.There(p.point), {gap});
            });
        };
        return std::ranges::any_of(behind, ends_at) || (may_be_fillet && std::ranges::any_of(both, [&](int k) {
                                                            return lies_on(s, k, *plates[k], gap, has_fillet);
                                                        }));
    };
    const auto is_covered = [&](const Seam& s) { return Fillet::is_covered(s, plates, fit, torch); };
    std::vector<Seam> seams = all_seams(plates, feet, welds, fit);
    std::erase_if(seams, [&](const Seam& s) {
        return (s.is_flat() && is_narrow(s)) || (is_butted && !s.is_flush) || is_welded_behind(s);
    });
    std::vector<std::vector<Seam>> chains =
        connected_groups(seams, [&](const Seam& a, const Seam& b) { return hang_together(a, b, gap); });
    for (std::vector<Seam>& chain : chains) // round hollow sections it goes on below what lies on some of it
        if (std::ranges::all_of(chain, &Seam::is_flat) || std::ranges::all_of(chain, is_covered))
            std::erase_if(chain, is_covered);
    std::erase_if(chains, [&](const std::vector<Seam>& chain) { return std::ranges::all_of(chain, is_narrow); });
    std::ranges::stable_sort(chains, std::greater{}, length_outside);
    Seams found;
    seams.clear();
    for (std::vector<Seam>& chain : chains) { // each wall is welded through from outside
        std::erase_if(chain, [&](const Seam& s) {
            const int k = s.thinner();
            return lies_on(s, k, *plates[k], gap, [&](const Side& side) {
                return std::ranges::any_of(seams, [&](const Seam& outer) { return outer.sides[k] == &side; });
            });
        });
        if (chain.empty()) continue;
        seams.insert(seams.end(), chain.begin(), chain.end());
        const Corner groove = groove_along(chain);
        if (length_along(chain) < groove.wall - misfit) continue; // a square bar may sit a little off
        found.grooves.push_back(groove);
        found.are_flush &= std::ranges::all_of(chain, &Seam::is_flush);
        found.run_past_end |=
            std::ranges::any_of(chain, [&](const Seam& s) { return std::ranges::max(s.edge) > s.length() + gap; });
    }
    return found;
}
std::vector<Corner> RimsBetween(const Plate& plate, const Plate& other, const Joints::Feet& feet,
                                const std::vector<Neighbour>& welds, const Fit& fit, Torch& torch) {
    std::vector<Seam> rims = all_seams({&plate, &other}, feet, welds, fit);
    std::erase_if(rims, [&](const Seam& s) {
        return !s.is_flush || std::ranges::none_of(s.stretches, &SeamPart::is_outside) ||
               is_covered(s, {&plate, &other}, fit, torch);
    });
    std::vector<Corner> grooves;
    const auto are_one = [&](const Seam& a, const Seam& b) { return hang_together(a, b, fit.gap); };
    for (const std::vector<Seam>& chain : connected_groups(rims, are_one)) {
        grooves.push_back(groove_along(chain));
        grooves.back().wall = std::min(grooves.back().wall, fit.leg);
    }
    return grooves;
}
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
            const double breadth = breadth_of(side);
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
} // namespace KYR::Weld::Fillet
