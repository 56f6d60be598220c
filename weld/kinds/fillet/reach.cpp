// Finds the edges between which a gap is closed.
#include "weld/kinds/fillet/reach.h"
#include "host/geometry/curve.h"
#include "host/geometry/faces.h"
#include "host/kernel/curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/kernel/topology.h"
#include "host/part/body.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/base/geometry/repair/openings.h"
#include "weld/kinds/fillet/ahead.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/fillet/fit.h"
#include <algorithm>
#include <numbers>

namespace KYR::Weld::Fillet {
namespace {
struct TakenSide {
    Owned sheet;
    std::optional<FaceFinder> faces{};
    std::vector<BV_track> track; // from the picked faces and their edges to those of the sheet
    BV_list border;
    double reach = 0; // metres
};

TakenSide take_side(const Task& task, int k) {
    TakenSide s;
    OwnedList sheets(copy_faces(task.faces[k], s.track));
    if (sheets.get().empty()) return s;
    if (sheets.get().size() > 1 && !BV_BODY_sew_bodies(sheets, task.tol, BV_sew_to_sheet).unsewn.empty()) return s;
    s.sheet = Owned(sheets.release()[0]);
    if (task.set[k]->direction_flag) BV_BODY_reverse_orientation(s.sheet);
    if (FILLWELD_fills_holes(task.record.fill_face_holes, k)) RemoveHoles(s.sheet, task.tol);
    for (const BV_list& loop : BV_BODY_find_laminar_edges(s.sheet)) // round its holes, too, for what goes through them
        s.border.insert(s.border.end(), loop.begin(), loop.end());
    s.faces = FaceFinder(BV_BODY_ask_faces(s.sheet));
    s.reach = task.leg(k) * (k == 1 && task.record.throat_toggle ? std::numbers::sqrt2 : 1);
    return s;
}

// The edge touches the other plate all along, as far as that goes.
bool lies_on(BV_ENTITY_t edge, BV_ENTITY_t sheet, double tol) {
    const bool leaves_it = std::ranges::any_of(places_along(edge), [&](const Point3& p) {
        const BV_range_r r = BV_range(sheet, p);
        return r.distance > tol && BV_ENTITY_ask_class(r.a.sub) == BV_CLASS::face;
    });
    return !leaves_it && place_over(edge, sheet, tol);
}

// The side of a tube that stands on one of its own width doesn't: it passes the rounding, flush with the other's side.
bool gets_behind(const Point3& p, const TakenSide& other, double tol) {
    const FaceHit met = *other.faces->nearest(p);
    return dot(p - met.point, met.normal) < -tol;
}
// A foot that sinks into the other plate does so by less than the reach. One that goes through it comes out behind.
bool goes_through(BV_ENTITY_t edge, const TakenSide& other, double reach) {
    return std::ranges::any_of(places_along(edge), [&](const Point3& p) { return gets_behind(p, other, reach); });
}

// As that of a fin which is turned a little on its pipe. One that only rises from the other plate doesn't.
bool crosses(BV_ENTITY_t edge, const TakenSide& other) {
    return std::ranges::any_of(places_along(edge), [&](const Point3& p) { return gets_behind(p, other, touching); });
}

// From p, its nearest place, the edge looks at the front of the other plate, whose nearest place is q. Its own plate
// may lean: what counts is how far the edge looks past the shortest way on that plate.
bool faces_other(BV_ENTITY_t edge, const Point3& p, const Point3& q, const TakenSide& other, double tol) {
    static const double little = std::sin(0.5 * std::numbers::pi / 180), most = std::cos(std::numbers::pi / 4);
    const auto front = GEN_BVTPAD_get_sheet_normal(other.sheet, q);
    if (!front) return false;
    const BV_ENTITY_t face = BV_EDGE_ask_faces(edge)[0];
    const Vector3 outward = -IntoFace(edge, face, p), up = BVP_FACE_evaluate_normal(face, p); // p may be a corner
    Vector3 ahead = up * dot(*front, up) - *front;
    if (VEC3_unitize(ahead, 1e-9) <= 1e-9 || dot(outward, ahead) < most) return false;
    const double dip = -dot(outward, *front), gap = distance(p, q);
    if (dip < little) return false;
    if (gap > tol && !gets_behind(p + outward * (2 * gap / dip), other, tol)) return false;
    // Of an edge that crosses the plate right beside its end, the kernel gives that end, which lies behind the plate.
    const double height = gap > tol ? dot(p - q, *front) / gap : 0;
    return std::abs(height) <= tol || height > little;
}

// Where the other plate falls away, as the roundings of a tube do, the edge may hang more than a leg above it, or the
// face of the fillet would cut through it.
bool has_room(BV_ENTITY_t edge, const Point3& p, const TakenSide& own, const TakenSide& other) {
    const BV_ENTITY_t face = BV_EDGE_ask_faces(edge)[0];
    const Vector3 up = IntoFace(edge, face, p);
    const auto below = [&](const Point3& q) { return *other.faces->nearest(q); };
    Point3 root = p;
    for (int i = 0; i < 8; ++i) {
        const FaceHit on = below(root);
        const double slope = dot(up, on.normal);
        if (slope < 0.1) return false;
        root = root - up * (dot(root - on.point, on.normal) / slope);
    }
    Point3 toe = root;
    Vector3 aside = BVP_FACE_evaluate_normal(face, p);
    for (int i = 0; i < 10; ++i) {
        const Vector3 normal = below(toe).normal;
        aside = aside - normal * dot(aside, normal);
        VEC3_unitize(aside);
        toe = below(toe + aside * (other.reach / 10)).point;
    }
    return distance(p, root) < own.reach && dot(root + up * own.reach - toe, below(toe).normal) > 0;
}

// How much farther from the other plate the edge gets, as long as that lies below it, and how far that is. It may be
// only a little beside one end of the edge, so the samples lie closer there.
struct Rise {
    double height = 0, along = 0;
    Point3 top{};
};
Rise rise_of(BV_ENTITY_t edge, BV_ENTITY_t other, double nearest) {
    constexpr int samples = 11;
    const BV_interval t = BV_CURVE_ask_interval(edge);
    const auto at = [&](double share) {
        return BVP_EDGE_eval_with_tangent(edge, std::lerp(t.low, t.high, share)).point;
    };
    std::optional<Point3> first;
    Rise rise;
    const auto look_from = [&](const Point3& p) {
        const BV_range_r r = BV_range(other, p);
        if (BV_ENTITY_ask_class(r.a.sub) != BV_CLASS::face) return;
        if (!first) first = p;
        if (const double height = r.distance - nearest; height > rise.height) rise = {height, 0, p};
        rise.along = std::max(rise.along, distance(*first, p));
    };
    for (int i = 0; i < samples; ++i) look_from(at((1 - std::cos(std::numbers::pi * i / (samples - 1))) / 2));
    if (rise.along > 0) return rise;
    // A long edge may pass a narrow plate between two of them.
    const Box3 near = FACETOPS_increase_box_3d(BV_TOPOL_find_box(other), nearest + fine);
    for (int i = 0; i <= 20 * samples; ++i)
        if (const Point3 p = at(i / (20. * samples)); FACETOPS_ask_is_pt_in_box_3d(p, near)) look_from(p);
    return rise;
}

struct Reaching {
    BV_ENTITY_t edge;
    double gap;
    Rise rise;
    bool touches;          // all along, and so needs no extension
    bool has_room;         // where it is highest
    PointNormal nearest{}; // its own place there, with the way away from the other plate
    bool sinks_in = false; // by more than the tolerance
};
bool lies_in_plane(BV_ENTITY_t edge, const PointNormal& plane, double tol) {
    return std::ranges::all_of(CurveEvaluator(edge).equal_points(9),
                               [&](const Point3& p) { return std::abs(dot(p - plane.point, plane.normal)) <= tol; });
}
// Beside the foot of a plate its snipes come up to the other plate, too, but lead away from it. An edge that rises
// gently is a bad fit, which the weld bridges. So it does where the other plate bends away below a foot that goes on
// straight, as the roundings of a tube do. A foot that leans a little sinks in for a way, and goes on as a whole.
void keep_those_to_extend(std::vector<Reaching>& edges, double reach, double tol) {
    if (edges.empty()) return;
    const auto height_of = [](const Reaching& r) { return r.rise.height; };
    const Reaching nearest = std::ranges::min(edges, {}, &Reaching::gap);
    const auto touches = [&](const Reaching& r) { // some beside the nearest one are apart by less than the tolerance
        const bool in_a_point = r.gap <= tol && r.rise.along == 0; // as the end of a mitre does
        return r.touches || in_a_point || (nearest.touches && !nearest.sinks_in && r.gap + r.rise.height <= tol);
    };
    const double least = std::ranges::min(edges, {}, height_of).rise.height;
    // The rounded corners of a tube do so over the roundings of one that is hardly wider.
    const auto leads_away = [](const Reaching& r) { return r.rise.height > r.rise.along / (r.has_room ? 4 : 10); };
    const bool all_lead_away = std::ranges::all_of(edges, leads_away); // as where only roundings were picked
    const std::vector<Reaching> all = edges;
    std::erase_if(edges, [&](const Reaching& r) {
        const bool is_steep = r.rise.height > r.rise.along / 10 || r.gap + r.rise.height > reach;
        if (touches(r)) return true;
        const bool leaves = leads_away(r) && !all_lead_away,
                   is_high = r.rise.height > 2 * std::max(nearest.gap, least) + 10 * tol;
        return is_steep &&
               ((leaves && !r.has_room) || (is_high && (leaves || !lies_in_plane(r.edge, nearest.nearest, tol))));
    });
    if (!edges.empty()) std::ranges::copy_if(all, std::back_inserter(edges), &Reaching::sinks_in);
}

// A foot may be higher along a part of it. It goes on as a whole then, with the step, to end in one straight line.
BV_list edges_at_steps(const std::vector<Reaching>& edges, const TakenSide& s, const TakenSide& other) {
    BV_list stepped;
    for (const BV_ENTITY_t step : s.border) {
        const auto beside = [&](BV_ENTITY_t vertex) {
            return std::ranges::find_if(edges, [&](const Reaching& r) {
                return r.edge != step && std::ranges::count(BV_EDGE_ask_vertices(r.edge), vertex) > 0;
            });
        };
        const auto [start, end] = BV_EDGE_ask_vertices(step);
        const auto a = beside(start), b = beside(end);
        if (a == edges.end() || b == edges.end() || a == b || BVP_EDGE_GetLength(step) > s.reach) continue;
        const auto height = [&](BV_ENTITY_t v) {
            return BV_range(other.sheet.get(), BVP_VERTEX_ask_coords(v)).distance;
        };
        const double slope = std::abs(height(start) - height(end)) / BVP_EDGE_GetLength(step);
        if (slope < 0.1) continue;
        stepped.insert(stepped.end(), {a->edge, b->edge});
        const auto face = [](BV_ENTITY_t edge) { return BV_EDGE_ask_faces(edge)[0]; };
        const bool looks_at_next_face = slope > 0.9 && face(a->edge) != face(b->edge); // which goes on there itself
        if (!looks_at_next_face) stepped.push_back(step);
    }
    return stepped;
}

std::optional<Reaching> reaching(BV_ENTITY_t edge, const TakenSide& s, const TakenSide& other, double tol) {
    BV_range_r r = BV_range(edge, other.sheet.get(), {s.reach + 1e-10});
    if (!r) return {};
    const Point3 middle = BVP_EDGE_get_mid_point(edge);
    const BV_range_r half_way = BV_range(middle, other.sheet.get());
    // Where the edge runs beside the other plate, its end may be nearest to a corner of that, which looks two ways.
    if (half_way.distance <= r.distance + 1e-10) r = half_way;
    if (r.distance > tol && half_way.distance <= s.reach && gets_behind(middle, other, tol) &&
        !goes_through(edge, other, s.reach))
        return Reaching{edge, 0, {}, true, true, {r.a.point, other.faces->nearest(r.a.point)->normal}, true};
    const auto looks_at_it = [&] { return faces_other(edge, r.a.point, r.b.point, other, tol); };
    // Its end may lie on a wall beside it, at a corner of the other plate, or flush with its border. Over a snipe no
    // weld goes on.
    if (!looks_at_it()) {
        const bool is_near = half_way.distance <= Fit{s.reach}.most_play();
        r = is_near ? half_way : place_over(edge, other.sheet, r.distance + 10 * tol);
        if (!r || !looks_at_it()) return {};
    }
    const bool touches = r.distance <= 1e-10 && lies_on(edge, other.sheet, tol) && !crosses(edge, other);
    const Rise rise = touches ? Rise{} : rise_of(edge, other.sheet, r.distance);
    return Reaching{edge,
                    r.distance,
                    rise,
                    touches,
                    rise.height <= tol || has_room(edge, rise.top, s, other),
                    {r.a.point, *GEN_BVTPAD_get_sheet_normal(other.sheet, r.b.point)}};
}
} // namespace

BV_range_r place_over(BV_ENTITY_t edge, BV_ENTITY_t plate, double farthest) {
    const CurveEvaluator line(edge);
    std::vector<double> beside;
    for (const BV_ENTITY_t corner : BV_BODY_ask_vertices(plate))
        beside.push_back(line.closest(BVP_VERTEX_ask_coords(corner)).parameter);
    std::ranges::sort(beside);
    for (std::size_t i = 1; i < beside.size(); ++i)
        if (beside[i] - beside[i - 1] > 0.01 * (line.last() - line.first()))
            if (const BV_range_r r = BV_range(line.at((beside[i - 1] + beside[i]) / 2).point, plate, {farthest});
                r && BV_ENTITY_ask_class(r.b.sub) == BV_CLASS::face)
                return r;
    const BV_range_r nearest = BV_range(edge, plate, {farthest}); // as to a pipe
    return nearest && BV_ENTITY_ask_class(nearest.b.sub) == BV_CLASS::face ? nearest : BV_range_r{};
}

std::vector<BV_list> edges_that_reach(const Task& task) {
    const TakenSide sides[] = {take_side(task, 0), take_side(task, 1)};
    std::vector<BV_list> found(2);
    if (!sides[0].sheet || !sides[1].sheet) return found;
    for (const int k : {0, 1}) {
        const TakenSide &s = sides[k], &other = sides[1 - k];
        std::vector<Reaching> edges;
        for (const BV_ENTITY_t edge : s.border)
            if (const auto r = reaching(edge, s, other, task.tol)) edges.push_back(*r);
        BV_list extended = edges_at_steps(edges, s, other);
        keep_those_to_extend(edges, s.reach, task.tol);
        for (const Reaching& r : edges) extended.push_back(r.edge);
        for (const BV_ENTITY_t e : extended)
            for (const BV_track& t : s.track)
                if (std::ranges::count(t.to, e) && !std::ranges::count(found[k], t.from[0]))
                    found[k].push_back(t.from[0]);
    }
    return found;
}
std::array<tag_list, 2> EdgesThatReach(const FILLWELD_appl_data_s& record) {
    FILLWELD_appl_data_s own = record;
    const Task task(own);
    const auto found = Ahead::Answer(about_plates(task, "edges").text, [&] { return edges_that_reach(task); });
    std::array<tag_list, 2> edges;
    for (const int side : {0, 1})
        for (const BV_ENTITY_t e : found[side])
            if (const tag_t edge = pxlook(e)) edges[side].push_back(edge);
    return edges;
}
} // namespace KYR::Weld::Fillet
