// What one location of a measurement pattern costs in a short and in a long pattern.
#include "bench/weld/few_to_many.h"
#include "tests/weld/kinds/datum/flange.h"

static void Pattern(benchmark::State& state) {
    const auto locations = static_cast<double>(state.range(0));
    const spots::Stack stack(1, spots::assembly);
    flange::allow_identifiers(stack, 99999);
    for (auto _ : state) {
        auto& b = flange::builder(stack, 100 / (locations - 1));
        b.Commit();
        b.Destroy();
    }
}
BENCHMARK(Pattern)->Name("measurement location")->Apply(few_to_many);
