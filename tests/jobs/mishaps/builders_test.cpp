// Scripts that delete what an open builder works on.
#include "tests/jobs/program.h"

TEST_F(Program, ABuilderKeepsItsPiecesAndSaysWhenItsFeatureIsGone) {
    seam("new " + tee + " tee.prt");
    const std::string start = R"(
        var manager = QVOpen.Weld.WeldManager(QVOpen.find("")), b = manager.CreateFilletBuilder(null);
        b.GetFaceset1().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find("O2/F.6")])]);
        b.GetFaceset2().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find("O3/F.4")])]);
        function erase(o) { QVOpen.Update.LogForDeletion([o]); QVOpen.Update.Run(); }
        function code(f) { try { f(); return 0; } catch (e) { return e.code; } }
        function rest() {
            print(code(function () { b.Validate(); }), code(function () { b.SetExtendedges(1); }),
                  code(function () { b.Commit(); }), code(function () { b.Destroy(); }));
        }
    )";
    const char *refused = "670156\n0 0 0 0\n", *gone = "0\n670156 670156 670156 0\n";
    const std::pair<std::string, const char*> cases[] = {
        {"b.GetWeldingcharacteristics().Destroy()", refused},
        {"erase(b.GetFirstleg())", refused},
        {"erase(b.GetStartdist().GetExpression())", refused},
        {"erase(manager.CreateConnectedFaceFinderOperation().GetConnectionfinder())", refused},
        {"erase(b.Commit())", gone},
        {"var set = b.Commit(); b.Destroy(); b = manager.CreateFilletBuilder(set); erase(set)", gone},
        {"var set = b.Commit(); QVOpen.Session.SetUndoMark(true, 'm'); erase(set); QVOpen.Session.UndoToMark('m')",
         "0\n0 0 0 0\n"},
    };
    for (const auto& [steps, says] : cases) {
        write("steps.js", start + "print(code(function () { " + steps + " })); rest();");
        const Outcome o = seam("run steps.js tee.prt");
        EXPECT_EQ(o.out, says) << steps << '\n' << o.err;
    }
}
