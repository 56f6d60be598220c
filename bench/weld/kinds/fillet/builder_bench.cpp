// Many fillet welds in one part, made by their builder and then built anew by an update: the time for each must not
// grow with their number.
#include "bench/weld/few_to_many.h"
#include "host/om/update.h"
#include "tests/toys/features.h"
#include "tests/weld/kinds/fillet/commit.h"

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
BENCHMARK(created)->Name("fillet")->Apply(few_to_many);
BENCHMARK(updated)->Name("fillet updated")->Apply(few_to_many);
} // namespace
