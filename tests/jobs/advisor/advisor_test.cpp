// Scripts check spots and beads on sheets, with the shipped limits and the sample tables; their journals do the same.
#include "host/geometry/loft.h"
#include "tests/jobs/point/sheets.h"
#include "tests/shapes/shapes.h"
#include <fmt/format.h>
#include <libxml/parser.h>

namespace {
using Named = std::vector<std::pair<std::string, BV_ENTITY_t>>;
// The lower sheet has its top at z = 0 and mild() has its underside at z = gap, so gap is the
// clear distance between them. The thicknesses 1.2 and 0.8 are where the total of 2.00 and the
// ratio of 1.50 in the exact report come from.
BV_ENTITY_t zinc() { return box({0, 0, -1.2}, {200, 40, 0}); }
BV_ENTITY_t mild(double gap = 0) { return box({0, 0, gap}, {200, 40, gap + 0.8}); }

// Each test builds frame.prt with assemble() or lap(), lays welds and runs the checks in job(),
// and then compares printed text or report.xml. These files lie in the directory of the test and
// are overwritten by the next step, so the order of calls matters.
class Advisor : public Program {
  protected:
    // The link lets paths that begin with app/, such as those in tables, resolve from the
    // directory in which the test runs its commands.
    void SetUp() override { std::filesystem::create_directory_symlink(in_tree("app"), dir / "app"); }

    // As frame.prt. A sheet without a body is a part that is there already.
    void assemble(const Named& sheets, const std::string& units = "Millimeters") const {
        // The unit is that of the assembly alone. The parts get theirs from part(), so a frame in
        // inches can hold sheets in millimetres.
        std::string script = "var frame = QVOpen.PartCollection.Create('frame.prt', QVOpen.Part.Units." + units + ");";
        for (const auto& [name, body] : sheets) {
            // A null body leaves the file alone and only adds the component. Tests use this for a
            // part with a unit of its own, or for a part that an earlier job has saved.
            if (body != BV_ENTITY_null) part(name, {body});
            // Each component sits at the origin with unturned axes, so the coordinates of a sheet
            // are also those of the assembly until a script moves it. One name gives both the file
            // and the component.
            script += "QVOpen.Assemblies.ComponentAssembly(frame).AddComponent('" + name + ".prt', '" + name +
                      "', {X: 0, Y: 0, Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});";
        }
        // Some tests assemble in a loop. The frame of the round before goes first, so a failing
        // script cannot leave an old one to be checked.
        std::filesystem::remove(dir / "frame.prt");
        write("frame.js", script + "frame.Save();");
        // A failed ASSERT leaves only this function, and the test that called it goes on.
        ASSERT_EQ(seam("run frame.js").err, "");
    }
    void lap() const { assemble({{"lower", zinc()}, {"upper", mild()}}); }

    // Puts the shared helpers before the script, runs it on the part named by from, and returns
    // what it printed. It leaves out.prt and journal.js behind, which later steps read, and the
    // next call overwrites both.
    std::string job(const std::string& script, const std::string& options = "", const std::string& from = "frame.prt") {
        write("job.js", basics() + read(in_tree("tests/jobs/advisor/steps.js")) + script);
        const Outcome o = seam("run job.js " + from + " -o out.prt --journal journal.js " + options);
        EXPECT_EQ(o.status, 0) << o.err;
        // Warnings such as a missing table come with status 0, so the error text is kept for tests
        // that look for them.
        status_line = o.err;
        return o.out;
    }
    // Replays journal.js on the untouched frame.prt and wants the same report, and also the same
    // journal from the replay. It needs a job just before that wrote report.xml, and it must get
    // the options of that job, since the tables change the verdicts. The result stays in
    // again.prt.
    void expect_same_from_journal(const std::string& options) const {
        const std::string before = report();
        // Without this, a journal that writes no report would be compared with the file of the
        // first run and pass.
        std::filesystem::remove(dir / "report.xml");
        const Outcome o = seam("run journal.js frame.prt -o again.prt --journal again.js " + options);
        EXPECT_EQ(o.status, 0) << o.err;
        EXPECT_EQ(read("again.js"), read("journal.js"));
        EXPECT_EQ(report(), before);
    }
    // Parsing only proves that the text is well-formed XML. The raw text is returned, so spaces,
    // line ends and escapes can be compared exactly. After a failed parse the pointer is null,
    // which xmlFreeDoc accepts.
    std::string report(const std::string& file = "report.xml") const {
        const std::string text = read(file);
        xmlDoc* parsed = xmlReadMemory(text.data(), static_cast<int>(text.size()), "report", nullptr, 0);
        EXPECT_TRUE(parsed) << text;
        xmlFreeDoc(parsed);
        return text;
    }
    // Collects one attribute over the whole report, with a bar after each value: three welds with
    // No, an empty value and Yes give "No||Yes|". A weld that lacks the attribute adds nothing,
    // not even a bar. Values stay escaped, so an ampersand reads &amp; here.
    std::string reported(const std::string& name, const std::string& file = "report.xml") const { // of each weld
        // The line break before the name and the equals sign after it make the match exact.
        // Weld_Flange does not find Weld_Flange_Angle, and Standard does not find a longer name
        // that ends in it.
        const std::string text = report(file), key = '\n' + name + " = \"";
        std::string all;
        // The bar is added in the loop's step, after the value, and the next search starts from
        // the beginning of that value. No quote can stand inside a value, because the report
        // escapes it.
        for (std::size_t at = 0; (at = text.find(key, at)) != text.npos; all += '|')
            at += key.size(), all += text.substr(at, text.find('"', at) - at);
        return all;
    }

    const std::string tables = "--defaults app/example/advisor/defaults.txt";
    // The error output of the last job().
    std::string status_line;
};

// A strip along y whose section goes through the corners (x, z).
BV_ENTITY_t strip(std::initializer_list<Point3> corners) { return shapes::swept(shapes::wire(corners), {0, 40, 0}); }
// The half of a hollow ball that lies above z = -radius; one of its sides goes through the origin.
BV_ENTITY_t shell(double radius, double inner, double outer) {
    // Both balls share the centre (0, 0, -radius), so the sides of the shell are concentric, and
    // so are two shells made with the same radius. The side whose own radius equals that argument
    // passes through the origin.
    const auto ball = [&](double r) {
        return BV_BODY_create_solid_sphere(shapes::at(0, 0, -radius), shapes::X, {0, 0, -1}, r * 1e-3);
    };
    // The inner ball is taken out first, which leaves a closed hollow body. The cut below then
    // opens it and keeps what lies above z = -30 and within 30 of the axis in x and in y.
    BV_ENTITY_t body = without(ball(outer), ball(inner));
    BV_BODY_boolean_2(body, box({-30, -30, -30}, {30, 30, 10}), {.function = BV_intersect});
    return body;
}
} // namespace

// One expected text serves all four forms, so the kind of feature and the unit of a plate must not
// change a digit. By that text W1 and W2 are 24.99 apart, W5 and W6 coincide, and W4 is 5.5 from
// an edge, which leaves W3 as the only weld that passes.
TEST_F(Advisor, SixSpotsOnALapGetTheSameVerdictsInEveryForm) {
    const std::string as_points = "spots(facing(), six); var picked = welds();";
    // The script in lay must leave in picked what check() is to get: features for the first three
    // forms, and the point of each feature for the last. The marks are laid by two builders, five
    // and then one, so the coincident pair W5 and W6 is split between them.
    const struct {
        const char* name;
        std::string lay;
        const char* upper_units;
    } forms[] = {
        {"weld points", as_points, ""},
        {"an inch plate", as_points, "--inch"},
        {"point marks", R"(
            [six.slice(0, 5), six.slice(5)].forEach(function (some) {
                var b = marks(manager.CreatePointMarkBuilder(null), facing(), some);
                b.AppendPointsOverride(false);
                finish(b);
            });
            var picked = welds();)",
         ""},
        {"jointmarks", R"(
            [six.slice(0, 5), six.slice(5)].forEach(function (some) {
                var b = marks(manager.CreateJointmarkBuilder(null), facing(), some);
                b.SetVector(QVOpen.DirectionCollection(part).CreateDirection(at(0, 0, 0), at(1, 0, 0)));
                b.AppendPoints(false, b.CreateSymbolCurve("arrow.prt", "ARROW"));
                finish(b);
            });
            var picked = welds().map(function (f) { return f.GetPoints()[0]; });)",
         ""},
    };
    // The jointmarks take their curve from arrow.prt, so it must exist before that form runs. Once
    // is enough, since the forms do not write to it.
    seam("run app/scripts/symbol.js -o arrow.prt");
    for (const auto& form : forms) {
        SCOPED_TRACE(form.name);
        // The part is written anew for each form, because its unit differs. The null body below
        // then keeps assemble() from replacing it with one in millimetres.
        part("upper", {mild()}, form.upper_units);
        assemble({{"lower", zinc()}, {"upper", BV_ENTITY_null}});
        // Own IDs W1 to W6 replace the names that would differ from form to form. The references
        // of check 1 are named by their place in close, which holds W1, W2, W5 and W6. That gives
        // the right name only for the first two, and these are the only ones asked for.
        EXPECT_EQ(job(form.lay + R"(
            welds().forEach(function (f, i) { f.SetUserAttribute("ID", "W" + (i + 1)); });
            check([0, 1, 2, 3, 4, 5, 6, 7], picked);
            failed(0);
            var close = failed(1);
            [0, 1].forEach(function (i) { against(close[i], 1, function (w) { return "W" + (close.indexOf(w) + 1); }); });
            against(failed(2)[0], 2, function (edge) { return Math.round(edge.GetLength()); });
            [3, 4, 5, 6, 7, 99].forEach(failed); // there is no check 99
            advisor.ReportResult("report.xml");)"),
                  "0: W5 Point W5|, W6 Point W6|\n"
                  "1: W1 The computed value 24.990000 is less than 25.000000|, "
                  "W2 The computed value 24.990000 is less than 25.000000|, "
                  "W5 The computed value 0.000000 is less than 25.000000|, "
                  "W6 The computed value 0.000000 is less than 25.000000|\n"
                  "against W2 The computed value 24.990000 is less than 25.000000|\n"
                  "against W1 The computed value 24.990000 is less than 25.000000|\n"
                  "2: W4 The computed value 5.500000 is less than 6.000000|\n"
                  "against 200 The computed value 5.500000 is less than 6.000000|, "
                  "200 The computed value 5.500000 is less than 6.000000|\n"
                  "3: -\n4: -\n5: -\n6: -\n7: -\n99: -\n");
        EXPECT_EQ(reported("Standard"), "No|No|Yes|No|No|No|");
        // The two coincident welds name each other, and the four others have an empty value.
        EXPECT_EQ(reported("Coincident_Point_Result"), "||||W6|W5|");
        EXPECT_EQ(reported("Minimum_Edge_Distance_Result"), "20.00|20.00|20.00|5.50|20.00|20.00|");
    }
}

// Covers the values looked up in the sample tables, the exact text of a report, and materials that
// the tables do not know or allow.
TEST_F(Advisor, TheTablesGiveWeldingDataAndTheReportIsExact) {
    lap();
    // The materials match in lower case as in upper case. The made-up Surface Condition Symbol 3
    // must read null afterwards, since a stack of two sheets has no third. Spots 2 and 3 are 25.01
    // apart: enough for the general limit of 25, but short of the 30 that the spacing table wants
    // for a determining thickness of 0.8.
    EXPECT_EQ(job(R"(
        describe(0, "zinc", "1.2");
        describe(1, "MILD", "0.8");
        spots(facing(), six.slice(0, 4));
        var third = welds()[2];
        welds()[1].SetUserAttribute("ID", "<a&'b\">");
        third.SetUserAttribute("Surface Condition Symbol 3", "of a sheet that it has lost");
        check([0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13]);
        print(values(third, ["Metal_Combination", "Faying Surface Condition", "Governing_Metal", "Weld_Force", "Resistance",
                             "Stackup", "Surface Condition Symbol 2", "Surface Condition Symbol 3"]));
        against(failed(11)[2], 11, id);
        advisor.ReportResult("all.xml");
        advisor.SetObjects([third]);
        advisor.ReportResult("report.xml");

        describe(0, "WOOD", "1.2");
        describe(1, "GLASSY", "0.8");
        check([8], [third]);
        print(values(third, ["Metal_Combination", "Faying Surface Condition", "Governing_Metal", "Weld_Force", "Resistance"]));
        advisor.ReportResult("unknown.xml");
        describe(0, "VARNISHED ZINC", "1.2");
        describe(1, "MILD", "0.8");
        check([8], [third]);
        print(values(third, ["Metal_Combination", "Governing_Metal", "Weld_Force"]));)",
                  tables),
              "G1.20G-B0.80B|BG|0.80BG|2700|R2|lower-upper|B0.80B|null\n"
              "11: SPW1 The computed value 24.990000 is less than 30.000000, determining thickness is 0.800000, "
              "<a&'b\"> The computed value 24.990000 is less than 30.000000, determining thickness is 0.800000, "
              "SPW3 The computed value 25.010000 is less than 30.000000, determining thickness is 0.800000\n"
              "against <a&'b\"> The computed value 25.010000 is less than 30.000000|\n"
              "NOMATCH1.20-B0.80B||null||null\n"
              "GV1.20VG-B0.80B|0.80VBG|4567\n");
    // SetObjects() had left only the third weld when this was written, yet its neighbour is still
    // named as the one that is too near. The ID of that neighbour shows the escapes for all five
    // special characters. The space at the end of the Weld_ID line has a literal of its own, where
    // it can be seen.
    EXPECT_EQ(report(), R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?>
<Welds>
<WeldPoint
Weld_ID = "SPW3")"
                        " \n"
                        R"(Standard = "No"
Coincident_Point = "Pass"
Coincident_Point_Result = ""
Minimum_Point_Distance = "Pass"
Minimum_Point_Distance_Result_By_ID = ""
Minimum_Point_Distance_Result_By_Distance = ""
Minimum_Edge_Distance = "Pass"
Minimum_Edge_Distance_Result = "20.00"
Stack_Up_Gap = "Pass"
Stack_Up_Gap_Result = "0.00"
Face_Planarity = "Pass"
Face_Planarity_Result = "0.00"
Face_Parallelism = "Pass"
Face_Parallelism_Result = "0.00"
Point_Face_Distance = "Pass"
Point_Face_Distance_Result = "0.00"
Csys_Face_Normal_Angle = "Pass"
Csys_Face_Normal_Angle_Result = "0.00"
Total_Metal_Stack_Up = "Pass"
Total_Metal_Stack_Up_Result = "2.00"
Thickness_ratio = "Pass"
Thickness_ratio_Result = "1.50"
Number_Of_Welded_Panels = "Pass"
Number_Of_Welded_Panels_Result = "2"
Governing_Metal = "0.80BG"
Resistance = "R2"
Weld_Force = "2700"
Stackup = "lower-upper"
Metal_Combination = "G1.20G-B0.80B"
Sheet1_Material_Type = "zinc"
Sheet1_Symbol = "G1.20G"
Exception1 = ""
Sheet1_P_Gauge = "1.2"
Sheet2_Material_Type = "MILD"
Sheet2_Symbol = "B0.80B"
Exception2 = ""
Sheet2_P_Gauge = "0.8"
Spacing_Per_Panel_Combination = "Fail"
Missing_Connected_Part_Information = "No"
Spacing_Per_Panel_Combination_Result_By_ID = "&lt;a&amp;&apos;b&quot;&gt;"
Spacing_Per_Panel_Combination_Result_By_Distance = "25.01"
Weld_Flange = "Pass"
Weld_Flange_Angle = "no flange found"
/>
</Welds>
)");
    // The second weld has a neighbour on either side, and a colon joins the two distances: 24.99
    // to the first and 25.01 to the third. The fourth has none within 30, so its value is empty.
    EXPECT_EQ(reported("Spacing_Per_Panel_Combination_Result_By_Distance", "all.xml"), "24.99|24.99:25.01|25.01||");
    EXPECT_EQ(reported("Missing_Connected_Part_Information", "all.xml"), "No|No|No|No|");
    // Where the table has no answer, the reason stands in the place of the thickness.
    EXPECT_EQ(reported("Sheet1_P_Gauge", "unknown.xml"), "Material not found in table|");
    EXPECT_EQ(reported("Sheet2_P_Gauge", "unknown.xml"), "Material gauge 0.8 is not between 1.0 - 2.0|");
    EXPECT_EQ(reported("Exception2", "unknown.xml"), "Not for seats, belts &amp; hinges|");
    // report.xml is the report on the third weld alone. The later steps wrote to unknown.xml, so
    // it is still there to compare.
    expect_same_from_journal(tables);
}

TEST_F(Advisor, AMissingTableIsNamedAndABrokenOneFailsItsCheckAlone) {
    lap();
    // The two lines are appended to the sample defaults, and the messages below show that they are
    // the ones in force. One names a file that does not exist, the other a file that exists but
    // cannot be read as a table.
    write("site.txt", read(in_tree("app/example/advisor/defaults.txt")) +
                          "Weld_Advisor_ResSpotTblResistanceWelds = gone.csv\n"
                          "Weld_Advisor_ResSpotTblSpacingPerPanelCombination = open.csv\n");
    // The quote in the first row of numbers is not closed.
    write("open.csv", "from,to,spacing\n\"0.5,1.0,30\n1,2,40\n");
    // Check 8 still finds the force of 2700 and leaves the resistance empty. Check 11 throws, and
    // the message names the check, the weld and the file. It stands before check 2 in the list, so
    // the 5.5 that check 2 reports proves that the run went on after the failure.
    EXPECT_EQ(job(R"(
        describe(0, "ZINC", "1.2");
        describe(1, "MILD", "0.8");
        var spot = spots(facing(), [six[3]]);
        check([8]);
        print(values(spot, ["Weld_Force", "Resistance"]));
        try { check([11, 2]); } catch (e) { print(e.code, /Spacing per Panel Combination.*SPW1.*open.csv/.test(e.message)); }
        failed(2);)",
                  "--defaults site.txt"),
              "2700|\n3630218 true\n2: SPW1 The computed value 5.500000 is less than 6.000000|\n");
    EXPECT_HOLDS(status_line, "CSV file not found according to customer defaults setting. gone.csv");
    // The same name now holds a table with semicolons and decimal commas. The command reads its
    // tables in a new run, so it meets this content and not that of the job above.
    write("open.csv", "from;to;spacing\n0,5;1,0;30\n");
    EXPECT_HOLDS(seam("run app/scripts/advisor.js out.prt report.xml --defaults site.txt").err,
                 "open.csv: Columns must be separated by commas");
}

// From the top the sheets are 1.0, 0.8 and 2.0 thick. Neighbours give 1.0 / 0.8 = 1.25 and 2.0 /
// 0.8 = 2.5, and only the second exceeds 2.2. The outer two give 2.0 / 1.0 = 2, which equals its
// limit and passes.
TEST_F(Advisor, ThreeSheetsAreJudgedInPairs) {
    assemble({{"a", box({0, 0, 0}, {200, 40, 1})},
              {"b", box({0, 0, -0.8}, {200, 40, 0})},
              {"c", box({0, 0, -2.8}, {200, 40, -0.8})}});
    // The references at z = 0 and z = -0.8 are the tops of the middle and the lowest sheet, the
    // pair that fails. Once the middle sheet has lost its THICKNESS, the total is 1.0 + 2.0 = 3,
    // and check 11 fails without a text of its own.
    EXPECT_EQ(job(R"(
        ["1.0", "0.8", "2.0"].forEach(function (t, i) { describe(i, i ? "MILD" : "ZINC", t); });
        var spot = spots([face(0, 100, 20, 1), face(1, 100, 20, 0), face(2, 100, 20, -0.8)], [at(50, 20, 1)]);
        check([3, 8], null, function (a) {
            a.SetThicknessRatio(Spot, 2.2);
            a.SetThicknessOuterRatio(Spot, 2);
        });
        against(failed(8)[0], 8, middle);
        failed(3);
        print(values(spot, ["Faying Surface Condition 1", "Faying Surface Condition 2", "Governing_Metal", "Resistance"]));
        advisor.ReportResult("report.xml");
        components[1].GetPrototype().DeleteUserAttribute("THICKNESS");
        check([8, 11], null, function (a) {
            a.SetMaximumNumberLoosePanels(Spot, 2);
            a.SetMaximumTotalMetalThickness(Spot, 2.5);
        });
        [8, 11].forEach(failed);)",
                  tables),
              "8: SPW1 Point SPW1|\n"
              "against 100 20 0 Thickness ratio 2.500000 exceeds 2.200000, 100 20 -0.8 Thickness ratio 2.500000 "
              "exceeds 2.200000\n"
              "3: -\n"
              "BG|BB|1.00BG|R7\n"
              "8: SPW1 Point SPW1|Welding 3 loose pieces exceeds 2 panels|Total Metal Stackup 3.000000 exceed 2.500000|"
              "lost the thickness of sheet(s)|\n"
              "11: SPW1 \n");
    // The report was written before the thickness was deleted, so it still holds the first
    // verdicts.
    EXPECT_EQ(reported("Thickness_ratio") + reported("Outer_Panel_Ratio") + reported("Outer_Panel_Ratio_Result"),
              "Fail|Pass|2.00|");
}

// Each change is made to the same spot and undone before the next one, so a stale measurement from
// the run before would show up as a wrong number.
TEST_F(Advisor, GapsTiltsAndMovedPlatesAreMeasuredAnewInEachRun) {
    lap();
    // after() must print the failures before it goes back to the mark. Lifting the upper sheet by
    // 0.6 opens the gap beyond 0.5 but leaves the spot on the lower one. Lowering the lower sheet
    // by 0.2 keeps the gap within its limit but takes the sheet 0.2 away from the spot, where 0.1
    // is allowed. Moving the upper sheet by 1 in y cuts the edge distance from 5.5 to 4.5.
    EXPECT_EQ(job(R"(
        var spot = spots(facing(), [at(100, 5.5)]), tilted = at(50, 20), a = 7 * Math.PI / 180;
        tilted.axes = {Xx: 1, Xy: 0, Xz: 0, Yx: 0, Yy: Math.cos(a), Yz: Math.sin(a), Zx: 0, Zy: -Math.sin(a), Zz: Math.cos(a)};
        check([7], [spots(facing(), [tilted])]);
        failed(7);

        function after(change, checks) {
            session.SetUndoMark(true, "before");
            change();
            check(checks, [spot]);
            checks.forEach(failed);
            session.UndoToMark("before");
        }
        after(function () { move(1, 0, 0, 0.6); }, [3, 6]);
        after(function () { move(0, 0, 0, -0.2); }, [3, 6]);
        after(function () { move(1, 0, 1, 0); }, [2]);
        [3, 6].forEach(function (angle) {
            after(function () {
                QVOpen.Assemblies.ComponentAssembly(part).RotateComponent(components[1], at(100, 0, 0), at(0, 1, 0), angle);
                QVOpen.Update.Run();
            }, [5]);
        });
        remove(components[1]);
        check([2], [spot]);
        failed(2);
        advisor.ReportResult("report.xml");)"),
              "7: SPW2 The computed value 7.000000 is greater than 5.000000|\n"
              "3: SPW1 The computed value 0.600000 is greater than 0.500000|\n6: -\n"
              "3: -\n6: SPW1 The computed value 0.200000 is greater than 0.100000|\n"
              "2: SPW1 The computed value 4.500000 is less than 6.000000|\n"
              "5: -\n5: SPW1 The computed angle 6.000000 exceeds 5.000000|\n"
              "2: SPW1 Point SPW1 (Retained)|\n");
    // With one of its sheets removed the weld is retained, and the report marks this in its ID.
    EXPECT_EQ(reported("Weld_ID"), "SPW1-Retained|");
}

TEST_F(Advisor, AGapLiesBetweenTheSheetsWhicheverSidesAWeldNames) {
    lap();
    EXPECT_EQ(job(R"(
        var all = [];
        [-1.2, 0].forEach(function (lower) {
            [0, 0.8].forEach(function (upper) {
                all.push(spots([face(0, 100, 20, lower), face(1, 100, 20, upper)], [at(100, 20)]));
            });
        });
        [0, 0.6].forEach(function (gap) {
            move(1, 0, 0, gap);
            check([3], all);
            failed(3);
        });)"),
              "3: -\n3: SPW1 The computed value 0.600000 is greater than 0.500000|"
              ", SPW2 The computed value 0.600000 is greater than 0.500000|"
              ", SPW3 The computed value 0.600000 is greater than 0.500000|"
              ", SPW4 The computed value 0.600000 is greater than 0.500000|\n");
}

// A planner's list may be sorted by part number. The outer sheets are 0.7 and 1.8 thick, 2.57 times as much, and the
// gap of 0.6 lies between the upper two. The spots lie on the underside of the lowest.
TEST_F(Advisor, InWhateverOrderAWeldNamesItsSheetsTheyAreJudgedAsTheyLie) {
    // The top of b is at 2.5 and the underside of c at 3.1, and a lies at the bottom.
    assemble({{"a", box({0, 0, 0}, {200, 40, 0.7})},
              {"b", box({0, 0, 0.7}, {200, 40, 2.5})},
              {"c", box({0, 0, 3.1}, {200, 40, 4.9})}});
    // Each of the six orders stores its result as a key of told, so equal results fall together
    // and the printed line has no " or " in it. A spot judged to be off its sheets would add a key
    // of its own. The limit for neighbours is raised to 3, above 1.8 / 0.7 = 2.571, so only the
    // outer ratio with its limit of 2 can fail.
    EXPECT_EQ(job(R"(
        ["0.7", "1.8", "1.8"].forEach(function (t, i) { describe(i, "ZINC", t); });
        var sheets = [face(0, 100, 20, 0.7), face(1, 100, 20, 2.5), face(2, 100, 20, 4.9)], told = {};
        [[0, 1, 2], [0, 2, 1], [1, 0, 2], [1, 2, 0], [2, 0, 1], [2, 1, 0]].forEach(function (order) {
            var weld = spots(order.map(function (i) { return sheets[i]; }), [at(100, 20)]);
            check([3, 6, 8], [weld], function (a) {
                a.SetThicknessRatio(Spot, 3);
                a.SetThicknessOuterRatio(Spot, 2);
            });
            if (advisor.GetFailedObjects(6).weldId.length) told["off its sheets"] = true;
            told[[3, 8].map(function (checker) {
                return advisor.GetReferenceObjects(advisor.GetFailedObjects(checker).weldObjects[0].Entity, checker).map(function (info) {
                    return round(info.Entity.GetCentroid().Z) + ": " + info.LogMessage.match(/[\d.]+\d/g).join(" > ");
                }).sort().join(", ");
            }).join(" | ")] = true;
        });
        print(Object.keys(told).join(" or "));)",
                  tables),
              "2.5: 0.600000 > 0.500000, 4.9: 0.600000 > 0.500000 | "
              "0.7: 2.571429 > 2.000000, 4.9: 2.571429 > 2.000000\n");
}

// Each broad side consists of two faces that meet at x = 100, and the spots lie on that seam,
// where a measurement could take either face or miss both.
TEST_F(Advisor, SheetsThatTouchHaveNoGapWhereTwoOfTheirFacesMeet) {
    // An oblique direction for z leaves the sheets parallel to no axis, so their coordinates are
    // not round numbers and touching faces agree only within rounding.
    const Matrix3 turned = MTX3_init_z({0.232, -0.9677, -0.0989});
    const auto of_two_halves = [&](double low) {
        // A rectangle of 200 by 1 would need four corners. The two extra ones at x = 100 divide
        // its long sides, and each half becomes a face of its own in the sweep.
        const Point3 corners[] = {{0, 0, low},       {100, 0, low},     {200, 0, low},
                                  {200, 0, low + 1}, {100, 0, low + 1}, {0, 0, low + 1}};
        // Takes millimetres in the turned system to metres in space. The remainder by 6 leads the
        // last segment back to the first corner, which closes the outline.
        const auto at = [&](int i) {
            const Point3& p = corners[i % 6];
            return Point3{} + (turned.x * p.x + turned.y * p.y + turned.z * p.z) * 1e-3;
        };
        BV_list lines;
        for (int i = 0; i < 6; ++i) lines.push_back(BVP_BCURVE_create_line_segment(at(i), at(i + 1)));
        const BV_ENTITY_t sheet = FlatSheet(lines);
        // The sweep of 40 along the turned y makes the four broad faces 100 by 40, or 4000 square
        // millimetres. The script's limit of 3000 picks these and leaves out the narrow sides.
        BV_BODY_sweep(sheet, turned.y * 0.04, false);
        return sheet;
    };
    // The lower sheet ends at 0 and the upper one starts there, so the true gap is zero.
    assemble({{"lower", of_two_halves(-1)}, {"upper", of_two_halves(0)}});
    // The spot lies midway between the centres of two halves of one side, which are 100 apart. The
    // half across on the other side is at sqrt(100 * 100 + 1) = 100.005, which the tolerance of
    // 0.001 keeps out. Four faces on each sheet give 16 pairs.
    EXPECT_EQ(job(R"(
        var halves = components.map(function (c) {
            return c.GetBodies()[0].GetFaces().filter(function (f) { return f.GetArea() > 3000; });
        }), all = [];
        halves[0].forEach(function (f) {
            var a = f.GetCentroid(), b = halves[0].map(function (o) { return o.GetCentroid(); }).filter(function (c) {
                return Math.abs(apart(a, c) - 100) < 1e-3;
            })[0];
            halves[1].forEach(function (g) { all.push(spots([f, g], [at((a.X + b.X) / 2, (a.Y + b.Y) / 2, (a.Z + b.Z) / 2)])); });
        });
        check([3], all);
        print(all.length);
        failed(3);)"),
              "16\n3: -\n");
}

// The spot at x = 100 is close to a bend in each case. Check 12 judges the angle of the wall
// behind the bend, and check 2 must not take the bend for an edge of the sheet, even where it is
// only 3 away.
TEST_F(Advisor, WallsThatLeanOverTheSpotFailAndBendsAreNoBorders) {
    using shapes::at;
    // A wall that goes 10 back while it rises by 10 * sqrt(3) stands at 60 degrees.
    const double rise = 10 * std::sqrt(3.0);
    const auto solid_wall = [] { // 0.8 thick, from x = 108 up and back at 60 degrees
        // The second direction is square to the first: -0.5 * 0.866 + 0.866 * 0.5 = 0. It points
        // away from the spot, so the thickness of the wall is added on the far side.
        const Vector3 up{-0.5, 0, std::sqrt(0.75)}, out{up.z, 0, 0.5};
        BV_ENTITY_t body = box({0, 0, 0}, {109, 40, 0.8});
        // The wall starts 0.6 below the line where its inner side meets the top of the plate, so
        // the two bodies overlap and unite into one. Its foot runs from about (108.30, 0.28) to
        // (108.99, 0.68) in x and z, which is still inside a plate that ends at 109 and is 0.8
        // thick.
        BV_BODY_boolean_2(
            body,
            BV_BODY_create_solid_block(at(108, 20, 0.8) + out * 0.4e-3 - up * 0.6e-3, up, out, 0.8e-3, 0.04, 0.02),
            {.function = BV_unite});
        return body;
    };
    // The angle is the one between the sheet and the wall on the side of the spot. Going back 0.3
    // over a height of 20 gives atan(20 / 0.3) = 89.14 and fails, and an upright wall has exactly
    // 90 and passes. Rising by 10 over 30 away from the spot gives 180 - 18.43 = 161.57.
    const struct {
        BV_ENTITY_t upper;
        const char *failure, *angle;
    } cases[] = {
        {solid_wall(), "SPW1 The computed angle 60.000000 is less than 90.000000|", "60.00|"},
        {strip({at(0, 0, 0), at(108, 0, 0), at(98, 0, rise)}),
         "SPW1 The computed angle 60.000000 is less than 90.000000|", "60.00|"},
        {strip({at(0, 0, 0), at(108.2, 0, 0), at(107.9, 0, 20)}),
         "SPW1 The computed angle 89.140628 is less than 90.000000|", "89.14|"},
        {strip({at(0, 0, 0), at(108, 0, 0), at(108, 0, 20)}), "-", "90.00|"},
        {strip({at(0, 0, 0), at(103, 0, 0), at(133, 0, 10)}), "-", "161.57|"}, // the bend starts 3 from the spot
    };
    for (const auto& c : cases) {
        assemble({{"lower", zinc()}, {"upper", c.upper}});
        EXPECT_EQ(job(R"(
            spots([face(0, 100, 20, 0), face(1, 54, 20, 0)], [at(100, 20)]);
            check([2, 12]);
            [2, 12].forEach(failed);
            advisor.ReportResult("report.xml");)"),
                  std::string("2: -\n12: ") + c.failure + '\n');
        // The angle is reported for the walls that pass as well.
        EXPECT_EQ(reported("Weld_Flange_Angle"), c.angle);
    }
}

// The upper sheet bends at either end, 6.4 mm beside the spot there, but the lower one ends before.
TEST_F(Advisor, SheetsAreParallelAsFarAsBothGoOnWhicheverWayTheyEnd) {
    using shapes::at;
    // The lower sheet covers x from 50 to 100, while the upper one bends at 47.6 and at 102.4 by
    // atan(8 / 11), or 36 degrees. If the bends counted, both spots would fail the limit of 5
    // degrees.
    assemble({{"lower", box({50, 0, -1.2}, {100, 40, 0})},
              {"upper", strip({at(36.6, 0, 8), at(47.6, 0, 0), at(102.4, 0, 0), at(113.4, 0, 8)})}});
    EXPECT_EQ(job(R"(
        spots([face(0, 75, 20, 0), face(1, 75, 20, 0)], [at(54, 20), at(96, 20)]);
        check([5]);
        failed(5);
        advisor.ReportResult("report.xml");)"),
              "5: -\n");
    EXPECT_EQ(reported("Face_Parallelism_Result"), "0.00|0.00|");
}

// At a distance d from the spot a sheet of radius r has turned by atan(d / r). Without sealer d is
// 8, and with sealer it is 10. So a radius of 50 fails at once with atan(8 / 50) = 9.09, and a
// radius of 100 passes with 4.57 and fails beside a bead with 5.71.
TEST_F(Advisor, CurvedSheetsFailPlanaritySoonerWithSealer) {
    // With the face() defined below, the sign of z decides: 5 takes the upper side of the lower
    // shell and -20 the lower side of the upper one, which are the two that face each other.
    const std::string lay = "var faces = [face(0, 0, 0, 5), face(1, 0, 0, -20)], spot = spots(faces, [at(0, 0)]);";
    // This replaces the helper from the shared steps, so it must come before lay in each script.
    const std::string sides = R"(
        face = function (i, x, y, z) { // of the two large ones the upper or the lower
            var large = components[i].GetBodies()[0].GetFaces().sort(function (a, b) { return b.GetArea() - a.GetArea(); });
            return large.slice(0, 2).sort(function (a, b) { return z * (b.GetCentroid().Z - a.GetCentroid().Z); })[0];
        };)";
    // All four spheres have one centre, which leaves an even gap of 0.3 and keeps the sheets
    // parallel. That is why check 5 passes while check 4 fails.
    assemble({{"lower", shell(50, 49, 50)}, {"upper", shell(50, 50.3, 51.3)}});
    EXPECT_EQ(job(sides + lay + "check([4, 5]); [4, 5].forEach(failed);"),
              "4: SPW1 The computed angle 9.090000 exceeds 5.000000|\n5: -\n");
    EXPECT_HOLDS(seam("run app/scripts/advisor.js out.prt example.xml").out,
                 "FacePlanarity, greater than 5 degrees within 8 mm: SPW1 (9.09)\n");

    assemble({{"lower", shell(100, 99, 100)}, {"upper", shell(100, 100.3, 101.3)}});
    // The bead follows the sphere of radius 100 at y = 7: its ends satisfy 15 * 15 + 7 * 7 + (z +
    // 100) * (z + 100) = 10000. The three lists of checks show that the wider reach does not
    // depend on their order. The last line shows that a new builder starts without sealer,
    // whatever the one before was told.
    EXPECT_EQ(
        job(sides + lay + R"(
        var z = Math.sqrt(1e4 - 49 - 225) - 100;
        bead(faces[0], QVOpen.CurveCollection(part).CreateArcThroughPoints(at(-15, 7, z), at(0, 7, Math.sqrt(9951) - 100), at(15, 7, z)));
        check([4], [spot]);
        advisor.ReportResult("plain.xml");
        advisor.SetIncludeSealer(true);
        [[2, 4], [4, 2], [4, 2, 8]].forEach(function (checks) {
            check(checks, [spot]);
            failed(4);
        });
        advisor.ReportResult("report.xml");
        advisor.Destroy();
        print(manager.CreateWeldAdvisorBuilder().GetIncludeSealer());)"),
        "4: SPW1 The computed angle 5.710000 exceeds 5.000000|\n4: SPW1 The computed angle 5.710000 exceeds 5.000000|\n"
        "4: SPW1 The computed angle 5.710000 exceeds 5.000000|\nfalse\n");
    // Written before sealer was switched on, so it holds the angle at 8, although the bead was
    // already there.
    EXPECT_EQ(reported("Face_Planarity_Result", "plain.xml"), "4.57|");
    EXPECT_EQ(reported("Face_Planarity_With_Sealer_Result") + reported("Minimum_Edge_Distance_With_Sealer") +
                  reported("Bead1_Material_Type"),
              "5.71|Pass|No MATERIAL found|");
}

// The inner side of the stack is bent most, by atan(8 / 40) at 8 from the spot; its outer side lies 11.3 away.
TEST_F(Advisor, ABendHasOneAngleWhicheverSideOfTheStackTheSpotLiesOn) {
    // The shells touch at the origin. The spot names the two outward sides of the stack, with
    // radii 40 and 51.3, and the answer must be atan(8 / 40) = 11.31 whichever of them comes
    // first.
    assemble({{"lower", shell(50, 40, 50)}, {"upper", shell(50, 50, 51.3)}});
    for (const char* order : {"", ".reverse()"}) {
        EXPECT_EQ(job(R"(
            function side(i, rank) { // of the two large ones the upper or the lower
                var large = components[i].GetBodies()[0].GetFaces().sort(function (a, b) { return b.GetArea() - a.GetArea(); });
                return large.slice(0, 2).sort(function (a, b) { return b.GetCentroid().Z - a.GetCentroid().Z; })[rank];
            }
            spots([side(0, 1), side(1, 0)])" +
                      std::string(order) + ", [at(0, 0)]); check([4]); failed(4);"),
                  "4: SPW1 The computed angle 11.310000 exceeds 5.000000|\n")
            << order;
    }
}

TEST_F(Advisor, AFillSealsTheSpotsThatGoThroughIt) {
    // The gap of 0.4 is as high as the fill that the script extrudes into it.
    assemble({{"lower", zinc()}, {"upper", mild(0.4)}});
    // The fill spans x from 10 to 50 and y from 2 to 30, so it holds the spot at x = 30 and not
    // the one at x = 100. Both are 7 from the edge, which is enough for the plain limit of 6 but
    // not for the 8 beside sealer. Only the first weld gets the S in its combination.
    EXPECT_EQ(job(R"(
        describe(0, "ZINC", "1.2");
        describe(1, "MILD", "0.8");
        spots(facing(), [at(30, 7), at(100, 7)]);
        var two = welds(), b = manager.CreateFillBuilder(null), points = QVOpen.PointCollection(part);
        b.SetExtrudeheight(0.4);
        b.GetPlacementface().ReplaceRules([rules.CreateFaceRule([facing()[0]])]);
        b.SetCorner1(points.CreatePoint(at(10, 2)));
        b.SetCorner2(points.CreatePoint(at(50, 30)));
        finish(b);
        newest().GetBodies()[0].SetUserAttribute("MATERIAL", "PASTE");
        check([2, 8], two, function (a) { a.SetIncludeSealer(true); });
        failed(2);
        two.forEach(function (f) { print(f.GetUserAttribute("Metal_Combination")); });)",
                  tables),
              "2: SPW1 The computed value 7.000000 is less than 8.000000|\nG1.20G-S-B0.80B\nG1.20G-B0.80B\n");
}

// Beside adhesive the site wants 8 to an edge, and flat sheets within 10.
TEST_F(Advisor, ABeadCountsOnlyWhereItComesAsNearToTheSpotAsTheLimitsReach) {
    assemble({{"lower", zinc()}, {"upper", mild(0.4)}});
    // The spot is at y = 7, so the bead passes it at 9.8 in the first case and at 10.3 in the
    // second. The edge distance of 7 is too small only when the bead counts.
    for (const auto& [y, line] :
         {std::pair{16.8, "MinimumEdgeDistance, less than 8 mm beside adhesive: SPW1 (7)\n"}, {17.3, ""}}) {
        job(fmt::format("spots(facing(), [at(100, 7)]); bead(facing()[0], line(at(31, {0}), at(177, {0})));", y));
        const std::string told = seam("run app/scripts/advisor.js out.prt report.xml").out;
        // The sheets have no material here, so a complaint about the stack follows. Only the text
        // before it is compared.
        EXPECT_EQ(told.substr(0, told.find("MetalStackUp")), line) << y;
    }
}

TEST_F(Advisor, AMirroredBeadSealsTheSheetsThatItLiesBetween) {
    // A second pair of sheets on the other side of x = 0, with the same gap from z = 0 to 0.4 for
    // the bead to lie in.
    const auto left = [](double z) { return box({-200, 0, z}, {-10, 40, z + 1}); };
    assemble({{"lower", zinc()}, {"upper", mild(0.4)}, {"left_lower", left(-1)}, {"left_upper", left(0.4)}});
    // The bead is laid at x from -115 to -85 and does not concern the spot at x = 100. Its mirror
    // image runs from 85 to 115 at y = 12, which is 5 from the spot, and the larger edge distance
    // applies. Check 13 passes both times, so the image is compared with the sheets on its own
    // side.
    EXPECT_EQ(job(R"(
        var spot = spots(facing(), [at(100, 7)]), b = manager.CreateTransformBuilder(null);
        function sealed() { check([2, 13], null, function (a) { a.SetIncludeSealer(true); }); [2, 13].forEach(failed); }
        bead(face(2, -105, 20, 0), line(at(-115, 12), at(-85, 12)));
        sealed();
        b.GetFeatures().Add(newest());
        b.SetMirrorplane(QVOpen.PlaneCollection(part).CreatePlane(at(0, 0, 0), at(1, 0, 0)));
        finish(b);
        sealed();)"),
              "2: -\n13: -\n2: SPW1 The computed value 7.000000 is less than 8.000000|\n13: -\n");
}

TEST_F(Advisor, DatumsMeasurementsAndBeads) {
    lap();
    // The datum is 8 from the spot and fails the limit of 10, and the measurement is 12 away and
    // passes. After the second run, which had check 1 alone, Minimum Edge Distance reads null,
    // while the datum and measurement verdicts still stand. The beads lie on the sheet, evenly 2
    // above it, and rising from 1 to 3. An even offset is told as a distance, and an uneven one as
    // changed bodies.
    EXPECT_EQ(
        job(R"(
        var spot = spots(facing(), [at(50, 20)]), b = manager.CreateDatumSurfaceBuilder(null);
        b.SetCustomtypename("Surface");
        b.GetRestingface().ReplaceRules([rules.CreateFaceRule([facing()[0]])]);
        b.InitializeAxis(at(58, 20));
        var datum = finish(b);
        datum.SetUserAttribute("ID", "D");
        spots([facing()[0]], [at(38, 20)], function (b) {
            b.SetWeldType(W.WeldFeatureSetType.BiwMeasurementSurface);
            b.SetConnectingOnlyOnePart(true);
        });
        check([1, 2, 9, 10]);
        against(failed(9)[0], 9, id);
        [1, 2, 10].forEach(failed);
        advisor.SaveResult();
        check([1]);
        advisor.SaveResult();
        print(values(spot, ["Standard", "Minimum Edge Distance", "Datum to Weld Distance", "Measurement to Weld Distance"]));

        var beads = [[0, 0], [2, 2], [1, 3]].map(function (z, i) {
            var made = bead(facing()[0], line(at(100, 10 + 10 * i, z[0]), at(130, 10 + 10 * i, z[1])));
            newest().SetUserAttribute("ID", "B" + i);
            return newest();
        });
        check([13], beads);
        against(failed(13)[0], 13, function (body) { return body == beads[1].GetBodies()[0]; });
        advisor.DeleteFeaturesFromResult([beads[1]]);
        advisor.ReportResult("report.xml");
        advisor.DeleteFeaturesFromResult(beads[2].GetBodies());
        advisor.SaveResult();
        print(beads.map(function (f) { return values(f, ["Bead Compare"]); }).join());)"),
        "9: SPW1 The computed value 8.000000 is less than 10.000000|, D The computed value 8.000000 is less than "
        "10.000000|\n"
        "against D The computed value 8.000000 is less than 10.000000|\n1: -\n2: -\n10: -\n"
        "Yes|null|Fail|Pass\n"
        "13: B1 Bead guide curve to body distance equals 2.000000, B2 Changes have been made to the original bodies.\n"
        "against true Bead guide curve to body distance equals 2.000000\n"
        "Pass,Fail,null\n");
    // B1 is still in the report although its feature was passed to DeleteFeaturesFromResult()
    // before, and its verdict is saved too. B2 is passed by its bodies after the report, and that
    // takes it out of what is saved: it reads null.
    EXPECT_HOLDS(report(),
                 "<Welds>\n<Bead\nBead_Compare = \"Pass\"\n/>\n"
                 "<Bead\nBead_Compare = \"Fail\"\nGuide_Curve_to_Body_Distance = \"2.00\"\n/>\n"
                 "<Bead\nBead_Compare = \"Fail\"\nGuide_Curve = \"got some Boolean operations\"\n/>\n</Welds>\n");
    EXPECT_HOLDS(seam("run app/scripts/advisor.js out.prt report.xml").out,
                 "Bead, lies off its sheets: B1 (2)\nBead, its sheets have changed: B2");
}

TEST_F(Advisor, BeadsAlongEdgesAndThroughPoints) {
    lap();
    // The three paths are an edge, a curve and a list of points. The points lie 3, 1.5 and 0 above
    // the sheet, and the distance told is 1.5, the middle one. Once the sheet is removed, all
    // three beads are retained and have nothing to be compared with.
    EXPECT_EQ(
        job(R"(
        var on = facing()[0], points = QVOpen.PointCollection(part);
        [on.GetEdges().filter(function (e) { return e.GetLength() > 100; })[0],
         line(at(0, 10), at(0, 30)), // along an edge that is longer
         [at(20, 20, 3), at(40, 25, 1.5), at(60, 20, 0)].map(function (p) { return points.CreatePoint(p); })
        ].forEach(function (path, i) {
            bead(on, path);
            newest().SetUserAttribute("ID", "B" + i);
        });
        check([13]);
        failed(13);
        remove(components[0]);
        check([13]);
        failed(13);)"),
        "13: B1 Changes have been made to the original bodies., B2 Bead guide curve to body distance equals 1.500000\n"
        "13: B0 Bead B0 (Retained)|, B1 Bead B1 (Retained)|, B2 Bead B2 (Retained)|\n");
}

// 25.00 mm are far enough, and 24.89 mm are not.
TEST_F(Advisor, AnInchPartIsJudgedAsFinelyAsOneInMillimetres) {
    // Only the assembly is in inches. The sheets are in millimetres, so their lengths are
    // converted before they are judged.
    assemble({{"lower", zinc()}, {"upper", mild()}}, "Inches");
    // The first two spots are 0.98 in or 24.892 mm apart and fail. The next pair is 0.9843 in or
    // 25.001 mm apart and passes, though the limit is printed as 0.984. The bead is only 0.0041
    // in, about 0.1 mm, off its sheet and is still found.
    EXPECT_EQ(job(R"(
        spots([face(0, 3.937, 0.787, 0), face(1, 3.937, 0.787, 0)], [at(1, 0.8), at(1.98, 0.8), at(4, 0.8), at(4.9843, 0.8), at(7, 0.2)]);
        bead(face(0, 3.937, 0.787, 0), line(at(1, 0.5, 0.0041), at(3, 0.5, 0.0041)));
        newest().SetUserAttribute("ID", "B");
        check([1, 2, 3, 6, 13]);
        [1, 2, 3, 6, 13].forEach(failed);
        remove(newest());
        components[0].GetPrototype().SetUserAttribute("THICKNESS", "0.6"); // the sheets are in millimetres
        components[1].GetPrototype().SetUserAttribute("THICKNESS", "1.4");
        check([8]);
        advisor.ReportResult("report.xml");)"),
              "1: SPW1 The computed value 0.980000 is less than 0.984000|, SPW2 The computed value 0.980000 is less "
              "than 0.984000|\n"
              "2: SPW5 The computed value 0.200000 is less than 0.236000|\n3: -\n6: -\n"
              "13: B Bead guide curve to body distance equals 0.004100\n");
    EXPECT_EQ(reported("Thickness_ratio_Result"), "2.33|2.33|2.33|2.33|2.33|"); // 0.0551 / 0.0236
    EXPECT_HOLDS(seam("run app/scripts/advisor.js out.prt report.xml").out,
                 "MinimumPointDistance, less than 0.984 in: SPW1 SPW2 (0.98)\n"
                 "MinimumEdgeDistance, less than 0.236 in: SPW5 (0.2)\n");
}

// Covers fractions, mixed numbers, thousands separators and units, in the tables as on the sheets.
// Lengths in these tables are in inches, like the assembly.
TEST_F(Advisor, NumbersCountAsPeopleWriteThemInTablesAndOnSheets) {
    assemble({{"lower", zinc()}, {"upper", mild()}}, "Inches");
    write("site.txt", "Weld_Advisor_ResSpotTblMaterialSymbol = materials.csv\n"
                      "Weld_Advisor_ResSpotTblWeldScheduleTemplates = schedules.csv\n"
                      "Weld_Advisor_ResSpotTblSpacingPerPanelCombination = spacings.csv\n");
    write("materials.csv", "Material,Symbol,Minimum Nominal Thickness,Maximum Nominal Thickness\n"
                           "ZINC,G,1/32,1-1/4\nMILD,B,1/32,1/16\n");
    // The first row matches the stack as well as the second, but its force has a unit and is no
    // number. It is named in a warning and passed over, and the second row gives 1200.
    write("schedules.csv", "No,Metal,From,To,Remark,Force\n1,BG,1/64,3/64,,\"1,200 N\"\n2,BG,1/64,3/64,,\"1,200\"\n");
    write("spacings.csv", "From,To,Spacing\n1/64,3/64,1-3/4\n");
    // 1/16 in is 0.0625, and 0.8 without a unit is taken in the millimetres of its part and
    // becomes 0.0315. The spacing 1-3/4 means 1.75, so the first distance of 1.29 fails and the
    // second of 1.76 passes. The report is written before the word "thin" replaces the second
    // thickness.
    EXPECT_EQ(job(R"(
        describe(0, "ZINC", "1/16 in"); // these parts are in millimetres
        describe(1, "MILD", "0.8");
        spots([face(0, 3.937, 0.787, 0), face(1, 3.937, 0.787, 0)], [at(1, 0.8), at(2.29, 0.8), at(4.05, 0.8)]);
        check([8, 11]);
        print(values(welds()[0], ["Metal_Combination", "Governing_Metal", "Weld_Force"]));
        failed(11);
        advisor.ReportResult("report.xml");
        describe(1, "MILD", "thin");
        check([8], [welds()[0]]);
        failed(8);)",
                  "--defaults site.txt"),
              "G0.0625G-B0.0315B|0.0315BG|1200\n"
              "11: SPW1 The computed value 1.290000 is less than 1.750000, determining thickness is 0.031500, "
              "SPW2 The computed value 1.290000 is less than 1.750000, determining thickness is 0.031500\n"
              "8: SPW1 Point SPW1|The thickness of upper is no length: \"thin\"|lost the thickness of sheet(s)|\n");
    // Rows are counted with the line of titles, so the first row of data is row 2.
    EXPECT_HOLDS(status_line, "schedules.csv: \"1,200 N\" in row 2 is no number");
    EXPECT_EQ(reported("Sheet1_P_Gauge"), "0.0625|0.0625|0.0625|");
    // 0.0625 + 0.0315 = 0.0940, with four decimals because the assembly is in inches.
    EXPECT_EQ(reported("Total_Metal_Stack_Up_Result"), "0.0940|0.0940|0.0940|");
}

TEST_F(Advisor, TheScriptCountsSpotsInEachPlaceAndTellsForeignSheetsInTheUnitOfTheAssembly) {
    part("upper", {mild()}, "--inch");
    assemble({{"lower", zinc()}, {"upper", BV_ENTITY_null}});
    // The upper part is in inches, so its 0.0315 stands for 0.8 mm, and that is how the script
    // must print it. The first nine characters of each entry are the file name, which makes the
    // command save the part over itself.
    for (const std::string said : {"lower.prt part THICKNESS 1.2", "upper.prt part THICKNESS 0.0315",
                                   "lower.prt part MATERIAL ODD", "upper.prt part MATERIAL ODD"})
        seam("run app/scripts/attribute.js " + said + " -o " + said.substr(0, 9));
    job("spots(facing(), [at(50, 20), at(100, 20)]);");
    // The welded assembly is used twice, 500 apart, which is more than the length of 200. Two
    // spots in each use must count as four, though both uses share one file.
    write("twice.js", R"(
        var whole = QVOpen.PartCollection.Create("whole.prt", QVOpen.Part.Units.Millimeters);
        [0, 500].forEach(function (x) {
            QVOpen.Assemblies.ComponentAssembly(whole)
                .AddComponent("out.prt", "at " + x, {X: x, Y: 0, Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});
        });
        whole.Save();)");
    seam("run twice.js");
    const std::string told = seam("run app/scripts/advisor.js whole.prt report.xml").out;
    EXPECT_HOLDS(told, "ODD 0.8: Material not found in table; ODD 1.2: Material not found in table: ");
    EXPECT_HOLDS(told, "4 checked: 4 fail, in 1 check\n");
}

// The upper sheet ends 7.8 mm beside the spot, the lower one further away.
TEST_F(Advisor, ASpotIsAsFarFromABorderWhicheverSheetIsNamedFirst) {
    // The upper sheet starts at y = 8.6 and the spot is at 16.4, so the distance is 7.8 mm, or 7.8
    // / 25.4 = 0.3071 in.
    const struct {
        double thickness;
        bool upper_first;
        std::string unit, in_mm, apart;
    } cases[] = {{1.2, false, "Millimeters", "1", "7.80|"},
                 {1.5, true, "Millimeters", "1", "7.80|"},
                 {2.3, false, "Inches", "25.4", "0.3071|"},
                 {2.3, true, "Inches", "25.4", "0.3071|"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.unit + ", " + std::to_string(c.thickness) + (c.upper_first ? ", upper first" : ""));
        Named sheets{{"lower", box({0, 0, -c.thickness}, {200.3, 43.7, 0})},
                     {"upper", box({0, 8.6, 0}, {200.3, 43.7, c.thickness})}};
        // The names move with the bodies, so this changes which sheet is components[0] and which
        // side is named first, but not where the sheets lie.
        if (c.upper_first) std::swap(sheets[0], sheets[1]);
        assemble(sheets, c.unit);
        // mm turns millimetres into the unit of the assembly. Each sheet has two flat sides with a
        // normal along z, so two times two pairs give four spots at one place, and all must have
        // the same distance.
        job("var mm = 1 / " + c.in_mm + R"(;
            function sides(i) {
                return components[i].GetBodies()[0].GetFaces().filter(function (f) {
                    return Math.abs(f.GetMiddle().Normal.Z) > 0.9;
                });
            }
            sides(0).forEach(function (a) {
                sides(1).forEach(function (b) { spots([a, b], [at(100 * mm, 16.4 * mm)]); });
            });
            check([2]);
            advisor.ReportResult("report.xml");)");
        EXPECT_EQ(reported("Minimum_Edge_Distance_Result"), c.apart + c.apart + c.apart + c.apart);
    }
}

// At its edge the top of a sheet is as near as the wall below it, but only the top leads to the sheets under it.
TEST_F(Advisor, ASpotBesideASheetIsMeasuredFromItsTopOnEverySide) {
    // Each of the four spots lies 0.7 outside one edge of the small upper sheet, at the height of
    // its top. Taken from the wall, the sheet below would be missed, and the gap of 0.00 shows
    // that it is found.
    assemble({{"lower", zinc()}, {"upper", box({50, 10, 0}, {110, 31, 0.8})}});
    write("plan.csv", "Weld_Type,X,Y,Z,Connected Part 1,Connected Part 2\n"
                      "Clinch,49.3,20,0.8,upper,lower\nClinch,110.7,20,0.8,upper,lower\n"
                      "Clinch,80,9.3,0.8,upper,lower\nClinch,80,31.7,0.8,upper,lower\n");
    // The import saves over frame.prt, so the job below opens an assembly that has the welds
    // already.
    ASSERT_EQ(seam("run app/scripts/import.js frame.prt plan.csv --yes -o frame.prt").status, 0);
    job(R"(
        check([2, 3], features().GetContents().filter(function (f) { return f.HasUserAttribute("ID"); }));
        advisor.ReportResult("report.xml");)");
    EXPECT_EQ(reported("Minimum_Edge_Distance_Result") + reported("Stack_Up_Gap_Result"),
              "0.70|0.70|0.70|0.70|0.00|0.00|0.00|0.00|");
}

// The outer sheet is folded over the inner one from y = 60 back to 37.3. One spot lies 2.1 beside its cut edge, one
// goes through the fold, and one lies well away from it.
TEST_F(Advisor, ASpotKeepsOffTheHemOfItsSheetFromBothSides) {
    // The first cut leaves 1.1 of thickness for y up to 37.3. The second opens a slot from z = 1.1
    // to 2.3 that ends at y = 60, so a flap from 2.3 to 3.4 remains above it, joined by the wall
    // from 60 to 61.1. The slot begins at 37, a little before the flap, and both tools stick out
    // at the sides, so no thin walls are left.
    const BV_ENTITY_t folded = without(without(box({0, -30, 0}, {200, 61.1, 3.4}), box({-1, -31, 1.1}, {201, 37.3, 4})),
                                       box({-1, 37, 1.1}, {201, 60, 2.3}));
    assemble({{"outer", folded}, {"inner", box({0, -40, 1.1}, {200, 58, 2.3})}});
    // The spots are laid once on the underside of the outer sheet and once on the top of the inner
    // one. The flap's edge at y = 37.3 gives 2.1 from 35.2 and 17.2 from 20.1, and the spot at 48
    // goes through the flap and gets 0.
    for (const double z : {0., 2.3}) {
        std::string plan = "Weld_Type,X,Y,Z,Connected Part 1,Connected Part 2\n";
        for (const char* x_y : {"40,35.2,", "90,48,", "140,20.1,"})
            plan += "Clinch," + (x_y + std::to_string(z)) + ",inner,outer\n";
        write("plan.csv", plan);
        // The result goes to another file, so the second round starts from a frame without the
        // welds of the first.
        ASSERT_EQ(seam("run app/scripts/import.js frame.prt plan.csv --yes -o welded.prt").status, 0);
        job(R"(
            check([2], features().GetContents().filter(function (f) { return f.HasUserAttribute("ID"); }));
            advisor.ReportResult("report.xml");)",
            "", "welded.prt");
        EXPECT_EQ(reported("Minimum_Edge_Distance_Result"), "2.10|0.00|17.20|") << z;
    }
}

TEST_F(Advisor, EachUseOfAWeldedPartIsCheckedOnItsOwnSheets) {
    lap();
    // The marks are made with solids, so that the components have bodies which can be passed to
    // the advisor below.
    job(R"(
        var b = marks(manager.CreatePointMarkBuilder(null), facing(), [at(190, 20)]);
        b.SetShowsolids(true);
        b.AppendPointsOverride(false);
        finish(b);)");
    // The part is put away under a new name, because the next job writes its own out.prt.
    std::filesystem::rename(dir / "out.prt", dir / "welded.prt");
    assemble({{"welded", BV_ENTITY_null}, {"welded", BV_ENTITY_null}});
    // The half turn about x = 200 takes the spot from 190 to 210, and the second use is then
    // lifted by 3. The two spots are sqrt(20 * 20 + 3 * 3) = 20.22 apart, and each is still 10
    // from the end of its own sheet and on its surface.
    job(R"(
        QVOpen.Assemblies.ComponentAssembly(part).RotateComponent(components[1], at(200, 20, 0), at(0, 0, 1), 180);
        move(1, 0, 0, 3);
        check([1, 2, 6], components[0].GetBodies().concat(components[1].GetBodies()));
        advisor.ReportResult("report.xml");
        advisor.DeleteFeaturesFromResult(components[1].GetBodies());
        advisor.ReportResult("one.xml");)");
    EXPECT_EQ(reported("Minimum_Point_Distance_Result_By_Distance"), "20.22|20.22|");
    EXPECT_EQ(reported("Minimum_Edge_Distance_Result") + reported("Point_Face_Distance_Result"),
              "10.00|10.00|0.00|0.00|");
    // The bodies of the second use name its weld alone, although both uses come from one file.
    EXPECT_EQ(reported("Standard", "one.xml"), "No|");
}

TEST_F(Advisor, EachUseOfABeadIsComparedWithItsOwnSheet) {
    lap();
    // One bead lies on the sheet and the other 2 above it, so each use must give a pass and a
    // fail. The second use is moved up by 50, and a comparison with the wrong sheet would give
    // another distance.
    job("bead(facing()[0], line(at(100, 10), at(130, 10))); bead(facing()[0], line(at(10, 10, 2), at(30, 10, 2)));");
    std::filesystem::rename(dir / "out.prt", dir / "sealed.prt");
    assemble({{"sealed", BV_ENTITY_null}, {"sealed", BV_ENTITY_null}});
    job(R"(
        move(1, 0, 0, 50);
        check([13], components[0].GetBodies().concat(components[1].GetBodies()));
        advisor.ReportResult("report.xml");)");
    EXPECT_EQ(reported("Bead_Compare") + reported("Guide_Curve_to_Body_Distance"), "Pass|Fail|Pass|Fail|2.00|2.00|");
}

TEST_F(Advisor, ASpotIsNotTooNearToItselfNorToOneThatIsSuppressed) {
    lap();
    // The same spot is passed as a feature and as its point, and it must count once. The second
    // spot is 24.99 away and would fail check 1 if it were not suppressed before the script runs.
    EXPECT_EQ(job(R"(
        var spot = spots(facing(), [six[0]]);
        check([0, 1], [spot, spot.GetPoints()[0]]);
        [0, 1].forEach(failed);
        spots(facing(), [six[1]]).Suppress();)"),
              "0: -\n1: -\n");
    EXPECT_HOLDS(seam("run app/scripts/advisor.js out.prt report.xml").out, "1 checked");
}

TEST_F(Advisor, ResultsAreSavedUndoneAndOutliveTheirWelds) {
    lap();
    // A new builder has nothing to report and refuses, but a null name is accepted. Checking
    // leaves the inventory as it was, and passing faces to SetObjects() does not change the four
    // welds. Saving is one step for undo and redo. The failure of SPW4 can still be read after the
    // weld is removed, though its object is then null, and Commit() clears the results.
    EXPECT_EQ(job(R"(
        spots(facing(), six.slice(0, 4));
        var all = welds();
        function verdicts() { print(welds().map(function (f) { return values(f, ["Standard", "Minimum Point Distance"]); }).join()); }
        advisor = manager.CreateWeldAdvisorBuilder();
        print(code(function () { advisor.ReportResult("report.xml"); }), code(function () { advisor.ReportResult(null); }),
              code(function () { advisor.SetCheckZoneRadius(Spot, 0); }), code(function () { advisor.GetThicknessRatio(13); }));
        var before = inventory();
        check([0, 1, 2, 3, 4, 5, 6, 7, 12, 14]);
        advisor.SetObjects(facing());
        print(inventory() == before, advisor.GetObjects().length, code(function () { advisor.ReportResult("nowhere/report.xml"); }));

        advisor.DeleteFeaturesFromResult([advisor.GetObjects()[0]]);
        session.SetUndoMark(true, "saving");
        advisor.SaveResult();
        verdicts();
        session.UndoToMark("saving");
        verdicts();
        session.Redo();
        remove(all[3]);
        print(failed(2)[0]);
        advisor.SaveResult();
        advisor.ReportResult("report.xml");
        advisor.Commit();
        failed(2);
        advisor.Destroy();)"),
              "3630218 0 3630218 3630218\ntrue 4 3065080\n"
              "null|null,No|Fail,Yes|Pass,No|Pass\nnull|null,null|null,null|null,null|null\n"
              "2: SPW4 The computed value 5.500000 is less than 6.000000|\nnull\n2: -\n");
    // SPW1 was taken out of the result and is missing. SPW4 is listed although its weld was
    // removed before the report was written.
    EXPECT_EQ(reported("Weld_ID"), "SPW2|SPW3|SPW4|");
    expect_same_from_journal("");
    // The part saved by the replayed journal holds the same verdicts. This job writes a new
    // journal.js, so it must come after the comparison above.
    EXPECT_EQ(job("print(welds().map(function (f) { return values(f, ['Standard']); }).join());", "", "again.prt"),
              "null,No,Yes\n");
    const Outcome told = seam("run app/scripts/advisor.js again.prt example.xml " + tables);
    EXPECT_HOLDS(told.err, "The table of materials has MILD, ZINC, ");
    EXPECT_EQ(told.out, "MinimumPointDistance, less than 25 mm: SPW1 SPW2 (24.99)\n"
                        "MetalStackUp, lower: No MATERIAL found, and no THICKNESS; "
                        "upper: No MATERIAL found, and no THICKNESS: SPW1-SPW3\n"
                        "SpacingPerPanelCombination, the table has no spacing for its sheets: SPW1-SPW3\n"
                        "3 checked: 3 fail, in 3 checks\n");
}

// A result counts as outdated when the shape or the data of a sheet has changed since it was
// saved, and a new check brings it up to date.
TEST_F(Advisor, ATableSaysWhichResultsAreOlderThanTheirSheets) {
    lap();
    const std::string scripts = "run app/scripts/", save = " -o frame.prt";
    const auto describe = [&](const std::string& sheet, const std::string& what) {
        EXPECT_EQ(seam(scripts + "attribute.js " + sheet + " part " + what + " -o " + sheet).err, "");
    };
    // Returns the message of the export followed by the table. A remark that results are outdated
    // would stand in the message, before the titles.
    const auto exported = [&] {
        const Outcome o = seam(scripts + "export.js frame.prt spots.csv spots");
        EXPECT_EQ(o.err, "");
        return o.out + read("spots.csv");
    };
    // Saves the results into frame.prt, so the next export sees them as current.
    const auto check = [&] { return seam(scripts + "advisor.js frame.prt report.xml " + tables + save).out; };
    describe("lower.prt", "MATERIAL ZINC");
    describe("lower.prt", "THICKNESS 1.2");
    describe("upper.prt", "MATERIAL MILD");
    describe("upper.prt", "THICKNESS 0.8");
    EXPECT_HOLDS(seam(scripts + "spots.js frame.prt 50" + save).out, "SPW1-SPW");
    // With materials and thicknesses on both sheets the tables have an answer for everything, so
    // no complaint about a missing one is printed.
    EXPECT_EQ(check().find("no "), std::string::npos);
    exported();
    const std::string table = read("spots.csv"), titles = table.substr(0, table.find('\n'));
    EXPECT_TRUE(titles.starts_with("ID,Weld_Type,Standard,X_Pos,")) << titles;

    // The first plate changes the thickness from 1.2 to 1.37. The second keeps 1.37 and is only
    // shorter, so a comparison of thicknesses alone would not notice it.
    step("thick", {box({0, 0, -1.37}, {200, 40, 0})});
    step("short", {box({0, 0, -1.37}, {195.7, 40, 0})});
    // The last change is made in the part file while the assembly is not open, so it can only be
    // found by looking at the sheet again.
    const std::function<void()> changes[] = {
        [&] { seam(scripts + "replace.js frame.prt C2 thick.step 1.37" + save); },
        [&] { seam(scripts + "replace.js frame.prt C2 short.step" + save); }, // as thick as before
        [&] { describe("upper.prt", "THICKNESS 0.83"); },                     // without the assembly
    };
    for (const auto& change : changes) {
        change();
        const std::string old = exported();
        EXPECT_HOLDS(old, "results of the advisor are outdated");
        EXPECT_HOLDS(old, "\nSPW1,Resistance Spot,outdated,");
        check();
        // The titles follow directly on the end of the message, which leaves no room for a remark
        // about outdated results, and the first spot has a verdict again.
        EXPECT_HOLDS(exported(), "millimetres\n" + titles + "\nSPW1,Resistance Spot,Yes,");
    }

    describe("lower.prt", "MATERIAL NICKEL"); // the schedules know no nickel on steel
    EXPECT_HOLDS(check(), "no Weld_Force, the tables have none for B0.83B-N1.37N: SPW1-SPW");
    EXPECT_EQ(seam(scripts + "advisor.js frame.prt report.xml " + tables).err, ""); // nothing new to save
    // 2.5 / 0.83 = 3.012, just over the limit of 3.
    describe("lower.prt", "THICKNESS 2.5");
    EXPECT_HOLDS(check(), "MetalStackUp, thickness ratio 3.012 exceeds 3 (MILD 0.83 + NICKEL 2.5): SPW1-SPW");
}
