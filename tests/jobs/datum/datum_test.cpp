// Datum pins and surfaces, from a script to the part file.
#include "tests/jobs/datum/panels.h"
#include <BRepAlgoAPI_Fuse.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <regex>

using namespace panels;

namespace {
class Datums : public OnPanels {
  protected:
    // Each test starts with a plate.prt of 200 by 100 by 2, with openings round x = 40, 100 and
    // 150 at y = 50.
    void SetUp() override { panel("plate", plate()); }
    // The shifts are in metres, so the sheets touch: C fills z = 6 to 8, B 8 to 10 and A 10 to 12.
    // Tests that use the stack therefore pick the top of A with faceAt(12, body(0)). B is a blank
    // without openings.
    void stack() const {
        const auto blank = [] { return box(mm(0, 0, 0), mm(200, 100, 2)); };
        assembly("stack", {{"A", plate(), get_translation_matrix(0, 0, 0.01)},
                           {"B", blank(), get_translation_matrix(0, 0, 0.008)},
                           {"C", plate(), get_translation_matrix(0, 0, 0.006)}});
    }
};
} // namespace

TEST_F(Datums, APinStandsInTheMiddleOfItsOpening) {
    // The volume 785.3982 is that of a cylinder of radius 5 and height 10. The cone has pi * 9 *
    // 12 / 3 = 113.0973; it starts 4 above the face at z = 2, hence at 6, and its centroid lies 12
    // / 4 = 3 lower. DAT4 is this cone, whose name is not printed. InitializeAxis fails for the
    // last two openings, yet both can be committed: the pin then stands in the middle of the box
    // round its edges, for the pair at (35 + 160) / 2 = 97.5.
    EXPECT_EQ(job("plate.prt", R"(
        var hole = finish(centred(opening(40, 2)));
        print(datum(hole), round(hole.GetBodies()[0].GetVolume()), values(hole, ["Datum Type", "CONTROL_K_DIRECTION"]));
        print(datum(finish(centred(opening(150, 2)))));
        print(datum(finish(centred(opening(150, 0)))));

        var b = centred(opening(40, 2));
        b.SetSolidtype(W.DatumCommonBuilder.SolidTypes.Cone);
        b.SetCustomradius(3);
        b.SetCustomabovelength(4);
        b.SetCustomtotallength(12);
        var cone = finish(b).GetBodies()[0];
        print(round(cone.GetVolume()), round(cone.GetCentroid().Z));

        b = pin(opening(100, 2));
        print(code(function () { b.InitializeAxis(); }), datum(finish(b)));
        b = pin(opening(40, 2).concat(opening(150, 2))); // arcs end their box at 35 and at 160
        print(code(function () { b.InitializeAxis(); }), datum(finish(b)));)"),
              "DAT1 | 40 50 2 | 0 0 -1 | I:J 785.3982 Datum Pin 0\n"
              "DAT2 | 150 50 2 | 0 0 -1 | I:J\n"
              "DAT3 | 150 50 0 | 0 0 1 | I:J\n"
              "113.0973 3\n" // a quarter of its height from the open end at z = 6
              "3630155 DAT5 | 100 50 2 | 0 0 -1 | I:J\n"
              "3630155 DAT6 | 97.5 50 2 | 0 0 -1 | I:J\n");
    EXPECT_HOLDS(listing("out.prt"), "at 40 50 2");
    EXPECT_HOLDS(listing("out.prt"), "icon suppress_hole");
}

TEST_F(Datums, ASurfaceSnapsToTheGridAndLiesOnItsFace) {
    // Coordinates snap to whole millimetres, 20.4 to 20, 30.6 to 31 and -7.5 to -8, and the height
    // comes from the face, whatever Z was picked. MoveMinimumDistance then brings the point at x =
    // -8 back to the nearest place on the plate, its border at x = 0. The direction points into
    // the metal: down from the top face, up from the lower one.
    EXPECT_EQ(
        job("plate.prt", R"(
        print(datum(finish(surface(faceAt(2), at(20.4, 30.6, 9)))));
        print(datum(finish(surface(faceAt(0), at(20.4, 30.6, -9)))));
        var b = surface(faceAt(2), at(20.4, 30.6, 9));
        b.SetXcoordinate(-7.5); // beside the plate
        print(b.GetXcoordinate());
        b.MoveMinimumDistance();
        b.SetControlmethod(W.DatumCommonBuilder.ControlMethodTypes.UseSectionPlane);
        print(datum(finish(b)));)"),
        "DAT1 | 20 31 2 | 0 0 -1 | K\nDAT2 | 20 31 0 | 0 0 1 | K\n-8\nDAT3 | 0 31 2 | 0 0 -1 | USE_PLANE_NORMAL\n");

    // The ball has a radius of 200. After snapping to 30 and 40 the height is the root of 40000 -
    // 900 - 1600 = 37500, which is 193.6492. The direction remains 0 0 -1 although the ball slopes
    // there.
    panel("ball", BRepPrimAPI_MakeSphere(0.2));
    EXPECT_EQ(job("ball.prt", "print(datum(finish(surface(body().GetFaces()[0], at(30.4, 40.3, 199)))));"),
              "DAT1 | 30 40 193.6492 | 0 0 -1 | K\n");

    // In an inch part the numbers fit a grid of 0.05: 1.02 goes to 1 and 2.03 to 2.05. The volume
    // is that of a cylinder of radius 0.197 and height 0.394, which are 5 and 10 mm rounded to
    // thousandths of an inch.
    panel("inch", plate(), "--inch");
    EXPECT_EQ(job("inch.prt", R"(
        var f = finish(surface(faceAt(2 / 25.4), at(1.02, 2.03, 1)));
        print(xyz(f.GetPoints()[0].GetCoordinates()), f.GetBodies()[0].GetVolume().toFixed(6));)"),
              "1 2.05 0.0787 0.048037\n");
}

TEST_F(Datums, AreDerivedAndMirrored) {
    // The mirror plane stands at x = 100, so x = 20 lands at 2 * 100 - 20 = 180. Only the direct
    // copy takes over the resting face and carries the attribute DERIVED; the mirrored one has no
    // face and counts as a datum of its own.
    EXPECT_EQ(job("plate.prt", R"(
        var source = finish(surface(faceAt(2), at(20.4, 30.6, 9)));
        function from(type) {
            var b = manager.CreateDatumSurfaceBuilder(null);
            b.GetDeriveddatum().SetValue(source);
            b.SetType(W.DatumSurfaceBuilder.Types[type]);
            b.SetMirrorplane(QVOpen.PlaneCollection(part).CreatePlane(at(100, 0, 0), at(1, 0, 0)));
            b.UpdateWithReferenceDatum();
            var faces = b.GetRestingface().GetObjects().length, f = finish(b);
            print(datum(f), faces, f.HasUserAttribute("DERIVED"));
        }
        from("Mirror");
        from("Direct");)"),
              "DAT2 | 180 31 2 | 0 0 -1 | K 0 false\nDAT3 | 20 31 2 | 0 0 -1 | K 1 true\n");
    EXPECT_HOLDS(listing("out.prt"), "icon infer_datum_plane");
}

// The slot runs along X in the plate, and along Y where that is turned: there a pin holds along X.
TEST_F(Datums, DerivedOnesLieOnTheirOwnUseOfAPlateAndHoldItThere) {

    // Without LeaveFreeAlongSlot a pin in this opening holds I:J, as
    // APinStandsInTheMiddleOfItsOpening shows. With it only J is left, the direction across the
    // slot.
    EXPECT_EQ(job("plate.prt", R"(
        var b = centred(opening(150, 2));
        b.LeaveFreeAlongSlot();
        print(datum(finish(b)));)"),
              "DAT1 | 150 50 2 | 0 0 -1 | J\n");
    keep_as("held");
    const std::string place = "{X: 400, Y: 50, Z: 0}, {X: 0, Y: 1, Z: 0}, {X: -1, Y: 0, Z: 0}";
    write("pair.js",
          "var p = QVOpen.PartCollection.Create('pair.prt', QVOpen.Part.Units.Millimeters), a = "
          "QVOpen.Assemblies.ComponentAssembly(p); a.AddComponent('held.prt', 'one', {X: 0, Y: 0, Z: 0}, {X: 1, Y: "
          "0, Z: 0}, {X: 0, Y: 1, Z: 0}); a.AddComponent('held.prt', 'two', " +
              place + "); p.Save();");
    ASSERT_EQ(seam("run pair.js").err, "");
    // Index 1 picks the datum as the second component shows it. The position 350 200 proves that
    // the derived pin lies on that use of the plate and not on the first.
    EXPECT_EQ(job("pair.prt", R"(
        var shown = W.Inventory.GetWelds(part)[1], b = manager.CreateDatumPinBuilder(null);
        b.GetDeriveddatum().SetValue(shown.Objects[0]);
        b.UpdateWithDerivedDatum();
        var f = finish(b);
        print(datum(f), f.GetDiagnostics().length);)"),
              "DAT2 | 350 200 2 | 0 0 -1 | I 0\n");
}

TEST_F(Datums, SlavesComeAndGoWithTheirFlags) {
    // The normal (1, 0, 1) is stored at unit length, hence 0.7071. It must outlast the edit that
    // takes the plane away, since the plane is made from it again when the flag returns. Name and
    // body stay as they are through all three edits.
    EXPECT_EQ(job("plate.prt", R"(
        var b = surface(faceAt(2), at(20, 30, 9));
        b.SetSectionplanenormal(direction(1, 0, 1));
        var f = finish(b);
        function edit(on) {
            b = manager.CreateDatumSurfaceBuilder(f);
            b.SetCreateplane(on);
            b.SetCreatedirectionvector(on);
            b.SetCreatepoint(on);
            finish(b);
            print(types(), f.GetPoints().length, f.GetName(), values(f, ["PLANE_NORMAL_X"]));
        }
        edit(true);
        edit(false);
        edit(true);)"),
              "WELD_BODY_LOCATOR_SURFACE ABSOLUTE_DATUM_AXIS ABSOLUTE_DATUM_PLANE 1 DAT1 0.7071\n"
              "WELD_BODY_LOCATOR_SURFACE 0 DAT1 0.7071\n"
              "WELD_BODY_LOCATOR_SURFACE ABSOLUTE_DATUM_AXIS ABSOLUTE_DATUM_PLANE 1 DAT1 0.7071\n");
    // Removing the datum takes its axis, plane and point along. types() then gives an empty text,
    // so the line starts with the blank before the 0.
    EXPECT_EQ(next("remove(named('DAT1')); print(types(), part.GetPoints().length);"), " 0\n");
}

TEST_F(Datums, AnEditCountsOnlyWhenItIsCommittedAndCanBeUndone) {
    job("plate.prt", "finish(surface(faceAt(2), at(20, 30, 9)));");
    // A destroyed builder and a commit without changes must both leave the datum alone, so the
    // first line still says 20 30 2. The edit keeps the direction 0 0 -1 even on the lower face,
    // where a new surface would get 0 0 1. The last move turns Y to Z and Z to -Y and adds 5 along
    // X: (60, 30, 0) becomes (65, 0, 30), and the direction 0 0 -1 becomes 0 1 0.
    EXPECT_EQ(next(R"(
        var f = named("DAT1");
        function moved() {
            var b = manager.CreateDatumSurfaceBuilder(f);
            b.GetRestingface().ReplaceRules([rules.CreateFaceRule([faceAt(0)])]);
            b.SetXcoordinate(60);
            return b;
        }
        function say() { print(xyz(f.GetBodies()[0].GetCentroid()), datum(f)); }
        moved().Destroy();
        finish(manager.CreateDatumSurfaceBuilder(f));
        say();
        session.SetUndoMark(true, "move");
        finish(moved());
        say();
        session.UndoToMark("move");
        say();
        session.Redo();
        say();
        features().Move([f], at(5, 0, 0), {Xx: 1, Xy: 0, Xz: 0, Yx: 0, Yy: 0, Yz: 1, Zx: 0, Zy: -1, Zz: 0});
        say();)"),
              "20 30 2 DAT1 | 20 30 2 | 0 0 -1 | K\n60 30 0 DAT1 | 60 30 0 | 0 0 -1 | K\n"
              "20 30 2 DAT1 | 20 30 2 | 0 0 -1 | K\n60 30 0 DAT1 | 60 30 0 | 0 0 -1 | K\n"
              "65 0 30 DAT1 | 65 0 30 | 0 1 0 | K\n");
}

TEST_F(Datums, ASiteNamesTheIcon) {
    // The handler is asked for surfaces as well, where GetDatumpin gives nothing. It leaves those
    // requests untouched, and they keep the usual icon.
    write("icon.js", basics() + steps() + R"(
        W.CustomManager.AddDatumIconHandler(function (asked) {
            if (asked.GetDatumpin()) asked.SetIconname("pin_" + asked.GetDatumpin().GetName());
        });
        finish(centred(opening(40, 2)));
        finish(surface(faceAt(2), at(20, 30, 9)));)");
    const Outcome o = seam("run icon.js plate.prt -o out.prt");
    EXPECT_HOLDS(listing("out.prt"), "icon pin_DAT1") << o.err;
    EXPECT_HOLDS(listing("out.prt"), "icon pointonsurface");
}

TEST_F(Datums, WhatCannotBeADatumIsRefusedAndLeavesNothing) {
    stack();
    // Taken before any attempt, to compare with the part that is written after all of them have
    // failed.
    const std::string before = listing("stack.prt");
    // The codes come in the order of the attempts: a section plane tilted by only 4 degrees, a
    // second face on another sheet, a direction within the face, a grid of 0, no axis, and a
    // modeling tolerance of 0 and of -1. The spoiling call and the commit share one code(), so it
    // does not matter which of them refuses. The last pin has neither edges nor a radius, and its
    // message must name CustomRadius.
    EXPECT_EQ(job("stack.prt", R"(
        function refused(spoil) {
            var b = surface(faceAt(12, body(0)), at(20, 30, 20));
            print(code(function () { spoil(b); b.Commit(); }));
            b.Destroy();
        }
        refused(function (b) { b.SetSectionplanenormal(direction(Math.tan(4 * Math.PI / 180), 0, 1)); });
        refused(function (b) { b.GetRestingface().AddRule(rules.CreateFaceRule([faceAt(10, body(1))])); });
        refused(function (b) { b.GetDirectionaxis().SetDirection(at(1, 1, 0)); b.UpdateAxisData(); });
        refused(function (b) { b.SetGridsnaptolerance(0); b.SetXcoordinate(3); });
        refused(function (b) { b.SetDirectionaxis(null); });
        refused(function (b) { b.SetModelingtolerance(0); });
        print(code(function () {
            var pin = manager.CreateDatumPinBuilder(null);
            pin.GetBoundarycurve().ReplaceRules([rules.CreateEdgeRule(faceAt(12, body(0)).GetHoleEdges())]);
            pin.SetModelingtolerance(-1);
            pin.InitializeAxis();
        }));
        try { manager.CreateDatumPinBuilder(null).Commit(); } catch (e) { print(/CustomRadius/.test(e.message)); })"),
              "3630157\n3630159\n3630158\n670156\n670156\n674028\n674028\ntrue\n");
    EXPECT_EQ(listing("out.prt"), before);
}

TEST_F(Datums, NameThePartsThatTheyHold) {
    stack();
    // The part of the face comes first without being asked for, and the additional references
    // follow it.
    EXPECT_EQ(job("stack.prt", R"(
        var b = surface(faceAt(12, body(0)), at(20, 30, 20));
        b.GetAdditionalreferences().Set([components[1], components[2]]);
        var f = finish(b);
        print(datum(f), parts(f));
        finish(surface(faceAt(12, body(0)), at(40, 50, 20)));)"),
              "DAT1 | 20 30 12 | 0 0 -1 | K A B C\n");
    // The builder reads two references from the feature, B and C, without the datum's own A. The
    // first commit fails for want of a locator, the second because a plain body is among those
    // selected; A B C afterwards shows that the valid one was not changed either. The last commit
    // replaces the additional references of both datums instead of adding to them, and each keeps
    // its own A.
    EXPECT_EQ(next(R"(
        var f = named("DAT1"), b = manager.CreateLocatorReferenceBuilder();
        b.SetAdditionalReferenceFromFeature(f);
        print(b.GetAdditionalReferences().GetSize());
        b.GetAdditionalReferences().Set([components[2]]);
        print(code(function () { b.Commit(); }));
        b.GetSelectLocator().Set([f.GetBodies()[0], body(0)]);
        print(code(function () { b.Commit(); }), parts(f));
        b.GetSelectLocator().Set([f.GetBodies()[0], named("DAT2")]);
        finish(b);
        print(parts(f), parts(named("DAT2")));)"),
              "2\n670156\n670156 A B C\nA C A C\n");
}

TEST_F(Datums, FindTheirPanelAgainWhenItsFileIsReplaced) {
    stack();
    // The surface rests on the top of A and the pin in its hole at x = 40, while both also name
    // the two sheets below.
    job("stack.prt", R"(
        [surface(faceAt(12, body(0)), at(20, 30, 20)), centred(opening(40, 12, body(0)))].forEach(function (b) {
            // One is nearer to the middle of the hole than its rim, the other has a hole there, too.
            b.GetAdditionalreferences().Set([components[1], components[2]]);
            finish(b);
        });)");
    // The first pass replaces A.prt by a release under the same name. The second builds A2 and
    // puts its file in the place of A.prt, so the same path holds another part. It goes on from
    // the out.prt that the first pass saved.
    for (const std::string number : {"A", "A2"}) { // the next one has a new number
        std::filesystem::remove(dir / "A.prt");
        panel(number, plate(6));
        if (number != "A") std::filesystem::rename(dir / (number + ".prt"), dir / "A.prt");
        const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " out.prt all -o out.prt");
        EXPECT_TRUE(std::regex_search(o.out, std::regex("DAT2  C2/O2/E\\S+  saved"))) << o.out;
        // The new holes have a radius of 6, so length / 2 / pi tells whether the pin has the new
        // rim, and z = 12 that it is the upper one. The name of the part must follow the file, to
        // A2 in the second pass, while B and C stay.
        EXPECT_EQ(next(R"(
            var s = manager.CreateDatumSurfaceBuilder(named("DAT1")), p = manager.CreateDatumPinBuilder(named("DAT2"));
            print(s.GetRestingface().GetObjects().map(function (f) { return round(f.GetCentroid().Z); }), parts(named("DAT1")));
            print(p.GetBoundarycurve().GetObjects().map(function (e) {
                return round(e.GetLength() / 2 / Math.PI) + " " + round(e.GetStartPoint().Z);
            }), parts(named("DAT2")));)"),
                  "12 " + number + " B C\n6 12 " + number + " B C\n")
            << o.out << o.err;
    }
}

TEST_F(Datums, MoveWithTheirOwnPlateAndOnlyNameFurtherOnes) {
    // The floor lies right under the cover, or 407 to the side, where it shares no area with a
    // cover that ends at x = 201. The result must be the same.
    for (const double aside : {0., 407.}) { // which may lie anywhere
        // Only the top differs between the releases; the lower side stays at z = 10.
        const auto cover = [](double top) { return box(mm(0, 0, 10), mm(201, 93, top)); };
        assembly("pair", {{"cover", cover(11.7)}, {"floor", box(mm(aside, 0, 8), mm(aside + 251, 120, 10))}});
        job("pair.prt", R"(
            var b = surface(faceAt(11.7, body(0)), at(60, 40, 20));
            b.GetAdditionalreferences().Set([components[1]]);
            finish(b);)");
        std::filesystem::remove(dir / "cover.prt");
        panel("cover", cover(15.9));
        // The top rises from 11.7 to 15.9, which gives the 4.2. The datum keeps its x and y and
        // both names.
        EXPECT_HOLDS(seam("run " + in_tree("app/scripts/reconnect.js") + " out.prt project -o out.prt").out,
                     "moved 4.2 mm  saved");
        EXPECT_EQ(next("print(datum(named('DAT1')), parts(named('DAT1')));"),
                  "DAT1 | 60 40 15.9 | 0 0 -1 | K cover floor\n");
        for (const char* name : {"pair.prt", "cover.prt", "floor.prt"}) std::filesystem::remove(dir / name);
    }
}

TEST_F(Datums, APinKeepsItsHoleWhenThePanelMovesAndNeverTakesItsBorder) {
    assembly("top", {{"A", plate()}});
    job("top.prt", "finish(centred(opening(40, 2, body(0))));");
    keep_as("pinned");
    // Returns the output from the first mention of DAT1. If there is none, find gives npos, and
    // substr would throw for that; min turns it into the size and so into an empty text, which the
    // matches below then report.
    const auto reconnect = [&](const std::string& how) {
        const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " " + how + " -o out.prt");
        return o.out.substr(std::min(o.out.find("DAT1"), o.out.size()));
    };
    // The first group of both patterns is the rim that was found, and the second group of doubted
    // is the distance. Both have to match the whole text, so further lines after a saved pin count
    // as a failure.
    const std::string rim = "(C2/O2/E\\S+)", saved = "DAT1  " + rim + "  saved\n",
                      doubted = "DAT1  " + rim + "  (\\S+) mm off  left for review\n(.*\n)*this moves DAT1 .*\n(.*\n)*";
    std::smatch hole, now;
    const std::string before = reconnect("pinned.prt");
    ASSERT_TRUE(std::regex_match(before, hole, std::regex(saved))) << before;
    // Each move starts from pinned.prt again, so the distances do not add up. They go along the
    // sheet, and along the axis by a little and by far.
    for (const auto& [way, off] :
         {std::pair<std::string, const char*>{"35.3, 0, 0", "35.3"}, {"0, 0, 7.1", "7.1"}, {"0, 0, 60.2", "60.2"}}) {
        SCOPED_TRACE(way);
        job("pinned.prt", "QVOpen.Assemblies.ComponentAssembly(part).MoveComponent(components[0], at(" + way + "));");
        keep_as("moved");
        const std::string after = reconnect("moved.prt");
        ASSERT_TRUE(std::regex_match(after, now, std::regex(doubted))) << after;
        // The pin must be matched with the very rim it had before the panel moved, even though it
        // is only reported and not saved.
        EXPECT_EQ(now[1], hole[1]);
        EXPECT_EQ(now[2], off);
    }
    job("pinned.prt", "QVOpen.Assemblies.ComponentAssembly(part).MoveComponent(components[0], at(35.3, 0, 0));");
    keep_as("moved");
    // With all, the rim is connected although it is 35.3 off. The pin goes there only when its
    // axis is initialized anew: 40 + 35.3 = 75.3.
    reconnect("moved.prt all");
    EXPECT_EQ(
        next("var b = manager.CreateDatumPinBuilder(named('DAT1')); b.InitializeAxis(); print(datum(finish(b)));"),
        "DAT1 | 75.3 50 2 | 0 0 -1 | I:J\n");
    // Starts from the same moved.prt, since the run before wrote to out.prt. With project the
    // script moves the pin itself, and no edit is needed.
    EXPECT_HOLDS(reconnect("moved.prt project"), "  moved 35.3 mm  saved\n");
    EXPECT_EQ(next("print(datum(named('DAT1')));"), "DAT1 | 75.3 50 2 | 0 0 -1 | I:J\n");

    std::filesystem::remove(dir / "A.prt");
    // The new A has no opening at all. Its outer border is the only closed loop left on the face,
    // and the pin must stay without a plate rather than take that.
    panel("A", box(mm(0, 0, 0), mm(200, 100, 2)));
    EXPECT_HOLDS(reconnect("pinned.prt all"), "DAT1  ?  a plate is missing\n");
}

// Two holes of 10.4, 55.3 from each other. A new release lacks the first one, or has both 3.1 further on.
TEST_F(Datums, APinFollowsItsHoleAndNeverTakesThatOfAnother) {
    // The tool is 4 high and starts 1 below the sheet of 2, so it comes out on both sides and
    // leaves no skin.
    const auto drilled = [](std::initializer_list<double> holes) {
        TopoDS_Shape sheet = box(mm(0, 0, 0), mm(200, 100, 2));
        for (const double x : holes) sheet = BRepAlgoAPI_Cut(sheet, disc(mm(x, 50, -1), 5.2, 4)).Shape();
        return sheet;
    };
    assembly("top", {{"A", drilled({40, 95.3})}});
    job("top.prt", "[40, 95.3].forEach(function (x) { finish(centred(opening(x, 2, body(0)))); });");
    keep_as("pinned");
    // Where the first hole is gone, DAT1 has to stay at 40 although the hole of DAT2 is free to be
    // found 55.3 away. Where both have shifted, each pin follows its own: 40 + 3.1 = 43.1 and 95.3
    // + 3.1 = 98.4.
    for (const auto& [release, pins] :
         {std::pair{drilled({95.3}), "40 95.3\n"}, {drilled({43.1, 98.4}), "43.1 98.4\n"}}) {
        std::filesystem::remove(dir / "A.prt");
        panel("A", release);
        const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " pinned.prt all project -o out.prt");
        EXPECT_EQ(next("print(values(named('DAT1'), ['X_Pos']), values(named('DAT2'), ['X_Pos']));"), pins) << o.out;
    }
}

TEST_F(Datums, AndTrimPointsAreNamedWhereTheirPanelHasOtherSizes) {
    assembly("top", {{"A", box(mm(0, 0, 0), mm(200, 100, 2))}});
    // The filter finds the edge at y = 100: its ends add up to 200, those of the edges along Y to
    // 100, and those of the edge at y = 0 to 0. The two quoted names are passed on as arguments
    // below, without the line end that print adds.
    const std::string picks = job("top.prt", R"(
        var top = faceAt(2, body(0)), rim = top.GetEdges().filter(function (e) { return e.GetStartPoint().Y + e.GetEndPoint().Y > 199; });
        finish(surface(top, at(33, 47, 2)));
        print("'" + top.GetJournalidentifier() + "' '" + rim[0].GetJournalidentifier() + "'");)");
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o out.prt";
    ASSERT_EQ(seam(scripts + "measure.js out.prt " + picks.substr(0, picks.size() - 1) + " 140" + out).status, 0);
    std::filesystem::remove(dir / "A.prt");
    // The border moves by 7.1 and the top comes down by 1.3. The trim point on the edge is off by
    // both together, the root of 50.41 + 1.69, about 7.2, while the datum inside the face only
    // feels the 1.3.
    panel("A", box(mm(0, 0, 0), mm(200, 107.1, 0.7)));
    // The first run only tells, as it gets no output file. The second one projects and saves, so
    // it must start from the same unchanged out.prt.
    const Outcome off = seam(scripts + "reconnect.js out.prt"),
                  back = seam(scripts + "reconnect.js out.prt project" + out);
    EXPECT_TRUE(std::regex_search(off.out, std::regex("\nMEA4  C2/\\S+  7.2 mm off  "))) << off.out; // 7.1 and 1.3
    EXPECT_TRUE(std::regex_search(back.out, std::regex("DAT1  C2/\\S+  moved 1.3 mm  saved\n"))) << back.out;
    EXPECT_EQ(next("print(datum(named('DAT1')));"), "DAT1 | 33 47 0.7 | 0 0 -1 | K\n");
}

TEST_F(Datums, StayOnTheirSideOfABentSheet) {
    const TopoDS_Shape pipe = BRepAlgoAPI_Cut(disc(mm(0, 0, 0), 50, 200), disc(mm(0, 0, -1), 48, 202)).Shape();
    // The drill starts on the axis of the pipe and is 60 long, so it goes through the wall on the
    // side of +X alone. The hole then has two rims, one on the outside at x = 50 and one on the
    // inside at 48.
    const TopoDS_Shape drill = BRepPrimAPI_MakeCylinder(gp_Ax2(mm(0, 0, 100), gp::DX()), 0.008, 0.06);
    panel("pipe", BRepAlgoAPI_Cut(pipe, drill).Shape());
    job("pipe.prt", R"(
        var b = pin(edges(function (p) { return near(p.X, 50) && Math.abs(p.Z - 100) < 9; }));
        code(function () { b.InitializeAxis(); }); // the hole is not flat
        finish(b);)");
    const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " out.prt all -o out.prt");
    // Both edges of the rim must still start at 50. The inner rim is only 2 away and would give 48
    // or less.
    EXPECT_EQ(next(R"(
        var b = manager.CreateDatumPinBuilder(named("DAT1"));
        print(b.GetBoundarycurve().GetObjects().map(function (e) { return round(e.GetStartPoint().X); }));)"),
              "50,50\n")
        << o.out << o.err;
}

TEST_F(Datums, InAWorksetAPinGetsADesignFeature) {
    ASSERT_EQ(seam("run " + in_tree("app/scripts/workset.js") + " hull plate").status, 0);
    // The design feature is fetched once and asked again after the edit. Only its derived flag may
    // change, from false to true; the directions, the component and the ID stay.
    write("pin.js", basics() + steps() + R"(
        var f = finish(centred(opening(40, 2, QVOpen.find("C2/C2/O2"))));
        var design = QVOpen.PDM.CollaborativeDesign.GetDesignFeature(f);
        function say() {
            print(design.GetPdmClass(), ["control_direction", "controls_in_x_direction", "controls_in_z_direction",
                                         "axis_direction_z", "derived"].map(function (name) {
                return design.GetUserAttribute("Zrk0DesignFeature:zrk0" + name);
            }), design.GetConnectedComponent().GetJournalidentifier(), /^BIW_Locator/.test(f.GetUserAttribute("ID")));
        }
        say();
        var b = manager.CreateDatumPinBuilder(f);
        b.SetDerived(true);
        finish(b);
        say();)");
    const Outcome o = seam("run pin.js hull.prt -o hull.prt");
    EXPECT_EQ(o.out + o.err,
              "Zrk0PinDatum I:J,true,false,-1,false C2/C2 true\nZrk0PinDatum I:J,true,false,-1,true C2/C2 true\n");
}

TEST_F(Datums, InAWorksetASurfaceHoldsFurtherPanels) {
    // Lies directly under the plate, from z = -2 to 0, and becomes the component C2/C3 of the
    // workset.
    panel("under", box(mm(0, 0, -2), mm(200, 100, 0)));
    ASSERT_EQ(seam("run " + in_tree("app/scripts/workset.js") + " hull plate+under").status, 0);
    // The design feature is related to the panel of the face and to the additional one. An edit
    // that only changes X must keep both relationships.
    write("surface.js", basics() + steps() + R"(
        var b = surface(faceAt(2, QVOpen.find("C2/C2/O2")), at(20, 30, 9));
        b.GetAdditionalreferences().Add(QVOpen.find("C2/C3"));
        var f = finish(b), design = QVOpen.PDM.CollaborativeDesign.GetDesignFeature(f);
        function say() {
            print(design.GetPdmClass(), f.GetUserAttribute("X_Pos"),
                  design.GetRelationships().map(function (r) { return r.Component.GetJournalidentifier(); }).sort());
        }
        say();
        b = manager.CreateDatumSurfaceBuilder(f);
        b.SetXcoordinate(60);
        finish(b);
        say();)");
    const Outcome o = seam("run surface.js hull.prt -o hull.prt");
    EXPECT_EQ(o.out + o.err, "Zrk0SurfaceDatum 20 C2/C2,C2/C3\nZrk0SurfaceDatum 60 C2/C2,C2/C3\n");
}

TEST_F(Datums, TheExampleScriptPinsEveryHoleOfAFace) {
    const std::string script = "run " + in_tree("app/scripts/datum.js") + " plate.prt ";
    std::string top = job("plate.prt", "print(faceAt(2).GetJournalidentifier());");
    // print ends with a line feed, which would otherwise end up inside the quoted argument.
    top.pop_back();
    Outcome o = seam(script + "'" + top + "' -o out.prt");
    EXPECT_EQ(o.out + o.err, "DAT1  at 40 50 2  along 0 0 -1\n"
                             "DAT2  at 100 50 2  along 0 0 -1\n"
                             "DAT3  at 150 50 2  along 0 0 -1\n");
    // The pins go to a table and from there into the bare plate.prt. If reconnect then leaves none
    // of them in doubt, each one lies in an opening again.
    const std::string scripts = "run " + in_tree("app/scripts/"); // from a table they come into the same holes
    seam(scripts + "export.js out.prt pins.csv datums");
    seam(scripts + "import.js plate.prt pins.csv -o imported.prt");
    EXPECT_EQ(seam(scripts + "reconnect.js imported.prt").out.find("left for review"), std::string::npos);
    // With coordinates the same script places one surface datum instead of the pins, on the grid
    // as usual: 20.4 30.6 becomes 20 31.
    o = seam(script + "'" + top + "' 20.4 30.6 5 -o out.prt");
    EXPECT_EQ(o.out + o.err, "DAT1  at 20 31 2  along 0 0 -1\n");
}

TEST_F(Datums, NoPinStandsInWhatRisesFromItsFace) {
    // The boss reaches from z = 3 to 14 and so stands 8 above the top face. Its foot is a closed
    // inner loop of that face just like the rim of the hole, and only the hole at 121 31 may get a
    // pin.
    panel("bossed",
          BRepAlgoAPI_Fuse(BRepAlgoAPI_Cut(box(mm(0, 0, 0), mm(163, 71, 6)), disc(mm(121, 31, -1), 5, 8)).Shape(),
                           disc(mm(50, 35, 3), 9, 11))
              .Shape());
    std::string top = job("bossed.prt", "print(faceAt(6).GetJournalidentifier());");
    top.pop_back();
    EXPECT_EQ(seam("run " + in_tree("app/scripts/datum.js") + " bossed.prt '" + top + "' -o out.prt").out,
              "DAT1  at 121 31 6  along 0 0 -1\n");
}

TEST_F(Datums, APinHoldsOnlyAcrossASlotWhateverItsEnds) {
    const auto with_opening = [](const TopoDS_Shape& opening) {
        return BRepAlgoAPI_Cut(box(mm(0, 0, 0), mm(100, 100, 1.5)), opening).Shape();
    };
    // The pin holds across the longer side: 30.3 by 9.7 leaves X free and gives J, 7.1 by 25
    // leaves Y free and gives I. With equal sides, as in the square of 20.3, or in a circle there
    // is no free direction.
    const struct {
        const char* opening;
        TopoDS_Shape shape;
        const char* holds;
    } cases[] = {
        {"a slot along X with flat ends", box(mm(30, 40, -1), mm(60.3, 49.7, 3)), "J"},
        {"one along Y", box(mm(30, 40, -1), mm(37.1, 65, 3)), "I"},
        {"a square", box(mm(30, 40, -1), mm(50.3, 60.3, 3)), "I:J"},
        {"a circle", disc(mm(50, 50, -1), 7.3, 4), "I:J"},
    };
    for (const auto& [opening, shape, holds] : cases) {
        std::filesystem::remove(dir / "slotted.prt");
        panel("slotted", with_opening(shape));
        std::string top = job("slotted.prt", "print(faceAt(1.5).GetJournalidentifier());");
        top.pop_back();
        seam("run " + in_tree("app/scripts/datum.js") + " slotted.prt '" + top + "' -o slotted.prt");
        // Each sheet has a single opening, so the first feature with a datum type is the pin that
        // the script has just made.
        EXPECT_EQ(job("slotted.prt", "print(features().GetContents().filter(function (f) {"
                                     "return f.HasUserAttribute('Datum Type');"
                                     "})[0].GetUserAttribute('CONTROL_DIRECTION'));"),
                  std::string(holds) + "\n")
            << opening;
    }
}

// Whose rims are further away than plates are looked for.
TEST_F(Datums, PinsInWideOpeningsKnowTheirSheet) {
    // The rims are 21.3 and 77 away from the points where the pins stand, and there is no metal in
    // between.
    const TopoDS_Shape sheet =
        BRepAlgoAPI_Cut(BRepAlgoAPI_Cut(box(mm(0, 0, 0), mm(400, 200, 1.5)), disc(mm(60, 100, -1), 21.3, 4)),
                        disc(mm(250, 100, -1), 77, 4));
    panel("wide", sheet);
    const std::string scripts = "run " + in_tree("app/scripts/");
    std::string top = job("wide.prt", "print(faceAt(1.5).GetJournalidentifier());");
    top.pop_back();
    seam(scripts + "datum.js wide.prt '" + top + "' -o wide.prt");
    // Both pins have to be counted as well as passed; one that was overlooked would change the 2.
    EXPECT_EQ(seam(scripts + "advisor.js wide.prt report.xml").out, "2 checked: none fails\n");
    const std::string found = seam(scripts + "reconnect.js wide.prt -o wide.prt").out;
    // The whole output has to match, so neither pin may be reported as moved, off or without a
    // plate.
    EXPECT_TRUE(std::regex_match(found, std::regex("DAT1  \\S+  saved\nDAT2  \\S+  saved\n"))) << found;
}
