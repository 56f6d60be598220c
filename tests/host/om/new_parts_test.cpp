// Parts that are saved together: whatever call fails, and wherever the program is killed, all are old or all are new,
// and reading them changes nothing.
#include "host/om/new_parts.h"
#include "host/om/sealed.h"
#include "host/system/error.h"
#include "host/system/files.h"
#include "tests/folder.h"
#include <csignal>
#include <fcntl.h>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace KYR::OM;
namespace fs = std::filesystem;

namespace {
enum class Mishap { failure, death };
Mishap mishap;
int calls_until_mishap = 0; // 0: none comes
bool links = true;          // not all disks have them

bool fails() {
    if (!calls_until_mishap || --calls_until_mishap) return false;
    if (mishap == Mishap::death) raise(SIGKILL);
    errno = ENOSPC;
    return true;
}
} // namespace
// The system's own calls, by which the library writes.
extern "C" int fsync(int) { return fails() ? -1 : 0; } // it would only take time
extern "C" int rename(const char* from, const char* to) noexcept {
    return fails() ? -1 : static_cast<int>(syscall(SYS_rename, from, to));
}
extern "C" int link(const char* from, const char* to) noexcept {
    if (links) return fails() ? -1 : static_cast<int>(syscall(SYS_link, from, to));
    errno = EPERM;
    return -1;
}
extern "C" int linkat(int from_folder, const char* from, int to_folder, const char* to, int flags) noexcept {
    return fails() ? -1 : static_cast<int>(syscall(SYS_linkat, from_folder, from, to_folder, to, flags));
}
extern "C" int remove(const char* path) noexcept {
    if (mishap == Mishap::death) fails(); // what cannot be removed otherwise costs nothing
    const int result = static_cast<int>(syscall(SYS_unlink, path));
    return result && errno == EISDIR ? static_cast<int>(syscall(SYS_rmdir, path)) : result;
}

namespace {
const std::string deck(220, 'd'); // as long as some data managements call them
const std::string names[] = {"weld.prt", "subset.prt", "sub/" + deck + "plate.prt", "sub/" + deck + "web.prt",
                             "workset.prt"}; // the first is new

class Design : public testing::Test {
  protected:
    void SetUp() override {
        fs::create_directory(dir / "sub"); // as it was, whatever was saved since
        for (const auto& name : names)
            if (name != names[0]) WriteFile(dir / name, sealed("old " + name));
    }
    void save(const std::string& state) const {
        NewParts files(dir / "workset.prt");
        for (const auto& name : names) files.write(state + name, dir / name);
        files.put_in_place([] {});
    }
    // In another process. False: it had done its work before the call came.
    bool save_with_mishap_at(int call, const std::string& state, bool* said_so = nullptr) const {
        const pid_t child = fork();
        if (!child) {
            calls_until_mishap = call;
            try {
                save(state);
            } catch (const KYR::Error::Exception&) { _exit(1); }
            _exit(calls_until_mishap ? 2 : 0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        if (said_so) *said_so = WIFEXITED(status) && WEXITSTATUS(status) == 1;
        return !WIFEXITED(status) || WEXITSTATUS(status) != 2;
    }
    static std::map<std::string, std::string> all_in(const fs::path& folder) {
        std::map<std::string, std::string> files;
        for (const auto& f : fs::recursive_directory_iterator(folder))
            if (f.is_regular_file()) files[f.path().lexically_relative(folder)] = ReadFile(f.path());
        return files;
    }
    // "old " or "new ", as all parts are.
    static std::string state_in(const fs::path& folder) {
        const auto before = all_in(folder);
        const std::string state = unsealed(read_part_file(folder / names[1])).substr(0, 4);
        EXPECT_EQ(is_there(folder / names[0]), state != "old ");
        for (const auto& name : names)
            if (is_there(folder / name)) {
                EXPECT_EQ(unsealed(read_part_file(folder / name)), state + name);
                EXPECT_EQ(end_of_file(folder / name), end_of(read_part_file(folder / name)));
            }
        EXPECT_EQ(all_in(folder), before);
        return state;
    }
    TemporaryFolder dir;
};
class OnDisk : public Design, public testing::WithParamInterface<bool> {};
} // namespace

TEST_P(OnDisk, AllPartsAreOldOrAllAreNew) {
    links = GetParam();
    for (const Mishap m : {Mishap::failure, Mishap::death}) {
        mishap = m;
        std::set<std::string> seen;
        bool was_reached = true;
        for (int n = 1; was_reached; ++n) {
            SCOPED_TRACE((m == Mishap::death ? "killed at call " : "failed call ") + std::to_string(n));
            fs::remove(dir / names[0]);
            SetUp();
            bool said_so = false;
            was_reached = save_with_mishap_at(n, "new ", &said_so);
            const std::string state = state_in(dir);
            seen.insert(state);
            if (said_so) {
                EXPECT_EQ(state, "old ");
                EXPECT_EQ(all_in(dir).size(), 4u);
            }
            const TemporaryFolder copy;
            fs::copy(dir / "", copy / "", fs::copy_options::recursive | fs::copy_options::overwrite_existing);
            EXPECT_EQ(state_in(copy), state);

            save("3rd "); // also puts in order what was left
            EXPECT_EQ(state_in(dir), "3rd ");
            EXPECT_EQ(all_in(dir).size(), 5u);
        }
        EXPECT_EQ(seen, (std::set<std::string>{"old ", "new "}));
    }
}

// On a full disk the note of a save gets its name, and no line or only a part of it.
TEST_F(Design, PutsAwayNotesThatCouldNotBeWritten) {
    for (const char* id : {"0123456789abcdef", "fedcba9876543210"})
        WriteFile(dir / ("workset.prt." + std::string(id) + ".saving"), id[0] == '0' ? "" : "Seam is sav");
    save("new ");
    EXPECT_EQ(state_in(dir), "new ");
    EXPECT_EQ(all_in(dir).size(), 5u);
}
INSTANTIATE_TEST_SUITE_P(NewParts, OnDisk, testing::Bool());
