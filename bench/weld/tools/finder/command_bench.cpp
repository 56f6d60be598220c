// The finder's whole command: analysis and tree, then the commit of all welds. Both have to grow with the welds alone.
#include "bench/weld/few_to_many.h"
#include "pairs.h"
#include "weld/tools/finder/builder.h"
#include <chrono>

namespace {
// Times the steps of the finder's command for welds that a benchmark has prepared: making the
// builder with its analysis, saving the tree and committing, and destroying the builder. The three
// benchmarks differ in their joints and in whether the result is listed by feature sets. After the
// loop the loaded parts are closed, so that the next benchmark starts without them.
void reconnect(benchmark::State& state, const tag_list& welds, bool by_sets) {
    tag_list features;
    // AddSpots() of Pairs hands over points, which are replaced by their features here; a tag
    // without one stays as it is.
    for (const tag_t t : welds)
        features.push_back(MOD_UI_ask_frec_of_disp_entity(t) ? MOD_UI_ask_frec_of_disp_entity(t)->ask_tag() : t);
    auto last = std::chrono::steady_clock::now();
    const auto note = [&](const char* step) {
        // The exchange returns the previous mark and sets the new one, so a step counts from the
        // end of the one before. A later pass overwrites the counters.
        const auto now = std::chrono::steady_clock::now();
        state.counters[step] = std::chrono::duration<double>(now - std::exchange(last, now)).count();
    };
    for (auto _ : state) {
        auto* builder = OM::Factory<WeldJA::ConnectedFaceFinderBuilder>::Create(nullptr, features);
        note("analysis");
        builder->SetListFeatureSet(by_sets);
        builder->GetConnectionFinder()->SaveAllTree();
        builder->Commit();
        state.counters["saved"] = static_cast<double>(builder->GetCommittedObjects().size());
        note("commit");
        builder->Destroy();
        note("end");
    }
    for (const tag_t part : PART_ask_all_loaded()) PART_close(part);
}

void fillets(benchmark::State& state) {
    Pairs pairs(static_cast<int>(state.range(0)), {"10", "50", "50"});
    pairs.AddFillets();
    reconnect(state, pairs.welds, true);
}
void spots_in_pairs(benchmark::State& state) {
    Pairs pairs(static_cast<int>(state.range(0)), {"40", "50", "2"});
    pairs.AddSpots(true);
    reconnect(state, pairs.welds, false);
}
void spots_in_one_set(benchmark::State& state) {
    spots::Stack stack(2, spots::assembly);
    std::vector<Point2> places;
    // Spreads them between 5 and 95 whatever their number: 100 spots lie 0.9 apart, the last at
    // 94.1.
    for (int i = 0; i < state.range(0); ++i) places.push_back({5 + 90.0 * i / static_cast<double>(state.range(0)), 30});
    reconnect(state, {stack.weld(places).ask_tag()}, true);
}
BENCHMARK(fillets)->Name("fillet reconnected")->Apply(few_to_many);
BENCHMARK(spots_in_pairs)->Name("spot reconnected")->Apply(few_to_many);
BENCHMARK(spots_in_one_set)->Name("spot of one set reconnected")->Apply(few_to_many);
} // namespace
