// What one row costs in a short and in a long file: imported as a point mark or a measurement, and exported again.
#include "bench/weld/few_to_many.h"
#include "host/part/context.h"
#include "host/system/files.h"
#include "host/system/library.h"
#include "tests/folder.h"
#include "weld/tools/exchange/export_builder.h"
#include "weld/tools/exchange/import_builder.h"
#include <fmt/format.h>

using namespace KYR;

namespace {
// Prepares a part and a CSV file with a given number of rows in a temporary folder, for benchmarks
// of import and export. The constructor writes the file, which Import() then reads into the part,
// returning the tags of what it made. One benchmark times that call; the other makes it once
// beforehand and times reading the attributes and committing the export.
struct Site {
    // Declared before the part, whose path needs it. On the way out the destructor closes the part
    // first, and the folder goes after it.
    const TemporaryFolder folder;
    const tag_t part = PART_create(folder / "rows.prt", 0);

    Site(long rows, bool measurements) {
        System::InitializeLibraries();
        CONTEXT_set_root_part_quiet(part);
        std::string text = fmt::format("ID,{},X,Y,Z,Connected Part 1,Connected Part 2,Note\n",
                                       measurements ? "Measurement Type" : "Weld_Type");
        // Row 12 becomes P12,Resistance Spot,120,0,0,A,B,12: the 0 written behind the number sets
        // the points 10 apart along X.
        for (long i = 0; i < rows; ++i)
            text +=
                fmt::format("P{0},{1},{0}0,0,0,A,B,{0}\n", i, measurements ? "Measurement Hole" : "Resistance Spot");
        WriteTextFile(folder / "rows.csv", text);
    }
    ~Site() { PART_close(part); }
    tag_list Import() const {
        auto& b = *WeldJA::ImportBuilderFactory::Create(&PART_ask(part));
        b.SetInputFile(folder / "rows.csv");
        b.Commit();
        // Asked before Destroy(), after which the builder must not be used.
        const tag_list made = b.GetCommittedObjects();
        b.Destroy();
        return made;
    }
};
void per_row(benchmark::State& state) {
    state.counters["per row"] = benchmark::Counter(static_cast<double>(state.range(0)),
                                                   benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}
} // namespace

static void Import(benchmark::State& state, bool measurements) {
    const Site site(state.range(0), measurements);
    for (auto _ : state) site.Import();
    per_row(state);
}
BENCHMARK_CAPTURE(Import, marks, false)->Name("mark imported")->Apply(few_to_many);
BENCHMARK_CAPTURE(Import, measurements, true)->Name("measurement imported")->Apply(few_to_many);

static void Export(benchmark::State& state) {
    const Site site(state.range(0), false);
    auto& b = *Weld::ExportWeldBuilderFactory::Create(&PART_ask(site.part));
    b.GetWeldPoints()->Set(site.Import());
    for (auto _ : state) {
        b.ReadAttributesFromWelds();
        b.Commit();
    }
    per_row(state);
}
BENCHMARK(Export)->Name("mark exported")->Apply(few_to_many);
