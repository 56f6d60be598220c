// Toes beside the root, and the strands that they make with it.
#include "weld/kinds/fillet/toes.h"
#include "host/geometry/join.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "weld/kinds/fillet/faults.h"
#include "weld/kinds/fillet/origin.h"
#include <algorithm>
#include <map>

namespace KYR::Weld::Fillet {
namespace {

// ---- the toes of one plate ----------------------------------------------------------------------------------------

struct Lane { // of the path, along which the toes of a plate run as one line
    // They point into the vector of the path, which must not grow or move while a lane is in use.
    std::vector<Beside*> edges;
    bool ring = false;
    bool is_last = false; // where the path ends
    BV_list faces{};      // that the toes may lie on
};

BV_list faces_of(const Joint& joint, const std::vector<Beside>& path, const Lane& stretch, int side) {
    BV_list elsewhere, here;
    // Membership goes by address, so the path handed in has to be the very vector that the lanes
    // point into.
    for (const Beside& b : path)
        (std::ranges::count(stretch.edges, &b) ? here : elsewhere).push_back(joint.face_beside(b.edge, side));
    return faces_for_toes(joint.faces[side], here, elsewhere);
}
std::vector<Lane> lanes(const Joint& joint, std::vector<Beside>& path, int side, bool closed) {
    const std::size_t n = path.size();
    // At an inward corner the toes cut each other short, which works only if they are offset
    // together. So only the other corners begin a new lane.
    const auto ends_before = [&](std::size_t i) {
        return path[i].corner && bend_on(joint, path[(i + n - 1) % n], path[i], side) != Bend::inwards;
    };
    // A closed path is read from its first break, so that no lane is torn where the vector ends.
    // With four edges and a break before edge 2 alone, one lane holds 2, 3, 0 and 1. Without a
    // break, first reaches n and the lane is a ring.
    std::size_t first = 0;
    if (closed)
        while (first < n && !ends_before(first)) ++first;
    std::vector<Lane> all{{{}, first == n}};
    for (std::size_t k = 0; k < n; ++k) {
        const std::size_t i = (first + k) % n;
        if (k > 0 && ends_before(i)) all.emplace_back();
        all.back().edges.push_back(&path[i]);
    }
    all.back().is_last = !closed;
    // Only now, since the faces of a lane depend on which edges are in it and which are not.
    for (Lane& s : all) s.faces = faces_of(joint, path, s, side);
    return all;
}

struct Piece {
    std::size_t edge; // place in the stretch
    Toe toe;
};
std::vector<Piece> offset(const Lane& stretch, double leg, double tol) {
    OwnedList roots, made;
    std::vector<std::pair<std::size_t, double>>
        places; // of each root curve: its edge, and how far along that it begins
    // An edge may consist of several curves. If they are 0.2 and 0.3 long, the second begins at
    // 0.2, and a toe beside 0.1 to 0.3 of it serves 0.3 to 0.5 of the edge.
    for (std::size_t k = 0; k < stretch.edges.size(); ++k) {
        double along = 0;
        for (const BV_ENTITY_t c : stretch.edges[k]->root.curves()) {
            roots.add(c);
            places.emplace_back(k, along);
            along += BV_CURVE_find_length(c, BV_CURVE_ask_interval(c));
        }
    }
    struct Run {
        BV_list curves;
        std::size_t edge;
        double from, to;
    };
    std::vector<Run> runs;
    for (const auto& [curve, source, beside] : Join::OffsetEdgesInSheet(stretch.faces, roots, leg, false, tol)) {
        made.add(curve);
        if (beside.high <= beside.low) continue; // a makeshift link between toes that never meet
        const auto [edge, along] = places[source];
        // Curves that follow on from each other beside one edge grow into one run. Another edge,
        // or a jump in length, starts a new one.
        if (runs.empty() || runs.back().edge != edge || std::abs(along + beside.low - runs.back().to) > together)
            runs.push_back({{}, edge, along + beside.low, 0});
        runs.back().curves.push_back(curve);
        runs.back().to = along + beside.high;
    }
    // By edge, then by place along it: close_gaps and lay_toe take neighbours in this list for
    // neighbours on the path.
    std::ranges::sort(runs, {}, [](const Run& r) { return std::pair{r.edge, r.from}; });
    std::vector<Piece> pieces;
    for (const Run& r : runs) pieces.push_back({r.edge, {Rail(CurveEvaluator(r.curves, tol)), r.from, r.to}});
    return pieces;
}

// Over a rounding that leans and is much smaller than the leg, a toe makes a small loop. When that is dropped, its ends
// may lie a little apart: the longer one is led to the other.
void close_gaps(std::vector<Piece>& pieces, const Task& task, const Joint& joint, const Lane& stretch, int side) {
    // In a ring the last piece is also paired with the first; in an open lane it has no follower.
    for (std::size_t i = 0; i + !stretch.ring < pieces.size(); ++i) {
        Piece &a = pieces[i], &b = pieces[(i + 1) % pieces.size()];
        const Point3 end = a.toe.line.end(), start = b.toe.line.start();
        const double gap = distance(end, start);
        // Within the tolerance they meet already, and more than a fifth of the leg is no small
        // gap: a leg of 5 mm allows 1 mm.
        if (gap <= task.tol || gap > task.leg(side) / 5) continue;
        if (BV_range(joint.border(side), end, {task.tol}) || BV_range(joint.border(side), start, {task.tol})) continue;
        const bool from_a = a.toe.line.length() > b.toe.line.length();
        Piece& longer = from_a ? a : b;
        const auto [rest, lead] =
            lead_to(from_a ? start : end, longer.toe.line, from_a ? At::end : At::start, stretch.faces);
        const double share = rest.length() / longer.toe.line.length();
        // The served stretch is split as the toe is. If it runs from 0 to 0.1 and 0.9 of the toe
        // remains, a lead at the end serves 0.09 to 0.1, and one at the start 0 to 0.01.
        const double parting = std::lerp(longer.toe.from, longer.toe.to, from_a ? share : 1 - share);
        const Piece led{longer.edge, from_a ? Toe{lead, parting, longer.toe.to} : Toe{lead, longer.toe.from, parting}};
        longer.toe.line = rest;
        (from_a ? longer.toe.to : longer.toe.from) = parting;
        // The lead goes between the two, which keeps the order along the path. Inserting may move
        // the pieces, so a, b and longer must not be used after this.
        pieces.insert(pieces.begin() + static_cast<std::ptrdiff_t>(from_a ? i + 1 : (i + 1) % pieces.size()), led);
    }
}

// In a bend that is tighter than the leg a toe stops short, and an edge may have none at all: there the weld turns
// about the place where the toes meet. Elsewhere a toe ends because its plate does, and the weld with it.
void lay_toe(const Task& task, const Joint& joint, const Lane& stretch, int side) {
    std::vector<Piece> pieces;
    if (task.leg(side) > 0) pieces = offset(stretch, task.leg(side), task.tol);
    if (pieces.empty()) return; // no room on this side of a corner
    close_gaps(pieces, task, joint, stretch, side);
    const std::size_t n = stretch.edges.size();
    const auto length = [&](std::size_t k) { return stretch.edges[k]->root.length(); };
    const auto plate_ends = [&](const Point3& p) { return bool(BV_range(joint.border(side), p, {task.tol})); };
    // Gives these edges a point for a toe, over their whole length. The numbers may run past n,
    // since a ring goes on from its last edge to its first.
    const auto turn_about = [&](const Point3& p, std::size_t from, std::size_t to) {
        for (std::size_t k = from; k < to; ++k) stretch.edges[k % n]->toes[side].push_back({Rail(p), 0, length(k % n)});
    };
    for (std::size_t i = 0; i + !stretch.ring < pieces.size(); ++i) {
        const bool round = i + 1 == pieces.size();
        Piece &a = pieces[i], &b = pieces[round ? 0 : i + 1];
        const Point3 end = a.toe.line.end(), start = b.toe.line.start();
        if (distance(end, start) > task.tol) {
            // The gap stays: from and to keep what the offset gave, and the root between them gets
            // no toe here.
            if (plate_ends(end) || plate_ends(start)) continue;
            ERROR_raise(
                Fault::corner_failed,
                ERROR_for_log("FILLWELD__construct_corner_sheets: Cannot determine if an inside corner exists"));
        }
        // On one edge the earlier piece serves up to where the later begins. The last and first of
        // a ring are exempt, since the way between them leads round through all other edges.
        if (a.edge == b.edge && !round) {
            a.toe.to = b.toe.from;
            continue;
        }
        a.toe.to = length(a.edge);
        b.toe.from = 0;
        // From edge 1 to edge 4 this fills 2 and 3. In a ring of four whose only piece lies beside
        // edge 2, it counts from 3 up to 6 and fills 3, 0 and 1.
        turn_about(end, a.edge + 1, b.edge + (round ? n : 0));
    }
    if (!stretch.ring) { // up to the corners
        Piece &a = pieces.front(), &b = pieces.back();
        const Point3 start = a.toe.line.start(), end = b.toe.line.end();
        // A toe that begins late although its plate goes on serves the root back to the corner,
        // and the edges before it turn about its start. Without a corner nothing is stretched.
        if (stretch.edges[0]->corner && (a.edge > 0 || a.toe.from > 0) && !plate_ends(start)) {
            a.toe.from = 0;
            turn_about(start, 0, a.edge);
        }
        if (!stretch.is_last && (b.edge + 1 < n || b.toe.to < length(b.edge) - together) && !plate_ends(end)) {
            b.toe.to = length(b.edge);
            turn_about(end, b.edge + 1, n);
        }
    }
    // Last of all, since a moved piece is spent and the steps above still read its neighbours.
    for (Piece& p : pieces) stretch.edges[p.edge]->toes[side].push_back(std::move(p.toe));
}

// ---- strands ------------------------------------------------------------------------------------------------------

// Places on the edge where a toe begins or ends. One that is short of what it serves is made up for by sections that
// lean; beside a bent root only a little, since they would cut the bend.
std::vector<double> cuts_of(const Beside& b, double slack, double near) {
    const double length = b.root.length();
    const bool straight = b.root.turn() < 1e-6;
    std::vector<double> all, cuts{0};
    for (const std::vector<Toe>& toes : b.toes)
        for (const Toe& t : toes) {
            // Where toes change there has to be a cut, so that one toe on each side serves the
            // whole stretch between two cuts.
            all.insert(all.end(), {t.from, t.to});
            if (straight || t.aslant || t.line.is_point() || t.line.is_ring()) continue;
            const Rail served = b.root.part(b.root.parameter_at(t.from), b.root.parameter_at(t.to));
            if (served.is_point()) continue;
            // With a shorter leg of 8 mm the slack is 2 mm: a toe end whose foot lies 3 mm from
            // the end of its stretch brings a cut there, one at 1 mm does not.
            for (const auto& [p, end] : {std::pair{t.line.start(), t.from}, {t.line.end(), t.to}})
                if (const double foot = b.root.length_to(served.closest(p)); std::abs(foot - end) > slack)
                    all.push_back(foot);
        }
    std::ranges::sort(all);
    // Sorted, so comparing with the last cut is enough. With near = 2 and a length of 100, the
    // places 1, 40, 41 and 99 leave the cuts 0, 40 and 100.
    for (const double c : all)
        if (c > cuts.back() + near && c < length - near) cuts.push_back(c);
    cuts.push_back(length);
    return cuts;
}

void add_strands(const Task& task, const Joint& joint, const Beside& b, std::vector<Strand>& strands) {
    const double near = 2 * task.tol; // no strand is made shorter
    const std::vector<double> cuts = cuts_of(b, task.shorter_leg() / 4, near);
    const std::vector<tag_t> origins = origins_of({joint.face_beside(b.edge, 0), joint.face_beside(b.edge, 1)});
    for (std::size_t i = 0; i + 1 < cuts.size(); ++i) {
        const double from = cuts[i], to = cuts[i + 1], middle = (from + to) / 2;
        const Rail root = b.root.part(b.root.parameter_at(from), b.root.parameter_at(to));
        std::array<bool, 2> aslant{};
        const auto toe = [&](int side) -> std::optional<Rail> {
            for (const Toe& t : b.toes[side]) {
                // The middle decides, because at a cut two toes may touch and both would match.
                if (middle < t.from || middle > t.to) continue;
                if (t.line.is_point()) return t.line;
                aslant[side] = t.aslant;
                // An aslant toe is divided in proportion, since a plane square to the root would
                // miss its matching place: if it serves 10 to 20, a cut at 15 falls halfway along
                // it.
                const auto place = [&](double along, double parameter) {
                    return t.aslant ? t.line.parameter_at(t.line.length() * (along - t.from) / (t.to - t.from))
                                    : t.line.across_from(root, parameter);
                };
                // Next to its own ends the toe is taken right to the end, not to the square plane,
                // so that nothing of it is lost; the sections lean instead.
                return t.line.part(from <= t.from + near ? t.line.from() : place(from, root.from()),
                                   to >= t.to - near ? t.line.to() : place(to, root.to()));
            }
            return {};
        };
        if (root.is_point()) continue;
        // Both toes are needed: where either side has none, the root stays without a strand.
        if (const auto first = toe(0), second = toe(1); first && second)
            strands.emplace_back(b.edge, b.at + from, root, std::array{*first, *second}, origins).aslant = aslant;
    }
}
} // namespace

BV_list faces_for_toes(const BV_list& plate, const BV_list& here, const BV_list& elsewhere) {
    std::map<BV_ENTITY_t, bool> reached; // from here; else from elsewhere
    for (const BV_ENTITY_t f : elsewhere)
        if (std::ranges::count(plate, f)) reached[f] = false;
    // Runs second so that it overrules: a face beside both parts of the path counts as reached
    // from here.
    for (const BV_ENTITY_t f : here) reached[f] = true;
    const auto is_lost = [&](BV_ENTITY_t f) { return reached.contains(f) && !reached[f]; };
    // In a row of faces A to E with A here and E elsewhere, the first round gives B to here and D
    // to elsewhere. C then touches both and goes to here, so A, B and C remain. Faces that are
    // never reached remain too.
    for (bool more = std::ranges::any_of(plate, is_lost); more;) { // ring by ring, away from the root
        std::map<BV_ENTITY_t, bool> next;
        for (const BV_ENTITY_t f : plate)
            if (!reached.contains(f))
                for (const BV_ENTITY_t e : BV_FACE_ask_edges(f))
                    for (const BV_ENTITY_t g : BV_EDGE_ask_faces(e))
                        if (reached.contains(g)) next[f] |= reached[g];
        more = !next.empty();
        reached.merge(next);
    }
    return those(plate, std::not_fn(is_lost));
}

std::vector<Strand> lay_strands(const Task& task, const Joint& joint, const Path& path) {
    std::vector<Beside> edges;
    const std::size_t n = path.edges.size();
    for (std::size_t i = 0; i < n; ++i)
        edges.push_back({path.edges[i], path.entities[i], path.length_to(i), {}, path.corner_before[i]});
    // Each plate is treated on its own, since a corner may be inwards for one and not for the
    // other, and the lanes differ accordingly.
    for (const int side : {0, 1})
        for (const Lane& s : lanes(joint, edges, side, path.closed)) {
            lay_toe(task, joint, s, side);
            keep_toes_to_faces(task, joint, {s.edges, s.ring, side});
        }

    // All corners are turned before any edge is cut into strands, since turn_corner may still
    // change the toes on both sides of it.
    std::vector<std::vector<Strand>> corners(n);
    for (std::size_t i = 0; i < n; ++i)
        if (edges[i].corner) corners[i] = turn_corner(task, joint, edges[(i + n - 1) % n], edges[i]);
    std::vector<Strand> strands;
    // Corner i lies before edge i, so the strands come out in the order of the path, on which the
    // pairing below relies.
    for (std::size_t i = 0; i < n; ++i) {
        strands.insert(strands.end(), corners[i].begin(), corners[i].end());
        add_strands(task, joint, edges[i], strands);
    }
    if (strands.empty())
        ERROR_raise(Fault::plate_too_narrow,
                    ERROR_for_log("FILLWELD__construct_sheets: Could not offset intersection curves"));
    // The last strand is tried with the first as well, and goes_on_in decides whether they join.
    // It has to wait until the list is complete, as it changes both neighbours in place.
    for (std::size_t i = 0; i < strands.size(); ++i)
        if (Strand& next = strands[(i + 1) % strands.size()]; strands[i].goes_on_in(next))
            strands[i].share_section_with(next);
    return strands;
}
} // namespace KYR::Weld::Fillet
