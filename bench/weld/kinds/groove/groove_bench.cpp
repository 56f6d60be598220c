// A groove weld with its two cuts beside the bare kernel work for the same solids, and many welds in one part: the time
// for each must not grow with their number.
#include "bench/weld/few_to_many.h"
#include "host/geometry/strips.h"
#include "tests/weld/kinds/fillet/steel.h"
#include "tests/weld/kinds/groove/plates.h"

using namespace groove;

namespace {
struct Shop {
    Shop() {
        CONTEXT_set_root_part_quiet(part = PART_create(dir / "groove.prt", 0));
        WELD_pref_populate_udo_data();
        WELD_set_pref_id_num_upper_range(1'000'000);
    }
    ~Shop() { PART_close(part); }
    const TemporaryFolder dir;
    tag_t part;
};

BV_ENTITY_t plate_of(bool pipe, double side) {
    if (!pipe) return block({0, std::min(0., 50 * side), -10}, {100, std::max(0., 50 * side), 0});
    return joint::without(rod(50, 60, {}, Y * side), rod(40, 60, {}, Y * side));
}
// Draws the triangle, given in y and z, along the joint.
BV_ENTITY_t bar_of(bool pipe, const std::array<Point2, 3>& corners, double beyond) {
    if (!pipe)
        return swept(
            joint::flat({{corners[0].x, corners[0].y}, {corners[1].x, corners[1].y}, {corners[2].x, corners[2].y}},
                        at(-beyond, 0, 0), Y, Z),
            X * (100 + 2 * beyond));
    BV_list sheets;
    for (const int i : {0, 1, 2}) {
        const std::array line{at(0, corners[i].x, 50 + corners[i].y),
                              at(0, corners[(i + 1) % 3].x, 50 + corners[(i + 1) % 3].y)};
        sheets.push_back(TurnedSheet(Weld::Owned(CurveThrough(line)), {}, Y, 2 * std::numbers::pi));
    }
    return BV_BODY_sew_bodies(sheets, 1e-6).body;
}

void bare_kernel(benchmark::State& state, bool pipe) {
    const std::array whole{plate_of(pipe, 1), plate_of(pipe, -1)};
    const double w = v_area / 10;
    for (auto _ : state) {
        const Weld::Owned weld(bar_of(pipe, {{{w, 0}, {-w, 0}, {0, -10}}}, 0));
        benchmark::DoNotOptimize(BV_TOPOL_eval_mass_props(weld.get()));
        for (const double side : {1., -1.}) {
            const Weld::Owned plate(BV_ENTITY_copy(whole[side < 0]));
            joint::without(plate,
                           bar_of(pipe, {{{1.1 * w * side, 1}, {-0.1 * w * side, 1}, {-0.1 * w * side, -11}}}, 20));
        }
    }
}

void updated(benchmark::State& state, bool pipe) {
    const Shop shop;
    const double top = pipe ? 50 : 0;
    const FEATURE_RECORD* made = weld({imported(plate_of(pipe, 1), {{pipe ? 0. : 50, 25, top}}),
                                       imported(plate_of(pipe, -1), {{pipe ? 0. : 50, -25, top}})})
                                     .at(0);
    for (auto _ : state) {
        UPDATE_log_object_to_update(made->ask_tag());
        if (UPDATE_do_update().code) state.SkipWithError("the update failed");
    }
}

void created(benchmark::State& state) {
    const Shop shop;
    std::vector<std::array<Plate, 2>> joints;
    for (int i = 0; i < state.range(0); ++i) {
        const double x = 130 * i;
        joints.push_back({imported(block({x, 0, -10}, {x + 100, 50, 0}), {{x + 50, 25, 0}}),
                          imported(block({x, -50, -10}, {x + 100, 0, 0}), {{x + 50, -25, 0}})});
    }
    for (auto _ : state)
        for (const auto& plates : joints) weld(plates);
}
} // namespace

BENCHMARK_CAPTURE(bare_kernel, plates, false)->Name("groove/kernel")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(updated, plates, false)->Name("groove/builder")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(bare_kernel, pipe, true)->Name("groove round a pipe/kernel")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(updated, pipe, true)->Name("groove round a pipe/builder")->Unit(benchmark::kMillisecond);
BENCHMARK(created)->Name("groove")->Apply(few_to_many);
