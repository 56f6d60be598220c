// The larger jobs of app/example, from the STEP file to the last report, run as "make example" runs them.
#include "tests/jobs/results/scripted.h"
#include <regex>

namespace {
using Examples = Program;

std::ptrdiff_t count(const std::string& text, const std::string& pattern) {
    const std::regex expression(pattern);
    return std::distance(std::sregex_iterator(text.begin(), text.end(), expression), std::sregex_iterator());
}
} // namespace

// A fillet has a section of 18 mm2: along four bars, four times 60 mm on the bracket, and round the pipe with its
// centre at a radius of 32 mm. The groove has 64 tan 30° = 36.95 mm2. The bevel takes half of that and half of the root
// opening, 28.475 mm2, off each deck plate, and the pipe's hole 28274.3 mm3 off the right one.
TEST_F(Examples, AStiffenedPanelIsWeldedAndAllFollowsWhenItGrows) {
    const std::string folder = in_tree("app/example/panel/");
    ASSERT_EQ(seam("new " + folder + "panel.step panel.prt").status, 0);
    setenv("KYWELD_DIR", in_build("").c_str(), 1);
    const Outcome o =
        seam("run " + folder + "job.js panel.prt " + folder + "wider.step -o done.prt --check 1 --journal journal.js");
    EXPECT_EQ(seam("run journal.js panel.prt -o again.prt --check 1").err, "");
    unsetenv("KYWELD_DIR");
    ASSERT_EQ(o.status, 0) << o.err;
    EXPECT_EQ(o.err, "");

    const std::string told =
        std::regex_replace(std::regex_replace(o.out, std::regex("SPW\\d+ "), ""), std::regex(" +"), " ");
    EXPECT_HOLDS(told,
                 "joints: Butt 300, T-joint 188.5, T-joint 300, T-joint 300, T-joint 60, T-joint 60\n"
                 "bevelled plates: 1163183.1 mm3, 1191457.4 mm3\n"
                 "10 welds of 40624 mm3, 10 symbols\n"
                 "labels: L=300.0, L=300.0, L=300.0, L=300.0, L=60.0, L=60.0, L=60.0, L=60.0, L=188.5, L=300.0\n"
                 "The panel grows from 300 to 400 mm.\n"
                 "joints: Butt 400, T-joint 188.5, T-joint 400, T-joint 400, T-joint 60, T-joint 60\n"
                 "bevelled plates: 1560335.6 mm3, 1588609.9 mm3\n"
                 "10 welds of 51519 mm3, 10 symbols\n"
                 "labels: L=400.0, L=400.0, L=400.0, L=400.0, L=60.0, L=60.0, L=60.0, L=60.0, L=188.5, L=400.0\n");
    EXPECT_HOLDS(told, "Total Length: 2428.5\n\tTotal Volume: 51519");
    EXPECT_EQ(count(read("joints.xml"), "<WeldJoint "), 6);
    const auto listed = [&](const std::string& part) { // without the line that names the file
        const std::string text = seam("show " + part).out;
        return text.substr(std::min(text.find('\n'), text.size()));
    };
    EXPECT_EQ(listed("again.prt"), listed("done.prt"));
}

// Spots keep 15 mm from the ends of a flange, and at most 52 mm and a tolerance of 4 mm from each other: six on a
// flange of 280 mm, at x = 25 to 275. On the outer one the doubler's 140 mm get three of their own in place of the
// first three. The bead is a rod of 4 by 200 mm, the plug one of 8 by 2 mm. The trim edge meets four grid lines, with
// two points each. The sample table wants 30 mm between spots, so the one at the edge is also too near to two that are
// 27 mm away. The shorter hat section ends at x = 250, before the last spot of each flange.
TEST_F(Examples, ASheetMetalFloorIsJoinedCheckedHandedOnAndReconnected) {
    std::filesystem::create_directory_symlink(in_tree("app"), dir / "app");
    ASSERT_EQ(seam("new app/example/floor/floor.step floor.prt").status, 0);
    const Outcome o = seam("run app/example/floor/job.js floor.prt app/example/floor/short_hat.step -o floor.prt "
                           "--defaults app/example/advisor/defaults.txt");
    ASSERT_EQ(o.status, 0) << o.err;
    EXPECT_EQ(o.out, R"(left: 9 spots through two sheets, 3 through three; bead and plug of 2513 and 100.5 mm3
2 datums, 8 measurement points
right: 9 spots through two sheets, 3 through three; bead and plug of 2513 and 100.5 mm3
SPW29 is set 10 mm from its neighbour, and SPW30 4 mm from an edge.
the advisor has checked 26 spots
  MinimumPointDistance: SPW2 SPW29
  MinimumEdgeDistance: SPW30
  SpacingPerPanelCombination: SPW2 SPW4 SPW5 SPW29 SPW30
without those two, imported into a fresh assembly: 18 spots through two sheets, 6 through three
The left hat section is replaced by a thicker one that is 40 mm shorter.
11 welds reconnected; off the flange: SPW6 SPW9
the advisor has checked 24 spots
  MinimumEdgeDistance: SPW6 SPW9
  StackUpGap: SPW6 SPW9
  FacePlanarity: SPW6 SPW9
  FaceParallelism: SPW6 SPW9
  MetalStackUp: SPW6 SPW9
  SpacingPerPanelCombination: SPW6 SPW9
)");
    EXPECT_NE(o.err.find("SPW6 SPW9: note 3630154"), o.err.npos) << "only those two miss a part: " << o.err;

    // The middle of the inner flange lies 65 mm round the pan, whose lower side has a radius of 999 mm.
    const std::string received = seam("show received.prt").out;
    EXPECT_EQ(count(received, R"(connected: pan, hat_left .* 64\.889\d* -3\.1)"), 6) << received;
    EXPECT_EQ(count(received, R"(connected: pan, hat_right .* -64\.889\d* -3\.1)"), 6);
    EXPECT_EQ(count(received, "connected: doubler_right, pan, hat_right"), 3);
}
