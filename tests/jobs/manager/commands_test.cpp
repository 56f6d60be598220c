// A site's handlers hear of commands; scripts walk, confirm and print the welds of a part.
#include "tests/jobs/point/sheets.h"

namespace {
// Handlers are registered for feature and point commands, builders are committed, and the tests
// check what the handlers print, what an undo or a throw takes back, and which welds are marked as
// changed once their plates differ. Others check what the validator prints and how many welds
// fail. The text here goes in front of the fillet scripts: it needs part to be declared before it,
// and its fillet() returns a builder with legs of 5 that the caller still has to commit. State
// passes from run to run in part files, so where a test runs several scripts their order counts.
const std::string fillets = R"(
    var W = QVOpen.Weld, manager = W.WeldManager(part), custom = W.CustomManager;
    function fillet(wall, segments) {
        var b = manager.CreateFilletBuilder(null);
        b.GetFaceset1().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find("O2/F.6")])]);
        b.GetFaceset2().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find(wall)])]);
        b.GetFirstleg().SetFormula("5");
        b.GetSecondleg().SetFormula("5");
        b.SetTogglecreateskipwelds(!!segments);
        if (segments) b.GetSegmentlength().SetFormula("20");
        return b;
    }
    function names(welds) { return welds.map(function (f) { return f.GetName(); }).join(" "); }
)";

class Tee : public Scripted {
  protected:
    void SetUp() override { seam("new " + tee + " tee.prt"); }
    // Puts the helpers above before the script and returns what it prints. The changed part is
    // left as out.prt, which some tests list or run further scripts on.
    std::string weld(const std::string& script) const { return run("tee.prt", fillets + script); }
};
// Tests of this class get weld() from the base and not from Tee, so their scripts build on other
// helpers, such as onSheets(), guide() and place().
class Lap : public Sheets {
  protected:
    void SetUp() override { assemble({upper(), lower()}); }
};
// A plain function of two strings, so that EXPECT_PRED2 can call it and show both texts when it
// fails.
bool has(const std::string& text, const std::string& piece) { return text.find(piece) != std::string::npos; }
} // namespace

// The second fillet is made in segments, and each of the three has its own name, SPW2 to SPW4; the
// set that Commit() makes of them must not turn up in the list. The 0 is the length of the answer
// for a plain fillet. A point mark gets one flag for each face set instead, as a test below shows.
TEST_F(Tee, TheManagerListsWeldsInOrderWithoutTheirSets) {
    EXPECT_EQ(weld(R"(
        fillet("O3/F.4").Commit();
        fillet("O3/F.3", 3).Commit();
        print(names(manager.GetContents()), custom.HasSourceFacesInWeldPart(manager.GetContents()[0]).length);
    )"),
              "SPW1 SPW2 SPW3 SPW4 0\n");
}

TEST_F(Tee, AHandlerHearsOfACommandAndOneUndoTakesBothBack) {
    // The four lines expected are the handler at the new weld, the handler at the edit, the
    // attribute after the edit and the attribute after the undo. The last one is "new" again
    // because the handler writes "edited" during edit.Commit(), after the mark was set, so that
    // going back to the mark takes it along.
    write("shop.js", "var part = QVOpen.find('');" + fillets + R"(
        custom.AddModifyFeatureHandler(function (command) {
            command.GetFeatureInformation().forEach(function (w) {
                print(command.GetCommandUsed() === W.WeldObjectBuilder.CommandName.Fillet, w.Feature.GetName(), w.IsNewlyCreated);
                w.Feature.SetUserAttribute("SHOP", w.IsNewlyCreated ? "new" : "edited");
            });
        });
        fillet("O3/F.4").Commit();
        var second = manager.GetContents()[0], edit = manager.CreateFilletBuilder(second);
        QVOpen.Session.SetUndoMark(true, "edit");
        edit.Commit();
        print(second.GetUserAttribute("SHOP"));
        QVOpen.Session.UndoToMark("edit");
        print(second.GetUserAttribute("SHOP"));
    )");
    EXPECT_EQ(seam("run shop.js tee.prt").out, "true SPW1 true\ntrue SPW1 false\nedited\nnew\n");
}

TEST_F(Tee, AHandlerHearsOfEachScriptThatItsOwnIncludes) {
    // shift() takes the path of the included script off args, so that this script finds its own
    // arguments from args[0] on. An array is printed on one line with commas, hence "new MEA1,new
    // MEA2".
    write("shop.js", R"(
        QVOpen.Weld.CustomManager.AddModifyFeatureHandler(function (command) {
            print(command.GetFeatureInformation().map(function (w) { return (w.IsNewlyCreated ? "new " : "old ") + w.Feature.GetName(); }));
        });
        QVOpen.include(args.shift());)");
    // The rows build on each other, since each run writes tee.prt back. The first leaves SPW1 and
    // SPW2, the second edits SPW2, fill.js adds SPW3 and mirror.js makes SPW4 to SPW6 of the
    // three. A row that is moved or taken out changes the names that later rows must hear.
    const struct {
        std::string script, heard;
    } cases[] = {{"fillet.js 5.3", "new SPW1\n"},
                 {"fillet.js SPW2 4.1", "old SPW2\n"},
                 {"joints.js", "new tee_0\n"},
                 {"surface.js O2/F.6 2 10 10,10,10 90,10,10", "new tee_1\n"},
                 {"fill.js O2/F.6 1.7 10,10,10 90,20,10", "new SPW3\n"},
                 {"datum.js O2/F.6 11,12,10", "new DAT1\n"},
                 {"measure.js O2/F.6 'O2/E(F.1|F.6)' 50", "new MEA1,new MEA2,new MEA3,new MEA4\n"},
                 {"mirror.js 75,40,-20 0,0,1", "new SPW4,new SPW5,new SPW6\n"}};
    for (const auto& [script, heard] : cases) {
        const Outcome o = seam("run shop.js tee.prt " + in_tree("app/scripts/") + script + " -o tee.prt");
        EXPECT_PRED2(has, o.out, heard) << script << o.err;
    }
    // A part of its own, since tee.prt holds the welds and joints of the rows above by now. Its
    // first joint is therefore bare_0.
    seam("new " + tee + " bare.prt");
    seam("run " + in_tree("app/scripts/joints.js") + " bare.prt -o bare.prt");
    EXPECT_EQ(seam("run shop.js bare.prt " + in_tree("app/scripts/bevel.js") + " bare_0 40 1 0").out.find("new"),
              std::string::npos)
        << "of a groove that is tried";
    seam("run " + in_tree("app/scripts/assemble.js") + " frame tee");
    const std::string attribute = in_tree("app/scripts/attribute.js");
    // The error text must hold the whole path of attribute.js, although shop.js is the script that
    // was started.
    EXPECT_PRED2(has, seam("run shop.js frame.prt " + attribute + " C2/O2 GRADE 3").err, " run " + attribute + " ")
        << "it lies beside the included script";
}

TEST_F(Tee, AHandlerHearsWhichSegmentsAnEditHasAdded) {
    // The handler is added after the first Commit(), so it hears of the edit alone. Going from 3
    // to 5 segments must report three old ones and two new ones, not five of one sort.
    write("row.js", "var part = QVOpen.find('');" + fillets + R"(
        var row = fillet("O3/F.4", 3), set = row.Commit();
        row.Destroy();
        custom.AddModifyFeatureHandler(function (command) {
            print(command.GetFeatureInformation().map(function (w) { return w.IsNewlyCreated ? "new" : "old"; }));
        });
        var edit = manager.CreateFilletBuilder(set);
        edit.GetNumberofwelds().SetFormula("5");
        edit.Commit();
    )");
    const Outcome o = seam("run row.js tee.prt");
    std::string words = o.out;
    // One letter is enough to count a word by: the script prints nothing else, and l occurs only
    // in "old", n only in "new".
    EXPECT_EQ(std::ranges::count(words, 'l'), 3) << o.out << o.err; // "old"
    EXPECT_EQ(std::ranges::count(words, 'n'), 2) << o.out;          // "new"
}

TEST_F(Tee, TheJournalDoesWithoutTheHandlerWhatThatDid) {
    // The rest reads and extends j.js, so the test ends here if the recording fails. Hall2 goes in
    // as an argument and has to come out as the SHOP attribute of the weld.
    ASSERT_EQ(
        seam("run " + in_tree("app/scripts/site_rules.js") + " tee.prt O2/F.6 O3/F.4 5 Hall2 --journal j.js").status,
        0);
    // The added line reads the attribute back after the recorded steps, so the value has to come
    // from one of those.
    write("j.js",
          read("j.js") + "print(QVOpen.Weld.WeldManager(QVOpen.find('')).GetContents()[0].GetUserAttribute('SHOP'));");
    const Outcome o = seam("run j.js tee.prt");
    EXPECT_TRUE(o.out.ends_with("Hall2\n")) << o.out << o.err << read("j.js");
}

TEST_F(Tee, AHandlerThatThrowsTakesTheCommandBack) {
    // The first Commit() throws the handler's own message and leaves no weld. The second handler
    // is not called then, as "second" is printed only after "true 0". With the strict handler
    // removed, the same builder can be committed again, and the weld is called SPW1: the refused
    // try has used up no number.
    write("strict.js", "var part = QVOpen.find(''), round = Math.round;" + fillets + R"(
        var strict = custom.AddModifyFeatureHandler(function () { throw new Error("no fillets here"); });
        custom.AddModifyFeatureHandler(function () { print("second"); });
        var b = fillet("O3/F.4");
        try { b.Commit(); } catch (e) { print(/no fillets here/.test(e.message), manager.GetContents().length); }
        custom.RemoveModifyFeatureHandler(strict);
        b.Commit();
        print(names(manager.GetContents()), round(manager.GetContents()[0].GetBodies()[0].GetVolume()));
    )");
    EXPECT_EQ(seam("run strict.js tee.prt --journal j.js").out, "true 0\nsecond\nSPW1 1250\n");
    EXPECT_EQ(seam("run j.js tee.prt -o out.prt").status, 0);
    EXPECT_FALSE(has(listing("out.prt"), "SPW2")) << "the journal does not make the refused weld";
}

TEST_F(Lap, ThePointExitTellsHowEachPointWasMade) {
    // MethodUsed is turned back into a name by trying three of them; any other method would leave
    // that place empty. Each Commit() gives one line: a row of two points on a guide curve, a
    // mirrored point with its parent, and SPW2 after a move by 3 in Y, which takes it off the
    // curve.
    EXPECT_EQ(weld(R"(
        var Method = W.WeldPointExitBuilder.MethodUsed;
        W.CustomManager.AddPointExitHandler(function (command) {
            print(command.GetFeatureDetails().map(function (p) {
                var how = ["GuideCurve", "Mirror", "GuideCurveMovedOff"].filter(function (m) { return Method[m] === p.MethodUsed; });
                return p.Feature.GetName() + " " + how + (p.Parent ? " of " + p.Parent.GetName() : "");
            }).join(", "));
        });
        var row = onSheets();
        count(row, 2, 40);
        guide(row, "AlongCenterLine");
        row.Commit();
        row.Destroy();
        var b = manager.CreateWeldPointBuilder(null);
        b.SetPointMethod(W.WeldPointMethod.Mirror);
        b.SetMirrorTranslateReferenceObjects([named("SPW1")]);
        b.SetMirrorByType(true);
        b.SetMirrorPlane(QVOpen.PlaneCollection(part).CreatePlane(at(0, -100, 0), at(0, 1, 0)));
        b.Commit();
        var second = named("SPW2"), p = place(second), edit = manager.CreateWeldPointBuilder(second);
        edit.MovePoint(at(p.X, p.Y + 3, p.Z));
        edit.Commit();
    )"),
              "SPW1 GuideCurve, SPW2 GuideCurve\nSPW3 Mirror of SPW1\nSPW2 GuideCurveMovedOff\n");
}

TEST_F(Lap, AConfirmedMarkIsQuietUntilItsSheetMovesAgain) {
    // One mark over both sheets. The answer has a flag for each of its two face sets, hence
    // "false,false".
    EXPECT_EQ(weld(R"(
        var b = manager.CreatePointMarkBuilder(null);
        [0, 1].forEach(function (i) {
            var set = b.NewFaceSets();
            set.GetFaceselect().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([top(i)])]);
            b.GetFacesetslist().Append(set);
        });
        b.SetConstructionmethod(W.JointmarkBuilder.Method.Points);
        b.SetCreatesinglefeatures(true);
        b.UpdateReferenceSheet(true);
        b.GetSelectpointsobject().Set([QVOpen.PointCollection(part).CreatePoint(at(100, 10, 4))]);
        b.AppendPointsOverride(false);
        finish(b);
        print(W.CustomManager.HasSourceFacesInWeldPart(manager.GetContents()[0]));
    )"),
              "false,false\n");
    // Each call goes on from the part that the one before has left, so the four below are one
    // sequence: untouched, moved, confirmed, moved again. Confirming must make the moved sheet the
    // new reference, or the third call would still find the alert.
    const auto alerts_after = [&](const std::string& script) {
        go_on(script + "W.CustomManager.ImpactAnalysisCheck(manager.GetContents());");
        return has(listing("out.prt"), "alert changed");
    };
    EXPECT_FALSE(alerts_after(""));
    EXPECT_TRUE(alerts_after("move(0, 5, 0, 0);"));
    EXPECT_FALSE(alerts_after("W.CustomManager.ImpactAnalysisConfirm(manager.GetContents());"));
    EXPECT_TRUE(alerts_after("move(0, 9, 0, 0);"));
}

TEST_F(Tee, ABuilderBeginsWithWhatWasCommittedWhateverAnotherOneWasRefused) {
    // The weld is committed with legs of 5 before there is a handler, and the catch opens the way
    // again after the refusal. next is created after that and must begin with 5, not with the
    // refused 7.3; it adds the field weld. refused was created earlier and still has its own
    // values, so its late Commit() brings 7.3 and takes the field weld away.
    write("refused.js", "var part = QVOpen.find('');" + fillets + R"(
        var first = fillet("O3/F.4"), isClosed = true;
        first.Commit();
        var made = first.GetCommittedObjects()[0];
        first.Destroy();
        custom.AddModifyFeatureHandler(function () { if (isClosed) throw "closed"; });
        function legs() { return made.GetUserAttribute("First Leg") + " " + made.HasUserAttribute("FIELD WELD"); }

        var refused = manager.CreateFilletBuilder(made);
        refused.GetFirstleg().SetFormula("7.3");
        refused.GetSecondleg().SetFormula("7.3");
        try { refused.Commit(); } catch (e) { isClosed = false; }
        var next = manager.CreateFilletBuilder(made);
        next.SetFieldweld(true);
        next.Commit();
        print(legs());
        refused.Commit(); // after all
        print(legs());)");
    EXPECT_EQ(seam("run refused.js tee.prt").out, "5 true\n7.3 false\n");
}

TEST_F(Tee, AGrooveWeldThatCutsItsPlatesIsConfirmedUntilTheyChange) {
    // The two blocks are set half a width to either side of y = 0, so they meet there whatever the
    // width. 103 mm puts them at -51.5 and 51.5.
    const auto plates = [](double width) {
        const auto plate = [&](double y) {
            return BV_BODY_create_solid_block({0, y, 0}, {0, 0, 1}, {1, 0, 0}, 0.1503, width, 0.01);
        };
        return BV_list{plate(-width / 2), plate(width / 2)};
    };
    part("butt", plates(0.103));
    step("wider", plates(0.111));
    // With an argument the script confirms and then checks, without one it only checks. The last
    // run must go without, as confirming again would accept the wider plates and no alert would be
    // left to find.
    write("confirm.js", R"(
        var W = QVOpen.Weld, welds = W.WeldManager(QVOpen.find("")).GetContents();
        if (args[0]) W.CustomManager.ImpactAnalysisConfirm(welds);
        W.CustomManager.ImpactAnalysisCheck(welds);)");
    const std::string scripts = "run " + in_tree("app/scripts/"), on_butt = " butt.prt -o butt.prt ";
    seam(scripts + "groove.js" + on_butt + "O2/F.6 O3/F.6 v 7 50");
    // By now the weld has cut the plates itself. The confirmation has to allow for that, or the
    // check right after it would report the weld's own cut as a change.
    seam("run confirm.js" + on_butt + "all");
    EXPECT_FALSE(has(listing("butt.prt"), "alert")) << listing("butt.prt");
    seam(scripts + "replace.js" + on_butt + "part wider.step");
    seam("run confirm.js" + on_butt);
    EXPECT_TRUE(has(listing("butt.prt"), "alert changed")) << listing("butt.prt");
}

TEST_F(Tee, AWeldNeedsNoConfirmationAfterAnEditOrWhenItsPartGetsAnotherName) {
    weld(R"(
        var b = fillet("O3/F.4");
        b.Commit();
        b = manager.CreateFilletBuilder(b.GetCommittedObjects()[0]);
        b.GetFirstleg().SetFormula("6");
        b.Commit();)");
    EXPECT_FALSE(has(listing("out.prt"), "alert")) << listing("out.prt");
    // The weld was made in tee.prt and is now checked in out.prt, so a comparison that took in the
    // name of the part would raise an alert here.
    write("check.js",
          "var W = QVOpen.Weld; W.CustomManager.ImpactAnalysisCheck(W.WeldManager(QVOpen.find('')).GetContents());");
    ASSERT_EQ(seam("run check.js out.prt -o checked.prt").status, 0);
    EXPECT_FALSE(has(listing("checked.prt"), "alert")) << listing("checked.prt");
}

TEST_F(Tee, TheValidatorPrintsTheKindsThatItIsAskedFor) {
    const std::string validate = "run " + in_tree("app/scripts/validate.js"),
                      fillet = "run " + in_tree("app/scripts/fillet.js");
    seam(fillet + " tee.prt O2/F.6 O3/F.4 5 -o tee.prt");
    // The number after the part picks the kind to print: SPW1, a fillet, comes with 1 and must be
    // missing with 2.
    const std::string printed = seam(validate + " tee.prt 1").out;
    for (const char* piece : {"SPW1 Attributes Info", "Weld Volume", "0.01 relative", "NumberOfParents",
                              "NumberOfFeatureEIDs", "Feature Attributes"})
        EXPECT_TRUE(has(printed, piece)) << piece << '\n' << printed;
    EXPECT_FALSE(has(printed, "GetLineFont")) << "Only curves have one\n" << printed;
    const std::string volume = "\"Weld Volume\" type=\"0\" value=\"";
    // stod stops at the closing quote, so it reads the value alone: 5 * 5 / 2 * 100 = 1250.
    EXPECT_NEAR(std::stod(printed.substr(printed.find(volume) + volume.size())), 1250, 1e-6);
    EXPECT_FALSE(has(seam(validate + " tee.prt 2").out, "SPW1"));

    seam("new " + tee + " inch.prt --inch");
    seam(fillet + " inch.prt O2/F.6 O3/F.4 3/16 -o inch.prt");
    const std::string inches = seam(validate + " inch.prt").out;
    // The weld is 100 mm long, which is 100 / 25.4 = 3.937 inch, and the leg of 3/16 is 0.1875.
    for (const char* piece : {"3.937", "Segment Length units", "Inch", "\"First Leg\" type=\"0\" value=\"0.1875\""})
        EXPECT_TRUE(has(inches, piece)) << piece << '\n' << inches;
}

TEST_F(Sheets, TheFindersCheckCountsTheWeldsThatFail) {
    // A floor 10 thick with two walls of 8 that stand on it. Each wall gets a fillet, then the
    // second wall is deleted, so that one weld of the two, SPW2, has lost a side.
    assemble({box({0, 0, 0}, {100, 200, 10}), box({0, 40, 10}, {100, 48, 60}), box({0, 140, 10}, {100, 148, 60})});
    weld(R"(
        [1, 2].forEach(function (i) {
            var b = manager.CreateFilletBuilder(null), wall = best(components[i].GetBodies()[0].GetFaces(), function (f) { return f.GetCentroid().Y; });
            b.GetFaceset1().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([top(0)])]);
            b.GetFaceset2().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([wall])]);
            finish(b);
        });
        QVOpen.Update.LogForDeletion([components[2]]);
        QVOpen.Update.Run();
    )");
    // A wrong count shows up only as a line in the error output while the status stays 0, so the
    // text has to be searched. The status is checked as well, lest a script that breaks off count
    // as one without complaint.
    const auto complains = [&](const std::string& script) {
        write("check.js", "var T = QVOpen.Test.Welds;" + script);
        const Outcome o = seam("run check.js out.prt --check 1");
        EXPECT_EQ(o.status, 0) << o.err;
        return has(o.err, "nExpectedFailures == failures");
    };
    // One failure is there, so expecting 1 is quiet and expecting 0 complains. With SPW2 blanked
    // the check leaves it out, and 0 becomes the right number.
    EXPECT_FALSE(complains("T.CffPerformUnitTest(1);"));
    EXPECT_TRUE(complains("T.CffPerformUnitTest(0);"));
    EXPECT_FALSE(complains("T.BlankByWeldId('SPW2'); T.CffPerformUnitTest(0);"));
}
