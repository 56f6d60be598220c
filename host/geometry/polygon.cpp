// Inside or outside, clipping, and areas of polygons.
#include "host/geometry/polygon.h"
#include <algorithm>
#include <numbers>

// Answers questions about polygons by going round their sides, where the side after the last
// corner leads back to the first. Clipping and area both rest on one signed product, which is
// twice the area of a triangle and above 0 when the point lies to the left of a to b.
static double left_of(const Point2& a, const Point2& b, const Point2& p) {
    return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x);
}
static Point2 between(const Point2& a, const Point2& b, double t) {
    return {a.x + (b.x - a.x) * t, a.y + (b.y - a.y) * t};
}
static double distance_to_side(const Point2& a, const Point2& b, const Point2& p) {
    const double dx = b.x - a.x, dy = b.y - a.y, squared = dx * dx + dy * dy;
    // Two equal corners make a side without length; t is then 0 and the distance is that to the
    // corner.
    const double t = squared > 0 ? ((p.x - a.x) * dx + (p.y - a.y) * dy) / squared : 0;
    const Point2 foot = between(a, b, std::clamp(t, 0., 1.));
    return std::hypot(p.x - foot.x, p.y - foot.y);
}

int FACETOPS_pt_is_in_polygon_on_parity_2d(const Point2& p, std::span<const Point2> polygon) {
    bool inside = false;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const Point2 &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
        if (distance_to_side(a, b, p) <= 1e-9) return 0;
        // A corner at the height of p counts as below it, so a ray through a corner is not counted
        // twice, and a level side drops out before the division by its height.
        if ((a.y > p.y) != (b.y > p.y) && between(a, b, (p.y - a.y) / (b.y - a.y)).x > p.x) inside = !inside;
    }
    return inside ? -1 : 1;
}
std::vector<Point2> FACETOPS_clip_polygon_2d(std::span<const Point2> polygon, const Point2& a, const Point2& b) {
    std::vector<Point2> kept;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const Point2 &p = polygon[i], &q = polygon[(i + 1) % polygon.size()];
        const double here = left_of(a, b, p), there = left_of(a, b, q);
        if (here >= 0) kept.push_back(p);
        // The signed value changes evenly along the side: with 2 at p and -1 at q the line is
        // crossed at 2 / 3 of the way.
        if ((here >= 0) != (there >= 0)) kept.push_back(between(p, q, here / (here - there)));
    }
    return kept;
}
double FACETOPS_ask_polygon_area_2d(std::span<const Point2> polygon) {
    double twice = 0;
    // The triangles of the fan carry signs, so what they cover outside a hollow polygon cancels
    // out.
    for (std::size_t i = 2; i < polygon.size(); ++i) twice += left_of(polygon[0], polygon[i - 1], polygon[i]);
    return std::abs(twice) / 2;
}
int turns_round(std::span<const Point3> polygon, const Point3& on_line, const Vector3& direction) {
    const auto aside = [&](const Point3& p) { return cross(direction, p - on_line); };
    double angle = 0;
    // The cross product drops the part along the line, so only the turn around it adds up.
    for (std::size_t i = 0; i < polygon.size(); ++i)
        angle += VEC3_angle_between(aside(polygon[i]), aside(polygon[(i + 1) % polygon.size()]), direction);
    return static_cast<int>(std::lround(std::abs(angle) / (2 * std::numbers::pi)));
}
