// Bodies united with solids, cut by them, and cut by open sheets.
#include "host/kernel/shape/solid_boolean.h"
#include "host/kernel/shape/crossings.h"
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_BooleanOperation.hxx>
#include <BRepAlgoAPI_BuilderAlgo.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRepLib.hxx>
#include <Bnd_Box.hxx>
#include <TopExp_Explorer.hxx>
#include <algorithm>

namespace KYR::Shape {
// Runs the boolean operations of Open CASCADE on solids and sheets and mends what they answer.
// combine enlarges the shapes first when fine roundings call for it and leaves the work to
// combined; cut_solid divides by a sheet and picks the pieces by side. Both work out the crossings
// beforehand, hand them to the algorithm and pass it to finished, which builds, parts solids that
// merely touch and keeps the history. Outcomes such as nothing left are answered in Combined,
// while a failed build throws.
static TopoDS_Shape body_of_solids(const std::vector<TopoDS_Shape>& solids) {
    return solids.size() == 1 ? solids.front() : compound_of(solids);
}

// Finds solids at any depth. None at all is how combined tells a sheet from a body.
static std::vector<TopoDS_Shape> solids_of(const TopoDS_Shape& s) {
    std::vector<TopoDS_Shape> found;
    for (TopExp_Explorer x(s, TopAbs_SOLID); x.More(); x.Next()) found.push_back(x.Current());
    return found;
}

// The shell is called closed without a test, so the faces must bound a volume. Orienting it puts
// right a group that came inside out, without which lies_in would answer the reverse.
static TopoDS_Solid solid_of(const Faces& closed) {
    BRep_Builder build;
    TopoDS_Shell shell;
    build.MakeShell(shell);
    for (const TopoDS_Face& f : closed) build.Add(shell, f);
    shell.Closed(true);
    TopoDS_Solid solid = BRepBuilderAPI_MakeSolid(shell);
    BRepLib::OrientClosedSolid(solid);
    return solid;
}
static bool lies_in(const Faces& faces, const TopoDS_Solid& solid) {
    for (const TopoDS_Face& f : faces) {
        // A point on the border of the solid decides nothing, so the next face is asked. The first
        // clear answer stands for all faces, so they must not cross the border. If every point
        // lies on it, the answer is no.
        const TopAbs_State state = BRepClass3d_SolidClassifier(solid, inner_point(f), Precision::Confusion()).State();
        if (state == TopAbs_IN || state == TopAbs_OUT) return state == TopAbs_IN;
    }
    return false;
}
// Two solids that touch each other along a line come out of a union as one, in which the second has its inside out.
static std::vector<TopoDS_Shape> parted_where_they_touch(const TopoDS_Shape& solid) {
    const Faces faces = faces_of(solid);
    const EdgeFaces edges = edge_faces(faces);
    TopTools_MapOfShape touched;
    for (int i = 1; i <= edges.Extent(); ++i)
        if (edges(i).Extent() > 2) touched.Add(edges.FindKey(i));
    for (const TopoDS_Face& f : faces) // the line may end inside a face
        for (TopExp_Explorer x(f, TopAbs_EDGE); x.More(); x.Next())
            if (x.Current().Orientation() == TopAbs_INTERNAL) touched.Add(x.Current());
    if (touched.IsEmpty()) return {solid};
    // With the touching lines as borders, each solid falls into a group of its own.
    const std::vector<Faces> groups = connected(faces, touched);
    std::vector<TopoDS_Shape> out;
    for (const Faces& group : groups) {
        const TopoDS_Solid one = solid_of(group);
        for (const Faces& other : groups)
            if (&other != &group && lies_in(other, one)) return {solid}; // a cavity that touches the wall
        out.push_back(one);
    }
    // A single group means that the line does not part anything, so the solid is returned as it
    // came and not as rebuilt.
    return out.size() == 1 ? std::vector{solid} : out;
}

template <class Algorithm> static Combined finished(Algorithm& a, double tolerance, bool solid) {
    // Keeps the algorithm from changing the shapes that were given. This and the fuzzy value have
    // to be set before the build.
    a.SetNonDestructive(true);
    a.SetFuzzyValue(tolerance);
    a.Build();
    if (a.HasErrors()) fail("the bodies could not be combined");
    // The shape starts out null and is filled only if something is found; that it is still null at
    // the end is the sign for nothing left.
    Combined c{Cut::done, {{}, a.History()}};
    if (solid) {
        std::vector<TopoDS_Shape> solids;
        // Loose faces or edges in the answer are dropped, as only its solids are collected.
        for (const TopoDS_Shape& s : solids_of(a.Shape()))
            std::ranges::copy(parted_where_they_touch(s), back_inserter(solids));
        if (!solids.empty()) c.result.shape = body_of_solids(solids);
    } else if (const Faces faces = faces_of(a.Shape()); !faces.empty())
        c.result.shape = sheet_of(faces);
    if (c.result.shape.IsNull()) c.outcome = Cut::nothing_left;
    return c;
}

// The kernel may divide a solid rightly, and then keep a piece that lies in a free-form cutter.
static void leave_out_what_lies_in(const std::vector<TopoDS_Shape>& tools, TopoDS_Shape& rest) {
    std::vector<TopoDS_Shape> pieces = solids_of(rest);
    const std::size_t all = pieces.size();
    // A single piece is never dropped, and a null shape has no pieces and ends here too.
    if (all < 2) return;
    std::erase_if(pieces, [&](const TopoDS_Shape& piece) {
        return std::ranges::any_of(tools, [&](const TopoDS_Shape& tool) {
            return std::ranges::any_of(solids_of(tool), [&](const TopoDS_Shape& solid) {
                return lies_in(faces_of(piece), TopoDS::Solid(solid));
            });
        });
    });
    // If every piece seems to lie in a cutter, all are kept, so this step never empties a result
    // whose outcome is already done. Of three pieces with one inside, two remain.
    if (!pieces.empty() && pieces.size() < all) rest = body_of_solids(pieces);
}

static Combined combined(const TopoDS_Shape& target, const std::vector<TopoDS_Shape>& tools, Operation operation,
                         double tolerance) {
    TopTools_ListOfShape mine, others;
    mine.Append(target);
    for (const TopoDS_Shape& t : tools) others.Append(t);
    const bool solid = !solids_of(target).empty();
    // A union of sheets has no inside to go by, so all are equal arguments of a general fuse,
    // which keeps every piece.
    if (!solid && operation == Operation::unite) {
        BRepAlgoAPI_BuilderAlgo all;
        mine.Append(others);
        all.SetArguments(mine);
        return finished(all, tolerance, false);
    }
    // The operation refers to these crossings and does not copy them, so they must outlive the
    // build. They are made from the same lists and tolerance as are set below.
    const Crossings crossings(mine, others, tolerance);
    BRepAlgoAPI_BooleanOperation a(crossings);
    a.SetArguments(mine);
    a.SetTools(others);
    a.SetOperation(operation == Operation::unite      ? BOPAlgo_FUSE
                   : operation == Operation::subtract ? BOPAlgo_CUT
                                                      : BOPAlgo_COMMON);
    Combined c = finished(a, tolerance, solid);
    if (solid && operation == Operation::subtract) leave_out_what_lies_in(tools, c.result.shape);
    return c;
}

// Some limits of the library are lengths that suit millimetres: in metres it loses what crosses a rounding of some
// tenths of a millimetre, as in the corners of a tube that are almost sharp.
static bool has_fine_rounding_at(const TopoDS_Shape& s, const TopoDS_Shape& other) {
    // Half a millimetre, in metres: a cylinder of radius 0.0003 counts, one of 0.002 does not.
    constexpr double fine = 0.5e-3;
    Bnd_Box near;
    return std::ranges::any_of(faces_of(s), [&](const TopoDS_Face& f) {
        const BRepAdaptor_Surface surface(f, false);
        if (surface.GetType() != GeomAbs_Cylinder || surface.Cylinder().Radius() > fine) return false;
        // The box of the other shape is worked out once, and only when a fine cylinder turns up.
        // Roundings whose box lies clear of it do not matter.
        if (near.IsVoid()) BRepBndLib::Add(other, near, false);
        Bnd_Box own;
        BRepBndLib::Add(f, own, false);
        return !near.IsOut(own);
    });
}
static Changed scaled(const TopoDS_Shape& s, double by) {
    gp_Trsf scale;
    scale.SetScale({}, by);
    BRepBuilderAPI_Transform made(s, scale, true);
    TopTools_ListOfShape given;
    given.Append(s);
    return {made.Shape(), new BRepTools_History(given, made)};
}
Combined combine(const TopoDS_Shape& target, const std::vector<TopoDS_Shape>& tools, Operation operation,
                 double tolerance) {
    constexpr double millimetres = 1000;
    const auto is_fine = [&](const TopoDS_Shape& tool) {
        return has_fine_rounding_at(target, tool) || has_fine_rounding_at(tool, target);
    };
    if (std::ranges::none_of(tools, is_fine)) return combined(target, tools, operation, tolerance);
    std::vector<TopoDS_Shape> all = tools;
    // The target goes first, and the compound keeps the order, so it is the front again after
    // scaling. In one compound, all shapes also share one history.
    all.insert(all.begin(), target);
    const Changed large = scaled(compound_of(all), millimetres);
    all.clear();
    for (TopoDS_Iterator x(large.shape); x.More(); x.Next()) all.push_back(x.Value());
    // The tolerance is a length and must grow along: 0.00001 metres become 0.01 millimetres.
    Combined c = combined(all.front(), {all.begin() + 1, all.end()}, operation, tolerance * millimetres);
    if (c.outcome != Cut::done) return c;
    const Changed small = scaled(c.result.shape, 1 / millimetres);
    // Each merge continues where the last one ended: from the given shapes to the large ones,
    // through the operation, and back to the small ones. In another order the links would not
    // meet.
    large.history->Merge(c.result.history);
    large.history->Merge(small.history);
    c.result = {small.shape, large.history};
    return c;
}

Combined cut_solid(const TopoDS_Shape& solid, const Faces& sheet, Side keep, double tolerance) {
    TopTools_ListOfShape mine, others;
    mine.Append(solid);
    for (const TopoDS_Face& f : sheet) others.Append(f);
    const Crossings crossings(mine, others, tolerance);
    BRepAlgoAPI_Splitter split(crossings);
    split.SetArguments(mine);
    split.SetTools(others);
    Combined c = finished(split, tolerance, true);
    // The sheet's faces as the cut left them, still turned like the sheet; the pieces hold these
    // same faces, so they can be compared.
    const Faces cuts = images(c.result.history, sheet);
    std::vector<TopoDS_Shape> kept;
    bool met = false;
    for (const TopoDS_Shape& piece : solids_of(c.result.shape)) {
        Side side = Side::none;
        for (const TopoDS_Face& f : faces_of(piece))
            for (const TopoDS_Face& cut : cuts)
                if (f.IsSame(cut)) {
                    // An internal face has the same piece on both sides: the sheet ends within the
                    // solid and does not divide it.
                    if (f.Orientation() == TopAbs_INTERNAL) return {Cut::undivided, {}};
                    // With a level sheet facing up through a box, the lower piece has the cut as
                    // its top, facing up like the sheet, so it is behind. The upper piece has it
                    // turned down and is in front.
                    side = f.Orientation() == cut.Orientation() ? Side::behind
                                                                : Side::front; // the solid's normals point out
                }
        met |= side != Side::none;
        // A piece without a cut face of its own, such as another lump of the body, is judged by
        // where it lies.
        if (side == Side::none) side = side_of_lump(faces_of(piece), sheet);
        if (side == keep) kept.push_back(piece);
    }
    // Asked before the test for nothing left, since a sheet that misses the solid may leave the
    // list empty as well.
    if (!met) return {Cut::apart, {}};
    if (kept.empty()) return {Cut::nothing_left, {}};
    c.result.shape = body_of_solids(kept);
    return c;
}
} // namespace KYR::Shape
