// Mirrored and translated welds: where they lie, what they follow, and what is refused.
#include "yard.h"

using Transforms = Derived;

// One copy goes through an edit of its weld, a move of its plane, a change of its own kind, an
// undo and a redo. Each expected point is worked out from the weld as it stands then, not from the
// last place of the copy.
TEST_F(Transforms, FollowTheirParentAndTheirPlane) {
    // The fillet has legs of 5, so its centre lies 5/3 from the corner at y = 44, at y = 45.667.
    // Mirrored at y = 40 this gives 80 - 45.667 = 34.333. Legs of 6 give 6 * 6 / 2 * 100 = 1800
    // and a centre 2 from the corner, so 80 - 46 = 34, and 78 - 46 = 32 once the plane is at y =
    // 39. As a translation by 7 the copy starts from the weld again, at x = 82 and y = 46.
    on_the_tee(R"(
        var middle = plane(at(0, 40, 0), Y), copy = holds("mirrored", mirrored(weld, middle), 1250, at(75, 34.333, 11.667));
        same("told", [copy.GetName(), copy.GetFeatureType(), joined(copy), notes(copy)], ["SPW2", "WELD_MIRROR", joined(weld), []]);
        same("leg", copy.GetUserAttribute("First Leg"), weld.GetUserAttribute("First Leg"));
        var edit = builders().CreateFilletBuilder(weld);
        formulas(edit, {Firstleg: 6, Secondleg: 6});
        finish(edit);
        holds("thicker", copy, 1800, at(75, 34, 12));
        middle.SetOrigin(at(0, 39, 0));
        QVOpen.Update.Run();
        holds("plane moved", copy, 1800, at(75, 32, 12));

        session.SetUndoMark(true, "edit");
        edit = builders().CreateTransformBuilder(copy);
        edit.SetType(Transform.TransformationTypes.Translate);
        edit.GetTranslatex().SetFormula("7");
        finish(edit);
        holds("edited", copy, 1800, at(82, 46, 12));
        session.UndoToMark("edit");
        holds("undone", copy, 1800, at(75, 32, 12));
        session.Redo();
        holds("redone", copy, 1800, at(82, 46, 12));)");
    EXPECT_HOLDS(listing("out.prt"), "parent O");
}

// The copy itself is not edited here. Each commit on the original has to reach it, and the second
// pass proves that the attribute is taken away again, not just added.
TEST_F(Transforms, SayWhetherTheirParentIsWeldedInTheField) {
    on_the_tee(R"(
        var copy = mirrored(weld, plane(at(0, 40, 0), Y));
        [true, false].forEach(function (inField) {
            var edit = builders().CreateFilletBuilder(weld);
            edit.SetFieldweld(inField);
            finish(edit);
            same("in the field", copy.HasUserAttribute("FIELD WELD"), inField);
        });)");
}

// The copy is looked up by name in a second job, so body and name must have been saved with it and
// cannot come from a weld that is still loaded.
TEST_F(Transforms, KeepBodyAndNameWithoutTheirParent) {
    on_the_tee("mirrored(weld, plane(at(0, 40, 0), Y)); remove(weld);");
    keep_as("orphan");
    // The body stays where the mirroring put it, with the volume for legs of 5. What needs the
    // original fails in three ways, each with a code of its own: a note on the copy, an error from
    // the conversion and a refused commit of an edit.
    job("orphan", R"(
        var copy = holds("kept", named("SPW2"), 1250, at(75, 34.333, 11.667));
        same("notes", notes(copy), 674037);
        same("converted", code(function () { convert(copy); }), 3630268);
        refused("edit without a weld", builders().CreateTransformBuilder(copy), 690034);)");
}

TEST_F(Transforms, StayWhereTheyAreWithoutTheirSystemUntilTheyGetAnother) {
    // The X axis of the turned system points along y, so 7.3 along it moves the centre from y =
    // 45.667 to 52.967. After the system is removed, even an edit that changes nothing is refused,
    // and the refusal must leave the body in place. The new system has its X axis along x and the
    // shift is counted from the weld again, which gives x = 75 + 7.3 = 82.3 and y back at 45.667.
    on_the_tee(R"(
        var systems = QVOpen.CoordinateSystemCollection(part), turned = systems.CreateCoordinateSystem(O, Y, at(-1, 0, 0));
        var copy = translated(weld, 7.3, 0, 0, turned);
        holds("along y", copy, 1250, at(75, 52.967, 11.667));
        remove(turned);
        refused("unchanged edit", builders().CreateTransformBuilder(copy), 670156);
        holds("kept", copy, 1250, at(75, 52.967, 11.667));
        var edit = builders().CreateTransformBuilder(copy);
        edit.SetTranslatecsys(systems.CreateCoordinateSystem(O, X, Y));
        finish(edit);
        holds("along x", copy, 1250, at(82.3, 45.667, 11.667));)");
}

TEST_F(Transforms, SayInTheListingThatTheyJoinNothing) {
    // The mirrored copy, SPW2, comes down on the other side of the web and joins plates. The
    // translated one, SPW3, hangs 500 above them.
    on_the_tee("mirrored(weld, plane(at(0, 40, 0), Y)); translated(weld, 0, 0, 500);");
    const std::string all = listing("out.prt"), alert = "alert No connected faces were found";
    // The first and the last match are the same, so one copy at most has the alert, and the next
    // check puts it behind the heading of SPW3.
    EXPECT_EQ(all.find(alert), all.rfind(alert)) << all;
    EXPECT_GT(all.find(alert), all.find("ID SPW3")) << all;
    // Without any alert both searches above give npos and both checks pass, so its presence needs
    // a check of its own.
    EXPECT_HOLDS(all, alert);
}

// A copy needs a weld to start from and something that places it, and it must not depend on
// itself, neither directly nor through a copy made from it.
TEST_F(Transforms, RefuseWhatCannotBeCopied) {
    // The second argument of copier is the copy under edit. The last two cases hand that copy
    // itself, or the body of a translation made from it, to the edit as its original, which would
    // close a circle. All four cases have a plane, so they are refused for what was picked and
    // with another code than the builder that has none.
    on_the_tee(R"(
        var middle = plane(at(0, 40, 0), Y), copy = mirrored(weld, middle), further = translated(copy, 5, 0, 0);
        refused("no plane", copier([weld]), 670156);
        [["a plate", [base]], ["a face", [weld.GetBodies()[0].GetFaces()[0]]], ["itself", [copy], copy],
         ["its own copy", [further.GetBodies()[0]], copy]].forEach(function (c) {
            var b = copier(c[1], c[2]);
            b.SetMirrorplane(middle);
            refused(c[0], b, 690034);
        });)");
}

// One builder makes two copies here, and an edit of the first must leave the second alone. If they
// shared the expression for x, both would move.
TEST_F(Transforms, OfOneCommitHaveExpressionsOfTheirOwn) {
    // Both copies start 10 from their originals in x. The edit to 20 puts the first at 75 + 20 =
    // 95, while the second stays at 75 + 10 = 85, with the y = 34.333 of the mirrored weld that it
    // was made from.
    on_the_tee(R"(
        var b = copier([weld, mirrored(weld, plane(at(0, 40, 0), Y))]);
        b.SetType(Transform.TransformationTypes.Translate);
        b.GetTranslatex().SetFormula("10");
        b.Commit();
        var copies = b.GetCommittedObjects(), edit = builders().CreateTransformBuilder(copies[0]);
        b.Destroy();
        edit.GetTranslatex().SetFormula("20");
        finish(edit);
        holds("edited", copies[0], 1250, at(95, 45.667, 11.667));
        holds("the other", copies[1], 1250, at(85, 34.333, 11.667));)");
}

TEST_F(Transforms, NameThePartsThatTheyJoin) {
    part("deck", {block({0, 0, 0}, {100, 120, 10})});
    // The ribs stand 30 apart, at y = 20, 50 and 80, which is the distance that the copies are
    // moved, so each copy lands on the next rib.
    for (const int i : {0, 1, 2})
        part("rib" + std::to_string(i + 1), {block({0, 20. + 30 * i, 10}, {100, 24. + 30 * i, 50})});
    assembly("frame", {"deck", "rib1", "rib2", "rib3"});
    // The weld lies against the rib face at y = 24, so its centre is at 24 + 5/3 = 25.667, and the
    // copies follow at 55.667 and 85.667. The third is a copy of the second and still has to name
    // the rib that it reaches. After that rib is removed, the copy keeps its name beside the note,
    // and an edit that changes nothing must not drop either. The comma at the end of an expected
    // text stands for an empty list of notes.
    job("frame", R"(
        var parts = part.GetComponents();
        var weld = fillets(face(parts[0].GetBodies()[0], 50, 60, 10), face(parts[1].GetBodies()[0], 50, 24, 30))[0];
        var turned = QVOpen.CoordinateSystemCollection(part).CreateCoordinateSystem(O, Y, at(-1, 0, 0));
        var second = holds("second", translated(weld, 30, 0, 0, turned), 1250, at(50, 55.667, 11.667));
        var third = holds("third", translated(second, 30, 0, 0, turned), 1250, at(50, 85.667, 11.667));
        same("parts", [joined(second), joined(third), notes(third)], "deck,rib2,deck,rib3,");
        provesOwn("second", second, weld, "CreateFilletBuilder")();
        same("converted", joined(second), "deck,rib2");
        remove(parts[3]);
        same("rib deleted", [notes(third), joined(third)], "3630154,deck,rib3");
        finish(builders().CreateTransformBuilder(third));
        same("edited without it", [notes(third), joined(third)], "3630154,deck,rib3");)");
}

TEST_F(Transforms, FindThePlatesWhereTheyComeDownAgain) { // also when the copy between was made in the air
    // Each part holds a floor with its top at z = 0 and a web on it from y = 36.4 to 44.3. The two
    // parts differ in x alone, by 203.8 - 3.1 = 200.7, which is the move used below.
    for (const auto& [name, x] : {std::pair{"near", 3.1}, {"far", 203.8}})
        part(name, {block({x, 2.2, -9.3}, {x + 103.7, 89.3, 0}), block({x, 36.4, 0}, {x + 103.7, 44.3, 51})});
    assembly("frame", {"near", "far"});
    // Two ways lead to the far part: back down and then across, or across in the air and then
    // down. Both must find its plates, although the copy in between at z = 211.7 and above has the
    // note that it lies off them. Counting the copies in the order they are made gives SPW7 to the
    // last one, which is left hanging at a height of 87.3.
    job("frame", R"(
        var solids = part.GetComponents()[0].GetBodies(), move = 203.8 - 3.1;
        var weld = fillets(face(solids[0], 55, 45, 0), face(solids[1], 55, 44.3, 25))[0];
        var above = mirrored(weld, plane(at(0, 0, 211.7), Z));
        same("in the air", notes(above), 3630235);
        [translated(mirrored(above, plane(at(0, 0, 211.7), Z)), move, 0, 0), translated(above, move, 0, 0)].forEach(function (copy, i) {
            if (i) copy = mirrored(copy, plane(at(0, 0, 211.7), Z));
            same("down again, " + i, [joined(copy), notes(copy)], "far,far,");
        });
        translated(weld, move, 0, 87.3);)");
    keep_as("frame");
    // SPW7 goes down onto the plates, up to 61.9, which is above the web that ends at z = 51, and
    // down again. In the air it still has two entries for plates, both without a name, hence the
    // single comma.
    job("frame", R"(
        var copy = named("SPW7");
        function lift(z) { var b = builders().CreateTransformBuilder(copy); formulas(b, {Translatez: z}); finish(b); }
        lift(0);
        same("below", joined(copy), "far,far");
        lift(61.9);
        same("above", joined(copy), ",");
        lift(0);)");
    // The listing is cut at the heading of SPW7, since the copies before it join the same part and
    // would satisfy the check in its place.
    const std::string all = listing("out.prt"), moved = all.substr(all.find("ID SPW7"));
    EXPECT_HOLDS(moved, "connected: far, far");
    EXPECT_EQ(all.find("out of date"), std::string::npos) << all;
}

// The original loses its web while the copy stands on another one. An edit of the copy must keep
// the plates that it has and not go back to those of the original.
TEST_F(Transforms, KeepTheirPlatesInAnEditAfterTheirParentHasLostOne) {
    // The webs start at y = 36 and y = 97, so a shift by 61 takes the weld from the side of the
    // first to the same side of the second.
    const auto deck = [] { return block({0, 0, 0}, {211.3, 203, 9.7}); };
    const auto web = [](double y) { return block({0, y, 9.7}, {103.1, y + 8, 61}); };
    part("deck", {deck()});
    part("web", {web(36)});
    part("next", {web(97)});
    assembly("frame", {"deck", "web", "next"});
    part("plain", {deck(), web(36), web(97)});
    // The same geometry is tried as three components and as three bodies of one part. In the plain
    // part the joined plates have the same name, so the expected text repeats it.
    for (const auto& [name, joined] : {std::pair{"frame", "deck, next"}, {"plain", "plain, plain"}}) {
        // The assembly yields its components. A part without any yields its bodies, so that index
        // 1 is the first web in both cases.
        const std::string plates = R"(
            var all = QVOpen.find("").GetComponents();
            all = all.length ? all : QVOpen.find("").GetBodies();)";
        job(name, plates + R"(
            var solids = all.map(function (o) { return o.GetBodies ? o.GetBodies()[0] : o; });
            translated(fillets(face(solids[0], 100, 100, 9.7), face(solids[1], 50, 44, 35))[0], 0, 61, 0);)");
        keep_as(name);
        // The web is deleted in a run of its own that writes back to the same file, so the edit
        // below starts from a loaded part in which the plate is already gone.
        write("delete.js", plates + "QVOpen.Update.LogForDeletion([all[1]]);");
        ASSERT_EQ(seam(std::string("run delete.js ") + name + ".prt -o " + name + ".prt").status, 0);
        write("edit.js", basics() + prelude() + steps() + R"(
            finish(builders().CreateTransformBuilder(named("SPW2")));
            print(notes(named("SPW2")).length, named("SPW1").GetDiagnostics().length);)");
        // The copy has no notes after the edit, and the original has its one diagnostic.
        EXPECT_EQ(seam(std::string("run edit.js ") + name + ".prt -o out.prt").out, "0 1\n") << name;
        EXPECT_HOLDS(listing("out.prt"), std::string("ID SPW2  connected: ") + joined);
        const Outcome o = seam("run " + in_tree("app/scripts/reconnect.js") + " out.prt");
        // If SPW2 is missing from the output, the start is held to its length. The text is then
        // empty and the check below fails instead of an exception ending the test.
        const std::string copy = o.out.substr(std::min(o.out.find("SPW2"), o.out.size()));
        EXPECT_HOLDS(copy.substr(0, copy.find('\n')), "  saved");
    }
}

TEST_F(Transforms, OfAWeldInTheSecondUseOfItsPartJoinThePlatesThere) {
    weld_the_tee();
    assembly("pair", {"tee"}); // which the frame shows twice, the second time upright
    // In the second use the Y axis of the pair points along z, and so its Z axis along -y. A point
    // (x, y, z) of the tee lands at (x, 500 - z, y).
    write("frame.js", R"(
        var p = QVOpen.PartCollection.Create("frame.prt", QVOpen.Part.Units.Millimeters), a = QVOpen.Assemblies.ComponentAssembly(p);
        a.AddComponent("pair.prt", "first", {X: 0, Y: 0, Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});
        a.AddComponent("pair.prt", "second", {X: 0, Y: 500, Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 0, Z: 1});
        p.Save();)");
    ASSERT_EQ(seam("run frame.js").err, "");
    // The third body of the tee is its weld. Its centre (75, 45.667, 11.667) lands at (75,
    // 488.333, 45.667), and the mirroring at z = 40, the middle of the upright web, turns 45.667
    // into 40 - 5.667. Had the first use been taken, the point would lie elsewhere.
    job("frame", R"(
        var weld = part.GetComponents()[1].GetChildren()[0].GetBodies()[2], copy = mirrored(weld, plane(at(0, 0, 40), Z));
        holds("mirrored", copy, 1250, at(75, 500 - 11.667, 40 - 5.667));)");
    EXPECT_EQ(listing("out.prt").find("alert"), std::string::npos) << listing("out.prt");
    keep_as("frame");
    // Conversion in a later job must give a fillet that joins the same plates and has not moved.
    job("frame", R"(
        var copy = named("SPW2");
        same("converted", [convert(copy).GetFeatureType(), joined(copy)], "FILLET_WELD,tee,tee");
        holds("converted", copy, 1250, at(75, 500 - 11.667, 40 - 5.667));)");
}

TEST_F(Transforms, AreReconnectedToAPlateThatWasReplaced) {
    part("deck", {block({0, 0, 0}, {100, 80, 10})});
    part("web", {block({0, 36, 10}, {100, 44, 60})});
    assembly("frame", {"deck", "web"});
    // The chain is two deep: SPW2 is mirrored from the weld and SPW3 translated from SPW2, so
    // reconnecting has to get through one copy to the other.
    job("frame", R"(
        var parts = part.GetComponents();
        var weld = fillets(face(parts[0].GetBodies()[0], 50, 40, 10), face(parts[1].GetBodies()[0], 50, 44, 35))[0];
        translated(mirrored(weld, plane(at(0, 40, 0), Y)), 1, 0, 0);)");
    keep_as("frame");
    part("higher", {block({0, 36, 10}, {100, 44, 70})});
    // The new part takes over the file name that the frame refers to. The expected text below
    // still says higher, so the name shown for a plate is not that of its file.
    std::filesystem::rename(dir / "higher.prt", dir / "web.prt");
    seam("run " + in_tree("app/scripts/reconnect.js") + " frame.prt all -o frame.prt");
    job("frame", R"(
        ["SPW2", "SPW3"].forEach(function (id) { same(id, [joined(named(id)), notes(named(id))], "deck,higher,"); });)");
}

// A copy keeps the shape of its original, so it may end beside a plate that is shorter, or run into one. Its part says
// so before anybody runs the finder, and still does afterwards.
TEST_F(Transforms, SayThatTheyLieOffPlatesThatDifferFromThoseOfTheirOriginals) {
    // Everything is laid out for a mirror at x = 150, where x becomes 300 - x. The floor from 0 to
    // 130.3 has its image from 169.7 to 300, and the web from 10.1 to 93.7 has its own from 206.3
    // to 289.9.
    const auto floor = [](double x, double top) { return block({x, 0, 0}, {x + 130.3, 90.7, top}); };
    const auto web = [](double from, double to) { return block({from, 36.1, 9.7}, {to, 44, 61}); };
    const auto lid = [](double x) { // with a hole in its middle
        const BV_ENTITY_t plate = block({x, 0, 9.7}, {x + 80.2, 80.4, 13.6});
        // The bar runs from z = 0 to 30 and so passes right through the lid, which lies between
        // 9.7 and 13.6.
        BV_BODY_boolean_2(plate, bar({x + 40.1, 40.2, 0}, 12.3, 30), {.function = BV_subtract});
        return plate;
    };
    const std::string fillet = "fillet.js deck.prt C3/O2/F.4 C2/O2/F.6 4.3",
                      plug = "plug.js deck.prt C3/O2/F.3 C2/O2/F.6 3.9";
    // The image is the plate under the copy at first, and now is what replaces the component named
    // by changed. A web that starts at 207.8 instead of 206.3 leaves the end of the copy
    // uncovered, while one from 201.8 to 293 covers it with room to spare. In the plug case the
    // floor of the original drops from 9.7 to 8.6, and the copy goes down with it into a floor
    // that stayed.
    const struct {
        std::string weld, changed;
        BV_ENTITY_t plate, image, now;
        bool is_off;
    } cases[] = {{fillet, "C5", web(10.1, 93.7), web(206.3, 289.9), web(207.8, 289.9), true}, // 1.5 mm shorter
                 {fillet, "C5", web(10.1, 93.7), web(206.3, 289.9), web(201.8, 293), false},
                 {plug, "C2", lid(10.1), lid(209.7), floor(0, 8.6), true}}; // the original sinks with its floor
    for (const auto& c : cases) {
        // The scripts write back over deck.prt, so each case drops the deck of the one before and
        // assembles its own.
        std::filesystem::remove(dir / "deck.prt");
        part("floor", {floor(0, 9.7)});
        part("plate", {c.plate});
        part("next_floor", {floor(169.7, 9.7)});
        part("next_plate", {c.image});
        assembly("deck", {"floor", "plate", "next_floor", "next_plate"});
        const auto run = [this](const std::string& script) {
            const Outcome o = seam("run " + in_tree("app/scripts/") + script + " -o deck.prt");
            EXPECT_EQ(o.status, 0) << o.err;
            return o.out;
        };
        // Without an SPW2 in the listing this gives false as well. The check on the output of
        // mirror.js makes sure that the copy was made.
        const auto says_so = [this] {
            const std::string all = listing("deck.prt");
            return all.find("note 3630235", all.find("ID SPW2")) != std::string::npos;
        };
        run(c.weld);
        EXPECT_EQ(run("mirror.js deck.prt 150,0,0 1,0,0"), "mirrored SPW1 to SPW2\n");
        EXPECT_FALSE(says_so()) << c.weld;
        step("new", {c.now});
        // The note has to be there right after the replacement, before reconnect.js has run.
        run("replace.js deck.prt " + c.changed + " new.step");
        EXPECT_EQ(says_so(), c.is_off) << c.weld;
        const std::string told = run("reconnect.js deck.prt all");
        // A copy that fits must not be left for review either, so the text is compared with the
        // case in both directions.
        EXPECT_EQ(told.find("left for review") != std::string::npos, c.is_off) << told;
        EXPECT_EQ(says_so(), c.is_off) << c.weld;
    }
}

// The marks lie between the two lower sheets of three.
TEST_F(Transforms, OfMarksJoinTheSameSheetsAsTheirOriginalsAndSayWhenOneHasMovedAway) {
    // A strip from 10.1 to 107.4 mirrored at x = 150 gives one from 192.6 to 289.9, which is where
    // the second strip lies. The cap on top of it starts at z = 11.6 and is the wrong neighbour
    // for marks that lie at z = 9.7.
    const auto strip = [](double x, double y) { return block({x, y, 9.7}, {x + 97.3, y + 21.7, 11.6}); };
    for (const double x : {0., 169.7}) {
        const std::string side = x ? "_b" : "_a";
        part("floor" + side, {block({x, 0, 0}, {x + 130.3, 90.7, 9.7})});
        part("strip" + side, {strip(x ? 192.6 : 10.1, 20.3)});
        part("cap" + side, {block({x, 15.1, 11.6}, {x + 130.3, 50.9, 12.9})});
    }
    assembly("deck", {"floor_a", "strip_a", "cap_a", "floor_b", "strip_b", "cap_b"});
    const auto run = [this](const std::string& script, const std::string& rest) {
        const Outcome o =
            seam("run " + in_tree("app/scripts/" + script + ".js") + " deck.prt " + rest + " -o deck.prt");
        EXPECT_EQ(o.status, 0) << o.err;
    };
    const auto image = [this] {
        const std::string all = listing("deck.prt");
        return all.substr(std::min(all.find("ID SPW2"), all.size()));
    };
    run("marks", "C3/O2/F.5 C2/O2/F.6 ResistanceSpot 90");
    run("mirror", "150,0,0 1,0,0");
    run("reconnect", "all");
    // The order is that of the original, which was picked on the strip first and on the floor
    // second.
    EXPECT_HOLDS(image(), "connected: strip_b, floor_b");
    EXPECT_EQ(image().find("note"), std::string::npos) << image();
    part("moved", {strip(192.6, 60.3)});
    // The strip now starts at y = 60.3 instead of 20.3 and has left the marks. No script runs
    // after this, so the listing alone must notice it.
    std::filesystem::rename(dir / "moved.prt", dir / "strip_b.prt");
    EXPECT_HOLDS(image(), "note 3630235");
}

// Such a plug does not reach the face that it was picked by, neither on the plates nor on those of its copy.
TEST_F(Transforms, OfAPlugThatFillsPartOfItsHoleLieOnTheirPlates) {
    for (const double x : {0., 170.}) {
        const BV_ENTITY_t lid = block({x, 0, 0}, {x + 150, 120, 5});
        // Mirrored at x = 160, the hole at x = 61 comes to 259 and the lid from 0 to 150 to one
        // from 170 to 320. The bar goes from z = -1 to 8, through both faces of the lid.
        BV_BODY_boolean_2(lid, bar({x ? 259. : 61., 44, -1}, 15.4, 9), {.function = BV_subtract});
        part(x ? "far_lid" : "lid", {lid});
        part(x ? "far_floor" : "floor", {block({x, 0, -9}, {x + 150, 120, 0})});
    }
    assembly("deck", {"lid", "floor", "far_lid", "far_floor"});
    // The hole is 5 deep and the plug fills 3.3 of it, so its top stays 1.7 below the picked face,
    // and the copy must still find lid and floor. Raised by 3, the second copy no longer rests on
    // the floor at z = 0 and has to say so.
    job("deck", R"(
        var bodies = part.GetComponents().map(function (c) { return c.GetBodies()[0]; }), b = builders().CreatePlugSlotBuilder(null);
        var holed = face(bodies[0], 75, 60, 5);
        pickFaces(b.GetFace1(), [holed]);
        pickFaces(b.GetFace2(), [face(bodies[1], 75, 60, 0)]);
        pickCurves(b.GetEdge1(), holed.GetHoleEdges());
        b.GetContourdepth().SetFormula("3.3");
        var plug = weldsOf(finishAll(b)[0])[0], copy = mirrored(plug, plane(at(160, 0, 0), X));
        same("copy", [joined(copy), notes(copy)], "far_lid,far_floor,");
        same("beside", notes(translated(plug, 0, 0, 3)), 3630235);)");
}

TEST_F(Transforms, OfGroovesFindTheirPlatesAndNotTheirOwnTop) {
    // The plates from x = 0 to 90 and from 110 to 200 are mirror images at x = 100, and each pair
    // meets at y = 50.
    for (const int x : {0, 110}) {
        part("left" + std::to_string(x), {block({x + 0., 0, 0}, {x + 90., 50, 10})});
        part("right" + std::to_string(x), {block({x + 0., 50, 0}, {x + 90., 100, 10})});
    }
    assembly("deck", {"left0", "right0", "left110", "right110"});
    job("deck", R"(
        var parts = part.GetComponents().map(function (c) { return c.GetBodies()[0]; });
        mirrored(grooves(face(parts[0], 45, 25, 10), face(parts[1], 45, 75, 10), "VGroove")[0], plane(at(100, 0, 0), X));)");
    keep_as("deck");
    const auto reconnected = [this] {
        return seam("run " + in_tree("app/scripts/reconnect.js") + " deck.prt all -o deck.prt").out;
    };
    // Expected are the top faces of the plates at z = 10, C4 and C5 for the copy.
    const std::string both = "SPW1  C2/O2/F.6  C3/O2/F.6  saved\n"
                             "SPW2  C4/O2/F.6  C5/O2/F.6  saved\n";
    EXPECT_EQ(reconnected(), both);
    // The plate gets thicker downwards and keeps its top at z = 10, so the copy still fits and the
    // same faces must be found.
    part("thicker", {block({110, 0, -5}, {200, 50, 10})});
    std::filesystem::rename(dir / "thicker.prt", dir / "left110.prt");
    EXPECT_EQ(reconnected(), both);
}

TEST_F(Transforms, AreMadeAndConvertedByTheExampleScript) {
    weld_the_tee();
    const std::string mirror = "run " + in_tree("app/scripts/mirror.js") + " tee.prt 0 40 0 0 1 0 ";
    // Both runs write to other files and leave tee.prt with its one weld, so the copy is called
    // SPW2 each time.
    EXPECT_EQ(seam(mirror + "-o a.prt").out, "mirrored SPW1 to SPW2\n");
    EXPECT_EQ(seam(mirror + "convert -o b.prt").out, "mirrored SPW1 to SPW2, a weld of its own\n");
    ASSERT_EQ(seam("run " + in_tree("app/scripts/joints.js") + " tee.prt -o tee.prt").status, 0);
    // A joint made by joints.js is not mirrored. The script leaves it with a hint and still does
    // the weld.
    EXPECT_HOLDS(seam(mirror).out, "mirrored SPW1 to SPW2\nleft tee_0: joints.js");
}

// SPW2 lies at y = 36. Without its original nothing tells how to build it.
TEST_F(Transforms, WithoutTheirOriginalAreNotMirroredToWeldsOfTheirOwn) {
    weld_the_tee();
    const auto run = [this](const std::string& script) {
        const Outcome o = seam("run " + in_tree("app/scripts/") + script + " -o tee.prt");
        EXPECT_EQ(o.status, 0) << o.err;
        return o.out;
    };
    run("mirror.js tee.prt 0 40 0 0 1 0");
    run("delete.js tee.prt SPW1");
    // The refused conversion must leave nothing behind, although the run writes tee.prt: the plain
    // mirroring after it still gets the next name, SPW3.
    EXPECT_HOLDS(run("mirror.js tee.prt 150 0 0 1 0 0 convert"), "left SPW2: a copy whose original is gone");
    EXPECT_HOLDS(run("mirror.js tee.prt 150 0 0 1 0 0"), "mirrored SPW2 to SPW3");
}

TEST_F(Transforms, GetDesignFeaturesInAWorkset) {
    part("tee", {block({0, 0, 0}, {100, 80, 10}), block({0, 36, 10}, {100, 44, 60})});
    // The prism is modelled as a weld in the corner at y = 44, with a volume of 6 * 6 / 2 * 40 =
    // 720.
    part("prism", {prism({0, 44, 10}, 6, 40)});
    ASSERT_EQ(seam("run " + in_tree("app/scripts/workset.js") + " hull tee+prism").err, "");
    // A declared body, its copy and the copy of a fillet each need a design feature of the class
    // of their original, and conversion must keep it. The last step makes the part of the tee the
    // work part, where mirroring a weld of the workset is refused.
    write("job.js", basics() + prelude() + steps() + R"(
        var design = QVOpen.PDM.CollaborativeDesign, subset = find("C2"), tee = subset.GetChildren()[0].GetBodies();
        var top = face(tee[0], 50, 40, 10), side = face(tee[1], 50, 44, 35), body = subset.GetChildren()[1].GetBodies()[0];
        var own = declared(body, [edge(body, 20, 44, 10)], [top, side], {Class9kw: QVOpen.Weld.UserDefinedWeldBuilder.WeldTypes.Groove});
        var weld = fillets(top, side)[0], middle = plane(at(0, 40, 0), Y), copy = mirrored(weld, middle);
        [own, mirrored(own, middle), copy].forEach(function (f) {
            print(design.GetDesignFeature(f).GetPdmClass() + " " + Math.round(f.GetBodies()[0].GetVolume()) + " " +
                  f.GetUserAttribute("ID").split("_")[0] + " " + joined(f));
        });
        print(convert(copy).GetFeatureType() + " " + design.GetDesignFeature(copy).GetPdmClass());
        QVOpen.PartCollection.SetWork(subset.GetChildren()[0].GetPrototype());
        try { mirrored(weld, middle); } catch (e) { print(e.code); })");
    const Outcome o = seam("run job.js hull.prt -o hull.prt");
    EXPECT_EQ(o.out, "Zrk0ArcGrooveWeld 720 ArcGrooveWeld tee,tee\n"
                     "Zrk0ArcGrooveWeld 720 ArcGrooveWeld tee,tee\n"
                     "Zrk0ArcFilletWeld 1250 ArcFilletWeld tee,tee\n"
                     "FILLET_WELD Zrk0ArcFilletWeld\n3630260\n")
        << o.err;
    write("plates.js", "print(QVOpen.Weld.Inventory.GetPlates(QVOpen.find('')).length);");
    EXPECT_EQ(seam("run plates.js hull.prt").out, "2\n") << "the third body has become a weld";
}
