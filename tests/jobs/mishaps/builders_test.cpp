// Scripts that delete what an open builder works on.
#include "tests/jobs/program.h"

// The cases run without -o, so tee.prt keeps its state and no case depends on another. The builder
// starts from a null feature and gets one face in each of its two sets before the steps begin.
TEST_F(Program, ABuilderKeepsItsPiecesAndSaysWhenItsFeatureIsGone) {
    seam("new " + tee + " tee.prt");
    const std::string start = basics() + R"(
        var manager = QVOpen.Weld.WeldManager(QVOpen.find("")), b = manager.CreateFilletBuilder(null);
        b.GetFaceset1().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find("O2/F.6")])]);
        b.GetFaceset2().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find("O3/F.4")])]);
        function rest() {
            print(code(function () { b.Validate(); }), code(function () { b.SetExtendedges(1); }),
                  code(function () { b.Commit(); }), code(function () { b.Destroy(); }));
        }
    )";
    // The first line is what the deletion gave, the second what rest() gave for Validate,
    // SetExtendedges, Commit and Destroy. If a piece is refused deletion, the builder works on. If
    // its feature has gone, the first three report 670156, but Destroy must still succeed.
    const char *refused = "670156\n0 0 0 0\n", *gone = "0\n670156 670156 670156 0\n";
    const std::pair<std::string, const char*> cases[] = {
        {"b.GetWeldingcharacteristics().Destroy()", refused},
        {"remove(b.GetFirstleg())", refused},
        {"remove(b.GetStartdist().GetExpression())", refused},
        {"remove(manager.CreateConnectedFaceFinderOperation().GetConnectionfinder())", refused},
        {"remove(b.Commit())", gone},
        {"var set = b.Commit(); b.Destroy(); b = manager.CreateFilletBuilder(set); remove(set)", gone},
        {"var set = b.Commit(); QVOpen.Session.SetUndoMark(true, 'm'); remove(set); QVOpen.Session.UndoToMark('m')",
         "0\n0 0 0 0\n"},
    };
    for (const auto& [steps, says] : cases) {
        // The steps run inside a function: set is local to it, but b is assigned without var, so
        // rest() tries the builder made last.
        write("steps.js", start + "print(code(function () { " + steps + " })); rest();");
        const Outcome o = seam("run steps.js tee.prt");
        EXPECT_EQ(o.out, says) << steps << '\n' << o.err;
    }
}

// Legs of 5 along 100 mm give 1250 mm3.
class Weld : public Program {
  protected:
    void SetUp() override {
        seam("new " + tee + " tee.prt");
        seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt O2/F.6 O3/F.4 5 -o tee.prt");
    }
    // Returns what the steps printed, followed by the listing of out.prt. As the result goes to
    // out.prt, tee.prt still has its weld of 5 for the next call.
    std::string left_by(const std::string& steps) const {
        write("steps.js", R"(
            var part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part), session = QVOpen.Session;
            var weld = manager.GetContents()[0];
        )" + steps);
        const Outcome o = seam("run steps.js tee.prt -o out.prt");
        EXPECT_EQ(o.status, 0) << steps << o.err;
        return o.out + seam("show out.prt").out;
    }
};

// out.prt is written while the edit is still open. Catching the error of Commit in the last case
// keeps the status at 0, which left_by() expects.
TEST_F(Weld, WhatAScriptLeavesUncommittedIsNotSaved) {
    for (const char* steps : {
             "manager.CreateFilletBuilder(weld).GetFirstleg().SetValue(9);",
             "manager.CreateFilletBuilder(weld).GetFirstleg().SetValue(9); QVOpen.Update.Run();",
             "manager.CreateFilletBuilder(weld).GetFaceset2().ReplaceRules("
             "    [QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find('O3/F.3')])]);",
             "var b = manager.CreateFilletBuilder(weld); b.GetFaceset2().ReplaceRules([]);"
             "try { b.Commit(); } catch (e) {}",
         })
        EXPECT_NE(left_by(steps).find(" 1250 mm3"), std::string::npos) << steps;
}

TEST_F(Weld, SavingWithinAnEditSavesWhatWasBeforeIt) {
    for (const char* update : {"", "QVOpen.Update.Run();"}) {
        // part.Save() writes tee.prt before the legs of 9 are committed, so that file keeps 1250
        // mm3. Commit comes before out.prt is written, which gets 9 * 9 / 2 * 100 = 4050 mm3.
        const std::string left = left_by(std::string("var b = manager.CreateFilletBuilder(weld);"
                                                     "b.GetFirstleg().SetValue(9); b.GetSecondleg().SetValue(9);") +
                                         update + "part.Save(); b.Commit();");
        EXPECT_NE(left.find(" 4050 mm3"), std::string::npos) << left;
        EXPECT_NE(seam("show tee.prt").out.find(" 1250 mm3"), std::string::npos) << update;
    }
}

TEST_F(Weld, AHandlerCannotTakeAwayWhatItsCommandWorksOn) {
    // attempt() notes the error code and goes on, so one commit tries all six. Only the mark set
    // within the handler can be gone back to, as it is younger than the command.
    const std::string refused = R"(
        var says = [];
        function attempt(f) { try { f(); says.push("done"); } catch (e) { says.push(e.code); } }
        session.SetUndoMark(true, "before");
        var b = manager.CreateFilletBuilder(weld);
        QVOpen.Weld.CustomManager.AddModifyFeatureHandler(function (command) {
            attempt(function () { session.UndoToMark("before"); });
            attempt(function () { session.DeleteUndoMark("before"); });
            attempt(function () { session.Redo(); });
            attempt(function () { part.Close(); });
            attempt(function () { b.Destroy(); });
            session.SetUndoMark(true, "within");
            attempt(function () { session.UndoToMark("within"); });
        });
        b.Commit();
        print(says);
    )";
    const std::string left = left_by(refused);
    EXPECT_EQ(left.substr(0, left.find('\n')), "670156,670156,670156,670156,670156,done");
    EXPECT_NE(left.find(" 1250 mm3"), std::string::npos) << left;
}
