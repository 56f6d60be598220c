// What one label and one symbol on a drawing cost among few and among many welds.
#include "bench/weld/few_to_many.h"
#include "host/annotation/drafting.h"
#include "tests/weld/kinds/mark/lap.h"
#include "weld/tools/annotation/drawing_builder.h"
#include "weld/tools/annotation/label_builder.h"

using namespace marks;

// Measures builder commits for labels and weld symbols against the number of welds selected. This
// helper makes as many welds as the benchmark argument asks for and returns their tags. Both
// benchmarks call it before their loop, then hand the whole list to a new builder in each pass.
static tag_list row_of_welds(const Lap& lap, benchmark::State& state) {
    Preferences p = AskPreferencesOf(lap.part);
    p[Preference::id_num_upper_range] = 99999;
    StorePreferences(lap.part, p);
    tag_list welds;
    for (const FEATURE_RECORD* f : lap.row(static_cast<int>(state.range(0)), true)) welds.push_back(f->ask_tag());
    // The rate divides the number by the measured time and the inversion turns that over: 1000
    // welds in 2 s give 500, then 0.002 s for a weld.
    state.counters["per weld"] = benchmark::Counter(static_cast<double>(state.range(0)),
                                                    benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
    return welds;
}

static void Labels(benchmark::State& state) {
    const Lap lap;
    const tag_list welds = row_of_welds(lap, state);
    for (auto _ : state) {
        auto& b = *KYR::WeldJA::WeldLabelBuilderFactory::Create(nullptr);
        b.GetObjects()->Set(welds);
        b.GetText()->SetEditorText({"[ID] [0.1@X_Pos]"});
        b.Commit();
        b.Destroy();
    }
}
BENCHMARK(Labels)->Name("label")->Apply(few_to_many);

static void Symbols(benchmark::State& state) { // made, and then replaced
    const Lap lap;
    const tag_list welds = row_of_welds(lap, state);
    // DRAFT_create_view accepts only perpendicular unit axes, so this relies on a default Matrix3
    // being such a set.
    const tag_t view = DRAFT_create_view(DRAFT_create_drawing(lap.part, "A", 2), "Top", {}, 1, {});
    for (auto _ : state) {
        auto& b = *KYR::WeldJA::AutoWeldSymbolsBuilderFactory::Create(nullptr);
        b.GetWeldSelection()->Set(welds);
        b.GetUICompSelectDraftingView()->Add(view);
        b.Commit();
        b.Commit();
        b.Destroy();
    }
}
BENCHMARK(Symbols)->Name("symbol")->Apply(few_to_many);
