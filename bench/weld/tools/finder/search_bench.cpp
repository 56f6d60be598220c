// What the finder takes for all welds of an assembly with as many components as welds. It has to grow with the welds
// alone: ten times as many take ten times as long.
#include "bench/weld/few_to_many.h"
#include "pairs.h"
#include "weld/base/plates/gathering.h"

using namespace KYR;

namespace {
void gather(benchmark::State& state, const tag_list& welds) {
    double established = 0;
    for (auto _ : state) {
        Weld::WeldGathering gathering;
        for (const tag_t weld : welds)
            for (const WELD_ADV_face_set& set : gathering.Gather(weld).face_sets)
                established += set[0].object.status == WELD_ADV_status::established;
    }
    state.counters["faces"] = benchmark::Counter(established, benchmark::Counter::kAvgIterations); // two for each weld
}

void fillets(benchmark::State& state) {
    Pairs pairs(static_cast<int>(state.range(0)), {"10", "50", "50"});
    pairs.AddFillets();
    gather(state, pairs.welds);
}
// Without the update, which takes as long as making the welds.
void fillets_take_their_faces(benchmark::State& state) {
    Pairs pairs(static_cast<int>(state.range(0)), {"10", "50", "50"});
    pairs.AddFillets();
    for (auto _ : state)
        for (const tag_t weld : pairs.welds) {
            auto* parms = parms_of<Weld::FilletWeldParms>(OM::find_as<FEATURE_RECORD>(weld));
            parms->UpdateFromConnectedFaceFinder(parms->AskParentFaces(), false);
        }
}
void spot_welds(benchmark::State& state, bool retained) {
    Pairs pairs(static_cast<int>(state.range(0)), {"40", "50", "2"});
    pairs.AddSpots(retained);
    gather(state, pairs.welds);
}
BENCHMARK(fillets)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK(fillets_take_their_faces)->Name("fillet takes its faces")->Apply(few_to_many);
BENCHMARK_CAPTURE(spot_welds, with_their_faces, false)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(spot_welds, retained, true)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
} // namespace
