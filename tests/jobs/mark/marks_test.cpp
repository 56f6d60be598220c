// Scripts lay marks on panels, change them, and lay them anew; their journals do the same.
#include "host/feature/links.h"
#include "host/jam/identifier.h"
#include "host/kernel/modify.h"
#include "host/pdm/design_context.h"
#include "tests/jobs/program.h"
#include "tests/shapes.h"
#include "tests/weld/kinds/mark/checks.h"
#include "tests/weld/kinds/mark/lap.h"
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <Geom_SphericalSurface.hxx>
#include <gp_Circ.hxx>

using namespace marks;

namespace {
// A mark as a test expects it: id is the number after SPW, and at is its place in the units of the
// part.
struct Mark {
    int id;
    Point3 at;
};
// The numbers start at 1 and the places at first, so evenly(4, 15, 150) stands for SPW1 to SPW4 at
// x = 15, 165, 315 and 465. A negative step runs backwards.
std::vector<Mark> evenly(int n, double first, double step, double y = 10, double z = 4) {
    std::vector<Mark> row;
    for (int i = 0; i < n; ++i) row.push_back({i + 1, {first + i * step, y, z}});
    return row;
}
// The whole vectors are compared, so an opposite direction fails with a difference of 2. The
// tolerance lets 0.866 stand for half the root of 3.
bool points_to(const Vector3& v, const Vector3& expected) { return length(v - expected) < 1e-3; }

// A test saves its panels first, since run needs the file and the faces that save has noted. run
// then sets part, on which by_id, expect and component work.
class Marks : public Program {
  protected:
    std::string file, faces;
    tag_t part = 0;

    static void close_all() {
        for (const tag_t p : PART_ask_all_loaded()) PART_close(p);
    }
    // The faces and the file are asked while the part is open, as the tags mean nothing once it is
    // closed. Each identifier gets a blank in front, so the list can follow the file name on the
    // command line directly.
    void save(tag_t root, const tag_list& picked) {
        faces.clear();
        for (const tag_t face : picked) faces += ' ' + JAM::ask_identifier(face);
        file = PART_ask(root).ask_file();
        PART_save(root);
        close_all();
    }
    // The order matters to the scripts: args[0] is the top of the upper panel.
    void save(const Lap& lap) { save(lap.part, {lap.upper.top, lap.lower.top}); }

    // The part that the script leaves is open afterwards.
    Features run(const std::string& script) {
        // An out.prt from an earlier call may still be open, and the program is about to replace
        // that file.
        close_all();
        const std::filesystem::path folder = std::filesystem::path(file).parent_path();
        write("job.js", basics() + read(in_tree("tests/jobs/mark/steps.js")) + script);
        std::string listings[2];
        // The first pass runs the script and records a journal, and the second replays the journal
        // on the same input without being given the faces. Both write out.prt, which is removed
        // beforehand so that the result of one pass cannot be taken for that of the other.
        for (const int again : {0, 1}) {
            const std::string out = folder / "out.prt";
            std::filesystem::remove(out);
            const Outcome o = seam(again ? "run journal.js " + file + " -o " + out
                                         : "run job.js " + file + faces + " -o " + out + " --journal journal.js");
            // It throws instead of noting a failure, because the steps below need the file. A
            // script can therefore fail its test with a plain throw.
            if (o.status) throw std::runtime_error(o.out + o.err);
            listings[again] = seam("show " + out).out;
        }
        EXPECT_EQ(listings[0], listings[1]);
        // The second pass has overwritten the file of the first, so what the tests look at from
        // here on was made by the journal.
        CONTEXT_set_root_part_quiet(part = PART_load(folder / "out.prt"));
        return by_id();
    }
    Features by_id() const {
        Features all = features_of<JointmarkElementParms>(part);
        // The tests index the marks by their numbers, whatever order the part lists them in.
        std::ranges::sort(all, {}, [](const FEATURE_RECORD* f) { return AskNumber(f->ask_tag()); });
        return all;
    }
    void expect(const std::vector<Mark>& row, double tolerance = 1e-6) const {
        const Features all = by_id();
        // The loop below indexes all by the rows, so a differing count must end the check here.
        ASSERT_EQ(all.size(), row.size());
        for (std::size_t i = 0; i < row.size(); ++i) {
            const Point3 p = place(*all[i]);
            EXPECT_EQ(AskText(all[i]->ask_tag(), "ID"), "SPW" + std::to_string(row[i].id));
            EXPECT_LT(distance(p, row[i].at), tolerance)
                << "SPW" << row[i].id << " lies at " << p.x << ' ' << p.y << ' ' << p.z;
        }
    }
    tag_t component(std::size_t i) const { return PART_ask(part).instances()[i].tag; }
};

TEST_F(Marks, AreSpacedAlongTheirGuide) {
    const Lap lap;
    save(lap);
    for (const FEATURE_RECORD* f : run("row(function () {});")) {
        const tag_t t = f->ask_tag();
        EXPECT_TRUE(points_to(frame(*f).z, {0, 0, 1}));
        EXPECT_EQ(AskText(t, "Weld_Type"), "Resistance Spot");
        EXPECT_EQ(SheetsWelded(t), 2);
        EXPECT_EQ(AskConnectedPartTitles(t), (std::vector<std::string>{"U", "L"}));
        // This is the volume of a ball of radius 4: 4 / 3 * 3.14159 * 64 = 268.083.
        EXPECT_NEAR(volume(*f), 268.083, 1e-3);
        EXPECT_TRUE(is_shown(element(*f).GetPoint()));
        EXPECT_FALSE(is_shown(FREC_ask_body_eid(*f)));
        EXPECT_TRUE(f->AskDiagnostics().empty());
    }
    expect(evenly(10, 15, 50));
    run("row(function (g) { g.SetSpacingoption(Guide.SpaceOption.MinimumDistance); g.GetSpacing().SetValue(60); });");
    // Between 15 and 465 there are 450, and 450 / 60 = 7.5. Seven gaps fit without falling below
    // 60, which makes eight marks at a distance of 64.29.
    expect(evenly(8, 15, 450. / 7));
    run("row(function (g) { four(g); g.SetLocationoption(Guide.Location.OffsetFromEdge); g.SetReversedirection(true); "
        "});");
    // Reversed, the numbers begin at the far end, so SPW1 lies at 465 and SPW4 at 15. The offset
    // from the edge changes y alone.
    expect(evenly(4, 465, -150, 6.25));
}

TEST_F(Marks, AreSpacedInInches) {
    const Lap lap(true);
    save(lap);
    // The second argument of row is the distance of the first mark from the start, here in inches.
    run("row(function () {}, 0.6);");
    expect(evenly(10, 0.6, 2, 0.4, 0.16));
}

TEST_F(Marks, FollowTheirPanelsUnlessTheyStandAloneAndOutliveThem) {
    const Lap lap;
    save(lap);
    for (const bool single : {false, true}) {
        const Features row =
            run(single ? "row(function (g, b) { four(g); b.SetCreatesinglefeatures(true); });" : "row(four);");
        expect(evenly(4, 15, 150));
        // Single features carry no master, sheet or links, so four marks are four records.
        EXPECT_EQ(FREC_ask_all_frecs_of_part(part).size(), single ? 4u : 8u); // two links, the sheet and the master
        OCC_move_component(component(0), get_translation_matrix(80, 6, 0));
        UPDATE_do_update();
        // The moved panel leaves a shorter overlap, and the marks are spread over it anew instead
        // of being shifted by 80: they run from 92.5 to 467.5 in steps of 125. In y they go with
        // the middle, by half of the 6. Single marks stay where they were and raise an alert
        // instead.
        const auto moved = single ? evenly(4, 15, 150) : evenly(4, 92.5, 125, 13);
        expect(moved);
        if (single) { EXPECT_TRUE(element(*row[0]).GetChecksumInfo()->GetAlertFlag()); }

        OCC_remove_component(component(0));
        UPDATE_do_update();
        // Without the panel nothing is left to compute a place from, so both sorts keep their last
        // one and say what is missing.
        expect(moved);
        for (const FEATURE_RECORD* f : row)
            EXPECT_TRUE(std::ranges::count(diagnostics(*f), Fault::connected_parts_missing));
    }
}

TEST_F(Marks, StayAndSaySoWhenTheOverlapIsNarrowerThanTheOffsetOfTheirGuide) {
    const Lap lap;
    save(lap);
    const Features row = run("row(function (g) { four(g); g.SetLocationoption(Guide.Location.OffsetFromEdge); });");
    // The first round makes the overlap too narrow, and the second puts the panel back. The marks
    // stay put in both, but the fault must be gone after the second.
    for (const double y : {15, 0}) {
        OCC_move_component(component(0), get_translation_matrix(0, y, 0));
        UPDATE_do_update();
        expect(evenly(4, 15, 150, 6.25));
        // The fault belongs to the guide, so it is the master that reports it and not the single
        // marks.
        EXPECT_EQ(std::ranges::count(diagnostics(*element(*row[0]).GetMasterFrec()), Fault::no_location), y ? 1 : 0);
    }
}

TEST_F(Marks, FollowPanelsThatTurnOneAfterTheOther) { // there is no sheet between the two
    const Lap lap;
    save(lap);
    run("row(function (g) { four(g); g.SetLocationoption(Guide.Location.OffsetFromEdge); });"
        "part.GetComponents().forEach(function (c) {"
        "    QVOpen.Assemblies.ComponentAssembly(part).RotateComponent(c, at(0, 0, 0), at(0, 0, 1), 180);"
        "    QVOpen.Update.Run();"
        "});");
    // Half a turn about z changes the sign of x and y. After the first panel has turned the marks
    // can find no new place, so they must wait for the second without being lost.
    expect(evenly(4, -15, -150, -6.25));
    for (const FEATURE_RECORD* f : by_id()) { EXPECT_TRUE(points_to(frame(*f).x, {0, 1, 0})); }
}

TEST_F(Marks, AtAPointOfAPanelTurnWithThat) {
    const Lap lap;
    save(lap);
    const Features marks = run(
        "var b = manager.CreateJointmarkBuilder(null), panel = part.GetComponents()[0];"
        "b.SetConstructionmethod(Marks.Method.ExistingPoints);"
        "b.GetSelectpointsobject().Set([QVOpen.PointCollection(part).CreatePointOnFace(QVOpen.find(args[0]), at(100, "
        "30, 4))]);"
        "b.AppendPoints(false, null);"
        "finishAll(b);"
        "QVOpen.Assemblies.ComponentAssembly(part).RotateComponent(panel, at(0, 0, 0), at(1, 0, 0), 90);"
        "QVOpen.Update.Run();");
    // A quarter turn about x takes y to -z and z to y, so (100, 30, 4) becomes (100, -4, 30). The
    // normal goes the same way from (0, 0, 1) to (0, -1, 0).
    expect({{1, {100, -4, 30}}});
    EXPECT_TRUE(points_to(frame(*marks[0]).z, {0, -1, 0}));
}

TEST_F(Marks, ThatAreAppendedTwiceLieThereOnce) {
    const Lap lap;
    save(lap);
    // row appends the points after this function has run, so the function's own call makes it the
    // second time.
    run("row(function (g, b) { four(g); g.CreateGuideCurves(); b.AppendPointsOverride(false); });");
    expect(evenly(4, 15, 150));
}

TEST_F(Marks, KeepTheirIdentifiersThroughEdits) {
    const Lap lap;
    save(lap);
    // The script edits the row twice. First it asks for seven points, then it changes single marks
    // after an undo mark and takes that back, which leaves the second edit ready for a redo. The
    // idle builder stays open during the first edit and is destroyed without a commit.
    const std::string edits = R"(
        var master = row(four)[0];
        var b = manager.CreatePointMarkBuilder(master), idle = manager.CreateJointmarkBuilder(null);
        b.GetGuidecurveslist().GetContents()[0].SetNumberofpoints(7);
        b.GetPointlist().Clear();
        b.AppendPointsOverride(false);
        var made = finishAll(b);
        idle.Destroy();

        QVOpen.Session.SetUndoMark(true, "single ones");
        b = manager.CreatePointMarkBuilder(master);
        var places = b.GetPointlist().GetContents();
        places[0].SetPoint(point(30, 10.001, 4));
        places[1].SetPoint(point(165, 15, 4));
        b.GetPointlist().Erase(places[3]);
        finishAll(b);
        b = manager.EditSinglePointMarkFeature(made[5]);
        b.GetPointlist().GetContents()[0].SetFlipdirection(true);
        finishAll(b);
        QVOpen.Session.UndoToMark("single ones");
    )";
    run(edits);
    // Seven points over 450 lie 75 apart. Those at 15, 165, 315 and 465 coincide with the old
    // marks and keep their numbers, while the three in between get 5 to 7.
    expect({{1, {15, 10, 4}},
            {2, {165, 10, 4}},
            {3, {315, 10, 4}},
            {4, {465, 10, 4}},
            {5, {90, 10, 4}},
            {6, {240, 10, 4}},
            {7, {390, 10, 4}}});
    const Features row = run(edits + "QVOpen.Session.Redo();");
    // SPW1 was set to y = 10.001 and comes out at 10, for a point that close is drawn onto the
    // guide. SPW2 is 5 away and stays where it was put. SPW4 was erased, and its number is not
    // given to another mark.
    expect({{1, {30, 10, 4}},
            {2, {165, 15, 4}},
            {3, {315, 10, 4}},
            {5, {90, 10, 4}},
            {6, {240, 10, 4}},
            {7, {390, 10, 4}}});
    EXPECT_TRUE(points_to(frame(*row[2]).z, {0, 0, -1}));
    OCC_move_component(component(0), get_translation_matrix(0, 6, 0));
    UPDATE_do_update();
    // SPW1 is still tied to the guide and goes with it by half of the 6. SPW2 was set apart from
    // it and does not move.
    EXPECT_TRUE(is_at(place(*row[0]), {30, 13, 4}));
    EXPECT_TRUE(is_at(place(*row[1]), {165, 15, 4}));
}

TEST_F(Marks, BeginWhereAPointWasThatIsGone) {
    const Lap lap;
    save(lap);
    run(R"(
        var start = point(45, 10, 4), master = row(function (g) {
            four(g);
            g.GetStartdistance().SetPoint(start);
        })[0];
        remove(start);
        var b = manager.CreatePointMarkBuilder(master);
        b.GetPointlist().Clear();
        b.AppendPointsOverride(false);
        finishAll(b);
    )");
    // The start at 45 is kept although its point is deleted before the second edit. From there to
    // 465 are 420, which gives three gaps of 140.
    expect({{1, {45, 10, 4}}, {2, {185, 10, 4}}, {3, {325, 10, 4}}, {4, {465, 10, 4}}});
}

TEST_F(Marks, AreProjectedOntoADomeAndGoRoundARing) {
    // Each shape becomes a part of its own with its faces picked, and the parts before it are
    // closed.
    const auto alone = [this](const std::string& name, const TopoDS_Shape& face) {
        close_all();
        const tag_t own = new_panel_part(dir / name, occ_new_body(face), "P");
        CONTEXT_set_root_part_quiet(own);
        save(own, ES_solid_ask_faces(ES_cycle_entities_by_type(own, 70, 0).at(0)));
    };
    System::InitializeLibraries();
    // Shapes are built in metres, so 0.2 is a radius of 200 mm. The poles lie on the y axis, and
    // the turn by -1 brings the middle of the range from 0.2 to 1.8 onto the z axis. The top of
    // the dome is thus well inside the face.
    const Handle(Geom_Surface) ball =
        new Geom_SphericalSurface(gp_Ax3({}, gp::DY(), gp::DZ()).Rotated(gp::OY(), -1), 0.2);
    alone("dome.prt", BRepBuilderAPI_MakeFace(ball, 0.2, 1.8, -0.8, 0.8, 1e-7).Face());
    // The point (60, 0, 300) is 305.94 from the centre. Along the normal it goes straight towards
    // that, so it is scaled by 200 / 305.94 to (39.223, 0, 196.116). Along z it keeps x = 60 and
    // gets z = sqrt(200 * 200 - 60 * 60) = 190.788.
    for (const auto& [option, at] : {std::pair{"AlongFaceNormal", Point3{39.223, 0, 196.116}},
                                     {"Z", {60, 0, 190.788}},
                                     {"PricipalAxis", {60, 0, 190.788}}}) {
        run(std::string("var option = '") + option + R"(', b = manager.CreatePointMarkBuilder(null);
            b.SetAssociativity(false);
            b.SetReferencesheettype(Marks.ReferenceSheetTypes.Top);
            b.SetProjectiondirectionoption(Marks.ProjectionDirectionOptions[option]);
            atPoints(b, [point(60, 0, 300)]).AppendPointsOverride(false);
            finishAll(b);)");
        expect({{1, at}}, 1e-3);
    }

    const auto circle = [](double r) {
        return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(gp::XOY(), r))).Wire();
    };
    // The inner circle is reversed so that it bounds a hole in the face.
    alone("ring.prt",
          BRepBuilderAPI_MakeFace(BRepBuilderAPI_MakeFace(circle(0.07)).Face(), TopoDS::Wire(circle(0.05).Reversed()))
              .Face());
    const Features ring = run("row(function (g) { count(g, 6); }, 0);");
    ASSERT_EQ(ring.size(), 6u);
    for (std::size_t i = 0; i < 6; ++i) {
        // The guide runs midway between the radii of 50 and 70. Six marks evenly round a circle of
        // 60 are also 60 from their neighbours, and the index modulo 6 includes the gap from the
        // last to the first, where a closed guide could set two marks on one spot.
        EXPECT_NEAR(distance(place(*ring[i]), Point3{}), 60, 1e-3);
        EXPECT_NEAR(distance(place(*ring[i]), place(*ring[(i + 1) % 6])), 60, 1e-3);
    }
}

TEST_F(Marks, ShowASymbolAndAreMirroredWithIt) {
    const Lap lap;
    save(lap);
    // The symbol is read from arrow.prt, so this has to succeed before the job runs.
    ASSERT_EQ(seam("run " + in_tree("app/scripts/symbol.js") + " -o arrow.prt").err, "");
    const Features marks = run(R"(
        var b = atPoints(manager.CreateJointmarkBuilder(null), [point(100, 10, 4)]);
        b.SetVector(direction(1, 0, 0));
        b.AppendPoints(false, b.CreateSymbolCurve("arrow.prt", "ARROW"));
        b.GetPointlist().GetContents()[0].GetAngle().SetValue(30);
        var source = finishAll(b)[1];

        b = manager.CreateJointmarkBuilder(null);
        b.SetConstructionmethod(Marks.Method.Mirror);
        b.SetPlane(QVOpen.PlaneCollection(part).CreatePlane(at(0, 0, 0), at(1, 0, 0)));
        b.GetSelectmirrorobject().Add(source);
        b.AppendPoints(false, null);
        finishAll(b);)");
    expect({{1, {100, 10, 4}}, {2, {-100, 10, 4}}});
    // Mirroring in the plane x = 0 changes the sign of x alone, in the place as in the direction.
    // The angle of 30 becomes 180 - 30 = 150.
    EXPECT_TRUE(points_to(frame(*marks[0]).x, {0.5, -0.866, 0}));
    EXPECT_TRUE(points_to(frame(*marks[1]).x, {-0.5, -0.866, 0}));
    EXPECT_EQ(element(*marks[1]).GetAngle()->ask_value(), 150);
    for (const FEATURE_RECORD* f : marks) {
        EXPECT_EQ(AskText(f->ask_tag(), "SymbolID"), "ARROW");
        EXPECT_LT(CurveEvaluator(element(*f).GetSymbol()).closest(place(*f) + frame(*f).y * 6).distance,
                  1e-3); // its tip
    }
    const tag_list curves = ES_cycle_entities_by_type(part, RM_ask_entity_type(element(*marks[0]).GetSymbol()));
    // The part may hold more curves of this type than are meant to be seen, so only the shown ones
    // are counted.
    EXPECT_EQ(std::ranges::count_if(curves, is_shown), 2);

    // The coordinates are changed directly, so the point is logged to make the update take notice.
    // The image must follow its source: 120 becomes -120, and y stays 5.
    POINT_set_coordinates(element(*marks[0]).GetReference(), {120, 5, 4});
    UPDATE_log_object_to_update(element(*marks[0]).GetReference());
    UPDATE_do_update();
    expect({{1, {120, 5, 4}}, {2, {-120, 5, 4}}});
}

TEST_F(Marks, AreMirroredByTheExampleScript) {
    const Lap lap;
    save(lap);
    run("row(function (g) { count(g, 2); });"
        "row(function (g, b) { count(g, 1); b.SetWeldtype(QVOpen.Weld.PointMarkBuilder.WeldTypes.Clinch); }, 200);");
    const std::string out = PART_ask(part).ask_file();
    // The program is about to save over this file, so it must not stay open here.
    close_all();
    const std::string mirror = "run " + in_tree("app/scripts/mirror.js") + " " + out;
    EXPECT_EQ(seam(mirror + " 0 -100 0 0 1 0 -o " + out).out,
              "mirrored SPW1 to SPW4\nmirrored SPW2 to SPW5\nmirrored SPW3 to SPW6\n");
    // The images know their sources, and the sources their images, so a second run finds nothing
    // to do for any of the six.
    const Outcome again = seam(mirror + " 0 -100 0 0 1 0");
    EXPECT_EQ(again.out + again.err, "left SPW1-SPW6: mirrored already\n"); // and nothing to be saved
    // Another plane makes new images, but of the three originals alone. Without -o this run leaves
    // the file as it is, so the next one numbers its copies from SPW7 again.
    EXPECT_EQ(seam(mirror + " -70.3 0 0 1 0 0").out,
              "mirrored SPW1 to SPW7\nmirrored SPW2 to SPW8\nmirrored SPW3 to SPW9\n"
              "left SPW4-SPW6: an image itself, and marks are mirrored only once\n");
    EXPECT_EQ(seam(mirror + " -70.3 0 0 1 0 0 convert -o own.prt").status, 0);
    const Outcome alone = seam("run " + in_tree("app/scripts/delete.js") + " own.prt SPW1 SPW2 SPW3 -o own.prt");
    EXPECT_EQ((alone.out + alone.err).find("note"), std::string::npos) << alone.err; // the copies do without them
    CONTEXT_set_root_part_quiet(part = PART_load(out));
    // SPW6 is the image of SPW3 at y = 10, which is 110 above the plane at -100, so it lies 110
    // below at -210.
    EXPECT_LT(distance(place(*by_id()[5]), {200, -210, 4}), 1e-6);
}

TEST_F(Marks, OfTwoTypesAreTranslatedUnderTwoMasters) {
    const Lap lap;
    save(lap);
    const Features marks = run(R"(
        var spots = row(function (g) { count(g, 2); }), clinch = row(function (g, b) { count(g, 1); b.SetWeldtype(QVOpen.Weld.PointMarkBuilder.WeldTypes.Clinch); }, 200);
        var b = manager.CreatePointMarkBuilder(null);
        b.SetConstructionmethod(Marks.Method.Translate);
        b.GetTranslatey().SetFormula("2*2");
        b.GetSelecttranslateobject().Set([spots[1], clinch[1], spots[2]]);
        b.AppendPointsOverride(false);
        if (finishAll(b).length != 5) throw "two masters and three marks are due";)");
    // The formula 2*2 gives a shift of 4, from 10 to 14. The picks mix the types, but the copies
    // are numbered type by type: both spots come before the clinch.
    expect({{1, {15, 10, 4}},
            {2, {465, 10, 4}},
            {3, {200, 10, 4}},
            {4, {15, 14, 4}},
            {5, {465, 14, 4}},
            {6, {200, 14, 4}}});
    EXPECT_EQ(AskText(marks[5]->ask_tag(), "Weld_Type"), "Clinch");
    // The type must be right on the master as well as in the attribute, because later edits start
    // from the master.
    EXPECT_EQ(WELD_ask_pointmark_weld_type(element(*marks[5]).GetMasterFrec()->ask_tag()), PointType::Clinch);
    EXPECT_EQ(AskConnectedPartTitles(marks[3]->ask_tag()), (std::vector<std::string>{"U", "L"}));
}

TEST_F(Marks, KeepTheirTypesUntilOneIsChosenForThem) {
    const Lap lap;
    save(lap);
    // The function edit compares the initials of the four types, leaving out the master, which
    // comes first in made. One mark is changed alone, an edit of the master without a type leaves
    // the mixture, and one with a type overrides it for the whole row.
    run(R"(
        var made = row(four), Types = QVOpen.Weld.PointMarkBuilder.WeldTypes;
        function edit(b, type, due) {
            if (type) b.SetWeldtype(Types[type]);
            finishAll(b);
            var got = made.slice(1).map(function (f) { return f.GetUserAttribute("Weld_Type")[0]; }).join("");
            if (got != due) throw got + " in place of " + due;
        }
        edit(manager.EditSinglePointMarkFeature(made[1]), "Clinch", "CRRR");
        edit(manager.CreatePointMarkBuilder(made[0]), null, "CRRR");
        edit(manager.CreatePointMarkBuilder(made[0]), "Dollop", "DDDD");)");
}

TEST_F(Marks, AreLaidAnewOnAReplacedPanel) {
    for (const bool single : {false, true}) {
        const Lap lap;
        const Features old = lap.row(4, single);
        // The note serves to tell a reused mark from a new one that has merely been given its
        // number.
        Attr::SetUserAttribute(old.back()->ask_tag(), "NOTE", "seal");
        PART_save(lap.part);
        close_all();
        std::filesystem::remove(lap.folder / "lower.prt");
        // The other panel is saved under the old name, so the assembly loads it in place of the
        // one that the marks were made on.
        PART_save(new_panel_part(lap.folder / "lower.prt", panel_solid(-56, 0), "L"));
        // The file is set by hand because save was not called, and the script gets no faces. It
        // finds them again from the marks.
        file = lap.folder / "lap.prt";
        const Features row = run(R"(
            var b = manager.CreatePointMarkBuilder(null), g = b.NewGuide();
            b.GetGuidecurveslist().Append(g);
            b.GetReusefeatures().Set(QVOpen.Features.FeatureCollection(part).GetContents().slice(-4));
            b.FromReuseFeatures();
            b.RediscoverFaces();
            b.UpdateReferenceSheet(true);
            g.SetNumberofpoints(3);
            g.GetStartdistance().GetExpression().SetValue(165);
            b.AppendPointsOverride(false);
            b.MapFeaturesToPoints();
            finishAll(b);)");
        // Three points are laid for four marks, starting at 165 and in the middle of the new
        // overlap, y = 12. They go to the nearest marks, SPW2 to SPW4. SPW1 is left over, so it
        // keeps its old place and reports that.
        expect({{1, {15, 10, 4}}, {2, {165, 12, 4}}, {3, {315, 12, 4}}, {4, {465, 12, 4}}});
        EXPECT_TRUE(std::ranges::count(diagnostics(*row[0]), Fault::mark_not_reused));
        EXPECT_TRUE(row[3]->AskDiagnostics().empty());
        EXPECT_EQ(AskText(row[3]->ask_tag(), "NOTE"), "seal");
        close_all();
    }
}

TEST_F(Marks, SayWhatIsWrongAndLeaveThePartAsItWas) {
    const Lap lap;
    save(lap);
    // In refused a commit that succeeds leaves got at 0, which fails the test like a wrong code
    // does. The cases differ in how far they get, from a guide without points to an untouched
    // builder.
    run(R"(
        function refused(code, prepare) {
            var b = manager.CreatePointMarkBuilder(null), got = 0;
            prepare(b);
            try { b.Commit(); } catch (e) { got = e.code; }
            if (got != code) throw got + " in place of " + code;
            b.Destroy();
        }
        function laid(b) {
            var g = guide(sheet(b), 15);
            g.CreateGuideCurves();
            b.AppendPointsOverride(false);
            return g;
        }
        refused(3630195, function (b) { guide(sheet(b), 15).CreateGuideCurves(); });
        refused(690007, function (b) { laid(b).GetSpacing().SetValue(0); });
        refused(3802722, function (b) { count(laid(b), 0); });
        refused(690009, function (b) { atPoints(b, []).SetVector(null); });
        refused(3630068, function (b) {});)");
    // The builders had already made previews when they were refused, so their points and curves
    // must be gone as well as the features.
    EXPECT_TRUE(FREC_ask_all_frecs_of_part(part).empty());
    for (const int type : {2, 3, 9}) EXPECT_TRUE(ES_cycle_entities_by_type(part, type).empty()); // points and curves
}

TEST_F(Marks, BecomeNoImagesWithoutAMarkToMirror) {
    const Lap lap;
    save(lap);
    // Both methods need a source mark, and none is picked. The last line edits the same mark in
    // the plain way, to show that the refusals have not spoilt it.
    run(R"(
        row(four);
        var mark = named("SPW2");
        ["Mirror", "Translate"].forEach(function (method) {
            var b = manager.EditSinglePointMarkFeature(mark);
            b.SetConstructionmethod(Marks.Method[method]);
            if (code(function () { b.Commit(); }) !== 3630196) throw method + " had nothing to start from";
            b.Destroy();
        });
        finish(manager.EditSinglePointMarkFeature(mark));)");
    expect(evenly(4, 15, 150));
}

TEST_F(Marks, AreRefusedWhenTheirPanelHasGoneSinceThePreview) {
    const Lap lap;
    save(lap);
    // The preview has set the points while both panels were there, so Commit must look at the
    // panels again and not rely on it. The code is the one for a builder without points.
    run(R"(
        var b = sheet(manager.CreatePointMarkBuilder(null)), got = 0;
        guide(b, 15).CreateGuideCurves();
        b.AppendPointsOverride(false);
        QVOpen.Update.LogForDeletion([part.GetComponents()[0]]);
        QVOpen.Update.Run();
        try { b.Commit(); } catch (e) { got = e.code; }
        if (got != 3630195) throw got;
        b.Destroy();)");
    EXPECT_TRUE(FREC_ask_all_frecs_of_part(part).empty());
}

TEST_F(Marks, ArePastedIntoAnotherPartOnce) {
    const Lap lap;
    save(lap);
    // The copy goes into the part of a panel and keeps its number and place. A second copy of the
    // same mark is refused there by a code of its own.
    run(R"(
        var mark = row(function (g, b) { four(g); b.SetCreatesinglefeatures(true); })[1];
        var other = QVOpen.Features.FeatureCollection(part.GetComponents()[1].GetPrototype()), code = 0;
        var copy = other.CopyHere([mark])[0];
        if (copy.GetUserAttribute("ID") != "SPW2" || Math.abs(copy.GetUserAttribute("X_Pos") - 165) > 1e-6) throw "no copy";
        QVOpen.Session.SetUndoMark(true, "again");
        try { other.CopyHere([mark]); } catch (e) { code = e.code; }
        if (code != 3630233) throw code;)");
    expect(evenly(4, 15, 150));
}

TEST_F(Marks, GetADesignFeatureEachInAWorkset) {
    const Lap lap;
    save(lap);
    const tag_t workset = PDM_create_workset(lap.folder / "workset.prt", 0);
    const tag_t subset = PDM_add_subset(workset, lap.folder / "door.prt", "DOOR");
    // Both panels are shifted by 100 in y, so a mark at y = 10 in a panel lies at 110 in the
    // workset.
    for (const char* panel : {"upper.prt", "lower.prt"})
        PDM_add_element(subset, lap.folder / panel, get_translation_matrix(0, 100, 0));
    CONTEXT_set_root_part_quiet(workset);
    tag_list tops;
    for (const auto& [name, z] : {std::pair{"upper.prt", 4.}, {"lower.prt", 2.}}) {
        const tag_t body = ES_cycle_entities_by_type(PART_load(lap.folder / name), 70, 0).at(0);
        // The face is found in the part of the panel, but the job works in the workset, so the
        // occurrence of the face there is what is picked.
        tops.push_back(OCC_ask_occs_of_entity_in_part(spots::face_near(body, {240, 10, z}), workset).at(0));
    }
    save(workset, tops);
    const Outcome o = seam("run " + in_tree("app/scripts/marks.js") + ' ' + file + faces + " Clinch 150 -o " + file);
    ASSERT_EQ(o.status, 0) << o.err;

    CONTEXT_set_root_part_quiet(PART_load(file));
    // The workset itself must stay free of features, as the marks belong into design features.
    EXPECT_TRUE(FREC_ask_all_frecs_of_part(CONTEXT_ask_root_part()).empty());
    std::set<long> places;
    FEATURE_RECORD* source = nullptr;
    for (const tag_t p : PART_ask_all_loaded()) {
        if (!PART_ask(p).IsDesignFeature()) continue;
        const Features marks = features_of<PointMarkPoint>(p);
        ASSERT_EQ(marks.size(), 1u);
        // The last mark found is kept for the mirroring below.
        source = marks[0];
        EXPECT_TRUE(marks[0]->AskDiagnostics().empty());
        EXPECT_TRUE(AskText(marks[0]->ask_tag(), "ID").starts_with("MechanicalClinch"));
        EXPECT_EQ(AskConnectedPartTitles(marks[0]->ask_tag()).size(), 2u);
        EXPECT_NEAR(place(*marks[0]).y, 110, 1e-6);
        places.insert(std::lround(place(*marks[0]).x));
    }
    // From 10 to 470 are 460, in three gaps of 153.33, which rounds to these places. A set would
    // merge two marks on one spot, so four entries mean four separate marks.
    EXPECT_EQ(places, (std::set<long>{10, 163, 317, 470}));

    // One of them is mirrored, and then flipped in its own part.
    WeldJA::PointMarkBuilder& b = *WeldJA::PointMarkBuilderFactory::Create(&PART_ask(CONTEXT_ask_root_part()), nullptr);
    auto* plane = OM::create<PLANE>(CONTEXT_ask_root_part());
    plane->SetDirection({0, 1, 0});
    b.SetConstructionMethod(MarkMethod::mirror);
    b.SetAssociativity(true);
    b.SetPlane(plane->ask_tag());
    // The builder works in the workset, so it is given the occurrence of the point and not the
    // point in its own part.
    b.GetSelectMirrorObject()->Add(DIEDES_UTILS_OCC_ask_occ_of_tag(element(*source).GetPoint()));
    b.AppendPoints(false, 0);
    FEATURE_RECORD& image = *Lap::finish(b).at(0);
    // The image gets a design feature to itself, apart from that of its source. It is tied to the
    // source by one linked point, through which it also follows the flip below.
    EXPECT_TRUE(PART_ask(image.ask_part()).IsDesignFeature() && image.ask_part() != source->ask_part());
    EXPECT_TRUE(is_at(place(image), {place(*source).x, -110, 4}));
    EXPECT_EQ(features_of<EXTRACT_point_parms>(image.ask_part()).size(), 1u);
    EXPECT_NE(AskText(image.ask_tag(), "ID"), AskText(source->ask_tag(), "ID"));

    auto& edit = *WeldJA::PointMarkBuilderFactory::Create(&PART_ask(CONTEXT_ask_root_part()), source);
    // The reference data has to be there before a location is changed and committed.
    EXPECT_EQ(edit.CreateReferenceData(), 0);
    edit.Locations().at(0)->SetFlipDirection(true);
    Lap::finish(edit);
    EXPECT_TRUE(points_to(frame(*source).z, {0, 0, -1}));
    EXPECT_TRUE(points_to(frame(image).z, {0, 0, -1}));
}

TEST_F(Marks, AtPointsOfTheirOwnPartMissNoPlateInAnAssembly) {
    seam("new " + tee + " tee.prt");
    // The part lies 7 along x in the frame that is displayed, while the work goes on in the part
    // itself. Its coordinates and those of the frame differ, and a search for plates in the wrong
    // ones would show as a diagnostic. The filter on ID passes over committed objects that are no
    // marks.
    write("job.js", basics() + R"(
        var frame = QVOpen.PartCollection.Create("frame.prt", part.GetPartunits());
        QVOpen.Assemblies.ComponentAssembly(frame).AddComponent("tee.prt", "T", at(7, 0, 0), at(1, 0, 0), at(0, 0, 1));
        QVOpen.PartCollection.SetDisplay(frame);
        QVOpen.PartCollection.SetWork(part);
        var b = QVOpen.Weld.WeldManager(part).CreatePointMarkBuilder(null), bodies = part.GetBodies();
        [bodies[0].GetJournalidentifier() + "/F.6", bodies[1].GetJournalidentifier() + "/F.5"].forEach(function (face) {
            var set = b.NewFaceSets();
            set.GetFaceselect().ReplaceRules([rules.CreateFaceRule([QVOpen.find(face)])]);
            b.GetFacesetslist().Append(set);
        });
        b.UpdateReferenceSheet(true);
        b.SetConstructionmethod(QVOpen.Weld.JointmarkBuilder.Method.ExistingPoints);
        b.GetSelectpointsobject().Set([QVOpen.PointCollection(part).CreatePoint(at(31, 40, 10))]);
        b.AppendPoints(false, null);
        b.Commit();
        b.GetCommittedObjects().forEach(function (mark) {
            if (mark.HasUserAttribute("ID")) print(mark.GetName(), mark.GetDiagnostics().length);
        });
    )");
    const Outcome o = seam("run job.js tee.prt");
    EXPECT_EQ(o.out, "SPW1 0\n") << o.err;
}
} // namespace
