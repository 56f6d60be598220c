// Journals that run on other parts than the one they were recorded on: they find what they mean, or stop.
#include "host/kernel/primitives.h"
#include "program.h"

namespace {
// Each test here runs a script on one part with --journal, runs the journal that this wrote on the
// same or another part, and checks the exit status, the error text or the weld volumes that show
// prints. The two scripts are the usual material: the first changes the last weld that has a
// segment length, the second welds two faces named in args. The fixture leaves tee.prt bare,
// one.prt with SPW1 and two.prt with SPW1 and SPW2. A volume tells which weld was changed: half
// the product of the legs times the length, so 5 by 5 along 100 mm gives 1250 mm3.
constexpr char raise_the_last[] = R"(
    var part = QVOpen.find(""), welds = QVOpen.Features.FeatureCollection(part).GetContents().filter(function (f) {
        return f.HasUserAttribute("Segment Length");
    });
    var fillet = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(welds[welds.length - 1]);
    fillet.GetFirstleg().SetFormula(7);
    fillet.Commit();
    fillet.Destroy();
)";
// Needs two face names in args, such as O2/F.6 and O3/F.4. A script that holds this text twice
// must drop the first two args in between, as try.js does below.
constexpr char weld_a_side[] = R"(
    var rules = QVOpen.ScRuleFactory, b = QVOpen.Weld.WeldManager(QVOpen.find("")).CreateFilletBuilder(null);
    b.GetFaceset1().ReplaceRules([rules.CreateFaceRule([QVOpen.find(args[0])])]);
    b.GetFaceset2().ReplaceRules([rules.CreateFaceRule([QVOpen.find(args[1])])]);
    b.GetFirstleg().SetFormula(5);
    b.GetSecondleg().SetFormula(5);
    b.Commit();
    b.Destroy();
)";

struct Journals : Program {
    // ASSERT_EQ leaves only this function, which has to return void for it. After a failure the
    // calling test goes on with its next line.
    void run(const std::string& arguments) const {
        const Outcome o = seam("run " + arguments);
        ASSERT_EQ(o.status, 0) << arguments << ": " << o.err;
    }
    std::string weld(const std::string& name, const std::string& part) const { // "1250 mm3"
        const std::string all = seam("show " + part).out;
        // The space after the name keeps SPW1 from matching SPW10. The number is cut out backwards
        // from the first " mm3" after the ID: in "ID SPW1  connected: yard, yard  1250 mm3" the
        // last space before that stands ahead of 1250, so the result is "1250 mm3".
        const auto line = all.find("ID " + name + " "), end = all.find(" mm3", line);
        if (line == all.npos || end == all.npos) return "none";
        return all.substr(all.rfind(' ', end - 1) + 1, end + 4 - all.rfind(' ', end - 1) - 1);
    }
    // A deck with upright ribs, each 80 mm long; one that lies beside the deck touches nothing.
    void make_frames() const {
        const auto rib = [](double x) {
            return BV_BODY_create_solid_block({x, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.006, 0.08, 0.047);
        };
        // Sizes are in metres. The deck is 9 mm thick and begins 9 mm below zero, so its top lies
        // at zero, where the ribs stand. It reaches 106.5 mm to either side: the ribs at -31 and
        // 37 are on it, the one at 297 is clear of it.
        const BV_ENTITY_t deck = BV_BODY_create_solid_block({0, 0, -0.009}, {0, 0, 1}, {1, 0, 0}, 0.213, 0.09, 0.009);
        const struct {
            const char* name;
            std::vector<BV_ENTITY_t> bodies;
        } frames[] = {{"single", {deck, rib(-0.031)}},
                      {"double", {deck, rib(-0.031), rib(0.037)}},
                      {"beside", {deck, rib(-0.031), rib(0.297)}}};
        for (const auto& f : frames) {
            const std::string name = f.name;
            part(name, f.bodies);
        }
    }
    // The order counts: one.prt is made from tee.prt and two.prt from one.prt, so the weld at F.4
    // becomes SPW1 and the one at F.3 SPW2.
    void SetUp() override {
        write("raise.js", raise_the_last);
        write("side.js", weld_a_side);
        seam("new " + tee + " tee.prt");
        run("side.js tee.prt O2/F.6 O3/F.4 -o one.prt");
        run("side.js one.prt O2/F.6 O3/F.3 -o two.prt");
    }
};
} // namespace

// Legs of 7 mm instead of 5 along 100 mm; the second leg follows the first.
TEST_F(Journals, ChangeTheWeldThatTheyMeanOrNone) {
    // The last weld in the list is SPW2 here. The journal has to keep that weld, not its place in
    // the list, for the cases below to come out.
    run("raise.js two.prt -o raised.prt --journal raise_again.js");
    run(in_tree("app/scripts/delete.js") + " two.prt SPW1 -o second.prt"); // there, SPW2 is the first in the list
    const struct {
        const char *part, *error, *first, *second;
    } cases[] = {
        {"two.prt", "", "1250 mm3", "2450 mm3"},
        {"second.prt", "", "none", "2450 mm3"}, // the journal has asked the first, but changes the second
        {"one.prt", "recorded for another part: it means Fillet SPW2 by O", "", ""},
        {"tee.prt", "recorded for another part: it means Fillet SPW2 by O", "", ""},
    };
    for (const auto& c : cases) {
        const Outcome o = seam("run raise_again.js " + std::string(c.part) + " -o out.prt");
        // An empty error text stands for a run that must succeed. find("") gives 0 then, so the
        // next check passes by itself.
        EXPECT_EQ(o.status, *c.error ? 1 : 0) << c.part << o.err;
        EXPECT_NE(o.err.find(c.error), std::string::npos) << c.part << o.err;
        if (*c.error) continue;
        EXPECT_EQ(weld("SPW1", "out.prt"), c.first) << c.part;
        EXPECT_EQ(weld("SPW2", "out.prt"), c.second) << c.part;
    }
}

TEST_F(Journals, GoOnWithTheWeldsThatTheyHaveMade) {
    write("both.js", std::string(weld_a_side) + raise_the_last);
    // On tee.prt the new weld is SPW1, but on one.prt the same step makes SPW2. The change that
    // follows must go to the weld just made: 7 * 7 / 2 * 100 = 2450, while the old SPW1 keeps its
    // 1250.
    run("both.js tee.prt O2/F.6 O3/F.3 -o out.prt --journal both_again.js");
    EXPECT_EQ(weld("SPW1", "out.prt"), "2450 mm3");
    run("both_again.js one.prt -o out.prt");
    EXPECT_EQ(weld("SPW1", "out.prt"), "1250 mm3") << "it was there before";
    EXPECT_EQ(weld("SPW2", "out.prt"), "2450 mm3");
}

// What a rule needs to know of its component has a number in the assembly, which is another one in each assembly.
TEST_F(Journals, WeldComponentsWhateverElseTheAssemblyHolds) {
    run(in_tree("app/scripts/assemble.js") + " top tee");
    // Recorded before joints.js has worked on the assembly and run after it, with the tee as
    // component C2 both times.
    run("side.js top.prt C2/O2/F.6 C2/O3/F.4 -o first.prt --journal side_again.js");
    run(in_tree("app/scripts/joints.js") + " top.prt -o joints.prt");
    run("side_again.js joints.prt -o out.prt");
    EXPECT_EQ(weld("SPW1", "out.prt"), "1250 mm3");
}

TEST_F(Journals, StopOnlyWhereAChangeNeedsWhatThePartLacks) {
    make_frames();
    // Legs of 4 along a rib of 80 give 4 * 4 / 2 * 80 = 640 mm3 for each weld. O2 is the deck, O3
    // the first rib and O4 the second, which is why double.js stops at O4 on single.prt.
    for (const std::string name : {"single", "double", "beside"})
        run(in_tree("app/scripts/fillet.js") + " " + name + ".prt 4 -o out.prt --journal " + name + ".js");
    write("last.js", "var part = QVOpen.find(''), b = QVOpen.Weld.WeldManager(part).CreateJointBuilder(null);"
                     "b.GetShipcomponent().Set(part.GetBodies()); b.ShowJoints(); b.Commit();"
                     "var curves = b.GetNewlyCreatedJoints().curves; curves[0].SetUserAttribute('NOTE', 'first');");
    run("last.js double.prt -o out.prt --journal last_again.js");
    const struct {
        const char *journal, *part, *error;
    } cases[] = {
        {"double.js", "double.prt", ""},
        {"beside.js", "single.prt", ""}, // it had asked for the rib that no weld needs
        {"single.js", "beside.prt", ""},
        {"double.js", "single.prt", " by O4/F."},
        {"last_again.js", "double.prt", ""},
        {"last_again.js", "beside.prt", "number 1 of 2 curves here, and this part has 1"}, // it may be the other one
    };
    for (const auto& c : cases) {
        // A file left by the round before would spoil the check for out.prt below: a journal that
        // stops must write no part.
        std::filesystem::remove(dir / "out.prt");
        const Outcome o = seam("run " + std::string(c.journal) + " " + c.part + " -o out.prt");
        EXPECT_EQ(o.status, *c.error ? 1 : 0) << c.journal << c.part << o.err;
        EXPECT_NE(o.err.find(c.error), std::string::npos) << c.journal << c.part << o.err;
        EXPECT_EQ(std::filesystem::exists(dir / "out.prt"), !*c.error) << c.journal << c.part;
        // last_again.js makes joints and no fillets, so there is no SPW to measure after it.
        if (!*c.error && *c.journal != 'l') {
            EXPECT_EQ(weld("SPW1", "out.prt"), "640 mm3") << c.journal << c.part;
            EXPECT_EQ(weld("SPW2", "out.prt"), "640 mm3") << c.journal << c.part;
        }
    }
}

TEST_F(Journals, StopWhereAFaceIsOfAnotherKind) {
    write("mark.js",
          "QVOpen.find('').GetBodies()[0].GetFaces().forEach(function (f) { f.SetUserAttribute('SIDE', 'A'); });");
    // Every face of O2 gets the attribute, so the journal names each of them. It must run on the
    // tee itself first; on the bar a name that meant a flat face leads to the curved one, and
    // finding some face under that name is not enough.
    run("mark.js tee.prt -o out.prt --journal marked.js");
    EXPECT_EQ(seam("run marked.js tee.prt -o out.prt").status, 0);
    part("bar", {BV_BODY_create_solid_cyl({}, {0, 0, 1}, {1, 0, 0}, 0.0173, 0.081)});
    const Outcome o = seam("run marked.js bar.prt -o bar.prt");
    EXPECT_EQ(o.status, 1);
    EXPECT_NE(o.err.find("it means a flat face by O2/F."), std::string::npos) << o.err;
    EXPECT_NE(o.err.find("which is a cylindrical face here"), std::string::npos) << o.err;
}

// Legs of 7 mm along 80 mm. Each plate more or less gives the weld another number; as SPW1 it stays the one that is
// meant.
TEST_F(Journals, KnowAWeldByItsIdWhateverElseThePartHolds) {
    make_frames();
    for (const std::string part : {"single", "double"}) {
        run("side.js " + part + ".prt O2/F.6 O3/F.1 -o " + part + "_welded.prt");
        // Each journal is run on the other part below. 7 * 7 / 2 * 80 = 1960, where a weld left
        // alone would have 1000.
        run("raise.js " + part + "_welded.prt -o out.prt --journal " + part + ".js");
    }
    for (const std::string calls : {"single.js double_welded.prt", "double.js single_welded.prt"}) {
        run(calls + " -o out.prt");
        EXPECT_EQ(weld("SPW1", "out.prt"), "1960 mm3") << calls;
    }
}

// Joints are called after their part. The bevel of a rib of 6 opens 4 * 4 / 2 mm2 beside a gap of 1, along 80 mm.
TEST_F(Journals, KnowAJointByItsNumberWhateverItsPartIsCalled) {
    make_frames();
    const std::string scripts = in_tree("app/scripts/");
    for (const std::string part : {"single", "double"}) {
        const std::string joint = part + ".prt " + part + "_0 ";
        // The joints are written back into the part, as the scripts and the journals below all
        // start from them. The results of those go to out.prt and leave the part as it is.
        run(scripts + "joints.js " + part + ".prt -o " + part + ".prt");
        run(scripts + "bevel.js " + joint + "45 2 1 -o out.prt --journal bevel_" + part + ".js");
        run(scripts + "delete.js " + joint + "-o out.prt --journal delete_" + part + ".js");
    }
    const struct { std::string recorded, part; } cases[] = {{"single", "double"}, {"double", "single"}};
    for (const auto& [recorded, part] : cases) {
        run("bevel_" + recorded + ".js " + part + ".prt -o out.prt");
        // The bevel is 6 - 2 = 4 deep, so 8 mm2, and the gap adds 1 * 6 over the thickness of the
        // rib: 14 * 80 = 1120.
        EXPECT_EQ(weld(part + "_0", "out.prt"), "1120 mm3") << part;
        run("delete_" + recorded + ".js " + part + ".prt -o out.prt");
        const std::string left = seam("show out.prt").out;
        EXPECT_EQ(left.find("ID " + part + "_0"), left.npos) << part;
        // double.prt has a second joint, which must outlive the deletion of number 0.
        EXPECT_EQ(left.find("ID double_1") != left.npos, part == "double");
    }
}

// Legs of 5 mm along 80 mm. What was tried on the second rib, and taken back, can't be had where that rib is gone.
TEST_F(Journals, DoWithoutWhatWasOnlyTried) {
    make_frames();
    // The first pair of faces is welded, the feature renamed and all of it undone; slice then
    // drops that pair, so the same text welds the next one. The mark's name holds double quotes,
    // which a journal that writes it between double quotes has to escape.
    write("try.js", "QVOpen.Session.SetUndoMark(true, 'a \"try\"');" + std::string(weld_a_side) +
                        "QVOpen.Features.FeatureCollection(QVOpen.find('')).GetContents()[0].SetName('tried');"
                        "QVOpen.Session.UndoToMark('a \"try\"'); args = args.slice(2);" +
                        weld_a_side + "QVOpen.Session.DeleteUndoMark('a \"try\"');");
    run("try.js double.prt O2/F.6 O4/F.1 O2/F.6 O3/F.1 -o out.prt --journal tried.js");
    for (const std::string part : {"double", "beside", "single"}) {
        run("tried.js " + part + ".prt -o out.prt");
        EXPECT_EQ(weld("SPW1", "out.prt"), "1000 mm3") << part;
        EXPECT_EQ(weld("SPW2", "out.prt"), "none") << part;
    }
    // Now the weld at the second rib, O4, is the one that is kept. On beside.prt that rib touches
    // nothing, so the journal must fail.
    run("try.js double.prt O2/F.6 O3/F.1 O2/F.6 O4/F.1 -o out.prt --journal kept.js");
    EXPECT_EQ(seam("run kept.js beside.prt -o out.prt").status, 1);
}

// fillet.js goes on where a weld is refused. Its journal may do so only there.
TEST_F(Program, AJournalOfAllFilletsStopsWhereOneIsMissing) {
    // The web is welded along both sides: 2 * 303 = 606 mm, times 5 * 5 / 2 gives 7575 mm3.
    const BV_ENTITY_t floor = BV_BODY_create_solid_block({0, 0, -0.01}, {0, 0, 1}, {1, 0, 0}, 0.303, 0.2, 0.01),
                      web = BV_BODY_create_solid_block({}, {0, 0, 1}, {1, 0, 0}, 0.303, 0.008, 0.08);
    part("floor_first", {floor, web});
    // The same bodies in the other order: O2 and O3 change places, so the recorded names lead to
    // faces that do not meet.
    part("web_first", {web, floor});
    const std::string fillets = example_script("fillet.js"), replay = "run journal.js ";
    write("all.js", fillets);
    ASSERT_EQ(seam("run all.js floor_first.prt 5 --journal journal.js").status, 0);
    EXPECT_EQ(seam(replay + "floor_first.prt -o welded.prt").status, 0);
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/information.js") + " welded.prt table").out, "606 mm  7575 mm3");
    EXPECT_HOLDS(seam(replay + "web_first.prt -o out.prt").err, "do not meet");

    // The handler refuses every weld. The journal then has none to make, so its replay succeeds
    // and leaves a part without any SPW.
    write("refused.js",
          "QVOpen.Weld.CustomManager.AddModifyFeatureHandler(function () { throw 'closed'; });" + fillets);
    const Outcome o = seam("run refused.js floor_first.prt 5 --journal journal.js");
    EXPECT_HOLDS(o.out, "closed");
    EXPECT_EQ(seam(replay + "floor_first.prt -o none.prt").status, 0);
    EXPECT_EQ(seam("show none.prt").out.find("ID SPW"), std::string::npos);
}
