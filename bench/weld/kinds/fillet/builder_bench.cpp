// Many fillet welds in one part, made by their builder and then built anew by an update: the time for each must not
// grow with their number.
#include "host/om/update.h"
#include "tests/toys/features.h"
#include "tests/weld/kinds/fillet/commit.h"
#include <benchmark/benchmark.h>

using namespace joint;

namespace {
struct Shop { // a wall on a plate
    tag_t part;
    KYR::FEATURE_RECORD *floor, *wall;

    Shop() {
        static int n = 0;
        const auto name = "fillet_bench_" + std::to_string(getpid()) + '_' + std::to_string(++n) + ".prt";
        CONTEXT_set_root_part_quiet(part = PART_create(std::filesystem::temp_directory_path() / name, 0));
        floor = toy::make<toy::Plate>({{"200", "100", "10"}}).frec;
        wall = toy::make<toy::Plate>({{"10", "100", "50"}}).frec;
        UPDATE_do_update();
    }
    ~Shop() { PART_close(part); }
    void weld() const {
        commit({{PX_ask_ptag_of_ky_eid(toy::face_towards(*floor, Z))},
                {PX_ask_ptag_of_ky_eid(toy::face_towards(*wall, X))}});
    }
};

void per_weld(benchmark::State& state) {
    using benchmark::Counter;
    state.counters["per_weld"] =
        Counter(static_cast<double>(state.range(0)), Counter::kIsIterationInvariantRate | Counter::kInvert);
}

void created(benchmark::State& state) {
    const Shop shop;
    for (auto _ : state)
        for (int i = 0; i < state.range(0); ++i) shop.weld();
    per_weld(state);
}

void updated(benchmark::State& state) {
    const Shop shop;
    for (int i = 0; i < state.range(0); ++i) shop.weld();
    for (auto _ : state) {
        EXP_edit_exp(toy::formula(*shop.floor, 2), "12");
        if (UPDATE_do_update().code) state.SkipWithError("the update failed");
    }
    per_weld(state);
}
BENCHMARK(created)->RangeMultiplier(10)->Range(10, 1000)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(updated)->RangeMultiplier(10)->Range(10, 1000)->Iterations(1)->Unit(benchmark::kMillisecond);
} // namespace
