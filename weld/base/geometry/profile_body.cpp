// Profiles are placed along the path and joined by strips, one for each of their curves; flat ends close the body.
//
// Where the path bends so sharply that neighbours run into each other, only the first and the last of them stay, and
// one between them that halves the bend.
#include "weld/base/geometry/profile_body.h"
#include "host/geometry/loft.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/geometry/path_stations.h"
#include "weld/base/geometry/repair/sew.h"
#include "weld/base/terms/faults.h"
#include <algorithm>

namespace KYR::Weld {
namespace {
using Row = std::vector<PlacedProfile>;
using Piece = std::vector<const PlacedProfile*>;

[[noreturn]] void no_body() {
    ERROR_raise(Fault::body_along_path_failed, "FILLWELD_create_path_body  Cannot create the path body");
}

// ---- one sweep --------------------------------------------------------------------------------------------------

BV_ENTITY_t vertex_for(BV_ENTITY_t wire, const Point3& p) { // one that is near serves
    constexpr double near_vertex = 1.3e-3, on_path = 5e-5;
    if (!BV_range(BV_BODY_ask_vertices(wire), p, {near_vertex}))
        if (const BV_range_r on = BV_range(BV_BODY_ask_edges(wire), p, {on_path}))
            BV_EDGE_split_at_param(on.a.entity, on.a.t);
    return BV_range(BV_BODY_ask_vertices(wire), p).a.entity;
}

Owned swept(const Stations& stations, const ProfilePlacer& placer, const CurveEvaluator& path, double tol) {
    const Owned wire(BV_CURVE_make_wire_body(OwnedList(path.curves(path.first(), path.last())), tol));
    OwnedList profiles;
    BV_list vertices;
    for (const PlacedStation& s : stations) {
        const BV_ENTITY_t vertex = vertex_for(wire, s.point);
        if (std::ranges::count(vertices, vertex)) continue;
        vertices.push_back(vertex);
        profiles.add(BV_CURVE_make_wire_body(placer.place(s).curves, tol));
    }
    if (vertices.size() == 1) vertices.clear();
    return Owned(BV_BODY_make_swept_body_2(profiles, wire, vertices, {.up = path.plane_normal(tol)}).body);
}

// ---- lofts ------------------------------------------------------------------------------------------------------

std::vector<bool> crowded(const Row& row, const Profile& profile, double tol) {
    const double w = profile.width(), h = profile.height();
    const double limit = (w <= h || h <= tol ? w : h) / 10;
    const std::size_t n = row.size();
    std::vector<bool> flags(n);
    for (std::size_t i = 0; i + 1 < n; ++i)
        for (std::size_t step = 1; step + 1 < n && !row[i].at.mitre; ++step) { // the closing point is no crowd
            const std::size_t j = (i + step) % n;
            if (row[j].at.mitre) break; // a corner has made room for itself
            if (flags[i] && flags[j]) continue;
            const double d = BV_range(row[i].cover, row[j].cover).distance;
            if (d < limit) flags[i] = flags[j] = true;
            if (d > profile.size()) break;
        }
    return flags;
}

// Stands where the path has made half of its bend. None when the way between is straight.
std::optional<PlacedProfile> halfway(const ProfilePlacer& placer, const CurveEvaluator& path,
                                     std::span<const PlacedProfile> run) {
    const PlacedStation &a = run.front().at, &b = run.back().at;
    Vector3 normal = cross(path.at((a.t + b.t) / 2).point - a.point, b.point - a.point);
    if (VEC3_unitize(normal) < 1e-10) return {};
    const auto in_plane = [&](const Vector3& t) {
        Vector3 flat = cross(normal, cross(t, normal));
        VEC3_unitize(flat);
        return flat;
    };
    const Vector3 start = in_plane(a.tangent);
    const double bend = VEC3_angle_between(start, in_plane(b.tangent), normal);
    const double half = bend < -90 * degrees ? bend / 2 + 180 * degrees : bend / 2; // a hairpin turns by more than 180°
    double best = a.t, least = 1e8;
    for (int k = 1; k <= 75; ++k) {
        const double t = a.t + (b.t - a.t) * k / 76;
        const double off = std::abs(VEC3_angle_between(start, in_plane(path.tangent(t)), normal) - half);
        if (off < least) least = off, best = t;
    }
    const Point3 point = path.at(best).point;
    const auto inside = run.size() > 2 ? run.subspan(1, run.size() - 2) : run.first(1);
    const PlacedProfile& near =
        *std::ranges::min_element(inside, {}, [&](const PlacedProfile& p) { return distance(p.at.point, point); });
    return placer.place({{point, path.tangent(best), near.at.up}, best});
}

void add_strips(OwnedList& sides, const Piece& piece, bool closed = false) {
    const std::size_t last = closed && piece.size() > 2 ? piece.size() - 1 : piece.size(); // it repeats the first
    for (std::size_t k = 0; k < piece.front()->curves.get().size(); ++k) {
        BV_list sections;
        for (std::size_t i = 0; i < last; ++i) sections.push_back(piece[i]->curves.get()[k]);
        const BV_ENTITY_t strip = LoftSheet(sections, closed);
        if (strip == BV_ENTITY_null) no_body();
        sides.add(strip);
    }
}

void add_bridge(OwnedList& sides, std::span<const PlacedProfile> run, const ProfilePlacer& placer,
                const CurveEvaluator& path) {
    const std::optional<PlacedProfile> between = halfway(placer, path, run);
    const auto has_room = [&](const PlacedProfile& end) {
        return BV_range(between->cover, end.cover).distance >= placer.first().size() / 10;
    };
    if (!between || !has_room(run.front()) || !has_room(run.back()))
        return add_strips(sides, {&run.front(), &run.back()});
    add_strips(sides, {&run.front(), &*between});
    add_strips(sides, {&*between, &run.back()});
}

// Between two corners that are too near for the profile, the inner side would run backwards.
bool advances(const PlacedProfile& a, const PlacedProfile& b) {
    for (std::size_t k = 0; k < a.curves.get().size(); ++k) {
        const std::vector<Point3> from = CurveEvaluator(a.curves.get()[k]).equal_points(9),
                                  to = CurveEvaluator(b.curves.get()[k]).equal_points(9);
        for (std::size_t i = 0; i < from.size(); ++i)
            if (dot(to[i] - from[i], b.at.point - a.at.point) <= 0) return false;
    }
    return true;
}

// Runs end at corners, and where a crowd begins or ends.
OwnedList sides_along(const Row& row, bool ring, const ProfilePlacer& placer, const CurveEvaluator& path, double tol) {
    const std::vector<bool> crowd = crowded(row, placer.first(), tol);
    const std::size_t end = row.size() - 1;
    OwnedList sides;
    for (std::size_t from = 0, to; from < end; from = to) {
        const bool tight = crowd[from + 1];
        to = from + 1;
        while (to < end && !row[to].at.mitre && (tight ? crowd[to] : !crowd[to + 1])) ++to;
        if (to == from + 1 && (row[from].at.mitre || row[to].at.mitre) && !advances(row[from], row[to])) no_body();
        if (tight) {
            add_bridge(sides, std::span(row).subspan(from, to - from + 1), placer, path);
            continue;
        }
        Piece piece;
        for (std::size_t i = from; i <= to; ++i) piece.push_back(&row[i]);
        add_strips(sides, piece, ring && piece.size() == row.size() && !row[0].at.mitre);
    }
    return sides;
}

Owned lofted(const Stations& stations, const ProfilePlacer& placer, const CurveEvaluator& path, double tol) {
    if (stations.size() < 2) no_body();
    const bool ring = path.closed(tol);
    Row row;
    for (const PlacedStation& s : stations) row.push_back(placer.place(s));
    if (!placer.alike()) { // no curve has a partner in the next profile
        OwnedList wires;
        for (const PlacedProfile& p : std::span(row).first(row.size() - ring))
            wires.add(BV_CURVE_make_wire_body(p.curves, tol));
        return Owned(BV_BODY_make_lofted_body(wires, {.closed = ring}));
    }
    OwnedList sides = sides_along(row, ring, placer, path, tol);
    if (placer.first().closed && !ring)
        for (const PlacedProfile* p : {&row.front(), &row.back()}) {
            const BV_ENTITY_t flat = FlatSheet(p->curves, tol);
            if (flat == BV_ENTITY_null) no_body();
            sides.add(flat);
        }
    if (sides.get().size() == 1)
        BV_BODY_sew_bodies(sides, tol); // a ring becomes a solid
    else if (SewSheets(sides, tol) != sewn)
        ERROR_raise(Fault::faces_not_connected, "Could not sew input faces together.");
    return Owned(sides.release().front());
}

BV_list edges_on(BV_ENTITY_t body, const PlacedProfile& profile, double tol) {
    BV_list edges = BV_BODY_ask_edges(body);
    std::erase_if(edges,
                  [&](BV_ENTITY_t e) { return !BV_range(profile.curves.get(), BVP_EDGE_get_mid_point(e), {tol}); });
    return edges;
}

PathBody path_body(const PathBodyInput& in) {
    const double tol = in.tol * pxsfac().to_kernel;
    const CurveEvaluator path(Owned(pxcutc(in.path)).get());
    const ProfilePlacer placer(in, path);
    if (in.stations.empty()) return {};
    const Stations stations = ChooseStations(in, path, placer);
    PathBody made{(in.method == PathBodyInput::sweep ? swept : lofted)(stations, placer, path, tol), {}};
    if (!made.body || (placer.first().closed && BV_BODY_ask_type(made.body) != BV_BODY_TYPE::solid)) return {};
    if (in.method != PathBodyInput::sweep && !path.closed(tol))
        for (const PlacedStation& end : {stations.front(), stations.back()})
            std::ranges::copy(edges_on(made.body, placer.place(end), tol), std::back_inserter(made.end_edges));
    return made;
}
} // namespace
} // namespace KYR::Weld

KYR::Weld::PathBody FILLWELD_create_path_body(const KYR::Weld::PathBodyInput& in) {
    using namespace KYR::Weld;
    PathBody made = Attempt([&] { return path_body(in); });
    if (!made.body) no_body();
    return made;
}
