// Distances between triangles.
#include "host/math/triangle.h"
#include <algorithm>

using namespace KYR::Math;

Point3 closest_point(const Point3& p, const Triangle& t) {
    // Which corner, side, or the inside p lies over, by the signs of a few products.
    const Vector3 ab = t.b - t.a, ac = t.c - t.a;
    // Each pair of products measures p from one corner along ab and ac; their signs tell which
    // corner, side or inside is nearest.
    const double d1 = dot(ab, p - t.a), d2 = dot(ac, p - t.a);
    if (d1 <= 0 && d2 <= 0) return t.a;
    const double d3 = dot(ab, p - t.b), d4 = dot(ac, p - t.b);
    if (d3 >= 0 && d4 <= d3) return t.b;
    const double over_ab = d1 * d4 - d3 * d2;
    // d1 - d3 is the square of the length of ab. With a = (0, 0), b = (4, 0), c = (0, 4) and p =
    // (1, -1), d1 is 4 and d3 is -12: a quarter of the way, (1, 0).
    if (over_ab <= 0 && d1 >= 0 && d3 <= 0) return t.a + ab * (d1 / (d1 - d3));
    const double d5 = dot(ab, p - t.c), d6 = dot(ac, p - t.c);
    if (d6 >= 0 && d5 <= d6) return t.c;
    const double over_ac = d5 * d2 - d1 * d6;
    if (over_ac <= 0 && d2 >= 0 && d6 <= 0) return t.a + ac * (d2 / (d2 - d6));
    const double over_bc = d3 * d6 - d5 * d4;
    if (over_bc <= 0 && d4 >= d3 && d5 >= d6) return t.b + (t.c - t.b) * ((d4 - d3) / (d4 - d3 + d5 - d6));
    // Only the inside is left. Each product is the weight of the corner opposite its side, so
    // over_ac goes with b and over_ab with c.
    const double sum = over_ab + over_ac + over_bc;
    return t.a + ab * (over_ac / sum) + ac * (over_ab / sum);
}

static ClosestPair closest_points(const Point3& p, const Point3& p_end, const Point3& q, const Point3& q_end) {
    const Vector3 u = p_end - p, v = q_end - q, r = p - q;
    const double uu = dot(u, u), vv = dot(v, v), uv = dot(u, v), ur = dot(u, r), vr = dot(v, r), d = uu * vv - uv * uv;
    // d shrinks with the square of the sine between the two. When they are nearly parallel, or one
    // has no length, s starts at 0 and t follows from it.
    double s = d > 1e-14 * uu * vv ? std::clamp((uv * vr - ur * vv) / d, 0., 1.) : 0;
    double t = vv > 0 ? (uv * s + vr) / vv : 0;
    // The best t lies past an end, so it is held there and s is sought anew for that end.
    if (t < 0 || t > 1) {
        t = std::clamp(t, 0., 1.);
        s = uu > 0 ? std::clamp((uv * t - ur) / uu, 0., 1.) : 0;
    }
    const Point3 a = p + u * s, b = q + v * t;
    return {distance(a, b), a, b};
}
static bool passes_through(const Point3& p, const Point3& q, const Triangle& t) {
    const Vector3 n = cross(t.b - t.a, t.c - t.a);
    const double hp = dot(n, p - t.a), hq = dot(n, q - t.a);
    // Equal heights here mean both are 0: the stretch lies in the plane, or the triangle has no
    // area. Such contact is left to the distances between corners and sides.
    if (hp * hq > 0 || hp == hq) return false;
    const Point3 x = p + (q - p) * (hp / (hp - hq));
    return dot(cross(t.b - t.a, x - t.a), n) >= 0 && dot(cross(t.c - t.b, x - t.b), n) >= 0 &&
           dot(cross(t.a - t.c, x - t.c), n) >= 0;
}

// Unless a side pierces the other triangle, the least distance is found at a corner of one or
// between two sides. When one does, both places are the start of that side, not where it pierces.
ClosestPair closest_points(const Triangle& x, const Triangle& y) {
    const Point3 xs[] = {x.a, x.b, x.c, x.a}, ys[] = {y.a, y.b, y.c, y.a};
    ClosestPair best{1e300, {}, {}};
    const auto offer = [&](const Point3& p, const Point3& q) {
        if (const double d = distance(p, q); d < best.distance) best = {d, p, q};
    };
    for (int i = 0; i < 3; ++i) {
        if (passes_through(xs[i], xs[i + 1], y)) return {0, xs[i], xs[i]};
        if (passes_through(ys[i], ys[i + 1], x)) return {0, ys[i], ys[i]};
        offer(xs[i], closest_point(xs[i], y));
        offer(closest_point(ys[i], x), ys[i]);
        for (int k = 0; k < 3; ++k)
            if (const ClosestPair c = closest_points(xs[i], xs[i + 1], ys[k], ys[k + 1]); c.distance < best.distance)
                best = c;
    }
    return best;
}

bool is_beyond(const Triangle& plane, const Triangle& t, double reach) {
    // n is not of unit length, so `reach` is scaled by it instead. False proves nothing about
    // nearness; without an area there is no plane to judge by.
    const Vector3 n = cross(plane.b - plane.a, plane.c - plane.a);
    const double l = length(n), limit = reach * l;
    if (l == 0) return false;
    const double a = dot(n, t.a - plane.a), b = dot(n, t.b - plane.a), c = dot(n, t.c - plane.a);
    return (a > limit && b > limit && c > limit) || (a < -limit && b < -limit && c < -limit);
}
