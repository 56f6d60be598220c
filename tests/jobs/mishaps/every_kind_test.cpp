// A weld of each kind when the geometry library fails, at one call after the other; when its builder is given up; and
// through undo, redo and loading.
#include "host/jam/script.h"
#include "host/part/context.h"
#include "host/part/part.h"
#include "host/system/library.h"
#include "tests/jobs/every_kind.h"
#include "tests/jobs/mishaps/setting.h"

class Mishaps : public EveryKind {
  protected:
    // Runs a script in this process, where QVOpen.Mishap is known, on the yard as it is before the welding.
    std::string in_the_yard(const std::string& script, const std::vector<std::string>& args = {}) const {
        yard();
        step("longer", plates(20));
        KYR::System::InitializeLibraries();
        const auto folder = std::filesystem::current_path();
        std::filesystem::current_path(dir);
        CONTEXT_set_root_part_quiet(PART_load("yard.prt"));
        std::string out;
        const auto print = [&](std::string_view line) { (out += line) += '\n'; };
        ERROR_set_observer([](std::string_view) {}); // thousands of errors that are wanted
        EXPECT_NO_THROW(KYR::JAM::run_script(script, "mishap.js", {.args = args, .print = print}));
        ERROR_set_observer({});
        for (const tag_t part : PART_ask_all_loaded()) PART_close(part);
        std::filesystem::current_path(folder);
        return out;
    }
    std::string steps_of(const std::string& mishap) const { return read(in_tree("tests/jobs/mishaps/" + mishap)); }
    std::string welding(const std::string& before = "") const {
        return basics() + prelude() + steps() + editors() + steps_of("compare.js") + before +
               read(in_tree("tests/jobs/every_kind.js"));
    }
};

// SEAM_CALLS tries more calls of each command than the few of every day.
TEST_F(Mishaps, OfTheKernelLeaveThePartAsItWasOrANote) {
    EXPECT_EQ(in_the_yard(welding(steps_of("kernel.js") + "takeOverCommits(commit);") +
                              "failingEdits(); QVOpen.PlateCollection(part).Replace('longer.step'); failingUpdate();",
                          {std::to_string(setting("SEAM_CALLS", 6))}),
              "");
}

TEST_F(Mishaps, ABuilderThatIsGivenUpLeavesNoTrace) {
    EXPECT_EQ(in_the_yard(welding() + steps_of("given_up.js") + "giveUp();"), "");
}

TEST_F(Mishaps, UndoRedoAndLoadingTellTheSameOfEachKind) {
    EXPECT_EQ(in_the_yard(welding(steps_of("back_and_forth.js") + "takeOverCommits(commitThereAndBack);") +
                          "goBackAndForth(); load();"),
              "");
}
