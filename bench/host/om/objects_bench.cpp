// 100,000 objects of eleven attributes each: changed and undone, saved, loaded, closed.
#include "host/om/update.h"
#include "tests/host/om/thing.cpp"
#include <benchmark/benchmark.h>
#include <filesystem>

using namespace test;

namespace {
// Fills a part with 100,000 things and times a change to each of them, its undoing, and saving,
// loading and closing the part. Change, Undo and Save each build a Filled of their own and close
// its part at the end. Load and Close read the file that Save leaves behind, so Save has to run
// first. Where a pass needs steps that are not measured, the timer is paused around them.
constexpr int count = 100'000;

struct Filled {
    tag_t part = KYR::OM::Factory<Part>::Create()->ask_tag();
    std::vector<Thing*> things;
    Filled() {
        for (int i = 0; i < count; ++i) {
            things.push_back(make(part, i));
            things.back()->SetText("Fillet weld " + std::to_string(i));
            things.back()->SetTitles({"Length", "Leg"});
            // Each thing refers to the one before it, so thing 5 points to thing 4. The first has
            // none to point to.
            if (i) things.back()->SetOther(things[i - 1]);
        }
    }
};
const std::filesystem::path file = std::filesystem::temp_directory_path() / "seam_objects_bench.prt";

void Change(benchmark::State& state) {
    const Filled f;
    for (auto _ : state) {
        const auto mark = UNDO_KY_set_mark();
        for (Thing* t : f.things) t->SetNumber(1);
        state.PauseTiming();
        // Puts the old numbers back, so that the next pass makes a real change again.
        UNDO_KY_undo_to_mark(mark);
        UNDO_KY_delete_mark(mark);
        state.ResumeTiming();
    }
    OM_close_part(f.part);
}
void Undo(benchmark::State& state) {
    const Filled f;
    for (auto _ : state) {
        state.PauseTiming();
        const auto mark = UNDO_KY_set_mark();
        // The reverse of Change: here the edit is preparation and the way back is timed.
        for (Thing* t : f.things) t->SetNumber(1);
        state.ResumeTiming();
        UNDO_KY_undo_to_mark(mark);
        state.PauseTiming();
        UNDO_KY_delete_mark(mark);
        state.ResumeTiming();
    }
    OM_close_part(f.part);
}
void Save(benchmark::State& state) {
    const Filled f;
    for (auto _ : state) OM_save_part(f.part, file);
    state.counters["MB"] = static_cast<double>(std::filesystem::file_size(file)) / 1e6;
    OM_close_part(f.part);
}
void Load(benchmark::State& state) { // the file of Save
    for (auto _ : state) {
        const tag_t part = OM_load_part(file);
        state.PauseTiming();
        // Closed in each pass, so that the next load does not find the part already there.
        OM_close_part(part);
        state.ResumeTiming();
    }
}
void Close(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        const tag_t part = OM_load_part(file);
        state.ResumeTiming();
        OM_close_part(part);
    }
}
} // namespace
BENCHMARK(Change)->Unit(benchmark::kMillisecond);
BENCHMARK(Undo)->Unit(benchmark::kMillisecond);
// Benchmarks run in the order of registration, so this line must stay before Load and Close.
BENCHMARK(Save)->Unit(benchmark::kMillisecond);
BENCHMARK(Load)->Unit(benchmark::kMillisecond);
BENCHMARK(Close)->Unit(benchmark::kMillisecond);
