// Points, vectors and matrices: plain values without units, shared by everything.
#pragma once
#include <array>
#include <cmath>
#include <optional>
#include <span>

namespace KYR::Math {
// Equality is exact, number by number and without a tolerance, here and in the types below.
// Computed values that should agree need a distance test instead.
struct Point2 {
    double x{}, y{};
    bool operator==(const Point2&) const = default;
};
// Kept apart from Point3 so that the compiler refuses to add two points; the difference of two
// points is a vector.
struct Vector3 {
    double x{}, y{}, z{};
    bool operator==(const Vector3&) const = default;
};
struct Point3 {
    double x{}, y{}, z{};
    bool operator==(const Point3&) const = default;
};
// The default is the identity. Nothing here keeps the axes of unit length or square to each other;
// whoever fills them sees to that.
struct Matrix3 { // three rows: the axes
    Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    bool operator==(const Matrix3&) const = default;
};
// The new x is m[0] * x + m[1] * y + m[2] * z + m[3], so m[3] = 5 in the identity moves a point by
// 5 along x.
struct Matrix4 { // by rows, acts on column vectors, translation in 3, 7 and 11
    std::array<double, 16> m{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    bool operator==(const Matrix4&) const = default;
};
// A default box is the single point at the origin, not an empty box. Growing one from it would
// take the origin in.
struct Box3 {
    Point3 lo, hi;
    bool operator==(const Box3&) const = default;
};

constexpr Vector3 operator+(const Vector3& a, const Vector3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Vector3 operator-(const Vector3& a, const Vector3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Vector3 operator-(const Vector3& a) { return {-a.x, -a.y, -a.z}; }
constexpr Vector3 operator*(const Vector3& a, double s) { return {a.x * s, a.y * s, a.z * s}; }
constexpr Vector3 operator*(double s, const Vector3& a) { return a * s; }
// The divisor is not tested; zero gives infinities or NaN.
constexpr Vector3 operator/(const Vector3& a, double s) { return {a.x / s, a.y / s, a.z / s}; }
constexpr Point3 operator+(const Point3& p, const Vector3& v) { return {p.x + v.x, p.y + v.y, p.z + v.z}; }
constexpr Point3 operator-(const Point3& p, const Vector3& v) { return {p.x - v.x, p.y - v.y, p.z - v.z}; }
constexpr Vector3 operator-(const Point3& a, const Point3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Point3 operator*(const Point3& p, double s) { return {p.x * s, p.y * s, p.z * s}; } // a change of units
constexpr double dot(const Vector3& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
// Right-handed: x cross y gives z. Parallel vectors give zero, so the result needs a test before
// it is brought to unit length.
constexpr Vector3 cross(const Vector3& a, const Vector3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline double length(const Vector3& a) { return std::sqrt(dot(a, a)); }
inline double distance(const Point3& a, const Point3& b) { return length(a - b); }
// Goes by way of the difference because points cannot be added: 2 and 6 give 2 + 4 * 0.5 = 4.
constexpr Point3 middle(const Point3& a, const Point3& b) { return a + (b - a) * 0.5; }
} // namespace KYR::Math

using KYR::Math::Box3;
using KYR::Math::Matrix3;
using KYR::Math::Matrix4;
using KYR::Math::Point2;
using KYR::Math::Point3;
using KYR::Math::Vector3;
