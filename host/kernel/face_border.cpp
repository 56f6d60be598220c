// Loops of lines and circles are reckoned here: asking the kernel about each place takes ten times as long.
#include "host/kernel/face_border.h"
#include "host/kernel/plain_face.h"
#include "host/system/lists.h"
#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <algorithm>

namespace KYR::Kernel {
// Tells whether a place in the parameters of a face lies inside its border, outside or on it. The
// constructor makes one Loop for each bounding wire of a flat face, but a single Loop for the
// whole border of a bent one. draw() turns the edges into Stretches, in the coordinates of the
// loop's Frame, and Loop::side() then measures the distance to them and counts crossings. What the
// drawing cannot decide is UNKNOWN, and FaceBorder::side() passes it to the kernel's classifier
// unless a quick answer is wanted. A loop without stretches always takes that way.
double FaceBorder::Stretch::area() const {
    // A full circle of radius 2 starts where it ends, so the first term is 0 and the second gives
    // 4 * 2π, twice its area. A turn to the right makes it negative.
    return (start ^ end) + radius * radius * (turn - std::sin(turn)); // and what lies between an arc and its chord
}
double FaceBorder::Stretch::distance(const gp_XY& p) const {
    const gp_XY way = end - start, there = p - start;
    if (radius == 0) {
        // A stretch without length would divide by zero; its distance is then that to its start.
        const double along = way.SquareModulus() > 0 ? std::clamp(there * way / way.SquareModulus(), 0., 1.) : 0;
        return (there - way * along).Modulus();
    }
    const gp_XY out = p - middle;
    const double off = out.Modulus();
    // An arc that turns left lies to the right of its chord, so the nearest point of the circle
    // belongs to the arc when cross product and turn differ in sign. From (1, 0) to (0, 1) round
    // the origin, the place (2, 2) gives -0.41 and a turn of π/2: it is beside the arc, 1.83 away.
    // Otherwise the nearer end counts, also for the middle itself.
    const bool is_beside = off > 0 && (way ^ (middle + out * (radius / off) - start)) * turn <= 0;
    return is_beside ? std::abs(off - radius) : std::min(there.Modulus(), (p - end).Modulus());
}
bool FaceBorder::Stretch::is_crossed(const gp_XY& p) const {
    const gp_XY way = end - start;
    double left =
        way ^ (p - start); // a place right on the chord counts as a little farther along u, and hardly along v
    if (left == 0) left = way.Y() != 0 ? -way.Y() : way.X();
    // One end counts as above only when strictly so, the other by the same rule; a corner at just
    // the height of p therefore never upsets whether the number of crossings is odd.
    const bool is_chord_crossed = (start.Y() > p.Y()) != (end.Y() > p.Y()) && (left > 0) == (way.Y() > 0);
    // Between arc and chord the answer of the chord is turned round. A full circle has a chord
    // without length that is never crossed, so this alone decides there.
    const bool is_beyond_chord = radius > 0 && (p - middle).Modulus() < radius && left * turn <= 0;
    return is_chord_crossed != is_beyond_chord;
}

// Lines and circles as they are, other curves in straight pieces. Ends that lie near each other are one corner: as near
// as their vertex tells, which in some files is much.
void FaceBorder::Loop::draw() {
    struct Corner {
        gp_XY at;
        int ends = 0; // how often the border comes here, less how often it leaves
    };
    std::vector<Corner> corners;
    const auto corner_at = [&](const gp_XY& p, int end, const TopoDS_Vertex& vertex) {
        const double near = std::max(frame.near, vertex.IsNull() ? 0 : 2 * BRep_Tool::Tolerance(vertex));
        auto known = std::ranges::find_if(corners, [&](const Corner& c) { return (c.at - p).Modulus() <= near; });
        if (known == corners.end()) known = corners.insert(known, {p});
        // Starts count -1 and ends +1, so a closed border leaves 0 at each corner. Later ends take
        // the place of the first one found near them.
        known->ends += end;
        return known->at;
    };
    for (TopExp_Explorer i(face, TopAbs_EDGE); i.More(); i.Next()) {
        const TopoDS_Edge& e = TopoDS::Edge(i.Current());
        if (!bounds_a_side(e)) continue;
        double from, to;
        const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(e, face, from, to);
        if (curve.IsNull()) return stretches.clear();
        if (e.Orientation() == TopAbs_REVERSED) std::swap(from, to);
        const Geom2dAdaptor_Curve c(curve);
        const auto at = [&](double share) { return frame(c.Value(std::lerp(from, to, share))); };
        const gp_XY start = corner_at(at(0), -1, TopExp::FirstVertex(e, true)),
                    end = corner_at(at(1), 1, TopExp::LastVertex(e, true));
        // Where an end was moved to its corner, the drawing is off by that much, and places within
        // twice the distance are left undecided.
        const double moved = std::max((start - at(0)).Modulus(), (end - at(1)).Modulus());
        const double gap = moved > frame.near ? 2 * moved : 0;
        // In a scaled frame a circle would become an ellipse, so arcs are kept only where both
        // sizes are 1; elsewhere they are drawn in pieces.
        if (c.GetType() == GeomAbs_Circle && frame.size.IsEqual({1, 1}, 0)) {
            const gp_Circ2d circle = c.Circle();
            // `from` and `to` are already swapped for a reversed edge: a quarter of a direct
            // circle run backwards goes from π/2 to 0 and turns by -π/2, to the right.
            const double turn = circle.IsDirect() ? to - from : from - to;
            stretches.push_back({start, end, circle.Location().XY(), circle.Radius(), turn, gap});
            continue;
        }
        std::vector<gp_XY> places{start}; // two for each piece
        // Each piece spans two steps, and the place between them shows how far the curve bulges. A
        // B-spline with 5 knots gets 52 steps, hence 26 pieces.
        const int steps =
            c.GetType() == GeomAbs_Line ? 1 : 32 + (c.GetType() == GeomAbs_BSplineCurve ? 4 * c.NbKnots() : 0);
        for (int k = 1; k < steps; ++k) places.push_back(at(double(k) / steps));
        places.push_back(end);
        const bool is_seam = BRep_Tool::IsClosed(e, face); // where a tube closes it has no border
        // An error of 0 lets side() answer that a place is on the border; anything larger makes it
        // answer UNKNOWN there.
        const double least = std::max(gap, frame.is_exact && !is_seam ? 0 : 2 * frame.near);
        const Stretch whole{.start = start, .end = end, .error = least};
        if (std::ranges::all_of(places, [&](const gp_XY& p) { return whole.distance(p) < 1e-9; })) {
            stretches.push_back(whole);
            continue;
        }
        for (int k = 2; k <= steps; k += 2) {
            Stretch& piece = stretches.emplace_back(places[k - 2], places[k]);
            piece.error = 2 * (frame.near + piece.distance(places[k - 1]));
        }
    }
    // A corner that is not left as often as it is reached means a gap, and counting crossings
    // would then mislead.
    if (!std::ranges::all_of(corners, [](const Corner& c) { return c.ends == 0; })) stretches.clear();
}

TopAbs_State FaceBorder::Loop::ask_kernel(const gp_Pnt2d& p) const {
    if (!kernel) kernel = std::make_unique<const BRepTopAdaptor_FClass2d>(face, Precision::Confusion());
    return kernel->Perform(p);
}
TopAbs_State FaceBorder::Loop::side(const gp_Pnt2d& uv) const {
    gp_XY p = frame(uv);
    for (const int k : {1, 2})
        if (const double turn = frame.turn.Coord(k); turn < HUGE_VAL) {
            // Brings the place into the first turn. On a cylinder of radius 2 a turn is 12.57
            // long, so u = 7, drawn at 14, becomes 1.43.
            p.SetCoord(k, p.Coord(k) - turn * std::floor(p.Coord(k) / turn));
            if (p.Coord(k) <= turn - 2 * frame.near) continue;
            if (high.Coord(k) > turn - 2 * frame.near) return TopAbs_UNKNOWN; // where a whole tube closes
            p.SetCoord(k, p.Coord(k) - turn);                                 // just before its beginning
        }
    // Beyond the box nothing needs measuring: outside a hole is still inside the face as far as
    // this loop can tell.
    if (p.X() < low.X() || p.X() > high.X() || p.Y() < low.Y() || p.Y() > high.Y())
        return is_hole ? TopAbs_IN : TopAbs_OUT;
    bool is_inside = is_hole;
    for (const Stretch& s : stretches) {
        // This must come before the crossings are trusted, as they tell nothing sure within the
        // error of a stretch.
        if (s.distance(p) <= std::max(s.error, Precision::Confusion())) return s.error > 0 ? TopAbs_UNKNOWN : TopAbs_ON;
        is_inside ^= s.is_crossed(p);
    }
    return stretches.empty() ? TopAbs_UNKNOWN : is_inside ? TopAbs_IN : TopAbs_OUT;
}

// Its loops only bound it together, as both ends of a tube do.
FaceBorder::Loop FaceBorder::round_bent(const TopoDS_Face& face, const BRepAdaptor_Surface& surface) {
    // With an endless box and no stretches, this loop answers UNKNOWN everywhere, which leaves the
    // whole face to the kernel. It is returned whenever the border cannot be drawn.
    Loop loop{face, {-HUGE_VAL, -HUGE_VAL}, {HUGE_VAL, HUGE_VAL}};
    double u0, u1, v0, v1;
    BRepTools::UVBounds(face, u0, u1, v0, v1);
    const gp_XY size(u1 - u0, v1 - v0);
    if (size.X() <= 0 || size.Y() <= 0) return loop;
    Frame frame{{u0, v0}, size};
    if (surface.GetType() == GeomAbs_Cylinder)
        frame.size = {1 / surface.Cylinder().Radius(), 1};
    else {
        frame.is_exact = false;
        frame.near = std::max({1e-3, surface.UResolution(Precision::Confusion()) / size.X(),
                               surface.VResolution(Precision::Confusion()) / size.Y()});
    }
    if (surface.IsUPeriodic()) frame.turn.SetX(surface.UPeriod() / frame.size.X());
    if (surface.IsVPeriodic()) frame.turn.SetY(surface.VPeriod() / frame.size.Y());
    const gp_XY high = frame({u1, v1}), spare(2 * frame.near, 2 * frame.near);
    if (high.X() > 1.001 * frame.turn.X() || high.Y() > 1.001 * frame.turn.Y())
        return loop; // it winds round and round, as a thread does
    Loop drawn{face, -spare, high + spare, frame};
    drawn.draw();
    return drawn.stretches.empty() ? std::move(loop) : std::move(drawn);
}
FaceBorder::FaceBorder(const TopoDS_Face& f) {
    // Loops are judged as on a forward face; with a reversed one their sense would be turned and
    // holes would pass for outer borders.
    const TopoDS_Face whole = TopoDS::Face(f.Oriented(TopAbs_FORWARD));
    if (const BRepAdaptor_Surface surface(f, false); surface.GetType() != GeomAbs_Plane) {
        m_loops.push_back(round_bent(whole, surface));
        return;
    }
    const auto bounds_it = [](const TopoDS_Shape& wire) { // unlike lines that are drawn on the face
        for (TopExp_Explorer edge(wire, TopAbs_EDGE); edge.More(); edge.Next())
            if (bounds_a_side(edge.Current())) return true;
        return false;
    };
    for (TopExp_Explorer wire(whole, TopAbs_WIRE); wire.More(); wire.Next()) {
        if (!bounds_it(wire.Current())) continue;
        // The same surface bounded by this wire alone, so that both the box and the kernel's
        // answers concern one loop.
        TopoDS_Face face = TopoDS::Face(whole.EmptyCopied());
        BRep_Builder().Add(face, wire.Current());
        double u0, u1, v0, v1;
        BRepTools::UVBounds(face, u0, u1, v0, v1);
        constexpr double spare = 1e-6;
        Loop loop{face, {u0 - spare, v0 - spare}, {u1 + spare, v1 + spare}};
        loop.draw();
        // Without a drawing the kernel is asked about a place well beyond the box: for a loop from
        // 0 to 2 that is (4, 4), and only a hole has the face there.
        loop.is_hole = loop.stretches.empty() ? loop.ask_kernel({u1 + (u1 - u0), v1 + (v1 - v0)}) == TopAbs_IN
                                              : total(loop.stretches, &Stretch::area) < 0; // the face lies on its left
        m_loops.push_back(std::move(loop));
    }
}
TopAbs_State FaceBorder::side(const gp_Pnt2d& p, bool quickly) const {
    // One loop that says OUT settles it, even after an UNKNOWN. Otherwise UNKNOWN outweighs ON,
    // and ON outweighs IN.
    TopAbs_State all = TopAbs_IN;
    for (const Loop& l : m_loops) {
        TopAbs_State side = l.side(p);
        if (side == TopAbs_UNKNOWN && !quickly) side = l.ask_kernel(p);
        if (side == TopAbs_OUT) return side;
        if (side == TopAbs_UNKNOWN || (side == TopAbs_ON && all == TopAbs_IN)) all = side;
    }
    return all;
}
} // namespace KYR::Kernel
