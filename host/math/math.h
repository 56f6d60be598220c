// Points, vectors and matrices: plain values without units, shared by everything.
#pragma once
#include <array>
#include <cmath>
#include <optional>
#include <span>

namespace KYR::Math {
struct Point2 {
    double x{}, y{};
    bool operator==(const Point2&) const = default;
};
struct Vector3 {
    double x{}, y{}, z{};
    bool operator==(const Vector3&) const = default;
};
struct Point3 {
    double x{}, y{}, z{};
    bool operator==(const Point3&) const = default;
};
struct Matrix3 { // three rows: the axes
    Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    bool operator==(const Matrix3&) const = default;
};
struct Matrix4 { // by rows, acts on column vectors, translation in 3, 7 and 11
    std::array<double, 16> m{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    bool operator==(const Matrix4&) const = default;
};
struct Box3 {
    Point3 lo, hi;
    bool operator==(const Box3&) const = default;
};

constexpr Vector3 operator+(const Vector3& a, const Vector3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Vector3 operator-(const Vector3& a, const Vector3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Vector3 operator-(const Vector3& a) { return {-a.x, -a.y, -a.z}; }
constexpr Vector3 operator*(const Vector3& a, double s) { return {a.x * s, a.y * s, a.z * s}; }
constexpr Vector3 operator*(double s, const Vector3& a) { return a * s; }
constexpr Vector3 operator/(const Vector3& a, double s) { return {a.x / s, a.y / s, a.z / s}; }
constexpr Point3 operator+(const Point3& p, const Vector3& v) { return {p.x + v.x, p.y + v.y, p.z + v.z}; }
constexpr Point3 operator-(const Point3& p, const Vector3& v) { return {p.x - v.x, p.y - v.y, p.z - v.z}; }
constexpr Vector3 operator-(const Point3& a, const Point3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Point3 operator*(const Point3& p, double s) { return {p.x * s, p.y * s, p.z * s}; } // a change of units
constexpr double dot(const Vector3& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vector3 cross(const Vector3& a, const Vector3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline double length(const Vector3& a) { return std::sqrt(dot(a, a)); }
inline double distance(const Point3& a, const Point3& b) { return length(a - b); }
constexpr Point3 middle(const Point3& a, const Point3& b) { return a + (b - a) * 0.5; }

// A point divides by the fourth row; a direction only turns and scales.
Point3 apply(const Matrix4&, const Point3&);
Vector3 apply(const Matrix4&, const Vector3&);
Matrix4 inverse(const Matrix4&); // of a matrix without perspective; a flat one answers the identity
Vector3 turn(const Matrix3& rotation, const Vector3&); // rotation as MTX3_rot_about_axis gives it
constexpr Matrix3 transposed(const Matrix3& m) {
    return {{m.x.x, m.y.x, m.z.x}, {m.x.y, m.y.y, m.z.y}, {m.x.z, m.y.z, m.z.z}};
}
} // namespace KYR::Math

using KYR::Math::Box3;
using KYR::Math::Matrix3;
using KYR::Math::Matrix4;
using KYR::Math::Point2;
using KYR::Math::Point3;
using KYR::Math::Vector3;

inline constexpr double degrees = 0.017453292519943295; // 90 * degrees is a right angle

// ---- vectors; directions that are answered have unit length -----------------------------------------------------

double VEC3_unitize(Vector3&, double tol = 1e-10); // the old length; a vector no longer than `tol` stays as it is
// The tolerance is the sine of an angle; a zero vector is parallel to everything.
bool VEC3_is_parallel(const Vector3&, const Vector3&, double sine);
bool VEC3_is_perpendicular(const Vector3&, const Vector3&, double sine);
double VEC3_angle_between(const Vector3& a, const Vector3& b, const Vector3& about); // radians, -pi to pi
double DFM_abs_angle_between_vecs(const Vector3&, const Vector3&);                   // DEGREES, 0 to 90: of lines
Vector3 VEC3_ask_perpendicular(const Vector3&);

// ---- matrices ---------------------------------------------------------------------------------------------------

Matrix3 MTX3_init_z(const Vector3& z); // the axes nearest to those of the part; the identity for z = (0, 0, 1)
Matrix3 MTX3_init_y_z(const Vector3& y, const Vector3& z);
void MTX3_ortho_normalize(Matrix3&); // keeps the direction of z, then that of y
Matrix3 MTX3_rot_about_axis(const Vector3& axis, double radians);
// r times m transposed: its transpose has the axes of m, each turned by r.
Matrix3 MTX3_multiply_t(const Matrix3& m, const Matrix3& r);
bool MTX3_is_equal(const Matrix3&, const Matrix3&, double tol);
inline bool MTX3_is_identity(const Matrix3& m, double tol) { return MTX3_is_equal(m, {}, tol); }
bool MTX4_is_identity(const Matrix4&, double tol);
// Moves geometry that lies in the first frame to the same place in the second.
Matrix4 MTX4_csys_to_csys(const Point3& o1, const Vector3& x1, const Vector3& y1, const Point3& o2, const Vector3& x2,
                          const Vector3& y2);
Matrix4 MTX4_mirror(const Point3& on_plane, const Vector3& normal);
Matrix4 concat_matrices(const Matrix4& a, const Matrix4& b); // a * b: b acts first
Matrix4 get_translation_matrix(double dx, double dy, double dz);

// ---- boxes ------------------------------------------------------------------------------------------------------

bool FACETOPS_ask_are_boxes_disjoint_3d(const Box3&, const Box3&);
bool FACETOPS_ask_is_pt_in_box_3d(const Point3&, const Box3&);
Box3 FACETOPS_increase_box_3d(const Box3&, double by); // on every side
double diagonal(const Box3&);

// ---- lines, planes and circles through points -------------------------------------------------------------------

// Where the endless line through a and b meets the plane; nothing when they are parallel.
std::optional<Point3> h633(const Point3& a, const Point3& b, const Point3& on_plane, const Vector3& normal);
bool PNT3_is_colinear(const Point3&, const Point3&, const Point3&,
                      double distance); // the third off the line of the others

struct LineFit {
    Point3 origin;
    Vector3 direction;
    double deviation; // of the farthest point
};
struct PlaneFit {
    Point3 origin;
    Vector3 normal;
    double deviation;
};
struct CircleFit {
    Point3 centre;
    Vector3 normal;
    double radius, deviation;
};
Point3 LSFIT_ask_pts_centroid_3d(std::span<const Point3>);
// Nothing when the points do not settle it: all in one place, or in one line.
std::optional<LineFit> LSFIT_line_to_points_3d(std::span<const Point3>);
std::optional<PlaneFit> LSFIT_plane_to_points(std::span<const Point3>);
std::optional<CircleFit> LSFIT_circle_to_points_3d(std::span<const Point3>);
