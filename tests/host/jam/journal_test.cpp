// The journal as a program: what it says, and that it does the same when it runs again.
#include "automation.h"
#include "host/om/undo.h"
#include "host/part/occurrence.h"
using namespace test;

namespace {
struct Journal : Automation {
    // What f writes, when a new process runs it that has nothing open yet.
    template <class F> static std::string elsewhere(const F& f) {
        int ends[2];
        if (pipe(ends) != 0) return "no pipe";
        const pid_t child = fork();
        if (child == 0) {
            // f runs after the fork, so the parts and objects it makes stay in the child's memory.
            // The text sent through the pipe is all that reaches the parent.
            const std::string text = f();
            [[maybe_unused]] const auto written = write(ends[1], text.data(), text.size());
            // _exit skips the exit handlers and static destructors taken over from the parent, and
            // keeps the child from going on into the remaining tests.
            _exit(0);
        }
        // The parent has to close its own write end, or read would wait forever instead of
        // reporting the end of the text.
        close(ends[1]);
        std::string out;
        char buffer[4096];
        // Reading comes before waitpid: a child with more text than the pipe holds blocks in write
        // until someone reads, and would not end.
        for (ssize_t n; (n = read(ends[0], buffer, sizeof buffer)) > 0;)
            out.append(buffer, static_cast<std::size_t>(n));
        close(ends[0]);
        waitpid(child, nullptr, 0);
        return out;
    }
    void SetUp() override {} // each process makes its part
};

constexpr char weld_script[] = R"(
    var part = QVOpen.find("");
    var b = QVOpen.Toy.WeldManager(part).CreateFilletBuilder(null);
    b.SetContourtype(QVOpen.Toy.FilletBuilder.EnumContour.Flush);
    b.GetFirstleg().SetValue(0.1 + 0.2);
    b.SetSeedpoint({X: 1, Y: 2.5, Z: 3});
    b.SetTitle("a \"b\"\\\n\u2028 Grüße 😀");
    try { b.Commit(); } catch (e) { if (e.code !== 671119) throw e; }
    var faces = part.GetBodies()[0].GetFaces();
    b.SetSeedfaces([faces[1], QVOpen.find(args[0])]);
    b.Commit();
    QVOpen.Toy.CustomManager.LocateWelds(part)[0].SetName("W1");
    QVOpen.Toy.CustomManager.AddWeldJointHandler(function () {});
)";
// The list from LocateWelds gets no variable, since its weld is known as weld1 already. The face
// named in args[0] has come back from GetFaces before, so it is written results2[4] and not as a
// search. The Commit that failed for want of faces stays in, under a try that lets its code pass.
constexpr char weld_journal[] = R"(QVOpen.replay("millimetres");
var part1 = QVOpen.find("");
var filletBuilder1 = QVOpen.Toy.WeldManager(part1).CreateFilletBuilder(null);
filletBuilder1.SetContourtype(QVOpen.Toy.FilletBuilder.EnumContour.Flush);
var leg1 = filletBuilder1.GetFirstleg();
leg1.SetValue(0.30000000000000004);
filletBuilder1.SetSeedpoint({X: 1, Y: 2.5, Z: 3});
filletBuilder1.SetTitle("a \"b\"\\\n\u2028 Grüße 😀");
try { filletBuilder1.Commit(); } catch (e) { if (e.code !== 671119 && !e.isMissing) throw e; }
var results1 = QVOpen.counted(part1.GetBodies(), {bodies: 1});
var results2 = QVOpen.counted(results1[0].GetFaces(), {faces: 6});
filletBuilder1.SetSeedfaces([results2[1], results2[4]]);
var weld1 = filletBuilder1.Commit();
QVOpen.Toy.CustomManager.LocateWelds(part1);
weld1.SetName("W1");
print('Functions are not written down: what that of AddWeldJointHandler answered is missing here');
QVOpen.Toy.CustomManager.AddWeldJointHandler(null);
)";
} // namespace

TEST_F(Journal, RunsAgainOnAFreshPartAndGivesTheSameWeldAndTheSameJournal) {
    const auto record = [&](const char* file, const std::string& source) {
        return elsewhere([&] {
            make_part(file, 0);
            const auto faces = BV_BODY_ask_faces(OM::find_as<BREF>(body)->ask_body());
            std::ostringstream journal;
            JAM::journal_start(journal);
            run(source, {.args = {JAM::ask_identifier(pxlook(faces[4]))}});
            // The journal stops before the weld is asked for, or the LocateWelds and GetVolume of
            // that question would be written down too.
            JAM::journal_stop();
            return journal.str() + run("var w = QVOpen.Toy.CustomManager.LocateWelds(QVOpen.find('')); print(w.length, "
                                       "w[0].GetVolume())");
        });
    };
    const std::string first = record("first.prt", weld_script);
    // One weld on two faces with a leg of 0.3: 0.3 · 0.3 / 2 · 2 = 0.09.
    EXPECT_EQ(first, std::string(weld_journal) + "1 0.09\n");
    // The journal finds its part with QVOpen.find("") and its faces by their place in a list, so
    // another file name changes nothing in the text.
    EXPECT_EQ(record("second.prt", weld_journal), first);
}

TEST_F(Journal, NamesObjectsThatNoCallGave) {
    make_part("plate.prt", 0);
    const tag_t builder =
        std::get<JAM::Tag>(JAM::journalled("QVOpen.Toy.WeldManager", JAM::Tag{part}, "CreateFilletBuilder")).tag;
    // No recorded call returns this face, but its identifier leads to it, so the journal gets it
    // with QVOpen.find.
    const tag_t face = pxlook(BV_BODY_ask_faces(OM::find_as<BREF>(body)->ask_body())[2]);
    std::ostringstream journal;
    JAM::journal_start(journal);
    JAM::journalled("QVOpen.Toy.FilletBuilder", JAM::Tag{builder}, "SetCount",
                    {3}); // made before: no script can find it
    const tag_t known =
        std::get<JAM::Tag>(JAM::journalled("QVOpen.Toy.WeldManager", JAM::Tag{part}, "CreateFilletBuilder")).tag;
    // Set by its path, the value is written as the calls a script would need: GetFirstleg, then
    // SetValue(2).
    JAM::JAM_set_named_attribute_value(known, "FirstLeg.Value", "2");
    JAM::journalled("QVOpen.Toy.FilletBuilder", JAM::Tag{known}, "SetSeedfaces",
                    {JAM::Value(JAM::Values{JAM::Tag{face}})});
    {
        // Releasing the inner pause leaves the outer one in force, so SetCount(4) is missing from
        // the text below.
        JAM::JournalPauser outer, inner;
        outer.Pause();
        inner.Pause();
        inner.ReleasePause();
        JAM::journalled("QVOpen.Toy.FilletBuilder", JAM::Tag{known}, "SetCount", {4});
    }
    JAM::journal_stop();
    EXPECT_EQ(journal.str(), R"(QVOpen.replay("millimetres");
// QVOpen.Toy.FilletBuilder.SetCount: not recorded, a script could not find its objects
var part1 = QVOpen.find("");
var filletBuilder1 = QVOpen.Toy.WeldManager(part1).CreateFilletBuilder(null);
var leg1 = filletBuilder1.GetFirstleg();
leg1.SetValue(2);
var face1 = QVOpen.find(")" + JAM::ask_identifier(face) +
                                 R"(", "new flat face");
filletBuilder1.SetSeedfaces([face1]);
)");
    EXPECT_EQ(run("print(QVOpen.Toy.CustomManager.LocateWelds(QVOpen.find('')).length)"), "0\n");
}

TEST_F(Journal, IdentifiersOutliveSavingAndMeanTheSameInAnotherPartMadeAlike) {
    const auto names = [&](const char* file) {
        make_part(file, 0);
        const tag_t undone =
            UNDO_KY_set_mark()
                ? BREF::create(part, BV_BODY_create_solid_block({}, {0, 0, 1}, {1, 0, 0}, 1, 1, 1)).ask_tag()
                : 0;
        EXPECT_EQ(JAM::find_identifier(JAM::ask_identifier(undone)), undone);
        std::string out;
        for (const BV_ENTITY_t f : BV_BODY_ask_faces(OM::find_as<BREF>(body)->ask_body()))
            out += JAM::ask_identifier(pxlook(f)) + " ";
        return out;
    };
    const std::string first = names("a.prt");
    // Taken before names runs again, because make_part then puts the new part into the same
    // variable.
    const tag_t a = part;
    const std::string face = first.substr(0, first.find(' '));
    EXPECT_EQ(names("b.prt"), first);
    EXPECT_EQ(JAM::ask_identifier(a), "a.prt:");
    EXPECT_EQ(JAM::find_identifier("a.prt:"), a);
    // With b.prt as the part at hand, an object of a.prt is reached, and named, with its part's
    // name and a colon in front.
    const tag_t seen_from_b = JAM::find_identifier("a.prt:" + face);
    ASSERT_TRUE(seen_from_b);
    EXPECT_EQ(JAM::ask_identifier(seen_from_b), "a.prt:" + face);

    PART_save(part);
    PART_close(part);
    // A name without a part is looked up in the root part, so the reloaded file has to become the
    // root before the old identifier is tried on it.
    CONTEXT_set_root_part_quiet(PART_load(dir / "b.prt"));
    const tag_t again = JAM::find_identifier(face);
    ASSERT_TRUE(again);
    EXPECT_EQ(JAM::ask_identifier(again), face);
    // Unknown numbers, a part or component that isn't there and malformed names all answer 0 here;
    // the error a script sees comes from QVOpen.find.
    for (const char* none : {"O", "O0", "O99999", "c.prt:O1", "C5/O1", "O1/", "O1/O2", "X"})
        EXPECT_EQ(JAM::find_identifier(none), 0u) << none;
}

TEST_F(Journal, NamesFacesOfComponentsAsTheAssemblyShowsThem) {
    make_part("plate.prt", 0);
    const std::string face = JAM::ask_identifier(pxlook(BV_BODY_ask_faces(OM::find_as<BREF>(body)->ask_body())[3]));
    PART_save(part);
    const tag_t frame = PART_create(dir / "frame.prt", 0), top = PART_create(dir / "top.prt", 0);
    OCC_add_component(frame, dir / "plate.prt", {}, "A");
    OCC_add_component(frame, dir / "plate.prt", {}, "B");
    OCC_add_component(top, dir / "frame.prt", {}, "F");
    CONTEXT_set_root_part_quiet(top);
    // Both plates show the same file. A name given to the body seen in plates[1] may not turn up
    // on the one in plates[0].
    const std::string text = journal(R"(
        var plates = QVOpen.find("").GetComponents()[0].GetChildren();
        var face = plates[1].GetBodies()[0].GetFaces()[3];
        face.GetBody().SetName("B");
        if (face.GetEdges()[0].GetFaces().length !== 2 || plates[0].GetBodies()[0].GetName() !== "") throw "another plate";)");
    // GetComponents gives results1, GetChildren results2 and GetBodies results3, so the face is
    // reached through the component's body and not by a search.
    EXPECT_NE(text.find("results3[0].GetFaces()"), text.npos) << text;
    // The face in plate.prt is seen once through each component; at(1) throws if there are fewer
    // than two. Its name is the way through the components, then a slash and the face's own name
    // in its file.
    const tag_t seen = OCC_ask_occurrences_of_entity(JAM::find_identifier("plate.prt:" + face)).at(1);
    const std::string name = JAM::ask_identifier(seen);
    EXPECT_TRUE(name.starts_with("C") && name.ends_with("/" + face)) << name;
    EXPECT_EQ(JAM::find_identifier(name), seen);
    EXPECT_EQ(run("var f = QVOpen.find('" + name + "'); print(f instanceof QVOpen.Face, f.GetJournalidentifier())"),
              "true " + name + "\n");
}
