// Scripts move marks, paste them into other parts, and take all features of one part into another.
#include "scripted.h"
#include "tests/weld/kinds/mark/checks.h"
#include "weld/kinds/derived/user_defined.h"

using namespace marks;

namespace {
// The fixture works in two stages. A Stack builds parts in the test's own process, and hand_over
// saves and closes them and copies their files into dir; only then does the inherited run start
// scripts on those files. What a script leaves in out.prt is compared as text, or loaded again by
// expect_independent_of and walked object by object.
class Transfer : public Scripted {
  protected:
    // Saves all parts into the test's folder, and adds an empty one.
    void hand_over(const Stack& stack) const {
        // This has to be the last step of a set-up, since it closes the parts of the Stack as
        // well, and tags taken from it before stand for nothing afterwards.
        for (const tag_t part : PART_ask_all_loaded()) PART_save(part);
        PART_save(PART_create(stack.folder / "empty.prt", 0));
        // Differs from empty.prt only in its name and the last argument. CopyHere refuses this
        // part with 213 and accepts the other one.
        PART_save(PART_create(stack.folder / "inch.prt", 1));
        for (const tag_t part : PART_ask_all_loaded()) PART_close(part);
        // Without an option to overwrite, the copy throws if dir already has a file of the same
        // name, so a test that hands over twice must empty dir in between.
        std::filesystem::copy(stack.folder, dir);
    }
    // SPW1 stays at (10, 20, 0), SPW2 follows its sheet. The last component is an empty part.
    void two_marks(spots::Layout layout) const {
        // The scripts find the marks by name, so the order of the two calls to single matters: the
        // fixed mark comes first and is SPW1.
        Stack stack(2, layout);
        Record fixed;
        fixed.output_type = Record::Output::Fixed;
        single(stack, {10, 20}, fixed);
        single(stack, {50, 30});
        // Added after the two sheets, the empty part is the component that scripts reach as
        // GetComponents()[2].
        if (layout == spots::assembly) {
            PART_create(stack.folder / "other.prt", 0);
            OCC_add_component(stack.part, stack.folder / "other.prt", {}, "other");
        }
        hand_over(stack);
    }
    // A bar on the first sheet that is declared a weld, a single mark, and a row of three.
    void bar_and_marks(spots::Layout layout) const {
        Stack stack(2, layout);
        single(stack, {50, 30});
        point_mark(stack);
        // The kernel takes metres: the bar is 60 by 4 by 5 mm and has its origin at (50, 50, 0).
        const BV_ENTITY_t block = BV_BODY_create_solid_block({.05, .05, 0}, {0, 0, 1}, {1, 0, 0}, .06, .004, .005);
        const tag_t bar = BREF::create(stack.part, block).ask_tag();
        CM_create_brep_frecs(stack.part);
        auto& weld = *OM::create<WeldUDWGroupBodyParms>(stack.part);
        weld.set_bodies({&bar, 1});
        weld.SetSelectConnectParts(SC_collectorFactory::from_rules(
            stack.part, {SC_face_rule({&stack.sheets[0].top, 1}), SC_face_rule({&stack.sheets[1].top, 1})}));
        weld.GetSelectConnectParts()->SetMultiComponent(true);
        // Gives the weld and its bar the identifier under which the script looks it up with
        // named("UDW1").
        WriteId(FREC_create(weld).ask_tag(), "UDW1", {&bar, 1});
        UPDATE_do_update();
        hand_over(stack);
    }
    // Walks the references of each object in out.prt and expects none to lead into the part the
    // features came from. Both parts must be loaded together, as a tag can be traced to the first
    // part only while that is open.
    void expect_independent_of(const std::string& file) const {
        const tag_t part = PART_load(dir / "out.prt"), first = PART_load(dir / file);
        for (const OM::Object* o : OM::objects_of(part, OM::Object::ThisClass()))
            for (const OM::Attribute* a : o->ask_class().references)
                a->type->references(a->member(const_cast<OM::Object&>(*o)), [&](std::uint32_t& t, OM::Reference k) {
                    // The kind is tested first, so a kernel reference is never passed to
                    // PART_ask_part_of_object.
                    EXPECT_FALSE(k != OM::Reference::kernel && PART_ask_part_of_object(t) == first)
                        << o->ask_class().name << ' ' << a->name;
                });
        // Leaves no part open, so that a test can call this again after its files were replaced.
        for (const tag_t open : PART_ask_all_loaded()) PART_close(open);
    }
};
} // namespace

// The axes in turned are a quarter turn about Z: X goes to (0, 1, 0) and Y to (-1, 0, 0), which
// takes (10, 20) to (-20, 10). The first call also names SPW2, is refused with 212, and must leave
// SPW1 where it was.
TEST_F(Transfer, AMarkOnAPlainPointIsTurnedAndAnAssociativeOneRefuses) {
    two_marks(spots::assembly);
    // The second call names the mark twice, yet it is turned once; two turns would end at (-10,
    // -20). The attribute X_Pos has to follow the point, and the mark keeps one face in each of
    // its two face sets.
    EXPECT_EQ(run("welds.prt", R"(
        var mark = named("SPW1"), origin = {X: 0, Y: 0, Z: 0};
        var turned = {Xx: 0, Xy: 1, Xz: 0, Yx: -1, Yy: 0, Yz: 0, Zx: 0, Zy: 0, Zz: 1};
        function tell() {
            var axes = mark.GetCoordinateSystems()[0].GetOrientation();
            print(xyz(mark.GetPoints()[0].GetCoordinates()), round(axes.Xx), round(axes.Xy), round(axes.Zz),
                  round(mark.GetUserAttribute("X_Pos")),
                  mark.GetDiagnostics().filter(function (d) { return d.Code !== 3630235; }).length); // off its sheets
        }
        print(code(function () { features().Move([mark, named("SPW2")], origin, turned); }));
        tell();
        session.SetUndoMark(true, "move");
        features().Move([mark, mark], origin, turned);
        tell();
        session.UndoToMark("move");
        tell();
        session.Redo();
        print(mark.GetNamedParents().map(function (p) { return p.Name + ":" + p.Object.GetObjects().length; }));
    )"),
              "212\n10 20 0 1 0 1 10 0\n-20 10 0 0 1 1 -20 0\n10 20 0 1 0 1 10 0\nFace Set0:1,Face Set1:1\n");
    EXPECT_HOLDS(listing("out.prt"), "at -20 10 0  axis 0 0 1  sheets 2");
}

// After the first paste, three more are refused, each with its own code: the mark is there
// already, the target is its own part, or there is nothing to paste. The helper paste answers
// "changed" if a refusal alters the number of features, points or bodies.
TEST_F(Transfer, AMarkIsPastedIntoAnotherPartOnce) {
    two_marks(spots::assembly);
    // Undoing the paste must empty the other part again, hence 0,0,0. CutHere then takes SPW2 out
    // of its old part, where named finds it no more, and the work part stays the same throughout.
    EXPECT_EQ(run("welds.prt", R"(
        var other = part.GetComponents()[2].GetPrototype(), mark = named("SPW1");
        function count(p) { return [features(p).GetContents().length, p.GetPoints().length, p.GetBodies().length]; }
        function paste(into, what) {
            var before = count(into).join(), answer = code(function () { features(into).CopyHere([what]); });
            return count(into).join() === before ? answer : "changed";
        }
        function tell(f) {
            print(f.GetUserAttribute("ID"), xyz(f.GetPoints()[0].GetCoordinates()), f.GetDiagnostics().length,
                  f.GetUserAttributes().filter(function (a) { return /^S.$/.test(a.Value); }).length,
                  f.GetNamedParents().map(function (p) { return p.Object.GetObjects()[0].GetJournalidentifier(); }));
        }
        session.SetUndoMark(true, "paste");
        tell(features(other).CopyHere([mark])[0]);
        print(paste(other, mark), paste(part, mark), paste(other, null), features(other).Check().length);
        session.UndoToMark("paste");
        print(count(other));

        var cut = features(other).CutHere([named("SPW2")])[0];
        tell(cut);
        print(named("SPW2"), named("SPW2", other) === cut, QVOpen.PartCollection.GetWork() === part);
    )"),
              "SPW1 10 20 0 0 2 C3/O2/F.6,C4/O2/F.6\n3630233 3630232 670156 0\n0,0,0\n"
              "SPW2 50 30 0 0 2 C3/O2/F.6,C4/O2/F.6\nundefined true true\n");
}

// The marks are passed with SPW2 first, but the answer lists SPW1 at (10, 20) first, so the result
// does not follow the order of the argument. The source must not count as modified by being copied
// from.
TEST_F(Transfer, AMarkLeavesAPartThatHasItsSheetsInItself) {
    two_marks(spots::one_part);
    EXPECT_EQ(run("empty.prt", R"(
        var first = QVOpen.PartCollection.Open("welds.prt"), inch = QVOpen.PartCollection.Open("inch.prt");
        var marks = [named("SPW2", first), named("SPW1", first)];
        print(code(function () { features(inch).CopyHere(marks); }));
        print(features().CopyHere(marks).map(function (f) { return xyz(f.GetPoints()[0].GetCoordinates()); }));
        print(first.GetIsmodified());
    )"),
              "213\n10 20 0,50 30 0\nfalse\n");
    // Reads the saved out.prt, so it can only come after run.
    expect_independent_of("welds.prt");
}

// Both welds are 100 long, so a leg of 5 gives 5² / 2 x 100 = 1250. SPW2 gets the formula gap/2,
// where gap measures the web as 8; its leg is 4 and its volume 800.
TEST_F(Transfer, AFilletGoesOnlyWithItsWholePartAndThenFollowsItsOwnFormulas) {
    weld_the_tee();
    seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt O2/F.6 O3/F.3 4 -o tee.prt");
    seam("new " + tee + " target.prt");
    // A fillet or its child alone is refused with 213, copied or cut, and importing a part into
    // itself with 670156. The plate alone can be copied, which makes three features of two. After
    // the import SPW1 is set to 6 and becomes 1800, while the weld in the source stays at 1250:
    // the formulas are no longer shared.
    EXPECT_EQ(run("target.prt", R"(
        QVOpen.Weld.WeldManager(part).CreateFilletBuilder(null); // takes the names that the formulas have there
        var first = QVOpen.PartCollection.Open("tee.prt"), weld = named("SPW1", first), plate = weld.GetParents()[0];
        QVOpen.MeasureManager(first).CreateDistance("gap", QVOpen.find("tee.prt:O3/F.3"), QVOpen.find("tee.prt:O3/F.4"));
        named("SPW2", first).GetExpressions()[0].Expression.SetFormula("gap/2");
        QVOpen.Update.Run();
        print([weld, weld.GetChildren()[0]].map(function (f) {
            return [code(function () { features().CopyHere([f]); }), code(function () { features().CutHere([f]); })];
        }), code(function () { features().Import(part); }), features().GetContents().length);
        print(round(features().CopyHere([plate])[0].GetBodies()[0].GetVolume()));

        session.SetUndoMark(true, "import");
        features().Import(first);
        session.UndoToMark("import");
        print(features().GetContents().length, part.GetBodies().length);
        session.Redo();
        named("SPW1").GetExpressions()[0].Expression.SetValue(6);
        QVOpen.Update.Run();
        print([named("SPW1"), named("SPW2"), weld].map(function (f) { return round(f.GetBodies()[0].GetVolume()); }),
              named("SPW2").GetExpressions()[0].Expression.GetFormula(), features().Check().length);
    )"),
              "213,213,213,213 670156 2\n120000\n3 3\n1800,800,1250 gap/2 0\n");
    expect_independent_of("tee.prt");
}

// Name, identifier of the feature and identifier of its body are printed side by side, as all
// three must change together when the second import finds SPW1 and SPW2 taken. Features without an
// identifier are filtered out.
TEST_F(Transfer, AFilletWhoseIdentifierIsTakenGetsTheNextFreeOne) {
    weld_the_tee();
    seam("run " + in_tree("app/scripts/fillet.js") + " tee.prt O2/F.6 O3/F.3 4 -o tee.prt");
    seam("new " + tee + " target.prt");
    EXPECT_EQ(run("target.prt", R"(
        var first = QVOpen.PartCollection.Open("tee.prt");
        [1, 2].forEach(function () {
            print(features().Import(first).filter(function (f) { return f.HasUserAttribute("ID"); }).map(function (f) {
                return f.GetName() + f.GetUserAttribute("ID") + f.GetBodies()[0].GetUserAttribute("ID");
            }));
        });
    )"),
              "SPW1SPW1SPW1,SPW2SPW2SPW2\nSPW3SPW3SPW3,SPW4SPW4SPW4\n");
}

TEST_F(Transfer, NothingRefersToThePartWhoseFeaturesWereTaken) {
    for (const spots::Layout layout : {spots::one_part, spots::assembly}) {
        // Clears what the previous layout left, as hand_over cannot copy over existing files.
        for (const auto& file : std::filesystem::directory_iterator(dir)) std::filesystem::remove(file);
        bar_and_marks(layout);
        // Features are compared as text before and after the import; if they differ, both texts
        // are printed instead of true, which shows the difference in the failure. A second import
        // is refused with 3630233 and must change nothing. UDW1 reports 3630154 only where its
        // sheets were components.
        EXPECT_EQ(run("empty.prt", R"(
            var first = QVOpen.PartCollection.Open("welds.prt");
            function tell(f) {
                return [f.GetFeatureType(), f.GetUserAttribute("ID"), f.GetMembers().length,
                        f.GetPoints().map(function (p) { return xyz(p.GetCoordinates()); }),
                        f.GetBodies().map(function (b) { return round(b.GetVolume()); })].join();
            }
            var before = features(first).GetContents().map(tell).join("\n");
            var after = features().Import(first).map(tell).join("\n");
            print(after === before || before + "\n\n" + after, features().Check().length, first.GetIsmodified());
            print(named("UDW1").GetDiagnostics().map(function (d) { return d.Code; }).indexOf(3630154) >= 0);
            print(code(function () { features().Import(first); }), features().GetContents().map(tell).join("\n") === after);
        )"),
                  std::string("true 0 false\n") + (layout == spots::assembly ? "true" : "false") + "\n3630233 true\n");
        expect_independent_of("welds.prt");
    }
}

// The third component shows S1 turned by 45 degrees and lifted by 50. The centroid (50, 30, -1) of
// the sheet becomes (20c, 80c, 49) with c = 0.7071, that is (14.1421, 56.5685, 49).
TEST_F(Transfer, AComponentIsReadAsTheAssemblyShowsIt) {
    {
        Stack stack(2, spots::assembly);
        stack.spot({20, 30});
        // Sine and cosine of 45 degrees are equal, so one number fills the four places of the
        // turn.
        const double c = std::sqrt(0.5);
        OCC_add_component(stack.part, stack.folder / "S1.prt", {{c, -c, 0, 0, c, c, 0, 0, 0, 0, 1, 50, 0, 0, 0, 1}},
                          "");
        hand_over(stack);
    }
    // The box is that of the turned sheet: its corner (0, 60) gives the least x, -42.4264, and
    // (100, 60) the greatest y, 113.1371. Position is set on one component only and must not show
    // on the others, not even on the one with the same prototype.
    EXPECT_EQ(run("welds.prt", R"(
        var turned = part.GetComponents()[2], body = turned.GetBodies()[0], top = body.GetFaces()[5];
        print(round(body.GetVolume()), xyz(body.GetCentroid()), xyz(body.GetBox().Min), xyz(top.GetBox().Max));
        turned.SetUserAttribute("Position", 3);
        print(part.GetComponents().map(function (c) { return c.GetUserAttribute("Position"); }),
              turned.GetPrototype().GetUserAttribute("PART_NUMBER"));
        print(xyz(named("SPW1").GetCoordinateSystems()[0].GetOrigin()), features().Check().length);
    )"),
              "12000 14.1421 56.5685 49 -42.4264 0 48 70.7107 113.1371 50\n,,3 S1\n20 30 0 0\n");
    EXPECT_HOLDS(listing("out.prt"), "connected: S1, S2  type Resistance Spot  at 20 30 0  axis 0 0 1  sheets 2");
}

// Deleting the feature at index 1, a sheet, leaves the spot in place. Check must name it
// afterwards, having found nothing before.
TEST_F(Transfer, TheCheckFindsASpotWhoseSheetIsGone) {
    {
        Stack stack(2);
        stack.spot({20, 30});
        hand_over(stack);
    }
    EXPECT_EQ(run("welds.prt", R"(
        print(features().Check().length);
        QVOpen.Update.LogForDeletion([features().GetContents()[1]]);
        QVOpen.Update.Run();
        print(features().Check().map(function (f) { return f.GetName(); }));
    )"),
              "0\nSPW1\n");
}
