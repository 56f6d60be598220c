// Files that are damaged, cannot be written, are put back to an older state, or are changed by another program.
#include "host/kernel/exchange.h"
#include "host/kernel/primitives.h"
#include "host/part/body.h"
#include "host/part/occurrence.h"
#include "tests/jobs/program.h"
#include <regex>
#include <sys/stat.h>

namespace fs = std::filesystem;

namespace {
// Takes millimetres and hands metres to the kernel. y stays 0 and z is the bottom, so the floor of
// 10 at -10 has its top at 0, where the post stands.
BV_ENTITY_t block(double x, double z, Vector3 size) {
    return BV_BODY_create_solid_block({x * 1e-3, 0, z * 1e-3}, {0, 0, 1}, {1, 0, 0}, size.x * 1e-3, size.y * 1e-3,
                                      size.z * 1e-3);
}
bool has(const std::string& text, const char* part) { return text.find(part) != text.npos; }

// A post of 40 x 20 stands on a floor, and a second one in line with it.
class Files : public Program {
  protected:
    // Writes an assembly whose second post is the same part moved by 40 mm, the length of the
    // first. In the paths of the tests C2 is the floor, and C3 and C4 are the posts. Importing it
    // makes top.prt and, beside it, floor.prt and post.prt.
    void SetUp() override {
        const Matrix4 behind = get_translation_matrix(0.04, 0, 0);
        BV_STEP_write(dir / "top.step", {{{"top", {}, {{1, {}, ""}, {2, {}, ""}, {2, behind, ""}}},
                                          {"floor", {block(0, -10, {200, 200, 10})}, {}},
                                          {"post", {block(0, 0, {40, 20, 50})}, {}}},
                                         {0},
                                         0.001});
        ASSERT_EQ(seam("new top.step top.prt").status, 0);
        // Only the first leg is set, and the second follows it: the volumes expected below are 6 *
        // 6 / 2 times the length. Since the welds are made with 5, a volume for 6 shows that the
        // builder has found the faces again.
        write("edit.js", R"(
            var part = QVOpen.find(""), weld = QVOpen.Features.FeatureCollection(part).GetContents().pop();
            var b = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(weld);
            b.GetFirstleg().SetValue(6);
            b.Commit();
            b.Destroy();
        )");
    }
    Outcome weld(const std::string& faces, const std::string& out) const {
        return seam("run " + in_tree("app/scripts/fillet.js") + " top.prt C2/O2/F.6 " + faces + " 5 -o " + out);
    }
    // Writes to edited.prt, so the part asked about stays as it is. On failure the error text is
    // returned, and the test that looks for a volume shows it.
    std::string edited(const std::string& part) const { // its weld, built again with legs of 6
        const Outcome o = seam("run edit.js " + part + " -o edited.prt");
        return o.status ? o.err : seam("show edited.prt").out;
    }
    void copy(const char* from, const char* to) const {
        fs::copy_file(dir / from, dir / to, fs::copy_options::overwrite_existing);
    }
    // They are 20 mm and 40 mm long, so legs of 6 give 360 or 720 mm3 and tell which face was
    // found.
    const std::string short_side = "C3/O2/F.1", long_side = "C3/O2/F.3";
};
} // namespace

TEST_F(Files, AnAssemblyStaysAsItWasWhenAComponentCannotBeWritten) {
    const std::string before = read("top.prt");
    fs::permissions(dir / "post.prt", fs::perms::owner_read);
    // The attribute is a change in post.prt itself, so saving the assembly has to write that file
    // and not top.prt alone.
    write("change.js", example_script("fillet.js") + "QVOpen.find('post.prt:').SetUserAttribute('SHOP', 'north');");
    const Outcome o = seam("run change.js top.prt C2/O2/F.6 " + short_side + " 5 -o top.prt");
    EXPECT_PRED2(has, o.err, "post.prt cannot be written: it is write-protected");
    EXPECT_TRUE(read("top.prt") == before);
}

// The files of the plates tell nothing of the weld. Whoever changes one alone changes the faces that it lies on.
TEST_F(Files, AWeldFollowsAPlateThatKnewNothingOfItAndIsChangedAlone) {
    // The floor gets a second body, which the groove below joins to the first. The top.prt of
    // SetUp() has to go before it is made anew from these plates.
    part("floor", {block(0, -10, {90, 200, 10}), block(75, -10, {60, 200, 10})});
    part("post", {block(7, 0, {40, 20, 50})});
    step("wider", {block(5, 0, {47.3, 20, 50})});
    fs::remove(dir / "top.prt");
    assembly("top", {"floor", "post"});
    // While they are write-protected, welding cannot leave anything in the plates, and the weld
    // has to make do with what top.prt stores.
    for (const char* plate : {"floor.prt", "post.prt"}) fs::permissions(dir / plate, fs::perms::owner_read);
    ASSERT_EQ(weld(long_side, "top.prt").status, 0);
    for (const char* plate : {"floor.prt", "post.prt"})
        fs::permissions(dir / plate, fs::perms::owner_read | fs::perms::owner_write);
    const std::string scripts = "run " + in_tree("app/scripts/");
    ASSERT_EQ(seam(scripts + "groove.js floor.prt O2/F.6 O3/F.6 v 6 60 -o floor.prt").status, 0);
    ASSERT_EQ(seam(scripts + "replace.js post.prt part wider.step -o post.prt").status, 0);
    EXPECT_PRED2(has, edited("top.prt"), " 851.4 mm3"); // 6 * 6 / 2 * 47.3
}

TEST_F(Files, AWeldFindsItsOwnFacesInComponentsThatWerePutBack) {
    copy("post.prt", "backup");
    ASSERT_EQ(weld(short_side, "a.prt").status, 0);
    // Takes away whatever the first weld has written into the post. Both welds then meet a post
    // that does not know the first one, and neither may take the other's face.
    copy("backup", "post.prt");
    ASSERT_EQ(weld(long_side, "b.prt").status, 0);
    EXPECT_PRED2(has, edited("a.prt"), " 360 mm3");
    EXPECT_PRED2(has, edited("b.prt"), " 720 mm3");
}

TEST_F(Files, AWeldLosesAPlateThatWasTakenBackRatherThanMoveToItsSuccessor) {
    const auto weld_in_post = [&](const char* face) { // whose slope has the same name each time
        return seam(std::string("run " + in_tree("app/scripts/fillet.js") + " post.prt O2/F.6 ") + face +
                    " 5 -o post.prt");
    };
    fs::remove(dir / "post.prt");
    seam("new " + tee + " post.prt");
    // This is the tee before its first weld. Putting it back and welding at F.4 gives another weld
    // where the one that user.prt refers to used to be.
    copy("post.prt", "backup");
    weld_in_post("O3/F.3");
    const auto weld_body = [&] { return ES_cycle_entities_by_type(PART_load(dir / "post.prt"), 70, 0).back(); };
    const tag_t user = PART_create(dir / "user.prt", 0);
    PART_ask(user).SetWcs(KYR::OM::Ref<KYR::ENTITY>::of(weld_body()));
    PART_save(user);
    // A part that is still loaded would hide the files exchanged next; loading again has to read
    // them from disk.
    for (const tag_t part : PART_ask_all_loaded()) PART_close(part);
    copy("backup", "post.prt");
    weld_in_post("O3/F.4");
    const tag_t reloaded = PART_load(dir / "user.prt");
    EXPECT_NE(PART_ask(reloaded).GetWcs().tag, weld_body());
    for (const tag_t part : PART_ask_all_loaded()) PART_close(part);
}

// Each time both are open, the plates beside the later one are copies of those that are there already.
TEST_F(Files, AnAssemblyKeepsItsOwnPlatesBesideAnEarlierCopyOfItsFolder) {
    ASSERT_EQ(weld(short_side, "other.prt").status, 0);
    ASSERT_EQ(weld(short_side, "top.prt").status, 0);
    fs::create_directory(dir / "before");
    // The copies are made while the post is still 20 wide, so 6 * 6 / 2 * 20 = 360 mm3 belongs to
    // this folder and 491.4 mm3 to the other.
    for (const std::string part : {"top.prt", "floor.prt", "post.prt"}) copy(part.c_str(), ("before/" + part).c_str());
    step("wider", {block(0, 0, {40, 27.3, 50})});
    ASSERT_EQ(seam("run " + in_tree("app/scripts/replace.js") + " top.prt C3 wider.step -o top.prt").status, 0);
    // The part named after the script is opened first, and the script then opens the next argument
    // itself, so the copy is there already when top.prt arrives.
    write("later.js", std::regex_replace(read("edit.js"), std::regex(R"(QVOpen\.find\(""\))"),
                                         "QVOpen.PartCollection.Open(args[0])") +
                          "part.Save();");
    for (const char* first : {"before/top.prt", "before/post.prt"}) {
        const Outcome o = seam(std::string("run later.js ") + first + " top.prt");
        EXPECT_EQ(o.status, 0) << o.err;
        EXPECT_PRED2(has, seam("show top.prt").out, " 491.4 mm3") << first; // 6 * 6 / 2 * 27.3
        EXPECT_PRED2(has, edited("top.prt"), " 491.4 mm3") << first;
        EXPECT_PRED2(has, edited("other.prt"), " 491.4 mm3") << first; // it has the same plates as top.prt
        EXPECT_PRED2(has, edited("before/top.prt"), " 360 mm3") << first;
    }
}

TEST_F(Files, AWeldOfAWorksetKnowsAPlateThatCouldNotBeWritten) {
    const std::string scripts = "run " + in_tree("app/scripts/");
    ASSERT_EQ(seam(scripts + "workset.js design floor post").status, 0);
    for (const char* plate : {"floor.prt", "post.prt"}) fs::permissions(dir / plate, fs::perms::owner_read);
    ASSERT_EQ(seam(scripts + "fillet.js design.prt 5 -o design.prt").status, 0);
    // every() is true for an empty list as well, so the number of welds is printed with it.
    write("tell.js", R"(
        var design = QVOpen.PDM.CollaborativeDesign, welds = design.GetFeatures(QVOpen.find("")).filter(function (f) {
            return f.HasUserAttribute("Segment Length");
        });
        print(welds.length, welds.every(design.GetDesignFeature));)");
    const Outcome o = seam("run tell.js design.prt");
    EXPECT_EQ(o.out + o.err, "1 true\n");
}

TEST_F(Files, AWorksetIsNotSavedBesideAnEarlierCopyOfItsFolder) {
    ASSERT_EQ(seam("run " + in_tree("app/scripts/workset.js") + " design floor post").status, 0);
    fs::create_directory(dir / "before");
    for (const auto& file : fs::directory_iterator(dir))
        if (file.path().extension() == ".prt") fs::copy_file(file, dir / "before" / file.path().filename());
    const std::string design = read("design.prt");
    // before/design.prt is already open when the script opens and saves design.prt, which is
    // refused. With design.prt named twice the same script works, so it is the copy that matters.
    write("save.js", "QVOpen.PartCollection.Open(args[0]).Save();");
    const Outcome o = seam("run save.js before/design.prt design.prt");
    EXPECT_EQ(o.status, 1);
    EXPECT_PRED2(has, o.err, "Open it alone");
    EXPECT_TRUE(read("design.prt") == design);
    EXPECT_EQ(seam("run save.js design.prt design.prt").status, 0);
}

TEST_F(Files, AFaceStaysPickedWhenItsPartIsClosedBeforeTheAssemblyIsSaved) {
    write("close.js", example_script("fillet.js") + "QVOpen.find('post.prt:').Close();");
    const Outcome o = seam("run close.js top.prt C2/O2/F.6 " + short_side + " 5 -o top.prt");
    ASSERT_EQ(o.status, 0) << o.err;
    EXPECT_PRED2(has, edited("top.prt"), " 360 mm3");
}

TEST_F(Files, APlateMayLieInSeveralComponents) {
    // Faces of several components are joined with a plus sign. Both belong to post.prt, and 5 * 5
    // / 2 * (40 + 40) = 1000 mm3.
    const Outcome o = weld(long_side + "+C4/O2/F.3", "top.prt");
    ASSERT_EQ(o.status, 0) << o.err;
    EXPECT_PRED2(has, seam("show top.prt").out, " 1000 mm3");
}

TEST_F(Files, WhatAnotherProgramHasSavedMeanwhileIsNotOverwritten) {
    // Loaded in this process, so it holds the state before the weld that the program then writes
    // to the same file. Saving it would lose that weld.
    const tag_t top = PART_load(dir / "top.prt");
    ASSERT_EQ(weld(short_side, "top.prt").status, 0);
    const std::string theirs = read("top.prt");
    EXPECT_THROW(PART_save(top), KYR::Error::Exception);
    EXPECT_THROW(PART_save_as(top, dir / "top.step"), KYR::Error::Exception);
    EXPECT_TRUE(read("top.prt") == theirs);

    // Under another name it can be saved, also with a pick in a component that the other program has written.
    const tag_t body = ES_cycle_entities_by_type(PART_load(dir / "post.prt"), 70, 0).at(0);
    PART_ask(top).SetWcs(KYR::OM::Ref<KYR::ENTITY>::of(ES_solid_ask_faces(body).at(3)));
    PART_save_as(top, dir / "mine.prt");
    // After PART_save_as() the part goes by its new name, so this writes mine.prt, and top.prt
    // keeps the weld of the other program.
    PART_save(top);
    EXPECT_PRED2(has, edited("top.prt"), " 360 mm3");
    for (const tag_t part : PART_ask_all_loaded()) PART_close(part);
}

TEST_F(Files, ANewPartLeavesAloneWhatAnotherProgramHasSavedUnderItsName) {
    const tag_t assembly = PART_create(dir / "both.prt", 0);
    DieDesUtilsCreatePart(assembly, dir / "first.prt");
    DieDesUtilsCreatePart(assembly, dir / "second.prt");
    ASSERT_EQ(seam("new " + tee + " second.prt").status, 0);
    const std::string theirs = read("second.prt");
    // It is all or nothing: first.prt is not left behind when second.prt is refused, and the same
    // assembly can be saved once the name is free.
    EXPECT_THROW(PART_save(assembly), KYR::Error::Exception);
    EXPECT_TRUE(read("second.prt") == theirs);
    EXPECT_FALSE(fs::exists(dir / "first.prt")); // nothing refers to it
    EXPECT_FALSE(fs::exists(dir / "both.prt"));
    fs::remove(dir / "second.prt");
    PART_save(assembly);
    EXPECT_TRUE(fs::exists(dir / "first.prt") && fs::exists(dir / "second.prt"));
    for (const tag_t part : PART_ask_all_loaded()) PART_close(part);
}

TEST_F(Files, ASlipOnTheCommandLineCostsNoFile) {
    ASSERT_EQ(weld(long_side, "top.prt").status, 0);
    const std::string script = in_tree("app/scripts/export.js");
    fs::copy_file(script, dir / "export.js");
    fs::copy(in_tree("app/scripts/shared"), dir / "shared");
    write("old.csv", "Weld,Length\n");
    const struct {
        const char *arguments, *spared; // null: is replaced
    } cases[] = {
        {"export.js top.prt post.prt", "post.prt"},
        {"export.js top.prt top.step", "top.step"},
        {"export.js top.prt export.js", "export.js"},
        {"export.js top.prt old.csv --journal top.prt", "top.prt"},
        {"export.js top.prt old.csv --journal export.js", "export.js"},
        {"export.js top.prt old.csv --journal new.prt -o new.prt", "new.prt"},
        {"export.js top.prt old.csv --journal edit.js", nullptr},
    };
    for (const auto& c : cases) {
        const std::string before = c.spared ? read(c.spared) : "";
        const Outcome o = seam(std::string("run ") + c.arguments);
        EXPECT_EQ(o.status, c.spared ? 1 : 0) << c.arguments << o.err;
        if (!c.spared) continue;
        EXPECT_TRUE(read(c.spared) == before) << c.arguments;
        EXPECT_PRED2(has, o.err, c.spared);
    }
}

TEST_F(Files, AJournalSparesWhatWasWrittenUnderItsNameMeanwhile) {
    ASSERT_EQ(weld(long_side, "top.prt").status, 0);
    const Outcome o = seam("run " + in_tree("app/scripts/export.js") + " top.prt table.txt --journal table.txt");
    EXPECT_EQ(o.status, 1);
    EXPECT_PRED2(has, o.err, "table.txt is not replaced");
    EXPECT_PRED2(has, read("table.txt"), "Weld_Type");
}

// Drafts, notes of other programs, and what may come in an archive to do harm.
TEST_F(Files, CommandsTouchNothingButTheFileThatTheyWrite) {
    const std::string id = ".0123456789abcdef";
    fs::create_directory(dir / "docs");
    write("docs/thesis.txt", "years of work");
    // The names look like those of a save that was broken off, with and without an id of 16
    // digits, and some hold the path of another file. A command that believed them could overwrite
    // or delete the thesis.
    const std::pair<std::string, std::string> beside[] = {
        {"x.saving-elsewhere", "docs/thesis.txt"},
        {"top.prt.new", ""},
        {"top.prt.old", "an older state"},
        {"top.prt.replaced", "another one"},
        {"top.prt.saving", "docs/thesis.txt"},
        {"mine.saving", "docs/thesis.txt"},
        {"top.prt" + id + ".saving", "docs/thesis.txt"},
        {"top.prt" + id + ".new", "a draft"},
        {"top.prt" + id + ".old", ""},
        {"list.csv.new", "a draft"},
    };
    for (const auto& [name, text] : beside) write(name, text);
    // The same name with 0 as its last digit, but as a link: writing through it would hit the
    // thesis.
    fs::create_symlink("docs/thesis.txt", dir / ("top.prt" + id.substr(0, 16) + "0.saving"));
    fs::create_directory(dir / "new.prt.new");
    // Gives the contents of the regular files by path, with links to files followed and err left
    // out. An added, missing or changed file makes two such maps differ.
    const auto all = [this] {
        std::map<std::string, std::string> files;
        for (const auto& f : fs::recursive_directory_iterator(dir))
            if (f.is_regular_file() && f.path().filename() != "err") files[f.path()] = read(f.path());
        return files;
    };
    auto before = all();
    EXPECT_EQ(seam("show top.prt").status, 0);
    EXPECT_TRUE(all() == before);
    const struct {
        std::string command, written;
    } cases[] = {
        {"new " + tee + " new.prt", "new.prt"},
        {"run " + in_tree("app/scripts/fillet.js") + " new.prt O2/F.6 O3/F.4 5 -o new.prt", "new.prt"},
        {"run " + in_tree("app/scripts/export.js") + " new.prt list.csv", "list.csv"},
        {"run edit.js new.prt --journal steps.js", "steps.js"},
    };
    for (const auto& [command, written] : cases) {
        EXPECT_EQ(seam(command).status, 0) << command;
        // Takes over only the one file that the command may write. The later cases build on
        // new.prt as the earlier ones left it, so their order matters.
        before[dir / written] = read(written);
        EXPECT_TRUE(all() == before) << command;
    }
}

TEST_F(Files, WhatARunHasMadeIsSavedWhateverBecomesOfItsOutputAndJournal) {
    // head ends after one line, so most of the 20000 lines meet a closed pipe, and the part still
    // has to be saved.
    write("talk.js", "QVOpen.find('').SetUserAttribute('SHOP', 'north');"
                     "for (var i = 0; i < 20000; ++i) print('a line that nobody reads');");
    EXPECT_EQ(seam("run talk.js top.prt -o told.prt | head -n 1").out, "a line that nobody reads\n");
    write("read.js", "print(QVOpen.find('').GetUserAttribute('SHOP'), 'a\\u0000b');");
    // The length is given because a plain literal would end at the zero byte in the text: 5 + 1 +
    // 3 + 1 = 10.
    EXPECT_EQ(seam("run read.js told.prt").out, std::string("north a\0b\n", 10));

    ASSERT_EQ(weld(long_side, "top.prt").status, 0);
    const std::string table = in_tree("app/scripts/export.js") + " top.prt table.txt --journal table.txt -o saved.prt";
    EXPECT_EQ(seam("run " + table).status, 1); // the table has taken the journal's place
    EXPECT_TRUE(fs::exists(dir / "saved.prt"));
}

TEST_F(Files, NamesAreShownAndNotObeyed) {
    // The shell expands red* to this name; the escape and the line feed in it have to come out as
    // visible signs.
    copy("top.prt", "red\x1b[31m\nbody.prt");
    EXPECT_PRED2(has, seam("show red*").out, "red␛[31m␊body.prt  millimetres\n");
}

TEST_F(Files, OddPlacesOfAPart) {
    // The target does not exist yet. Saving has to create it and keep the link instead of putting
    // a file in its place.
    fs::create_symlink("elsewhere.prt", dir / "link.prt");
    ASSERT_EQ(weld(long_side, "link.prt").status, 0);
    EXPECT_TRUE(fs::is_symlink(dir / "link.prt") && fs::is_regular_file(dir / "elsewhere.prt"));

    // Opening a pipe normally blocks until its other end is opened too, so it has to be refused
    // without waiting.
    ASSERT_EQ(mkfifo((dir / "pipe.prt").c_str(), 0600), 0);
    EXPECT_EQ(weld(long_side, "pipe.prt").status, 1);
    EXPECT_EQ(seam("show pipe.prt").status, 1);

    fs::create_symlink("there.prt", dir / "back.prt");
    fs::create_symlink("back.prt", dir / "there.prt");
    EXPECT_EQ(weld(long_side, "back.prt").status, 1);
    EXPECT_TRUE(fs::is_symlink(dir / "back.prt") && fs::is_symlink(dir / "there.prt"));

    const std::string start = "cd " + dir.string() + " && ", program = in_build("seam");
    // With output and errors closed, the next files opened would get descriptors 1 and 2, and
    // messages could end up in the part.
    EXPECT_EQ(std::system((start + program + " new " + tee + " silent.prt >&- 2>&-").c_str()), 0);
    // The limit makes writing fail midway. Nothing may be left then, neither under the final name
    // nor under a passing one that begins with it.
    EXPECT_NE(std::system((start + "ulimit -f 4; exec " + program + " new " + tee + " large.prt 2>err").c_str()), 0);
    EXPECT_PRED2(has, read("err"), "File too large");
    for (const auto& left : fs::directory_iterator(dir))
        EXPECT_FALSE(left.path().filename().string().starts_with("large")) << left.path();
}

TEST_F(Program, RefusesANewPartThatCouldNotBeSaved) {
    seam("new " + tee + " tee.prt");
    // The folder is missing, and the script never saves, so Create itself has to refuse.
    write("create.js", R"(QVOpen.PartCollection.Create("missing/new.prt", QVOpen.Part.Units.Millimeters);)");
    EXPECT_PRED2(has, seam("run create.js tee.prt").err, "No part can be saved as \"missing/new.prt\"");
}

TEST_F(Program, RefusesDamagedStepFilesAndTellsOfLostGeometry) {
    const BV_ENTITY_t rod = BV_BODY_create_solid_cyl({}, {0, 0, 1}, {1, 0, 0}, 0.02, 0.1);
    step("rod", {rod});
    // In the replacements $01 is the first group, written with two digits because $11.E300 would
    // mean group 11. So $011.E300 keeps the group and puts 1.E300 after it.
    const struct {
        std::string file;
        const char *entity, *damaged, *says;
    } cases[] = {
        {tee, R"(EDGE_LOOP\('',\([^)]*\))", "EDGE_LOOP('',()", "error 3065080"},
        {tee, R"(DIRECTION\('',\([^)]*\))", "DIRECTION('',()", "error 3065080"},
        {tee, R"((#\d+) = ORIENTED_EDGE\('',\*,\*,#\d+)", "$1 = ORIENTED_EDGE('',*,*,$1", "error 3065080"},
        {tee, R"(DIRECTION\('',\([^,]*)", "DIRECTION('',(1.E999", "beyond the size"},
        {tee, R"((VERTEX_POINT[^;]*;[^;]*CARTESIAN_POINT\('',\()[^,]*)", "$011.E300", "beyond the size"},
        {tee, R"((VERTEX_POINT[^;]*;[^;]*CARTESIAN_POINT\('',\()[^,]*)", "$011.E50", "error 3065080"},
        {tee, R"((VECTOR\('',#\d+),[^)]*)", "$1,0.", "error 3065080"},
        {"rod.step", R"((CYLINDRICAL_SURFACE\('',#\d+),)", "$1,-", "could not be read and are missing"},
    };
    for (const auto& c : cases) {
        write("bad.step", std::regex_replace(read(c.file), std::regex(c.entity), c.damaged,
                                             std::regex_constants::format_first_only));
        const Outcome o = seam("new bad.step bad.prt");
        EXPECT_PRED2(has, o.err, c.says) << c.damaged;
        // remove() tells whether there was a file, so a part must exist exactly when the status is
        // 0, and the next case starts without one.
        EXPECT_EQ(fs::remove(dir / "bad.prt"), o.status == 0) << c.damaged;
    }
}
