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
    const Outcome o = seam("run " + folder + "job.js panel.prt " + folder + "wider.step -o panel.prt --check 1");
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
}
