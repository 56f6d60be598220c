// A script numbers, places and deletes the welds of sets; undo, redo and the file keep all of it.
#include "program.h"

// The set with skips takes SPW1 to SPW3 and the whole one SPW4, though its builder was opened
// first: numbers are given on commit. In the lists a bar stands for a set, after its welds.
TEST_F(Program, NumbersAndPlacesTheWeldsOfSetsThroughUndoAndTheFile) {
    const std::string helpers = basics() + R"(
        function open() {
            var b = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(null);
            b.GetFaceset1().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find("O2/F.6")])]);
            b.GetFaceset2().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find("O3/F.4")])]);
            b.GetFirstleg().SetValue(5);
            return b;
        }
        function list() { // behind the two plates; a set has no name
            print(QVOpen.Features.FeatureCollection(part).GetContents().slice(2).map(function (f) {
                if (f.GetFeatureLayer() != 40 || f.GetFeatureReferenceSetStrings() != "WELDS,ALL") throw "misplaced";
                return f.GetName() || "|";
            }).join(" "));
        }
    )";
    // The two calls of Redo bring back first the whole weld and then the deletion, so the file is
    // saved without SPW2.
    write("make.js", helpers + R"(
        var whole = open(), segments = open();
        segments.SetTogglecreateskipwelds(true);
        finish(segments);
        session.SetUndoMark(true, "whole");
        finish(whole);
        session.SetUndoMark(true, "delete");
        QVOpen.Update.LogForDeletion([QVOpen.Weld.CustomManager.LocateWelds(true, true, false, false)[1]]);
        QVOpen.Update.Run();
        list();
        session.UndoToMark("delete");
        list();
        session.UndoToMark("whole");
        list();
        session.Redo();
        session.Redo();
    )");
    write("more.js", helpers + "finish(open()); list();");
    // The upper limit of 4 is already reached, so one more weld needs either number 5 or the freed
    // 2.
    const std::string site = "Weld_ReferenceSet = WELDS:all\nWeld_ObjectLayer = 40\nWeld_IdNumUpperRange = 4\n";
    write("once.txt", site);
    write("again.txt", site + "Weld_IdNumReuse = yes\n");
    seam("new " + tee + " tee.prt");

    // With once.txt the freed number stays unused and the next weld fails; with again.txt it
    // becomes SPW2, listed last because it was made last.
    Outcome o = seam("run make.js tee.prt -o tee.prt --defaults once.txt");
    EXPECT_EQ(o.out, "SPW1 SPW3 | SPW4 |\nSPW1 SPW2 SPW3 | SPW4 |\nSPW1 SPW2 SPW3 |\n") << o.err;
    o = seam("run more.js tee.prt --defaults once.txt");
    EXPECT_NE(o.err.find("The identifier 5 lies above the range"), o.err.npos) << o.err;
    o = seam("run more.js tee.prt --defaults again.txt");
    EXPECT_EQ(o.out, "SPW1 SPW3 | SPW4 | SPW2 |\n") << o.err;
}

// A leg of 777 makes Commit throw, and the part of the message before the colon must name the
// welds: one name for a single weld, first and last for a set.
TEST_F(Program, ARefusedEditNamesTheWeldsOfItsSet) {
    write("edit.js", basics() + R"(
        var manager = QVOpen.Weld.WeldManager(part), b = manager.CreateFilletBuilder(null);
        b.GetFaceset1().ReplaceRules([rules.CreateFaceRule([QVOpen.find("O2/F.6")])]);
        b.GetFaceset2().ReplaceRules([rules.CreateFaceRule([QVOpen.find("O3/F.4")])]);
        b.SetTogglecreateskipwelds(args[0] === "skip");
        var set = finish(b);
        b = manager.CreateFilletBuilder(set);
        b.GetFirstleg().SetFormula(777);
        try { b.Commit(); } catch (e) { print(e.message.split(":")[0]); }
    )");
    seam("new " + tee + " tee.prt");
    // Neither run has -o, so tee.prt stays as it was and the second run starts again at SPW1.
    EXPECT_EQ(seam("run edit.js tee.prt whole").out, "SPW1\n");
    EXPECT_EQ(seam("run edit.js tee.prt skip").out, "SPW1-SPW3\n");
}
