// A fill of many strips: the time for each must not grow with their number.
#include "bench/weld/few_to_many.h"
#include "host/geometry/faces.h"
#include "host/kernel/measure.h"
#include "host/kernel/primitives.h"
#include "host/om/update.h"
#include "host/part/context.h"
#include "tests/toys/features.h"
#include "weld/kinds/fill/builder.h"

using namespace KYR;

static void block_alone(benchmark::State& state) {
    for (auto _ : state) {
        const BV_ENTITY_t strip = BV_BODY_create_solid_block({}, {0, 0, 1}, {1, 0, 0}, 0.005, 0.04, 0.001);
        benchmark::DoNotOptimize(BV_TOPOL_eval_mass_props(strip));
        BV_ENTITY_delete(strip);
    }
}
BENCHMARK(block_alone)->Name("strip of a fill/kernel")->Unit(benchmark::kMillisecond);

static void strips(benchmark::State& state) {
    const tag_t part =
        PART_create(std::filesystem::temp_directory_path() / ("fill_bench_" + std::to_string(getpid()) + ".prt"), 0);
    CONTEXT_set_root_part_quiet(part);
    const tag_t top = toy::face_towards(*toy::make<toy::Plate>({{"8000", "100", "10"}}), {0, 0, 1});
    UPDATE_do_update();
    const Point3 middle = PX_face_ask_centroid(top);
    for (auto _ : state) {
        WeldJA::FillBuilder* b = WeldJA::FillBuilderFactory::Create(nullptr, nullptr);
        b->GetPlacementFace()->AddRule(SC_face_rule({&top, 1}));
        b->SetSubdivideRegion(true);
        b->SetWidth(5);
        b->SetExtrudeHeight(1);
        for (int i = 0; i < state.range(0); ++i) b->NewFillStrip(middle + Vector3{7. * i - 3500, 0, 0}, 40);
        b->Commit();
        if (std::ssize(b->GetCommittedObjects()) != state.range(0) + 1) state.SkipWithError("strips are missing");
        b->Destroy();
    }
    PART_close(part);
}
BENCHMARK(strips)->Name("strip of a fill")->Apply(few_to_many);
