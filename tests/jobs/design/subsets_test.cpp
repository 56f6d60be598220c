// The subsets that show a weld are those of its panels, wherever an edit leads it.
#include "tests/jobs/design/workset.h"
#include "tests/shapes/shapes.h"

namespace {
// Makes welds between panels that lie in different subsets, edits, copies or deletes them, and
// looks at which subsets then show them. design() builds the workset, lead_to() moves the second
// side of its first weld to another face, and shown() counts the welds from the workset and from
// each subset file. A job works on the saved files and leaves its result to the next one, so
// opening a subset alone between two jobs shows whether the change has reached that file.
class Subsets : public Workset {
  protected:
    void design(const std::string& subsets) const {
        panels();
        step("rib", {block(210, 55, 83, 7, 10, 41)});
        step("brace", {block(210, 25, 83, 9, 10, 37)});
        workset(subsets);
    }
    // Replaces the second set of faces of the first weld by the face of a panel at a point:
    // "'rib', 210, 51.5, 30" is the side of the rib at y = 55 - 7 / 2. The result is what the job
    // prints, which is empty when the edit succeeds.
    std::string lead_to(const std::string& face, const std::string& file = "hull.prt") const {
        return job(R"(
            var b = manager.CreateFilletBuilder(weldOf(all()[0]));
            pick(b.GetFaceset2(), face()" +
                       face + R"());
            finish(b);)",
                   file);
    }
    // "1,0,1\n101" means that the first and the third subset show one weld, by either way of
    // asking. The three files have to exist, and since one character is kept of each count, it has
    // to stay below 10.
    std::string shown() const { // by the workset, and by each of its three subsets when it is opened alone
        std::string all = job("print(subsets.map(function (s) { return design.GetDesignFeatures(s).length; }));");
        for (const char* subset : {"1", "2", "3"})
            all += job("print(all().length);", "hull_subset" + std::string(subset) + ".prt").substr(0, 1);
        return all;
    }
};
// The kind of weld, and a digit for each subset: 1 where it should be shown.
class KindInSubsets : public Subsets, public testing::WithParamInterface<std::pair<const char*, const char*>> {};
// The subsets, what shown() gives while the weld is on the web, and what it gives while it is on
// the rib.
class InAnyOrder : public Subsets, public testing::WithParamInterface<std::array<std::string, 3>> {};
} // namespace

// The weld goes from the web to the rib and back. The way back shows that a subset which has lost
// the weld can get it again.
TEST_P(InAnyOrder, AWeldLeavesTheSubsetOfAPanelThatItHasLeft) {
    const auto& [subsets, on_web, on_rib] = GetParam();
    design(subsets);
    job("finish(tee(6.3));");
    EXPECT_EQ(shown(), on_web);
    EXPECT_EQ(lead_to("'rib', 210, 51.5, 30"), "");
    EXPECT_EQ(shown(), on_rib);
    EXPECT_EQ(lead_to("'web', 50, 50, 35"), "");
    EXPECT_EQ(shown(), on_web);
}
// The plate keeps the weld throughout, so its subset stays at 1. In "web plate+rib brace" the rib
// lies with the plate, and one subset is left; in "rib+web plate brace" both ends of the move lie
// in one subset, and nothing changes.
INSTANTIATE_TEST_SUITE_P(Design, InAnyOrder,
                         testing::Values(std::array<std::string, 3>{"plate web rib+brace", "1,1,0\n110", "1,0,1\n101"},
                                         std::array<std::string, 3>{"web plate rib+brace", "1,1,0\n110", "0,1,1\n011"},
                                         std::array<std::string, 3>{"web plate+rib brace", "1,1,0\n110", "0,1,0\n010"},
                                         std::array<std::string, 3>{"rib+web plate brace", "1,1,0\n110",
                                                                    "1,1,0\n110"}));

TEST_F(Subsets, KeepTheNamesOfWeldsWhoseFilesThoseOfAnotherCopyHaveReplaced) {
    namespace fs = std::filesystem;
    const std::string scripts = "run " + in_tree("app/scripts/"), weld = "Arc Fillet Weld_000001.prt";
    for (const std::string panel : {"left", "right"}) seam("new " + tee + " " + panel + ".prt");
    seam(scripts + "workset.js hull left right");
    const fs::path other = dir / "other", mine = dir / "mine.prt";
    fs::create_directory(other);
    // The copy is taken before either workset has a weld, so both go on to give their first one
    // the same file name.
    for (const std::string file : {"hull", "hull_subset1", "hull_subset2", "left", "right"})
        fs::copy(dir / (file + ".prt"), other);
    // Left is welded here and right in the copy, with different legs, which tells the two welds
    // apart by volume.
    seam(scripts + "fillet.js hull.prt C2/C2/O2/F.6 C2/C2/O3/F.4 5.2 -o hull.prt");
    seam(scripts + "fillet.js other/hull.prt C3/C2/O2/F.6 C3/C2/O3/F.4 4.3 -o other/hull.prt");
    fs::copy(dir / weld, mine);
    // The weld of the copy takes the place of the one here, with the subset that belongs to it.
    // The first subset still names that file, which now holds a weld that is not its own. The
    // string is written out because the elements of the list must have one type.
    for (const std::string& file : {weld, std::string("hull_subset2.prt")})
        fs::copy(other / file, dir / file, fs::copy_options::overwrite_existing);

    // This saves the workset while one weld cannot be loaded. The subset has to keep the name of
    // its component in spite of that.
    const Outcome o = seam(scripts + "information.js hull.prt table -o hull.prt");
    EXPECT_NE(o.out.find(" 924.5 mm3"), o.out.npos) << o.out; // 100 * 4.3 * 4.3 / 2
    EXPECT_NE(o.err.find("hull_subset1.prt: component " + weld + " cannot be loaded: another weld"), o.err.npos)
        << o.err;
    // With its own file back, the weld of the left part shows again: 100 x 5.2 x 5.2 / 2 = 1352.
    fs::copy(mine, dir / weld, fs::copy_options::overwrite_existing);
    const std::string table = seam(scripts + "information.js hull.prt table").out;
    EXPECT_NE(table.find(" 1352 mm3"), table.npos) << table;
}

TEST_F(Subsets, WithTheSameNumbersAreNamedByTheExport) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    for (const std::string panel : {"left", "right"}) seam("new " + tee + " " + panel + ".prt");
    seam(scripts + "workset.js hull left right");
    write("range.txt", "Weld_DatumIdNumLowerRange = 1001\nWeld_DatumIdNumUpperRange = 2000\n");
    for (const auto& [subset, settings] :
         {std::pair{"hull_subset1.prt", ""}, {"hull_subset2.prt", " --defaults range.txt"}}) {
        const std::string file = subset;
        // The range is given for the datum alone. The datums of the two subsets therefore get
        // different numbers, while the fillets of both begin at SPW1, and the export has to name
        // the fillets and not the datums.
        seam(scripts + "datum.js " + file + " C2/O2/F.6 11,12,10 -o " + file + settings);
        seam(scripts + "fillet.js " + file + " 5 -o " + file);
    }
    const std::string told = seam(scripts + "export.js hull.prt all.csv").out;
    EXPECT_NE(told.find("SPW1 SPW2: welds of several subsets"), told.npos) << told;
    EXPECT_NE(told.find("Weld_IdNumLowerRange"), told.npos) << told;
    EXPECT_EQ(told.find("DAT"), told.npos) << told;
}

TEST_F(Subsets, LoseAWeldThatWasEditedWhileAnotherOneWasOpenAlone) {
    design("web plate+rib brace");
    job("finish(tee(6.3));");
    // The second subset is opened alone, without the web, and the first one is not open to learn
    // that its weld has gone to the rib. It has to be without the weld all the same when it is
    // looked at afterwards.
    EXPECT_EQ(lead_to("'rib', 210, 51.5, 30", "hull_subset2.prt"), "");
    EXPECT_EQ(shown(), "0,1,0\n010");
}

TEST_F(Subsets, HaveNoNewsWhenAnotherWeldWasDeletedInOneOfThem) {
    design("plate web rib+brace");
    // The first weld joins plate and rib, in subsets 1 and 3, and the second joins plate and web,
    // in 1 and 2.
    job("finish(fillet(face('plate', 150, 50, 10), face('rib', 210, 51.5, 30), 5)); finish(tee(6.3));");
    EXPECT_EQ(job("remove([weldOf(all()[0])]);", "hull_subset1.prt"), "");
    write("look.js", "print('seen');");
    // The second subset has no part in the deleted weld, so opening it must add no message to what
    // the script prints, on either stream.
    const Outcome o = seam("run look.js hull_subset2.prt");
    EXPECT_EQ(o.out + o.err, "seen\n");
}

// Each then holds copies of what it is linked to, and can change the weld without the others.
TEST_F(Subsets, ChangeAWeldAloneThatAnEditHasLedThere) {
    design("plate web rib+brace");
    job("finish(tee(6.3));");
    EXPECT_EQ(lead_to("'rib', 210, 51.5, 30"), "");
    // Sets both legs of the first weld with one subset open alone, and returns the volume that it
    // gets there.
    const auto change = [this](const std::string& leg, const std::string& subset) {
        return job("finish(legs(manager.CreateFilletBuilder(weldOf(all()[0])), " + leg +
                       ")); print(property(all()[0], 'volume'));",
                   "hull_subset" + subset + ".prt");
    };
    // 83 x 5 x 5 / 2 = 1037.5, and with legs of 4 it is 83 x 4 x 4 / 2 = 664. The workset then
    // shows the later of the two changes, though it was made in the other subset.
    EXPECT_EQ(change("5", "1"), "1037.5\n"); // the rib is 83 long
    EXPECT_EQ(change("4", "3"), "664\n");
    EXPECT_EQ(job("print(property(all()[0], 'volume'));"), "664\n");
}
TEST_F(Subsets, ChangeAFillAloneThatAnEditHasLedThere) {
    all_panels("plate cover strake+web");
    // The fill begins on the plate, in the first subset, and is led to the strake, in the third,
    // with corners 73 and 41 apart.
    EXPECT_EQ(job(R"(
        make("fill");
        var b = manager.CreateFillBuilder(weldOf(all()[0]));
        pick(b.GetPlacementface(), face("strake", 150, 150, 10));
        b.SetCorner1(point(10, 110, 10));
        b.SetCorner2(point(83, 151, 10));
        finish(b);)"),
              "");
    EXPECT_EQ(job("finish(kinds.fill(weldOf(all()[0]))); print(property(all()[0], 'volume'));", "hull_subset3.prt"),
              "2993\n"); // 73 x 41 x 1
}

// Nor does a weld stay anywhere that was deleted there.
TEST_P(KindInSubsets, LiesInThoseOfItsPanelsUntilItIsDeletedInOneOfThem) {
    const auto [kind, on_panels] = GetParam();
    all_panels("plate cover strake+web");
    EXPECT_EQ(job("make('" + std::string(kind) + "');"), "");
    // Skips the counts of the workset, which take six characters, as in "1,0,1\n", and leaves the
    // digits of the subsets opened alone.
    EXPECT_EQ(shown().substr(6), on_panels);
    // For "101" the weld is deleted in subset 3 and looked for in subset 1. Where there is a
    // single 1, both are the same subset.
    const std::size_t last = std::string(on_panels).rfind('1') + 1;
    EXPECT_EQ(job("remove(all().map(weldOf));", "hull_subset" + std::to_string(last) + ".prt"), "");
    const std::string first = std::to_string(std::string(on_panels).find('1') + 1);
    // Neither the feature nor the component that held the weld may stay behind. The empty list
    // prints as nothing, which leaves the space after 0.
    EXPECT_EQ(
        job("print(all().length, part.GetComponents().filter(function (c) { return /0001/.test(c.GetName()); }));",
            "hull_subset" + first + ".prt"),
        "0 \n");
    EXPECT_EQ(shown(), "0,0,0\n000");
}
INSTANTIATE_TEST_SUITE_P(Design, KindInSubsets,
                         testing::Values(std::pair{"fillet", "101"}, std::pair{"groove", "101"},
                                         std::pair{"butt", "101"}, std::pair{"plug", "110"}, std::pair{"fill", "100"},
                                         std::pair{"surface", "100"}, std::pair{"pin", "010"},
                                         std::pair{"ResistanceSpot", "110"}),
                         [](const auto& row) { return row.param.first; });

TEST_F(Subsets, ShowACopyWhereTheyShowItsWeld) {
    design("web plate rib+brace");
    // The two welds are taken out of the list before the loop adds copies to it. The mirror plane
    // at y = 55 is the middle of the rib, so each copy lies on the other side of its panel and
    // joins the same two.
    EXPECT_EQ(job(R"(
        finish(tee(6.3));
        finish(fillet(face('plate', 150, 50, 10), face('rib', 210, 51.5, 30), 5));
        [all()[0], all()[1]].map(weldOf).forEach(function (weld, i) {
            var b = manager.CreateTransformBuilder(null);
            b.GetFeatures().Add(weld);
            b.SetMirrorplane(QVOpen.PlaneCollection(part).CreatePlane(at(0, 55, 0), Y));
            finish(b);
        });)"),
              "");
    // The plate lies in the second subset, and has a part in both welds and both copies; the
    // others have one weld and its copy.
    EXPECT_EQ(shown(), "2,4,2\n242");
    const std::string volumes = "print(all().map(function (f) { return property(f, 'volume'); }).sort());";
    // Here the list holds the weld on the web and its copy. The copy is finished after the weld,
    // so that it takes over the new legs: 100 x 4 x 4 / 2 = 800.
    EXPECT_EQ(job(R"(
        var welds = all().map(weldOf);
        finish(legs(manager.CreateFilletBuilder(welds[0]), 4));
        finish(manager.CreateTransformBuilder(welds[1]));)" +
                      volumes,
                  "hull_subset1.prt"),
              "800,800\n"); // the web is 100 long
    // The welds on the rib keep 83 x 5 x 5 / 2 = 1037.5. sort compares as text, which puts 1037.5
    // before 800.
    EXPECT_EQ(job(volumes), "1037.5,1037.5,800,800\n");
}

TEST_F(Subsets, EditASurfaceWeldWhoseBoundaryLiesInTheWorkset) {
    all_panels("plate cover strake+web");
    EXPECT_EQ(job("make('surface');"), "");
    // The plate's subset is opened alone for the edit, and the workset, where the weld was made,
    // has to show the result.
    EXPECT_EQ(job("finish(kinds.surface(weldOf(all()[0])));", "hull_subset1.prt"), "");
    EXPECT_EQ(job("print(property(all()[0], 'volume'));"), "3000\n"); // 100 x 10 x 3
}

TEST_F(Subsets, InInchesHoldBeadsInTheUnitsOfTheirWorkset) {
    panels();
    step("cover", {block(225, 50, 150, 100, 10, 2)});
    workset("plate+cover", "Inches");
    // A second workset, in millimetres, takes in a subset that was made for one in inches.
    write("metric.js", R"(
        var design = QVOpen.PDM.CollaborativeDesign;
        var workset = design.CreateWorkset("metric.prt", QVOpen.Part.Units.Millimeters);
        design.AddSubset(workset, "hull_subset1.prt", "DESIGN");
        workset.Save();)");
    ASSERT_EQ(seam("run metric.js").status, 0);
    // pi / 4 x 2 x 2 x 150 = 471.24, so neither the length nor the thickness may be taken for
    // inches.
    EXPECT_EQ(job("print(told(make('bead')));", "metric.prt"),
              "Zrk0AdhesiveBead AdhesiveBeadWeld length=150 volume=471.24\n"); // 2 mm thick
}

// The weld says 0.079 and 0.394, rounded as in annotations. Only numbers have a unit, and are read in that of the part.
TEST_F(Subsets, InInchesTellTheSizesOfPlugsInMillimetres) {
    all_panels("plate+cover", "Inches");
    // This at replaces the helper of the same name, so that the points in millimetres land in the
    // right place of a part in inches. 2 mm is 0.0787 inches, rounded to 0.079, and 0.079 x 25.4
    // gives 2.007; 10 mm becomes 0.394 and then 10.008 in the same way. The volume stays in cubic
    // inches.
    EXPECT_EQ(job(R"(
        function at(x, y, z) { return {X: x / 25.4, Y: y / 25.4, Z: z / 25.4}; }
        var plug = kinds.plug(null);
        plug.GetContourdepth().SetFormula("2 / 25.4");
        finish(plug);
        print(told(all()[0]));)"),
              "Zrk0ArcPlugSlotWeld ArcPlugSlotWeld contour=None depth=2.007 height=0 plug_diameter=10.008 "
              "volume=0.01\n");
    EXPECT_HOLDS(seam("show hull.prt").out, "\n  zrk0depth 0.07902\n"); // 2.007 mm, in a listing in inches
}

TEST_F(Subsets, InInchesTellTheLengthOfAModelledWeldInMillimetres) {
    all_panels("plate+cover+strake+web", "Inches");
    // The spaces around the text make sure that it is the whole value of a property with that very
    // name.
    EXPECT_HOLDS(job(R"(
        function at(x, y, z) { return {X: x / 25.4, Y: y / 25.4, Z: z / 25.4}; }
        finish(kinds.declared(null));
        print(told(all()[0]));)"),
                 " length=10.008 "); // the weld says 0.394 of the edge across the strake
}

TEST_F(Subsets, EndAWeldBetweenThemAtThePanelOfAThird) {
    panels();
    // The rib reaches from y = 30.2 to 50, where it meets the web, and from x = 71.3 - 4.7 / 2 =
    // 68.95 to 73.65. The weld along the web is 100 long, so 68.95 is left on one side and 100 -
    // 73.65 = 26.35 on the other.
    step("rib", {block(71.3, 40.1, 4.7, 19.8, 10, 23.9)});
    workset("plate web rib");
    job("make('fillet');");
    const std::string listed = seam("run " + in_tree("app/scripts/information.js") + " hull.prt table").out;
    for (const char* stretch : {"68.95", "26.35"}) EXPECT_HOLDS(listed, stretch); // before the rib, and behind it
    write("columns", "ID\n"); // a template, which may name attributes of the panels
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/export.js") + " hull.prt - columns").out, "ArcFilletWeld_000001");
}

TEST_F(Subsets, ShowSpotsWholeThatMirrorThoseOfAnother) {
    for (const auto& [side, y] : {std::pair{"port", 40}, std::pair{"starboard", -40}}) {
        step(side, {block(60, y, 71.3, 33.7, 0, 1.2)});
        step(side + std::string("_flange"), {block(60, y, 71.3, 33.7, 1.2, 1.1)});
    }
    workset("port+port_flange starboard+starboard_flange");
    // Two of the spots are deleted and the remaining ones mirrored at y = 0, where the other side
    // has the same two sheets. The copies have to find those sheets, which lie in the other
    // subset.
    for (const char* call : {"spots.js hull.prt 37", "delete.js hull.prt ResistanceWeld_000003 ResistanceWeld_000004",
                             "mirror.js hull.prt 0,0,0 0,1,0", "reconnect.js hull.prt"})
        EXPECT_EQ(seam("run " + in_tree("app/scripts/") + call + " -o hull.prt").status, 0) << call;
    EXPECT_EQ(job("print(all().map(function (f) { return design.IsShownWhole(weldOf(f)); }));"),
              "true,true,true,true\n");
}
TEST_F(Subsets, GiveAMirroredSpotTwoSheetsWhereBothShowOneOfThem) {
    // The floor reaches across y = 0 and lies in both subsets, with port and starboard under it. A
    // mirrored spot therefore meets the floor twice, and has to take it once, with the sheet of
    // its side.
    step("floor", {block(60, 0, 71.3, 123.7, 0, 1.2)});
    for (const auto& [side, y] : {std::pair{"port", 40}, std::pair{"starboard", -40}})
        step(side, {block(60, y, 71.3, 33.7, -1.1, 1.1)});
    workset("floor+port floor+starboard");
    for (const char* call : {"spots.js hull.prt 37", "delete.js hull.prt ResistanceWeld_000003 ResistanceWeld_000004",
                             "mirror.js hull.prt 0,0,0 0,1,0", "reconnect.js hull.prt"})
        EXPECT_EQ(seam("run " + in_tree("app/scripts/") + call + " -o hull.prt").status, 0) << call;
    const std::string listed = seam("run " + in_tree("app/scripts/information.js") + " hull.prt table").out;
    for (const char* side : {"port", "starboard"}) EXPECT_HOLDS(listed, side);
    EXPECT_EQ(listed.find("/O2"), listed.npos) << listed; // of two that have one name it tells the identifiers
}
TEST_F(Subsets, ShowAWeldWholeThatEndsAtAPanelOfAnother) { // to which an edit has led it
    panels();
    step("rib", {block(71.3, 40.1, 4.7, 19.8, 10, 23.9)});
    // The second web takes up the same space as the first one, but lies in the subset of the
    // plate. After the edit both panels of the weld are there, while the rib at which it ends
    // stays in the other subset.
    step("other_web", {block(50, 55, 100, 10, 10, 50)});
    workset("web+rib plate+other_web");
    job("finish(tee(6.3));");
    EXPECT_EQ(lead_to("'other_web', 50, 50, 35"), "");
    EXPECT_EQ(job("print(all().length, design.IsShownWhole(weldOf(all()[0])));"), "1 true\n");
}

TEST_F(Subsets, KnowTheWeldsBetweenThem) {
    tee_in_two_subsets();
    // Without faces the script welds the T-joints that it finds. The second run has to recognise
    // the weld of the first, though its two panels lie in different subsets.
    const std::string weld_all = "run " + in_tree("app/scripts/fillet.js") + " hull.prt 3.4 -o hull.prt";
    EXPECT_HOLDS(seam(weld_all).out, "welded ");
    EXPECT_EQ(seam(weld_all).out, "no new welds: there are no T-joints, or all have theirs\n");
}

// Somebody changes a panel in its own file while the workset is closed.
TEST_F(Subsets, FollowAPanelThatHasChangedElsewhere) {
    using shapes::box;
    part("base", {box({0, 0, 0}, {470, 430, 12})});
    part("web", {box({0, 95, 12}, {470, 105, 212})});
    // Writes panel.prt anew, with a base and two uses of one web, the second 210 further on. The
    // old file is removed first, so nothing of it is left for the new one to build on.
    const auto panel = [&](const std::string& after) {
        std::filesystem::remove(dir / "panel.prt");
        write("panel.js", R"(
            var panel = QVOpen.PartCollection.Create("panel.prt", QVOpen.Part.Units.Millimeters);
            var assembly = QVOpen.Assemblies.ComponentAssembly(panel);
            [["base", 0], ["web", 0], ["web", 210]].forEach(function (one) {
                assembly.AddComponent(one[0] + ".prt", one[0], {X: 0, Y: one[1], Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});
            });)" + after + "panel.Save();");
        EXPECT_EQ(seam("run panel.js").err, "");
    };
    const std::string scripts = "run " + in_tree("app/scripts/");
    // For each weld, the y of its centroid and the number of notes on it.
    const auto places = [&] {
        return job(R"(all().forEach(function (weld) {
            print(weldOf(weld).GetBodies()[0].GetCentroid().Y.toFixed(1), weldOf(weld).GetNotes().length);
        });)",
                   "ship.prt");
    };
    panel("");
    seam(scripts + "workset.js ship panel");
    seam(scripts + "fillet.js ship.prt 4.2 -o ship.prt");
    const std::string before = places();
    // The centroid of a fillet lies a third of its leg from the panel: 4.2 / 3 = 1.4. The web from
    // 95 to 105 gives 93.6 and 106.4, and the one moved by 210 gives 303.6 and 316.4.
    EXPECT_EQ(before, "93.6 0\n106.4 0\n303.6 0\n316.4 0\n");

    panel(""); // exported again
    EXPECT_HOLDS(seam(scripts + "reconnect.js ship.prt -o ship.prt").out,
                 "ArcFilletWeld_000004  C2/C2/C4/O2/F.4  C2/C2/C2/O2/F.6  saved\n");
    EXPECT_EQ(places(), before);

    // Changes the panel in its own file. In webs, 0 is the base, 1 the web at its first place and
    // 2 the one that was moved.
    const auto change = [&](const std::string& what) {
        write("change.js",
              "var panel = QVOpen.find(''), webs = panel.GetComponents();" + what + "QVOpen.Update.Run();");
        EXPECT_EQ(seam("run change.js panel.prt -o panel.prt").err, "");
    };
    change("QVOpen.Assemblies.ComponentAssembly(panel).MoveComponent(webs[2], {X: 0, Y: 77, Z: 0});");
    // Two welds follow their web by 77, from 303.6 to 380.6 and from 316.4 to 393.4, and the
    // others stay.
    EXPECT_EQ(places(), "93.6 0\n106.4 0\n380.6 0\n393.4 0\n");
    change("QVOpen.Update.LogForDeletion([webs[1]]);"); // the other use of its part stays
    // The welds of the deleted web keep their place and get a note, and those of the other use get
    // none.
    EXPECT_EQ(places(), "93.6 1\n106.4 1\n380.6 0\n393.4 0\n");
}

TEST_F(Subsets, AreNotAskedForThePlatesOfOthers) {
    all_panels("plate cover strake+web");
    job("make('fillet'); weldOf(make('ResistanceSpot')).SetUserAttribute('Largest Spacing', 50);"); // as spots.js lays
                                                                                                    // them
    const auto script = [this](const std::string& call) {
        const Outcome o = seam("run " + in_tree("app/scripts/") + call);
        return o.out + o.err;
    };
    // The plate is here, but the web of the fillet lies in the third subset and the cover of the
    // spot in the second. Both welds are named in one message, which sends the user to a workset
    // instead of asking for the panels.
    EXPECT_EQ(
        script("reconnect.js hull_subset1.prt all -o hull_subset1.prt"),
        "ArcFilletWeld_000001 ResistanceWeld_000002  reaches beyond this part, to a subset that is not in it: run "
        "reconnect.js on a workset that has both\n");
    const std::string note = ": The weld reaches beyond this part, to a subset that is not in it\n";
    for (const char* report : {"brief", "table"})
        EXPECT_HOLDS(script(std::string("information.js hull_subset1.prt ") + report),
                     "\nArcFilletWeld_000001 ResistanceWeld_000002: note 3630281" + note);
    EXPECT_HOLDS(seam("show hull_subset1.prt").out, "\n  note 3630281" + note);
    EXPECT_NE(script("advisor.js hull_subset1.prt report.xml").find("run advisor.js on the workset"),
              std::string::npos);
    // In the workset the panels are present, so the same welds must raise neither a complaint nor
    // an alert.
    EXPECT_EQ(script("advisor.js hull.prt report.xml").find("lost its sheets"), std::string::npos);
    EXPECT_EQ(seam("show hull.prt").out.find("alert"), std::string::npos);
}
