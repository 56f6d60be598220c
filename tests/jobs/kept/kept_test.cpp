// A part file and a journal of December 2026, with a weld of each kind. Whatever comes later has to read both: kept.js
// made kept.prt out of the plates of EveryKind.
#include "tests/jobs/every_kind.h"

class Kept : public EveryKind {
  protected:
    static std::string in_folder(const std::string& file) { return in_tree("tests/jobs/kept/" + file); }
    std::string kinds(const std::string& part) const { // the name and the type of each weld
        std::istringstream lines(seam("show " + part).out);
        std::string found;
        for (std::string line; std::getline(lines, line);) {
            if (!line.starts_with("weld") && !line.starts_with("datum")) continue;
            const auto id = line.find("ID "), type = line.find("type ");
            if (id == line.npos || type == line.npos) continue;
            found += line.substr(id, line.find("  ", id) - id) + ' ' + line.substr(type, line.find("  ", type) - type) +
                     '\n';
        }
        return found;
    }
};

TEST_F(Kept, PartIsReadAndItsWeldsAreChanged) {
    std::filesystem::copy(in_folder("kept.prt"), dir / "old.prt");
    const std::string shown = seam("show old.prt").out;
    for (const char* line : {
             "ID SPW1  connected: yard, yard  1250 mm3", // a fillet with legs of 5 on 100 mm
             "ID SPW3  connected: yard  1250 mm3",       // its copy
             "ID SPW4  connected: yard  1800 mm3",       // a modelled weld: a prism with legs of 6
             "ID SPW5  connected: yard  1920 mm3",       // a bead of 8 by 3, 80 long
             "ID SPW6  connected: yard  1200 mm3",       // a fill of 30 by 20, 2 high
             "type Datum Pin  at 160 140 14",            // in the hole of the lid
             "type Resistance Spot  at 130 110 14  axis 0 0 1  sheets 2",
             "type Compound  side 1 ",
         })
        EXPECT_NE(shown.find(line), std::string::npos) << line << "\nis missing in\n" << shown;

    write("thinner.js", basics() + prelude() + R"(
        var b = builders().CreateFilletBuilder(named("SPW1"));
        b.GetFirstleg().SetFormula("4");
        b.GetSecondleg().SetFormula("4");
        b.Commit();
    )");
    const Outcome edit = seam("run thinner.js old.prt -o new.prt");
    EXPECT_EQ(edit.status, 0) << edit.err;
    EXPECT_NE(seam("show new.prt").out.find("ID SPW1  connected: yard, yard  800 mm3"), std::string::npos);
}

TEST_F(Kept, JournalRunsAndMakesTheSameWelds) {
    yard();
    const Outcome run = seam("run " + in_folder("kept.js") + " yard.prt -o new.prt");
    EXPECT_EQ(run.status, 0) << run.err;
    std::filesystem::copy(in_folder("kept.prt"), dir / "old.prt");
    EXPECT_EQ(kinds("new.prt"), kinds("old.prt"));
}
