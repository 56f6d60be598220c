// The information report and the table of attributes, of fillets whose sizes are known.
#include "desk.h"
#include <fmt/format.h>
#include <regex>

namespace {
// The tests start from a tee whose welds have sizes that can be worked out by hand: a fillet has a
// volume of leg x leg / 2 x length. totals() cuts the three figures that most of them compare out
// of the brief report.
struct Report : Desk {
    // The second fillet is saved into the tee.prt that weld_the_tee() leaves, so that call has to
    // come first. The result is SPW1 with leg 5 and SPW2 with leg 4, on the two sides of the web.
    void weld_both_sides() const {
        weld_the_tee();
        example("fillet", "tee.prt O2/F.6 O3/F.3 4 -o tee.prt");
    }
    std::string totals(const std::string& part) const { // "millimeters 200 2050"
        const Outcome o = example("information", part + " brief");
        std::smatch m;
        // A dot does not match a line break in this grammar, so exactly one line may stand between
        // the units and the total length; in the report that is the number of objects.
        std::regex_search(o.out, m, std::regex(R"(Units: +(\S+)\n.*\n\tTotal Length: +(\S+)\n\tTotal Volume: +(\S+))"));
        // Without a match the whole output comes back, so that a failed comparison shows what the
        // program said. The matches point into o.out, which lives until the return.
        return m.empty() ? o.out + o.err : m.format("$1 $2 $3");
    }
};
std::string rule(char c) { return '+' + std::string(98, c) + "+\n"; }
std::string after(std::size_t blanks, const std::string& text) { return std::string(blanks, ' ') + text + '\n'; }
} // namespace

TEST_F(Report, ListsTwoFilletsInFull) {
    weld_both_sides();
    // The block that the full report prints for one weld, with its ID as a heading after 48
    // blanks. Just the leg, ID and volume differ between the two.
    const auto weld = [this](const char* id, int leg, int volume) {
        return '\n' + after(48, id) +
               fmt::format(R"(
 Owning Part                            {}
 Weld Standard                          ISO

 <No Category>
 Connected Part 1                         tee
 Connected Part 2                         tee
 Contour                                  None
 First Leg                                {}
 ID                                       {}
 Method                                   Continuous
 Segment Length                           100
 Weld Volume                              {}
 Weld_Type                                Fillet T-Joint
)",
                           (dir / "tee.prt").string(), leg, id, volume);
    };
    // The whole text is compared, blanks and empty lines included. The volumes are 5 x 5 / 2 x 100
    // = 1250 and 4 x 4 / 2 x 100 = 800, together 2050.
    EXPECT_EQ(example("information", "tee.prt").out,
              rule('=') + after(40, "SUMMARY INFORMATION") + rule('=') +
                  "\n\tPart Units:                             millimeters"
                  "\n\tNumber of all objects:                  2"
                  "\n\tTotal Length:                           200"
                  "\n\tTotal Volume:                           2050\n\n"
                  "\n\tNumber of Fillet T-Joint:               2"
                  "\n\tTotal Fillet T-Joint Length:            200"
                  "\n\tTotal Fillet T-Joint Volume:            2050\n\n" +
                  std::string(100, '=') + "\n\n\n" + rule('-') + after(36, "START Fillet T-Joint OBJECTS") + rule('-') +
                  weld("SPW1", 5, 1250) + rule('-') + weld("SPW2", 4, 800) + rule('-') +
                  after(37, "END Fillet T-Joint OBJECTS") + rule('-') + '\n');
    // Welds that connect the same plates share one line.
    EXPECT_HOLDS(example("information", "tee.prt brief").out, "\nSPW1 SPW2  O2, O3\n");
    EXPECT_HOLDS(run("tee.prt", R"(
        var report = QVOpen.Weld.WeldManager(part).CreateInformationBuilder();
        report.GetFabricationobjects().Set([named("SPW2")]);
        report.SetConnectedtoinformation(true);
        report.Commit();
        report.Destroy();)"),
                 "\tConnected Parts for SPW2:               \n\t\t <No Category>\n"
                 "\t\t Connected Part 1               tee\n");
    EXPECT_EQ(example("information", "tee.prt table").out, "ID     Type            Length  Volume    Connected parts\n"
                                                           "SPW1   Fillet T-Joint  100 mm  1250 mm3  O2, O3\n"
                                                           "SPW2   Fillet T-Joint  100 mm  800 mm3   O2, O3\n"
                                                           "Total  2               200 mm  2050 mm3\n");
    example("joints", "tee.prt -o tee.prt"); // a joint tells where a weld may go, and adds nothing to their length
    // The joint has a row of its own with no volume, while the total still counts the two fillets
    // and their 200 mm.
    EXPECT_HOLDS(example("information", "tee.prt table tee").out, "Joints  1               100 mm  -\n"
                                                                  "Total   2               200 mm  2050 mm3\n");
    EXPECT_HOLDS(example("information", "tee.prt table Web").err, "no weld joins a plate Web");
}

TEST_F(Report, ShowsTheSidesOfACompoundWeldAndCountsItsMembers) {
    weld_both_sides();
    // The report is given the compound alone, and its volume must still be the 1250 + 800 of the
    // two members.
    const std::string listed = run("tee.prt", R"(
        var manager = QVOpen.Weld.WeldManager(part), both = manager.CreateCompoundWeldBuilder(null);
        both.GetSide1welds().Add(named("SPW1"));
        both.GetSide2welds().Add(named("SPW2"));
        var report = manager.CreateInformationBuilder();
        report.GetFabricationobjects().Add(both.Commit());
        print(round(report.GetTotalVolume()));
        report.Commit();
        [both, report].forEach(function (b) { b.Destroy(); });)");
    EXPECT_TRUE(listed.starts_with("2050\n")) << listed;
    // The heading for the side is as wide as the other rules: 45 + 8 + 45 characters between the
    // plus signs.
    EXPECT_HOLDS(listed,
                 "\n+" + std::string(45, '-') + " Side 2 " + std::string(45, '-') + "+\n\n" + after(48, "SPW2"));
}

TEST_F(Report, FollowsAShorterWebAndGoesRoundATube) {
    using namespace panels;
    // The floor is the same plate as in the tee and comes first in the list, so the standing body
    // is the second.
    const auto with_floor = [](const TopoDS_Shape& standing) {
        return BV_list{occ_new_body(box(mm(0, 0, 0), mm(150, 80, 10))), occ_new_body(standing)};
    };
    step("short", with_floor(box(mm(45, 36, 10), mm(105, 44, 60))));
    weld_both_sides();
    // The replacement has a web from x = 45 to 105. After the update both fillets are 60 long: 2 x
    // 60 = 120 in length and 60 x 12.5 + 60 x 8 = 1230 in volume.
    run("tee.prt", R"(QVOpen.PlateCollection(part).Replace("short.step"); QVOpen.Update.Run();)");
    EXPECT_EQ(totals("out.prt"), "millimeters 120 1230");

    part("tube", with_floor(disc(mm(75, 40, 10), 25, 50)));
    example("fillet", "tube.prt O2/F.6 O3/F.1 6 -o tube.prt");
    const std::string ring = totals("tube.prt");
    EXPECT_TRUE(ring.starts_with("millimeters 157.08 ")) << ring;
    // The exact volume is the area of the triangle times the path of its centroid: 6 x 6 / 2 = 18
    // at radius 25 + 6 / 3 = 27, so 18 x 2 pi x 27 = 3053.63.
    EXPECT_NEAR(std::stod(ring.substr(ring.rfind(' '))), 3053.63, 0.3); // its cone is a fitted surface
}

TEST_F(Report, GivesAllNumbersInTheUnitsOfTheAssembly) {
    weld_the_tee("--inch", "0.25");
    // 100 mm are 3.93701 inches, and a leg of 0.25 gives 0.25 x 0.25 / 2 x 3.93701 = 0.123031
    // cubic inches.
    EXPECT_EQ(totals("tee.prt"), "inches 3.93701 0.123031");
    EXPECT_EQ(exported("tee.prt", "a.csv", "Segment Length\nFirst Leg\n"),
              "Segment Length,First Leg\n3.9370078740,0.2500000000\n");

    seam("new " + tee + " metric.prt");
    // An inch part is placed in a metric one. The first line printed shows a new builder: a length
    // of 0, as no weld has been chosen, and the defaults of two switches. The second is in
    // millimetres, with the leg 0.25 as 6.35: 6.35 x 6.35 / 2 x 100 = 2016.125.
    EXPECT_EQ(run("metric.prt", R"(
        var c = QVOpen.Assemblies.ComponentAssembly(part)
                    .AddComponent("tee.prt", "inch", {X: 0, Y: 200, Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});
        var b = QVOpen.Weld.WeldManager(part).CreateInformationBuilder();
        print(b.GetTotalLength(), b.GetOutputattributes(), b.GetOutputlengthandvolume());
        b.GetFabricationobjects().Set(c.GetBodies());
        print(round(b.GetTotalLength()), round(b.GetTotalVolume()));
        b.Destroy();)"),
              "0 true false\n100 2016.125\n");
    EXPECT_HOLDS(totals("out.prt"), "millimeters 100 2016.1");
    const std::string details = example("information", "out.prt").out;
    for (const auto& [title, value] :
         {std::pair{"First Leg", "6.35"}, {"Segment Length", "100"}, {"Weld Volume", "2016."}})
        EXPECT_HOLDS(details, fmt::format("\n {:41}{}", title, value));
}

TEST_F(Report, CountsTheWeldsOfEveryUseOfAPart) {
    weld_the_tee();
    example("surface", "tee.prt O2/F.6 2 10 10,10,10 140,10,10 140,25,10 -o tee.prt");
    write("pair.js", R"(
        var pair = QVOpen.PartCollection.Create("pair.prt", QVOpen.Part.Units.Millimeters);
        [0, 200].forEach(function (y) {
            QVOpen.Assemblies.ComponentAssembly(pair).AddComponent("tee.prt", "tee", {X: 0, Y: y, Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});
        });
        pair.Save();)");
    ASSERT_EQ(seam("run pair.js").status, 0);
    const std::string all = example("information", "pair.prt brief").out;
    // The part holds one fillet and one surface weld and is used twice, so the counts are two of a
    // type and four in all.
    for (const auto& [type, count] : {std::pair{"all objects:", 4}, {"Fillet T-Joint:", 2}, {"Surface:", 2}})
        EXPECT_HOLDS(all, fmt::format("Number of {:30}{}\n", type, count));
}

TEST_F(Report, ATemplateChoosesRenamesAndReachesIntoTheParts) {
    weld_both_sides();
    run("tee.prt",
        R"(named("SPW2").SetUserAttribute("Gas", "Ar, CO2"); part.SetUserAttribute("PART_NUMBER", "4711");)");
    // A template line is a title, or a title and its new name after a semicolon. This one also
    // shows that case, a blank before the semicolon and a carriage return make no difference, and
    // that a value such as Fillet T-Joint can be renamed like a title.
    EXPECT_EQ(exported("out.prt", "a.csv", "id ;No\r\nWeld_Type;Type\nSegment Length\nFillet T-Joint;FT\n"),
              "No,Type,Segment Length\nSPW1,FT,100.0000000000\nSPW2,FT,100.0000000000\n");
    // The file name "-" prints a list instead of a table. A weld that lacks the attribute is still
    // listed, with UNUSED as its value.
    EXPECT_EQ(
        exported("out.prt", "-", "ID\nGas;Shield\n"),
        fmt::format(" {0:40}SPW1\n {1:40}UNUSED\n\n\n{2}\n {0:40}SPW2\n {1:40}Ar, CO2\n\n", "ID", "Shield", rule('-')));
    // PART_NUMBER was set on the part and not on a weld, so it becomes a column for each of four
    // connected parts. Both plates lie in the one part, which gives 4711 twice and two empty
    // cells. A value with a comma is put in quotes.
    EXPECT_HOLDS(exported("out.prt", "a.csv", "Gas\nPART_NUMBER\n"),
                 "Gas,Connected Part 1:PART_NUMBER,Connected Part 2:PART_NUMBER,Connected Part 3:PART_NUMBER,"
                 "Connected Part 4:PART_NUMBER\nUNUSED,4711,4711,,\n\"Ar, CO2\",4711,4711,,\n");
    EXPECT_HOLDS(example("export", "out.prt nowhere/a.csv").err, "3065080");
}

TEST_F(Report, NamesBothPlatesThatLieInOnePart) {
    weld_both_sides();
    // The part is the same for both plates, so its name could not tell them apart; the table gives
    // the plates O2 and O3.
    EXPECT_EQ(exported("tee.prt", "a.csv", "ID\nConnected Part 1\nConnected Part 2\n"),
              "ID,Connected Part 1,Connected Part 2\nSPW1,O2,O3\nSPW2,O2,O3\n");
}

TEST_F(Report, BeginsWithTheTemplateOfTheSite) {
    weld_both_sides();
    std::filesystem::create_directory(dir / "templates");
    write("site.txt", "PMAN_Joinara_Creation_Export_CSV = templates\n");
    // The folder is named in the defaults but is still empty, so the export has to succeed with
    // its own columns. The same command then finds weld_csv_template there and follows it.
    EXPECT_EQ(example("export", "tee.prt a.csv --defaults site.txt").status, 0);
    EXPECT_HOLDS(read("a.csv"), "Weld_Type"); // no template yet
    write("templates/weld_csv_template", "ID;No\nFirst Leg\n");
    EXPECT_EQ(example("export", "tee.prt a.csv --defaults site.txt").status, 0);
    EXPECT_EQ(read("a.csv"), "No,First Leg\nSPW1,5.0000000000\nSPW2,4.0000000000\n");
}

TEST_F(Report, ReadsDesignFeaturesInAWorkset) {
    seam("new " + tee + " tee.prt");
    example("workset", "hull tee");
    ASSERT_EQ(example("fillet", "hull.prt C2/C2/O2/F.6 C2/C2/O3/F.4 5 -o hull.prt").status, 0);
    EXPECT_EQ(exported("hull.prt", "welds.csv", "Segment Length\n"), "Segment Length\n100.0000000000\n");
    // The bodies are gathered through all levels below the first component, and those with an ID
    // are the welds. Report and table get the same welds and the same origin of attributes; the
    // table's result is read from hull.csv.
    write("df.js", R"(
        var part = QVOpen.find(""), W = QVOpen.Weld;
        function bodies(c) { return c.GetChildren().reduce(function (all, d) { return all.concat(bodies(d)); }, c.GetBodies()); }
        var weld = bodies(part.GetComponents()[0]).filter(function (b) { return b.HasUserAttribute("ID"); });
        var report = W.WeldManager(part).CreateInformationBuilder(), table = W.WeldManager(part).CreateExportWeldBuilder();
        report.GetFabricationobjects().Set(weld);
        report.SetAttributeorigin(W.InformationBuilder.AttributeOriginType.Df);
        report.Commit();
        table.GetWeldPoints().Set(weld);
        table.SetAttributeorigin(W.ExportWeldBuilder.AttributeOriginType.Df);
        table.ReadAttributesFromWelds();
        table.Commit();)");
    const Outcome o = seam("run df.js hull.prt");
    // Both outputs must name the attributes of the design feature and leave out Weld Standard,
    // which belongs to the usual set.
    for (const std::string& text : {o.out + o.err, read("hull.csv")}) {
        EXPECT_HOLDS(text, "Zrk0DesignFeature:object_name");
        EXPECT_EQ(text.find("Weld Standard"), text.npos);
    }
    EXPECT_HOLDS(o.out, "Connected Part 2");
}

TEST_F(Report, ASurfaceWeldIsOneRowWhateverItsCurves) {
    seam("new " + tee + " tee.prt");
    example("surface", "tee.prt O2/F.6 2 10 10,10,10 140,10,10 140,25,10 -o tee.prt");
    // The weld is drawn through three points, yet the table has a single row for it under the
    // heading.
    EXPECT_EQ(exported("tee.prt", "a.csv", "Weld_Type\n"), "Weld_Type\nSurface\n");
    // A template in which no title is known must make the export fail.
    write("nothing", "No such title\n");
    EXPECT_NE(example("export", "tee.prt a.csv nothing").status, 0);
}
