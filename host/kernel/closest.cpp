// The distance between faces or edges with round or free-form borders. Open CASCADE compares circles in general
// position, free-form curves with anything, and anything with cones and rings by a blind search, which takes half a
// second for two holes above each other.
//
// Triangles show where the two come near each other; from there the way leads to and fro, each time to the nearest
// point of the other, until it gets no shorter.
#include "host/kernel/closest.h"
#include "host/kernel/nearest.h"
#include "host/kernel/shape/sheet.h"
#include "host/kernel/volume.h"
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <GCPnts_TangentialDeflection.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <array>
#include <deque>
#include <set>
#include <unordered_map>

namespace KYR::Kernel {
Placement::Placement(const gp_Trsf& t) : m_shift(occ_vector(t.TranslationPart())) {
    const gp_Mat m = t.HVectorialPart();
    m_turn = {occ_vector(m.Row(1)), occ_vector(m.Row(2)), occ_vector(m.Row(3))};
}
Point3 Placement::operator()(const Point3& p) const { return Point3{} + turn(m_turn, p - Point3{}) + m_shift; }
Box3 Placement::operator()(const Box3& b) const {
    const Vector3 half = (b.hi - b.lo) / 2;
    const auto reach = [&](const Vector3& row) {
        return std::abs(row.x) * half.x + std::abs(row.y) * half.y + std::abs(row.z) * half.z;
    };
    const Point3 middle = (*this)(b.lo + half);
    const Vector3 moved_half{reach(m_turn.x), reach(m_turn.y), reach(m_turn.z)};
    return {middle - moved_half, middle + moved_half};
}

static GeomAbs_CurveType bent_most(const TopoDS_Shape& s) { // of its edges; the types are in this order
    GeomAbs_CurveType type = GeomAbs_Line;
    for (TopExp_Explorer x(s, TopAbs_EDGE); x.More() && type < GeomAbs_BezierCurve; x.Next())
        if (const TopoDS_Edge& e = TopoDS::Edge(x.Current()); !BRep_Tool::Degenerated(e))
            type = std::max(type, BRepAdaptor_Curve(e).GetType());
    return type;
}
static bool is_plain(const TopoDS_Shape& s) { // or an edge
    if (s.ShapeType() != TopAbs_FACE) return true;
    const GeomAbs_SurfaceType type = BRepAdaptor_Surface(TopoDS::Face(s), false).GetType();
    return type == GeomAbs_Plane || type == GeomAbs_Cylinder || type == GeomAbs_Sphere;
}
bool is_blind_search(const TopoDS_Shape& a, const TopoDS_Shape& b) {
    if (a.ShapeType() == TopAbs_VERTEX || b.ShapeType() == TopAbs_VERTEX) return false;
    if (!is_plain(a) || !is_plain(b)) return true;
    const GeomAbs_CurveType x = bent_most(a), y = bent_most(b);
    return std::max(x, y) >= GeomAbs_BezierCurve || std::min(x, y) > GeomAbs_Line;
}

static void add_edge(const TopoDS_Edge& e, double error, std::vector<Triangle>& out) {
    const BRepAdaptor_Curve c(e);
    const GCPnts_TangentialDeflection steps(c, 0.35, error, 3);
    for (int i = 1; i < steps.NbPoints(); ++i)
        out.push_back({occ_point(steps.Value(i)), occ_point(steps.Value(i + 1)), occ_point(steps.Value(i + 1)), 0});
}
// What is kilometres long would else fill the memory.
static double affordable(double error, double share, const TopoDS_Shape& s) {
    return std::max(error, share * KYR::Shape::size_of(s));
}
// Ends at plates, tubes and cones are exact. A weld is drawn in by more than that before it is cut with others, such as
// dished heads and ducts, which would take seconds.
static double error_of(const TopoDS_Shape& face) {
    constexpr double fine = 2.54e-5; // the distance tolerance of parts
    return BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() <= GeomAbs_Cone ? 0.8 * fine
                                                                                    : affordable(2 * fine, 1e-4, face);
}
Facets::Facets(const TopoDS_Shape& s, double most) : error(most) {
    if (s.ShapeType() == TopAbs_EDGE)
        add_edge(TopoDS::Edge(s), error, triangles);
    else
        triangles = triangles_of(s, error);
    tree = tree_of(triangles);
}
Facets::Facets(const Pieces& body) : error(0) {
    for (int face = 1; face <= body.faces().last; ++face) {
        const Facets& own = body.facets(face);
        error = std::max(error, own.error);
        for (const Triangle& t : own.triangles) triangles.push_back({t.a, t.b, t.c, face - 1});
    }
    tree = tree_of(triangles);
}
Facets::Facets(std::shared_ptr<const Facets> from, const Placement& place, bool is_turned)
    : triangles(from->triangles), error(from->error), unmoved(std::move(from)) {
    for (Triangle& t : triangles) {
        t = place(t);
        if (is_turned) std::swap(t.b, t.c);
    }
    tree = tree_of(triangles);
}
std::shared_ptr<const Facets> facets_of(const TopoDS_Shape& s) {
    if (s.ShapeType() != TopAbs_FACE) return std::make_shared<const Facets>(s, affordable(1e-4, 1e-6, s));
    static auto& known = *new std::unordered_map<const TopoDS_TShape*, std::weak_ptr<const Facets>>;
    const TopoDS_Shape own = s.Located({}).Oriented(TopAbs_FORWARD);
    std::shared_ptr<const Facets> facets = known[own.TShape().get()].lock();
    if (!facets) {
        facets = {new Facets(own, error_of(own)),
                  [own](const Facets* f) { // while it is kept, no other face has its address
                      known.erase(own.TShape().get());
                      delete f;
                  }};
        known[own.TShape().get()] = facets;
        static auto& latest = *new std::deque<std::shared_ptr<const Facets>>; // a command copies plates again and again
        latest.push_back(facets);
        if (latest.size() > 300) latest.pop_front();
    }
    if (s.IsEqual(own)) return facets;
    const bool is_turned = s.Orientation() == TopAbs_REVERSED;
    return std::make_shared<const Facets>(facets, Placement(s.Location().Transformation()), is_turned);
}

namespace {
struct Seed {
    double distance;
    Point3 on_a;
};
// Places from which the shortest way can start, the most promising first and no two close together.
std::vector<Seed> seeds(const Facets& a, const Facets& b, double bound) {
    const double doubt = a.error + b.error;
    std::vector<Seed> found;
    double best = bound;
    BoxTree::each_near_pair(
        a.tree, b.tree, [&] { return best + 2 * doubt; },
        [&](int i, int j) {
            const Triangle &x = a.triangles[i], &y = b.triangles[j];
            if (is_beyond(x, y, best + 2 * doubt)) return;
            const ClosestPair c = closest_points(x, y);
            if (c.distance > best + 2 * doubt) return;
            best = std::min(best, c.distance);
            found.push_back({c.distance, c.on_first});
        });
    std::erase_if(found, [&](const Seed& s) { return s.distance > best + 2 * doubt; });
    std::sort(found.begin(), found.end(), [](const Seed& x, const Seed& y) { return x.distance < y.distance; });
    std::set<std::array<long, 3>> taken;
    std::erase_if(found, [&](const Seed& s) {
        const auto cell = [](double x) { return std::lround(x / 5e-3); };
        return !taken.insert({cell(s.on_a.x), cell(s.on_a.y), cell(s.on_a.z)}).second;
    });
    return found;
}
} // namespace

Closest way_between(const Pieces& a, int place_a, const Pieces& b, int place_b, gp_Pnt p, const gp_Trsf& b_to_a,
                    double enough) {
    const gp_Trsf a_to_b = b_to_a.Inverted();
    const auto on_b = [&](const gp_Pnt& from) {
        return nearest_on(b, place_b, from.Transformed(a_to_b)).point.Transformed(b_to_a);
    };
    Closest now{1e300, p, p};
    gp_Vec step;
    for (int k = 0; k < 200; ++k) {
        const gp_Pnt q = on_b(p);
        const Foot back = nearest_on(a, place_a, q);
        const bool shorter = back.distance < now.distance - 1e-12;
        if (back.distance < now.distance) now = {back.distance, back.point, q};
        if (!shorter || now.distance <= enough) break;
        // Beside round faces the steps shrink slowly, each by the same share: look where they lead together.
        const gp_Vec next(p, back.point);
        const double share = step.Magnitude() > 0 ? next.Magnitude() / step.Magnitude() : 1;
        p = back.point;
        step = next;
        if (k % 3 == 2 && share < 0.9999) {
            const gp_Pnt ahead = on_b(p.Translated(next * (share / (1 - share))));
            const Foot on_a = nearest_on(a, place_a, ahead);
            if (on_a.distance < now.distance) {
                now = {on_a.distance, on_a.point, ahead};
                p = on_a.point;
                step = {};
            }
        }
    }
    return now;
}

std::optional<Closest> closest_between(const Pieces& a, int place_a, const Pieces& b, int place_b, double bound) {
    constexpr double contact = 1e-9;
    std::optional<Closest> best;
    int in_vain = 0;
    for (const Seed& s : seeds(a.facets(place_a), b.facets(place_b), bound)) {
        const Closest c = way_between(a, place_a, b, place_b, occ_point(s.on_a));
        in_vain = !best || c.distance < best->distance - 1e-9 ? 0 : in_vain + 1;
        if (!best || c.distance < best->distance) best = c;
        // Two faces that touch, or lie at an even distance, are near each other everywhere.
        if (in_vain == 8 || best->distance < contact) break;
    }
    if (best && best->distance < contact) best->distance = 0;
    return best;
}

bool come_within(const Pieces& a, int place_a, const Pieces& b, int place_b, double gap, const gp_Trsf& b_to_a) {
    const Facets &of_a = a.facets(place_a), &of_b = b.facets(place_b);
    const Placement in_a(b_to_a);
    const double error = of_a.error + of_b.error;
    struct Doubt {
        double distance;
        int on_a, on_b; // faces or edges
        Point3 place;   // on a
    };
    std::vector<Doubt> doubts;
    bool is_sure = false;
    BoxTree::each_near_pair(
        of_a.tree, of_b.tree, [&] { return is_sure ? -1. : gap + error; },
        [&](int i, int j) {
            const Triangle &x = of_a.triangles[i], y = in_a(of_b.triangles[j]);
            if (is_beyond(x, y, gap + error) || is_beyond(y, x, gap + error)) return;
            const ClosestPair c = closest_points(x, y);
            is_sure |= c.distance <= gap - error;
            if (c.distance <= gap + error)
                doubts.push_back(
                    {c.distance, place_a ? place_a : x.face + 1, place_b ? place_b : y.face + 1, c.on_first});
        },
        in_a);
    if (is_sure) return true;

    std::ranges::sort(doubts, {}, &Doubt::distance);
    std::set<std::array<int, 5>> asked; // near places of one region lead to the same answer
    return std::ranges::any_of(doubts, [&](const Doubt& d) {
        const auto cell = [](double x) { return static_cast<int>(std::floor(x / 10e-3)); };
        if (!asked.insert({d.on_a, d.on_b, cell(d.place.x), cell(d.place.y), cell(d.place.z)}).second) return false;
        if (is_angular(a.at(d.on_a)) && is_angular(b.at(d.on_b))) return d.distance <= gap;
        return way_between(a, d.on_a, b, d.on_b, occ_point(d.place), b_to_a, gap).distance <= gap;
    });
}
} // namespace KYR::Kernel
