// A weld of each kind is the same weld wherever its part is shown, and whichever part the user works in.
#include "host/kernel/primitives.h"
#include "host/math/math.h"
#include "tests/jobs/every_kind.h"

namespace {
// Checks that welds depend on where their plates are in space, not on how these are shown or
// drawn. The first test makes the same welds with the yard shown alone and in three other ways,
// and compares the printed text before and after the plates grow. The second keeps a tee in one
// place while the coordinates in which its plates are drawn change, and expects the same fillets
// and joint each time.
constexpr Vector3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};
}

class Everywhere : public EveryKind {
  protected:
    // What the welds come to when their part is shown like this, and when its plates then grow by an odd length.
    std::string told(const std::string& shown) const {
        yard();
        step("longer", plates(23.7));
        // The text in shown runs before every_kind.js, so the welds are made with the part already
        // shown that way. Both calls of tell read the same table made, so the second tells what
        // the update did to those welds.
        write("everywhere.js", basics() + prelude() + steps() + shown + read(in_tree("tests/jobs/every_kind.js")) + R"(
            function tell(when) {
                for (var kind in made)
                    print(when, kind, made[kind].GetUserAttribute("ID"), joined(made[kind]), notes(made[kind]),
                          made[kind].GetBodies().map(function (b) { return [round(b.GetVolume()), xyz(b.GetCentroid())]; }),
                          made[kind].GetCurves().map(function (c) { return round(c.GetLength()); }));
            }
            tell("made");
            QVOpen.PlateCollection(part).Replace("longer.step");
            QVOpen.Update.Run();
            tell("longer");)");
        const Outcome o = seam("run everywhere.js yard.prt");
        EXPECT_EQ(o.status, 0) << o.err;
        return o.out;
    }
};

TEST_F(Everywhere, EachKindComesToTheSame) {
    // Replacing work keeps the script on the yard although top was created after it. As top is in
    // inches and holds the yard shifted and turned, a size or place taken from the wrong part
    // would change the text.
    const std::string assembly = R"(
        var parts = QVOpen.PartCollection, top = parts.Create("top.prt", QVOpen.Part.Units.Inches);
        work = function () { return part; };
        function hold() {
            QVOpen.Assemblies.ComponentAssembly(top).AddComponent("yard.prt", "yard", at(3.7, -7.1, 11), at(0, 0.6, 0.8), X);
        }
    )";
    const std::string alone = told("");
    // Fifteen welds told twice give 30 lines. Without this count, empty outputs would agree with
    // each other too.
    EXPECT_EQ(std::ranges::count(alone, '\n'), 30) << alone;
    EXPECT_EQ(told(assembly + "hold(); parts.SetDisplay(top);"), alone) << "through the manager of a component's part";
    EXPECT_EQ(told(assembly + "hold(); parts.SetDisplay(top); parts.SetWork(part);"), alone) << "in a component";
    EXPECT_EQ(told(assembly + "parts.SetDisplay(top);"), alone) << "in a part that is not shown";
}

// Other systems draw each plate where they like, and place it in the assembly.
TEST_F(Everywhere, PlatesAreWeldedWhereverTheirOwnCoordinatesLie) {
    const Matrix4 none{}, moved = get_translation_matrix(0.3171, -0.0523, 0.0411),
                          turned = MTX4_csys_to_csys({}, X, Y, {-0.0137, 0.0912, 0.2253}, {0, 0.6, 0.8}, X);
    const auto drawn = [](const Point3& lo, const Vector3& size, const Matrix4& place) {
        // Takes a place in the assembly back into the plate's own coordinates; the matrix that
        // places the plate then undoes this. It serves the corner as well as the two directions,
        // which must turn but not shift.
        const auto own = [back = inverse(place)](const auto& p) { return KYR::Math::apply(back, p); };
        return BV_BODY_create_solid_block(own(lo * 1e-3), own(Z), own(X), size.x * 1e-3, size.y * 1e-3, size.z * 1e-3);
    };
    for (const auto& [floor, wall] : {std::pair{none, none}, {none, moved}, {moved, turned}, {turned, moved}}) {
        BV_STEP_write(dir / "tee.step", {{{"tee", {}, {{1, floor, "floor"}, {2, wall, "wall"}}},
                                          {"floor", {drawn({0, 0, 0}, {217, 143, 9}, floor)}, {}},
                                          {"wall", {drawn({7, 61, 9}, {203, 11, 87}, wall)}, {}}},
                                         {0},
                                         0.001});
        // The parts of the round before would otherwise still lie there when the next tee is made.
        for (const char* part : {"tee.prt", "floor.prt", "wall.prt"}) std::filesystem::remove(dir / part);
        ASSERT_EQ(seam("new tee.step tee.prt").status, 0);
        const std::string scripts = "run " + in_tree("app/scripts/"), saved = " -o tee.prt";
        // The wall covers y 61 to 72 of a floor 143 wide, so there is a fillet on both sides. Each
        // has 4 * 4 / 2 = 8 mm2 along 203 mm, which is 1624 mm3.
        EXPECT_EQ(seam(scripts + "fillet.js tee.prt 4" + saved).out,
                  "welded SPW1  1624 mm3  203 mm long\nwelded SPW2  1624 mm3  203 mm long\n");
        EXPECT_HOLDS(seam(scripts + "fillet.js tee.prt 4" + saved).out, "no new welds");
        EXPECT_EQ(seam(scripts + "joints.js tee.prt" + saved).out, "T-joint  tee_0  203 mm  wall, floor\n");
    }
}
