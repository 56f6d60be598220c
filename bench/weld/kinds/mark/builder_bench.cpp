// What one point mark costs in a short and in a long row: made, edited, and matched to a new place.
#include "tests/weld/kinds/mark/lap.h"
#include "weld/kinds/mark/matching.h"
#include <benchmark/benchmark.h>

using namespace marks;

static void per_mark(benchmark::State& state) {
    state.counters["per mark"] = benchmark::Counter(static_cast<double>(state.range(0)),
                                                    benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}
static void allow_many(const Lap& lap) {
    Preferences p = AskPreferencesOf(lap.part);
    p[Preference::id_num_upper_range] = 99999;
    StorePreferences(lap.part, p);
}

static void Make(benchmark::State& state) { // marks, and whether each stands alone
    const Lap lap;
    allow_many(lap);
    for (auto _ : state) lap.row(static_cast<int>(state.range(0)), state.range(1));
    per_mark(state);
}
BENCHMARK(Make)->ArgsProduct({{10, 100, 1000}, {0, 1}})->Iterations(1)->Unit(benchmark::kMillisecond);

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
    per_mark(state);
}
BENCHMARK(Edit)->Arg(10)->Arg(100)->Arg(1000)->Iterations(1)->Unit(benchmark::kMillisecond);

static void Match(benchmark::State& state) { // places 50 apart, and how far the new ones lie aside
    std::vector<Point3> old, now;
    for (int i = 0; i < state.range(0); ++i) {
        old.push_back({50.0 * i, 0, 0});
        now.push_back({50.0 * i, static_cast<double>(i % 2 ? state.range(1) : -state.range(1)), 0});
    }
    for (auto _ : state) benchmark::DoNotOptimize(MapFeaturesToIndices(now, old, {1, 18.75}));
}
BENCHMARK(Match)->ArgsProduct({{1000}, {1, 30}})->Iterations(1)->Unit(benchmark::kMillisecond);
