// Walking and printing the welds of a part: the time for each must not grow with their number.
#include "host/jam/test_print.h"
#include "host/om/update.h"
#include "tests/toys/features.h"
#include "tests/weld/kinds/fillet/commit.h"
#include "weld/entry/validators/validators.h"
#include <benchmark/benchmark.h>

// Times two ways through all the welds of a part: enumerating them by a cursor, and printing them
// through a validator collection. part_with_fillets builds two plates with the given number of
// fillets between them, and each benchmark closes that part again. Both count welds as items, so
// the rates for 10 and 1,000 welds can be compared directly.
extern "C" int XJA_WeldManager_enumerate(tag_t part, tag_t* cursor, void*);

namespace {
tag_t part_with_fillets(long count) {
    const auto name = "manager_bench_" + std::to_string(getpid()) + ".prt";
    const tag_t part = PART_create(std::filesystem::temp_directory_path() / name, 0);
    CONTEXT_set_root_part_quiet(part);
    const auto *floor = toy::make<toy::Plate>({{"200", "100", "10"}}),
               *wall = toy::make<toy::Plate>({{"10", "100", "50"}});
    // The plates need their bodies before face_towards can look for faces on them.
    UPDATE_do_update();
    for (long i = 0; i < count; ++i)
        joint::commit({{PX_ask_ptag_of_ky_eid(toy::face_towards(*floor, shapes::Z))},
                       {PX_ask_ptag_of_ky_eid(toy::face_towards(*wall, shapes::X))}});
    return part;
}

void enumerated(benchmark::State& state) {
    const tag_t part = part_with_fillets(state.range(0));
    for (auto _ : state) {
        // Zero is both the start and the end of the walk, so the test has to come after the call;
        // a plain while loop would not run at all.
        tag_t cursor = 0;
        do XJA_WeldManager_enumerate(part, &cursor, nullptr);
        while (cursor);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
    PART_close(part);
}
void validated(benchmark::State& state) {
    const tag_t part = part_with_fillets(state.range(0));
    // Static because the printer is given this stream and is not set back to another one when the
    // function returns.
    static std::ostringstream printed;
    KYR::JAM::JAM_test_set_output(printed);
    for (auto _ : state) {
        printed.str({});
        auto* validator = KYR::Weld::WeldCollectionValidatorFactory::FromObject(part);
        validator->SetVersion(0);
        // Version and mask are set before the collection is populated, and it is populated before
        // it prints.
        validator->SetFeatMask(KYR::Weld::ValidatorKind::fillet);
        validator->PopulateValidators();
        validator->PrintTestData();
        KYR::OM::destroy(validator);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
    PART_close(part);
}
} // namespace

BENCHMARK(enumerated)->Arg(10)->Arg(100)->Arg(1000)->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(validated)->Arg(10)->Arg(100)->Arg(1000)->Iterations(3)->Unit(benchmark::kMillisecond);
