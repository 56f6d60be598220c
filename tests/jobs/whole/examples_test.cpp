// The larger jobs of app/example, from the STEP file to the last report, run as "make example" runs them.
#include "tests/jobs/results/scripted.h"
#include <regex>

namespace {
class Examples : public Program {
  protected:
    Outcome job(const std::string& script) const {
        setenv("PATH", (in_build("") + ":" + getenv("PATH")).c_str(), 1);
        setenv("KYWELD_DIR", in_build("").c_str(), 1);
        const Outcome o = in_shell("sh " + script);
        unsetenv("KYWELD_DIR");
        EXPECT_EQ(o.status, 0) << o.err;
        return o;
    }
};

std::ptrdiff_t count(const std::string& text, const std::string& pattern) {
    const std::regex expression(pattern);
    return std::distance(std::sregex_iterator(text.begin(), text.end(), expression), std::sregex_iterator());
}
} // namespace

// A fillet has a section of 18 mm2: along both sides of two bars, of the bracket's foot and back, and round the pipe
// above and below the deck, with its centre at a radius of 32 mm. The bevel takes 28.475 mm2 off the section of each
// deck plate: half of 64 tan 30 degrees, and half of the root opening. The groove weld fills both.
TEST_F(Examples, AStiffenedPanelIsWeldedAndAllFollowsWhenItGrows) {
    const Outcome o = job(in_tree("app/example/panel/job.sh"));
    EXPECT_EQ(o.err, "");
    for (const char* line : {"T-joint  panel_0  300 mm", "T-joint  panel_1  60 mm", "T-joint  panel_2  300 mm",
                             "T-joint  panel_3  188.496 mm", "T-joint  panel_4  60 mm", "Butt  panel_5  300 mm",
                             "O3  8542.56 mm3 taken off\nO2  8542.56 mm3 taken off", "welded SPW6  17085.1 mm3",
                             "\nSPW6 L=300.0\n", "\nSPW13 L=188.5\n", "SPW6  GROOVE-V  in Front\n"})
        EXPECT_HOLDS(o.out, line);
    EXPECT_EQ(count(o.out, "  5400 mm3  300 mm long\n"), 4);
    EXPECT_EQ(count(o.out, "  1080 mm3  60 mm long\n"), 4);
    EXPECT_EQ(count(o.out, "  361[89]\\.\\d+ mm3  188.496 mm long\n"), 2);
    const std::string told = std::regex_replace(o.out, std::regex("[ \t]+"), " "),
                      grown = told.substr(told.find("replace.js"));
    for (const auto& [text, length, groove] : {std::tuple{told, "2116.99", "17085.1"}, {grown, "2616.99", "22780.2"}}) {
        EXPECT_HOLDS(text, std::string(" Total Length: ") + length + "\n");
        EXPECT_HOLDS(text, std::string(" Total GROOVE-V Volume: ") + groove + "\n");
    }
    EXPECT_EQ(count(read("joints.xml"), "<WeldJoint "), 2 * 6); // each has an opposite side
}

// Spots keep 15 mm from the ends of a flange, and at most 52 mm and a tolerance of 4 mm from each other: six on a
// flange of 280 mm, at x = 25 to 275. On the outer one the doubler's 140 mm get three of their own in place of the
// first three. The bead is a rod of 4 by 280 mm, the plug one of 8 by 2 mm. The trim edge meets four grid lines, with
// two points each. The sample table wants 30 mm between spots, so the one at the edge is also too near to two that are
// 27 mm away. The shorter hat section ends at x = 250, before the last spot of each flange.
TEST_F(Examples, ASheetMetalFloorIsJoinedCheckedHandedOnAndReconnected) {
    std::filesystem::create_directory_symlink(in_tree("app"), dir / "app");
    const Outcome o = job("app/example/floor/job.sh");
    for (const char* lines :
         {"hat_left + pan, 9: SPW3-SPW11\nhat_right + pan, 9: SPW12-SPW20\n"
          "doubler_left + hat_left + pan, 3: SPW21-SPW23\ndoubler_right + hat_right + pan, 3: SPW24-SPW26\n",
          "welded SPW27  100.531 mm3\n", "laid SPW28  3518.58 mm3, 280 mm long",
          "mirrored SPW27 to SPW29\nmirrored SPW28 to SPW30\nleft SPW3-SPW26: mirrored already\n", "\nDAT1  at 150 0 ",
          "\nMEA8  at 240 ",
          "MinimumPointDistance, less than 25 mm: SPW4 SPW31 (10.2)\nMinimumEdgeDistance, less than 6 mm: SPW32 (4)\n"
          "SpacingPerPanelCombination, less than 30 mm: SPW4 SPW31 (10.2), "
          "SPW6 SPW7 SPW32 (27.39)\n",
          "38 checked: 5 fail, in 3 checks\n", "imported 24: SPW3-SPW26",
          "SPW3-SPW7  C2/O2/F.1  C3/O2/F.1  saved\nSPW8 SPW11  C2/O2/F.1  ?  25 mm away from C3/O2\n"
          "SPW9 SPW10  C2/O2/F.1  C3/O2/F.9  saved\n",
          "36 checked: 2 fail, in 6 checks\n"})
        EXPECT_HOLDS(o.out, lines);
    EXPECT_EQ(count(o.out, "\nMEA\\d  at "), 8);
    EXPECT_HOLDS(o.err, "\nSPW8 SPW11: note 3630235"); // only those two miss a part

    // The middle of the inner flange lies 65 mm round the pan, whose lower side has a radius of 999 mm.
    const std::string received = seam("show received.prt").out;
    EXPECT_EQ(count(received, R"(connected: pan, hat_left .* 64\.889\d* -3\.1)"), 6) << received;
    EXPECT_EQ(count(received, R"(connected: pan, hat_right .* -64\.889\d* -3\.1)"), 6);
    EXPECT_EQ(count(received, "connected: doubler_right, pan, hat_right"), 3);
}
