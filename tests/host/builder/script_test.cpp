// Scripts pick geometry and commit builders; their journal does the same on a fresh part.
#include "host/jam/manager.h"
#include "host/jam/script.h"
#include "toy.h"
#include <sstream>

using namespace test;

// Runs scripts that pick a face, build a weld on it and commit it, then checks the part or the
// error. The common script leaves its variables behind, so a test can append further calls to it.
// One test replays the recorded journal on a new part and compares volumes.
static void run(const std::string& source) { JAM::run_script(source, "weld.js"); }

constexpr char weld_script[] = R"(
    var face = QVOpen.find("").GetBodies()[0].GetFaces()[1], rules = QVOpen.ScRuleFactory;
    var b = QVOpen.Test.SeamManager.CreateSeamBuilder(null);
    b.GetFaces().ReplaceRules([rules.CreateFaceRule([face])]);
    b.GetEdges().AddRule(rules.CreateEdgeRule(face.GetEdges()));
    if (b.GetEdges().GetLoopCount() !== 1) throw "one loop";
    b.GetEdges().ReverseLoop(0);
    b.GetLeg().SetValue(4);
    var weld = b.CommitFeature();
    b.Destroy();
)";

struct Script : Plate {};
TEST_F(Script, AJournalGivesTheSameWeldOnAFreshPart) {
    std::ostringstream journal;
    JAM::journal_start(journal);
    run(weld_script);
    JAM::journal_stop();
    const double first = toy::volume(*FREC_ask_all_frecs_of_part(part).back());
    // Rules out that the two volumes agree only because both are 0.
    EXPECT_GT(first, 0);

    CONTEXT_set_root_part_quiet(PART_create(dir / "fresh.prt", 0));
    // The plate must have the size of the fixture's, as the volumes are compared and the script
    // picks its face by position.
    toy::make<toy::Plate>({{"200", "100", "10"}});
    UPDATE_do_update();
    run(journal.str());
    const auto features = FREC_ask_all_frecs_of_part(CONTEXT_ask_work_part());
    // The plate and the weld; a journal that repeated or lost a step would give another number.
    ASSERT_EQ(features.size(), 2u) << journal.str();
    EXPECT_NEAR(toy::volume(*features[1]), first, 1e-9);
}

TEST_F(Script, DefaultsAreForNewWeldsOnly) {
    CONTEXT_set_root_part_quiet(PART_create(dir / "inch.prt", 1));
    toy::make<toy::Plate>({{"8", "4", ".5"}});
    UPDATE_do_update();
    // The script has set the leg to 4, so an edit must show that value, while a new builder in
    // this part shows the default of 0.25.
    run(std::string(weld_script) + R"(
        var edit = QVOpen.Test.SeamManager.CreateSeamBuilder(weld), made = QVOpen.Test.SeamManager.CreateSeamBuilder(null);
        if (edit.GetLeg().GetValue() !== 4) throw "the weld's own " + edit.GetLeg().GetValue();
        if (made.GetLeg().GetValue() !== 0.25) throw "the default " + made.GetLeg().GetValue();
    )");
}

TEST_F(Script, CallsOfWhatIsGoneNameTheCallAndTheReason) {
    // The script ends by destroying b, so the first two calls meet a dead builder; the third case
    // deletes the weld itself first.
    const std::pair<const char*, const char*> cases[] = {
        {"b.Commit();", "Commit"},
        {"b.GetLeg();", "GetLeg"},
        {"QVOpen.Update.LogForDeletion([weld]); QVOpen.Update.Run(); weld.GetName();", "GetName"},
    };
    for (const auto& [call, name] : cases) {
        // Stays empty when nothing is thrown, so a call that wrongly succeeds fails the
        // comparison.
        std::string told;
        try {
            run(weld_script + std::string(call));
        } catch (const JAM::ScriptError& e) { told = e.text; }
        EXPECT_EQ(told, name + std::string(": its object was deleted or destroyed before"));
    }
}
