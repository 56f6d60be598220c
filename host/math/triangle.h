// The nearest places of stretches and triangles.
#pragma once
#include "host/math/math.h"

// On the straight line from a to b.
constexpr Point3 nearest_between(const Point3& a, const Point3& b, const Point3& p) {
    const Vector3 way = b - a;
    const double on = dot(p - a, way), whole = dot(way, way);
    return on <= 0 ? a : on >= whole ? b : a + way * (on / whole);
}

struct Triangle {
    Point3 a, b, c;
    int face; // of the body that it comes from
};
struct ClosestPair {
    double distance;
    Point3 on_first, on_second;
};
Point3 closest_point(const Point3&, const Triangle&);
ClosestPair closest_points(const Triangle&, const Triangle&); // distance 0 when they cross
// All of one lies beyond the plane of the other by more than `reach`: cheaper to ask first.
bool is_beyond(const Triangle& plane, const Triangle&, double reach);
