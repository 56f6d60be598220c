// What one location of a measurement pattern costs in a short and in a long pattern.
#include "tests/weld/kinds/datum/flange.h"
#include <benchmark/benchmark.h>

static void Pattern(benchmark::State& state) {
    const auto locations = static_cast<double>(state.range(0));
    const spots::Stack stack(1, spots::assembly);
    flange::allow_identifiers(stack, 99999);
    for (auto _ : state) {
        auto& b = flange::builder(stack, 100 / (locations - 1));
        b.Commit();
        b.Destroy();
    }
    state.counters["per location"] =
        benchmark::Counter(locations, benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}
BENCHMARK(Pattern)->Arg(10)->Arg(300)->Iterations(1)->Unit(benchmark::kMillisecond);
