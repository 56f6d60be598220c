// Scripts name components and get their flanges spot-welded; their journals do the same.
#include "tests/jobs/point/sheets.h"
#include "tests/shapes.h"
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <fmt/format.h>
#include <regex>

namespace {
const std::string automatic = R"(
    function auto(settle, these) {
        var b = manager.CreateAutoPointBuilder(null);
        b.GetComponentsToJoin().Set(these || components);
        if (settle) settle(b);
        b.Commit();
        var made = b.GetCommittedObjects();
        b.Destroy();
        return made;
    }
    function distinct(list) { return list.filter(function (v, i) { return list.indexOf(v) == i; }).join(" "); }
    function all(value) { return distinct(welds().map(value).sort(function (a, b) { return a - b; })); }
    function spread(name) { return all(function (f) { return round(place(f)[name]); }); }
    function summary() { print(welds().length + ": x " + spread("X") + ", y " + spread("Y")); }
    function sheets(f) { return f.GetUserAttribute("Number of sheets welded"); }
)";
const std::string ten = "x 15 65 115 165 215 265 315 365 415 465";

class Flanges : public Sheets {
  protected:
    std::string spots(const std::string& script, const std::string& part = "lap.prt") const {
        return weld(automatic + script, part);
    }
    void import_spots(const std::vector<Point3>& places) const { // of the parts S1 and S2
        std::string plan = "ID,Weld_Type,X_Pos,Y_Pos,Z_Pos,Connected Part 1,Connected Part 2\n";
        for (const Point3& p : places)
            plan += fmt::format("P{},Resistance Spot,{},{},{},S1,S2\n", &p - places.data(), p.x, p.y, p.z);
        write("plan.csv", plan);
        seam("run " + in_tree("app/scripts/import.js") + " lap.prt plan.csv --yes -o lap.prt");
    }
    std::string row_on(const BV_list& sheets, const std::string& settings = "") const {
        assemble(sheets);
        return spots("auto(function (b) {" + settings + "}); summary();");
    }
};
BV_ENTITY_t rolled_strip(double radius) { // 2 thick and 20 wide
    const gp_Ax2 axis = gp::XOY();
    return without(occ_new_body(BRepPrimAPI_MakeCylinder(axis, (radius + 2) * 1e-3, 0.02, 2.4).Shape()),
                   rod({0, 0, -1}, radius, 22));
}
} // namespace

TEST_F(Flanges, ALapGetsOneRowOnAnOuterFaceAndNoSecondOne) {
    assemble({upper(), lower()});
    EXPECT_EQ(spots(R"(
        function search(b) { print(b.FindNumberOfInterferenceRegions(), b.GetInterferenceDetails(0)); }
        auto(search);
        summary();
        print(all(function (f) { return round((place(f).Z - 2) * axis(f).Z); }), all(sheets), all(notes) + "|" +
              values(welds()[9], ["ID", "Weld_Type"]), values(welds()[0], ["Connected Part 1", "Connected Part 2"]).split("|").sort());
        print(auto(search).length, features().GetContents().length);)"),
              "1 0\n10: " + ten + ", y 10\n2 2 |SPW10|Resistance Spot S1,S2\n1 1\n0 10\n");
}

TEST_F(Flanges, AStandardPartGetsNone) { // such as a washer, or a wooden top
    assemble({upper(), lower(), box({0, 0, 4}, {480, 80, 6})});
    seam("run " + in_tree("app/scripts/attribute.js") + " S3.prt part SAW_TYPE_ALIAS StandardPart -o S3.prt");
    EXPECT_EQ(spots("auto(); summary(); print(all(sheets));"), "10: " + ten + ", y 10\n2\n");
}

TEST_F(Flanges, TouchWhenNoGapIsAllowedButForRounding) {
    EXPECT_EQ(row_on({box({0, 0, 2 + 1e-9}, {480, 80, 4}), lower()}, R"(
        b.SetFaceGapDistance(-1);
        print(code(function () { b.Commit(); }));
        b.SetFaceGapDistance(0);)"),
              "670156\n10: " + ten + ", y 10\n");
}

TEST_F(Flanges, TheRowSuitsTheFlange) {
    const auto lap = [](double length, double width) {
        return BV_list{box({0, 0, 2}, {length, width + 30, 4}), box({0, -30, 0}, {length, width, 2})};
    };
    EXPECT_EQ(row_on({without(upper(), rod({240, 10, 0}, 4, 10)), lower()}),
              "10: x 15 66.5 118 169.5 221 259 310.5 362 413.5 465, y 10\n");
    EXPECT_EQ(row_on(lap(480, 20), "b.SetFaceGapDistance(9);"), "10: " + ten + ", y 10\n"); // more than both sheets
    EXPECT_EQ(row_on(lap(480, 14)), "10: " + ten + ", y 7\n");
    // Nearer to an edge than 0.425 of the narrowest flange there are none, so that the row begins there.
    EXPECT_EQ(row_on(lap(455.1, 20), "b.SetDistanceFromEnds(0.4);").substr(0, 9), "10: x 2.5");
    EXPECT_EQ(row_on(lap(480, 120)), "20: " + ten + ", y 6.25 113.75\n");
    EXPECT_EQ(row_on(lap(80, 20)), "3: x 15 40 65, y 10\n");
    EXPECT_EQ(row_on(lap(100.7, 20), "b.SetMinimumSpacingBetweenPoints(36);"), "2: x 15 85.7, y 10\n"); // not twice 36
    // The site wants 25. A row may be up to 4 wider than asked for, and has 5 gaps of 28 between its usual ends.
    EXPECT_EQ(row_on(lap(170, 20), "b.SetMinimumSpacingBetweenPoints(-1); b.SetMaximumSpacingBetweenPoints(23);"),
              "6: x 17.5 44.5 71.5 98.5 125.5 152.5, y 10\n");
    EXPECT_EQ(row_on(lap(60.8, 20), "b.SetMinimumSpacingBetweenPoints(0);"), "3: x 15 30.4 45.8, y 10\n");
    EXPECT_EQ(row_on(lap(30, 20)), "1: x 15, y 10\n");
    EXPECT_EQ(row_on(lap(480, 5)), "0: x , y \n");
    EXPECT_EQ(row_on(lap(1880, 120), "b.SetMaximumSpacingBetweenPoints(925);"), "6: x 15 940 1865, y 6.25 113.75\n");
}

TEST_F(Flanges, ALongFlangeIsWeldedToItsEnd) {
    assemble({upper(), lower()});
    EXPECT_EQ(spots(R"(
        auto(function (b) { b.SetMaximumSpacingBetweenPoints(3); });
        var x = spread("X").split(" ");
        print(x.length, x[0], x[150]);)"),
              "151 15 465\n");
}

TEST_F(Flanges, InchesHaveMeasuresOfTheirOwn) {
    assemble({box({0, 0, 2}, {19.2 * 25.4, 80, 4}), box({0, -60, 0}, {19.2 * 25.4, 0.8 * 25.4, 2})}, "--inch");
    EXPECT_EQ(spots("auto(); summary();"),
              "10: x 0.5 2.5222 4.5444 6.5667 8.5889 10.6111 12.6333 14.6556 16.6778 18.7, y 0.4\n");
}

TEST_F(Flanges, OneWeldGoesThroughTheWholeStack) {
    assemble({upper(), lower(), box({0, 0, -2}, {480, 80, 0}), box({0, -60, -4}, {480, 20, -2})});
    EXPECT_EQ(spots(R"(
        session.SetUndoMark(true, "three");
        auto(null, components.slice(0, 3));
        summary();
        print(all(sheets), all(function (f) { return round((place(f).Z - 1) * axis(f).Z); }));
        var b = manager.CreateAutoPointBuilder(null), details = [];
        b.GetComponentsToJoin().Set(components);
        for (var n = b.FindNumberOfInterferenceRegions(), i = 0; i < n; i++) details.push(b.GetInterferenceDetails(i));
        print(details.indexOf(W.AutoPointBuilder.InterferenceDetails.Added) >= 0);
        b.Destroy();
        session.UndoToMark("three");
        auto();
        summary();
        print(all(sheets));)"),
              "10: " + ten + ", y 10\n3 3\ntrue\n10: " + ten + ", y 10\n4\n");
}

TEST_F(Flanges, InAStackEachSheetMayLieAGapFromTheNext) {
    for (const int count : {3, 4})
        for (const double gap : {0.55, 1.47}) { // of the 1.5 that are allowed
            BV_list sheets;
            for (int i = 0; i < count; ++i) { // alternately to either side of the lap
                const double z = i * (1.9 + gap);
                sheets.push_back(i % 2 ? box({0, -60, z}, {480, 20, z + 1.9}) : box({0, 0, z}, {480, 80, z + 1.9}));
            }
            assemble(sheets);
            EXPECT_EQ(spots("auto(); summary(); print(all(sheets));"), fmt::format("10: {}, y 10\n{}\n", ten, count))
                << gap;
        }
}

TEST_F(Flanges, OfAHigherStackEachWeldJoinsFour) {
    for (const double count : {5., 7., 8., 11.}) {
        BV_list sheets;
        for (double z = 0; z < count; ++z) // alternately to either side of the lap
            sheets.push_back(std::fmod(z, 2) ? box({0, -60, z}, {480, 20, z + 1}) : box({0, 0, z}, {480, 80, z + 1}));
        EXPECT_EQ(row_on(sheets, "b.SetFaceGapDistance(0.5);"), "10: " + ten + ", y 10\n") << count << " sheets";
    }
}

// By the limits of the site, too; and the rows through the first four, through the next and so on take turns, so that
// each sheet is joined to those that it lies on.
TEST_F(Flanges, OfAHigherStackNoSheetStaysLoose) {
    for (const int count : {5, 7}) {
        BV_list sheets;
        for (int i = 0; i < count; ++i)
            sheets.push_back(box({0, i ? 0. : -40, 1.31 * i}, {287.3, i + 1 < count ? 23.7 : 70, 1.31 * (i + 1)}));
        assemble(sheets);
        EXPECT_EQ(spots(R"(
            auto(function (b) { b.SetMinimumSpacingBetweenPoints(-1); });
            var joined = {};
            welds().forEach(function (f) {
                var parts = [1, 2, 3, 4].map(function (i) { return +f.GetUserAttribute("Connected Part " + i).slice(1); });
                var way = parts[1] - parts[0];
                parts.slice(1).forEach(function (part, i) {
                    if (part - parts[i] !== way || Math.abs(way) !== 1) print("not as they lie: " + parts);
                    joined[Math.min(part, parts[i])] = true;
                });
            });
            print(Object.keys(joined).length);)"),
                  std::to_string(count - 1) + '\n');
    }
}

TEST_F(Flanges, SheetsAboveTheLargestThicknessAreNamed) {
    assemble({box({0, 0, 4}, {480, 80, 8}), box({0, -60, 0}, {480, 20, 4})});
    const std::string example = "run " + in_tree("app/scripts/spots.js") + " lap.prt ";
    const Outcome usual = seam(example + "-o out.prt");
    EXPECT_HOLDS(usual.err, "Thicker than MaximumSingleThickness: S1, S2.");
    EXPECT_HOLDS(usual.out, "no new welds");
    EXPECT_HOLDS(seam(example + "50 4 -o out.prt").out, ", 10: SPW1-SPW10\n");
    assemble({without(box({0, 0, 0}, {83.7, 411.3, 31}), box({1.5, -1, 1.5}, {82.2, 412, 32})),
              box({1.5, 3, 1.5}, {82.2, 403, 3.9})}); // its edges touch the walls of the channel
    EXPECT_HOLDS(seam(example).err, "Thicker than MaximumSingleThickness: S2.");
}

TEST_F(Flanges, AStudDoesNotMakeItsSheetThick) { // as a second body of the same part
    const BV_list sheet_with_stud{upper(), rod({240, 50, 4}, 5, 23)};
    BV_model model{{{"lap", {}, {}}, {"S1", sheet_with_stud, {}}, {"S2", {lower()}, {}}}, {0}, 0.001};
    model.products[0].components = {{1, {}, {}}, {2, {}, {}}};
    BV_STEP_write(dir / "lap.step", model);
    seam("new lap.step lap.prt");
    const Outcome o = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt -o out.prt");
    EXPECT_HOLDS(o.out, "S1 + S2, 10: ");
    EXPECT_EQ(o.err.find("Thicker"), std::string::npos) << o.err;
}

TEST_F(Flanges, NoSpotJoinsAStudOrANutToItsSheet) { // the nut is for M4
    assemble({upper(), lower(), rod({240, 50, 4}, 3, 11.7), box({97, 43, 4}, {106, 52, 7.5})});
    EXPECT_EQ(seam("run " + in_tree("app/scripts/spots.js") + " lap.prt -o out.prt").out, "S1 + S2, 10: SPW1-SPW10\n");
}

// Without them the fourth spot would stand at 165, in the hole of the nut or beside the stud. Spots keep 6 from both.
TEST_F(Flanges, ARowGoesRoundTheStudsAndNutsOnIt) {
    const auto nut = [](double half, double hole) {
        return without(box({165 - half, 10 - half, 4}, {165 + half, 10 + half, 4 + 1.6 * half}),
                       rod({165, 10, 3}, hole, 20));
    };
    for (const auto& [fastener, from, to] : {std::tuple{nut(6.6, 3.4), 158.4, 171.6},
                                             {nut(9.3, 6.9), 155.7, 174.3},
                                             {rod({159.6, 10, 4}, 3, 11.7), 156.6, 162.6}}) {
        assemble({upper(), lower(), fastener});
        EXPECT_EQ(seam("run " + in_tree("app/scripts/spots.js") + " lap.prt -o lap.prt").out,
                  "S1 + S2, 10: SPW1-SPW10\n");
        EXPECT_EQ(spots(fmt::format(R"(
            var x = welds().map(function (f) {{ return place(f).X; }}).sort(function (a, b) {{ return a - b; }});
            print(x.filter(function (x) {{ return x > {} - 6 && x < {} + 6; }}).length,
                  x.filter(function (x, i, all) {{ return i && x - all[i - 1] > 54; }}).length);)",
                                    from, to)),
                  "0 0\n");
    }
}

// Of ten welds the fourth to the seventh are deleted, and the lap becomes longer: 83.7 from its last weld to the new
// end of the row, in two steps of 41.85.
// The next row, 37.5 aside, does not hold what a deleted spot leaves bare.
TEST_F(Flanges, AGapIsFilledWhateverLiesInTheNextRow) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    assemble(
        {box({0, 0, 0}, {340, 190, 1.5}), box({20, 165, 1.5}, {365, 280, 3}), box({120, 165, 3}, {330, 240, 4.5})});
    seam(scripts + "spots.js lap.prt 55 -o lap.prt");
    std::string inside = spots("print(welds().filter(function (f) { return place(f).Y > 200; }).sort(function (a, b) {"
                               " return place(a).X - place(b).X; })[2].GetName());");
    inside.pop_back();
    seam(scripts + "delete.js lap.prt " + inside + " -o lap.prt");
    EXPECT_HOLDS(seam(scripts + "spots.js lap.prt 55 fill").out, "S2 + S3, 1: SPW");
}

TEST_F(Flanges, BothRowsOfAWideLapKeepTheirDistanceRoundItsCorner) {
    const auto sheet = [](double low) {
        return without(box({0, 0, low}, {481, 463, low + 1.5}), box({181, 181, -1}, {482, 464, 9}));
    };
    assemble({sheet(0), sheet(1.5)});
    const Outcome o = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt 50");
    EXPECT_HOLDS(o.out, "S1 + S2, 3");
    EXPECT_EQ(o.out.find("refuses"), std::string::npos) << o.out;
}

TEST_F(Flanges, SurfacesInOnePlaceAreWeldedAsThoseWithAGap) {
    for (const double gap : {0., 0.02})
        EXPECT_EQ(row_on({shapes::folded_sheet({{0, 0, 0}, {0, 0.08, 0}}, {0.48, 0, 0}),
                          shapes::folded_sheet({{0, -0.06, gap / 1e3}, {0, 0.02, gap / 1e3}}, {0.48, 0, 0})}),
                  "10: " + ten + ", y 10\n")
            << gap;
}

TEST_F(Flanges, ASubAssemblyIsWeldedByItsOwnComponentsWhileAnotherOneShowsIt) {
    assemble({upper(), lower()});
    seam("run " + in_tree("app/scripts/assemble.js") + " outer lap");
    EXPECT_EQ(run("outer.prt", R"(
        var inner = QVOpen.PartCollection.Open("lap.prt");
        QVOpen.PartCollection.SetWork(inner);
        var b = QVOpen.Weld.WeldManager(inner).CreateAutoPointBuilder(null);
        b.GetComponentsToJoin().Set(inner.GetComponents());
        b.Commit();
        print(b.GetCommittedObjects().length);
        b.Destroy();)"),
              "10\n");
}

TEST_F(Flanges, SpotsBesideAdhesiveStandFartherOffTheEdgesOrTheirFlangeIsNamed) { // 8 instead of 6
    for (const double width : {14.3, 17.1}) {
        assemble({box({0, 0, 0}, {300, width, 1.5}), box({0, 0, 1.5}, {300, width, 3})});
        const std::string scripts = "run " + in_tree("app/scripts/");
        const std::string picks = weld(R"(
            function id(o) { return "'" + o.GetJournalidentifier() + "' "; }
            var up = top(0), down = components[1].GetBodies()[0].GetFaces().filter(function (f) { return Math.abs(f.GetCentroid().Z - 1.5) < 1e-6; })[0];
            print(id(up) + id(down) + id(best(up.GetEdges(), function (e) { return e.GetLength(); })));)");
        const Outcome bead = seam(scripts + "bead.js lap.prt " + picks.substr(0, picks.size() - 1) + " 3 -o lap.prt");
        ASSERT_EQ(bead.err, "");
        const Outcome o = seam(scripts + "spots.js lap.prt 50");
        const std::string told = o.out + o.err;
        EXPECT_HOLDS(told, width < 16 ? "and spots need 16 mm" : "S1 + S2, 6: ");
        EXPECT_EQ(told.find("refuses"), std::string::npos) << told;
    }
}

TEST_F(Flanges, RowsThatLackWeldsAreNamedAndFilled) {
    const std::string scripts = "run " + in_tree("app/scripts/"), again = scripts + "spots.js lap.prt";
    assemble({upper(), lower()});
    seam(again + " -o lap.prt");
    EXPECT_HOLDS(seam(again + " fill").out, "no new welds");
    const BV_ENTITY_t longer[] = {box({0, 0, 2}, {563.7, 80, 4}), box({0, -60, 0}, {563.7, 20, 2})};
    for (const int i : {0, 1}) {
        step("longer", {longer[i]});
        const Outcome o = seam(scripts + "replace.js lap.prt " + (i ? "C3" : "C2") + " longer.step -o lap.prt");
        ASSERT_EQ(o.status, 0) << o.err;
        EXPECT_HOLDS(o.out, "spots.js with a spacing of 50 mm says where there is room for more\n");
    }
    seam(scripts + "delete.js lap.prt SPW4-SPW7 -o lap.prt");
    const std::string room = seam(again + " -o lap.prt").out;
    EXPECT_HOLDS(room, " has spots, and room for 6 more, at 165 10 ");
    EXPECT_HOLDS(room, "spots.js lap.prt fill -o lap.prt\n");
    EXPECT_HOLDS(seam(again + " fill -o lap.prt").out, ", 6: SPW");
    EXPECT_EQ(spots("summary();"), "12: " + ten + " 506.85 548.7, y 10\n");
}

// The row has 5 spots on a lap of 203.7, and 9 on one of 411.3.
TEST_F(Flanges, AJournalWeldsALongerLapToItsEnd) {
    const auto lap = [&](double length) {
        assemble({box({0, 0, 1.2}, {length, 60, 2.4}), box({0, -40, 0}, {length, 20, 1.2})});
    };
    const std::string again = "run " + in_tree("app/scripts/spots.js") + " lap.prt 50";
    lap(203.7);
    EXPECT_HOLDS(seam(again + " --journal spots.js").out, ", 5: SPW1-SPW5");
    lap(411.3);
    EXPECT_EQ(seam("run spots.js lap.prt -o lap.prt").status, 0);
    EXPECT_EQ(spots("print(welds().length);"), "9\n");
    EXPECT_HOLDS(seam(again).out, "no new welds");
}

// The third sheet begins at x = 60, between the planner's spots. The stud joins no sheets.
TEST_F(Flanges, SheetsThatHaveComeToOldSpotsAreNamed) {
    assemble(
        {box({0, 0, 0}, {203.7, 60, 1.2}), box({0, -40, 1.2}, {203.7, 20, 2.4}), box({60, -30, -1}, {203.7, 20, 0})});
    import_spots({{15, 10, 2.4}, {72.3, 10, 2.4}, {131, 10, 2.4}});
    write("stud.csv", "ID,Weld_Type,X_Pos,Y_Pos,Z_Pos,Connected Part 1\nP3,Weld Stud,170.3,3.1,2.4,S2\n");
    seam("run " + in_tree("app/scripts/import.js") + " lap.prt stud.csv --yes -o lap.prt");
    seam("run " + in_tree("app/scripts/reconnect.js") + " lap.prt -o lap.prt");
    const std::string told = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt -o lap.prt").err;
    EXPECT_HOLDS(told, "S3 lies at P1 P2, too, ");
    EXPECT_EQ(told.find("P3"), told.npos) << told;
}

// By 1.4, of which the site allows 0.5.
TEST_F(Flanges, SpotsWhoseNewSheetLiesFartherAwayAreNamedForTakingAway) {
    assemble({box({0, 0, 1.2}, {203.7, 60, 2.4}), box({0, -40, 0}, {203.7, 20, 1.2})});
    const std::string scripts = "run " + in_tree("app/scripts/");
    EXPECT_HOLDS(seam(scripts + "spots.js lap.prt 50 -o lap.prt").out, ", 5: SPW1-SPW5");
    step("low", {box({0, -40, -1.4}, {203.7, 20, -0.2})});
    seam(scripts + "replace.js lap.prt C3 low.step -o lap.prt");
    EXPECT_HOLDS(seam(scripts + "reconnect.js lap.prt all -o lap.prt").out, "delete.js lap.prt SPW1-SPW5 ");
}

// The third sheet lies below the first half of the flange, which goes up by 11.
TEST_F(Flanges, SpotsThroughThreeSheetsComeBackWhereTheirFlangeHasGone) {
    const auto sheets = [](double up) {
        return std::array{box({0, 0, up}, {583, 22, 1.1 + up}), box({0, 0, up - 1.1}, {583, 22, up}),
                          box({0, 0, up - 2.2}, {297, 22, up - 1.1})};
    };
    const auto flat = sheets(0), raised = sheets(11);
    assemble({flat[0], flat[1], flat[2]});
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " lap.prt -o lap.prt";
    const std::string rows = seam(scripts + "spots.js lap.prt 45 -o lap.prt").out;
    EXPECT_HOLDS(rows, "S1 + S2 + S3, 7: SPW");

    std::filesystem::rename(dir / "S3.prt", dir / "other.prt");
    const std::string without_file = seam(scripts + "reconnect.js lap.prt").out;
    EXPECT_HOLDS(without_file, "the file of a plate cannot be loaded: put it back first");
    EXPECT_EQ(without_file.find("  " + in_build("seam")), std::string::npos) << without_file;
    std::filesystem::rename(dir / "other.prt", dir / "S3.prt");

    for (int i = 0; i < 3; ++i) {
        step("raised", {raised[i]});
        seam(scripts + "replace.js lap.prt C" + std::to_string(i + 2) + " raised.step -o lap.prt");
    }
    std::istringstream told(seam(scripts + "reconnect.js" + out).out);
    std::string said;
    for (std::string line; std::getline(told, line);)
        if (line.starts_with("  " + in_build("seam"))) said = seam(line.substr(3 + in_build("seam").size())).out;
    EXPECT_EQ(std::regex_replace(said, std::regex(" SPW.*"), ""), std::regex_replace(rows, std::regex(" SPW.*"), ""));
}

static BV_ENTITY_t panel_without_corner(double from, double along, double up) { // 0.8 thick, below z = 0
    const double end = from + along;
    std::vector<Point3> outline{{0, 0, 0}, {from, 0, 0}, {end, up, 0}, {end, 229, 0}, {0, 229, 0}};
    for (Point3& p : outline) p = p * 1e-3;
    return shapes::prism(outline, {0, 0, -0.0008});
}
// The strip is 256.3 long, but for what the panel lacks of its corner.
TEST_F(Flanges, ACornerThatIsCutOffNeitherTakesNorDoublesSpots) {
    for (const auto& [along, up] : {std::pair{31.7, 44.4}, {60., 20.}, {10., 10.}, {5., 40.}}) {
        assemble({panel_without_corner(274, along, up), box({27.9, 1.5, 0}, {284.2, 26.4, 1})});
        const Outcome o = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt 45");
        EXPECT_EQ(o.out, "S1 + S2, 6: SPW1-SPW6\n") << o.err << along;
    }
}

// The wall of the angle stands over the end of the flange, where the panel lacks a corner.
TEST_F(Flanges, UnderAWallTheSheetsLieInTheSameOrder) {
    const BV_ENTITY_t angle = box({22.3, 4.6, 0}, {356.2, 30.6, 1});
    BV_BODY_boolean_2(angle, box({22.3, 29.6, 0}, {356.2, 30.6, 62}), {.function = BV_unite});
    assemble({panel_without_corner(336.4, 52.6, 63.1), angle, box({30, -24.5, -2}, {368.8, 32.9, -0.8})});
    EXPECT_EQ(seam("run " + in_tree("app/scripts/spots.js") + " lap.prt 80").out, "S1 + S2 + S3, 5: SPW1-SPW5\n");
}

// The wall leaves 1.2 less of the upper side, on which the gun stands.
TEST_F(Flanges, BesideASharpFoldTheNarrowerSideOfTheSheetCounts) {
    for (const double width : {14.1, 13.}) {
        const BV_ENTITY_t angle = box({0, 0, 0}, {220, width, 1.2});
        BV_BODY_boolean_2(angle, box({0, width - 1.2, 0}, {220, width, 60}), {.function = BV_unite});
        assemble({box({-20, -40, -1.2}, {250, 90, 0}), angle});
        const std::string told = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt 50 -o lap.prt").err;
        EXPECT_EQ(spots("print(spread('Y'));"), width > 14 ? "6.9\n" : "\n");
        if (width < 14) { EXPECT_HOLDS(told, "it is 11.8 mm wide between two edges, and spots need 12 mm"); }
    }
}

// A patch of 80 has 50 between the ends of its row: just twice the least distance of the site.
TEST_F(Flanges, SpotsAsNearAsTheSiteAllowsFitWhereverTheirSheetsLie) {
    for (const double x : {0., 47.3, 110.}) {
        assemble({box({-50, 0, -1.2}, {400, 100, 0}), box({x, 30, 0}, {x + 80, 60, 1})});
        EXPECT_HOLDS(seam("run " + in_tree("app/scripts/spots.js") + " lap.prt 60").out, ", 3: SPW1-SPW3") << x;
    }
}

// A rail crosses the lap, whose row has a spot through all three sheets there, 170.5 from its beginning. Of the others
// two or three have stayed. What lies between them is divided evenly, with gaps of up to 54.
TEST_F(Flanges, ARowUnderARailIsFilledEvenlyBetweenTheSpotsThatStay) {
    const struct {
        std::vector<double> old;
        const char* row;
    } rows[] = {{{15, 465}, "15 66.8 118.7 170.5 219.6 268.7 317.8 366.8 415.9 465\n"},
                {{15, 300, 465}, "15 66.8 118.7 170.5 213.7 256.8 300 341.3 382.5 423.8 465\n"}};
    for (const auto& [old, row] : rows) {
        assemble({box({0, 0, 0}, {480, 200, 1}), box({0, 80, -1}, {480, 100, 0}), box({160, 0, 1}, {181, 200, 2})});
        std::vector<Point3> places;
        for (const double x : old) places.push_back({x, 90, 0});
        import_spots(places);
        const Outcome o = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt 50 fill -o lap.prt");
        EXPECT_EQ(o.err.find("leave no room for more"), o.err.npos) << o.err;
        EXPECT_EQ(spots(R"(
            print(welds().map(place).filter(function (p) { return Math.abs(p.Y - 90) < 1; })
                .map(function (p) { return Math.round(p.X * 10) / 10; })
                .sort(function (a, b) { return a - b; }).join(" "));)"),
                  row);
    }
}

// The end of a new row keeps off the old spots of the sheet above it, and may find room farther on.
TEST_F(Flanges, OneRunFillsAllRows) {
    const std::string again = "run " + in_tree("app/scripts/spots.js") + " lap.prt 55 fill -o lap.prt";
    std::vector<Point3> old;
    for (int i = 0; i < 7; ++i) old.push_back({15 + 51.2 * i, 15, 1});
    assemble({box({0, 0, 0}, {337.2, 257.3, 1}), box({0, -9, 1}, {337.2, 30, 2}), box({125, 20, -1}, {143, 257.3, 0})});
    import_spots(old);
    EXPECT_HOLDS(seam(again).out, ": SPW");
    EXPECT_HOLDS(seam(again).out, "no new welds");
}

// Whoever reads "seam show" takes the names of its components. Without points all flanges between them are meant.
TEST_F(Flanges, OnlyTheFlangesBetweenNamedComponentsAreFilled) {
    const std::string spots = "run " + in_tree("app/scripts/spots.js") + " lap.prt 55 fill ";
    assemble({box({0, 0, 0}, {313.4, 91, 1}), box({0, -30, 1}, {313.4, 17, 2}), box({0, 73, 1}, {313.4, 120, 2})});
    const std::string laid = seam(spots + "C2+C4 -o lap.prt").out;
    EXPECT_HOLDS(laid, "S1 + S3, 6: SPW1-SPW6\n");
    EXPECT_EQ(laid.find("S2"), laid.npos) << laid;
    EXPECT_HOLDS(seam(spots + "10,10,1 20,10,1").err, "with sheets and points perhaps");
}

// The third has three welds, 79.45 apart. Those of a plan stand 31 to either side of the middle.
TEST_F(Flanges, AFullRowLacksNoWelds) {
    const std::string again = "run " + in_tree("app/scripts/spots.js") + " lap.prt 80";
    for (const double length : {30., 61.3, 188.9}) {
        assemble({box({0, 0, 2}, {length, 50, 4}), box({0, -30, 0}, {length, 20, 2})});
        seam(again + " -o lap.prt");
        EXPECT_HOLDS(seam(again).out, "no new welds") << length;
    }
    assemble({box({0, 0, 2}, {480, 90, 4}), box({0, -30, 0}, {480, 90, 2})});
    std::vector<Point3> plan;
    for (int i = 0; i < 7; ++i) plan.push_back({20 + 73.3 * i, i % 2 ? 14. : 76., 4});
    import_spots(plan);
    EXPECT_HOLDS(seam(again).out, "no new welds");
}

// The lap goes on for 23.2 at both ends of the flange for which these were laid: 15 from its ends is too near them.
TEST_F(Flanges, ARowIsFilledNoCloserThanTheLeastSpacing) {
    assemble({box({0, 0, 2}, {367.8, 50, 4}), box({0, -30, 0}, {367.8, 20, 2})});
    std::vector<Point3> old;
    for (int i = 0; i < 8; ++i) old.push_back({38.2 + 41.6286 * i, 10, 4});
    import_spots(old);
    const Outcome o = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt 41.5 fill -o lap.prt");
    EXPECT_HOLDS(o.out, ", 2: SPW");
    EXPECT_EQ(o.out.find("less than"), o.out.npos) << o.out;
}

// Spots end 15 from the ends. Of thin sheets the 67 between them hold one more with 33.5 to either side, and the 120
// two with 40. Thick ones have no room for these, and get theirs 50 apart. The old ones on the first lap stand 57
// apart.
TEST_F(Flanges, SpotsStandAsFarApartAsTheSiteWantsForTheirSheets) {
    write("spacings.csv", "From,To,Spacing\n0.5,1.3,27\n1.31,3,42\n");
    write("site.txt", "Weld_Advisor_ResSpotTblSpacingPerPanelCombination = spacings.csv\n");
    BV_list sheets;
    for (const double length : {87., 97., 97., 150., 150.}) {
        const double y = 50. * sheets.size();
        sheets.push_back(box({0, y, 1.4}, {length, y + 80, 2.8}));
        sheets.push_back(box({0, y - 5, 0}, {length, y + 20, 1.4}));
    }
    assemble(sheets);
    import_spots({{15, 10, 1.4}, {72, 10, 1.4}});
    write("steps.js", basics() + read(in_tree("tests/jobs/point/steps.js")) + automatic);
    write("gauges.js", R"(QVOpen.include("steps.js");
        components.forEach(function (c, i) {
            c.GetPrototype().SetUserAttribute("THICKNESS", i % 8 < 4 ? "1.4" : "1.2");
            c.GetPrototype().Save();
        });)");
    write("rows.js", R"(QVOpen.include("steps.js");
        var rows = {};
        welds().forEach(function (f) {
            var row = Math.floor(place(f).Y / 100);
            rows[row] = (rows[row] || []).concat(round(place(f).X));
        });
        for (var row in rows) print(rows[row].sort(function (a, b) { return a - b; }).join(" "));)");
    seam("run gauges.js lap.prt");
    const std::string again =
        "run " + in_tree("app/scripts/spots.js") + " lap.prt 50 fill --defaults site.txt -o lap.prt";
    seam(again);
    EXPECT_EQ(seam("run rows.js lap.prt").out, "15 72\n23.5 73.5\n15 48.5 82\n15 55 95 135\n25 75 125\n");
    EXPECT_HOLDS(seam(again).out, "no new welds");
}

// 8 gaps of 40.16 become 7 of 44, the widest for 40, as soon as the tables are known.
TEST_F(Flanges, ARowTooTightForTheTablesIsNamedAndLaidAnewByThem) {
    write("spacings.csv", "From,To,Spacing\n0.5,3,42\n");
    write("site.txt", "Weld_Advisor_ResSpotTblSpacingPerPanelCombination = spacings.csv\n");
    assemble({box({0, 0, 0}, {351.3, 60, 1.4}), box({0, -40, 1.4}, {351.3, 20, 2.8})});
    const std::string scripts = "run " + in_tree("app/scripts/"), save = " --defaults site.txt -o lap.prt";
    for (const std::string sheet : {"S1.prt", "S2.prt"})
        seam(scripts + "attribute.js " + sheet + " part THICKNESS 1.4 -o " + sheet);
    EXPECT_HOLDS(seam(scripts + "spots.js lap.prt 40 -o lap.prt").out, ", 9: SPW1-SPW9\n");
    const std::string check = scripts + "advisor.js lap.prt report.xml --defaults site.txt";
    EXPECT_HOLDS(seam(check).out, "SpacingPerPanelCombination, less than 42 mm: SPW1-SPW9 (40.16)\n");
    EXPECT_EQ(seam(scripts + "delete.js lap.prt SPW1-SPW9" + save).out, "deleted SPW1-SPW9\n");
    EXPECT_HOLDS(seam(scripts + "spots.js lap.prt 40 fill" + save).out, ", 8: SPW10-SPW17\n");
    EXPECT_EQ(seam(check).out.find("less than"), std::string::npos);
}

// The site wants 10 between them, and 25 between spots. These lie 17 from a spot, or more.
TEST_F(Flanges, SpotsKeepNoMoreOffMeasurementPointsThanTheSiteWants) {
    assemble({upper(), lower()});
    const std::string scripts = "run " + in_tree("app/scripts/");
    EXPECT_HOLDS(seam(scripts + "measure.js lap.prt C2/O2/F.6 'C2/O2/E(F.4|F.6)' 50 -o lap.prt").out, "MEA20");
    seam(scripts + "spots.js lap.prt -o lap.prt");
    EXPECT_EQ(spots("print('x ' + distinct(welds().filter(sheets).map(function (f) { return round(place(f).X); })));"),
              ten + "\n");
}

// The bend begins 2.4 from the outside of the wall; the site wants 8 from there, and 6 to the edge.
TEST_F(Flanges, SpotsStandOffABendOrTheFlangeIsNamedWithTheWidthThatItNeeds) {
    const auto angle = [](double width) { // 1.2 thick, and 2.4 round outside
        const BV_ENTITY_t ring = without(rod({2.4, 2.4, 0}, 2.4, 200), rod({2.4, 2.4, -1}, 1.2, 202));
        const BV_ENTITY_t bend =
            without(without(ring, box({2.4, -1, -1}, {9, 9, 201})), box({-1, 2.4, -1}, {9, 9, 201}));
        BV_BODY_boolean_2(bend, {box({2.4, 0, 0}, {width, 1.2, 200}), box({0, 2.4, 0}, {1.2, 30, 200})},
                          {.function = BV_unite});
        return bend;
    };
    const std::string again = "run " + in_tree("app/scripts/spots.js") + " lap.prt -o lap.prt";
    assemble({angle(17.7), box({-20, -1, 0}, {50, 0, 200})});
    EXPECT_EQ(seam(again).out.find("flange of"), std::string::npos);
    EXPECT_EQ(spots("print(spread('X'));"), "10.4\n");
    assemble({angle(15.9), box({-20, -1, 0}, {50, 0, 200})});
    const Outcome o = seam(again);
    EXPECT_HOLDS(o.out, "no new welds");
    EXPECT_HOLDS(o.err, ": it is 13.5 mm wide between a bend and an edge, and spots need 14 mm.\n");
    import_spots({{9.1, 0, 50.3}}); // a planner's
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/advisor.js") + " lap.prt report.xml").out,
                 "on a flange 13.5 mm wide between a bend and an edge, and spots need 14 mm: P0 (");
}

// It lies 4.1 from two edges of a wide lap, and 11.6 from one to the other aslant over their corner.
TEST_F(Flanges, ASpotInACornerLiesOnNoNarrowFlange) {
    assemble({box({0, 0, 0}, {83.7, 61.3, 1.2}), box({0, 0, -1}, {83.7, 61.3, 0})});
    import_spots({{4.1, 4.1, 0}});
    seam("run " + in_tree("app/scripts/reconnect.js") + " lap.prt -o lap.prt");
    const std::string told = seam("run " + in_tree("app/scripts/advisor.js") + " lap.prt report.xml").out;
    EXPECT_HOLDS(told, "less than 6 mm: P0 (4.1)");
    EXPECT_EQ(told.find("on a flange"), told.npos) << told;
}

// The middles of the two laps lie 13 from each other. Where there is room for it, the spots of one stand between those
// of the other, 21.7 further along; a lap of 30 has 17.5 for them, of which the site's 25 need 21.4. There the second
// stands at the end, 8.75 beside the first.
TEST_F(Flanges, SpotsOfTwoLapsStandBetweenEachOtherOrAreNamed) {
    for (const double length : {203.7, 30.}) {
        assemble({box({0, 0, 0}, {length, 50, 1.1}), box({0, 0, 1.1}, {length, 12.2, 2}),
                  box({0, 13, 1.1}, {length, 25.2, 2})});
        const std::string found = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt -o lap.prt").out;
        if (length > 50) {
            EXPECT_HOLDS(found, ", 4: ");
            EXPECT_HOLDS(found, ", 5: ");
            EXPECT_EQ(found.find("less than"), found.npos) << found;
        } else {
            EXPECT_HOLDS(found, "refuses: MinimumPointDistance, less than 25 mm: SPW");
            EXPECT_HOLDS(found, " (15.67)");
        }
    }
}

// A row stands 13 from the middle of a lap, with a spot every 26: the site wants 25 from each. Another lap is 5 wide.
// The wall on the floor touches it with its narrow face, and is no flange.
TEST_F(Flanges, EachFlangeWithoutSpotsIsNamedWithTheReason) {
    assemble({box({0, 0, 0}, {210, 90, 1.1}), box({0, 0, 1.1}, {210, 12.2, 2}), box({0, 13, 1.1}, {210, 25.2, 2}),
              box({0, 85, 1.1}, {210, 120, 2}), box({0, 50, 1.1}, {210, 51.5, 40})});
    std::vector<Point3> old;
    for (int i = 0; i < 8; ++i) old.push_back({14 + 26. * i, 6.1, 1.1});
    import_spots(old);
    const Outcome o = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt fill -o lap.prt");
    EXPECT_HOLDS(o.err, "A flange of S1 + S3 got no spots, at 105 19.1 2: the spots beside it are too near.");
    EXPECT_HOLDS(
        o.err,
        "A flange of S1 + S4 got no spots, at 105 87.5 2: it is 5 mm wide between two edges, and spots need 12 mm.");
    EXPECT_EQ(o.err.find("S5"), o.err.npos) << o.err;
}

// The site wants 6 to either edge. What is left of an arm begins where the row of the flange ends, at y = 20.3.
TEST_F(Flanges, AnArmThatIsTooNarrowForSpotsIsNamed) {
    for (const double width : {5.3, 9.1, 14.3}) {
        for (const double from : {0., 150.}) { // round a corner, and from the middle
            const BV_ENTITY_t branched = box({0, 0, 1.2}, {300.7, 20.3, 2.4});
            BV_BODY_boolean_2(branched, box({from, 20.3, 1.2}, {from + width, 200.3, 2.4}), {.function = BV_unite});
            assemble({box({-10, -10, 0}, {320, 250, 1.2}), branched});
            const std::string told = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt -o lap.prt").err;
            const bool is_named = told.find(fmt::format("it is {} mm wide between two edges", width)) != told.npos ||
                                  told.find("between the end of the flange and SPW") != told.npos;
            EXPECT_EQ(is_named, width < 12) << told;
        }
    }
}

// The third sheet lies on the floor, and steps up onto the last 9 of the second one.
TEST_F(Flanges, ALapOfSheetsThatOnlyAThirdOneHoldsTogetherIsNamed) {
    BV_ENTITY_t step = box({0, 50, 2.1}, {300, 72, 3.1});
    BV_BODY_boolean_2(step, {box({0, 71, 1}, {300, 72, 3.1}), box({0, 71, 1}, {300, 110, 2})}, {.function = BV_unite});
    assemble({box({0, 0, 0}, {300, 120, 1}), box({0, 0, 1}, {300, 59, 2.1}), step});
    const std::string told = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt -o lap.prt").err;
    EXPECT_HOLDS(told, " got no spots, at 150 54.5 ");
    EXPECT_HOLDS(told, ": it is 9 mm wide between two edges, and spots need 12 mm.");
    EXPECT_EQ(told.find("A flange of"), told.rfind("A flange of")) << told;
}

// Beyond the second sheet, which is 33 wide, the first and the third stay 1.73 apart: no weld holds them, and no
// electrode comes between them to weld the upper two alone.
TEST_F(Flanges, NoSpotStandsWhereASheetEndsBetweenThickerGaps) {
    assemble({box({0, 0, 0}, {300, 67, 1}), box({0, 0, 1.23}, {300, 33, 2.73}), box({0, 0, 2.73}, {300, 46, 3.4}),
              box({0, 0, 3.4}, {300, 64, 4.6})});
    EXPECT_EQ(
        spots("auto(function (b) { b.SetMinimumSpacingBetweenPoints(-1); b.SetMaximumSpacingBetweenPoints(38.5); });"
              "print(all(function (f) { return round(place(f).Y); }), all(sheets));"),
        "16.5 4\n");
}

// All four are 10.5 wide. The second and the last lie on each other without the others for 4 at one end only.
TEST_F(Flanges, StacksWithoutSpotsAreNamedAndNotTheirSheetsTwoByTwo) {
    assemble({box({4, 0, 0}, {311, 10.5, 1}), box({0, 0, 1}, {353, 10.5, 2}), box({67, 0, 2}, {353, 10.5, 3}),
              box({0, 0, 3}, {353, 10.5, 4})});
    const std::string told = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt -o lap.prt").err;
    std::size_t from = 0;
    for (const char* stack : {"S4 + S2 + S1", "S4 + S3 + S2", "S4 + S3 + S2 + S1", "Narrower"}) {
        const std::size_t next = told.find(fmt::format("A flange of {} got no spots", stack), from);
        EXPECT_EQ(told.find("A flange of", from), next) << told;
        from = next + 1;
    }
}

// Three sheets lie on each other from 170.3 to 374.2: 4 gaps of 43.475 between ends at 15 from there. The row of two
// goes on from these with 4 gaps of 42.575 on one side and 3 of 43.1667 on the other.
// Each strip under a floor has spots 15, 95, 175 and 255 along it. Over the first one a hat is closed but for its ends,
// over the second one it is high enough for a gun, and over the third one it lacks a side.
TEST_F(Flanges, SpotsDeepInATunnelAreNamed) {
    const auto hat = [](double y, double height, double side) {
        return without(box({0, y, 1.3}, {270, y + 94, height}), box({-1, y + 1.5, 0}, {271, y + side, height - 1.5}));
    };
    BV_list sheets{box({0, 0, 0}, {270, 370, 1.3}), hat(0, 34, 92.5), hat(120, 97, 92.5), hat(240, 34, 95)};
    for (const double y : {37., 157., 277.}) sheets.push_back(box({0, y, -1.3}, {270, y + 17, 0}));
    assemble(sheets);
    const Outcome o = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt 80 -o lap.prt");
    EXPECT_HOLDS(o.out, "S1 + S5, 4: SPW1-SPW4\n");
    EXPECT_HOLDS(o.out, "S1 + S7, 4: SPW9-SPW12\n");
    EXPECT_HOLDS(o.err, "No gun gets to SPW2 SPW3 once S2 closes the hollow there: ");
    EXPECT_EQ(o.err.find("No gun"), o.err.rfind("No gun")) << o.err;
}

// The strip under the floor has 4 spots.
TEST_F(Flanges, SpotsInAClosedBoxAreNamedHoweverHighItIs) {
    for (const double height : {41.7, 62.3, 187.9}) {
        const BV_ENTITY_t cap =
            without(box({0, 0, 1.3}, {203.7, 150, height}), box({1.5, 1.5, 0}, {202, 148, height - 1.5}));
        assemble({box({0, 0, 0}, {203.7, 150, 1.3}), cap, box({0, 67, -1.3}, {203.7, 84, 0})});
        EXPECT_HOLDS(seam("run " + in_tree("app/scripts/spots.js") + " lap.prt 60 -o lap.prt").err,
                     "No gun gets to SPW1-SPW4 once S2 closes the hollow there: ")
            << height;
    }
}

// The strip lies on a side wall of a rail, so that the other wall of that is what its spots look at.
TEST_F(Flanges, TheLidOfARailClosesInTheSpotsOnItsWalls) {
    const BV_ENTITY_t rail = without(box({0, 0, 0}, {203.7, 71.3, 60}), box({-1, 1.5, 1.5}, {205, 69.8, 61})),
                      lid = without(box({0, -1.2, 41}, {203.7, 72.5, 61.2}), box({-1, 0, 40}, {205, 71.3, 60})),
                      end = box({-1.2, -1.2, 0}, {0, 72.5, 61.2}),
                      other_end = box({203.7, -1.2, 0}, {204.9, 72.5, 61.2});
    assemble({rail, box({0, 1.5, 12}, {203.7, 2.8, 31}), lid, end, other_end});
    const Outcome o = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt 60 -o lap.prt");
    EXPECT_HOLDS(o.out, "S1 + S2, 4: SPW");
    EXPECT_HOLDS(o.err, " once S3 closes the hollow there: weld them before");
    EXPECT_EQ(o.err.find("close each other's spots in"), o.err.npos) << o.err;
}

// The hollow under the plain cover is open all round, and too low for an electrode.
TEST_F(Flanges, SpotsUnderASheetThatLiesLowOverThemAreNamed) {
    for (const auto& [height, is_named] : {std::pair{4.3, true}, {37.6, false}}) {
        assemble({box({0, 0, 0}, {201.7, 63, 1.3}), box({0, 40.2, -1.3}, {201.7, 90, 0}),
                  box({0, 0, 1.3 + height}, {201.7, 63, 2.4 + height})});
        const Outcome o = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt 60 -o lap.prt");
        EXPECT_HOLDS(o.out, "S1 + S2, 4: SPW1-SPW4\n");
        EXPECT_EQ(o.err.find("No gun gets to SPW1-SPW4 once S3 closes the hollow there: ") != o.err.npos, is_named)
            << o.err;
    }
}

// They cross on either side of a floor. Each of their flanges has 5 spots, the third of them inside the other hat.
TEST_F(Flanges, OfHatsThatCloseEachOthersSpotsInOneHasToComeLast) {
    const auto hat = [](bool is_below) {
        const auto block = [&](const Point3& lo, const Point3& hi) {
            return is_below ? box({lo.y, lo.x, -hi.z}, {hi.y, hi.x, -lo.z})
                            : box(lo + Vector3{0, 0, 1.3}, hi + Vector3{0, 0, 1.3});
        };
        BV_ENTITY_t body = block({0, 80, 0}, {270, 190, 36});
        for (const auto& [from, to] : {std::pair{79, 100}, {170, 191}})
            body = without(body, block({-1, from * 1., 1.5}, {271, to * 1., 37}));
        return without(body, block({-1, 101.5, -1}, {271, 168.5, 34.5}));
    };
    assemble({box({0, 0, 0}, {270, 270, 1.3}), hat(false), hat(true)});
    const Outcome o = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt 60 -o lap.prt");
    EXPECT_HOLDS(o.out, "S1 + S2, 10: SPW1-SPW10\nS1 + S3, 10: SPW11-SPW20\n");
    EXPECT_HOLDS(o.err,
                 "S2 and S3 close each other's spots in, so that one of them has to come last: with S2 last no gun "
                 "gets to SPW3 SPW8, with S3 last no gun gets to SPW13 SPW18.");
    EXPECT_EQ(o.err.find("weld them before"), o.err.npos) << o.err;
}

// The outer panel is folded round the edge of the inner one. Spots go through two layers, 6 from the edge of the fold.
TEST_F(Flanges, SpotsKeepOffAHemAsOffAThirdSheet) {
    const struct {
        double fold, lap; // how far they reach
        const char* row;
    } hems[] = {{9.3, 22, "6: 15.3"}, {18.2, 40, "6: 24.2"}, {14, 21, "0: "}};
    for (const auto& [fold, lap, row] : hems) {
        const BV_ENTITY_t panel = without(box({0, 0, 0}, {280, 60, 3.2}), box({-1, 1, 1}, {281, 61, 2.2}));
        assemble({without(panel, box({-1, fold, 2}, {281, 61, 4})), box({0, 1.1, 1}, {280, lap, 2.2})});
        const Outcome o = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt -o lap.prt");
        if (*row == '0') { EXPECT_HOLDS(o.err, "S1 lies too near above or below it for a gun"); }
        EXPECT_EQ(spots("print(welds().length + ': ' + spread('Y'));"), row + std::string("\n"));
    }
}

// It touches neither of them, 1.8 above their flange.
TEST_F(Flanges, ACoverThatKeepsTheGunOutIsNamed) {
    assemble({box({0, 0, 0}, {280, 60, 1}), box({0, -30, 1}, {280, 20, 2.2}), box({152, 1, 4}, {350, 19, 5})});
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/spots.js") + " lap.prt -o lap.prt").err,
                 "S3 lies too near for a gun between SPW");
    EXPECT_EQ(spots("print(Math.max.apply(null, welds().map(function (f) { return place(f).X; })) <= 146);"), "true\n");
}

TEST_F(Flanges, WhoLaysNothingIsToldWhy) {
    const struct {
        BV_ENTITY_t sheet; // beside the lower one, which ends at y = 20 and z = 2
        const char* why;
    } laps[] = {{box({0, 15, 2}, {480, 80, 4}), "it is 5 mm wide, and MinimumFlangeWidth 6 mm"},
                {box({0, 0, 0.3}, {480, 80, 2.3}), "No spots where sheets run into each other: S1 + S2."},
                {box({0, 20, 0}, {480, 80, 2}), "No spots: S1 + S2 touch"},
                {box({0, 0, 14}, {480, 80, 16}), "no two sheets lie on each other within 1.5 mm."},
                {box({0, 12, 2}, {480, 80, 14}), "Thicker than MaximumSingleThickness: S1."}};
    for (const auto& [sheet, why] : laps) {
        assemble({sheet, lower()});
        write("lay.js", basics() + read(in_tree("tests/jobs/point/steps.js")) + automatic + "auto();");
        const Outcome o = seam("run lay.js lap.prt");
        EXPECT_HOLDS(o.err, why);
        EXPECT_EQ(o.err.find("all flanges have some already"), o.err.npos);
    }
}

TEST_F(Flanges, ARowGoesOnWhereAThirdSheetBegins) {
    assemble({box({0, 0, 0}, {503.7, 21.3, 1.1}), box({0, 0, 1.1}, {503.7, 21.3, 2}),
              box({170.3, 0, 2}, {374.2, 21.3, 3.3})});
    EXPECT_EQ(spots("auto(); summary();"), "12: x 15 57.575 100.15 142.725 185.3 228.775 272.25 315.725 359.2 402.3667 "
                                           "445.5333 488.7, y 10.65\n");
}

TEST_F(Flanges, NoSpotStandsBesideTheBorderOfAThirdSheet) {
    const struct {
        double from, to, up_to; // the third sheet, and how far it reaches across the lap
    } places[] = {
        {71.3, 89.1, 21.3}, {8.2, 23.4, 21.3}, {112.6, 159.9, 21.3}, {117.7, 403.3, 5.2}, {463.1, 479.9, 9.7}};
    for (const auto& [from, to, up_to] : places) {
        assemble({box({0, 0, 0}, {503.7, 21.3, 1.1}), box({0, 0, 1.1}, {503.7, 21.3, 2}),
                  box({from, -50, 2}, {to, up_to, 3.3})});
        EXPECT_EQ(spots(fmt::format("var from = {}, to = {}, upTo = {};", from, to, up_to) + R"(
            auto();
            var x = welds().map(function (f) { return place(f).X; }).sort(function (a, b) { return a - b; });
            var gaps = x.slice(1).map(function (at, i) { return at - x[i]; });
            print(x[0] < 40, x[x.length - 1] > 463, Math.max.apply(null, gaps) <= 54.001, Math.min.apply(null, gaps) >= 24.999,
                  welds().filter(function (f) { return sheets(f) == 2; }).every(function (f) {
                      var aside = Math.max(0, from - place(f).X, place(f).X - to), above = Math.max(0, place(f).Y - upTo);
                      return Math.hypot(aside, above) >= 6.249 && Math.abs(place(f).Y - 10.65) < 4.401;
                  }));)"),
                  "true true true true true\n")
            << from;
    }
}

// The hole leaves the middle of the lap free, by 2. Of an even row the third weld would stand there.
TEST_F(Flanges, NoSpotStandsBesideAHole) {
    for (const std::size_t drilled : {0, 1}) {
        BV_list sheets{box({0, 0, 0}, {217, 22.5, 0.9}), box({0, 0, 0.9}, {217, 80, 2})};
        sheets[drilled] = without(sheets[drilled], rod({108.5, 17.25, -1}, 4, 5));
        assemble(sheets);
        EXPECT_EQ(spots(R"(
            auto();
            var x = welds().map(function (f) { return place(f).X; }).sort(function (a, b) { return a - b; });
            print(x.length, x[0], x[4], Math.max.apply(null, x.slice(1).map(function (at, i) { return at - x[i]; })) <= 54.001,
                  welds().every(function (f) { return Math.hypot(place(f).X - 108.5, place(f).Y - 17.25) >= 10.249; }));)"),
                  "5 15 202 true true\n")
            << drilled;
    }
}

// One spot gives way to the hole by a hundredth of a millimetre, and 0.236 inches are left.
TEST_F(Flanges, ASpotThatGivesWayToAHoleKeepsTheWholeDistance) {
    assemble({without(box({0, 0, -1.08}, {276.7, 183.8, 0}), rod({185.886, 42.051, -2}, 7.97, 3)),
              box({20.332, 13.763, 0}, {254.198, 52.484, 1.84})},
             "--inch");
    const std::string told = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt 2.563 -o lap.prt").out;
    EXPECT_EQ(told, "S1 + S2, 5: SPW1-SPW5\n");
}

// The middle of the flange is at y = 11. A notch from 120 to 181.4 bars 6 more on either side of it, and leaves a neck
// of 5.9; a hole bars 26.4 round 123. Of these only the notch makes a gap wider than 54.
TEST_F(Flanges, ARowKeepsItsLineBesideANotchAndAHole) {
    const struct {
        BV_ENTITY_t tool;
        double from, to;
        const char* spots;
        bool is_wide;
    } cuts[] = {{box({120, 5.9, 0}, {181.4, 30, 3}), 114, 187.4, "6 true true\n", true},
                {rod({123, 11, 0}, 7.2, 3), 109.8, 136.2, "7 true true\n", false}};
    for (const auto& [tool, from, to, found, is_wide] : cuts) {
        assemble({box({0, 0, 0}, {300, 60, 1.1}), without(box({0, 0, 1.1}, {300, 22, 2}), tool)});
        const Outcome o = seam("run " + in_tree("app/scripts/spots.js") + " lap.prt -o lap.prt");
        EXPECT_EQ(o.err.find("leave no room for more between SPW") != o.err.npos, is_wide) << o.err;
        EXPECT_EQ(spots(fmt::format("var from = {}, to = {};", from, to) + R"(
            var at = welds().map(place);
            print(at.length, at.every(function (p) { return Math.abs(p.Y - 11) < 0.01; }),
                  at.every(function (p) { return p.X < from + 0.01 || p.X > to - 0.01; }));)"),
                  found);
    }
}

// Of 14 the third sheet leaves 9, which are welded in their middle, and of 10 it leaves 5.5: too little, so that there
// the row goes on behind it. Its border lies so near the middle that welds keep 6.23 off it along the lap.
TEST_F(Flanges, WhatAThirdSheetLeavesOfAFlangeIsWeldedIfItIsWideEnough) {
    const struct {
        double width, left;
        const char* welds;
    } flanges[] = {{14, 9, "3 true true"}, {10, 5.5, "2 true true"}};
    for (const auto& [width, left, welds] : flanges) {
        assemble({box({0, 0, 0}, {110.9, width, 0.9}), box({0, 0, 0.9}, {110.9, width, 2.7}),
                  box({37.1, left, 2.7}, {81.5, 60, 3.6})});
        EXPECT_EQ(spots(fmt::format("var width = {}, left = {};", width, left) + R"(
            auto();
            var at = welds().map(place).sort(function (a, b) { return a.X - b.X; }), last = at[at.length - 1];
            print(at.length, at[0].X < 30.88 && last.X > 87.72, at.every(function (p) {
                return Math.abs(p.Y - (p.X < 37 || p.X > 82 ? width : left) / 2) <= 0.501;
            }));)"),
                  welds + std::string("\n"))
            << width;
    }
}

// The plate lies under the floor, and its first 21.7 under a flange, too. Beside that it has a row of its own: 4 spots
// 39.4 apart between ends at 15.
TEST_F(Flanges, WhatLiesBesideAThirdSheetGetsItsOwnRow) {
    const std::string again = "run " + in_tree("app/scripts/spots.js") + " lap.prt 48 fill -o lap.prt";
    for (const double width : {64.1, 88.1, 110.3}) {
        assemble({box({0, 0, 0}, {300, 148.2, 0.8}), box({0, 0, -1}, {width, 148.2, 0}),
                  box({-30, 0, 0.8}, {21.7, 148.2, 2})});
        EXPECT_HOLDS(seam(again).out, "S1 + S2, 4: SPW") << width;
        EXPECT_HOLDS(seam(again).out, "no new welds") << width;
    }
    // Where two covers end on one line, what lies beyond it is as bare as before. The corner changes which lies on top.
    for (const double corner : {0.1, 0.0173}) {
        assemble(
            {shapes::prism({{0, 0, 0}, {0.341 - corner, 0, 0}, {0.341, corner, 0}, {0.341, 0.1313, 0}, {0, 0.1313, 0}},
                           {0, 0, 0.0015}),
             box({-20, 101, 1.5}, {363, 283, 3}), box({91.7, 74, 3}, {303, 161.9, 4.5})});
        EXPECT_HOLDS(seam(again).out, "S2 + S3, 5: SPW") << corner;
    }
}

// The strip has three spots across the flange. Of those the rows along its edges go on, each from the nearest.
TEST_F(Flanges, BothRowsOfAWideFlangeGoOnOverAStrip) {
    assemble({box({0, 0, 0}, {480, 130, 2}), box({0, 0, 2}, {480, 130, 4}), box({147.3, -40, -2}, {169, 200, 0})});
    EXPECT_EQ(spots(R"(
        auto();
        print([0, 130].map(function (edge) {
            var x = welds().filter(function (f) { return Math.abs(place(f).Y - edge) < 20; }).map(function (f) { return place(f).X; });
            x.sort(function (a, b) { return a - b; });
            return x.length + " " + x.slice(1).every(function (at, i) { return at - x[i] > 25 && at - x[i] < 54; });
        }).join());)"),
              "10 true,10 true\n"); // 3 before the strip, 1 on it, and 6 behind
}

// A sheet lies on two others, and is bent upwards just above the middle of the lowest. That one reaches from y = 0
// to 33.9, and the flange begins at 18.1.
TEST_F(Flanges, ASpotThroughThreeSheetsKeepsOffTheBendOfTheThird) {
    const auto tube = [](double radius) {
        return BV_BODY_create_solid_cyl({0, 0.0181, 0.0066}, {1, 0, 0}, {0, 0, 1}, radius * 1e-3, 0.21);
    };
    const BV_ENTITY_t folded = box({0, 18.1, 2.1}, {210, 41.2, 3.3});
    BV_BODY_boolean_2(folded,
                      {without(without(without(tube(4.5), tube(3.3)), box({-1, 18.1, 0}, {211, 30, 20})),
                               box({-1, 0, 6.6}, {211, 30, 20})),
                       box({0, 13.6, 6.6}, {210, 14.8, 40})},
                      {.function = BV_unite});
    EXPECT_EQ(row_on({box({0, 0, 0}, {210, 33.9, 0.9}), box({0, -30, 0.9}, {210, 70, 2.1}), folded}),
              "5: x 15 60 105 150 195, y 26\n");
}

TEST_F(Flanges, PartsFromSeveralFilesAreAssembledAndWelded) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    const BV_ENTITY_t sheets[] = {upper(), lower()};
    for (const int i : {0, 1}) { // nobody gave the products a name
        BV_STEP_write(dir / "sheet.step", {{{"", {sheets[i]}, {}}}, {0}, 0.001});
        ASSERT_EQ(seam("new sheet.step " + std::string(i ? "floor.prt" : "hat.prt")).status, 0);
    }
    EXPECT_EQ(seam(scripts + "assemble.js car floor hat.prt").out, "made car.prt\n");
    EXPECT_EQ(seam(scripts + "spots.js car.prt -o car.prt").out, "floor + hat, 10: SPW1-SPW10\n");
    EXPECT_HOLDS(seam(scripts + "assemble.js car floor").err, "there is a car.prt already");
    part("tray", {upper(), lower()}); // whose file holds both sheets
    EXPECT_HOLDS(seam(scripts + "spots.js tray.prt").err, "assemble.js makes one of parts, also of this one alone");
    seam(scripts + "assemble.js set tray");
    EXPECT_EQ(seam(scripts + "spots.js set.prt -o set.prt").out, "tray + tray, 10: SPW1-SPW10\n");
}

TEST_F(Flanges, OneWeldCanBeEditedAlone) {
    assemble({upper(), lower()});
    EXPECT_EQ(spots(R"(
        auto();
        var b = manager.EditSinglePointMarkFeature(welds()[3]), was = xyz(place(welds()[3])) + xyz(axis(welds()[3]));
        b.GetPointlist().GetContents()[0].GetAngle().SetValue(30);
        b.Commit();
        b.Destroy();
        print(xyz(place(welds()[3])) + xyz(axis(welds()[3])) === was, welds().length);)"),
              "true 10\n");
}

TEST_F(Flanges, AThirdSheetUnderHalfOfTheLapLeavesTheRestToTwo) {
    assemble({upper(), lower(), box({0, 0, -2}, {230, 80, 0})});
    EXPECT_EQ(spots(R"(
        auto();
        print(welds().sort(function (f, g) { return place(f).X - place(g).X; }).map(sheets).join(""));
        summary();)"),
              "3333322222\n10: " + ten + ", y 10\n");
}

TEST_F(Flanges, OldWeldsMoveWithTheFlangeAndKeepTheirNames) {
    assemble({upper(), lower()});
    EXPECT_EQ(spots(R"(
        function places() { return welds().map(function (f) { return f.GetName() + Math.round(place(f).X / 5); }).join(); }
        var old = auto(), before = places();
        move(0, 0, 6, 0);
        print(spread("Y"));
        auto(function (b) {
            b.SetType(W.AutoPointBuilder.Types.Move);
            b.GetReuseFeatures().Set(old);
        });
        print(spread("Y"), places() == before, all(notes) + "|");)"),
              "10\n13 true |\n");
}

TEST_F(Flanges, RolledStripsAreWeldedSquareToTheirBend) {
    assemble({rolled_strip(200), rolled_strip(198)});
    EXPECT_EQ(spots(R"(
        auto();
        print(welds().length, all(function (f) {
            var p = place(f), z = axis(f), radius = Math.sqrt(p.X * p.X + p.Y * p.Y);
            return round(Math.abs(radius - 200)) + "/" + round((p.X * z.X + p.Y * z.Y) / radius * (radius - 200)) + "/" + Math.round(p.Z);
        }));)"),
              "10 2/2/10\n");
}

TEST_F(Flanges, BothFlangesOfAHatAreWeldedAndItsBendsAreNot) {
    // Flanges from y = -50 to -30 and from 30 to 50, and between them a half tube.
    const auto tube = [](double radius, double from, double length) {
        return BV_BODY_create_solid_cyl({from * 1e-3, 0, 2e-3}, {1, 0, 0}, {0, 0, -1}, radius * 1e-3, length * 1e-3);
    };
    const BV_ENTITY_t hat = box({0, -50, 2}, {480, 50, 4});
    BV_BODY_boolean_2(hat, without(tube(std::hypot(30, 2), 0, 480), box({-1, -60, -40}, {481, 60, 2})), {});
    EXPECT_EQ(row_on({without(hat, tube(28, -1, 482)), box({0, -70, 0}, {480, 70, 2})}).substr(0, 4), "20: ");
}

TEST_F(Flanges, TheUserChoosesTypeAndAxesAndWhatBelongsTogether) {
    assemble({upper(), lower()});
    EXPECT_EQ(spots(R"(
        print(auto(function (b) { b.GetComponentsTreatAsUnit().Set(components); }).length);
        var f = auto(function (b) {
            b.SetweldtypeEnum(W.PointMarkBuilder.WeldTypes.ArcSpot);
            b.SetDefaultZDirection(W.AutoPointBuilder.ZDirection.Opposite);
            b.SetOrientationmethod(W.AutoPointBuilder.OrientationMethodTypes.CoordinateSystem);
            b.SetManipulatorMatrix({Xx: 1, Xy: 0, Xz: 0, Yx: 0, Yy: 3, Yz: 4, Zx: 0, Zy: -4, Zz: 3}); // leans
        })[0];
        print(f.GetUserAttribute("Weld_Type"), round((place(f).Z - 2) * axis(f).Z), round(f.GetCoordinateSystems()[0].GetOrientation().Yy));)"),
              "0\nArc Spot -2 1\n");
}

TEST_F(Flanges, InAWorksetEachWeldIsADesignFeature) {
    assemble({upper(), lower()});
    ASSERT_EQ(seam("run " + in_tree("app/scripts/workset.js") + " body S1+S2").status, 0);
    weld("", "body.prt");
    write("job.js", read("script.js") + automatic + R"(
        var design = QVOpen.PDM.CollaborativeDesign, made = auto();
        print(made.length, made.every(function (f) { return design.GetDesignFeature(f); }),
              distinct(made.map(sheets)), distinct(made.map(function (f) { return f.GetName(); })).split(" ").length,
              components[0].GetChildren().length, auto().length);)");
    const Outcome o = seam("run job.js body.prt");
    EXPECT_EQ(o.out, "10 true 2 10 12 0\n") << o.err;
}

TEST_F(Flanges, RefusalsAndSearchesLeaveThePartAsItWas) {
    assemble({upper(), lower()});
    spots(R"(five("Fixed"); move(0, 0, 6, 0);)");
    const std::string before = listing("out.prt");
    EXPECT_EQ(go_on(automatic + R"(
        function refusal(settle, these) {
            var b = manager.CreateAutoPointBuilder(null);
            b.GetComponentsToJoin().Set(these || components);
            settle(b);
            var why = code(function () { b.Commit(); });
            b.Destroy();
            return why;
        }
        print(refusal(function (b) { b.SetMaximumSpacingBetweenPoints(0); }), refusal(function (b) {
            b.FindNumberOfInterferenceRegions();
            b.FindNumberOfInterferenceRegions();
            b.GetReuseFeatures().Set([named("SPW1")]);
        }));)"),
              "670156 3630125\n");
    EXPECT_EQ(listing("out.prt"), before);
}

TEST_F(Flanges, TheExampleListsTheWeldsAndSaysWhichFlangeGotNone) {
    assemble({upper(), lower(), box({0, 60, 4}, {80, 140, 6})});
    const std::string example = "run " + in_tree("app/scripts/spots.js") + " lap.prt ";
    write("site.txt", "Weld_IdNumUpperRange = 4\n");
    Outcome o = seam(example + "225 --defaults site.txt -o lap.prt");
    EXPECT_HOLDS(o.out, ", 3: SPW1-SPW3\n");
    EXPECT_HOLDS(o.err, "S1 + S3 got no welds");
    EXPECT_EQ(o.err.find("S1 + S3"), o.err.rfind("S1 + S3")) << "said twice";
    EXPECT_HOLDS(o.out + o.err, "3630027");
    EXPECT_EQ(listing("lap.prt").find("SPW4"), std::string::npos);
    write("site.txt", "Weld_IdNumUpperRange = 40\n");
    o = seam(example + "225 --defaults site.txt -o lap.prt");
    EXPECT_HOLDS(o.out, ": SPW4-");
}

TEST_F(Flanges, TurnedComponentsAreWeldedWhereTheAssemblyShowsThem) {
    assemble({upper(), lower()});
    EXPECT_EQ(spots(R"(
        components.forEach(function (c) {
            QVOpen.Assemblies.ComponentAssembly(part).RotateComponent(c, at(0, 0, 0), at(1, 0, 0), 90);
        });
        auto();
        print("x " + spread("X"), spread("Z"), all(function (f) { return round((place(f).Y + 2) * axis(f).Y); }));)"),
              ten + " 10 2\n");
}

TEST_F(Flanges, AFlangeRoundACornerIsWeldedAlongBothLegs) {
    assemble(
        {box({0, 0, 2}, {300, 300, 4}), without(box({-40, -40, 0}, {300, 300, 2}), box({20, 20, -1}, {310, 310, 3}))});
    EXPECT_EQ(spots(R"(
        auto();
        function leg(name) { return welds().filter(function (f) { return Math.abs(place(f)[name] - 10) < 1; }).length; }
        print(welds().length, leg("X"), leg("Y"));)"),
              "12 6 6\n");
}

TEST_F(Flanges, NoWeldCutsASharpCornerShort) {
    const std::array<double, 3> flanges[] = {{21.4, 230, 183}, {25.4, 383, 237}, {22.4, 398, 345}}; // width and legs
    for (const auto& [width, x, y] : flanges) {
        assemble({box({0, 0, 2}, {x, y, 4}),
                  without(box({-40, -40, 0}, {x, y, 2}), box({width, width, -1}, {x + 1, y + 1, 3}))});
        EXPECT_EQ(spots(fmt::format("var middle = {};", width / 2) + R"(
            auto();
            print(Math.max.apply(null, welds().map(function (f) {
                return Math.abs(Math.min(place(f).X, place(f).Y) - middle);
            })) < 0.05);)"),
                  "true\n")
            << width;
    }
}

TEST_F(Flanges, ACurvedFlangeIsWeldedAlongItsMiddle) {
    const auto arc = [](double inner, double outer, double z) { // over 1.5 radians
        const gp_Ax2 at({0, 0, z * 1e-3}, {0, 0, 1});
        const BV_ENTITY_t sector = occ_new_body(BRepPrimAPI_MakeCylinder(at, outer * 1e-3, 0.002, 1.5).Shape());
        return without(sector, rod({0, 0, z - 1}, inner, 4));
    };
    assemble({arc(300, 400, 2), arc(200, 320, 0)});
    EXPECT_EQ(spots(R"(
        auto();
        print(all(function (f) { return Math.round(Math.atan2(place(f).Y, place(f).X) * 3100) / 10; }),
              all(function (f) { return Math.round(Math.hypot(place(f).X, place(f).Y) * 10) / 10; }));)"),
              "15 63.3 111.7 160 208.3 256.7 305 353.3 401.7 450 310\n");
}

TEST_F(Flanges, AFlangeThatTurnsBackIsWeldedAlongItsMiddleUpToItsEnds) {
    for (const double turns : {200., 300.}) {
        const auto arc = [turns](double inner, double outer, double z) {
            const gp_Ax2 at({0, 0, z * 1e-3}, {0, 0, 1});
            return without(occ_new_body(BRepPrimAPI_MakeCylinder(at, outer * 1e-3, 0.002, turns * degrees).Shape()),
                           rod({0, 0, z - 1}, inner, 4));
        };
        assemble({arc(63.3, 99, 2), arc(41, 84.7, 0)});
        EXPECT_EQ(spots(fmt::format("var turns = {} * Math.PI / 180;", turns) + R"(
            auto();
            var at = welds().map(function (f) { return Math.atan2(place(f).Y, place(f).X); })
                .map(function (a) { return 74 * (a < 0 ? a + 2 * Math.PI : a); }).sort(function (a, b) { return a - b; });
            function near(a, b) { return Math.abs(a - b) < 0.1; }
            print(welds().every(function (f) { return near(Math.hypot(place(f).X, place(f).Y), 74); }),
                  near(at[0], 15), near(at[at.length - 1], 74 * turns - 15));)"),
                  "true true true\n")
            << turns;
    }
}

TEST_F(Flanges, ARingIsWeldedAllRound) {
    const std::string radii = R"(
        auto();
        print(welds().length, all(function (f) { return Math.round(Math.hypot(place(f).X, place(f).Y)); }));)";
    assemble({without(rod({0, 0, 2}, 110, 2), rod({}, 90, 9)), box({-200, -200, 0}, {200, 200, 2})});
    EXPECT_EQ(spots(radii), "12 100\n"); // 52.4 apart
    assemble({without(rod({0, 0, 80}, 54, 60), rod({}, 52, 200)), without(rod({}, 52, 100), rod({0, 0, -1}, 50, 110))});
    EXPECT_EQ(spots(radii), "7 54\n");
    for (const double hole : {20, 40}) {
        assemble({without(rod({0, 0, 2}, 60, 2), rod({}, hole, 9)), box({-200, -200, 0}, {200, 200, 2})});
        EXPECT_EQ(spots(radii), hole == 20 ? "5 40\n" : "6 50\n");
    }
}

TEST_F(Flanges, RoundAnOpeningTheStraightWayFromSpotToSpotIsWideEnough) {
    assemble({without(box({-27, -27, 2}, {137, 248, 3.5}), box({0, 0, 0}, {110, 221, 9})),
              without(box({-60, -60, 0}, {170, 281, 2}), box({0, 0, -1}, {110, 221, 9}))});
    for (const double most : {28., 31.4, 35.7}) // a row along its middle is 770 long
        EXPECT_EQ(spots(fmt::format(R"(
            auto(function (b) {{ b.SetMinimumSpacingBetweenPoints(-1); b.SetMaximumSpacingBetweenPoints({0}); }});
            var all = welds().map(place), apart = [];
            all.forEach(function (p, i) {{ all.slice(0, i).forEach(function (q) {{ apart.push(Math.hypot(p.X - q.X, p.Y - q.Y)); }}); }});
            print(Math.min.apply(null, apart) > 24.99, all.length >= 770 / ({0} + 4), all.length <= 2 + 770 / {0});)",
                                    most)),
                  "true true true\n")
            << most;
}

// Arms 95.3 long, of 23.4 by 214 in all. One row of 6, 36.8 apart, runs through two of them; each other one has room
// for 3 of its own. The 60 of such an arm under which a third sheet lies take 2 spots through all three, 30 apart.
TEST_F(Flanges, EachArmOfALapThatBranchesIsWelded) {
    const auto arms = [](double end) {
        const double a = 95.3, b = 118.7;
        BV_ENTITY_t cross = box({0, 0, 2}, {214, end, 4});
        for (const double x : {-1., b})
            for (const double y : {-1., b})
                cross = without(cross, box({x, y, 0}, {x < 0 ? a : 215, y < 0 ? a : end + 1, 9}));
        return cross;
    };
    const std::string by_site = "b.SetMinimumSpacingBetweenPoints(-1); b.SetMaximumSpacingBetweenPoints(40);";
    assemble({arms(214), box({-60, -60, 0}, {270, 270, 2})});
    EXPECT_EQ(spots("auto(function (b) {" + by_site + R"(});
        function count(test) { return welds().map(place).filter(test).length; }
        print(count(function (p) { return p.X < 95.3; }), count(function (p) { return p.X > 118.7; }),
              count(function (p) { return p.Y < 95.3; }), count(function (p) { return p.Y > 118.7; }), welds().length);)"),
              "3 3 3 3 12\n");

    assemble({arms(290), box({-60, -60, 0}, {270, 350, 2}), box({-60, 70, -2}, {60, 144, 0})});
    EXPECT_EQ(spots("auto(function (b) {" + by_site +
                    "}); print(welds().filter(function (f) { return sheets(f) == 3; }).length);"),
              "2\n");
}

// Within the spacing of the middle line of each side, post and arm there is a spot, and none lies over a window.
TEST_F(Flanges, EachSidePostAndArmOfAFrameIsWelded) {
    const auto frame = [](double width, double height, std::initializer_list<std::array<double, 4>> windows) {
        BV_ENTITY_t sheet = box({0, 0, 1.2}, {width, height, 2.4});
        for (const auto& [x0, y0, x1, y1] : windows) sheet = without(sheet, box({x0, y0, 0}, {x1, y1, 3}));
        return sheet;
    };
    const struct {
        const char* name;
        BV_ENTITY_t sheet;
        const char* lines; // from x, y to x, y
    } frames[] = {
        {"with a post", frame(497.3, 391.9, {{21.3, 21.3, 207.1, 370.6}, {229.4, 21.3, 476, 370.6}}),
         "[[11, 11, 486, 11], [11, 381, 486, 381], [11, 11, 11, 381], [486, 11, 486, 381], [218, 11, 218, 381]]"},
        {"with an arm", frame(421.7, 450, {{20, 20, 401.7, 281}, {-1, 301, 150.3, 451}, {172.1, 301, 422, 451}}),
         "[[10, 10, 411, 10], [10, 291, 411, 291], [10, 10, 10, 291], [411, 10, 411, 291], [161, 291, 161, 439]]"},
    };
    for (const auto& [name, sheet, lines] : frames) {
        assemble({sheet, box({-40, -40, 0}, {540, 500, 1.2})});
        EXPECT_EQ(spots(R"(
            auto(function (b) { b.SetMinimumSpacingBetweenPoints(-1); b.SetMaximumSpacingBetweenPoints(50); });
            var at = welds().map(place);
            function away(x, y) {
                return Math.min.apply(null, at.map(function (p) { return Math.sqrt((p.X - x) * (p.X - x) + (p.Y - y) * (p.Y - y)); }));
            }
            print()" + std::string(lines) +
                        R"(.filter(function (l) {
                for (var i = 0; i <= 50; ++i) if (away(l[0] + (l[2] - l[0]) * i / 50, l[1] + (l[3] - l[1]) * i / 50) > 50) return true;
            }).length, at.every(function (p) { return top(0).GetDistance(p) < 2.5; }));)"),
                  "0 true\n")
            << name;
    }
}

TEST_F(Flanges, WeldsInOneOfTheSheetsNameThatOneToo) {
    assemble({upper(), lower()});
    EXPECT_EQ(spots(R"(
        manager = W.WeldManager(components[1].GetPrototype());
        print(values(auto()[0], ["Connected Part 1", "Connected Part 2"]).split("|").sort());)"),
              "S1,S2\n");
}

TEST_F(Flanges, NoWeldIsMadeWhereTheSheetsWereAtTheSearch) {
    assemble({upper(), lower()});
    EXPECT_EQ(spots(R"(
        var b = manager.CreateAutoPointBuilder(null);
        b.GetComponentsToJoin().Set(components);
        b.FindNumberOfInterferenceRegions();
        move(0, 0, 0, 50);
        move(1, 0, 0, 50);
        print(code(function () { b.CreateFeatureSet(0); }), welds().length);
        b.FindNumberOfInterferenceRegions();
        finish(b);
        print(welds().length);)"),
              "3630235 0\n10\n");
}
