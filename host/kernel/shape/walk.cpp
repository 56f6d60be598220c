// Straight ahead on a surface.
#include "host/kernel/shape/walk.h"
#include "host/kernel/shape/sheet.h"
#include <ElSLib.hxx>

namespace KYR::Shape {
// The step in u and v that moves by w.
static gp_Vec2d uv_along(const Adaptor3d_Surface& s, const gp_Pnt2d& uv, const gp_Vec& w) {
    gp_Pnt p;
    gp_Vec du, dv;
    s.D1(uv.X(), uv.Y(), p, du, dv);
    // Solves for the step a, b with a*du + b*dv = w, by products with du and dv; a part of w
    // square to the surface drops out. On a cylinder of radius 2, a w of length 1 round it gives e
    // = 4, f = 0, g = 1, x = 2, d = 4, so u grows by 0.5.
    const double e = du * du, f = du * dv, g = dv * dv, x = du * w, y = dv * w, d = e * g - f * f;
    if (d <= 1e-18 * e * g || d == 0) fail("a line runs into a pole of its surface");
    return {(g * x - f * y) / d, (e * y - f * x) / d};
}

// Turns w into the tangent plane at uv and keeps its length.
static gp_Vec laid_on(const Adaptor3d_Surface& s, const gp_Pnt2d& uv, const gp_Vec& w) {
    gp_Pnt p;
    gp_Vec du, dv;
    s.D1(uv.X(), uv.Y(), p, du, dv);
    gp_Vec n = du ^ dv;
    const double l = n.Magnitude();
    // At a pole there is no normal, so w stays as it is.
    if (l < 1e-30) return w;
    n /= l;
    const gp_Vec flat = w - n * (w * n);
    return flat.Magnitude() > 1e-30 ? flat * (w.Magnitude() / flat.Magnitude()) : w;
}

bool runs_straight_in_uv(const Adaptor3d_Surface& s) {
    return s.GetType() == GeomAbs_Plane || s.GetType() == GeomAbs_Cylinder;
}

// Round a great circle, also over a pole.
static gp_Pnt2d walk_on(const gp_Sphere& ball, const gp_Pnt2d& from, gp_Vec& w) {
    // The angle belongs to the full length of w. With radius 2 and a length of pi it is a quarter
    // turn: the end lies where `ahead` pointed, and w arrives pointing against `out`.
    const double far = w.Magnitude(), angle = far / ball.Radius();
    const gp_Vec out = gp_Vec(ball.Location(), ElSLib::Value(from.X(), from.Y(), ball)) / ball.Radius();
    const gp_Vec flat = w - out * (w * out);
    if (flat.Magnitude() < 1e-30) return from;
    const gp_Vec ahead = flat.Normalized();
    w = (ahead * std::cos(angle) - out * std::sin(angle)) * far;
    const gp_Vec end = (out * std::cos(angle) + ahead * std::sin(angle)) * ball.Radius();
    double u, v;
    ElSLib::Parameters(ball, ball.Location().Translated(end), u, v);
    // Parameters gives u within one turn. Whole turns are added to come nearest the start: from
    // 6.2, a u of 0.1 becomes about 6.38.
    return {u + 2 * M_PI * std::round((from.X() - u) / (2 * M_PI)), v};
}

gp_Pnt2d walk(const Adaptor3d_Surface& s, const gp_Pnt2d& from, gp_Vec& w, int steps) {
    if (s.GetType() == GeomAbs_Sphere) return walk_on(s.Sphere(), from, w);
    if (runs_straight_in_uv(s)) {
        const gp_Pnt2d to = from.Translated(uv_along(s, from, w));
        if (s.GetType() == GeomAbs_Cylinder) {
            // The step in u and v is the same all along, but du turns with the cylinder, so the
            // direction is built anew from the derivatives at the arrival.
            const gp_Vec2d d = uv_along(s, from, w);
            gp_Pnt p;
            gp_Vec du, dv;
            s.D1(to.X(), to.Y(), p, du, dv);
            w = du * d.X() + dv * d.Y();
        }
        return to;
    }
    gp_Pnt2d uv = from;
    gp_Vec step = w / steps;
    for (int i = 0; i < steps; ++i) { // midpoint rule
        const gp_Pnt2d half = uv.Translated(uv_along(s, uv, step) * 0.5);
        uv.Translate(uv_along(s, half, laid_on(s, half, step)));
        // Laying the step on each new tangent plane turns it with the surface and not sideways,
        // which keeps the way straight and its length at w / steps.
        step = laid_on(s, uv, step);
    }
    w = step * steps;
    return uv;
}
} // namespace KYR::Shape
