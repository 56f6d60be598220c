// Where two curves cross, touch, or run on each other.
#include "host/geometry/course.h"
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <IntTools_CommonPrt.hxx>
#include <IntTools_EdgeEdge.hxx>
#include <IntTools_Range.hxx>
#include <algorithm>

namespace {
// Both are parameters on the first curve, with `from` below `to`.
struct Stretch {
    double from, to;
};

// Stretches of a that lie on b. They can only begin and end where one of the curves does.
std::vector<Stretch> common_stretches(const CurveEvaluator& a, const CurveEvaluator& b,
                                      std::span<const double> contacts, double tol) {
    std::vector<Stretch> found;
    // The contacts have to be sorted. Each gap between neighbours is either common as a whole or
    // not at all; fewer than two contacts give no stretch.
    for (std::size_t i = 1; i < contacts.size(); ++i) {
        const double from = contacts[i - 1], to = contacts[i];
        // Gaps this short are left to be reported as points.
        if (a.length(from, to) <= 2 * tol) continue;
        bool common = true;
        // Seven places inside the gap are tested; its ends are known contacts already. One place
        // off b settles it.
        for (int k = 1; k < 8 && common; ++k)
            common = b.closest(a.at(from + (to - from) * k / 8).point).distance <= tol;
        if (!common) continue;
        // Common gaps that follow each other become one: contacts 0, 3 and 5 give a single stretch
        // from 0 to 5.
        if (!found.empty() && found.back().to >= from)
            found.back().to = to;
        else
            found.push_back({from, to});
    }
    return found;
}
// Parameters on a at which an end of either curve lies on the other one.
std::vector<double> end_contacts(const CurveEvaluator& a, const CurveEvaluator& b, double tol) {
    std::vector<double> t;
    for (double end : {a.first(), a.last()})
        if (b.closest(a.at(end).point).distance <= tol) t.push_back(end);
    for (double end : {b.first(), b.last()})
        if (const CurveHit h = a.closest(b.at(end).point); h.distance <= tol) t.push_back(h.parameter);
    if (a.closed(tol) && !t.empty()) // a stretch may reach the point where a closes from either side
        t.insert(t.end(), {a.first(), a.last()});
    // common_stretches walks from neighbour to neighbour and depends on this order.
    std::sort(t.begin(), t.end());
    return t;
}

std::vector<Meeting> meet(const BoundedCurve& ca, const BoundedCurve& cb, const CurveEvaluator& a,
                          const CurveEvaluator& b, double tol, double to_kernel) {
    std::vector<Meeting> meetings;
    const auto add = [&](Meeting::Kind kind, double from, double to) {
        meetings.push_back({kind, a.at(from).point, a.at(to).point, from, to});
    };
    std::vector<double> contacts = end_contacts(a, b, tol);
    // Stretches are entered before points, so that contacts lying on them are recognised below and
    // not reported twice.
    const std::vector<Stretch> stretches = common_stretches(a, b, contacts, tol);
    for (const Stretch& s : stretches) add(Meeting::stretch, s.from, s.to);

    IntTools_EdgeEdge crossing(BRepBuilderAPI_MakeEdge(ca.curve, ca.first, ca.last).Edge(),
                               BRepBuilderAPI_MakeEdge(cb.curve, cb.first, cb.last).Edge());
    // The edges are in kernel units, so the tolerance is converted for them; the evaluators go on
    // with tol itself.
    crossing.SetFuzzyValue(tol * to_kernel);
    crossing.Perform();
    if (crossing.IsDone())
        for (const IntTools_CommonPrt& c : crossing.CommonParts()) {
            const IntTools_Range& r = c.Range1();
            // A common part that is not a single point is stood for by the middle of its range.
            // When it lies on a stretch already found, it drops out below.
            contacts.push_back(c.Type() == TopAbs_VERTEX ? c.VertexParameter1() : (r.First() + r.Last()) / 2);
        }
    for (double t : contacts) {
        const Point3 p = a.at(t).point;
        // Candidates from the kernel are measured again, with half a tolerance to spare.
        if (b.closest(p).distance > 1.5 * tol) continue;
        // Parameter and place are both compared, because on a closed curve one place can have two
        // parameters. With tol 0.01, two points 0.015 apart count as one meeting.
        const bool known = std::any_of(meetings.begin(), meetings.end(), [&](const Meeting& m) {
            return (m.kind == Meeting::stretch && t >= m.ta && t <= m.tb) || distance(p, m.a) <= 2 * tol ||
                   distance(p, m.b) <= 2 * tol;
        });
        if (!known) add(Meeting::point, t, t);
    }
    // Points were added after the stretches, so the order along the first curve has to be
    // restored.
    std::sort(meetings.begin(), meetings.end(), [](const Meeting& x, const Meeting& y) { return x.ta < y.ta; });
    return meetings;
}
} // namespace

std::vector<Meeting> INT_curve_curve(tag_t a, tag_t b, double tol) {
    return occ_call("INT_curve_curve", [&] {
        // Results are in the units and parameters of a; its scale converts the tolerance for both
        // edges.
        return meet(curve_of(a), curve_of(b), CurveEvaluator(a), CurveEvaluator(b), tol, scale_of(a).to_kernel);
    });
}
std::vector<Meeting> INT_curve_curve(BV_ENTITY_t a, BV_ENTITY_t b, double tol) {
    return occ_call("INT_curve_curve",
                    [&] { return meet(occ_curve(a), occ_curve(b), CurveEvaluator(a), CurveEvaluator(b), tol, 1); });
}
