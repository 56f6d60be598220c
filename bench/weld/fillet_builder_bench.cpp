// A fillet weld by its builder, beside its bare construction: what picking, attributes, undo and the update cost.
#include "host/om/update.h"
#include "tests/weld/fillet/joint.h"
#include "weld/fillet/builder.h"
#include <benchmark/benchmark.h>

using namespace joint;

// Times the bare construction of a fillet body and the whole way through the builder, both from
// the same tee with legs of 6. Each run gets a new part under a name of its own. construction
// deletes its body in each pass, so its part does not fill up.
static tag_t fresh_part() {
    static int n = 0;
    const auto name = "fillet_bench_" + std::to_string(getpid()) + '_' + std::to_string(++n) + ".prt";
    const tag_t part = PART_create(std::filesystem::temp_directory_path() / name, 0);
    CONTEXT_set_root_part_quiet(part);
    return part;
}

static void construction(benchmark::State& state) {
    const tag_t part = fresh_part();
    const Record r = weld(tee(), 6, 6);
    for (auto _ : state) {
        // The call gets a copy, so whatever it writes there does not reach the next pass.
        Record own = r;
        BV_ENTITY_delete(FILLWELD_create_fillet_weld_body(own).body);
    }
    PART_close(part);
}
BENCHMARK(construction)->Unit(benchmark::kMillisecond);

static void through_the_builder(benchmark::State& state) { // the welds stay: each is one more in the part
    const tag_t part = fresh_part();
    const Record r = weld(tee(), 6, 6);
    // The tag must be that of a collector, as the result is used without a check.
    const auto rules = [](tag_t t) { return KYR::OM::find_as<KYR::SC_collector>(t)->AskRules(); };
    const auto first = rules(r.face_set1.collector), second = rules(r.face_set2.collector);
    CM_create_brep_frecs(part);
    for (auto _ : state) {
        auto* b = KYR::WeldJA::FilletBuilderFactory::Create(nullptr, nullptr);
        b->GetFaceSet1()->ReplaceRules(first);
        b->GetFaceSet2()->ReplaceRules(second);
        EXP_edit_exp(*b->GetFirstLeg(), "6");
        b->SetThroatThickToggle(false);
        b->SetAssociative(true);
        b->Commit();
        b->Destroy();
    }
    PART_close(part);
}
BENCHMARK(through_the_builder)->Unit(benchmark::kMillisecond)->Iterations(50);
// Since the welds stay, the number of passes is also the number of welds in the part at the end.
// The two averages differ if a weld gets dearer as the part fills.
BENCHMARK(through_the_builder)->Unit(benchmark::kMillisecond)->Iterations(500);
