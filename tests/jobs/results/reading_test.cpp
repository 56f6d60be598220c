// Scripts read what a weld has made and what is written on it, and write on it themselves.
#include "scripted.h"

TEST_F(Scripted, SetsALegThroughItsExpressionAndReadsTheWeld) {
    weld_the_tee();
    // The legs start at 5, so the volume is 5 * 5 / 2 * 100 = 1250, and at 6 it is 1800. The
    // corner of the section stays at Y 44, Z 10, which puts the centroid a third of a leg away, at
    // 46 and 12. The three edges of length 100 run along X. Undoing to the mark must bring back
    // both the body and the attribute.
    EXPECT_EQ(run("tee.prt", R"(
        var weld = named("SPW1"), body = weld.GetBodies()[0], expressions = weld.GetExpressions();
        print(expressions.map(function (e) { return e.Name; }));
        session.SetUndoMark(true, "leg");
        expressions[0].Expression.SetValue(6);
        QVOpen.Update.Run();
        print(["First Leg", "Segment Length", "Weld Volume"].map(function (t) { return round(weld.GetUserAttribute(t)); }));
        print(round(body.GetVolume()), xyz(body.GetCentroid()), xyz(body.GetBox().Min), xyz(body.GetBox().Max));
        var long = body.GetEdges().filter(function (e) { return round(e.GetLength()) === 100; });
        print(long.length, round(Math.abs(long[0].GetStartPoint().X - long[0].GetEndPoint().X)));
        print(weld.GetFeatureType(), weld.GetDiagnostics().length, weld.GetParents().length);
        print(weld.GetChildren()[0].GetMembers()[0] === weld, code(function () { weld.EditInDialog(); }));
        session.UndoToMark("leg");
        print(round(body.GetVolume()), weld.GetUserAttribute("First Leg"));
    )"),
              "First Leg,Distance from start,Distance from end\n6,100,1800\n1800 75 46 12 25 44 10 125 50 16\n3 100\n"
              "FILLET_WELD 0 2\ntrue 205\n1250 5\n");
    // The script undid its change of leg, so the part it leaves has the first volume again, not
    // 1800.
    EXPECT_HOLDS(listing("out.prt"), "1250 mm3  body O");
    EXPECT_HOLDS(seam("show tee.prt --edges").out, "O3/E(F.3|F.5)");
    // Edge names show up only when --edges asks for them.
    EXPECT_EQ(listing("tee.prt").find("/E("), std::string::npos);
}

TEST_F(Scripted, WritesAttributesUnlessTheyAreLocked) {
    weld_the_tee();
    // What is written on the weld is read from its body, and undo restores a deleted value. Code
    // 211 refuses to change or delete the locked volume, which stays 1250, while NaN, an empty
    // title and an object as value give 670156. A script has one type of number, so a new
    // attribute becomes whole for 3 and real for 2.5, but an existing one keeps its type: A2 is
    // still of type 4 after it is given 4.
    EXPECT_EQ(run("tee.prt", R"(
        var weld = named("SPW1"), body = weld.GetBodies()[0];
        weld.SetUserAttribute("WELD_ID", "A7");
        print(body.GetUserAttribute("WELD_ID"));
        session.SetUndoMark(true, "removal");
        weld.DeleteUserAttribute("WELD_ID");
        print(body.HasUserAttribute("WELD_ID"), body.GetUserAttribute("WELD_ID"));
        session.UndoToMark("removal");
        print(body.GetUserAttribute("WELD_ID"));

        print(code(function () { weld.SetUserAttribute("Weld Volume", 1); }),
              code(function () { weld.DeleteUserAttribute("Weld Volume"); }), round(weld.GetUserAttribute("Weld Volume")),
              code(function () { weld.SetUserAttribute("Gap", NaN); }), code(function () { weld.SetUserAttribute("", 1); }),
              code(function () { weld.SetUserAttribute("Plate", part); }));

        var edge = QVOpen.find('O3/E(F.3|F.5)');
        [true, 3, 2.5, "text", null].forEach(function (value, i) { edge.SetUserAttribute("A" + i, value); });
        edge.SetUserAttribute("A2", 4); // stays a real
        print(edge.GetUserAttributes().map(function (a) { return a.Type + "=" + a.Value; }));
    )"),
              "A7\nfalse null\nA7\n211 211 1250 670156 670156 670156\n2=true,3=3,4=4,5=text,1=null\n");
}

TEST_F(Scripted, AttributesOfFacesAndEdgesOutliveSavingAndARebuild) {
    weld_the_tee();
    // The real setter is named outright because a plain SetUserAttribute would store a whole
    // number, such as the length 100, as a whole attribute. Each face and edge carries its own
    // measure, which later tells whether it is still the same one.
    run("tee.prt", R"(
        var body = named("SPW1").GetBodies()[0];
        body.GetFaces().forEach(function (f) { f.SetRealUserAttribute("Area", f.GetArea()); });
        body.GetEdges().forEach(function (e) { e.SetRealUserAttribute("Length", e.GetLength()); });
        if (!part.GetIsmodified()) throw "the part has changed";
    )");
    // The next run has to open the saved result, not the model still in memory. A missing out.prt
    // makes the rename throw and so fails the test here.
    std::filesystem::rename(dir / "out.prt", dir / "marked.prt");
    // Doubling the legs from 5 to 10 gives each object a known ratio to its stored measure. The
    // two triangular ends grow fourfold, from 12.5 to 50, and the three long faces twofold. The
    // three long edges keep their length, and the six edges of the ends double. An attribute that
    // moved to another kind of face or edge would spoil these ratios.
    EXPECT_EQ(run("marked.prt", R"(
        named("SPW1").GetExpressions()[0].Expression.SetValue(10);
        QVOpen.Update.Run();
        var body = named("SPW1").GetBodies()[0];
        print(body.GetFaces().map(function (f) { return round(f.GetArea() / f.GetUserAttribute("Area")); }).sort());
        print(body.GetEdges().map(function (e) { return round(e.GetLength() / e.GetUserAttribute("Length")); }).sort());
    )"),
              "2,2,2,4,4\n1,1,1,2,2,2,2,2,2\n");
}

TEST_F(Scripted, AttributesOfAPlateOutliveItsReplacement) {
    seam("new " + tee + " tee.prt");
    // The script names the replacement without a folder, so a copy has to lie beside the part.
    std::filesystem::copy(tee, dir / "tee.step");
    // A body, a face and an edge each store their own name, so a value that lands on the wrong
    // object after the replacement is noticed, not just one that is lost.
    EXPECT_EQ(run("tee.prt", R"(
        var marked = ['O3', 'O3/F.4', 'O3/E(F.4|F.5)'];
        marked.forEach(function (name) { QVOpen.find(name).SetUserAttribute("Was", name); });
        QVOpen.PlateCollection(part).Replace("tee.step");
        print(marked.map(function (name) { return QVOpen.find(name).GetUserAttribute("Was") === name; }));
    )"),
              "true,true,true\n");
}

TEST_F(Scripted, MeasuresInTheUnitsOfThePart) {
    weld_the_tee("--inch", "0.25");
    // The results are in inches. The section is 0.25 * 0.25 / 2 = 0.03125 square inches and the
    // weld is 100 mm long, so multiplying the volume by 25.4 once converts the length alone and
    // gives 3.125.
    EXPECT_EQ(run("tee.prt", R"(
        var weld = named("SPW1"), body = weld.GetBodies()[0];
        print(round(body.GetVolume() * 25.4), round(body.GetCentroid().X * 25.4), round(body.GetBox().Max.X * 25.4),
              Math.round(weld.GetUserAttribute("Segment Length") * 25.4));
    )"),
              "3.125 75 125 100\n");
}

TEST_F(Scripted, ReachesPropertiesByNameAndJournalsOnlyTheWrites) {
    weld_the_tee();
    // Names match regardless of case and underscores, as first_leg and VALUE show, but a hyphen
    // does not match: reading first-leg gives undefined and setting it fails. setProperties passes
    // over a name it does not know, whereas setProperty refuses it with 670156, as it does a null
    // leg or a text for a logical value. Given a class name in place of an object, getProperties
    // lists the properties with null values.
    EXPECT_EQ(run("tee.prt", R"(
        var b = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(named("SPW1"));
        QVOpen.setProperty(QVOpen.getProperty(b, "first_leg"), "VALUE", 6);
        QVOpen.setProperties(b, {FieldWeld: true, Unknown: 1});
        var all = QVOpen.getProperties(b);
        print(all.FieldWeld, Object.keys(all)[0], all.Uparameter1, QVOpen.getProperty(b, "first-leg"),
              QVOpen.getProperties("QVOpen.Weld.FilletBuilder").FieldWeld);
        print([["first-leg", 1], ["FirstLeg", null], ["FieldWeld", "yes"], ["SeedFace1", b.GetSeedface1()]].map(function (a) {
            return code(function () { QVOpen.setProperty(b, a[0], a[1]); });
        }), code(function () { QVOpen.getProperty(null, "Name"); }));
        try { QVOpen.setProperty(b, "SeedFace1", null); } catch (e) { print(e.message.split(".")[0]); }
        b.Commit();
        b.Destroy();
    )"),
              "true ExtendEdges undefined undefined null\n670156,670156,670156,671119 68\n"
              "Seed Face is set automatically during selection\n");
    // The leg of 6 reached the weld through Commit, and the refused writes after it left it alone:
    // 6 * 6 / 2 * 100 = 1800.
    EXPECT_HOLDS(listing("out.prt"), "1800 mm3");
    EXPECT_HOLDS(read("journal.js"), ".SetFieldweld(true)");
    // getProperties did read this property, yet the journal must hold no call for it.
    EXPECT_EQ(read("journal.js").find("GetFieldweld"), std::string::npos);
}

TEST_F(Scripted, MovesAFilletWithItsPlatesAndNotAlone) {
    weld_the_tee();
    // The weld or its child without the plates is refused with 212. The mirrored matrix has
    // determinant -1, so it is no rotation and gives 670156, as does a null in the list. The
    // centroid printed next shows that none of these moved anything. With the plates included, the
    // quarter turn takes X, Y to -Y, X and the shift adds 7 to Z, so 75, 45.6667, 11.6667 becomes
    // -45.6667, 75, 18.6667.
    EXPECT_EQ(run("tee.prt", R"(
        var weld = named("SPW1"), plates = weld.GetParents(), up = {X: 0, Y: 0, Z: 7};
        var turned = {Xx: 0, Xy: 1, Xz: 0, Yx: -1, Yy: 0, Yz: 0, Zx: 0, Zy: 0, Zz: 1};
        var mirrored = {Xx: 0, Xy: 1, Xz: 0, Yx: 1, Yy: 0, Yz: 0, Zx: 0, Zy: 0, Zz: 1};
        print([[[weld], turned], [weld.GetChildren(), turned], [plates, mirrored], [[null], turned]].map(function (a) {
            return code(function () { features().Move(a[0], up, a[1]); });
        }), xyz(weld.GetBodies()[0].GetCentroid()));
        features().Move(plates.concat(weld), up, turned);
        print(xyz(weld.GetBodies()[0].GetCentroid()), round(weld.GetUserAttribute("Weld Volume")));
    )"),
              "212,212,670156,670156 75 45.6667 11.6667\n-45.6667 75 18.6667 1250\n");
}

TEST_F(Scripted, ReadsTheSymbolOfAWeldWhichHasTheSpaceFactorOfItsPart) {
    weld_the_tee();
    // The factor is set on the part before the builder makes the symbol, which then reports 2.5
    // without being given it. The symbol is fetched between Commit and Destroy and stays usable
    // once the builder is gone. The === comparisons require the same script object whichever way
    // it is reached. A factor of zero is refused.
    EXPECT_EQ(run("tee.prt", R"(
        var annotations = QVOpen.Annotations.AnnotationManager(part), weld = named("SPW1");
        annotations.SetSpacefactor(2.5);
        var b = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(weld);
        b.SetAssignweldpmi(true);
        b.Commit();
        var symbol = b.GetPmi();
        b.Destroy();
        symbol.SetName("Note");
        print(symbol === annotations.GetContents()[0], symbol.GetWeld() === weld.GetChildren()[0], symbol.GetSpacefactor(),
              symbol.GetLeaders()[0].Object.GetBody() === symbol.GetAssociatedObjects()[0],
              code(function () { annotations.SetSpacefactor(0); }));
    )"),
              "true true 2.5 true 670156\n");
}
