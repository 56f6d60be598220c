// A script goes back and forth through the steps that made and edited a weld.
#include "host/kernel/primitives.h"
#include "program.h"

// Drives undo marks and redo from scripts and judges them by what is left: the listing of the
// saved part, the modified flag, the error text or a count of welds. The first two tests step
// through real changes and a save. The others take work that should leave no trace, such as
// previews, trials and queries, and check that it neither marks a part as changed nor adds or
// drops a step to redo. Parts are made afresh or saved by one run for the next, so the order of
// the runs matters.
TEST_F(Program, UndoesAndRedoesAWeldAndItsEdit) {
    // Without a feature, weld makes a new fillet and picks its faces; with one, it edits that
    // fillet and changes only the legs. Both steps are undone before args[0] redos follow. A
    // second argument edits the weld once more through the object obtained before the undo, which
    // must still be usable.
    write("steps.js", R"(
        var session = QVOpen.Session, part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part);
        function weld(mark, feature, leg) {
            session.SetUndoMark(true, mark);
            var b = manager.CreateFilletBuilder(feature);
            if (!feature) {
                b.GetFaceset1().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find("O2/F.6")])]);
                b.GetFaceset2().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find("O3/F.4")])]);
            }
            b.GetFirstleg().SetValue(leg);
            b.GetSecondleg().SetValue(leg);
            b.Commit();
            var made = b.GetCommittedObjects()[0];
            b.Destroy();
            return made;
        }
        var made = weld("make", null, 5);
        weld("edit", made, 6);
        session.UndoToMark("edit");
        session.UndoToMark("make");
        for (var i = 0; i < args[0]; ++i) session.Redo();
        if (args[1]) weld("again", made, args[1] - 0);
    )");
    seam("new " + tee + " tee.prt");
    // The volume tells which step is in force: half the square of the leg times a length of 100
    // mm, so leg 5 gives 12.5 * 100 = 1250, leg 6 gives 1800 and leg 4 gives 800. An empty volume
    // means that no weld may be listed.
    for (const auto& [steps, volume] : {std::pair{"0", ""}, {"1", "1250 mm3"}, {"2", "1800 mm3"}, {"2 4", "800 mm3"}}) {
        const Outcome o = seam(std::string("run steps.js tee.prt -o out.prt ") + steps);
        ASSERT_EQ(o.status, 0) << o.err;
        const std::string listing = seam("show out.prt").out;
        const auto weld = listing.find("\nweld ");
        EXPECT_EQ(weld != std::string::npos, *volume != 0) << listing;
        // The search starts at the weld, so that a plate's volume cannot match; the empty volume
        // is found at 0.
        EXPECT_NE(listing.find(volume, *volume ? weld : 0), std::string::npos) << listing;
    }
    // Only two steps were undone, so the third redo has to fail.
    EXPECT_NE(seam("run steps.js tee.prt 3").err.find("nothing to redo"), std::string::npos);
}

TEST_F(Program, APartIsModifiedWhileItDiffersFromItsFile) {
    write("steps.js", R"(
        var part = QVOpen.find(""), session = QVOpen.Session, told = [];
        function tell() { told.push(part.GetIsmodified()); }
        session.SetUndoMark(true, "first");
        part.GetBodies()[0].SetUserAttribute("THICKNESS", 7.3);
        tell();
        session.UndoToMark("first");
        tell();
        session.Redo();
        tell();
        part.Save();
        tell();
        session.UndoToMark("first");
        tell();
        print(told.join(" "));
    )");
    seam("new " + tee + " tee.prt");
    // The last true is the telling one: after the save, going back to the mark makes the part
    // differ from its file again.
    EXPECT_EQ(seam("run steps.js tee.prt").out, "true false true false true\n");
    // Neither previews of joints nor welds that were tried and taken back are changes.
    for (const std::string script : {"fillet.js tee.prt 5.3", "joints.js tee.prt"}) {
        const std::string command = "run " + in_tree("app/scripts/") + script;
        EXPECT_NE(seam(command).err, "");
        seam(command + " -o tee.prt");
        const Outcome again = seam(command);
        // One comparison checks two things: the output begins with the seven characters "no new ",
        // and the error text is empty.
        EXPECT_EQ(again.out.substr(0, 7) + again.err, "no new ");
    }
}

// The builder that tells how deep a groove fits makes links to the faces of both components.
TEST_F(Program, AnAssemblyIsNotChangedByAGrooveThatIsOnlyNamed) {
    const auto plate = [](double y) {
        return BV_BODY_create_solid_block({0, y, 0}, {0, 0, 1}, {1, 0, 0}, 0.093, 0.12, 0.01);
    };
    part("near", {plate(-0.06)});
    part("far", {plate(0.06)});
    assembly("frame", {"near", "far"});
    // Nothing is saved here, and in the test above an unsaved change leaves an error text, so an
    // empty one shows that the assembly is unchanged.
    const Outcome o = seam("run " + in_tree("app/scripts/fillet.js") + " frame.prt 3");
    EXPECT_HOLDS(o.out, "take a groove weld");
    EXPECT_EQ(o.err, "");
}

TEST_F(Program, ARedoDoesNotBringBackWhatAScriptOnlyTried) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    seam("new " + tee + " tee.prt");
    seam(scripts + "fillet.js tee.prt 4.3 -o tee.prt");
    seam(scripts + "mirror.js tee.prt 170.3,0,0 1,0,0 -o tee.prt"); // to where no plate is
    seam(scripts + "label.js tee.prt [ID] -o tee.prt");
    for (const char* script : {"reconnect.js tee.prt", "mirror.js tee.prt 170.3,0,0 1,0,0", "label.js tee.prt [ID]",
                               "export.js tee.prt table.csv"}) {
        const std::string name = std::string(script).substr(0, std::string(script).find(' '));
        // The redo is appended to the script's own source to run in the same session. Had the
        // script left a tried step to redo, the message would be missing.
        write("redo.js", example_script(name) + "QVOpen.Session.Redo();");
        const Outcome o = seam("run redo.js" + std::string(script).substr(name.size()));
        EXPECT_HOLDS(o.err, "There is nothing to redo") << script;
    }
}

TEST_F(Program, ARedoSurvivesWhatChangesNothing) {
    // Each snippet runs between the undo and the redo. The weld called other is made before the
    // mark, so it outlives the undo and the last snippet can query it; the redo then brings the
    // count from 1 back to 2.
    for (const char* between :
         {"part.Save();", "QVOpen.Update.Run();", "QVOpen.Update.Run(); part.Save(); part.Save();",
          "manager.CreateAutoPointBuilder().GetFaceGapDistance();",
          "manager.CreateWeldPointBuilder(null).GetStartDistance();",
          "manager.CreateFilletBuilder(null).GetStartdist().GetExpression().GetValue();",
          "manager.CreateWeldPointExitBuilder().GetFeatureDetails();",
          "QVOpen.Weld.CustomManager.AskConnectedParts(other); QVOpen.Weld.Inventory.GetJoinedPlates(other, null);"}) {
        std::filesystem::remove(dir / "tee.prt"); // some save it
        seam("new " + tee + " tee.prt");
        write("steps.js", std::string(R"(
            var session = QVOpen.Session, part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part);
            function weld(side) {
                var b = manager.CreateFilletBuilder(null);
                b.GetFaceset1().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find("O2/F.6")])]);
                b.GetFaceset2().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find(side)])]);
                b.Commit();
                var made = b.GetCommittedObjects()[0];
                b.Destroy();
                return made;
            }
            var other = weld("O3/F.3");
            session.SetUndoMark(true, "make");
            weld("O3/F.4");
            session.UndoToMark("make");
        )") + between + "session.Redo(); print(QVOpen.Weld.Inventory.GetWelds(part).length);");
        const Outcome o = seam("run steps.js tee.prt");
        EXPECT_EQ(o.out, "2\n") << between << o.err;
    }
}
