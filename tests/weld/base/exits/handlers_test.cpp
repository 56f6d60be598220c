// A site's functions are registered from scripts and from C, and hear of the exits.
#include "host/jam/manager.h"
#include "host/jam/script.h"
#include "host/om/object.h"
#include "host/om/undo.h"
#include "host/part/context.h"
#include "host/part/part.h"
#include "tests/folder.h"
#include "weld/base/exits/handlers.h"
#include "weld/base/exits/point_exit_builder.h"
#include <gtest/gtest.h>
#include <sstream>

using namespace KYR;
using namespace KYR::Weld;

// Registers site functions for the weld exits, from scripts through the script host and from C
// through the functions declared here, then raises the exits and compares what was heard.
// Registrations outlive the call that made them and carry ids that later calls use to remove them.
// The tests expect fixed ids such as 0, 1 and 2, so a handler left registered by one test would
// shift what the next one sees. What handlers hear is kept in static locals, because a plain C
// function pointer cannot carry captures.
extern "C" int XJA_WELD_CUSTOM_add_variable_bevel_handler(void (*)(tag_t, tag_t), int* id);
extern "C" int XJA_WELD_CUSTOM_remove_variable_bevel_handler(int id);
extern "C" int XJA_WELD_CUSTOM_add_point_exit_handler(void (*)(tag_t), int* id);

TEST(ExitHandlers, RunInOrderAndMayRemoveThemselves) {
    static std::string said;
    const auto run = [](const std::string& script) {
        JAM::run_script("var m = QVOpen.Weld.CustomManager;" + script, "site.js",
                        {.print = [](std::string_view line) { (said += line) += ';'; }});
    };
    // Ids are counted per exit: the two point handlers get 0 and 1, and the datum icon handler
    // starts again at 0. A null function registers nothing, and removing an id that nobody holds,
    // here 7, passes without an error.
    run(R"(
        var once = m.AddPointExitHandler(function () { print("once"); m.RemovePointExitHandler(once); });
        print(once, m.AddPointExitHandler(function () { print("always"); }), m.AddDatumIconHandler(function () {}));
        m.AddWeldJointHandler(null);
        m.RemoveDatumIconHandler(0);
        m.RemovePointExitHandler(7);)");
    const tag_t none[] = {0};
    EXPECT_FALSE(IsExitRegistered(WeldExit::Joint));
    EXPECT_FALSE(IsExitRegistered(WeldExit::DatumIcon));
    RaiseExit(WeldExit::WeldPoint, none);
    RaiseExit(WeldExit::WeldPoint, none);
    // The first raise still reaches "always" although "once" removes itself while the handlers are
    // being run; the second raise finds "always" alone.
    EXPECT_EQ(std::exchange(said, ""), "0 1 0;once;always;always;");

    // Ids are not given out again: 0 and 1 are both gone by now, yet the new handlers get 2 and 3.
    run(R"(
        m.RemovePointExitHandler(1);
        print(m.AddPointExitHandler(function () { throw "not on this site"; }));
        m.AddPointExitHandler(function () { print("behind it"); });)");
    // An error thrown by a script surfaces as a C++ exception and stops the run, so "behind it" is
    // not printed.
    EXPECT_THROW(RaiseExit(WeldExit::WeldPoint, none), Error::Exception);
    EXPECT_EQ(said, "2;");
    run("m.RemovePointExitHandler(2); m.RemovePointExitHandler(3);");
    EXPECT_FALSE(RaiseExit(WeldExit::WeldPoint, none));
}

TEST(ExitHandlers, APlainBevelFunctionGetsTheBuilderFirstAndIsNotJournaled) {
    static std::pair<tag_t, tag_t> got;
    int id = -1;
    const auto handler = [](tag_t builder, tag_t curve) {
        got = {builder, curve};
        // The first bevel handler has id 0, so this removes the handler that is running.
        XJA_WELD_CUSTOM_remove_variable_bevel_handler(0);
    };
    ASSERT_EQ(XJA_WELD_CUSTOM_add_variable_bevel_handler(handler, &id), 0);
    std::ostringstream journal;
    JAM::journal_start(journal);
    // Taken after the start, so that whatever the journal writes on opening is not mistaken for a
    // record of the call.
    const std::string head = journal.str();
    const tag_t curve = 11, builder = 12;
    // The exit is raised with the curve first (11, 12), while a plain function receives the
    // builder first (12, 11).
    EXPECT_TRUE(RaiseExit(WeldExit::VariableBevel, std::array{curve, builder}));
    JAM::journal_stop();
    EXPECT_EQ(got, std::pair(builder, curve));
    EXPECT_EQ(journal.str(), head);
    EXPECT_FALSE(IsExitRegistered(WeldExit::VariableBevel));
}

TEST(ExitHandlers, WithoutPointsOnlyTheEndOfEasySpotIsTold) {
    using namespace WeldJA;
    const TemporaryFolder folder;
    const tag_t part = PART_create(folder / "empty.prt", 0);
    CONTEXT_set_root_part_quiet(part);
    static std::vector<std::pair<tag_t, PointCommand>> heard;
    // The command must be read inside the call, because the exit object can no longer be found
    // once the call has returned.
    const auto handler = [](tag_t t) { heard.emplace_back(t, OM::find_as<WeldPointExitBuilder>(t)->GetCommandUsed()); };
    int id = -1;
    ASSERT_EQ(XJA_WELD_CUSTOM_add_point_exit_handler(handler, &id), 0);
    const UNDO_mark_t mark = UNDO_KY_set_mark();
    WeldPointExitBuilder::InvokeWeldPointCallback(PointCommand::WeldPoint, true);
    WeldPointExitBuilder::InvokeWeldPointCallback(PointCommand::EasySpot, true);
    UNDO_KY_delete_mark(mark);
    RemoveExitHandler(WeldExit::WeldPoint, id);
    ASSERT_EQ(heard.size(), 1u);
    EXPECT_EQ(heard[0].second, PointCommand::EasySpotEnded);
    EXPECT_FALSE(OM::find(heard[0].first)) << "the exit object lasts for one call";
    PART_close(part);
}
