// A surface weld within a rectangle, beside the kernel work that it needs.
#include "bench/weld/few_to_many.h"
#include "host/kernel/measure.h"
#include "tests/toys/features.h"
#include "tests/weld/kinds/surface/panel.h"

namespace {
// Times a surface weld inside a rectangle in three ways: the kernel calls alone, one weld by the
// builder, and a row of welds on one long plate. All three share the five corners, the last equal
// to the first so that the outline closes. In the two builder runs the outlines are made before
// the timed loop.
const std::vector<Point3> corners{{-50, -30, 30}, {50, -30, 30}, {50, 30, 30}, {-50, 30, 30}, {-50, -30, 30}};

void bare_kernel(benchmark::State& state) {
    for (auto _ : state) {
        BV_list lines;
        // Starts at 1 because a line joins a corner to the one before it: five corners give four
        // lines.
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
    const double row = 130. * static_cast<double>(state.range(0));
    const tag_t top = toy::face_towards(*toy::make<toy::Plate>({{EXP_format_value(row), "100", "10"}}), {0, 0, 1});
    // Centre of the first cell of 130: with three areas the row is 390 long and the shift 130, so
    // the centres lie at -130, 0 and 130 from the middle.
    const Point3 start = PX_face_ask_centroid(top) - Vector3{row / 2 - 65, 0, 0};
    std::vector<tag_list> boundaries;
    for (int i = 0; i < state.range(0); ++i) {
        std::vector<Point3> there = corners;
        for (Point3& p : there) p = start + (p - Point3{}) + Vector3{130. * i, 0, 0};
        boundaries.push_back(polyline(lap.part, there));
    }
    UPDATE_do_update();
    for (auto _ : state)
        for (const tag_list& boundary : boundaries) surface_builder(lap.part, boundary, top).Commit();
}
BENCHMARK(bare_kernel)->Name("surface weld/kernel")->Unit(benchmark::kMillisecond);
BENCHMARK(area_weld)->Name("surface weld/builder")->Unit(benchmark::kMillisecond);
BENCHMARK(many_areas)->Name("surface weld")->Apply(few_to_many);
