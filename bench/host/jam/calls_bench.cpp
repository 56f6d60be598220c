// Calls for each second: through C++, an exported function's path and a script, with and without a journal.
#include "host/jam/manager.h"
#include "host/jam/script.h"
#include "host/part/context.h"
#include "host/part/part.h"
#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
using namespace KYR;

// Times one and the same call, SetLayer with 7 on one shared part, through JAM::journalled and
// from a script, and also the start of a script. part() creates its part on the first call and
// makes it the root on each one. A Journal covers the whole benchmark that declares it.
static tag_t part() {
    static const tag_t p = PART_create(std::filesystem::temp_directory_path() / "jam_bench.prt", 0);
    CONTEXT_set_root_part_quiet(p);
    return p;
}
struct Journal {
    std::ofstream file{std::filesystem::temp_directory_path() / "jam_bench.js"};
    explicit Journal(bool on) {
        if (on) JAM::journal_start(file);
    }
    // The body of the destructor runs before the stream is destroyed, so the journal stops while
    // its file is still open.
    ~Journal() { JAM::journal_stop(); }
};

static void call_from_cpp(benchmark::State& state) {
    const Journal journal(state.range(0));
    const JAM::Value self = JAM::Tag{part()};
    for (auto _ : state) JAM::journalled("QVOpen.Part", self, "SetLayer", {7});
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(call_from_cpp)->ArgName("journal")->Arg(0)->Arg(1);

static void call_from_script(benchmark::State& state) {
    const Journal journal(state.range(0));
    part();
    for (auto _ : state)
        JAM::run_script("var p = QVOpen.find(''); for (var i = 0; i < 100000; ++i) p.SetLayer(7);", "bench.js");
    // One pass makes 100,000 calls, so counting them gives a rate that compares with
    // call_from_cpp.
    state.SetItemsProcessed(state.iterations() * 100000);
}
BENCHMARK(call_from_script)->ArgName("journal")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

static void start_a_script(benchmark::State& state) {
    for (auto _ : state) JAM::run_script("", "bench.js");
}
BENCHMARK(start_a_script)->Unit(benchmark::kMillisecond);
