// Parts that are saved, closed, opened in any order, and damaged.
#include "host/system/error.h"
#include "tests/code_of.h"
#include "tests/folder.h"
#include "thing.h"
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>

using namespace test;
namespace fs = std::filesystem;
using KYR::OM::find_as;

namespace {
// Each test has a folder of its own, so the same file names can be used in all of them.
struct PartFile : testing::Test {
    const TemporaryFolder dir;
};
} // namespace

TEST_F(PartFile, AReferenceIntoAnotherPartWorksInEveryOrderOfLoading) {
    tag_t plates = KYR::OM::Factory<Part>::Create()->ask_tag(), welds = KYR::OM::Factory<Part>::Create()->ask_tag();
    Thing* plate = make(plates, 5);
    Thing* weld = make(welds, 6);
    weld->SetOther(plate);
    weld->SetCentre({1, 2.5, -3});
    weld->SetFlags({true, false, true});
    weld->SetTitles({"a", "", "c"});
    // Handles are noted because tags and pointers do not outlast the closing of a part, while a
    // handle finds the object again after loading.
    const std::string plate_name = KYR::OM::ask_handle(plate->ask_tag()),
                      weld_name = KYR::OM::ask_handle(weld->ask_tag());
    OM_save_part(welds, dir / "welds.prt");
    OM_save_part(plates, dir / "plates.prt");

    // The second round opens the part with the reference first, so the reference has nothing to
    // lead to until the other part comes.
    for (const bool plates_first : {true, false}) {
        OM_close_part(plates);
        OM_close_part(welds);
        if (plates_first) plates = OM_load_part(dir / "plates.prt");
        welds = OM_load_part(dir / "welds.prt");
        weld = find_as<Thing>(KYR::OM::of_handle(weld_name));
        ASSERT_TRUE(weld);
        if (!plates_first) {
            EXPECT_FALSE(weld->GetOther());
            // The reference reads as empty, but its tag stands for the absent object, and by it
            // the two are connected later.
            EXPECT_TRUE(KYR::OM::is_stub(weld->GetOther().tag));
            // A save at this moment must neither drop the open reference nor keep it from being
            // connected by the next load.
            OM_save_part(welds, dir / "welds.prt"); // while the other part is closed
            plates = OM_load_part(dir / "plates.prt");
        }
        ASSERT_TRUE(weld->GetOther());
        EXPECT_EQ(weld->GetOther()->GetNumber(), 5);
        EXPECT_EQ(KYR::OM::ask_handle(weld->GetOther().tag), plate_name);
        EXPECT_EQ(weld->GetCentre(), (std::array<double, 3>{1, 2.5, -3}));
        EXPECT_EQ(weld->GetFlags(), (std::vector{true, false, true}));
        EXPECT_EQ(weld->GetTitles(), (std::vector<std::string>{"a", "", "c"}));
        EXPECT_EQ(weld->ask_part(), welds);
    }
}

TEST_F(PartFile, ATruncatedOrAlteredFileIsRefusedAndLeavesTheSessionAlone) {
    const tag_t part = KYR::OM::Factory<Part>::Create()->ask_tag();
    for (int i = 0; i < 200; ++i) make(part, i);
    OM_save_part(part, dir / "a.prt");
    OM_close_part(part);
    std::string good;
    {
        std::ifstream in(dir / "a.prt", std::ios::binary);
        good.assign(std::istreambuf_iterator<char>(in), {});
    }
    const auto write = [&](const std::string& s) { std::ofstream(dir / "a.prt", std::ios::binary) << s; };
    std::string altered = good;
    // A single changed bit in the middle must be noticed, though the length is right.
    altered[altered.size() / 2] ^= 1;
    // Half a file, its first 100 bytes, nothing at all and the altered file must all give the same
    // code.
    for (const auto& bad : {good.substr(0, good.size() / 2), good.substr(0, 100), std::string{}, altered}) {
        write(bad);
        EXPECT_EQ(code_of([&] { OM_load_part(dir / "a.prt"); }), 202);
    }
    // A file that is not there has another code than one that is damaged.
    EXPECT_EQ(code_of([&] { OM_load_part(dir / "none.prt"); }), Fault::file_unusable);
    write(good);
    // The good bytes load after four refusals, so none of these left anything that stands in the
    // way.
    EXPECT_NE(OM_load_part(dir / "a.prt"), 0u);
}

TEST_F(PartFile, AReferenceToAnObjectOfAnotherClassIsLeftOut) {
    tag_t part = KYR::OM::Factory<Part>::Create()->ask_tag();
    Thing *plate = make(part, 5), *weld = make(part, 6);
    // The target is the part itself, which is no Thing. Such a reference must not be handed out as
    // one after loading.
    plate->SetOther(KYR::OM::Ref<Thing>::of(part)); // as an altered file may have it
    weld->SetOther(plate);
    const std::string names[] = {KYR::OM::ask_handle(plate->ask_tag()), KYR::OM::ask_handle(weld->ask_tag())};
    OM_save_part(part, dir / "a.prt");
    OM_close_part(part);
    part = OM_load_part(dir / "a.prt");
    // The wrong reference comes back as 0, and the right one beside it is untouched.
    EXPECT_EQ(find_as<Thing>(KYR::OM::of_handle(names[0]))->GetOther().tag, 0u);
    EXPECT_EQ(find_as<Thing>(KYR::OM::of_handle(names[1]))->GetOther()->GetNumber(), 5);
}

TEST_F(PartFile, ASaveThatFailsOrIsKilledLeavesTheOldFileWhole) {
    const tag_t part = KYR::OM::Factory<Part>::Create()->ask_tag();
    // So many objects make the file larger than the limit set below, and give the kills time to
    // fall into a save.
    for (int i = 0; i < 3000; ++i) make(part, i);
    const fs::path file = dir / "a.prt";
    OM_save_part(part, file);
    fs::permissions(file, fs::perms::owner_read);
    EXPECT_EQ(code_of([&] { OM_save_part(part, file); }), Fault::file_unusable);
    fs::permissions(file, fs::perms::owner_read | fs::perms::owner_write);
    // This object is only in the session, so the count tells the files apart: 3000 is the old one,
    // 3001 the new one.
    make(part, -1);

    // By default this signal ends the process when a file grows too large. Ignored, it lets the
    // write fail with an error, as on a full disk.
    signal(SIGXFSZ, SIG_IGN);
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    // Only the soft limit is lowered to 20,000 bytes. The hard one stays, so the old limit can be
    // set again.
    const rlimit full_disk{20'000, limit.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full_disk);
    EXPECT_EQ(code_of([&] { OM_save_part(part, file); }), Fault::file_unusable);
    setrlimit(RLIMIT_FSIZE, &limit);
    EXPECT_EQ(std::distance(fs::directory_iterator(dir), {}), 1) << "the broken-off file is still there";

    // The file is opened beside the part in the session and closed again, so each call reads what
    // is on the disk now.
    const auto count_in_file = [&] {
        const tag_t copy = OM_load_part(file);
        const auto count = KYR::OM::objects_of(copy, Thing::ThisClass()).size();
        OM_close_part(copy);
        return count;
    };
    EXPECT_EQ(count_in_file(), 3000u);
    for (int round = 0; round < 12; ++round) {
        const pid_t child = fork();
        if (child == 0) { // until an earlier one was quick enough to end its save
            while (code_of([&] { OM_save_part(part, file); }) == 0) {}
            _exit(0);
        }
        // The wait grows from 2 ms to 20.7 ms over the rounds, so that the kill comes at different
        // stages of the work.
        usleep(2000 + 1700 * round);
        kill(child, SIGKILL);
        // The child must have ended before the file is read, or it might still be writing.
        waitpid(child, nullptr, 0);
        const auto count = count_in_file();
        EXPECT_TRUE(count == 3000u || count == 3001u) << count;
    }
    const auto saved = count_in_file();
    const tag_t again = OM_load_part(file); // as the other program wrote it last
    OM_save_part(again, file);              // in spite of what a killed save left behind
    OM_close_part(again);
    EXPECT_EQ(count_in_file(), saved);
    // The new file takes over the permissions that the old one had.
    EXPECT_EQ(fs::status(file).permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

namespace {
// Belongs to a module that can be unloaded.
struct Ghost : Thing {
    // Holding the registration here lets a test take the class away with reset, as unloading a
    // module would.
    static inline std::unique_ptr<KYR::OM::Class> registered;
    static void load_module() {
        registered = std::make_unique<KYR::OM::Class>("test::Ghost", &Thing::ThisClass(), 0, 0, "test", 1,
                                                      std::vector<std::string>{}, KYR::OM::maker<Ghost, 0>(),
                                                      std::vector<KYR::OM::Attribute>{});
    }
    // This reads the registration, so all Ghosts must be closed or destroyed before it is reset.
    const KYR::OM::Class& ask_class() const override { return *registered; }
};
} // namespace

TEST_F(PartFile, WithoutItsModuleAPartStaysClosed) {
    const tag_t part = KYR::OM::Factory<Part>::Create()->ask_tag();
    Ghost::load_module();
    KYR::OM::create(*Ghost::registered, part);
    OM_save_part(part, dir / "a.prt");
    // The part is closed while its class is still registered; only then may the class go.
    OM_close_part(part);
    Ghost::registered.reset();
    // Caught by hand, because the message is checked as well as the code: it must name the class
    // that is lacking.
    try {
        OM_load_part(dir / "a.prt");
        ADD_FAILURE() << "its welds would be lost with the next save";
    } catch (const KYR::Error::Exception& e) {
        EXPECT_EQ(e.askCode(), 203);
        EXPECT_NE(std::string(e.what()).find("test::Ghost"), std::string::npos) << e.what();
    }
    Ghost::load_module();
    // The refusal left the file as it was, and with the class back its object is there again.
    EXPECT_EQ(KYR::OM::objects_of(OM_load_part(dir / "a.prt"), *Ghost::registered).size(), 1u);
}

TEST_F(PartFile, AReferenceToWhatAnOlderFileLacksReadsNothingUntilTheRightOneIsBack) {
    tag_t plates = KYR::OM::Factory<Part>::Create()->ask_tag();
    const tag_t welds = KYR::OM::Factory<Part>::Create()->ask_tag();
    // This file is written before the plate exists, so the object that the weld will refer to is
    // lacking in it.
    OM_save_part(plates, dir / "older.prt");
    Thing* weld = make(welds, 1);
    weld->SetOther(make(plates, 5));
    OM_save_part(plates, dir / "newer.prt");
    OM_close_part(plates);

    plates = OM_load_part(dir / "older.prt");
    EXPECT_FALSE(weld->GetOther());
    // The part is open and just lacks the object, so this is not the case of a closed part, for
    // which a stub stands.
    EXPECT_FALSE(KYR::OM::is_stub(weld->GetOther().tag));
    make(plates, 6);
    EXPECT_FALSE(weld->GetOther()) << "a new object was taken for the old one";
    // The reference is saved while it leads nowhere. It must still be in the file, or the newer
    // plates could not be connected below.
    OM_save_part(welds, dir / "welds.prt");
    OM_close_part(welds);
    OM_close_part(plates);

    const tag_t again = OM_load_part(dir / "welds.prt");
    weld = dynamic_cast<Thing*>(KYR::OM::objects_of(again, Thing::ThisClass()).at(0));
    OM_load_part(dir / "newer.prt");
    ASSERT_TRUE(weld->GetOther());
    EXPECT_EQ(weld->GetOther()->GetNumber(), 5);
}

TEST_F(PartFile, ACopyBesideItsOriginalIsAPartOfItsOwn) {
    const tag_t part = KYR::OM::Factory<Part>::Create()->ask_tag();
    make(part, 1)->SetOther(make(part, 2));
    OM_save_part(part, dir / "a.prt");
    // The original is still open, so the file's contents are in the session twice and need
    // separate identities.
    const tag_t copy = OM_load_part(dir / "a.prt");
    EXPECT_NE(OM_ask_part_uid(copy), OM_ask_part_uid(part));
    const auto objects = KYR::OM::objects_of(copy, Thing::ThisClass());
    ASSERT_EQ(objects.size(), 2u);
    // The reference inside the copy must lead to the copy's own object and not to its twin in the
    // original.
    EXPECT_EQ(dynamic_cast<Thing*>(objects[0])->GetOther()->ask_part(), copy);
}

// Parts with the same classes are written through the same tables, and a module may bring others in between.
TEST_F(PartFile, PartsSavedInTurnHoldTheirOwnObjectsAlone) {
    const auto new_part = [] { return KYR::OM::Factory<Part>::Create()->ask_tag(); };
    const tag_t many = new_part(), few = new_part(), empty = new_part(), mixed = new_part();
    // Only these objects get a text. The others keep the default, so a text left over from the
    // save before would show.
    for (const int n : {11, 12, 13}) make(many, n)->SetText("a text that the next part lacks");
    make(few, 21);
    make(mixed, 31);
    // Saves and reads back at once, and compares the numbers in their order. The file is named
    // after the tag, which keeps the parts apart.
    const auto expect_saved = [&](tag_t part, const std::vector<int>& numbers) {
        const fs::path file = dir / std::to_string(part);
        OM_save_part(part, file);
        const tag_t copy = OM_load_part(file);
        std::vector<int> saved;
        for (const KYR::OM::Object* o : KYR::OM::objects_of(copy, Thing::ThisClass())) {
            const auto& thing = dynamic_cast<const Thing&>(*o);
            saved.push_back(thing.GetNumber());
            EXPECT_EQ(thing.GetText(), part == many ? "a text that the next part lacks" : "bead");
        }
        EXPECT_EQ(saved, numbers);
        OM_close_part(copy);
    };
    expect_saved(many, {11, 12, 13});
    expect_saved(few, {21});
    expect_saved(empty, {});
    // Each round saves the mixed part with the additional class, then a part without it, then the
    // mixed one again, so that the set of classes changes from save to save.
    for (const int version : {1, 2}) { // the second time its module has been loaded again
        Ghost::load_module();
        auto* ghost = static_cast<Ghost*>(KYR::OM::create(*Ghost::registered, mixed));
        ghost->SetNumber(32);
        expect_saved(mixed, {31, 32});
        expect_saved(few, {21});
        expect_saved(mixed, {31, 32});
        // The object goes before its class is taken away, and the next save must not write it any
        // more.
        KYR::OM::destroy(ghost);
        expect_saved(mixed, {31});
        expect_saved(many, {11, 12, 13});
        // Only after the first round, so that the second one registers the class anew.
        if (version == 1) Ghost::registered.reset();
    }
}
