// What one component with a part of its own costs among few and among many: saved, opened, moved and closed.
#include "host/kernel/primitives.h"
#include "host/om/update.h"
#include "host/part/body.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include "host/part/part.h"
#include "tests/folder.h"
#include <algorithm>
#include <benchmark/benchmark.h>

using KYR::OCC_instance;

namespace {
// Builds an assembly in which each component has a part file of its own and times saving, opening,
// closing and moving, reported for each part. The constructor and open() both end in show(), which
// makes the assembly the root and asks for its occurrences. Assembly does not close its parts when
// it is destroyed, so each benchmark has to do so through close().
struct Assembly {
    const TemporaryFolder dir;
    // Members are initialised in the order of declaration: the file name needs the folder, and top
    // needs the file name.
    const std::filesystem::path file = dir / "top.prt";
    tag_t top = PART_create(file, 0);

    explicit Assembly(std::int64_t plates) {
        for (std::int64_t i = 0; i < plates; ++i) {
            const auto own = dir / (std::to_string(i) + ".prt");
            KYR::BREF::create(PART_create(own, 0),
                              BV_BODY_create_solid_block({}, {0, 0, 1}, {1, 0, 0}, 0.1, 0.05, 0.01));
            OCC_add_component(top, own, get_translation_matrix(0, 0, 20. * static_cast<double>(i)), "P");
        }
        show();
    }
    void show() const {
        CONTEXT_set_root_part_quiet(top);
        // The answer is dropped. The question is asked for the work it causes, which open
        // therefore includes in its time.
        OCC_ask_part_occs_in_part(top, top);
    }
    static void close(bool top_first) {
        // The list is complete before the first part is closed. It holds all loaded parts, and
        // top_first relies on the assembly coming first in it, as it is created before its plates.
        std::vector<tag_t> parts = PART_ask_all_loaded();
        if (!top_first) std::ranges::reverse(parts);
        for (const tag_t t : parts) PART_close(t);
    }
    void open() {
        // The old tag belonged to a part that is closed by now, so top has to be replaced before
        // show() uses it.
        top = PART_load(file);
        show();
    }
};
void each(benchmark::internal::Benchmark* b) {
    b->Arg(200)->Arg(800)->Arg(3200)->Iterations(1)->Unit(benchmark::kMillisecond);
}
void per_part(benchmark::State& state) {
    // Rate and inversion together give seconds for each part: 3,200 parts in 3.2 s are 1,000 a
    // second, which is shown as 0.001.
    state.counters["per part"] = benchmark::Counter(static_cast<double>(state.range(0)),
                                                    benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}

void save(benchmark::State& state) {
    const Assembly a(state.range(0));
    for (auto _ : state) PART_save(a.top);
    Assembly::close(true);
    per_part(state);
}
BENCHMARK(save)->Apply(each);

void open(benchmark::State& state) {
    Assembly a(state.range(0));
    PART_save(a.top);
    Assembly::close(true);
    for (auto _ : state) a.open();
    Assembly::close(true);
    per_part(state);
}
BENCHMARK(open)->Apply(each);

void close(benchmark::State& state, bool top_first) {
    const Assembly a(state.range(0));
    for (auto _ : state) Assembly::close(top_first);
    per_part(state);
}
BENCHMARK_CAPTURE(close, top_first, true)->Apply(each);
BENCHMARK_CAPTURE(close, top_last, false)->Apply(each);

void move(benchmark::State& state) { // each component once
    const Assembly a(state.range(0));
    for (auto _ : state)
        for (const OCC_instance* i : PART_ask(a.top).instances()) {
            OCC_move_component(i->ask_tag(), get_translation_matrix(5, 0, 0));
            // An update follows each move rather than one after all of them, so each component
            // pays for its own.
            UPDATE_do_update();
        }
    Assembly::close(true);
    per_part(state);
}
BENCHMARK(move)->Apply(each);
} // namespace
