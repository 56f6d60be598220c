// Files that are replaced together: whatever call fails, and wherever the program is killed, all are old or all are
// new.
#include "host/system/error.h"
#include "host/system/files.h"
#include "host/system/new_files.h"
#include "tests/folder.h"
#include <csignal>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {
enum class Mishap { failure, death };
Mishap mishap;
int calls_until_mishap = 0; // 0: none comes
bool exchanges = true;      // not all disks do

// Counts down the calls below and strikes once, when the count goes from 1 to 0. With 2, the first
// call works, the second strikes, and the third finds 0 and works again, so tidying up after a
// failure is not disturbed.
bool fails() {
    if (!calls_until_mishap || --calls_until_mishap) return false;
    // SIGKILL cannot be caught, so no destructor or handler tidies the disk first.
    if (mishap == Mishap::death) raise(SIGKILL);
    errno = ENOSPC;
    return true;
}
} // namespace
// The system's own calls, by which the library writes.
extern "C" int fsync(int file) { return fails() ? -1 : static_cast<int>(syscall(SYS_fsync, file)); }
// Goes to the kernel by syscall, since calling rename from here would call this function again.
// Without flags, renameat2 is a plain rename.
extern "C" int rename(const char* from, const char* to) noexcept {
    return fails() ? -1 : static_cast<int>(syscall(SYS_renameat2, AT_FDCWD, from, AT_FDCWD, to, 0));
}
// With exchanges off it refuses before asking fails(), so the refusal does not use up the count.
extern "C" int renameat2(int a, const char* from, int b, const char* to, unsigned how) noexcept {
    if (exchanges) return fails() ? -1 : static_cast<int>(syscall(SYS_renameat2, a, from, b, to, how));
    errno = EINVAL;
    return -1;
}

class Disk : public testing::TestWithParam<std::tuple<bool, const char*>> {};
// Moves the mishap to call 1, 2, 3 and so on, until a run ends before its mishap comes. After each
// run one file is opened, and then the five must agree.
TEST_P(Disk, HasAllNewFilesOrNone) {
    const std::string names[] = {"weld", "subset", "sub/plate", "sub/web", "workset"}; // the first is new
    const char* opened = nullptr;
    std::tie(exchanges, opened) = GetParam();
    for (const Mishap m : {Mishap::failure, Mishap::death}) {
        bool was_reached = true, was_old = false, was_new = false;
        for (int n = 1; was_reached; ++n) {
            SCOPED_TRACE((m == Mishap::death ? "killed at call " : "failed call ") + std::to_string(n));
            const TemporaryFolder dir;
            std::filesystem::create_directory(dir / "sub");
            // "weld" gets no old text, so whether it exists tells later which state the folder is
            // in.
            for (const auto& name : names)
                if (name != "weld") WriteFile(dir / name, "old " + name);
            // The mishap is set in the child alone. In the parent the count stays 0, so
            // FinishNewFiles meets none.
            const pid_t child = fork();
            if (!child) {
                mishap = m;
                calls_until_mishap = n;
                try {
                    // Destroyed at the end of this block or while an exception unwinds, hence
                    // before _exit, which runs no destructors and so leaves dir to the parent.
                    NewFiles files;
                    for (const auto& name : names) files.write(dir / name, "new " + name, [] {});
                    files.put_in_place();
                } catch (const KYR::Error::Exception&) { _exit(1); }
                // 2 means that the mishap never came, which ends the loop; 0 that it came and the
                // files were put in place all the same.
                _exit(calls_until_mishap ? 2 : 0);
            }
            int status = 0;
            waitpid(child, &status, 0);
            was_reached = !WIFEXITED(status) || WEXITSTATUS(status) != 2;
            const bool said_so = WIFEXITED(status) && WEXITSTATUS(status) == 1;

            FinishNewFiles(dir / opened);
            const bool is_new = std::filesystem::exists(dir / "weld");
            for (const auto& name : names)
                if (is_new || name != "weld") { EXPECT_EQ(ReadFile(dir / name), (is_new ? "new " : "old ") + name); }
            // A reported failure must also leave no drafts or notes behind: just subset and
            // workset here, plate and web in sub.
            if (said_so) {
                EXPECT_FALSE(is_new);
                EXPECT_EQ(CFI_list_files(dir).size(), 2u);
                EXPECT_EQ(CFI_list_files(dir / "sub").size(), 2u);
            }
            (is_new ? was_new : was_old) = true;
        }
        // Had just one of the two outcomes turned up, the mishaps would not have covered both
        // sides of the replacement.
        EXPECT_TRUE(was_old && was_new);
    }
}

// The part in another folder is perhaps opened before the workset is.
INSTANTIATE_TEST_SUITE_P(NewFiles, Disk,
                         testing::Combine(testing::Bool(), testing::Values("subset", "sub/plate", "workset")));

TEST(NewFiles, LeaveAloneWhatWasPutThereAfterTheProgramWasKilled) {
    const TemporaryFolder dir;
    for (const char* name : {"subset", "workset"}) WriteFile(dir / name, "old");
    if (const pid_t child = fork()) {
        waitpid(child, nullptr, 0);
    } else {
        NewFiles files;
        for (const char* name : {"subset", "workset"}) files.write(dir / name, "new", [] {});
        mishap = Mishap::death;
        calls_until_mishap = 4; // the note about both is there
        files.put_in_place();
    }
    // Somebody restores a file before the next opening. Finishing the job now would overwrite it,
    // and finishing only the other would mix old and new, so both must stay.
    std::ofstream(dir / "subset") << "backup";
    FinishNewFiles(dir / "workset");
    EXPECT_EQ(ReadFile(dir / "subset"), "backup");
    EXPECT_EQ(ReadFile(dir / "workset"), "old");
}

TEST(NewFiles, SayThatAnotherProgramHasTakenThem) {
    const TemporaryFolder dir;
    WriteFile(dir / "workset", "old");
    NewFiles files;
    files.write(dir / "workset", "new", [] {});
    // The new text waits under this name until it is put in place. That it is gone is the sign of
    // another writer.
    std::filesystem::remove(dir / "workset.new");
    try {
        files.put_in_place();
        ADD_FAILURE() << "nobody noticed";
    } catch (const KYR::Error::Exception& e) {
        EXPECT_NE(std::string(e.what()).find("another program is writing it"), std::string::npos) << e.what();
    }
    EXPECT_EQ(ReadFile(dir / "workset"), "old");
}
