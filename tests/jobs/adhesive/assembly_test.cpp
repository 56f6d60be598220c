// Beads and fills between components: their plates are replaced, or lie in a collaborative design.
#include "plates.h"

TEST_F(Adhesive, IsPutBackOnReplacedPlates) {
    lap_assembly();
    job("frame", R"(
        var bodies = part.GetComponents().map(function (c) { return c.GetBodies()[0]; }), top = face(bodies[0], 100, 30, 0);
        bead({on: [face(bodies[1], 100, 70, 3)], under: [top], set: {OutputType: Bead.OutputTypes.Associative},
              path: {along: [edge(bodies[1], 100, 40, 3)], set: {OffsetMethod: 1}}});
        fills({on: [top], strips: [at(10, 20), at(20, 20)], height: 1});)");
    keep_as("welded");
    part("lower", {block({0, 0, -4}, {200, 56, 0})});
    part("upper", {block({0, 36, 3}, {200, 100, 4})});
    const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " welded.prt -o welded.prt");
    EXPECT_EQ(o.status, 0) << o.err;
    SCOPED_TRACE(o.out);
    job("welded", R"(
        holds("bead", named("SPW1"), 4800, at(100, 46, 1.5));
        holds("strip", named("SPW2"), 200, at(10, 20, 0.5));
        holds("the other strip", named("SPW3"), 200, at(20, 20, 0.5));
        ["SPW1", "SPW2", "SPW3"].forEach(function (id) { same(id + " complains", named(id).GetDiagnostics().length, 0); });)");
}

TEST_F(Adhesive, GetsItsDesignFeatures) {
    part("lower", {lower()});
    part("upper", {upper()});
    ASSERT_EQ(seam("run " + in_tree("app/scripts/workset.js") + " lap lower upper").err, "");
    write("job.js", R"(var part = QVOpen.find("");
        function xyz(p) { return [p.X, p.Y, p.Z].join(" "); }
        function code(f) { try { f(); return 0; } catch (e) { return e.code || e; } })" +
                        prelude() + R"(
        var design = QVOpen.PDM.CollaborativeDesign, subsets = part.GetComponents();
        var bodies = subsets.map(function (s) { return s.GetChildren()[0].GetBodies()[0]; }), top = face(bodies[0], 100, 30, 0);
        function tracked(what, weld, kind) { same(what, design.GetDesignFeature(weld).GetPdmClass(), kind); }

        tracked("rectangle", holds("rectangle", fills({on: [top], corners: [10, 10, 70, 50]})[0], 4800, at(40, 30, 1)), "Zrk0AdhesiveFill");
        var strips = fills({on: [top], strips: [at(110, 20), at(120, 20)], height: 1});
        strips.forEach(function (f) { tracked("strip", holds("strip", f, 200), "Zrk0AdhesiveFill"); });
        same("one each", design.GetDesignFeature(strips[0]) !== design.GetDesignFeature(strips[1]), true);
        holds("circle", fills({on: [top], within: [circle(160, 20, 10)]})[0], 628.32, at(160, 20, 1));

        same("in the workset", code(function () { welds().CreateBeadDesignFeature(); }), 720261);
        QVOpen.PartCollection.SetWork(subsets[0].GetPrototype());
        same("in the subset", code(function () { welds().CreateWeldBeadBuilder(null); }), 720261);
        welds().CreateBeadDesignFeature();
        var made = bead({on: [face(bodies[1], 100, 70, 3)], under: [top], path: {along: [edge(bodies[1], 100, 40, 3)], set: {OffsetMethod: 1}}});
        tracked("bead", holds("bead", made, 4800, at(100, 50, 1.5)), "Zrk0AdhesiveBead");)");
    const Outcome o = seam("run job.js lap.prt");
    EXPECT_EQ(o.status, 0) << o.err;
    EXPECT_EQ(o.out, "");
}
