// Curves and chains of curves, evaluated.
#include "host/geometry/curve.h"
#include "host/geometry/course.h"
#include "host/math/angle.h"
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepGProp.hxx>
#include <GProp_GProps.hxx>
#include <algorithm>

using Course = CurveEvaluator::Course;

// ---- one parameter for the whole chain --------------------------------------------------------------------------

static SharedCourse smooth_pieces(const std::vector<BoundedCurve>& curves, const ChainOrder& order) {
    // One curve may add several pieces. The index of its link goes with them, and hit() later
    // reports the index of the piece it found.
    std::vector<SmoothPiece> pieces;
    for (const ChainLink& link : order) add_smooth_pieces(pieces, curves[link.index], link.reversed, link.index);
    return std::make_shared<const std::vector<SmoothPiece>>(std::move(pieces));
}
// The common parameter begins at the first parameter of the curve that leads the chain, not at 0.
Course::Course(const std::vector<BoundedCurve>& curves, const ChainOrder& order, double scale)
    : Course(smooth_pieces(curves, order), curves[order[0].index].first, scale) {}
// Lays the pieces end to end, by parameter and by arc length. Both lists get one entry more than
// there are pieces: spans of 2 and 3 from 0 give starts {0, 2, 5}. The loop can use pieces because
// shared is declared before it and is filled first; swapping the two members would break that.
Course::Course(SharedCourse course, double start, double scale) : shared(std::move(course)), to_kernel(scale) {
    double arc = 0;
    for (const SmoothPiece& p : pieces) {
        starts.push_back(start);
        lengths.push_back(arc);
        start += p.span();
        arc += p.length();
    }
    starts.push_back(start);
    lengths.push_back(arc);
}
// The search leaves out the first and last entry, so a t beyond the chain falls to an end piece
// and is clamped there. With starts {0, 2, 5}, t = 2 gives piece 1 at u = 0, and t = 7 gives piece
// 1 at u = 3.
Course::Place Course::after(double t) const {
    const auto next = std::upper_bound(starts.begin() + 1, starts.end() - 1, t);
    const int i = static_cast<int>(next - starts.begin()) - 1;
    return {i, std::clamp(t - starts[i], 0., pieces[i].span())};
}
// Differs from after() just at a joint: with starts {0, 2, 5}, t = 2 gives piece 0 at u = 2, its
// end.
Course::Place Course::before(double t) const {
    const auto next = std::lower_bound(starts.begin() + 1, starts.end() - 1, t);
    const int i = static_cast<int>(next - starts.begin()) - 1;
    return {i, std::clamp(t - starts[i], 0., pieces[i].span())};
}
double Course::arc_length(double t) const {
    const Place p = after(t);
    return lengths[p.piece] + pieces[p.piece].length(0, p.u);
}
// Turns a place into the caller's terms: the common parameter, with distance and point divided by
// the scale. The tangent is a direction and stays unscaled. A caller that ignores the distance may
// pass any point as from.
CurveHit Course::hit(Place p, const gp_Pnt& from) const {
    const SmoothPiece& piece = pieces[p.piece];
    const gp_Pnt q = piece.point(p.u);
    return {parameter(p), q.Distance(from) / to_kernel, occ_point(q) * (1 / to_kernel), occ_vector(piece.tangent(p.u)),
            piece.index()};
}

// The curves may come in any order and direction, as order_chains sorts and turns them. More than
// one chain is an error, since one parameter could not run through a gap.
static std::shared_ptr<const Course> chain(std::vector<BoundedCurve> curves, double tol_metres, double to_kernel) {
    return occ_call("CurveEvaluator", [&] {
        const auto chains = order_chains(curves, tol_metres);
        if (chains.size() != 1) ERROR_raise(BV_ERROR_bad_argument, "The curves do not form one chain");
        return std::make_shared<const Course>(curves, chains[0], to_kernel);
    });
}
// A lone curve needs no ordering; it gets a chain of one link that is not reversed.
static std::shared_ptr<const Course> single(BoundedCurve c, double to_kernel) {
    return occ_call("CurveEvaluator", [&] {
        return std::make_shared<const Course>(std::vector{std::move(c)}, ChainOrder{{0, false}}, to_kernel);
    });
}

CurveEvaluator::CurveEvaluator(tag_t t) : m_course(single(curve_of(t), scale_of(t).to_kernel)) {}
CurveEvaluator::CurveEvaluator(BV_ENTITY_t e)
    : m_course(occ_call("CurveEvaluator", e, [&] {
          // The pieces come ready-made through a shared pointer, and the Course keeps them alive
          // for as long as it refers to them. Entities are already in kernel units, hence the
          // scale of 1.
          const SharedCourse course = occ_course(e);
          return std::make_shared<const Course>(course, course->front().curve().FirstParameter(), 1);
      })) {}
CurveEvaluator::CurveEvaluator(tag_span tags, double tol) {
    // The scale of the first tag is used for the whole chain, for the tolerance as well as for the
    // results.
    const double to_kernel = tags.empty() ? 1 : scale_of(tags[0]).to_kernel;
    m_course = chain(curves_of(tags), tol * to_kernel, to_kernel);
}
CurveEvaluator::CurveEvaluator(BV_span entities, double tol) : m_course(chain(curves_of(entities), tol, 1)) {}
// Here nothing is sorted: the caller gives the curves end to end, each with its own reversed flag.
CurveEvaluator::CurveEvaluator(std::span<const PlacedCurve> placed, tag_t part) {
    const double to_kernel = PART_ask_bv_scale_factors(part).to_kernel;
    m_course = occ_call("CurveEvaluator", [&] {
        std::vector<BoundedCurve> curves;
        ChainOrder order;
        for (const PlacedCurve& c : placed) {
            // The size before the push is the index at which the curve is stored by the next line,
            // so the two lists stay in step.
            order.push_back({static_cast<int>(order.size()), c.reversed});
            curves.push_back(curve_moved(c.curve, c.place, to_kernel));
        }
        return std::make_shared<const Course>(curves, order, to_kernel);
    });
}

// ---- questions --------------------------------------------------------------------------------------------------

double CurveEvaluator::first() const { return m_course->starts.front(); }
double CurveEvaluator::last() const { return m_course->starts.back(); }
// At a joint the derivatives are those of the piece that starts there. They are scaled like the
// point, but still belong to the parameter, so d1 is not a unit vector in general.
CurvePoint CurveEvaluator::at(double t) const {
    const auto [i, u] = m_course->after(t);
    gp_Pnt p;
    gp_Vec d1, d2;
    m_course->pieces[i].at(u, p, d1, d2);
    const double to_part = 1 / m_course->to_kernel;
    return {occ_point(p) * to_part, occ_vector(d1) * to_part, occ_vector(d2) * to_part};
}
// At a joint this is the direction of arrival and tangent_after that of departure; where they
// differ, the chain has a corner.
Vector3 CurveEvaluator::tangent_before(double t) const {
    const auto [i, u] = m_course->before(t);
    return occ_vector(m_course->pieces[i].tangent(u));
}
Vector3 CurveEvaluator::tangent_after(double t) const {
    const auto [i, u] = m_course->after(t);
    return occ_vector(m_course->pieces[i].tangent(u));
}
CurveEnds CurveEvaluator::ends() const {
    return {at(first()).point, tangent_after(first()), at(last()).point, tangent_before(last())};
}

double CurveEvaluator::length() const { return m_course->lengths.back() / m_course->to_kernel; }
// The order of the two parameters does not matter. On a ring this is the way between them that
// does not pass the start.
double CurveEvaluator::length(double from, double to) const {
    return std::abs(m_course->arc_length(to) - m_course->arc_length(from)) / m_course->to_kernel;
}
// The inverse of arc_length, with lengths outside the chain clamped to its ends. With lengths {0,
// 10, 25}, 12 falls to piece 1 with 2 left to go inside it.
double CurveEvaluator::parameter_at(double arc_length) const {
    const std::vector<double>& lengths = m_course->lengths;
    const double s = std::clamp(arc_length * m_course->to_kernel, 0., lengths.back());
    const int i = static_cast<int>(std::upper_bound(lengths.begin() + 1, lengths.end() - 1, s) - lengths.begin()) - 1;
    return m_course->parameter({i, m_course->pieces[i].parameter_at(s - lengths[i])});
}

CurveHit CurveEvaluator::closest(const Point3& p) const {
    const gp_Pnt from = occ_point(p * m_course->to_kernel);
    Course::Place best{0, 0};
    double distance = 1e300;
    // A later piece has to be strictly nearer to win, so when two pieces are equally near, as at
    // their joint, the earlier one is reported.
    for (int i = 0; i < static_cast<int>(m_course->pieces.size()); ++i)
        if (const SmoothPiece::Foot f = m_course->pieces[i].closest(from); f.distance < distance) {
            best = {i, f.u};
            distance = f.distance;
        }
    return m_course->hit(best, from);
}
std::vector<CurveHit> CurveEvaluator::cut(const Point3& on_plane, const Vector3& normal, double tol) const {
    const gp_Pnt from = occ_point(on_plane * m_course->to_kernel);
    const gp_Dir n = occ_direction(normal);
    std::vector<CurveHit> hits;
    for (int i = 0; i < static_cast<int>(m_course->pieces.size()); ++i) {
        std::vector<double> us;
        m_course->pieces[i].cut(from, n, tol * m_course->to_kernel, us);
        for (double u : us) {
            const CurveHit h = m_course->hit({i, u}, from);
            if (hits.empty() || distance(h.point, hits.back().point) > tol) hits.push_back(h); // a joint counts once
        }
    }
    // A plane through the start of a ring meets its first and its last piece in the same place.
    // The loop compares neighbours alone, so that double has to go here.
    if (hits.size() > 1 && closed(tol) && distance(hits.front().point, hits.back().point) <= tol) hits.pop_back();
    return hits;
}

BV_list CurveEvaluator::curves(double from, double to) const {
    BV_list all;
    for (std::size_t i = 0; i < m_course->pieces.size(); ++i) {
        const SmoothPiece& p = m_course->pieces[i];
        // Clips the wanted range to the piece, counted from its own start. With starts {0, 2, 5},
        // the range 1 to 4 takes 1 to 2 of piece 0 and 0 to 2 of piece 1. For a piece outside the
        // range b falls below a.
        const double a = std::max(0., from - m_course->starts[i]), b = std::min(p.span(), to - m_course->starts[i]);
        // The parameters are compared first, so the length is not asked for an empty or backward
        // range. Slivers are dropped by either measure.
        if (b - a < 1e-12 || p.length(a, b) < 1e-8) continue;
        const GeomAdaptor_Curve& c = p.curve();
        // A reversed piece counts u back from the last parameter of its curve. For a curve over 0
        // to 10, the stretch 1 to 4 is 6 to 9 on the curve, turned round so that it runs from 9 to
        // 6.
        all.push_back(occ_new_curve(
            p.reversed() ? BoundedCurve(c.Curve(), c.LastParameter() - b, c.LastParameter() - a).reversed()
                         : BoundedCurve(c.Curve(), c.FirstParameter() + a, c.FirstParameter() + b)));
    }
    return all;
}

std::vector<Point3> CurveEvaluator::equal_points(int n) const {
    std::vector<Point3> points;
    // A ring has as many gaps as points, or the last point would repeat the first: four points on
    // a ring of 20 lie at 0, 5, 10 and 15. An open chain has one gap less, and the max keeps a
    // single point from dividing by zero.
    const double gaps = closed(fine / m_course->to_kernel) ? n : std::max(1, n - 1);
    for (int i = 0; i < n; ++i) points.push_back(at(parameter_at(length() * i / gaps)).point);
    return points;
}
// Each piece adds its points behind those of the piece before, so a joint appears once and carries
// the corner flag. Its tangent is the one that leaves the joint.
std::vector<CurveSample> CurveEvaluator::sample(const SampleTolerances& t) const {
    const double scale = m_course->to_kernel;
    std::vector<CurveSample> samples{{first(), at(first()).point, tangent_after(first()), false}};
    for (int i = 0; i < static_cast<int>(m_course->pieces.size()); ++i) {
        if (i) { // the joint is there already, as the end of the piece before
            const Vector3 leaving = tangent_after(m_course->starts[i]);
            // The angle has to be taken before the next line replaces the arriving tangent with
            // the leaving one.
            samples.back().corner = VEC3_angle_with_sense(samples.back().tangent, leaving) > t.corner;
            samples.back().tangent = leaving;
        }
        std::vector<double> us;
        m_course->pieces[i].sample(t.max_step * scale, t.chord * scale, us);
        for (double u : us) {
            const CurveHit h = m_course->hit({i, u}, gp_Pnt());
            const bool end = u == us.back();
            // Points too near the last one are dropped, but the end of a piece takes the place of
            // that last one instead, so that the joint lies where the next piece starts. The
            // corner flag found earlier is kept. The very first sample is not replaced, so the
            // list still begins at the start.
            if (distance(h.point, samples.back().point) > t.distance)
                samples.push_back({h.parameter, h.point, h.tangent, false});
            else if (end && samples.size() > 1)
                samples.back() = {h.parameter, h.point, h.tangent, samples.back().corner};
        }
    }
    return samples;
}

bool CurveEvaluator::closed(double tol) const { return distance(at(first()).point, at(last()).point) <= tol; }
std::optional<Vector3> CurveEvaluator::plane_normal(double tol) const {
    std::vector<Point3> points = each(sample({.distance = 0, .max_step = length() / 16}), &CurveSample::point);
    const auto line = LSFIT_line_to_points_3d(points);
    const auto plane = LSFIT_plane_to_points(points);
    // Points on one straight line fit many planes, so a straight chain gives no normal, just like
    // one that strays from its plane.
    if (!plane || plane->deviation > tol || (line && line->deviation <= tol)) return {};
    Vector3 round; // the curve runs anticlockwise about it
    // Adds up the triangles from the first point to each pair of neighbours. The unit square, run
    // anticlockwise, gives 1 + 1 along z; run the other way it gives -2, and the fitted normal is
    // turned to agree.
    for (std::size_t i = 1; i < points.size(); ++i)
        round = round + cross(points[i - 1] - points[0], points[i] - points[0]);
    return dot(round, plane->normal) < 0 ? -plane->normal : plane->normal;
}
Point3 CurveEvaluator::centroid() const {
    return occ_call("CurveEvaluator::centroid", [&] {
        GProp_GProps all;
        for (const SmoothPiece& p : m_course->pieces) {
            const GeomAdaptor_Curve& c = p.curve();
            GProp_GProps one;
            BRepGProp::LinearProperties(
                BRepBuilderAPI_MakeEdge(c.Curve(), c.FirstParameter(), c.LastParameter()).Edge(), one);
            // Adding up the properties weighs each piece by its length: pieces of length 3 and 1
            // with centres at 0 and 4 have their common centre at 1, not at 2.
            all.Add(one);
        }
        return occ_point(all.CentreOfMass()) * (1 / m_course->to_kernel);
    });
}

// ---- short questions --------------------------------------------------------------------------------------------

double DIE_ADD_ask_arc_length(tag_t c) { return CurveEvaluator(c).length(); }
double DIEDES_UTILS_length(tag_span curves) { return total(curves, DIE_ADD_ask_arc_length); }
// A length beyond either end of the curve gives that end, because parameter_at clamps it.
LengthPoint DIE_ADD_eval_at_arc_length(tag_t c, double arc_length) {
    const CurveEvaluator curve(c);
    const double t = curve.parameter_at(arc_length);
    return {curve.at(t).point, curve.tangent(t), t};
}
CurveEnds SWEEP_ask_ky_endpoints(tag_t c) { return CurveEvaluator(c).ends(); }
std::array<Point3, 2> SWEEP_extract_end_pts(tag_t c) {
    const CurveEnds e = SWEEP_ask_ky_endpoints(c);
    return {e.start, e.end};
}
// The middle is halfway by parameter, not by length; on a curve of uneven speed the two differ.
std::array<Point3, 3> DFM_ask_start_mid_end_pts(tag_t t) {
    const CurveEvaluator c(t);
    return {c.at(c.first()).point, c.at((c.first() + c.last()) / 2).point, c.at(c.last()).point};
}
// The order is tried first because the evaluator raises an error for curves that do not form one
// chain, while here the answer is simply false.
bool DIEDES_UTILS_curves_are_closed(double tol, tag_span chain) {
    const auto order = GEN_BVTPAD_order_curves(tol, chain);
    return order && CurveEvaluator(chain, tol).closed(tol);
}
template <class Span> static std::optional<CurveHit> nearest_of(const Point3& p, const Span& curves) {
    std::optional<CurveHit> best;
    int i = 0;
    for (const auto& c : curves) {
        CurveHit h = CurveEvaluator(c).closest(p);
        // Each curve gets an evaluator of its own, which knows nothing of the others, so the index
        // is replaced by the place in the list. The first of equally near curves wins, and an
        // empty list gives nothing.
        h.index = i++;
        if (!best || h.distance < best->distance) best = h;
    }
    return best;
}
std::optional<CurveHit> OPTCRV_ask_min_data_pt_to_curve(const Point3& p, tag_span curves) {
    return nearest_of(p, curves);
}
std::optional<CurveHit> OPTCRV_ask_min_data_pt_to_curve(const Point3& p, BV_span curves) {
    return nearest_of(p, curves);
}

// Gives 1 for the same sense, 0 for the opposite one and -1 where it cannot be told. Three places
// on each curve are compared with the nearest place on the other; with unit tangents the sum runs
// from 6 for curves side by side to -6 for opposed ones. Curves that cross at right angles stay
// near 0 and count as undecided.
int DIE_ADD_ask_parameterized_same(tag_t a, tag_t b) {
    const CurveEvaluator x(a), y(b);
    double sense = 0; // of y beside x, at a few places of both
    for (double share : {0.25, 0.5, 0.75}) {
        const double t = x.parameter_at(share * x.length()), s = y.parameter_at(share * y.length());
        sense +=
            dot(x.tangent(t), y.closest(x.at(t).point).tangent) + dot(y.tangent(s), x.closest(y.at(s).point).tangent);
    }
    return std::abs(sense) < 0.6 ? -1 : sense > 0;
}

std::vector<Point3> DIE_ADD_interior_sample_bv_edge(BV_ENTITY_t edge, int n) {
    const CurveEvaluator c(edge);
    std::vector<Point3> points;
    // Dividing by n + 1 leaves out both ends: three points on an edge of length 8 lie at 2, 4 and
    // 6.
    for (int k = 1; k <= n; ++k) points.push_back(c.at(c.parameter_at(c.length() * k / (n + 1))).point);
    return points;
}
