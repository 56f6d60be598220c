// Profiles as kernel curves, and their copies along a path.
#include "weld/geometry/placed_profile.h"
#include "host/kernel/primitives.h"
#include "host/system/error.h"
#include <algorithm>

namespace KYR::Weld {
namespace {
// Reads flat profiles as ordered kernel curves and puts copies of them at stations along a path.
// TakeProfiles chains the curves of each profile and makes the later ones run like the first.
// ProfilePlacer then gives the stations their path parameters, and find_pairs ties profiles with
// places of their own to them. From both, `place` picks the profile for a station, scales it
// inside a pair and moves it into the station's frame.
std::vector<Point3> points_of(BV_ENTITY_t curve) {
    const BV_interval i = BV_CURVE_ask_interval(curve);
    // Points between the ends are needed too: an arc and its chord share their ends.
    std::vector<Point3> points;
    for (const double s : {0., 0.25, 0.5, 0.75, 1.})
        points.push_back(BV_CURVE_eval_with_tangent(curve, i.low + s * (i.high - i.low)).point);
    return points;
}

Profile take_profile(const tag_list& curves, double tol) {
    OwnedList found;
    std::vector<std::array<Point3, 2>> ends;
    for (const tag_t c : curves) {
        Owned curve(pxcutc(c));
        const BV_interval i = BV_CURVE_ask_interval(curve);
        // Skipped before either list grows, because a link's index must mean the same curve in
        // `found` and in `ends`.
        if (i.high - i.low < 1e-10) continue;
        const std::vector<Point3> p = points_of(curve);
        ends.push_back({p.front(), p.back()});
        found.add(curve.release());
    }
    const std::vector<ChainOrder> chains = order_chains(ends, tol);
    if (chains.size() != 1) ERROR_raise(3630147, "Could not process a profile. Possible self-intersection.");
    Profile profile{{}, false, {{1e300, 1e300, 0}, {-1e300, -1e300, 0}}};
    for (const ChainLink& link : chains[0]) {
        const BV_ENTITY_t c = found.get()[link.index];
        profile.curves.add(link.reversed ? BV_CURVE_make_curve_reversed(c) : BV_ENTITY_copy(c));
        const Box3 b = BV_CURVE_find_box(c);
        Box3& all = profile.box;
        all = {{std::min(all.lo.x, b.lo.x), std::min(all.lo.y, b.lo.y), 0},
               {std::max(all.hi.x, b.hi.x), std::max(all.hi.y, b.hi.y), 0}};
    }
    const BV_list& c = profile.curves.get();
    profile.closed = distance(points_of(c.front()).front(), points_of(c.back()).back()) <= tol;
    return profile;
}

// Without this the body between two profiles would be twisted.
void run_like(const Profile& model, Profile& p) {
    const std::size_t n = p.curves.get().size();
    // With different counts there are no partners to compare, and the profile keeps its own order.
    if (model.curves.get().size() != n) return;
    std::vector<std::vector<Point3>> wanted, given;
    for (const BV_ENTITY_t c : model.curves.get()) wanted.push_back(points_of(c));
    for (const BV_ENTITY_t c : p.curves.get()) given.push_back(points_of(c));
    const auto partner = [&](std::size_t k, std::size_t shift, bool back) {
        // With n = 4, shift 1 and `back`, k = 0, 1, 2, 3 gives 0, 3, 2, 1.
        return back ? (n - 1 - k + shift) % n : (k + shift) % n;
    };
    double least = 1e300;
    std::pair<std::size_t, bool> best;
    // An open profile has fixed ends: it can be turned round but not started elsewhere.
    for (std::size_t shift = 0; shift < (p.closed ? n : 1); ++shift)
        for (const bool back : {false, true}) {
            double sum = 0;
            for (std::size_t k = 0; k < n; ++k) {
                const std::vector<Point3>& q = given[partner(k, shift, back)];
                for (std::size_t i = 0; i < q.size(); ++i)
                    sum += distance(wanted[k][i], q[back ? q.size() - 1 - i : i]);
            }
            // The margin lets the earlier candidate win a tie, so a symmetrical profile that fits
            // as it is stays unturned.
            if (sum < least - 1e-9) least = sum, best = {shift, back};
        }
    OwnedList ordered;
    for (std::size_t k = 0; k < n; ++k) {
        const BV_ENTITY_t c = p.curves.get()[partner(k, best.first, best.second)];
        ordered.add(best.second ? BV_CURVE_make_curve_reversed(c) : BV_ENTITY_copy(c));
    }
    p.curves = std::move(ordered);
}
} // namespace

std::vector<Profile> TakeProfiles(const PathBodyInput& in) {
    std::vector<Profile> profiles;
    for (const PathProfile& p : in.profiles) {
        profiles.push_back(take_profile(p.curves, in.tol * pxsfac().to_kernel));
        if (profiles.size() > 1) run_like(profiles.front(), profiles.back());
    }
    if (profiles.empty()) ERROR_raise(3630147, "Could not process a profile. Possible self-intersection.");
    return profiles;
}

ProfilePlacer::ProfilePlacer(const PathBodyInput& in, const CurveEvaluator& path, std::vector<PathStation> stations)
    : m_profiles(TakeProfiles(in)), m_flip(in.flip), m_tol(in.tol * pxsfac().to_kernel) {
    for (const PathStation& s : stations) m_stations.push_back({s, path.closest(s.point).parameter});
    if (m_stations.empty()) return;
    // Set outright, because on a closed path start and end are one point, and the closest
    // parameter could be either.
    m_stations.front().t = path.first();
    if (m_stations.size() > 1) m_stations.back().t = path.last();
    if (m_profiles.size() > 1) find_pairs(in, path, m_tol);
}

// Every profile with a place of its own gets a station there: a near one moves, else there is a new one.
void ProfilePlacer::find_pairs(const PathBodyInput& in, const CurveEvaluator& path, double tol) {
    std::vector<double> places;
    for (const PathProfile& p : in.profiles) {
        // Unless every profile has an arc length there are no pairs, and `place` uses the first
        // profile throughout.
        if (!p.arc_length) return;
        const double t = path.parameter_at(*p.arc_length * pxsfac().to_kernel);
        const PlacedStation wanted{{path.at(t).point, path.tangent(t), {}}, t};
        const auto away = [&](const PlacedStation& s) { return std::abs(s.t - t); };
        const auto near = std::ranges::min_element(m_stations, {}, away);
        // Copied first, because the insert invalidates `near`.
        const Vector3 up = near->up;
        if (distance(near->point, wanted.point) >= 5 * tol)
            m_stations.insert(std::ranges::upper_bound(m_stations, t, {}, &PlacedStation::t), wanted)->up = up;
        else
            *near = {{wanted.point, wanted.tangent, up}, t};
        places.push_back(t);
    }
    // Stations are looked up by parameter once all are in, since an insert shifts the indexes
    // behind it.
    const auto station_at = [&](double t) {
        const auto s = std::ranges::find_if(m_stations, [&](const auto& s) { return std::abs(s.t - t) < 1e-10; });
        return static_cast<int>(s - m_stations.begin());
    };
    // Four profiles give the pairs 0 with 1 and 2 with 3. A pair needs from < to, because `place`
    // divides by the difference of their parameters.
    for (std::size_t k = 0; k + 1 < places.size(); k += 2) {
        const int from = station_at(places[k]), to = station_at(places[k + 1]);
        if (from < to) m_pairs.push_back({from, to, static_cast<int>(k)});
    }
}

// With equal counts, run_like has matched the curves of the profiles one to one with those of the
// first.
bool ProfilePlacer::alike() const {
    return std::ranges::all_of(m_profiles,
                               [&](const Profile& p) { return p.curves.get().size() == first().curves.get().size(); });
}

PlacedProfile ProfilePlacer::place(const PlacedStation& at, int station) const {
    const Profile* profile = &first();
    double x = 1, y = 1;
    for (const Pair& pair : m_pairs) {
        const Profile& next = m_profiles[pair.profile + 1];
        if (station >= pair.to)
            profile = &next;
        else if (station > pair.from) {
            const double t0 = m_stations[pair.from].t, t = (at.t - t0) / (m_stations[pair.to].t - t0);
            // Widths of 10 and 15 at t = 0.4 give (1.5 - 1) * 0.4 + 1 = 1.2, so a width of 12. A
            // size within the tolerance, such as the height of a level line, keeps the factor 1,
            // which avoids dividing by zero.
            const auto grown = [&](double from, double to) { return from > m_tol ? (to / from - 1) * t + 1 : 1; };
            x = grown(profile->width(), next.width());
            y = grown(profile->height(), next.height());
        }
    }
    // Flipping turns the profile half round about `up` instead of mirroring it, as the frame's
    // third axis turns with the side.
    const Vector3 side = m_flip ? cross(at.tangent, at.up) : cross(at.up, at.tangent);
    const Matrix4 frame = MTX4_csys_to_csys({}, {1, 0, 0}, {0, 1, 0}, at.point, side, at.up);
    // The profile is flat: z may grow as x does, so that arcs stay arcs where both grow alike.
    const Owned move(BV_TRANSF_create(concat_matrices(frame, {{x, 0, 0, 0, 0, y, 0, 0, 0, 0, x, 0, 0, 0, 0, 1}})));
    PlacedProfile placed{at, station, OwnedList(BV_GEOM_transform(profile->curves, move, true)), {}, {}};
    const double w = profile->width() * x, h = profile->height() * y;
    // A profile without area gets no rectangle, and its curves are the cover. The cover lists
    // entities that `rectangle` or `curves` owns, so it must not outlive them.
    if (w > m_tol && h > m_tol) {
        // The box is that of the unscaled profile, so the centre needs the factors too: from 0 to
        // 10 with x = 1.2, the centre moves from 5 to 6 and the width is 12.
        const Point3 centre = middle(profile->box.lo, profile->box.hi);
        placed.rectangle = Owned(BV_BODY_create_sheet_rectangle(apply(frame, Point3{centre.x * x, centre.y * y, 0}),
                                                                apply(frame, Vector3{0, 0, 1}), side, w, h));
        placed.cover = {placed.rectangle.get()};
    } else
        placed.cover = placed.curves.get();
    return placed;
}
} // namespace KYR::Weld
