// A rounding between two sheets.
#include "host/kernel/shape/face_blend.h"
#include "host/kernel/shape/extend.h"
#include "host/kernel/shape/face_boolean.h"
#include "host/kernel/shape/offset.h"
#include <BRepBuilderAPI_MakeVertex.hxx>

namespace KYR::Shape {
// The boundary edges of a sheet that face the other one.
static Edges edges_towards(const Faces& sheet, const TopoDS_Shape& other) {
    const double nearest = distance(compound_of(sheet), other);
    const EdgeFaces edges = edge_faces(sheet);
    Edges found;
    // An edge that only starts at the nearest place and runs away is dropped by its middle: with
    // the sheets 1 apart, a middle 3 away exceeds the limit of 2.0001.
    for (int i = 1; i <= edges.Extent(); ++i)
        if (is_open(edges, edges.FindKey(i)) && distance(edges.FindKey(i), other) <= nearest + 1e-6)
            if (const TopoDS_Edge e = TopoDS::Edge(edges.FindKey(i));
                distance(BRepBuilderAPI_MakeVertex(middle_of(e)), other) <= 2 * nearest + 1e-4)
                found.push_back(e);
    return found;
}

// Without edges or a length worth growing by, the sheet comes back as it is.
static Faces grown(const Growth& g, double length) {
    return g.at.empty() || length <= 1e-7 ? g.sheet : faces_of(extended(g.sheet, g.at, length).shape);
}

// Where the sheet itself lies, beside the other one; when it lies on both sides, the side of the point counts.
static Side home_side(const Faces& sheet, const Faces& other, const gp_Pnt& near) {
    Side side = Side::none;
    for (const TopoDS_Face& f : sheet) {
        // Each face is cut alone, keeping its part in front; how much remains tells where the face
        // lies.
        const CutSheets in_front = cut_sheets({f}, Side::front, other, Side::none, 1e-6);
        const Side here = in_front.outcome == Cut::apart          ? side_of_lump({f}, other)
                          : in_front.outcome == Cut::nothing_left ? Side::behind
                          : std::abs(area_of(compound_of(in_front.target)) - area_of(f)) < 1e-9 ? Side::front
                                                                                                : Side::none;
        // A face that is split, or that disagrees with those before it, hands the choice to the
        // point at once; a point level with the other sheet counts as in front.
        if (here == Side::none || (side != Side::none && side != here)) {
            const Side of_point = side_of_point(near, other);
            return of_point == Side::none ? Side::front : of_point;
        }
        side = here;
    }
    return side;
}

Faces rounding_between(const Faces& a, const Faces& b, double radius, const gp_Pnt& near) {
    Growth first{a, edges_towards(a, compound_of(b))}, second{b, edges_towards(b, compound_of(a))};
    // Sheets that touch already are cut as they are: no edges means a reach of zero for both.
    if (distance(compound_of(a), compound_of(b)) < 1e-7) first.at = second.at = {};
    const auto reach = first.at.empty() && second.at.empty() ? std::array{0., 0.} : extension_to_meet(first, second);
    if (!reach) return {};
    // A little more than needed, so that the sheets surely cross.
    const Faces wide_a = grown(first, (*reach)[0] * 1.01), wide_b = grown(second, (*reach)[1] * 1.01);
    // The sides are asked of the sheets as given, against the widened other one: a widened sheet
    // crosses it and would lie on both sides.
    const CutSheets corner = cut_sheets(wide_a, home_side(a, wide_b, near), wide_b, home_side(b, wide_a, near), 1e-6);
    if (corner.outcome != Cut::done) return {};
    Faces all = corner.target;
    all.insert(all.end(), corner.tool.begin(), corner.tool.end());
    // Both sheets come from one division, so the edges along the cut are the same in both maps;
    // these are the ones to round.
    const EdgeFaces of_a = edge_faces(corner.target), of_b = edge_faces(corner.tool);
    Edges root;
    for (int i = 1; i <= of_a.Extent(); ++i)
        if (of_b.Contains(of_a.FindKey(i))) root.push_back(TopoDS::Edge(of_a.FindKey(i)));
    return blended(sheet_of(all), root, radius).roundings;
}
} // namespace KYR::Shape
