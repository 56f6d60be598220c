// Lines across plates.
#include "weld/kinds/fillet/plate_section.h"
#include "host/geometry/make_curve.h"
#include "host/math/angle.h"
#include "weld/kinds/fillet/construction.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
// The line runs along the cross product of the plane's normal and the plate's, so it lies in both
// the plane and the plate. Its sign is arbitrary until `side` settles it, so `across` may point
// either way.
PlateSection::PlateSection(const FaceFinder& plate, const Point3& root, const Vector3& across, const Vector3& side)
    : m_plate(plate), m_root(root), m_across(across), m_away(cross(across, plate.nearest(root)->normal)) {
    VEC3_unitize(m_across, 1e-30);
    VEC3_unitize(m_away, 1e-30);
    if (dot(m_away, side) < 0) m_away = -m_away;
}

// Each round replaces the plate by its tangent plane at the nearest place and slides p onto that,
// without leaving the section plane. Beyond a border the nearest place stays on the border, so p
// comes to rest on the plate's continuation, and `distance` tells how far out.
PlateSection::Foot PlateSection::onto_plate(Point3 p) const {
    double away = 0;
    for (int i = 0; i < 20; ++i) {
        const FaceHit foot = *m_plate.nearest(p);
        away = foot.distance;
        const Vector3 up = foot.normal - m_across * dot(foot.normal, m_across); // within the plane
        const double slope = dot(up, up);
        // The plate runs parallel to the section plane here, so no move within the plane would
        // bring p closer.
        if (slope < 1e-12) return {foot.point, 0};
        // Dividing by the squared length makes up for the tilt: with a normal 30 degrees out of
        // the plane, slope is 0.75, and a height of 3 mm takes a step of 3.46 mm.
        const Vector3 step = up * (dot(foot.point - p, foot.normal) / slope);
        p = p + step;
        if (length(step) < 1e-11) break;
    }
    return {p, away};
}

// A flat plate is answered at once; a bent one is walked in 32 chords of equal length, each
// heading on from the last. For 5 mm, the end may lie up to 0.05 mm beyond the border.
std::optional<Point3> PlateSection::at_length(double wanted) const {
    constexpr int steps = 32;
    const double most = 1e-2 * wanted; // beyond its end
    Point3 p = m_root + m_away * wanted;
    if (m_plate.nearest(p)->distance > 1e-9) { // no straight way
        p = m_root;
        Vector3 ahead = m_away;
        for (int i = 0; i < steps; ++i) {
            const auto [next, away] = onto_plate(p + ahead * (wanted / steps));
            const Vector3 before = std::exchange(ahead, next - p);
            // Also gives up where the way turns back on itself.
            if (away > most || VEC3_unitize(ahead, 1e-12) <= 1e-12 || dot(ahead, before) < 0) return {};
            p = p + ahead * (wanted / steps);
        }
    }
    return m_plate.nearest(p)->distance < most ? std::optional(onto_plate(p).point) : std::nullopt;
}

Point3 PlateSection::towards(double wanted) const { return at_length(wanted).value_or(m_root + m_away * wanted); }

// p stays exactly `wanted` from the root throughout; only the direction is corrected, until the
// plate passes through p.
std::optional<Point3> PlateSection::at_distance(double wanted) const {
    Vector3 way = m_away;
    Point3 p;
    for (int i = 0; i < 20; ++i) {
        const Point3 before = std::exchange(p, m_root + way * wanted);
        if (i > 0 && distance(before, p) < 1e-13) break;
        way = onto_plate(p).point - m_root;
        if (VEC3_unitize(way, 1e-12) <= 1e-12) return {};
    }
    return m_plate.nearest(p)->distance < near_plate ? std::optional(p) : std::nullopt;
}

// Cuts the line with the tangent plane at the nearest place, again and again. Where the line meets
// the plate more than once, `near` decides which place is found.
std::optional<Point3> PlateSection::meet_line(const Point3& on_line, const Vector3& direction,
                                              const Point3& near) const {
    Point3 p = near;
    for (int i = 0; i < 20; ++i) {
        const FaceHit foot = *m_plate.nearest(p);
        if (std::abs(dot(direction, foot.normal)) < 1e-6 * length(direction)) { // it may touch the end of a rounding
            // This length grows with that of `direction`, which needn't be a unit vector, hence
            // the factor in the comparison.
            const Vector3 away = cross(foot.point - on_line, direction);
            return length(away) < near_plate * length(direction) ? std::optional(foot.point) : std::nullopt;
        }
        const auto next = h633(on_line, on_line + direction, foot.point, foot.normal);
        if (!next) return {};
        const bool settled = distance(*next, p) < 1e-11;
        p = *next;
        if (settled) break;
    }
    return m_plate.nearest(p)->distance < near_plate ? std::optional(p) : std::nullopt;
}

std::optional<Point3> PlateSection::fold_between(PointNormal a, PointNormal b) const {
    for (int i = 0; i < 16; ++i) { // a bend turns less and less between nearer places, a fold does not
        if (VEC3_angle_with_sense(a.normal, b.normal) <= corner_angle) return {};
        // Replaces the end whose normal it resembles more, so the turn stays between the two.
        // Sixteen halvings bring 8 mm down to about 0.1 microns.
        const PointNormal here = with_normal(onto_plate(middle(a.point, b.point)).point);
        (dot(here.normal, a.normal) > dot(here.normal, b.normal) ? a : b) = here;
    }
    // Both places still lie beside the fold, so it is taken where their tangents cross.
    const auto fold = h633(a.point, a.point + cross(m_across, a.normal), b.point, b.normal);
    return fold && m_plate.nearest(*fold)->distance < near_plate ? fold : std::nullopt;
}

// A plate may end aslant in the plane. Which of its faces is nearest there, a hair decides, but the line turns at none.
PointNormal PlateSection::with_normal(const Point3& p) const {
    const Vector3 normal = m_plate.nearest(p)->normal;
    // Without this, fold_between would take a mere change of face at such an end for a fold.
    Vector3 within = normal - m_across * dot(normal, m_across);
    VEC3_unitize(within);
    return {p, within};
}

OwnedList PlateSection::curves_to(const Point3& toe) const {
    constexpr int n = 8;
    OwnedList curves;
    std::vector<Point3> points{m_root};
    PointNormal last = with_normal(m_root);
    for (int i = 1; i <= n; ++i) {
        // The toe is taken as given, so that the last curve ends exactly there.
        const PointNormal next =
            with_normal(i < n ? onto_plate(m_root + (toe - m_root) * (static_cast<double>(i) / n)).point : toe);
        const auto fold = fold_between(last, next);
        // A fold this close to a sample would put two nearly equal points into one curve.
        if (fold && std::min(distance(*fold, last.point), distance(*fold, next.point)) > near_plate) {
            points.push_back(*fold);
            curves.add(CurveThrough(points));
            points = {*fold};
        }
        points.push_back(next.point);
        last = next;
    }
    curves.add(CurveThrough(points));
    return curves;
}

// Each plate gets the other's normal as its side, so both lines leave the root along the corner
// that the normals face.
std::array<PlateSection, 2> cut_plates(const std::array<BV_list, 2>& faces, const Point3& root, const Vector3& across) {
    const FaceFinder first(faces[0]), second(faces[1]);
    return {PlateSection(first, root, across, second.nearest(root)->normal),
            PlateSection(second, root, across, first.nearest(root)->normal)};
}
} // namespace KYR::Weld::Fillet
