// Many fillet welds in one part, made by their builder and then built anew by an update: the time for each must not
// grow with their number.
#include "bench/weld/few_to_many.h"
#include "host/om/update.h"
#include "tests/toys/features.h"
#include "tests/weld/kinds/fillet/commit.h"
#include "weld/base/preferences/part_preferences.h"
#include <ctime>
#include <malloc.h>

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

void created(benchmark::State& state) {
    const Shop shop;
    for (auto _ : state)
        for (int i = 0; i < state.range(0); ++i) shop.weld();
}

void updated(benchmark::State& state) {
    const Shop shop;
    for (int i = 0; i < state.range(0); ++i) shop.weld();
    for (auto _ : state) {
        EXP_edit_exp(toy::formula(*shop.floor, 2), "12");
        if (UPDATE_do_update().code) state.SkipWithError("the update failed");
    }
}
// The time for the last tenth of the welds over that for the first, which is to stay below 1.3; and the memory that a
// weld holds, with what undo keeps of its builder.
void ten_thousandth(benchmark::State& state) {
    const Shop shop;
    WELD_pref_populate_udo_data();
    WELD_set_pref_id_num_upper_range(1'000'000);
    const auto seconds_for = [&](std::int64_t welds) {
        const std::clock_t start = std::clock();
        for (std::int64_t i = 0; i < welds; ++i) shop.weld();
        return static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
    };
    const std::int64_t tenth = state.range(0) / 10;
    const auto held = [] { return static_cast<double>(mallinfo2().uordblks + mallinfo2().hblkhd); };
    for (auto _ : state) {
        const double before = held(), first = seconds_for(tenth);
        seconds_for(8 * tenth);
        state.counters["last_over_first"] = seconds_for(tenth) / first;
        state.counters["bytes_per_weld"] = (held() - before) / static_cast<double>(10 * tenth);
    }
}
BENCHMARK(ten_thousandth)->Arg(10000)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(created)->Name("fillet")->Apply(few_to_many);
BENCHMARK(updated)->Name("fillet updated")->Apply(few_to_many);
} // namespace
