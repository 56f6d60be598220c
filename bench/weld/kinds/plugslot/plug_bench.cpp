// A crowned plug beside the kernel work that it needs, and many holes of one plate in one commit: the time for each
// must not grow with their number.
#include "bench/weld/few_to_many.h"
#include "host/kernel/measure.h"
#include "tests/weld/kinds/plugslot/lap.h"

namespace {
constexpr double mm = Lap::mm;

void bare_kernel(benchmark::State& state) {
    for (auto _ : state) {
        const BV_ENTITY_t sheet = BV_BODY_create_sheet_rectangle({}, {0, 0, 1}, {1, 0, 0}, 200 * mm, 200 * mm),
                          circle = BV_CIRCLE_create({0, 0, 5 * mm}, {0, 0, 1}, {1, 0, 0}, 5 * mm);
        BV_BODY_imprint_curves_vector(sheet, circle, {0, 0, -1}, {});
        const BV_ENTITY_t floor = BV_FACE_make_sheet_body(BVP_BODY_FindClosestFace(sheet, {})),
                          solid = BV_BODY_extrude(floor, {0, 0, 1}, 0, 7 * mm);
        BV_BODY_fix_blends(BV_BODY_ask_edges(solid).back(), 1.8 * mm);
        benchmark::DoNotOptimize(BV_TOPOL_eval_mass_props(solid));
        BV_ENTITY_delete({sheet, circle, floor, solid});
    }
}
void crowned(benchmark::State& state) {
    const Lap lap(1);
    for (auto _ : state) {
        const UNDO_scope taken_back("plug");
        auto& b = lap.builder();
        b.SetContourType(KYR::WeldJA::PlugSlotBuilder::EnumContour::Convex);
        EXP_edit_exp(*b.GetContourHeight(), "2");
        b.Commit();
    }
}
void many_holes(benchmark::State& state) {
    const Lap lap(static_cast<int>(state.range(0)));
    for (auto _ : state) lap.builder().Commit();
}
} // namespace

BENCHMARK(bare_kernel)->Name("plug/kernel")->Unit(benchmark::kMillisecond);
BENCHMARK(crowned)->Name("plug/builder")->Unit(benchmark::kMillisecond);
BENCHMARK(many_holes)->Name("plug")->Apply(few_to_many);
