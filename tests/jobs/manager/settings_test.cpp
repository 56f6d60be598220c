// A site chooses how its welds are made, and a part keeps it, also when a later run only updates them.
#include "tests/jobs/every_kind.h"

// The tests write site.txt before they call with_site, which puts the shared script pieces in
// front of their own. It returns the output followed by the errors, so a note of the program comes
// after what the script printed.
class Settings : public EveryKind {
  protected:
    // With the defaults of the site in site.txt, but for those that the part has.
    std::string with_site(const std::string& part, const std::string& script) const {
        write("site.js", basics() + prelude() + steps() + script);
        // The part is saved over itself, so a later call on the same part starts with what this
        // one has chosen.
        const Outcome o = seam("run site.js " + part + " --defaults site.txt -o " + part);
        EXPECT_EQ(o.status, 0) << o.err;
        return o.out + o.err;
    }
    // The functions work on the two plates of the part. tell prints null for a leg that the weld
    // does not record, and choose commits a standard as the part's own.
    std::string legs = R"(
        var plates = part.GetBodies();
        function fillet(first, second) {
            var b = builders().CreateFilletBuilder(null);
            pickFaces(b.GetFaceset1(), [face(plates[0], 150, 100, 10)]);
            pickFaces(b.GetFaceset2(), [face(plates[1], 50, 44, 35)]);
            formulas(b, {Firstleg: first, Secondleg: second});
            return weldsOf(finish(b))[0];
        }
        function tell(weld) {
            print(round(weld.GetBodies()[0].GetVolume()), weld.GetUserAttribute("First Leg"), weld.GetUserAttribute("Second Leg"));
        }
        function choose(standard) {
            var b = builders().CreatePreferenceBuilder();
            b.SetWeldstandard(standard);
            b.Commit();
            b.Destroy();
        }
    )";
};

// The web meets the base along 100 mm: legs of 3.7 and 8.3 give 100 * 3.7 * 8.3 / 2 = 1535.5, and one of 3.7 gives
// 684.5.
TEST_F(Settings, OfTheWeldStandardGiveFilletsOneOrTwoLegs) {
    part("yard", plates());
    // A row holds the site's standard, the part's own and the expected start of the output. In the
    // last two rows they disagree, and the part's own wins. The lower case in one row shows that
    // spelling does not matter there.
    for (const auto& [site, own, told] : {std::tuple{"ISO", "", "684.5 3.7 null\n"},
                                          {"ansi", "", "1535.5 3.7 8.3\n"},
                                          {"JIS", "", "1535.5 3.7 8.3\n"},
                                          {"ISO", "ANSI", "1535.5 3.7 8.3\n"},
                                          {"ANSI", "DIN", "684.5 3.7 null\n"}}) {
        write("site.txt", std::string("Annotation_WeldStandard = ") + site);
        // A round must not inherit the choice of the one before, so it starts from a fresh copy of
        // yard.prt. The copy of the last round, which chose DIN, serves again at the end of the
        // test.
        std::filesystem::copy(dir / "yard.prt", dir / "own.prt", std::filesystem::copy_options::overwrite_existing);
        const std::string choice = *own ? std::string("choose('") + own + "');" : "";
        const std::string said = with_site("own.prt", legs + choice + "tell(fillet(3.7, 8.3));");
        EXPECT_TRUE(said.starts_with(told)) << site << ' ' << own << ": " << said;
        // The note about the second leg is due just when that leg is missing from the result, so
        // the two conditions must have the same truth value.
        EXPECT_EQ(said.find("The second leg of 8.3 is not used") != said.npos, std::string(told).ends_with("null\n"));
    }
    // So does a journal, which may lack the site's file.
    write("site.txt", "Annotation_WeldStandard = ANSI");
    write("site.js", basics() + prelude() + steps() + legs + "fillet(3.7, 8.3);");
    write("choose.js", basics() + prelude() + steps() + legs + "choose('ANSI');");
    seam("run choose.js yard.prt -o chosen.prt");
    // The standard comes from the site's file in one recording and from the part in the other. The
    // replay starts from the plain yard.prt without defaults, so a volume of 1535.5 can only come
    // from what the journal recorded.
    for (const char* recorded : {"yard.prt --defaults site.txt", "chosen.prt"}) {
        seam(std::string("run site.js ") + recorded + " --journal again.js");
        seam("run again.js yard.prt -o again.prt");
        EXPECT_NE(seam("show again.prt").out.find("SPW1  connected: yard, yard  1535.5 mm3"), std::string::npos)
            << recorded;
    }

    // The part keeps its own, and so does the weld.
    EXPECT_EQ(
        with_site("own.prt", legs + "print(code(function () { choose('AWS'); })); choose('GB'); tell(named('SPW1'));"),
        "670156\n684.5 3.7 null\n");
}

// The title joins two attributes, so HEAT 47 and REVISION B give 47B. The welds are made at
// revision A, and a weld that missed the update would still say 47A.
TEST_F(Settings, AreThoseOfThePartWhenALaterRunOnlyUpdatesIt) {
    write("site.txt", "Weld_ConnectedPartNumberTitle = HEAT:REVISION\nWeld_DraftArcWeldGridTopDisp = 2\n");
    part("yard", plates());
    seam("run " + in_tree("app/scripts/symbol.js") + " -o arrow.prt");
    const std::string revise = "part.SetUserAttribute('HEAT', '47'); part.SetUserAttribute('REVISION', '";
    with_site("yard.prt", revise + "A');" + read(in_tree("tests/jobs/every_kind.js")) +
                              "['joint', 'fillet', 'groove', 'plug', 'bead'].forEach(function (kind) { "
                              "made[kind].SetUserAttribute('Test', kind); });");
    const std::string update = revise + R"(B');
        QVOpen.PlateCollection(part).Replace("longer.step");
        QVOpen.Update.Run();
        features().GetContents().forEach(function (f) {
            var kind = f.GetUserAttribute("Test"), named = f.GetUserAttribute("Connected Part 1");
            if (kind) print(kind, named);
        });)";
    step("longer", plates(20));
    // The second round has no site file and must give the same names, which the part has therefore
    // kept. Saving to updated.prt leaves yard.prt as it was for that round.
    for (const char* defaults : {"--defaults site.txt", ""}) {
        write("update.js", basics() + update);
        const Outcome o = seam(std::string("run update.js yard.prt -o updated.prt ") + defaults);
        EXPECT_EQ(o.out, "joint 47B\nfillet 47B\nbead 47B\nplug 47B\ngroove 47B\n") << defaults << o.err;
    }
}

TEST_F(Settings, ThatStandForNothingAreNamed) {
    write("site.txt", "Weld_ObjectLayer = 257\nWeld_DatumColor = 217\nWeld_MeasurementHole_OutputSolid = 6\n"
                      "Weld_ConstructionLayer = 256\nWeld_RetainedColor = 0\nWeld_SymbolDecimalPlaces = -3\n");
    // The script is empty, so the messages stem from the start of the run and not from the use of
    // a setting.
    write("idle.js", "");
    const std::string told = seam("run idle.js --defaults site.txt").err;
    for (const char* wrong : {"ObjectLayer is \"257\"", "DatumColor is \"217\"", "MeasurementHole_OutputSolid is \"6\"",
                              "SymbolDecimalPlaces is \"-3\""})
        EXPECT_NE(told.find(wrong), told.npos) << wrong;
    // Four lines for six settings mean that 256 for the layer and 0 for the colour were accepted,
    // although 257 was not.
    EXPECT_EQ(std::ranges::count(told, '\n'), 4) << told;
}

// With the choice undone the title must come from HEAT again. HEAT is changed to 48 afterwards, so
// neither an old 47 nor the A of the undone choice can pass. The length of 120, from 100 and 20
// more, shows that the longer plate has arrived.
TEST_F(Settings, AreThoseOfThePartAgainWhenAChoiceIsUndone) {
    write("site.txt", "Weld_ConnectedPartNumberTitle = HEAT\n");
    part("yard", plates());
    step("longer", plates(20));
    EXPECT_EQ(with_site("yard.prt", legs + R"(
        part.SetUserAttribute("HEAT", "47");
        part.SetUserAttribute("REVISION", "A");
        var weld = fillet(3.7, 3.7);
        QVOpen.Session.SetUndoMark(true, "choice");
        var b = builders().CreatePreferenceBuilder();
        b.SetWeldpartnumber("REVISION");
        b.Commit();
        b.Destroy();
        QVOpen.Session.UndoToMark("choice");
        part.SetUserAttribute("HEAT", "48");
        QVOpen.PlateCollection(part).Replace("longer.step");
        QVOpen.Update.Run();
        print(weld.GetUserAttribute("Connected Part 1"), weld.GetUserAttribute("Segment Length").toFixed(6));)"),
              "48 120.000000\n");
}
