// What passes between welds and their design features: sizes, pictures, changed values and failures.
#include "host/pdm/jt_file.h"
#include "tests/jobs/design/workset.h"
#include <map>
#include <numbers>

namespace {
namespace fs = std::filesystem;
// Adds up the signed volumes of the tetrahedra between the origin and each triangle, a . (b x c) /
// 6. For a closed surface whose triangles all face outwards, the parts outside the body cancel, so
// the place of the origin does not matter. Three points in a row make a triangle; lines are
// skipped, and so is an incomplete triple at the end.
double enclosed_by(const KYR::JT::Model& model) {
    double volume = 0;
    for (const auto& shape : model.shapes)
        for (std::size_t i = 0; !shape.is_line && i + 2 < shape.points.size(); i += 3) {
            const auto at = [&](std::size_t n) { return shape.points[n] - Point3{}; };
            volume += dot(at(i), cross(at(i + 1), at(i + 2))) / 6;
        }
    return volume;
}
// A text without a line break comes back whole, since npos then serves as the length.
std::string first_line(const std::string& text) { return text.substr(0, text.find('\n')); }
} // namespace

TEST_F(Workset, AFilletBelongsToBothSubsetsFollowsItsWebAndIsMadeAgainByItsJournal) {
    tee_in_two_subsets();
    step("short", {block(30, 55, 60, 10, 10, 50)});
    fs::create_directory(dir / "again");
    // The copy is taken before the first job, so the journal later starts from panels that have
    // neither the weld nor the shorter web.
    for (const auto& file : fs::directory_iterator(dir / "."))
        if (file.is_regular_file()) fs::copy(file, dir / "again");
    // Legs of 6 over 100 give 6 * 6 / 2 * 100 = 1800, and over the web of 60 they give 1080. The
    // feature counts as one in each subset. The web is replaced in its own part and saved there,
    // so the later runs find it short.
    EXPECT_EQ(job(R"(
        var f = make("fillet");
        function say() { print(["length", "volume", "contour", "method"].map(function (p) { return property(f, p); })); }
        say();
        print(weldOf(f).GetUserAttribute("ID") === name(f), subsets.map(function (s) { return design.GetDesignFeatures(s).length; }));
        var web = component("web").GetPrototype();
        QVOpen.PlateCollection(web).Replace("short.step");
        QVOpen.Update.Run();
        web.Save();
        say();)",
                  "hull.prt", "--journal journal.js"),
              "100,1800,None,Continuous\ntrue 1,1\n60,1080,None,Continuous\n");
    const std::string shown = seam("show hull.prt").out;
    EXPECT_HOLDS(shown, "subset hull_subset2  of design DESIGN  ArcFilletWeld_000001\n"
                        "design feature ArcFilletWeld_000001  Zrk0ArcFilletWeld\n");
    EXPECT_HOLDS(shown, "\n  zrk0volume 1080\n");

    // The replay runs inside the copied folder, because the journal names its files relative to
    // the place where it is run.
    const std::string there = "cd " + (dir / "again").string() + " && " + in_build("seam");
    ASSERT_EQ(std::system((there + " run ../journal.js hull.prt -o hull.prt").c_str()), 0);
    const std::string again = seam("show again/hull.prt").out;
    // The listings are compared from the first subset on. All that follows must be equal, names
    // and published values included.
    EXPECT_EQ(again.substr(again.find("\nsubset ")), shown.substr(shown.find("\nsubset ")));
}

TEST_F(Workset, ThePictureOfARingEnclosesItsVolume) {
    step("plate", {block(150, 50, 300, 100, 0, 10)});
    step("tube", {bar({50, 50, 10}, {0, 0, 1}, {1, 0, 0}, 25, 50)});
    workset("plate tube");
    // The triangle of 18 has its centre 2 outside the tube of radius 25, so the ring has 18 * 2 *
    // pi * 27 = 3053.63. Its box is 2 * (25 + 6) = 62 wide and 6 high.
    const std::string out = job(R"(
        finish(fillet(face("plate", 150, 50, 10), face("tube", 50, 50, 35), 6));
        design.SetStagingDirectory(".");
        var f = all()[0], box = f.GetBoundingBox();
        print(f.Stage());
        print(Math.abs(property(f, "volume") / 3053.63 - 1) < 1e-4, ["X", "Y", "Z"].map(function (a) { return two(box.high[a] - box.low[a]); }));)");
    EXPECT_HOLDS(out, "\ntrue 62,62,6\n");
    // The picture is made of flat triangles and so misses a little of the round shape, hence a
    // tolerance of about one percent, while the property above must be right to 1e-4.
    EXPECT_NEAR(enclosed_by(KYR::JT::read(dir / first_line(out))), 3053.63, 30);
}

TEST_F(Workset, ThePictureOfADatumHasItsSolid) {
    all_panels();
    const std::string out = job("design.SetStagingDirectory('.'); print(make('pin').Stage());");
    // The solid is round, with a volume of about 785, and gets the same tolerance of about one
    // percent.
    EXPECT_NEAR(enclosed_by(KYR::JT::read(dir / first_line(out))), 250 * std::numbers::pi, 8);
}

TEST_F(Workset, AnInchWorksetPublishesInches) {
    // The panels are given in millimetres. The web is 101.6 long, which is 4 inches.
    step("plate", {block(150, 50, 300, 100, 0, 10)});
    step("web", {block(60, 55, 101.6, 10, 10, 50)});
    workset("plate web", "Inches");
    // The picked points are divided by 25.4, since the script works in the units of the workset.
    // The volume is 0.25 * 0.25 / 2 * 4 = 0.125; toFixed and the plus sign take off rounding noise
    // and trailing zeros.
    EXPECT_EQ(job(R"(
        finish(fillet(face("plate", 150 / 25.4, 50 / 25.4, 10 / 25.4), face("web", 60 / 25.4, 50 / 25.4, 35 / 25.4), 0.25));
        print(property(all()[0], "length"), +all()[0].GetUserAttribute("Zrk0DesignFeature:zrk0volume").toFixed(6));)"),
              "4 0.125\n");
}

TEST_F(Workset, SegmentsShareAControlElement) {
    tee_in_two_subsets();
    // Each segment of 20 has 18 * 20 = 360. A feature without a control element would print an
    // empty value instead. Removing the second one must not rename the third, and once all are
    // gone each subset is back to its panel alone.
    EXPECT_EQ(job(R"(
        var b = tee(6);
        b.SetTogglecreateskipwelds(true);
        b.GetNumberofwelds().SetFormula("3");
        b.GetSegmentlength().SetFormula("20");
        finish(b);
        print(all().map(function (f) { return f.GetControlElement() && property(f, "volume"); }));
        remove([weldOf(all()[1])]);
        print(design.GetDesignFeatures(subsets[1]).map(name));
        remove(all().map(weldOf));
        print(subsets.map(function (s) { return s.GetComponents().length; }));)"),
              "360,360,360\nArcFilletWeld_000001,ArcFilletWeld_000003\n1,1\n");
}

TEST_F(Workset, AValueChangedInTheDataManagementReachesTheSpotAndOneChangedOnTheSpotStays) {
    all_panels();
    // Prints the value on the first two tracked objects and on the design feature. The word twice
    // would show that a value was written back under a second spelling of the name beside the
    // first.
    const std::string say = R"(
        function say() { print(all()[0].GetTrackedObjects().slice(0, 2).map(function (o) {
            return o.GetUserAttribute("Group ID") + (o.HasUserAttribute("Group Id") ? " twice" : "");
        }), property(all()[0], "group_id")); })";
    // AB goes from the weld to the feature, and AC the other way when the subset is synchronized.
    // AD is set last and not synchronized here, so the next job finds out whether loading brings
    // it to the spots.
    EXPECT_EQ(job(say + R"(
        var f = make("ResistanceSpot");
        weldOf(f).SetUserAttribute("Group ID", "AB");
        say();
        change(f, "group_id", "AC");
        design.Synchronize(subsets[0]);
        say();
        change(f, "group_id", "AD");)"),
              "AB,AB AB\nAC,AC AC\n");
    // AE is set after loading and must not be overwritten by the AD that the feature still had.
    EXPECT_EQ(job(say + "say(); weldOf(all()[0]).SetUserAttribute('Group ID', 'AE');"), "AD,AD AD\n");
    EXPECT_EQ(job(say + "say();"), "AE,AE AE\n");
}

TEST_F(Workset, AGroupIsFilledByAliasAndOnlyATextIsMadeUp) {
    tee_in_two_subsets();
    write("site.txt", "Weld_FilletCharacteristics += HasAttributeGroup[true]\n");
    // Nothing supplies the required text, so it gets the made-up Key_0. The number comes from the
    // weld, where the name is matched without regard to case. A value of 1 written into the group
    // is replaced by the 1800 of the weld at the next synchronization, and the weld keeps its own.
    EXPECT_EQ(job(R"(
        var T = QVOpen.PDM.GroupAttribute.Type;
        design.RegisterGroup("Sizes", [{Title: "key", Alias: "Key", Type: T.String, Required: true},
                                       {Title: "volume", Alias: "WELD VOLUME", Type: T.Real, Required: true}]);
        var f = make("fillet"), group = f.GetGroups()[0];
        print(group.GetUserAttribute("key"), two(group.GetUserAttribute("volume")));
        group.SetRealUserAttribute("volume", 1);
        design.Synchronize(subsets[0]);
        print(two(weldOf(f).GetUserAttribute("Weld Volume")), two(group.GetUserAttribute("volume")));)",
                  "hull.prt", "--defaults site.txt"),
              "Key_0 1800\n1800 1800\n");
}

TEST_F(Workset, AWeldThatWasEditedInItsSubsetAloneTellsItsNewValues) {
    all_panels();
    // The order counts: the next job finds the welds by index, from the fillet at 0 to the groove
    // at 4.
    EXPECT_EQ(job("finish(tee(5)); make('pad'); make('pin'); make('tjoint'); make('groove');"), "");
    // This job opens one subset without the workset, so the edits are made where the other subset
    // is not at hand.
    EXPECT_EQ(job(R"(
        var welds = all().map(weldOf), pin = manager.CreateDatumPinBuilder(welds[2]);
        finish(kinds.fillet(welds[0]));
        finish(kinds.pad(welds[1]));
        pin.SetControlmethod(W.DatumCommonBuilder.ControlMethodTypes.UseSectionPlane);
        finish(pin);
        var joint = welds[3].GetCurves()[0], values = manager.CreateEdgePrepValuesBuilder();
        values.GetJoint().Add(joint);
        values.ReadEdgePrepValuesFromCurve(joint);
        values.GetJointexitbuilder().SetFilletLengths({ThroatThickness: 4, LegLength1: 0, LegLength2: 0});
        values.SetValuesoption(W.EdgePrepValuesBuilder.Option.Entered);
        finish(values);
        var groove = manager.CreateWeldGroove1Builder(welds[4]);
        groove.SetType(W.WeldGrooveBuilder.Types.BevelGroove);
        groove.GetGrooveangle().SetFormula("40");
        finish(groove);)",
                  "hull_subset1.prt"),
              "");
    // Back in the workset, the volumes on the tracked objects and on the feature must agree. The
    // changed pad and pin show in their properties, the joint and the groove in their states.
    EXPECT_EQ(job(R"(
        print(all()[0].GetTrackedObjects().map(function (o) { return two(o.GetUserAttribute("Weld Volume")); }),
              property(all()[0], "volume"));
        print(property(all()[1], "derived"), property(all()[2], "controls_in_x_direction"), all()[3].GetState(),
              all()[4].GetState());)"),
              "800,800 800\ntrue false 2 2\n");
}

TEST_F(Workset, WhatIsRefusedLeavesNoPartAndALostPanelIsTold) {
    tee_in_two_subsets();
    // Counts the part files, so that a part made for a weld that is then refused would show up.
    const auto parts = [&] {
        return std::ranges::count_if(fs::directory_iterator(dir / "."),
                                     [](const auto& file) { return file.path().extension() == ".prt"; });
    };
    const auto before = parts();
    // Each refusal prints how many features there are, which must stay 0. The loose panels are
    // added to the workset itself and belong to no subset. They are removed again, so that the job
    // below finds the workset as it was.
    EXPECT_EQ(job(R"(
        function refused(b) { print(code(function () { b.Commit(); }), all().length); b.Destroy(); }
        refused(tee(500));
        var loose = ["plate", "web"].map(function (panel) {
            return QVOpen.Assemblies.ComponentAssembly(part).AddComponent(panel + ".prt", "loose", O, X, Y);
        });
        refused(fillet(face("plate", 150, 50, 10), face("web", 50, 50, 35), 6));
        refused(joint(["plate", "web"], null));
        remove(loose);
        print(subsets.map(function (s) { return s.GetComponents().length; }));)"),
              "3630006 0\n3630022 0\n3630167 0\n1,1\n");
    EXPECT_EQ(parts(), before);
    // The code is that of the diagnostic on the weld, and the feature has to pass on the same text
    // as a message.
    EXPECT_EQ(job(R"(
        var f = make("fillet");
        remove([component("web")]);
        var alert = weldOf(f).GetDiagnostics()[0];
        print(alert.Code, f.GetMessages().indexOf(alert.Text) >= 0, f.GetState());)"),
              "3630154 true -1\n");
}

TEST_F(Workset, NoTwoWeldsHaveOneName) {
    all_panels();
    // Two fillets, two grooves and one fill make 5 features. Equal names would fall on one key and
    // lower the count, and an ID on the weld that differs from the name of its feature adds a line
    // that breaks the comparison.
    const std::string rows = R"(
        ["fillet", "groove"].forEach(function (kind) {
            var b = kinds[kind](null);
            QVOpen.setProperty(b, kind == "fillet" ? "ToggleCreateSkipWelds" : "CreateSkipWelds", true);
            b.GetNumberofwelds().SetFormula("2");
            b.GetSegmentlength().SetFormula("20");
            if (kind === "groove") b[free]().GetExpression().SetFormula("150"); // each row has its half of the joint
            finish(b);
        });
        make("fill");
        var names = {};
        all().forEach(function (f) {
            if (weldOf(f).GetUserAttribute("ID") !== name(f)) print(name(f), "is", weldOf(f).GetUserAttribute("ID"));
            names[name(f)] = true;
        });
        print(Object.keys(names).length);)";
    EXPECT_EQ(job("var free = 'GetEnddistance';" + rows), "5\n");
    // The second job works on what the first one saved, so its names have to avoid those already
    // in the files: 5 + 5 = 10. Its grooves take the other half of the joint.
    EXPECT_EQ(job("var free = 'GetStartdistance';" + rows), "10\n");
}

TEST_F(Workset, WeldsThatTwoSubsetsShowFollowTheirPanelsAfterLoading) {
    panels();
    workset("plate web");
    // The fillet is picked on the web first, the other way round than in the tests above, so the
    // order of the faces does not decide which panel is followed.
    EXPECT_EQ(job(R"(make("tjoint"); finish(fillet(face("web", 50, 50, 35), face("plate", 150, 50, 10), 6));)"), "");
    // The move is made in a new job, on welds that come from the files. Shifted by -30, the web
    // sticks out over the end of the plate and 70 of its 100 remain to be welded.
    EXPECT_EQ(job(R"(
        QVOpen.Assemblies.ComponentAssembly(subsets[1]).MoveComponent(subsets[1].GetComponents()[0], at(-30, 0, 0));
        QVOpen.Update.Run();
        print(all().map(function (f) { return property(f, "length"); }));)"),
              "70,70\n");
}

TEST_F(Workset, WeldsBetweenSubsetsFollowTheirPanelsInACopyOfTheWorkset) {
    tee_in_two_subsets();
    job("make('fillet');");
    write("nothing.js", "");
    // An empty script that is saved under another name makes the copy of the workset.
    ASSERT_EQ(seam("run nothing.js hull.prt -o copy.prt").status, 0);
    double length = 100;
    for (const char* file : {"copy.prt", "hull.prt"}) { // they share the subsets, and so the moved plate
        // Each pass moves the shared plate by another 15, so the copy finds 85, and then hull.prt,
        // which has not been opened since, finds 70.
        length -= 15;
        EXPECT_EQ(job(R"(
            QVOpen.Assemblies.ComponentAssembly(subsets[0]).MoveComponent(subsets[0].GetComponents()[0], at(15, 0, 0));
            QVOpen.Update.Run();
            print(property(all()[0], "length"), weldOf(all()[0]).GetDiagnostics().length);)",
                      file),
                  std::to_string(static_cast<int>(length)) + " 0\n");
        EXPECT_NE(seam(std::string("show ") + file).out.find("connected: plate, web"), std::string::npos) << file;
    }
}

TEST_F(Workset, AMarkWhosePlateIsGoneTakesNoOtherOneInAnEdit) {
    step("low", {block(100, 50, 200, 100, 0, 2)});
    step("middle", {block(100, 50, 200, 100, 2, 2)});
    step("top", {block(100, 50, 200, 100, 4, 2)});
    // The lowest sheet has a subset of its own and the other two share one, so C2/C2 is low and
    // C3/C2 is middle.
    workset("low middle+top");
    ASSERT_EQ(seam("run " + in_tree("app/scripts/marks.js") +
                   " hull.prt C3/C2/O2/F.5 C2/C2/O2/F.6 ResistanceSpot 60 -o hull.prt")
                  .status,
              0);
    // This takes away low. The marks keep its name, as the listing shows.
    EXPECT_EQ(job(R"(
        QVOpen.Update.LogForDeletion([subsets[0].GetComponents()[0]]);
        QVOpen.Update.Run();)"),
              "");
    const std::string before = seam("show hull.prt").out;
    EXPECT_NE(before.find("connected: middle, low"), before.npos) << before;
    // The edit has to stop here. The top sheet also touches the middle one and must not be taken
    // for the missing plate.
    const std::string refused = job(R"(finish(manager.EditSinglePointMarkFeature(weldOf(all()[0])));)");
    EXPECT_NE(refused.find("A plate of the marks is missing"), refused.npos) << refused;
    EXPECT_EQ(seam("show hull.prt").out, before);
}

// The weld has a file of its own, and those of both subsets and of the workset name it.
TEST_F(Workset, APreferenceHoldsForAllWeldsUntilItIsUndone) {
    tee_in_two_subsets();
    // The preference is set after the mark, so the undo takes it back. Both the next weld and a
    // new preference builder must then be at 255 again.
    EXPECT_EQ(job(R"(
        function layer() { return weldOf(make("fillet")).GetBodies()[0].GetLayer(); }
        QVOpen.Session.SetUndoMark(true, "before");
        var b = manager.CreatePreferenceBuilder();
        b.SetWeldobjectlayer(77);
        b.Commit();
        b.Destroy();
        print(layer(), layer(), manager.CreatePreferenceBuilder().GetWeldobjectlayer());
        QVOpen.Session.UndoToMark("before");
        print(layer(), manager.CreatePreferenceBuilder().GetWeldobjectlayer());)"),
              "77 77 77\n255 255\n");
}

TEST_F(Workset, AWeldThatTookAnotherFaceHasNotChangedWhenItIsLoaded) {
    tee_in_two_subsets();
    job("make('fillet');");
    // The edit goes from the face of the web at y = 50 to the opposite one at y = 60.
    job(R"(
        var b = manager.CreateFilletBuilder(weldOf(all()[0]));
        pick(b.GetFaceset2(), face("web", 50, 60, 35));
        finish(b);)");
    // This job only loads and updates. A link that still remembered the first face would raise an
    // alert here.
    job("QVOpen.Update.Run();");
    const std::string shown = seam("show hull.prt").out;
    EXPECT_NE(shown.find("connected: plate, web"), shown.npos) << shown;
    EXPECT_EQ(shown.find("alert"), shown.npos) << shown;
}

TEST_F(Workset, IsSavedWholeOrNotAtAll) {
    tee_in_two_subsets();
    // Maps the name of each part file to its content, so a changed file, a missing one and an
    // extra one all make a difference.
    const auto files = [this] {
        std::map<std::string, std::string> all;
        for (const auto& entry : std::filesystem::directory_iterator(dir))
            if (entry.path().extension() == ".prt") all[entry.path().filename()] = read(entry.path().filename());
        return all;
    };
    const auto before = files();
    std::filesystem::permissions(dir / "hull.prt", std::filesystem::perms::owner_read); // the last file that is written
    // The subsets come before hull.prt in the saving, so when it fails, what was written to them
    // must be taken back as well.
    EXPECT_NE(job("finish(tee(6.3));").find("hull.prt cannot be written"), std::string::npos);
    EXPECT_TRUE(files() == before);
    std::filesystem::permissions(dir / "hull.prt", std::filesystem::perms::owner_all);
    // The same job goes through once the file can be written, which shows that the permission
    // alone had stopped it.
    job("finish(tee(6.3));");
    // Each of the three parts is opened by itself and must know the weld.
    for (const char* part : {"hull.prt", "hull_subset1.prt", "hull_subset2.prt"})
        EXPECT_EQ(job("print(all().length);", part), "1\n") << part;
}
