// Plates get new shapes, and the welds on them are found again or named.
#include "host/kernel/occ.h"
#include "tests/jobs/fillet/lengths.h"
#include "tests/jobs/point/sheets.h"
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <fmt/format.h>
#include <numbers>
#include <numeric>
#include <regex>

// The start has to be 0. and not 0: accumulate adds in the type of its start value, and an int
// would cut the decimals off after each length.
static double sum_of(const std::vector<double>& lengths) { return std::accumulate(lengths.begin(), lengths.end(), 0.); }

// The side of a deck goes on in the end of the groove weld, which is no plate of the fillet below it.
TEST_F(Sheets, AFilletThatEndsAtAGrooveWeldKeepsItsPlates) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    // Two deck plates meet at x = 100.5 on a wider plate. C2 takes part in both welds: its long
    // side has the fillet on C4, 4 * 4 / 2 * 100.5 = 804 mm3, and its top the groove with C3,
    // which meets the end of that fillet.
    assemble(
        {box({0, 0, 10}, {100.5, 80, 16.4}), box({100.5, 0, 10}, {200, 80, 16.4}), box({0, -20, 0}, {200, 100, 10})});
    EXPECT_EQ(seam(scripts + "fillet.js lap.prt C2/O2/F.3 C4/O2/F.6 4" + out).out,
              "welded SPW1  804 mm3  100.5 mm long\n");
    ASSERT_EQ(seam(scripts + "groove.js lap.prt C2/O2/F.6 C3/O2/F.6 V 6.4 60" + out).err, "");
    const Outcome o = seam(scripts + "reconnect.js lap.prt" + out);
    // The fillet must still name C2 and C4 after the groove has been made at its end. A third
    // plate or another face in the first line would mean that the groove's body had been taken for
    // part of the joint.
    EXPECT_EQ(o.out, "SPW1  C2/O2/F.3  C4/O2/F.6  saved\nSPW2  C2/O2/F.6  C3/O2/F.6  saved\n") << o.err;
}

// Nobody has picked a face in the second plate itself: only the assembly knows them.
TEST_F(Sheets, AGrooveWeldFollowsAPlateThatIsReplacedTwice) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    assemble({box({0, 0, 0}, {213.4, 317.3, 11.7}), box({213.4, 0, 0}, {397.9, 317.3, 11.7})});
    ASSERT_EQ(seam(scripts + "groove.js lap.prt C2/O2/F.6 C3/O2/F.6 V 5 55" + out).err, "");
    // The top stays at 11.7 while the plate grows downwards twice, so the groove fits both times.
    // The second round replaces a plate that is itself a replacement, which is where a link that
    // was carried over once may be lost.
    for (const double bottom : {-1.7, -3.}) {
        step("new", {box({213.4, 0, bottom}, {397.9, 317.3, 11.7})});
        const Outcome o = seam(scripts + "replace.js lap.prt C3 new.step" + out);
        EXPECT_EQ(o.err, "");
        // Looks into the file of the plate itself: its body is still called O2 and has a face F.1,
        // although the new shape has come from another file each time.
        EXPECT_HOLDS(seam("show S2.prt").out, "\n  O2/F.1 ");
    }
}

static const char* const groove_places = R"(QVOpen.Features.FeatureCollection(part).GetContents().forEach(function (f) {
    if (f.HasUserAttribute("Weld_Type") && f.GetBodies().length)
        print(f.GetName(), f.GetBodies()[0].GetVolume().toFixed(0), f.GetBodies()[0].GetCentroid().Y.toFixed(1)); });)";

// A cope of either plate parts the joint. The stretches on both sides of it may take turns at being the longer one.
TEST_F(Sheets, GroovesOnEitherSideOfACopeStayThereWhenAPlateGrows) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    // Writes two plates that meet at x = 300. The cope is 22 wide and 18 long around y = at, and
    // goes through the whole thickness, so it parts the joint into two stretches even where just
    // one of the plates has it.
    const auto halves = [&](double low, double high, double at, bool first, bool second) {
        const auto with_cope = [&](const Point3& from, const Point3& to, bool is_coped) {
            return is_coped ? without(box(from, to), box({289, at - 9, -1}, {311, at + 9, 11})) : box(from, to);
        };
        step("coped",
             {with_cope({0, low, 0}, {300, high, 10}, first), with_cope({300, low, 0}, {600, high, 10}, second)});
    };
    const struct {
        std::string part;
        bool first, second;
    } cases[] = {{"both.prt", true, true}, {"first.prt", true, false}, {"second.prt", false, true}};
    for (const auto& [part, first, second] : cases) {
        SCOPED_TRACE(part);
        const std::string out = " -o " + part;
        halves(0, 200, 100, first, second);
        ASSERT_EQ(seam("new coped.step " + part).status, 0);
        // Finds the top of each plate by its height, as a cope changes the number of faces and
        // with it perhaps their names. The printed line ends in a newline, which has to go before
        // the names are put into a command.
        std::string tops = run(part, R"(print(part.GetBodies().map(function (body) {
            return body.GetFaces().filter(function (f) { return f.GetCentroid().Z > 9.99; })[0]; }).join(" "));)");
        tops.pop_back();
        // The same command runs twice with different depths. The first groove takes one of the two
        // stretches, and the second run finds the other one open.
        for (const char* depth : {"8.3 60", "5.1 60"})
            ASSERT_EQ(seam(scripts + "groove.js " + part + " " + tops + " v " + depth + out).err, "");
        // Tells whether the first groove in the list lies below the second one. The count in front
        // makes sure that both still have a body; with one of them gone, the comparison would mean
        // nothing.
        const auto is_first_lower = [&] {
            const std::string sides = run(part, R"(var at = [];
                QVOpen.Features.FeatureCollection(part).GetContents().forEach(function (f) {
                    if (f.HasUserAttribute("Weld_Type") && f.GetBodies().length) at.push(f.GetBodies()[0].GetCentroid().Y); });
                print(at.length, at[0] < at[1]);)");
            EXPECT_HOLDS(sides, "2 ");
            return sides == "2 true\n";
        };
        // Which stretch gets the first groove is left to the program. The test demands that the
        // answer stays what it was, not that it is a certain one.
        const bool before = is_first_lower();
        // At first both stretches are 91 long. Then the lower one becomes 804, then the upper one
        // 208, and with the cope at 61 and 143 they are 52 and 130, then 134 and 48. A groove that
        // looked for the longer stretch would change sides. Each change starts from the result of
        // the one before.
        const struct {
            double low, high, at;
        } changes[] = {{-713, 200, 100}, {0, 317, 100}, {0, 200, 61}, {0, 200, 143}};
        for (const auto& [low, high, at] : changes) {
            halves(low, high, at, first, second);
            ASSERT_EQ(seam(scripts + "replace.js " + part + " part coped.step" + out).err, "");
            EXPECT_EQ(is_first_lower(), before) << low << " " << high << " " << at;
        }
    }
}

TEST_F(Sheets, GroovesOnBothSidesOfABarStayThereWhereverItLiesAndItsSeamIs) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o bar.prt";
    // The bar has a radius of 14.3 and its axis at the same height, so it touches the plate along
    // a line with room for a groove on either side. The vector says where its round surface
    // begins, which a new release may have elsewhere on an equal bar.
    const auto bar_on_plate = [&](double from, double to, double at, const Vector3& start) {
        const BV_ENTITY_t bar = BV_BODY_create_solid_cyl({0.011, at * 1e-3, 0.0143}, {1, 0, 0}, start, 0.0143, 0.15);
        step("bar", {box({0, from, -12}, {171.3, to, 0}), bar});
    };
    // Names the side of each weld as seen from the bar's axis, whose place has to be given because
    // the bar moves. The texts can then be compared even though the coordinates differ.
    const auto sides = [&](double at) {
        return run("bar.prt", "var at = " + std::to_string(at) + R"(;
            QVOpen.Features.FeatureCollection(part).GetContents().forEach(function (f) {
                if (f.HasUserAttribute("Weld_Type") && f.GetBodies().length)
                    print(f.GetName(), f.GetBodies()[0].GetCentroid().Y > at ? "left" : "right"); });)");
    };
    const Vector3 above{0, 0, 1};
    bar_on_plate(-60, 60, 0, above);
    ASSERT_EQ(seam("new bar.step bar.prt").status, 0);
    ASSERT_EQ(seam(scripts + "groove.js bar.prt O3/F.1 O2/F.6 flared-bevel 6 0" + out).err, "");
    const std::string before = sides(0);
    // One command has made a weld on each side. Without both words here, the comparisons below
    // could pass with a part that never had two sides to mix up.
    EXPECT_HOLDS(before, "left");
    EXPECT_HOLDS(before, "right");
    // The plate grows to one side, the bar moves by 29.7 and then to -197, and after that the
    // surface alone begins in other directions. In the last case place and direction change
    // together. Each start is a vector of length 1 across the axis, such as (0, 0.6, -0.8).
    const struct {
        double from, to, at;
        Vector3 start;
    } cases[] = {{-60, 391, 0, above},         {-60, 60, 29.7, above},
                 {-433, 60, -197, above},      {-433, 60, -197, {0, 0.6, -0.8}},
                 {-433, 60, -197, {0, -1, 0}}, {-433, 60, -172.3, {0, 0, -1}}};
    for (const auto& [from, to, at, start] : cases) {
        bar_on_plate(from, to, at, start);
        ASSERT_EQ(seam(scripts + "replace.js bar.prt part bar.step" + out).err, "");
        EXPECT_EQ(sides(at), before) << at;
    }
}

// Many are drawn into each other, and are welded so: only a change that sinks them is told.
TEST_F(Sheets, AFilletTellsOfPlatesThatSinkIntoEachOtherLater) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    // The lower side of the rail stays at 9.4. What changes is the top of the floor: at 9.4 they
    // touch, at 10.9 the rail is 1.5 deep in it, and at 11.7 it is 2.3 deep.
    const auto rail_on = [&](double top) {
        step("rail", {box({0, 0, 0}, {311.7, 153, top}), box({0, 51, 9.4}, {311.7, 87, 47})});
    };
    const struct {
        std::string part;
        double first;
    } cases[] = {{"touching.prt", 9.4}, {"sunk.prt", 10.9}};
    for (const auto& [part, first] : cases) {
        rail_on(first);
        ASSERT_EQ(seam("new rail.step " + part).status, 0);
        ASSERT_EQ(seam(scripts + "fillet.js " + part + " O3/F.3 O2/F.6 4 -o " + part).status, 0);
        // The first round replaces the plates by equal ones, which must bring no message in either
        // case. The second one sinks the rail, or sinks it further.
        for (const double top : {first, 11.7}) {
            rail_on(top);
            const Outcome o = seam(scripts + "replace.js " + part + " part rail.step -o " + part);
            EXPECT_EQ(o.status, 0) << o.err;
            // Just one of the four combinations is told: the plates touched when they were welded
            // and run into each other now. Where they were sunk by 1.5 from the beginning, 2.3
            // brings no message.
            EXPECT_EQ((o.out + o.err).find("The plates run into each other below the weld") != std::string::npos,
                      first == 9.4 && top != first)
                << part << " " << top << "\n"
                << o.out << o.err;
        }
    }
}

// The upper sheet ends at 2.7.
TEST_F(Sheets, APlannersPointsTellHowFarTheyLieFromTheirSheets) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt", spot = ",Resistance Spot,S1,";
    assemble({box({0, 0, 0}, {203.3, 117, 1.2}), box({0, 90, 1.2}, {203.3, 190, 2.7})});
    // Five points, each with its own trouble: the first is 0.0004 off its sheet, the second 0.4,
    // the third 5.6 high, the fourth has no second part, and the fifth lies on the lower side and
    // names its parts in the other order.
    write("plan.csv", "X,Y,Z,Weld_Type,Connected Part 1,Connected Part 2\n20,103,1.2004" + spot + "S2\n60,103,1.6" +
                          spot + "S2\n100,103,5.6" + spot + "S2\n140,103,1.2" + spot +
                          "\n180,103,0,Resistance Spot,S2,S1\n");
    // The import asks something before it goes on. Without --yes the question stays open, and this
    // run, which has no -o, serves to see that it says so.
    EXPECT_HOLDS(seam(scripts + "import.js lap.prt plan.csv").err, "[not answered; --yes answers \"Yes\"]");
    ASSERT_EQ(seam(scripts + "import.js lap.prt plan.csv --yes" + out).status, 0);
    const Outcome o = seam(scripts + "reconnect.js lap.prt" + out);
    const std::string faces = "  C2/O2/F.6  C3/O2/F.6  ";
    // SPW1 gets no distance, as 0.0004 is too little to tell. SPW2 lies 1.6 - 1.2 = 0.4 above the
    // lower sheet's top and is saved with a remark. SPW3 is 5.6 - 2.7 = 2.9 above the upper sheet
    // and stays in doubt. The command at the end names SPW2 alone, the one that was saved off its
    // sheets.
    EXPECT_EQ(o.out,
              "SPW1" + faces + "saved\nSPW2" + faces + "0.4 mm off  saved\nSPW3" + faces +
                  "2.9 mm off  left for review\nSPW5  C3/O2/F.5  C2/O2/F.5  saved\nSPW4" + faces +
                  "left for review\nSPW3 SPW4: Connected parts of the weld are missing\n"
                  "saved, but not on their sheets: SPW2; this moves them there before a robot gets the places:\n  " +
                  in_build("seam") + " " + scripts + "reconnect.js lap.prt project -o lap.prt\n");
    EXPECT_HOLDS(o.err, "The weld does not say which part it joins here");

    // With "project" the saved spot is also moved onto the sheet, from z = 1.6 to 1.2. SPW3 keeps
    // its height of 5.6, because a weld that is left for review is not moved.
    EXPECT_HOLDS(seam(scripts + "reconnect.js lap.prt project" + out).out,
                 "SPW1" + faces + "saved\nSPW2" + faces + "moved 0.4 mm  saved");
    const std::string shown = seam("show lap.prt").out;
    EXPECT_HOLDS(shown, "\"SPW2\"  at 60 103 1.2\n");
    EXPECT_HOLDS(shown, "\"SPW3\"  at 100 103 5.6\n"); // in doubt: perhaps it belongs elsewhere
    const std::string checked = seam(scripts + "advisor.js lap.prt checks.xml").out;
    EXPECT_HOLDS(checked, "5 checked: ");
    // The advisor measures for itself and agrees: after the projection SPW3 is the one point that
    // is too far from its faces.
    EXPECT_HOLDS(checked, "PointFaceDistance, greater than 0.1 mm: SPW3 (2.9)\n"); // SPW5 lies on its second sheet
}

TEST_F(Sheets, SpotsKnowSheetsThatAreModelledAsSurfaces) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    // A sheet without thickness, 303.4 long and between two given values of y. The factor turns mm
    // into the metres of the kernel; the length is in metres already.
    const auto surface = [](double from, double to, double z) {
        return BV_BODY_create_sheet_rectangle(Point3{151.7, (from + to) / 2, z} * 1e-3, {0, 0, 1}, {1, 0, 0}, 0.3034,
                                              (to - from) * 1e-3);
    };
    assemble({surface(0, 40.3, 0), surface(11.7, 90, 0.4)});
    // The new sheet begins at 13 in place of 11.7, so the lap shrinks from 28.6 to 27.3 and the
    // spots still have their sheets.
    step("new", {surface(13, 90, 0.4)});
    ASSERT_EQ(seam(scripts + "spots.js lap.prt -o lap.prt").err, "");
    seam(scripts + "advisor.js lap.prt report.xml -o lap.prt");
    EXPECT_HOLDS(seam(scripts + "information.js lap.prt table C3").out, "\nSPW7 ");
    // The advisor's results were saved with the part by the run above. They describe the old
    // sheet, so replacing it has to say for which welds they no longer hold.
    EXPECT_HOLDS(seam(scripts + "replace.js lap.prt C3 new.step").out,
                 "SPW1-SPW7: results of the advisor are outdated");
}

// Its subset is shown by another workset. The upper sheet becomes 0.5 thicker.
TEST_F(Sheets, SpotsGoOntoTheirSheetWhateverUnitsTheWorksetHas) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    // Makes a second workset around the subset that exists already, in the units that the argument
    // names. The subset keeps its own units, so that lengths have to be converted between the two.
    write("other.js", R"(
        var design = QVOpen.PDM.CollaborativeDesign, other = design.CreateWorkset("other.prt", QVOpen.Part.Units[args[0]]);
        design.AddSubset(other, "hull_subset1.prt", "DESIGN");
        other.Save();)");
    // Each row has the option that gives the parts their units, the units of the other workset,
    // and the place of a spot as the subset shows it. The new top is at 902.6 mm, which is 35.5354
    // in, and the middle of the sheet at 41.5 mm, or 1.6339 in.
    for (const auto& [own, shown, place] :
         {std::array{"", "Inches", " 41.5 902.6\n"}, {" --inch", "Millimeters", " 1.6339 35.5354\n"}}) {
        // Both rounds use the same file names, and the second one needs parts in other units. The
        // STEP files and the script may stay.
        for (const auto& file : std::filesystem::directory_iterator(dir.string()))
            if (file.path().extension() == ".prt") std::filesystem::remove(file);
        part("low", {box({0, 0, 900}, {483, 83, 901.2})}, own);
        part("top", {box({0, 0, 901.2}, {483, 83, 902.1})}, own);
        step("thick", {box({0, 0, 901.2}, {483, 83, 902.6})});
        ASSERT_EQ(seam(scripts + "workset.js hull low+top").err, "");
        EXPECT_HOLDS(seam(scripts + "spots.js hull_subset1.prt -o hull_subset1.prt").out, "SPW1-SPW");
        ASSERT_EQ(seam(std::string("run other.js ") + shown).err, "");
        seam(scripts + "replace.js hull_subset1.prt C3 thick.step -o hull_subset1.prt");
        const std::string found = seam(scripts + "reconnect.js other.prt project -o other.prt").out;
        // The distance is told in the units of the workset that was named in the command: for
        // parts in inches that is the one in millimetres, and the other way round. 0.5 mm is 0.02
        // in.
        EXPECT_HOLDS(found, *own ? "moved 0.5 mm  saved\n" : "moved 0.02 in  saved\n");
        // Reconnecting was run on other.prt, and the moved spots are found in the subset's file,
        // this time in the subset's own units.
        EXPECT_HOLDS(seam("show hull_subset1.prt").out, place);
    }
}

// The finder and the part itself say the same of them.
TEST_F(Sheets, MeasurementPointsOffTheirNewSheetAreInDoubt) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    assemble({box({0, 0, 0}, {203.3, 117, 1.2})});
    write("plan.csv", "X,Y,Z,Measurement Type,Connected Part 1\n20,43,1.2,Measurement Surface,S1\n"
                      "47,43,1.2,Measurement Stud,S1\n74,43,1.2,Measurement Custom1,S1\n");
    ASSERT_EQ(seam(scripts + "import.js lap.prt plan.csv --yes" + out).status, 0);
    EXPECT_EQ(seam(scripts + "reconnect.js lap.prt" + out).out, "MEA1-MEA3  C2/O2/F.6  saved\n");
    // The sheet goes down by 0.7 and then by 3.3, both counted from its first place. Since nothing
    // projects the points, they stay at z = 1.2, and the second distance is 3.3 and not 2.6.
    for (const auto& [lower, told, note] : {std::tuple{0.7, "0.7 mm off  saved\n", ""},
                                            {3.3, "3.3 mm off  left for review\n", "MEA1-MEA3: note 3630235: "}}) {
        step("low", {box({0, 0, -lower}, {203.3, 117, 1.2 - lower})});
        const std::string err = seam(scripts + "replace.js lap.prt C2 low.step" + out).err;
        // An empty note is a prefix of any text, so this line says nothing in the first round. The
        // next one makes up for it: no message at all where no note is expected.
        EXPECT_EQ(err.substr(0, std::string(note).size()), note);
        EXPECT_EQ(err.empty(), !*note) << err;
        EXPECT_HOLDS(seam(scripts + "reconnect.js lap.prt" + out).out, told);
    }
}

// Two posts of one file, of which the new one hangs above the floor.
TEST_F(Sheets, APlateIsReplacedWhereverItStandsAndItsWeldsAreNamedThatDoNotFit) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    // The products are the assembly, a floor and a post; the numbers 1, 2 and 2 refer to them by
    // index, so the same post is placed twice, the second time 60 mm further along x. The posts
    // become C3 and C4 and share one file.
    BV_model model{{{"lap", {}, {{1, {}, {}}, {2, {}, {}}, {2, get_translation_matrix(0.06, 0, 0), {}}}},
                    {"floor", {box({0, 0, 0}, {200, 80, 10})}, {}},
                    {"post", {box({20, 20, 10}, {31, 57, 61})}, {}}},
                   {0},
                   0.001};
    BV_STEP_write(dir / "lap.step", model);
    // The foot of the new post is at z = 33 and the floor's top at 10, hence the 23 mm in the
    // messages below.
    step("post", {box({20, 20, 33}, {33, 54, 61})});
    seam("new lap.step lap.prt");
    ASSERT_EQ(seam(scripts + "fillet.js lap.prt 4" + out).err, "");
    // The name of the product is not a way to name a plate. The command has to refuse it and tell
    // how to find one that works.
    EXPECT_HOLDS(seam(scripts + "replace.js lap.prt post post.step" + out).err, "seam show lists them, such as C2");
    const Outcome o = seam(scripts + "replace.js lap.prt C4 post.step" + out);
    // The posts share a file, so replacing C4 changes C3 too, and the user has to be told. The
    // four welds of both posts are out of date after a command that named one.
    EXPECT_TRUE(
        o.out.starts_with("replaced C4, and with it C3, which show the same file\nthe welds that are out of date "))
        << o.out;
    EXPECT_HOLDS(o.err, "SPW1-SPW4: note 3630026: ");
    const std::string told = seam(scripts + "reconnect.js lap.prt" + out).out;
    // The question mark stands for the face that was not found. The distance names the post that
    // belongs to each pair of welds, although both hang equally high.
    for (const char* line :
         {"SPW1 SPW2  ?  C2/O2/F.6  23 mm away from C3/O2\n", "SPW3 SPW4  ?  C2/O2/F.6  23 mm away from C4/O2\n"})
        EXPECT_HOLDS(told, line);
}

// The rib stands on the floor, whichever way it leans.
TEST_F(Sheets, FilletsFollowARibThatLeansMoreAndStandsElsewhere) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    // The section has a foot of 9 at z = 10, the top of the floor, and is shifted by 100 * lean at
    // a height of 110. It is given in metres and drawn along y for 231.9 mm.
    const auto rib = [](double x, double lean) {
        BRepBuilderAPI_MakePolygon profile;
        for (const auto& [dx, z] : {std::pair(0., 10.), {9., 10.}, {9 + 100 * lean, 110.}, {100 * lean, 110.}})
            profile.Add(gp_Pnt((x + dx) * 1e-3, 0.02, z * 1e-3));
        profile.Close();
        return occ_new_body(
            BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(profile.Wire()), gp_Vec(0, 0.2319, 0)).Shape());
    };
    // In the first round the rib merely leans more, from 0.4 to 0.6. In the second its foot moves
    // by 63.7 as well, so that neither the place nor the direction of the sides is what the welds
    // knew.
    for (const double x : {100., 163.7}) {
        assemble({box({0, 0, 0}, {400, 300, 10}), rib(100, 0.4)});
        EXPECT_HOLDS(seam(scripts + "fillet.js lap.prt 5.3" + out).out, "SPW2");
        step("new", {rib(x, 0.6)});
        ASSERT_EQ(seam(scripts + "replace.js lap.prt C3 new.step" + out).err, "");
        const std::string told = seam(scripts + "reconnect.js lap.prt" + out).out;
        // Each weld has to stay on its own side of the rib: SPW1 on F.2 and SPW2 on F.4. With the
        // two faces exchanged, lengths and volumes would still be equal and the table below would
        // not show it.
        EXPECT_HOLDS(told, "SPW1  C3/O2/F.2  C2/O2/F.6  saved\nSPW2  C3/O2/F.4  C2/O2/F.6  saved\n");
        const std::string table = seam(scripts + "information.js lap.prt table").out;
        // 5.3² / 2 * cos(atan(0.6)) * 231.9, on either side
        EXPECT_HOLDS(table, "SPW1   Fillet T-Joint  231.9 mm  2792.88 mm3");
        EXPECT_HOLDS(table, "SPW2   Fillet T-Joint  231.9 mm  2792.88 mm3");
    }
}

// The new flange stands further in. Its bend has a radius of 2.5, and the points lie 1.3 beyond its beginning.
TEST_F(Sheets, PointsInTheBendOfANewFlangeAreInDoubt) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    // An angle 0.9 thick: the second box takes away all but a flange at the bottom and a wall at
    // y. The two edges along the bend get radii of 2.5 outside and 1.6 inside, whose difference is
    // the thickness.
    const auto flange = [](double y) {
        const BV_ENTITY_t body = without(box({0, y, 1.1}, {203, y + 40, 21}), box({-1, y + 0.9, 2}, {204, y + 41, 22}));
        for (const auto& [beside, z, radius] : {std::tuple(0., 1.1, 2.5), {0.9, 2., 1.6}}) {
            const Point3 middle = Point3{101.5, y + beside, z} * 1e-3;
            // Finds the edge to be rounded as the one nearest to a point in the middle of it. This
            // is done anew for the inner edge, after the first rounding has already changed the
            // body.
            BV_BODY_fix_blends(BV_range(BV_BODY_ask_edges(body), middle).a.entity, radius * 1e-3);
        }
        return body;
    };
    assemble({box({0, 0, 0}, {203, 100, 1.1}), flange(20)});
    std::string plan = "X,Y,Z,Weld_Type,Connected Part 1,Connected Part 2\n";
    // Each kind of point gets its own place, 27 further along x, so that the six do not lie on
    // each other. All have y = 36.7, well on the flat part of the first flange, whose bend ends at
    // 22.5.
    int x = 0;
    for (const char* type : {"Resistance Spot", "Arc Spot", "Clinch", "Dollop", "Weld Nut", "Weld Stud"})
        plan += std::to_string(x += 27) + ",36.7,1.1," + type + ",S1,S2\n";
    write("plan.csv", plan);
    ASSERT_EQ(seam(scripts + "import.js lap.prt plan.csv --yes" + out).status, 0);
    EXPECT_HOLDS(seam(scripts + "reconnect.js lap.prt" + out).out, "  saved\n");
    // Before the change no point may have a note. The six that are counted at the end are thus due
    // to the new flange.
    EXPECT_EQ(seam("show lap.prt").out.find("note "), std::string::npos);

    step("new", {flange(35.5)});
    ASSERT_EQ(seam(scripts + "replace.js lap.prt C3 new.step" + out).status, 0);
    // The new bend goes from y = 35.5 to 38, and the points at 36.7 are over it. Even "all", which
    // accepts doubtful plates elsewhere, must not save them.
    for (const char* how : {"", "all"}) {
        const std::string told = seam(scripts + "reconnect.js lap.prt " + how + out).out;
        EXPECT_HOLDS(told, "  left for review\n");
        EXPECT_EQ(told.find("  saved\n"), std::string::npos) << told;
    }
    const std::string shown = seam("show lap.prt").out, note = "note 3630276";
    int notes = 0;
    // Goes on one character after each hit, so that the same note is not found again. There has to
    // be one for each of the six kinds.
    for (std::size_t at = 0; (at = shown.find(note, at)) != shown.npos; ++at) ++notes;
    EXPECT_EQ(notes, 6) << shown;
}

TEST_F(Sheets, SpotsKnowTheirSheetsWhenAFileThatWasMissingComesBack) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    assemble({upper(), lower()});
    ASSERT_EQ(seam(scripts + "spots.js lap.prt" + out).err, "");
    const std::string before = seam(scripts + "reconnect.js lap.prt" + out).out;
    EXPECT_HOLDS(before, "  saved\n");
    // Each sheet is missing once. The run in between has -o, so the part is saved while a sheet is
    // away, and this must not cost the welds what they know of it: once the file is back, the
    // output is the same as before, to the letter.
    for (const char* sheet : {"S1.prt", "S2.prt"}) {
        std::filesystem::rename(dir / sheet, dir / "away");
        EXPECT_HOLDS(seam(scripts + "reconnect.js lap.prt" + out).err, std::string(sheet) + " cannot be loaded");
        std::filesystem::rename(dir / "away", dir / sheet);
        const Outcome o = seam(scripts + "reconnect.js lap.prt" + out);
        EXPECT_EQ(o.err, "");
        EXPECT_EQ(o.out, before);
    }
}

// Its flange ends 3.7 beside the spots now, which lie level with its lower side.
TEST_F(Sheets, SpotsBesideTheFlangeThatTheyHeldNameIt) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    assemble({upper(), lower()});
    ASSERT_EQ(seam(scripts + "spots.js lap.prt" + out).err, "");
    // The spots were at y = 10, and the new flange ends at 6.3: 10 - 6.3 = 3.7.
    step("short", {box({0, -60, 0}, {480, 6.3, 2})});
    seam(scripts + "replace.js lap.prt C3 short.step" + out);
    // Both words are given at once, so neither accepting a sheet nor moving onto it may hide that
    // the spots lie beside it. The message has to give the distance and must not call the plate
    // missing, as it is there.
    const std::string found = seam(scripts + "reconnect.js lap.prt all project" + out).out;
    EXPECT_HOLDS(found, "  3.7 mm away from C3/O2\n");
    EXPECT_EQ(found.find("missing"), std::string::npos) << found;
}

// A tube gives way to a round bar before anything is reconnected, and both stand 53 lower.
TEST_F(Sheets, AWeldThatHasLostBothPlatesIsFoundWhenOneComesBack) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    const BV_ENTITY_t tube = without(box({40, 40, 11.3}, {130.7, 110.3, 211}), box({45, 45, 11}, {125.7, 105.3, 212}));
    assemble({box({0, 0, 0}, {200.3, 150.7, 11.3}), tube});
    // The first base has a hole of the bar's radius, 40, at its old height, so the bar goes
    // through it. The second is whole and lies with its top at -41.7, where the bar's foot stands.
    step("base", {without(box({0, 0, 0}, {200.3, 150.7, 11.3}), rod({85, 75, -1}, 40, 20))}); // for the bar
    step("low", {box({0, 0, -53}, {200.3, 150.7, -41.7})});
    step("bar", {rod({85, 75, -41.7}, 40, 300)});
    ASSERT_EQ(seam(scripts + "fillet.js lap.prt 4" + out).err, "");
    // Nothing is reconnected between the two replacements. The weld loses its tube first and then
    // its floor, so that neither of its faces is left as a hint for the other.
    seam(scripts + "replace.js lap.prt C3 bar.step" + out);
    seam(scripts + "replace.js lap.prt C2 low.step" + out);
    EXPECT_HOLDS(seam(scripts + "reconnect.js lap.prt" + out).out, "  ?  a plate is missing\n");
    // The base comes back at its old height first and goes down again after that. Both times the
    // weld must be found, round the bar and no longer round the tube: 2 * pi * 40 = 251.327.
    for (const char* base : {"base.step", "low.step"}) {
        seam(scripts + "replace.js lap.prt C2 " + base + out);
        EXPECT_HOLDS(seam(scripts + "reconnect.js lap.prt" + out).out, "  saved\n");
        EXPECT_HOLDS(seam("show lap.prt").out, "length 251.327 mm"); // round the bar
    }
}

// The tube is 40.6 wide and 3.1 thick. Once it has moved by about half of that, its other wall is nearer to the weld.
TEST_F(Sheets, AFilletStaysOnItsSideOfAWallWhenItsTubeIsMadeAnewElsewhere) {
    const auto stand = [this](double x) {
        part("post",
             {without(box({x, 11, 0}, {x + 40.6, 51.6, 130}), box({x + 3.1, 14.1, -1}, {x + 37.5, 48.5, 131}))});
    };
    part("base", {box({0, 0, -10.7}, {320.7, 150.7, 0})});
    write("left.js", R"(
        var welds = QVOpen.PDM.CollaborativeDesign.GetFeatures(QVOpen.find(""));
        print(welds.filter(function (f) { return f.HasUserAttribute("ID"); })[0].GetBodies()[0].GetBox().Min.X);)");
    // The two welds to be tried: one outside the left wall, and one inside the tube on the same
    // wall. "left" is the lowest x that the weld's body has to have after the move.
    struct Case {
        int wall; // from the left
        double way, left;
    };
    // Outside, the leg of 4 lies to the left of the face: 107.7 - 19.3 - 4 = 84.4. Inside, the
    // body begins at the face: 110.8 - 19.1 = 91.7. The right wall's inner face is nearer to the
    // old places, 18.2 against 19.3 away and 15.3 against 19.1, so distance alone would pick the
    // wrong wall.
    for (const Case& c : {Case{0, -19.3, 107.7 - 19.3 - 4}, {1, -19.1, 110.8 - 19.1}}) {
        stand(107.7);
        std::filesystem::remove(dir / "frame.prt");
        assembly("frame", {"base", "post"});
        // Sorts the faces by the middle of each along an axis, so that the test does not need
        // their names: place 5 along z is the top of the base, and places 0 and 1 along x are the
        // outer and the inner side of the left wall.
        write("weld.js", R"(
            function face(plate, axis, place) {
                return QVOpen.find("").GetComponents()[plate].GetBodies()[0].GetFaces().sort(function (a, b) {
                    return a.GetCentroid()[axis] - b.GetCentroid()[axis];
                })[place].GetJournalidentifier();
            }
            args = [face(0, "Z", 5), face(1, "X", )" +
                             std::to_string(c.wall) + "), '4'];" + example_script("fillet.js"));
        EXPECT_HOLDS(seam("run weld.js frame.prt -o frame.prt").out, "welded SPW1");
        // Writes post.prt itself once more, without replace.js. The assembly finds out when it is
        // loaded by the next command.
        stand(107.7 + c.way);
        const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " frame.prt all -o frame.prt");
        EXPECT_HOLDS(o.out, "  saved\n");
        EXPECT_NEAR(std::stod(seam("run left.js frame.prt").out), c.left, 1e-3) << o.out << o.err;
    }
}

// The line through the walls of the tube has to start at the weld, not where the assembly shows it.
TEST_F(Sheets, AFilletRoundATubeIsFoundAgainWhereverItsPartWasShownWhenItWasMade) {
    part("stand", {box({0, 0, -9.3}, {91.7, 83.1, 0}),
                   without(rod({43.9, 40.7, 0}, 24.3, 61), rod({43.9, 40.7, -1}, 19.8, 63))});
    // The weld is made in the stand while an assembly in inches is displayed, in which the stand
    // is shifted and tilted. Coordinates of the display are thus far from those of the part. The
    // outer surface of the tube is found as its largest face, the floor's top as the one above z =
    // -1.
    write("weld.js", R"(
        var parts = QVOpen.PartCollection, stand = parts.Open("stand.prt"), top = parts.Create("top.prt", QVOpen.Part.Units.Inches);
        QVOpen.Assemblies.ComponentAssembly(top).AddComponent("stand.prt", "stand", {X: 11.3, Y: -7.1, Z: 5.9}, {X: 0, Y: 0.6, Z: 0.8}, {X: 1, Y: 0, Z: 0});
        parts.SetDisplay(top);
        parts.SetWork(stand);
        function largest(body) { return body.GetFaces().sort(function (a, b) { return b.GetArea() - a.GetArea(); })[0]; }
        var fillet = QVOpen.Weld.WeldManager(stand).CreateFilletBuilder(null), floor = stand.GetBodies()[0], tube = stand.GetBodies()[1];
        var top_of_floor = floor.GetFaces().filter(function (f) { return f.GetCentroid().Z > -1; })[0];
        fillet.GetFaceset1().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([top_of_floor])]);
        fillet.GetFaceset2().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([largest(tube)])]);
        fillet.Commit();
        stand.Save();)");
    ASSERT_EQ(seam("run weld.js").status, 0);
    // The stand is opened alone now, without the assembly. If the weld had remembered a place as
    // the assembly showed it, the way through the walls would begin somewhere else.
    const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " stand.prt");
    EXPECT_HOLDS(o.out, "  saved\n") << o.err;
}

// Whoever names the subassembly, or a subset, in place of its plate would have both plates there, one in the other.
TEST_F(Sheets, AnAssemblyTakesNoPlateInPlaceOfThoseOfItsComponents) {
    assemble({upper(), lower()});
    step("longer", {box({0, 0, 2}, {517, 80, 4})});
    const std::string before = read("lap.prt");
    // "part" means the plates of the file that is named. An assembly has none, so the command has
    // to stop; the comparison of the whole file afterwards shows that it wrote nothing in spite of
    // -o.
    const Outcome o = seam("run " + in_tree("app/scripts/replace.js") + " lap.prt part longer.step -o lap.prt");
    EXPECT_HOLDS(o.err, "lap has no plates of its own, only components");
    EXPECT_EQ(read("lap.prt"), before);
}

// Two welds end where the snipe of their plate leads away from a flange that goes on for 2 mm. Another touches three
// walls of the four that were picked.
TEST_F(Sheets, WeldsOnAnUnchangedPartKeepTheirFacesAndTheirEnds) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    // The cut is a slanted plane with x + z = 20.9. At the foot of the plate, z = 7.4, that is x =
    // 13.5, which is 11 from its end and 2 beyond the beginning of the flange at 11.5.
    const BV_ENTITY_t snipe = // over 11 x 11
        BV_BODY_create_solid_block({0.008, 0, 0.0129}, {-M_SQRT1_2, 0, -M_SQRT1_2}, {0, 1, 0}, 0.1, 0.1, 0.1);
    assemble({box({11.5, -50, 0}, {141, 50, 7.4}), without(box({2.5, -3.85, 7.4}, {39.5, 3.85, 87}), snipe),
              box({120, -11, 7.4}, {151.3, 12, 67})});
    ASSERT_EQ(seam(scripts + "fillet.js lap.prt 4.3 -o lap.prt").err, "");
    // Prints seven decimals of each volume and the number of faces in the second set. A weld that
    // was remade with slightly other ends, or with fewer faces than were picked, would change this
    // text.
    const std::string look = R"(
        welds().forEach(function (weld) {
            var fillet = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(weld);
            print(weld.GetBodies()[0].GetVolume().toFixed(7), fillet.GetFaceset2().GetObjects().length);
            fillet.Destroy();
        });)";
    const std::string before = run("lap.prt", look);
    // The plate touches the flange from x = 13.5 to 39.5: 4.3 * 4.3 / 2 * 26 = 240.37.
    EXPECT_TRUE(before.starts_with("240.3700000 ")) << before; // 26 long
    // Nothing has been replaced, and "all" still goes through the welds. It may confirm them but
    // must not lose the fourth picked wall, which the weld does not touch.
    ASSERT_EQ(seam(scripts + "reconnect.js lap.prt all -o lap.prt").err, "");
    EXPECT_EQ(run("lap.prt", look), before);
}

// The wall stands on both sides of a hole for cables. Beside its first foot the floor ends after 15 of 40.
TEST_F(Sheets, WhatAFilletHasLeftFromTheBeginningIsNoReasonToMakeItAnew) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt",
                      again = scripts + "reconnect.js lap.prt";
    // The hole is open at the bottom and parts the foot of the wall in two, from 0 to the given
    // value and from 60 to 100.
    const auto wall = [](double hole) {
        return without(box({50, 0, 0}, {56, 100, 70}), box({50, hole, 0}, {56, 60, 12}));
    };
    // The floor is cut away up to x = 48.3 for the first 15 mm, which leaves 1.7 beside the wall,
    // less than the leg of 4. Of the first foot, 40 long, the weld therefore gets 25.
    assemble({without(box({0, 0, -9}, {90, 100, 0}), box({20, -1, -9}, {48.3, 15, 0})), wall(40)});
    EXPECT_HOLDS(seam(scripts + "fillet.js lap.prt C2/O2/F.3 C3/O2/F.1 4 50,30,0" + out).out, "mm3  25.0");
    // The weld is shorter than its foot, but it was so when it was made. That is no loss, and the
    // output must be the plain "saved".
    EXPECT_HOLDS(seam(again + out).out, "SPW1  C2/O2/F.3  C3/O2/F.1  saved\n");

    step("wall", {wall(33.7)});
    ASSERT_EQ(seam(scripts + "replace.js lap.prt C3 wall.step" + out).status, 0);
    // The new foot is 33.7 long. A single command has to do, and after it nothing but the stretch
    // without room stays open, as the last check says.
    EXPECT_EQ(do_as_told(seam(again + out).out), 1); // which welds both feet on both sides
    const std::string told =
        seam(scripts + "fillet.js lap.prt 4" + out).out; // there is no room beside the end of the floor
    EXPECT_TRUE(told.starts_with("corners stay open: C2/O2 and C3/O2 (15 mm ")) << told;
}

// The tops stay flush. A thicker neighbour still holds the groove.
TEST_F(Sheets, AGrooveDeeperThanItsNewPlatesIsNamed) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    assemble({box({0, 0, 0}, {100.5, 80, 6.7}), box({100.5, 0, 0}, {200, 80, 6.7})});
    ASSERT_EQ(seam(scripts + "groove.js lap.prt C2/O2/F.6 C3/O2/F.6 V 6.7 60" + out).err, "");
    // Takes 1.8 away from below, so a plate of 6.7 becomes 4.9 thick with its top where it was.
    // The return value is what replace.js reports about the welds.
    const auto replace = [&](const std::string& plate, double from, double to) {
        step("thin", {box({from, 0, 1.8}, {to, 80, 6.7})});
        return seam(scripts + "replace.js lap.prt " + plate + " thin.step" + out).err;
    };
    EXPECT_EQ(replace("C2", 0, 100.5), "");
    // C3 still has its 6.7, the depth of the groove, so the weld is saved. This is done before C3
    // is replaced too, and so the later doubt comes from the second plate alone.
    EXPECT_HOLDS(seam(scripts + "reconnect.js lap.prt" + out).out, "C3/O2/F.6  saved");
    EXPECT_HOLDS(replace("C3", 100.5, 200), "SPW1: note 3630273: The groove is 6.7 deep, and its plates are 4.9 thick");
    EXPECT_HOLDS(seam(scripts + "reconnect.js lap.prt" + out).out, "C3/O2/F.6  left for review");
}

// Between a bar and a plate lies 10.3 - sqrt(10.3^2 - 6^2) at a depth of 6. The thicker bar leaves as much at 7.91,
// which fillet.js makes with two digits. The end of a plate that reaches up to the top of the bar has room for a groove
// as deep as the plate is thick.
TEST_F(Sheets, AFlaredGrooveBesideAnotherRoundingOrPlateIsNamedWithItsNewDepth) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    // The end of this plate is at x = 8, where the bars touch it. It reaches up to y = 12.1, the
    // top of the second bar, and its thickness is 12.1 less the given bottom.
    const auto plate = [](double bottom) { return box({-40, bottom, 0}, {8, 12.1, 120}); };
    // Each case has the two plates, the depth of the groove and the welds it makes, then which
    // component is replaced and by what, the note to be told, and the depth with which the groove
    // is made anew.
    const struct {
        BV_ENTITY_t plate, bar;
        std::string depth, welds, replaced;
        BV_ENTITY_t by;
        std::string told, command;
    } cases[] = {
        {box({0, -40, 0}, {8, 40, 120}), rod({18.3, 0, 0}, 10.3, 120), "6", "SPW1 SPW2", "C3",
         rod({25.2, 0, 0}, 17.2, 120), "3630283: The groove is 1.08 wide where it was 1.93", "7.9"},
        {plate(7.1), rod({20.1, 0, 0}, 12.1, 120), "5", "SPW1", "C2", plate(6.2),
         "3630283: The groove is 7.52 wide where it was 12.1, as its plates have another shape now; make it 5.9 deep",
         "5.9"},
        {plate(7.1), rod({20.1, 0, 0}, 12.1, 120), "5", "SPW1", "C2", plate(7.9),
         "3630029: The groove is deeper than the end of the plate or profile beside the rounding is thick; make "
         "it 4.2 deep",
         "4.2"}};
    for (const auto& [first, second, depth, welds, replaced, by, told, command] : cases) {
        SCOPED_TRACE(told);
        std::filesystem::remove(dir / "lap.prt");
        assemble({first, second});
        ASSERT_EQ(seam(scripts + "groove.js lap.prt C3/O2/F.1 C2/O2/F.2 flared-bevel " + depth + " 0" + out).err, "");
        step("new", {by});
        EXPECT_HOLDS(seam(scripts + "replace.js lap.prt " + replaced + " new.step" + out).err,
                     welds + ": note " + told);
        const std::string found = seam(scripts + "reconnect.js lap.prt" + out).out;
        EXPECT_HOLDS(found, "left for review");
        EXPECT_HOLDS(found, welds + ": The groove is ");
        // Does what the note advises: groove.js takes the names of the welds in place of faces and
        // makes them anew with the new depth. Reconnecting must then have no more doubt about
        // them.
        EXPECT_HOLDS(seam(scripts + "groove.js lap.prt " + welds + " " + command + out).out, "welded SPW1 anew");
        EXPECT_HOLDS(seam(scripts + "reconnect.js lap.prt" + out).out, "  saved\n");
    }
}

// The root of the thicker plate is open. A weld that never went through may stay as it is, and so may one that still
// goes through the other plate.
TEST_F(Sheets, AGrooveThatNoLongerGoesThroughItsPlatesIsNamed) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    const std::string note =
        "SPW1: note 3630275: The groove is 6.7 deep and went right through a plate that is 8.1 thick now";
    // The first plate is 6.7 thick and the other one 6.7 less its bottom. A groove of 6.7 goes
    // through the first, while one of 5.3 goes through neither. With the bottom at 0 the other
    // plate is 6.7 thick as well and is still gone through when the first one grows to 8.1.
    const struct {
        std::string depth;
        double bottom; // of the plate that stays
        bool is_open;
    } cases[] = {{"6.7", -4, true}, {"5.3", -4, false}, {"6.7", 0, false}};
    for (const auto& [depth, bottom, is_open] : cases) {
        std::filesystem::remove(dir / "lap.prt");
        assemble({box({0, 0, 0}, {100.5, 80, 6.7}), box({100.5, 0, bottom}, {200, 80, 6.7})});
        ASSERT_EQ(seam(scripts + "groove.js lap.prt C2/O2/F.6 C3/O2/F.6 V " + depth + " 60" + out).err, "");
        step("thick", {box({0, 0, -1.4}, {100.5, 80, 6.7})});
        const std::string told = seam(scripts + "replace.js lap.prt C2 thick.step" + out).err;
        // Where nothing should be told, the start of the message is compared with an empty text,
        // which holds only if the whole message is empty.
        EXPECT_EQ(told.substr(0, note.size()), is_open ? note : "");
        const std::string found = seam(scripts + "reconnect.js lap.prt" + out).out;
        EXPECT_HOLDS(found, is_open ? "left for review" : "saved");
        EXPECT_EQ(found.find("groove.js lap.prt SPW1 8.1 -o lap.prt") != found.npos, is_open) << found;
        if (is_open) { EXPECT_HOLDS(seam(scripts + "groove.js lap.prt SPW1 8.1" + out).out, "welded SPW1 anew"); }
        // No case may end with a note: the first has its groove made anew at 8.1, and the others
        // had no reason for one.
        EXPECT_EQ(seam("show lap.prt").out.find("note "), std::string::npos);
    }
}

TEST_F(Sheets, AJointSaysThatAPlateCutsIntoTheOther) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    assemble({box({0, 0, 0}, {200, 8.5, 90}), box({50, 8.5, 0}, {57.3, 100, 90})});
    ASSERT_EQ(seam(scripts + "joints.js lap.prt" + out).err, "");
    // The second plate begins at y = 8.5. A web that is 10.2 thick reaches 1.7 into it, and one of
    // 7.9 leaves a gap of 0.6. The second web replaces the first, so the joint goes from one fault
    // to the other without being right in between.
    for (const auto& [to, told] : {std::pair{10.2, "A plate of the joint cuts into the other"},
                                   {7.9, "The plates of the joint do not touch each other"}}) {
        step("web", {box({0, 0, 0}, {200, to, 90})});
        EXPECT_HOLDS(seam(scripts + "replace.js lap.prt C2 web.step" + out).err, told);
    }
}

TEST_F(Sheets, APlugThatRisesOutOfItsNewPlateIsNamed) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    // The cutter for the hole begins 1 below the plate and is 20 long, so it goes through
    // whichever thickness is asked.
    const auto lid = [](double top) { return without(box({0, 0, 0}, {100, 80, top}), rod({50, 40, -1}, 6.2, 20)); };
    assemble({box({0, 0, -10}, {100, 80, 0}), lid(4.1)});
    ASSERT_EQ(seam(scripts + "plug.js lap.prt C3/O2/F.3 C2/O2/F.6 4.1" + out).err, "");
    // The lid becomes 2.3 thick while the weld in its hole stays 4.1 deep, and would stand out by
    // 1.8. Reconnecting must not accept this without a word.
    step("lid", {lid(2.3)});
    EXPECT_HOLDS(seam(scripts + "replace.js lap.prt C3 lid.step" + out).err,
                 "SPW1: note 3630274: The weld is 4.1 deep, and its plate ends 2.3 above the other one");
    EXPECT_HOLDS(seam(scripts + "reconnect.js lap.prt" + out).out, "left for review");
}

TEST_F(Sheets, WeldsThatAreSavedOnTheirLargerPlateCountAsConfirmed) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    assemble({box({0, 0, 0}, {173, 80, 1.2}), box({200, 0, 0}, {300, 80, 1.2})});
    seam(scripts + "fill.js lap.prt C2/O2/F.6 0.7 20,20,1.2 60,51,1.2" + out);
    seam(scripts + "surface.js lap.prt C2/O2/F.6 0.7 5 20,60,1.2 60,60,1.2" + out);
    // The plate grows from 173 to 191 at the end where no weld is. Both welds lie as they did, but
    // the plate that was confirmed is another one now.
    step("larger", {box({0, 0, 0}, {191, 80, 1.2})});
    seam(scripts + "replace.js lap.prt C2 larger.step" + out);
    EXPECT_HOLDS(seam("show lap.prt").out, "changed since it was confirmed");
    // Whole output, with the two ways of telling success: the filled area names its face as saved,
    // and the surface weld follows its plate. After it the remark from above must be gone from the
    // file.
    EXPECT_EQ(seam(scripts + "reconnect.js lap.prt" + out).out, "SPW1  C2/O2/F.6  saved\nlap_0  follows its plates\n");
    EXPECT_EQ(seam("show lap.prt").out.find("changed since"), std::string::npos);
}

// It has the volume, the surface, the box and the middle that it had.
TEST_F(Sheets, APlateWhoseHolesHaveMovedApartIsAnotherOne) {
    // Two plates that differ in nothing but the holes, at 60.1 or 71.3 on both sides of the
    // middle. If plates were compared by their totals alone, the new one would pass for the old
    // one and would not be taken over.
    for (const auto& [name, away] : {std::pair{"old", 0.0601}, {"new", 0.0713}}) {
        const BV_ENTITY_t plate = box({-100, -30, 0}, {100, 30, 8.3});
        for (const double x : {-away, away})
            BV_BODY_boolean_2(plate, {BV_BODY_create_solid_cyl({x, 0, -0.01}, {0, 0, 1}, {1, 0, 0}, 0.0091, 0.03)},
                              {BV_subtract});
        step(name, {plate});
    }
    ASSERT_EQ(seam("new old.step part.prt").status, 0);
    seam("run " + in_tree("app/scripts/replace.js") + " part.prt part new.step -o part.prt");
    // The hole's wall is 9.1 from its axis, at 71.3 - 9.1 = 62.2, and half of the thickness is
    // 4.15. With the old plate still there, the value would be 51.
    EXPECT_HOLDS(seam("show part.prt").out, "middle 62.2 0 4.15"); // of a wall, 9.1 beside its axis
}

// Three ribs in a row, 50 apart, each known by its length. Their new release is 1 mm thicker.
TEST_F(Sheets, PlatesAreReplacedByNameThenByOrderOrPlace) {
    struct Rib {
        const char* name;
        double at, length;
    };
    // Each case has the ribs as they were and as they come in the new file. The length tells which
    // rib is which, whatever its name, place or position in the list.
    const struct {
        const char* what;
        std::vector<Rib> old, now;
    } cases[] = {
        {"names go before places",
         {{"A", 0, 31}, {"B", 50, 37}, {"C", 100, 41}},
         {{"C", 0, 41}, {"A", 50, 31}, {"B", 100, 37}}},
        {"no names, another order",
         {{"Rib", 0, 31}, {"Rib", 50, 37}, {"Rib", 100, 41}},
         {{"Rib", 100, 41}, {"Rib", 0, 31}, {"Rib", 50, 37}}},
        {"names that only count",
         {{"Rib 1", 0, 31}, {"Rib 2", 50, 37}, {"Rib 3", 100, 41}},
         {{"Rib 1", 50, 37}, {"Rib 2", 100, 41}, {"Rib 3", 0, 31}}},
        {"the row moved by nearly a rib",
         {{"Rib", 0, 31}, {"Rib", 50, 37}, {"Rib", 100, 41}},
         {{"Rib", 40, 31}, {"Rib", 90, 37}, {"Rib", 140, 41}}},
        {"one has another name now",
         {{"A", 0, 31}, {"B", 50, 37}, {"C", 100, 41}},
         {{"C", 100, 41}, {"X", 50, 37}, {"A", 0, 31}}},
    };
    const auto write_ribs = [&](const std::vector<Rib>& ribs, double thickness) {
        BV_model model{{}, {}, 0.001};
        for (const Rib& r : ribs) {
            // The index is taken before the product is added and so points to that product. Every
            // rib becomes a root of its own, and the new part has them as plates of one file.
            model.roots.push_back(static_cast<int>(model.products.size()));
            model.products.push_back({r.name, {box({r.at, 0, 0}, {r.at + thickness, r.length, 10})}, {}});
        }
        BV_STEP_write(dir / "ribs.step", model);
    };
    for (const auto& [what, old, now] : cases) {
        std::filesystem::remove(dir / "ribs.prt");
        write_ribs(old, 9);
        seam("new ribs.step ribs.prt");
        // The file keeps its name and gets the new ribs, 10 thick in place of 9. The change in
        // thickness makes every plate a new one, also those that have not moved.
        write_ribs(now, 10);
        ASSERT_EQ(seam("run " + in_tree("app/scripts/replace.js") + " ribs.prt part ribs.step -o ribs.prt").err, "");
        // 10 * 10 * 31 = 3100, and 3700 and 4100 for the others. The plates have to come in the
        // order of the old ones: each has taken the shape of its own successor, whatever the order
        // in the file.
        EXPECT_EQ(
            run("ribs.prt", "print(part.GetBodies().map(function (b) { return round(b.GetVolume()); }).join(' '));"),
            "3100 3700 4100\n")
            << what;
    }
}

// Each rib has a leg of its own. Two of them come to stand where another one stood, whose welds are still there.
TEST_F(Sheets, EqualRibsKeepTheirFilletsWhenTheyStandFartherApart) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o ribs.prt";
    // A floor and five equal ribs, 8.3 thick. The fourth rib stands at 3 * 80 = 240 afterwards,
    // where the fifth stood before with 4 * 60.
    const auto panel = [&](double apart) {
        BV_list plates{box({-40, 0, -9.1}, {420, 203.7, 0})};
        for (int i = 0; i < 5; ++i) plates.push_back(box({i * apart, 0, 0}, {i * apart + 8.3, 203.7, 61}));
        step("ribs", plates);
    };
    panel(60);
    ASSERT_EQ(seam("new ribs.step ribs.prt").status, 0);
    // The legs go from 2 to 6, one for each rib. As the ribs are equal, this is how the test can
    // tell whose weld it sees later.
    for (int i = 0; i < 5; ++i)
        ASSERT_EQ(seam(scripts + "fillet.js ribs.prt O" + std::to_string(3 + i) + "/F.2 O2/F.6 " +
                       std::to_string(2 + i) + out)
                      .err,
                  "");
    panel(80);
    EXPECT_EQ(seam(scripts + "replace.js ribs.prt part ribs.step" + out).err, "");
    // Works back from the body: the volume is leg * leg / 2 * 203.7, and the middle of a triangle
    // with equal legs lies a third of a leg from the right angle. What is printed is thus the leg
    // and the side of the rib on which the weld sits.
    EXPECT_EQ(run("ribs.prt", R"(QVOpen.Features.FeatureCollection(part).GetContents().forEach(function (f) {
                  if (!f.HasUserAttribute("Weld_Type") || !f.GetBodies().length) return;
                  var weld = f.GetBodies()[0], leg = Math.sqrt(weld.GetVolume() / 203.7 * 2);
                  print(leg.toFixed(3), (weld.GetCentroid().X - leg / 3).toFixed(3)); });)"),
              "2.000 8.300\n3.000 88.300\n4.000 168.300\n5.000 248.300\n6.000 328.300\n");
}

// Each comes to stand where the next one stood, before that goes on.
TEST_F(Sheets, RibsThatMoveOnByTheirPitchOneByOneKeepTheirFillets) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    const auto rib = [](int place) { return box({place * 60., 0, 0}, {place * 60 + 8.3, 203.7, 61}); };
    assemble({box({-40, 0, -9.1}, {420, 203.7, 0}), rib(0), rib(1), rib(2)});
    ASSERT_EQ(seam(scripts + "fillet.js lap.prt 4" + out).err, "");
    // After each step two ribs stand in the same place, until the next one moves on too. The welds
    // of both are there at that moment, and nothing but the component tells them apart. No
    // reconnecting comes in between.
    for (const int i : {0, 1, 2}) {
        step("rib", {rib(i + 1)});
        seam(scripts + "replace.js lap.prt C" + std::to_string(3 + i) + " rib.step" + out);
    }
    // The pairs have to stay with their components C3, C4 and C5 and on their sides, F.1 and F.2.
    EXPECT_EQ(seam(scripts + "reconnect.js lap.prt" + out).out,
              "SPW1  C3/O2/F.1  C2/O2/F.6  saved\nSPW2  C3/O2/F.2  C2/O2/F.6  saved\n"
              "SPW3  C4/O2/F.1  C2/O2/F.6  saved\nSPW4  C4/O2/F.2  C2/O2/F.6  saved\n"
              "SPW5  C5/O2/F.1  C2/O2/F.6  saved\nSPW6  C5/O2/F.2  C2/O2/F.6  saved\n");
}

// Two posts with a stiffener on each side of the second one, an end plate, and braces that cross in the middle of the
// bay. The new release has a shorter bay, a shorter first post, and its members in another order.
TEST_F(Sheets, MembersWithoutNamesAreKnownByTheirShapeAndThenByTheirPlace) {
    const auto frame = [&](double bay, double height, const std::vector<int>& order) {
        // A bar of 300 x 40 x 8 around the middle of the bay, sloping by 0.6 on 0.8. With the sign
        // turned it slopes the other way, so the two braces have the same volume and the same
        // middle and differ in direction alone.
        const auto brace = [&](double rise) {
            return BV_BODY_create_solid_block(Point3{bay / 2, 40, 100} * 1e-3, {0, 1, 0}, {0.8, 0, rise}, 0.3, 0.04,
                                              0.008);
        };
        const BV_list members{box({0, 0, 0}, {11, 83, height}),
                              box({bay, 0, 0}, {bay + 11, 83, 207}),
                              box({bay - 31, 38, 0}, {bay, 46, 60}),
                              box({bay + 11, 38, 0}, {bay + 42, 46, 60}),
                              box({bay + 42, 0, 0}, {bay + 50, 83, 60}),
                              brace(0.6),
                              brace(-0.6)};
        BV_model model{{}, {}, 0.001};
        // The order decides which member comes first in the file. All have the same name, so
        // neither the name nor the position in the list helps to find them again.
        for (const int i : order) {
            model.roots.push_back(static_cast<int>(model.products.size()));
            model.products.push_back({"Solid", {members[i]}, {}});
        }
        BV_STEP_write(dir / "frame.step", model);
    };
    frame(500.3, 207, {0, 1, 2, 3, 4, 5, 6});
    seam("new frame.step frame.prt");
    frame(406.8, 190.1, {6, 3, 5, 1, 4, 2, 0});
    // Prints volume, middle and direction of every body. The highest face tells the direction: if
    // its middle is to the right of the body's, the brace rises, and if to the left, it falls.
    // Upright members get an empty word, which leaves the space at the end of their lines.
    const auto replaced = [&] {
        return run("frame.prt", R"(
            QVOpen.PlateCollection(part).Replace("frame.step");
            QVOpen.Update.Run();
            part.GetBodies().forEach(function (body) {
                var x = body.GetCentroid().X, top = body.GetFaces().map(function (face) { return face.GetCentroid(); })
                                                        .reduce(function (a, b) { return a.Z > b.Z ? a : b; });
                print(body.GetVolume().toFixed(1), x.toFixed(1), top.X > x + 1 ? "rises" : top.X < x - 1 ? "falls" : "");
            });)");
    };
    // The first post is 11 * 83 * 190.1 = 173561.3, and the second one 188991 at 406.8 + 5.5 =
    // 412.3. The stiffeners are equal, 31 * 8 * 60 = 14880, and stand on both sides of the second
    // post at 391.3 and 433.3. The lines are in the order of the old part, not in that of the
    // file.
    const std::string posts = "173561.3 5.5 \n188991.0 412.3 \n", left = "14880.0 391.3 \n", right = "14880.0 433.3 \n",
                      others = "39840.0 452.8 \n96000.0 203.4 rises\n96000.0 203.4 falls\n";
    EXPECT_EQ(replaced(), posts + left + right + others);

    // Members may come and go.
    frame(406.8, 190.1, {6, 3, 5, 1, 4, 0});
    EXPECT_EQ(replaced(), posts + right + others);
    // The part without the left stiffener becomes the starting point. When the stiffener comes
    // back, it has no predecessor and is listed last, although it is the first in the file.
    keep_as("frame");
    frame(406.8, 190.1, {2, 6, 3, 5, 1, 4, 0});
    EXPECT_EQ(replaced(), posts + right + others + left);

    // The file holds several plates and the command names one body. It has to say which word would
    // be right instead of picking one of them.
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/replace.js") + " frame.prt O2 frame.step -o frame.prt").err,
                 "Give \"part\" in its place");
}

// The welds of a web that has gone join the floor and nothing else.
TEST_F(Sheets, ScriptsGoOnWhenAPlateOfSomeWeldsIsGone) {
    const std::string weld = "run " + in_tree("app/scripts/fillet.js") + " deck.prt 4.3 -o deck.prt";
    const BV_ENTITY_t floor = box({0, 0, 0}, {203, 151, 9}), web = box({40, 2, 9}, {47, 149.7, 61}),
                      other = box({120, 2, 9}, {127, 149.7, 61});
    // The floor grows downwards and the second web from 7 to 8.7, so that the plates are replaced
    // once with all members present before the web goes away in the file after that.
    const BV_ENTITY_t thicker_floor = box({0, 0, -1.7}, {203, 151, 9}), thicker = box({120, 2, 9}, {128.7, 149.7, 61});
    step("deck", {floor, web, other});
    step("thicker", {thicker_floor, web, thicker});
    step("fewer", {thicker_floor, web});
    seam("new deck.step deck.prt");
    EXPECT_HOLDS(seam(weld).out, "welded SPW4 ");
    for (const char* plates : {"thicker", "fewer"})
        seam("run " + in_tree("app/scripts/replace.js") + " deck.prt part " + plates + ".step -o deck.prt");
    // The lost welds stay in the part, as the table shows below. The first web still has its own
    // two, so the command must find nothing to weld and must not stumble over the others.
    EXPECT_EQ(seam(weld).out, "no new welds: there are no T-joints, or all have theirs\n");
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/information.js") + " deck.prt table").out, "\nSPW4 ");
    // The delete command names the welds of the web that is gone. SPW1 and SPW2, which still have
    // both plates, must not be in it.
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/reconnect.js") + " deck.prt").out,
                 in_tree("app/scripts/delete.js") + " deck.prt SPW3 SPW4 -o "); // those of the other web stay
}

TEST_F(Sheets, ThePartOfANewPlateSaysItsThicknessInItsOwnUnits) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    step("sill", {upper()});
    // The same sheet in two parts, the first one without an option and the second one in inches.
    // Both are then replaced with the same thickness in the command.
    for (const char* plate : {"floor.prt", "sill.prt --inch"}) seam(std::string("new sill.step ") + plate);
    seam(scripts + "assemble.js top floor sill");
    for (const char* plate : {"C2", "C3"})
        EXPECT_EQ(seam(scripts + "replace.js top.prt " + plate + " sill.step 1.524 -o top.prt").err, "");
    // Reads the attribute from the file behind each component: 1.524 in the first, and 1.524 /
    // 25.4 = 0.06 in the part in inches.
    EXPECT_EQ(run("top.prt", R"(part.GetComponents().forEach(function (c) {
                  print(c.GetPrototype().GetUserAttribute("THICKNESS"));
              });)"),
              "1.524\n0.06\n");
}

// The second row tells a nominal thickness that the model never had.
TEST_F(Sheets, TheThicknessThatAPlateTellsFollowsTheNewPlate) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    const std::string look =
        "var sheet = QVOpen.find('').GetComponents()[1].GetPrototype(); print(sheet.GetUserAttribute('THICKNESS'),"
        "sheet.GetBodies()[0].GetUserAttribute('THICKNESS'));";
    // The old sheet is 2.57 - 1.1 = 1.47 thick and the new one 1.29. Where the attribute told the
    // true thickness, also as 1-47/100, it follows the model. 1.6 was never the model's and stays.
    // A thickness given in the command goes before both, and 1-3/8 is stored as 1.375.
    const struct {
        const char *told, *given, *then;
    } rows[] = {{"1.47", "", "1.29 1.29\n"},
                {"1-47/100", "", "1.29 1.29\n"},
                {"1.6", "", "1.6 1.6\n"},
                {"1.47", " 1.3", "1.3 1.3\n"},
                {"1.47", " 1-3/8", "1.375 1.375\n"}};
    for (const auto& [told, given, then] : rows) {
        assemble({box({0, 0, 0}, {200, 40, 1.1}), box({20, 0, 1.1}, {173, 40, 2.57})});
        // The attribute is set on the part and on its body. Both have to change together, which is
        // why two values are printed at the end.
        for (const std::string of : {"part", "O2"})
            ASSERT_EQ(seam(scripts + "attribute.js S2.prt " + of + " THICKNESS " + told + " -o S2.prt").err, "");
        step("new", {box({20, 0, 1.1}, {173, 40, 2.39})});
        ASSERT_EQ(seam(scripts + "replace.js lap.prt C3 new.step" + given + out).err, "");
        EXPECT_EQ(run("lap.prt", look), then) << told << given;
    }
}

// The strip moves by 5.1: its spots stand 3.15 from its edge, and 6 is asked. When it moves by 1.1, they have 7.15.
TEST_F(Sheets, SpotsThatCouldStandFartherFromAnEdgeAreNamed) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    // The strip is 16.5 wide and its spots stand in the middle, 8.25 from either edge. They keep
    // their place while the strip moves: 8.25 - 5.1 = 3.15, and 8.25 - 1.1 = 7.15.
    for (const double aside : {5.1, 1.1}) {
        assemble({box({0, 0, 0}, {203.7, 97, 0.8}), box({0, 40, 0.8}, {203.7, 56.5, 2})});
        ASSERT_EQ(seam(scripts + "spots.js lap.prt" + out).err, "");
        const std::string again = scripts + "reconnect.js lap.prt" + out;
        // Before the change no edge may be mentioned. Otherwise the advice further down could come
        // from the way the spots were laid.
        EXPECT_EQ(seam(again).out.find("edge"), std::string::npos);
        step("strip", {box({0, 40 + aside, 0.8}, {203.7, 56.5 + aside, 2})});
        ASSERT_EQ(seam(scripts + "replace.js lap.prt C3 strip.step" + out).err, "");
        const std::string told = seam(again).out;
        // Taking the five spots away is advised for the larger move alone. Those with 7.15 have
        // more than the 6 asked and stay.
        EXPECT_EQ(told.find("delete.js lap.prt SPW1-SPW5 ") != told.npos, aside > 2) << told;
    }
}

// Both edges need 6 mm, and a lap of 11.3 lacks room for that wherever its spots stand: they lie 1.3 from one of them.
TEST_F(Sheets, SpotsOnALapThatHasBecomeTooNarrowAreNamedAndCanBeTakenAway) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    assemble({upper(), lower()});
    ASSERT_EQ(seam(scripts + "spots.js lap.prt" + out).err, "");
    // The lap is from 0 to 11.3 now, and two edges with 6 each need 12.
    step("narrow", {box({0, -60, 0}, {480, 11.3, 2})});
    seam(scripts + "replace.js lap.prt C3 narrow.step" + out);
    Outcome o = seam(scripts + "reconnect.js lap.prt" + out);
    // One command has been followed, the one that takes the spots away. A second one for laying
    // new spots would fail, as the next call shows by trying it.
    EXPECT_EQ(do_as_told(o.out), 1); // there is no room for others
    o = seam(scripts + "spots.js lap.prt" + out);
    EXPECT_HOLDS(o.err, "got no spots");
}

// The flange was 17 wide, with its spots in the middle. Then come some whose bend rises 3.1 beside them, and 4.2 before
// them.
TEST_F(Sheets, SpotsAtABendAreLaidAnewOnTheirFlange) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    // The section is 1.2 thick, flat from one y to the other and then rising at 45 degrees for 20.
    // Its inner corner is 0.4 before the outer one.
    const auto bent = [](double from, double to) { // a flange along X that goes on at a slant of 45 degrees
        BRepBuilderAPI_MakePolygon section;
        for (const auto& [y, z] :
             {std::pair{from, 0.8}, {to, 0.8}, {to + 20, 20.8}, {to + 19.2, 21.6}, {to - 0.4, 2.}, {from, 2.}})
            section.Add({0, y * 1e-3, z * 1e-3});
        section.Close();
        return occ_new_body(
            BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(section.Wire()).Face(), gp_Vec(0.2037, 0, 0)).Shape());
    };
    // The spots lie at y = 48.5, the middle between 40 and 57. A flange that bends at 51.6 leaves
    // them 3.1 before the bend, and with one that bends at 44.3 they are 4.2 beyond it, on no flat
    // sheet at all.
    for (const double to : {51.6, 44.3}) {
        assemble({box({0, 0, 0}, {203.7, 97, 0.8}), bent(40, 57)});
        ASSERT_EQ(seam(scripts + "spots.js lap.prt" + out).err, "");
        const std::string again = scripts + "reconnect.js lap.prt" + out;
        step("wide", {bent(to - 20, to)});
        ASSERT_EQ(seam(scripts + "replace.js lap.prt C3 wide.step" + out).status, 0);
        const std::string found = seam(again).out;
        // Two commands: one takes the old spots away and one lays others. The new names begin with
        // SPW6, because the first five have been used.
        EXPECT_EQ(do_as_told(found), 2) << found;
        const std::string left = seam(again).out;
        EXPECT_HOLDS(left, "SPW6-SPW10  ");
        // The first line has to end with "saved": the text found is 7 characters long before its
        // newline. The next check says that this newline is the last character, so there is one
        // line and no more advice.
        EXPECT_EQ(left.find('\n'), left.find("  saved\n") + 7) << left;
        EXPECT_EQ(left.find('\n') + 1, left.size()) << left;
    }
}

// Counts the lines that begin with "weld ", by looking for the newline in front of them. A weld on
// the very first line would not count, so the text has to have a line before the first one.
static int welds_in(const std::string& shown) {
    int count = 0;
    for (auto at = shown.find("\nweld "); at != shown.npos; at = shown.find("\nweld ", at + 1)) ++count;
    return count;
}

// Whatever their spacing was: the rows of other strips get no more, and those of the new strip as many as they had.
TEST_F(Sheets, SpotsThatAreLaidAnewAreAsFarApartAsBefore) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    for (const char* spacing : {"31.7", "72.3"}) {
        // Two strips on one sheet. C3 keeps its place, and its spots have to be left alone when
        // those of C4 are taken away and laid anew.
        assemble({box({0, 0, 0}, {403.7, 97, 0.8}), box({0, 10, 0.8}, {403.7, 26.5, 2}),
                  box({0, 60, 0.8}, {403.7, 76.5, 2})});
        ASSERT_EQ(seam(scripts + "spots.js lap.prt " + spacing + out).err, "");
        const int before = welds_in(seam("show lap.prt").out);
        // The strip moves by 5.1, from 60 to 65.1, which brings its spots too near to an edge of
        // it.
        step("strip", {box({0, 65.1, 0.8}, {403.7, 81.6, 2})});
        ASSERT_EQ(seam(scripts + "replace.js lap.prt C4 strip.step" + out).err, "");
        const std::string told = seam(scripts + "reconnect.js lap.prt" + out).out;
        EXPECT_EQ(do_as_told(told), 2) << told;
        // The total is compared for a narrow and for a wide spacing. If new spots were laid with a
        // spacing of the program's own, the number would differ in at least one of the rounds, or
        // the untouched strip would get more of them.
        EXPECT_EQ(welds_in(seam("show lap.prt").out), before) << spacing << '\n' << told;
    }
}

TEST_F(Sheets, SpotsTellHowFarTheirSheetsHaveMovedApart) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    assemble({box({0, 0, 0}, {203.7, 97, 0.8}), box({31, 40, 0.8}, {162.8, 61.3, 2})});
    ASSERT_EQ(seam(scripts + "spots.js lap.prt 53" + out).err, "");
    // The lower sheet goes down by 1.14 and then back to where it was. The second round shows that
    // the distance is measured anew and not remembered.
    for (const double gap : {1.14, 0.}) {
        step("low", {box({0, 0, -gap}, {203.7, 97, 0.8 - gap})});
        ASSERT_EQ(seam(scripts + "replace.js lap.prt C2 low.step" + out).err, "");
        const std::string told = seam(scripts + "reconnect.js lap.prt" + out).out;
        EXPECT_EQ(told.find(" mm off  saved\n") != told.npos, gap > 0) << told;
    }
}

// Neither saving them nor putting them on a sheet would help: no such advice is given.
TEST_F(Sheets, SpotsBetweenSheetsFarApartAreToldTheGapAtOnce) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    assemble({box({0, 0, 0}, {203.7, 97, 1.15}), box({31, 40, 1.15}, {162.8, 61.3, 2.35})});
    ASSERT_EQ(seam(scripts + "spots.js lap.prt 53" + out).err, "");
    // The lower sheet's top goes from 1.15 to -5.45, which opens a gap of 6.6 between the sheets.
    step("low", {box({0, 0, -6.6}, {203.7, 97, -5.45})});
    ASSERT_EQ(seam(scripts + "replace.js lap.prt C2 low.step" + out).status, 0);
    // The answer has to be the same with and without "all": the spots stay in doubt, and no line
    // suggests running the script again with another word.
    for (const char* words : {"", " all"}) {
        const std::string told = seam(scripts + "reconnect.js lap.prt" + words + out).out;
        EXPECT_NE(told.find("  left for review\n"), told.npos) << told;
        EXPECT_EQ(told.find("with \""), told.npos) << told;
    }
}

// The new bar reaches 0.7 over the border of its floor, where one of its sides has nothing to stand on.
TEST_F(Sheets, AFilletThatWentRoundItsBarSaysWhenASideIsLeft) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    assemble({box({0, 0, -10}, {120, 90, 0}), box({31, 11, 0}, {62.3, 43.9, 70})});
    EXPECT_HOLDS(seam(scripts + "fillet.js lap.prt 4" + out).out, "128.4 mm long"); // 2 (31.3 + 32.9)
    const std::string note = "SPW1: note 3630006: The weld went all round";
    // In the first round the bar begins at y = -0.7, beyond the floor's edge at 0, and the weld
    // loses that side. In the second it begins at 12 and has floor on all sides again.
    for (const double y : {-0.7, 12.}) {
        step("bar", {box({31, y, 0}, {62.3, 43.9, 70})});
        // The note is expected exactly where the bar reaches over the border. The weld is saved in
        // both rounds, so the note is a remark and no reason to refuse.
        EXPECT_EQ(seam(scripts + "replace.js lap.prt C3 bar.step" + out).err.find(note) != note.npos, y < 0);
        EXPECT_HOLDS(seam(scripts + "reconnect.js lap.prt" + out).out, "  saved\n");
    }
}

// The rail is flat up to y = 21, where a rounding of 9 begins. The new post reaches 0.4 over it.
TEST_F(Sheets, AFilletThatHasLostASideGetsItBack) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    // The rail is put together from a block that is flat up to y = 21, a lower one that reaches
    // 30, and a cylinder of radius 9 around the edge between them, which makes the rounding.
    const BV_ENTITY_t rail = box({-150, -30, -60}, {150, 21, 0}),
                      rounding = BV_BODY_create_solid_cyl({-0.15, 0.021, -0.009}, {1, 0, 0}, {0, 0, 1}, 0.009, 0.3);
    BV_BODY_boolean_2(rail, {box({-150, -30, -60}, {150, 30, -9}), rounding}, {.function = BV_unite});
    const auto post = [](double y) { return box({-13.7, -17.3, 0}, {21.9, y, 110}); };
    assemble({rail, post(14.8)});
    EXPECT_HOLDS(seam(scripts + "fillet.js lap.prt 4.1" + out).out, "135.4 mm long"); // 2 (35.6 + 32.1)
    // The post ends at 21.4 now, beyond the flat top, so its fourth side stands over the beginning
    // of the rounding.
    step("post", {post(21.4)});
    seam(scripts + "replace.js lap.prt C3 post.step" + out);
    const std::string reconnected = seam(scripts + "reconnect.js lap.prt" + out).out;
    do_as_told(reconnected);
    const std::string table = seam(scripts + "information.js lap.prt table").out;
    // The sum of the lengths is compared, because the way round may be made of more than one weld
    // after the commands. What counts is that no side is left out.
    EXPECT_NEAR(sum_of(lengths_in(table)), 148.6, 0.01) << reconnected << table; // 2 (35.6 + 38.7)
}

// The next larger beam leaves 2.5 of its end plate beside the tips of the flanges: each other side gets its own weld.
TEST_F(Sheets, AFilletRoundABeamLeavesTheOthersWhereTheNextOneIsTooWide) {
    // An I-beam cut from a full block by taking away the room on both sides of its web. Its end
    // plate is 155 wide for both sizes but grows with the height, so the larger beam has 10 beside
    // its outer flange faces and just (155 - 150) / 2 = 2.5 beside the tips.
    const auto beam = [](double height, double width, double web, double flange) {
        const double x = height / 2, y = width / 2;
        const BV_ENTITY_t whole = box({-x, -y, 0}, {x, y, 430});
        BV_BODY_boolean_2(whole,
                          {box({flange - x, -y, 0}, {x - flange, -web / 2, 430}),
                           box({flange - x, web / 2, 0}, {x - flange, y, 430})},
                          {.function = BV_subtract});
        return BV_list{whole, box({-x - 10, -77.5, -12}, {x + 10, 77.5, 0})};
    };
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o part.prt";
    step("small", beam(270, 135, 6.6, 10.2));
    step("large", beam(300, 150, 7.1, 10.7));
    ASSERT_EQ(seam("new small.step part.prt").status, 0);
    EXPECT_HOLDS(seam(scripts + "fillet.js part.prt 4" + out).out, "1066.8 mm long"); // 2 (270 + 2 * 135 - 6.6)
    EXPECT_EQ(seam(scripts + "replace.js part.prt part large.step" + out).status, 0);
    // Neither output is looked at. Reconnecting and then welding again are the two steps by which
    // the sides are to be filled, and the lengths in the table show the result.
    seam(scripts + "reconnect.js part.prt" + out);
    seam(scripts + "fillet.js part.prt 4" + out);
    const std::vector<double> lengths = lengths_in(seam(scripts + "information.js part.prt table").out);
    // The two welds of 150 are on the outer sides of the flanges. Each of the others follows the
    // inner side of one flange, the web and the other flange: 278.6 + 142.9 = 421.5. The tips get
    // none.
    EXPECT_EQ(lengths, (std::vector{150., 150., 421.5, 421.5})); // 278.6 along the web, and 150 - 7.1 below the flanges
}

// The ends lie at lengths from the corner at which the joint begins. On a larger post they leave more of it.
TEST_F(Sheets, AFilletWithEndsAtLengthsIsMadeAnewOnALargerPost) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o part.prt";
    for (const auto& [name, size] : {std::pair{"small", 71.3}, {"large", 83.7}})
        step(name, {box({0, 0, 0}, {200.3, 150.7, 11.3}), box({50, 40, 11.3}, {50 + size, 40 + size, 90})});
    ASSERT_EQ(seam("new small.step part.prt").status, 0);
    EXPECT_HOLDS(seam(scripts + "fillet.js part.prt 4" + out).out, "285.2 mm long");
    // Sets the ends 140 and 130 away from the corner. Of the way round, 4 * 71.3 = 285.2, this
    // leaves 15.2, and on the larger post 334.8 - 270 = 64.8.
    write("limit.js",
          "var weld = QVOpen.Features.FeatureCollection(QVOpen.find('')).GetContents().filter(function (f) {"
          "    return f.GetName() === 'SPW1'; })[0];"
          "var edit = QVOpen.Weld.WeldManager(QVOpen.find('')).CreateFilletBuilder(weld);"
          "edit.SetDirecttoggle(true);"
          "edit.GetStartdist().GetExpression().SetFormula(140);"
          "edit.GetEnddist().GetExpression().SetFormula(130);"
          "edit.Commit();");
    ASSERT_EQ(seam("run limit.js part.prt" + out).status, 0);
    // On the unchanged post the lengths still describe the weld, so nothing may say that it should
    // be made anew.
    EXPECT_EQ(seam(scripts + "reconnect.js part.prt").out.find("anew"), std::string::npos);
    seam(scripts + "replace.js part.prt part large.step" + out);
    const std::string told = seam(scripts + "reconnect.js part.prt" + out).out;
    // The larger post changes what the fixed lengths leave over, and the script does not decide
    // this for the user. After the weld is deleted, a plain fillet goes round the whole post: 4 *
    // 83.7 = 334.8.
    EXPECT_HOLDS(told, "left for review\n");
    seam(scripts + "delete.js part.prt SPW1" + out);
    EXPECT_HOLDS(seam(scripts + "fillet.js part.prt 4" + out).out, "334.8 mm long");
}

// A rib comes to stand against the next one, which leaves the welds between them no room.
TEST_F(Sheets, FilletsBetweenRibsThatTouchNowAreTakenAway) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o part.prt";
    // The first rib ends at 80.2. In the second file the next one begins exactly there, so the two
    // sides facing each other are covered.
    for (const auto& [name, x] : {std::pair{"apart", 133.1}, {"touching", 80.2}})
        step(name, {box({0, 0, -9.1}, {220.3, 203.7, 0}), box({71.9, 0, 0}, {80.2, 203.7, 61.7}),
                    box({x, 0, 0}, {x + 8.3, 203.7, 61.7})});
    ASSERT_EQ(seam("new apart.step part.prt").status, 0);
    EXPECT_HOLDS(seam(scripts + "fillet.js part.prt 4.3" + out).out, "welded SPW4 ");
    seam(scripts + "replace.js part.prt part touching.step" + out);
    do_as_told(seam(scripts + "reconnect.js part.prt" + out).out);
    // Four welds have become two, on the outer sides. A weld left between the ribs, or one listed
    // twice, would add another length to this list.
    EXPECT_EQ(lengths_in(seam(scripts + "information.js part.prt table").out), (std::vector{203.7, 203.7}));
}

// A web in two pieces becomes one: its welds share the line, and none lies within another.
TEST_F(Sheets, FilletsOfPiecesThatHaveBecomeOneShareItsLength) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o part.prt";
    const BV_list floor{box({0, 0, -9.7}, {403.7, 157.3, 0})};
    // Builds the floor with any number of web pieces on one line, so that the old and the new part
    // differ in nothing but where the web is interrupted.
    const auto write_plates = [&](const char* name, const std::vector<std::array<double, 2>>& pieces) {
        BV_list plates = floor;
        for (const auto& [from, to] : pieces) plates.push_back(box({from, 70.1, 0}, {to, 78, 83.3}));
        step(name, plates);
    };
    write_plates("pieces", {{11.3, 190.3}, {213.9, 391.9}});
    write_plates("whole", {{11.3, 391.9}});
    ASSERT_EQ(seam("new pieces.step part.prt").status, 0);
    EXPECT_HOLDS(seam(scripts + "fillet.js part.prt 4.3" + out).out, "welded SPW4 ");
    seam(scripts + "replace.js part.prt part whole.step" + out);
    do_as_told(seam(scripts + "reconnect.js part.prt" + out).out);
    const std::string table = seam(scripts + "information.js part.prt table").out;
    // The two pieces had two welds on either side. On the web that is one piece they have to fill
    // 391.9 - 11.3 = 380.6 on each side. A weld that ran the whole length over another would make
    // the sum larger, and a gap where the pieces ended would make it smaller.
    EXPECT_NEAR(sum_of(lengths_in(table)), 761.2, 0.01) << table; // 2 x 380.6
}

// A block as wide as its rail has welds on two sides. On a narrower one there is room for a weld all round.
TEST_F(Sheets, ABlockThatIsNoLongerAsWideAsItsRailIsWeldedAllRound) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o part.prt";
    // The rail is 97.3 wide in both files. The narrower block leaves (97.3 - 71.9) / 2 = 12.7
    // beside it, more than the leg of 5 needs.
    for (const auto& [name, width] : {std::pair{"wide", 97.3}, {"narrow", 71.9}})
        step(name, {box({0, -97.3 / 2, -60}, {400, 97.3 / 2, 0}), box({150, -width / 2, 0}, {209.7, width / 2, 90})});
    ASSERT_EQ(seam("new wide.step part.prt").status, 0);
    // The two welds are across the rail: 5 * 5 / 2 * 97.3 = 1216.25 mm3 each.
    EXPECT_HOLDS(seam(scripts + "fillet.js part.prt 5" + out).out, "welded SPW2  1216.25 mm3  97.3 mm long\n");
    seam(scripts + "replace.js part.prt part narrow.step" + out);
    do_as_told(seam(scripts + "reconnect.js part.prt" + out).out);
    const std::string table = seam(scripts + "information.js part.prt table").out;
    EXPECT_NEAR(sum_of(lengths_in(table)), 263.2, 0.01) << table; // 2 (59.7 + 71.9)
}

// On a floor, below a lid at 70.9. Whoever does what the scripts say gets the welds that the new member needs: round
// it, and also below the lid where it has become so long.
TEST_F(Sheets, AMemberOfAnotherFormHasItsWeldsAfterTheCommandsThatAreTold) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    // A member 40.7 long, with the width and height that a case asks for. At 51.1 it ends below
    // the lid, and at 70.9 it touches it.
    const auto flat = [](double width, double height) { return box({80, 40, 0}, {120.7, 40 + width, height}); };
    const auto pipe = [] { return BV_BODY_create_solid_cyl({0.1, 0.05, 0}, {0, 0, 1}, {1, 0, 0}, 0.0303, 0.0511); };
    const struct {
        const char* what;
        BV_ENTITY_t before, after;
        double length;            // in all
        // Has a default, so that the first four cases can leave it out.
        bool is_new_file = false; // made by "seam new" in place of the old one
    } cases[] = {{"a flat becomes a bar", flat(8.3, 51.1), flat(23.3, 51.1), 128},
                 {"a bar becomes a flat", flat(23.3, 51.1), flat(8.3, 51.1), 98},
                 {"a round bar becomes a square one", pipe(), flat(37.9, 51.1), 157.2},
                 {"a bar becomes longer", flat(23.3, 51.1), flat(23.3, 70.9), 256},
                 {"a file becomes that of a flat", flat(23.3, 51.1), flat(8.3, 51.1), 98, true},
                 {"a file becomes that of a square bar", pipe(), flat(37.9, 51.1), 157.2, true}};
    for (const auto& [what, before, after, length, is_new_file] : cases) {
        SCOPED_TRACE(what);
        assemble({box({0, 0, -9.7}, {207.3, 127.1, 0}), before, box({0, 0, 70.9}, {207.3, 127.1, 79.3})});
        seam(scripts + "fillet.js lap.prt 4.3" + out);
        step("new", {after});
        if (is_new_file) std::filesystem::remove(dir / "S2.prt");
        // In the last two cases the file of the member is made from nothing, so that it knows
        // nothing of the old one. Otherwise replace.js exchanges the plate in the file that is
        // there.
        seam(is_new_file ? "new new.step S2.prt" : scripts + "replace.js lap.prt C3 new.step" + out);
        const std::string start = "  " + in_build("seam") + ' ';
        std::string told = seam(scripts + "reconnect.js lap.prt" + out).out;
        // The commands may print commands of their own, so their output is read again. Three
        // rounds are the limit, which keeps the test from running forever if the advice never came
        // to an end.
        for (int round = 0; round < 3 && told.find(start) != told.npos; ++round) {
            std::istringstream lines(std::exchange(told, ""));
            for (std::string line; std::getline(lines, line);)
                if (line.starts_with(start)) told += seam(line.substr(start.size())).out;
        }
        EXPECT_NEAR(sum_of(lengths_in(seam(scripts + "information.js lap.prt table").out)), length, 0.01) << told;
    }
}

// A rib between two plates, whose new release ends 5.7 short of the second one.
TEST_F(Sheets, AFilletTellsHowFarItsPlateEndsFromIt) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    // The rib stands between y = 30 and 36.2 and reaches up to the second plate at 61.9, or 5.7
    // less in the short release.
    const auto plates = [](double height) {
        return BV_list{box({0, 0, -6}, {83.3, 70, 0}), box({0, 0, 61.9}, {83.3, 70, 68}),
                       box({11, 30, 0}, {72.4, 36.2, height})};
    };
    assemble(plates(61.9));
    step("whole", plates(61.9));
    step("short", plates(61.9 - 5.7));
    step("S3", {plates(61.9 - 5.7)[2]});
    ASSERT_EQ(seam("new whole.step part.prt").status, 0);
    // The same change in two forms: in the assembly the rib is a component with a file of its own,
    // and in the part it is the third body. The message has to name it as C4/O2 in one and O4 in
    // the other.
    for (const auto& [file, command, plate] :
         {std::array{"lap.prt", " C4 S3.step", "C4/O2"}, std::array{"part.prt", " part short.step", "O4"}}) {
        const std::string out = std::string(" -o ") + file;
        ASSERT_EQ(seam(scripts + "fillet.js " + file + " 4" + out).err, "");
        EXPECT_EQ(seam(scripts + "replace.js " + file + command + out).status, 0);
        const std::string told = seam(scripts + "reconnect.js " + file + out).out;
        EXPECT_NE(told.find(std::string("  5.7 mm away from ") + plate + "\n"), told.npos) << told;
    }
}

// The flat bar is narrower than the leg, and meets it on two sides alone.
TEST_F(Sheets, WeldsOnBothSidesOfALegStayOnTheirSidesWhenItMoves) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o leg.prt";
    // The leg is 40 wide across a bar of 30.4, so it stands over on both long sides, and welds are
    // possible along x = 200 and x = 240.3 alone.
    const auto write_plates = [&](double x, double top) {
        const BV_list plates{box({0, -15.2, -10}, {600, 15.2, top}), box({x, -20, top}, {x + 40.3, 20, 217.9})};
        step("leg", plates);
    };
    // Where the leg moves, and the places that "show" has to print for the two welds. These are
    // half a leg of 4 from the faces: for a move to 250.7, 250.7 - 2 = 248.7 on the left and 250.7
    // + 40.3 + 2 = 293 on the right.
    struct Move {
        double to, top; // of the bar
        const char *left, *right;
    };
    for (const Move& m : {Move{250.7, 0, " 248.7 0 0 ", " 293 0 0 "}, // by more than its width
                          {240.3, 0, " 238.3 0 0 ", " 282.6 0 0 "},   // the first lies where the second did
                          {230.9, 7.3, " 228.9 0 7.3 ", " 273.2 0 7.3 "}}) {
        std::filesystem::remove(dir / "leg.prt");
        write_plates(200, 0);
        ASSERT_EQ(seam("new leg.step leg.prt").status, 0);
        // Both welds get all four sides of the leg as their second plate, so the faces do not tell
        // them apart. The place given in the command does.
        for (const char* place : {"200,0,0", "240.3,0,0"})
            ASSERT_EQ(seam(scripts + "fillet.js leg.prt O2/F.6 O3/F.1+O3/F.2+O3/F.3+O3/F.4 4 " + place + out).status,
                      0);
        write_plates(m.to, m.top);
        EXPECT_EQ(seam(scripts + "replace.js leg.prt part leg.step" + out).err, "");
        const std::string told = seam(scripts + "reconnect.js leg.prt" + out).out;
        // The left weld keeps F.1 and the right one F.2. In the second move, by 40.3, the left
        // face arrives exactly where the right one was, so the old place would lead SPW2 to the
        // wrong side.
        EXPECT_TRUE(told.starts_with("SPW1  O2/F.6  O3/F.1  saved\nSPW2  O2/F.6  O3/F.2  saved\n")) << told;
        const std::string shown = seam("show leg.prt").out;
        EXPECT_HOLDS(shown, m.left);
        EXPECT_HOLDS(shown, m.right);
    }
    // Goes on with the part of the last move, whose leg stands from 230.9 to 271.2. A new point
    // near the right face must win over the side that the weld remembers: its body then ends at
    // 271.2 + 4 = 275.2.
    EXPECT_EQ(run("leg.prt", "var weld = QVOpen.PDM.CollaborativeDesign.GetFeatures(QVOpen.find('')).filter("
                             "function (feature) { return feature.GetName() === 'SPW1'; })[0];\n"
                             "var fillet = QVOpen.Weld.WeldManager(QVOpen.find('')).CreateFilletBuilder(weld);\n"
                             "fillet.SetSeedpoint1({X: 266, Y: 0, Z: 7.3});\n"
                             "fillet.SetOnlywhereopen(false);\n"
                             "fillet.Commit();\n"
                             "print(Math.round(weld.GetBodies()[0].GetBox().Max.X * 10) / 10);"),
              "275.2\n")
        << "picked on the other side";
}

// Its second plate was picked by its faces alone, whose first one lies on the left.
TEST_F(Sheets, WeldsOnBothSidesOfALegKnowTheirSidesFromTheirBodies) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    const std::string tell = R"(
        function tell() {
            print(welds().map(function (f) { return Math.round(f.GetBodies()[0].GetBox().Min.X * 10) / 10; }).join(" "));
        })";
    assemble({box({0, -15.2, -10}, {600, 15.2, 0}), box({200, -20, 0}, {240.3, 20, 217.9})});
    // Welds both sides of the leg, moves it by 50.7 and makes the welds once more. The left ones
    // begin a leg before the face, 200 - 4 = 196, and the right ones at the face, 240.3. The same
    // 50.7 has to be added to both, and making them anew must not change them.
    EXPECT_EQ(weld(tell + R"(
        [200, 240.3].forEach(function (x) {
            var fillet = manager.CreateFilletBuilder(null);
            fillet.GetFaceset1().ReplaceRules([rules.CreateFaceRule([top(0)])]);
            fillet.GetFaceset2().ReplaceRules([rules.CreateFaceRule(components[1].GetBodies()[0].GetFaces().slice(0, 4))]);
            fillet.SetSeedpoint1(at(x, 0, 0));
            fillet.GetFirstleg().SetFormula("4");
            fillet.GetSecondleg().SetFormula("4");
            finish(fillet);
        });
        tell();
        move(1, 50.7, 0, 0);
        tell();
        welds().forEach(function (f) { finish(manager.CreateFilletBuilder(f)); });
        tell();)"),
              "196 240.3\n246.7 291\n246.7 291\n");
    keep_as("lap");
    // In its own file the leg reaches from 76.6 to 116.9, to which the move of 50.7 is added. The
    // block is built from the top downwards and turned, so the order of its faces is another one
    // and cannot serve to find the sides.
    const BV_ENTITY_t leg = // x from 127.3 to 167.6 where it stands now, on surfaces that begin elsewhere
        BV_BODY_create_solid_block(Point3{0.09675, 0, 0.2179}, {0, 0, -1}, {0, 1, 0}, 0.04, 0.0403, 0.2179);
    step("leg", {leg});
    EXPECT_EQ(seam(scripts + "replace.js lap.prt C3 leg.step" + out).err, "");
    // The left weld ends up at 127.3 - 4 = 123.3 and the right one at 167.6, each on its own side
    // of the leg.
    EXPECT_EQ(weld(tell + "tell();"), "123.3 167.6\n");
}

// Welds on two sides of a post that is round now: together they go round it.
TEST_F(Sheets, WeldsBesideANewRodShareTheWayRoundIt) {
    const std::string scripts = "run " + in_tree("app/scripts/"), out = " -o lap.prt";
    assemble({box({0, 0, 0}, {200.3, 150.7, 11.3}), box({60, 50, 11.3}, {100.7, 90.7, 101.3})});
    for (const char* side : {"1", "2"})
        ASSERT_EQ(seam(scripts + "fillet.js lap.prt C3/O2/F." + side + " C2/O2/F.6 4" + out).status, 0);
    // The rod has the middle of the square post and half its width as radius, so it touches the
    // old sides at one point each and leaves them everywhere else.
    step("rod", {rod({80.35, 70.35, 11.3}, 20.35, 90)});
    seam(scripts + "replace.js lap.prt C3 rod.step" + out);
    do_as_told(seam(scripts + "reconnect.js lap.prt" + out).out);
    const std::string table = seam(scripts + "information.js lap.prt table").out;
    // The two welds had a side each, and a rod has no sides. Their lengths together must be the
    // way round it, 2 * pi * 20.35 = 127.86, so neither may go all round by itself while the other
    // is still there.
    EXPECT_NEAR(sum_of(lengths_in(table)), 2 * std::numbers::pi * 20.35, 0.1) << table;
}
