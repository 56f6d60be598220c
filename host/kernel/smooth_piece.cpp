// One smooth stretch of a curve: length, nearest point, cuts and samples.
#include "host/kernel/smooth_piece.h"
#include "host/math/search.h"
#include <ElCLib.hxx>
#include <GCPnts_TangentialDeflection.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <algorithm>

using namespace KYR;

// Breaks curves into stretches without a corner and answers questions of length, nearest place,
// plane cuts and sampling on each. The constructor lays down samples once: parameters, points and,
// where the speed varies, the length reached. The queries pick the samples around the answer and
// refine between them by root search, while lines and circles mostly take direct formulas.
// Parameters outside count from the start of the piece in its own sense; native and own translate
// to and from the curve.
void add_smooth_pieces(std::vector<SmoothPiece>& pieces, const BoundedCurve& c, bool reversed, int index) {
    const GeomAdaptor_Curve whole(c.curve, c.first, c.last);
    TColStd_Array1OfReal ends(1, whole.NbIntervals(GeomAbs_C1) + 1);
    whole.Intervals(ends, GeomAbs_C1);
    const int n = ends.Length() - 1;
    for (int k = 1; k <= n; ++k) {
        // A reversed curve is passed from its end, so its last stretch comes first: with n = 3 the
        // order is 3, 2, 1.
        const int i = reversed ? n + 1 - k : k;
        pieces.emplace_back(BoundedCurve{c.curve, ends(i), ends(i + 1)}, reversed, index);
    }
}
SharedCourse course_of(const BoundedCurve& c) {
    std::vector<SmoothPiece> pieces;
    // A null curve gives an empty course, not a null pointer.
    if (!c.curve.IsNull()) add_smooth_pieces(pieces, c, false, 0);
    return std::make_shared<const std::vector<SmoothPiece>>(std::move(pieces));
}

SmoothPiece::SmoothPiece(const BoundedCurve& c, bool reversed, int index)
    : m_curve(c.curve, c.first, c.last), m_reversed(reversed), m_index(index) {
    const bool line = m_curve.GetType() == GeomAbs_Line;
    if (m_curve.GetType() == GeomAbs_Circle) m_circle = m_curve.Circle();
    if (line)
        m_u = {0, span()};
    else {
        // The angle of 0.15 decides the spacing; a chord limit of 1e300 never takes effect. At
        // least 5 points are asked for, so that even a nearly straight curve has inner samples.
        const GCPnts_TangentialDeflection steps(m_curve, 0.15, 1e300, 5, 1e-12);
        for (int i = 1; i <= steps.NbPoints(); ++i) m_u.push_back(own(steps.Parameter(i)));
        if (const int n = m_curve.NbIntervals(GeomAbs_CN); n > 1) { // a spline is measured from knot to knot
            TColStd_Array1OfReal knots(1, n + 1);
            m_curve.Intervals(knots, GeomAbs_CN);
            for (int i = 2; i <= n; ++i) m_u.push_back(own(knots(i)));
        }
        // The knots were appended, and a reversed piece lists its steps from the end. The searches
        // need rising values, and m_points must match them index by index.
        std::sort(m_u.begin(), m_u.end());
    }
    for (double u : m_u) m_points.push_back(point(u));
    if (runs_evenly())
        m_length = span() * (line ? 1 : m_circle->Radius());
    else {
        // One entry for each sample, the first 0 and the last the whole length.
        m_reached = {0};
        for (std::size_t i = 1; i < m_u.size(); ++i)
            m_reached.push_back(m_reached.back() + stretch(m_u[i - 1], m_u[i]));
        m_length = m_reached.back();
    }
}
bool SmoothPiece::runs_evenly() const {
    return m_curve.GetType() == GeomAbs_Line || m_curve.GetType() == GeomAbs_Circle;
}

void SmoothPiece::at(double u, gp_Pnt& p, gp_Vec& d1, gp_Vec& d2) const {
    m_curve.D2(native(u), p, d1, d2);
    // Passing the curve backwards changes the sign of the first derivative, but not of the second.
    if (m_reversed) d1.Reverse();
}
gp_Pnt SmoothPiece::point(double u) const { return m_curve.Value(native(u)); }
gp_Vec SmoothPiece::tangent(double u) const {
    gp_Pnt p;
    gp_Vec d1, d2;
    at(u, p, d1, d2);
    if (d1.Magnitude() > 1e-12) return d1.Normalized();
    // A curve may stand still at an end; then the way to a point nearby shows where it goes.
    const double h = 1e-4 * span();
    // Looks ahead, or back where ahead would leave the piece; both differences point forward.
    const gp_Vec nearby = u + h < span() ? gp_Vec(p, point(u + h)) : gp_Vec(point(u - h), p);
    return nearby.Magnitude() > 0 ? nearby.Normalized() : gp_Vec(0, 0, 1);
}

gp_Vec SmoothPiece::way(double u) const {
    gp_Pnt p;
    gp_Vec d1;
    m_curve.D1(native(u), p, d1);
    return d1;
}
// Gauss's rule of five points, which is exact where the curve hardly turns.
double SmoothPiece::stretch(double from, double to) const {
    constexpr double near = 0.5384693101056831, far = 0.9061798459386640;
    constexpr double at_middle = 0.5688888888888889, at_near = 0.4786286704993665, at_far = 0.2369268850561891;
    const double middle = (from + to) / 2, half = (to - from) / 2;
    const auto both = [&](double share) { return speed(middle - share * half) + speed(middle + share * half); };
    // The weights add up to 2, the width of the interval from -1 to 1 for which they are made, and
    // `half` scales that. With `to` before `from` the result is negative.
    return half * (at_middle * speed(middle) + at_near * both(near) + at_far * both(far));
}
// The sample before the place, and never the last.
static std::size_t sample_before(const std::vector<double>& ascending, double place) {
    // Neither the first nor the last sample is searched, so the index i + 1 exists as well: in 0,
    // 1, 2 the place 2 gives index 1, and 0 gives index 0.
    const auto after = std::upper_bound(ascending.begin() + 1, ascending.end() - 1, place);
    return static_cast<std::size_t>(after - ascending.begin()) - 1;
}
double SmoothPiece::length(double from, double to) const {
    if (runs_evenly()) return m_length * (to - from) / span();
    // Whole stretches come from the table, and the rest is integrated from the sample before u.
    // The length between two places is the difference of two such sums.
    const auto up_to = [&](double u) {
        const std::size_t i = sample_before(m_u, u);
        return m_reached[i] + stretch(m_u[i], u);
    };
    return up_to(to) - up_to(from);
}
double SmoothPiece::parameter_at(double s) const {
    if (s <= 0) return 0;
    if (s >= m_length) return span();
    if (runs_evenly()) return span() * s / m_length;
    const std::size_t i = sample_before(m_reached, s);
    const double start = m_u[i], end = m_u[i + 1], left = s - m_reached[i];
    // The first guess takes the speed as even between the two samples.
    double u = start + (end - start) * left / (m_reached[i + 1] - m_reached[i]);
    for (int k = 0; k < 20; ++k) { // Newton's method
        const double before = u;
        // The slope of the length is the speed. Clamping keeps a step that overshoots between the
        // samples, where `stretch` is accurate.
        u = std::clamp(u + (left - stretch(start, u)) / speed(u), start, end);
        if (std::abs(u - before) <= 1e-14 * span()) break;
    }
    return u;
}

// It reaches farthest along an axis at its ends, or where it runs square to that.
void SmoothPiece::add_to(Bnd_Box& box) const {
    for (const gp_Pnt& p : m_points) box.Add(p);
    if (m_curve.GetType() == GeomAbs_Line) return;
    gp_Vec before = way(m_u[0]);
    for (std::size_t i = 1; i < m_u.size(); ++i) {
        const gp_Vec after = way(m_u[i]);
        // A component of the derivative that changes sign has an extreme in between. If it is zero
        // right at a sample, that point is in the box already. The sense of passing does not
        // matter, as two signs are compared.
        for (const int axis : {1, 2, 3})
            if (before.Coord(axis) * after.Coord(axis) < 0)
                box.Add(point(Math::root_between(m_u[i - 1], m_u[i], before.Coord(axis), after.Coord(axis),
                                                 1e-9 * span(), [&](double u) { return way(u).Coord(axis); })));
        before = after;
    }
}
SmoothPiece::Foot SmoothPiece::closest(const gp_Pnt& p) const {
    if (m_curve.GetType() == GeomAbs_Line) {
        // A line has unit speed, so the distance along it is the parameter; clamping makes an end
        // the foot for points beyond it.
        const double along = gp_Vec(m_points[0], p).Dot(tangent(0)), u = std::clamp(along, 0., span());
        const gp_Pnt q = point(u);
        return {u, p.Distance(q), q};
    }
    if (m_circle) {
        const double first = m_curve.FirstParameter();
        // The angle is brought into the turn that starts at the arc's first parameter. If it then
        // lies past the arc, the ends tried before remain the answer.
        const double on_circle = ElCLib::InPeriod(ElCLib::Parameter(*m_circle, p), first, first + 2 * M_PI);
        Foot best{0, p.Distance(m_points.front()), m_points.front()};
        const auto try_at = [&](double u, const gp_Pnt& q) {
            if (const double d = p.Distance(q); d < best.distance) best = {u, d, q};
        };
        try_at(span(), m_points.back());
        if (const double u = own(on_circle); u >= 0 && u <= span()) try_at(u, ElCLib::Value(native(u), *m_circle));
        return best;
    }
    const int n = static_cast<int>(m_points.size());
    std::vector<double> d(n);
    for (int i = 0; i < n; ++i) d[i] = p.Distance(m_points[i]);
    const int nearest = static_cast<int>(std::min_element(d.begin(), d.end()) - d.begin());
    // Starting from the nearest sample, the result can never be worse than the samples themselves.
    Foot best{m_u[nearest], d[nearest], m_points[nearest]};
    for (int i = 0; i < n; ++i) {
        const int l = std::max(0, i - 1), r = std::min(n - 1, i + 1);
        // Just samples that are no farther than both neighbours can have a nearest place beside
        // them.
        if (d[i] > d[l] || d[i] > d[r]) continue;
        // The curve between the neighbours comes nearer than its samples by no more than a part of their distance.
        if (d[i] - std::max(m_points[l].Distance(m_points[i]), m_points[i].Distance(m_points[r])) > best.distance)
            continue;
        // At the foot the tangent is square to the way to the point.
        const double u = Math::rising_root_between(m_u[l], m_u[r], m_u[i], 1e-14 * span(), [&](double v) {
            gp_Pnt q;
            gp_Vec d1, d2;
            at(v, q, d1, d2);
            const gp_Vec way(p, q);
            // This is the derivative of half the squared distance, with its own derivative as the
            // slope.
            return Math::ValueAndSlope{way.Dot(d1), d1.SquareMagnitude() + way.Dot(d2)};
        });
        const gp_Pnt q = point(u);
        if (const double e = p.Distance(q); e < best.distance) best = {u, e, q};
    }
    return best;
}

void SmoothPiece::cut(const gp_Pnt& on_plane, const gp_Dir& normal, double tol, std::vector<double>& us) const {
    const auto height = [&](const gp_Pnt& p) { return gp_Vec(on_plane, p).Dot(normal); };
    const int n = static_cast<int>(m_points.size());
    std::vector<double> h(n);
    for (int i = 0; i < n; ++i) h[i] = height(m_points[i]);
    // A piece that lies in the plane has no single cut, so its start and end stand for it.
    if (std::all_of(h.begin(), h.end(), [&](double x) { return std::abs(x) <= tol; })) {
        us.push_back(0);
        us.push_back(span());
        return;
    }
    std::vector<double> found;
    for (int i = 0; i + 1 < n; ++i) {
        // A sample right on the plane gives a product of 0 and is left to the loop below, which
        // also finds places without a change of sign.
        if (h[i] * h[i + 1] >= 0) continue;
        found.push_back(Math::root_between(m_u[i], m_u[i + 1], h[i], h[i + 1], 1e-15 * span(),
                                           [&](double u) { return height(point(u)); }));
    }
    // Places where it only touches the plane, or ends next to it.
    for (int i = 0; i < n; ++i) {
        const int l = std::max(0, i - 1), r = std::min(n - 1, i + 1);
        const double here = std::abs(h[i]);
        if (here > std::abs(h[l]) || here > std::abs(h[r]) || h[l] * h[i] < 0 || h[i] * h[r] < 0) continue;
        // With a height of 0 there is nothing to improve. With two samples the heights run evenly,
        // so the lowest is at an end.
        const double u =
            here == 0 || n == 2 ? m_u[i] : Math::lowest_between(m_u[l], m_u[r], 1e-9 * span(), [&](double v) {
                return std::abs(height(point(v)));
            });
        const bool at_sample = here <= std::abs(height(point(u)));
        if (std::min(here, std::abs(height(point(u)))) <= tol) found.push_back(at_sample ? m_u[i] : u);
    }
    std::sort(found.begin(), found.end());
    // Crossings and touches may find the same place twice, so those within tol of the last are
    // dropped. The last one is read as a parameter of this piece, so `us` must not bring in values
    // of another.
    for (double u : found)
        if (us.empty() || point(u).Distance(point(us.back())) > tol) us.push_back(u);
}

void SmoothPiece::sample(double max_step, double chord, std::vector<double>& us) const {
    std::vector<double> u{0};
    if (m_curve.GetType() == GeomAbs_Line)
        u.push_back(span());
    else {
        const GCPnts_TangentialDeflection steps(m_curve, M_PI / 2, chord, 2, 1e-12);
        // The first point is in `u` already. A reversed piece is read from the back: of 4 points
        // it takes 3, 2, 1, so the values rise.
        for (int i = 2; i <= steps.NbPoints(); ++i)
            u.push_back(own(steps.Parameter(m_reversed ? steps.NbPoints() + 1 - i : i)));
    }
    double s = 0;
    for (std::size_t i = 1; i < u.size(); ++i) {
        const double l = length(u[i - 1], u[i]);
        // The small allowance keeps rounding from adding a part: a length of 1 with steps of 0.25
        // gives 4 parts, even if the quotient comes out a hair above 4.
        const int parts = static_cast<int>(std::clamp(std::ceil(l / max_step - 1e-9), 1., 1e6));
        // Parts are equal in length, not in parameter; s is the length reached at the start of
        // this stretch.
        for (int k = 1; k < parts; ++k) us.push_back(parameter_at(s + l * k / parts));
        us.push_back(u[i]);
        s += l;
    }
}
