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

bool is_tight(const Task& task, const Strand& s) {
    const double wide = 1.25 * std::max(task.leg(0), task.leg(1)); // a radius that no toe gets behind
    return !s.root.is_point() && !s.root.is_ring() && s.root.length() <= wide * s.root.turn() * degrees;
}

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

struct Piece { // one curve of a toe
    BV_ENTITY_t curve;
    Rail line;
    int edge; // on a ring it counts on past the last edge, and back past the first
};

// The toes of one edge: the pieces share it by their lengths. One too short for a strand goes with its neighbour.
std::vector<Toe> spread_over(const Rail& root, const std::vector<Piece>& pieces, AtRoundings roundings, double tol) {
    double whole = 0;
    for (const Piece& p : pieces) whole += p.line.length();
    const double length = root.length();
    const auto parts = [&](const Piece& a, const Piece& b) {
        return roundings == AtRoundings::part ||
               VEC3_angle_with_sense(a.line.tangent_at_share(1), b.line.tangent_at_share(0)) > corner_angle;
    };
    std::vector<Toe> toes;
    BV_list curves;
    double from = 0, to = 0;
    for (const Piece& p : pieces) {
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
} // namespace

// A straight line between the toes stays clear of a rounding when both lie before the same part of it.
void keep_toes_to_faces(const Task& task, const Joint& joint, const std::vector<Beside*>& edges, bool ring, int side,
                        AtRoundings roundings) {
    const int n = static_cast<int>(edges.size());
    const auto wrapped = [&](int k) { return (k % n + n) % n; };
    const auto edge_under = [&](const Point3& p, int own) {
        int best = own;
        double least = HUGE_VAL;
        for (const int k : {own, own - 1, own + 1, own - 2, own + 2, own - 3, own + 3}) {
            if (!ring && k != wrapped(k)) continue;
            if (const double d = away(p, joint.face_beside(edges[wrapped(k)]->edge, side)); d < least - together)
                least = d, best = k;
        }
        return best;
    };
    OwnedList curves;
    std::vector<Piece> pieces;
    std::optional<Point3> reached;
    bool strays = false;
    for (int k = 0; k < n; ++k) {
        if (edges[k]->toes[side].empty()) return; // the plate ends here
        for (const Toe& toe : edges[k]->toes[side]) {
            if (reached && distance(*reached, toe.line.start()) > task.tol) return;
            reached = toe.line.end();
            for (const BV_ENTITY_t whole : toe.line.curves()) {
                curves.add(whole);
                const auto under = [&](const Point3& p) { return edge_under(p, k); };
                for (const Rail& line : face_by_face(Rail(CurveEvaluator(whole)), under, task.tol))
                    for (const BV_ENTITY_t c : line.curves()) {
                        curves.add(c);
                        pieces.push_back({c, line, under(line.at_share(0.5))});
                        strays |= pieces.back().edge != k;
                    }
            }
        }
    }
    if (!strays || !std::ranges::is_sorted(pieces, {}, &Piece::edge)) return;
    std::ranges::stable_sort(pieces, {}, [&](const Piece& p) { return wrapped(p.edge) - p.edge; });
    std::ranges::stable_sort(pieces, {}, [&](const Piece& p) { return wrapped(p.edge); });
    Point3 end = pieces.front().line.start();
    for (int k = 0; k < n; ++k) {
        std::vector<Piece> own = pieces;
        std::erase_if(own, [&](const Piece& p) { return wrapped(p.edge) != k; });
        std::vector<Toe>& toes = edges[k]->toes[side];
        toes = spread_over(edges[k]->root, own, roundings, task.tol);
        if (toes.empty()) toes.push_back({Rail(end), 0, edges[k]->root.length()});
        end = toes.back().line.end();
    }
}

bool winds_round_a_rounding(const Task& task, const Joint& joint, const Course& course) {
    return std::ranges::any_of(course.strands, [&](const Strand& s) {
        if (!is_tight(task, s)) return false;
        return std::ranges::any_of(std::array{0, 1}, [&](int side) {
            const BV_ENTITY_t face = joint.face_beside(s.edge, side);
            return std::max(away(s.toe[side].start(), face), away(s.toe[side].end(), face)) > task.tol;
        });
    });
}

namespace {
class Sight { // from toe to toe
  public:
    Sight(const Task& task, const Joint& joint)
        : m_task(task), m_plate{FaceFinder(joint.faces[0]), FaceFinder(joint.faces[1])} {}

    bool is_blocked(const Strand& s, double share) const {
        if (!is_tight(m_task, s)) return false;
        const auto toe = s.at_share(share).toe;
        return std::ranges::any_of(std::array{0, 1}, [&](int side) {
            return dot(m_plate[side].nearest(toe[side])->normal, toe[1 - side] - toe[side]) < -m_task.tol;
        });
    }

  private:
    const Task& m_task;
    std::array<FaceFinder, 2> m_plate;
};
constexpr int samples = 8; // along a strand
} // namespace

void end_before_roundings_cut(const Task& task, const Joint& joint, Course& course) {
    const Sight sight(task, joint);
    std::vector<Strand>& strands = course.strands;
    const auto cut_end = [&](At at) {
        while (!strands.empty()) {
            Strand& s = at == At::start ? strands.front() : strands.back();
            int i = 0;
            const auto share = [&] { return (at == At::start ? i : samples - i) / double(samples); };
            while (i <= samples && sight.is_blocked(s, share())) ++i;
            if (i == 0) return;
            if (i < samples) // cut square there, it may look a little different
                s = at == At::start ? s.part(share(), 1) : s.part(0, share());
            else
                strands.erase(at == At::start ? strands.begin() : strands.end() - 1);
        }
    };
    cut_end(At::start);
    cut_end(At::end);
}

bool cuts_a_rounding(const Task& task, const Joint& joint, const Course& course) {
    const Sight sight(task, joint);
    return course.strands.empty() || std::ranges::any_of(course.strands, [&](const Strand& s) {
               for (int i = 0; i <= samples; ++i)
                   if (sight.is_blocked(s, i / double(samples))) return true;
               return false;
           });
}
} // namespace KYR::Weld::Fillet
