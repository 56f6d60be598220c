// Follows the sides of both plates to where these end at each other, and measures the walls behind them.
#include "host/feature/thickness.h"
#include "host/geometry/curve.h"
#include "host/math/groups.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/base/geometry/loose.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/needed/grooves.h"
#include <algorithm>
#include <map>

namespace KYR::Weld::Needed {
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
    return std::ranges::all_of(plate.sides_of(foot.faces),
                               [&](const Side* s) { return s->is_end() && !is_bottom_of_hole(*s, plate); });
}
bool AreCutToEachOther(const Plate& plate, const Plate& other, const Joints::Feet& feet) {
    const auto is_flat = [](const Plate& own, const Joints::Foot& foot) {
        return std::ranges::all_of(own.sides_of(foot.faces),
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
    std::array<BV_ENTITY_t, 2> border; // an edge of each
    std::vector<SeamPart> stretches{};
    std::array<double, 2> edge{}; // how long the longest one of either plate is that runs there
    bool is_flush = true;
    std::array<std::vector<double>, 2> thick{};   // the walls, from place to place
    std::array<std::vector<FarSide>, 2> behind{}; // these

    double length() const { return total(stretches, &SeamPart::length); }
    // Also round a corner, where one may be missing.
    bool goes_on_at(const Point3& p, double aside, double beside) const {
        return std::ranges::any_of(
            stretches, [&](const SeamPart& s) { return distance(s.above.point, p) < s.length + aside + beside; });
    }
    bool is_flat() const { return sides[0]->is_flat && sides[1]->is_flat; }
    bool has_walls() const { // and no sharp edge along it, nor at its end, as across the rims of leaning sheets
        const auto runs_out = [this](int k) { return std::min(thick[k].front(), thick[k].back()) < wall(k, 0.5) / 2; };
        return std::min(wall(0), wall(1)) > 2 * aside && !(runs_out(0) && runs_out(1));
    }
    double wall(int plate, double share = 0.25) const { // so much of it is thinner, but not what lies beside a web
        std::vector<double> sorted = thick[plate];
        std::ranges::sort(sorted);
        return sorted[static_cast<std::size_t>(share * static_cast<double>(sorted.size()))];
    }
    int thinner() const { return wall(1) < wall(0); } // which a groove weld goes through
};
double breadth_of(const Side& s) { // of the ring round a hole or a disc, too
    const bool is_ring = !s.hole_edges.empty() ||
                         std::ranges::count(BV_FACE_ask_loops(s.face), BV_LOOP_TYPE::winding, BV_LOOP_ask_type) > 0;
    if (is_ring) return 2 * s.size().amount / s.size().periphery;
    const BV_list along = BVP_FACE_ask_long_edges(s.face);
    if (s.is_flat && s.edges.size() == 4 && along.size() == 2) // mitred ones are shorter inside than outside
        return 2 * s.size().amount / (BVP_EDGE_GetLength(along[0]) + BVP_EDGE_GetLength(along[1]));
    return RectangleLike(s.size().amount, s.size().periphery).thickness;
}
double slimness_of(const Side& s, const Plate& plate) { // how much broader it is than the plate is thick, on the whole
    return breadth_of(s) * plate.surface / (2 * plate.volume);
}
struct Across { // a narrow side: its other long edge, and what it leads into there
    BV_ENTITY_t edge;
    const Side* side;
    double cosine; // between the two
};
std::optional<Across> across(const Side& narrow, BV_ENTITY_t edge, const Plate& plate) {
    BV_list others = BVP_FACE_ask_long_edges(narrow.face);
    if (others.size() != 2 || std::erase(others, edge) != 1) return {};
    const Point3 far = BVP_EDGE_get_mid_point(others[0]);
    for (const Side& s : plate.sides)
        if (&s != &narrow && std::ranges::count(s.edges, others[0]))
            return Across{others[0], &s, dot(narrow.finder.nearest(far)->normal, s.finder.nearest(far)->normal)};
    return {};
}
struct Rim { // along which the foot of a plate ends at one of its sides
    BV_ENTITY_t edge;
    const Side* side;
    double aside = 0; // from the foot, behind a broken edge
};
// Unlike an upright corner or the bend of a sheet, a broken edge leads into the side behind it.
std::optional<Rim> behind_broken_edge(const Side& rounding, BV_ENTITY_t edge, const Plate& plate, double leg) {
    constexpr double widest = 0.8; // legs
    const double wide = rounding.is_flat ? HUGE_VAL : breadth_of(rounding);
    if (wide > widest * leg || plate.metal_behind(rounding.middle.point, rounding.middle.normal) < wide) return {};
    const auto behind = across(rounding, edge, plate);
    if (!behind || !behind->side->is_flat || behind->cosine < smooth) return {};
    return Rim{behind->edge, behind->side, wide};
}
std::vector<Rim> rims_of(const Plate& plate, const Joints::Foot& foot, double leg) { // but for the insides of tubes
    const Sides faces = plate.sides_of(foot.faces);
    std::vector<Rim> rims;
    for (const Side* f : faces)
        for (const BV_ENTITY_t e : f->edges)
            for (const Side& s : plate.sides)
                if (!std::ranges::count(faces, &s) && std::ranges::count(s.edges, e) &&
                    !std::ranges::count(f->hole_edges, e))
                    rims.push_back(behind_broken_edge(s, e, plate, leg).value_or(Rim{e, &s}));
    return rims;
}
struct Place : Rim {
    Point3 on;

    Vector3 out() const { return side->finder.nearest(on)->normal; }
    Vector3 along() const { return IntoFace(edge, side->face, on); }
    bool winds_round() const { // by more than a rounding between two flats
        return !side->is_flat && Rail(CurveEvaluator(edge)).turn() > 100;
    }
};

// The sides run on from each other there, or turn away. Those that turn towards each other leave a corner for a fillet,
// and only roundings may do so for a while. A pipe touches the side of a square cap in one place.
bool is_closed_by_groove(const Place& a, const Place& b) {
    const double fold = dot(a.out(), b.out());
    if (!a.side->is_flat || !b.side->is_flat)
        return fold > 0.05 && !a.side->is_hollow() && !b.side->is_hollow() && !(a.side->is_flat && b.winds_round()) &&
               !(b.side->is_flat && a.winds_round());
    return fold > -0.9 && std::max(dot(a.along(), b.out()), dot(b.along(), a.out())) < 0.02;
}
// Beside the edge, but not through an end that is sawn off aslant, and falls back below it.
double wall_beside(const Plate& plate, const Place& place, const Vector3& out) {
    constexpr double farthest = 0.01;
    for (double beside = aside;; beside *= 2) {
        const Skin::Hit far = plate.first_along(place.on + place.along() * beside - out * touching, -out, true);
        if (!far.on || beside > farthest || dot(far.on->normal, out) < -std::sin(15 * degrees))
            return far.on ? far.way + touching : 0;
    }
}
void measure(Seam& seam, const Plates& plates, const std::array<Place, 2>& places, const Vector3& along,
             double length) {
    seam.is_flush &= dot(places[0].out(), places[1].out()) > 0.9999 || // or roundings in line, of which one is tighter
                     dot(places[0].along(), places[1].along()) < -0.9999;
    Vector3 out = places[0].out() + places[1].out();
    VEC3_unitize(out);
    const Point3& top = places[dot(places[1].on - places[0].on, out) > 0].on;
    const Point3 above = top + out * aside;
    const bool is_outside =
        std::ranges::none_of(plates, [&](const Plate* p) { return p->metal_behind(above, -out) > 0; });
    seam.stretches.push_back({{above, out}, length, is_outside});
    for (const int k : both) {
        const Side* side = places[k].side;
        const double deep = wall_beside(*plates[k], places[k], out);
        const auto& [middle, up] = PointNormal{side->middle.point, side->middle.normal};
        seam.thick[k].push_back(side->is_flat ? deep * dot(out, places[k].out()) : plates[k]->metal_behind(middle, up));
        Vector3 corner = places[k].along() - out;
        VEC3_unitize(corner);
        seam.behind[k].push_back({places[k].on - out * deep, corner, along});
        seam.edge[k] = std::max(seam.edge[k], BVP_EDGE_GetLength(places[k].edge));
    }
}
std::vector<Seam> all_seams(const Touch& touch) {
    const auto& [search, plates, feet, welds] = touch;
    const Fit& fit = search.fit;
    const auto are_welded_at = [&](const Point3& p) {
        return std::ranges::any_of(welds, [&](const Neighbour& n) { return search.skin(n).is_near(p, fit.play()); });
    };
    std::vector<Seam> seams;
    for (const std::array<Joints::Foot, 2>& touching : feet) {
        const std::array rims{rims_of(*plates[0], touching[0], fit.leg), rims_of(*plates[1], touching[1], fit.leg)};
        const std::array edges{each(rims[0], &Rim::edge), each(rims[1], &Rim::edge)};
        const int own = total(edges[1], BVP_EDGE_GetLength) < total(edges[0], BVP_EDGE_GetLength); // the shorter border
        for (const Rim& rim : rims[own]) {
            const CurveEvaluator edge(rim.edge);
            constexpr int parts = 9; // one of them in the middle
            for (int part = 0; part < parts; ++part) {
                const auto [p, along, _] = edge.at_share((part + 0.5) / parts);
                const BV_range_r beside = BV_range(edges[1 - own], p, {fit.play() + fit.leg});
                if (!beside) continue;
                const Rim& opposite = rims[1 - own][static_cast<std::size_t>(beside.a.index)];
                if (beside.distance > fit.play() + rim.aside + opposite.aside || are_welded_at(p)) continue;
                std::array places{Place{rim, p}, Place{opposite, beside.a.point}};
                const Vector3 its_way = CurveEvaluator(places[1].edge).closest(places[1].on).tangent;
                if (own == 1) std::swap(places[0], places[1]);
                if (!VEC3_is_parallel(along, its_way, hardly) || !is_closed_by_groove(places[0], places[1])) continue;
                const std::array sides{places[0].side, places[1].side};
                const double length = edge.length() / parts;
                auto seam = std::ranges::find_if(
                    seams, [&](const Seam& s) { return s.sides == sides && s.goes_on_at(p, length, fit.play()); });
                if (seam == seams.end()) seam = seams.insert(seam, {sides, {places[0].edge, places[1].edge}});
                measure(*seam, plates, places, along, length);
            }
        }
    }
    std::erase_if(seams, [](const Seam& s) { return !s.has_walls(); });
    return seams;
}

// ---- which of them are due ----------------------------------------------------------------------------------------

int slim_sides(const Seam& s, const Touch& t, double least) { // how many are slimmer
    return std::ranges::count_if(both, [&](int k) { return slimness_of(*s.sides[k], *t.plates[k]) < least; });
}
// As the edges of flanges, or the rims of discs. The end of a tube is narrow beside its lid. Across a single one nobody
// misses a short weld.
bool is_narrow(const Seam& s, const Touch& t) {
    constexpr double rim = 1.75;
    const auto runs_across = [&](int k) {
        return slimness_of(*s.sides[k], *t.plates[k]) < rim &&
               is_at_most(std::min(s.length(), s.edge[k]), short_weld * t.search.fit.leg);
    };
    return slim_sides(s, t, rim) > (s.is_flush ? 1 : 0) || std::ranges::any_of(both, runs_across);
}
bool is_covered(const Seam& s, const Touch& t) { // as below plates that both lie on a third one
    return std::ranges::all_of(s.stretches, [&](const SeamPart& part) {
        return !t.search.is_first_open_to(part.above.point, part.above.normal, t.plates);
    });
}
// A further plate that lies on both sides is put on later, but a rail beside a post that ends at the cap of that leaves
// a corner for a fillet.
bool lies_below(const Seam& s, const Touch& t) {
    const std::size_t amid = s.stretches.size() / 2;
    const auto& [above, out] = s.stretches[amid].above;
    const auto is_filled = [&](int k) { // a little above that side
        const Point3 p = above + (s.behind[k][amid].corner + out) * t.search.fit.leg;
        return NeighboursOf({t.plates[0]->tag, t.plates[1]->tag}, {p, p}).fill(p);
    };
    return is_filled(0) == is_filled(1);
}
// Much of the thinner wall's far side ends at the other plate there, on such a side of its own.
template <class Test> bool ends_behind(const Seam& s, const Touch& t, const Test& is_such) {
    const int k = s.thinner();
    const auto lies_there = [&](const FarSide& p) {
        return std::ranges::any_of(t.plates[k]->sides, [&](const Side& side) {
            if (!is_such(side)) return false;
            const auto near = side.finder.nearest(p.point, t.search.fit.play());
            return near && dot(near->normal, p.corner) > 0;
        });
    };
    return 3 * std::ranges::count_if(s.behind[k], lies_there) > std::ssize(s.behind[k]);
}
// Where a member stands on another one, a fillet behind holds a plate, but the flush walls of tubes, frames and
// profiles are welded from both sides.
bool is_wall_of_plate(const Seam& s, const Touch& t) {
    const std::vector<FarSide>& behind = s.behind[s.thinner()];
    // Beside its ends a low wall may hide some of a corner that is open.
    const std::size_t ends = behind.size() / 4;
    const std::span amid = std::span(behind).subspan(ends, behind.size() - 2 * ends);
    const auto is_closed_in = [&](const FarSide& p) {
        return t.search.is_closed_in(p.point + p.corner * aside, p.corner, p.along);
    };
    const auto is_within_frame = [&](const Side& side) {
        return std::ranges::any_of(t.plates[s.thinner()]->sides, [&](const Side& foot) {
            return &foot != &side && std::ranges::find_first_of(foot.hole_edges, side.edges) != foot.hole_edges.end();
        });
    };
    constexpr double of_hollow = 3.5; // the walls of tubes are broader, and most flanges
    return slim_sides(s, t, of_hollow) && !ends_behind(s, t, is_within_frame) &&
           2 * std::ranges::count_if(amid, is_closed_in) <= std::ssize(amid);
}
// A groove weld has closed the wall from there, or a fillet holds the corner behind an edge.
bool is_held_behind(const Seam& s, const Touch& t, const std::vector<Corner>& corners, bool is_butted) {
    const bool may_be_fillet = !s.is_flush || (is_butted && is_wall_of_plate(s, t));
    const auto has_fillet = [&](const Side& side) {
        return std::ranges::any_of(corners, [&](const Corner& c) {
            return c.due == Due::Fillet &&
                   (std::ranges::count(c.side, side.tag) || std::ranges::count(c.ground, side.tag));
        });
    };
    const auto ends_at_weld = [&](const FarSide& p) {
        return std::ranges::any_of(t.welds, [&](const Neighbour& n) {
            return (may_be_fillet || IsGrooveWeld(n)) && t.search.skin(n).is_near(p.point, t.search.fit.play());
        });
    };
    return std::ranges::any_of(s.behind[s.thinner()], ends_at_weld) || (may_be_fillet && ends_behind(s, t, has_fillet));
}

// No groove weld goes round a corner that is sharp or clipped on one plate and rounded on the other, as between a lid
// and its tube: the flats beside it have one each.
bool leave_corners(std::vector<Seam>& seams) { // whether there are any
    if (std::ranges::none_of(seams, &Seam::is_flat)) return false;
    return std::erase_if(seams, [](const Seam& s) { return s.sides[0]->is_flat != s.sides[1]->is_flat; }) > 0;
}

// ---- how they hang together ---------------------------------------------------------------------------------------

using Chain = std::vector<Seam>;
std::vector<Chain> chains_of(const std::vector<Seam>& seams, double beside) {
    return connected_groups(seams, [&](const Seam& a, const Seam& b) {
        return std::ranges::all_of(both, [&](int k) { return a.sides[k]->hangs_on(*b.sides[k]); }) &&
               std::ranges::any_of(b.stretches,
                                   [&](const SeamPart& s) { return a.goes_on_at(s.above.point, s.length, beside); });
    });
}
double length_along(const Chain& chain) { return total(chain, &Seam::length); }
double length_outside(const Chain& chain) {
    double length = 0;
    for (const Seam& s : chain)
        for (const SeamPart& part : s.stretches) length += part.is_outside ? part.length : 0;
    return length;
}
Corner groove_along(const Chain& chain, const Plates& plates) {
    Corner groove;
    groove.wall = HUGE_VAL;
    const bool has_flats = std::ranges::any_of(chain, &Seam::is_flat); // between them corners may be thinner
    const auto add = [](tag_list& faces, tag_t face) {
        if (!std::ranges::count(faces, face)) faces.push_back(face);
    };
    for (const Seam& s : chain) {
        for (const int k : both) {
            tag_list& faces = k ? groove.ground : groove.side;
            add(faces, s.sides[k]->tag);
            if (!s.is_flat() && has_flats) continue;
            double broad = breadth_of(*s.sides[k]);
            if (broad < s.wall(k)) // as the band at the edge of a dome, unlike a side that ends at a rounding
                if (const auto next = across(*s.sides[k], s.border[k], *plates[k]);
                    next && next->cosine > mostly && breadth_of(*next->side) > broad) {
                    add(faces, next->side->tag);
                    broad += breadth_of(*next->side);
                }
            groove.wall = std::min({groove.wall, s.wall(k), broad});
        }
    }
    const std::vector<SeamPart>& amid = chain[chain.size() / 2].stretches;
    groove.place = {amid[amid.size() / 2].above.point, length_along(chain)};
    std::ranges::sort(groove.side);
    std::ranges::sort(groove.ground);
    return groove;
}
double wall_of(const Chain& chain) {
    double wall = HUGE_VAL;
    for (const Seam& s : chain) wall = std::min({wall, s.wall(0), s.wall(1)});
    return wall;
}
bool lies_behind(const Chain& chain, const Seam& s, const Touch& t) { // on the far side of its thinner wall
    return ends_behind(s, t, [&](const Side& side) {
        return std::ranges::any_of(chain, [&](const Seam& o) { return o.sides[s.thinner()] == &side; });
    });
}
// Each wall is welded through from outside. Beside the edge of a flat no groove goes through a thick bar, which has one
// on either side.
void leave_outermost(std::vector<Chain>& chains, const Touch& t) {
    std::ranges::stable_sort(chains, std::greater{}, length_outside);
    Chain through;
    for (Chain& chain : chains) {
        std::erase_if(chain, [&](const Seam& s) { return lies_behind(through, s, t); });
        if (!chain.empty() && groove_along(chain, t.plates).wall > 0.9 * wall_of(chain))
            through.insert(through.end(), chain.begin(), chain.end());
    }
    std::erase_if(chains, &Chain::empty);
}
} // namespace

Seams SeamsBetween(const Touch& touch, const std::vector<Corner>& corners, bool is_butted) {
    const auto are_narrow = [&](const Seam& s) { return is_narrow(s, touch); };
    const auto are_covered = [&](const Seam& s) { return is_covered(s, touch); };
    std::vector<Seam> seams = all_seams(touch);
    std::erase_if(seams, [&](const Seam& s) {
        return (s.is_flat() && are_narrow(s)) || (is_butted && !s.is_flush) ||
               is_held_behind(s, touch, corners, is_butted);
    });
    Seams found{.leaves_corners = leave_corners(seams)};
    const double scrap =
        std::ranges::any_of(touch.welds, IsGrooveWeld) ? touch.search.fit.leg / 2 : 0; // that these have left
    std::vector<Chain> chains = chains_of(seams, touch.search.fit.play());
    for (Chain& chain : chains) { // round hollow sections it goes on below what lies on some of it
        const bool goes_on = !std::ranges::all_of(chain, &Seam::is_flat) && !std::ranges::all_of(chain, are_covered);
        std::erase_if(chain, [&](const Seam& s) { return are_covered(s) && !(goes_on && lies_below(s, touch)); });
    }
    std::erase_if(chains, [&](const Chain& chain) { return std::ranges::all_of(chain, are_narrow); });
    leave_outermost(chains, touch);
    for (const Chain& chain : chains) {
        Corner groove = groove_along(chain, touch.plates);
        if (std::ranges::any_of(chains, [&](const Chain& other) { return lies_behind(other, chain[0], touch); }))
            groove.wall = std::min(groove.wall, wall_of(chain) / 2);
        if (length_along(chain) < groove.wall - misfit || groove.wall < scrap)
            continue; // a square bar may sit a little off
        found.grooves.push_back(groove);
        found.are_flush &= std::ranges::all_of(chain, &Seam::is_flush);
        found.run_past_end |= std::ranges::any_of(
            chain, [&](const Seam& s) { return std::ranges::max(s.edge) > s.length() + touch.search.fit.play(); });
    }
    return found;
}
std::vector<Corner> RimsBetween(const Touch& touch) {
    std::vector<Seam> rims = all_seams(touch);
    std::erase_if(rims, [&](const Seam& s) {
        return !s.is_flush || std::ranges::none_of(s.stretches, &SeamPart::is_outside) || is_covered(s, touch);
    });
    std::vector<Corner> grooves;
    for (const Chain& chain : chains_of(rims, touch.search.fit.play())) {
        grooves.push_back(groove_along(chain, touch.plates));
        grooves.back().wall = std::min(grooves.back().wall, touch.search.fit.leg);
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
} // namespace KYR::Weld::Needed
