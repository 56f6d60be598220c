// Bodies that are declared welds, and welds that are grouped as one.
#include "yard.h"

// Two settings are used: plates and prism as bodies of one part, or plates in components with the
// prism imported into the assembly. Tests that change plates afterwards save the result and run
// further scripts on it.
class Declared : public Derived {
  protected:
    // A prism of the frame joins its two components; the script goes on with the weld.
    void declare_in_frame(const std::string& script) const {
        part("deck", {block({0, 0, 0}, {100, 80, 10})});
        part("web", {block({0, 36, 10}, {100, 44, 60})});
        assembly("frame", {"deck", "web"});
        // The right angle of the prism lies in the corner at y = 44, z = 10. Legs of 6 over a
        // length of 100 give the volume 1800 that the tests expect.
        step("prism", {prism({0, 44, 10}, 6, 100)});
        // The given script is appended to this one, so it can use parts, body, faces and weld.
        job("frame", R"(
            QVOpen.PlateCollection(part).Import("prism.step");
            var parts = part.GetComponents(), body = part.GetBodies()[0];
            var faces = [face(parts[0].GetBodies()[0], 50, 40, 10), face(parts[1].GetBodies()[0], 50, 44, 35)];
            var weld = declared(body, [edge(body, 50, 44, 10)], faces);)" +
                         script);
    }
};

TEST_F(Declared, BodiesAreWeldsUntilTheWeldIsDeleted) {
    // The two prisms lie in the same corner, with legs of 6 and 3, so the volume tells which one a
    // weld has: 1800 or 450.
    part("tee", {block({0, 0, 0}, {100, 80, 10}), block({0, 36, 10}, {100, 44, 60}), prism({0, 44, 10}, 6, 100),
                 prism({0, 44, 10}, 3, 100)});
    // The body carries the attributes of its weld. A second weld may not claim it, while the first
    // can be edited and finished without a change.
    job("tee", R"(
        function told(o) { return ["Weld_Type", "ID"].map(function (t) { return o.GetUserAttribute(t); }); }
        var body = plates[2], faces = [face(plates[0], 50, 40, 10), face(plates[1], 50, 44, 35)];
        var weld = holds("declared", declared(body, [edge(body, 50, 44, 10)], faces, {AssignWeldPMI: true}), 1800);
        same("told", [told(weld), told(body), +weld.GetUserAttribute("Segment Length"), joined(weld)],
             "User Defined,SPW1,User Defined,SPW1,100,tee,tee");
        var again = builders().CreateUserDefinedWeldBuilder(null);
        again.GetSelectbody().Add(body);
        refused("twice", again, 690034);
        finish(builders().CreateUserDefinedWeldBuilder(weld));)");
    // Reads the listing afresh at each call, and leaves out the first letter so that either case
    // matches.
    const auto symbols = [&] { return listing("out.prt").find("ymbol") != std::string::npos; };
    EXPECT_TRUE(symbols()) << listing("out.prt");
    keep_as("tee");
    // After the change of body the old one must have lost its attributes and the new one must
    // carry the identifier. The small prism has its centroid at (50, 45, 11), which the copy
    // raises to z = 12. Deleting the weld takes its attributes and symbol but leaves all four
    // bodies.
    job("tee", R"(
        var weld = named("SPW1"), copy = translated(weld, 0, 0, 1), edit = builders().CreateUserDefinedWeldBuilder(weld);
        edit.GetSelectbody().Clear();
        edit.GetSelectbody().Add(plates[3]);
        finish(edit);
        holds("other body", weld, 450);
        remove(holds("its copy", copy, 450, at(50, 45, 12)));
        same("identifiers", [plates[2].GetUserAttributes().length, plates[3].GetUserAttribute("ID")], "0,SPW1");
        remove(weld);
        same("bare", [part.GetBodies().length, plates[3].GetUserAttributes().length], "4,0");)");
    EXPECT_FALSE(symbols()) << listing("out.prt");
}

TEST_F(Declared, BodiesSayThatOneOfTheirPlatesWasDeletedFromTheirPart) {
    part("tee", {block({0, 0, 0}, {100, 80, 10}), block({0, 36, 10}, {100, 44, 60}), prism({0, 44, 10}, 6, 100)});
    // The plates may be picked with a rule for each face or with a single rule for both, and the
    // loss of one must be noticed either way.
    const std::string both[] = {"[rules.CreateFaceRule([top]), rules.CreateFaceRule([side])]",
                                "[rules.CreateFaceRule([top, side])]"};
    for (const std::string& picked : both) {
        job("tee", R"(
            var top = face(plates[0], 50, 40, 10), side = face(plates[1], 50, 44, 35), b = builders().CreateUserDefinedWeldBuilder(null);
            b.GetSelectbody().Add(plates[2]);
            b.GetSelectconnectparts().ReplaceRules()" +
                       picked + R"();
            same("between both", notes(weldsOf(finish(b))[0]), "");)");
        // Kept under its own name, so that each round below deletes from the same welded part and
        // writes its result elsewhere.
        std::filesystem::rename(dir / "out.prt", dir / "welded.prt");
        // The text goes between the brackets of a script array: the empty one gives [], which
        // deletes nothing and serves as the control.
        for (const char* deleted : {"", "0", "1"}) {
            write("delete.js",
                  std::string("[") + deleted +
                      "].forEach(function (i) { QVOpen.Update.LogForDeletion([QVOpen.find('').GetBodies()[i]]); });");
            ASSERT_EQ(seam("run delete.js welded.prt -o changed.prt").status, 0);
            const auto is_noted = [&] { return listing("changed.prt").find("note 3630154") != std::string::npos; };
            // This looks at the first character: the empty text has the terminating zero there,
            // while "0" has the digit, which isn't zero.
            EXPECT_EQ(is_noted(), *deleted != 0) << picked << " without plate " << deleted;
            const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " changed.prt -o changed.prt");
            EXPECT_HOLDS(o.out, *deleted ? "a plate is missing" : "saved");
            // Reconnecting must neither clear the note while a plate is missing nor add one when
            // both are there.
            EXPECT_EQ(is_noted(), *deleted != 0) << picked << " reconnected without plate " << deleted;
        }
    }
}

TEST_F(Declared, BodiesAreMeasuredInTheUnitsOfTheirPart) {
    // 6.35 and 101.6 mm are 0.25 and 4 inches, so the volume is 0.25 * 0.25 / 2 * 4 = 0.125 cubic
    // inches, where millimetres would give about 2048.
    part("inch", {prism({0, 0, 0}, 6.35, 101.6)}, "--inch");
    job("inch", "holds('inches', declared(plates[0], [], []), 0.125);");
}

TEST_F(Declared, CompoundWeldsKeepToTheirRules) {
    part("deck", {block({0, 0, 0}, {100, 80, 10})});
    part("web", {block({0, 36, 10}, {100, 44, 60})});
    // The decks meet at y = 80 and y = 120, which gives a place for the bevel and the V groove.
    // The small web at y 140..144 carries a fillet far from the first joint.
    part("next",
         {block({0, 80, 0}, {100, 120, 10}), block({0, 120, 0}, {100, 160, 10}), block({0, 140, 10}, {100, 144, 40})});
    assembly("frame", {"deck", "web", "next"});
    // The table holds what can't be made: too few or unfitting members, a V groove or a copy on
    // either side, one weld on both sides, and welds of separate joints. Later cases can be made
    // but may carry a note. The note on the swapped compound must go once the other compound with
    // the same welds is removed. The last four compounds stay in the part together, so their order
    // matters to the expected notes.
    job("frame", R"(
        var bodies = part.GetComponents().map(function (c) { return c.GetBodies(); });
        var top = face(bodies[0][0], 50, 40, 10), next = face(bodies[2][0], 50, 100, 10), last = face(bodies[2][1], 50, 140, 10);
        var left = fillets(top, face(bodies[1][0], 50, 36, 35))[0], right = fillets(top, face(bodies[1][0], 50, 44, 35))[0];
        var far = fillets(last, face(bodies[2][2], 50, 144, 25))[0];
        var bevel = grooves(top, next, "BevelGroove")[0], v = grooves(next, last, "VGroove")[0];
        function compound(first, second) {
            var b = builders().CreateCompoundWeldBuilder(null);
            first.forEach(function (w) { b.GetSide1welds().Add(w); });
            second.forEach(function (w) { b.GetSide2welds().Add(w); });
            return b;
        }
        [["none", [], [], 3630183], ["alone", [left], [], 3630183], ["two of a kind", [left, right], [bevel], 3630183],
         ["V", [v], [left], 3630181], ["V behind", [left], [v], 3630182], ["copy", [translated(left, 1, 0, 0)], [right], 3630181],
         ["twice", [left], [left], 3630185], ["apart", [left], [far], 3630184]
        ].forEach(function (c) { refused(c[0], compound(c[1], c[2]), c[3]); });

        var b = compound([left], [right]);
        b.SetStaggered(true);
        var both = finish(b), edit = builders().CreateCompoundWeldBuilder(both);
        same("made", [both.GetUserAttribute("Weld_Type"), edit.GetStaggered(), notes(both)], "Compound,true,");
        finish(edit);
        both.Suppress(), both.Unsuppress();
        var swapped = finish(compound([right], [left]));
        same("swapped", notes(swapped), 3630187);
        remove(both);
        same("the only one", notes(swapped), "");
        remove(swapped);
        same("one side", [[[bevel, left], []], [[left, bevel], []], [[], [left, bevel]], [[left], [right]]].map(function (c) {
            return notes(finish(compound(c[0], c[1])));
        }), ",3630186,3630187,3630189");)");
    EXPECT_HOLDS(listing("out.prt"), "side 2 O");
}

TEST_F(Declared, BodiesOutliveAPlateAndCopiesOutliveTheirWeld) {
    // Mirrored at y = 40, the centroid goes from (50, 46, 12) to (50, 34, 12). Raised by 97.3, the
    // prism starts at z = 107.3, far above the web's top at 60: it is still converted, but gets a
    // note. Without the web, the weld and both copies keep their bodies and get that note, and the
    // unconverted copy keeps its body even without its weld.
    declare_in_frame(R"(
        var middle = plane(at(0, 40, 0), Y), copy = mirrored(weld, middle), own = convert(mirrored(weld, middle));
        same("converted", [joined(own).sort(), +own.GetUserAttribute("Segment Length"), own.GetBodies()[0].GetUserAttribute("ID")], "deck,web,100,SPW3");
        var high = convert(translated(weld, 0, 0, 97.3));
        same("in the air", [high.GetFeatureType(), notes(high)], "USER_DEFINED_WELD,3630154");
        remove(parts[1]);
        same("retained", [weld, copy, own].map(notes), "3630154,3630154,3630154");
        remove(weld);
        same("orphan", notes(holds("kept", copy, 1800, at(50, 34, 12))), 674037);)");
}

TEST_F(Declared, BodiesAreFoundOnReplacedPlates) {
    // Over a length of 100, a lean of 1.3 degrees opens a gap of 100 * sin(1.3) = 2.27. Turning
    // back by the same angle must clear the note.
    declare_in_frame(R"(
        function lean(degrees) {
            QVOpen.Assemblies.ComponentAssembly(part).RotateComponent(parts[0], at(0, 0, 10), Y, degrees);
            QVOpen.Update.Run();
        }
        lean(1.3); // leaves it by 2.3 mm at one end
        same("above a deck that leans", notes(weld), 3630235);
        lean(-1.3);
        same("above a level deck", notes(weld), "");)");
    keep_as("frame");
    // The new plates are longer or higher, but the deck's top stays at z = 10 and the web's side
    // at y = 44, so the unchanged prism still touches both and must be joined to them without a
    // note.
    part("deck", {block({0, 0, 0}, {120, 80, 10})});
    part("web", {block({0, 36, 10}, {100, 44, 70})});
    const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " frame.prt -o frame.prt");
    EXPECT_HOLDS(o.out, "saved") << o.err;
    job("frame", R"(same("joined", [joined(named("SPW1")), notes(named("SPW1"))], "deck,web,");)");
}
