// What the commands, the validator and the builders do alike for all kinds of weld.
#include "tests/jobs/every_kind.h"
#include <regex>

// The test takes two runs. The first makes the welds, and the second opens the saved part, edits
// the kinds in the order of editors and lets a handler note which command is at work. A commit
// adds one name, so the expected line also fixes that order. The word "new" would turn up in it if
// an edit had made a feature instead of changing the one it was given.
TEST_F(EveryKind, ReportsItsEditUnderTheNameOfItsCommand) {
    // The kind is stored in the part as an attribute because the variable made does not outlive
    // this run. The second script fills its own made from it and keeps the first feature it meets
    // of a kind.
    welded(editors() + R"(for (var kind in editors) made[kind].SetUserAttribute("Test", kind);)");
    write("edits.js", editors() + R"(
        var W = QVOpen.Weld, part = QVOpen.find(""), made = {}, heard = [];
        function builders() { return W.WeldManager(part); }
        QVOpen.Features.FeatureCollection(part).GetContents().forEach(function (f) {
            var kind = f.GetUserAttribute("Test");
            made[kind] = made[kind] || f;
        });
        W.CustomManager.AddModifyFeatureHandler(function (command) {
            var names = W.WeldObjectBuilder.CommandName;
            for (var name in names) if (names[name] === command.GetCommandUsed()) heard.push(name);
            if (command.GetFeatureInformation().some(function (f) { return f.IsNewlyCreated; })) heard.push("new");
        });
        for (var kind in editors) editor(kind).Commit();
        print(heard.join(" "));
    )");
    const Outcome o = seam("run edits.js out.prt");
    EXPECT_EQ(o.out, "Joint Fillet Transform UserDefined Bead Fill PlugSlot DatumPin SurfaceWeld WeldPointWizard "
                     "Jointmark WeldPoint Groove Compound\n")
        << o.err;
}

// A kind is printed when the manager's contents do not hold its weld, so the three names are the
// exceptions. The filtered array is printed as one value, hence the commas without blanks.
TEST_F(EveryKind, IsListedByTheManagerUnlessItBelongsToTheStructure) {
    EXPECT_EQ(welded(R"(
        print(Object.keys(made).filter(function (kind) { return builders().GetContents().indexOf(made[kind]) < 0; }));
    )"),
              "joint,surface,compound\n");
}

TEST_F(EveryKind, IsPrintedAlikeAfterLoadingAndAfterTheReplay) {
    // Whatever comes before the heading is cut off, so that it cannot upset the comparison.
    // Without the heading find gives npos and substr throws, and so two outputs that both lack the
    // list do not pass as equal.
    const auto welds_in = [](const std::string& all) { return all.substr(all.find("Weld Objects Info")); };
    const std::string fresh = welds_in(welded("QVOpen.Test.Welds.Print(0x3FFF, 0.0254, 0.01, false);"));
    // These pieces are looked for first because the comparison below would also hold for two lists
    // that both leave them out.
    for (const char* piece :
         {"SPW17 Attributes Info", "GetDatumType", "\"Symbol\"", "Curve Child Attributes", "ObjectFont.Solid"})
        EXPECT_HOLDS(fresh, piece);
    // The blank before each file name parts it from the path of the script.
    for (const char* file : {" out.prt", " again.prt"})
        EXPECT_EQ(welds_in(seam("run " + in_tree("app/scripts/validate.js") + file).out), fresh) << file;
}

// The builder is opened first and its weld removed under it, so that Commit meets the loss in the
// middle of an edit. The kinds go from the last to the first, and the builder is destroyed after
// the failed Commit too.
TEST_F(EveryKind, HasABuilderThatSaysWhenTheWeldIsGone) {
    EXPECT_EQ(welded(editors() + R"(
        Object.keys(editors).reverse().forEach(function (kind) {
            var b = editor(kind);
            remove(made[kind]);
            same(kind, code(function () { b.Commit(); }), 670156);
            b.Destroy();
        });
    )"),
              "");
}

// The values go back through the setters just as the getters gave them, which must raise nothing,
// and the commit must then leave the bodies where they were. The state is taken before that
// commit, as there is nothing to compare with afterwards.
TEST_F(EveryKind, HasABuilderThatTakesBackAllItsPropertiesAsTheyAre) {
    EXPECT_EQ(welded(editors() + R"(
        function state(weld) {
            return weld.GetBodies().map(function (b) { return [round(b.GetVolume()), xyz(b.GetCentroid())]; });
        }
        for (var kind in editors) {
            var b = editor(kind), before = state(made[kind]);
            same(kind, code(function () { QVOpen.setProperties(b, QVOpen.getProperties(b)); }), 0);
            finish(b);
            same(kind, state(made[kind]), before);
        }
    )"),
              "");
}

// Those that it names only count with others that are off here, or are for dialogs.
TEST_F(EveryKind, KeepsWhatAnEditHasSetForTheNextOne) {
    // isForgotten tries one property at a time: it changes it, commits, opens a second builder and
    // compares. A size grows by 0.5, a boolean is flipped and a plain number grows by 1; values of
    // other types are passed over. When the commit throws, wanted goes back to null and the
    // property does not count as forgotten. The undo mark gives the next property the same weld to
    // start from. Words such as "bead Pathlist" name a kind and a list, whose first entry is then
    // tried in place of the builder.
    EXPECT_EQ(welded(editors() + R"(
        function valueOf(b, name) {
            var v = b["Get" + name]();
            return v && v.GetExpression ? v.GetExpression().GetValue() : v && v.SetFormula ? v.GetValue() : v;
        }
        function hasChanged(b, name) {
            var v = b["Get" + name](), size = v && v.GetExpression ? v.GetExpression() : v;
            if (size && size.SetFormula) size.SetFormula(size.GetValue() + 0.5);
            else if (b["Set" + name] && typeof v === "boolean") b["Set" + name](!v);
            else if (b["Set" + name] && typeof v === "number") b["Set" + name](v + 1);
            else return false;
            return true;
        }
        function settings(b, list) { return list ? b["Get" + list]().GetContents()[0] : b; }
        function isForgotten(kind, list, name) {
            var b = editor(kind), wanted = null;
            session.SetUndoMark(true, "edit");
            try {
                if (hasChanged(settings(b, list), name)) {
                    wanted = valueOf(settings(b, list), name);
                    b.Commit();
                }
            } catch (e) { wanted = null; } // the weld cannot be made so
            b.Destroy();
            b = editor(kind);
            var found = valueOf(settings(b, list), name);
            b.Destroy();
            session.UndoToMark("edit");
            return wanted !== null && found !== wanted;
        }
        ["bead", "bead Pathlist", "bead Sizelist", "fill", "plug", "pin", "surface", "groove", "transform", "mark"].forEach(function (words) {
            var kind = words.split(" ")[0], list = words.split(" ")[1], some = editor(kind), names = [];
            for (var getter in settings(some, list)) if (/^Get/.test(getter)) names.push(getter.slice(3));
            some.Destroy();
            print(words + ": " + names.filter(function (name) { return isForgotten(kind, list, name); }).join(" "));
        });)"),
              "bead: \nbead Pathlist: \nbead Sizelist: \nfill: Subdivideregion Extenddistance "
              "Changevieworientation\nplug: \npin: \nsurface: \n"
              "groove: Isrootopening Isrootpenetration Rootopening Rootpenetration Secondpenetrationdepth "
              "Recreatedeletedwelds Method Numberofwelds Segmentlength Spacing Usefillin\ntransform: Associative\n"
              "mark: Reusefeaturesmethod Translatex Translatey Translatez Projectiondirectionoption Connectedpaneltype "
              "Showworkcsys\n");
}

// Suppressing, updating and committing may all fail here, so they run inside code(), which keeps
// one failure from ending the script. What counts is that the last line is still reached.
TEST_F(EveryKind, HasABuilderThatSurvivesTheLossOfAllPlates) {
    EXPECT_HOLDS(welded(editors() + R"(
        features().GetContents().forEach(function (f) { code(function () { f.Suppress(); }); });
        code(function () { QVOpen.Update.Run(); });
        for (var kind in editors) code(function () { editor(kind).Commit(); });
        print("done");
    )"),
                 "done");
}

// The script holds made.spot from before the conversion, and that same object has to answer to a
// method of the new kind. The contents are listed in between for the effect of the call alone, as
// the result is dropped.
TEST_F(EveryKind, HasTheMethodsOfItsNewKindOnceConverted) {
    EXPECT_EQ(welded(R"(
        W.CustomManager.ConvertLegacy();
        features().GetContents();
        print(typeof made.spot.GetPointMarker());
    )"),
              "number\n");
}

// Each builder is offered the welds of the other kinds. A refusal passes if it speaks of the
// expected class or names the builder that edits the weld; other messages are printed. The table
// own is filled before the pattern builder joins editors, so it names no weld as belonging to that
// one. The undefined entry has no builder in own either, so its refusal has to name the expected
// class.
TEST_F(EveryKind, IsRefusedByTheBuildersOfOtherKindsWhichNameItsOwn) {
    EXPECT_EQ(welded(editors() + R"(
        var own = {other: editors.fillet};
        Object.keys(editors).forEach(function (kind) { own[kind] = editors[kind]; });
        editors.pattern = "CreateEasyPatternBuilder";
        made.misspelt = undefined; // which is no null
        Object.keys(editors).forEach(function (kind) {
            var taken = Object.keys(made).filter(function (other) {
                if (other === kind) return false;
                try {
                    builders()[editors[kind]](made[other]).Destroy();
                    return true;
                } catch (e) {
                    if (!/expected QVOpen/.test(e.message) && e.message.indexOf(own[other] + " edits it") < 0)
    print(e.message);
}
});
if (taken.length) print(kind, "takes", taken.join(" "));
});
    )"),
              "fillet takes other\n"); // which is a fillet too
}

// Without a point the values of the first one stay 0. The seed faces follow from the picked ones.
TEST_F(Scripted, EachBuilderReadsWhatWasWritten) {
    for (const char* units : {"", " --inch"}) {
        seam("new " + tee + " tee.prt" + units);
        std::string wrong = run("tee.prt", read(in_tree("tests/jobs/manager/properties.js")));
        // The known lines are taken out together with their line ends, so that an empty text is
        // left if there was nothing else. A further mismatch stays in wrong and is shown with the
        // units.
        wrong = std::regex_replace(wrong,
                                   std::regex("(WeldPointBuilder.(SequenceNumber|PointsGuideDistance): 0, not 1|"
                                              "FilletBuilder.Seedface[12]: 671119)\n"),
                                   "");
        EXPECT_EQ(wrong, "") << units;
        // The part is made under the same name in both rounds, so the metric one has to go before
        // the one in inches.
        std::filesystem::remove(dir / "tee.prt");
    }
}

// The builders call their plane either Plane or MirrorPlane, and the script asks the properties
// which it is. It first checks that the plane was taken, since a builder that ignored it would
// seem to have forgotten it after the deletion.
TEST_F(Scripted, EachBuilderForgetsAPlaneThatIsDeleted) {
    seam("new " + tee + " tee.prt");
    EXPECT_EQ(run("tee.prt", R"(
        var manager = QVOpen.Weld.WeldManager(part);
        ["WeldPoint", "Jointmark", "PointMark", "Transform", "DatumSurface"].forEach(function (kind) {
            var b = manager["Create" + kind + "Builder"](null), plane = QVOpen.PlaneCollection(part).CreatePlane(O, Z);
            var name = "MirrorPlane" in QVOpen.getProperties(b) ? "MirrorPlane" : "Plane";
            QVOpen.setProperty(b, name, plane);
            if (QVOpen.getProperty(b, name) !== plane) print(kind, "has not taken it");
            remove(plane);
            if (QVOpen.getProperty(b, name)) print(kind, QVOpen.getProperty(b, name));
        });)"),
              "");
}

// The two values of a pin length do not convert into each other: 0.2 inch is 5.08 mm and not 4. A
// builder that took the value for the other units and converted it would thus be noticed.
TEST_F(Scripted, EachBuilderStartsWithTheLengthsForTheUnitsOfThePart) {
    write("site.txt", R"(
Weld_BeadRectangleMetricSizes_MU += Sizes
Weld_BeadRectangleMetricSizes_MU += 2 7 4 4 5 5 6 6 8 8
Weld_BeadRectangleEnglishSizes_EU += Sizes
Weld_BeadRectangleEnglishSizes_EU += 0.1 0.3 0.16 0.16 0.2 0.2 0.25 0.25 0.3 0.3
Weld_PinLocatorCustom0_SolidRadius_MU = 4
Weld_PinLocatorCustom0_SolidRadius_EU = 0.2
Weld_PinLocatorCustom0_AboveHeight_MU = 6
Weld_PinLocatorCustom0_AboveHeight_EU = 0.3
Weld_PinLocatorCustom0_BelowHeight_MU = 1
Weld_PinLocatorCustom0_BelowHeight_EU = 0.2
)");
    write("defaults.js", basics() + read(in_tree("tests/jobs/manager/defaults.js")));
    for (const std::string units : {"mm", "inch"}) {
        seam("new " + tee + ' ' + units + ".prt" + (units == "inch" ? " --inch" : ""));
        // The script is told the units as its argument. Output and errors are joined because
        // either of them means a failure.
        const Outcome o = seam("run defaults.js " + units + ".prt " + units + " --defaults site.txt -o out.prt");
        EXPECT_EQ(o.out + o.err, "") << units;
    }
}
