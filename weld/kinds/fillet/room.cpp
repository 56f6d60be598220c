// Where the plates leave room for the weld: nowhere may the border of one pass between the root and its toe, nor may
// they lead into each other without a corner, or lie farther apart than a leg is long.
#include "host/geometry/faces.h"
#include "weld/base/terms/faults.h"
#include "weld/kinds/fillet/gap.h"
#include "weld/kinds/fillet/toes.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
namespace {
struct Shares {
    double from = 1, to = 0;
};

class Band { // of a plate, between the root and the toe of a strand
  public:
    Band(const Strand& s, int side, double tol)
        : m_root(s.root), m_toe(s.toe[side]), m_leg(distance(s.root.at_share(0.5), m_toe.at_share(0.5))), m_tol(tol) {
        const int n = s.steps();
        for (int i = 0; i <= n; ++i) m_stations.push_back(m_root.at_share(static_cast<double>(i) / n));
    }

    // The stretch that the edge crosses, if any.
    std::vector<Shares> crossed_by(const CurveEvaluator& edge, const std::vector<CurveSample>& samples) const {
        std::vector<double> places = each(samples, &CurveSample::parameter);
        for (const Point3& p : m_stations) places.push_back(edge.closest(p).parameter);
        std::vector<Shares> found;
        for (double t : places) {
            for (int k = 0; k < 3 && away(edge.at(t).point) < 2 * m_leg && !holds(edge.at(t).point, m_tol); ++k)
                t = edge.closest(middle_near(edge.at(t).point)).parameter;
            const Point3 p = edge.at(t).point;
            if (!holds(p, m_tol) ||
                std::ranges::any_of(found, [&](const Shares& s) { return s.from <= share(p) && share(p) <= s.to; }))
                continue;
            Shares& s = found.emplace_back();
            for (const int sense : {-1, 1}) follow(edge, t, sense, s);
        }
        return found;
    }

  private:
    double away(const Point3& p) const { return distance(p, m_root.nearest(p)); }
    double share(const Point3& p) const { return m_root.share(m_root.closest(p)); }
    Point3 middle_near(const Point3& p) const { return middle(m_root.nearest(p), m_toe.nearest(p)); }
    bool holds(const Point3& p, double margin) const {
        const Point3 foot = m_root.nearest(p), toe = m_toe.nearest(p);
        return dot(foot - p, toe - p) < 0 && std::min(distance(p, foot), distance(p, toe)) > margin &&
               (m_root.is_ring() || std::min(distance(foot, m_root.start()), distance(foot, m_root.end())) > margin);
    }
    // Along the edge until it leaves the band.
    void follow(const CurveEvaluator& edge, double t, int sense, Shares& s) const {
        double at = edge.length(edge.first(), t);
        const auto point = [&](double length) { return edge.at(edge.parameter_at(length)).point; };
        for (double step = std::max(m_leg / 30, edge.length() / 2000); step > 1e-7;) {
            const double here = share(point(at)), next = std::clamp(at + sense * step, 0., edge.length());
            s = {std::min(s.from, here), std::max(s.to, here)};
            if (next == at) return;
            if (holds(point(next), 0))
                at = next;
            else
                step /= 2;
        }
    }

    const Rail &m_root, &m_toe;
    double m_leg, m_tol;
    std::vector<Point3> m_stations;
};

struct Border {
    BV_ENTITY_t face;
    CurveEvaluator edge;
    std::vector<CurveSample> samples;
};
std::vector<Border> borders_of(const Joint& joint, int side, double leg) {
    std::vector<Border> all;
    for (const BV_ENTITY_t e : joint.border(side)) {
        const CurveEvaluator edge(e);
        all.push_back({BV_EDGE_ask_faces(e)[0], edge, edge.sample({.chord = leg / 10})});
    }
    return all;
}

std::vector<Shares> blocked(const Strand& s, const Joint& joint, int side, const std::vector<Border>& borders,
                            double tol) {
    std::vector<Shares> all;
    if (s.root.is_point() || s.toe[side].is_point()) return all;
    const Band band(s, side, tol);
    for (const Border& b : borders)
        for (const Shares& crossed : band.crossed_by(b.edge, b.samples)) {
            const Point3 p = s.root.at_share((crossed.from + crossed.to) / 2);
            const Vector3 up = BVP_FACE_evaluate_normal(joint.face_beside(s.edge, side), p);
            if (dot(up, BVP_FACE_evaluate_normal(b.face, p)) > 0)
                all.push_back(crossed); // not the back of a thin plate
        }
    return all;
}

// The stretches of a strand where something holds at a share of its root.
template <class Test> std::vector<Shares> stretches_where(const Strand& s, const Test& holds) {
    const auto border = [&](double inside, double outside) {
        while (std::abs(inside - outside) * s.root.length() > fine) {
            const double half = (inside + outside) / 2;
            (holds(half) ? inside : outside) = half;
        }
        return outside;
    };
    std::vector<Shares> all;
    const int n = 2 * s.steps();
    bool held = false;
    for (int i = 0; i <= n; ++i) {
        const double here = static_cast<double>(i) / n, before = static_cast<double>(i - 1) / n;
        const bool holds_here = holds(here);
        if (holds_here && !held) all.push_back({i ? border(here, before) : 0, 1});
        if (!holds_here && held) all.back().to = border(before, here);
        held = holds_here;
    }
    return all;
}

// The face of the weld has to rise above both plates. Beside a tube that is as wide as the one it stands on, these lead
// into each other; and in a tight rounding of a wall that leans, a toe may not see the other one.
class FaceRise {
  public:
    FaceRise(const Task& task, const Joint& joint, const std::vector<Strand>& strands)
        : m_task(task), m_joint(joint), m_plate{FaceFinder(joint.faces[0]), FaceFinder(joint.faces[1])},
          m_is_ring(!task.leaves_tight && !strands.empty() && strands.back().goes_on_in(strands.front())),
          m_winds(std::ranges::any_of(strands, [&](const Strand& s) { return strays(s); })) {}

    std::vector<Shares> missing(const Strand& s) const {
        if (s.root.is_point() || s.root.turn() < 1e-6) return {};
        constexpr double reach_of_toes = 60; // a rounding bends on between root and toe
        const bool may_be_cut = m_winds && bends_tightly(m_task, s.root);
        std::vector<Shares> found = stretches_where(s, [&](double share) {
            return (may_be_cut || m_joint.is_nearly_flush(s.edge, s.root.at_share(share), reach_of_toes)) &&
                   !rises(s.at_share(share), may_be_cut);
        });
        if (may_be_cut && m_is_ring && !found.empty())
            ERROR_raise(Fault::weld_face_failed, "It would cut through a rounding that is too tight for this leg");
        return found;
    }

    bool is_cut_at_corner(const Strand& s) const { // where the root turns, and the toes go round it
        const int n = s.steps();
        for (int i = 0; i <= n && s.root.is_point(); ++i)
            if (!rises(s.at_share(static_cast<double>(i) / n), true)) return true;
        return false;
    }

  private:
    // A toe reaches the next face before or after the root does.
    bool strays(const Strand& s) const {
        return bends_tightly(m_task, s.root) && std::ranges::any_of(std::array{0, 1}, [&](int side) {
                   const FaceFinder face(BV_list{m_joint.face_beside(s.edge, side)});
                   const auto is_away = [&](const Point3& p) { return face.nearest(p)->distance > m_task.tol; };
                   return s.aslant[side] || is_away(s.toe[side].start()) || is_away(s.toe[side].end());
               });
    }
    bool rises(const Section& s, bool may_be_cut) const {
        const Vector3 over = s.toe[1] - s.toe[0];
        const auto above = [&](int side) {
            return dot(m_plate[side].nearest(s.toe[side])->normal, side ? -over : over);
        };
        // Where a weld ends, its last section is cut square, and may look a little different.
        const double least = !may_be_cut ? 0.005 * length(over) : m_is_ring ? -m_task.tol : 0.1 * length(over);
        return std::min(above(0), above(1)) >= least;
    }
    const Task& m_task;
    const Joint& m_joint;
    std::array<FaceFinder, 2> m_plate;
    bool m_is_ring, m_winds;
};
} // namespace

std::vector<Strand> where_there_is_room(const Task& task, const Joint& joint, const std::vector<Strand>& strands) {
    const std::array borders{borders_of(joint, 0, task.leg(0)), borders_of(joint, 1, task.leg(1))};
    const FaceRise rise(task, joint, strands);
    const Gap gap(task);
    // Who extends plates by a length that he tells means it, also where they are too far apart all along.
    const bool ends_at_gap = task.record.extension_method == FILLWELD_extension::automatic ||
                             std::ranges::any_of(strands, [&](const Strand& s) { return gap.is_bridged(s.root); });
    std::vector<Strand> kept;
    for (const Strand& s : strands) {
        if (task.leaves_tight && rise.is_cut_at_corner(s)) continue;
        std::vector<Shares> taken = rise.missing(s);
        if (ends_at_gap && !s.root.is_point())
            std::ranges::copy(stretches_where(s, [&](double share) { return !gap.is_bridged(s.root.at_share(share)); }),
                              std::back_inserter(taken));
        for (const int side : {0, 1})
            std::ranges::copy(blocked(s, joint, side, borders[side], task.tol), std::back_inserter(taken));
        if (taken.empty()) {
            kept.push_back(s);
            continue;
        }
        std::ranges::sort(taken, {}, &Shares::from);
        const double margin = task.tol / s.root.length(); // the weld's end must not touch the border in one point
        double free = 0;
        const auto keep_until = [&](double share) {
            if (share > free + 4 * margin) kept.push_back(s.part(free, share));
        };
        for (const Shares& t : taken) {
            keep_until(t.from - margin);
            free = std::max(free, t.to + margin);
        }
        keep_until(1);
    }
    return kept;
}
} // namespace KYR::Weld::Fillet
