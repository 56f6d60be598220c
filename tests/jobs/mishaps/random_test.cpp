// Calls at random, on a part with a weld of each kind: none may end the program or hang it, and undo brings all back.
#include "host/builder/command.h"
#include "host/jam/script.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/part/context.h"
#include "host/part/part.h"
#include "host/system/library.h"
#include "tests/jobs/every_kind.h"
#include "tests/jobs/mishaps/random_calls.h"
#include "tests/jobs/mishaps/setting.h"
#include <csignal>
#include <execinfo.h>
#include <sys/resource.h>
#include <unistd.h>

// Defined in mishap_ja.cpp; the two signatures have to stay the same.
std::vector<std::string> MISHAP_state();

namespace {
using Lines = std::vector<std::string>;

// Looks only whether a line is present, not where or how often. A class that goes from 3 objects
// to 4 gives one line with "-" and one with "+". An empty answer means no difference.
std::string difference(const char* what, const Lines& before, const Lines& after) {
    std::string out;
    for (const std::string& l : before)
        if (!std::ranges::count(after, l)) out += "\n- " + l;
    for (const std::string& l : after)
        if (!std::ranges::count(before, l)) out += "\n+ " + l;
    return out.empty() ? "" : what + out;
}
// Gives an empty text when the file can't be opened.
std::string read(const char* file) { return (std::ostringstream() << std::ifstream(file).rdbuf()).str(); }

void know_welds(RandomCalls& script, tag_t part) {
    script.Know(part);
    for (const FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part)) {
        script.Know(f->ask_tag());
        for (const tag_t body : FREC_ask_body_eids(*f)) {
            script.Know(body);
            for (const tag_t face : ES_solid_ask_faces(body)) script.Know(face);
        }
    }
}
// The open builders go first, and the update runs before the state is read, so that nothing
// pending is counted as part of the result.
Lines settled(tag_t part) {
    KYR::DestroyOpenBuilders(); // as the program does when a script has ended
    CONTEXT_set_root_part_quiet(part);
    UPDATE_do_update();
    return MISHAP_state();
}

// Each answers what is wrong with the part after the calls, and after one way to come back to it.
std::string play_and_undo(unsigned seed, int calls) {
    const tag_t part = CONTEXT_ask_work_part();
    const Lines before = MISHAP_state();
    // Set before the first call, so that undoing to it takes back all of them.
    const UNDO_mark_t start = UNDO_KY_set_mark("start");
    RandomCalls script(seed);
    know_welds(script, part);
    for (int i = 0; i < calls; ++i) script.Call();
    UNDO_KY_undo_to_mark(start);
    // MISHAP_state reads the work part, which the calls may have changed.
    CONTEXT_set_root_part_quiet(part);
    return difference("undone", before, MISHAP_state());
}
// Leaves "journal.js" and "state" in the folder, from which replay() works afterwards.
std::string play_and_load(unsigned seed, int calls) {
    const tag_t part = CONTEXT_ask_work_part();
    std::ofstream journal("journal.js");
    journal << std::unitbuf; // it tells how far a script came that broke down
    KYR::JAM::journal_start(journal);
    RandomCalls script(seed);
    know_welds(script, part);
    for (int i = 0; i < calls; ++i) script.Call();
    KYR::JAM::journal_stop();
    const Lines done = settled(part);
    std::ofstream state("state");
    for (const std::string& l : done) state << l << '\n';
    PART_save_as(part, "saved.prt");
    // With all parts closed, the load has to read the saved file instead of finding the part in
    // memory.
    for (const tag_t p : PART_ask_all_loaded()) PART_close(p);
    CONTEXT_set_root_part_quiet(PART_load("saved.prt"));
    return difference("loaded", done, MISHAP_state());
}
// Ignores seed and count: it repeats what play_and_load wrote down in the same folder, so it has
// to run after that.
std::string replay(unsigned, int) {
    // Both files are read into memory first, because the loop below empties the folder.
    const std::string journal = read("journal.js");
    std::istringstream state(read("state"));
    for (const auto& file : std::filesystem::directory_iterator(".")) remove_all(file.path()); // it makes them again
    // A journal that lacks some of the calls can't lead to the same state, so it is not compared.
    if (journal.find("not recorded") != journal.npos) return {};
    const tag_t part = CONTEXT_ask_work_part();
    KYR::JAM::run_script(journal, "journal.js");
    Lines done;
    for (std::string line; std::getline(state, line);) done.push_back(line);
    return difference("replayed", done, settled(part));
}

// Writes the stack straight to descriptor 2, then raises the signal again with its default action,
// so that the parent sees the child die of it.
void tell(int signal) {
    void* frames[60];
    backtrace_symbols_fd(frames, backtrace(frames, 60), 2);
    std::signal(signal, SIG_DFL);
    raise(signal);
}

#ifdef __SANITIZE_ADDRESS__ // which is slow, and reserves more memory than there is
constexpr rlim_t most_seconds = 200, most_bytes = RLIM_INFINITY;
#else
// 20 seconds of processor time and 8 GiB. The type is widened before the shift, which would
// overflow an int.
constexpr rlim_t most_seconds = 20, most_bytes = rlim_t{8} << 30;
#endif

// In a process of its own, in the folder.
std::string run_apart(std::string (*play)(unsigned, int), unsigned seed, int calls,
                      const std::filesystem::path& folder) {
    std::filesystem::create_directories(folder);
    // Text still in the buffers would otherwise be copied by fork and come out twice.
    std::fflush(nullptr);
    const pid_t child = fork();
    if (!child) {
        std::filesystem::current_path(folder);
        const bool heard = std::freopen("out", "w", stdout) && std::freopen("err", "w", stderr);
        const rlimit seconds{most_seconds, most_seconds}, bytes{most_bytes, most_bytes};
        setrlimit(RLIMIT_CPU, &seconds);
        setrlimit(RLIMIT_AS, &bytes);
        for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGXCPU}) std::signal(signal, tell);
        std::string wrong;
        try {
            wrong = play(seed, calls);
        } catch (const std::exception& e) { wrong = std::string("raised ") + e.what(); }
        // The temporary stream closes at the end of this statement. That matters, since _exit
        // flushes nothing, and runs none of the exit handlers that belong to the parent's test
        // run.
        std::ofstream("wrong") << wrong;
        _exit(!heard);
    }
    int status = 0;
    waitpid(child, &status, 0);
    // A signal counts first, then a bad status; the file is read only when the child came to its
    // end.
    if (WIFSIGNALED(status)) return strsignal(WTERMSIG(status));
    if (WEXITSTATUS(status)) return "ended with " + std::to_string(WEXITSTATUS(status));
    return read((folder / "wrong").c_str());
}
} // namespace

// By hand over thousands: SEAM_SEED=1 SEAM_SCRIPTS=5000 SEAM_KEEP=/tmp/failed
TEST_F(EveryKind, SurvivesRandomScripts) {
    welded("");
    KYR::System::InitializeLibraries();
    CONTEXT_set_root_part_quiet(PART_load(dir / "out.prt"));
    const int first = setting("SEAM_SEED", 1), count = setting("SEAM_SCRIPTS", 4);
    const char* kept = std::getenv("SEAM_KEEP");
    for (int seed = first; seed < first + count; ++seed) {
        const auto folder = std::filesystem::path(kept ? kept : dir.c_str()) / std::to_string(seed);
        std::filesystem::remove_all(folder);
        std::string wrong;
        // The three share one folder and run in this order, each in a process of its own, until
        // one finds something wrong. The folder of such a seed is not removed here.
        for (const auto play : {play_and_undo, play_and_load, replay})
            if (wrong.empty()) wrong = run_apart(play, static_cast<unsigned>(seed), setting("SEAM_CALLS", 300), folder);
        EXPECT_EQ(wrong, "") << "seed " << seed;
        if (wrong.empty()) std::filesystem::remove_all(folder);
    }
    for (const tag_t part : PART_ask_all_loaded()) PART_close(part);
}
