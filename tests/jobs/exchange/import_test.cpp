// Rows of CSV files become features; what was exported comes back; a file with a bad row changes nothing.
#include "desk.h"
#include "host/system/csv.h"
#include "weld/base/plates/faults.h"
#include "weld/tools/exchange/faults.h"
#include <fmt/format.h>
#include <map>

namespace {
// Drives the import through the example scripts and through its builder, and judges it by
// messages, listings and a new export. Most tests write a CSV file, import it into the tee of
// empty.prt and look at imported.prt. For a round trip, comes_back exports a part, imports that
// file and compares a second export with the first. Others feed in bad rows and check that the
// error names them and that the part stays unchanged. SetUp has to come first, as it makes the
// tee, the symbol and the site defaults that import passes on.
struct Import : Desk {
    void SetUp() override {
        seam("new " + tee + " empty.prt");
        std::filesystem::create_directory(dir / "symbols");
        example("symbol", "-o symbols/arrow.prt");
        write("site.txt", "Weld_JointmarkCustomSymbolDirectory = " + (dir / "symbols/arrow.prt").string() + '\n');
    }
    // Each call starts from empty.prt and writes imported.prt again, so imports do not add up: a
    // test that needs the result of an earlier one must use it before the next call, or copy it.
    Outcome import(const std::string& arguments) const {
        return example("import", "empty.prt " + arguments + " --defaults site.txt -o imported.prt");
    }

    using Rows = std::map<std::string, std::map<std::string, std::string>>; // by identifier, then by column
    static Rows rows_of(const std::string& text) {
        // CsvNext moves this place on past each row it reads, so the first call takes the titles
        // and the loop takes the rest.
        std::size_t at = 0;
        const auto titles = CsvNext(text, at).value();
        Rows rows;
        while (const auto values = CsvNext(text, at)) {
            std::map<std::string, std::string> row;
            // Goes by the titles, so a row with fewer cells than titles throws at this point
            // instead of passing as a row with empty values.
            for (std::size_t i = 0; i < titles.size(); ++i) row[titles[i]] = values->at(i);
            // The time stamp is left out of the comparison, so two exports can be equal although
            // their marks were made at different times.
            row.erase("__JointmarkTimeStamp");
            rows[row.at("ID")] = row;
        }
        return rows;
    }
    // Answers the first export.
    Rows comes_back(const std::string& part) const {
        // Maps are compared, not texts, so the order of rows and columns does not count. Rows that
        // share an ID would fall together into one; parts given to this method need distinct
        // identifiers.
        const Rows first = rows_of(exported(part, "first.csv"));
        const Outcome o = import("first.csv");
        EXPECT_EQ(o.status, 0) << o.err;
        EXPECT_EQ(rows_of(exported("imported.prt", "second.csv")), first);
        return first;
    }
};

const std::string spot_titles =
    "ID,Weld_Type,X,Y,Z,WeldX_i_value,WeldX_j_value,WeldX_k_value,Weld_i_value,Weld_j_value,"
    "Weld_k_value,Connected Part 1,Connected Part 2,Connected Part 3,__PointmarkMatrixIsLocked";
// The text in parts fills three columns and so needs exactly two commas, as in "A,B," or "A,B,C".
// The axis 0, 0.6, 0.8 is tilted on purpose: crossed with the x direction 1, 0, 0 it gives the y
// direction 0, 0.8, -0.6 that the tests expect.
std::string spot(const std::string& id, const std::string& type, int x, const std::string& parts) {
    return id + ',' + type + ',' + std::to_string(x) + ",2,3,1,0,0,0,0.6,0.8," + parts + ",1\n";
}
// Of a tee, for marks at picked points.
const std::string on_both_plates = R"(
        function onBothPlates(b) {
            b.SetConstructionmethod(QVOpen.Weld.JointmarkBuilder.Method.Points);
            ["O2/F.6", "O3/F.5"].forEach(function (face) {
                var panel = b.NewFaceSets();
                panel.GetFaceselect().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find(face)])]);
                b.GetFacesetslist().Append(panel);
            });
            b.UpdateReferenceSheet(true);
            b.SetVector(QVOpen.DirectionCollection(QVOpen.find("")).CreateDirection({X: 0, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0}));
        })";
} // namespace

TEST_F(Import, MakesPointMarksThatAreGroupedUndoneAndSaved) {
    // The line with a lone word and the empty line after it must not become welds: eight features
    // are expected from the eight rows that follow.
    std::string file = spot_titles + "\nSPOT_WELD\n\n";
    // The first row has no identifier and the next six take SPW1 to SPW6, so it must become SPW7
    // although it is read first. The blank in "A, B," must not make another part of B.
    for (int i = 1; i <= 7; ++i)
        file +=
            spot(i == 1 ? "" : "SPW" + std::to_string(i - 1), "Resistance Spot", 10 * i, i <= 5 ? "A, B," : "A,B,C");
    write("spots.csv", file + spot("arc", "arc spot", 80, "C,D,"));
    // Groups go by the connected parts: five spots on A and B, two on A, B and C, and one on C and
    // D, hence 1,2,5 once sorted. A single undo must take back all eight features, and a redo must
    // return them.
    EXPECT_EQ(run("empty.prt", R"(
        function count() { return features().GetContents().filter(function (f) { return f.HasUserAttribute("ID"); }).length; }
        session.SetUndoMark(true, "import");
        var b = QVOpen.Weld.WeldManager(part).CreateImportBuilder();
        b.SetInputfile("spots.csv");
        b.SetCreatefeaturegroups(true);
        b.Commit();
        b.GetCommittedObjects().forEach(function (f) {
            var m = f.GetCoordinateSystems()[0].GetOrientation();
            print(f.GetName(), xyz(f.GetPoints()[0].GetCoordinates()), "|", [m.Yx, m.Yy, m.Yz].map(round).join(" "),
                  [1, 2, 3].map(function (n) { return f.GetUserAttribute("Connected Part " + n); }).join(""));
        });
        b.Destroy();
        print(features().GetContents().map(function (f) { return f.GetMembers().length; }).filter(Boolean).sort());
        session.UndoToMark("import");
        print(count());
        session.Redo();
        print(count());)"),
              "SPW7 10 2 3 | 0 0.8 -0.6 AB\nSPW1 20 2 3 | 0 0.8 -0.6 AB\nSPW2 30 2 3 | 0 0.8 -0.6 AB\n"
              "SPW3 40 2 3 | 0 0.8 -0.6 AB\nSPW4 50 2 3 | 0 0.8 -0.6 AB\nSPW5 60 2 3 | 0 0.8 -0.6 ABC\n"
              "SPW6 70 2 3 | 0 0.8 -0.6 ABC\narc 80 2 3 | 0 0.8 -0.6 CD\n1,2,5\n0\n8\n");
    EXPECT_HOLDS(listing("out.prt"), "type Arc Spot  at 80 2 3  axis 0 0.6 0.8  sheets 2");
}

TEST_F(Import, BringsBackMarksWithAwkwardValues) {
    // The notes hold what a CSV file can spoil: separators, quotes, a line break, outer blanks,
    // nothing at all, and numbers beside texts that look like numbers. The jointmark is turned and
    // flipped because values left at their defaults would come back even if the import ignored
    // them.
    write("marks.js", on_both_plates + R"(
        var part = QVOpen.find(""), W = QVOpen.Weld;
        function mark(b, x, settle) {
            onBothPlates(b);
            b.GetSelectpointsobject().Add(QVOpen.PointCollection(part).CreatePoint({X: x, Y: 40, Z: 10}));
            settle(b);
            b.Commit();
            var made = b.GetCommittedObjects().pop();
            b.Destroy();
            return made;
        }
        function pointMark(type, x) {
            var b = W.WeldManager(part).CreatePointMarkBuilder(null);
            b.SetWeldtype(W.PointMarkBuilder.WeldTypes[type]);
            return mark(b, x, function () { b.AppendPointsOverride(false); });
        }
        var spot = pointMark("ResistanceSpot", 40);
        ["a,b", '5" pipe', "two\nlines", " padded ", "", 7, "007", 1.5, "1.50"].forEach(function (value, i) {
            spot.SetUserAttribute("Note " + i, value);
        });
        pointMark("Custom1", 60);
        mark(W.WeldManager(part).CreateJointmarkBuilder(null), 80, function (b) {
            b.AppendPoints(false, b.CreateSymbolCurve("symbols/arrow.prt", "ARROW"));
            var location = b.GetPointlist().GetContents()[0];
            location.GetAngle().SetValue(30);
            location.SetFlipdirection(true);
        });)");
    write("custom.txt", "Weld_PointLocatorCustom6_Use = yes\n");
    const Outcome made = seam("run marks.js empty.prt --defaults custom.txt -o marks.prt");
    ASSERT_EQ(made.status, 0) << made.err;
    Rows rows = comes_back("marks.prt");
    EXPECT_EQ(rows["SPW1"]["Note 2"], "two\nlines");
    EXPECT_HOLDS(rows["SPW2"]["Weld_Type"], "Custom1 \"");
    // Both cells are joined to check them at once: the angle with ten decimals, then the word for
    // the flipped direction.
    EXPECT_EQ(rows["SPW3"]["__JointmarkRotateAngle"] + rows["SPW3"]["__JointmarkReverseZDirection"],
              "30.0000000000yes");
    // The export holds text alone, so equal exports do not prove equal types. JSON shows the
    // difference: 7 and 1.5 must still be numbers, and "007" and "1.50" still strings with their
    // zeros.
    EXPECT_EQ(run("imported.prt", R"(
        print([5, 6, 7, 8].map(function (i) { return JSON.stringify(named("SPW1").GetUserAttribute("Note " + i)); }));)"),
              "7,\"007\",1.5,\"1.50\"\n");
}

TEST_F(Import, BringsBackDatumsAndMeasurements) {
    panel("plate", panels::plate());
    job("plate.prt", R"(
        finish(centred(opening(40, 2)));
        var b = surface(faceAt(2), at(70.25, 20.25, 9));
        b.SetGridsnaptolerance(0.25);
        b.SetXcoordinate(70.25);
        b.SetSectionplanenormal(direction(1, 0, 0));
        b.SetControlmethod(W.DatumCommonBuilder.ControlMethodTypes.UseSectionPlane);
        finish(b).SetUserAttribute("Note", "a,b");)");
    EXPECT_EQ(comes_back("out.prt")["DAT2"]["X_Pos"], "70.2500000000");

    // In the words of another site. The same place twice, and a time stamp.
    write("names", "X_Pos ;Length\nMeasurement Hole;bore\n");
    // The first row gives its axis as 0, 2, 0, which must come out with length one. Its x
    // direction is y crossed with z: 0, 0, 1 and 0, 1, 0 give -1, 0, 0, hence the -1 in the
    // export. For the second row the same rule gives 1, 0, 0.
    write("holes.csv", "measurement type,LENGTH,y,z,Note,__JointmarkTimeStamp,CSYS_I_VALUE,CSYS_J_VALUE,CSYS_K_VALUE,"
                       "CSYS_Y_I_VALUE,CSYS_Y_J_VALUE,CSYS_Y_K_VALUE\n"
                       "bore,1,2,3,first,4,0,2,0,0,0,1\nMeasurement Hole,1,2,3,second,4,0,0,1,0,1,0\n");
    ASSERT_EQ(import("holes.csv names").status, 0);
    // The round trip at the end writes imported.prt again, so the part it starts from needs a name
    // of its own.
    std::filesystem::copy_file(dir / "imported.prt", dir / "holes.prt");
    EXPECT_EQ(exported("holes.prt", "a.csv", "Note\nCSYS_X_I_VALUE\nCSYS_Y_K_VALUE\nCSYS_J_VALUE\n"),
              "Note,CSYS_X_I_VALUE,CSYS_Y_K_VALUE,CSYS_J_VALUE\nfirst,-1,1,1\nsecond,1,0,0\n");
    comes_back("holes.prt");
}

TEST_F(Import, AnEmptyColumnForAFifthPartIsNoPart) {
    write("spots.csv", spot_titles + ",Connected Part 5\n" + spot("a", "Clinch", 1, "A,B,"));
    std::string text = read("spots.csv");
    // Puts one more comma before the final line break, so the row has an empty cell under the
    // added title.
    write("spots.csv", text.insert(text.size() - 1, ","));
    import("spots.csv");
    // Asks for the attribute itself and not its value, as an empty attribute for part 5 would
    // still count as a part.
    write("parts.js", R"(print(QVOpen.Weld.Inventory.GetWelds(QVOpen.find("")).map(function (w) {
        return [1, 2, 3, 4, 5].filter(function (n) { return w.Weld.HasUserAttribute("Connected Part " + n); }); }));)");
    EXPECT_EQ(seam("run parts.js imported.prt").out, "1,2\n");
}

TEST_F(Import, TakesPlacesAndSizesAsPeopleWriteThem) {
    write("names", "X_Pos; Length\n"); // with a blank behind the separator
    // Length stands for X here, while Above Length and Total Length must not be mistaken for it.
    // In row a, 1-1/4 is 1.25, the empty Y is 0 and "1,200" is 1200. In row b, -5/16 in is -0.3125
    // * 25.4 = -7.9375 mm.
    write("spots.csv",
          "ID,Weld_Type,Length,Y_Pos,Z_Pos,Connected Part 1,Connected Part 2,Diameter,Above Length,Total Length\n"
          "a,Clinch,1-1/4,,\"1,200\",A,B,,,\nb,Clinch,-5/16 in,3 mm,0,A,B,1/4 in,,\n");
    EXPECT_EQ(import("spots.csv names --yes").out, "imported 2: a b, with lengths in millimetres\n");
    EXPECT_EQ(
        exported("imported.prt", "a.csv", "X_Pos\nY_Pos\nZ_Pos\n"),
        "X_Pos,Y_Pos,Z_Pos\n1.2500000000,0.0000000000,1200.0000000000\n-7.9375000000,3.0000000000,0.0000000000\n");
    // A comma is taken between thousands, as in 1,200, but 6,5 fits no such grouping and must be
    // refused rather than read as 65.
    write("spots.csv", "ID,Weld_Type,X,Y,Z,Connected Part 1,Diameter\na,Clinch,1,2,3,A,\"6,5\"\n");
    EXPECT_HOLDS(import("spots.csv --yes").err, "(line 2): \"6,5\" is no number");
}

TEST_F(Import, LeavesOutOnlyTheTypeThatHasNoSolid) {
    // Replaces the site defaults of SetUp, so the symbol is not set in this test. With a diameter
    // of 0 the hole has no solid to make; the surface and the slot must go in all the same.
    write("site.txt", "Weld_MeasurementHole_SolidDiameter_MU = 0\n");
    write("points.csv", "ID,Measurement Type,X,Y,Z\nm1,Measurement Surface,1,2,3\nm2,Measurement Hole,4,5,6\n"
                        "m3,Measurement Slot,7,8,9\n");
    const Outcome o = import("points.csv --yes");
    EXPECT_EQ(o.out, "imported 2: m1 m3, with lengths in millimetres\n");
    EXPECT_HOLDS(o.err, "(m2): Check the sizes of its solid in the customer defaults.");
}

TEST_F(Import, TakesTheSpotsOfAPartThatHasOtherWeldsToo) {
    write("spots.csv", spot_titles + '\n' + spot("a", "Clinch", 1, "A,B,"));
    ASSERT_EQ(import("spots.csv").status, 0);
    ASSERT_EQ(example("fillet", "imported.prt O2/F.6 O3/F.3 4 -o imported.prt").status, 0);
    exported("imported.prt", "all.csv");
    // The full export has a row for the fillet, which is no spot type, and that one row stops the
    // import. The export limited to spots can be read back.
    EXPECT_HOLDS(import("all.csv").err, "Fillet T-Joint is an invalid value for Type Weld_Type");
    ASSERT_EQ(example("export", "imported.prt spots.csv spots").status, 0);
    EXPECT_EQ(import("spots.csv").out, "imported a, with lengths in millimetres\n");
}

// Each file has an SPW1 of its own, and one of them is there twice. Only what lies in the assembly itself is missing in
// its copy.
TEST_F(Import, LeavesOutTheWeldsOfComponents) {
    using namespace panels;
    // The stud files have no ID column, so each part numbers its own stud and both arrive at SPW1.
    // The stud sits at z 2.1, the top of its plate.
    for (const std::string name : {"low", "high"}) {
        part(name, {occ_new_body(box(mm(0, 0, 0), mm(203.7, 101.3, 2.1)))});
        write("stud.csv", "X,Y,Z,Weld_Type,Connected Part 1\n41.3,21.7,2.1,Weld Stud," + name + '\n');
        ASSERT_EQ(example("import", name + ".prt stud.csv --yes -o " + name + ".prt").status, 0);
    }
    // Both assemblies get the same components, low twice and high once, but the weld added below
    // goes into lap.prt alone. It is therefore the one weld that copy.prt lacks.
    write("assemble.js", R"(["lap.prt", "copy.prt"].forEach(function (file) {
        var p = QVOpen.PartCollection.Create(file, QVOpen.Part.Units.Millimeters), all = QVOpen.Assemblies.ComponentAssembly(p);
        all.AddComponent("low.prt", "low", {X: 0, Y: 0, Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});
        all.AddComponent("low.prt", "low", {X: 0, Y: 250, Z: 30}, {X: 0, Y: 1, Z: 0}, {X: -1, Y: 0, Z: 0});
        all.AddComponent("high.prt", "high", {X: 0, Y: 0, Z: 2.1}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});
        p.Save();
    });)");
    ASSERT_EQ(seam("run assemble.js").status, 0);
    write("own.csv", spot_titles + '\n' + spot("a", "Clinch", 1, "low,high,"));
    ASSERT_EQ(example("import", "lap.prt own.csv -o lap.prt").status, 0);
    ASSERT_EQ(example("export", "lap.prt all.csv spots").status, 0);
    const Outcome o = example("import", "copy.prt all.csv -o copy.prt");
    EXPECT_HOLDS(o.out, "imported a, with lengths in millimetres\n");
    // The identifier comes twice because low.prt is there twice, and each placing of it gives a
    // row of its own.
    EXPECT_HOLDS(o.err, "low.prt has them already: SPW1 SPW1\n");
    EXPECT_HOLDS(o.err, "high.prt has them already: SPW1\n");
    // The studs must be exported under their own identifiers, not renumbered to make them
    // distinct.
    EXPECT_EQ(read("all.csv").find("SPW2"), std::string::npos);
}

TEST_F(Import, GivesSpotsThatNameTheirPlatesOnceTheyAreReconnected) {
    using namespace panels;
    // The plates overlap from y 60 to 100 and touch at z 2, so a spot at 20, 80, 2 lies between
    // them. Both are bodies of one part, which is why the listing names lap twice.
    const BV_list lap{occ_new_body(box(mm(0, 0, 0), mm(200, 100, 2))),
                      occ_new_body(box(mm(0, 60, 2), mm(200, 160, 4)))};
    part("lap", lap);
    // The row is written out because spot has a fixed y and z and a tilted axis, which would miss
    // this lap.
    write("spots.csv", spot_titles + "\na,Clinch,20,80,2,1,0,0,0,0,1,elsewhere,elsewhere,,1\n");
    ASSERT_EQ(example("import", "lap.prt spots.csv -o lap.prt").status, 0);
    EXPECT_HOLDS(example("reconnect", "lap.prt all -o lap.prt").err, "Expected:elsewhere Found:lap");
    EXPECT_HOLDS(listing("lap.prt"), "connected: lap, lap");
}

TEST_F(Import, JoinsRowsOfOneTimeStampIntoOneJointmark) {
    // Stamp 5 joins the first two rows and stamp 6 keeps the third apart. The symbol is written in
    // small letters although elsewhere it is ARROW.
    write("marks.csv",
          "Weld_Type,X,Y,Z,Connected Part 1,Connected Part 2,SymbolID,__JointmarkTimeStamp,"
          "__JointmarkRotateAngle,__JointmarkReverseZDirection\n"
          "Jointmark,1,0,0,A,B,arrow,5,0,no\nJointmark,2,0,0,A,B,arrow,5,0,no\nJointmark,3,0,0,A,B,arrow,6,0,no\n");
    const Outcome o = import("marks.csv --yes");
    EXPECT_EQ(o.out, "imported 3: SPW1-SPW3, with lengths in millimetres\n") << o.err;
    const std::string shown = listing("imported.prt");
    // The listing mentions a master for a mark that belongs to another. SPW3 stands alone, so the
    // word must not follow it.
    EXPECT_EQ(shown.find("master", shown.find("ID SPW3")), shown.npos) << shown;
    // The word must come after SPW2 and before SPW3, which ties it to the second mark. If it were
    // missing, find would give npos, the largest value, and the check would fail.
    EXPECT_LT(shown.find("master", shown.find("ID SPW2")), shown.find("ID SPW3")) << shown;
}

// One with a symbol and one without, each with three marks.
TEST_F(Import, BringsBackEachJointmarkWithAllItsMarks) {
    // The second row of marks lies 2 mm further in y, so no two marks share a place. Without a
    // symbol, null goes on to AppendPoints.
    run("empty.prt", on_both_plates + R"(
        var W = QVOpen.Weld;
        [null, "ARROW"].forEach(function (symbol, row) {
            var b = W.WeldManager(part).CreateJointmarkBuilder(null);
            onBothPlates(b);
            [41.5, 67.25, 103.7].forEach(function (x) {
                b.GetSelectpointsobject().Add(QVOpen.PointCollection(part).CreatePoint({X: x, Y: 38.5 + 2 * row, Z: 10}));
            });
            b.AppendPoints(false, symbol && b.CreateSymbolCurve("symbols/arrow.prt", symbol));
            b.Commit();
            b.Destroy();
        });)");
    EXPECT_EQ(comes_back("out.prt").size(), 6);
    const std::string marks = R"(
        print(features().GetContents().map(function (f) { return f.GetMembers().length; }).filter(Boolean).sort());)";
    // Six rows alone could also be six single marks; two groups of three show that the marks came
    // back together. This reads the imported.prt that comes_back has just left.
    EXPECT_EQ(run("imported.prt", marks), "3,3\n");
}

// An empty cell is no control, and a dimensional control gives way to a process control alone.
TEST_F(Import, KeepsTheControlThatIsFilledIn) {
    const std::string titles = spot_titles + ",PROCESS_CTRL,KPC,DIMENSIONAL_CTRL\n";
    // The cells stand in the order of the three added titles. UNUSED counts as empty, so yes is
    // kept in the first case, while in the last one temper displaces both other values.
    const std::pair<const char*, const char*> cases[] = {{"UNUSED,yes,", "yes"},
                                                         {",yes,", "yes"},
                                                         {",,tight", "tight"},
                                                         {"temper,,", "temper"},
                                                         {"temper,yes,tight", "temper"}};
    for (const auto& [cells, kept] : cases) {
        std::string row = spot("a", "Clinch", 1, "A,B,");
        // The cells go in before the line break that ends the row. The row of commas after it has
        // no values and must not be taken for a weld.
        write("spots.csv", titles + row.insert(row.size() - 1, std::string(",") + cells) + ",,,,\n");
        const Outcome o = import("spots.csv");
        EXPECT_EQ(run("imported.prt", R"(
            print(["PROCESS_CTRL", "KPC", "DIMENSIONAL_CTRL"].map(function (title) {
                return named("a").HasUserAttribute(title) ? named("a").GetUserAttribute(title) : ""; }).join(""));)"),
                  kept + std::string("\n"))
            << cells << o.err;
        // Compares pointers, not texts: cells points to the same literal as cases[4].first in the
        // last round alone. The message is thus required there and forbidden in the others.
        EXPECT_EQ(o.err.find("leaves out its dimensional control") != o.err.npos, cells == cases[4].first) << o.err;
    }
}

TEST_F(Import, RefusesAFileWithABadRowAndLeavesThePartAsItWas) {
    write("old.csv", spot_titles + '\n' + spot("Old", "Clinch", 1, "A,B,"));
    ASSERT_EQ(import("old.csv").status, 0);
    const std::string welds = "ID,Weld_Type,X,Y,Z,Connected Part 1,Group ID,SymbolID,__JointmarkTimeStamp,"
                              "__JointmarkRotateAngle,__JointmarkReverseZDirection\na1,Clinch,1,2,3,A,ab\n";
    // Row c has no axis and is still accepted for its type, as the errors below name b and not c.
    // A row without an identifier is named by its location instead.
    const std::string datums =
        "ID,Datum Type,X,Y,Z,AXIS_DIRECTION_X,AXIS_DIRECTION_Y,AXIS_DIRECTION_Z,__DatumCustomType,"
        "CONTROL_DIRECTION\nc,Datum Custom1,1,2,3\ngood,Datum Pin,1,2,3,0,0,1\n";
    // The identifiers A1 and OLD clash with a1 and Old, so capitals make no difference. In the
    // case that gives import_given_up the x direction and the axis are both 0, 0, 1, which makes
    // no frame. An empty says checks the code alone.
    const struct {
        std::string file;
        int code;
        std::string says{};
    } cases[] = {
        {"", Fault::file_unusable},
        {"Weld_Type,X,Y\n", Fault::row_without_position},
        {welds + "b,Clinch,1,2\n", Fault::row_without_position, "line 3"},
        {welds + "b,Clinch,abc,2,3,A\n", Fault::row_without_position, "\"abc\""},
        {welds + "b,Clinch,1e300,2,3,A\n", Fault::row_without_position, "too large"},
        {spot_titles + "\nb,Clinch,1,2,3,1,0,0,0,O.6,0.8,A\n", Fault::wrong_argument, "\"O.6\""},
        {"Datum Type,X,Y,Z,__DatumRadius\nDatum Pin,1,2,3,1e300\n", Fault::wrong_argument, "too large"},
        {"Datum Type,X,Y,Z,AXIS_DIRECTION_X,AXIS_DIRECTION_Y,AXIS_DIRECTION_Z,__DatumCreationDirection\n"
         "Datum Pin,1,2,3,0,0,1,99\n",
         Fault::wrong_argument, "Check CSV file"},
        {"X,Y,Z\n", Fault::not_in_a_weld_set, "no column for the type"},
        {"X,Y,Z,Weld Type,Datum Type\n1,2,3,Clinch,\n", Fault::families_mixed},
        {welds + "b,,1,2,3,A\n", Fault::row_of_unknown_type, "The value for Type Weld_Type cannot be blank"},
        {welds + "b,Rivet,1,2,3,A\n", Fault::row_of_unknown_type, "Rivet is an invalid value for Type Weld_Type"},
        {welds + "b,Clinch,1,2,3,\n", Fault::row_without_parts},
        {spot_titles + "\nb,Clinch,1,2,3,0,0,1,0,0,1,A\n", Fault::import_given_up},
        {welds + "A1,Clinch,1,2,3,A\n", Fault::ids_repeated, "(A1)"},
        {welds + "OLD,Clinch,1,2,3,A\n", Fault::ids_in_part, "(Old)"},
        {welds + "b,Clinch,1,2,3,A,a\n", Fault::group_id_too_low, "(A < AA)"},
        {welds + "b,Clinch,1,2,3,A,AAA\n", Fault::group_id_too_high, "(AAA > ZZ)"},
        {welds + "b,Jointmark,1,2,3,A,,ARROW,1,0\n", Fault::jointmark_row_incomplete},
        {welds + "b,Jointmark,1,2,3,A,,STAR,1,0,no\n", Fault::symbol_not_found, "STAR"},
        {datums + "b,Datum Pin,1,2,3\n", Fault::datum_row_without_axis, "Check CSV file for datum with value b."},
        {datums + ",Datum Pin,1,2,3,0,0,1,0,USE_PLANE_NORMAL\n", Fault::datum_row_without_normal,
         "at location 1.000000,2.000000,3.000000."},
        {datums + "b,Datum Pin,1,2,3,0,0,1,8\n", Fault::datum_row_of_unknown_type},
        {datums + "b,Datum Surface,1,2,3,0,0,1,2\n", Fault::datum_type_not_offered},
    };
    // Starts at 1 on purpose: case 0 expects file_unusable because no file called 0 is there.
    for (std::size_t i = 1; i < std::size(cases); ++i) write(std::to_string(i), cases[i].file);
    // One builder takes all the files in turn, so a refused commit must also leave the builder fit
    // for the next file. Each round prints one line, and the loop below pairs these lines with the
    // cases by their order.
    write("try.js", R"(
        var b = QVOpen.Weld.WeldManager(QVOpen.find("")).CreateImportBuilder();
        for (var i = 0; i < args[0]; ++i) {
            b.SetInputfile("" + i);
            try { b.Commit(); print("taken"); } catch (e) { print(e.code, e.message); }
        }
        b.Destroy();)");
    const Outcome o =
        seam("run try.js imported.prt " + std::to_string(std::size(cases)) + " --defaults site.txt -o after.prt");
    std::istringstream lines(o.out);
    for (const auto& c : cases) {
        std::string line;
        std::getline(lines, line);
        EXPECT_TRUE(line.starts_with(std::to_string(c.code))) << c.file << line << o.err;
        EXPECT_HOLDS(line, c.says);
    }
    // Compares the part saved after all the refusals with the one before them: no row of any file
    // may have stayed behind, not even the good ones.
    EXPECT_EQ(listing("after.prt"), listing("imported.prt"));

    write("bare.csv", welds);
    // The good row on its own shows that the refusals above were due to the rows added to it. It
    // still ends in an error until --yes is given.
    EXPECT_HOLDS(import("bare.csv").err, "3065121");
    EXPECT_EQ(import("bare.csv --yes").out, "imported a1, with lengths in millimetres\n");
}

TEST_F(Import, NamesAllBadRowsAtOnceWithTheCodeOfTheFirst) {
    const std::string good = spot("a", "Clinch", 1, "A,B,");
    write("plan.csv", spot_titles + '\n' + good + "b,Clinch,abc,2,3,1,0,0,0,0,1,A\n" + spot("c", "Rivet", 7, "A,B,") +
                          good + "\nd,Clinch,5,2,3,1,0,0,0,0,1,,\n");
    const std::string said = import("plan.csv").err;
    // The code is that of the abc row, the first bad one, though the other three have faults of
    // other kinds.
    EXPECT_HOLDS(said, "error 3065107: ");
    for (const char* each : {"(line 3): \"abc\"", "(line 4): Rivet is", "Connected Part 1 (line 7)", "once: (a)"})
        EXPECT_HOLDS(said, each);

    std::string datums = "ID,Datum Type,X,Y,Z,AXIS_DIRECTION_X,AXIS_DIRECTION_Y,AXIS_DIRECTION_Z,__DatumCustomType\n";
    // Odd rows get 8, a custom type that is refused, and even rows get 0, which is accepted. The
    // bad rows are thus p1, p3 and so on up to p29.
    for (int i = 1; i <= 30; ++i) datums += fmt::format("p{},Datum Pin,1,2,3,0,0,1,{}\n", i, i % 2 ? 8 : 0);
    write("datums.csv", datums);
    const std::string of_datums = import("datums.csv").err;
    // The full stop belongs to the search: without it "value p1" would also be found in p11, and
    // "value p2" below in p21.
    for (const char* each : {"3630192", "value p1.", "value p3.", "value p29."}) EXPECT_HOLDS(of_datums, each);
    EXPECT_EQ(of_datums.find("value p2."), of_datums.npos);
}

TEST_F(Import, LosesNoRowToAStrayQuoteOrToOtherLineEnds) {
    write("names", "X_Pos;Length\rY_Pos;Width\r");
    // The quote opened in row a is never closed. A reader that went on to the next quote would
    // stop in row c and swallow row b, so the cell must end with its line. Row c shows that a
    // proper quoted comma still works.
    write("rows.csv", "ID,Weld_Type,Length,Width,Z,Connected Part 1,Note\ra,Clinch,1,2,3,A,\"open\r"
                      "b,Clinch,1,2,3,A,plain\rc,Clinch,1,2,3,A,\"x,y\"\r");
    EXPECT_EQ(import("rows.csv names --yes").out, "imported 3: a b c, with lengths in millimetres\n");
    // The list of columns has the same line ends as the rows and must still be read as two titles.
    EXPECT_EQ(exported("imported.prt", "notes.csv", "ID\rNote\r"), "ID,Note\na,open\nb,plain\nc,\"x,y\"\n");
}
