// Scripts draw what welds need, and change the plates under them.
#include "host/kernel/measure.h"
#include "host/kernel/primitives.h"
#include "tests/jobs/results/scripted.h"
#include <regex>

namespace {
// Checks what scripts draw, pick and measure for fillet welds, and that a weld follows when a
// plate under it is replaced, moved or put back by an undo. The fixture writes STEP files of a
// plate of 150 by 80 by 10 mm and of a web 8 mm thick, and makes tee.prt of both. Scripts go
// through `run`, which puts the shared helpers before them and keeps the outcome under a new name,
// so a test can start several runs from the same part. `volumes` then reads the welds back: a leg
// of 6 on the web of 100 gives 6 * 6 / 2 * 100 = 1800 mm³.
class Input : public Scripted {
  protected:
    // `say` rounds to six decimals and the unary plus drops the zeros behind, so 49.0000000001
    // prints as 49 and a tiny negative as 0. `weld` gives both legs the same formula. An empty
    // `start` or a missing `segments` counts as false and leaves that setting alone; with
    // `segments`, it makes that many pieces of 20 mm.
    static constexpr char prelude[] = R"(
        var find = QVOpen.find;
        function say(p) { print([p.X, p.Y, p.Z].map(function (v) { return +v.toFixed(6); }).join(" ")); }
        function weld(first, second, leg, start, segments) {
            var b = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(null);
            b.GetFaceset1().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([first])]);
            b.GetFaceset2().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([second])]);
            b.GetFirstleg().SetFormula(leg);
            b.GetSecondleg().SetFormula(leg);
            if (start) b.GetStartdist().GetExpression().SetFormula(start);
            if (segments) {
                b.SetTogglecreateskipwelds(true);
                b.GetNumberofwelds().SetValue(segments);
                b.GetSegmentlength().SetValue(20);
            }
            b.Commit();
            b.Destroy();
        }
    )";
    // A failed assertion in SetUp keeps the body of the test from running, so a test that starts
    // from tee.prt can rely on it being there.
    void SetUp() override {
        step("tee", {plate(), web(100)});
        step("plate", {plate()});
        step("web", {web(100)});
        ASSERT_EQ(seam("new " + tee + " tee.prt").status, 0);
    }
    // As in the example.
    static BV_ENTITY_t block(double length, double width, double z, double height) {
        // Sizes come in millimetres and the kernel takes metres. The point is the middle of the
        // base, so blocks share the centre (75, 40) and grow upwards from z: the plate spans x 0
        // to 150 and z 0 to 10, the web of 100 spans x 25 to 125, y 36 to 44 and z 10 to 60.
        return BV_BODY_create_solid_block({0.075, 0.04, z * 1e-3}, {0, 0, 1}, {1, 0, 0}, length * 1e-3, width * 1e-3,
                                          height * 1e-3);
    }
    static BV_ENTITY_t plate() { return block(150, 80, 0, 10); }
    static BV_ENTITY_t web(double length) { return block(length, 8, 10, 50); }

    // Hides the inherited `run`, which it calls by its full name. The name for keeping is `to` up
    // to its first dot, so "short.prt" is kept as "short". What the script printed is returned for
    // comparison.
    std::string run(const std::string& script, const std::string& from, const std::string& to) const {
        const std::string told = Scripted::run(from, prelude + script);
        keep_as(to.substr(0, to.find('.')));
        return told;
    }
    // Takes the figure before "mm3" from the lines with "connected:" and joins them with spaces in
    // the order shown. A part without such lines gives an empty string, so an expected "1800" also
    // says that there is exactly one weld.
    std::string volumes(const std::string& part) const { // of its welds
        const std::string shown = seam("show " + part).out;
        const std::regex weld(R"(connected:.* ([0-9.]+) mm3)");
        std::string out;
        for (std::sregex_iterator i(shown.begin(), shown.end(), weld); i != std::sregex_iterator(); ++i)
            out += (out.empty() ? "" : " ") + i->str(1);
        return out;
    }
};
} // namespace

// The shorter web cuts the weld from 18 * 100 = 1800 to 18 * 60 = 1080. In the second run the undo
// takes that back, and the blocks of other.step match neither plate, so the refused replacement
// must leave 1800 as well.
TEST_F(Input, AWeldFollowsAReplacedWebAndTheUndo) {
    step("short", {plate(), web(60)});
    run(R"(weld(find("O2/F.6"), find("O3/F.4"), "6");)", "tee.prt", "welded.prt");
    step("other", {block(30, 20, 300, 7), block(20, 30, 400, 9)});
    // The mark is set before the plates change, so that going back to it covers both the
    // replacement and the update of the weld.
    const std::string replace = R"(
        session.SetUndoMark(true, "Release");
        QVOpen.PlateCollection(part).Replace("short.step");
        QVOpen.Update.Run();)";
    run(replace, "welded.prt", "short.prt");
    EXPECT_EQ(volumes("short.prt"), "1080");
    EXPECT_EQ(run(replace + R"(
        session.UndoToMark("Release");
        try { QVOpen.PlateCollection(part).Replace("other.step"); } catch (e) { print(e.message); })",
                  "welded.prt", "undone.prt"),
              "No plate of welded is in other.step: the file needs all plates of the part\n");
    EXPECT_EQ(volumes("undone.prt"), "1800");
}

TEST_F(Input, WeldsAndPointsFollowAMovedComponent) {
    seam("new plate.step plate.prt");
    seam("new web.step web.prt");
    write("frame.js", R"(QVOpen.PartCollection.Create("frame.prt", QVOpen.Part.Units.Millimeters).Save();)");
    seam("run frame.js");
    // The point asked for at y 50 lands on the side of the web at y 44. Half a turn about (75, 40)
    // takes (50, 44, 30) to (100, 36, 30); after the undo, the shift by 5 takes it to (50, 49,
    // 30). The point on the weld must make the same shift, which is why its position is noted
    // before and subtracted after.
    EXPECT_EQ(run(R"(
        var assembly = QVOpen.Assemblies.ComponentAssembly(part), points = QVOpen.PointCollection(part);
        var plate = assembly.AddComponent("plate.prt", "plate", O, X, Y);
        var web = assembly.AddComponent("web.prt", "web", O, X, Y);
        var side = find(web.GetJournalidentifier() + "/O2/F.4");
        weld(find(plate.GetJournalidentifier() + "/O2/F.6"), side, "6");
        var onWeb = points.CreatePointOnFace(side, at(50, 50, 30));
        var onWeld = points.CreatePointOnFace(part.GetBodies().pop().GetFaces()[0], at(50, 46, 12));
        var before = onWeld.GetCoordinates();
        session.SetUndoMark(true, "Move");
        assembly.RotateComponent(web, at(75, 40, 0), Z, 180);
        QVOpen.Update.Run();
        say(onWeb.GetCoordinates());
        session.UndoToMark("Move");
        assembly.MoveComponent(web, at(0, 5, 0));
        QVOpen.Update.Run();
        say(onWeb.GetCoordinates());
        var after = onWeld.GetCoordinates();
        say(at(after.X - before.X, after.Y - before.Y, after.Z - before.Z));)",
                  "frame.prt", "moved.prt"),
              "100 36 30\n50 49 30\n0 5 0\n");
    EXPECT_EQ(volumes("moved.prt"), "1800");
}

TEST_F(Input, OfAPartThatTheAssemblyShowsTwiceAFaceIsPickedInOneOfItsPlaces) {
    seam("new plate.step plate.prt");
    seam("new web.step web.prt");
    write("frame.js", R"(
        var frame = QVOpen.PartCollection.Create("frame.prt", QVOpen.Part.Units.Millimeters);
        [["plate", 0], ["web", 0], ["web", 17.3]].forEach(function (c) {
            QVOpen.Assemblies.ComponentAssembly(frame).AddComponent(
                c[0] + ".prt", c[0], {X: 0, Y: c[1], Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});
        });
        frame.Save();)");
    ASSERT_EQ(seam("run frame.js").err, "");
    // It reads and writes frame.prt, so the refused first call must leave the part fit for the
    // second. The single 1800 at the end shows that just the picked place was welded.
    const auto weld = [&](const std::string& face) {
        return seam("run " + in_tree("app/scripts/fillet.js") + " frame.prt " + face + " C2/O2/F.6 6 -o frame.prt");
    };
    const Outcome unclear = weld("web.prt:O2/F.4");
    EXPECT_NE(unclear.status, 0);
    const char* told = "The assembly shows web.prt:O2/F.4 several times; pick C3/O2/F.4 or C4/O2/F.4";
    EXPECT_NE(unclear.err.find(told), std::string::npos) << unclear.err;
    EXPECT_EQ(weld("C4/O2/F.4").err, "");
    EXPECT_EQ(volumes("frame.prt"), "1800");
}

// The leg keeps the value that it was given. The limit is the measurement's: 18 mm² on 100 - 6, then on 100 - 10.
TEST_F(Input, ALegTakesTheValueOfAMeasurementAndALimitFollowsIt) {
    // The top of the plate lies at z 10 and the probe at z 16, so "gap" starts as 6, the leg used
    // elsewhere here.
    const std::string measure = R"(
        var points = QVOpen.PointCollection(part), probe = points.CreatePoint(at(5, 5, 16));
        QVOpen.MeasureManager(part).CreateDistance("gap", find("O2/F.6"), probe);
        var name = probe.GetJournalidentifier();)";
    // Raising the probe from z 16 to z 20 changes "gap" from 6 to 10. A leg that followed it would
    // give 10 * 10 / 2 * 100 = 5000 instead of 1800.
    const std::string move = "probe.SetCoordinates(at(5, 5, 20)); QVOpen.Update.Run();";
    run(measure + R"(weld(find("O2/F.6"), find("O3/F.4"), "gap");)" + move, "tee.prt", "leg.prt");
    EXPECT_EQ(volumes("leg.prt"), "1800");
    // The empty start is skipped by `weld`, and the 2 asks for two segments: 18 * 20 = 360 each.
    run(measure + R"(weld(find("O2/F.6"), find("O3/F.4"), "gap + 0", "", 2);)" + move, "tee.prt", "row.prt");
    EXPECT_EQ(volumes("row.prt"), "360 360"); // segments share no measurement

    // A later run starts with new variables, so the name of the probe is printed for use there.
    // JSON.stringify adds the quotes that the call of `find` below needs; the line break that
    // `print` adds does no harm inside the brackets.
    const std::string probe =
        run(measure + R"(weld(find("O2/F.6"), find("O3/F.4"), "gap", "gap"); print(JSON.stringify(name));)", "tee.prt",
            "limit.prt");
    EXPECT_EQ(volumes("limit.prt"), "1692");
    const std::string found = "var probe = find(" + probe + "); session.SetUndoMark(true, 'Move');";
    run(found + move, "limit.prt", "moved.prt");
    EXPECT_EQ(volumes("moved.prt"), "1620");
    // The same move is undone in the script itself, so the limit has to return from 10 to 6 and
    // the volume from 1620 to 1692.
    run(found + move + "session.UndoToMark('Move');", "limit.prt", "undone.prt");
    EXPECT_EQ(volumes("undone.prt"), "1692");
}

TEST_F(Input, CurvesAreDrawnInTheUnitsOfThePart) {
    seam("new tee.step inch.prt --inch");
    // The four curves end where the next begins, at (4, 0), (4, 4), (2, 4) and the origin, hence
    // one loop. Their middles can be checked by hand: the first arc has its centre at (4, 2) and a
    // radius of 2, so angle 0 lies at (6, 2). The Z of the coordinate system is Y crossed with (0,
    // 1, 1), which is X.
    EXPECT_EQ(run(R"(
        var curves = QVOpen.CurveCollection(part), drawn = [
            curves.CreateLine(O, at(4, 0, 0)),
            curves.CreateArc(at(4, 2, 0), X, Y, 2, -90, 90),
            curves.CreateArcThroughPoints(at(4, 4, 0), at(3, 5, 0), at(2, 4, 0)),
            curves.CreateSpline([at(2, 4, 0), at(1, 2, 0), O], false)];
        drawn.forEach(function (c) { say(QVOpen.PointCollection(part).CreatePointOnCurve(c, 0.5).GetCoordinates()); });
        var section = QVOpen.SectionCollection(part).CreateSection();
        section.AddRule(QVOpen.ScRuleFactory.CreateCurveRule(drawn));
        print(section.GetLoopCount());
        var m = QVOpen.CoordinateSystemCollection(part).CreateCoordinateSystem(O, at(0, 2, 0), at(0, 1, 1)).GetOrientation();
        say(at(m.Zx, m.Zy, m.Zz));
        say(QVOpen.DatumCollection(part).CreateAxis(O, at(0, 3, 4)).GetDirection());)",
                  "inch.prt", "drawn.prt"),
              "2 0 0\n6 2 0\n3 5 0\n1 2 0\n1\n1 0 0\n0 0.6 0.8\n");
}

TEST_F(Input, WhatCannotBeDrawnIsRefusedAndLeavesNothing) {
    const std::pair<const char*, const char*> cases[] = {
        {"curves.CreateLine(X, X)", "two different ends"},
        {"curves.CreateLine(O, at(NaN, 0, 0))", "no number"},
        {"curves.CreateArc(O, X, Y, 0, 0, 90)", "needs a radius"},
        {"curves.CreateArc(O, X, Y, 5, 90, 90)", "behind its start"},
        {"curves.CreateArc(O, X, at(-2, 0, 0), 5, 0, 90)", "parallel"},
        {"curves.CreateArcThroughPoints(O, X, at(2, 0, 0))", "in a line"},
        {"curves.CreateArcThroughPoints(O, O, O)", "three different points"},
        {"curves.CreateSpline([X], false)", "two different points"},
        {"curves.CreateSpline([X, X], false)", "two different points"},
        {"QVOpen.CoordinateSystemCollection(part).CreateCoordinateSystem(O, X, X)", "parallel"},
        {"QVOpen.DatumCollection(part).CreatePlane(O, O)", "needs a length"},
        {"points.CreatePoint(at(0, Infinity, 0))", "not finite"},
        {"points.CreatePointOnFace(find('O2'), O)", "QVOpen.Face"},
        {"points.CreatePointOnCurve(find('O2/F.1'), 0.5)", "QVOpen.ICurve"},
        {"points.CreatePointOnCurve(find('O2').GetEdges()[0], 1.5)", "between 0 and 1"},
        {"QVOpen.MeasureManager(part).CreateDistance('gap', part, find('O2'))", "lies between points"},
        {"QVOpen.Assemblies.ComponentAssembly(part).MoveComponent(null, X)", "no component"},
        {"QVOpen.PDM.CollaborativeDesign.AddSubset(part, 'frame.prt', 'FRAME')", "no workset"}};
    std::string script = "var curves = QVOpen.CurveCollection(part), points = QVOpen.PointCollection(part);";
    // A call that goes through prints an empty line and a refused one its code and message. So
    // there is one line for each case, and the check below stays in step with the table.
    for (const auto& [call, cause] : cases)
        script += "try { " + std::string(call) + "; print(); } catch (e) { print(e.code, e.message); }\n";
    // The name of the next new point tells whether a refused call has used up a number or left an
    // object. It must be the same after all the refusals as in a fresh copy of the part.
    const std::string next_number = "print(QVOpen.PointCollection(part).CreatePoint(O).GetJournalidentifier());";
    std::istringstream lines(run(script + next_number, "tee.prt", "named.prt"));
    std::string line;
    for (const auto& [call, cause] : cases) {
        std::getline(lines, line);
        EXPECT_TRUE(line.starts_with("670156 ") && line.find(cause) != line.npos) << call << ": " << line;
    }
    std::getline(lines, line);
    EXPECT_EQ(line + "\n", run(next_number, "tee.prt", "named.prt"));
}

TEST_F(Input, AScriptSetsUpAWorksetAndReadsTheDesignFeatureOfItsWeld) {
    seam("new plate.step plate.prt");
    seam("new web.step web.prt");
    const Outcome made = seam("run " + in_tree("app/scripts/workset.js") + " hull plate web");
    ASSERT_EQ(made.out + made.err, "made hull.prt\n");
    // The weld lies along the side of the web at y 44 and on the plate at z 10. With a leg of 6
    // its box runs from (25, 44, 10) to (125, 50, 16).
    write("job.js", basics() + prelude + R"(
        var design = QVOpen.PDM.CollaborativeDesign;
        var subsets = part.GetComponents().map(function (c) { return c.GetPrototype(); });
        design.SetTarget(subsets[0], "unit=1", "Unit 1", ["Deck"]);
        design.SetStagingDirectory(".");
        weld(find("C2/C2/O2/F.6"), find("C3/C2/O2/F.4"), "6");
        var f = design.GetDesignFeatures(subsets[1])[0], box = f.GetBoundingBox();
        print(f.GetPdmClass(), f.GetEffectivity(), f.GetPartitions(), f.GetState(), f.GetMessages() === "");
        print(design.GetDesignFeatures(part).length,
              design.GetDesignFeature(f.GetTrackedObjects()[1]).GetJournalidentifier() === f.GetJournalidentifier());
        print(f.GetRelationships().map(function (r) { return r.Component.GetJournalidentifier(); }));
        say(box.low); say(box.high);
        design.Synchronize(subsets[0]);
        print(/\.jt$/.test(f.Stage()));)");
    const Outcome o = seam("run job.js hull.prt --check 1 --journal again.js");
    EXPECT_EQ(o.out, "Zrk0ArcFilletWeld unit=1 Deck 0 true\n1 true\nC2/C2,C3/C2\n25 44 10\n125 50 16\ntrue\n") << o.err;
    // The journal of the first run has to make the same weld without job.js. One volume of 1800 in
    // hull.prt shows that it was made, and made once.
    const Outcome again = seam("run again.js hull.prt -o hull.prt");
    EXPECT_EQ(again.status, 0) << again.err;
    EXPECT_EQ(volumes("hull.prt"), "1800");
}
