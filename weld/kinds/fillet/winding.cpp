// Toes on a wall that leans. They leave the root at a right angle, which is not the way the wall's roundings run, and
// so they pass from face to face earlier or later than the root does.
#include "host/geometry/faces.h"
#include "host/math/angle.h"
#include "weld/kinds/fillet/toes.h"
#include <algorithm>
#include <functional>

namespace KYR::Weld::Fillet {
namespace {
double away(const Point3& p, BV_ENTITY_t face) { return FaceFinder(BV_list{face}).nearest(p)->distance; }

// Cuts the line where it passes on to another face; `under` tells the faces apart.
std::vector<Rail> face_by_face(Rail line, const std::function<int(const Point3&)>& under, double tol) {
    std::vector<Rail> parts;
    const auto at = [&](double parameter) { return under(line.line().at(parameter).point); };
    while (line.length() > 4 * tol) {
        double here = line.parameter_at(tol), beyond = line.parameter_at(line.length() - tol);
        const int face = at(here);
        if (at(beyond) == face) break;
        for (int i = 0; i < 24; ++i) (at((here + beyond) / 2) == face ? here : beyond) = (here + beyond) / 2;
        parts.push_back(line.part(line.from(), here));
        line = line.part(here, line.to());
    }
    parts.push_back(line);
    return parts;
}

struct ToeCurve { // one curve of a toe
    BV_ENTITY_t curve;
    Rail line;
    int edge; // on whose face it lies; on a ring it counts on past the last edge, and back past the first
    int laid_for;
};

// The toes of one edge: the pieces share it by their lengths. One too short for a strand goes with its neighbour.
std::vector<Toe> spread_over(const Rail& root, const std::vector<ToeCurve>& pieces, double tol) {
    double whole = 0;
    for (const ToeCurve& p : pieces) whole += p.line.length();
    const double length = root.length();
    const auto parts = [&](const ToeCurve& a, const ToeCurve& b) {
        return VEC3_angle_with_sense(a.line.tangent_at_share(1), b.line.tangent_at_share(0)) > corner_angle;
    };
    std::vector<Toe> toes;
    BV_list curves;
    double from = 0, to = 0;
    for (const ToeCurve& p : pieces) {
        const bool last = &p == &pieces.back();
        curves.push_back(p.curve);
        to = last ? length : to + length * p.line.length() / whole;
        if (!last && (std::min(to - from, length - to) < 4 * tol || !parts(p, *(&p + 1)))) continue;
        toes.push_back({Rail(CurveEvaluator(curves, tol)), from, to, true});
        curves.clear();
        from = to;
    }
    return toes;
}

constexpr int farthest = 3; // edges from its own one that a toe may reach
int wrapped(int k, std::size_t edges) {
    const int n = static_cast<int>(edges);
    return (k % n + n) % n;
}
// The edge, near the toe's own one, whose face lies under a place.
int edge_under(const Point3& p, int own, const Joint& joint, const Winding& w) {
    int best = own;
    double least = HUGE_VAL;
    for (const int k : {own, own - 1, own + 1, own - 2, own + 2, own - farthest, own + farthest}) {
        const int edge = wrapped(k, w.edges.size());
        if (!w.is_ring && k != edge) continue;
        if (const double d = away(p, joint.face_beside(w.edges[edge]->edge, w.side)); d < least - together)
            least = d, best = k;
    }
    return best;
}
// All toes cut where they pass from face to face. Nothing where a toe is missing or they do not go on from each other.
std::vector<ToeCurve> pieces_by_face(const Task& task, const Joint& joint, const Winding& w, OwnedList& curves) {
    std::vector<ToeCurve> pieces;
    std::optional<Point3> reached;
    for (int k = 0; k < std::ssize(w.edges); ++k) {
        const std::vector<Toe>& toes = w.edges[k]->toes[w.side];
        if (toes.empty()) return {}; // the plate ends here
        const auto under = [&](const Point3& p) { return edge_under(p, k, joint, w); };
        for (const Toe& toe : toes) {
            if (reached && distance(*reached, toe.line.start()) > task.tol) return {};
            reached = toe.line.end();
            for (const BV_ENTITY_t whole : toe.line.curves()) {
                curves.add(whole);
                for (const Rail& line : face_by_face(Rail(CurveEvaluator(whole)), under, task.tol))
                    for (const BV_ENTITY_t c : line.curves()) {
                        curves.add(c);
                        pieces.push_back({c, line, under(line.at_share(0.5)), k});
                    }
            }
        }
    }
    return pieces;
}
} // namespace

bool bends_tightly(const Task& task, const Rail& root) {
    const double wide = 1.25 * task.longer_leg(); // a radius that no toe gets behind
    if (root.is_point() || root.is_ring()) return false;
    constexpr int parts = 8; // that of a tube that leans is tighter at one end
    const auto at = [&](int i) { return std::lerp(root.from(), root.to(), double(i) / parts); };
    for (int i = 0; i < parts; ++i)
        if (const Rail part = root.part(at(i), at(i + 1)); part.length() <= wide * part.turn() * degrees) return true;
    return false;
}

// A straight line between the toes stays clear of a rounding when both lie before the same part of it.
void keep_toes_to_faces(const Task& task, const Joint& joint, const Winding& w) {
    if (std::ranges::none_of(w.edges, [&](const Beside* b) { return bends_tightly(task, b->root); })) return;
    OwnedList curves;
    std::vector<ToeCurve> pieces = pieces_by_face(task, joint, w, curves);
    const bool strays = std::ranges::any_of(pieces, [](const ToeCurve& p) { return p.edge != p.laid_for; });
    if (!strays || !std::ranges::is_sorted(pieces, {}, &ToeCurve::edge)) return;

    // On a ring those of a later round come before the others, and those of an earlier one behind them.
    const int n = static_cast<int>(w.edges.size());
    std::vector<std::vector<ToeCurve>> own(w.edges.size());
    for (int round = farthest; round >= -farthest; --round)
        for (const ToeCurve& p : pieces)
            if (const int k = p.edge - round * n; k >= 0 && k < n) own[k].push_back(p);
    // The next face lies beside a long edge, and doesn't follow it: as where a tube stands on the roundings of a rail.
    for (int k = 0; k < n; ++k)
        if (const Rail& root = w.edges[k]->root;
            own[k].empty() && !bends_tightly(task, root) && root.length() > task.leg(w.side))
            return;
    Point3 end = std::ranges::find_if_not(own, &std::vector<ToeCurve>::empty)->front().line.start();
    for (int k = 0; k < n; ++k) {
        std::vector<Toe>& toes = w.edges[k]->toes[w.side];
        toes = spread_over(w.edges[k]->root, own[k], task.tol);
        if (toes.empty()) toes.push_back({Rail(end), 0, w.edges[k]->root.length()});
        end = toes.back().line.end();
    }
}
} // namespace KYR::Weld::Fillet
