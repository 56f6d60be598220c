// Finding the notches in the border of a sheet.
#include "weld/base/geometry/repair/notches.h"
#include "host/math/angle.h"
#include <algorithm>

namespace KYR::Weld {
namespace {
using Place = Border::Place;
constexpr double turning_back = 92.4 * degrees, corner = 2.5 * degrees, fold = 15 * degrees;

class NotchFinder {
  public:
    NotchFinder(const Border& border, const FaceFinder& sheet, const NotchSearch& search)
        : m_border(border), m_sheet(sheet), m_search(search) {}

    std::vector<Rim> notches() {
        if (!sample_from_open_place()) return {};
        std::vector<Stretch> found = notches_in_folds();
        const auto is_free = [&](const Stretch& s) {
            return std::ranges::none_of(found, [&](const Stretch& f) { return f.from < s.to && s.from < f.to; });
        };
        const std::vector<Stretch> narrow = narrow_stretches();
        for (std::size_t i = 0; i < narrow.size(); ++i) {
            Stretch s = narrow[i];
            if (i + 1 < narrow.size() && is_shallow_slot(s, narrow[i + 1])) s.to = narrow[++i].to;
            if (!turns_back(s) || !fits(s) || !is_free(s)) continue;
            s = without_mouth(s);
            const Stretch whole{{s.from.edge, 0}, {s.to.edge, 1}};
            const bool widen = is_free(whole) && (m_search.whole_edges || (fits(whole) && has_open_mouth(whole)));
            found.push_back(widen ? whole : s);
        }
        std::vector<Rim> rims;
        for (const Stretch& s : found) rims.push_back(m_border.rim(s.from, s.to));
        return rims;
    }

  private:
    struct Sample {
        Place place;
        Border::Frame frame;
        bool narrow;
    };
    struct Stretch {
        Place from, to;
    };
    Point3 point(Place p) const { return m_border.at(p).point; }

    // The ball keeps the tolerance from the border that it rolls on, so that this never counts as touched.
    bool is_narrow(const Border::Frame& f) const {
        const double radius = (m_search.widest - m_search.tol) / 2;
        return m_sheet.nearest(f.point + f.outward() * (radius + m_search.tol), radius).has_value();
    }

    // Once round, from a place that is not narrow to the same again. False when there is none.
    bool sample_from_open_place() {
        for (const Place& p : m_border.places(m_search.widest / 4)) {
            const Border::Frame frame = m_border.at(p);
            m_samples.push_back({p, frame, is_narrow(frame)});
        }
        // Best from an outer corner: the bottom of a shallow slot is open too, and the slot would be cut in two.
        auto start =
            std::ranges::find_if(m_samples, [&](const Sample& s) { return !s.narrow && leaves_outer_corner(s.place); });
        if (start == m_samples.end()) start = std::ranges::find(m_samples, false, &Sample::narrow);
        if (start == m_samples.end()) return false;
        std::vector<Sample> again(m_samples.begin(), start + 1);
        for (Sample& s : again) s.place.edge += m_border.size();
        m_samples.erase(m_samples.begin(), start);
        m_samples.insert(m_samples.end(), again.begin(), again.end());
        return true;
    }

    bool leaves_outer_corner(Place p) const {
        return p.share == 0 && turn_between(m_border.at({p.edge - 1, 1}), m_border.at(p)) < -corner;
    }

    // Where a notch is cut into a fold, the ball slips past its far side. Such a one counts from corner to corner.
    std::vector<Stretch> notches_in_folds() const {
        std::vector<Stretch> found;
        const Sample* entry = nullptr;
        for (const Sample& exit : m_samples) {
            if (!leaves_outer_corner(exit.place)) continue;
            if (entry && VEC3_angle_with_sense(entry->frame.normal, exit.frame.normal) * degrees > fold)
                if (const Stretch s{entry->place, {exit.place.edge - 1, 1}};
                    fits(s) && turns_back(s) && has_open_mouth(s))
                    found.push_back(s);
            entry = &exit;
        }
        return found;
    }

    Place limit(Place narrow, Place open) const {
        if (narrow.edge != open.edge) return narrow; // in a corner
        while (std::abs(narrow.share - open.share) > 1e-9) {
            const Place between{narrow.edge, (narrow.share + open.share) / 2};
            (is_narrow(m_border.at(between)) ? narrow : open) = between;
        }
        for (const Place end : {Place{open.edge, 0}, Place{open.edge, 1}}) // no slivers of edges are left over
            if (distance(point(narrow), point(end)) <= 2 * m_search.tol && std::abs(end.share - narrow.share) < 0.5)
                return end;
        return narrow;
    }

    std::vector<Stretch> narrow_stretches() const {
        std::vector<Stretch> all;
        for (std::size_t i = 1; i < m_samples.size(); ++i) {
            const Sample &before = m_samples[i - 1], &now = m_samples[i];
            if (now.narrow && !before.narrow) all.push_back({limit(now.place, before.place), {}});
            if (!now.narrow && before.narrow) all.back().to = limit(before.place, now.place);
        }
        return all;
    }

    std::vector<Border::Frame> frames_along(const Stretch& s) const {
        std::vector<Border::Frame> frames{m_border.at(s.from)};
        for (const Sample& sample : m_samples)
            if (s.from < sample.place && sample.place < s.to) frames.push_back(sample.frame);
        frames.push_back(m_border.at(s.to));
        return frames;
    }

    // Away from the material, by more than a right angle.
    bool turns_back(const Stretch& s) const {
        const std::vector<Border::Frame> frames = frames_along(s);
        double turned = 0;
        for (std::size_t i = 1; i < frames.size(); ++i) {
            const Border::Frame &a = frames[i - 1], &b = frames[i];
            turned = std::max(0., turned + turn_between(a, b));
            if (turned > turning_back) return true;
        }
        return false;
    }
    // Within the sheet: a fold that the border runs over is flattened first.
    static double turn_between(const Border::Frame& a, const Border::Frame& b) {
        Vector3 hinge = cross(b.normal, a.normal), tangent = b.tangent;
        if (VEC3_unitize(hinge, 1e-6) > 1e-6)
            tangent = turn(MTX3_rot_about_axis(hinge, VEC3_angle_with_sense(a.normal, b.normal) * degrees), tangent);
        return std::atan2(dot(tangent, a.outward()), dot(tangent, a.tangent));
    }

    bool fits(const Stretch& s) const { return distance(point(s.from), point(s.to)) <= m_search.widest + m_search.tol; }

    // The ball reaches the bottom of such a slot, and is stuck only in its two corners.
    bool is_shallow_slot(const Stretch& a, const Stretch& b) const {
        const Stretch both{a.from, b.to};
        const Point3 mouth = middle(point(both.from), point(both.to));
        const auto is_near = [&](const Border::Frame& f) { return distance(f.point, mouth) <= m_search.widest; };
        return fits(both) && turns_back(both) && std::ranges::all_of(frames_along(both), is_near) &&
               has_open_mouth(both);
    }

    bool has_open_mouth(const Stretch& s) const {
        const Point3 a = point(s.from), b = point(s.to);
        return std::ranges::none_of(std::array{0.02, 0.25, 0.5, 0.75, 0.98}, [&](double share) {
            return m_sheet.nearest(a + (b - a) * share, BV_SESSION_ask_precision()).has_value();
        });
    }

    // Edges at either end that lie along the mouth enclose nothing.
    Stretch without_mouth(Stretch s) const {
        const Point3 a = point(s.from), b = point(s.to);
        const auto along = [&](Place p, Place q) {
            return PNT3_is_colinear(a, b, point(q), m_search.tol) &&
                   PNT3_is_colinear(a, b, point({p.edge, (p.share + q.share) / 2}), m_search.tol);
        };
        while (s.from.edge < s.to.edge && along(s.from, {s.from.edge, 1})) s.from = {s.from.edge + 1, 0};
        while (s.from.edge < s.to.edge && along(s.to, {s.to.edge, 0})) s.to = {s.to.edge - 1, 1};
        return s;
    }

    const Border& m_border;
    const FaceFinder& m_sheet;
    const NotchSearch m_search;
    std::vector<Sample> m_samples;
};
} // namespace

std::vector<Rim> FindNotches(const Border& border, const FaceFinder& sheet, const NotchSearch& search) {
    return NotchFinder(border, sheet, search).notches();
}
} // namespace KYR::Weld
