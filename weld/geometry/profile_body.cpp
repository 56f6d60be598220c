// Profiles are placed along the path and joined by strips, one for each of their curves; flat ends close the body.
//
// Where the path bends so sharply that neighbours run into each other, only the first and the last of them stay, and
// one between them that halves the bend.
#include "weld/geometry/profile_body.h"
#include "host/geometry/loft.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/system/error.h"
#include "weld/geometry/placed_profile.h"
#include "weld/geometry/repair/sew.h"
#include <algorithm>

namespace KYR::Weld {
namespace {
using Row = std::vector<PlacedProfile>;
using Piece = std::vector<const PlacedProfile*>;

[[noreturn]] void no_body() { ERROR_raise(671385, "FILLWELD_create_path_body  Cannot create the path body"); }

std::vector<PathStation> stations_in_metres(const PathBodyInput& in) {
    std::vector<PathStation> stations = in.stations;
    for (PathStation& s : stations) s.point = s.point * pxsfac().to_kernel;
    return stations;
}

// A sweep turns its profile along by itself: it needs a new one only where the path twists, or is thinly sampled.
std::vector<PathStation> where_it_twists(const std::vector<PathStation>& all) {
    std::vector<PathStation> kept;
    for (std::size_t i = 0; i < all.size(); ++i) {
        // The comparison is with the last station kept, not with the neighbour, so that a slow
        // twist adds up: with ups at 0, 3, 6 and 9 from the first, the fourth is kept because 9 >
        // 7.
        bool keep = kept.empty() || DFM_abs_angle_between_vecs(kept.back().up, all[i].up) > 7;
        if (!keep && i + 1 < all.size()) {
            // all[i - 1] exists here, since the first station is kept above. With 0.1 before and
            // 0.6 after, 0.6 > 5 * 0.1 keeps the station. The last one has no stretch after it and
            // stays only for its twist.
            const double before = distance(all[i - 1].point, all[i].point),
                         after = distance(all[i].point, all[i + 1].point);
            keep = std::max(before, after) > 5 * std::min(before, after);
        }
        if (keep) kept.push_back(all[i]);
    }
    return kept;
}

// Gives the first and the last station one point and the mean of their directions, so that the two
// profiles placed there coincide.
void meet_at_the_closing_point(std::vector<PathStation>& stations) {
    PathStation &a = stations.front(), &b = stations.back();
    for (Vector3 PathStation::*v : {&PathStation::tangent, &PathStation::up}) {
        Vector3 sum = a.*v + b.*v;
        VEC3_unitize(sum);
        a.*v = b.*v = sum;
    }
    b.point = a.point;
}

// ---- one sweep --------------------------------------------------------------------------------------------------

Owned swept(const PathBodyInput& in, const CurveEvaluator& path, BV_ENTITY_t path_curve, double tol) {
    std::vector<PathStation> stations = stations_in_metres(in);
    const std::optional<Vector3> normal = path.plane_normal(tol);
    // A path that is flat or straight needs only the profile at its start. Straight means no
    // longer than the distance of its ends, within tol. CreatePathBody has turned away an empty
    // list before.
    if (normal || path.length() <= distance(path.ends().start, path.ends().end) + tol)
        stations.resize(1);
    else
        stations = where_it_twists(stations);
    // On a closed path the last station would claim the same vertex of the wire as the first.
    if (path.closed(tol) && stations.size() > 1 && distance(stations.front().point, stations.back().point) <= tol)
        stations.pop_back();
    const ProfilePlacer placer(in, path, std::move(stations));

    const Owned wire(BV_CURVE_make_wire_body(path_curve, tol));
    OwnedList profiles;
    BV_list vertices;
    for (std::size_t i = 0; i < placer.stations().size(); ++i) {
        const PlacedStation& s = placer.stations()[i];
        const PlacedProfile placed = placer.place(s, static_cast<int>(i));
        profiles.add(BV_CURVE_make_wire_body(placed.curves, tol));
        // The sweep is told at which vertex of the wire a profile stands, so an edge is split
        // where none lies within tol. Vertices and edges are asked afresh each time, because
        // earlier splits change them.
        if (!BV_range(BV_BODY_ask_vertices(wire), s.point, {tol}))
            if (const BV_range_r on = BV_range(BV_BODY_ask_edges(wire), s.point))
                BV_EDGE_split_at_param(on.a.entity, on.a.u);
    }
    // Looked up only after all splits and in the order of the profiles, so that both lists match.
    // A lone profile goes without a vertex.
    if (placer.stations().size() > 1)
        for (const PlacedStation& s : placer.stations())
            vertices.push_back(BV_range(BV_BODY_ask_vertices(wire), s.point).a.entity);
    return Owned(BV_BODY_make_swept_body_2(profiles, wire, vertices, {.up = normal}).body);
}

// ---- lofts ------------------------------------------------------------------------------------------------------

std::vector<bool> crowded(const Row& row, const Profile& profile, double tol) {
    const double w = profile.width(), h = profile.height(), size = std::max(w, h);
    // A tenth of the smaller side, or of the width when the profile is flat: 0.01 by 0.004 gives
    // 0.0004, 0.01 by 0 gives 0.001.
    const double limit = (w <= h || h <= tol ? w : h) / 10;
    const std::size_t n = row.size();
    std::vector<bool> flags(n);
    for (std::size_t i = 0; i + 1 < n; ++i)
        for (std::size_t step = 1; step + 1 < n; ++step) { // the closing point is no crowd
            // Wrapping round lets the last but one meet the first, even when the walk from the
            // first broke off early. First and last are never compared with each other, so a row
            // of two has no crowd.
            const std::size_t j = (i + step) % n;
            if (flags[i] && flags[j]) continue;
            const double d = BV_range(row[i].cover, row[j].cover).distance;
            if (d < limit) flags[i] = flags[j] = true;
            if (d > size) break;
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
    const double half = VEC3_angle_between(start, in_plane(b.tangent), normal) / 2;
    double best = a.t, least = 1e8;
    // Tries the 75 inner points of 76 equal steps; profiles already stand at the ends. With
    // tangents 90 degrees apart it settles where the path has turned nearest to 45.
    for (int k = 1; k <= 75; ++k) {
        const double t = a.t + (b.t - a.t) * k / 76;
        const double off = std::abs(VEC3_angle_between(start, in_plane(path.tangent(t)), normal) - half);
        if (off < least) least = off, best = t;
    }
    const Point3 point = path.at(best).point;
    // The new profile borrows its up and its station from the closest one inside the run: of five,
    // the middle three are candidates, of two only the first.
    const auto inside = run.size() > 2 ? run.subspan(1, run.size() - 2) : run.first(1);
    const PlacedProfile& near =
        *std::ranges::min_element(inside, {}, [&](const PlacedProfile& p) { return distance(p.at.point, point); });
    return placer.place({{point, path.tangent(best), near.at.up}, best}, near.station);
}

// Strip k runs through curve k of each profile, so all need as many curves as the first; lofted
// asks alike() before. A ring of five profiles is lofted through four and closed by LoftSheet.
OwnedList strips_through(const Piece& piece, bool closed) {
    OwnedList strips;
    const std::size_t last = closed && piece.size() > 2 ? piece.size() - 1 : piece.size(); // it repeats the first
    for (std::size_t k = 0; k < piece.front()->curves.get().size(); ++k) {
        BV_list sections;
        for (std::size_t i = 0; i < last; ++i) sections.push_back(piece[i]->curves.get()[k]);
        const BV_ENTITY_t strip = LoftSheet(sections, closed);
        if (strip == BV_ENTITY_null) no_body();
        strips.add(strip);
    }
    return strips;
}

Owned lofted(const PathBodyInput& in, const CurveEvaluator& path, double tol) {
    std::vector<PathStation> stations = stations_in_metres(in);
    const bool ring =
        path.closed(tol) && stations.size() > 1 && distance(stations.front().point, stations.back().point) <= tol;
    if (ring) meet_at_the_closing_point(stations);
    const ProfilePlacer placer(in, path, std::move(stations));
    Row row;
    for (const PlacedStation& s : placer.stations()) row.push_back(placer.place(s, static_cast<int>(row.size())));
    if (row.size() < 2) no_body();
    if (!placer.alike()) { // no curve has a partner in the next profile
        OwnedList wires;
        for (const PlacedProfile& p : row) wires.add(BV_CURVE_make_wire_body(p.curves, tol));
        return Owned(BV_BODY_make_lofted_body(wires, {.closed = ring}));
    }

    const std::vector<bool> crowd = crowded(row, placer.first(), tol);
    const std::size_t end = row.size() - 1;
    OwnedList sides;
    // Cuts the row into loose and tight pieces that share their end profiles. With 3 and 4 crowded
    // among 0 to 7, the pieces are 0 to 2, 2 to 5 and 5 to 7: a loose piece stops before the
    // crowd, a tight one reaches the first profile past it.
    for (std::size_t from = 0, to; from < end; from = to) {
        const bool tight = crowd[from + 1];
        to = from + 1;
        while (to < end && (tight ? crowd[to] : !crowd[to + 1])) ++to;
        Piece piece;
        // Declared outside the branch because piece points to it until its strips are made.
        std::optional<PlacedProfile> between;
        if (tight) {
            between = halfway(placer, path, std::span(row).subspan(from, to - from + 1));
            const double room = between ? BV_range(between->cover, row[from].cover).distance : 0;
            const double room_behind = between ? BV_range(between->cover, row[to].cover).distance : 0;
            const double size = std::max(placer.first().width(), placer.first().height());
            // The halfway profile has to stay a tenth of the larger side clear of both ends, 0.001
            // for a size of 0.01. Without it the piece goes straight from its first profile to its
            // last.
            if (std::min(room, room_behind) < size / 10) between.reset();
            if (between) sides.add(strips_through({&row[from], &*between}, false).release());
            piece = {between ? &*between : &row[from], &row[to]};
        } else
            for (std::size_t i = from; i <= to; ++i) piece.push_back(&row[i]);
        // The strips close on themselves only when one loose piece is the whole ring. Otherwise
        // the pieces meet at shared profiles and are joined by the sewing below.
        sides.add(strips_through(piece, ring && from == 0 && to == end && !tight).release());
    }
    if (placer.first().closed && !ring)
        for (const PlacedProfile* p : {&row.front(), &row.back()}) {
            const BV_ENTITY_t flat = FlatSheet(p->curves, tol);
            if (flat == BV_ENTITY_null) no_body();
            sides.add(flat);
        }
    // SewSheets returns at once for a single sheet, so a lone one is sewn to itself here.
    if (sides.get().size() == 1)
        BV_BODY_sew_bodies(sides, tol); // a ring becomes a solid
    else if (SewSheets(sides, tol) != sewn)
        ERROR_raise(3630033, "Could not sew input faces together.");
    return Owned(sides.release().front());
}
} // namespace

Owned CreatePathBody(const PathBodyInput& in) {
    const double tol = in.tol * pxsfac().to_kernel;
    const Owned curve(pxcutc(in.path));
    const CurveEvaluator path(curve.get());
    if (in.stations.empty()) no_body();
    Owned body = in.method == PathBodyInput::sweep ? swept(in, path, curve, tol) : lofted(in, path, tol);
    if (!body) no_body();
    return body;
}
} // namespace KYR::Weld
