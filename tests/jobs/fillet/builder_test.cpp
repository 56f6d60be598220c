// Two plates are welded by scripts with a builder, changed, and welded again by the journals of both.
#include "host/kernel/exchange.h"
#include "host/kernel/primitives.h"
#include "tests/jobs/program.h"

// Drives the command line on a tee of two plates: a script lays a fillet weld, small scripts
// written by the tests change it or take away what it needs, and the output of later commands is
// checked. State passes from one command to the next through part files, so a run that saves over
// its input sets the start of the next one, and one that saves under another name keeps the input
// for reuse. Journals are replayed on such kept parts and have to lead to the same listing.
// Volumes follow from the leg: 5 * 5 / 2 along 100 mm is 1250 mm3.
TEST_F(Program, WeldsTwoPlatesByAScriptAndAgainByItsJournal) {
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " tee.prt ";
    seam("new " + tee + " tee.prt");
    Outcome o = seam(weld + "O2/F.6 O3/F.4 5 -o welded.prt --journal weld.js");
    EXPECT_EQ(o.status, 0) << o.err;
    EXPECT_EQ(o.out, "welded SPW1  1250 mm3  100 mm long\n");
    const std::string welded = seam("show welded.prt").out;
    EXPECT_NE(welded.find("1250 mm3"), std::string::npos) << welded;

    // The weld becomes two segments of 20 mm with a leg of 6, each of 6 * 6 / 2 * 20 = 360 mm3,
    // which is the volume looked for at the end.
    write("change.js", R"(
        var part = QVOpen.find(""), set = QVOpen.find(args[0]);
        var b = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(set);
        b.SetContourtype(QVOpen.Weld.FilletBuilder.EnumContour.Flush);
        b.GetFirstleg().SetValue(6);
        b.GetStartdist().GetExpression().SetValue(10);
        b.SetTogglecreateskipwelds(true);
        b.SetEnummethod(QVOpen.Weld.FilletBuilder.EnumSkipWeldMethod.NumberLength);
        b.GetNumberofwelds().SetValue(2);
        b.GetSegmentlength().SetValue(20);
        b.Commit();
        print(b.GetCommittedObjects().length);
        b.Destroy();
    )");
    // The last weld in the listing is taken. Adding 5 skips "weld " and stops at the O, so that
    // the name runs from there to the next space.
    const auto at = welded.rfind("weld O") + 5;
    const std::string set = welded.substr(at, welded.find(' ', at) - at);
    o = seam("run change.js welded.prt " + set + " -o changed.prt --journal change_again.js");
    EXPECT_EQ(o.out, "3\n") << o.err;
    // The first run saved to another file, so tee.prt is still without a weld here. The journal of
    // the change needs a welded part, and gets no name as an argument: it has to find the weld by
    // itself.
    EXPECT_EQ(seam("run weld.js tee.prt -o again.prt").status, 0);
    o = seam("run change_again.js again.prt -o again_changed.prt");
    EXPECT_EQ(o.status, 0) << o.err;
    // Compares from the first line break on, as the first line is not part of what has to agree.
    // Output without a line break would make substr throw.
    const auto listing = [&](const std::string& part) {
        const std::string all = seam("show " + part).out;
        return all.substr(all.find('\n'));
    };
    EXPECT_EQ(listing("again_changed.prt"), listing("changed.prt"));
    EXPECT_NE(listing("changed.prt").find("360 mm3"), std::string::npos) << listing("changed.prt");

    for (const auto& [faces, says] :
         {std::pair{"O2/F.6 O3/F.4 90", "too narrow for the leg of the weld; make the leg smaller, or pick more faces "
                                        "of the plate (legs of up to 36 fit)"},
          {"O2/F.6 O3/F.6 5", "do not meet"},
          {"O2/F.6 O3/F.4 0", "above 0"},
          {"O2/F.6", "needs a face of each plate"}}) {
        o = seam(weld + faces + " -o failed.prt");
        EXPECT_EQ(o.status, 1) << faces;
        EXPECT_NE(o.err.find(says), std::string::npos) << o.err;
    }
    // All four failing runs name the same output, so one look after the loop covers them.
    EXPECT_FALSE(std::filesystem::exists(dir / "failed.prt"));
}

// Neither script asks for an update before it ends, yet the saved part has to show what the change
// leads to.
TEST_F(Program, SavesWhatTheScriptLeftOutOfDateAsItShouldBe) {
    const std::string fillet = "run " + in_tree("app/scripts/fillet.js") + " tee.prt O2/F.6 O3/F.4 5 -o tee.prt";
    seam("new " + tee + " tee.prt");
    seam(fillet);
    write("suppress.js", "QVOpen.Features.FeatureCollection(QVOpen.find('')).GetContents().forEach("
                         "function (f) { if (f.GetName() === 'SPW1') f.Suppress() })");
    // Saved under another name, as tee.prt has to keep its weld for the deletion below.
    EXPECT_EQ(seam("run suppress.js tee.prt -o without.prt").status, 0);
    EXPECT_NE(seam("show tee.prt").out.find("1250 mm3"), std::string::npos);
    EXPECT_EQ(seam("show without.prt").out.find("1250 mm3"), std::string::npos);

    write("delete.js", "QVOpen.Update.LogForDeletion([QVOpen.find('O3')])"); // the weld needs it
    const Outcome o = seam("run delete.js tee.prt -o broken.prt");
    // A weld that can't be made anew does not fail the run: the message goes to the error output,
    // and the saved part keeps it.
    EXPECT_EQ(o.status, 0);
    EXPECT_NE(o.err.find("SPW1: note 3630056: Both plates need faces"), std::string::npos) << o.err;
    EXPECT_NE(seam("show broken.prt").out.find("Both plates need faces"), std::string::npos);
    write("later.js", "QVOpen.find('').SetUserAttribute('SHOP', 'north')");
    EXPECT_EQ(seam("run later.js broken.prt -o broken.prt").err, ""); // it was told before
}

TEST_F(Program, JournalsEveryPropertyOfAFilletAndFindsItAgainInAnEdit) {
    seam("new " + tee + " tee.prt");
    const Outcome o =
        seam("run " + in_tree("tests/jobs/fillet/every_property.js") + " tee.prt -o first.prt --journal first.js");
    // Not kept: what only steers the command, and what has no meaning for this weld of one size on solid plates. The
    // symbol is there only after the commit.
    EXPECT_EQ(o.out, "671119\n671119\ntrue 4\n"
                     "Extendedges Directionvector1 Directionvector2 Endvector Directtoggle Togglerecreatedeletedwelds "
                     "Allowbroken Pmi\nSecondleg Numberofwelds\n15 44 O3/F.4\n")
        << o.err;
    // Replayed on the part without a weld, where the first script began as well. A journal of the
    // replay that equals the first one shows that no recorded setting is lost or altered on the
    // way.
    EXPECT_EQ(seam("run first.js tee.prt -o second.prt --journal second.js").status, 0);
    EXPECT_EQ(read("second.js"), read("first.js"));
    const std::string first = seam("show first.prt").out, second = seam("show second.prt").out;
    EXPECT_EQ(second.substr(second.find('\n')), first.substr(first.find('\n')));
}

// The command names no part, so the script itself has to open one before the builder can find its
// defaults.
TEST_F(Program, FindsTheDefaultsAlsoWhenAScriptOnlyMakesAPartTheWorkPart) {
    seam("new " + tee + " tee.prt");
    write("datum.js", R"(
        var part = QVOpen.PartCollection.Open("tee.prt");
        QVOpen.PartCollection.SetWork(part);
        var datum = QVOpen.Weld.WeldManager(part).CreateDatumPinBuilder(null);
        datum.SetCustomtypename("pin");
        print(datum.GetSolidtype() === QVOpen.Weld.DatumCommonBuilder.SolidTypes.Cylinder);
    )");
    EXPECT_EQ(seam("run datum.js").out, "true\n");
}

TEST_F(Program, StartsAFilletWithTheSizesOfThePartsUnits) {
    write("sizes.js", R"(
        var b = QVOpen.Weld.WeldManager(QVOpen.find("")).CreateFilletBuilder(null);
        print(["Firstleg", "Secondleg", "Contourheight", "Extensiondistance", "Segmentlength", "Spacing", "Numberofwelds"]
              .map(function (n) { return b["Get" + n]().GetValue(); }).join(" "), b.GetThroatthicktoggle());
    )");
    seam("new " + tee + " metric.prt");
    seam("new " + tee + " inch.prt --inch");
    // Lengths are converted for the part in inches, such as 6.25 / 25.4 = 0.24606 and 0.0254 /
    // 25.4 = 0.001, while the number of welds stays 3.
    EXPECT_EQ(seam("run sizes.js metric.prt").out, "6.25 6.25 1.875 0.0254 3 3 3 false\n");
    EXPECT_EQ(seam("run sizes.js inch.prt").out, "0.246062 0.246062 0.073818 0.001 0.11811 0.11811 3 false\n");
}

TEST_F(Program, SaysWhenAWeldHasLostAComponent) {
    // Row by row, this turns the plate up about x: its width of 0.05 then runs along z. Its middle
    // is lifted to 0.01 + 0.05 / 2 = 0.035, so that it stands on the top of the lying plate.
    Matrix4 upright{{1, 0, 0, 0, 0, 0, -1, 0, 0, 1, 0, 0.035, 0, 0, 0, 1}};
    const BV_ENTITY_t plate = BV_BODY_create_solid_block({}, {0, 0, 1}, {1, 0, 0}, 0.1, 0.05, 0.01);
    // Both components refer to the same plate, entry 1 of the list, once as it is and once
    // upright.
    BV_STEP_write(dir / "tee.step",
                  {{{"Tee", {}, {{1, {}, ""}, {1, upright, ""}}}, {"Plate", {plate}, {}}}, {0}, 0.001});
    seam("new tee.step tee.prt");
    Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt C2/O2/F.6 C3/O2/F.6 5 -o tee.prt");
    ASSERT_EQ(o.out, "welded SPW1  1250 mm3  100 mm long\n") << o.err;

    write("delete.js", "QVOpen.Update.LogForDeletion([QVOpen.find('C3')]); QVOpen.Update.Run();");
    o = seam("run delete.js tee.prt -o tee.prt");
    EXPECT_EQ(o.status, 0);
    // Unlike a deleted body, a lost component leaves the weld its solid: the note and the old
    // volume are both shown.
    EXPECT_NE(o.err.find("SPW1: note 3630154"), std::string::npos) << o.err;
    const std::string shown = seam("show tee.prt").out;
    for (const char* text : {"1250 mm3", "note 3630154"}) EXPECT_NE(shown.find(text), std::string::npos) << shown;
}

TEST_F(Program, NamesConnectedPartsByATitleOfSeveralAttributes) {
    Matrix4 upright{{1, 0, 0, 0, 0, 0, -1, 0, 0, 1, 0, 0.035, 0, 0, 0, 1}};
    const auto plate = [] { return BV_BODY_create_solid_block({}, {0, 0, 1}, {1, 0, 0}, 0.1, 0.05, 0.01); };
    // Here the two plates are parts of their own, entries 1 and 2, so that one can get a revision
    // without the other.
    BV_STEP_write(
        dir / "tee.step",
        {{{"Tee", {}, {{1, {}, ""}, {2, upright, ""}}}, {"Floor", {plate()}, {}}, {"Web", {plate()}, {}}}, {0}, 0.001});
    seam("new tee.step tee.prt");
    write("site.txt", "Weld_ConnectedPartNumberTitle = PART_NUMBER:PART_REVISION_LETTER\n");
    write("revise.js", "QVOpen.find('').SetUserAttribute('PART_REVISION_LETTER', 'B');");
    // The revision is saved in the part of the web before the weld is made. Its title then joins
    // both values to WebB, while the floor, which has no revision, goes by its number alone.
    ASSERT_EQ(seam("run revise.js Web.prt -o Web.prt").status, 0);
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") +
                           " tee.prt C2/O2/F.6 C3/O2/F.6 5 -o tee.prt --defaults site.txt");
    ASSERT_EQ(o.status, 0) << o.err;
    // The search starts at the first weld, since the names of the components may stand further up
    // and would match without any title.
    const std::string shown = seam("show tee.prt").out, weld = shown.substr(shown.find("\nweld"));
    for (const char* number : {"Floor", "WebB"}) EXPECT_NE(weld.find(number), std::string::npos) << shown;
}

// Of a throat of 2.1 the legs are 2.97.
TEST_F(Program, GivesAFilletThatIsSizedByItsThroatTheLegThatItIsTold) {
    seam("new " + tee + " tee.prt");
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " tee.prt ", out = " -o tee.prt";
    seam(weld + "O2/F.6 O3/F.4 5" + out);
    // With the toggle on, the value given to the first leg counts as the throat: 2.1 * sqrt(2) =
    // 2.96985 is the leg reported below.
    write("throat.js", R"(
        var b = QVOpen.Weld.WeldManager(QVOpen.find("")).CreateFilletBuilder(QVOpen.Weld.Inventory.GetWelds(QVOpen.find(""))[0].Weld);
        b.SetThroatthicktoggle(true);
        b.GetFirstleg().SetFormula(2.1);
        b.Commit();
        b.Destroy();
    )");
    EXPECT_EQ(seam("run throat.js tee.prt" + out).status, 0);
    EXPECT_HOLDS(seam(weld + "7").out, "SPW1 is smaller");
    EXPECT_HOLDS(seam(weld + "SPW1 8" + out).out, "with a leg of 8 in place of 2.96985");
    // 8 * 8 / 2 * 100 shows that the 8 was taken as a leg. As a throat it would give 8 * 8 * 100 =
    // 6400.
    EXPECT_HOLDS(seam("show tee.prt").out, "3200 mm3");
}
