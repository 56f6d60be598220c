// A metric part with a weld of each kind, in an assembly in inches.
#include "tests/jobs/every_kind.h"

using Abroad = EveryKind;

// Opening a builder on a weld that is there has to propose the same lengths as in a metric part,
// only converted: 3 / 25.4 = 0.1181 and 1.875 / 25.4 = 0.0738.
TEST_F(Abroad, AnEditProposesTheSameSegmentsInInches) {
    weld_the_tee("--inch", "0.2");
    // The groove gets one face of each body and a depth, and nothing else. What is read after it
    // is finished and opened again is therefore the proposed segment length and spacing, and no
    // value that the script has set. told() only reads, and destroys its builder without a commit.
    EXPECT_EQ(run("tee.prt", R"(
        var W = QVOpen.Weld.WeldManager(part);
        function told(b, names) {
            print(names.map(function (name) { return round(b["Get" + name]().GetValue()); }).join(" "));
            b.Destroy();
        }
        told(W.CreateFilletBuilder(named("SPW1")), ["Segmentlength", "Spacing", "Contourheight"]);
        var b = W.CreateWeldGroove1Builder(null), faces = part.GetBodies().map(function (body, i) { return nearest(body.GetFaces(), at(3, 1.5, i ? 1 : 0.39)); });
        [b.GetFaceset1(), b.GetFaceset2()].forEach(function (set, i) { set.ReplaceRules([rules.CreateFaceRule([faces[i]])]); });
        b.GetPenetrationdepth().SetFormula("0.1");
        told(W.CreateWeldGroove1Builder(finish(b)), ["Segmentlength", "Spacing"]);)"),
              "0.1181 0.1181 0.0738\n0.1181 0.1181\n"); // of 3 mm and 1.875 mm
}

TEST_F(Abroad, ScriptsTakeSizesAsPeopleWriteThem) {
    weld_the_tee("--inch", "0.2");
    // This one has no weld yet, so fillet.js can find the whole joint of 100 mm: 0.3125 * 0.3125 /
    // 2 * 3.93701 = 0.192237.
    seam("new " + in_tree("app/example/tee.step") + " bare.prt --inch");
    const struct {
        std::string command, told;
    } cases[] = {{"fill.js tee.prt O2/F.6 5/16 1/2,1/8,0.3937 2-1/2,7/8,0.3937", "0.46875 in3"}, // 2 * 0.75 * 0.3125
                 {"fill.js tee.prt O2/F.6 '25.4 mm' 0.5,0.125,0.3937 2.5,0.875,0.3937", "1.5 in3"},
                 {"surface.js tee.prt O2/F.6 3/16 1-1/4 1,3/4,0.3937 3,3/4,0.3937", "0.46875 in3"}, // 2 * 1.25 * 0.1875
                 {"groove.js tee.prt O2/F.6 O3/F.3 bevel 1/8 47-1/2 -o groove.prt", "welded "},
                 {"groove.js groove.prt SPW2 '2.54 mm' -o groove.prt", "0.1 deep in place of 0.125"},
                 {"fillet.js bare.prt 5/16", "0.192237 in3  3.93701 in long"}, // of 100 mm
                 {"joints.js bare.prt", "T-joint  bare_0  3.937 in  "},
                 {"bevel.js tee.prt tee_1 30 1/0 0", "the land has to be a length from 0 up, not 1/0"},
                 {"fill.js tee.prt O2/F.6 thick 1,1,0 2,2,0", "the height has to be a length above 0, not thick"},
                 {"joints.js tee.prt 1,20", "the gap has to be a length from 0 up, not 1,20"}};
    // The order counts: the first groove case writes groove.prt with a depth of 1/8, and the next
    // one changes that weld to 2.54 mm, which is 0.1 in place of 0.125.
    for (const auto& c : cases) {
        // Results and refusals are looked for in both streams together, so a case need not tell
        // which of them it expects.
        const Outcome o = seam("run " + in_tree("app/scripts/") + c.command);
        EXPECT_HOLDS(o.out + o.err, c.told);
    }
}

// A missing size must compare as false both ways. A null would not do, as JavaScript takes it for
// 0, and 0 < 30 is true.
TEST_F(Abroad, ASizeThatAWeldDoesNotHaveIsNeitherBelowNorAboveAnother) {
    // 4.7625 / 25.4 = 0.1875, the leg that both spellings of its title have to find.
    weld_the_tee("--inch", "4.7625mm");
    // The misspelt title comes last, since it ends in an error: all that is printed before it
    // still reaches the output.
    write("sizes.js", R"(
        var weld = QVOpen.Weld.WeldManager(QVOpen.find("")).GetContents()[0];
        weld.SetUserAttribute("Bay", 7);
        function size(title) { return QVOpen.Weld.Sizes.GetSize(weld, title); }
        print(size("First Leg"), size("FIRST leg"), size("Bay"), size("Largest Spacing") < 30, size("Largest Spacing") > 30, size("Weld_Type") < 30);
        size("Frist Leg");)");
    const Outcome o = seam("run sizes.js tee.prt");
    EXPECT_EQ(o.out, "0.1875 0.1875 7 false false false\n");
    EXPECT_HOLDS(o.err, "No weld has a size \"Frist Leg\"");
}

// The frame is in inches and its plate is not. A bare 3/8 that was meant in inches would change
// its meaning if the printed command were used on the plate, so the unit is written out.
TEST_F(Abroad, ThePrintedCommandForAPlateInOtherUnitsTellsThose) {
    write("frame.js", R"(
        var frame = QVOpen.PartCollection.Create("frame.prt", QVOpen.Part.Units.Inches);
        QVOpen.Assemblies.ComponentAssembly(frame).AddComponent("tee.prt", "tee", {X: 0, Y: 0, Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});
        frame.Save();)");
    // The plate has to be there before frame.js adds it as a component.
    seam("new " + in_tree("app/example/tee.step") + " tee.prt");
    seam("run frame.js");
    const std::string attribute = "run " + in_tree("app/scripts/attribute.js") + " frame.prt C2/O2 ";
    EXPECT_HOLDS(seam(attribute + "THICKNESS 3/8").err, " O2 THICKNESS '3/8 in' ");
    // A size that names its unit keeps it, and is not converted to that of the frame.
    EXPECT_HOLDS(seam(attribute + "THICKNESS '9.5 mm'").err, " O2 THICKNESS '9.5 mm' ");
    // A grade is no length, so its number gets no unit.
    EXPECT_HOLDS(seam(attribute + "GRADE 3").err, " O2 GRADE 3 ");
}

TEST_F(Abroad, WeldsAreToldInTheUnitsOfTheAssembly) {
    // The sizes are in mm here, and come out even in inches: 8.255 / 25.4 = 0.325 and 3.683 / 25.4
    // = 0.145. The angle must stay 62.5. The attribute Kind is how the later script finds each
    // weld again.
    welded(R"(
        b = builders().CreateWeldGroove1Builder(made.groove);
        formulas(b, {Penetrationdepth: 8.255, Grooveangle: 62.5});
        finish(b);
        b = builders().CreatePlugSlotBuilder(made.plug);
        formulas(b, {Contourdepth: 3.683});
        finish(b);
        ["groove", "plug", "mark", "fillet", "spot", "pin"].forEach(function (kind) { made[kind].SetUserAttribute("Kind", kind); });)");
    std::filesystem::rename(dir / "out.prt", dir / "metric.prt");
    // A point (x, y) of the part in mm lands at (10 - y / 25.4, x / 25.4). The mark at (130, 110)
    // thus gets to (5.6693, 5.1181), and the part's y direction becomes -x.
    write("assemble.js", R"( // turned by a quarter, so that x runs along y of the assembly
        var abroad = QVOpen.PartCollection.Create("abroad.prt", QVOpen.Part.Units.Inches);
        QVOpen.Assemblies.ComponentAssembly(abroad)
            .AddComponent("metric.prt", "metric", {X: 10, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0}, {X: -1, Y: 0, Z: 0});
        abroad.Save();)");
    seam("run assemble.js");
    // One builder writes all the tables: each commit uses the points, titles and file name set
    // last. The first table takes welds of the part itself, the later ones take the objects that
    // the inventory lists for the assembly.
    write("abroad.js", basics() + R"(
        var use = part.GetComponents()[0], W = QVOpen.Weld;
        function weld(kind) {
            return features(use.GetPrototype()).GetContents().filter(function (f) { return f.GetUserAttribute("Kind") === kind; })[0];
        }
        var told = {groove: ["Penetration Depth", "Groove Angle"], plug: ["Depth", "Plug Diameter"], fillet: ["Segment Length"]};
        for (var kind in told)
            print([kind].concat(told[kind].map(function (title) { return round(W.Sizes.GetSize(weld(kind), title)); })).join(" "));
        print(weld("spot").GetUserAttribute("WeldX_i_value"), weld("spot").GetUserAttribute("WeldX_j_value"));
        print(xyz(W.Sizes.GetPlace(weld("mark"), use)), xyz(W.Sizes.GetPlace(weld("mark"), null)));

        var table = W.WeldManager(part).CreateExportWeldBuilder();
        table.GetWeldPoints().Set(["groove", "plug", "mark"].map(weld));
        table.SetExportedAttributes(["Penetration Depth", "Depth", "X_Pos"]);
        table.SetCsvFileName("abroad.csv");
        table.Commit();
        var report = W.WeldManager(part).CreateInformationBuilder();
        table.SetExportedAttributes(["X_Pos", "Y_Pos", "WeldX_i_value", "WeldX_j_value", "CSYS_X_I_VALUE", "CSYS_X_J_VALUE"]);
        W.Inventory.GetWelds(part).forEach(function (shown) {
            var kind = shown.Weld.GetUserAttribute("Kind");
            if (!/^(mark|spot|pin)$/.test(kind)) return;
            table.GetWeldPoints().Set([shown.Objects[0]]);
            table.SetCsvFileName(kind + ".csv");
            table.Commit();
            if (kind === "mark") report.GetFabricationobjects().Add(shown.Objects[0]);
        });
        table.Destroy();
        report.Commit();
        report.Destroy();)");
    const Outcome o = seam("run abroad.js abroad.prt");
    // The direction 0 1 is the spot's own attribute, as yet unturned. The place of the mark is the
    // same whether its component is named or null is given.
    EXPECT_HOLDS(o.out + o.err, "groove 0.325 62.5\nplug 0.145 0.4724\nfillet 3.937\n0 1\n"
                                "5.6693 5.1181 0.5512 5.6693 5.1181 0.5512\n");
    EXPECT_HOLDS(o.out, "\n X_Pos                                    5.66929\n");
    // The spot's direction is turned here, from 0 1 to -1 0. A title for which the exported weld
    // has no value gets no column: the CSYS ones are missing throughout, and the pin has no
    // direction either.
    EXPECT_EQ(read("mark.csv") + read("spot.csv") + read("pin.csv"),
              "X_Pos,Y_Pos,WeldX_i_value,WeldX_j_value\n5.6692913386,5.1181102362,0.0000000000,1.0000000000\n"
              "X_Pos,Y_Pos,WeldX_i_value,WeldX_j_value\n3.1594488189,7.6279527559,-1,0\n" // 6.25 mm beside the borders
              "X_Pos,Y_Pos\n4.4881889764,6.2992125984\n");
    // A column stays if at least one weld has a value for it, and the others are UNUSED there. As
    // these welds are given without their component, X_Pos is the mark's x in its own part, 130 /
    // 25.4 = 5.1181, and not the 5.6693 of the assembly.
    EXPECT_EQ(read("abroad.csv"),
              "Penetration Depth,Depth,X_Pos\n0.325,UNUSED,UNUSED\nUNUSED,0.145,UNUSED\nUNUSED,UNUSED,5.1181102362\n");
}
