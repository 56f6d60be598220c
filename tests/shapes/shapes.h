// Plates, webs, tubes, bent sheets and free-form panels, as welds meet them: made once for all tests of geometry.
//
// Lengths are given in millimetres and metres come out, since kernel bodies are in metres.
#pragma once
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include <cmath>
#include <functional>

namespace shapes {
inline constexpr double mm = 1e-3;
inline constexpr Vector3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};
inline Point3 at(double x, double y, double z) { return {x * mm, y * mm, z * mm}; }

// ---- what tests ask -----------------------------------------------------------------------------------------------

inline double volume(BV_ENTITY_t solid) { return BV_TOPOL_eval_mass_props(solid, 1e-8).amount * 1e9; } // mm³
inline double area(BV_span faces) { return BV_TOPOL_eval_mass_props(faces, 1e-8).amount * 1e6; }       // mm²
inline double area_of(BV_ENTITY_t body) { return area(BV_BODY_ask_faces(body)); }
inline bool sound(BV_ENTITY_t body) { return BV_BODY_check(body).empty(); }

// All that an operation could spoil in a shape that several bodies share.
inline std::vector<double> measured(BV_ENTITY_t body) {
    std::vector<double> all;
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(body)) all.push_back(area(f));
    for (const BV_ENTITY_t e : BV_BODY_ask_edges(body)) {
        all.push_back(BVP_EDGE_GetLength(e));
        all.push_back(BV_EDGE_ask_precision(e));
    }
    for (const BV_ENTITY_t v : BV_BODY_ask_vertices(body)) all.push_back(BV_VERTEX_ask_precision(v));
    return all;
}

inline BV_ENTITY_t face_towards(BV_ENTITY_t body, const Vector3& direction) { // plane faces
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(body))
        if (dot(BVP_FACE_GetMidFaceNormal(f).normal, direction) > 0.9999 * length(direction)) return f;
    return BV_ENTITY_null;
}
inline BV_list edges_where(BV_ENTITY_t body, const std::function<bool(const Point3&)>& middle) { // boundary edges
    BV_list found;
    for (const BV_list& loop : BV_BODY_find_laminar_edges(body))
        for (const BV_ENTITY_t e : loop)
            if (middle(BVP_EDGE_get_mid_point(e))) found.push_back(e);
    return found;
}

// ---- solids -------------------------------------------------------------------------------------------------------

inline BV_ENTITY_t box(const Point3& from, const Point3& to) {
    const Vector3 size = (to - from) * mm;
    return BV_BODY_create_solid_block(at((from.x + to.x) / 2, (from.y + to.y) / 2, from.z), Z, X, size.x, size.y,
                                      size.z);
}
inline BV_ENTITY_t rounded(BV_ENTITY_t solid, double radius, const Vector3& along = Z) { // its edges that run there
    BV_list edges = BV_BODY_ask_edges(solid);
    std::erase_if(edges, [&](auto e) { return std::abs(dot(BVP_EDGE_EvaluateTangentAtMidpoint(e), along)) < 0.5; });
    if (radius > 0) BV_BODY_fix_blends(edges, radius * mm);
    return solid;
}
// Top at z = 0, from x = 0 and centred on y = 0.
inline BV_ENTITY_t plate(double length = 300, double width = 200, double thickness = 10) {
    return BV_BODY_create_solid_block(at(length / 2, 0, -thickness), Z, X, length * mm, width * mm, thickness * mm);
}
// Stands on the plate, from x on; its face towards +y lies at y = 4.
inline BV_ENTITY_t web(double x = 50, double length = 200, double height = 150, double gap = 0) {
    return BV_BODY_create_solid_block(at(x + length / 2, 0, gap), Z, X, length * mm, 8 * mm, height * mm);
}
inline BV_ENTITY_t rod(double radius = 25, double height = 80, const Point3& foot = at(150, 0, 0),
                       const Vector3& axis = Z) {
    return BV_BODY_create_solid_cyl(foot, axis, std::abs(axis.x) > 0.9 ? Y : X, radius * mm, height * mm);
}

// ---- sheets -------------------------------------------------------------------------------------------------------

inline BV_ENTITY_t sheet_towards(BV_ENTITY_t solid, const Vector3& direction) { // consumes the solid
    const BV_ENTITY_t sheet = BV_FACE_make_sheet_body(face_towards(solid, direction));
    BV_ENTITY_delete(solid);
    return sheet;
}
inline BV_ENTITY_t plate_top() { return sheet_towards(plate(), Z); }
inline BV_ENTITY_t web_side(double x = 50, double length = 200, double gap = 0) {
    return sheet_towards(web(x, length, 150, gap), Y);
}
// The wall of a tube: its normals point out.
inline BV_ENTITY_t tube_wall(double radius = 25, double height = 80, const Point3& foot = at(150, 0, 0),
                             const Vector3& axis = Z) {
    const BV_ENTITY_t solid = rod(radius, height, foot, axis);
    BV_ENTITY_t wall{};
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(solid))
        if (BV_FACE_ask_loops(f).size() == 2) wall = BV_FACE_make_sheet_body(f);
    BV_ENTITY_delete(solid);
    return wall;
}

inline BV_ENTITY_t wire(std::initializer_list<Point3> corners) {
    BV_list curves;
    for (const Point3* p = corners.begin(); p + 1 != corners.end(); ++p)
        curves.push_back(BVP_BCURVE_create_line_segment(p[0], p[1]));
    const BV_ENTITY_t w = BV_CURVE_make_wire_body(curves);
    BV_ENTITY_delete(curves);
    return w;
}
inline BV_ENTITY_t swept(BV_ENTITY_t wire_or_sheet, const Vector3& path_mm) { // consumes it
    BV_BODY_sweep(wire_or_sheet, path_mm * mm, false);
    return wire_or_sheet;
}
// Two flanges at a right angle: 100 along y, 60 along z, 200 long in x.
inline BV_ENTITY_t bent_sheet() { return swept(wire({at(0, 100, 0), at(0, 0, 0), at(0, 0, 60)}), {200, 0, 0}); }

// Doubly curved panels over 300 × 200 mm, centred on (150, 0, 0): a smooth loft through seven arcs. `rise` is the
// height of the first and last arc, `middle` that of the middle one; with opposite signs the panel is a saddle of its
// own kind.
inline BV_ENTITY_t panel(double rise, double middle) {
    BV_list sections;
    for (int i = 0; i <= 6; ++i) {
        const double x = 50. * i, part = (i - 3) / 3., h = middle + (rise - middle) * part * part;
        const double half = 100, r = (half * half + h * h) / (2 * std::abs(h)); // through (y = ±100, z = 0) and (0, h)
        const double angle = std::asin(half / r), sign = h > 0 ? 1 : -1;
        const BV_ENTITY_t c = BV_CIRCLE_create(at(x, 0, h - sign * r), X, Z * sign, r * mm);
        const BV_interval arc{-angle, angle};
        sections.push_back(BV_CURVE_make_wire_body_2(c, {&arc, 1}, 1e-7));
        BV_ENTITY_delete(c);
    }
    const BV_ENTITY_t sheet = BV_BODY_make_lofted_body(sections);
    BV_ENTITY_delete(sections);
    if (BVP_FACE_GetMidFaceNormal(BV_BODY_ask_faces(sheet)[0]).normal.z < 0) BV_BODY_reverse_orientation(sheet);
    return sheet;
}
inline BV_ENTITY_t dome() { return panel(8, 25); }
inline BV_ENTITY_t saddle() { return panel(40, 12); }
} // namespace shapes
