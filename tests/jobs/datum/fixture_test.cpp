// A fixture says the same throughout: on the panel, in the table, on a new panel and on the mirrored one.
#include "panels.h"
#include <GC_MakeArcOfCircle.hxx>

namespace {
using namespace panels;

// A skin 0.8 thick. At y = 0 it is folded over, out to y = -1.4; from y = 80 it bends up to a trimmed edge. With a hole
// round (71.3, 50) and a slot from (150, 50) to (164.2, 50), 8.4 wide.
TopoDS_Shape door(double length) {
    // Profile points are pairs of y and z in the plane x = 0, and the prism then runs along +x.
    const auto at = [](double y, double z) { return mm(0, y, z); };
    // The arc leaves y = 80 along +y, so it joins the flat skin without a kink. Its radius follows
    // from the 123.3 run and 17 rise: (123.3² + 17²) / 34 = 455.6. At the trimmed edge it
    // therefore slopes by 123.3 / 455.6 = 0.27, and the upper normal there is (0, -0.27, 0.96),
    // which goes_round expects. The argument z shifts the whole arc, so 0 gives the upper side and
    // -0.8 the lower.
    const auto rising = [&](double z) {
        return BRepBuilderAPI_MakeEdge(GC_MakeArcOfCircle(at(80, z), gp_Vec(0, 1, 0), at(203.3, z + 17)).Value())
            .Edge();
    };
    BRepBuilderAPI_MakeWire profile;
    // The order matters, as MakeWire::Add takes an edge only if it meets the wire built so far.
    // The edges run round the section: outer bend of radius 1.4, upper side, trimmed edge, lower
    // side, inner bend of radius 0.6, and the 9 mm return underneath.
    for (const TopoDS_Edge& edge : {arc(at(0, -2.8), at(-1.4, -1.4), at(0, 0)), line(at(0, 0), at(80, 0)), rising(0),
                                    line(at(203.3, 17), at(203.3, 16.2)), rising(-0.8), line(at(80, -0.8), at(0, -0.8)),
                                    arc(at(0, -0.8), at(-0.6, -1.4), at(0, -2)), line(at(0, -2), at(9, -2)),
                                    line(at(9, -2), at(9, -2.8)), line(at(9, -2.8), at(0, -2.8))})
        profile.Add(edge);
    // mm() has already turned the profile into metres, so the length must be scaled as well.
    TopoDS_Shape shape =
        BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(profile.Wire()), gp_Vec(length * 1e-3, 0, 0)).Shape();
    // Half circles of radius 4.2 close the slot, which reaches from x = 145.8 to 168.4 and so has
    // its middle at 157.1, where the pin datum is expected.
    const TopoDS_Wire slot =
        BRepBuilderAPI_MakeWire(line(mm(150, 45.8, -1.5), mm(164.2, 45.8, -1.5)),
                                arc(mm(164.2, 45.8, -1.5), mm(168.4, 50, -1.5), mm(164.2, 54.2, -1.5)),
                                line(mm(164.2, 54.2, -1.5), mm(150, 54.2, -1.5)),
                                arc(mm(150, 54.2, -1.5), mm(145.8, 50, -1.5), mm(150, 45.8, -1.5)));
    // Both tools run from z = -1.5 to 7.5, past both sides of the skin (-0.8 to 0), so no tool
    // face coincides with a skin face.
    for (const TopoDS_Shape& tool :
         {disc(mm(71.3, 50, -1.5), 5.15, 9),
          TopoDS_Shape(BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(slot), gp_Vec(0, 0, 0.009)))})
        shape = BRepAlgoAPI_Cut(shape, tool).Shape();
    return shape;
}

// The script needs u, the length of a millimetre in part units, to be defined before print_all is
// called. The image of a point has y' = -200 * u - y, so y = 50 mm goes to -250 mm, and a
// direction just changes the sign of its y. Multiplying the toFixed text by 1 drops trailing
// zeros, so 157.100 reads 157.1 and a tiny negative value reads 0. The lines are sorted to make
// the order of the features irrelevant.
constexpr char listed[] = R"(
    function fixture() { // kind, place and direction of each, and where its image in y = -100 mm must be
        return features().GetContents().filter(function (f) {
            return f.HasUserAttribute("Datum Type") || f.HasUserAttribute("Measurement Type");
        }).map(function (f) {
            var datum = f.HasUserAttribute("Datum Type"), m = datum ? null : f.GetCoordinateSystems()[0].GetOrientation();
            var p = ["X_Pos", "Y_Pos", "Z_Pos"].map(function (t) { return f.GetUserAttribute(t); });
            var d = datum ? ["X", "Y", "Z"].map(function (a) { return f.GetUserAttribute("AXIS_DIRECTION_" + a); })
                          : [m.Zx, m.Zy, m.Zz];
            function say(p, d) {
                return f.GetUserAttribute(datum ? "Datum Type" : "Measurement Type") + " at " +
                       p.map(function (x) { return x.toFixed(3) * 1; }).join(" ") + " along " +
                       d.map(function (x) { return x.toFixed(2) * 1; }).join(" ");
            }
            return {id: f.GetUserAttribute("ID"), own: say(p, d), image: say([p[0], -200 * u - p[1], p[2]], [d[0], -d[1], d[2]])};
        });
    }
    function print_all(which) { print(fixture().map(function (f) { return f.id + " " + f[which]; }).sort().join("\n")); }
)";
// Faces are picked by size and place. Of those reaching above z = 16, only the upper curved one
// has its top at 17, its bottom above -0.1 and more than 99 x 99 of area: the trimmed edge is too
// small, the end faces reach down to -2.8, and the underside stops at 16.2. The fold is the outer
// bend, since the inner one goes no further than y = -0.6. Areas scale with u * u. A grid of 60
// puts planes at x = 60 and 120, where goes_round looks for points.
constexpr char made[] = R"(
    var b = components.length ? body(0) : body();
    function high(y, z) { return function (p) { return near(p.Y, y * u) && near(p.Z, z * u); }; }
    function largest(faces) { return faces.reduce(function (a, f) { return f.GetArea() > a.GetArea() ? f : a; }); }
    function hole(x, half) {
        return edges(function (p) { return Math.abs(p.X - x * u) < half * u && Math.abs(p.Y - 50 * u) < 9 * u && near(p.Z, 0); }, b);
    }
    finish(centred(hole(71.3, 9)));
    finish(centred(hole(157.1, 12)));
    finish(surface(faceAt(0, b), at(20.4 * u, 30.6 * u, 9 * u)));
    function measure(faces, path, type) {
        var m = pattern(faces, path);
        m.SetGridincrement(60 * u);
        m.SetType(type);
        finish(m);
    }
    var up = b.GetFaces().filter(function (f) { return f.GetBox().Max.Z > 16 * u; });
    var skin = up.filter(function (f) { return near(f.GetBox().Max.Z, 17 * u) && f.GetBox().Min.Z > -0.1 * u && f.GetArea() > 99 * u * u * 99; })[0];
    var fold = b.GetFaces().filter(function (f) { return near(f.GetBox().Min.Y, -1.4 * u) && f.GetBox().Max.Y < 0.1 * u; })[0];
    measure([skin], edges(high(203.3, 17), b), P.Types.TrimAndSurface);
    measure([faceAt(0, b), fold], edges(high(0, 0), b), P.Types.HemAndSurface);
)";

class Fixture : public OnPanels {
  protected:
    // Text, because it's pasted into the scripts as an expression. It must be set before
    // goes_round and agree with the units the part was created in.
    std::string unit = "1"; // how much of it a millimetre is
    std::string all(const std::string& part, const std::string& which = "own") const {
        // list.js is overwritten on each call. The definition of u precedes the call that uses it.
        write("list.js", basics() + "var u = " + unit + ";" + listed + "print_all('" + which + "');");
        return seam("run list.js " + part).out;
    }
    Outcome example(const std::string& script, const std::string& arguments) const {
        return seam("run " + in_tree("app/scripts/" + script + ".js") + " " + arguments);
    }
    // Returns void because the ASSERT macros inside leave by a plain return. Needs door.prt to
    // exist and unit to match it.
    void goes_round() const {
        // Copied before any fixture is made, so new.prt is the bare panel that the import fills.
        std::filesystem::copy_file(dir / "door.prt", dir / "new.prt");
        job("door.prt", "var u = " + unit + ";" + made);
        keep_as("made");
        const std::string first = all("made.prt");
        // The fixed numbers are millimetres. In inches only the agreement between the parts is
        // checked.
        if (unit == "1") {
            EXPECT_HOLDS(first, "DAT2 Datum Pin at 157.1 50 0 along 0 0 -1\n");
            EXPECT_HOLDS(first, "Measurement Trim at 60 203.3 17 along 0 -0.27 0.96\n");
            EXPECT_HOLDS(first, "Measurement Hem at 120 -1.4 -1.4 along 0 -1 0\n");
        }

        // On the same panel nothing is in doubt, and nothing changes.
        Outcome o = example("reconnect", "made.prt all -o same.prt");
        EXPECT_EQ(o.out.find("review"), std::string::npos) << o.out << o.err;
        EXPECT_EQ(all("same.prt"), first);

        // Each import reads new.prt and writes it back, so the measurements are added to the
        // datums already there.
        for (const std::string kind : {"datums", "measurements"}) {
            ASSERT_EQ(example("export", "made.prt " + kind + ".csv " + kind).status, 0);
            ASSERT_EQ(example("import", "new.prt " + kind + ".csv -o new.prt").status, 0);
        }
        // Compared once straight after the import and again after reconnecting, so that a shift in
        // either step shows up.
        EXPECT_EQ(all("new.prt"), first);
        o = example("reconnect", "new.prt all -o new.prt");
        EXPECT_EQ(o.out.find("review"), std::string::npos) << o.out << o.err;
        EXPECT_EQ(o.out.find("missing"), std::string::npos) << o.out << o.err;
        EXPECT_EQ(all("new.prt"), first);

        // The plane's place is given in part units: -100 / 25.4 = -3.937...
        const std::string y = unit == "1" ? "-100" : "-3.93700787401575";
        o = example("mirror", "made.prt 0 " + y + " 0 0 1 0 -o mirrored.prt");
        EXPECT_EQ(o.status, 0) << o.err;
        const std::string images = all("made.prt", "image"), both = all("mirrored.prt");
        std::istringstream lines(images);
        // The ID is cut off, as the image needn't carry that of its original. The line end is kept
        // so that a longer last number can't pass for a match.
        for (std::string line; std::getline(lines, line);) EXPECT_HOLDS(both, line.substr(line.find(' ')) + '\n');
        // Twice as many lines means that the originals are still there, each image was added once
        // and nothing else came along.
        EXPECT_EQ(std::ranges::count(both, '\n'), 2 * std::ranges::count(images, '\n'));
    }
};
} // namespace

TEST_F(Fixture, SaysTheSameFromThePanelToTheProbe) {
    panel("door", door(243.7));
    goes_round();
}
// The unit is set by hand to go with the --inch option; neither follows from the other.
TEST_F(Fixture, SaysTheSameInInches) {
    unit = "1 / 25.4";
    panel("door", door(243.7), "--inch");
    goes_round();
}
// The placement is left at its default and the unit at 1, so the same fixed numbers are checked as
// for the single panel.
TEST_F(Fixture, SaysTheSameOfAComponent) {
    assembly("door", {{"skin", door(243.7)}});
    goes_round();
}
