// Beads and fills between components: their plates are replaced, or lie in a collaborative design.
#include "host/part/context.h"
#include "plates.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/feature_set.h"
#include "weld/kinds/bead/builder.h"
#include "weld/kinds/bead/feature.h"
#include "weld/kinds/fill/feature.h"

// Like the other tests here, it builds plates, makes the welds with a script and then looks at
// volumes and centres, which would show a weld of the wrong size or in the wrong place. The welded
// part is kept under a name of its own, the plates' files are written anew with other sizes, and
// the reconnect script has to find the new faces and edges.
TEST_F(Adhesive, IsPutBackOnReplacedPlates) {
    lap_assembly();
    // Five welds and a mirrored copy: a bead between both plates, two strips, a bead lifted by 4,
    // and a round one. The copy is mirrored at y = 25, so the round bead at y = 30 gets its twin
    // at y = 20.
    job("frame", R"(
        var bodies = part.GetComponents().map(function (c) { return c.GetBodies()[0]; }), top = face(bodies[0], 100, 30, 0);
        bead({on: [face(bodies[1], 100, 70, 3)], under: [top], set: {OutputType: Bead.OutputTypes.Associative},
              path: {along: [edge(bodies[1], 100, 40, 3)], set: {OffsetMethod: 1}}});
        fills({on: [top], strips: [at(10, 20), at(20, 20)], height: 1});
        var border = [edge(bodies[0], 100, 0, 0)];
        bead({on: [top], path: {along: border, aside: -10, above: 4}});
        var round = bead({on: [top], path: {along: border, aside: -30}, type: "Tube", size: {set: {TubeDiameter: 6}}});
        var copies = builders().CreateTransformBuilder(null);
        copies.GetFeatures().Add(round);
        copies.SetMirrorplane(QVOpen.PlaneCollection(part).CreatePlane(at(0, 25), Y));
        finish(copies);)");
    keep_as("welded");
    part("lower", {block({0, 0, -4}, {200, 56, 0})});
    // The edge that the bead follows was at y = 40 and is now at y = 36. The gap of 3 stays.
    part("upper", {block({0, 36, 3}, {200, 100, 4})});
    const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " welded.prt -o welded.prt");
    EXPECT_EQ(o.status, 0) << o.err;
    SCOPED_TRACE(o.out);
    // The bead's centre has moved with the edge from y = 50 to 46, halfway up the gap. The lifted
    // one lies 4 above the plate and is 3 high, hence 5.5. The round one has 3 * 3 * pi * 200 =
    // 5654.87. None may have a complaint left, as the right volume alone would not prove that its
    // inputs were found.
    job("welded", R"(
        holds("bead", named("SPW1"), 4800, at(100, 46, 1.5));
        holds("strip", named("SPW2"), 200, at(10, 20, 0.5));
        holds("the other strip", named("SPW3"), 200, at(20, 20, 0.5));
        holds("lifted bead", named("SPW4"), 4800, at(100, 10, 5.5));
        holds("round bead", named("SPW5"), 5654.87, at(100, 30, 0));
        holds("its copy", named("SPW6"), 5654.87, at(100, 20, 0));
        ["SPW1", "SPW2", "SPW3", "SPW4", "SPW5", "SPW6"].forEach(function (id) { same(id + " complains", named(id).GetDiagnostics().length, 0); });)");
}

TEST_F(Adhesive, InAComponentIsBuiltAgainAfterAnEditWasUndone) {
    lap_assembly();
    // The component is moved first, so its own coordinates differ from those of the assembly. The
    // fill is made in the component's part: 40 by 30 by 2 is 2400. Rounds 1 and 3 suppress it and
    // bring it back, round 2 edits it, and each is undone, so the next has to build from what the
    // undo restored.
    EXPECT_EQ(run("frame.prt", prelude() + R"(
        var own = part.GetComponents()[0].GetPrototype();
        QVOpen.Assemblies.ComponentAssembly(part).MoveComponent(part.GetComponents()[0], at(71, 3, 9));
        QVOpen.Update.Run();
        var b = QVOpen.Weld.WeldManager(own).CreateFillBuilder(null);
        pickFaces(b.GetPlacementface(), [face(own.GetBodies()[0], 100, 30, 0)]);
        b.SetCorner1(QVOpen.PointCollection(own).CreatePoint(at(11, 7, 0)));
        b.SetCorner2(QVOpen.PointCollection(own).CreatePoint(at(51, 37, 0)));
        b.SetExtrudeheight(2);
        var fill = b.Commit().GetMembers()[0];
        b.Destroy();
        [1, 2, 3].forEach(function (round) {
            QVOpen.Session.SetUndoMark(true, "round");
            if (round === 2) {
                b = QVOpen.Weld.WeldManager(own).CreateFillBuilder(fill);
                b.Commit(), b.Destroy();
            } else {
                fill.Suppress(), QVOpen.Update.Run();
                fill.Unsuppress(), QVOpen.Update.Run();
            }
            holds("round " + round, fill, 2400);
            QVOpen.Session.UndoToMark("round");
        });)"),
              "");
}

// In the run that changes its plates, while their old parts are still open.
TEST_F(Adhesive, TakesPlatesThatLieInTheSamePlaceAndMissesThoseThatLeft) {
    lap_assembly();
    // The bead needs both plates, the fill only the lower one. That is why the cases below may
    // expect different things of the two.
    job("frame", R"(
        var bodies = part.GetComponents().map(function (c) { return c.GetBodies()[0]; });
        var top = face(bodies[0], 100, 30, 0), underside = face(bodies[1], 100, 70, 3);
        bead({on: [underside], under: [top], path: {along: [edge(bodies[1], 100, 40, 3)], set: {OffsetMethod: 1}}});
        fills({on: [top], corners: [11.3, 7.9, 52.1, 31.7]});)");
    keep_as("welded");
    // What is done to the plates, and how the line about each weld has to end. Moving the upper
    // plate by 38.3 makes the gap 3 + 38.3 = 41.3. The fill reaches to y = 31.7, so after moving
    // its plate by 271.7 the nearest edge is 240 away. A move of 0.2 still counts as the same
    // place.
    const struct {
        const char *change, *bead, *fill;
    } cases[] = {
        {"exchange(0);", "saved", "saved"},
        {"exchange(1);", "saved", "saved"},
        {"remove(0);", "a plate is missing", "a plate is missing"},
        {"remove(1);", "a plate is missing", "saved"},
        {"move(1, 0, 0, 0.2);", "saved", "saved"},
        {"move(1, 0, 0, 38.3);", "  41.3 mm away from C3/O2", "saved"}, // the gap was 3 wide
        {"move(1, 0, 71.9, 0);", " mm away from C3/O2", "saved"},
        {"move(0, 0, 271.7, 0);", " mm away from C2/O2", "?  240 mm away from C2/O2"}, // its only plate
    };
    for (const auto& [change, bead, fill] : cases) {
        // The change and the reconnecting are one script and so happen in one run. The update may
        // throw when a plate has gone; that is caught, because the reconnecting must come after it
        // in any case.
        write("change.js", R"(
            var top = QVOpen.find(""), assembly = QVOpen.Assemblies.ComponentAssembly(top), plates = top.GetComponents();
            function move(i, x, y, z) { assembly.MoveComponent(plates[i], {X: x, Y: y, Z: z}); }
            function remove(i) { QVOpen.Update.LogForDeletion([plates[i]]); }
            function exchange(i) {
                remove(i);
                assembly.AddComponent(["lower.prt", "upper.prt"][i], "new", {X: 0, Y: 0, Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});
            }
            )" + std::string(change) +
                               "try { QVOpen.Update.Run(); } catch (e) {}" + example_script("reconnect.js"));
        const Outcome o = seam("run change.js welded.prt -o changed.prt");
        EXPECT_EQ(o.status, 0) << o.err;
        std::istringstream lines(o.out);
        std::string first, second;
        // One line for each weld: the bead was made first, then the fill.
        std::getline(lines, first);
        std::getline(lines, second);
        EXPECT_TRUE(first.ends_with(bead)) << change << '\n' << o.out << o.err;
        // The two spaces in front make sure that the whole remark is compared, not just the end of
        // a longer one.
        EXPECT_TRUE(second.ends_with(std::string("  ") + fill)) << change << '\n' << o.out << o.err;
        // The doubt has to be stored in the part, not merely printed. Asking about the bead is
        // enough, since in these cases the fill is saved wherever the bead is.
        const bool is_doubted = seam("show changed.prt").out.find("  note ") != std::string::npos;
        EXPECT_EQ(is_doubted, std::string(bead) != "saved") << change << '\n' << seam("show changed.prt").out;
    }
}

TEST_F(Adhesive, GetsItsDesignFeatures) {
    part("lower", {lower()});
    part("upper", {upper()});
    // Turns the two plates into a design named lap with a subset for each, which is why the script
    // below goes one level deeper to reach a body.
    ASSERT_EQ(seam("run " + in_tree("app/scripts/workset.js") + " lap lower upper").err, "");
    // The fills are made in the workset, the bead in a subset. Each place refuses the other's
    // builder with the same code. Two strips made together must still get a design feature each.
    // Volumes: 60 * 40 * 2 = 4800 for the rectangle, 10 * 10 * pi * 2 = 628.32 for the circle.
    write("job.js", basics() + prelude() + R"(
        var design = QVOpen.PDM.CollaborativeDesign, subsets = part.GetComponents();
        var bodies = subsets.map(function (s) { return s.GetChildren()[0].GetBodies()[0]; }), top = face(bodies[0], 100, 30, 0);
        function tracked(what, weld, kind) { same(what, design.GetDesignFeature(weld).GetPdmClass(), kind); }

        tracked("rectangle", holds("rectangle", fills({on: [top], corners: [10, 10, 70, 50]})[0], 4800, at(40, 30, 1)), "Zrk0AdhesiveFill");
        var strips = fills({on: [top], strips: [at(110, 20), at(120, 20)], height: 1});
        strips.forEach(function (f) { tracked("strip", holds("strip", f, 200), "Zrk0AdhesiveFill"); });
        same("one each", design.GetDesignFeature(strips[0]) !== design.GetDesignFeature(strips[1]), true);
        holds("circle", fills({on: [top], within: [circle(160, 20, 10)]})[0], 628.32, at(160, 20, 1));

        same("in the workset", code(function () { builders().CreateBeadDesignFeature(); }), 720261);
        QVOpen.PartCollection.SetWork(subsets[0].GetPrototype());
        same("in the subset", code(function () { builders().CreateWeldBeadBuilder(null); }), 720261);
        builders().CreateBeadDesignFeature();
        var made = bead({on: [face(bodies[1], 100, 70, 3)], under: [top], path: {along: [edge(bodies[1], 100, 40, 3)], set: {OffsetMethod: 1}}});
        tracked("bead", holds("bead", made, 4800, at(100, 50, 1.5)), "Zrk0AdhesiveBead");)");
    const Outcome o = seam("run job.js lap.prt");
    EXPECT_EQ(o.status, 0) << o.err;
    EXPECT_EQ(o.out, "");
}

TEST_F(Adhesive, KeepsItsCornersOnAReplacedPlateAndFollowsThatFromThenOn) {
    lap_assembly();
    // The corners are points that belong to the face, not free ones, so they depend on a plate
    // that is about to be replaced.
    job("frame", R"(
        var top = face(part.GetComponents()[0].GetBodies()[0], 100, 30, 0), points = QVOpen.PointCollection(part);
        fills({on: [top], set: {Corner1: points.CreatePointOnFace(top, at(10, 10)), Corner2: points.CreatePointOnFace(top, at(70, 30))}});)");
    keep_as("welded");
    // Shorter and narrower than before, yet both corners still lie on it.
    part("lower", {block({0, 0, -4}, {150, 56, 0})});
    const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " welded.prt -o welded.prt");
    SCOPED_TRACE(o.out + o.err);
    // 60 by 20 by 2 is 2400, as before. Moving the new plate by 5 and -1 has to take the centre
    // from (40, 20, 1) to (45, 20, 0), which shows that the corners now hang on the new plate and
    // did not merely keep their coordinates.
    job("welded", R"(
        holds("in its place", named("SPW1"), 2400, at(40, 20, 1));
        QVOpen.Assemblies.ComponentAssembly(part).MoveComponent(part.GetComponents()[0], at(5, 0, -1));
        QVOpen.Update.Run();
        holds("moved", named("SPW1"), 2400, at(45, 20, 0));)");
}

// What other commands and libraries ask, of a part that a script has left.
TEST_F(Adhesive, AnswersForItsPlatesAndInputs) {
    using namespace KYR;
    lap_assembly();
    // The bead is made without upper faces and gets them by a rule afterwards, on a path that is a
    // drawn line rather than an edge.
    job("frame", R"(
        var bodies = part.GetComponents().map(function (c) { return c.GetBodies()[0]; }), top = face(bodies[0], 100, 30, 0);
        var b = beadBuilder({on: [], under: [top], path: {along: [line(0, 50, 200, 50, 3)], above: 0.5}, size: rectangle(8, 2.5)});
        b.GetSelecttopparts().ReplaceRules([rules.CreateFaceRule([face(bodies[1], 100, 70, 3)])]);
        finish(b);
        fills({on: [top], within: [point(10, 10), point(30, 10), point(20, 30)]});)");
    // From here on the part is open in the test's own process, so the library can be asked
    // directly.
    const tag_t frame = PART_load(dir / "out.prt");
    CONTEXT_set_root_part_quiet(frame);
    std::vector<FEATURE_RECORD*> welds = FREC_ask_all_frecs_of_part(frame);
    // Without the groups, the bead is the first record and the fill the second.
    std::erase_if(welds, FSET_frec_is_a_group);
    auto& bead = *parms_of<Weld::WeldBeadParms>(welds.at(0));
    auto& fill = *parms_of<Weld::Fill>(welds.at(1));

    // The bead joins two plates, the fill lies on one.
    for (const auto& [weld, plates] : {std::pair{welds[0], 2u}, {welds[1], 1u}}) {
        std::vector<std::set<tag_t>> per_set;
        EXPECT_EQ(WELD_ask_connected_parts(Weld::SetOf(*weld)->ask_tag(), &per_set).size(), plates);
        EXPECT_EQ(per_set.size(), plates);
        const auto base = parms_of<DIEDES_GENERIC_BODY_PARMS>(weld)->AskBaseFaces(FREC_ask_body_eid(*weld));
        ASSERT_EQ(base.size(), 1u);
        ASSERT_EQ(base[0].size(), 1u);
        // The base face is the one towards the lower plate, so its normal points down.
        EXPECT_NEAR(PX_face_ask_normal_at_midpoint(base[0][0]).normal.z, -1, 1e-9);
    }
    EXPECT_EQ(bead.GetOffsetAlongNormalDistances(), std::vector{0.5});
    const Weld::Bead::Record record = bead.Read();
    EXPECT_TRUE(Weld::BeadData(record).IsPathOnPrimary(record.paths.at(0)));

    WeldJA::BeadBuilder* builder = WeldJA::BeadBuilderFactory::Create(nullptr, welds[0]);
    // The line drawn by the script, as the bead's path holds it.
    const tag_t drawn = bead.GetInputPathCollectors().at(0)->AskKyEids().at(0);
    const auto middle =
        OM::find_as<WeldJA::BeadPathBuilder>(builder->GetPathList()->AskObjects().at(0))->ComputeCenterline(drawn);
    ASSERT_FALSE(middle.empty());
    // The end of the drawn line itself, without the offset of 0.5.
    EXPECT_NEAR(distance(middle.back(), {200, 50, 3}), 0, 0.01);
    EXPECT_FALSE(builder->IsEntityInSketches(drawn));
    // The record shares its collectors with the builder, so the rule added here is seen by the
    // question below.
    builder->ToRecord().sizes.at(0).sketch->AddRule(SC_curve_rule({&drawn, 1}));
    EXPECT_TRUE(builder->IsEntityInSketches(drawn));
    // Destroyed without a commit; the bead is asked further below.
    builder->Destroy();

    // The whole upper plate takes the place of its one face. The bead sees that too, as the record
    // that was read holds the same collector.
    const tag_t upper = ES_solid_ask_body(record.primary->AskKyEids().at(0));
    record.primary->ReplaceRules({SC_make_rule(SC_rule_type::Body, {&upper, 1})});
    // A block has six faces, and without an option all of them count as parents.
    EXPECT_EQ(bead.AskParentFaces().faces.at(0).size(), 6u);
    const tag_list touched = bead.AskParentFaces(Weld::ReduceFacesOption::touched).faces.at(0);
    ASSERT_EQ(touched.size(), 1u);
    // Of the six, just the face that the bead's body reaches is left.
    EXPECT_NEAR(s392(touched[0], FREC_ask_body_eid(*welds[0]))->distance, 0, 1e-6);

    tag_list points = fill.Read().boundary->AskKyEids();
    EXPECT_TRUE(CurveEvaluator(Weld::Fill::CreateCurveThruPoints(points, true, 0.01)).closed(1e-6));
    // Two different points remain, which enclose nothing, so no curve is made and the tag is 0.
    points[2] = points[0];
    EXPECT_EQ(Weld::Fill::CreateCurveThruPoints(points, true, 0.01), 0u);
    // The parts would otherwise stay open in this process for the tests that follow.
    for (const tag_t open : PART_ask_all_loaded()) PART_close(open);
}
