// What a viewer sees of a body.
#include "host/kernel/shape/shadow.h"
#include "host/kernel/shape/imprint.h"
#include "host/kernel/shape/sweep.h"
#include <IntCurvesFace_ShapeIntersector.hxx>
#include <gp_Lin.hxx>

namespace KYR::Shape {
// Finds which faces a viewer looking along a direction sees. Faces turned to the viewer are
// grouped, the outline of each group is swept along the view, and its cuts with the other groups
// divide the faces. Each piece is then wholly lit or hidden as far as these lines tell, so one ray
// from an inner point decides for it.
static bool is_turned_to(const TopoDS_Face& f, const gp_Dir& view, gp_Pnt* at = nullptr) {
    gp_Pnt2d uv;
    const gp_Pnt p = inner_point(f, &uv);
    if (at) *at = p;
    return normal_at(f, uv) * gp_Vec(view) < -1e-9;
}

Seen seen_along(const Faces& faces, const gp_Dir& view, double tolerance) {
    Faces turned;
    for (const TopoDS_Face& f : faces)
        if (is_turned_to(f, view)) turned.push_back(f);
    // The size of all faces together, so that the fences get past the farthest of them.
    const double depth = size_of(compound_of(faces));

    // The outline of each group of faces, moved away from the viewer, draws the border of its shadow on the others.
    Edges lines;
    const std::vector<Faces> groups = connected(turned);
    for (const Faces& group : groups) {
        Faces others;
        for (const Faces& g : groups)
            if (&g != &group) others.insert(others.end(), g.begin(), g.end());
        if (others.empty()) continue;
        const TopoDS_Shape below = compound_of(others);
        for (const TopoDS_Face& fence : prism(compound_of(group), gp_Vec(view) * depth).laterals)
            for (const TopoDS_Edge& e : section(fence, below, tolerance)) lines.push_back(e);
    }
    Seen seen{divided_by_lines(faces, lines, false, tolerance), {}};

    IntCurvesFace_ShapeIntersector ray;
    ray.Load(compound_of(seen.divided.pieces), 1e-7);
    for (const TopoDS_Face& f : seen.divided.pieces) {
        gp_Pnt p;
        if (!is_turned_to(f, view, &p)) continue;
        // Runs back towards the viewer and starts 1e-6 away, so that the piece does not hide
        // itself.
        ray.Perform(gp_Lin(p, view.Reversed()), 1e-6, 2 * depth);
        if (ray.NbPnt() == 0) seen.in_sight.push_back(f);
    }
    return seen;
}
} // namespace KYR::Shape
