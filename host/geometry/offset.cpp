// Chains of edges moved within the faces on which they lie.
//
// Each place of the chain walks its way across the faces, at right angles to the chain. What turns round on the way
// (the inside of a narrow bend) is dropped. Then neighbours are cut back, or carried on straight ahead, to where they
// meet; one that its neighbours use up goes, and they meet each other.
#include "host/geometry/course.h"
#include "host/geometry/fit.h"
#include "host/geometry/join.h"
#include "host/geometry/walk.h"
#include <Geom_Line.hxx>
#include <algorithm>
#include <ranges>

namespace {
constexpr double smooth_angle = 2.5 * degrees; // a smaller turn is no corner
constexpr double exact = 2.5e-6;               // lines and arcs are told from splines by this
constexpr double fit_error = 5e-6;
constexpr double short_piece = 2.5e-3; // lies in a tight bend, and has to be as much more exact as it is shorter
constexpr double same_place = 1e-7;

struct Moved { // one place of the chain after its walk
    gp_Pnt point;
    gp_Vec tangent; // of the moved line, in the sense of the chain
    double beyond;  // the border, by which it had to be drawn back
    const PlacedFace* face;
};

// Pieces that follow each other without a corner. Places on it are named by their arc length.
struct Run {
    std::vector<const SmoothPiece*> pieces;
    std::vector<double> starts{0}; // arc length up to each piece, and the whole
    bool closed = false;

    void add(const SmoothPiece* p) {
        pieces.push_back(p);
        starts.push_back(length() + p->length());
    }
    double length() const { return starts.back(); }
    int piece_at(double s) const {
        return static_cast<int>(std::upper_bound(starts.begin() + 1, starts.end() - 1, s) - starts.begin()) - 1;
    }
};
// What is left of a run. Below 0 and beyond its length the moved line goes on straight ahead.
struct Line {
    int run;
    double from, to;
};

struct Offset {
    BoundedCurve curve;
    int source;
    BV_interval beside;
};

class ChainOffset {
  public:
    ChainOffset(const FaceSet& faces, const CurveEvaluator::Course& chain, bool closed, double distance, bool extend)
        : m_walker(faces), m_runs(smooth_runs(chain, closed)), m_closed(closed), m_extend(extend),
          m_distance(std::abs(distance)), m_length(chain.lengths.back()), m_faces(faces.size()) {
        for (const SmoothPiece& p : chain.pieces) m_pieces.push_back(&p);
        m_side = side() * (distance < 0 ? -1 : 1);
    }

    std::vector<Offset> curves() {
        std::vector<Offset> curves;
        if (m_side == 0) return curves;
        for (int i = 0; i < static_cast<int>(m_runs.size()); ++i) add_lines(i);
        join_corners();
        std::erase_if(m_lines, [this](Line& l) { return !cut_overrun(l); });
        if (m_extend && !m_closed && !m_lines.empty()) extend_ends();
        for (const Line& l : m_lines) add_curves(l, curves);
        curves.insert(curves.end(), m_links.begin(), m_links.end());
        return curves;
    }

  private:
    static std::vector<Run> smooth_runs(const CurveEvaluator::Course& chain, bool closed) {
        const auto& pieces = chain.pieces;
        const std::size_t n = pieces.size();
        const auto corner_before = [&](std::size_t i) {
            const SmoothPiece& before = pieces[(i + n - 1) % n];
            return before.tangent(before.span()).Angle(pieces[i].tangent(0)) > smooth_angle;
        };
        std::size_t first = 0;
        if (closed)
            while (first < n && !corner_before(first)) ++first;
        std::vector<Run> runs;
        for (std::size_t k = 0; k < n; ++k) {
            const std::size_t i = (first + k) % n;
            if (k == 0 || corner_before(i)) runs.emplace_back();
            runs.back().add(&pieces[i]);
        }
        runs[0].closed = closed && first == n;
        return runs;
    }

    static const SmoothPiece& longest(const std::vector<const SmoothPiece*>& pieces) {
        return **std::ranges::max_element(pieces, {}, [](const SmoothPiece* p) { return p->length(); });
    }
    // +1: the faces lie on the left of the chain, seen against their normals; 0: the chain does not lie on them.
    int side() const {
        const SmoothPiece& p = longest(m_pieces);
        const double u = p.parameter_at(p.length() / 2);
        const auto at = m_walker.place_on(p.point(u), p.point(u));
        if (!at) return 0;
        const gp_Vec left = at->normal ^ p.tangent(u);
        for (int s : {1, -1})
            if (m_walker.walk(*at, left * s, 2.5e-4).distance > 2e-5) return s;
        return 0;
    }

    // ---- one place ------------------------------------------------------------------------------------------------

    std::optional<Moved> move(const SmoothPiece& p, double u) const {
        const double margin = 1e-3 * p.span(); // at its very end a piece touches faces that it does not run along
        const auto at = m_walker.place_on(p.point(u), p.point(std::clamp(u, margin, p.span() - margin)));
        if (!at) return {};
        const auto end = m_walker.walk(*at, (at->normal ^ p.tangent(u)) * m_side, m_distance);
        if (end.distance < m_distance - 1e-8) return {};
        return Moved{end.place.point, (end.direction ^ end.place.normal) * m_side, end.place.beyond, end.place.face};
    }
    std::optional<Moved> moved(const Run& run, double s) const {
        const double on_run = std::clamp(s, 0., run.length()), ahead = s - on_run;
        const int i = run.piece_at(on_run);
        const auto m = move(*run.pieces[i], run.pieces[i]->parameter_at(on_run - run.starts[i]));
        if (!m || ahead == 0) return m;
        const auto from = m_walker.place(m->point, 1e-5);
        if (!from) return {};
        const int sense = ahead > 0 ? 1 : -1;
        const auto end = m_walker.walk(*from, m->tangent * sense, std::abs(ahead));
        if (end.distance < std::abs(ahead) - 1e-8) return {};
        return Moved{end.place.point, end.direction * sense, end.place.beyond, end.place.face};
    }

    // ---- one run --------------------------------------------------------------------------------------------------

    static double turn(const SmoothPiece& p) { // roughly, all bends together
        double sum = 0;
        for (int k = 0; k < 8; ++k) sum += p.tangent(p.span() * k / 8).Angle(p.tangent(p.span() * (k + 1) / 8));
        return sum;
    }
    // Each bend has so many parts at least, and no two places lie farther `apart`.
    static std::vector<double> stations(const Run& run, double from, double to, int parts, double apart = HUGE_VAL) {
        std::vector<double> r{from};
        const auto up_to = [&](double end, int n) {
            const double start = r.back();
            for (int k = 1; k <= n; ++k) r.push_back(start + (end - start) * k / n);
        };
        if (from < 0) up_to(std::min(0., to), parts);
        for (std::size_t i = 0; i < run.pieces.size(); ++i) {
            const double end = std::min(run.starts[i + 1], to);
            if (end <= r.back() + same_place) continue;
            const double left = end - r.back(), share = left / run.pieces[i]->length();
            const double bends = std::max(1., std::ceil(share * turn(*run.pieces[i]) / 0.2));
            up_to(end, static_cast<int>(std::max(parts * bends, std::ceil(left / apart))));
        }
        if (to > r.back() + same_place) up_to(to, parts);
        return r;
    }

    void add_lines(int index) {
        const Run& run = m_runs[index];
        std::vector<double> at;
        std::vector<std::optional<Moved>> m;
        const auto look = [&](double apart) {
            at = stations(run, 0, run.length(), 4, apart);
            m.clear();
            for (double s : at) m.push_back(moved(run, s));
        };
        look(HUGE_VAL);
        if (std::ranges::count(m, false, &std::optional<Moved>::has_value)) // there may be room between them
            look(std::max(m_distance / 4, longest(run.pieces).length() / 400));
        // Between two good places the moved line has to run as the chain does.
        bool open = false;
        for (std::size_t i = 0; i + 1 < at.size(); ++i) {
            if (m[i] && m[i + 1] && gp_Vec(m[i]->point, m[i + 1]->point).Dot(m[i]->tangent + m[i + 1]->tangent) > 0) {
                if (!open) m_lines.push_back({index, i && !m[i - 1] ? last_good(run, at[i], at[i - 1]) : at[i], 0});
                open = true;
                m_lines.back().to = at[i + 1];
                if (i + 2 < at.size() && !m[i + 2]) m_lines.back().to = last_good(run, at[i + 1], at[i + 2]);
            } else
                open = false;
        }
    }
    double last_good(const Run& run, double good, double bad) const {
        const auto start = moved(run, good);
        const double beyond = (start ? start->beyond : 0) + same_place; // only a line along the border stays beyond it
        for (int k = 0; k < 40 && std::abs(good - bad) > 1e-9; ++k) {
            const auto m = moved(run, (good + bad) / 2);
            (m && m->beyond <= beyond ? good : bad) = (good + bad) / 2;
        }
        return good;
    }

    // ---- corners --------------------------------------------------------------------------------------------------

    struct Corner {
        double s, t; // on either run
    };
    // Where the moved lines of two runs meet: Newton's method from where they are now.
    std::optional<Corner> meet(const Run& a, double s, const Run& b, double t) const {
        const double reach = 3 * m_distance + same_place;
        const double s0 = s, t0 = t;
        for (int k = 0; k < 30; ++k) {
            const auto p = moved(a, s), q = moved(b, t);
            if (!p || !q) return {};
            const gp_Vec gap(p->point, q->point);
            if (gap.Magnitude() < same_place) return Corner{s, t};
            const gp_Vec u = p->tangent * speed(a, s, *p), v = q->tangent * speed(b, t, *q);
            // s u - t v = gap, in the plane of u and v
            const double uu = u.SquareMagnitude(), vv = v.SquareMagnitude(), uv = u.Dot(v), d = uu * vv - uv * uv;
            if (d < 1e-4 * uu * vv) return {};
            s += (gap.Dot(u) * vv - gap.Dot(v) * uv) / d;
            t += (gap.Dot(u) * uv - gap.Dot(v) * uu) / d;
            // Carried on for longer than this they would make a spike. Cut back they may be as far as they reach.
            if (s > std::max(a.length(), s0) + reach || t < std::min(0., t0) - reach || s < -reach ||
                t > b.length() + reach)
                return {};
        }
        return {};
    }
    // How fast the moved line runs while its start runs along the chain: slower inside a bend, faster outside.
    double speed(const Run& run, double s, const Moved& m) const {
        if (s > run.length() || s < 0) return 1;
        const double h = std::min(1e-5, run.length() / 4), other = s > run.length() / 2 ? s - h : s + h;
        const auto n = moved(run, other);
        return n ? std::max(0.05, std::abs(gp_Vec(m.point, n->point).Dot(m.tangent)) / h) : 1;
    }

    // Where two lines run past each other round a tight bend: from the places on them that are nearest to each other.
    std::optional<Corner> crossing(const Line& a, const Line& b) const {
        constexpr int places = 24;
        const auto along = [&](const Line& l, double from, double way) {
            std::vector<std::pair<double, gp_Pnt>> found;
            for (int k = 0; k <= places; ++k) {
                const double s = from + way * std::min(m_distance / 2, l.to - l.from) * k / places;
                if (const auto m = moved(m_runs[l.run], s)) found.emplace_back(s, m->point);
            }
            return found;
        };
        const auto on_b = along(b, b.from, 1);
        double nearest = m_distance / places;
        std::optional<Corner> start;
        for (const auto& [s, p] : along(a, a.to, -1))
            for (const auto& [t, q] : on_b)
                if (const double d = p.Distance(q); d < nearest) nearest = d, start = Corner{s, t};
        const auto corner = start ? meet(m_runs[a.run], start->s, m_runs[b.run], start->t) : std::nullopt;
        return corner && corner->s <= a.to && corner->t >= b.from ? corner : std::nullopt;
    }

    void join_corners() {
        if (m_runs.size() == 1 && m_lines.size() < 2) return;
        for (std::size_t i = 0; i < m_lines.size() && m_lines.size() > 1;) {
            const std::size_t next = (i + 1) % m_lines.size();
            if (next == 0 && !m_closed) break;
            Line &a = m_lines[i], &b = m_lines[next];
            const Run &run_a = m_runs[a.run], &run_b = m_runs[b.run];
            const auto corner_from = [&](double s, double t) {
                const auto c = meet(run_a, s, run_b, t);
                const bool is_same_place = c && next > 0 && a.run == b.run && c->t - c->s < 1e-6;
                return is_same_place ? std::nullopt : c;
            };
            auto corner = corner_from(a.to, b.from);
            // A line that ends where it turns round stands still there, and shows no way to go.
            for (const double back : {0.1, 0.25, 0.5})
                if (!corner)
                    corner = corner_from(a.to - back * std::min(m_distance, 1.5 * (a.to - a.from)),
                                         b.from + back * std::min(m_distance, 1.5 * (b.to - b.from)));
            if (!corner) corner = crossing(a, b);
            if (!corner) {
                add_link(a, b);
                ++i;
                continue;
            }
            if (corner->s > a.from + same_place && corner->t < b.to - same_place) {
                a.to = corner->s;
                b.from = corner->t;
                ++i;
                continue;
            }
            // One is used up. The one before it has to meet the one after it.
            const std::size_t gone = corner->s > a.from + same_place ? next : i;
            m_lines.erase(m_lines.begin() + static_cast<long>(gone));
            if (gone <= i && i > 0) --i;
        }
    }
    // Two ends at one corner that never meet, since the chain all but turns back there.
    void add_link(const Line& a, const Line& b) {
        const Run& run = m_runs[a.run];
        if (a.to < run.length() || b.from > 0 || (a.run + 1) % static_cast<int>(m_runs.size()) != b.run) return;
        const auto p = moved(run, a.to), q = moved(m_runs[b.run], b.from);
        const SmoothPiece* last = run.pieces.back();
        const double end = length_before(last) + last->length();
        if (p && q && p->point.Distance(q->point) > same_place)
            m_links.push_back({line_between(p->point, q->point), last->index(), {end, end}});
    }

    // Another part of the chain, not a neighbour, is clearly nearer than the own start.
    bool is_overrun(const Run& run, double s) const {
        const auto m = moved(run, s);
        const double on_run = std::clamp(s, 0., run.length());
        const int i = run.piece_at(on_run);
        const gp_Pnt start = run.pieces[i]->point(run.pieces[i]->parameter_at(on_run - run.starts[i]));
        return m && std::any_of(m_pieces.begin(), m_pieces.end(), [&](const SmoothPiece* p) {
                   const SmoothPiece::Foot f = p->closest(m->point);
                   return f.distance < 0.98 * m_distance && f.point.Distance(start) > 0.1 * m_distance &&
                          way(m->point, f.point) < 0.98 * m_distance;
               });
    }
    bool cut_overrun(Line& l) const { // false: nothing is left
        const Run& run = m_runs[l.run];
        const double middle = std::clamp((l.from + l.to) / 2, 0., run.length());
        if (is_overrun(run, middle)) return false;
        for (double* end : {&l.from, &l.to}) {
            if (!is_overrun(run, *end)) continue;
            double in = middle;
            for (int k = 0; k < 20; ++k) (is_overrun(run, (in + *end) / 2) ? *end : in) = (in + *end) / 2;
        }
        return true;
    }
    // From a to b across the faces, roughly: the straight line laid down on them. Endless when it leaves them.
    double way(const gp_Pnt& a, const gp_Pnt& b) const {
        double sum = 0;
        gp_Pnt last = a;
        for (int k = 1; k <= 16; ++k) {
            const auto p = m_walker.place(a.Translated(gp_Vec(a, b) * (k / 16.)), m_distance);
            if (!p) return 1e300;
            sum += last.Distance(p->point);
            last = p->point;
        }
        return sum;
    }

    void extend_ends() { // no farther than the chain is long
        const auto reach = [this](const Run& run, double s, int sense) {
            const auto m = moved(run, s);
            const auto from = m ? m_walker.place(m->point, 1e-5) : std::nullopt;
            return from ? m_walker.walk(*from, m->tangent * sense, m_length).distance : 0;
        };
        Line &first = m_lines.front(), &last = m_lines.back();
        if (first.from <= 0) first.from -= reach(m_runs[first.run], first.from, -1);
        if (last.to >= m_runs[last.run].length()) last.to += reach(m_runs[last.run], last.to, 1);
    }

    // ---- curves ---------------------------------------------------------------------------------------------------

    // Where the moved line passes on to another face. Its bend changes at once there, which no single curve follows.
    std::vector<double> changes_of_face(const Run& run, double from, double to) const {
        constexpr double margin = 2e-5; // right at an end it may touch the next face
        std::vector<double> found;
        if (m_faces == 1 || to - from < 3 * margin) return found;
        const auto face = [&](double s) {
            const auto m = moved(run, s);
            return m ? m->face : nullptr;
        };
        const std::vector<double> at = stations(run, from + margin, to - margin, 2);
        double here = at[0];
        const PlacedFace* on = face(here);
        for (const double next : at | std::views::drop(1)) {
            for (const PlacedFace* then = face(next); on && then && on != then && here < next; on = face(here)) {
                double beyond = next;
                while (beyond - here > 1e-9) (face((here + beyond) / 2) == on ? here : beyond) = (here + beyond) / 2;
                found.push_back(beyond);
                here = std::min(beyond + margin, next);
            }
            here = next;
        }
        return found;
    }

    // One for each edge that the line comes from and each face that it crosses; what is carried on belongs to the last
    // edge.
    void add_curves(const Line& l, std::vector<Offset>& curves) const {
        const Run& run = m_runs[l.run];
        std::vector<double> joints{l.from};
        for (double s : run.starts)
            if (s > joints.back() + same_place && s < l.to - same_place) joints.push_back(s);
        joints.push_back(l.to);
        for (std::size_t i = joints.size() - 1; i > 0; --i) {
            const std::vector<double> more = changes_of_face(run, joints[i - 1], joints[i]);
            joints.insert(joints.begin() + static_cast<long>(i), more.begin(), more.end());
        }
        const std::size_t before = curves.size();
        for (std::size_t i = 1; i < joints.size(); ++i) {
            const double middle = (joints[i - 1] + joints[i]) / 2;
            const int k = run.piece_at(std::clamp(middle, 0., run.length())), source = run.pieces[k]->index();
            const auto on_source = [&](double s) {
                return length_before(run.pieces[k]) + std::clamp(s - run.starts[k], 0., run.pieces[k]->length());
            };
            const BV_interval beside{on_source(joints[i - 1]), on_source(joints[i])};
            const auto c = fitted(run, joints[i - 1], joints[i]);
            if (!c) continue;
            if (curves.size() > before && curves.back().source == source)
                if (const auto both = straight_on(curves.back().curve, *c)) {
                    curves.back().curve = *both;
                    curves.back().beside.high = beside.high;
                    continue;
                }
            curves.push_back({*c, source, beside});
        }
    }
    double length_before(const SmoothPiece* piece) const { // of its edge
        double sum = 0;
        for (auto p = m_pieces.begin(); *p != piece; ++p)
            if ((*p)->index() == piece->index()) sum += (*p)->length();
        return sum;
    }
    static std::optional<BoundedCurve> straight_on(const BoundedCurve& a, const BoundedCurve& b) {
        if (!a.curve->IsKind(STANDARD_TYPE(Geom_Line)) || !b.curve->IsKind(STANDARD_TYPE(Geom_Line))) return {};
        const gp_Pnt points[] = {a.start(), a.end(), b.end()};
        const auto both = fit_curve(points, exact);
        return both && both->curve->IsKind(STANDARD_TYPE(Geom_Line)) ? both : std::nullopt;
    }
    std::optional<BoundedCurve> fitted(const Run& run, double from, double to) const {
        const auto points = [&](int parts) {
            std::vector<gp_Pnt> r;
            for (double s : stations(run, from, to, parts))
                if (const auto m = moved(run, s)) r.push_back(m->point);
            if (run.closed && to - from >= run.length() - same_place && r.size() > 2) r.back() = r.front();
            return r;
        };
        const double part = std::min(1., (to - from) / short_piece);
        std::vector<gp_Pnt> coarse = points(2);
        std::optional<BoundedCurve> curve = fit_curve(coarse, part * exact);
        for (int parts = 4; curve && parts <= 64; parts *= 2) { // until twice as many points change nothing
            const std::vector<gp_Pnt> fine = points(parts);
            const SmoothPiece now(*curve, false, 0);
            const bool settled = std::all_of(
                fine.begin(), fine.end(), [&](const gp_Pnt& p) { return now.closest(p).distance <= part * fit_error; });
            if (settled) break;
            curve = fit_curve(fine, part * exact);
        }
        return curve;
    }

    Walker m_walker;
    std::vector<const SmoothPiece*> m_pieces;
    std::vector<Run> m_runs;
    std::vector<Line> m_lines; // in the order of the chain
    std::vector<Offset> m_links;
    bool m_closed, m_extend;
    double m_distance, m_length;
    std::size_t m_faces;
    int m_side = 0;
};

std::vector<Offset> offset(const FaceSet& faces, const std::vector<BoundedCurve>& edges, double distance, bool extend,
                           double tol) {
    std::vector<Offset> all;
    for (const ChainOrder& order : order_chains(edges, tol)) {
        const CurveEvaluator::Course chain(edges, order, 1);
        const SmoothPiece &first = chain.pieces.front(), &last = chain.pieces.back();
        const bool closed = first.point(0).Distance(last.point(last.span())) <= tol;
        const auto curves = ChainOffset(faces, chain, closed, distance, extend).curves();
        all.insert(all.end(), curves.begin(), curves.end());
    }
    return all;
}
} // namespace

namespace KYR::Join {
std::vector<OffsetCurve> OffsetEdgesInSheet(BV_span faces, BV_span edges, double distance, bool extend, double tol) {
    return occ_call("OffsetEdgesInSheet", [&] {
        FaceSet set;
        for (BV_ENTITY_t f : faces) set.add(f, 0);
        std::vector<OffsetCurve> r;
        for (const auto& [c, source, beside] : offset(set, curves_of(edges), distance, extend, tol))
            r.push_back({occ_new_curve(c), source, beside});
        return r;
    });
}
tag_list OffsetCurveInFace(tag_span curves, tag_span faces, double distance, bool extend) {
    return occ_call("OffsetCurveInFace", [&] {
        FaceSet set;
        for (tag_t f : faces) set.add(f, 0);
        tag_list r;
        if (!curves.empty())
            for (const Offset& o :
                 offset(set, curves_of(curves), distance * scale_of(curves[0]).to_kernel, extend, fine))
                r.push_back(new_curve(into_work(o.curve, curves[0])).ask_tag());
        return r;
    });
}
} // namespace KYR::Join
