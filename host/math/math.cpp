// Vectors, matrices, and least-squares fits.
#include "host/math/math.h"
#include "host/math/angle.h"
#include <algorithm>
#include <tuple>
#include <utility>

namespace KYR::Math {
static std::array<double, 4> multiply(const Matrix4& t, double x, double y, double z, double w) {
    std::array<double, 4> r;
    for (int i = 0; i < 4; ++i) r[i] = t.m[4 * i] * x + t.m[4 * i + 1] * y + t.m[4 * i + 2] * z + t.m[4 * i + 3] * w;
    return r;
}
Point3 apply(const Matrix4& t, const Point3& p) {
    auto [x, y, z, w] = multiply(t, p.x, p.y, p.z, 1);
    if (std::abs(w) < 1e-19) w = w < 0 ? -1e-19 : 1e-19;
    return {x / w, y / w, z / w};
}
Vector3 apply(const Matrix4& t, const Vector3& v) {
    const auto r = multiply(t, v.x, v.y, v.z, 0);
    return {r[0], r[1], r[2]};
}
Matrix4 inverse(const Matrix4& t) {
    // The columns are the images of the axes; the rows of the inverse are perpendicular to two of them each.
    const Vector3 x = apply(t, Vector3{1, 0, 0}), y = apply(t, Vector3{0, 1, 0}), z = apply(t, Vector3{0, 0, 1});
    const double volume = dot(cross(x, y), z);
    if (volume == 0) return {};
    const Vector3 o{t.m[3], t.m[7], t.m[11]};
    Matrix4 r;
    int i = 0;
    for (const Vector3& row : {cross(y, z) / volume, cross(z, x) / volume, cross(x, y) / volume}) {
        r.m[i] = row.x;
        r.m[i + 1] = row.y;
        r.m[i + 2] = row.z;
        r.m[i + 3] = -dot(row, o);
        i += 4;
    }
    return r;
}
Vector3 turn(const Matrix3& r, const Vector3& v) { return {dot(r.x, v), dot(r.y, v), dot(r.z, v)}; }
} // namespace KYR::Math

using namespace KYR::Math;

double VEC3_unitize(Vector3& v, double tol) {
    const double l = length(v);
    if (l > tol) v = v / l;
    return l;
}
bool VEC3_is_parallel(const Vector3& a, const Vector3& b, double sine) {
    return length(cross(a, b)) <= sine * length(a) * length(b);
}
bool VEC3_is_perpendicular(const Vector3& a, const Vector3& b, double sine) {
    return std::abs(dot(a, b)) <= sine * length(a) * length(b);
}
double VEC3_angle_between(const Vector3& a, const Vector3& b, const Vector3& about) {
    const Vector3 n = cross(a, b);
    const double angle = std::atan2(length(n), dot(a, b));
    return dot(n, about) < 0 ? -angle : angle;
}
double VEC3_angle_with_sense(const Vector3& a, const Vector3& b) {
    return std::atan2(length(cross(a, b)), dot(a, b)) / degrees;
}
double DFM_abs_angle_between_vecs(const Vector3& a, const Vector3& b) {
    return std::atan2(length(cross(a, b)), std::abs(dot(a, b))) / degrees;
}
Vector3 VEC3_ask_perpendicular(const Vector3& v) { return MTX3_init_z(v).x; }

Matrix3 MTX3_init_z(const Vector3& direction) {
    Vector3 z = direction;
    if (VEC3_unitize(z) <= 1e-10) return {};
    // x leaves out the smallest component of z, and the larger of the two others stands where it keeps its sign. What
    // rounding alone makes smaller or larger, as on a face that was turned back and forth, counts as equal.
    const double a = std::abs(z.x), b = std::abs(z.y), c = std::abs(z.z);
    const auto larger = [](double p, double q) { return p > q + 1e-9; };
    Vector3 x;
    if (!larger(b, a) && !larger(b, c))
        x = larger(a, c) ? Vector3{-z.z, 0, z.x} : Vector3{z.z, 0, -z.x};
    else if (!larger(a, b) && !larger(a, c))
        x = larger(b, c) ? Vector3{0, -z.z, z.y} : Vector3{0, z.z, -z.y};
    else
        x = larger(a, b) ? Vector3{-z.y, z.x, 0} : Vector3{z.y, -z.x, 0};
    VEC3_unitize(x);
    const Vector3 y = cross(z, x), zero; // adding zero turns "-0" into "0", which reaches texts
    return {x + zero, y + zero, z + zero};
}
Matrix3 MTX3_init_y_z(const Vector3& y, const Vector3& z) {
    Matrix3 m{cross(y, z), y, z};
    MTX3_ortho_normalize(m);
    return m;
}
void MTX3_ortho_normalize(Matrix3& m) {
    if (VEC3_unitize(m.z) <= 1e-10) return;
    m.x = cross(m.y, m.z);
    if (VEC3_unitize(m.x) <= 1e-10)
        m = MTX3_init_z(m.z);
    else
        m.y = cross(m.z, m.x);
}
Matrix3 MTX3_rot_about_axis(const Vector3& axis, double radians) {
    Vector3 n = axis;
    VEC3_unitize(n);
    const double c = std::cos(radians), s = std::sin(radians), d = 1 - c;
    return {{c + d * n.x * n.x, d * n.x * n.y - s * n.z, d * n.x * n.z + s * n.y},
            {d * n.x * n.y + s * n.z, c + d * n.y * n.y, d * n.y * n.z - s * n.x},
            {d * n.x * n.z - s * n.y, d * n.y * n.z + s * n.x, c + d * n.z * n.z}};
}
Matrix3 MTX3_multiply_t(const Matrix3& m, const Matrix3& r) {
    return transposed({turn(r, m.x), turn(r, m.y), turn(r, m.z)});
}
bool MTX3_is_equal(const Matrix3& a, const Matrix3& b, double tol) {
    for (const Vector3& d : {a.x - b.x, a.y - b.y, a.z - b.z})
        if (std::abs(d.x) > tol || std::abs(d.y) > tol || std::abs(d.z) > tol) return false;
    return true;
}
bool MTX4_is_identity(const Matrix4& t, double tol) {
    const Matrix4 identity;
    return std::equal(t.m.begin(), t.m.end(), identity.m.begin(),
                      [tol](double a, double b) { return std::abs(a - b) <= tol; });
}

// Takes (1, 0, 0), (0, 1, 0), (0, 0, 1) and the origin to the given frame.
static Matrix4 to_frame(const Point3& o, const Vector3& x, const Vector3& y) {
    const Vector3 z = cross(x, y);
    return {{x.x, y.x, z.x, o.x, x.y, y.y, z.y, o.y, x.z, y.z, z.z, o.z, 0, 0, 0, 1}};
}
Matrix4 MTX4_csys_to_csys(const Point3& o1, const Vector3& x1, const Vector3& y1, const Point3& o2, const Vector3& x2,
                          const Vector3& y2) {
    return concat_matrices(to_frame(o2, x2, y2), inverse(to_frame(o1, x1, y1)));
}
Matrix4 MTX4_mirror(const Point3& on_plane, const Vector3& normal) {
    Vector3 n = normal;
    if (VEC3_unitize(n) <= 1e-10) return {};
    const double d = 2 * dot(n, on_plane - Point3{});
    return {{1 - 2 * n.x * n.x, -2 * n.x * n.y, -2 * n.x * n.z, d * n.x, //
             -2 * n.x * n.y, 1 - 2 * n.y * n.y, -2 * n.y * n.z, d * n.y, //
             -2 * n.x * n.z, -2 * n.y * n.z, 1 - 2 * n.z * n.z, d * n.z, 0, 0, 0, 1}};
}
Matrix4 concat_matrices(const Matrix4& a, const Matrix4& b) {
    Matrix4 r;
    for (int i = 0; i < 4; ++i)
        for (int j = 0; j < 4; ++j) {
            r.m[4 * i + j] = 0;
            for (int k = 0; k < 4; ++k) r.m[4 * i + j] += a.m[4 * i + k] * b.m[4 * k + j];
        }
    return r;
}
Matrix4 get_translation_matrix(double dx, double dy, double dz) {
    return {{1, 0, 0, dx, 0, 1, 0, dy, 0, 0, 1, dz, 0, 0, 0, 1}};
}

bool FACETOPS_ask_are_boxes_disjoint_3d(const Box3& a, const Box3& b) {
    return a.lo.x > b.hi.x || b.lo.x > a.hi.x || a.lo.y > b.hi.y || b.lo.y > a.hi.y || a.lo.z > b.hi.z ||
           b.lo.z > a.hi.z;
}
bool FACETOPS_ask_is_pt_in_box_3d(const Point3& p, const Box3& b) {
    return !FACETOPS_ask_are_boxes_disjoint_3d({p, p}, b);
}
Box3 FACETOPS_increase_box_3d(const Box3& b, double by) {
    const Vector3 v{by, by, by};
    return {b.lo - v, b.hi + v};
}
double diagonal(const Box3& b) { return distance(b.lo, b.hi); }

std::optional<Point3> h633(const Point3& a, const Point3& b, const Point3& on_plane, const Vector3& normal) {
    const Vector3 along = b - a;
    if (VEC3_is_perpendicular(along, normal, 1e-12)) return {};
    return a + along * (dot(on_plane - a, normal) / dot(along, normal));
}
bool PNT3_is_colinear(const Point3& a, const Point3& b, const Point3& c, double tol) {
    const double l = distance(a, b);
    return (l > 0 ? length(cross(b - a, c - a)) / l : distance(a, c)) <= tol;
}

Point3 LSFIT_ask_pts_centroid_3d(std::span<const Point3> points) {
    Vector3 sum;
    for (const Point3& p : points) sum = sum + (p - Point3{});
    return points.empty() ? Point3{} : Point3{} + sum / static_cast<double>(points.size());
}

namespace {
struct Spread { // how the points scatter about their centroid, the widest direction first
    Point3 centre;
    std::array<double, 3> extent; // root of the mean square
    std::array<Vector3, 3> axis;
};
// Eigenvectors of the covariance by Jacobi's turns.
Spread spread_of(std::span<const Point3> points) {
    Spread r{LSFIT_ask_pts_centroid_3d(points), {}, {}};
    double a[3][3] = {}, v[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    for (const Point3& p : points) {
        const Vector3 d = p - r.centre;
        const double c[3] = {d.x, d.y, d.z};
        for (int i = 0; i < 3; ++i)
            for (int j = 0; j < 3; ++j) a[i][j] += c[i] * c[j] / static_cast<double>(points.size());
    }
    for (int sweep = 0; sweep < 30; ++sweep)
        for (const auto& [p, q] : {std::pair{0, 1}, std::pair{0, 2}, std::pair{1, 2}}) {
            if (a[p][q] == 0) continue;
            const double theta = 0.5 * std::atan2(2 * a[p][q], a[q][q] - a[p][p]), c = std::cos(theta),
                         s = std::sin(theta);
            for (auto& row : a) std::tie(row[p], row[q]) = std::pair{c * row[p] - s * row[q], s * row[p] + c * row[q]};
            for (int k = 0; k < 3; ++k)
                std::tie(a[p][k], a[q][k]) = std::pair{c * a[p][k] - s * a[q][k], s * a[p][k] + c * a[q][k]};
            for (auto& row : v) std::tie(row[p], row[q]) = std::pair{c * row[p] - s * row[q], s * row[p] + c * row[q]};
        }
    std::array<int, 3> order{0, 1, 2};
    std::sort(order.begin(), order.end(), [&](int i, int j) { return a[i][i] > a[j][j]; });
    for (int i = 0; i < 3; ++i) {
        const int k = order[i];
        r.extent[i] = std::sqrt(std::max(0., a[k][k]));
        r.axis[i] = {v[0][k], v[1][k], v[2][k]};
    }
    return r;
}
template <class F> double farthest(std::span<const Point3> points, const F& off) {
    double d = 0;
    for (const Point3& p : points) d = std::max(d, std::abs(off(p)));
    return d;
}
constexpr double flat = 1e-7; // of the widest extent; squares resolve no less
} // namespace

std::optional<LineFit> LSFIT_line_to_points_3d(std::span<const Point3> points) {
    if (points.size() < 2) return {};
    const Spread s = spread_of(points);
    if (s.extent[0] <= 1e-12) return {};
    return LineFit{s.centre, s.axis[0],
                   farthest(points, [&](const Point3& p) { return length(cross(p - s.centre, s.axis[0])); })};
}
std::optional<PlaneFit> LSFIT_plane_to_points(std::span<const Point3> points) {
    if (points.size() < 3) return {};
    const Spread s = spread_of(points);
    if (s.extent[0] <= 1e-12 || s.extent[1] <= flat * s.extent[0]) return {};
    const Vector3 n = cross(s.axis[0], s.axis[1]);
    return PlaneFit{s.centre, n, farthest(points, [&](const Point3& p) { return dot(p - s.centre, n); })};
}
std::optional<CircleFit> LSFIT_circle_to_points_3d(std::span<const Point3> points) {
    const auto plane = LSFIT_plane_to_points(points);
    if (!plane) return {};
    // In the plane x² + y² = 2 a x + 2 b y + c is linear in the centre (a, b).
    const Matrix3 m = MTX3_init_z(plane->normal);
    double xx = 0, xy = 0, yy = 0, xr = 0, yr = 0, rr = 0;
    for (const Point3& p : points) {
        const double x = dot(p - plane->origin, m.x), y = dot(p - plane->origin, m.y), r = x * x + y * y;
        xx += x * x;
        xy += x * y;
        yy += y * y;
        xr += x * r;
        yr += y * r;
        rr += r;
    }
    const double d = 2 * (xx * yy - xy * xy);
    if (d <= 0) return {};
    const double a = (xr * yy - yr * xy) / d, b = (yr * xx - xr * xy) / d;
    CircleFit c{plane->origin + m.x * a + m.y * b, plane->normal,
                std::sqrt(rr / static_cast<double>(points.size()) + a * a + b * b), 0};
    c.deviation = farthest(points, [&](const Point3& p) {
        const double h = dot(p - c.centre, c.normal);
        return std::hypot(h, length(p - c.centre - c.normal * h) - c.radius);
    });
    return c;
}
