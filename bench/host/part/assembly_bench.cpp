// Large assemblies: adding components one by one, and the questions that welds ask of them.
#include "host/kernel/primitives.h"
#include "host/kernel/topology.h"
#include "host/part/body.h"
#include "host/part/context.h"
#include "host/part/xform.h"
#include "tests/folder.h"
#include <benchmark/benchmark.h>

namespace {
// Builds an assembly with many components of one small plate and times adding them, asking for
// occurrences, working out a transform and cycling through the entities of one type. Plates makes
// the parts and hands out the tags of the assembly, the plate and one face of it. add_components
// times all of this, closing included; the others build it before their loop and time just the
// question.
struct Plates { // n components of one plate, in a row
    // Declared first and so destroyed last: the folder outlives the closing of the parts in the
    // destructor.
    const TemporaryFolder dir;
    tag_t top, plate, face;
    explicit Plates(std::int64_t n) {
        // Counts the fixtures made, so that each has part names of its own: the second one uses
        // plate2 and top2.
        static int run = 0;
        const std::string mark = std::to_string(++run);
        plate = PART_create(dir / ("plate" + mark), 0);
        const auto& body =
            KYR::BREF::create(plate, BV_BODY_create_solid_block({}, {0, 0, 1}, {1, 0, 0}, 0.1, 0.05, 0.01));
        face = pxlook(BV_BODY_ask_faces(body.ask_body()).front());
        top = PART_create(dir / ("top" + mark), 0);
        for (std::int64_t i = 0; i < n; ++i)
            OCC_add_component(top, dir / ("plate" + mark), get_translation_matrix(100.0 * static_cast<double>(i), 0, 0),
                              "P");
        CONTEXT_set_root_part_quiet(top);
    }
    ~Plates() {
        PART_close(top);
        PART_close(plate);
    }
};

void add_components(benchmark::State& state) {
    for (auto _ : state) {
        const Plates plates(state.range(0));
        benchmark::DoNotOptimize(OCC_ask_part_occs_in_part(plates.top, plates.plate).size());
    }
}
BENCHMARK(add_components)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

// What each weld does: a component is added for it, and its place in the tree is asked for.
void add_and_ask(benchmark::State& state) {
    Plates plates(state.range(0));
    const auto file = PART_ask(plates.plate).ask_file();
    for (auto _ : state) {
        // The components stay, so the assembly grows by one with each pass, starting from the size
        // in the argument.
        OCC_add_component(plates.top, file, {}, "W");
        benchmark::DoNotOptimize(OCC_ask_occurrences_of_entity(plates.face).back());
    }
}
BENCHMARK(add_and_ask)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

void map_link(benchmark::State& state) {
    const Plates plates(state.range(0));
    // Takes the last component of the row, and makes the link once, so that the loop times just
    // its evaluation.
    const tag_t link = XFORM_assy_context_parms_create(0, OCC_ask_part_occs_in_part(plates.top, plates.plate).back());
    for (auto _ : state) benchmark::DoNotOptimize(XFORM_ask_xform(link));
}
BENCHMARK(map_link)->Arg(10000)->Unit(benchmark::kMicrosecond);

void cycle_one_type(benchmark::State& state) {
    const Plates plates(10000);
    // These go into the plate's part, not the assembly, because that is the part the loop cycles
    // through.
    for (int i = 0; i < 10000; ++i) KYR::OM::create<KYR::XFORM>(plates.plate);
    for (auto _ : state) benchmark::DoNotOptimize(ES_cycle_entities_by_type(plates.plate, 70, 0).size());
}
BENCHMARK(cycle_one_type)->Unit(benchmark::kMicrosecond);
} // namespace
