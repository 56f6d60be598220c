// Symbols of welds on drawings, and PMI symbols of joints in the model.
#include "tests/jobs/annotation/annotated.h"

using Symbols = Annotated;

TEST_F(Symbols, GoIntoTheViewThatShowsTheSectionOfAFillet) {
    weld_the_tee();
    // The weld runs along X, so Right shows its section, whatever the order of the views and
    // whether the feature or its faces are given. Without a view, or for a plate, there is no
    // symbol. SH1 is passed over for Front although it looks along X. The leader ends in the
    // middle of the sloping face, and the text stands 25 by 40 mm from there: 200 + 46.5 + 25 =
    // 271.5 and 100 + 12.5 + 40 = 152.5. In inches that distance is 0.9843 by 1.5748.
    EXPECT_EQ(job("tee.prt", R"(
        var weld = named("SPW1"), s = sheet(), place = at(200, 100, 0);
        var front = s.CreateView("Front", alongY, 1, place), right = s.CreateView("Right", alongX, 1, place);
        function tell(symbol) {
            var end = leader(symbol);
            print(end.View.GetName(), round(end.Point.Y), round(end.Point.Z), xyz(symbol.GetOrigin()), all());
        }
        print(draw([weld], []), draw([part.GetBodies()[0]], [front]), all());
        tell(draw([weld], [front, right]));
        tell(draw(weld.GetBodies()[0].GetFaces(), [right, front]));
        var oblique = s.CreateView("Oblique", axes(at(-0.8, 0.6, 0), Z, at(0.6, 0.8, 0)), 1, place);
        tell(draw([weld], [right, oblique]));
        print(leader(draw([weld], [front, s.CreateView("SH1", alongX, 1, O)])).View.GetName(), all());

        tell(draw([weld], [sheet(1).CreateView("Inches", alongX, 1, place)]));
        tell(draw([weld], [sheet(2, 2).CreateView("Halved", alongX, 2, place)]));
        var broken = s.CreateView("Broken", alongX, 1, O);
        broken.AddBrokenMember("Left", O, at(20, 60, 0), O);
        broken.AddBrokenMember("Middle", at(40, 0, 0), at(60, 60, 0), at(-20, 0, 0));
        tell(draw([weld], [broken]));

        session.SetUndoMark(true, "delete");
        remove(weld);
        print(all());
        session.UndoToMark("delete");
        print(all());
    )"),
              "undefined undefined 0\n"
              "Right 46.5 12.5 271.5 152.5 0 1\nRight 46.5 12.5 271.5 152.5 0 1\nRight 46.5 12.5 271.5 152.5 0 1\n"
              "Front 2\n"
              "Inches 46.5 12.5 247.4843 114.0748 0 3\nHalved 46.5 12.5 159 82.5 0 4\nMiddle 46.5 12.5 51.5 52.5 0 5\n"
              "0\n5\n");
}

TEST_F(Symbols, PointToTheComponentInWhichTheWeldWasPicked) {
    weld_the_tee();
    // The same part comes in twice, so its weld has two occurrences, and the leader has to hold
    // the one that was picked.
    assembly("pair", {"tee", "tee"});
    // The third component maps X to Y, Y to Z and Z to X. The level plane of the assembly, with
    // the normal Z, therefore has the normal 0 1 0 in the part, where the other two components
    // leave it at 0 0 1.
    EXPECT_EQ(job("pair.prt", R"(
        QVOpen.Assemblies.ComponentAssembly(part).AddComponent("tee.prt", "turned", at(0, 0, 90), Y, Z);
        var views = threeViews(), level = csys(X, Y);
        part.GetComponents().forEach(function (c) {
            var body = c.GetBodies()[2], label = labels([body], "[ID]", function (b) {
                b.SetPlanetype(Planes.UserDefined);
                b.SetUsercsys(level);
            })[0];
            print(leader(draw([body], views)).Object.GetBody() === body, normal(label));
        });)"),
              "true 0 0 1\ntrue 0 0 1\ntrue 0 1 0\n");
}

TEST_F(Symbols, GoWithTheirViewOrTheWholeDrawing) {
    weld_the_tee();
    // Each line gives the annotations and then the views. The broken view takes its member and its
    // symbol with it, hence 3 3 becomes 2 1. Deleting the sheet takes the other view and symbol,
    // and the label in the model is what remains. One undo brings back both deletions.
    EXPECT_EQ(job("tee.prt", R"(
        var weld = named("SPW1"), s = sheet(), views = ["Whole", "Broken"].map(function (n) { return s.CreateView(n, alongX, 1, O); });
        views[1].AddBrokenMember("All", O, at(80, 60, 0), O);
        views.forEach(function (v) { draw([weld], [v]); });
        labels([weld], "[ID]");
        function left() { print(all(), QVOpen.Drawings.DrawingSheetCollection(part).GetViews().length); }
        left();
        session.SetUndoMark(true, "delete");
        [views[1], s].forEach(function (o) { remove(o); left(); });
        session.UndoToMark("delete");
        left();
    )"),
              "3 3\n2 1\n1 0\n3 3\n");
}

TEST_F(Symbols, TheExampleScriptReplacesItsOwn) {
    weld_the_tee();
    // The second round meets the symbol that the first one saved, and has to give the same result.
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(script("symbols.js", "tee.prt -o tee.prt"), "SPW1  Fillet T-Joint  in Right\n");
    EXPECT_HOLDS(listing("tee.prt"), "view Right  origin 271.5 152.5 0  plane XY");

    // The other side of the web is 13 mm away, and a sign needs 21 by 10.5.
    script("fillet.js", "tee.prt O2/F.6 O3/F.3 5 -o tee.prt");
    // In the second round the old signs are still there at the start. The places must come out the
    // same, so signs about to be replaced may not push the new ones aside.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(script("symbols.js", "tee.prt -o tee.prt"), "SPW1 SPW2  Fillet T-Joint  in Right\n");
        EXPECT_HOLDS(listing("tee.prt"), "view Right  origin 271.5 152.5 0  plane XY");
        // Its place would be 271.5 - 13 = 258.5 at the height of the first sign, which is too near
        // for a width of 21. It therefore stands one sign higher, at 152.5 + 10.5 = 163.
        EXPECT_HOLDS(listing("tee.prt"), "view Right  origin 258.5 163 0  plane XY");
    }
}

TEST_F(Symbols, OfAJointEndInTheMiddleOfItsCurveAndFollowItsValues) {
    // A quarter of a ring between the radii 190 and 200 remains, where x and y are positive. The
    // cutting bodies reach from 0 to 70 and so beyond the ring, which stands from 10 to 60.
    const auto ring = without(bar({0, 0, 10}, {0, 0, 1}, {0, -1, 0}, 200, 50),
                              {bar({0, 0, 0}, {0, 0, 1}, {0, -1, 0}, 190, 70), block(-150, 0, 300, 600, 0, 70),
                               block(0, -150, 600, 300, 0, 70)});
    part("bow", {block(100, 100, 300, 300, 0, 10), ring});
    // The curve of the joint is an arc of radius 200, with its middle at 200 x cos 45° = 141.4214
    // in x and y; the leader ends there and the text stands on the same point. The symbol is made
    // once, and its content then follows both edits of the joint: throat 5, then throat 7 with
    // other signs and a finish. The two checks on ofFeature print only when something differs, so
    // the expected text has no lines for them.
    EXPECT_EQ(job("bow.prt", R"(
        var J = QVOpen.Weld.WeldJointBuilder, Signs = QVOpen.Annotations.Symbol, Pmi = QVOpen.Weld.WeldPmiBuilder;
        largest(part.GetBodies()[1]).SetUserAttribute("MOLD_FACE", "YES");
        var b = manager.CreateJointBuilder(null);
        b.GetShipcomponent().Set(part.GetBodies());
        b.ShowJoints();
        var joint = finishAll(b)[0], curve = joint.GetCurves()[0], own = csys(Y, Z);
        var symbol = pmi([curve, part.GetBodies()[0]], function (b) {
            b.SetSpacefactor(2);
            b.SetPlanetype(Pmi.OrientationPlaneType.UserDefined);
            b.SetUsercoordinatesystem(own);
        })[0];
        print(xyz(leader(symbol).Point), xyz(symbol.GetOrigin()), symbol.GetSpacefactor(), normal(symbol), all());

        [5, 7].forEach(function (throat) {
            var exit = manager.CreateJointExitBuilderCurve(curve);
            exit.SetFilletLengths({ThroatThickness: throat, LegLength1: 0, LegLength2: 0});
            if (throat == 7) {
                exit.SetSymboltype(Signs.BevelButt);
                exit.SetOthersidesymbol(Signs.Fillet);
                exit.SetFinishmethod(QVOpen.Annotations.FinishMethod.Grinding);
            }
            finishAll(exit);
            var c = symbol.GetContent();
            print(c.ArrowSide, c.OtherSide, c.Finish, c.ThroatThickness);
        });
        var ofFeature = pmi([joint])[0];
        if (ofFeature.GetContent().ThroatThickness != 7) print("the symbol on the feature says nothing");
        if (xyz(ofFeature.GetOrigin()) != xyz(symbol.GetOrigin())) print("it stands elsewhere", xyz(ofFeature.GetOrigin()));
        remove(ofFeature);
        print(leader(draw([curve], threeViews())).View.GetName(), leader(labels([curve], "[ID]")[0]).Object === curve);
    )"),
              "141.4214 141.4214 10 141.4214 141.4214 10 2 1 0 0 1\n13 0 0 5\n6 13 2 7\nY true\n");
    EXPECT_HOLDS(listing("out.prt"), "sign BevelButt  other side Fillet  finish Grinding  throat 7");

    // The next job needs the joint with its symbol and the plane used last, so it starts from the
    // part as it was saved.
    std::filesystem::rename(dir / "out.prt", dir / "bow.prt");
    // The joint is split into three curves, which share one symbol. LastUserDefined finds the
    // normal 1 0 0 of the first job even after the part was saved and loaded. Without it the
    // symbol lies at 0 0 1. The count of symbols in the model stays 1 throughout, also after undo
    // and redo.
    EXPECT_EQ(job("bow.prt", R"(
        var joint = annotations.GetContents()[0].GetWeld(), Pmi = QVOpen.Weld.WeldPmiBuilder;
        var b = manager.CreateJointBuilder(joint);
        b.SetSplitoption(QVOpen.Weld.WeldJointBuilder.SplitTypes.Skip);
        b.SetSpacinglength(70);
        b.SetSplitlength(50);
        b.Split();
        finishAll(b);
        function last(b) { b.SetPlanetype(Pmi.OrientationPlaneType.LastUserDefined); }
        function inModel() { return annotations.GetContents().filter(function (a) { return a.GetIspmi(); }).length; }
        print(joint.GetCurves().length, pmi(joint.GetCurves(), last).map(normal), inModel());
        session.SetUndoMark(true, "again");
        print(pmi(joint.GetCurves().slice(1)).map(normal), inModel());
        session.UndoToMark("again");
        session.Redo();
        print(inModel());
    )"),
              "3 1 0 0 1\n0 0 1 1\n1\n");
}

TEST_F(Symbols, OfACompoundWeldShowWhatLiesOnEitherSide) {
    weld_the_tee();
    // The groove lies on the other side of the web from the fillet, with a depth of 4 and an angle
    // of 47.3.
    script("groove.js", "tee.prt O2/F.6 O3/F.3 bevel 4 47.3 -o tee.prt");
    // Both symbols are made on the groove and both tell the whole pair. The one that is drawn has
    // the fillet on the arrow side; the one from the host's builder has the groove there, which is
    // the weld it was given. Legs and groove values have to change sides together with their sign.
    EXPECT_EQ(job("tee.prt", R"(
        var fillet = named("SPW1"), groove = named("SPW2"), both = manager.CreateCompoundWeldBuilder(null);
        both.GetSide1welds().Add(fillet);
        both.GetSide2welds().Add(groove);
        finishAll(both);
        var onGroove = QVOpen.Annotations.WeldCollection(part).CreateLineWeldBuilder(null);
        onGroove.GetWeldobject().SetValue(groove.GetBodies()[0]);
        [draw([groove], threeViews()), finishAll(onGroove)[0]].forEach(function (symbol) {
            var c = symbol.GetContent();
            print(c.ArrowSide, c.LegLength1, c.GrooveDepth, c.GrooveAngle);
            print(c.OtherSide, c.OppositeLegLength1, c.OppositeGrooveDepth, c.OppositeGrooveAngle);
        });
    )"),
              "13 5 0 0\n6 0 4 47.3\n6 0 4 47.3\n13 5 0 0\n");
}

TEST_F(Symbols, OfARowTellItsNumberLengthAndSpacing) {
    weld_the_tee();
    // Three welds of 20 on a length of 100 leave 40 for two gaps, which gives a spacing of 20. The
    // symbol in the model comes from the fillet's own builder, through SetAssignweldpmi, and
    // draw() has to tell the same row. The mirrored copy has no row to tell, so its three values
    // are 0.
    EXPECT_EQ(job("tee.prt", R"(
        var row = manager.CreateFilletBuilder(named("SPW1"));
        row.SetTogglecreateskipwelds(true);
        row.SetEnummethod(QVOpen.Weld.FilletBuilder.EnumSkipWeldMethod.NumberLength);
        row.GetNumberofwelds().SetFormula("3");
        row.GetSegmentlength().SetFormula("20");
        row.SetAssignweldpmi(true);
        finishAll(row);
        var inModel = annotations.GetContents()[0].GetContent();
        print(inModel.Segments, inModel.SegmentLength, round(inModel.SegmentSpacing), inModel.LegLength1);
        var weld = named("SPW1"), copy = manager.CreateTransformBuilder(null), views = threeViews();
        copy.GetFeatures().Add(weld);
        copy.SetMirrorplane(QVOpen.PlaneCollection(part).CreatePlane(at(0, 40, 0), Y));
        [weld, finishAll(copy)[0]].forEach(function (w) {
            var c = draw([w], views).GetContent();
            print(c.Segments, c.SegmentLength, round(c.SegmentSpacing));
        });
    )"),
              "3 20 20 5\n3 20 20\n0 0 0\n");
    EXPECT_HOLDS(listing("out.prt"), "  3 x 20 (20)");
    keep_as("row"); // whose standard a journal would begin with, if it had one already
    // Under the other standard the distance is told from middle to middle: a length of 20 and a
    // gap of 20 make a pitch of 40. The symbol that exists already changes with the preference.
    EXPECT_EQ(job("row.prt", R"(
        var own = manager.CreatePreferenceBuilder();
        own.SetWeldstandard("ANSI");
        finish(own);
        var c = annotations.GetContents()[0].GetContent();
        print(c.Standard, c.SegmentLength, round(c.SegmentPitch));)"),
              "ANSI 20 40\n");
    EXPECT_HOLDS(listing("out.prt"), "  20-40");
}

TEST_F(Symbols, CanBeMadeAndEditedThroughTheHostsBuilders) {
    weld_the_tee();
    // A builder without a weld finishes with no symbol instead of failing. The leader keeps the
    // point at which it was picked, 50 45 10, and isn't moved to the middle of the weld. An edit
    // that sets the plane alone changes the normal and leaves the rest. A symbol is no label, so
    // the builder of labels refuses it with 670156.
    EXPECT_EQ(job("tee.prt", R"(
        var welds = QVOpen.Annotations.WeldCollection(part), body = named("SPW1").GetBodies()[0];
        print(finishAll(welds.CreateLineWeldBuilder(null)).length);
        var b = welds.CreatePmiLineWeldBuilder(null), end = annotations.CreateLeaderData();
        b.GetWeldobject().SetValue(body);
        b.GetAssociatedobjects().GetObjects().Add(body);
        end.GetLeader().Pick(body.GetFaces()[0], null, at(50, 45, 10));
        b.GetLeader().GetLeaders().Append(end);
        var symbol = finishAll(b)[0];
        b = welds.CreatePmiLineWeldBuilder(symbol);
        b.GetOrigin().GetPlane().SetPlanemethod(QVOpen.Annotations.PlaneBuilder.PlaneMethodType.YzPlane);
        finishAll(b);
        print(all(), symbol.GetWeld().GetName(), xyz(leader(symbol).Point), normal(symbol), symbol.GetContent().LegLength1,
              code(function () { manager.CreateWeldLabelBuilder(symbol); }));
    )"),
              "0\n1 SPW1 50 45 10 1 0 0 5 670156\n");
}

TEST_F(Symbols, KeepTheirLeaderOnAWeldThatShrinks) {
    weld_the_tee();
    // With legs of 3 the middle of the sloping face moves to 44 + 1.5 = 45.5 and 10 + 1.5 = 11.5,
    // and the leader's end with it. A suppressed weld has no face to end on, yet the leader must
    // not be lost.
    EXPECT_EQ(job("tee.prt", R"(
        var weld = named("SPW1"), symbol = draw([weld], threeViews()), b = manager.CreateFilletBuilder(weld);
        b.GetFirstleg().SetFormula("3");
        b.GetSecondleg().SetFormula("3");
        finishAll(b);
        print(round(leader(symbol).Point.Y), round(leader(symbol).Point.Z));
        weld.Suppress();
        QVOpen.Update.Run();
        print(symbol.GetLeaders().length);
    )"),
              "45.5 11.5\n1\n");
}

// A weld round a tube has faces that are alike, so that none is known to be the old one.
TEST_F(Symbols, AndLabelsEndOnAWeldThatWasGivenOtherPlates) {
    // Two sets of the same shapes under different names, so that the second can take the place of
    // the first. The wall of the tube is (90.7 - 82.5) / 2 = 4.1 thick.
    for (const std::string number : {"1", "2"}) {
        part("floor" + number, {block(70, 50, 211.3, 157.9, 0, 11.3)});
        part("tube" + number, {without(block(70, 50, 90.7, 70.3, 11.3, 90), {block(70, 50, 82.5, 62.1, 0, 200)})});
    }
    assembly("frame", {"floor1", "tube1"});
    script("fillet.js", "frame.prt 4.3 -o frame.prt");
    script("label.js", "frame.prt '[ID]' -o frame.prt");
    script("symbols.js", "frame.prt -o frame.prt");
    // The new plates lie 0.37 lower than the old ones, so a leader that merely kept its old point
    // could be told from one that has followed.
    write("exchange.js", R"(
        var part = QVOpen.find(""), assembly = QVOpen.Assemblies.ComponentAssembly(part);
        QVOpen.Update.LogForDeletion(part.GetComponents());
        ["floor2", "tube2"].forEach(function (name) {
            assembly.AddComponent(name + ".prt", name, {X: 0, Y: 0, Z: -0.37}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});
        });
    )");
    // The weld has lost its plates at this point; reconnecting it makes sense only if the exchange
    // has worked.
    ASSERT_EQ(seam("run exchange.js frame.prt -o frame.prt").status, 0);
    EXPECT_HOLDS(script("reconnect.js", "frame.prt all -o frame.prt"), "saved");
    // For the label and the symbol alike, the distance from the leader's end to the nearest face
    // of the weld has to be 0, and its object has to be the weld's present body. It isn't asked
    // which face it is, as they are alike.
    EXPECT_EQ(job("frame.prt", R"(
        var body = named("SPW1").GetBodies()[0];
        annotations.GetContents().forEach(function (a) {
            var end = leader(a), ways = body.GetFaces().map(function (face) { return face.GetDistance(end.Point); });
            print(round(Math.min.apply(null, ways)), end.Object.GetBody() === body);
        });
    )"),
              "0 true\n0 true\n");
}
