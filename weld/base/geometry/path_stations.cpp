// Of the stations given a sweep needs few and a loft all. More come where a profile has its place, and in corners.
#include "weld/base/geometry/path_stations.h"
#include "host/math/angle.h"
#include "host/math/unit.h"

namespace KYR::Weld {
namespace {
constexpr double twist = 7, sharp_turn = 14; // DEGREES

// Picks stations in two steps: `m_given` is fixed by the constructor and supplies the upright
// directions, `m_chosen` is the answer in the making. The path and the placer are held by
// reference and must outlive it. There must be at least one station, in the order of the path.
class Chooser {
  public:
    Chooser(const PathBodyInput& in, const CurveEvaluator& path, const ProfilePlacer& placer)
        : m_path(path), m_placer(placer), m_tol(in.tol * scale_of(in.path).to_kernel) {
        for (PathStation s : in.stations) {
            s.point = s.point * scale_of(in.path).to_kernel;
            m_given.push_back({s, path.closest(s.point).parameter});
        }
        // At the closing point the closest parameter may be that of either end, so the first and
        // last stations get theirs outright. A ring whose stations do not repeat the first gets a
        // copy of it at the end.
        m_given.front().t = path.first();
        const bool repeats = m_given.size() > 1 && distance(m_given.front().point, m_given.back().point) <= m_tol;
        if (path.closed(m_tol) && !repeats) m_given.push_back(m_given.front());
        if (path.closed(m_tol)) m_given.back().t = path.last();
    }

    Stations for_sweep() {
        // A straight path, or one that lies in a plane, does with the first station and the places
        // of the profiles.
        const bool straight = m_path.length() <= distance(m_path.ends().start, m_path.ends().end) + m_tol;
        m_chosen = {m_given.front()};
        if (!straight && !m_path.plane_normal(m_tol)) keep_twists();
        add_profile_places();
        // On a closed path this station would repeat the first.
        if (m_path.closed(m_tol) && m_chosen.back().t == m_path.last()) m_chosen.pop_back();
        return m_chosen;
    }

    // The order matters: the ends are made equal before a corner at the closing point replaces
    // them, and sharp turns are followed last, since mitres clear stations away and leave longer
    // stretches.
    Stations for_loft(bool with_tangents) {
        m_chosen = m_given;
        add_profile_places();
        if (m_path.closed(m_tol)) meet_at_the_closing_point();
        add_mitres();
        if (with_tangents) follow_sharp_turns();
        return m_chosen;
    }

  private:
    // A sweep turns its profile along by itself: it needs a new one only where the path twists, or is thinly sampled.
    void keep_twists() {
        for (std::size_t i = 1; i < m_given.size(); ++i) {
            // Measured from the last station kept, so that a slow twist adds up: at 3° a station,
            // the third is kept, at 9°.
            bool keep = VEC3_angle_with_sense(m_chosen.back().up, m_given[i].up) > twist;
            if (!keep && i + 1 < m_given.size()) {
                const double before = distance(m_given[i - 1].point, m_given[i].point),
                             after = distance(m_given[i].point, m_given[i + 1].point);
                // Gaps of 1 and 6 on its two sides keep a station, gaps of 1 and 5 do not.
                keep = std::max(before, after) > 5 * std::min(before, after);
            }
            if (keep) m_chosen.push_back(m_given[i]);
        }
    }

    // Upright as the nearest station that was given, turned with the path from there.
    PlacedStation turned(const PlacedStation& near, double t, const Vector3& tangent) const {
        // The turn that takes the old tangent to the new one is applied to `up` too, so the angle
        // between them stays. Parallel tangents give no axis, and `up` is left as it is.
        Vector3 axis = cross(near.tangent, tangent), up = near.up;
        if (VEC3_unitize(axis, 1e-9) > 1e-9)
            up = turn(MTX3_rot_about_axis(axis, VEC3_angle_with_sense(near.tangent, tangent) * degrees), up);
        return {{m_path.at(t).point, tangent, up}, t};
    }
    PlacedStation station_at(double t) const {
        const auto away = [&](const PlacedStation& s) { return std::abs(s.t - t); };
        return turned(*std::ranges::min_element(m_given, {}, away), t, m_path.tangent(t));
    }
    // Needs `m_chosen` in ascending order of `t` and keeps it so; among equals the new one comes
    // last.
    void insert(const PlacedStation& s) {
        m_chosen.insert(std::ranges::upper_bound(m_chosen, s.t, {}, &PlacedStation::t), s);
    }

    void add_profile_places() { // a station that is near gives way
        for (const double t : m_placer.places()) {
            const auto near =
                std::ranges::min_element(m_chosen, {}, [&](const PlacedStation& s) { return std::abs(s.t - t); });
            // Two profiles almost on top of each other are avoided by replacing the near station
            // with one exactly at the place.
            if (m_path.length(std::min(near->t, t), std::max(near->t, t)) < 5 * m_tol) m_chosen.erase(near);
            insert(station_at(t));
        }
    }

    // First and last station are the same place seen from both sides; both get the mean direction,
    // so that the profiles there coincide.
    void meet_at_the_closing_point() {
        PlacedStation &a = m_chosen.front(), &b = m_chosen.back();
        a.tangent = b.tangent = unit(a.tangent + b.tangent);
        a.up = b.up = unit(a.up + b.up);
        b.point = a.point;
    }

    void add_mitres() {
        for (const CurveSample& s : m_path.sample({}))
            if (s.corner)
                add_mitre(arriving(s.parameter, m_path.tangent_before(s.parameter)), leaving(s.parameter, s.tangent));
        // The closing point is tested by the directions of the two ends. At a corner there, both
        // end stations give way to the same mitre, put in at the last parameter and again at the
        // first.
        const CurveEnds ends = m_path.ends();
        if (!m_path.closed(m_tol) ||
            VEC3_angle_with_sense(ends.end_direction, ends.start_direction) <= SampleTolerances{}.corner)
            return;
        m_chosen.erase(m_chosen.begin());
        m_chosen.pop_back();
        PlacedStation closing =
            add_mitre(arriving(m_path.last(), ends.end_direction), leaving(m_path.first(), ends.start_direction));
        closing.t = m_path.first();
        make_room(closing);
        insert(closing);
    }
    // Upright as on their own side of the corner: over a fold the path goes on above another face.
    PlacedStation arriving(double t, const Vector3& tangent) const {
        // Takes the station before the corner, whereas `leaving` takes the one at it or the next
        // after. With stations at 0, 5 and 10 and a corner at 5, the profile arrives upright as at
        // 0 and leaves as at 5.
        const auto corner = std::ranges::find_if(m_given, [&](const auto& s) { return is_up_to(t, s); });
        return turned(corner == m_given.begin() ? *corner : *std::prev(corner), t, tangent);
    }
    PlacedStation leaving(double t, const Vector3& tangent) const {
        const auto corner = std::ranges::find_if(m_given, [&](const auto& s) { return is_up_to(t, s); });
        return turned(corner == m_given.end() ? m_given.back() : *corner, t, tangent);
    }
    // The tolerance lets a station count as being at the corner though its parameter fell a little
    // short of it.
    bool is_up_to(double t, const PlacedStation& s) const { return s.t >= t || m_path.length(s.t, t) <= m_tol; }
    // Both pieces have the same section where the planes of their profiles halve the corner.
    PlacedStation add_mitre(PlacedStation corner, const PlacedStation& goes) {
        // `mitre` is the normal of the halving plane. Each tangent is paired with its own `up`, as
        // these differ over a fold.
        corner.mitre = unit(square_to(corner.up, corner.tangent) + square_to(goes.up, goes.tangent));
        make_room(corner);
        insert(corner);
        return corner;
    }
    // On its inner side a mitre reaches back along the path; the ends of the path and other corners stay.
    void make_room(const PlacedStation& corner) {
        const Box3& box = m_placer.first().box;
        // The farthest the profile's box can reach from the path: x from -3 to 1 and y from 0 to 4
        // give hypot(3, 4) = 5.
        const double radius = std::hypot(std::max(-box.lo.x, box.hi.x), std::max(-box.lo.y, box.hi.y));
        const double slope = std::tan(VEC3_angle_with_sense(corner.tangent, *corner.mitre) * degrees);
        // The flatter the plane lies to the path, the further it reaches along it. With radius 5,
        // size 10 and a mitre 45° from the tangent, stations within 2 * 5 * 1 + 1 = 11 go.
        const double room = 2 * radius * slope + m_placer.first().size() / 10;
        std::erase_if(m_chosen, [&](const PlacedStation& s) {
            const bool end = s.t <= m_given.front().t || s.t >= m_given.back().t;
            return !s.mitre && !end && m_path.length(std::min(s.t, corner.t), std::max(s.t, corner.t)) < room;
        });
    }

    void follow_sharp_turns() {
        // `i` stays after an insertion, so the first half is tested again. An even bend of 50° is
        // halved to 25° and then 12.5°, which makes four pieces. Stretches of half the profile's
        // size or less are not divided, which ends the loop.
        for (std::size_t i = 1; i < m_chosen.size();) {
            const double from = m_chosen[i - 1].t, to = m_chosen[i].t;
            // Taken just inside the stretch, so that a corner at either end does not count as a
            // bend.
            const double turn = VEC3_angle_with_sense(m_path.tangent_after(from), m_path.tangent_before(to));
            if (turn > sharp_turn && m_path.length(from, to) > m_placer.first().size() / 2)
                insert(station_at((from + to) / 2));
            else
                ++i;
        }
    }

    const CurveEvaluator& m_path;
    const ProfilePlacer& m_placer;
    const double m_tol;
    // Both by ascending `t`, in kernel units.
    Stations m_given, m_chosen;
};
} // namespace

Stations ChooseStations(const PathBodyInput& in, const CurveEvaluator& path, const ProfilePlacer& placer) {
    Chooser chooser(in, path, placer);
    return in.method == PathBodyInput::sweep ? chooser.for_sweep()
                                             : chooser.for_loft(in.method == PathBodyInput::loft_with_tangents);
}
} // namespace KYR::Weld
