// The first minutes of a new user: what the program prints, and what it says at every wrong step.
#include "host/kernel/exchange.h"
#include "host/kernel/primitives.h"
#include "program.h"

// Drives the built program through its command line and compares exit status, printed text and
// files left with what a user should meet. A test mostly makes a part from a STEP file with new,
// runs a script on it, its own or one of app/scripts, and reads the result from the output or with
// show. The steps of a test build on each other's files, so their order matters. Expected numbers
// follow from the sizes of the plates, which the kernel takes in metres and the listings give in
// millimetres or inches.
TEST_F(Program, MakesAPartOfAStepFileAndShowsItUnderTheNamesThatScriptsUse) {
    const Outcome made = seam("new " + tee + " tee.prt");
    EXPECT_EQ(made.status, 0) << made.err;
    EXPECT_NE(made.out.find("O2  solid  120000 mm3"), std::string::npos) << made.out;
    EXPECT_NE(made.out.find("O3/F.4       plane           5000 mm2  middle 75 44 35  normal 0 1 0"), std::string::npos)
        << made.out;
    EXPECT_EQ(seam("show tee.prt").out, made.out);

    // What follows the part on the command line arrives in args, without the option: here O3/F.4
    // and x. The face is a rectangle, hence 4 edges.
    write("face.js", "print(QVOpen.find(args[0]).GetEdges().length, args[1])");
    const Outcome ran = seam("run face.js tee.prt O3/F.4 x --journal again.js");
    EXPECT_EQ(ran.out, "4 x\n");
    EXPECT_EQ(ran.err, ""); // it only looked
    // The replay is given neither the face nor x, so the journal has to carry by itself what it
    // needs. Recording the replay must then give the same text again, or journals would drift with
    // each round.
    EXPECT_EQ(seam("run again.js tee.prt --journal twice.js").status, 0);
    EXPECT_EQ(read("twice.js"), read("again.js"));
}

TEST_F(Program, ListsWhatScriptsCanDoWithAClass) {
    const std::string fillet = seam("help FilletBuilder").out;
    for (const char* line : {"from QVOpen.Weld.WeldManager(QVOpen.find(\"\")).CreateFilletBuilder(feature), with null",
                             "= 6.25; in inch parts 0.246062\n", "EnumConstructionMethod  = Default\n",
                             "EnumContour: None, Convex, Flush, Concave\n"})
        EXPECT_NE(fillet.find(line), fillet.npos) << fillet;
    EXPECT_NE(seam("help ScCollector").out.find("from QVOpen.ScRuleFactory.CreateFaceRule(faces)"), fillet.npos);
    EXPECT_NE(seam("help SelectFeatureList").out.find("Add(object)"), fillet.npos);
    // The name is what a user types after help: a class with or without its namespace, a method,
    // an enumeration or one of its values, or a script with or without its ending. The line is one
    // piece of the answer, and where it ends in a line break nothing may follow it on that line.
    const struct {
        const char *name, *line;
    } cases[] = {
        {"CustomManager", "called as QVOpen.Weld.CustomManager.AddWeldJointHandler(handler)\n"},
        {"WeldManager", "called as QVOpen.Weld.WeldManager(QVOpen.find(\"\")).CreateWeldPointBuilder(weldPoint)\n"},
        {"Features.Feature", "QVOpen.Features.Feature\n"},
        {"GrooveBuilder", "QVOpen.Weld.GrooveBuilder: WeldGrooveBuilder makes and edits groove welds.\nIts own members "
                          "are only kept for old journals.\n"},
        {"GetCommittedObjects", "  GetCommittedObjects() of a QVOpen.Builder gives "},
        {"CreateWeldGroove1Builder", "GetGrooveangle               angle (Expression) "}, // of what it makes
        {"OnPathDimensionBuilder", "from GetStartdist() of a QVOpen.Weld.FilletBuilder\n"},
        {"JointmarkGuideBuilder", "GetEnddistance           length from the end (OnPathDimensionBuilder)    = 0\n"},
        {"WeldPointBuilder", "length (text)                                     = 12.5; in inch parts 0.5\n"},
        {"WeldTypes", " of a QVOpen.Weld.WeldJointBuilder\n"},
        {"WELD_GROOVE", "CreateWeldGroove1Builder"},
        {"Convex", "  QVOpen.Weld.FilletBuilder.EnumContour: None, Convex, Flush, Concave\n"},
        {"WeldFillBuilder", "Extenddistance and Changevieworientation have no effect."},
        {"WeldBeadPathBuilder", "Offsetinface counts to the left of the path"},
        {"PlatePairs", "QVOpen.Weld.PlatePairs.Corner: {Side: [QVOpen.QVObject], "},
        {"QVOpen.Weld.PlatePairs.Corner", "  QVOpen.Weld.PlatePairs.Corner: {Side: [QVOpen.QVObject], "},
        {"plug.js", "Fills every hole of a top face with a plug or slot weld:\n"},
        {"marks", "Lays point marks along the middle of an overlap:\n"},
    };
    for (const auto& c : cases) EXPECT_NE(seam(std::string("help ") + c.name).out.find(c.line), fillet.npos) << c.name;
}

TEST_F(Program, ShowsAFirstScriptThatRuns) {
    const std::string all = seam("help QVOpen").out;
    // Cuts the example out of the help text, from its first line to the next empty one. If the
    // start is not found, the search for the end begins at npos and fails too, so the one
    // assertion below covers both before substr could throw.
    const auto from = all.find("  var part"), to = all.find("\n\n", from);
    ASSERT_NE(to, all.npos);
    write("first.js", all.substr(from, to - from));
    seam("new " + tee + " tee.prt");
    const Outcome first = seam("run first.js tee.prt -o out.prt");
    EXPECT_EQ(first.err, "");
    EXPECT_EQ(first.out, "SPW1\n") << "the handler tells of the edit";
    EXPECT_NE(seam("show out.prt").out.find("Fillet T-Joint"), all.npos);
}

TEST_F(Program, SaysWhatIsWrongAndWhatToDo) {
    seam("new " + tee + " tee.prt");
    // The failing call stands on the second line, so that the message can be checked for the
    // place, bad.js:2.
    write("bad.js", "var a = 1;\nQVOpen.find('O99');");
    write("leg.js", "QVOpen.Weld.WeldManager(QVOpen.find('')).CreateFilletBuilder(null).SetFirstleg(5)");
    write("junk.step", "ISO-10303-21; nothing");
    write("junk.prt", "nothing");
    // Status 2 goes with a command line that is wrong in itself, 1 with a command that was
    // understood but could not be carried out. An empty text in says is found in any output, so
    // such a row checks the status alone.
    const struct {
        const char* arguments;
        int status;
        const char* says;
    } cases[] = {
        {"", 2, ""},
        {"weld tee.prt", 2, "There is no command weld"},
        {"new tee.step", 2, "The name of the new part is missing"},
        {"show tee.prt again", 2, "\"again\" is one argument too many"},
        {"show tee.prt -o x.prt", 2, "This command has no option -o"},
        {"show tee.prt --only C2", 1, "There is no component, body or weld C2"},
        {"run leg.js tee.prt", 1, "GetFirstleg().SetFormula(5)"},
        {"run bad.js -o", 2, "-o needs a file name"},
        {"run tee.prt bad.js", 2, "The script comes first, and then the part"},
        {"new none.step a.prt", 1, "There is no file none.step"},
        {"new junk.step a.prt", 1, "junk.step"},
        {"new junk.step tee.prt", 1, "tee.prt already: remove it first"},
        {"show none.prt", 1, "There is no part file"},
        {"run bad.js none.prt", 1, "scripts that make one take its name without \".prt\""},
        {"show junk.step", 1, "it is no part"},
        {"run bad.js junk.step", 1, " new junk.step junk.prt\n"},
        {"run bad.js tee.prt -o junk.prt", 1, "junk.prt is not replaced: it is no part"},
        {"run bad.js tee.prt -o junk", 2, "The name of a part ends with .prt, unlike \"junk\""},
        {"--help", 0, ""},
        {"help Weldment", 1, "no class Weldment"},
        {"run none.js tee.prt", 1, "none.js"},
        {"run fillet tee.prt O2 5", 1, "scripts/fillet.js: O2 is a plate"}, // one of the program's own
        {"run bad.js tee.prt -o out.prt", 1, "bad.js:2: error 670156"},
        {"run bad.js tee.prt --journal no/such/folder.js", 1, "no/such/folder.js cannot be written"},
    };
    for (const auto& c : cases) {
        const Outcome o = seam(c.arguments);
        EXPECT_EQ(o.status, c.status) << c.arguments;
        EXPECT_NE(o.err.find(c.says), std::string::npos) << c.arguments << ": " << o.err;
    }
    // Refused commands above named these files as their targets, so none of them may exist, not
    // even half written.
    for (const char* left : {"a.prt", "out.prt", "x.prt"}) EXPECT_FALSE(std::filesystem::exists(dir / left)) << left;
}

TEST_F(Program, ScriptsRefuseWhatWouldHangInTheAir) {
    seam("new " + tee + " tee.prt"); // a base 10 thick, and on its middle a web 8 thick
    // The calls pass through a shell, which is why names with brackets and bars are quoted. The 44
    // of the first row: the base reaches from y = 0 to 80 and the web from 36 to 44, so its far
    // side O3/F.4 lies 44 from the border at 0.
    const struct {
        const char *call, *says;
    } cases[] = {
        {"groove.js tee.prt O2/F.3 O3/F.4 v 4.3 45", "lie 44 apart"}, // the border of the base, and the web's far side
        {"groove.js tee.prt O2/F.6 O3/F.4 bevel 12.7 45", "12.7 deep, and its plates are 8 thick"},
        {"fillet.js tee.prt O2/F.6 O3 5", "O3 is a plate: name one of its faces, such as O3/F.1"},
        {"marks.js tee.prt O2/F.6 O3 Clinch 20", "O3 is a plate: name one of its faces"},
        {"measure.js tee.prt 'O2/E(F.3|F.6)' 'O2/E(F.3|F.6)' 20", "O2/E(F.3|F.6) is no face"},
        {"measure.js tee.prt O2/F.6 O2/F.3 20", "O2/F.3 is no edge: \"seam show"},
        {"attribute.js tee.prt C2 THICKNESS 10", "There is no object \"C2\""},
        {"attribute.js tee.prt O2 THICKNESS 10,5", "THICKNESS has to be a length above 0, not 10,5"},
        {"joints.js tee.prt -1.3", "from 0 up, not -1.3"},
        {"import.js tee.prt rows.csv none.txt", "there is no template none.txt"},
        {"datum.js tee.prt O2/F.6 10,20", "\"10,20\" has to be three numbers"},
        {"symbol.js tee.prt", "a part of its own"},
    };
    for (const auto& c : cases) {
        const Outcome o = seam("run " + in_tree("app/scripts/") + c.call);
        EXPECT_EQ(o.status, 1) << c.call;
        EXPECT_NE(o.err.find(c.says), std::string::npos) << c.call << ": " << o.err;
    }
}

TEST_F(Program, WeldsOfASubassemblyAreChangedInItsOwnFile) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    seam("new " + tee + " tee.prt");
    seam(scripts + "fillet.js tee.prt 4.7 -o tee.prt");
    seam(scripts + "assemble.js hull tee");
    // The weld was saved in tee.prt, which hull.prt holds as component C2. Each script has to
    // refuse and name that component instead of changing the weld from the assembly.
    for (const std::string change :
         {"delete.js hull.prt SPW2", "label.js hull.prt [ID] SPW2", "fillet.js hull.prt SPW2 6"}) {
        const std::string refused = seam(scripts + change).err;
        EXPECT_NE(refused.find("there is no weld SPW2 here: it lies in the file of C2\n"), refused.npos) << refused;
    }
    const std::string marked = seam(scripts + "attribute.js hull.prt C2-C3 THICKNESS 10").err;
    EXPECT_NE(marked.find("C2 belongs to a component"), marked.npos) << marked;
    EXPECT_NE(marked.find("/tee.prt part THICKNESS 10 -o "), marked.npos) << marked;
    // The point of a block is the middle of its base, so the bar reaches from x = 250 to 350 mm
    // and stays clear of the tee, whose base ends at 150.
    step("bar", {BV_BODY_create_solid_block({0.3, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.1, 0.02, 0.02)});
    seam("new bar.step bar.prt");
    seam(scripts + "assemble.js ship tee bar");
    const std::string both = seam(scripts + "attribute.js ship.prt C2-C3 GRADE S355").err; // a command for each file
    for (const char* file : {"/tee.prt part GRADE S355 -o ", "/bar.prt part GRADE S355 -o "})
        EXPECT_NE(both.find(file), both.npos) << both;
}

TEST_F(Program, MessagesStandBetweenWholeLines) {
    seam("new " + tee + " tee.prt");
    // 999 lines of 16 bytes make 15984 bytes, enough to show whether output that still waits in a
    // buffer is written before the message.
    write("lines.js", "for (var i = 0; i < 999; ++i) print('a line of words'); throw 'its end';");
    // The # comments out the redirection that in_shell appends. Both streams then share one pipe,
    // and the order in which they were written can be seen.
    const std::string told = seam("run lines.js tee.prt 2>&1 #").out;
    EXPECT_TRUE(told.ends_with("a line of words\nlines.js: its end\n")) << told.substr(told.size() - 99);
}

TEST_F(Program, TellsOfChangesThatAreNotSaved) {
    seam("new " + tee + " tee.prt");
    write("name.js", "QVOpen.find('O2').SetName('Base')");
    EXPECT_NE(seam("run name.js tee.prt").err.find("tee.prt was changed and not saved"), std::string::npos);
    // The run before left the file as it was, so this one makes the same change again, and saving
    // over its own input has to silence the message.
    EXPECT_EQ(seam("run name.js tee.prt -o tee.prt").err, "");
}

TEST_F(Program, CtrlCEndsAScriptAndSavesNothing) {
    seam("new " + tee + " tee.prt");
    // Without an end of its own, the script can be stopped only from outside. The pattern in
    // interrupt.sh looks at the last hexadecimal digit of the mask: SIGINT is signal 2 and has the
    // value 2 there, which is set in the digits 2, 3, 6, 7, a, b, e and f.
    write("endless.js", "for (;;) {}");
    // Once the program catches the signal (bit 1 of the mask), the script starts within moments.
    write("interrupt.sh", in_build("seam") +
                              " run endless.js tee.prt -o out.prt &\n"
                              "until grep -q 'SigCgt.*[2367abef]$' /proc/$!/status; do sleep 0.05; done\n"
                              "sleep 1; kill -INT $!; wait $!; echo $?");
    Outcome o;
    // An interactive bash has job control; without it, a process started with & would ignore
    // SIGINT from the beginning. The timeout keeps a program that does not react from blocking the
    // tests.
    const std::string command = "cd " + dir.string() + " && timeout 60 bash -i interrupt.sh > out 2> err";
    // This is the status of the last command in interrupt.sh, an echo: 0 means that the shell got
    // to its end in time and says nothing about the program.
    EXPECT_EQ(std::system(command.c_str()), 0);
    // A shell reports a process ended by a signal as 128 plus its number, and 128 + 2 is 130.
    EXPECT_NE(read("out").find("130\n"), std::string::npos) << read("out") << read("err"); // by the signal
    EXPECT_FALSE(std::filesystem::exists(dir / "out.prt"));
}

TEST_F(Program, CtrlCLeavesNothingOfAModelThatIsBeingRead) {
    // The last ENDSEC closes the data section. Points inserted right before it still belong to the
    // data, and their numbers from 1000000 to 1099999 keep away from those of the small model.
    const std::string model = read(tee), end = "ENDSEC;\nEND-ISO";
    std::string points; // that keep the reader busy for a second or two
    for (int i = 0; i < 100'000; ++i)
        points += '#' + std::to_string(1'000'000 + i) + "=CARTESIAN_POINT('',(1.,2.,3.));\n";
    write("large.step", std::string(model).insert(model.rfind(end), points));
    // In a terminal all processes hear of it, also those that the program has started.
    write("interrupt.sh", "mkdir tmp; TMPDIR=$PWD/tmp " + in_build("seam") +
                              " new large.step large.prt &\n"
                              "until ls tmp | grep -q .; do sleep 0.01; done\nkill -INT -$!; wait $!; echo $?; ls tmp");
    // Under job control the background job has a process group of its own, numbered like its first
    // process, so kill with -$! reaches the program and its children. The loop before it waits for
    // the first file in tmp, so that the signal does not come before the work has begun.
    const std::string command = "cd " + dir.string() + " && timeout 60 bash -i interrupt.sh > out 2> err";
    EXPECT_EQ(std::system(command.c_str()), 0);
    // The listing of tmp is printed after the status. Output that ends with 130 therefore shows
    // two things at once: the program ended by the signal, and no temporary file is left.
    EXPECT_TRUE(read("out").ends_with("130\n")) << read("out") << read("err");
    EXPECT_FALSE(std::filesystem::exists(dir / "large.prt"));
}

TEST_F(Program, TellsHolesApartByTheirRadius) {
    // A radius of 0.00635 m is 6.35 mm or 0.25 inch, which is exact in both units. The height of
    // 30 mm gives 30 / 25.4 = 1.1811 inch for the top face.
    step("pin", {BV_BODY_create_solid_cyl({}, {0, 0, 1}, {1, 0, 0}, 0.00635, 0.03)});
    EXPECT_NE(seam("new pin.step pin.prt").out.find("  radius 6.35\n"), std::string::npos);
    EXPECT_NE(seam("new pin.step inch.prt --inch").out.find("  radius 0.25\n"), std::string::npos);
    // Of the two flat faces only the upper one has a normal with Z above 0, so the bottom prints
    // nothing.
    write("faces.js", R"(
        var kinds = QVOpen.Face.Kind;
        QVOpen.find("").GetBodies()[0].GetFaces().forEach(function (face) {
            if (face.GetKind() === kinds.Cylinder) print("radius " + face.GetRadius());
            else if (face.GetMiddle().Normal.Z > 0) print("top at " + face.GetMiddle().Point.Z);
        });)");
    const std::string told = seam("run faces.js inch.prt").out;
    EXPECT_NE(told.find("radius 0.25\n"), std::string::npos) << told;
    EXPECT_NE(told.find("top at 1.1811"), std::string::npos) << told; // 30 mm
}

TEST_F(Program, WritesOutLargeMeasuresAndPlacesFarAway) {
    // The quarter of a millimetre at 10 km needs ten digits, where a stream's usual six would
    // print 1e+07. The volume is 2000 x 1000 x 10 = 20000000 mm3, and the top face has its middle
    // at the block's own point, 10 higher.
    const BV_ENTITY_t plate = BV_BODY_create_solid_block({10000.00025, 0, 0}, {0, 0, 1}, {1, 0, 0}, 2, 1, 0.01);
    step("far", {plate});
    const std::string listing = seam("new far.step far.prt").out;
    for (const char* line : {"solid  20000000 mm3", "2000000 mm2  middle 10000000.25 0 10  normal 0 0 1"})
        EXPECT_NE(listing.find(line), std::string::npos) << listing;
}

TEST_F(Program, ListsTheBodiesOfANewPartWithoutFacesThatFillMoreThanAScreen) {
    // 16 plates have 96 faces and 17 have 102, so the two runs lie on either side of the limit.
    // Bodies are numbered from O2, which makes O17 the last of 16 and the last but one of 17: it
    // is listed in both.
    for (const int plates : {16, 17}) { // of 6 faces each
        BV_list bodies;
        for (int i = 0; i < plates; ++i)
            bodies.push_back(BV_BODY_create_solid_block({0.1 * i, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.07, 0.05, 0.01));
        step("row", bodies);
        const std::string listing = seam("new row.step row" + std::to_string(plates) + ".prt").out;
        EXPECT_NE(listing.find("\nbody O17  solid  35000 mm3"), listing.npos) << listing;
        // Comparing two truth values checks both directions: the faces have to be there with 16
        // plates and absent with 17.
        EXPECT_EQ(listing.find("O17/F.6 ") != listing.npos, plates == 16);
        EXPECT_EQ(listing.find("their 102 faces: ") != listing.npos, plates == 17);
    }
}

TEST_F(Program, KeepsAnAssemblyTogether) {
    Matrix4 right;
    // This element is the shift along X in metres, so the second plate has the middle of its top
    // at 200 0 10.
    right.m[3] = 0.2;
    const BV_ENTITY_t plate = BV_BODY_create_solid_block({}, {0, 0, 1}, {1, 0, 0}, 0.1, 0.05, 0.01);
    // Both components refer to product 1, the plate, so its body is stored once and appears as
    // C2/O2 and C3/O2.
    BV_STEP_write(dir / "two.step", {{{"Two", {}, {{1, {}, ""}, {1, right, ""}}}, {"Plate", {plate}, {}}}, {0}, 0.001});

    // The file of the assembly, which is written after that of the plate, belongs in a folder that is not there.
    std::filesystem::create_symlink("missing/two.prt", dir / "link.prt");
    EXPECT_EQ(seam("new two.step link.prt").status, 1);
    // The plate's file could be written, so it has to be taken away again once that of the
    // assembly fails.
    EXPECT_FALSE(std::filesystem::exists(dir / "Plate.prt"));

    const Outcome made = seam("new two.step two.prt");
    EXPECT_NE(made.out.find("C3/O2/F.6    plane           5000 mm2  middle 200 0 10  normal 0 0 1"), std::string::npos)
        << made.out << made.err;
    const std::string right_one = seam("show two.prt --only C3").out;
    // Position 0 means that the listing starts with the body itself, with no line about the
    // assembly before it.
    EXPECT_EQ(right_one.find("body C3/O2  solid  50000 mm3"), 0u) << right_one;
    EXPECT_EQ(right_one.find("C2"), right_one.npos) << right_one;
    EXPECT_EQ(seam("show two.prt --only C3/O2").out, right_one);

    write("nothing.js", "");
    std::filesystem::create_directory(dir / "elsewhere");
    std::filesystem::rename(dir / "Plate.prt", dir / "away.prt"); // a component that is missing for a while
    EXPECT_NE(seam("show two.prt").out.find("Plate.prt  (cannot be loaded)"), std::string::npos);
    // Saves while the plate cannot be loaded. The copy has to keep the component all the same and,
    // from its own folder, still lead to Plate.prt, which the last check shows once the file is
    // back.
    EXPECT_EQ(seam("run nothing.js two.prt -o elsewhere/copy.prt").status, 0);
    std::filesystem::rename(dir / "away.prt", dir / "Plate.prt");
    EXPECT_NE(seam("show elsewhere/copy.prt").out.find("C3/O2/F.6"), std::string::npos);
}

TEST_F(Program, NamesMissingComponentsInOneLine) {
    for (const std::string rib : {"rib 1", "rib 2", "rib 3"}) seam("new " + tee + " '" + rib + ".prt'");
    // The first rib is used twice, so four components are missing but three names; the message has
    // to give each name once and draw them together as a range.
    seam("run " + in_tree("app/scripts/assemble.js") + " hull 'rib 1' 'rib 2' 'rib 3' 'rib 1'");
    for (const char* rib : {"rib 1.prt", "rib 2.prt", "rib 3.prt"}) std::filesystem::remove(dir / rib);
    write("nothing.js", "");
    const std::string told = seam("run nothing.js hull.prt").err;
    EXPECT_NE(told.find("hull.prt: component rib 1-rib 3 cannot be loaded\n"), told.npos) << told;
}

TEST_F(Program, CallsBodiesAndComponentsAsTheirDesignerDid) {
    std::string model = read(tee);
    // The pattern with its empty name is 22 characters long. Once the last body is called Web it
    // no longer matches, so the second search from the end finds the body before it and calls that
    // Base.
    for (const char* name : {"Web", "Base"}) // the last one first
        model.replace(model.rfind("MANIFOLD_SOLID_BREP(''"), 22, std::string("MANIFOLD_SOLID_BREP('") + name + "'");
    write("named.step", model);
    const auto holds = [](const std::string& text, const char* piece) { return text.find(piece) != text.npos; };
    EXPECT_TRUE(holds(seam("new named.step named.prt").out, "120000 mm3  \"Base\""));
    // The second component is renamed after its line is printed. The output therefore still says
    // Column 2, while the saved part lists Post.
    write("use.js", R"(
        var p = QVOpen.PartCollection.Create("uses.prt", QVOpen.Part.Units.Millimeters), X = {X: 1, Y: 0, Z: 0}, Y = {X: 0, Y: 1, Z: 0};
        ["Column 1", "Column 2"].forEach(function (name, i) {
            var c = QVOpen.Assemblies.ComponentAssembly(p).AddComponent("named.prt", name, {X: 0, Y: 300 * i, Z: 0}, X, Y);
            print(c.GetName(), c.GetBodies()[1].GetName());
            if (i) c.SetName("Post");
        });
        p.Save();)");
    EXPECT_EQ(seam("run use.js").out, "Column 1 Web\nColumn 2 Web\n");
    const std::string listed = seam("show uses.prt").out;
    for (const char* piece :
         {"named.prt  \"Column 1\"", "named.prt  \"Post\"", "\"Web\"  in \"Column 1\"", "\"Base\"  in \"Post\""})
        EXPECT_TRUE(holds(listed, piece)) << piece << listed;
}

TEST_F(Program, MakesAWholeAssemblyInInchesAndListsTheWeldsOfItsComponents) {
    const BV_model plates = BV_STEP_read(tee);
    BV_list bodies;
    // Gathers the bodies of all products into one, so that both plates end up in the single file
    // Tee.prt and can be welded there.
    for (const BV_product& p : plates.products) bodies.insert(bodies.end(), p.bodies.begin(), p.bodies.end());
    BV_STEP_write(dir / "frame.step", {{{"Frame", {}, {{1, {}, ""}}}, {"Tee", bodies, {}}}, {0}, 0.001});
    ASSERT_EQ(seam("new frame.step frame.prt --inch").err, "");
    const Outcome welded = seam("run " + in_tree("app/scripts/fillet.js") + " Tee.prt O2/F.6 O3/F.4 0.25 -o Tee.prt");
    ASSERT_EQ(welded.status, 0) << welded.err;

    const std::string listing = seam("show frame.prt").out;
    const auto weld = listing.find("Tee.prt\nweld Tee.prt:O");
    // Has to end the test here, since the next search starts at this position; starting there
    // keeps it from finding a volume listed before the weld.
    ASSERT_NE(weld, std::string::npos) << listing;
    // Half of 0.25 x 0.25 is 0.03125 square inches, and times 100 / 25.4 = 3.93701 inches that
    // makes 0.12303.
    EXPECT_NE(listing.find("0.123031 in3", weld), std::string::npos) << listing; // 100 mm long, legs of a quarter inch

    // The last value is the file's unit in metres: 0.0254 makes it the inch, while new without
    // --inch makes a part in millimetres, so the user has to be told.
    BV_STEP_write(dir / "bar.step",
                  {{{"Bar", {BV_BODY_create_solid_block({}, {0, 0, 1}, {1, 0, 0}, 0.2, 0.1, 0.01)}, {}}}, {0}, 0.0254});
    EXPECT_NE(seam("new bar.step bar.prt").err.find("measures in inches, and the part in millimetres"),
              std::string::npos);
}

TEST_F(Program, OpensPartsFromBeforeTheyWerePackedAndSavesThemSmaller) {
    const std::string older = in_tree("tests/jobs/older_part.prt.gz"), old = dir / "old.prt";
    // This does not run in the test's folder as seam does, so the target carries its full path.
    ASSERT_EQ(std::system(("gzip -dc " + older + " > " + old).c_str()), 0);
    const std::string shown = seam("show old.prt").out;
    EXPECT_NE(shown.find("SPW3  connected: Tee, Tee  1250 mm3"), std::string::npos) << shown; // legs of 5 on 100 mm
    write("nothing.js", "");
    // An empty script changes nothing, so whatever differs between the two files comes from saving
    // alone.
    EXPECT_EQ(seam("run nothing.js old.prt -o new.prt").err, "");
    EXPECT_LT(std::filesystem::file_size(dir / "new.prt"), std::filesystem::file_size(dir / "old.prt") / 2);
    const std::string again = seam("show new.prt").out;
    // Leaves out the first line of each listing and compares all the rest, so bodies, faces and
    // welds have to come through the new form unchanged.
    EXPECT_EQ(again.substr(again.find('\n')), shown.substr(shown.find('\n')));
}
