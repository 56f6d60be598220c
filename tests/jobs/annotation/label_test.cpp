// Labels on welds, from a script to the part file.
#include "tests/jobs/annotation/annotated.h"

using Labels = Annotated;

TEST_F(Labels, FollowTheAttributesOfTheirWeld) {
    // The same tee with a web of 100 and of 60; the second is only a STEP file, which the job
    // below puts in place of the first.
    part("tee", tee_plates(100));
    step("short", tee_plates(60));
    script("fillet.js", "tee.prt O2/F.6 O3/F.4 5 -o tee.prt");
    // A complete pair of brackets is replaced by the attribute it names, so the stray "a] [b"
    // stays as it was typed. The format before the @ sets the decimals: 0.1 turns a length of 100
    // into 100.0.
    EXPECT_EQ(script("label.js", "tee.prt '[ID] L=[0.1@Segment Length] a] [b' -o tee.prt"), "SPW1 L=100.0 a] [b\n");
    EXPECT_HOLDS(listing("tee.prt"), "\"SPW1 L=100.0 a] [b\"");
    // The label is associated with the body of its weld and with as many further objects as that
    // body has faces, hence the difference of 1. After the exchange of plates and an update it
    // reads 60.0 without being touched itself. It goes with its weld, so that 0 are left, and
    // undoing to either mark brings back the text with 100.0.
    EXPECT_EQ(job("tee.prt", R"(
        var label = annotations.GetContents()[0], body = named("SPW1").GetBodies()[0];
        print(label.GetName(), "/", label.GetGroup().GetName(), leader(label).Object.GetBody() === body,
              label.GetAssociatedObjects()[0] === body, label.GetAssociatedObjects().length - body.GetFaces().length);
        session.SetUndoMark(true, "shorter");
        QVOpen.PlateCollection(part).Replace("short.step");
        QVOpen.Update.Run();
        print(shown(label));
        session.UndoToMark("shorter");
        print(shown(label));
        session.SetUndoMark(true, "delete");
        remove(named("SPW1"));
        print(all());
        session.UndoToMark("delete");
        print(shown(label));
    )"),
              "Weld Label / Weld Labels true true 1\nSPW1 L=60.0 a] [b\nSPW1 L=100.0 a] [b\n0\nSPW1 L=100.0 a] [b\n");
}

// Where the weld has grown, its middle counts. The text of a symbol moves on its drawing, as the view shows it.
TEST_F(Labels, MoveAlongWithTheirWeld) {
    part("tee", tee_plates(100));
    // Both files shift the tee from its middle at 75, 40 by 33.7, -12.3 and 5.1. In the second the
    // web also grows by 23.4, and its middle goes along by half of that, so that its near end
    // stays at x = 58.7 in both: 108.7 - 50 and 120.4 - 61.7.
    for (const auto& [name, growth] : {std::pair{"moved", 0.}, {"grown", 23.4}})
        step(name, {block(108.7, 27.7, 150, 80, 5.1, 10), block(108.7 + growth / 2, 27.7, 100 + growth, 8, 15.1, 50)});
    script("fillet.js", "tee.prt 5 -o tee.prt");
    // The three annotations are a label with an origin of its own, a label placed by default and a
    // symbol in a view. For each, the job prints how far the origin and the leader's end have gone
    // since the start, as "before" is taken once and not renewed between the files. Labels follow
    // the middle of the grown weld, 33.7 + 11.7 = 45.4. The origin of the symbol lies on the
    // sheet, so its third number stays 0 while that of its leader's end is 5.1.
    EXPECT_EQ(job("tee.prt", R"(
        var above = labels([named("SPW1")], "a", function (b) { b.GetOrigin().SetOriginpoint(at(7.5, -40, 61)); });
        var all = above.concat(labels([named("SPW2")], "b"), draw([named("SPW1")], [threeViews()[2]]));
        function places() { return all.map(function (a) { return [a.GetOrigin(), leader(a).Point]; }); }
        var before = places();
        ["moved.step", "grown.step"].forEach(function (file) {
            QVOpen.PlateCollection(part).Replace(file);
            QVOpen.Update.Run();
            places().forEach(function (now, i) {
                function way(p, k) { return xyz(at(p.X - before[i][k].X, p.Y - before[i][k].Y, p.Z - before[i][k].Z)); }
                print(now.map(way).join(", "));
            });
        });
    )"),
              "33.7 -12.3 5.1, 33.7 -12.3 5.1\n"
              "33.7 -12.3 5.1, 33.7 -12.3 5.1\n"
              "33.7 -12.3 0, 33.7 -12.3 5.1\n"
              "45.4 -12.3 5.1, 45.4 -12.3 5.1\n"
              "45.4 -12.3 5.1, 45.4 -12.3 5.1\n"
              "33.7 -12.3 0, 33.7 -12.3 5.1\n"); // its leader ends at the end of the weld, and the text goes with it
}

TEST_F(Labels, NameDatumsToo) {
    weld_the_tee();
    script("datum.js", "tee.prt O2/F.6 20,10,10 -o tee.prt");
    // A name after the text limits the labels to that feature. The runs below go without -o, so
    // none of them leaves a label behind for the next.
    EXPECT_EQ(script("label.js", "tee.prt '[Datum Type] [ID]' DAT1 -o tee.prt"), "Datum Surface DAT1\n");
    EXPECT_EQ(script("label.js", "tee.prt '[ID]'"), "SPW1\nDAT1\n");
    // A feature that lacks the attribute is passed over with a message, and the others still get
    // their labels.
    EXPECT_EQ(script("label.js", "tee.prt '[Datum Type]'"), "Datum Surface\nleft SPW1: no such attribute\n");
    // A range may reach past the names that exist: of SPW1 to SPW4 there is one weld, and the
    // datum stays out.
    EXPECT_EQ(script("label.js", "tee.prt '[ID]' SPW1-SPW4"), "SPW1\n");
    // Labels of datums are kept in a group of their own, apart from the "Weld Labels" of the first
    // test.
    EXPECT_EQ(job("tee.prt", "print(annotations.GetContents()[0].GetGroup().GetName());"), "Datum Labels\n");
}

TEST_F(Labels, ShowLengthsInTheUnitsOfTheirPart) {
    weld_the_tee("--inch", "0.2");
    // The web is still 100 mm long, and 100 / 25.4 = 3.937 with three decimals.
    EXPECT_EQ(script("label.js", "tee.prt '[0.3@Segment Length]'"), "3.937\n");
}

TEST_F(Labels, ReplaceWhatStandsInBrackets) {
    weld_the_tee();
    // A value is put in as it is and not searched for brackets again, so the inspector "[ID]" is
    // shown literally. A format rounds the number 120.456 to 120 but leaves a text such as the ID
    // alone. Empty brackets vanish and a lone one stays. A plain < is harmless, whereas "<X@"
    // without its end empties the whole text, and a reference to nothing shows a question mark.
    // Once its attribute is deleted, the first label is left empty.
    EXPECT_EQ(job("tee.prt", R"(
        var weld = named("SPW1");
        weld.SetUserAttribute("Inspector", "[ID]");
        weld.SetRealUserAttribute("Current", 120.456);
        ["[Inspector]", "[Current] [0.0@Current] [0.2@ID]", "[]x[", "a < b", "a <X@b", "[<@ID>]", "<X@nothing>"].forEach(function (text) {
            print(shown(labels([weld], text)[0]));
        });
        weld.DeleteUserAttribute("Inspector");
        print(shown(annotations.GetContents()[0]));
    )"),
              "[ID]\n120.456 120 SPW1\nx[\na < b\n\n\n?\n\n");
}

// Such as the result of a check that is yet to run.
TEST_F(Labels, ShowAnAttributeThatComesLater) {
    weld_the_tee();
    part("bare", tee_plates(103.7));
    script("joints.js", "bare.prt -o bare.prt");
    // Both scripts below look up the weld afresh, since each is a run of its own on the saved
    // part.
    const std::string find_weld = basics() + tools + steps + "var weld = QVOpen.Weld.Inventory.GetWelds(part)[0];";
    // Here the label is made directly through labels(). The label.js of the application would
    // refuse an attribute that no weld has, as AreMadeOnceAndTakenAway shows.
    write("label.js", find_weld + "labels([weld.Objects[0]], 'ok:[Checked]');");
    for (const auto& [file, bearer] :
         {std::pair<std::string, std::string>{"tee.prt", "Weld"}, {"bare.prt", "Objects[0]"}}) {
        // The label is saved before the attribute exists, so its link to the missing title has to
        // survive in the file.
        seam("run label.js " + file + " -o " + file);
        EXPECT_HOLDS(listing(file), "\"ok:\"");
        // The script is written anew for each file, because the attribute goes on the weld itself
        // in the tee and on its first object in the part that has a joint but no weld.
        write("check.js", find_weld + "weld." + bearer + ".SetUserAttribute('Checked', 'Yes');");
        seam("run check.js " + file + " -o " + file);
        // Setting the attribute is enough; the label is not made again.
        EXPECT_HOLDS(listing(file), "\"ok:Yes\"");
    }
}

// Each says "Checked" once it is checked, whatever capitals somebody has typed.
TEST_F(Labels, FollowATitleInOtherCapitalsThatOnlyAnotherWeldHas) {
    weld_the_tee();
    script("fillet.js", "tee.prt O2/F.6 O3/F.3 3.7 -o tee.prt");
    const auto check = [&](const std::string& name) {
        job("tee.prt", "named('" + name + "').SetUserAttribute('Checked', 'Yes');");
        // A job leaves its part in out.prt. Copying that back over tee.prt lets the next script
        // see the attribute, and without overwrite_existing the copy would fail on the file that
        // is there.
        std::filesystem::copy(dir / "out.prt", dir / "tee.prt", std::filesystem::copy_options::overwrite_existing);
    };
    check("SPW1");
    // The text is accepted because SPW1 has the title, in other capitals. SPW2 lacks it, so its
    // label shows nothing in that place for now.
    EXPECT_EQ(script("label.js", "tee.prt '[ID] [checked]' -o tee.prt"), "SPW1 Yes\nSPW2 \n");
    check("SPW2");
    // The label of SPW2 was made from "[checked]" before that weld had any such title, and yet it
    // has to find "Checked".
    EXPECT_HOLDS(listing("tee.prt"), "\"SPW2 Yes\"");
}

TEST_F(Labels, WithTheTextOfAnotherShowTheirOwnWeld) {
    weld_the_tee();
    script("fillet.js", "tee.prt O2/F.6 O3/F.3 3.7 -o tee.prt");
    // The text read back from the first label, given to the second weld, tells the values of the
    // second: a leg of 3.7 and not 5.0. The builder is destroyed without a commit, as it serves
    // for reading alone. Once SPW1 is removed, the same text is refused with 670156, so it has to
    // be used while its first weld exists.
    EXPECT_EQ(job("tee.prt", R"(
        var first = labels([named("SPW1")], "leg [0.1@First Leg] of [ID]")[0], b = manager.CreateWeldLabelBuilder(first);
        var text = b.GetText().GetEditorText()[0];
        b.Destroy();
        print(shown(first), shown(labels([named("SPW2")], text)[0]));
        remove(named("SPW1"));
        print(code(function () { labels([named("SPW2")], text); }));
    )"),
              "leg 5.0 of SPW1 leg 3.7 of SPW2\n670156\n");
}

TEST_F(Labels, KeepTheirPlaneAndStyleAndCanBeEdited) {
    weld_the_tee();
    // UserDefined has to come before LastUserDefined in the list, because the latter takes over
    // the system set last. The normal of that system is Y x (-0.6, 0, 0.8) = (0.8, 0, 0.6).
    // Without a system, UserDefined fails on commit and the count stays at 6. The edit then
    // returns the same label, with its text, height 7 and colour 36 kept though the builder was
    // not told them again, and a reopened builder remembers that the leader was left out.
    EXPECT_EQ(
        job("tee.prt", R"(
        var weld = named("SPW1"), own = csys(Y, at(-0.6, 0, 0.8));
        ["XYPlane", "XZPlane", "YZPlane", "ModelView", "UserDefined", "LastUserDefined"].forEach(function (type) {
            var label = labels([weld], "a", function (b) {
                b.SetPlanetype(Planes[type]);
                if (type == "UserDefined") b.SetUsercsys(own);
            })[0];
            print(label.GetPlane().Method, normal(label));
        });
        var b = manager.CreateWeldLabelBuilder(null);
        b.GetObjects().Set([weld]);
        b.SetPlanetype(Planes.UserDefined);
        print(code(function () { b.Commit(); }), all());
        b.Destroy();

        var label = labels([weld], "[ID]", function (b) { b.GetStyle().SetTextheight(7); b.GetStyle().SetColor(36); })[0];
        b = manager.CreateWeldLabelBuilder(label);
        b.SetIncludeleader(false);
        b.GetOrigin().SetOriginpoint(at(1, 2, 3));
        print(finishAll(b)[0] === label, shown(label), label.GetLeaders().length, xyz(label.GetOrigin()), label.GetTextheight(),
              label.GetTextcolor(), all());
        b = manager.CreateWeldLabelBuilder(label);
        print(b.GetIncludeleader());
        b.Destroy();
    )"),
        "0 0 0 1\n1 0 -1 0\n2 1 0 0\n3 0 0 1\n4 0.8 0 0.6\n4 0.8 0 0.6\n670156 6\ntrue SPW1 0 1 2 3 7 36 7\nfalse\n");
}

TEST_F(Labels, AreTurnedAndPlacedAlikeWhenTheyAreMadeAndEdited) {
    weld_the_tee();
    // The plane can be set by its type or through the plane of the origin, and whichever comes
    // last counts. The number before each line is the type that a newly opened builder reports: 2
    // after YzPlane was set through the origin, 5 after a user's own system, which an edit without
    // changes keeps. The origin stays at 7 8 9.5 in edits that don't name it, and the leaders stay
    // two until addLeader appends a third. Asking for UserDefined without handing over a system is
    // refused in an edit too.
    EXPECT_EQ(job("tee.prt", R"(
        var weld = named("SPW1"), own = csys(Y, at(-0.6, 0, 0.8)), Method = QVOpen.Annotations.PlaneBuilder.PlaneMethodType;
        function byOrigin(b) {
            b.GetOrigin().GetPlane().SetPlanemethod(Method.YzPlane);
            b.GetOrigin().SetOriginpoint(at(7, 8, 9.5));
        }
        function addLeader(b) {
            var further = annotations.CreateLeaderData();
            further.GetLeader().Pick(part.GetBodies()[0].GetFaces()[0], null, at(0, 40, 5));
            b.GetLeader().GetLeaders().Append(further);
        }
        function byType(type) {
            return function (b) {
                b.SetPlanetype(Planes[type]);
                if (type == "UserDefined") b.SetUsercsys(own);
            };
        }
        function tell(label) { print(normal(label), "at", xyz(label.GetOrigin()), "with", label.GetLeaders().length); }
        var label = labels([weld], "a", function (b) { byOrigin(b); addLeader(b); })[0];
        tell(label);
        [byType("XZPlane"), byType("UserDefined"), function () {}, byOrigin, byType("XYPlane"), addLeader].forEach(function (settle) {
            var b = manager.CreateWeldLabelBuilder(label), before = b.GetPlanetype();
            settle(b);
            finishAll(b);
            print(before);
            tell(label);
        });
        var b = manager.CreateWeldLabelBuilder(label);
        b.SetPlanetype(Planes.UserDefined);
        print(code(function () { b.Commit(); }));
    )"),
              "1 0 0 at 7 8 9.5 with 2\n"
              "2\n0 -1 0 at 7 8 9.5 with 2\n"
              "1\n0.8 0 0.6 at 7 8 9.5 with 2\n"
              "5\n0.8 0 0.6 at 7 8 9.5 with 2\n"
              "5\n1 0 0 at 7 8 9.5 with 2\n"
              "2\n0 0 1 at 7 8 9.5 with 2\n"
              "0\n0 0 1 at 7 8 9.5 with 3\n670156\n");
}

TEST_F(Labels, OfAWeldInATurnedComponentLieInItsPart) {
    // The leg is given in inches, 0.1968503937 x 25.4 = 5 mm, while the frame below is in
    // millimetres.
    weld_the_tee("--inch", "0.1968503937");
    // The component is turned a quarter about Z and raised by 100, so a point x, y, z of the tee
    // lies at -y, x, z + 100 in the frame.
    write("frame.js", R"(
        var p = QVOpen.PartCollection.Create("frame.prt", QVOpen.Part.Units.Millimeters);
        QVOpen.Assemblies.ComponentAssembly(p).AddComponent("tee.prt", "tee", {X: 0, Y: 0, Z: 100}, {X: 0, Y: 1, Z: 0}, {X: -1, Y: 0, Z: 0});
        p.Save();)");
    seam("run frame.js");
    // The system Y, Z is given in the frame and has the normal X there, which is 0 -1 0 in the
    // tee, where the label lies. That is why the frame itself counts 0 annotations after it and 1
    // after the symbol. The symbol ends at 46.5, 12.5 of the weld's section, which the turn takes
    // to X = -46.5 and Z = 112.5.
    write("job.js", basics() + tools + steps + R"(
        var body = part.GetComponents()[0].GetBodies()[2], own = csys(Y, Z);
        try { labels([body], "x", function (b) { b.SetPlanetype(Planes.UserDefined); }); } catch (e) { print(e.code); }
        var label = labels([body], "[ID]", function (b) { b.SetPlanetype(Planes.UserDefined); b.SetUsercsys(own); })[0];
        print(shown(label), normal(label), all(), QVOpen.find("") === part);

        var symbol = draw([body], threeViews()), end = leader(symbol);
        print(end.View.GetName(), round(end.Point.X), round(end.Point.Z), end.Object.GetBody() === body, all());
    )");
    const Outcome o = seam("run job.js frame.prt -o frame.prt");
    EXPECT_EQ(o.out, "670156\nSPW1 0 -1 0 0 true\nY -46.5 112.5 true 1\n") << o.err;
    // The symbol in the frame gives the leg in the frame's millimetres.
    EXPECT_HOLDS(listing("frame.prt"), "sign Fillet  leg 5  leg 5");

    write("delete.js", R"(
        QVOpen.Update.LogForDeletion(QVOpen.Features.FeatureCollection(QVOpen.find("")).GetContents().filter(function (f) {
            return f.GetName() == "SPW1";
        }));)");
    // The weld is deleted in the tee alone. The frame finds it gone when it is next opened, and
    // keeps the symbol as retained.
    seam("run delete.js tee.prt -o tee.prt");
    EXPECT_HOLDS(listing("frame.prt"), "plane XY  retained");
}

// A fillet on either side of the web is that of the joint, whose own curve lies on one of them. A bar has one joint all
// round.
TEST_F(Labels, LeaveOutJointsThatHaveTheirWeld) {
    part("tee", tee_plates(103.7));
    part("post", {block(75, 40, 150, 80, 0, 10), block(75, 40, 31.3, 27.9, 10, 50)});
    for (const std::string name : {"tee", "post"}) script("joints.js", name + ".prt -o " + name + ".prt");
    const struct { const char *name, *face; } welded[] = {{"tee", "O3/F.3"}, {"tee", "O3/F.4"}, {"post", "O3/F.4"}};
    for (const auto& [name, face] : welded) {
        // Each case starts from the part with its joint and writes to welded.prt, so that no
        // fillet is carried over into the next case.
        script("fillet.js", std::string(name) + ".prt O2/F.6 " + face + " 4.3 -o welded.prt");
        EXPECT_EQ(script("label.js", "welded.prt '[ID]'"), "SPW1\n") << name << " " << face;
        // A joint that is asked for by name gets its label in spite of its weld.
        EXPECT_EQ(script("label.js", std::string("welded.prt '[ID]' ") + name + "_0"), std::string(name) + "_0\n");
    }
    script("fillet.js", "tee.prt 4.3 -o tee.prt");
    EXPECT_EQ(script("symbols.js", "tee.prt"), "SPW1 SPW2  Fillet T-Joint  in Right\n");
    EXPECT_EQ(script("symbols.js", "tee.prt tee_0"), "tee_0  Joint  in Right\n");

    part("bevelled", tee_plates(103.7));
    // The order matters: the bevel and the groove both refer to the joint bevelled_0, which the
    // first step creates, and each step reads what the one before it has saved.
    for (const char* step :
         {"joints.js bevelled.prt", "bevel.js bevelled.prt bevelled_0 43 2.1 0", "groove.js bevelled.prt bevelled_0"})
        seam("run " + in_tree("app/scripts/") + step + " -o bevelled.prt");
    EXPECT_EQ(script("label.js", "bevelled.prt '[ID]'"), "SPW1\n");
}

TEST_F(Labels, AreMadeOnceAndTakenAway) {
    weld_the_tee();
    EXPECT_EQ(script("label.js", "tee.prt 'L=[0.1@Segment Length]|[ID]' -o tee.prt"), "L=100.0 | SPW1\n");
    const Outcome again = seam("run " + in_tree("app/scripts/label.js") + " tee.prt 'L=[0.1@Segment Length]|[ID]'");
    EXPECT_EQ(again.out + again.err, "left SPW1: this label already\n"); // and nothing to be saved
    // The volume is that of a triangle with two legs of 5 along 100: 5 x 5 / 2 x 100 = 1250.
    EXPECT_EQ(
        script("label.js", "tee.prt '[0.2@Length] [Type]|[Volume] [Connected parts]'"), // as in the table of welds
        "100.00 Fillet T-Joint | 1250 tee, tee\n");
    // One unknown attribute refuses the whole text, although [ID] could be filled in. The message
    // lists the titles there are.
    const Outcome refused =
        seam("run " + in_tree("app/scripts/label.js") + " tee.prt '[ID] A=[0.1@Amperes]' -o tee.prt");
    EXPECT_EQ(refused.status, 1);
    EXPECT_HOLDS(refused.err, "no weld has the attribute Amperes, only Connected Part 1, ");
    // For a title that resembles a known one, the message gives the whole text back with the right
    // title, ready to be used.
    EXPECT_HOLDS(seam("run " + in_tree("app/scripts/label.js") + " tee.prt '[ID] a[0.1@Leg]'").err,
                 "'[ID] a[0.1@First Leg]'");
    EXPECT_EQ(script("label.js", "tee.prt inspect -o tee.prt"), "inspect\n");
    const std::string listed = listing("tee.prt");
    // The 7 is the length of "\nlabel ", so both positions are those of names. Had there been one
    // label only, npos + 7 would wrap round to 6, and the search below would find that label again
    // and fail.
    const std::size_t first = listed.find("\nlabel ") + 7, second = listed.find("\nlabel ", first) + 7;
    // Two labels are all there is, so neither the repeated nor the refused texts have left one in
    // the part.
    EXPECT_EQ(listed.find("\nlabel ", second), listed.npos) << listed;
    const std::string name = listed.substr(first, listed.find(' ', first) - first);
    EXPECT_EQ(script("delete.js", "tee.prt " + name + " -o tee.prt"), "deleted " + name + "\n");
    EXPECT_EQ(listing("tee.prt").find("L=100.0"), std::string::npos);
    EXPECT_HOLDS(listing("tee.prt"), "inspect");
}

TEST_F(Labels, AndSymbolsOfADeletedWeldAreForTheNextOne) {
    weld_the_tee();
    // The apostrophe and the spaces have to come back properly quoted in the command that
    // delete.js prints.
    script("label.js", "tee.prt \"[ID] is mine, it's [0.1@Segment Length] long\" -o tee.prt");
    script("symbols.js", "tee.prt -o tee.prt");
    const std::string told = script("delete.js", "tee.prt SPW1 -o tee.prt");
    const std::size_t label = told.find("/label.js "), symbol = told.find("/symbols.js ");
    // A command that is missing gives npos, which is greater than any size, so this tells at once
    // that both are there and in order. The cuts below rely on it.
    ASSERT_TRUE(label < symbol && symbol < told.size()) << told;
    script("fillet.js", "tee.prt 5 -o tee.prt"); // one on each side
    // What follows "/label.js ", ten characters, up to the end of the line is run as it was
    // printed. The number of the deleted weld is not used again, so the new ones are SPW2 and
    // SPW3.
    EXPECT_EQ(script("label.js", told.substr(label + 10, told.find('\n', label) - label - 10)),
              "SPW2 is mine, it's 100.0 long\nSPW3 is mine, it's 100.0 long\n");
    EXPECT_EQ(script("symbols.js", told.substr(symbol + 12, told.find('\n', symbol) - symbol - 12)),
              "SPW2 SPW3  Fillet T-Joint  in Right\n");
}

// Of two plates edge to edge, one bears a web. The groove between them has no leg, which the label of the fillet tells.
TEST_F(Labels, OfAnotherKindOfWeldAreNotMissedAndFitTheNextOne) {
    // The first plate ends at 75 + 75 = 150, where the third begins: 190.3 - 40.3.
    part("deck", {block(75, 40, 150, 80, 0, 10), block(75, 40, 103.7, 8, 10, 50), block(190.3, 40, 80.6, 80, 0, 10)});
    script("fillet.js", "deck.prt O2/F.6 O3/F.4 4.3 -o deck.prt");
    const auto weld_groove = [&] { script("groove.js", "deck.prt O2/F.6 O4/F.6 v 5.1 60 -o deck.prt"); };
    weld_groove();
    // The groove is not passed over for want of a leg, since the fillet has one; the place stays
    // empty.
    EXPECT_EQ(script("label.js", "deck.prt '[ID] a[0.1@First Leg]' -o deck.prt"), "SPW1 a4.3\nSPW2 a\n");
    // The first label.js command in a message is run, whether it was printed by a deletion or by a
    // refusal.
    const auto label_as_told = [&](const std::string& told, const char* result) {
        const std::size_t from = told.find("/label.js ") + 10;
        EXPECT_EQ(script("label.js", told.substr(from, told.find('\n', from) - from)), result) << told;
    };
    const std::string deleted = script("delete.js", "deck.prt SPW2 -o deck.prt");
    weld_groove();
    label_as_told(deleted, "SPW3 a\n");

    // Now no weld has a leg. The first command says so, and names one that goes.
    script("delete.js", "deck.prt SPW3 -o deck.prt");
    const std::string all_deleted = script("delete.js", "deck.prt SPW1 -o deck.prt");
    weld_groove();
    const std::size_t from = all_deleted.find("label.js ");
    // Run without script(), as a failure is expected here and its status and message are needed.
    const Outcome refused =
        seam("run " + in_tree("app/scripts/") + all_deleted.substr(from, all_deleted.find('\n', from) - from));
    EXPECT_EQ(refused.status, 1);
    label_as_told(refused.err, "SPW4 a\n");
}
