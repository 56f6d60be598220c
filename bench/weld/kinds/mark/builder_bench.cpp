// What one point mark costs in a short and in a long row: made, edited, and matched to a new place.
#include "bench/weld/few_to_many.h"
#include "host/kernel/measure.h"
#include "host/kernel/primitives.h"
#include "tests/weld/kinds/mark/lap.h"
#include "weld/kinds/mark/matching.h"

using namespace marks;

static void allow_many(const Lap& lap) {
    Preferences p = AskPreferencesOf(lap.part);
    p[Preference::id_num_upper_range] = 99999;
    StorePreferences(lap.part, p);
}

static void sphere_alone(benchmark::State& state) { // that shows a mark or a spot, and its area
    for (auto _ : state) {
        const BV_ENTITY_t sphere = BV_BODY_create_solid_sphere({}, {0, 0, 1}, {1, 0, 0}, 0.005);
        benchmark::DoNotOptimize(BV_TOPOL_eval_mass_props(BV_BODY_ask_faces(sphere)[0]));
        BV_ENTITY_delete(sphere);
    }
}
BENCHMARK(sphere_alone)->Name("mark/kernel")->Unit(benchmark::kMillisecond);
BENCHMARK(sphere_alone)->Name("spot/kernel")->Unit(benchmark::kMillisecond);
BENCHMARK(sphere_alone)->Name("measurement/kernel")->Unit(benchmark::kMillisecond);

static void make(benchmark::State& state, bool each_alone) {
    const Lap lap;
    allow_many(lap);
    for (auto _ : state) lap.row(static_cast<int>(state.range(0)), each_alone);
}
BENCHMARK_CAPTURE(make, in_a_row, false)->Name("mark in a row")->Apply(few_to_many);
BENCHMARK_CAPTURE(make, each_alone, true)->Name("mark of its own")->Apply(few_to_many);

static void Edit(benchmark::State& state) {
    const Lap lap;
    allow_many(lap);
    FEATURE_RECORD* master = lap.row(static_cast<int>(state.range(0)))[0];
    for (auto _ : state) {
        PointMarkBuilder& b = lap.open(master);
        EXP_edit_exp(*b.Guides()[0]->GetStartDistance()->GetExpression(), "20");
        b.AppendPoints(false, 0);
        Lap::finish(b);
    }
}
BENCHMARK(Edit)->Name("mark edited")->Apply(few_to_many);

static void Match(benchmark::State& state) { // places 50 apart, and how far the new ones lie aside
    std::vector<Point3> old, now;
    for (int i = 0; i < state.range(0); ++i) {
        old.push_back({50.0 * i, 0, 0});
        now.push_back({50.0 * i, static_cast<double>(i % 2 ? state.range(1) : -state.range(1)), 0});
    }
    for (auto _ : state) benchmark::DoNotOptimize(MapFeaturesToIndices(now, old, {1, 18.75}));
}
BENCHMARK(Match)->ArgsProduct({{1000}, {1, 30}})->Iterations(1)->Unit(benchmark::kMillisecond);
