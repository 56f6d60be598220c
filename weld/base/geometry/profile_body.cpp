// Profiles are placed along the path and joined by strips, one for each of their curves; flat ends close the body.
//
// Where the path bends more tightly than the profile is wide, or comes back to itself, the body is united of several.
#include "weld/base/geometry/profile_body.h"
#include "host/geometry/loft.h"
#include "host/geometry/strips.h"
#include "host/kernel/measure.h"
#include "host/math/unit.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/geometry/path_rows.h"
#include "weld/base/geometry/repair/sew.h"
#include <algorithm>

namespace KYR::Weld {
namespace {
[[noreturn]] void no_body() {
    ERROR_raise(Fault::body_along_path_failed, "FILLWELD_create_path_body  Cannot create the path body");
}

// ---- one sweep --------------------------------------------------------------------------------------------------

BV_ENTITY_t vertex_for(BV_ENTITY_t wire, const Point3& p) { // one that is near serves
    // A vertex within 1.3 mm is taken as it is. Otherwise an edge within 0.05 mm is split to make
    // one. A point farther off still gets the nearest vertex, as the last search has no bound.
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
        // Profiles and vertices must pair up one to one. Two stations at the same vertex, such as
        // the first and last of a closed path, give just one profile.
        if (std::ranges::count(vertices, vertex)) continue;
        vertices.push_back(vertex);
        profiles.add(BV_CURVE_make_wire_body(placer.place(s).curves, tol));
    }
    if (vertices.size() == 1) vertices.clear();
    return Owned(BV_BODY_make_swept_body_2(profiles, wire, vertices, {.up = path.plane_normal(tol)}).body);
}

// ---- lofts ------------------------------------------------------------------------------------------------------

// Between two corners that are too near for the profile, the inner side would run backwards.
bool advances(const PlacedProfile& a, const PlacedProfile& b) {
    // Curve k of one profile is held against curve k of the other, so both need the same count and
    // order. Where two right-angled corners that turn the same way lie 1 apart, a point 2 to the
    // inside moves by 1 - 2 - 2 = -3, and the strip is refused.
    for (std::size_t k = 0; k < a.curves.get().size(); ++k) {
        const std::vector<Point3> from = CurveEvaluator(a.curves.get()[k]).equal_points(9),
                                  to = CurveEvaluator(b.curves.get()[k]).equal_points(9);
        for (std::size_t i = 0; i < from.size(); ++i)
            if (dot(to[i] - from[i], b.at.point - a.at.point) <= 0) return false;
    }
    return true;
}

// A loft draws planes as splines too, which is a burden on whatever is done with the body.
Owned plain(Owned strip) {
    const BV_ENTITY_t face = BV_BODY_ask_faces(strip).at(0);
    // The flat sheet is drawn from the edges of the strip's only face. Where that gives none, the
    // strip itself is kept.
    Owned flat(BVP_FACE_is_planar(face) ? FlatSheet(BV_FACE_ask_edges(face)) : BV_ENTITY_null);
    return flat ? std::move(flat) : std::move(strip);
}

bool is_straight(const PlacedStation& a, const PlacedStation& b) {
    constexpr double nothing = 1e-6;
    const Vector3 way = unit(b.point - a.point);
    // At a mitre the tangent is not asked, since a corner has a different direction on either
    // side. `up` has to agree as well, or the profile would turn about the way.
    const auto follows = [&](const PlacedStation& s) { return s.mitre || length(cross(s.tangent, way)) < nothing; };
    return follows(a) && follows(b) && length(a.up - b.up) < nothing;
}

// Smooth within each bend. A loft that also went along the straight stretches would swing out beside it.
OwnedList sides_along(std::span<const PlacedProfile> row, bool ring) {
    const std::size_t end = row.size() - 1;
    OwnedList sides;
    // Neighbouring stretches share a station. With a bend from 1 to 4 between two straight pieces,
    // stations 0 to 5 give the stretches 0-1, 1-4 and 4-5. A mitre ends a stretch too, so that the
    // corner stays sharp.
    for (std::size_t from = 0, to; from < end; from = to) {
        to = from + 1;
        if (!is_straight(row[from].at, row[to].at))
            while (to < end && !row[to].at.mitre && !is_straight(row[to].at, row[to + 1].at)) ++to;
        if (to == from + 1 && (row[from].at.mitre || row[to].at.mitre) && !advances(row[from], row[to])) no_body();
        // Closed only where one stretch runs round the whole ring without a corner. Otherwise the
        // strips meet at their shared stations, and sewing closes the ring.
        const bool closed = ring && from == 0 && to == end && !row[0].at.mitre;
        const std::size_t last = closed && end > 1 ? end - 1 : to; // the closing one repeats the first
        std::vector<BV_list> sections(row[from].curves.get().size());
        for (std::size_t i = from; i <= last; ++i)
            for (std::size_t k = 0; k < sections.size(); ++k) sections[k].push_back(row[i].curves.get()[k]);
        // A null goes on the list too, and the failure is raised only after the loop, so that the
        // strips already made have an owner by then.
        for (const BV_ENTITY_t strip : LoftSheets(sections, closed))
            sides.add(strip == BV_ENTITY_null ? strip : plain(Owned(strip)).release());
        if (std::ranges::count(sides.get(), BV_ENTITY_null)) no_body();
    }
    return sides;
}

Owned body_along(std::span<const PlacedProfile> row, bool ring, bool closed_profile, double tol) {
    OwnedList sides = sides_along(row, ring);
    // A ring has no ends to close, and an open profile is to stay a sheet.
    if (closed_profile && !ring)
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

// Raises when one of them was no sound body, and took others along.
Owned united(OwnedList bodies) {
    const auto volume = [](BV_ENTITY_t body) { return BV_TOPOL_eval_mass_props(BV_list{body}).amount; };
    // Measured before the union changes the bodies. For volumes of 10 and 4 the result must lie
    // between 9.99 and 14.014; less means that material was lost.
    double largest = 0, sum = 0;
    for (const BV_ENTITY_t body : bodies.get()) {
        sum += volume(body);
        largest = std::max(largest, volume(body));
    }
    const BV_list& all = bodies.get();
    if (BV_BODY_boolean_2(all[0], std::span(all).subspan(1), {}).bodies.size() != 1) no_body();
    Owned body(bodies.release().front());
    if (volume(body) < 0.999 * largest || volume(body) > 1.001 * sum) no_body();
    return body;
}

Owned lofted(const Stations& stations, const ProfilePlacer& placer, const CurveEvaluator& path, double tol) {
    if (stations.size() < 2) no_body();
    const bool ring = path.closed(tol);
    const auto placed = [&](const Stations& row) {
        std::vector<PlacedProfile> profiles;
        for (const PlacedStation& s : row) profiles.push_back(placer.place(s));
        return profiles;
    };
    if (!placer.alike()) { // no curve has a partner in the next profile
        OwnedList wires;
        // `ring` counts as 1 here: the last station repeats the first and is left out, as the
        // kernel is told to close the loft.
        for (const PlacedProfile& p : placed({stations.begin(), stations.end() - ring}))
            wires.add(BV_CURVE_make_wire_body(p.curves, tol));
        return Owned(BV_BODY_make_lofted_body(wires, {.closed = ring}));
    }
    const std::vector<Stations> rows = RowsThatKeepApart(stations, placer, ring, tol);
    if (rows.empty()) no_body();
    // Several rows are each built as a body with ends of its own, even on a closed path, and the
    // union joins them.
    const bool whole = rows.size() == 1;
    OwnedList bodies;
    for (const Stations& row : rows)
        bodies.add(body_along(placed(row), ring && whole, placer.first().closed, tol).release());
    return whole ? Owned(bodies.release().front()) : united(std::move(bodies));
}

BV_list edges_on(BV_ENTITY_t body, const PlacedProfile& profile, double tol) {
    BV_list edges = BV_BODY_ask_edges(body);
    // An edge belongs to the profile when its middle lies within the tolerance of one of the
    // curves. Its ends would not do, since the edges along the path touch the profile with theirs.
    std::erase_if(edges,
                  [&](BV_ENTITY_t e) { return !BV_range(profile.curves.get(), BVP_EDGE_get_mid_point(e), {tol}); });
    return edges;
}

PathBody path_body(const PathBodyInput& in) {
    const double tol = in.tol * scale_of(in.path).to_kernel;
    const CurveEvaluator path(Owned(pxcutc(in.path)).get());
    // Made before the stations are looked at, so that a bad profile raises its own fault even when
    // there are no stations.
    const ProfilePlacer placer(in, path);
    if (in.stations.empty()) return {};
    const Stations stations = ChooseStations(in, path, placer);
    PathBody made{(in.method == PathBodyInput::sweep ? swept : lofted)(stations, placer, path, tol), {}};
    // A closed profile that gave only a sheet counts as a failure, just like no body at all.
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
    // Empty results of path_body become a fault here, so the caller gets a body or an error.
    if (!made.body) no_body();
    return made;
}
