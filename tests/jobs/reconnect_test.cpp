// The files of an assembly's plates are replaced behind its back, and scripts put its welds on the new ones.
#include "host/kernel/exchange.h"
#include "host/kernel/modify.h"
#include "program.h"
#include "tests/jobs/results/scripted.h"
#include "tests/shapes/shapes.h"
#include "tests/weld/kinds/point/spots.h"
#include <regex>

using namespace KYR;

namespace {
// A wall stands on sheet S1 and has a fillet; three spots join S1 and S2.
class Reconnect : public Program {
  protected:
    // The sheets, the wall and the assembly are made in this process, saved and closed, and only
    // then copied to dir, where the program under test finds them as files. The spots become SPW1
    // to SPW3 and the fillet SPW4, names on which the expected texts of the tests below rely.
    void SetUp() override {
        Program::SetUp();
        spots::Stack stack(2, spots::assembly);
        stack.weld({{12, 30}, {40, 30}, {80, 30}});
        plate(stack.folder / "wall.prt", "W", {50, 0, 0}, {55, 60, 40});
        OCC_add_component(stack.part, stack.folder / "wall.prt", {}, "wall");
        PART_save(stack.part);
        // The assembly was saved just before, so closing loses nothing. With nothing left in
        // memory, what a test reads later is the file in dir, which plate() may have replaced by
        // then.
        for (const tag_t part : PART_ask_all_loaded()) PART_close(part);
        std::filesystem::copy(stack.folder, dir);
        // The lines put in front of the example script set its arguments, so that it needs none on
        // the command line. Indices count from 0 and face names from 1: faces[0][5] is F.6 of the
        // first sheet, and faces[2][1] is F.2 of the wall. The last argument is the leg.
        write("weld.js", R"(
            var faces = QVOpen.find("").GetComponents().map(function (c) { return c.GetBodies()[0].GetFaces(); });
            args = [faces[0][5].GetJournalidentifier(), faces[2][1].GetJournalidentifier(), "5"];
        )" + example_script("fillet.js"));
        const Outcome welded = seam("run weld.js welds.prt -o welds.prt");
        // A leg of 5 along the 60 mm of the wall gives 5 * 5 / 2 * 60 = 750 mm3.
        ASSERT_EQ(welded.out, "welded SPW4  750 mm3  60 mm long\n") << welded.err;
    }
    // Writes a part with one block between two corners in mm, in place of the file that may be
    // there. The assembly is not told: it finds other geometry, or another part number, under the
    // same file name when it is loaded the next time.
    static void plate(const std::filesystem::path& file, const std::string& number, Point3 lo, Point3 hi) {
        std::filesystem::remove(file);
        const tag_t part = PART_create(file, 0);
        // Corners come in mm and the kernel counts in metres. From here on both are in metres, and
        // the block is given by the middle of its foot and its three sizes.
        lo = lo * 1e-3, hi = hi * 1e-3;
        BREF::create(part, BV_BODY_create_solid_block({(lo.x + hi.x) / 2, (lo.y + hi.y) / 2, lo.z}, {0, 0, 1},
                                                      {1, 0, 0}, hi.x - lo.x, hi.y - lo.y, hi.z - lo.z));
        CM_create_brep_frecs(part);
        // The number is what a weld compares with the plate that it remembers: a wall with "W2" in
        // place of "W" leads to a warning, even where its faces fit.
        Attr::SetUserAttribute(part, "PART_NUMBER", number);
        PART_save(part);
        PART_close(part);
    }
    // A line for each weld of the file: its parts, and what is wrong with it.
    std::string welds_in(const std::string& file) const {
        // Reads the saved file in this process and not through the program, so that it tells what
        // was really stored. The lines come in the order of the feature records, which need not be
        // that of the names: SPW3 may stand before SPW1.
        const tag_t part = PART_load(dir / file);
        CONTEXT_set_root_part_quiet(part);
        std::string text;
        for (FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part)) {
            if (!WELD_IsAWeldFeature(f)) continue;
            text += f->GetUserName();
            for (const std::string& title : Weld::AskConnectedPartTitles(f->ask_tag())) text += ' ' + title;
            // A weld whose links are broken still gives the titles of the parts that it joined.
            // "SPW4 S1 W retained" therefore says that the fillet has kept its old wall W by name
            // and has not been put on another.
            text += parms_of<Weld::WeldParms>(f)->LinksBroken() ? " retained\n" : "\n";
        }
        // Loading the assembly may have brought in its components too, so whatever is open gets
        // closed. Otherwise a later call could meet plates in memory that have been replaced on
        // disk since.
        for (const tag_t open : PART_ask_all_loaded()) PART_close(open);
        return text;
    }
    // Ends with a space, so that a test adds its words directly. The tests that use it write to
    // another file than welds.prt, which lets them start from the same unchanged welds again.
    const std::string reconnect = "run " + in_tree("app/scripts/reconnect.js") + " welds.prt ";
};
} // namespace

TEST_F(Reconnect, ASpotNeedsOneOnlyOfTheFacesThatWerePickedOnItsSheet) {
    // Face set 0 gets two faces, of which the end at x = 0 is far from the spot at x = 71.3. The
    // spot has to count as connected although it lies on one of them alone. The comments in the
    // script count as part of the string and reach the interpreter.
    write("wide.js", R"(
        var part = QVOpen.find(""), W = QVOpen.Weld, spot = W.WeldManager(part).CreateWeldPointBuilder(null);
        var faces = part.GetComponents().map(function (c) { return c.GetBodies()[0].GetFaces(); });
        spot.SetPointMethod(W.WeldPointMethod.Single);
        spot.SetFaceSet(0, [faces[0][5], faces[0][0]]); // the top, and the end at x = 0
        spot.SetFaceSet(1, [faces[1][5]]);
        spot.CommitFaceSets();
        spot.CommitReferenceSheets(W.WeldOverlapStatus.Creation);
        spot.CreateSingleWeldPoint({X: 71.3, Y: 12.9, Z: 0});
        spot.Commit();)");
    ASSERT_EQ(seam("run wide.js welds.prt -o welds.prt").err, "");
    const Outcome o = seam(reconnect + "-o sure.prt");
    EXPECT_EQ(o.err, "");
    // Takes the component and body out of each face name, so that "C2/O2/F.6" becomes "F.6" and
    // the comparison does not hang on the numbers that components got.
    const std::string plain = std::regex_replace(o.out, std::regex("C[0-9]+/O2/"), "");
    // The plus sign joins the faces of one set. Both picked faces are still there after saving,
    // and the new spot is SPW5 because SetUp has used four names.
    EXPECT_NE(plain.find("SPW5  F.6+F.1  F.6  saved\n"), std::string::npos) << o.out;
}

TEST_F(Reconnect, SavesWhatIsSureAndSaysWhatIsNot) {
    plate(dir / "S2.prt", "S2", {0, 0, -3}, {60, 60, 0}); // thicker, and too short for the last spot
    // The wall keeps its place and its faces but has another number and 40 mm of length in place
    // of 60. Its geometry would do, so the number alone is what makes SPW4 doubtful.
    plate(dir / "wall.prt", "W2", {50, 0, 0}, {55, 40, 40});
    Outcome o = seam(reconnect + "-o sure.prt");
    for (const char* told : {"SPW4\", Connected Face Set 2: warning 3630222: Expected:W Found:W2",
                             "SPW3 SPW4: note 3630154: Connected parts of the weld are missing"})
        EXPECT_NE(o.err.find(told), std::string::npos) << o.err;
    // Together with the two texts above, the count makes sure that nothing else is reported, for
    // instance about SPW1 and SPW2, whose sheet has merely become thicker.
    EXPECT_EQ(std::ranges::count(o.err, '\n'), 2) << o.err;
    // Three kinds of outcome in one run: the spots at x = 12 and 40 still lie on the new sheet,
    // which ends at 60, the one at 80 does not, and the fillet has a face but a doubtful plate.
    // The commands at the end name sure.prt, the file just written, and not welds.prt, so that
    // what was saved is kept when they are run.
    EXPECT_EQ(std::regex_replace(o.out, std::regex("C[0-9]+/O2/"), ""),
              "SPW1 SPW2  F.6  F.6  saved\n"
              "SPW3  F.6  ?  a plate is missing\nSPW4  F.6  F.2  left for review\n"
              "SPW3 SPW4: Connected parts of the weld are missing\n"
              "where these have lost their place for good, this takes them away:\n  " +
                  in_build("seam") + " run " + in_tree("app/scripts/delete.js") + " sure.prt SPW3 -o sure.prt\n" +
                  "where these are the right plates for SPW4, this saves them:\n  " + in_build("seam") + " run " +
                  in_tree("app/scripts/reconnect.js") + " sure.prt all -o sure.prt\n");
    // Both welds in doubt stay retained with the titles they had. SPW4 says W and not W2, since
    // nobody has confirmed the new wall yet.
    EXPECT_EQ(welds_in("sure.prt"), "SPW3 S1 S2 retained\nSPW1 S1 S2\nSPW2 S1 S2\nSPW4 S1 W retained\n");

    // The word "all" accepts the wall with the other number, so SPW4 now names W2. It does not
    // help SPW3, which has no sheet below it.
    o = seam(reconnect + "all -o all.prt --journal again.js");
    EXPECT_EQ(o.status, 0) << o.err;
    EXPECT_EQ(welds_in("all.prt"), "SPW3 S1 S2 retained\nSPW1 S1 S2\nSPW2 S1 S2\nSPW4 S1 W2\n");
    // The accepted fillet has been computed on the new wall: 5 * 5 / 2 * 40 = 500 mm3, where it
    // was 750 on the longer one.
    EXPECT_NE(seam("show all.prt").out.find("500 mm3"), std::string::npos) << seam("show all.prt").out;

    // The journal is run on the untouched welds.prt and records itself again. Equal journals show
    // that a replay makes the same calls, and equal welds that these calls have the same effect.
    o = seam("run again.js welds.prt -o again.prt --journal twice.js");
    EXPECT_EQ(o.status, 0) << o.err;
    EXPECT_EQ(read("twice.js"), read("again.js"));
    EXPECT_EQ(welds_in("again.prt"), welds_in("all.prt"));
}

TEST_F(Reconnect, AScriptCorrectsTheTreeAndItsJournalDoesTheSame) {
    plate(dir / "wall.prt", "W2", {85, 0, 0}, {90, 40, 40}); // out of reach of the weld
    // The first Commit has to fail, as the fillet has no face in its second node. After that,
    // deleting the node and undoing it must leave the tree usable, because the next lines still
    // read and fill the nodes of the same fillet. Index 1 of the wall's faces is F.2, the one that
    // SetUp picked.
    write("correct.js", R"(
        var part = QVOpen.find(""), features = QVOpen.Features.FeatureCollection(part).GetContents();
        function named(name) { return features.filter(function (f) { return f.GetName() === name; })[0]; }
        var builder = QVOpen.Weld.WeldManager(part).CreateConnectedFaceFinderOperation();
        builder.GetRetainedwelds().Set([named("SPW4"), named("SPW2")]);
        builder.PerformAnalysis();
        builder.SetListfeatureset(false);
        var tree = builder.GetConnectionfinder(), fillet = named("SPW4");
        tree.SaveNode(fillet);
        try { builder.Commit(); } catch (e) { print(tree.IsFaceNodeEmpty(fillet, 1), e.code); }

        QVOpen.Session.SetUndoMark(true, "Doubt");
        tree.DeleteNode(fillet);
        QVOpen.Session.UndoToMark("Doubt");
        var wall = part.GetComponents()[2].GetBodies()[0].GetFaces()[1];
        tree.GetReassignface().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([wall])]);
        tree.ReassignFaceNode(fillet, tree.GetFaceNodeCollector(fillet, 1));
        tree.ReorderBeforeFaceNode(fillet, 1, 0);
        tree.DeleteNode(named("SPW2"));
        builder.Commit();
        builder.Destroy();
    )");
    const Outcome o = seam("run correct.js welds.prt -o corrected.prt --journal again.js");
    // The output comes from the catch block: "true" says that the second face node is empty, and
    // the number is the code of the exception. If Commit went through, nothing would be printed.
    EXPECT_EQ(o.out, "true 674389\n") << o.err;
    // SPW2 has gone with its node. SPW4 names W2 before S1 because its second face node was moved
    // in front of the first; the spots that were left alone keep S1 and S2.
    EXPECT_EQ(welds_in("corrected.prt"), "SPW1 S1 S2\nSPW3 S1 S2\nSPW4 W2 S1\n");
    EXPECT_EQ(seam("run again.js welds.prt -o again.prt").status, 0);
    EXPECT_EQ(welds_in("again.prt"), welds_in("corrected.prt"));
}

TEST_F(Reconnect, ChangesNoPlateWhenItIsUndone) {
    plate(dir / "wall.prt", "W", {50, 0, 0}, {55, 40, 40});
    // The mark is set before the whole example script, so that undoing takes back all that it did.
    // The output still says "saved", as that was printed on the way, while the note about SPW4
    // describes the weld as it is after the undoing.
    write("undone.js", "QVOpen.Session.SetUndoMark(true, 'before');" + example_script("reconnect.js") +
                           "QVOpen.Session.UndoToMark('before');");
    const Outcome o = seam("run undone.js welds.prt -o out.prt");
    EXPECT_NE(o.out.find("saved"), std::string::npos) << o.out;
    EXPECT_EQ(o.err, "SPW4: note 3630154: Connected parts of the weld are missing\n");
}

TEST_F(Reconnect, AWeldThatDoesNotFitItsNewPlateKeepsNoOtherFromBeingSaved) {
    plate(dir / "S2.prt", "S2", {0, 0, -3}, {100, 60, 0});
    // The wall is 2 high and the leg 5, so the fillet cannot be made although the number and the
    // faces fit. The three spots must be saved all the same, and SPW4 stays retained with its old
    // titles.
    plate(dir / "wall.prt", "W", {50, 0, 0}, {55, 60, 2});
    const Outcome o = seam(reconnect + "-o saved.prt");
    EXPECT_NE(o.out.find("SPW4: A plate is too narrow"), std::string::npos) << o.out << o.err;
    EXPECT_EQ(welds_in("saved.prt"), "SPW1 S1 S2\nSPW2 S1 S2\nSPW3 S1 S2\nSPW4 S1 W retained\n") << o.out;
}

TEST_F(Reconnect, PutsASurfaceWeldOnItsPlateAgainOrNamesWhatTakesItAway) {
    // The line in front replaces the first argument by the name of F.5 of the second sheet. The
    // word "below" in the command merely holds that place, so that the numbers and points after it
    // stay where the example script looks for them.
    write("surface.js",
          "args[0] = QVOpen.find('').GetComponents()[1].GetBodies()[0].GetFaces()[4].GetJournalidentifier();" +
              example_script("surface.js"));
    ASSERT_EQ(seam("run surface.js welds.prt below 2 5 20,10,-2 80,10,-2 -o welds.prt").err, "");
    const std::string lost = "welds_0: note 3630154";
    // With the sheets unchanged the weld must not be reported. This gives the later absence of the
    // same note a meaning: it appears after the sheet is replaced and goes away again when the
    // weld follows.
    EXPECT_EQ(seam(reconnect + "-o saved.prt").err.find(lost), std::string::npos);
    plate(dir / "S2.prt", "S2", {0, 0, -3}, {100, 60, 0});
    EXPECT_HOLDS(seam("show welds.prt").err + seam("show welds.prt").out, "note 3630154");
    const Outcome o = seam(reconnect + "-o saved.prt");
    EXPECT_HOLDS(o.out, "welds_0  follows its plates\n");
    EXPECT_EQ(o.err.find(lost), std::string::npos) << o.err;
    plate(dir / "S2.prt", "S2", {0, 0, -7.1}, {100, 60, -5.3}); // its other side is nearer now
    // The input is still the unchanged welds.prt, with the weld at z = -2. The new sheet is shown
    // from -9.1 to -7.3, so its upper side is the nearer one, and yet the weld has to go to -9.1,
    // the side on which it was made.
    EXPECT_HOLDS(seam(reconnect + "all -o moved.prt").out, "welds_0  follows its plates\n");
    EXPECT_HOLDS(seam("show moved.prt").out, "from 20 12.5 -9.1  to 80 12.5 -9.1"); // S2 is shown 2 lower
    // Without the file there is no sheet that the weld could follow. The text looked for is the
    // end of a command that names welds_0 and an output file.
    std::filesystem::remove(dir / "S2.prt");
    EXPECT_HOLDS(seam(reconnect + "-o gone.prt").out, "welds_0 -o");
}

// As users have them: nothing but STEP files, in which the products have numbers beside their names.
TEST_F(Program, ReconnectsPlatesFromStepFilesAndPassesOverOneThatHoldsWelds) {
    const auto block = [](double x, double z, Vector3 size) {
        return BV_BODY_create_solid_block({x * 1e-3, 0, z * 1e-3}, {0, 0, 1}, {1, 0, 0}, size.x * 1e-3, size.y * 1e-3,
                                          size.z * 1e-3);
    };
    // Makes a part from products by way of a STEP file. The pattern puts "No. " in front of the
    // first field of each PRODUCT, its number, and leaves the name in the second field as it is.
    // "floor" thus gets the number "No. floor", which the last check of the test finds again.
    const auto make = [&](const std::string& name, std::vector<BV_product> products) {
        BV_STEP_write(dir / "a.step", {std::move(products), {0}, 0.001});
        write("a.step", std::regex_replace(read("a.step"), std::regex(R"(PRODUCT\(')"), "$&No. "));
        std::filesystem::remove(dir / (name + ".prt"));
        ASSERT_EQ(seam("new a.step " + name + ".prt").status, 0);
    };
    const std::string scripts = "run " + in_tree("app/scripts/");
    // The first product has no bodies and places the other three, which become C2, C3 and C4. The
    // blocks are given by the middle of their foot: "right" reaches from x = 45 to 55, and its
    // replacement below from 45 to 59, so that the welded face stays where it was.
    make("top", {{"top", {}, {{1, {}, ""}, {2, {}, ""}, {3, {}, ""}}},
                 {"floor", {block(0, -10, {200, 60, 10})}, {}},
                 {"left", {block(-50, 0, {10, 60, 40})}, {}},
                 {"right", {block(50, 0, {10, 60, 40})}, {}}});
    for (const std::string wall : {"C3", "C4"})
        ASSERT_EQ(seam(scripts + "fillet.js top.prt C2/O2/F.6 " + wall + "/O2/F.1 5 -o top.prt").status, 0);

    // The new file of "left" contains the old wall, another plate on top of its foot's side and a
    // weld of its own between them. The welds of the assembly must still find the wall in it.
    make("left", {{"left", {block(-50, 0, {10, 60, 40}), block(-50, 40, {40, 60, 5})}, {}}});
    ASSERT_EQ(seam(scripts + "fillet.js left.prt O2/F.2 O3/F.5 5 -o left.prt").status, 0);
    make("right", {{"right", {block(52, 0, {14, 40, 40})}, {}}});
    const Outcome o = seam(scripts + "reconnect.js top.prt -o top.prt");
    EXPECT_NE(o.out.find("SPW1  C2/O2/F.6  C3/O2/F.1  saved\nSPW2  C2/O2/F.6  C4/O2/F.1  saved\n"), std::string::npos)
        << o.out << o.err;
    // The new wall is 40 long: 5 * 5 / 2 * 40 = 500 mm3. The parts are listed by number and not by
    // name.
    EXPECT_NE(seam("show top.prt").out.find("SPW2  connected: No. floor, No. right  500 mm3"), std::string::npos);
}

// A mirrored copy follows nothing any more once its weld was deleted: it is taken away, and its side welded anew.
TEST_F(Program, ReconnectNamesWhatTakesAwayACopyWhoseWeldIsGone) {
    const auto plates = [](double length) {
        return BV_list{BV_BODY_create_solid_block({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.2207, 0.1507, 0.0113),
                       BV_BODY_create_solid_block({0, 0, 0.0113}, {0, 0, 1}, {1, 0, 0}, length * 1e-3, 0.0097, 0.08)};
    };
    part("tee", plates(200.3));
    step("short", plates(161.9));
    const std::string scripts = "run " + in_tree("app/scripts/");
    // Every command reads and writes tee.prt, so the order of the calls is the history of the
    // part, and none of them can be left out or moved.
    const auto run = [&](const std::string& words) { return seam(scripts + words + " -o tee.prt").out; };
    ASSERT_EQ(run("fillet.js tee.prt 5"),
              "welded SPW1  2503.75 mm3  200.3 mm long\nwelded SPW2  2503.75 mm3  200.3 mm long\n");
    // What matters is the order: the second weld makes room, SPW1 is mirrored there as SPW3, and
    // then SPW1 itself is deleted. What is left is a copy without the weld that it was copied
    // from.
    run("delete.js tee.prt SPW2");
    ASSERT_EQ(run("mirror.js tee.prt 0,0,0 0,1,0"), "mirrored SPW1 to SPW3\n");
    run("delete.js tee.prt SPW1");
    run("replace.js tee.prt part short.step");
    const std::string told = run("reconnect.js tee.prt");
    // The comparison is with the whole list: first the copy has to go, then a fillet command welds
    // what is open after that. The table below shows that both have been carried out, since it has
    // the length of two new welds.
    EXPECT_EQ(follow_commands(told), (std::vector<std::string>{"delete.js SPW3", "fillet.js 5"})) << told;
    EXPECT_NE(run("information.js tee.prt table").find("323.8 mm"), std::string::npos); // 2 * 161.9
}

TEST_F(Program, ReconnectNamesNoWeldingWhereNothingIsOpenWithoutTheLostWelds) { // a rib beside the web is gone
    const auto plate = [](const Point3& foot, double x, double y, double z) {
        return BV_BODY_create_solid_block(foot * 1e-3, {0, 0, 1}, {1, 0, 0}, x * 1e-3, y * 1e-3, z * 1e-3);
    };
    const auto floor_and_web = [&] { return BV_list{plate({}, 300, 150, 12), plate({0, 20, 12}, 250, 10, 80)}; };
    BV_list all = floor_and_web();
    // The rib reaches from y = -55 to 15, where the web begins, so it has welds with the floor and
    // with the web. The plates come without it later, and its welds lose their partner.
    all.push_back(plate({0, -20, 12}, 9.7, 70, 60));
    part("ribbed", all);
    step("plain", floor_and_web());
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o ribbed.prt";
    EXPECT_HOLDS(seam(scripts + "fillet.js ribbed.prt 5" + out).out, "welded SPW7");
    seam(scripts + "replace.js ribbed.prt part plain.step" + out);
    const std::string told = seam(scripts + "reconnect.js ribbed.prt" + out).out;
    // One command and no other: a fillet command beside it would send the user to weld where
    // nothing is open. The last line confirms this by running it.
    EXPECT_EQ(follow_commands(told), std::vector<std::string>{"delete.js SPW4-SPW7"}) << told;
    EXPECT_HOLDS(seam(scripts + "fillet.js ribbed.prt 5").out, "no new welds");
}

// (1749 + 133) / (71 + 133) = 9.2; the row had 11 on 2202.
TEST_F(Program, ReconnectLaysSegmentsAnewThatHaveNoRoomOnShorterPlates) {
    const auto plates = [](double length) {
        return BV_list{shapes::box({0, 0, -12}, {length, 401, 0}), shapes::box({0, 195, 0}, {length, 205, 301})};
    };
    part("tee", plates(2202));
    step("short", plates(1749));
    // The row is given by the length of a segment and the gap after it, not by a number of
    // segments. How many there are follows from the joint: (2202 + 133) / (71 + 133) = 11.4 gives
    // 11 at first.
    write("row.js", R"(
        var part = QVOpen.find(""), b = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(null);
        [[b.GetFaceset1(), "O2/F.6"], [b.GetFaceset2(), "O3/F.3"]].forEach(function (side) {
            side[0].ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find(side[1])])]);
        });
        b.GetFirstleg().SetFormula("5");
        b.GetSecondleg().SetFormula("5");
        b.SetTogglecreateskipwelds(true);
        b.GetSegmentlength().SetFormula("71");
        b.SetEnummethod(QVOpen.Weld.FilletBuilder.EnumSkipWeldMethod.SpacingLength);
        b.GetSpacing().SetFormula("133");
        b.Commit();
        b.Destroy();
    )");
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o tee.prt";
    EXPECT_EQ(seam("run row.js tee.prt" + out).err, "");
    EXPECT_HOLDS(seam(scripts + "information.js tee.prt table").out, "Total  11 ");
    seam(scripts + "replace.js tee.prt part short.step" + out);
    // SPW10 and SPW11 no longer appear. The remaining names are the first nine, and the table must
    // agree with the list.
    EXPECT_EQ(seam(scripts + "reconnect.js tee.prt" + out).out, "SPW1-SPW9  O2/F.6  O3/F.3  saved\n");
    EXPECT_HOLDS(seam(scripts + "information.js tee.prt table").out, "Total  9 ");
}

// The bevel at the corner of a box takes the whole end of its plate away, and with it the face that was picked.
TEST_F(Program, ReconnectSavesAGrooveThatHasTakenItsPickedFaceAway) {
    part("corner", {shapes::box({0, 47, 0}, {47, 431, 313}), shapes::box({0, 0, 0}, {431, 47, 313})});
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o corner.prt";
    // The bevel is as deep as the plate is thick, 47, so nothing of the end face is left. The
    // faces that the weld remembers have to be found by other means than the name F.1.
    EXPECT_HOLDS(seam(scripts + "groove.js corner.prt O2/F.1 O3/F.1 bevel 47 45" + out).out, "welded SPW1");
    const std::string told = seam(scripts + "reconnect.js corner.prt" + out).out;
    // Cuts off all before the second plate and compares the rest to the end, so that any further
    // line, such as advice to repair the weld, would fail the test as well.
    EXPECT_EQ(told.substr(told.find("  O3")), "  O3/F3.142  saved\n");
}

TEST_F(Program, ReplacesPlatesBelowASuppressedWeldAndNamesNoConsentThatIsGivenAlready) {
    const auto plates = [](double length, double sunk) {
        return BV_list{shapes::box({0, 0, -11}, {311, 157, 0}), shapes::box({0, 41, -sunk}, {203, 49, 61}),
                       shapes::box({0, 101, 0}, {length, 109, 61})};
    };
    part("ribs", plates(203, 0));
    step("longer", plates(237, 0));
    step("sunk", plates(237, 1.3));
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o ribs.prt";
    seam(scripts + "fillet.js ribs.prt 4" + out);
    // One script for both directions: without an argument SPW1 is suppressed, with any argument it
    // comes back.
    write("suppress.js", R"(
        QVOpen.PDM.CollaborativeDesign.GetFeatures(QVOpen.find("")).forEach(function (weld) {
            if (weld.GetName() === "SPW1") args[0] ? weld.Unsuppress() : weld.Suppress();
        });
        QVOpen.Update.Run();)");
    seam("run suppress.js ribs.prt" + out);
    EXPECT_EQ(seam(scripts + "replace.js ribs.prt part longer.step" + out).err, "");
    // SPW4 belongs to the second rib and must follow it from 203 to 237 although another weld of
    // the part is suppressed while the plates are replaced.
    EXPECT_HOLDS(seam(scripts + "information.js ribs.prt table").out, "SPW4   Fillet T-Joint  237 mm");
    seam("run suppress.js ribs.prt back" + out);
    seam(scripts + "replace.js ribs.prt part sunk.step" + out);
    const std::string told = seam(scripts + "reconnect.js ribs.prt" + out).out;
    // In the last file the first rib begins 1.3 below the top of the floor. This concerns the two
    // welds of that rib, SPW1 among them, which was brought back just before.
    EXPECT_HOLDS(told, "SPW1 SPW2: The plates run into each other");
    EXPECT_EQ(told.find("reconnect.js"), std::string::npos) << told; // they were saved all the same
}

// What lies between segments was left open on purpose, and so was a lap beside whose ribs are gone.
TEST_F(Program, ReconnectNamesNoWeldingForWhatWasLeftOpenBefore) {
    using shapes::box;
    // Both strings are pieces of a call: the script below ends in "Methods." and goes on with one
    // of them, which closes the bracket and sets the value that belongs to the method.
    const std::string fixed_number = "NumberLength); b.GetNumberofwelds().SetFormula(4);",
                      fixed_spacing = "SpacingLength); b.GetSpacing().SetFormula(23.7);";
    const auto tee = [](double end) {
        return BV_list{box({0, 0, -9.3}, {301, 151, 0}), box({99, 20, 0}, {107.3, end, 61})};
    };
    // The upper sheet slides along x, but the two edges to be welded run along y and stay 101
    // long. A row with a fixed spacing therefore has as many segments after the change as before.
    const auto lap = [](double start) {
        return BV_list{box({0, 0, 0}, {201, 101, 5.3}), box({start, 0, 5.3}, {353, 101, 10.6})};
    };
    BV_list ribbed = lap(150);
    ribbed.push_back(box({60, 20, 5.3}, {68.3, 81, 61}));
    ribbed.push_back(box({270, 20, 10.6}, {278.3, 81, 61}));
    const struct {
        BV_list before, after;
        std::string words, segments;
        std::vector<std::string> named;
    } cases[] = {{tee(121), tee(147), "4", fixed_number, {}},
                 {tee(121), tee(141), "4", fixed_spacing, {"fillet.js 4"}}, // 39.7 beside three segments: room for more
                 {lap(150), lap(130), "4 laps", fixed_spacing, {}},
                 {ribbed, lap(150), "4", "", {"delete.js SPW1-SPW4"}}};
    for (const auto& [before, after, words, segments, named] : cases) {
        std::filesystem::remove(dir / "plates.prt");
        part("plates", before);
        step("changed", after);
        const auto script = [&](const std::string& name, const std::string& rest) {
            return seam("run " + name + " plates.prt " + rest + " -o plates.prt").out;
        };
        const std::string scripts = in_tree("app/scripts/");
        script(scripts + "fillet.js", words);
        write("skip.js", R"(
            var part = QVOpen.find(""), Methods = QVOpen.Weld.FilletBuilder.EnumSkipWeldMethod;
            QVOpen.Weld.Inventory.GetWelds(part).forEach(function (shown) {
                var b = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(shown.Weld);
                b.SetTogglecreateskipwelds(true);
                b.GetSegmentlength().SetFormula(11.3);
                b.SetEnummethod(Methods.)" +
                             segments + R"(
                b.Commit();
                b.Destroy();
            });
        )");
        // The last case has no segments, and its skip.js would break off after "Methods.", so it
        // is written but not run.
        if (!segments.empty()) script("skip.js", "");
        script(scripts + "replace.js", "part changed.step");
        const std::string told = script(scripts + "reconnect.js", "");
        EXPECT_EQ(follow_commands(told), named) << told;
        // After the advice has been followed, the command that made the first welds must find
        // nothing more to weld, which shows that the advice was complete.
        EXPECT_EQ(script(scripts + "fillet.js", words).find("welded SPW"), std::string::npos) << told;
    }
}

// Flush with the end of its plate, a post has a groove weld there, which no groove fits any more.
TEST_F(Program, ReconnectNamesTheFilletForAPostThatIsFlushNoMore) {
    // The post is 43.2 wide around x = 21.6 and so begins at x = 0, flush with a plate that begins
    // there too. The inner block starts at -1 and is 122 high, longer than the post at both ends,
    // so that the cut leaves no skin there.
    const auto plates = [](double start) {
        const auto block = [](const Point3& foot, double x, double y, double z) {
            return BV_BODY_create_solid_block(foot * 1e-3, {0, 0, 1}, {1, 0, 0}, x * 1e-3, y * 1e-3, z * 1e-3);
        };
        const BV_ENTITY_t post = block({21.6, 0, 0}, 43.2, 37.8, 120);
        BV_BODY_boolean_2(post, {block({21.6, 0, -1}, 35.8, 30.4, 122)}, {BV_subtract});
        return BV_list{block({(start + 190) / 2, 0, -9.1}, 190 - start, 110, 9.1), post};
    };
    part("post", plates(0));
    step("grown", plates(-31.7));
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o post.prt";
    const std::string named = seam(scripts + "fillet.js post.prt 3" + out).out;
    ASSERT_EQ(follow_commands(named).size(), 1u) << named;
    seam(scripts + "replace.js post.prt part grown.step" + out);
    const std::string told = seam(scripts + "reconnect.js post.prt" + out).out;
    EXPECT_EQ(follow_commands(told), (std::vector<std::string>{"delete.js SPW2", "fillet.js 3"})) << told;
    // The plate now reaches 31.7 beyond the post, which makes room for a fillet along that side,
    // as long as the post is wide there: 37.8.
    EXPECT_HOLDS(seam(scripts + "information.js post.prt table").out, "37.8 mm"); // at the former end
}

// The rail leaves 2.1 beside the other two sides of the post, too little for the leg.
TEST_F(Program, FilletsOnTwoSidesOfAPostAreNotSaidToHaveGoneRoundIt) {
    const auto make = [&](const std::string& name, const Point3& middle, double x, double y, double z) {
        std::filesystem::remove(dir / (name + ".prt"));
        part(name, {BV_BODY_create_solid_block(middle * 1e-3, {0, 0, 1}, {1, 0, 0}, x * 1e-3, y * 1e-3, z * 1e-3)});
    };
    make("rail", {0, 0, -60}, 300, 24.5, 60);
    make("post", {0, 0, 0}, 23.8, 20.3, 110);
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o frame.prt";
    ASSERT_EQ(seam(scripts + "assemble.js frame rail post").status, 0);
    // A leg of 4 along a side of 20.3: 4 * 4 / 2 * 20.3 = 162.4 mm3. These are the sides across
    // the rail; the two along it have (24.5 - 20.3) / 2 = 2.1 beside them.
    EXPECT_HOLDS(seam(scripts + "fillet.js frame.prt 4" + out).out, "welded SPW2  162.4 mm3  20.3 mm long");
    make("post", {6.1, 0, 0}, 23.8, 20.3, 110);
    const Outcome o = seam(scripts + "reconnect.js frame.prt all" + out);
    EXPECT_HOLDS(o.out, "SPW2  C3/O2/F.");
    // The post has moved by 6.1 along the rail and still has room on the same two sides. A message
    // about a lost way round would be wrong, as the welds never had one.
    EXPECT_EQ((o.out + o.err).find("went all round"), std::string::npos) << o.out << o.err;
}
