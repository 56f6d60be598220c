// Which bodies are plates, and which welds there are, whatever files the plates and their welds lie in.
#include "tests/jobs/design/workset.h"

namespace {
// Runs the application's scripts on two small plates and asks QVOpen.Weld.Inventory which plates
// and welds it finds. A test lays the plates down with plates(), puts them into an assembly
// (assemble.js) or a workset (workset.js), welds them there, and compares the text that told()
// returns. The steps share nothing but the part files, so a script that edits a part has to name
// it again after -o, and a part must exist before another one is assembled from it.
class Inventory : public Workset {
  protected:
    // Two plates that butt. The second has a weld in its own file.
    void plates() const {
        // Blocks are given by centre and size: the plate ends at y = 48.65 + 97.3 / 2 = 97.3, and
        // the strake begins at 149.2 - 103.8 / 2 = 97.3, so they touch without overlapping.
        step("plate", {block(146.85, 48.65, 293.7, 97.3, 0, 9.1)});
        step("strake", {block(146.85, 149.2, 293.7, 103.8, 0, 9.1)});
        for (const std::string name : {"plate", "strake"}) seam("new " + name + ".step " + name + ".prt");
        // Both corners of the fill lie at z = 9.1, the top of the strake.
        script("fill.js strake.prt O2/F.6 1.7 110,150,9.1 145,171.3,9.1 -o strake.prt");
    }
    std::string script(const std::string& call) const {
        const Outcome o = seam("run " + in_tree("app/scripts/") + call);
        EXPECT_EQ(o.status, 0) << call << ": " << o.err;
        return o.out;
    }
    // The file argument may carry options: "tee.prt -o tee.prt" keeps what the text has done.
    // Errors are appended to the output, so an unexpected message fails the comparison too.
    std::string told(const std::string& file, const std::string& text) const {
        write("told.js", "var part = QVOpen.find(''), inventory = QVOpen.Weld.Inventory;" + text);
        const Outcome o = seam("run told.js " + file);
        return o.out + o.err;
    }
    void butt(const std::string& file) const { // with a groove weld, which cuts copies of both plates
        // Takes the face of each plate that looks upwards, and prints these faces as the
        // identifiers that groove.js reads.
        std::string tops = told(file, R"(print(inventory.GetPlates(part).map(function (plate) {
            return plate.GetFaces().filter(function (f) { return f.GetMiddle().Normal.Z > 0.9; })[0];
        }).join(" "));)");
        // print ends with a newline, which would otherwise stand in the middle of the command.
        tops.pop_back();
        script("groove.js " + file + ' ' + tops + " v 5.1 60 -o " + file);
    }
    std::string told(const std::string& file) const {
        // "here" marks a weld that has no component. The lines are sorted, so the order in which
        // the inventory lists the welds does not count.
        return told(file, R"(
            var plates = inventory.GetPlates(part);
            print(plates.length + " plates, " + plates.filter(inventory.IsPlate).length + " of them plates");
            inventory.GetWelds(part).map(function (shown) {
                return shown.Weld.GetFeatureType() + (shown.IsOwn ? ", own" : "") + (shown.Component ? "" : ", here");
            }).sort().forEach(function (weld) { print(weld); });)");
    }
};

TEST_F(Inventory, CountsPlatesAndWeldsWhereverTheyLie) {
    plates();
    script("assemble.js frame plate strake");
    script("workset.js hull plate strake");
    butt("frame.prt");
    butt("hull.prt");
    // The groove was made in frame.prt, so in ship it comes from a component, and is no longer its
    // own. The fill comes from strake.prt, and is not the own weld of any of the three.
    script("assemble.js ship frame");
    EXPECT_EQ(told("frame.prt"), "2 plates, 2 of them plates\nWELD_FILL\nWELD_GROOVE, own, here\n");
    EXPECT_EQ(told("hull.prt"), "2 plates, 2 of them plates\nWELD_FILL\nWELD_GROOVE, own\n")
        << "it has a part of its own";
    EXPECT_EQ(told("ship.prt"), "2 plates, 2 of them plates\nWELD_FILL\nWELD_GROOVE\n");
}

TEST_F(Inventory, EachWeldOfARowIsListedWithItsOwnLength) {
    seam("new " + tee + " tee.prt");
    // The text prints nothing, so an empty result means that Commit raised no error.
    EXPECT_EQ(told("tee.prt -o tee.prt", R"(
        var b = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(null), rules = QVOpen.ScRuleFactory;
        b.GetFaceset1().ReplaceRules([rules.CreateFaceRule([QVOpen.find("O2/F.6")])]);
        b.GetFaceset2().ReplaceRules([rules.CreateFaceRule([QVOpen.find("O3/F.4")])]);
        [b.GetFirstleg(), b.GetSecondleg()].forEach(function (leg) { leg.SetFormula("5"); });
        b.SetTogglecreateskipwelds(true);
        b.GetSegmentlength().SetFormula("12.7");
        b.GetNumberofwelds().SetFormula("4");
        b.Commit();)"),
              "");
    script("assemble.js frame tee");
    script("workset.js hull tee");
    for (const std::string file : {"tee.prt", "frame.prt", "hull.prt"}) {
        const std::string table = script("information.js " + file + " table");
        // The space after a name keeps SPW1 from matching SPW10.
        for (const char* row : {"SPW1 ", "SPW2 ", "SPW3 ", "SPW4 ", "50.8 mm", "635 mm3"}) // 4 x 12.7 x 5 x 5 / 2
            EXPECT_NE(table.find(row), table.npos) << file << " lacks " << row << '\n' << table;
    }
}

TEST_F(Inventory, ASpotJoinsTheNearestPlatesOfItsComponentsAndWeldsNoJoint) {
    // Each part has two sheets with a gap between them, from y = 100 to 200 in the pan. The sheets
    // of the hat lie on those of the pan at z = 1.2, so a spot has to choose between O2 and O3 in
    // both components.
    part("pan", {block(100, 50, 200, 100, 0, 1.2), block(100, 250, 200, 100, 0, 1.2)});
    part("hat", {block(100, 50, 180, 80, 1.2, 1.5), block(100, 250, 180, 80, 1.2, 1.5)});
    script("assemble.js lap pan hat");
    script("spots.js lap.prt 90 -o lap.prt");
    script("joints.js lap.prt -o lap.prt");
    // Several welds join the same pair, so indexOf keeps the first mention of each. The last line
    // counts the joint curves and those without a weld: both are 2, although spots lie on the same
    // sheets.
    EXPECT_EQ(told("lap.prt", R"(
        function isJoint(one) { return /JOINT/.test(one.Weld.GetFeatureType()); }
        var all = inventory.GetWelds(part), curves = all.filter(isJoint).map(function (one) { return one.Objects[0]; });
        var joined = all.map(function (one) { return inventory.GetJoinedPlates(one.Weld, one.Component).map(String).sort().join("+"); });
        print(joined.filter(function (plates, i) { return joined.indexOf(plates) === i; }).sort());
        print(curves.length, inventory.GetJointsWithoutWeld(curves).length);)"),
              "C2/O2+C3/O2,C2/O3+C3/O3\n2 2\n");
}

TEST_F(Inventory, NewWeldsHaveNamesThatNoShownWeldHas) {
    plates();
    script("assemble.js frame plate strake");
    // The fill has taken SPW1 in the strake's own file. The groove that is made in the frame has
    // to see that name through the component, and becomes SPW2.
    EXPECT_EQ(told("strake.prt", "print(inventory.GetWelds(part)[0].Weld.GetName())"), "SPW1\n");
    butt("frame.prt");
    EXPECT_EQ(told("frame.prt", "print(inventory.GetWelds(part).map(function (one) { return one.Weld.GetName(); }))"),
              "SPW2,SPW1\n");
}

TEST_F(Inventory, ImportedDatumsSayThatTheyLieOnNoFacesYet) {
    plates();
    for (const std::string file : {"frame.prt", "hull.prt"}) {
        script(file == "frame.prt" ? "assemble.js frame plate strake" : "workset.js hull plate strake");
        std::string top = told(file, "print(inventory.GetPlates(part)[0].GetFaces()[5]);");
        top.pop_back();
        script("datum.js " + file + ' ' + top + " 121.7,80,9.1 -o " + file);
        // The export has to come before the deletion, so that the import finds the datum in the
        // table but not in the part.
        script("export.js " + file + " datums.csv datums");
        // IsOwn leaves out the fill, which lies in the strake.
        const std::string name = told(
            file, "print(inventory.GetWelds(part).filter(function (one) { return one.IsOwn; })[0].Weld.GetName());");
        script("delete.js " + file + " " + name.substr(0, name.size() - 1) + " -o " + file);
        const std::string said = script("import.js " + file + " datums.csv --yes -o " + file);
        EXPECT_NE(said.find("they lie on no faces yet"), said.npos) << file << '\n' << said;
    }
}

TEST_F(Inventory, AJointWaitsForTheSubsetOfItsOtherPlate) {
    plates();
    script("workset.js hull plate strake");
    script("joints.js hull.prt -o hull.prt");
    // -2.3 + 11.4 = 9.1: the top stays where it was, and the underside moves down by 2.3.
    step("thicker", {block(146.85, 48.65, 293.7, 97.3, -2.3, 11.4)});
    // The subset is opened alone here, so the strake is absent while the plate is replaced.
    script("replace.js hull_subset1.prt C2 thicker.step -o hull_subset1.prt");
    EXPECT_EQ(script("joints.js hull.prt -o hull.prt"), "no new joints\n");
    EXPECT_EQ(script("information.js hull.prt table").find("note"), std::string::npos);
}

TEST_F(Inventory, ASpotBetweenTwoSheetsLiesOnTheFirstThatItNames) {
    part("pan", {block(100, 50, 200, 100, 0, 1.2)});
    part("hat", {block(100, 50, 200, 100, 1.2, 1.5)});
    write("plan.csv", "ID,Weld_Type,X_Pos,Y_Pos,Z_Pos,Connected Part 1,Connected Part 2\n"
                      "Q1,Resistance Spot,45.2,31.4,1.2,pan,hat\n");
    // The component number of the pan follows the order of assembly, while the plan names the pan
    // first in both rounds.
    for (const auto& [order, pan] : {std::pair{"pan hat", "C2"}, {"hat pan", "C3"}}) {
        std::filesystem::remove(dir / "lap.prt");
        script("assemble.js lap " + std::string(order));
        script("import.js lap.prt plan.csv --yes -o lap.prt");
        const std::string found = script("reconnect.js lap.prt -o lap.prt");
        EXPECT_TRUE(found.starts_with("Q1  " + std::string(pan) + "/O2/F.6 ")) << order << '\n' << found; // its top
    }
}
} // namespace
