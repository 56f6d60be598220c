// Parts that are saved, closed, opened in any order, and damaged.
#include "host/system/error.h"
#include "thing.h"
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

using namespace test;
namespace fs = std::filesystem;
using KYR::OM::find_as;

namespace {
// Saves parts to files in a temporary folder, closes them, loads them again and compares what
// comes back with what was made. The fixture makes the folder before each test and removes it
// afterwards; the process id in its name keeps test programs that run side by side out of each
// other's files. One test follows a reference between two parts through both orders of loading,
// the other feeds the loader damaged bytes and expects an error code.
struct PartFile : testing::Test {
    fs::path dir = fs::temp_directory_path() / ("seam_om_" + std::to_string(getpid()));
    void SetUp() override { fs::create_directories(dir); }
    void TearDown() override { fs::remove_all(dir); }
    // Gives 0 when nothing was thrown, so a file that loads by mistake fails the comparison with
    // 202. Exceptions of other types pass through to the test framework.
    static int code_of(const std::function<void()>& f) {
        try {
            f();
        } catch (const KYR::Error::Exception& e) {
            return e.askCode();
        }
        return 0;
    }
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
    // Handles are kept as text because the loop closes both parts: the weld has to be found anew
    // by its name after each load.
    const std::string plate_name = KYR::OM::ask_handle(plate->ask_tag()), weld_name = KYR::OM::ask_handle(weld->ask_tag());
    OM_save_part(welds, dir / "welds.prt");
    OM_save_part(plates, dir / "plates.prt");

    for (const bool plates_first : {true, false}) {
        OM_close_part(plates);
        OM_close_part(welds);
        if (plates_first) plates = OM_load_part(dir / "plates.prt");
        welds = OM_load_part(dir / "welds.prt");
        weld = find_as<Thing>(KYR::OM::of_handle(weld_name));
        ASSERT_TRUE(weld);
        if (!plates_first) {
            EXPECT_FALSE(weld->GetOther());
            // Until the plates are loaded the reference reads as null, yet its tag is a stub that
            // remembers the target.
            EXPECT_TRUE(KYR::OM::is_stub(weld->GetOther().tag));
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
    for (int i = 0; i < 200; ++i) make(part, i)->SetText("needle");
    OM_save_part(part, dir / "a.prt");
    OM_close_part(part);
    std::string good;
    {
        std::ifstream in(dir / "a.prt", std::ios::binary);
        good.assign(std::istreambuf_iterator<char>(in), {});
    }
    const auto write = [&](const std::string& s) { std::ofstream(dir / "a.prt", std::ios::binary) << s; };
    std::string altered = good;
    // Both words have six letters, so the file keeps its length and only its content can give the
    // change away.
    altered.replace(altered.find("needle"), 6, "noodle");
    for (const auto& bad : {good.substr(0, good.size() / 2), good.substr(0, 100), std::string{}, altered}) {
        write(bad);
        EXPECT_EQ(code_of([&] { OM_load_part(dir / "a.prt"); }), 202);
    }
    EXPECT_EQ(code_of([&] { OM_load_part(dir / "none.prt"); }), 202);
    // After five refusals the good bytes must still load.
    write(good);
    EXPECT_NE(OM_load_part(dir / "a.prt"), 0u);
}
