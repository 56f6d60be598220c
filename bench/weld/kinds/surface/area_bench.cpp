// A surface weld within a rectangle, beside the kernel work that it needs.
#include "bench/weld/few_to_many.h"
#include "host/kernel/measure.h"
#include "tests/weld/kinds/surface/panel.h"

namespace {
const std::vector<Point3> corners{{-50, -30, 30}, {50, -30, 30}, {50, 30, 30}, {-50, 30, 30}, {-50, -30, 30}};

void bare_kernel(benchmark::State& state) {
    for (auto _ : state) {
        BV_list lines;
        for (std::size_t i = 1; i < corners.size(); ++i)
            lines.push_back(BVP_BCURVE_create_line_segment(corners[i - 1] * Lap::mm, corners[i] * Lap::mm));
        const BV_ENTITY_t sheet = BV_BODY_create_sheet_rectangle({}, {0, 0, 1}, {1, 0, 0}, 0.2, 0.2);
        BV_BODY_imprint_curves_normal(sheet, lines, {});
        benchmark::DoNotOptimize(BV_TOPOL_eval_mass_props(BVP_BODY_FindClosestFace(sheet, {})));
        BV_ENTITY_delete(lines);
        BV_ENTITY_delete(sheet);
    }
}
void area_weld(benchmark::State& state) {
    const Lap lap(0);
    const tag_list boundary = polyline(lap.part, corners);
    for (auto _ : state) {
        const UNDO_scope taken_back("area");
        surface_builder(lap.part, boundary, lap.top).Commit();
    }
}
} // namespace

void many_areas(benchmark::State& state) {
    const Lap lap(0);
    const tag_list boundary = polyline(lap.part, corners);
    for (auto _ : state)
        for (int i = 0; i < state.range(0); ++i) surface_builder(lap.part, boundary, lap.top).Commit();
}
BENCHMARK(bare_kernel)->Name("surface weld/kernel")->Unit(benchmark::kMillisecond);
BENCHMARK(area_weld)->Name("surface weld/builder")->Unit(benchmark::kMillisecond);
BENCHMARK(many_areas)->Name("surface weld")->Apply(few_to_many);
