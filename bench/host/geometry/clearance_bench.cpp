// Clearance among brackets nested in stacks, one in seven a shape of its own. The time for each body must not grow with
// their number.
#include "host/geometry/clearance.h"
#include "host/part/context.h"
#include "tests/host/geometry/brackets.h"
#include <benchmark/benchmark.h>
#include <filesystem>

static void clearance(benchmark::State& state) {
    const auto file = std::filesystem::temp_directory_path() / ("clearance_" + std::to_string(state.range(0)) + ".prt");
    const tag_t part = PART_create(file, 0);
    CONTEXT_set_root_part_quiet(part);
    const test::Brackets brackets(part, static_cast<int>(state.range(0)), 7);
    std::size_t found = 0;
    for (auto _ : state) {
        const tag_t d = CLEAR_create_dataset(part, "bench");
        CLEAR_set_default_clear_zone(d, 0.5);
        CLEAR_set_obj_list(d, brackets.bodies);
        CLEAR_do_clearance_analysis(d);
        found = CLEAR_ask_interferences(d).size();
        CLEAR_delete_dataset(d);
    }
    if (found != brackets.neighbours.size()) state.SkipWithError("wrong pairs");
    state.counters["per_body"] = benchmark::Counter(
        double(state.range(0)), benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
    PART_close(part);
}
BENCHMARK(clearance)->Arg(1000)->Arg(4000)->Arg(16000)->Unit(benchmark::kMillisecond)->Iterations(1);
