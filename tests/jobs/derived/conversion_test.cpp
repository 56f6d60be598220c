// A converted copy has the body that it had, whatever the kind of its root and whatever moves led to it.
#include "yard.h"

namespace {
// Most tests hand yard() three pieces of text: a script expression that makes one weld, the plates
// it lies on, and the name of the builder that the converted copies are checked against. Scripts
// count in millimetres, the solid modeller in metres.
class Conversions : public Derived {
  protected:
    // The plates, which lie in x 0..100, y 0..100, stand four times: as given, 200 further in x, mirrored at x = -50,
    // and that mirrored again in a slanting plane.
    void yard(const BV_list& plates, const std::string& weld, const std::string& builder) const {
        // In metres, so this is the script's plane at x = -50: a plate at x 0..100 lands at x
        // -200..-100.
        const Matrix4 mirror = MTX4_mirror({-0.05, 0, 0}, {1, 0, 0});
        // The normal has unit length (0.36 + 0.64 = 1). The second mirroring takes the plates to y
        // -492..-368, clear of the other three sets, so that a converted weld can't find the
        // plates of another copy. This plane and the one above must agree with the planes in the
        // script below, or the copies lie on no plates.
        const Matrix4 diagonal = MTX4_mirror({-0.05, -0.25, 0}, {-0.6, 0.8, 0});
        // The given plates come first, so plates[0] and plates[1] in a weld's expression mean the
        // originals and not the moved copies.
        BV_list all = plates;
        for (const Matrix4& move : {get_translation_matrix(0.2, 0, 0), mirror, concat_matrices(diagonal, mirror)})
            for (const BV_ENTITY_t plate : plates) {
                // The loop runs over the given list while the copies go to the other one, so each
                // move starts from the original place and moves don't add up.
                all.push_back(BV_ENTITY_copy(plate));
                BV_BODY_transform(all.back(), BV_TRANSF_create(move));
            }
        part("yard", all);
        // provesOwn returns a check that is called after the first weld is removed, so a body that
        // still hung on that weld would show. The twice mirrored copy is handled before the once
        // mirrored one, from which it was made.
        job("yard", "var weld = " + weld + ", builder = '" + builder + R"(';
            var once = mirrored(weld, plane(at(-50, 0, 0), X)), twice = mirrored(once, plane(at(-50, -250, 0), at(-0.6, 0.8, 0)));
            var later = [["twice", twice], ["mirrored", once], ["translated", translated(weld, 200, 0, 0)]].map(function (c) {
                return provesOwn(c[0], c[1], weld, builder);
            });
            remove(weld);
            later.forEach(function (check) { check(); });)");
    }
    // The web stands on the deck at y 36..44, so its side at y = 44 and the deck's top at z = 0
    // form the corner for the fillets.
    static BV_list corner() { return {block({0, 0, -10}, {100, 100, 0}), block({0, 36, 0}, {100, 44, 50})}; }
    static BV_list butt() { return {block({0, 0, -10}, {100, 50, 0}), block({0, 50, -10}, {100, 100, 0})}; }
    static BV_list sheet() { return {block({0, 0, -2}, {100, 100, 0})}; }
    // Argument text that is spliced into the scripts. The points lie on the faces meant, away from
    // their edges. on_sheet is a bare property without braces, which the caller puts round it.
    const std::string in_corner = "face(plates[0], 50, 50, 0), face(plates[1], 50, 44, 25)",
                      in_butt = "face(plates[0], 50, 25, 0), face(plates[1], 50, 75, 0)",
                      on_sheet = "on: [face(plates[0], 50, 50, 0)]";
};
} // namespace

// The legs differ and the limits leave 60 of 100, off the middle, so swapped legs or swapped ends
// would change the body.
TEST_F(Conversions, OfAFilletWithUnequalLegsAndLimits) {
    yard(corner(),
         "fillets(" + in_corner + ", {start: 10, end: 30, set: {ThroatThickToggle: false}, values: {Secondleg: 8}})[0]",
         "CreateFilletBuilder");
}
TEST_F(Conversions, OfASegmentOfAFillet) {
    yard(corner(),
         "fillets(" + in_corner +
             ", {set: {ToggleCreateSkipWelds: true}, values: {Numberofwelds: 4, Segmentlength: 10}})[1]",
         "CreateFilletBuilder");
}
TEST_F(Conversions, OfABevelGroove) {
    yard(butt(),
         "grooves(" + in_butt +
             ", 'BevelGroove', {values: {Startangle: 20}, then: function (b) {"
             "limits(b, {start: 10, end: 30}, 'GetStartdistance', 'GetEnddistance'); }})[0]",
         "CreateWeldGroove1Builder");
}
TEST_F(Conversions, OfASegmentOfAGroove) {
    yard(butt(),
         "grooves(" + in_butt +
             ", 'VGroove', {set: {CreateSkipWelds: true}, values: {Numberofwelds: 4, Segmentlength: 10}})[1]",
         "CreateWeldGroove1Builder");
}
// A bevel 4 deep at 45 degrees has an area of 8, so a segment of 10 has 80. The plate is cut along
// all of its 100, which takes 800 for the row on y = 36 and 800 for its copy on y = 44, however
// many segments there are.
TEST_F(Conversions, OfAWholeRowOfGroovesCutThePlatesOnce) { // on the other side of the web
    part("row", corner());
    job("row", R"(
        var row = grooves(face(plates[0], 50, 50, 0), face(plates[1], 50, 36, 25), "BevelGroove",
                          {set: {CreateSkipWelds: true}, values: {Numberofwelds: 3, Segmentlength: 10, Grooveangle: 45}});
        row.map(function (w) { return mirrored(w, plane(at(0, 40, 0), Y)); }).map(convert).forEach(function (w, i) {
            same("segment " + i, w.GetFeatureType() + " " + w.GetBodies()[0].GetVolume().toFixed(3), "WELD_GROOVE 80.000");
        });
        same("web", plates[1].GetVolume().toFixed(3), (100 * 8 * 50 - 2 * 800).toFixed(3));)");
}
TEST_F(Conversions, OfABeadWithLimitsAndOffsets) {
    yard(sheet(), "bead({" + on_sheet + R"(, type: "Triangle", size: {set: {TriangleBase: 6, TriangleHeight: 3}},
                         path: {along: [line(0, 20, 100, 20)], start: 10, end: 30, aside: 5, above: 2}}))",
         "CreateWeldBeadBuilder");
}
// The triangle has its corners at y 18, 26 and 19, uneven about the path at y = 20, so a section
// that is turned over shows. It is drawn at the start of the path, square to it.
TEST_F(Conversions, OfASketchedBead) {
    yard(sheet(),
         "bead({" + on_sheet + R"(, type: "Sketch", path: {along: [line(0, 20, 100, 20)]}, size: {sketch: (function () {
             var sketch = QVOpen.SketchCollection(part).CreateSketch(at(0, 20, 0), Y, Z, true);
             var corners = [at(0, 18, 0), at(0, 26, 0), at(0, 19, 3)];
             sketch.AddGeometry(corners.map(function (c, i) { return curves().CreateLine(c, corners[(i + 1) % 3]); }));
             return sketch;
         })()}}))",
         "CreateWeldBeadBuilder");
}
TEST_F(Conversions, OfAFillBetweenCorners) {
    yard(sheet(), "fills({" + on_sheet + ", corners: [10, 20, 40, 90]})[0]", "CreateFillBuilder");
}
TEST_F(Conversions, OfAFillWithinACurve) {
    yard(sheet(), "fills({" + on_sheet + ", within: [circle(30, 40, 15)]})[0]", "CreateFillBuilder");
}
TEST_F(Conversions, OfAPlug) {
    const BV_ENTITY_t top = block({0, 0, 0}, {100, 100, 4});
    // The bar runs from z = -1 to 9 and so sticks out of the plate on both sides, which makes the
    // hole go right through its thickness of 4.
    BV_BODY_boolean_2(top, bar({30, 40, -1}, 12, 10), {.function = BV_subtract});
    yard({sheet()[0], top}, R"((function () {
             var b = builders().CreatePlugSlotBuilder(null), holed = face(plates[1], 50, 50, 4);
             pickFaces(b.GetFace1(), [holed]);
             pickFaces(b.GetFace2(), [face(plates[0], 50, 50, 0)]);
             pickCurves(b.GetEdge1(), holed.GetHoleEdges());
             b.GetContourdepth().SetFormula("3");
             b.Commit();
             var made = weldsOf(b.GetCommittedObjects()[0])[0];
             b.Destroy();
             return made;
         })())",
         "CreatePlugSlotBuilder");
}
TEST_F(Conversions, OfAUserDefinedWeld) {
    // The file has to exist before yard() runs the script that imports it. The imported body comes
    // after the eight plates, hence pop() in the script, and its edge is picked at x = 30, the
    // middle of 10..50.
    step("prism", {prism({10, 44, 0}, 6, 40)});
    yard(corner(),
         R"((function () {
             QVOpen.PlateCollection(part).Import("prism.step");
             var body = part.GetBodies().pop();
             return declared(body, [edge(body, 30, 44, 0)], [)" +
             in_corner + "]); })()",
         "CreateUserDefinedWeldBuilder");
}

TEST_F(Conversions, OnTheSameJointOrTheOtherSideOfAPlate) {
    seam("new " + tee + " tee.prt");
    // A triangle with legs of 5 has an area of 12.5, and 60 of it gives 750. The fill measures 30
    // by 20 by 2, and its centre at z = 11 goes to -1 when mirrored at z = 5.
    job("tee", R"(
        var top = face(plates[0], 75, 40, 10), part1 = fillets(top, face(plates[1], 75, 44, 40), {start: 10, end: 30})[0];
        var x = part1.GetBodies()[0].GetCentroid().X, copy = mirrored(part1, plane(at(75, 0, 0), X));
        holds("fillet", convert(copy), 750, at(150 - x, 45.667, 11.667));
        var fill = fills({on: [top], corners: [10, 5, 40, 25]})[0];
        holds("fill", convert(mirrored(fill, plane(at(0, 0, 5), Z))), 1200, at(25, 15, -1));
        same("types", [copy, named("SPW4")].map(function (f) { return f.GetFeatureType(); }), "FILLET_WELD,WELD_FILL");)");
}

TEST_F(Conversions, ThatFindNoPlatesLeaveTheCopyAndGoOn) {
    weld_the_tee();
    // Both copies go into one call: the one 500 up in the air must not keep the other, on the far
    // side of the web, from being converted.
    write("job.js", basics() + prelude() + steps() + R"(
        var weld = QVOpen.Features.FeatureCollection(part).GetContents()[2];
        var copies = [translated(weld, 0, 0, 500), mirrored(weld, plane(at(0, 40, 0), Y))];
        QVOpen.Weld.CustomManager.ConvertTransformWeld(copies);
        print(copies.map(function (f) { return f.GetFeatureType() + " " + f.GetBodies().length; }));)");
    const Outcome o = seam("run job.js tee.prt");
    EXPECT_HOLDS(o.out, "WELD_TRANSLATE 1,FILLET_WELD 1");
    EXPECT_HOLDS(o.out + o.err, "SPW2 stays a copy");
}

TEST_F(Conversions, TellWhenTheJointIsShorterThanTheCopy) {
    weld_the_tee();
    // The weld has 1250 on a length of 100. Moved along by 50, it finds half of its joint, which
    // gives 12.5 * 50 = 625.
    write("shifted.js", basics() + prelude() + steps() + R"(
        var weld = QVOpen.Features.FeatureCollection(part).GetContents()[2], edit = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(weld);
        edit.SetOnlywhereopen(false); // else there is no room for its copy
        edit.Commit();
        print(Math.round(convert(translated(weld, 50, 0, 0)).GetBodies()[0].GetVolume()));)");
    const Outcome o = seam("run shifted.js tee.prt");
    EXPECT_EQ(o.out, "625\n");
    EXPECT_HOLDS(o.err, "SPW2 fits the joint that it lies on now, and has 50 %");
}

TEST_F(Conversions, LeaveAWeldThatCanBeReconnected) {
    part("deck", {block({0, 0, -10}, {200, 100, 0})});
    part("first", {bar({50, 50, 0}, 40, 60)});
    part("second", {bar({150, 50, 0}, 40, 60)});
    assembly("frame", {"deck", "first", "second"});
    // The triangle of 12.5 goes round a bar of radius 20 with its centroid at 21.667: 2 * pi *
    // 21.667 * 12.5 = 1701.70.
    job("frame", R"(
        var parts = part.GetComponents();
        var weld = fillets(face(parts[0].GetBodies()[0], 100, 50, 0), face(parts[1].GetBodies()[0], 50, 50, 30))[0];
        holds("ring", convert(translated(weld, 100, 0, 0)), 1701.70, at(150, 50, 1.635));)");
    keep_as("frame");
    // The radius grows from 20 to 25, so the reconnected ring must have 2 * pi * 26.667 * 12.5 =
    // 2094.40.
    part("second", {bar({150, 50, 0}, 50, 60)});
    EXPECT_EQ(seam("run " + in_tree("app/scripts/reconnect.js") + " frame.prt all -o frame.prt").status, 0);
    job("frame", "holds('wider', named('SPW2'), 2094.40);");
}

TEST_F(Conversions, OfPartOfARing) {
    yard({sheet()[0], bar({40, 50, 0}, 40, 60)},
         "fillets(face(plates[0], 50, 50, 0), face(plates[1], 40, 50, 30), {start: 10, end: 50})[0]",
         "CreateFilletBuilder");
}
TEST_F(Conversions, OfAFlaredGrooveKeepTheSideOfTheBars) {
    // Bars of radius 20 with axes 40 apart touch along y = 20, z = 0, and have a groove above and
    // one beneath.
    const auto lying = [](double y) { return BV_BODY_create_solid_cyl({0, y, 0}, {1, 0, 0}, {0, 1, 0}, 0.02, 0.1); };
    part("bars", {lying(0), lying(0.04)});
    // Mirroring at z = 0 maps both bars onto themselves, so the faces alone can't tell on which
    // side the copy belongs.
    job("bars", R"(
        var weld = grooves(face(plates[0], 50, 0, 0), face(plates[1], 50, 40, 0), "FlaredVGroove", {values: {Penetrationdepth: 8}})[0];
        provesOwn("beneath", mirrored(weld, plane(O, Z)), weld, "CreateWeldGroove1Builder")();)");
}
TEST_F(Conversions, OfABeadOnItsSecondaryFaces) {
    // The upper plate hovers 3 above the sheet, so the two picked faces look at each other across
    // a gap.
    yard({sheet()[0], block({0, 0, 3}, {100, 60, 5})},
         R"(bead({on: [face(plates[1], 50, 30, 3)], under: [face(plates[0], 50, 50, 0)], type: "Triangle",
                  size: {set: {TriangleBase: 6, TriangleHeight: 2}}, path: {along: [edge(plates[1], 50, 60, 3)], aside: 8}}))",
         "CreateWeldBeadBuilder");
}

TEST_F(Conversions, InAnAssemblyLinkThePlatesAndKeepTheSymbol) {
    for (const int i : {0, 1, 2}) part("p" + std::to_string(i), {block({0, 50. * i, -10}, {100, 50. * i + 50, 0})});
    assembly("frame", {"p0", "p1", "p2"});
    // The joint at y = 50 is mirrored at y = 75 to y = 100, so p1 stays a partner and p2 takes the
    // place of p0.
    job("frame", R"(
        var tops = part.GetComponents().map(function (c, i) { return face(c.GetBodies()[0], 50, 50 * i + 25, 0); });
        var weld = grooves(tops[0], tops[1], "BevelGroove", {set: {AssignWeldPMI: true}})[0];
        var copy = mirrored(weld, plane(at(0, 75, 0), Y)), alone = provesOwn("groove", copy, weld, "CreateWeldGroove1Builder");
        same("parts", joined(copy).sort(), "p1,p2");
        remove(weld);
        alone();)");
    // The first weld is gone by now, so the symbol found here belongs to the copy.
    EXPECT_HOLDS(listing("out.prt"), "symbol");
}

TEST_F(Conversions, OfAWeldInATurnedComponentWithOtherUnits) {
    // 0.1968503937 inches are 5 mm, so the volumes are those of the metric tee.
    weld_the_tee("--inch", "0.1968503937");
    write("frame.js", R"(
        var p = QVOpen.PartCollection.Create("frame.prt", QVOpen.Part.Units.Millimeters);
        QVOpen.Assemblies.ComponentAssembly(p).AddComponent("tee.prt", "tee", {X: 500, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0}, {X: -1, Y: 0, Z: 0});
        p.Save();)");
    // The next job opens the frame that this script saves, so the test stops here if that failed.
    ASSERT_EQ(seam("run frame.js").err, "");
    // The component turns (x, y) into (500 - y, x). The weld's centroid at (75, 45.667) comes to
    // (454.333, 75), and mirroring at x = 460 gives 465.667. Moving the component by 10 in y must
    // take the copy along before it is converted.
    job("frame", R"(
        var tee = part.GetComponents()[0], copy = mirrored(tee.GetBodies()[2], plane(at(460, 0, 0), X));
        holds("placed, then mirrored", copy, 1250, at(465.667, 75, 11.667));
        QVOpen.Assemblies.ComponentAssembly(part).MoveComponent(tee, at(0, 10, 0));
        QVOpen.Update.Run();
        holds("moved", copy, 1250, at(465.667, 85, 11.667));
        provesOwn("fillet", copy, named("SPW1", tee.GetPrototype()), "CreateFilletBuilder")();)");
}
