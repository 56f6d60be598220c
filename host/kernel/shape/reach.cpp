// How far sheets must be extended to meet.
#include "host/kernel/nearest.h"
#include "host/kernel/shape/extend.h"
#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Section.hxx>
#include <algorithm>

namespace KYR::Shape {
static TopoDS_Shape all_of(const Growth& g) { return g.at.empty() ? compound_of(g.sheet) : compound_of(g.at); }
static TopoDS_Shape extended_by(const Growth& g, double length) {
    return g.at.empty() ? sheet_of(g.sheet) : extended(g.sheet, g.at, length).shape;
}

// From the line to the farthest place on the edges.
static double farthest(const Edges& edges, const TopoDS_Shape& line) {
    const Kernel::Pieces pieces(line);
    double most = 0;
    for (const TopoDS_Edge& e : edges) {
        const BRepAdaptor_Curve c(e);
        constexpr int parts = 8;
        for (int i = 0; i <= parts; ++i) {
            const double t = c.FirstParameter() + (c.LastParameter() - c.FirstParameter()) * i / parts;
            most = std::max(most, Kernel::nearest_on(pieces, 0, c.Value(t)).distance);
        }
    }
    return most;
}

// The line in which two sheets meet lies on both of them, so the edges have to get at least that far.
static double least_reach(const Edges& of_a, const TopoDS_Shape& a, const Edges& of_b, const TopoDS_Shape& b) {
    constexpr double measured = 1e-6;
    return std::max(farthest(of_a, b), farthest(of_b, a)) - measured;
}

std::optional<std::array<double, 2>> extension_to_meet(const Growth& a, const Growth& b, double longest) {
    constexpr double mitre = 1.5; // at corners a sheet reaches farther; at sharp ones the next length does it
    const double least = least_reach(a.at, compound_of(a.sheet), b.at, compound_of(b.sheet)) /
                         (a.at.empty() || b.at.empty() ? 1 : 1 + mitre);
    for (double length = std::max(1e-4, 2 * distance(all_of(a), all_of(b))); length < longest; length *= 3) {
        if (length < least) continue;
        const TopoDS_Shape grown_a = extended_by(a, length), grown_b = extended_by(b, length);
        if (length < least_reach(a.at, grown_a, b.at, grown_b)) continue; // before they are cut, which takes long
        BRepAlgoAPI_Section section(grown_a, grown_b, false);
        section.SetNonDestructive(true);
        section.Build();
        if (edges_of(section.Shape()).empty()) continue;
        const std::array reach{farthest(a.at, section.Shape()), farthest(b.at, section.Shape())};
        // A line that begins farther away than the sheets were extended does not yet run past the whole edges.
        if (std::max(reach[0], reach[1]) <= length) return reach;
    }
    return std::nullopt;
}
} // namespace KYR::Shape
