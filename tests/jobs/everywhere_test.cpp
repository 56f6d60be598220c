// A weld of each kind is the same weld wherever its part is shown, and whichever part the user works in.
#include "tests/jobs/every_kind.h"

class Everywhere : public EveryKind {
  protected:
    // What the welds come to when their part is shown like this, and when its plates then grow by an odd length.
    std::string told(const std::string& shown) const {
        yard();
        step("longer", plates(23.7));
        write("everywhere.js", basics() + prelude() + steps() + shown + read(in_tree("tests/jobs/every_kind.js")) + R"(
            function tell(when) {
                for (var kind in made)
                    print(when, kind, made[kind].GetUserAttribute("ID"), joined(made[kind]), notes(made[kind]),
                          made[kind].GetBodies().map(function (b) { return [round(b.GetVolume()), xyz(b.GetCentroid())]; }),
                          made[kind].GetCurves().map(function (c) { return round(c.GetLength()); }));
            }
            tell("made");
            QVOpen.PlateCollection(part).Replace("longer.step");
            QVOpen.Update.Run();
            tell("longer");)");
        const Outcome o = seam("run everywhere.js yard.prt");
        EXPECT_EQ(o.status, 0) << o.err;
        return o.out;
    }
};

TEST_F(Everywhere, EachKindComesToTheSame) {
    const std::string assembly = R"(
        var parts = QVOpen.PartCollection, top = parts.Create("top.prt", QVOpen.Part.Units.Inches);
        work = function () { return part; };
        function hold() {
            QVOpen.Assemblies.ComponentAssembly(top).AddComponent("yard.prt", "yard", at(3.7, -7.1, 11), at(0, 0.6, 0.8), X);
        }
    )";
    const std::string alone = told("");
    EXPECT_EQ(std::ranges::count(alone, '\n'), 30) << alone;
    EXPECT_EQ(told(assembly + "hold(); parts.SetDisplay(top);"), alone) << "through the manager of a component's part";
    EXPECT_EQ(told(assembly + "hold(); parts.SetDisplay(top); parts.SetWork(part);"), alone) << "in a component";
    EXPECT_EQ(told(assembly + "parts.SetDisplay(top);"), alone) << "in a part that is not shown";
}
