// Many fillet welds in one part, made by their builder and then built anew by an update: the time for each must not
// grow with their number.
#include "bench/weld/few_to_many.h"
#include "host/om/update.h"
#include "tests/toys/features.h"
#include "tests/weld/kinds/fillet/commit.h"

using namespace joint;

namespace {
struct Shop { // walls on a plate
    tag_t part;
    KYR::FEATURE_RECORD* floor;
    std::vector<BV_ENTITY_t> walls;

    explicit Shop(std::int64_t many) {
        static int n = 0;
        const auto name = "fillet_bench_" + std::to_string(getpid()) + '_' + std::to_string(++n) + ".prt";
        CONTEXT_set_root_part_quiet(part = PART_create(std::filesystem::temp_directory_path() / name, 0));
        floor = toy::make<toy::Plate>({{std::to_string(60 * many), "100", "10"}});
        for (int i = 0; i < many; ++i) {
            walls.push_back(BV_BODY_create_solid_block(at(60 * i + 30, 50, 10), Z, X, 0.01, 0.1, 0.05));
            KYR::BREF::create(0, walls.back());
        }
        UPDATE_do_update();
    }
    ~Shop() { PART_close(part); }
    void weld() const {
        for (const BV_ENTITY_t wall : walls)
            commit({{PX_ask_ptag_of_ky_eid(toy::face_towards(*floor, Z))}, {face_towards(wall, X)}});
    }
};

void created(benchmark::State& state) {
    const Shop shop(state.range(0));
    for (auto _ : state) shop.weld();
}

void updated(benchmark::State& state) {
    const Shop shop(state.range(0));
    shop.weld();
    for (auto _ : state) {
        EXP_edit_exp(toy::formula(*shop.floor, 2), "12");
        if (UPDATE_do_update().code) state.SkipWithError("the update failed");
    }
}
BENCHMARK(created)->Name("fillet")->Apply(few_to_many);
BENCHMARK(updated)->Name("fillet updated")->Apply(few_to_many);
} // namespace
