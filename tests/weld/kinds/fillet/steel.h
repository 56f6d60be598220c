// Profiles, brackets and tubes as steel builders weld them, and what a weld round them has to hold. In millimetres.
#pragma once
#include "host/geometry/faces.h"
#include "host/geometry/loft.h"
#include "host/geometry/make_curve.h"
#include "joint.h"
#include <algorithm>
#include <random>

namespace joint {
using std::numbers::pi;

struct Corner { // of an outline, which runs anticlockwise
    double u, v, radius = 0;
};
using Outline = std::vector<Corner>;

inline BV_ENTITY_t flat(const Outline& outline, const Point3& origin, const Vector3& u, const Vector3& v) {
    const int n = static_cast<int>(outline.size());
    const auto point = [&](int i) { return origin + (u * outline[(i + n) % n].u + v * outline[(i + n) % n].v) * mm; };
    std::vector<std::array<Point3, 2>> ends; // of the roundings
    BV_list curves;
    for (int i = 0; i < n; ++i) {
        Vector3 back = point(i - 1) - point(i), on = point(i + 1) - point(i);
        VEC3_unitize(back), VEC3_unitize(on);
        const double half = std::acos(dot(back, on)) / 2, r = outline[i].radius * mm;
        ends.push_back({point(i) + back * (r / std::tan(half)), point(i) + on * (r / std::tan(half))});
        if (r == 0) continue;
        const Point3 centre = point(i) + (back + on) * (r / std::sin(2 * half));
        const BV_ENTITY_t circle = BV_CIRCLE_create(centre, cross(on, back), ends[i][0] - centre, r);
        curves.push_back(BV_CURVE_trim(circle, {0, pi - 2 * half}));
    }
    for (int i = 0; i < n; ++i) {
        const std::array line{ends[i][1], ends[(i + 1) % n][0]};
        if (distance(line[0], line[1]) > 1e-7) curves.push_back(CurveThrough(line));
    }
    return FlatSheet(curves);
}
// Stands on the plate, about its middle.
inline BV_ENTITY_t profile(const Outline& outline, const Vector3& up = {0, 0, 100}) {
    return swept(flat(outline, at(150, 0, 0), X, Y), up);
}
// Stands on the plate where the web does; the outline is that of its side, in x and z.
inline BV_ENTITY_t bracket(const Outline& outline) { return swept(flat(outline, at(0, 4, 0), X, Z), {0, -8, 0}); }

inline BV_list faces_where(BV_ENTITY_t body, const std::function<bool(const Point3&, const Vector3& normal)>& wanted) {
    BV_list faces = BV_BODY_ask_faces(body);
    std::erase_if(faces, [&](BV_ENTITY_t f) {
        const PointNormal on = *GEN_BVTPAD_GetPointAndNormalOnFace(f);
        return !wanted(on.point * (1 / mm), on.normal);
    });
    return faces;
}
inline BV_list walls(BV_ENTITY_t body) {
    return faces_where(body, [](const Point3&, const Vector3& n) { return std::abs(n.z) < 0.999; });
}
inline BV_list round_faces(BV_ENTITY_t body, double radius) {
    BV_list faces = BV_BODY_ask_faces(body);
    std::erase_if(faces, [&](BV_ENTITY_t f) {
        const BV_ENTITY_t s = BV_FACE_ask_surf(f);
        return BV_ENTITY_ask_class(s) != BV_CLASS::cylinder || std::abs(BV_CYL_ask(s).radius - radius * mm) > 1e-9;
    });
    return faces;
}

inline Outline box(double a, double b, double radius = 0) {
    return {{-a / 2, -b / 2, radius}, {a / 2, -b / 2, radius}, {a / 2, b / 2, radius}, {-a / 2, b / 2, radius}};
}
inline Outline angle_bar(double root = 0, double toe = 0) { // 80 × 60 × 8
    return {{0, 0}, {80, 0}, {80, 8, toe}, {8, 8, root}, {8, 60, toe}, {0, 60}};
}
inline Outline channel(double root = 0, double toe = 0) { // 100 × 50
    return {{-50, 0}, {50, 0}, {50, 50}, {42, 50, toe}, {42, 6, root}, {-42, 6, root}, {-42, 50, toe}, {-50, 50}};
}
inline Outline i_beam(double root = 0) { // 120 × 100
    return {{-60, -50}, {-50, -50}, {-50, -4, root}, {50, -4, root}, {50, -50}, {60, -50},
            {60, 50},   {50, 50},   {50, 4, root},   {-50, 4, root}, {-50, 50}, {-60, 50}};
}
// A branch on a tube of 120 that lies along x, cut to fit.
inline Plates saddle_joint(double radius, double lean_degrees = 0, double aside = 0, double gap = 0) {
    const Vector3 axis{std::sin(lean_degrees * degrees), 0, std::cos(lean_degrees * degrees)};
    const auto chord = [](double z) { return rod(60, 600, at(-300, 0, z), X); };
    return {round_faces(chord(-gap), 60),
            round_faces(without(rod(radius, 250, at(0, aside, 0), axis), chord(0)), radius)};
}

// The section of a weld between plates at a right angle: its area, and how far its centre lies from the upright one.
struct Bead {
    double area, centre;
    explicit Bead(double leg, double rise = 0) : area(leg * leg / 2), centre(leg / 3) { // below 0: concave
        if (rise == 0) return;
        const double half = leg / std::sqrt(2), h = std::abs(rise), r = (half * half + h * h) / (2 * h);
        const double opening = 2 * std::atan2(half, r - h), cap = r * r * (opening - std::sin(opening)) / 2;
        const double beyond_chord = 2 * half * half * half / (3 * cap) - (r - h), sign = rise / h;
        centre = (area * centre + sign * cap * (leg / 2 + sign * beyond_chord / std::sqrt(2))) / (area + sign * cap);
        area += sign * cap;
    }
    // Roundings and outer corners are swept about an axis, inner corners are mitred.
    double round(const Outline& outline) const {
        const std::size_t n = outline.size();
        double volume = 0;
        for (std::size_t i = 0; i < n; ++i) {
            const Corner &a = outline[(i + n - 1) % n], &b = outline[i], &c = outline[(i + 1) % n];
            const Vector3 in{b.u - a.u, b.v - a.v, 0}, out{c.u - b.u, c.v - b.v, 0};
            const double turn = VEC3_angle_between(in, out, Z), mitre = 2 * std::tan(std::abs(turn) / 2);
            volume += area * (length(in) + b.radius * (std::abs(turn) - mitre));
            volume += area * centre * (turn > 0 || b.radius > 0 ? turn : -mitre);
        }
        return volume;
    }
};

// Turns the bodies of the plates at random and moves them up to 50 m away.
inline Matrix4 scatter(const Plates& p, unsigned seed) {
    std::mt19937 random(seed);
    const auto any = [&] {
        const auto next = [&] { return static_cast<double>(random()) / std::mt19937::max() * 2 - 1; };
        return Vector3{next(), next(), next()};
    };
    const Vector3 y = any(), z = any();
    Matrix3 axes{cross(y, z), y, z};
    MTX3_ortho_normalize(axes);
    const Matrix4 place = MTX4_csys_to_csys({}, X, Y, Point3{} + any() * 50, axes.x, axes.y);
    std::set<BV_ENTITY_t> bodies;
    for (const BV_list* faces : {&p.first, &p.second})
        for (const BV_ENTITY_t f : *faces) bodies.insert(BV_FACE_ask_body(f));
    for (const BV_ENTITY_t b : bodies) BV_BODY_transform(b, BV_TRANSF_create(place));
    return place;
}
} // namespace joint
