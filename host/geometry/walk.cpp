// Geodesic lines, in small steps with a look ahead in the middle of each.
#include "host/geometry/walk.h"

constexpr double step_length = 2.5e-4;
// A line that ends on the border is on the face; one that passes it by a tenth of the distance tolerance is, too.
constexpr double beyond_border = 1e-5;

std::optional<Walker::Place> Walker::place(const gp_Pnt& p, double reach, const Place* hint) const {
    if (hint) {
        const PlacedFace::Foot f = hint->face->foot(p, &hint->uv);
        if (f.distance <= reach && hint->face->contains(f.uv))
            return Place{hint->face, f.uv, f.point, hint->face->normal(f.uv)};
    }
    const auto h = m_faces.nearest(p, reach + beyond_border);
    if (!h) return {};
    const gp_Vec n = h->face->normal(h->uv), off(h->point, p);
    const double beyond = h->inner ? 0 : (off - n * off.Dot(n)).Magnitude();
    if (beyond > beyond_border) return {};
    return Place{h->face, h->uv, h->point, n, beyond};
}

std::optional<Walker::Place> Walker::place_on(const gp_Pnt& p, const gp_Pnt& beside) const {
    constexpr double reach = 1e-4;
    const PlacedFace* face = m_faces.size() == 1 ? &m_faces[0] : nullptr;
    if (!face) { const auto near = place(beside, reach);
        if (p.IsEqual(beside, 0)) return near;
 if (!near) return place(p, reach);
        face = near->face;
    }
    const PlacedFace::Foot f = face->foot(p);
    if (f.distance > reach) return {};
    return Place{face, f.uv, f.point, face->normal(f.uv)};
}

static std::optional<gp_Vec> along(const gp_Vec& direction, const gp_Vec& normal) {
    const gp_Vec d = direction - normal * direction.Dot(normal);
    return d.Magnitude() > 1e-9 ? std::optional(d.Normalized()) : std::nullopt;
}
std::optional<Walker::Arrival> Walker::step(const Place& from, const gp_Vec& direction, double h) const {
    const auto half = place(from.point.Translated(direction * (h / 2)), h / 4, &from);
    if (!half) return {};
    const auto ahead = along(direction, half->normal);
    if (!ahead) return {};
    const auto end = place(from.point.Translated(*ahead * h), h / 2, &*half);
    if (!end) return {};
    const auto onward = along(*ahead * 2 - direction, end->normal);
    if (!onward) return {};
    return Arrival{*end, *onward, h};
}

Walker::Arrival Walker::walk(Place from, gp_Vec direction, double distance) const {
    Arrival at{from, along(direction, from.normal).value_or(direction), 0};
    const auto go = [&](double h) {
        const auto next = step(at.place, at.direction, h);
        if (next) at = {next->place, next->direction, at.distance + h};
        return next.has_value();
    };
    double h = step_length;
    while (const double left = distance - at.distance) {
        if (left < 1e-9) break;
        gp_Vec way = at.direction * left; // all the rest at once, when it stays on this face
        if (const auto end = at.place.face->run(at.place.uv, way))
            return {{at.place.face, end->uv, end->point, at.place.face->normal(end->uv)}, way.Normalized(), distance};
        if (!go(std::min(h, left))) { // the border is near: close in on it
            h = std::min(h, left) / 2;
            if (h < 1e-7) break;
        } else if (const double beyond = at.place.beyond; beyond > 1e-7) {
            const double all = beyond + distance - at.distance;
            at.distance = all <= beyond_border ? distance : at.distance - beyond;
            break;
        }
    }
    return at;
}
