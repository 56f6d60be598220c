// Scripts lay weld points on sheets, mirror and edit them; their journals do the same.
#include "tests/jobs/point/sheets.h"

namespace {
// Runs scripts that lay weld, datum and measurement points on lapped sheets, and compares the text
// they print with exact names, positions and attributes. SetUp assembles two sheets before each
// test; a test that needs other shapes calls assemble again before its first script. weld runs a
// script on that assembly, and go_on continues from what an earlier weld left, so it has to come
// second. Many scripts then move a sheet and list the points again, which tells the points that
// follow their sheets from those that stay.
class WeldPoints : public Sheets {
  protected:
    // The order of this list numbers the sheets: the first is component 0 and S1 to the scripts,
    // the second component 1 and S2. The two overlap in a strip from y = 0 to y = 20 that is 480
    // long.
    void SetUp() override { assemble({upper(), lower()}); }
};
} // namespace

// With nothing set, points start 6.25 from the end and from the edge and repeat every 12.5, so the
// 38th lies at 6.25 + 37 * 12.5 = 468.75. The fixed row leaves no curves and no sheet features
// behind.
TEST_F(WeldPoints, DefaultsGiveARowAlongTheEdge) {
    // The second builder reads 10 percent of the 480 long edge as 48. Calculating twice must give
    // 48 both times, since the start distance now reads back as 48 and a second conversion would
    // shift the row.
    EXPECT_EQ(weld(R"(
        var b = onSheets();
        guide(b, "AlongGuideEdge");
        finish(b);
        var all = welds();
        list([all[0], all[1], all[37]]);
        print(all.length, xyz(axis(all[5])), values(all[5], ["Weld_Type", "Output_type", "Number of sheets welded",
                                                             "Connected Part 1", "Connected Part 2", "Weld_k_value"]));
        print(part.GetCurves().length, /SHEET/.test(types()));

        b = onSheets();
        guide(b, "AlongGuideEdge");
        b.SetStartDistance("10");
        b.SetStartDistanceLocation(W.WeldParasetLocation.Percent);
        print(round(b.CalculateWeldPoints()[0].X), round(b.CalculateWeldPoints()[0].X), b.GetStartDistance());
        b.Destroy();)"),
              "SPW1 6.25 6.25 4, SPW2 18.75 6.25 4, SPW38 468.75 6.25 4\n"
              "38 0 0 1 Resistance Spot|Fixed|2|S1|S2|1\n0 false\n48 48 48\n");
}

// Moving sheet 0 by 80 and 6 leaves an overlap from x = 80 to 480 and y = 6 to 20. The associative
// row keeps 40 clear at both ends, so its pitch drops from 100 to (400 - 80) / 4 = 80, and its
// centre line moves to y = 13. The fixed points keep their old places, and each kind carries its
// own note.
TEST_F(WeldPoints, AssociativeOnesFollowTheirSheetsAndFixedOnesStay) {
    EXPECT_EQ(weld(R"(
        five("Associative");
        five("Fixed");
        move(0, 80, 6, 0);
        list(welds().slice(0, 5));
        list(welds().slice(5, 7));
        print(notes(welds()[0]), "/", notes(welds()[5]));)"),
              "SPW1 120 13 4, SPW2 200 13 4, SPW3 280 13 4, SPW4 360 13 4, SPW5 440 13 4\n"
              "SPW6 40 10 4, SPW7 140 10 4\n3630075 / 3630235\n");
}

// Editing one point touches only that point, while the object that finish returns opens the whole
// set. SPW2 is put back on the centre line and stays associative; SPW3 is put 5 beside it and
// becomes fixed, so it misses the next move of the sheet.
TEST_F(WeldPoints, OnePointAndThenTheSetAreEditedThroughUndoAndTheFile) {
    weld(R"(five("Associative");)");
    // Moving sheet 0 by 2 shifts the centre line by 1, from 10 to 11. Recalculating with 3 points
    // discards both single edits and gives 40, 240 and 440. The script ends on Redo so that the
    // three-point row, not the five restored by the undo, is what the next script finds.
    EXPECT_EQ(go_on(R"(
        function moved(name, to) {
            var b = manager.CreateWeldPointBuilder(named(name));
            b.MovePoint(to);
            b.SetCharacteristics("Gun", W.WeldAttribType.Integer, "7");
            return finish(b);
        }
        moved("SPW2", at(150, 10, 4));
        var set = moved("SPW3", at(240, 15, 4));
        move(0, 0, 2, 0);
        list();
        print(values(named("SPW2"), ["Output_type", "Gun"]), values(named("SPW3"), ["Output_type", "Gun"]));

        session.SetUndoMark(true, "three");
        var b = manager.CreateWeldPointBuilder(set);
        b.SetSpacingNumber("3");
        b.CalculateWeldPoints();
        finish(b);
        list();
        session.UndoToMark("three");
        print(welds().length);
        session.Redo();)"),
              "SPW1 40 11 4, SPW2 150 11 4, SPW3 240 15 4, SPW4 340 11 4, SPW5 440 11 4\nAssociative|7 Fixed|7\n"
              "SPW1 40 11 4, SPW2 240 11 4, SPW3 440 11 4\n5\n");
    // The row must still follow its sheet in a further script, and SPW2 must keep the Gun value it
    // got as a single point, although recalculating has moved it since.
    EXPECT_EQ(go_on(R"(move(0, 0, 2, 0); list(); print(named("SPW2").GetUserAttribute("Gun"));)"),
              "SPW1 40 12 4, SPW2 240 12 4, SPW3 440 12 4\n7\n");
}

// SetPoint counts from zero, so the removed point is SPW2, and its number is not given out again.
// Of the two new points, the one on the guide follows the sheet in y from 10 to 11 but keeps x =
// 211.9 instead of joining the row's spacing. The one beside the guide stays put and has no note.
TEST_F(WeldPoints, APointThatIsAddedToARowStaysWhereItWasPut) {
    EXPECT_EQ(weld(R"(
        var b = manager.CreateWeldPointBuilder(five("Associative"));
        b.SetPoint(1);
        b.RemoveWeldPoint();
        b.CreateSingleWeldPoint(at(173.3, 13.7, 4)); // beside the guide
        b.CreateSingleWeldPoint(at(211.9, 10, 4)); // on it
        finish(b);
        list();
        move(0, 0, 2, 0);
        list();
        print(welds().slice(4).map(notes).join("/"));)"),
              "SPW1 40 10 4, SPW3 240 10 4, SPW4 340 10 4, SPW5 440 10 4, SPW6 173.3 13.7 4, SPW7 211.9 10 4\n"
              "SPW1 40 11 4, SPW3 240 11 4, SPW4 340 11 4, SPW5 440 11 4, SPW6 173.3 13.7 4, SPW7 211.9 11 4\n"
              "/3630075\n");
}

// A start distance of 80 leaves 360 for four gaps of 90: 80, 170, 260, 350, 440. The backwards row
// counts from the other end, 400 down to 40. Had the edit lost the direction, both rows would come
// out alike. Index 1 is then dropped, which is why 170 and 310 are absent.
TEST_F(WeldPoints, AFixedRowFindsItsGuideAgainFromEitherEnd) {
    // The filter keeps only members that have both an ID and a body, so the list also shows that
    // each remaining point received its sphere.
    EXPECT_EQ(weld(R"(
        [false, true].forEach(function (backwards) {
            var set = five("Fixed", backwards), b = manager.CreateWeldPointBuilder(set);
            b.SetStartDistance("80");
            b.CalculateWeldPoints();
            b.SetPoint(1);
            b.RemoveWeldPoint();
            b.SetSolidType(W.WeldCustom.SolidSphere);
            b.SetCustomRadius(1);
            finish(b);
            list(set.GetMembers().filter(function (f) { return f.HasUserAttribute("ID") && f.GetBodies().length; }));
        });
        print(welds().length, /SHEET/.test(types()));)"),
              "SPW1 80 10 4, SPW3 260 10 4, SPW4 350 10 4, SPW5 440 10 4\n"
              "SPW6 400 10 4, SPW8 220 10 4, SPW9 130 10 4, SPW10 40 10 4\n8 false\n");
}

// Covers three ways to derive a point from SPW1. The mirror in y = -100 takes y = 10 to -210; the
// translation runs along its system's X axis, which is the part's Y, so 2*5 gives y = 20;
// FromPoints starts on the source itself.
TEST_F(WeldPoints, ImagesFollowTheirSources) {
    // Only the mirror made by type takes over Clinch and the cylinder, of volume pi * 9 * 5 =
    // 141.37; all three take over Gun. The distance reads back as the text 2*5, not as 10. After
    // the last move the translated point is at 4 + 1 + 1 = 6, while the FromPoints one stays at 4
    // even though it was asked to be associative.
    EXPECT_EQ(weld(R"(
        single([at(40, 10, 4)], function (b) {
            b.SetOutputType(W.OutputType.Associative);
            b.SetWeldType(W.WeldFeatureSetType.Clinch);
            b.SetSolidType(W.WeldCustom.SolidCylinder);
            b.SetCustomRadius(3);
            b.SetCustomTotalCylinderLength(5);
            b.SetCharacteristics("Gun", W.WeldAttribType.String, "left");
        });
        function image(method, settle) {
            var b = manager.CreateWeldPointBuilder(null);
            b.SetPointMethod(W.WeldPointMethod[method]);
            b.SetOutputType(W.OutputType.Associative);
            b.SetMirrorTranslateReferenceObjects([named("SPW1")]);
            settle(b);
            return finish(b);
        }
        image("Mirror", function (b) {
            b.SetMirrorByType(true);
            b.SetMirrorPlane(QVOpen.PlaneCollection(part).CreatePlane(at(0, -100, 0), at(0, 1, 0)));
        });
        var translated = image("Translate", function (b) {
            b.SetTranslateCsys(QVOpen.CoordinateSystemCollection(part).CreateCoordinateSystem(at(0, 0, 0), at(0, 1, 0), at(-1, 0, 0)));
            b.SetTranslateXDistance("2*5");
        });
        image("FromPoints", function (b) { b.SetNumberConnectedPanels(3); });
        list();
        welds().slice(1).forEach(function (f) {
            print(values(f, ["Weld_Type", "Number of sheets welded", "Connected Part 2", "Gun", "Diameter"]));
        });
        print(round(named("SPW2").GetBodies()[0].GetVolume()), xyz(axis(named("SPW2"))));
        var b = manager.CreateWeldPointBuilder(translated);
        print(b.GetTranslateXDistance());
        b.SetTranslateZDistance("1");
        finish(b);
        move(0, 0, 0, 1);
        list();)"),
              "SPW1 40 10 4, SPW2 40 -210 4, SPW3 40 20 4, SPW4 40 10 4\n"
              "Clinch|2|S2|left|6\nResistance Spot|2|S2|left|\nResistance Spot|3|S2|left|\n141.3717 0 0 -1\n2*5\n"
              "SPW1 40 10 5, SPW2 40 -210 5, SPW3 40 20 6, SPW4 40 10 4\n");
}

// The image is made with the default output, which is Fixed. Asking for Associative in a later
// edit does not change that, and moving the point must leave its axis exactly as the mirror set
// it.
TEST_F(WeldPoints, AFixedImageStaysFixedAndKeepsItsAxes) {
    EXPECT_EQ(weld(R"(
        single([at(40, 10, 4)]);
        var b = manager.CreateWeldPointBuilder(null);
        b.SetPointMethod(W.WeldPointMethod.Mirror);
        b.SetMirrorTranslateReferenceObjects([named("SPW1")]);
        b.SetMirrorPlane(QVOpen.PlaneCollection(part).CreatePlane(at(-50, 0, 0), at(1, 0, 0)));
        finish(b);
        var before = xyz(axis(named("SPW2"))), edit = manager.CreateWeldPointBuilder(named("SPW2"));
        edit.SetOutputType(W.OutputType.Associative);
        edit.SetPoint(0);
        edit.MovePoint(at(33, 8, 4));
        finish(edit);
        print(xyz(place(named("SPW2"))), xyz(axis(named("SPW2"))) === before, named("SPW2").GetUserAttribute("Output_type"));)"),
              "33 8 4 true Fixed\n");
}

// The point is given at x = 108, 2 outside the rim of a hole of radius 6 around x = 100, and must
// land on the centre. Hole_Size is the diameter, 12. The holes go through both sheets, and the
// measurement counts both.
TEST_F(WeldPoints, MeasurementsAndPinsGoToTheCentreOfAHole) {
    assemble({without(upper(), rod({100, 10, 0}, 6, 10)), without(lower(), rod({100, 10, -1}, 6, 10))});
    EXPECT_EQ(weld(R"(
        ["BiwMeasurementHole", "BiwDatumPin"].forEach(function (type) {
            single([at(108, 10, 4)], function (b) {
                b.SetWeldType(W.WeldFeatureSetType[type]);
                b.SetOutputType(W.OutputType.Associative);
                b.CalculateDatumMeasurementDefaultDirection();
            });
        });
        var all = welds();
        print(xyz(place(all[0])), round(all[0].GetUserAttribute("Hole_Size")), values(all[0], ["Number of sheets", "MVEC_data_side"]));
        print(xyz(place(all[1])), values(all[1], ["CONTROL_I_DIRECTION", "CONTROL_J_DIRECTION", "CONTROL_K_DIRECTION"]));)"),
              "100 10 4 12 2|right\n100 10 4 1|1|0\n");
}

// The only hole is some 200 away, too far to draw the point in, so x = 300.7 must survive
// unrounded for all four types. Hole and slot carry a note about it; pin and stud do not.
TEST_F(WeldPoints, ADatumOrMeasurementWithoutAnOpeningStaysWhereItIsPut) {
    assemble({without(upper(), rod({100, 10, 0}, 6, 10)), lower()});
    EXPECT_EQ(weld(R"(
        function measure(type, x) {
            single([at(x, 50, 4)], function (b) {
                b.SetWeldType(W.WeldFeatureSetType[type]);
                b.CalculateDatumMeasurementDefaultDirection();
            });
            var f = welds().pop();
            print(xyz(place(f)), xyz(axis(f)), notes(f));
        }
        ["BiwDatumPin", "BiwMeasurementStud", "BiwMeasurementHole", "BiwMeasurementSlot"].forEach(function (type) {
            measure(type, 300.7);
        });)"),
              "300.7 50 4 0 0 1 \n300.7 50 4 0 0 1 \n300.7 50 4 0 0 1 3065014\n300.7 50 4 0 0 1 3065014\n");
}

TEST_F(WeldPoints, ADatumHoldsTwoDirectionsInAnyOrder) {
    EXPECT_EQ(weld(R"(
        var A = W.WeldDatumControlDirection;
        [[A.Z, A.Y], [A.Y, A.Z], [A.X, A.X], [A.Z, A.X]].forEach(function (held) {
            single([at(40, 10, 4)], function (b) {
                b.SetWeldType(W.WeldFeatureSetType.BiwDatumPin);
                b.SetDatumFirstReferenceDirection(held[0]);
                b.SetDatumSecondReferenceDirection(held[1]);
            });
            print(values(welds().pop(), ["CONTROL_DIRECTION", "CONTROL_I_DIRECTION", "CONTROL_J_DIRECTION", "CONTROL_K_DIRECTION"]));
        });)"),
              "J:K|0|1|1\nJ:K|0|1|1\nI|1|0|0\nI:K|1|0|1\n");
}

// Trim points drop the 6.25 offset that other rows along an edge get, hence y = 0. Type and output
// are set before the sheets and the guide, and both kinds of output must give the same places.
TEST_F(WeldPoints, ARowOfTrimPointsLiesOnTheEdge) {
    EXPECT_EQ(weld(R"(
        ["Fixed", "Associative"].forEach(function (output) {
            var b = manager.CreateWeldPointBuilder(null);
            b.SetWeldType(W.WeldFeatureSetType.BiwMeasurementTrim);
            b.SetOutputType(W.OutputType[output]);
            onSheets(null, b);
            count(b, 3, 40);
            guide(b, "AlongGuideEdge");
            finish(b);
        });
        list();)"),
              "MEA1 40 0 4, MEA2 240 0 4, MEA3 440 0 4, MEA4 40 0 4, MEA5 240 0 4, MEA6 440 0 4\n");
}

// Each sheet's part file gets two attributes whose values join title and part, such as WPNS1, so
// the output shows which attribute was read. The preferences are committed before any point is
// made, because the points take their part names through them.
TEST_F(WeldPoints, EachFamilyNamesItsPartsByItsOwnAttribute) {
    for (const std::string part : {"S1", "S2"})
        for (const std::string title : {"MPN", "WPN"})
            seam("run " + in_tree("app/scripts/attribute.js") + " " + part + ".prt part " + title + " " + title + part +
                 " -o " + part + ".prt");
    EXPECT_EQ(weld(R"(
        var p = manager.CreatePreferenceBuilder();
        p.SetWeldpartnumber("WPN");
        p.SetMeasurementpartnumber("MPN");
        finish(p);
        ["ResistanceSpot", "BiwMeasurementSurface"].forEach(function (type) {
            single([at(40, 10, 4)], function (b) { b.SetWeldType(W.WeldFeatureSetType[type]); });
            print(values(welds().pop(), ["Connected Part 1", "Connected Part 2"]));
        });)"),
              "WPNS1|WPNS2\nMPNS1|MPNS2\n");
}

// Both points start at z = 9. The one at y = 10 drops to the sheet at z = 4; the one at y = 50
// meets no face and keeps its place, and the builder still commits both.
TEST_F(WeldPoints, AProjectionThatMissesLeavesThePointWhereItIs) {
    EXPECT_EQ(weld(R"(
        single([at(40, 10, 9), at(40, 50, 9)], function (b) {
            b.SetProjectionMethod(W.WeldProjectionMethod.FaceNormal);
            b.ProjectPoints();
            b.FlipZAxis();
        });
        list();
        print(xyz(axis(welds()[0])));)"),
              "SPW1 40 10 4, SPW2 40 50 9\n0 0 -1\n");
}

// The outer tube spans radii 52 to 54 and z = 20 to 60, so the plane at z = 30 cuts both tubes.
// Eight points on a closed ring stand 360 / 8 = 45 degrees apart.
TEST_F(WeldPoints, ASectionPlaneGivesARingOnASleeve) {
    assemble({without(rod({0, 0, 20}, 54, 40), rod({0, 0, 0}, 52, 100)),
              without(rod({}, 52, 100), rod({0, 0, -1}, 50, 110))});
    // The largest face of each tube is its outer wall. The modulo compares the last axis with the
    // first, which proves that the ring closes without a doubled point. The product of place and
    // axis is 54 only if the point is on the outer wall and its axis points outwards.
    EXPECT_EQ(weld(R"(
        function outside(i) { return best(components[i].GetBodies()[0].GetFaces(), function (f) { return f.GetArea(); }); }
        var b = onSheets([outside(0), outside(1)]);
        b.SetLocation(W.WeldPointLocation.SectionPlane);
        b.SetSectionPlaneEntity(QVOpen.PlaneCollection(part).CreatePlane(at(0, 0, 30), at(0, 0, 1)));
        b.CreateSectionPlaneCurves();
        count(b, 8, 0);
        b.CalculateWeldPoints();
        finish(b);
        print(welds().map(function (f, i, all) {
            var p = place(f), z = axis(f), next = axis(all[(i + 1) % all.length]);
            return [Math.acos(z.X * next.X + z.Y * next.Y) * 180 / Math.PI, p.X * z.X + p.Y * z.Y, p.Z].map(round).join(" ");
        }).filter(function (line) { return line == "45 54 30"; }).length);)"),
              "8\n");
}

// The spacing of 200 is a distance here, not a number of points. The row at 40, 240 and 440 is
// symmetric, so counting from the other end would give the same places in reverse order; comparing
// point by point catches that, where comparing the set of places would not.
TEST_F(WeldPoints, ARowOnASectionPlaneFollowsItsSheetFromTheSameEnd) {
    EXPECT_EQ(weld(R"(
        var b = onSheets();
        b.SetOutputType(W.OutputType.Associative);
        b.SetLocation(W.WeldPointLocation.SectionPlane);
        b.SetSectionPlaneEntity(QVOpen.PlaneCollection(part).CreatePlane(at(0, 10, 0), at(0, 1, 0)));
        b.CreateSectionPlaneCurves();
        b.SetSpacingNumber("200");
        b.SetStartDistance("40");
        b.CalculateWeldPoints();
        finish(b);
        var before = welds().map(function (f) { return place(f).X; });
        move(0, 30, 0, 0);
        move(1, 30, 4, 0);
        print(before.length, welds().every(function (f, i) { return Math.abs(place(f).X - before[i] - 30) < 1e-6; }));)"),
              "3 true\n");
}

// The overlap is 20 wide and the row lies 6.25 inside its edge. Moving sheet 0 by 15 leaves a
// strip of 5, so no place fits: the points stay and carry a note. Moving it back must clear the
// note.
TEST_F(WeldPoints, StayAndSaySoWhenTheOverlapIsNarrowerThanTheOffsetOfTheirGuide) {
    EXPECT_EQ(weld(R"(
        var b = onSheets();
        b.SetOutputType(W.OutputType.Associative);
        count(b, 2, 40);
        guide(b, "AlongGuideEdge");
        finish(b);
        [15, -15].forEach(function (y) {
            move(0, 0, y, 0);
            print(welds().map(function (f) { return xyz(place(f)) + " " + notes(f); }).join(", "));
        });)"),
              "40 6.25 4 3630067, 440 6.25 4 3630067\n40 6.25 4 , 440 6.25 4 \n");
}

// Turning both sheets by 90 degrees about X takes the axis 0 0 1 to 0 -1 0, and the flipped one to
// 0 1 0. The mirrored axis is reflected in the plane and then reversed, so it matches its source
// again.
TEST_F(WeldPoints, AxesTurnWithTheSheetAndTheSourceAsTheUserHasSetThem) {
    // Weld 0 is the single one, 1 to 5 are the row and 6 is the image of weld 1. The update has to
    // run before the axes are read, and the attributes have to agree with them.
    EXPECT_EQ(weld(R"(
        function follow(b) { b.SetOutputType(W.OutputType.Associative); }
        single([at(100, 8, 4)], function (b) { follow(b); b.FlipZAxis(); });
        five("Associative");
        var b = manager.CreateWeldPointBuilder(null);
        b.SetPointMethod(W.WeldPointMethod.Mirror);
        follow(b);
        b.SetMirrorPlane(QVOpen.PlaneCollection(part).CreatePlane(at(0, -100, 0), at(0, 1, 0)));
        b.SetMirrorTranslateReferenceObjects([welds()[1]]);
        finish(b);
        components.forEach(function (c) {
            QVOpen.Assemblies.ComponentAssembly(part).RotateComponent(c, at(0, 0, 0), at(1, 0, 0), 90);
        });
        QVOpen.Update.Run();
        [0, 1, 6].forEach(function (i) {
            print(xyz(axis(welds()[i])), values(welds()[i], ["Weld_i_value", "Weld_j_value", "Weld_k_value"]));
        });)"),
              "0 1 0 0|1|0\n0 -1 0 0|-1|0\n0 -1 0 0|-1|0\n");
}

// The numbers after the file are a point on the mirror plane and its normal. With the plane at y =
// -100, y = 8 goes to -200 - 8 = -208, which is looked up in the written file.
TEST_F(WeldPoints, AreMirroredByTheExampleScript) {
    weld("single([at(100, 8, 4)]);");
    EXPECT_EQ(seam("run " + in_tree("app/scripts/mirror.js") + " out.prt 0 -100 0 0 1 0 convert -o m.prt").out,
              "mirrored SPW1 to SPW2, a weld of its own\n");
    EXPECT_NE(seam("show m.prt").out.find("at 100 -208 4"), std::string::npos);
}

// Each call wrapped in code is expected to fail and prints its error number. The part listing
// taken before must equal the one after, so neither a failed call nor a destroyed builder may
// leave anything behind.
TEST_F(WeldPoints, RefusalsAndBuildersGivenUpLeaveThePartAsItWas) {
    weld(R"(five("Associative"); five("Fixed");)");
    const std::string before = listing("out.prt");
    // The first two faces belong to one body and are refused, and the count of 0 shows that no
    // half-made face set remains. In the flat matrix Y and Z are parallel, so it spans no space.
    // The loop changes both existing rows heavily but destroys each builder without committing.
    EXPECT_EQ(go_on(R"(
        var b = manager.CreateWeldPointBuilder(null), faces = components[0].GetBodies()[0].GetFaces();
        print(code(function () { b.Commit(); }), code(function () { onSheets([faces[0], faces[1]], b); }), b.GetNumFaceSets());
        var end = best(components[1].GetBodies()[0].GetFaces(), function (f) { return f.GetCentroid().X; });
        print(code(function () { onSheets([top(0), end], b); }), code(function () { b.SetFaceSet(-1, [top(0)]); }));
        onSheets(null, b);
        guide(b, "AlongGuideEdge");
        b.SetSolidType(W.WeldCustom.SolidSphere);
        b.SetCustomRadius(0);
        var flat = {Xx: 0, Xy: 1, Xz: 0, Yx: 1, Yy: 0, Yz: 0, Zx: 2, Zy: 0, Zz: 0};
        print(code(function () { b.Commit(); }), code(function () { b.UpdateCsys(O, flat); }));
        b.Destroy();

        features().GetContents().filter(function (f) { return f.GetMembers().length > 1; }).forEach(function (set) {
            b = manager.CreateWeldPointBuilder(set);
            b.RemoveWeldPoint();
            b.ClearFaceSets();
            onSheets([top(1), top(0)], b);
            b.Destroy();
        });)"),
              "3630082 3630078 0\n3630068 3630078\n3630079 670156\n");
    EXPECT_EQ(listing("out.prt"), before);
}

// The default row needs 38 numbers and the site allows 5, so the commit fails before a single weld
// is made. The same builder must stay usable, and the shorter row starts at SPW1 because the
// failure used up no numbers.
TEST_F(WeldPoints, ARowThatRunsOutOfIdentifiersIsNotMadeAndCanBeShortened) {
    write("site.txt", "Weld_IdNumUpperRange = 5\n");
    weld("");
    // The empty weld call is there for the script.js it leaves, which holds the helper functions
    // that the appended lines call. Running seam directly allows the defaults file to be passed.
    write("job.js", read("script.js") + R"(
        var b = onSheets();
        guide(b, "AlongGuideEdge");
        print(code(function () { b.Commit(); }), welds().length);
        count(b, 2, 40);
        b.CalculateWeldPoints();
        finish(b);
        list();)");
    const Outcome o = seam("run job.js lap.prt --defaults site.txt");
    EXPECT_EQ(o.out, "3630100 0\nSPW1 40 6.25 4, SPW2 440 6.25 4\n") << o.err;
}

// The cut from x = 200 to 280 splits the overlap into two of 200 each. SetCurrentReferenceSheet
// picks the one that the count and guide after it apply to: two points at 20 and 180, then three
// from 300 to 460. Both rows follow the sheet to y = 13.
TEST_F(WeldPoints, EachOverlapOfTwoSheetsHasARowOfItsOwn) {
    assemble({upper(), without(lower(), box({200, -10, -1}, {280, 30, 3}))});
    EXPECT_EQ(weld(R"(
        var b = onSheets();
        b.SetOutputType(W.OutputType.Associative);
        b.GetReferenceSheets().GetBodies().forEach(function (body, i) {
            b.SetCurrentReferenceSheet(i);
            count(b, 2 + i, 20);
            guide(b, "AlongCenterLine", false, i);
        });
        finish(b);
        move(0, 0, 6, 0);
        list();)"),
              "SPW1 20 13 4, SPW2 180 13 4, SPW3 300 13 4, SPW4 380 13 4, SPW5 460 13 4\n");
}

// After the edit the row belongs to S1 and S3, so moving S2 has no effect. Moving S3 by 10 widens
// the overlap to y = 0 to 40, with its centre at 20. Two linked faces remain, so those of the
// abandoned sheet have not piled up.
TEST_F(WeldPoints, AnEditPutsARowOnOtherSheets) {
    assemble({upper(), lower(), box({80, -60, 0}, {480, 30, 2})});
    EXPECT_EQ(weld(R"(
        var b = manager.CreateWeldPointBuilder(five("Associative"));
        b.ClearFaceSets();
        onSheets([top(0), top(2)], b);
        count(b, 3, 40);
        guide(b, "AlongCenterLine");
        finish(b);
        move(1, 0, 4, 0);
        move(2, 0, 10, 0);
        list();
        print(values(welds()[0], ["Connected Part 1", "Connected Part 2"]), types().match(/LINKED_FACE/g).length);)"),
              "SPW1 120 20 4, SPW2 280 20 4, SPW3 440 20 4\nS1|S3 2\n");
}

// Adding or removing the sphere edits the source after the image was made, and the image must not
// lose it. Each pass moves the centre line by 1, so y = 11 goes with -211 and then 12 with -212.
// The point count stays 6: five in the row and one image.
TEST_F(WeldPoints, ImagesGoOnFollowingPointsThatGainAndLoseASolid) {
    EXPECT_EQ(weld(R"(
        var set = five("Associative"), b = manager.CreateWeldPointBuilder(null);
        b.SetPointMethod(W.WeldPointMethod.Mirror);
        b.SetOutputType(W.OutputType.Associative);
        b.SetMirrorTranslateReferenceObjects([named("SPW2")]);
        b.SetMirrorPlane(QVOpen.PlaneCollection(part).CreatePlane(at(0, -100, 0), at(0, 1, 0)));
        finish(b);
        ["SolidSphere", "SolidNone"].forEach(function (solid) {
            b = manager.CreateWeldPointBuilder(set);
            b.SetSolidType(W.WeldCustom[solid]);
            b.SetCustomRadius(2);
            finish(b);
            move(0, 0, 2, 0);
            list([named("SPW2"), named("SPW6")]);
            print(named("SPW2").GetBodies().length, part.GetPoints().length);
        });)"),
              "SPW2 140 11 4, SPW6 140 -211 4\n1 6\nSPW2 140 12 4, SPW6 140 -212 4\n0 6\n");
}

// The attributes that belong to welds must go when the type changes. A missing attribute prints as
// empty text, which leaves only the bars.
TEST_F(WeldPoints, AWeldThatBecomesADatumSaysNothingOfWelds) {
    EXPECT_EQ(weld(R"(
        var b = manager.CreateWeldPointBuilder(single([at(40, 10, 4)]));
        b.SetWeldType(W.WeldFeatureSetType.BiwDatumSurface);
        finish(b);
        print(values(welds()[0], ["Datum Type", "Weld_Type", "Number of sheets welded", "Weld_k_value"]));)"),
              "Datum Surface|||\n");
}

// Committing one builder twice gives two sets on the same sheets, SPW1 and SPW2, then SPW3 and
// SPW4. Deleting the first must not take away what the second still follows, and deleting the
// second must leave no features at all.
TEST_F(WeldPoints, ASheetStaysAsLongAsAnySetLiesOnIt) {
    EXPECT_EQ(weld(R"(
        var b = onSheets();
        b.SetOutputType(W.OutputType.Associative);
        count(b, 2, 40);
        guide(b, "AlongCenterLine");
        var first = b.Commit(), second = finish(b);
        QVOpen.Update.LogForDeletion([first]);
        move(0, 0, 6, 0);
        list();
        QVOpen.Update.LogForDeletion([second]);
        QVOpen.Update.Run();
        print(types() + "|");)"),
              "SPW3 40 13 4, SPW4 440 13 4\n|\n");
}

// The same field is a distance in the first case and a number of points in the second, where five
// has set it so. Both 1e-6 and 1e9 would ask for a vast number of points, and both fail with the
// same error.
TEST_F(WeldPoints, ASpacingOfNextToNothingIsRefused) {
    EXPECT_EQ(weld(R"(
        var b = onSheets();
        guide(b, "AlongGuideEdge");
        b.SetSpacingNumber("1e-6");
        print(code(function () { b.CalculateWeldPoints(); }));
        b.Destroy();
        b = manager.CreateWeldPointBuilder(five("Fixed"));
        b.SetSpacingNumber("1e9");
        print(code(function () { b.Commit(); }));
        b.Destroy();)"),
              "670156\n670156\n");
}

// The line is 190 long and 20 stays clear at both ends, so the pitch is (190 - 40) / 2 = 75. The
// points lie on the curve itself, without an offset.
TEST_F(WeldPoints, ARowAlongACurveNeedsNoSheetBelow) {
    EXPECT_EQ(weld(R"(
        var b = manager.CreateWeldPointBuilder(null), curve = QVOpen.SectionCollection(part).CreateSection();
        curve.ReplaceRules([rules.CreateCurveRule([QVOpen.CurveCollection(part).CreateLine(at(10, -40, 50), at(200, -40, 50))])]);
        b.SetReferenceSheetType(W.WeldPointReferenceSheetType.None);
        b.SetLocation(W.WeldPointLocation.AlongGuideCurve);
        count(b, 3, 20);
        b.SetFirstSection(curve);
        b.CommitSection(curve);
        b.CalculateWeldPoints();
        finish(b);
        list();)"),
              "SPW1 30 -40 50, SPW2 105 -40 50, SPW3 180 -40 50\n");
}
